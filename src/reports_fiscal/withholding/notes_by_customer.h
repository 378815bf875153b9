// The reports of one tax that was withheld in a period, by customer and number of the note.
#pragma once

#include "finance/registers/bank_accounts.h"
#include "framework/tables/table_groups.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/note_columns.h"

namespace fiscalReports {

class NotesByCustomer : public Report {
  protected:
    NotesByCustomer(ReportDescription description, const QString& tax)
        : Report(completed(std::move(description), tax)) {}

    virtual bool isSelected(const Table& note) = 0;

    // Those of these orders, by customer and by the CNPJ that he had then. Shows the selection in the title, too.
    SortedRecords selectedNotes(auto&& orders) {
        showSelection(period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        SortedRecords notes;
        const bool isRead = forEach(orders, [&](Table& note) {
            if (isSelected(note))
                notes.add(note,
                          keyByNumber(note, note.rawText("CODCLIPED") +
                                                customersOfNotes.of(note).campCGCCPFAFI.leftJustified(14)));
        });
        return isRead ? notes : SortedRecords();
    }

    DateRange& period =
        dates({"DATCONTPED", "Data Emissão da Nota", "DATA DA EMISSÃO DA NOTA INICIAL MAIOR QUE DATA FINAL.",
               "Data emissão da Nota"});
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    CustomersOfNotes customersOfNotes;

  private:
    static ReportDescription completed(ReportDescription description, const QString& tax) {
        description.title = "FATURAMENTO - RELATÓRIO MENSAL DE RETENÇÃO DO " + tax;
        description.width = 130;
        description.explanation = {"   Esta função irá emitir um Relatório das Notas fiscais emitidas no",
                                   "período selecionado, com um total para cada Cliente e um total",
                                   "geral. As Notas canceladas ficam de fora.",
                                   "   Somente serão consideradas Notas fiscais que tenham Valor de " + tax,
                                   "calculado pelo sistema.",
                                   "   Dependendo do período selecionado será considerado o Cadastro de",
                                   "Pedidos e também o Cadastro Histórico de Pedidos."};
        description.tables << FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table;
        return description;
    }
};

}  // namespace fiscalReports
