#include "fiscal_files/text_files/file_writer.h"
#include "framework/codes/registration_numbers.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/order_scan.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

const QString kNoGroup = "----------";
const AmountColumns kColumns = {{1}, {1}, {1}, {1}, {1}};
constexpr int kWithheld = 2;  // among them

// Several customers may have one CNPJ: the first one met gives it group and name.
struct CnpjHolder {
    QString cnpj, group, name;
};

struct TFRMRELRETINSSPORCNPJ : Report {
    TFRMRELRETINSSPORCNPJ()
        : Report(
              {.routine = "REL_RETINSSPORCNPJ",
               .title = "FATURAMENTO - RELATÓRIO DO PERÍODO DE RETENÇÃO DO INSS POR CNPJ",
               .caption = "Parâmetros para Relatório de Retenção do INSS por CNPJ",
               .width = 130,
               .explanation = {"   Esta função irá emitir um Relatório das Notas fiscais do período",
                               "que tenham Valor de INSS calculado pelo sistema, sem as canceladas.",
                               "   Os totais são sempre por CNPJ, em ordem de CNPJ, Grupo ou Razão",
                               "Social. Havendo vários Clientes com um mesmo CNPJ, valem o Grupo e",
                               "a Razão Social do primeiro encontrado.",
                               "   Poderá também ser gravado um arquivo texto contendo:",
                               "   - Código do grupo", "   - Total do INSS retido do grupo",
                               "   Quando o período exigir, o Cadastro Histórico de Pedidos será lido",
                               "junto com o Cadastro de Pedidos."},
               .waitMessage = "Aguarde. Emitindo o Relatório de Retenção do INSS por CNPJ...",
               .headings =
                   {"Grupo do   Código do    No.da     Data da     Data do      Valor total        Base de       Valor da        Outros          Valor",
                    "Cliente     Cliente    NFS/RPS    emissão      Vecto         da Nota          Cálculo       Retenção      Descontos        Líquido",
                    "-------    ---------   -------    -------     -------      -----------        -------       --------      ---------        -------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão", {"CNPJ do cliente", "Código do Grupo", "Alfabética"});
    QCheckBox& CHKGRAVAARQ = option("CHKGRAVAARQ", "Grava um arquivo com os totais ?");
    QCheckBox& CHKSOTOTAIS = option("CHKSOTOTAIS", "Relatório emite somente os totais ?");

    CustomersOfNotes customersOfNotes;
    QHash<QString, CnpjHolder> holders;  // by CNPJ
    TaexGRAVAEXTERNO oGRATOTAISporGRUPO{23, tamREGFIXO};
    GroupBreaks byCnpj{
        {[this](const QString& cnpj, const Totals& totals) { endCnpj(holders[cnpj], totals); }}};

    void select(Table& note, SortedRecords& notes) {
        const QString code = note.text("CODCLIPED");
        if (note.number("VRETINSPED") == 0 || note.text("SITUAPED") != "S" ||
            note.text("EMITENFPED") != "S" || !CONTACLI.seek({code}))
            return;
        const QString group = CONTACLI.table.text("GRUPOCLI");
        const TmanCONTAAFI customer = customersOfNotes.of(note);
        const QString& cnpj = customer.campCGCCPFAFI;
        if (!holders.contains(cnpj))
            holders[cnpj] = {cnpj, group.isEmpty() ? kNoGroup : group, customer.campRAZSOCAFI};
        const QString first =
            QStringList{"", holders[cnpj].group, holders[cnpj].name}[RADORDEMEMISSAO.index()];
        notes.add(note, SIS_LEFTF(first, 40) + SIS_LEFTF(cnpj, 14) + SIS_LEFTF(code, 10) +
                            note.date("DATCONTPED").toString(Qt::ISODate));
    }

    void endCnpj(const CnpjHolder& holder, const Totals& totals) {
        oPRINT.LINHA(2).COLUNA(21, "Total do CNPJ " + TzncnpjieTRATA::CGC_EDITA(holder.cnpj) + ": ", 34);
        printColumns(oPRINT, kColumns, totals);
        oGRATOTAISporGRUPO.INCLUI_REG(
            {fixed::text("Grupo", 12, holder.group), fixed::amount("INSS retido", 11, 2, totals[kWithheld])});
    }

    void printNote(const Table& note) {
        const CnpjHolder holder = holders.value(customersOfNotes.of(note).campCGCCPFAFI);
        if (byCnpj.enter({holder.cnpj})) {
            oPRINT.MANTEM_JUNTAS(4);
            oPRINT.LINHA(2)
                .COLUNA(0, "CNPJ: " + TzncnpjieTRATA::CGC_EDITA(holder.cnpj) + " - " + holder.name +
                               (holder.group == kNoGroup ? QString() : " - Grupo: " + holder.group))
                .LINHA(1);
        }
        const QList<double> amounts = amountsOf(note, {"VALCONTPED", "VALBASINSP", "VRETINSPED"})
                                      << otherDeductions(note, "VRETINSPED") << note.number("VALLIQPED");
        byCnpj.add(amounts);
        if (CHKSOTOTAIS.isChecked()) return;
        const char* const number = note.number("NUMNFEPED") != 0 ? "NUMNFEPED" : "NUMNFPED";
        oPRINT.LINHA(1)
            .COLUNA(0, holder.group, 10)
            .COLUNA(1, note.text("CODCLIPED"), 10)
            .COLUNA(1, note.number(number), "99999999")
            .COLUNA(2, note.date("DATCONTPED"))
            .COLUNA(2, note.date("VECTOPED"))
            .COLUNA(0, " ");
        printColumns(oPRINT, kColumns, amounts);
    }

    void writeFile() {
        const QString path = GERA_NOMEARQSAIDA({.folder = "RETENCAO_INSS",
                                                .name = "INSS",
                                                .start = TznOBRVCL::DTOC(period.from),
                                                .end = TznOBRVCL::DTOC(period.to)});
        if (!oGRATOTAISporGRUPO.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO)) return;
        oPRINT.LINHA(3).COLUNA(0, "Arquivo gravado com totais: " + path);
        oPRINT.LINHA(1).COLUNA(0, "Total de registros gravados: " +
                                      QString::number(oGRATOTAISporGRUPO.KTOTALdeREGISTROS_GRAVADOS()));
    }

    void list() override {
        constexpr const char* kOrders[] = {"Ordem de emissão: CNPJ / Código do cliente",
                                           "Ordem de emissão: Grupo / Código do cliente",
                                           "Ordem de emissão: Razão social do cliente"};
        showSelection(period, kOrders[RADORDEMEMISSAO.index()]);
        SortedRecords notes;
        if (!forEach(OrdersOfPeriod(period.from, within("DATCONTPED", period)),
                     [&](Table& note) { select(note, notes); }))
            return;
        if (!forEach(notes, [this](const Table& note) { printNote(note); })) return;
        end(byCnpj);
        printColumns(oPRINT.LINHA(3).COLUNA(31, "Total geral do período: "), kColumns, byCnpj.total());
        if (CHKGRAVAARQ.isChecked() && !wasStopped()) writeFile();
    }
};

}  // namespace

void REL_RETINSSPORCNPJ() {
    TFRMRELRETINSSPORCNPJ().run();
}
