#include "billing_tables/services/contracts.h"

#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/periodicity.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/services/service_listings.h"
#include "reports_commercial/services/service_scan.h"

namespace {

Table& contracts = DMCONTAS.TBCONTACON;
Table& customers = DMCONTAS.TBCONTACLI;
const QString kWait = "Aguarde. Imprimindo a Listagem do Arquivo de Contratos por Cliente...",
              kCount = "@E 9999,999";

// What all listings have of a contract, below its customer when he is another one. True then.
bool printContract(TznPRINT& print, GroupBreaks& byCustomer) {
    const bool isFirst = byCustomer.enter({contracts.text("CODCLICON")});
    if (isFirst) {
        print.MANTEM_JUNTAS(4);  // his line may need two
        print.TEXTO_COM_CRLF(
            2, print.COLESQ,
            "Cliente: " + QStringList{customers.text("CODIGOCLI"), customers.text("RAZSOCCLI"),
                                      customers.text("NOMECONCLI"), customers.text("TELEFOCLI")}
                              .join(" - "));
    }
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
        : Report(
              {.routine = "REL_CONTRATOSCLIENTES",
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
               .headings =
                   {"Códi-  No. do                                                 Data  do    Vecto do    Data  da                 Data da",
                    " go   contrato     Descrição do contrato                      contrato    contrato    rescisão   Devolvido ?  devolução",
                    " --   --------     ---------------------                      --------    --------    --------   -----------  ---------"},
               .tables = contractedServiceTables() << &contracts}) {}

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
            .COLUNA(2, CONTACON_TRDEVOLUCCON.textOf(ABREFLAG(flg01DEVOLUCCON)), 10)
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
        walkServicesOf(customer, [&](const Table& service) {
            const QStringList description = PREPARA_DESCRICAOdoSERVICO();
            const double cost = costInReais(month());
            oPRINT.LINHA(1)
                .COLUNA(0, service.text("CODSERCON"), 5)
                .COLUNA(6, description.value(0), 40)
                .COLUNA(3, service.text("DIAVECTO"), 2)
                .COLUNA(6, service.text("CODEMPSER"), 2)
                .COLUNA(5, cost, "@E 999,999,999.99");
            for (const QString& line : description.mid(1)) oPRINT.LINHA(1).COLUNA(11, line, 40);
        });
    }

    void list() override {
        showSelection(customerRange, begun, rescinded,
                      CONTACLI_TRPERCONCLI(trcbNUMERICOIMPtoTEXTO, {}, charging.index()).toString(),
                      TznADM::ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, situation.index()).toString());
        GroupBreaks byCustomer;
        int read = 0, customersListed = 0;
        forEach(contracts, [&] {
            ++read;
            if (!isSelected()) return;
            customersListed += printContract(oPRINT, byCustomer);
            printDetails();
            if (listsServices.isChecked()) printServices(contracts.text("CODCLICON"));
        });
        end(byCustomer);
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
        : Report(
              {.routine = "REL_CONTRATOSPENDENTES",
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
               .headings =
                   {"Códi-  No. do                                                 Data  do    Vecto do                                           Dias",
                    " go   contrato     Descrição do contrato                      contrato    contrato   Observação                             atraso",
                    " --   --------     ---------------------                      --------    --------   ----------                             ------"},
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
        end(byCustomer);
        oPRINT.LINHA(3).COLUNA(14,
                               "Total de Contratos pendentes: " + TRANSF(byCustomer.total().count, kCount));
    }
};

struct TFRMRELVENCIMENTOCONTRATO : Report {
    TFRMRELVENCIMENTOCONTRATO()
        : Report(
              {.routine = "REL_VENCIMENTOCONTRATO",
               .title = "RELATÓRIO DE VENCIMENTOS DOS CONTRATOS",
               .caption = "Relatório de Vencimentos dos contratos",
               .width = 120,
               .explanation = {"   Esta função irá emitir, a partir do Cadastro de Contratos, uma",
                               "relação dos contratos com os seus vencimentos.",
                               "   Poderá ser informado um intervalo de datas, que seleciona os",
                               "contratos pela data do vencimento ou, quando houver, pela data da",
                               "rescisão. Os contratos fora do intervalo não serão considerados.",
                               "   Os dias a vencer são sempre contados a partir da data do dia."},
               .waitMessage = kWait,
               .headings =
                   {"Códi-  No. do                                                 Data  do    Vecto do    Data  da                  Dias a",
                    " go   contrato     Descrição do contrato                      contrato    contrato    Rescisão   Periodicidade  vencer",
                    " --   --------     ---------------------                      --------    --------    --------   -------------  ------"},
               .tables = {&customers, &contracts}}) {
        remembered(period.first, "VECTOdosCONTRATOS", "DTDATVENCONINI");
        remembered(period.last, "VECTOdosCONTRATOS", "DTDATVENCONFIN");
    }

    DateRange& period = dates(rangeOfDays("DATVENCON", "Data do Vencimento/Rescisão", "Data do Vencimento"));
    RadioGroup& situation = choice("RADSITUATICLI", "Situação do Cliente", {"Ativo", "Inativo", "Independe"});

    int outOfRange = 0, ofOtherCustomers = 0, withoutDueDate = 0, running = 0, expired = 0, returned = 0;

    void printTerm() {
        using namespace TtrataPERIODICIDADES;
        oPRINT.COLUNA(2, contracts.date("DATRESCON"))
            .COLUNA(2, TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, ABREFLAG(flg02PERIODCON)).toString(),
                    13);
        const QDate due = contracts.date("DATVENCON");
        const qint64 days = znGERAL.DATADIA.daysTo(due);
        ++(due.isNull() ? withoutDueDate : days > 0 ? running : expired);
        if (due.isValid()) oPRINT.COLUNA(3, days > 0 ? numberInColumn(double(days), "9999") : "----");
        if (!contracts.isEmpty("OBSCON")) oPRINT.LINHA(1).COLUNA(0, "Obs: " + contracts.text("OBSCON"));
        returned += ABREFLAG(flg01DEVOLUCCON) == "S";
    }

    void printCounts() {
        const int leftOut = outOfRange + ofOtherCustomers, listed = withoutDueDate + running + expired;
        const std::tuple<int, const char*, int> counts[] = {
            {3, "Total de Contratos Lidos....................: ", leftOut + listed},
            {2, "Total de Contratos Desprezados..............: ", leftOut},
            {1, "   - Total de Contratos Fora do Intervalo...: ", outOfRange},
            {1, "   - Total com Clientes Inativos............: ", ofOtherCustomers},
            {2, "Total de Contratos a Vencer.................: ", listed},
            {1, "   - Total de Contratos Sem vencimento......: ", withoutDueDate},
            {1, "   - Total de Contratos A Vencer............: ", running},
            {1, "   - Total de Contratos Já Vencidos.........: ", expired},
            {2, "Controle da Devolução dos Contratos.........: ", listed},
            {1, "   - Contratos Não Devolvidos...............: ", listed - returned},
            {1, "   - Contratos Ja Devolvidos................: ", returned}};
        for (const auto& [lines, caption, count] : counts)
            oPRINT.CHARcomCABEC(lines, 10, caption + TRANSF(count, kCount));
    }

    void list() override {
        showSelection(period,
                      TznADM::ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, situation.index()).toString());
        GroupBreaks byCustomer;
        forEach(contracts, [&] {
            if (!CONTACLI.seek({contracts.text("CODCLICON")}) ||
                !TznADM::ADM_SELECIONA_ATIVOouINATIVO(situation.index(), customers.text("SITUATICLI"))) {
                ++ofOtherCustomers;
            } else if (!period.contains(contracts.date(contracts.date("DATRESCON").isNull() ? "DATVENCON"
                                                                                            : "DATRESCON"))) {
                ++outOfRange;
            } else {
                printContract(oPRINT, byCustomer);
                printTerm();
            }
        });
        printCounts();
    }
};

}  // namespace

void REL_CONTRATOSCLIENTES() {
    TFRMRELCONTRATOSCLIENTES().run();
}

void REL_CONTRATOSPENDENTES() {
    TFRMRELCONTRATOSPENDENTES().run();
}

void REL_VENCIMENTOCONTRATO() {
    TFRMRELVENCIMENTOCONTRATO().run();
}
