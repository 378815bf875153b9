#include "support/nfe/issuing.h"

#include "einvoice/nfe/results.h"
#include "einvoice/nfe/sending_run.h"
#include "framework/state/state.h"
#include "orders/calculation/order_values.h"
#include "orders/order_tables.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"

static const QStringList tables =
    QString(
        "EMPREINS FATURINS ZUNOPINS CONTAINS ESTOQINS CONTACLI CONTAFOR CONTAEND CONTAMUN LIVROEST LIVROFIS "
        "CONTBHIS FATURPED FATURHPE "
        "FATURPEM FATURPAR FATUROPE FATURTRA FATURTCP FATURCTV CONTACOM CONTAHCO CONTASUS CONTAACO CONTARFI "
        "CONTATOT CONTACCC "
        "CONTATCO ESTOQMAT ESTOQCRE ESTOQMOV ESTOQHMO ESTOQDEP ESTOQTDE ESTOQEXP ESTOQSAL ESTOQPRE ESTOQRED ESTOQCLF")
        .split(' ');

static void addCustomer(const QString& code, const QString& city, const QString& state,
                        const QString& ibgeCode, Installation::Values values) {
    Installation::add("CONTAMUN", {{"CIDADEMUN", city},
                                   {"ESTADOMUN", state},
                                   {"CODIBGEMUN", ibgeCode},
                                   {"CODPAISMUN", state == "EX" ? "2496" : "1058"}});
    Installation::add("CONTACLI", values + Installation::Values{{"CODIGOCLI", code},
                                                                {"RAZSOCCLI", "JOÃO & FILHOS " + code},
                                                                {"ENDERECLI", "RUA XV"},
                                                                {"NUMENDCLI", "1"},
                                                                {"BAIRROCLI", "CENTRO"},
                                                                {"CIDADECLI", city},
                                                                {"ESTADOCLI", state}});
}

Issuing::Issuing() : company(tables) {
    znGERAL.IS_I_CONTAS = znGERAL.IS_I_ESTOQUE = znGERAL.KISTEMNFdePRODUTO = true;
    Installation::change("EMPREINS", {{"TIPOEMPSIM", "N"},
                                      {"NUMNFNEMP", 100},
                                      {"DATINICEMP", znGERAL.DATADIA},
                                      {"HORINICEMP", "08:00"},
                                      {"JUSTIFCEMP", "Serviço do estado fora do ar"}});
    for (const char* state : {"AM", "BA", "RN", "SP"}) Installation::add("LIVROEST", {{"ESTADO", state}});
    addCustomer("C1", "SANTOS", "SP", "3548500",
                {{"CGCCLI", "12345678000195"},
                 {"INSCRCLI", "110042490114"},
                 {"CEPCLI", "11010-000"},
                 {"OUTROEND", "NEN"},
                 {"TELEFOCLI", "(13) 3222-1000"},
                 {"EMAILCLI", "joao@cliente.example"}});
    addCustomer("BA", "SALVADOR", "BA", "2927408",
                {{"CGCCLI", "52998224725"}, {"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + 'N'}});
    addCustomer("EX", "MIAMI", "EX", "9999999", {{"CGCCLI", "ISENTO"}, {"DOCEXTECLI", "US-123456"}});
    for (const char* cfop :
         {"5.102", "5.401", "5.656", "5.929", "5.202", "6.108", "7.101", "3.102", "3.201", "1.604"})
        Installation::add("LIVROFIS", {{"CODIGOFIS", cfop}, {"FLAGTBFIS", "          M"}});
    Installation::add("ESTOQTDE", {{"CODTDE", "01"}});
    Installation::add("ESTOQMAT", {{"CODIGOMAT", "P1"}});
}

void Issuing::moveToNatal() {
    const OpenTables customers(DMCONTAS.TBCONTACLI);
    ASSERT_TRUE(DMCONTAS.TBCONTACLI.seek("C1"));
    Installation::change(DMCONTAS.TBCONTACLI, {{"CIDADECLI", "NATAL"}, {"ESTADOCLI", "RN"}});
    Installation::add(
        "CONTAMUN",
        {{"CIDADEMUN", "NATAL"}, {"ESTADOMUN", "RN"}, {"CODIBGEMUN", "2408102"}, {"CODPAISMUN", "1058"}});
    Installation::change("EMPREINS", {{"CIDADEINS", "NATAL"}, {"ESTADOINS", "RN"}});
    znGERAL.vtSIGLAdaUFdaEMPRESA = "RN";
    znGERAL.vtCODIGOdoIBGEdaEMPRESA = "2408102";
}

Issuing::Draft::Draft() {
    order.campCODCLIPED = "C1";
    order.campNOMENATPED = "VENDA DE MERCADORIA";
    order.campREGITRIPED = "3";
    order.campESPECIEPED = "M55";
    order.campSERIEPED = "1";
    order.campDATAPED = znGERAL.DATADIA;
    TTKTBPEMSERePRO& first = FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
    first.PEM_CODMATPEM = "P1";
    first.PEM_TBDESCRMATSER = {"CABO <5M"};
    first.PEM_CODNCMPEM = "8544.42.00";
    first.PEM_CODUNIPEM = "UN";
    first.PEM_QTDITEPEM = 10;
    first.PEM_CUSDIGPEM = 12.34;
    first.PEM_CSTICMPEM = "000";
    first.PEM_ALIQICMPEM_AliquotaPropria = 18;
    first.PEM_CSTIPIPEM = "53";
    first.PEM_CSTPISPEM = first.PEM_CSTFINPEM = "01";
    first.PEM_ALIPISCPEM = 0.65;
    first.PEM_ALIFINCPEM = 3;
    setCfop("5.102");
}

int Issuing::addOrder(Draft draft) {
    const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS());
    TmanFATURPED& order = draft.order;
    order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
    znGERAL.TIPOEMPSIM = order.campREGITRIPED == "1" ? "M" : "N";
    takeMainCfop(order);
    draft.rates.products.fill(draft.product, order.KTBPEDPRODUTOS.size());
    KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(order, draft.rates);
    CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, draft.rates);
    TKTBFATURA& instalment = order.KTBFATURA.emplace_back();
    instalment.PAR_VECTOPAR = order.campVECTOPED = znGERAL.DATADIA.addDays(30);
    instalment.PAR_VALTOTPAR = instalment.PAR_VALLIQPAR = order.campVALLIQPED;
    EXPECT_TRUE(FATURPED_ATUALIZA1PARTE(order));
    return order.campNUMEROPED;
}

TmanFATURPED Issuing::stored(int number) {
    const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS());
    TmanFATURPED order;
    EXPECT_TRUE(loadOrder(order, number));
    return order;
}

QString Issuing::run(const std::function<void()>& function, const std::function<void()>& answers) {
    const QString folder = "C:\\RELATORIO";
    files::makeFolder(folder);
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [this] { user.press("BTNARQUIVO_TEXTO"); });
    answers();
    user.choosePath(folder);
    user.answer(folder);
    function();
    const QString file = folder + '\\' + files::list(folder + "\\*.TXT").value(0);
    const QString report = files::fromAnsi(files::readFile(file).value_or("")).simplified();
    for (const QString& name : files::list(folder + "\\*")) files::removeFile(folder + '\\' + name);
    return report;
}

QString Issuing::send(int order, const QStringList& messages) {
    return run(AEX_REMESSAXMLPRODUTO, [&] {
        user.inForm("TFRMAEXREMESSAXMLPRODUTO", [this, order] {
            if (order) user.type("TXTNUMEROPEDINI", QString::number(order));
            user.press("BTNOK");
        });
        for (const QString& message : messages) user.answer(message);
    });
}

QString Issuing::collect(const QStringList& messages) {
    return run(AEX_RETORNOXMLPRODUTO, [&] {
        for (const QString& message : messages) user.answer(message);
    });
}
