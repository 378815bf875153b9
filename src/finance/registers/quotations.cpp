#include "finance/registers/quotations.h"

#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/registers/currencies.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/hooks.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"

namespace {

Table& quotations = DMCONTAS.TBCONTACOT;

// The key holds the date in five characters that sort.
QString keyOf(const QDate& day) {
    return day.isNull() ? QString() : TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, day);
}
QDate dayOf(const QString& key) {
    return key.isEmpty() ? QDate() : TznDATAS::STRING_TO_DATA(dtJULIANAtoDATA, key);
}

QString shownDate() {
    const bool isMonthly = CONTAMOE.seek({quotations.text("CODMOE")}) && isQuotedMonthly();
    return dayOf(quotations.text("DATACLA")).toString(isMonthly ? "MM/yyyy" : "dd/MM/yyyy");
}

// Companies may share the titles, but not the quotations.
bool followsTheseQuotations(const Cursor& commitment) {
    return isOfThisCompany(commitment) ||
           hooks.isCodeOfAnotherCompany(quotations, commitment.text("CODEMPCOM"));
}

// Open commitments are worth what their currency was on their date: those of this quotation follow it.
bool RECALCULA_COMPROMISSOS(const QString& currency, const QString& date) {
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    const auto title = CONTACOM.table.newCursor();
    title->setFilter("SITUACOM = 'A' AND CODMOECOM = " + Cursor::quoted(currency) +
                     " AND DATACOT = " + Cursor::quoted(date));
    QMap<QString, QStringList> parties;
    for (bool found = title->first(); found; found = title->next())
        parties[title->text("TIPOCOMCOM")] << title->text("CLIFORCOM");
    for (const auto& [type, codes] : parties.asKeyValueRange())
        if (!lockPartiesOfCommitments(type, codes)) return false;

    for (bool found = title->first(); found; found = title->next()) {
        if (!followsTheseQuotations(*title)) continue;
        TmanCONTACOM commitment;
        if (!CONTACOM.table.goTo(title->recordNumber()) || !commitment.CONTACOM_PREPVAR(fmALTERACAO, {}))
            return false;
        commitment.mayBeOfAnotherCompany = true;
        commitment.ORIGEMCOM = ABREFLAG(*title, flg02ORIGEMCOM);
        commitment.TIPOCOTCOM = quotations.text("TIPOCOT");
        // Interest that has no amount in the currency was computed from the value in reais.
        const double interest = commitment.JURTITMO == 0 ? commitment.campJURTITCZ : 0;
        commitment.CALCULA_MOEDAtoREAIS(quotations.number("VALORCOT"));
        if (interest != 0) {
            commitment.campJURTITCZ = interest;
            commitment.CALCULA_MULTAeJUROSaoDIA();
        }
        commitment.omanCONTARFI.AJUSTA_RATEIOaoVALOR(commitment.campVALLIQCZ);
        if (!commitment.renewAccrual()) return false;
        if (commitment.CONTACOM_ATUALIZA1PARTE()) continue;
        if (!KMENS_GERAL.isEmpty()) tellAfterwards(KMENS_GERAL);
        return false;
    }
    return true;
}

// Whether the last bill of a contracted service has its price by that quotation. Of the current currency.
bool isPricedAt(const QDate& day, const Cursor& service) {
    const bool isOwnCost = service.number("CUSUNICON") != 0;
    if (!isOwnCost && !FATURTSE.seek({service.text("CODSERCON")})) return false;
    const auto [currency, month] = currencyOfCost(service, isOwnCost, ABREFLAG(service, flg02a08ULTMESSER));
    return currency == CONTAMOE.table.text("CODMOE") && TznADM::dayOfQuotation(month) == day;
}

struct TmanCONTACOT : RegisterRecord {
    TmanCONTACOT() : RegisterRecord(CONTACOT) {}
    QString& campCODMOE = code("CODMOE", CONTAMOE, tpinfOBRIGATORIO);
    QString& campDATACLA = text("DATACLA", {.mandatory = "DATA DA COTAÇÃO NÃO FOI INFORMADA."});
    double& campVALORCOT = number("VALORCOT", {.mandatory = "VALOR DA COTAÇÃO NÃO FOI INFORMADO."});
    QString& campTIPOCOT = text("TIPOCOT", {.whenNew = "R"});

    // That of a month stands under its first day.
    bool checkFirst(TfmINCALT mode) override {
        if (isNew(mode) && !campDATACLA.isEmpty() && CONTAMOE.seek({campCODMOE}) && isQuotedMonthly())
            campDATACLA = keyOf(TznDATAS::DATA_TO_DATA(dtPRIMEIRAdatadoMES, dayOf(campDATACLA)));
        return true;
    }
    // It may be what a meter has counted, or a scale.
    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) override {
        if (!RegisterRecord::MANUT_KMENS(mode, option)) return false;
        if (isNew(mode) || !hasChanged(campVALORCOT) || !CONTASER.isInUse()) return true;
        const OpenTables opened(CONTASER.table, {&FATURTSE.table});
        if (opened && CONTAMOE.seek({campCODMOE}))
            tellOfBillsBefore(
                [day = dayOf(campDATACLA)](const Cursor& service) { return isPricedAt(day, service); });
        return true;
    }
    bool check(TfmINCALT) override {
        return campVALORCOT > 0 || refuse(campVALORCOT, "VALOR DA COTAÇÃO MENOR DO QUE ZERO.");
    }
    bool writeRelated(TfmINCALT mode) override {
        if (isNew(mode) || !hasChanged(campVALORCOT) || !CONTAMOE.seek({campCODMOE})) return true;
        return RECALCULA_COMPROMISSOS(campCODMOE, DATAdaCOTACAO(dayOf(campDATACLA)));
    }
};

struct TFRMCONTACOTINCALT : RegisterForm {
    TFRMCONTACOTINCALT(TmanCONTACOT& quotation, TfmINCALT mode) : RegisterForm(quotation, mode) {
        if (!isDisplay()) setWindowTitle("Manutenção da Tabela de Cotações");
        Panel page = body();
        page.row("Moeda", field(quotation.campCODMOE), nameOf(quotation.campCODMOE));
        page.row("Data da Cotação", TXTDATACOT);
        page.row("Valor (R$)", field(quotation.campVALORCOT));
        page.row("Tipo", choice(quotation.campTIPOCOT, {}, {{"R", "Real"}, {"P", "Prevista"}}));
        QString& key = quotation.campDATACLA;
        bind(
            TXTDATACOT, key, [this, &key] { TXTDATACOT.SetASDATETIME(dayOf(key)); },
            [this, &key] {
                if (isNew()) key = keyOf(TXTDATACOT.ASDATETIME());
            });
        setMandatory(TXTDATACOT, isNew());
        TXTDATACOT.setEnabled(isNew());
    }
    CONTROL(TZNGETDATA, TXTDATACOT);
};

void printQuotation(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, quotations.text("CODMOE"), 5)
        .COLUNA(2, CONTAMOE.PESQNOME(quotations.text("CODMOE"), sdaSEM_CODIGO), 40)
        .COLUNA(2, shownDate(), 10)
        .COLUNA(2, quotations.number("VALORCOT"), "@E 999,999.999999");
}

}  // namespace

const Register CONTACOT{
    .table = quotations,
    .nameColumn = "CODMOE",
    .alreadyExists = "INCLUSÃO DE COTAÇÃO JÁ EXISTENTE PARA ESTA MOEDA E ESTA DATA.",
    .right = 9,
    .form = openRegisterForm<TmanCONTACOT, TFRMCONTACOTINCALT>,
    .columns = {{"Moeda", "CODMOE", 70},
                {"Data", {}, 110, [](GridCell& cell) { cell.text = shownDate(); }},
                {"Valor (R$)", "VALORCOT", 130}},
    .criteria = {{"Código da Moeda", "CODMOE"}, {"Valor da Cotação", "VALORCOT"}},
    .relatedTables = {&DMCONTAS.TBCONTAMOE},
    .deletionLog = "Cotação: {CODMOE} {DATACLA}",
    .listing = {.title = "TABELA DE COTAÇÕES",
                .explanation = {"   Esta função irá emitir uma listagem contendo todas as cotações",
                                "que já foram informadas ao sistema, por moeda e data."},
                .headings = {"Moeda  Nome da Moeda                             Data            Valor (R$)",
                             "-----  -------------                             ----            ----------"},
                .record = printQuotation,
                .total = "Total de Cotações listadas: "},
};

void CONTACOT_MANUT() {
    if (USUACESSO(CONTACOT.right)) CONTACOT.MANUT();
}

void CONTACOT_INCALT(TfmINCALT mode, const QString& date) {
    REGISTRA("CONTACOT_INCALT - " + OBR_TRTfmINCALT(mode));
    if (!USUACESSO(CONTACOT.right)) return;
    const Position currency(CONTAMOE.table);
    TmanCONTACOT quotation;
    quotation.PREPVAR(mode);
    if (mode == fmINCLUSAO) {
        quotation.campCODMOE = CONTAMOE.table.text("CODMOE");
        quotation.campDATACLA = keyOf(TznOBRVCL::CTOD(isQuotedMonthly() ? "01/" + date : date));
    }
    TFRMCONTACOTINCALT(quotation, mode).exec();
}

QString DATAdaCOTACAO(const QDate& day) {
    return day.toString(isQuotedMonthly() ? "MM/yy" : "dd/MM/yy");
}

QString INFORMA_DATAdaCOTACAO(const QDate& proposed) {
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Informe a data da cotação";
    dialog.KCABEClimiteINI = "Cotação de " + CONTAMOE.table.text("CODMOE") + " em";
    dialog.KCAMPOanteriorINI = TznOBRVCL::DtoBRANCO(proposed);
    return dialog.GET_GERAL(getTIPO_DATA) ? DATAdaCOTACAO(dialog.vtLIMINIDAT) : QString();
}
