#include "billing_tables/services/contracts.h"

#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/periodicity.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/services/service_listings.h"

namespace {

Table& contracts = DMCONTAS.TBCONTACON;
Table& services = DMCONTAS.TBCONTASER;
Table& customers = DMCONTAS.TBCONTACLI;
const QString kWait = "Aguarde. Imprimindo a Listagem do Arquivo de Contratos por Cliente...",
              kCount = "@E 9999,999";

// What both listings have of a contract, below its customer when he is another one. True then.
bool printContract(TznPRINT& print, GroupBreaks& byCustomer) {
    const bool isFirst = byCustomer.enter({contracts.text("CODCLICON")});
    if (isFirst)
        print.LINHA(2).COLUNA(
            0, "Cliente: " + QStringList{customers.text("CODIGOCLI"), customers.text("RAZSOCCLI"),
                                         customers.text("NOMECONCLI"), customers.text("TELEFOCLI")}
                                 .join(" - "));
    byCustomer.add({});
    print.LINHA(1)
        .COLUNA(0, contracts.text("CODIGOCON"), 2)
        .COLUNA(4, contracts.text("NUMCONTCON"), 10)
        .COLUNA(3, contracts.text("DESCRCON"), 40)
        .COLUNA(2, contracts.date("DATINICON"))
        .COLUNA(2, contracts.date("DATVENCON"));
    return isFirst;
}

struct TFRMRELCONTRATOSCLIENTES : Report {
    TFRMRELCONTRATOSCLIENTES()
        : Report({.routine = "REL_CONTRATOSCLIENTES",
                  .title = "LISTAGEM DOS CONTRATOS DOS CLIENTES",
                  .caption = "Listagem dos Contratos dos clientes",
                  .width = 120,
                  .explanation = {"   Esta função irá emitir uma listagem a partir do Cadastro de",
                                  "Contratos, contendo todas as informações lá cadastradas.",
                                  "   Poderão ser selecionados contratos especificos através dos",
                                  "parametros informados em seguidas.",
                                  "   Opcionalmente poderão ser listados os serviços cadastraddos para",
                                  "os contratos selecionados."},
                  .waitMessage = kWait,
                  .headings = {"Códi-  No. do                                                 Data  do    "
                               "Vecto do    Data  da                 Data da",
                               " go   contrato     Descrição do contrato                      contrato    "
                               "contrato    rescisão   Devolvido ?  devolução",
                               " --   --------     ---------------------                      --------    "
                               "--------    --------   -----------  ---------"},
                  .tables = Tables{&DMARQUIVOS.TBARQINS, &customers, &contracts, &DMCONTAS.TBCONTADSC,
                                   &DMCONTAS.TBCONTAETC, &services, &FATURTSE.table} +
                            CONTAMOE_ARQUIVOS()}) {}

    TextRange& customerRange = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);
    DateRange& begun = dates({"DATINICON", "Data do Contrato",
                              "DATA DO CONTRATO INICIAL MAIOR QUE DATA FINAL.", "Data do Contrato"});
    DateRange& rescinded =
        dates({"DATRESCON", "Data da Rescisão", "DATA DA RESCISÃO DO CONTRATO INICIAL MAIOR QUE DATA FINAL.",
               "Data da Rescisão"});
    QCheckBox& listsServices =
        remembered(option("CHKLISTASERVICOS", "Lista individualmente os serviços do contrato ?"),
                   "CONTRATOSdosCLIENTES", "LISTASERVDOSCLIENTES");
    RadioGroup& charging = remembered(
        choice("RADPERCONCLI", "Cobrança por contrato", {"Independente", "Com cobrança", "Não tem cobrança"}),
        "CONTRATOSdosCLIENTES", "PERCONCLICON");
    RadioGroup& situation = choice("RADSITUATICLI", "Situação do Cliente", {"Ativo", "Inativo", "Independe"});

    static QString month() { return DMARQUIVOS.TBARQINS.text("MESREFFAT"); }

    bool isSelected() const {
        const QString customer = contracts.text("CODCLICON");
        return customerRange.contains(customer) && begun.contains(contracts.date("DATINICON")) &&
               rescinded.contains(contracts.date("DATRESCON")) && CONTACLI.seek({customer}) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(situation.index(), customers.text("SITUATICLI")) &&
               SELECIONA_COBRANCAporCONTRATO(charging.index(), ABREFLAG(flg06PERCONCLI));
    }

    void printDetails() {
        using namespace TtrataPERIODICIDADES;
        oPRINT.COLUNA(2, contracts.date("DATRESCON"))
            .COLUNA(2, CONTACON_TRDEVOLUCCON(trgerCODIGOtoTEXTO, ABREFLAG(flg01DEVOLUCCON)).toString(), 10)
            .COLUNA(3, contracts.date("DATDEVCON"));
        oPRINT.INICIALIZA_TBDETALHES(" - ");
        oPRINT.ADDTBDETALHES("Obs", contracts.text("OBSCON"));
        if (const QString period = ABREFLAG(flg02PERIODCON);
            !period.isEmpty() && QString("-ADGJMPSVWZ").contains(period))
            oPRINT.ADDTBDETALHES("Periodicidade",
                                 TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, period).toString());
        oPRINT.IMPRIME_TBDETALHES(1);
    }

    void printServices(const QString& customer) {
        if (!CONTASER.seek({customer})) return;
        oPRINT.LINHA(1).COLUNA(
            0, "Serviço    Descrição do serviço                       dia   Empresa     Custo total");
        for (; !services.atEnd() && services.text("CODCLICON") == customer; services.next()) {
            const QStringList description = PREPARA_DESCRICAOdoSERVICO();
            const double cost = CALCULA_CUSTO_TOTALdoSERVICO(month());
            oPRINT.LINHA(1)
                .COLUNA(0, services.text("CODSERCON"), 5)
                .COLUNA(6, description.value(0), 40)
                .COLUNA(3, services.text("DIAVECTO"), 2)
                .COLUNA(6, services.text("CODEMPSER"), 2)
                .COLUNA(5, cost, "@E 999,999,999.99");
            for (const QString& line : description.mid(1)) oPRINT.LINHA(1).COLUNA(11, line, 40);
        }
    }

    void list() override {
        showSelection(customerRange, begun, rescinded,
                      CONTACLI_TRPERCONCLI(trcbNUMERICOIMPtoTEXTO, {}, charging.index()).toString(),
                      "Situação: " + QStringList{"Ativos", "Inativos", "Independe"}.value(situation.index()));
        GroupBreaks byCustomer;
        int read = 0, customersListed = 0;
        forEach(contracts, [&] {
            ++read;
            if (!isSelected()) return;
            customersListed += printContract(oPRINT, byCustomer);
            printDetails();
            if (listsServices.isChecked()) printServices(contracts.text("CODCLICON"));
        });
        byCustomer.end();
        const int listed = byCustomer.total().count;
        oPRINT.LINHA(3).COLUNA(14, "Total de Contratos Lidos............: " + TRANSF(read, kCount));
        oPRINT.LINHA(1).COLUNA(14, "   - Total de Contratos Considerados: " + TRANSF(listed, kCount));
        oPRINT.LINHA(1).COLUNA(14, "   - Total de Contratos Desprezados.: " + TRANSF(read - listed, kCount));
        oPRINT.LINHA(2).COLUNA(14,
                               "Total de Clientes considerados......: " + TRANSF(customersListed, kCount));
        if (listsServices.isChecked())
            oPRINT.LINHA(2).COLUNA(14, "Mês de Referência...................: " + month());
    }
};

struct TFRMRELCONTRATOSPENDENTES : Report {
    TFRMRELCONTRATOSPENDENTES()
        : Report({.routine = "REL_CONTRATOSPENDENTES",
                  .title = "RELAÇÃO DE CONTRATOS PENDENTES DE DEVOLUÇÃO",
                  .caption = "Listagem de Contratos Pendentes de Devolução",
                  .width = 130,
                  .explanation = {"   Esta função irá emitir uma relação a partir do Cadastro de",
                                  "Contratos, contendo as informações referentes as pendências de",
                                  "devolução por parte dos clientes.",
                                  "   Poderá ser informada uma data limite para a seleção dos",
                                  "contratos listados, limite este que será a data do contrato.",
                                  "Acima da data informada os contratos não serão considerados."},
                  .waitMessage = kWait,
                  .headings = {"Códi-  No. do                                                 Data  do    "
                               "Vecto do                                           Dias",
                               " go   contrato     Descrição do contrato                      contrato    "
                               "contrato   Observação                             atraso",
                               " --   --------     ---------------------                      --------    "
                               "--------   ----------                             ------"},
                  .tables = {&customers, &contracts}}) {}

    TZNGETDATA& latest = single("TXTDATINICON", "Data do Contrato", *new TZNGETDATA);

    void list() override {
        const QDate limit = latest.ASDATETIME();
        GroupBreaks byCustomer;
        forEach(contracts, [&] {
            const QDate begun = contracts.date("DATINICON");
            if (ABREFLAG(flg01DEVOLUCCON) != "N" || (limit.isValid() && begun > limit) ||
                !CONTACLI.seek({contracts.text("CODCLICON")}))
                return;
            printContract(oPRINT, byCustomer);
            oPRINT.COLUNA(2, contracts.text("OBSCON"), 40)
                .COLUNA(1, TznOBRVCL::INTtoSTR_ESPACOS(begun.daysTo(znGERAL.DATADIA), 4));
        });
        byCustomer.end();
        oPRINT.LINHA(3).COLUNA(14,
                               "Total de Contratos pendentes: " + TRANSF(byCustomer.total().count, kCount));
    }
};

}  // namespace

void REL_CONTRATOSCLIENTES() {
    TFRMRELCONTRATOSCLIENTES().run();
}

void REL_CONTRATOSPENDENTES() {
    TFRMRELCONTRATOSPENDENTES().run();
}
