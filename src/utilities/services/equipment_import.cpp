#include "company/password_prompt.h"
#include "fiscal_files/text_files/file_reader.h"
#include "framework/reports/report.h"
#include "framework/text/numbers.h"
#include "order_forms/work_orders/equipment.h"
#include "order_forms/work_orders/maintenance_contracts.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "utilities/services/service_tools.h"

namespace {

// Without any, the tables stand on its customer and its contract.
QStringList objectionsTo(const TmanFATUREQU& unit) {
    QStringList objections;
    if (unit.NUMSEREQU.isEmpty()) objections << "No. SÉRIE DO EQUIPAMENTO NÃO FOI INFORMADO.";
    if (unit.CODCONEQU.isEmpty()) objections << "CÓDIGO DO CONTRATO NÃO FOI INFORMADO.";
    if (unit.CODCLIEQU.isEmpty()) objections << "CÓDIGO DO CLIENTE NÃO FOI INFORMADO.";
    if (unit.CODMATEQU.isEmpty()) objections << "CÓDIGO DO PRODUTO NÃO FOI INFORMADO.";
    if (FATUREQU.seek({unit.NUMSEREQU}))
        objections << "NÚMERO DE SÉRIE DO EQUIPAMENTO JÁ EXISTENTE NO CADASTRO: " + unit.NUMSEREQU;
    objections << objectionToContractOfEquipment(unit.CODCONEQU);
    if (!CONTACLI.DBSEEK(unit.CODCLIEQU, msgSEM_MENSAGEM, tpinfOPCIONAL)) objections << KMENS_GERAL;
    if (!ESTOQMAT.DBSEEK(unit.CODMATEQU, msgSEM_MENSAGEM, tpinfOPCIONAL)) objections << KMENS_GERAL;
    objections.removeAll(QString());
    return objections;
}

struct TequLECADASTRO : Report {
    TequLECADASTRO()
        : Report({.routine = "FATUREQU_LECADASTRO",
                  .title = "LEITURA DE UM CADASTRO DE EQUIPAMENTOS",
                  .width = 110,
                  .explanation = {"   Esta função irá ler um Arquivo externo, em formato texto (TXT)",
                                  "contendo registros que serão incluídos no respectivo cadastro ora",
                                  "em tratamento.",
                                  "   O Cadastro eventualmente já existente não será eliminado o que",
                                  "significa que os registros lidos no arquivo texto serão acrescentados",
                                  "aos já existentes."},
                  .waitMessage = "Aguarde. Efetuaando a leitura do Arquivo externo...",
                  .headings = {"No. Série   Contrato    Cliente     Produto         Irregularidades",
                               "---------   --------    -------     -------         ---------------"},
                  .tables = {&CONTACLI.table, &ESTOQMAT.table, &FATURCCM.table, &FATUREQU.table},
                  .right = FATUREQU.right}) {}

    bool prepare() override {
        oPRINT.AADD(QString("Cadastro de Equipamentos atual: %1 registros.").arg(FATUREQU.table.count()));
        return SOLICITAaSENHAdoUSUARIO("LEITURAEQUIPAMENTOS",
                                       "Leitura do " + OBTENCAOdoNOMEdoARQUIVO(FATUREQU.table));
    }

    // Whether it was included.
    bool readLine(const QString& line) {
        TmanFATUREQU unit;
        unit.PREPVAR(fmINCLUSAO);
        oPRINT.LINHA(1);
        const std::pair<QString*, int> fields[] = {
            {&unit.NUMSEREQU, 10}, {&unit.CODCONEQU, 10}, {&unit.CODCLIEQU, 10}, {&unit.CODMATEQU, 14}};
        for (int start = 0; const auto& [field, width] : fields) {
            *field = withoutTrailingBlanks(line.mid(start, width));
            oPRINT.COLUNA(start == 0 ? 0 : 2, *field, width);
            start += width;
        }
        // Some files have numbers at the end of the field. What was read before keeps its blanks.
        if (!FATUREQU.seek({unit.NUMSEREQU})) unit.NUMSEREQU = unit.NUMSEREQU.trimmed();
        QStringList objections = objectionsTo(unit);
        if (objections.isEmpty()) {
            unit.takePlaceOfCustomer();
            unit.takeWarrantyOfContract();
            if (!unit.FATUREQU_ATUALIZA_MANUT()) objections << "O REGISTRO NÃO PÔDE SER GRAVADO.";
        }
        if (objections.isEmpty()) oPRINT.COLUNA(2, "Incluído");
        for (const QString& objection : std::as_const(objections)) oPRINT.LINHA(1).COLUNA(14, objection);
        return objections.isEmpty();
    }

    void list() override {
        TmanZUNOPLAY file;
        if (!file.PEDE_NOMdoARQUIVO_EXTERNO(arqtipoTXT,
                                            "Informe o Arquivo contendo os Equipamentos a serem lidos...") ||
            !file.INICIA_LEITURAsemMODELOdeLAYOUT())
            return;
        const QString name = file.KNOMEdoARQUIVOaSERLIDO;
        int read = 0, included = 0;
        if (!forEach(file.oSTRDADOS, [&](const QString& line) { ++read, included += readLine(line); }))
            return;
        // A file whose reading was stopped stays where it is, to be read again.
        if (read == file.oSTRDADOS.size()) file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);

        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(19, ideempNAO_IDENTIFICA_EMPRESA);
        oPRINT.LINHA(2).COLUNA(0, "Nome do arquivo Lido: " + name);
        oPRINT.EMITE_TB_SEM_AJUSTE(
            2, oPRINT.COLAUX,
            {"Registros Lidos........................: " + TRANSF(read, "@E 9999,999"),
             "   - Registros Desprezados.............: " + TRANSF(read - included, "@E 9999,999"),
             "   - Registros Considerados............: " + TRANSF(included, "@E 9999,999")});
    }
};

}  // namespace

void FATUREQU_LECADASTRO() {
    TequLECADASTRO().run();
}
