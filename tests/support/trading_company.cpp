#include "support/trading_company.h"

#include "billing_tables/payment_conditions.h"
#include "company/tax_data.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "support/accounting.h"

static void addCompany() {
    znGERAL.DATADIA = QDate(2026, 3, 5);
    znGERAL.IS_I_CONTAS = znGERAL.IS_I_ESTOQUE = true;
    znGERAL.KISTEMNFdePRODUTO = znGERAL.KISTEMNFdeSERVICO = znGERAL.KISTEMalgumSERVICO = true;
    znGERAL.TIPOEMPSIM = "N";
    znGERAL.vtCODIGO_ZUNOdaEMPRESA = "SPAUL";
    Installation::change("EMPREINS", {{"CGCINS", "11222333000181"},
                                      {"CIDADEINS", "SÃO PAULO"},
                                      {"ESTADOINS", "SP"},
                                      {"MODNFNEMP", "M55"},
                                      {"SERNFNEMP", "1"},
                                      {"MODRPSEMP", "RPS"},
                                      {"SERRPSEMP", "A"},
                                      {"ALIQPISCAL", 0.65},
                                      {"ALIQFINCAL", 3}});
    Installation::change("ESTOQINS",
                         {{"PRIMESATUE", "01/2026"}, {"ULTMESATUE", "03/2026"}, {"MESLACTOE", "03/2026"}});
    Installation::add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}, {"ALIQICM", 18}});
    Installation::add("LIVROEST", {{"ESTADO", "PR"}, {"NOMEEST", "PARANÁ"}, {"ALIQICM", 12}});
    Installation::add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"},
                                   {"ESTADOMUN", "SP"},
                                   {"CODZUNOMUN", "SPAUL"},
                                   {"CODIBGEMUN", "3550308"}});
    Installation::add(
        "CONTAMUN",
        {{"CIDADEMUN", "CURITIBA"}, {"ESTADOMUN", "PR"}, {"CODZUNOMUN", "CURIT"}, {"CODIBGEMUN", "4106902"}});
}

static void addCustomer(const char* code, const char* name, const char* cnpj, const char* registration,
                        const char* city, const char* state) {
    Installation::add("CONTACLI", {{"CODIGOCLI", code},
                                   {"RAZSOCCLI", name},
                                   {"SITUATICLI", "A"},
                                   {"CGCCLI", cnpj},
                                   {"INSCRCLI", registration},
                                   {"ENDERECLI", "RUA DAS FLORES"},
                                   {"NUMENDCLI", "10"},
                                   {"BAIRROCLI", "CENTRO"},
                                   {"CIDADECLI", city},
                                   {"ESTADOCLI", state},
                                   {"CEPCLI", "01001-000"},
                                   {"EMAILCLI", "compras@cliente.example"},
                                   {"CONTACTB", Accounting::customers},
                                   {"FLAG_CLI", QString(15, ' ') + "S"}});
}

static void addGoods() {
    Installation::add(
        "ESTOQCLF",
        {{"CODIGOCLF", "01"}, {"NOMECLF", "PARAFUSOS"}, {"CODNCMCLF", "7318.15.00"}, {"ALIIPICLF", 10}});
    Installation::add("ESTOQRED", {{"CLASFISRED", "01"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    Installation::add("ESTOQTRI", {{"CODIGOTRI", "000"}});
    Installation::add("ESTOQUNI", {{"CODIGOUNI", "UN"}});
    for (const char* code : {"A7", "M3", "Z1"})
        Installation::add("ESTOQMAT", {{"CODIGOMAT", code},
                                       {"NOMEMAT", QString("PARAFUSO ") + code},
                                       {"SITUATIMAT", "A"},
                                       {"CODUNIMAT", "UN"},
                                       {"CLASFISMAT", "01"},
                                       {"PRECOVEN", 100},
                                       {"CUSMEDENT", 60},
                                       {"PESOBRUMAT", 1.5},
                                       {"PESOLIQMAT", 1.25}});
    Installation::add("ESTOQTDE", {{"CODTDE", "01"}, {"NOMETDE", "CENTRAL"}, {"CODPOSTDE", "E"}});
    Installation::add("ESTOQTDE", {{"CODTDE", "02"}, {"NOMETDE", "FILIAL"}, {"CODPOSTDE", "E"}});
    TradingCompany::addCfop("5.102");
    TradingCompany::addCfop("6.102");
    TradingCompany::addCfop("1.102", {{"NOMEFIS", "COMPRA"},
                                      {"NATUREFIS", "COMPRA"},
                                      {"OPERAFIS", "C"},
                                      {"MATBASFFIS", "N"},
                                      {"CSTIPIFIS", "00"},
                                      {"CSTPISFIS", "50"},
                                      {"CSTFINFIS", "50"}});
    Installation::add("FATURTRA", {{"CODTRANS", "T1"}, {"NOMETRANS", "RÁPIDO SUL"}});
}

TradingCompany::TradingCompany()
    : company(QString("FATURINS EMPREINS ZUNOPINS ZUNOPLOG FATURPED FATURHPE FATURPEM FATURPAR FATUROPE "
                      "FATURCTV FATURHCT "
                      "FATURTCP FATURTRA FATURTSE FATURVEN LIVROFIS LIVROSER LIVROEST CONTACLI CONTAFOR "
                      "CONTAEND CONTAMUN "
                      "CONTASER CONTATPR CONTAMOE CONTACOT CONTAINS CONTACOM CONTAHCO CONTASUS CONTAACO "
                      "CONTARFI CONTATOT "
                      "CONTACCC CONTATCO CONTATCC CONTAPRJ ESTOQINS ESTOQMAT ESTOQMOV ESTOQDEP ESTOQSAL "
                      "ESTOQTDE ESTOQEXP "
                      "ESTOQCLF ESTOQRED ESTOQTRI ESTOQUNI ESTOQMPR ESTOQPRE CONTBHIS")
                  .split(' ')) {
    addCompany();
    addCustomer("C1", "MERCADO CENTRAL LTDA", "45997418000153", "110042490114", "SÃO PAULO", "SP");
    addCustomer("C2", "FERRAGENS DO SUL SA", "60746948000112", "1234567850", "CURITIBA", "PR");
    addGoods();
    company.add("LIVROSER",
                {{"CODSERSMU", "1401"}, {"NOMESMU", "MANUTENÇÃO"}, {"ALIQISSSMU", 2}, {"ALIQIRFSER", 1.5}});
    for (int count = 1; count <= 3; ++count)
        company.add("FATURTCP", {{"CODIGOTCP", QString("%1X").arg(count)},
                                 {"NOMETCP", "A PRAZO"},
                                 {"TIPOTCP", "D"},
                                 {"TOTPARCTCP", count},
                                 {"CONDTCP", packDays({30, 60})},
                                 {"FORMAPGTCP", "P"}});
    company.open();
    TinsFISCAIS taxes;
    taxes.ALIQPISRET = 0.65;
    taxes.ALIQFINRET = 3;
    taxes.ALIQCSORET = 1;
    taxes.PERCINSRET = 11;
    taxes.LIMIDARF = 10;
    taxes.LIMRETPCC = 5000;
    EXPECT_TRUE(taxes.INS_GRADADOSFISCAIS());
}

void TradingCompany::addCfop(const QString& code, const Installation::Values& others) {
    const Installation::Values ofSale{{"CODIGOFIS", code}, {"NOMEFIS", "VENDA"}, {"NATUREFIS", "VENDA"},
                                      {"OPERAFIS", "V"},   {"MATBASFFIS", "+"},  {"CSTICMFIS", "000"},
                                      {"CSTIPIFIS", "50"}, {"CSTPISFIS", "01"},  {"CSTFINFIS", "01"}};
    Installation::add("LIVROFIS", ofSale + others);
}

void TradingCompany::addReturnCfop(const QString& code, const Installation::Values& others) {
    const Installation::Values ofReturn{
        {"OPERAFIS", "D"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}};
    addCfop(code, ofReturn + others);
}

QString TradingCompany::rows(const QString& table, const QString& columns) {
    return Accounting::rows(table, columns.split(' ')).join(';');
}

void TradingCompany::change(const QString& table, const QVariantList& key,
                            const Installation::Values& values) {
    ASSERT_TRUE(seekByKey(Installation::table(table), key));
    Installation::change(Installation::table(table), values);
}

double TradingCompany::figure(const QString& table, const QVariantList& key, const char* column) {
    const auto record = cursorByKey(Installation::table(table));
    return record->seek(key) ? record->number(column) : 0;
}
