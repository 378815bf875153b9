// Orders as offices have them, computed and checked as if a clerk had typed them, are authorised when they are
// sent.
#include <gmock/gmock.h>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/payment_conditions.h"
#include "einvoice/nfe/results.h"
#include "einvoice/nfe/sending_run.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "order_forms/typing/order_entry.h"
#include "order_forms/typing/renewed_lines.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/order_rates.h"
#include "orders/order_tables.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "support/listings.h"
#include "support/nfe/tax_authority.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

using Order = TmanFATURPED;

class EveryOrder : public testing::Test, protected OrderCompany {
  public:
    // As in the form of the products.
    static void type(Order& order, const char* product, double quantity, double price) {
        ASSERT_TRUE(ESTOQMAT.seek({product}));
        TypedProduct item = productToType(order, returnedNote(order));
        item.line.PEM_QTDITEPEM = quantity;
        item.line.PEM_CUSDIGPEM = price;
        proposerOf(item.line, ProposedOfProduct::Price) = kTyped;
        if (order.KIS_NFdeIMPORTACAO) item.line.PEM_NUMADICPEM = item.line.PEM_SEQADICPEM = 1;
        const ItemFault fault = DIGPRODUTO_MANUT_KMENS(order, item);
        ASSERT_EQ(fault.text.toStdString(), "");
        storeProduct(order, item);
    }

  protected:
    struct Kind {
        const char *name, *customer, *cfop;
        std::function<void(Order&)> complete = {};
        QString expected = {};  // pieces of its note, in their order, with "…" between them
    };

    EveryOrder() {
        znGERAL.KNFEmAMBIENTE = "P";
        company.change("EMPREINS", {{"NUMNFNEMP", 0}, {"ALIQSIMCAL", 2.5}});
        addCustomers();
        addCfops();
        company.add("FATURTCP", {{"CODIGOTCP", "AV"},
                                 {"NOMETCP", "A VISTA"},
                                 {"TIPOTCP", "D"},
                                 {"TOTPARCTCP", 1},
                                 {"CONDTCP", packDays({0})},
                                 {"FORMAPGTCP", "V"}});
        closeAndCreateAllTables();
    }

    static void registerAs(const char* customer, const char* registration, char taxpayer) {
        const OpenTables opened(DMCONTAS.TBCONTACLI);
        change("CONTACLI", {customer},
               {{"INSCRCLI", registration}, {"FLAG_CLI", "   N" + QString(11, ' ') + taxpayer}});
    }

    void addCustomers() {
        const auto add = [&](const char* code, const char* document, const char* registration,
                             const char* city, const char* state, const char* ibgeCode, char taxpayer,
                             char freeZone = 'N') {
            company.add("CONTACLI", {{"CODIGOCLI", code},
                                     {"RAZSOCCLI", QString("CLIENTE ") + code},
                                     {"SITUATICLI", "A"},
                                     {"CGCCLI", document},
                                     {"INSCRCLI", registration},
                                     {"ENDERECLI", "RUA DAS FLORES"},
                                     {"NUMENDCLI", "10"},
                                     {"BAIRROCLI", "CENTRO"},
                                     {"CIDADECLI", city},
                                     {"ESTADOCLI", state},
                                     {"CEPCLI", "01001-000"},
                                     {"DOCEXTECLI", "US 123456"},
                                     {"INSCSUFRA", freeZone == 'C' ? "201234560" : ""},
                                     {"EMAILCLI", "compras@cliente.example"},
                                     {"FLAG_CLI", "   " + (freeZone + QString(11, ' ')) + taxpayer}});
            company.add("CONTAMUN", {{"CIDADEMUN", city},
                                     {"ESTADOMUN", state},
                                     {"CODIBGEMUN", ibgeCode},
                                     {"CODPAISMUN", QString(state) == "EX" ? "2496" : "1058"}});
        };
        // Taxpayers, people, and companies without a registration; a free trade zone; abroad.
        add("LOJA", "45997418000153", "200401230", "NATAL", "RN", "2408102", 'S');
        add("PESSOA", "52998224725", "ISENTO", "NATAL", "RN", "2408102", 'N');
        add("IGREJA", "60746948000112", "ISENTO", "MOSSORÓ", "RN", "2408003", 'S');
        add("PESSOA PR", "52998224725", "ISENTO", "LONDRINA", "PR", "4113700", 'N');
        add("CLINICA BA", "60746948000112", "ISENTO", "SALVADOR", "BA", "2927408", 'S');
        add("CLINICA PR", "60746948000112", "ISENTO", "MARINGÁ", "PR", "4115200", 'S');
        add("MANAUS", "45997418000153", "041234567", "MANAUS", "AM", "1302603", 'S', 'C');
        add("MIAMI", "ISENTO", "ISENTO", "MIAMI", "EX", "9999999", 'N');
        for (const char* state : {"RN", "BA", "AM"})
            company.add("LIVROEST", {{"ESTADO", state}, {"NOMEEST", state}});
    }

    void addCfops() {
        const struct {
            const char *code, *operation, *billing, *icms, *ipi, *contributions, *simples;
        } cfops[] = {
            {"5.403", "V", "+", "010", "50", "01", "202"}, {"5.405", "V", "+", "060", "53", "04", "500"},
            {"5.910", "O", "N", "000", "50", "01", "900"}, {"5.911", "O", "N", "090", "53", "08", "900"},
            {"5.916", "O", "N", "090", "53", "08", "900"}, {"5.915", "O", "N", "050", "55", "08", "400"},
            {"5.202", "D", "N", "000", "53", "49", "900"}, {"1.202", "D", "N", "000", "00", "98", "900"},
            {"6.108", "V", "+", "000", "50", "01", "102"}, {"6.107", "V", "+", "200", "50", "01", "102"},
            {"6.110", "V", "+", "040", "52", "06", "300"}, {"7.102", "V", "+", "041", "54", "08", "300"},
            {"3.102", "C", "N", "100", "00", "50", "900"}, {"5.929", "V", "+", "000", "50", "01", "102"},
            {"5.120", "V", "+", "020", "50", "07", "102"}, {"6.910", "O", "N", "000", "50", "01", "900"},
            {"7.501", "V", "+", "041", "54", "08", "300"}, {"6.202", "D", "N", "000", "53", "49", "900"},
            {"6.920", "O", "N", "040", "53", "08", "400"}, {"6.908", "O", "N", "041", "53", "08", "400"},
            {"2.202", "D", "N", "000", "00", "98", "900"}, {"5.101", "V", "+", "A00", "50", "01", "102"},
            {"6.411", "D", "N", "060", "53", "49", "900"}, {"2.101", "C", "N", "000", "00", "98", "900"},
            {"2.913", "O", "N", "000", "00", "98", "900"}, {"2.910", "O", "N", "000", "00", "98", "900"}};
        for (const auto& [code, operation, billing, icms, ipi, contributions, simples] : cfops)
            company.add("LIVROFIS",
                        {{"CODIGOFIS", code},
                         {"NOMEFIS", code},
                         {"NATUREFIS", QString("OPERAÇÃO ") + code},
                         {"OPERAFIS", operation},
                         {"MATBASFFIS", billing},
                         {"CSTICMFIS", icms},
                         {"CSTIPIFIS", ipi},
                         {"CENQIPIFIS",
                          QMap<QString, QString>{{"52", "301"}, {"54", "001"}, {"55", "101"}}.value(ipi)},
                         {"CSTPISFIS", contributions},
                         {"CSTFINFIS", contributions},
                         {"CSOSNFIS", simples}});
        for (const char* sale : {"5.102", "6.102"}) change("LIVROFIS", {sale}, {{"CSOSNFIS", "101"}});
        for (const QString situation : {"010", "020", "040", "041", "050", "060", "090", "100", "200"})
            company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
        change("ESTOQMAT", {"M3"}, {{"CODCESTMAT", "1200700"}, {"SITTRI1MAT", "160"}});
        change("ESTOQMAT", {"A7"}, {{"CODBARMAT", "7891000100103"}});
        change("ESTOQMAT", {"Z1"}, {{"CODBARMAT", "2000000000015"}});  // the shop's own
        company.change("ESTOQRED", {{"STRPERRED", 40}, {"PERICMCRED", 33.33}, {"AICMINTRED", 20}});
    }

    void settleIn(const char* state, const char* city, const char* ibgeCode) {
        company.change("EMPREINS", {{"ESTADOINS", state}, {"CIDADEINS", city}});
        const OpenTables opened(DMLIVROS.TBLIVROEST);
        for (const char* each : {"AM", "BA", "PR", "RN", "SP"})
            change("LIVROEST", {each}, {{"ALIQICM", QString(each) == state ? 18 : 12}});
        znGERAL.vtSIGLAdaUFdaEMPRESA = state;
        znGERAL.vtCODIGOdoIBGEdaEMPRESA = ibgeCode;
    }

    int save(const Kind& kind) {
        SCOPED_TRACE(kind.name);
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
        Order order = goodsOrder({});
        order.campCODCLIPED = kind.customer;
        order.campCODFISPED1 = kind.cfop;
        order.campMEIOPAGPED = "15";
        EXPECT_TRUE(CONTACLI.seek({kind.customer}));
        order.campDESTMERPED = customerIsNoTaxpayer() ? "S" : "N";
        takeMainCfop(order);
        if (kind.cfop[0] == '3' || kind.cfop[0] == '7') {
            order.campESTEXTPED = "RN";
            order.campLOCEXTPED = "PORTO DE NATAL";
            order.campTDOCIMPPED = "0";
            order.campNDOCIMPPED = "26BR00001234567";
            order.campDTREGDIPED = order.campDATEXTPED = znGERAL.DATADIA;
        }
        if (kind.complete) kind.complete(order);
        const bool hasItems = order.purposeNumber() == 1 || order.purposeNumber() == 4;
        if (hasItems && order.KTBPEDPRODUTOS.isEmpty()) type(order, "A7", 3, 33.33);
        return saved(order).campNUMEROPED;
    }

    void send(const std::function<void()>& meanwhile = [] {}) {
        const auto run = [&](const std::function<void()>& function, const std::function<void()>& answers) {
            m_report += printedOnce(user, function, answers).join('\n');
        };
        m_report.clear();
        run(AEX_REMESSAXMLPRODUTO,
            [&] { user.inForm("TFRMAEXREMESSAXMLPRODUTO", [&] { user.press("BTNOK"); }); });
        meanwhile();
        run(AEX_RETORNOXMLPRODUTO, [] {});
    }

    void expectAuthorised(const std::vector<Kind>& kinds) {
        const qsizetype before = authority.requests("authorisation").size();
        for (const Kind& kind : kinds) save(kind);
        send();
        const QStringList notes = authority.requests("authorisation").mid(before);
        ASSERT_EQ(notes.size(), qsizetype(kinds.size())) << m_report.toStdString();
        EXPECT_EQ(authority.authorised().size(), before + notes.size());
        for (size_t i = 0; i < kinds.size(); ++i) {
            qsizetype at = 0;
            for (const QString& piece : kinds[i].expected.split("…")) {
                at = notes[qsizetype(i)].indexOf(piece, at);
                ASSERT_GE(at, 0) << kinds[i].name << ": " << piece.toStdString() << " in "
                                 << notes[qsizetype(i)].toStdString();
            }
        }
    }

    TaxAuthority authority;
    TestUser user;
    QString m_report;
};

// How orders differ from the usual one: three pieces at 33.33, in 30 days, by carrier.

void inCash(Order& order) {
    order.campCODTCPPED = "AV";
    order.campMEIOPAGPED = "01";
}
void inThree(Order& order) {
    order.campCODTCPPED = "3X";
}
void byCard(Order& order) {
    inThree(order);
    order.campMEIOPAGPED = "03";
}
void byPix(Order& order) {
    inCash(order);
    order.campMEIOPAGPED = "17";
}
void withoutTransport(Order& order) {
    order.campCODFRETPED = "9";
    order.campCODTRANPED.clear();
}
void inOwnVehicle(Order& order) {
    order.campCODFRETPED = "4";
    order.campCODTRANPED.clear();
}
void inCustomersVehicle(Order& order) {
    order.campCODFRETPED = order.cfopOf({}).startsWith('1') ? "4" : "5";
    order.campCODTRANPED.clear();
}
void withExpenses(Order& order) {
    order.campVALFREPED = 10;
    order.campVALSEGPED = 1.01;
    order.campVALOUTPED = 0.5;
    EveryOrder::type(order, "A7", 7, 19.99);
    EveryOrder::type(order, "Z1", 0.3333, 100.01);
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 5;
}
void withCest(Order& order) {
    EveryOrder::type(order, "M3", 3, 33.33);
}
auto returning(const QString& key) {
    return [=](Order& order) {
        order.campFINANFEPED = "D";
        order.campIDEREFEPED = key;
        order.campMEIOPAGPED = "90";
    };
}
auto complementing(const char* purpose, double StoredOrder::*base, double StoredOrder::*value, int note) {
    return [=](Order& order) {
        order.campFINANFEPED = purpose;
        order.campNFREFEPED = note;
        if (note) order.campDTREFEPED = znGERAL.DATADIA;
        order.campMEIOPAGPED = "90";
        order.*base = 100;
        order.*value = 12.5;
    };
}

auto both(void (*one)(Order&), std::function<void(Order&)> other) {
    return [=](Order& order) {
        one(order);
        other(order);
    };
}

const QString suppliersKey = "35240511222333000181550010000012341070012342";

TEST_F(EveryOrder, OfACompanyInTheNormalRegime) {
    settleIn("RN", "NATAL", "2408102");
    expectAuthorised(
        {{"to a shop", "LOJA", "5.102",
          [](Order& order) { type(order, "A7", 9, 33.33); },  // which come back in three returns
          "<indFinal>0<…<indIEDest>1</indIEDest><IE>…RAPIDO SUL<…<dup>"},
         {"substituted, beside other goods", "LOJA", "5.403",
          [](Order& order) {
              order.campCODFISPED1 = "5.102";
              type(order, "A7", 1, 10);
              order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.102";
              order.campCODFISPED1 = "5.403";
              withCest(order);
          },
          "<CEST>…<pICMSST>18.00</pICMSST><vICMSST>9.72<"},
         {"to a person elsewhere", "PESSOA PR", "6.108", {}, "<indIEDest>9<…<pICMSInter>12.00<"}});
    const QString key = authority.authorised().value(0);
    const auto icms = &StoredOrder::campVALICMPED, icmsBase = &StoredOrder::campINCICMPED;
    {
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS());
        saved(serviceOrder(100));  // stands beside them, and is no matter of the state
    }
    {
        const OpenTables opened(DMLIVROS.TBLIVROFIS);
        for (const char* cfop : {"5.910", "5.911"})
            change("LIVROFIS", {cfop}, {{"OBSPADFIS", "FISPQ ANEXA"}});
    }
    expectAuthorised({
        {"in cash", "LOJA", "5.102", inCash, "<fat>…</fat></cobr>…<indPag>0<"},
        {"three instalments", "LOJA", "5.102", inThree, "<nDup>003<"},
        {"by card", "PESSOA", "5.102", byCard,
         "<tPag>03<…<card><tpIntegra>2</tpIntegra></card></detPag></pag>"},
        {"by PIX", "PESSOA", "5.102", byPix, "<tPag>17<…<card><tpIntegra>2<"},
        {"no transport", "LOJA", "5.102", withoutTransport, "<modFrete>9</modFrete><vol>"},
        {"own vehicle", "LOJA", "5.102", inOwnVehicle,
         "<modFrete>3</modFrete><transporta><CNPJ>11222333000181</CNPJ>"},
        {"fetched by the customer", "LOJA", "5.102", inCustomersVehicle,
         "<modFrete>4</modFrete><transporta><CNPJ>45997418000153</CNPJ>"},
        {"expenses and discount", "LOJA", "5.102", withExpenses,
         "<cEAN>7891000100103<…<cEANTrib>7891000100103<…<cEAN>SEM GTIN<…<cEANTrib>SEM GTIN<"},
        {"to a person", "PESSOA", "5.102", inCash, "<indFinal>1<…<indIEDest>9</indIEDest><email>"},
        {"without registration", "IGREJA", "5.102", {}, "<indFinal>1<…<indIEDest>9</indIEDest><email>"},
        {"substituted earlier", "LOJA", "5.405", withCest, "</ICMS60>"},
        {"reduced base", "LOJA", "5.120", {}, "<pRedBC>33.33<"},
        {"bonus", "LOJA", "5.910", {}, "<tPag>90</tPag><vPag>0.00<"},
        {"bought from a farmer",
         "PESSOA PR",
         "2.101",
         {},
         "<pICMS>7.00<…<vBCUFDest>0.00<…<vICMSUFDest>0.00<"},
        {"given by him", "PESSOA PR", "2.910", {}, "<pICMS>7.00<…<vICMSUFDest>0.00<"},
        {"sent back to him", "PESSOA PR", "6.202", returning(suppliersKey), "<vICMSUFDest>0.00<"},
        {"back from a demonstration", "PESSOA PR", "2.913", {}, "<pICMS>12.00<…<vICMSUFDest>8.80<"},
        {"sample", "LOJA", "5.911", {}, "</vICMS></ICMS90>"},
        {"bonus and sample", "LOJA", "5.910",
         [](Order& order) {
             type(order, "A7", 1, 10);
             order.campCODFISPED1 = "5.911";
             type(order, "M3", 1, 10);
             order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
         },
         "<infCpl>FISPQ ANEXA</infCpl>"},
        {"to be repaired", "LOJA", "5.915", {}, "</ICMS40>"},
        {"repaired", "LOJA", "5.916", {}, "</vICMS></ICMS90>"},
        {"of a coupon", "LOJA", "5.929",
         [](Order& order) {
             order.campNFREFEPED = 3;
             order.campNFFAZREFE = 4567;
         },
         "<refECF>"},
        {"of several origins", "LOJA", "5.101",
         [](Order& order) {
             type(order, "A7", 1, 10);
             type(order, "M3", 1, 10);
         },
         "<orig>0</orig><CST>00<…<orig>1</orig><CST>00<"},
        {"of an NFC-e", "LOJA", "5.929",
         [](Order& order) { order.campIDEREFEPED = "24260311222333000181650010000012341005712349"; },
         "<NFref><refNFe>24260311222333000181650010000012341005712349<"},
        {"to another state", "C2", "6.102", {}, "<idDest>2<…<pICMS>12.00<"},
        {"to a state without exempt taxpayers",
         "CLINICA BA",
         "6.108",
         {},
         "<indFinal>1<…<indIEDest>9</indIEDest><email>…<vICMSUFDest>"},
        {"to a state that knows them",
         "CLINICA PR",
         "6.102",
         {},
         "<indFinal>0<…<indIEDest>2</indIEDest><email>"},
        {"to the free trade zone",
         "MANAUS",
         "6.110",
         {},
         "<vICMSDeson>12.00</vICMSDeson><motDesICMS>7</motDesICMS><indDeduzDeson>1<…<vDesc>0.00<…<vNF>87.99<"},
        {"lent there", "MANAUS", "6.908", {}, "<vICMSDeson>0.00<…<vNF>99.99<"},
        {"bottles that come back", "MANAUS", "6.920", {}, "<vICMSDeson>0.00<…<vNF>99.99<"},
        {"export", "MIAMI", "7.102", {}, "<idEstrangeiro>US123456<…<exporta>"},
        {"export by a shipping line", "MIAMI", "7.102",
         [](Order& order) {
             Installation::add("FATURTRA",
                               {{"CODTRANS", "SHIP"}, {"NOMETRANS", "OCEAN"}, {"ESTTRANS", "EX"}});
             order.campCODTRANPED = "SHIP";
         },
         "<xNome>OCEAN</xNome><UF>EX</UF></transporta>"},
        {"export of own goods beside received ones", "MIAMI", "7.501",
         [](Order& order) {
             type(order, "A7", 3, 33.33);
             type(order, "Z1", 1, 10);
             order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "7.102";
             order.campIDEREFEPED = suppliersKey;
         },
         "</exportInd></detExport></prod>…<CFOP>7102<…<indTot>1</indTot></prod>"},
        {"export of goods received for it", "MIAMI", "7.501",
         [](Order& order) { order.campIDEREFEPED = suppliersKey; },
         "<exportInd><nRE>000000000000</nRE><chNFe>" + suppliersKey + "</chNFe><qExport>3.0000<"},
        {"import", "MIAMI", "3.102", {}, "<DI><nDI>26BR00001234567<"},
        {"return of a purchase", "LOJA", "5.202", returning(suppliersKey), "<finNFe>4<"},
        {"return of a sale", "LOJA", "1.202", returning(key), "<tpNF>0<…<finNFe>4<"},
        {"return that the customer brings", "LOJA", "1.202", both(inCustomersVehicle, returning(key)),
         "<modFrete>3</modFrete><transporta><CNPJ>45997418000153</CNPJ>"},
        {"return that the company fetches", "LOJA", "1.202",
         [&](Order& order) {
             returning(key)(order);
             order.campCODFRETPED = "5";
             order.campCODTRANPED.clear();
         },
         "<modFrete>4</modFrete><transporta><CNPJ>11222333000181</CNPJ>"},
        {"complement of ICMS", "LOJA", "5.102", complementing("S", icmsBase, icms, 1), "<finNFe>2<"},
        {"complement of substitution", "LOJA", "5.403",
         complementing("T", &StoredOrder::campINCSTRPED, &StoredOrder::campVALSTRPED, 2), "<CEST>1200700<"},
        {"complement of the price", "LOJA", "5.102",
         complementing("U", &StoredOrder::campVALMATPED, &StoredOrder::campVALMATPED, 1), "<vProd>12.50<"},
        {"complement for a person elsewhere", "PESSOA PR", "6.108", complementing("S", icmsBase, icms, 3),
         "<vBCUFDest>0.00<…<pICMSInter>12.00<…<vICMSUFDest>0.00<"},
        {"adjustment", "LOJA", "5.102", complementing("A", icmsBase, icms, 0), "<finNFe>3<"},
    });
}

TEST_F(EveryOrder, OfACompanyInTheSimples) {
    settleIn("RN", "NATAL", "2408102");
    znGERAL.TIPOEMPSIM = "M";
    company.change("ESTOQRED", {{"AICMINTRED", 0}});  // other states get nothing from it
    expectAuthorised({
        {"to a shop", "LOJA", "5.102", {}, "<CRT>1<…</ICMSSN101>…<dup>"},
        {"in cash", "PESSOA", "5.102", inCash, "</ICMSSN102>…</fat></cobr>"},
        {"no transport", "IGREJA", "5.102", withoutTransport, "<indIEDest>9<"},
        {"substituted", "LOJA", "5.403", withCest, "</ICMSSN202>"},
        {"substituted earlier", "LOJA", "5.405", withCest, "</ICMSSN500>"},
        {"repaired", "LOJA", "5.916", {}, "</vICMS><pCredSN>"},
        {"to another state", "C2", "6.102", inThree},
        {"to a consumer elsewhere", "CLINICA BA", "6.108"},
        {"imported goods to a consumer elsewhere", "PESSOA PR", "6.107", {}, "<orig>2<…<pICMSInter>4.00<"},
        {"given to a consumer elsewhere", "PESSOA PR", "6.910", {}, "<vICMS>12.00<…<vICMSUFDest>0.00<"},
        {"to the free trade zone", "MANAUS", "6.110"},
        {"export", "MIAMI", "7.102"},
        {"import", "MIAMI", "3.102", {}, "</ICMSSN900>…<IPITrib><CST>00<…<pIPI>10.00<"},
        {"return of a purchase", "LOJA", "5.202", returning(suppliersKey)},
    });
    expectAuthorised({
        {"complement of ICMS", "LOJA", "5.102",
         complementing("S", &StoredOrder::campINCICMPED, &StoredOrder::campVALICMPED, 1), "</ICMSSN900>"},
        {"difference of a price that gave a credit", "LOJA", "5.102",
         complementing("U", &StoredOrder::campVALMATPED, &StoredOrder::campVALMATPED, 1),
         "<pCredSN>2.50</pCredSN><vCredICMSSN>0.31<…credito de ICMS no valor de R$ 0,31,"},
        {"difference of its freight, too", "LOJA", "5.102",
         [](Order& order) {
             complementing("U", &StoredOrder::campVALMATPED, &StoredOrder::campVALMATPED, 1)(order);
             order.campVALFREPED = 30;
             order.campVALSEGPED = 1;
             order.campVALOUTPED = 2;
         },
         "<vFrete>30.00</vFrete><vSeg>1.00</vSeg><vOutro>2.00<…<vCredICMSSN>1.06<…<vNF>45.50<"},
        {"difference of one that gave none", "LOJA", "5.405",
         complementing("U", &StoredOrder::campVALMATPED, &StoredOrder::campVALMATPED, 5),
         "<pCredSN>0.00</pCredSN><vCredICMSSN>0.00<"},
    });
}

// Under the main one of a repair, nobody would owe the difference.
TEST_F(EveryOrder, ThatSoldPartsOrConsignedGoodsIsCompletedUnderTheCfopOfTheirSale) {
    settleIn("RN", "NATAL", "2408102");
    {
        const OpenTables opened(DMESTOQUE.TBESTOQmat);
        change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    }
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "8482.10.10"}, {"ALIIPICLF", 5}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "RN"}});
    addCfop("5.114");
    expectAuthorised({{"repaired, with a part", "LOJA", "5.916",
                       [](Order& order) {
                           type(order, "A7", 1, 500);
                           order.campCODFISPED1 = "5.102";
                           type(order, "M3", 1, 100);
                           order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
                           order.campCODFISPED1 = "5.916";
                       }},
                      {"sold out of a consignment", "LOJA", "5.114"}});
    const auto dearer = [](int note) {
        return [=](Order& order) {
            complementing("U", &StoredOrder::campVALMATPED, &StoredOrder::campVALMATPED, note)(order);
            order.campMEIOPAGPED = "15";
        };
    };
    expectAuthorised({{"dearer part", "LOJA", "5.102", dearer(1), "<NCM>84821010<…<vPag>12.50<"},
                      {"dearer goods", "LOJA", "5.114", dearer(2), "<vPag>12.50<"}});
}

TEST_F(EveryOrder, OfACompanyInParana) {
    settleIn("PR", "CURITIBA", "4106902");
    const Kind toAShop = {"to a shop", "C2", "5.102"};
    const auto refuseToSend = [&](const char* lacking) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNARQUIVO_TEXTO"); });
        user.answer(lacking);
        AEX_REMESSAXMLPRODUTO();
        EXPECT_EQ(rows("EMPREINS", "NUMNFNEMP"), "0");
    };
    const auto tell = [](const QList<std::pair<const char*, const char*>>& settings) {
        for (const auto& [key, value] : settings)
            TiniTRATA(iniZUNOINST).GRAVACAO_INI("RESPONSAVELTECNICO", key, value);
    };
    save(toAShop);
    company.change("EMPREINS", {{"INSCRINS", ""}});
    refuseToSend("INSCRIÇÃO ESTADUAL");
    company.change("EMPREINS", {{"INSCRINS", "1234567850"}});
    refuseToSend("TELEFONE, IDCSRT e CSRT");
    tell({{"CNPJ", "12.345.678/0001-95"},
          {"CONTATO", "Ana Lima"},
          {"EMAIL", "ana@zuno.example"},
          {"TELEFONE", "(11) 5555-0100"}});
    refuseToSend("peça-os a ele");
    tell({{"IDCSRT", "1"}, {"CSRT", "G8063VRTNDMO886SFNK5LDUDEI24XJ22YIPO"}});
    send();
    const QString key = authority.authorised().value(0);
    EXPECT_THAT(authority.requests("authorisation").value(0).toStdString(),
                testing::HasSubstr("<infRespTec><CNPJ>12345678000195</CNPJ><xContato>Ana Lima</xContato>"
                                   "<email>ana@zuno.example</email><fone>1155550100</fone><idCSRT>01<"));

    const auto icms = &StoredOrder::campVALICMPED, icmsBase = &StoredOrder::campINCICMPED;
    expectAuthorised({{"in cash", "C2", "5.102", inCash},
                      {"three instalments", "C2", "5.102", inThree},
                      {"no transport", "C2", "5.102", withoutTransport},
                      {"own vehicle", "C2", "5.102", inOwnVehicle},
                      {"fetched by the customer", "C2", "5.102", inCustomersVehicle},
                      {"expenses and discount", "C2", "5.102", withExpenses},
                      {"to a person", "PESSOA PR", "5.102", inCash},
                      {"to a clinic", "CLINICA PR", "5.102"},
                      {"substituted", "C2", "5.403", withCest},
                      {"substituted earlier", "C2", "5.405", withCest},
                      {"bonus", "C2", "5.910"},
                      {"to another state", "LOJA", "6.102"},
                      {"to a person elsewhere", "PESSOA", "6.108"},
                      {"import", "MIAMI", "3.102"},
                      {"return of a purchase", "C2", "5.202", returning(suppliersKey)},
                      {"return of a sale", "C2", "1.202", returning(key)},
                      {"complement of ICMS", "C2", "5.102", complementing("S", icmsBase, icms, 1)}});

    znGERAL.TIPOEMPSIM = "P";
    expectAuthorised({{"of the Simples to a shop", "C2", "5.102"},
                      {"of the Simples, substituted earlier", "C2", "5.405", withCest},
                      {"of the Simples, repaired", "C2", "5.916"},
                      {"of the Simples to a person elsewhere", "PESSOA", "6.108"},
                      {"of the Simples, export", "MIAMI", "7.102"},
                      {"of the Simples, return", "C2", "5.202", returning(suppliersKey)}});
}

TEST_F(EveryOrder, SubstitutedEarlierAndSoldOnInSaoPaulo) {
    settleIn("SP", "SÃO PAULO", "3550308");
    for (const char* regime : {"N", "M"}) {
        znGERAL.TIPOEMPSIM = regime;
        expectAuthorised({{"to a shop", "C1", "5.405", withCest, "<vBCSTRet>…<vICMSSubstituto>"}});
    }
}

TEST_F(EveryOrder, OfACompanyWhoseStateHasItsOwnAuthority) {
    settleIn("BA", "SALVADOR", "2927408");
    expectAuthorised({{"to a clinic", "CLINICA BA", "5.102"}});
}

TEST_F(EveryOrder, ThatWaitedWhileItsCustomerOrTheRegimeChangedIsRenewedFirst) {
    settleIn("RN", "NATAL", "2408102");
    const auto moveTo = [](const char* city, const char* state) {
        const OpenTables opened(DMCONTAS.TBCONTACLI);
        change("CONTACLI", {"PESSOA"}, {{"CIDADECLI", city}, {"ESTADOCLI", state}});
    };
    const auto alter = [&](int number, const char* cfop) {
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            if (cfop) user.type("TXTCODFISPED1", cfop);
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
        return loaded(number);
    };
    const auto expectLeftOut = [&](const char* why) {
        const qsizetype before = authority.requests("authorisation").size();
        send();
        EXPECT_THAT(m_report.simplified().toStdString(), testing::HasSubstr(why));
        EXPECT_EQ(authority.requests("authorisation").size(), before);
    };
    company.change("ESTOQRED", {{"ESTADORED", "TD"}, {"AICMINTRED", 20}});
    const int sale = save({"to a person", "PESSOA", "5.102"});
    EXPECT_EQ(rows("FATURPED", "VALICMPED"), "19.8");

    moveTo("SALVADOR", "BA");
    expectLeftOut("DE RN PARA BA");
    const TmanFATURPED moved = alter(sale, "6.108");
    EXPECT_EQ(moved.campVALICMPED, 13.2);
    EXPECT_EQ(moved.campVICMUFDPED, 8.8);

    company.change("ESTOQRED", {{"AICMINTRED", 25}});
    expectLeftOut("DIFAL: DE 8,80 PARA 14,30.");
    EXPECT_EQ(alter(sale, nullptr).campVICMUFDPED, 14.3);
    moveTo("LONDRINA", "PR");
    expectLeftOut("DE BA PARA PR");
    EXPECT_EQ(alter(sale, nullptr).campVICMUFDPED, 14.3);

    company.change("EMPREINS", {{"ALIQPISCAL", 1.65}, {"ALIQFINCAL", 7.6}});
    expectLeftOut("PIS: DE 0,65 PARA 1,65; COFINS: DE 3,00 PARA 7,60.");
    EXPECT_EQ(alter(sale, nullptr).VALFINCPED, 7.6);

    company.change("ESTOQCLF", {{"CODNCMCLF", "7318.16.00"}, {"ALIIPICLF", 5}});
    expectLeftOut("IPI: DE 10,00 PARA 5,00; ICMS: DE 13,20 PARA 12,60; DIFAL: DE 14,30 PARA 13,65; NCM: DE");
    EXPECT_EQ(alter(sale, nullptr).VALIPIPED, 5);

    const auto setSituation = [](const char* situation) {
        const OpenTables opened(DMLIVROS.TBLIVROFIS);
        change("LIVROFIS", {"6.108"}, {{"CSTICMFIS", situation}});
    };
    setSituation("020");
    expectLeftOut("CST DO ICMS: DE 000 PARA 020.");
    EXPECT_EQ(alter(sale, nullptr).campVALICMPED, 8.4);

    znGERAL.TIPOEMPSIM = "M";
    expectLeftOut("A EMPRESA MUDOU DE REGIME");
    EXPECT_EQ(alter(sale, nullptr).campVALICMPED, 0);
    send();
    EXPECT_EQ(authority.authorised().size(), 1) << m_report.toStdString();

    znGERAL.TIPOEMPSIM = "N";
    znGERAL.KNFEmAMBIENTE = "H";  // where nobody is a taxpayer
    const int tested = save({"to a shop elsewhere", "C2", "6.102"});
    EXPECT_NE(rows("FATURPED", "VICMUFDPED").section(';', 1), "0");
    znGERAL.KNFEmAMBIENTE = "P";
    expectLeftOut("FOI CALCULADO PARA QUEM NÃO É.");
    const TmanFATURPED real = alter(tested, nullptr);
    EXPECT_EQ(real.campDESTMERPED, "N");
    EXPECT_EQ(real.campVICMUFDPED, 0);
    EXPECT_EQ(real.campINCICMPED, real.campVALMATPED);  // without the IPI

    for (const auto& [destination, difference] :
         {std::pair{"S", "ICMS: DE 12,00 PARA 12,60."}, {"N", "ICMS: DE 12,60 PARA 12,00."}}) {
        {
            const OpenTables opened({&DMARQUIVOS.TBARQINS, &DMCONTAS.TBCONTACLI});
            EXPECT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && CONTACLI.seek({"C2"}) &&
                        GRAVAFLAG(flg18DESTMERCLI, destination));
        }
        expectLeftOut(difference);
        EXPECT_EQ(alter(tested, nullptr).campDESTMERPED, QString(destination));
    }

    const auto leadTo = [&](const QString& deposit) {
        const OpenTables opened(DMLIVROS.TBLIVROFIS);
        change("LIVROFIS", {"6.102"}, {{"DEPCPARFIS", deposit}});
    };
    znGERAL.IS_I_ESTOQUE = true;
    leadTo(real.KTBPEDPRODUTOS[0].PEM_CODTDEPEM);
    expectLeftOut("DEPÓSITO DE CONTRA-PARTIDA");
    leadTo("");
    znGERAL.IS_I_ESTOQUE = false;
    send();
    EXPECT_EQ(authority.authorised().size(), 2) << m_report.toStdString();

    const int relieved = save({"to a free trade zone", "MANAUS", "6.110"});
    company.change("ESTOQRED", {{"AICMPRORED", 7}});
    expectLeftOut("% DO DESCONTO DO ICMS: DE 12,00 PARA 7,00.");
    EXPECT_EQ(alter(relieved, nullptr).campVALZICMPED, 7);
}

TEST_F(EveryOrder, ThatWaitedWhileACompanyOfTheSimplesMovedIsRenewedFirst) {
    znGERAL.TIPOEMPSIM = "P";
    settleIn("RN", "NATAL", "2408102");
    save({"to a shop in town", "LOJA", "5.102"});
    settleIn("BA", "SALVADOR", "2927408");
    send();
    EXPECT_THAT(m_report.simplified().toStdString(), testing::HasSubstr("PARA FORA DO ESTADO DA EMPRESA."));
    EXPECT_EQ(authority.requests("authorisation").size(), 0);
}

TEST_F(EveryOrder, ThatWaitedWhileItsCustomerWasRegisteredForIcmsIsRenewedFirst) {
    settleIn("RN", "NATAL", "2408102");
    company.change("ESTOQRED", {{"ESTADORED", "TD"}, {"AICMINTRED", 20}});
    save({"to a person", "PESSOA PR", "6.102"});
    save({"to a shop for itself", "C2", "6.102", [](Order& order) { order.campDESTMERPED = "S"; }});
    save({"to a shop in town", "LOJA", "5.102"});
    save({"back from a shop elsewhere", "C2", "2.202", returning(suppliersKey)});
    registerAs("PESSOA PR", "9087654351", 'S');
    registerAs("C2", "ISENTO", 'N');
    registerAs("LOJA", "ISENTO", 'N');
    send();
    EXPECT_EQ(authority.requests("authorisation").size(), 0);
    EXPECT_THAT(m_report.toStdString(), testing::HasSubstr("FOI CALCULADO PARA QUEM NÃO É."));
    EXPECT_THAT(m_report.toStdString(), testing::HasSubstr("FOI CALCULADO PARA QUEM É."));
    for (const int number : {1, 2, 3, 4}) {
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
        Order order = loaded(number);
        if (number >= 3) order.campDESTMERPED = "S";  // as its form does
        saved(order);
    }
    send();
    EXPECT_EQ(authority.authorised().size(), 4) << m_report.toStdString();
    EXPECT_EQ(rows("FATURPED", "NUMEROPED INCICMPED VICMUFDPED"),
              "1|109.99|0;2|109.99|8.8;3|109.99|0;4|109.99|8.8");
}

TEST_F(EveryOrder, ThatWaitedWhileItsCustomerGotOrLostAReliefIsRenewedFirst) {
    settleIn("RN", "NATAL", "2408102");
    const auto setReliefs = [](char zone, char ofIpi) {
        const OpenTables opened(DMCONTAS.TBCONTACLI);
        change("CONTACLI", {"MANAUS"}, {{"FLAG_CLI", "   " + (zone + QString(10, ' ')) + ofIpi + 'S'}});
    };
    const auto expectLeftOut = [&](const char* why) {
        // Also when a station of an earlier version has saved it.
        for (const bool isOfEarlierVersion : {false, true}) {
            if (isOfEarlierVersion)
                company.change(
                    "FATURPED",
                    {{"FLAG_PED", withFlag(rows("FATURPED", "FLAG_PED"), flg51a56INFORMADOS, {})}});
            send();
            EXPECT_EQ(authority.requests("authorisation").size(), 0);
            EXPECT_THAT(m_report.simplified().toStdString(), testing::HasSubstr(why));
        }
    };
    {
        const OpenTables opened(DMLIVROS.TBLIVROFIS);
        change("LIVROFIS", {"6.110"}, {{"CSTPISFIS", "01"}, {"CSTFINFIS", "01"}});
    }
    const int sale = save({"to the free trade zone", "MANAUS", "6.110"});
    for (const auto& [zone, total] : {std::pair{'N', 99.99}, {'C', 87.99}}) {
        setReliefs(zone, 'N');
        expectLeftOut("ISENÇÃO DE ZONA FRANCA");
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
        EXPECT_EQ(saved(loaded(sale)).campVALCONTPED, total);
    }
    company.change("EMPREINS", {{"ALIQFINCAL", 7.6}});
    expectLeftOut("COFINS: DE 2,64 PARA 6,69.");
    company.change("EMPREINS", {{"ALIQFINCAL", 3}});
    save({"with IPI", "MANAUS", "6.102"});
    // It lowers what bears PIS and COFINS, but rates that have only been changed in their table are no
    // reason.
    company.change("ESTOQRED", {{"AICMPRORED", 7}});
    setReliefs('C', 'S');
    send();
    EXPECT_EQ(authority.authorised().size(), 1) << m_report.toStdString();
    EXPECT_THAT(m_report.simplified().toStdString(), testing::HasSubstr("ISENTO/SUSPENSO DE IPI DEPOIS"));
}

TEST_F(EveryOrder, OfACustomerWhoHasLeftTheFreeTradeZone) {
    settleIn("RN", "NATAL", "2408102");
    const auto changeCustomer = [](const Installation::Values& values) {
        const OpenTables opened(DMCONTAS.TBCONTACLI);
        change("CONTACLI", {"MANAUS"}, values);
    };
    expectAuthorised({{"to the free trade zone", "MANAUS", "6.110", {}, "<ISUF>201234560<…<motDesICMS>7<"}});
    const QString key = authority.authorised().value(0);
    changeCustomer({{"FLAG_CLI", "   N" + QString(11, ' ') + 'S'}, {"INSCSUFRA", ""}});
    expectAuthorised({{"back from there", "MANAUS", "2.202", returning(key), "<motDesICMS>9<…<vNF>87.99<"}});
    changeCustomer({{"CIDADECLI", "NATAL"}, {"ESTADOCLI", "RN"}, {"INSCSUFRA", "201234560"}});
    expectAuthorised({{"to where he has moved", "MANAUS", "5.102", {}, "</IE><email>"}});
}

TEST_F(EveryOrder, ThatWaitedOverTheEndOfTheMonthGivesTheCreditOfTheNewOne) {
    settleIn("RN", "NATAL", "2408102");
    znGERAL.TIPOEMPSIM = "M";
    save({"to a shop", "LOJA", "5.102"});
    company.change("EMPREINS", {{"ALIQSIMCAL", 3.1}});
    send();
    EXPECT_THAT(authority.requests("authorisation").value(0).toStdString(),
                testing::AllOf(testing::HasSubstr("<pCredSN>3.10</pCredSN><vCredICMSSN>3.10</vCredICMSSN>"),
                               testing::HasSubstr("no valor de R$ 3,10, ")))
        << m_report.toStdString();
    EXPECT_EQ(rows("FATURPED", "SITUAPED ALISIMCPED VALCREICMP") + rows("FATURPEM", "VALCREICMM"),
              "S|3.1|3.13.1");

    save({"to a shop that is none any more", "LOJA", "5.102"});
    registerAs("LOJA", "ISENTO", 'N');
    send();
    const std::string toConsumer = authority.requests("authorisation").value(1).toStdString();
    EXPECT_THAT(toConsumer, testing::HasSubstr("</ICMSSN102>")) << m_report.toStdString();
    EXPECT_THAT(toConsumer, testing::Not(testing::HasSubstr("aproveitamento do credito")));
}

TEST_F(EveryOrder, ThatWaitedForANewVersionNamesWhatTheFormerOneDidNotKnow) {
    settleIn("RN", "NATAL", "2408102");
    save({"sale", "LOJA", "5.102"});
    save({"to be repaired", "LOJA", "5.915"});
    for (const int number : {1, 2}) {
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS());
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        const QString switches = DMFATURA.TBFATURPED.text("FLAG_PED").left(20);
        change("FATURPED", {number}, {{"INFPAGPED", ""}, {"FLAG_PED", switches}});
        change("FATURPEM", {number, "M", "A7"}, {{"CENQIPIPEM", ""}});
    }
    send();
    ASSERT_EQ(authority.authorised().size(), 2) << m_report.toStdString();
    const QStringList notes = authority.requests("authorisation");
    EXPECT_TRUE(notes[0].contains("<cEnq>999<") && notes[0].contains("<tPag>99<"));
    EXPECT_TRUE(notes[1].contains("<cEnq>101<"));
}

TEST_F(EveryOrder, HasTheBarCodeThatItsProductWasCorrectedToSince) {
    settleIn("RN", "NATAL", "2408102");
    save({"to a shop", "LOJA", "5.102"});
    {
        const OpenTables opened(DMESTOQUE.TBESTOQmat);
        change("ESTOQMAT", {"A7"}, {{"CODBARMAT", "7891234000019"}});
    }
    send();
    EXPECT_THAT(authority.requests("authorisation").value(0).toStdString(),
                testing::HasSubstr("<cEAN>7891234000019</cEAN>"))
        << m_report.toStdString();
    EXPECT_EQ(rows("FATURPEM", "CODBARPEM"), "7891234000019");
}

TEST_F(EveryOrder, ThatGoesBackToAnotherStateHasTheRateOfItsPurchase) {
    settleIn("RN", "NATAL", "2408102");
    expectAuthorised({{"typed as a return", "C2", "6.202", returning(suppliersKey), "<pICMS>7.00<"}});
    const auto asReturnOfSubstituted = both(withCest, returning(suppliersKey));
    for (const Kind& former : {Kind{"typed as a sale", "C2", "6.102"},
                               Kind{"typed without ICMS", "C2", "6.411", asReturnOfSubstituted}}) {
        const int number = save(former);
        const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
        Order order = loaded(number);
        EXPECT_EQ(order.campVALICMPED, order.campFINANFEPED == "D" ? 0 : 12);
        order.campCODFISPED1 = "6.202";
        renewLines(order, loaded(number), {});
        returning(suppliersKey)(order);
        EXPECT_EQ(saved(order).campVALICMPED, 7);
    }
}

TEST_F(EveryOrder, ThatIsDeniedLeavesItsAdvanceToTheOthers) {
    settleIn("SP", "SÃO PAULO", "3550308");
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 200}});
    const Kind paid = {"paid in advance", "C1", "5.102", [](Order& order) { order.campPREREFEPED = "A"; }};
    save(paid);
    const auto owed = [] { return rows("CONTACOM", "REFECOM VALTITCZ"); };
    const auto deny = [&](const std::function<void()>& meanwhile) {
        authority.next("authorisation", {.status = 302, .givesReceipt = true});
        send(meanwhile);  // nobody has to answer anything
    };
    deny([&] {
        save(paid);
        EXPECT_EQ(owed(), "A|0;A-01|19.98");
    });
    EXPECT_EQ(rows("FATURPED", "SITUAPED"), "D;N") << m_report.toStdString();
    EXPECT_EQ(owed(), "A|0");
    EXPECT_THAT(m_report.toStdString(), testing::HasSubstr("Saldo (R$): 90,01"));
    deny([&] {
        save(paid);
        const OpenTables opened(DMCONTAS.TBCONTACOM);
        change("CONTACOM", {"C1", "A-01"}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});  // a bank collects it
    });
    EXPECT_EQ(owed(), "A|0;A-01|19.98");
    EXPECT_THAT(m_report.toStdString(), testing::HasSubstr("em aberto: A-01"));
    deny([&] {
        save({"paid since", "C1", "5.102", [](Order& order) { order.campPREREFEPED = "B"; }});
        const OpenTables opened(DMCONTAS.TBCONTACOM);
        change("CONTACOM", {"C1", "B"}, {{"SITUACOM", "T"}});
    });
    deny([] {});
    EXPECT_EQ(m_report.count("Cliente: C1"), 1) << m_report.toStdString();
}

TEST_F(EveryOrder, ThatReturnsGoodsSaysSo) {
    settleIn("RN", "NATAL", "2408102");
    const OpenTables opened(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMESTOQUE.TBESTOQtde});
    for (const auto& [main, advice] : {std::pair{"5.202", "Escolha a finalidade \"4 - NFe de Devolução\""},
                                       {"5.102", "Faça outro pedido, com a finalidade \"4"}}) {
        Order order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODCLIPED = "LOJA";
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.202";
        user.answer(advice);
        EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));
    }
    Order beside = goodsOrder({{"A7", 1}, {"M3", 1}});  // pallets that go back with them
    beside.campCODCLIPED = "LOJA";
    beside.campCODFISPED1 = "5.202";
    beside.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.916";
    returning(suppliersKey)(beside);
    user.answer("O CFOP 5.916 NÃO É DE DEVOLUÇÃO");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(beside, fmINCLUSAO));

    Order sale = goodsOrder({{"A7", 1}});
    sale.campCODCLIPED = "LOJA";
    issued(saved(sale), 50);  // before the company's notes had keys
    Order order = sale;
    order.campNUMEROPED = sale.campNUMEROPED + 1;
    order.campCODFISPED1 = "1.202";
    order.campFINANFEPED = "D";
    order.campNFREFEPED = 50;
    order.campDTREFEPED = znGERAL.DATADIA;
    user.answer("Informe a chave de acesso no lugar do número");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));
}

}  // namespace
