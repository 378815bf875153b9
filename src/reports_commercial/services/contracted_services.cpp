#include "billing_tables/services/contracted_services.h"

#include "billing_tables/job_positions.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/month_report.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "parties/customers.h"
#include "reports_commercial/services/service_listings.h"

namespace {

constexpr const char* kCost = "@E 999,999.999999";

QString yesOrNo(const QString& code) {
    return TRSIMNAO(code, sdaSEM_CODIGO, trsnNAOASSUMENADA);
}
// Nothing typed takes all.
bool matches(const QString& typed, const char* column) {
    const QString wanted = withoutTrailingBlanks(typed);
    return wanted.isEmpty() || CONTASER.table.text(column) == wanted;
}

struct TFRMRELSERVICOSCLIENTES : ServicesOfAMonth {
    TFRMRELSERVICOSCLIENTES()
        : ServicesOfAMonth(
              {.routine = "REL_SERVICOSCLIENTES",
               .title = "LISTAGEM DOS SERVIÇOS DOS CLIENTES",
               .caption = "Parâmetros para listagem dos Serviços dos Clientes",
               .width = 119,
               .explanation = {"   Esta função irá emitir uma relação a partir do Arquivo de Serviços",
                               "por Cliente, contendo todas as informações referentes aos mesmos.",
                               "   Os serviços que já foram cancelados, com Dia do Vencimento = 99 ",
                               "indicando que não tem cobrança não serão aqui considerado. Também",
                               "não serão considerados os clientes cuja periodicidade de cobrança",
                               "informe que não tem cobrança.",
                               "   Poderão ser informados alguns parâmetros em seguida para seleção",
                               "de serviços ou de clientes específicos.",
                               "Clientes Inativos não serão considerados."},
               .waitMessage = "Aguarde. Imprimindo a Listagem do Arquivo de Serviços por Cliente...",
               .headings =
                   {"Códi-  Con-   Dia   Vence  Obedece  Empresa  Próximo    ---------------  Valor do serviço  -----------------  Tipo de",
                    " go   Trato  Vecto  mês ?  parc. ?  C.Pagto  Reajust    Qtde    Dias  No. Horas    V.unitário    Valor Total  Serviço",
                    " --   -----  -----  -----  -------  -- ----  -------    ----    ----  ---------    ----------    -----------  -------"},
               .tables = tablesOfServices()}) {}

    TextRange& customerRange = codes(
        {"CODIGOCLI", "Código do Cliente", "CLIENTE INICIAL MAIOR QUE CLIENTE FINAL.", "Cliente"}, CONTACLI);
    TextRange& positions =
        codes({"CODCARSER", "Código do Cargo", "CÓDIGO DO CARGO INICIAL MAIOR QUE CÓDIGO FINAL.", "Cargo"},
              FATURCAR);
    TextRange& days = daysOfMonth(
        {"DIAVECTO", "Dia para seleção", "PRIMEIRO DIA DE SELEÇÃO DO PERÍODO MAIOR QUE O ÚLTIMO.", "Dia"});
    LineEdit& billingService = code("TXTCODTSESER", "Código do serviço faturamento", FATURTSE);
    TZNGETMES& readjustment = single("TXTDATPRXREA", "Próximo Reajuste", *new TZNGETMES);
    LineEdit& company = single("TXTCODEMPSER", "Código da Empresa", *new LineEdit(2));
    RadioGroup& kinds = choice("RADTIPOSERSER", "Tipo de Serviço",
                               {"Prestação de Serviço", "Recibo de Locação", "Não se Aplica"}, 2);

    QString kind() const {
        return TznADM::ADM_TRTIPOSERxxx(trtiposerNUMERICOtoCODIGOZUNO, {}, kinds.index()).toString();
    }

    bool isSelected() const {
        const QString day = services.text("DIAVECTO");
        return matches(billingService.text(), "CODSERCON") &&
               customerRange.contains(services.text("CODCLICON")) &&
               positions.contains(services.text("CODCARSER")) &&
               matches(readjustment.ASSTRING(), "DATPRXREA") && days.contains(day) && day != "99" &&
               matches(company.text(), "CODEMPSER") && (kind() == "N" || matches(kind(), "TIPOSERSER")) &&
               isOfBilledCustomer();
    }

    void printCustomer() {
        oPRINT.INICIALIZA_TBDETALHES(" - ");
        oPRINT.ADDTBDETALHES("Cliente", customer.text("CODIGOCLI") + " - " + customer.text("RAZSOCCLI"));
        oPRINT.ADDTBDETALHES({}, customer.text("NOMECONCLI"));
        oPRINT.ADDTBDETALHES({}, customer.text("TELEFOCLI"));
        oPRINT.ADDTBDETALHES("Emite", CONTACLI_TRTIPEMICLI.textOf(ABREFLAG(flg12TIPEMICLI)));
        oPRINT.IMPRIME_TBDETALHES(2);
    }

    void printService(double cost) {
        oPRINT.LINHA(1)
            .COLUNA(0, services.text("CODSERCON"), 5)
            .COLUNA(3, services.text("CODCONCLI"), 2)
            .COLUNA(4, services.text("DIAVECTO"), 2)
            .COLUNA(5, yesOrNo(services.text("MESVECTO")), 3)
            .COLUNA(5, yesOrNo(ABREFLAG(flg01CRIPARSER)), 3)
            .COLUNA(4, services.text("CODEMPSER"), 2)
            .COLUNA(1, services.text("CODTCPSER"), 3)
            .COLUNA(3, services.text("DATPRXREA"), 7)
            .COLUNA(1, services.number("QTDITESER"), "@E 999.999")
            .COLUNA(1, services.number("DIASCON"), "@E 999.999")
            .COLUNA(1, services.number("HORASCON"), "@E 999.999999")
            .COLUNA(1, unitCostOfService(), "@E 99,999.999999")
            .COLUNA(1, cost, kCost)
            .COLUNA(2, TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoRESUMIDO, services.text("TIPOSERSER"))
                           .toString());
    }

    void printDetails() {
        const auto isGiven = [this](const char* column) {
            return !TznOBRVCL::ISSTREMPTY(services.text(column));
        };
        if (isGiven("DATINISER") || isGiven("DATFINSER") || isGiven("CODMOESER") || isGiven("DTMOEDA"))
            oPRINT.LINHA(1)
                .COLUNA(4, "Cobranca - Inicio: " + TznOBRVCL::DTOC(services.date("DATINISER")))
                .COLUNA(1, "- Final: " + TznOBRVCL::DTOC(services.date("DATFINSER")))
                .COLUNA(3, "Moeda: " + services.text("CODMOESER"), 11)
                .COLUNA(1, "- Data: " + services.text("DTMOEDA"));
        if (isGiven("DESCRSER") || isGiven("CODCARSER")) oPRINT.LINHA(1).COLUNA(2, QString());
        if (isGiven("DESCRSER")) oPRINT.COLUNA(2, "Descrição: " + services.text("DESCRSER"));
        if (isGiven("CODCARSER")) oPRINT.COLUNA(2, "Cargo: " + services.text("CODCARSER"));
    }

    // Sums outgrow the pictures of single services, so they stand further left.
    void printTotal(int lines, const QString& caption, const Totals& totals) {
        oPRINT.LINHA(lines)
            .COLUNA(32, caption + TznOBRVCL::INTtoSTR_ESPACOS(totals.count, 5))
            .COLUNA(2, totals[0], "@E 999,999,999.999999")
            .COLUNA(1, totals[1], "@E 999,999,999.999999");
    }

    void list() override {
        showSelection("Mês Referência: " + month());
        oPRINT.TITESQ_MONTA_GERAL("Próximo reajuste", readjustment.ASSTRING());
        oPRINT.TITESQ_MONTA_GERAL("Serviço", billingService.text());
        oPRINT.TITESQ_MONTA_GERAL("Empresa", company.text());
        showSelection(customerRange, positions, days,
                      "Tipo de Serviço tratado: " +
                          TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoTEXTO, kind()).toString());
        GroupBreaks byCustomer;
        Totals provisions, rentals;
        forEach(services, [&] {
            if (!isSelected()) return;
            if (byCustomer.enter({services.text("CODCLICON")})) printCustomer();
            const double cost = costOfService();
            printService(cost);
            printDetails();
            (services.text("TIPOSERSER") == "S" ? provisions : rentals).add({unitCostOfService(), cost});
        });
        printTotal(2, "Total de Prestação de Serviços: ", provisions);
        printTotal(1, "Total de Recibo de Locação....: ", rentals);
        printTotal(2, "Total Geral de Serviços.......: ", provisions += rentals);
    }
};

}  // namespace

void REL_SERVICOSCLIENTES() {
    TFRMRELSERVICOSCLIENTES().run();
}
