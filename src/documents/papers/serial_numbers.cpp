#include "documents/papers/papers.h"
#include "framework/reports/report.h"
#include "framework/text/conversions.h"
#include "orders/usual_ranges.h"

namespace {

Table& equipment = DMFATURA.TBFATUREQU;

struct TFRMRELCOMPNF : Report {
    TFRMRELCOMPNF()
        : Report({.routine = "REL_COMPLEMENTONF",
                  .title = "COMPLEMENTO DA NOTA FISCAL",
                  .caption = "Parâmetros para Complemento de Nota Fiscal",
                  .explanation = {"   Esta função irá emitir, em uma folha para cada nota fiscal, os números",
                                  "de série dos equipamentos vendidos por ela, conforme o Cadastro de",
                                  "Equipamentos."},
                  .waitMessage = "Aguarde. Emitindo o Complemento da Nota Fiscal...",
                  .headings =
                      {"No. de Série  Produto         Descrição                                 Garantia",
                       "------------  --------------  ----------------------------------------  --------"},
                  .tables = {&equipment, &CONTACLI.table, &ESTOQMAT.table}}) {}

    NumberRange& notes = numbers(
        {"NUMNFVEQU", "No. da Nota Fiscal", "NÚMERO DA NOTA FISCAL INICIAL MAIOR QUE NÚMERO FINAL."}, 9);

    bool checkSelection() override {
        return !notes.isOpen() || refuse(notes.first, "NÚMERO DA NOTA FISCAL NÃO FOI INFORMADO.");
    }

    QString note() const {
        return TznOBRVCL::INTtoSTR_ZEROS(equipment.integer("NUMNFVEQU"), 9) +
               equipment.text("CODCLIEQU").leftJustified(10);
    }

    void beginNote() {
        oPRINT.LINATU = oPRINT.KLIMITEPAG;  // the next line begins a sheet
        const QString customer = CONTACLI.PESQNOME(equipment.text("CODCLIEQU"), sdaSEM_CODIGO).left(43);
        oPRINT.LINHA(1).COLUNA(
            0, QString("Nota Fiscal No. %1 - Cliente: ").arg(equipment.integer("NUMNFVEQU")) + customer, 0,
            CellStyle::Bold);
    }

    void list() override {
        SortedRecords selected;
        for (bool found = equipment.first(); found; found = equipment.next())
            if (equipment.integer("NUMNFVEQU") != 0 && notes.contains(equipment.integer("NUMNFVEQU")))
                selected.add(equipment, note() + equipment.text("CODMATEQU"));
        GroupBreaks groups({[&](const QString&, const Totals& totals) {
            oPRINT.LINHA(2).COLUNA(0, QString("Total de Equipamentos: %1").arg(totals.count));
        }});
        const auto print = [&](Table&) {
            if (groups.enter({note()})) beginNote();
            groups.add({});
            oPRINT.LINHA(1)
                .COLUNA(0, equipment.text("NUMSEREQU"), 12)
                .COLUNA(2, equipment.text("CODMATEQU"), 14)
                .COLUNA(2, ESTOQMAT.PESQNOME(equipment.text("CODMATEQU"), sdaSEM_CODIGO), 40);
            if (const int months = equipment.integer("PRZEMPEQU"))
                oPRINT.COLUNA(2, QString(months == 1 ? "%1 mês" : "%1 meses").arg(months, 2));
        };
        if (forEach(selected, print)) end(groups);
    }
};

}  // namespace

void REL_COMPLEMENTONF() {
    TFRMRELCOMPNF().run();
}
