// The official statement of a year's income and of the income tax withheld from it: a page for each customer.

#include <map>

#include "company/company_record.h"
#include "finance/registers/withholding_codes.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "orders/order_scan.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "reports_fiscal/boxed_form.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/withholding/income_tax_summary.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

constexpr int kLeft = 1, kRight = 95;
constexpr CellStyles kBold = CellStyle::Bold, kTitle = CellStyle::Bold | CellStyle::Cpi12,
                     kCaption = CellStyle::Bold | CellStyle::Cpi17;
const QList<int> kMonthBorders = {kLeft, 5, 15, 50, 65, kRight};

struct MonthOfPayer {
    TmanCONTAAFI customer;  // of its first note; several may have the payer's CNPJ
    Totals totals;          // base and tax
};
using MonthsOfPayer = std::map<int, MonthOfPayer>;

QList<FormLine> partiesOfStatement(const TmanCONTAAFI& payer, int year) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const QList<FormText> captions = {{kLeft + 2, "Nome Empresarial", kCaption}, {67, "CNPJ", kCaption}};
    const QString address =
        ARRAYtoSTRING({payer.campENDEREAFI, payer.campNUMENDAFI, payer.campCOMPENDAFI}, ", ") + " - " +
        payer.campBAIRROAFI;
    return {
        {0, {}, {{{kLeft, 40, kRight}, 5}}},
        {1,
         {{kLeft + 8, "Ministério da Fazenda", kBold},
          {43, " COMPROVANTE ANUAL DE RENDIMENTOS PAGOS", kTitle}}},
        {1, {{43, "OU CREDITADOS E DE RETENÇÃO DE IMPOSTO DE", kTitle}}},
        {1, {{kLeft + 5, "Secretaria da Receita", kTitle}, {43, "RENDA NA FONTE - PESSOA JURÍDICA", kTitle}}},
        {1,
         {{kLeft + 7, "Federal do Brasil", kTitle},
          {55, "Ano-Calendário: " + QString::number(year), kTitle}}},
        {2, {{kLeft, "1. Fonte Pagadora Pessoa Jurídica ou Pessoa Física", kBold}}},
        {1, {}, {{{kLeft, 65, kRight}, 5}}},
        {1, captions},
        {1, {{kLeft + 3, payer.campRAZSOCAFI}, {68, TzncnpjieTRATA::CGC_EDITA(payer.campCGCCPFAFI)}}},
        {1, {{kLeft + 3, address, address.size() > 61 ? CellStyles(CellStyle::Cpi17) : CellStyles()}}},
        {1, {{kLeft + 3, payer.campCEPAFI + " - " + payer.campCIDADEAFI + " - " + payer.campESTADOAFI}}},
        {2, {{kLeft, "2. Pessoa Jurídica Beneficiária dos Rendimentos", kBold}}},
        {1, {}, {{{kLeft, 65, kRight}, 3}}},
        {1, captions},
        {1,
         {{kLeft + 3, znGERAL.KRAZAOSOCIAL.left(61)},
          {68, TzncnpjieTRATA::CGC_EDITA(company.text("CGCINS"))}}},
    };
}

QList<FormText> baseAndTax(const Totals& totals) {
    return {{51, numberInColumn(totals[0], kMoneyPicture)}, {66, numberInColumn(totals[1], kMoneyPicture)}};
}

QList<FormLine> incomeOfStatement(const MonthsOfPayer& months, const QString& revenueCode) {
    QList<FormLine> lines = {
        {2, {{kLeft, "3. Rendimento e Imposto Retido na Fonte", kBold}}},
        {1, {}, {{kMonthBorders, 3}}},
        {1, {{7, "Código de", kCaption}, {54, "Rendimento", kCaption}, {69, "Imposto Retido", kCaption}}},
        {1,
         {{2, "Mês", kCaption},
          {7, "Retenção", kCaption},
          {25, "Descrição do Rendimento", kCaption},
          {56, "(R$)", kCaption},
          {72, "(R$)", kCaption}}},
    };
    const QString description = LIVROIRF.seek({revenueCode}) ? LIVROIRF.table.text("DESCRIRF").left(34) : "";
    Totals year;
    for (const auto& [month, income] : months) {
        const QString name = TznDATAS::DATA_TO_STRING(dtDATAtoMESporEXTENSO, QDate(2000, month, 1)).left(3);
        lines << FormLine{1, {}, {{kMonthBorders, 2}}}
              << FormLine{1, QList<FormText>{{2, name}, {8, revenueCode}, {16, description}} +
                                 baseAndTax(income.totals)};
        year += income.totals;
    }
    return lines << FormLine{2, {}, {{{kLeft, 50, 65, kRight}, 2}}}
                 << FormLine{1, baseAndTax(year) << FormText{2, "Total: "}};
}

QList<FormLine> endOfStatement() {
    return {
        {2, {{kLeft, "4. Informações Complementares", kBold}}},
        {1, {}, {{{kLeft, kRight}, 4}}},
        {5, {{kLeft, "5. Responsável pels Informações", kBold}}},
        {1, {}, {{{kLeft, 45, 57, kRight}, 3}}},
        {1, {{kLeft + 1, "Nome", kCaption}, {46, "Data", kCaption}, {58, "Assinatura", kCaption}}},
        {1,
         {{kLeft + 2, DMARQUIVOS.TBEMPREINS.text("NOMECONTAD").left(42)},
          {47, TznOBRVCL::DTOC(znGERAL.DATADIA)}}},
    };
}

bool checkCompany() {
    if (!VALIDA_INSTALACAOdaEMPRESA()) return false;
    TELEFONE parts;
    if (!CONSISTENCIAePADRONIZACAO_TELEFONE(DMARQUIVOS.TBEMPREINS.text("TELEMPINS"), tpinfOBRIGATORIO,
                                            tiptelTELEFONE, &parts))
        return APRESENTA_KMENS(KMENS_GERAL);
    return parts.vtDDDdoTELEFONE != "00" || APRESENTA_KMENS("DDD DO TELEFONE DA EMPRESA NÃO FOI INFORMADO.");
}

QString faultOfPeriod(const QDate& from, const QDate& to) {
    if (from.isNull()) return "DATA INICIAL PARA SELEÇÃO NÃO FOI INFORMADA.";
    if (to.isNull()) return "DATA FINAL PARA SELEÇÃO NÃO FOI INFORMADA.";
    if (from > to) return "DATA INICIAL MAIOR QUE A DATA FINAL.";
    if (from.year() != to.year()) return "O PERÍODO SELECIONADO SOMENTE PODERÁ SER DENTRO DE UM EXERCÍCIO.";
    if (to.year() < 2002)
        return "O ANO CALENDÁRIO INFORMADO É ANTERIOR AO TRATADO PELO SISTEMA. PODERÁ SER SOMENTE DE 2002 EM DIANTE.";
    return {};
}

struct TFRMRELDEMODIRFIRRFFATURA : Report {
    TFRMRELDEMODIRFIRRFFATURA()
        : Report({.routine = "REL_DEMODIRFIRRFFATURA",
                  .title = "DEMONSTRATIVO DE RETENÇÃO - DIRF",
                  .caption = "Parâmetros para o Demonstrativo de Retenção do IRRF",
                  .width = kRight,
                  .explanation = {"   Esta função irá emitir o Comprovante Anual de Rendimentos pagos ou",
                                  "creditados e do imposto retido, para a Receita Federal.",
                                  "   Atualizado até o Ano de Referência 2019, Ano Calendário 2018,",
                                  "conforme ADE COFIS No. 71 de 05/10/2018.",
                                  "   O Cliente selecionado precisa ter um CNPJ/CPF válido."},
                  .waitMessage = "Aguarde. Emitindo o Demonstrativo de Retenção...",
                  .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &DMARQUIVOS.TBEMPREINS
                                                << &CONTACLI.table << &LIVROIRF.table,
                  .header = opccabecSEM_CABECALHO}) {}

    DateRange& period = dates({"DATCONTPED", "Data Emissão da Nota", {}});
    TextRange& customers = codes(
        {"CODCLIPED", "Código do Cliente", "CÓDIGO DO CLIENTE/FORNECEDOR INICIAL MAIOR QUE CÓDIGO FINAL."},
        CONTACLI);

    TdirfDEMONSTRATIVO summary;
    CustomersOfNotes customersOfNotes;

    bool prepare() override { return summary.prepare(); }
    int exec() override { return checkCompany() ? Report::exec() : Rejected; }

    // Both dates must be typed, so they are checked before the range completes itself.
    bool confirm() override {
        const QString fault = faultOfPeriod(static_cast<TZNGETDATA&>(period.first).ASDATETIME(),
                                            static_cast<TZNGETDATA&>(period.last).ASDATETIME());
        return fault.isEmpty() ? Report::confirm() : refuse(period.first, fault);
    }

    std::optional<TdirfDEMONSTRATIVO::Reason> reasonAgainst(const Table& note) {
        using enum TdirfDEMONSTRATIVO::Reason;
        if (note.number("VRETIRFPED") == 0) return VALIMPOSTOZERADOS;
        if (!period.contains(note.date("DATCONTPED"))) return FORAPERIODO;
        if (isCancelledOrder(note) || note.text("SITUAPED") == "N" || note.text("EMITENFPED") != "S")
            return REGNFCANCELADAS;
        if (!customers.contains(note.text("CODCLIPED"))) return REGNAOSELECIONADOS;
        if (!CONTACLI.seek({note.text("CODCLIPED")})) return CADNAOLOCALIZADOS;
        const QString kind =
            TzncnpjieTRATA::CGC_FORMATA_FISCAL(customersOfNotes.of(note).campCGCCPFAFI, cgcNUMERICO)
                .vtTIPOCGC_PADRAO2dig;
        if (kind != "01" && kind != "02") return ISENTODECPFCNPJ;
        return {};
    }

    void printStatement(const MonthsOfPayer& months) {
        oPRINT.FAZ_CABECALHO_TEXTO();
        printForm(oPRINT, partiesOfStatement(months.begin()->second.customer, period.to.year()) +
                              incomeOfStatement(months, summary.revenueCode()) + endOfStatement());
    }

    void list() override {
        QMap<QString, MonthsOfPayer> payers;  // by CNPJ or CPF
        const bool isRead = forEach(OrdersOfPeriod(period.from), [&](const Table& note) {
            if (!summary.takes(note, reasonAgainst(note))) return;
            const TmanCONTAAFI customer = customersOfNotes.of(note);
            MonthOfPayer& month = payers[customer.campCGCCPFAFI][note.date("DATCONTPED").month()];
            if (month.totals.count == 0) month.customer = customer;
            month.totals.add(amountsOf(note, {"VALBASIRFP", "VRETIRFPED"}));
        });
        if (!isRead) return;
        oPRINT.KTITULO_PRINCIPAL = "DEMONSTRATIVO DE RETENÇÃO DO IRRF";
        oPRINT.oFONTECHARPADRAO = CellStyle::Normal;
        if (payers.isEmpty() ||
            forEach(payers, [this](const MonthsOfPayer& months) { printStatement(months); }))
            summary.IMPRIME_TOTAISdoPROCESSAMENTO(oPRINT, period, QString::number(period.to.year()),
                                                  &customers);
    }
};

}  // namespace

void REL_DEMODIRFIRRFFATURA() {
    TFRMRELDEMODIRFIRRFFATURA().run();
}
