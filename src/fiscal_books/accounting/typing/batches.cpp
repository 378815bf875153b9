// Entries typed in numbered batches, whose totals are compared with those that the user has added up.
#include "fiscal_books/accounting/entries/origins.h"
#include "fiscal_books/accounting/module_flags.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "fiscal_books/accounting/typing/months.h"
#include "fiscal_books/accounting/typing/typed_entry.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

using namespace TznOBRVCL;

static Table& batches = DMCTGERAL.TBCONTBLOT;
static Table& lines = DMCTGERAL.TBCONTBDIG;
static Table& installation = DMCTGERAL.TBCONTBINS;
static constexpr int KNOVO_LOTE = 9999;

// Opening

bool TmanCONTBDIG::createBatch(TmsgOPCAO option) {
    if (CRIALOTE == "N")
        return APRESENTA_KMENS("LOTE SOLICITADO INEXISTENTE NO ARQUIVO DE TOTAIS DOS LOTES: " +
                               QString::number(LOTEATU));
    if (option == msgCOM_MENSAGEM) {
        const QString chosen = ESCOLHE_NOVOmesCONTABIL(MESLOTE_MA7);
        if (chosen.isEmpty()) return false;
        MESLOTE_MA7 = chosen;
    }
    if (LOTEATU == KNOVO_LOTE || CRIALOTE == "G") {
        if (!LOCK_REG(installation)) return false;
        // Numbers may have been asked for out of turn.
        for (LOTEATU = installation.integer("NUMELOTEI") + 1; batches.seek(LOTEATU);) ++LOTEATU;
        installation.set("NUMELOTEI", LOTEATU);
        installation.post();
    }
    if (!editStamped(batches, false)) return false;
    batches.set("NUMELOTE", LOTEATU);
    batches.set("MESLOTE", MESLOTE_MA7.isEmpty() ? prCTB_MESemLANCAMENTO() : MESLOTE_MA7);
    batches.set("SITLOTE", "N");
    batches.post();
    return true;
}

// The state "M" keeps other stations out; it is looked at under the lock.
bool TmanCONTBDIG::takeBatch(TmsgOPCAO option) {
    if (!LOCK_REG(batches)) return false;
    if (option == msgSEM_MENSAGEM) {
        for (const char* total : {"DIA00", "DEB00", "CRE00", "VAL00", "TOTDEBLOT", "TOTCRELOT", "LINHALOTE"})
            batches.set(total, 0);
    } else if (batches.text("SITLOTE") == "M") {
        batches.cancel();
        return APRESENTA_KMENS("LOTE EM MANUTENÇÃO POR OUTRO USUÁRIO. NÃO PODE SER ALTERADO.");
    }
    batches.set("SITLOTE", "M");
    batches.post();
    DIAINF = batches.integer("DIA99");
    DEBINF = batches.number("DEB99");
    CREINF = batches.number("CRE99");
    VALINF = batches.number("VAL99");
    MESLOTE_MA7 = batches.text("MESLOTE");
    ULTLINHA = batches.integer("LINHALOTE");
    return true;
}

bool TmanCONTBDIG::CONTBLOT_LEITEM(TmsgOPCAO option) {
    REGISTRA("CONTBLOT_LEITEM");
    if (LOTEATU == 0 || (CRIALOTE == "G" && batches.seek(LOTEATU) && batches.text("SITLOTE") != "N"))
        LOTEATU = KNOVO_LOTE;
    if ((batches.seek(LOTEATU) || createBatch(option)) && takeBatch(option)) return true;
    LOTEATU = 0;
    return false;
}

// Lines

bool TmanCONTBDIG::CONTBDIG_PREPVAR(TfmINCALT mode) {
    REGISTRA("CONTBDIG_PREPVAR - " + OBR_TRTfmINCALT(mode));
    if (mode == fmINCLUSAO) {
        if (ULTLINHA >= installation.integer("TOTLINHA"))
            return APRESENTA_KMENS("No. MÁXIMO DE LANÇAMENTOS POR LOTE JÁ FOI ATINGIDO.");
        prepareNew();
        LOTEON = LOTEATU;
        LINHAON = ULTLINHA + 1;
        return true;
    }
    load(cadCONTBDIG, lines);
    for (const auto& [side, letter] : {std::pair(&debit, QString("D")), {&credit, QString("C")}}) {
        side->typed = lines.text("CONTA" + letter + "DIG");
        side->reduced = lines.integer("CODREDUZ" + letter);
        side->how = lines.text("QUALDIG" + letter);
    }
    LOTEON = lines.integer("LOTEDIG");
    LINHAON = lines.integer("LINHADIG");
    KDIAdoLANCAMENTO = lines.text("DATADIG").left(2);
    campVALORLAN = lines.number("VALORDIG");
    return true;
}

bool TmanCONTBDIG::CONTBLPA_LPANALINHA(int code, TfmINCALT mode) {
    REGISTRA("CONTBLPA_LPANALINHA");
    if (code == 0 || mode == fmALTERACAO) return true;
    Table& standard = DMCTGERAL.TBCONTBLPA;
    const OpenTables opened(standard);
    if (!opened) return false;
    if (!standard.seek(code)) {
        return APRESENTA_KMENS(
            "LANÇAMENTO PADRÃO INFORMADO INEXISTENTE NA TABELA DE LANÇAMENTOS CONTÁBEIS PADRÃO: " +
            QString::number(code));
    }
    debit = credit = {};
    debit.account = debit.typed = standard.text("CONTADLPA");
    credit.account = credit.typed = standard.text("CONTACLPA");
    debit.costCentre = standard.text("CENDEBLPA");
    credit.costCentre = standard.text("CENCRELPA");
    TBHISTdoLANCAMENTO = QStringList{CONTBHIS_PESQNOME(standard.integer("CODHISLPA"))};
    return true;
}

// Adds the current line to the totals of its batch (sign 1), or takes it out (-1).
static bool LAN_LOTEACUMULA(int sign) {
    constexpr int KMAXIMOdeDIAS = 9999;
    if (!batches.seek(lines.integer("LOTEDIG")) || !LOCK_REG(batches)) return false;
    const double value = sign * lines.number("VALORDIG");
    batches.set("DIA00", std::clamp(batches.integer("DIA00") + sign * lines.text("DATADIG").left(2).toInt(),
                                    0, KMAXIMOdeDIAS));
    addTo(batches, "DEB00", sign * EXTRAE_NUMEROS(lines.text("CONTADDIG")).toDouble());
    addTo(batches, "CRE00", sign * EXTRAE_NUMEROS(lines.text("CONTACDIG")).toDouble());
    addTo(batches, "VAL00", value);
    if (!lines.isEmpty("CONTAD")) addTo(batches, "TOTDEBLOT", value);
    if (!lines.isEmpty("CONTAC")) addTo(batches, "TOTCRELOT", value);
    batches.post();
    return true;
}

bool TmanCONTBDIG::ATUALIZA_LACTO_DIGITADO() {
    REGISTRA("ATUALIZA_LACTO_DIGITADO");
    const QString key = CHAVEdoLACTO(LOTEON, LINHAON);
    const bool isThere = lines.seek(key);
    if (!editStamped(lines, isThere) || (isThere && !LAN_LOTEACUMULA(-1))) return false;
    lines.set("CHAVEDIG", key);
    lines.set("LOTEDIG", LOTEON);
    lines.set("LINHADIG", LINHAON);
    lines.set("DATADIG", date().toString("ddMMyy"));
    lines.set("ORIGEMDIG", "N");
    lines.set("VALORDIG", campVALORLAN);
    setAccounts(lines, "TIPDIGCON");
    for (const auto& [side, letter] : {std::pair(&debit, QString("D")), {&credit, QString("C")}}) {
        lines.set("CONTA" + letter + "DIG", side->typed);
        lines.set("CODREDUZ" + letter, side->reduced);
        lines.set("QUALDIG" + letter, side->how);
    }
    if (!CONTBH00_GRAVAITEM(cadCONTBDIG, lines, TBHISTdoLANCAMENTO) || !LAN_LOTEACUMULA(1)) return false;
    ULTLINHA = qMax(ULTLINHA, LINHAON);
    return true;
}

// Closing

// The new state: "B" balanced, "F" accepted as it is, "N" neither. Empty: the user does not accept it.
QString TmanCONTBDIG::judgeBatch(TmsgOPCAO option) const {
    const QString state = batches.text("SITLOTE");
    const double obtained = FLOAT_ROUND(
        batches.number("DIA00") + batches.number("DEB00") + batches.number("CRE00") + batches.number("VAL00"),
        2);
    const bool agrees = obtained == FLOAT_ROUND(DIAINF + DEBINF + CREINF + VALINF, 2);
    if (agrees &&
        (batches.number("TOTDEBLOT") == batches.number("TOTCRELOT") || ABREFLAG(flg04ACELOTNAO) == "S")) {
        if (option == msgCOM_MENSAGEM)
            MENSAGEM("Totais informados conferem com os obtidos.", somSUCESSO, "Lote Batido");
        return obtained != 0 || state == "B" ? "B" : "N";
    }
    if (option == msgSEM_MENSAGEM) return state == "F" ? "F" : "N";
    const QString difference = agrees ? "Total do Débito diferente do Total do Crédito no lote."
                                      : "Totais informados Não conferem com os obtidos.";
    return SIM_NAO(difference + "\r\nConfirma os valores informados ? ", "S_Lote Não Batido") ? "F" : "";
}

bool TmanCONTBDIG::IDENTIFICA_LOTE_CONTABIL_BATIDO(TmsgOPCAO option) {
    REGISTRA("IDENTIFICA_LOTE_CONTABIL_BATIDO");
    if (LOTEATU == 0) return true;
    if (!batches.seek(LOTEATU)) {
        return APRESENTA_KMENS("LOTE INEXISTENTE PARA GRAVAÇÃO (IDENTIFICA_LOTE_CONTABIL_BATIDO) - " +
                               INTtoSTR_ESPACOS(LOTEATU, 4));
    }
    const QString state = judgeBatch(option);
    if (!LOCK_REG(batches)) return false;
    batches.set("DIA99", DIAINF);
    batches.set("DEB99", DEBINF);
    batches.set("CRE99", CREINF);
    batches.set("VAL99", VALINF);
    batches.set("LINHALOTE", ULTLINHA);
    batches.set("SITLOTE", state.isEmpty() ? "N" : state);
    batches.set("MESLOTE", MESLOTE_MA7);
    batches.post();
    LOTEATU = 0;
    return !state.isEmpty();
}
