#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "orders/billed_notes.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/shipping/shipping_reports.h"

namespace {

struct TFRMRELCONFERENCIAdeTRANSPORTE : Report {
    TFRMRELCONFERENCIAdeTRANSPORTE()
        : Report(
              {.routine = "REL_CONFERENCIAdeTRANSPORTE",
               .title = "RELATÓRIO DE CONFERÊNCIA DO TRANSPORTE",
               .caption = "Parâmetros para Relatório de Conferência do Transporte",
               .width = 93,
               .explanation = {"   Esta função irá emitir um Relatório para conferência dos",
                               "conhecimentos de transportes recebidos das transportadoras",
                               "envolvidas no transporte das notas fiscais selecionadas para", "o relatório.",
                               "   Dependendo do período solicitado será utilizado também o Cadastro",
                               "Histórico, além do Cadastro principal."},
               .waitMessage = "Aguarde. Emitindo o Relatório de destino dos produtos por CNPJ...",
               .headings =
                   {"   No. da      Data da       Valor total                    Qtde",
                    "Nota fiscal    emissão         da Nota    Transportadora  volumes  Espécie         Peso Bruto",
                    "-----------    -------         -------    --------------  -------  -------         ----------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    TextRange& groups = texts(rangeOfCustomerGroups(), 10);

    void printCustomer(const QString& code) {
        const QString name = IDENTIFICA_NOMEdeFANTASIAdoCLIENTE(code);
        const Table& customer = CONTACLI.table;
        oPRINT.MANTEM_JUNTAS(5);
        oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ,
                              "Cliente: " + code + " - " + name + " - " + customer.text("ENDERECLI") + "/" +
                                  customer.text("CIDADECLI") + "/" + customer.text("ESTADOCLI"));
        oPRINT.LINHA(1);
    }

    void printNote(const Table& note) {
        oPRINT.LINHA(1)
            .COLUNA(2, note.number("NUMNFPED"), "@E 999,999")
            .COLUNA(4, note.date("DATCONTPED"))
            .COLUNA(3, note.number("VALCONTPED"), "@E 999,999,999.99")
            .COLUNA(2, note.text("CODTRANPED"), 14)
            .COLUNA(3, note.number("PACQTDEPED"), "@E 99999")
            .COLUNA(3, note.text("PACESPEPED"), 15)
            .COLUNA(1, note.number("PESOBRUPED"), "@E 99,999.999");
    }

    void printTotal(int column, const char* caption, const Totals& totals) {
        // The weight grows to the left, for it ends at the edge of the page.
        oPRINT.LINHA(2)
            .COLUNA(column, caption)
            .COLUNA(1, totals.count, "@E 99,999")
            .COLUNA(6, totals[0], "@E 999,999,999.999");
    }

    void list() override {
        showSelection("Ordem: Código do cliente/No. da nota", period, customers, groups);
        SortedRecords notes;
        const bool isRead = forEach(BilledNotes(period, {within("CODCLIPED", customers)}), [&](Table& note) {
            const QString customer = note.text("CODCLIPED");
            if (note.text("CONTEUDPED") == "M" && customers.contains(customer) && CONTACLI.seek({customer}) &&
                groups.contains(CONTACLI.table.text("GRUPOCLI")))
                notes.add(note, note.rawText("CODCLIPED") + note.text("NUMNFPED").rightJustified(9));
        });
        GroupBreaks byCustomer({[this](const QString&, const Totals& totals) {
            printTotal(41, "Total de NFs do cliente:", totals);
        }});
        const auto print = [&](const Table& note) {
            if (byCustomer.enter({note.text("CODCLIPED")})) printCustomer(note.text("CODCLIPED"));
            printNote(note);
            byCustomer.add({note.number("PESOBRUPED")});
        };
        if (!isRead || !forEach(notes, print)) return;
        end(byCustomer);
        printTotal(35, "Total de NFs geral do periodo:", byCustomer.total());
    }
};

}  // namespace

void REL_CONFERENCIAdeTRANSPORTE() {
    TFRMRELCONFERENCIAdeTRANSPORTE().run();
}
