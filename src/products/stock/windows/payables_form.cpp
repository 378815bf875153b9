// The instalments of a purchase, typed in memory; the entry writes them.
#include "billing_tables/projects.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/document_payables.h"
#include "finance/registers/bank_accounts.h"
#include "finance/registers/entry_codes.h"
#include "finance/windows/apportionment_dialog.h"
#include "fiscal_books/accounting/registers/events.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/dialogs/number_of_days.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "products/stock/windows/movement_windows.h"
#include "products/stock/windows/stock_form.h"

namespace {

class TFRMPCONINTEGRACAOAPAGAR : public StockForm {
  public:
    TFRMPCONINTEGRACAOAPAGAR(const QString& supplier, const QString& prefix, const QDate& day, double total,
                             const TmanTBPARCELAS& typed);
    void reject() override;

    TmanTBPARCELAS omanTBPARCCONTAS;

  private:
    bool confirmValues() override;
    void addInstalment(Panel group);
    void addShares(Panel group);
    void addDocuments(Panel page);
    // An instalment as it is now, and as it was offered.
    using Offer = std::pair<TKTBPARCELASdePAGTOS, TKTBPARCELASdePAGTOS>;
    static bool isTyped(const Offer& offer) {
        const auto& [typed, offered] = offer;
        return typed.P01_VALTITCZ != 0 &&
               (typed.P01_VALTITCZ != offered.P01_VALTITCZ || typed.P01_VECTOCOM != offered.P01_VECTOCOM);
    }
    bool isKept() const { return m_number >= 1 && m_number <= omanTBPARCCONTAS.manTOTPARITENS(); }
    QString reference() const { return REFERENCIAdaPARCELA(KPREFIXO_REFERENCIA, m_number); }
    // Whether the instalment's commitment exists already.
    TfmINCALT mode() const { return CONTACOM.seek({m_supplier, reference()}) ? fmALTERACAO : fmINCLUSAO; }
    bool followNumber();
    void prepareNext();
    void showNext();
    QString storedPayable(const QString& reference) const;
    bool mayReplaceStored();
    void removeRest();
    bool mayDiscardTyped() const;
    void keep();
    void remove();

    const QString m_supplier, KPREFIXO_REFERENCIA;
    const QDate KDATA_CONTABIL;
    bool m_replacesStored = false;
    int m_number = 0, m_loaded = 0;  // as typed; whose values the fields hold
    TKTBPARCELASdePAGTOS m_typed;
    TKTBPARCELASdePAGTOS m_offered;  // as the fields were filled, before the user typed into them
    Offer m_next;                    // while one that is kept already is looked at
    QDate m_due;                     // which the expected date has followed

    TZNEDITGRID& GRDHISTORICO = textLines(m_typed.P01_TBHISTdoCOMPROMISSO,
                                          *new TZNEDITGRID(99, 40, hisCOM_COMPLEMENTO, 3), "GRDHISTORICO");
    CONTROL(ListBox, LBXPARCELAS, 30, 8);
    QLabel& LBLTOTALPARCELAS = figure("LBLTOTALPARCELAS");
};

TFRMPCONINTEGRACAOAPAGAR::TFRMPCONINTEGRACAOAPAGAR(const QString& supplier, const QString& prefix,
                                                   const QDate& day, double total,
                                                   const TmanTBPARCELAS& typed)
    : StockForm("Integração com o Contas a Pagar", fmALTERACAO, "CONTACOM"),
      omanTBPARCCONTAS(typed),
      m_supplier(supplier),
      KPREFIXO_REFERENCIA(prefix),
      KDATA_CONTABIL(day) {
    auto [left, right] = body().columns<2>();
    Panel instalment = left.group("Parcela");
    addInstalment(instalment);
    addShares(instalment);
    addDocuments(left);
    Panel kept = right.group("Parcelas do Pagamento");
    kept.add(LBXPARCELAS);
    LBXPARCELAS.setFocusPolicy(Qt::NoFocus);
    // What was typed until now. More lines may follow, so that the instalments are not compared with it.
    Panel totals = right.group("Totais do Documento fiscal");
    totals.row("Valor total", figure("LBLVALORCONTABIL", moneyText(total)));
    totals.row("Valor Líquido", figure("LBLVALORLIQUIDO", moneyText(total)));
    totals.row("Total parcelas", LBLTOTALPARCELAS);
    actions(button("BTNPARCELA", "&Parcela", "list-add", [this] { keep(); }),
            button("BTNEXCLUI", "E&xclui", "edit-delete", [this] { remove(); }));
    for (int number = 1; number <= typed.manTOTPARITENS(); ++number)
        if (const auto& row = omanTBPARCCONTAS.KTBPARCELASdePAGTOS(number); !row.P01_CODTCOCOM.isEmpty())
            m_typed = row;
    prepareNext();
}

void TFRMPCONINTEGRACAOAPAGAR::addInstalment(Panel group) {
    TZNGETINTEGER& number = mandatory(field(m_number, 2, "TXTNUMPARCELA"));
    LineEdit& entryCode = mandatory(field(m_typed.P01_CODTCOCOM, "TXTCODTCOCOM"));
    QLabel& entryName = nameOf(m_typed.P01_CODTCOCOM, CONTATCO);
    TZNGETDATA& due = mandatory(field(m_typed.P01_VECTOCOM, "TXTVECTOCOM"));
    group.row("No. parcela", number);
    group.row("Código Laçto", entryCode, entryName);
    group.row("Data do Vencimento", due);
    group.row("Data Prevista da Liquidação", field(m_typed.P01_PRELIQCOM, "TXTPRELIQCOM"));
    group.row("Valor a Pagar (R$)", mandatory(field(m_typed.P01_VALTITCZ, 12, 2, "TXTVALTITCZ")));
    group.row("Conta Corrente", code(m_typed.P01_CODCCCCOM, CONTACCC, "TXTCODCCCCOM"));

    entryCode.setMinimumWidth(fieldSize(entryCode, 7).width());
    whenChanged(number, [this] { return followNumber(); });
    offerCodes(entryCode, CONTATCO);
    whenLeft(entryCode, [&] {
        return CONTATCO_NALINHA("P", entryCode.text(), entryName, isKept() ? fmALTERACAO : mode(),
                                &GRDHISTORICO);
    });
    lookUp(due, [&] { ZUN_NUMDIAS(KDATA_CONTABIL, due); });
    whenEdited(due, [this] {
        if (std::exchange(m_due, m_typed.P01_VECTOCOM) != m_typed.P01_VECTOCOM)
            m_typed.P01_PRELIQCOM = m_typed.P01_VECTOCOM;
    });
}

// F2 splits the value among several codes.
void TFRMPCONINTEGRACAOAPAGAR::addShares(Panel group) {
    QLineEdit &centre = costCentre(m_typed.P01_CODTCCCOM, "TXTCODTCCCOM"),
              &project = code(m_typed.P01_CODPRJCOM, CONTAPRJ, "TXTCODPRJCOM");
    group.row("Apropriação", centre);
    group.row("Código Projeto", project);
    setMandatory(centre, znGERAL.KISCODTCCOBRIGATORIO);
    setMandatory(project, znGERAL.KISCODPRJOBRIGATORIO);
    whenLeft(project, [&] { return CONTAPRJ_DBSEEK(project.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    const auto split = [this](QLineEdit& edit, const char* kind) {
        takeValues();
        TmanCONTARFI shares{m_typed.P01_KTBRATEIOdeAPROPRIACAO, m_typed.P01_KTBRATEIOdePROJETO};
        if (!F2_DETALHA_RATEIO_COMPROMISSO(shares, kind, edit, m_typed.P01_VALTITCZ)) return;
        m_typed.P01_KTBRATEIOdeAPROPRIACAO = shares.KTBRATEIOdeAPROPRIACAO;
        m_typed.P01_KTBRATEIOdePROJETO = shares.KTBRATEIOdePROJETO;
    };
    onKey(centre, Qt::Key_F2, [&centre, split] { split(centre, "A"); });
    onKey(project, Qt::Key_F2, [&project, split] { split(project, "P"); });
}

void TFRMPCONINTEGRACAOAPAGAR::addDocuments(Panel page) {
    page.group("Histórico do Compromisso").add(mandatory(GRDHISTORICO));
    Panel barCode = page.group("Código de Barras do boleto");
    barCode.row(
        choice(m_typed.P01_ORICODBAR, {}, {{"D", "Digitado"}, {"L", "Leitor ótico"}}, "RADORICODBAR"));
    MaskedEdit& digits = masked(m_typed.P01_CODBARBOL,
                                "99999.99999.99999.999999.99999.999999-9-aaaaaaaaaaaaaa;1; ", "TXTCODBARBOL");
    barCode.row(digits);
    digits.setMinimumWidth(digits.sizeHint().width());
    if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return;
    LineEdit& accrual = code(m_typed.P01_CODEVECOM, CONTBTEC, "TXTCODEVECOM");
    page.group("Evento Contábil")
        .row("Competência", accrual, "Baixa", code(m_typed.P01_CODEVEBAI, CONTBTEC, "TXTCODEVEBAI"));
    setMandatory(accrual, ISEVECTBCOMINS());
}

bool TFRMPCONINTEGRACAOAPAGAR::followNumber() {
    const int next = omanTBPARCCONTAS.manTOTPARITENS() + 1;
    if (m_number > next)
        return APRESENTA_KMENS(QString("AS PARCELAS SÃO NUMERADAS EM SEQUÊNCIA. A PRÓXIMA É: %1").arg(next));
    if (m_number == 0 || m_number == m_loaded) return true;
    if (m_loaded == next) {
        m_next = {m_typed, m_offered};
    } else if (!mayDiscardTyped()) {
        m_number = m_loaded;
        return false;
    }
    m_loaded = m_number;
    if (isKept())
        m_offered = m_typed = omanTBPARCCONTAS.KTBPARCELASdePAGTOS(m_number);
    else
        std::tie(m_typed, m_offered) = m_next;
    m_due = m_typed.P01_VECTOCOM;
    return true;
}

// The next instalment is like the last one, a month later, and has a slip of its own.
void TFRMPCONINTEGRACAOAPAGAR::prepareNext() {
    m_typed.P01_PRELIQCOM = m_typed.P01_VECTOCOM =
        TznDATAS::DATA_TO_DATA(dtNOVODIAdoMES_SEGUINTE, m_typed.P01_VECTOCOM);
    m_typed.P01_CODBARBOL.clear();
    m_next = {m_typed, m_typed};
    showNext();
}

void TFRMPCONINTEGRACAOAPAGAR::showNext() {
    REGISTRA("PARCELA_PREP_LISTBOX");
    TmanTBPARCELAS& all = omanTBPARCCONTAS;
    all.TOTALIZA_PARCELAS();
    LBLTOTALPARCELAS.setText(TRANSF(all.manTOTVALPAR, "@T 999,999,999,999.99"));
    QStringList lines;
    for (int row = 1; row <= all.manTOTPARITENS(); ++row) {
        const TKTBPARCELASdePAGTOS& instalment = all.KTBPARCELASdePAGTOS(row);
        lines << TznOBRVCL::INTtoSTR_ESPACOS(row, 2) + ")" +
                     (instalment.P01_FLAGALT == fmEXCLUSAO
                          ? "   * Excluído *"
                          : " " + TznOBRVCL::DTOC(instalment.P01_PRELIQCOM) + " " +
                                moneyInColumn(instalment.P01_VALTITCZ));
    }
    LBXPARCELAS.setLines(lines);

    m_number = m_loaded = all.manTOTPARITENS() + 1;
    std::tie(m_typed, m_offered) = m_next;
    m_due = m_typed.P01_VECTOCOM;
    showValues();
    showFieldOf(&m_number);
}

// On which the table stands.
QString TFRMPCONINTEGRACAOAPAGAR::storedPayable(const QString& reference) const {
    const Table& stored = CONTACOM.table;
    return CONTACOM.alreadyExists.arg(m_supplier + "/" + reference) +
           "\r\nVencimento: " + TznOBRVCL::DTOC(stored.date("VECTOCOM")) +
           "\r\nValor (R$): " + moneyText(stored.number("VALTITCZ"));
}

// Of another line of the document, or of an earlier document with its number.
bool TFRMPCONINTEGRACAOAPAGAR::mayReplaceStored() {
    const bool mayReplace = SIM_NAO(storedPayable(reference()), "N_Substitui o Compromisso ?");
    m_replacesStored |= mayReplace;
    return mayReplace;
}

// Whoever types fewer instalments than before would still owe the others.
void TFRMPCONINTEGRACAOAPAGAR::removeRest() {
    TmanTBPARCELAS& all = omanTBPARCCONTAS;
    const int typed = all.manTOTPARITENS();
    for (int number = typed + 1; m_replacesStored && number <= TmanTBPARCELAS::kMaximum; ++number) {
        const QString former = REFERENCIAdaPARCELA(KPREFIXO_REFERENCIA, number);
        if (!CONTACOM.seek({m_supplier, former}) || !whyPayableMustStay(m_supplier, former).isEmpty() ||
            !SIM_NAO(storedPayable(former), "N_Confirma EXCLUSÃO da Parcela deste documento ?"))
            continue;
        TKTBPARCELASdePAGTOS& gone = all.KTBPARCELASdePAGTOS(all.PARCELA_PREPITEM());
        gone.P01_REFECOM = former;
        gone.P01_FLAGALT = fmEXCLUSAO;
    }
}

void TFRMPCONINTEGRACAOAPAGAR::keep() {
    if (m_number == 0 || !followNumber()) return showFieldOf(&m_number);
    const QString fault =
        m_number > TmanTBPARCELAS::kMaximum
            ? QString("UM DOCUMENTO PODE TER NO MÁXIMO %1 PARCELAS.").arg(TmanTBPARCELAS::kMaximum)
            : whyPayableMustStay(m_supplier, reference());
    if (!passes(fault, m_number)) return;
    m_typed.P01_REFECOM = reference();
    m_typed.P01_TBHISTdoCOMPROMISSO.removeAll(QString());
    // Another code that was typed in place of "RATEIO" ends the split.
    if (CAMPOEDITADOtoSTRING(m_typed.P01_CODTCCCOM, -1) != KRATEIO)
        m_typed.P01_KTBRATEIOdeAPROPRIACAO.clear();
    if (m_typed.P01_CODPRJCOM != KRATEIO) m_typed.P01_KTBRATEIOdePROJETO.clear();
    if (m_typed.P01_PRELIQCOM.isNull()) m_typed.P01_PRELIQCOM = m_typed.P01_VECTOCOM;

    const TfmINCALT titleMode = mode();
    if (titleMode == fmALTERACAO && !isKept() && !mayReplaceStored()) return showFieldOf(&m_number);

    TmanCONTACOM title;
    title.ORIGEMCOM = "B";
    if (!title.CONTACOM_PREPVAR(titleMode, "P")) return;
    // Without the document's fiscal values: from a purchase of goods nothing is withheld.
    title.campVALCONTCOM = 0;
    PARCELAtoCOMPROMISSO(m_typed, title);
    title.CLIFORCOM = m_supplier;
    title.DATCONTCOM = KDATA_CONTABIL;
    if (!title.CONTACOM_MANUT_KMENS(titleMode))
        return m_typed.P01_TBHISTdoCOMPROMISSO.isEmpty() ? GRDHISTORICO.setFocus() : showFieldOf(&m_number);

    TmanTBPARCELAS& all = omanTBPARCCONTAS;
    TKTBPARCELASdePAGTOS checked = COMPROMISSOtoPARCELA(title);
    const bool isCorrected = isKept();
    checked.P01_FLAGALT = isCorrected ? fmALTERACAO : fmINCLUSAO;
    all.KTBPARCELASdePAGTOS(isCorrected ? m_number : all.PARCELA_PREPITEM()) = checked;
    // An earlier one changes nothing in the next, nor does any in what was typed for it.
    if (m_number < all.manTOTPARITENS() || (isCorrected && isTyped(m_next)))
        showNext();
    else
        prepareNext();
}

void TFRMPCONINTEGRACAOAPAGAR::remove() {
    if (!isKept()) {
        refuse(m_number, "NÚMERO DA PARCELA INFORMADO PARA EXCLUSÃO INEXISTENTE NO DOCUMENTO FISCAL.");
    } else if (SIM_NAO("Confirma EXCLUSÃO da Parcela deste documento ?", "N")) {
        omanTBPARCCONTAS.KTBPARCELASdePAGTOS(m_number).P01_FLAGALT = fmEXCLUSAO;
        showNext();
    }
}

bool TFRMPCONINTEGRACAOAPAGAR::mayDiscardTyped() const {
    return !isTyped({m_typed, m_offered}) ||
           SIM_NAO("A PARCELA DIGITADA AINDA NÃO FOI CONFIRMADA COM O BOTÃO \"Parcela\".",
                   "N_Descarta a parcela digitada ?");
}

bool TFRMPCONINTEGRACAOAPAGAR::confirmValues() {
    if (!mayDiscardTyped()) return false;
    removeRest();
    return true;
}

void TFRMPCONINTEGRACAOAPAGAR::reject() {
    if (SIM_NAO("Confirma abandono da informação do pagamento do documento ?", "N"))
        StockForm::reject();
    else
        showFieldOf(&m_number);
}

}  // namespace

std::optional<TmanTBPARCELAS> GRID_INTEGRACAO_CONTASaPAGAR(const QString& supplier, const QString& prefix,
                                                           const QDate& day, double total,
                                                           const TmanTBPARCELAS& typed) {
    REGISTRA("GRID_INTEGRACAO_CONTASaPAGAR");
    const OpenTables tables(DMCONTAS.TBCONTACOM, CONTBTEC_ARQUIVOS());
    if (!tables) return {};
    TFRMPCONINTEGRACAOAPAGAR form(supplier, prefix, day, total, typed);
    if (!form.exec()) return {};
    return form.omanTBPARCCONTAS;
}
