#include "finance/registers/withholding_codes.h"
#include "reports_fiscal/withholding/income_tax_summary.h"
#include "reports_fiscal/withholding/notes_by_customer.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

const AmountColumns kColumns = {{1}, {1}, {1}, {1}};

struct TFRMRELRETENCAOIRRF : NotesByCustomer {
    TFRMRELRETENCAOIRRF()
        : NotesByCustomer(
              {.routine = "REL_RETENCAOIRRF",
               .title = {},
               .caption = "Parâmetros para o Relatório de Retenção do IRRF",
               .waitMessage = "Aguarde. Emitindo o Relatório de Retenção do IRRF...",
               .headings =
                   {"                                                                                            Valor do     Base de        Valor do",
                    "Cliente    Razão Social                             CNPJ/CPF            Total da Nota        Serviço   Cálculo IRRF    IRRF retido",
                    "--------   ------------                             --------            -------------        -------   ------------    -----------"},
               .tables = {&LIVROIRF.table}},
              "IRRF") {}

    TdirfDEMONSTRATIVO summary;

    bool prepare() override { return summary.prepare(); }

    std::optional<TdirfDEMONSTRATIVO::Reason> reasonAgainst(const Table& note) const {
        using enum TdirfDEMONSTRATIVO::Reason;
        if (note.number("VRETIRFPED") == 0) return VALIMPOSTOZERADOS;
        if (!period.contains(note.date("DATCONTPED"))) return FORAPERIODO;
        if (REL_NAOeBASEFATURAMENTO(note)) return REGNFCANCELADAS;
        if (!isOfAccount(note, TXTCODCCCPED)) return REGNAOSELECIONADOS;
        return {};
    }

    bool isSelected(const Table& note) override { return summary.takes(note, reasonAgainst(note)); }

    void list() override {
        TmanCONTAAFI customer;  // of the open group
        GroupBreaks customers({[&](const QString&, const Totals& totals) {
            printCustomerAndCnpj(oPRINT.LINHA(2), customer);
            printColumns(oPRINT, kColumns, totals);
        }});
        const auto add = [&](const Table& note) {
            const TmanCONTAAFI next = customersOfNotes.of(note);
            customers.enter({next.campCLIFORAFI + ' ' + next.campCGCCPFAFI});
            customer = next;
            customers.add(amountsOf(note, {"VALCONTPED", "VALSERPED", "VALBASIRFP", "VRETIRFPED"}));
        };
        if (SortedRecords notes = selectedNotes(OrdersOfPeriod(period.from));
            notes.size() > 0 && forEach(notes, add)) {
            end(customers);
            printColumns(oPRINT.LINHA(2).COLUNA(52, "Total do período: "), kColumns, customers.total());
        }
        summary.IMPRIME_TOTAISdoPROCESSAMENTO(oPRINT, period);
    }
};

}  // namespace

void REL_RETENCAOIRRF() {
    TFRMRELRETENCAOIRRF().run();
}
