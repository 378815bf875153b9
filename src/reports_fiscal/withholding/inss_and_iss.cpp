// INSS and ISS note by note: one report, on other columns.

#include "reports_fiscal/withholding/notes_by_customer.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

struct WithheldTax {
    const char* name;
    const char *base, *rate, *withheld;  // columns of the notes
    bool needsCustomer;                  // notes of one who is no longer registered are left out
    // Where things stand, counted from the margin.
    int number, date, amounts, customerTotal, grandTotal;
    AmountColumns noteColumns, sumColumns;
};

class TaxByNote : public NotesByCustomer {
  protected:
    TaxByNote(const ReportDescription& description, const WithheldTax& tax)
        : NotesByCustomer(description, tax.name), m_tax(tax) {}

  private:
    bool isSelected(const Table& note) override {
        return note.number(m_tax.withheld) != 0 && isOfAccount(note, TXTCODCCCPED) &&
               (!m_tax.needsCustomer || CONTACLI.seek({note.text("CODCLIPED")}));
    }

    void printTotal(int gap, const QString& caption, const Totals& totals) {
        printColumns(oPRINT.LINHA(2).COLUNA(gap, caption, m_tax.amounts - gap), m_tax.sumColumns, totals);
    }

    void printNote(const Table& note) {
        const TmanCONTAAFI customer = customersOfNotes.of(note);
        if (m_customers.enter({customer.campCLIFORAFI, customer.campCGCCPFAFI})) {
            oPRINT.MANTEM_JUNTAS(4);
            oPRINT.LINHA(2).COLUNA(0, customerWithCity(customer)).LINHA(1);
        }
        QList<double> amounts = amountsOf(note, {"VALCONTPED", m_tax.base, m_tax.withheld})
                                << otherDeductions(note, m_tax.withheld) << note.number("VALLIQPED");
        m_customers.add(amounts);
        amounts.insert(2, note.number(m_tax.rate));
        oPRINT.LINHA(1)
            .COLUNA(m_tax.number, numberOfNote(note.number("NUMNFPED")), m_tax.date - m_tax.number)
            .COLUNA(0, note.date("DATCONTPED"));
        oPRINT.COLATU = oPRINT.COLESQ + m_tax.amounts;
        printColumns(oPRINT, m_tax.noteColumns, amounts);
    }

    void list() override {
        SortedRecords notes = selectedNotes(BilledNotes(period));
        if (notes.size() == 0 || !forEach(notes, [this](const Table& note) { printNote(note); })) return;
        end(m_customers);
        printTotal(m_tax.grandTotal, "Total geral do período: ", m_customers.total());
    }

    const WithheldTax m_tax;
    GroupBreaks m_customers{{[this](const QString& code, const Totals& totals) {
                                 printTotal(m_tax.customerTotal, "Total do cliente " + code + ": ", totals);
                             },
                             nullptr}};
};

struct TFRMRELRETINSSMENSAL : TaxByNote {
    TFRMRELRETINSSMENSAL()
        : TaxByNote(
              {.routine = "REL_RETINSSMENSAL",
               .title = {},
               .caption = "Parâmetros para Relatório de Retenção do INSS - Faturamento",
               .waitMessage = "Aguarde. Emitindo o Relatório Mensal de Retenção do INSS...",
               .headings =
                   {"          N.fiscal    Data Emissão    Total da Nota  Base de Cálculo  Alíquota  Valor Retenção  Outros descontos     Valor Líquido",
                    "          --------    ------------   -- -----------  ---------------  --------  --------------  ----------------     -------------"}},
              {.name = "INSS",
               .base = "VALBASINSP",
               .rate = "ALIQINSPED",
               .withheld = "VRETINSPED",
               .needsCustomer = true,
               .number = 11,
               .date = 24,
               .amounts = 37,
               .customerTotal = 6,
               .grandTotal = 11,
               .noteColumns = {{0}, {3}, {5, "@E 99.99"}, {2}, {4}, {4}},
               .sumColumns = {{0}, {3}, {12}, {4}, {4}}}) {}
};

struct TFRMRELRETENCAOISS : TaxByNote {
    TFRMRELRETENCAOISS()
        : TaxByNote(
              {.routine = "REL_RETENCAOISS",
               .title = {},
               .caption = "Parâmetros para o Relatório de Retenção de ISS",
               .waitMessage = "Aguarde. Emitindo o Relatório Mensal de Retenção do ISS...",
               .headings =
                   {"     N.fiscal    Data Emissão    Total da Nota   Base de Cálculo   Alíquota    Valor Retenção  Outros descontos     Valor Líquido",
                    "     --------    ------------    -------------   ---------------   --------    --------------  ----------------     -------------"}},
              {.name = "ISS",
               .base = "VALBASISSP",
               .rate = "ALIQISSPED",
               .withheld = "VALISSRPED",
               .needsCustomer = false,
               .number = 5,
               .date = 17,
               .amounts = 32,
               .customerTotal = 2,
               .grandTotal = 7,
               .noteColumns = {{0}, {4}, {4, "@E 99.99"}, {6}, {4}, {4}},
               .sumColumns = {{0}, {4}, {15}, {4}, {4}}}) {}
};

}  // namespace

void REL_RETINSSMENSAL() {
    TFRMRELRETINSSMENSAL().run();
}

void REL_RETENCAOISS() {
    TFRMRELRETENCAOISS().run();
}
