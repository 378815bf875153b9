// The CFOPs of an order's products after each correction of its customer and its main CFOP.
#include "order_forms/typing/renewed_lines.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"
#include "product_clerk.h"
#include "products/fiscal/cfop.h"

namespace {

// A factory sells what it makes, the first product, and what it has bought. Of the next two it withholds the
// ICMS at home, and that of the last one was withheld earlier. SP and PR have margins for all of them, and MG
// has none.
struct Situation {
    const char *customer, *cfops;
    const char *operation = "V", *base = "+", *icms = "000";
};
constexpr Situation kSituations[] = {
    {"SP", "5.101 5.102 5.401 5.403 5.405"},
    {"PR", "6.401 6.403 6.401 6.403 6.403"},
    {"MG", "6.101 6.102 6.101 6.102 6.102"},
    {"PR-N", "6.107 6.108 6.107 6.108 6.108"},  // a consumer
    {"EX", "7.101 7.102 7.101 7.102 7.102"},
    {"SP", "5.118 5.119 5.401 5.403 5.405"},            // by order of the buyer
    {"SP", "5.116 5.117 5.116 5.117 5.117", "V", "N"},  // billed before
    {"PR", "6.116 6.117 6.116 6.117 6.117", "V", "N"},
    {"SP", "5.501 5.502 5.501 5.502 5.502", "V", "+", "041"},  // for him to export
    {"SP", "5.151 5.152 5.408 5.409 5.409", "T", "N"},         // to a branch
    {"SP", "5.910 5.910 5.910 5.910 5.910", "O", "N"},         // given away
    {"MG", "6.910 6.910 6.910 6.910 6.910", "O", "N"},
    {"SP", "5.922 5.922 5.922 5.922 5.922", "O", "+", "041"},  // billed in advance
    {"SP", "1.201 1.202 1.410 1.411 1.411", "D", "-"},
    {"MG", "2.201 2.202 2.201 2.202 2.202", "D", "-"},
    {"PR-N", "2.201 2.202 2.201 2.202 2.202", "D", "-"},
};

struct CorrectedCfops : ProductClerk {
    CorrectedCfops() {
        for (const char* state : {"MG", "EX"}) company.add("LIVROEST", {{"ESTADO", state}, {"ALIQICM", 12}});
        for (const char* state : {"SP", "PR"})
            company.add("ESTOQRED",
                        {{"CLASFISRED", "01"}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
        for (const char* code : {"X1", "X2"})
            company.add(
                "ESTOQMAT",
                {{"CODIGOMAT", code}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", "01"}});
        addCfop("6.404", {{"CSTICMFIS", "010"}});
        for (const Situation& situation : kSituations) {
            const QString customer = situation.customer;
            const bool isConsumer = customer.endsWith("-N");
            if (!CONTACLI.seek({customer}))
                company.add("CONTACLI", {{"CODIGOCLI", customer},
                                         {"SITUATICLI", "A"},
                                         {"ESTADOCLI", customer.left(2)},
                                         {"INSCRCLI", isConsumer ? "ISENTO" : "1"},
                                         {"FLAG_CLI", QString(15, ' ') + (isConsumer ? "N" : "S")}});
            for (const QString& code : QString(situation.cfops).split(' '))
                if (!LIVROFIS.seek({code}))
                    addCfop(code, {{"OPERAFIS", situation.operation},
                                   {"MATBASFFIS", situation.base},
                                   {"CSTICMFIS",
                                    code.contains(".40") && !code.endsWith("5") ? "010" : situation.icms}});
        }
    }
    static QString cfopsOf(const StoredOrder& order) {
        QStringList cfops;
        for (const auto& line : order.KTBPEDPRODUTOS) cfops << line.PEM_CODFISPEM;
        return cfops.join(' ');
    }
    // The first one has the main CFOP.
    static TmanFATURPED typedOrder(const char* customer, const QString& cfops) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}, {"X1", 1}, {"X2", 1}});
        order.KTBPEDPRODUTOS.resize(cfops.count(' ') + 1);
        order.campCODCLIPED = customer;
        order.campCODFISPED1 = cfops.section(' ', 0, 0);
        for (int i = 0; const QString& code : cfops.split(' ')) {
            auto& line = order.KTBPEDPRODUTOS[i++];
            line.PEM_CODFISPEM = code;
            line.PEM_INFORMADOS = code == order.campCODFISPED1 ? "NNNNNN" : "NSNNNN";
        }
        return order;
    }
    // The main CFOP is typed, unless it follows from what was typed before.
    static void correct(TmanFATURPED& order, const Situation& next, bool isTyped = true) {
        const TmanFATURPED typed = order;
        order.campCODCLIPED = next.customer;
        order.campCODFISPED1 = QString(next.cfops).section(' ', 0, 0);
        ASSERT_TRUE(CONTACLI.seek({order.campCODCLIPED}));
        std::optional<TypedCfop> main;
        if (isTyped) main = typedFor(next.customer, order.campCODFISPED1);
        renewLines(order, typed, main);
    }
};

TEST_F(CorrectedCfops, AreThoseOfTheRightOperationAndCustomerWhateverTheyWereTypedForBefore) {
    TmanFATURPED order = typedOrder("SP", kSituations[0].cfops);
    for (const Situation& wrong : kSituations)
        for (const Situation& right : kSituations)
            for (const Situation* next : {&wrong, &right}) {
                const QString former = order.campCODCLIPED + " " + cfopsOf(order);
                correct(order, *next);
                EXPECT_EQ(cfopsOf(order), QString(next->cfops))
                    << next->customer << " after " << former.toStdString();
            }
}

// Mortar bears no IPI, and has a letter for that. PR has a margin for paint and brushes only, BA and the factory's own
// state for all. The brushes were bought.
TEST_F(CorrectedCfops, FollowTheMarginsOfEachStateAndWhetherTheCustomerSellsTheGoods) {
    for (const char* code : {"5.101A", "5.401A", "6.101A", "6.401A"})
        addCfop(code, {{"CSTICMFIS", QString(code).contains(".4") ? "010" : "000"}});
    company.add("LIVROEST", {{"ESTADO", "BA"}, {"ALIQICM", 7}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "BA"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "BA"}, {"INSCRCLI", "1"}});
    company.add("ESTOQMAT",
                {{"CODIGOMAT", "MORTAR"}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", "02"}});
    for (const auto& [state, goods] : {std::pair{"BA", "01"}, {"BA", "02"}, {"SP", "01"}, {"SP", "02"}})
        company.add("ESTOQRED",
                    {{"CLASFISRED", goods}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    const std::pair<const char*, QString> situations[] = {{"PR", "6.401 6.101A 6.403"},
                                                          {"BA", "6.401 6.401A 6.403"},
                                                          {"SP", "5.401 5.401A 5.403"},   // a shop
                                                          {"SP", "5.101 5.101A 5.102"},   // a factory
                                                          {"PR", "6.101 6.101A 6.102"}};  // another one
    for (const auto& [wrong, typed] : situations)
        for (const auto& [right, expected] : situations) {
            TmanFATURPED order = goodsOrder({{"A7", 1}, {"MORTAR", 1}, {"M3", 1}});
            order.campCODCLIPED = wrong;
            order.campCODFISPED1 = typed.left(5);
            for (int i = 0; auto& line : order.KTBPEDPRODUTOS) {
                line.PEM_INFORMADOS = i == 0 ? "NNNNNN" : "NSNNNN";
                line.PEM_CODFISPEM = typed.section(' ', i, i);
                ++i;
            }
            for (const auto& [customer, cfops] : {std::pair{right, expected}, {wrong, typed}}) {
                const QByteArray cfop = cfops.left(5).toLatin1();
                correct(order, {customer, cfop});
                EXPECT_EQ(cfopsOf(order), cfops) << wrong << " " << typed.toStdString() << " and " << right;
            }
        }
}

// The order was refused until somebody typed 5.102.
TEST_F(CorrectedCfops, LeaveTheSubstitutionOfGoodsThatOnlyHaveAMarginElsewhere) {
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "02"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    TmanFATURPED order = typedOrder("PR", "6.102 6.403 6.403");
    for (const auto& [customer, cfops] :
         {std::pair{"SP", "5.102 5.102 5.403"}, {"PR", "6.102 6.403 6.403"}}) {
        correct(order, {customer, cfops}, false);
        EXPECT_EQ(cfopsOf(order), cfops);
    }
    // Who types it for this customer is told of the missing margin.
    order = typedOrder("SP", "5.102 5.102");
    correct(order, {"SP", "5.403"});
    EXPECT_EQ(cfopsOf(order), "5.403 5.403");
    // Who types there what they have anyway says nothing of them.
    order = typedOrder("PR", "6.401");
    correct(order, {"MG", "6.101"});
    const TypedCfop typed = typedMain(typedFor("MG", "6.101"), order.KTBPEDPRODUTOS);
    ASSERT_TRUE(CONTACLI.seek({"PR"}));
    EXPECT_EQ(mainCfopFor(typed), "6.401");
}

// Vinegar has no margin in PR, and was charged with the difference between the states' rates.
TEST_F(CorrectedCfops, DifferForWhatIsUnderSubstitutionThoughTheFormerCustomerBoughtAllAlike) {
    company.add("ESTOQMAT",
                {{"CODIGOMAT", "VINEGAR"}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", "02"}});
    for (const char* wrong : {"MG", "PR-N"}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"VINEGAR", 1}});
        order.campCODCLIPED = wrong;
        order.campCODFISPED1 = QString(wrong) == "MG" ? "6.101" : "6.107";
        for (auto& line : order.KTBPEDPRODUTOS) {
            line.PEM_INFORMADOS = "NNNNNN";
            line.PEM_CODFISPEM = order.campCODFISPED1;
        }
        for (const auto& [customer, cfops] : {std::pair{"PR", "6.401 6.101"}, {"MG", "6.101 6.101"}}) {
            correct(order, {customer, cfops}, false);
            EXPECT_EQ(cfopsOf(order), cfops) << customer << " after " << wrong;
        }
    }
    // The other goods were withheld at home, and had a code of their own.
    for (const auto& [own, expected] : {std::pair{"5.405", "6.102 6.403"}, {"5.401", "6.102 6.401"}}) {
        TmanFATURPED order = goodsOrder({{"VINEGAR", 1}, {"A7", 1}});
        order.campCODFISPED1 = "5.102";
        for (int i = 0; auto& line : order.KTBPEDPRODUTOS) {
            line.PEM_INFORMADOS = i == 0 ? "NNNNNN" : "NSNNNN";
            line.PEM_CODFISPEM = i++ == 0 ? "5.102" : own;
        }
        correct(order, {"PR", "6.403"}, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
    // The shop's register had no CFOP yet.
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"VINEGAR", 1}});
    order.campCODFISPED1 = "6.101";
    for (auto& line : order.KTBPEDPRODUTOS) line.PEM_INFORMADOS = "NNNNNN";
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.401"}});
    renewCfops(order.campCODFISPED1, withOrigin({}, Brought::Cfop, Origin::Usual), order.KTBPEDPRODUTOS, "PR",
               "PR", "S");
    EXPECT_EQ(cfopsOf(order), " 6.101");
}

// Candles that a consumer elsewhere had added to his chocolate went without their ICMS at home.
TEST_F(CorrectedCfops, AreNotThoseOfWithheldGoodsForWhatWasAddedToThemElsewhere) {
    TmanFATURPED order = typedOrder("SP", "5.405");
    correct(order, {"PR-N", "6.108"}, false);
    addProduct(order, "M3", 1).PEM_CODFISPEM = "6.108";
    order.KTBPEDPRODUTOS[1].PEM_INFORMADOS = "NNNNNN";
    for (const auto& [customer, cfops] :
         {std::pair{"SP", "5.405 5.102"}, {"PR-N", "6.108 6.108"}, {"SP", "5.405 5.102"}}) {
        correct(order, {customer, cfops}, false);
        EXPECT_EQ(cfopsOf(order), cfops);
    }
}

// Whoever types 6.404 or 6.403 for a consumer means it for him alone. He has it again after another one.
TEST_F(CorrectedCfops, StayTypedForTheirCustomerWhenOnlyTheMainOneIsCorrected) {
    TmanFATURPED order = typedOrder("PR-N", "6.108 6.404 6.403 6.108 6.108");
    correct(order, {"PR-N", "6.107"});
    EXPECT_EQ(cfopsOf(order), "6.107 6.404 6.403 6.107 6.107");
    correct(order, {"SP", "5.102"});
    EXPECT_EQ(cfopsOf(order), "5.102 5.405 5.403 5.102 5.102");
    correct(order, {"PR-N", "6.108"});
    EXPECT_EQ(cfopsOf(order), "6.108 6.404 6.403 6.108 6.108");
}

TEST_F(CorrectedCfops, AreThoseThatTheOfficeUses) {
    change("LIVROFIS", {"6.403"}, {{"CSTICMFIS", ""}});
    TmanFATURPED order = typedOrder("SP", kSituations[0].cfops);
    correct(order, {"PR", "6.401"});
    EXPECT_EQ(cfopsOf(order), "6.401 6.404 6.401 6.404 6.404");

    // The company withholds the ICMS of brushes for other states only. The message asked for a CST of COFINS.
    change("LIVROFIS", {"6.403"}, {{"CSTICMFIS", "010"}});
    change("LIVROFIS", {"5.403"}, {{"CSTICMFIS", ""}});
    change("LIVROFIS", {"6.404"}, {{"CSTICMFIS", ""}});
    order = typedOrder("PR", "6.401 6.403 6.401 6.403 6.403");
    correct(order, {"SP", "5.101"});
    EXPECT_EQ(cfopsOf(order), "5.101 5.405 5.101 5.405 5.405");
    order = typedOrder("SP", "5.101 5.102 5.101 5.405 5.405");
    correct(order, {"PR", "6.101"});  // a factory uses them itself
    EXPECT_EQ(cfopsOf(order), "6.101 6.102 6.101 6.102 6.102");

    // The message asked to fill in 5.401, and so to charge what nobody owes at home.
    change("LIVROFIS", {"5.401"}, {{"CSTICMFIS", ""}});
    order = typedOrder("PR", "6.910 6.401 6.101 6.910 6.910");
    correct(order, {"SP", "5.910"});
    EXPECT_EQ(cfopsOf(order), "5.910 5.101 5.101 5.910 5.910");
}

// The sample of an exempt product was charged there.
TEST_F(CorrectedCfops, OfGiftsAreThoseOfGiftsAlsoAbroadAndForVariants) {
    addCfop("5.102A");
    for (const char* code : {"5.949", "7.949"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102A 5.102 5.102 5.102");
    for (const auto& [next, expected] : {std::pair{Situation{"EX", "7.949"}, "7.949 7.949 7.949 7.949 7.949"},
                                         {Situation{"SP", "5.102"}, "5.102 5.102A 5.102 5.102 5.102"}}) {
        correct(order, next);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Kitchen boxes beside creams left without their ICMS.
TEST_F(CorrectedCfops, UnderAVariantForWhatWasWithheldEarlierAreNoOtherGoods) {
    for (const char* code : {"5.114", "5.917"}) {
        addCfop(code, {{"OPERAFIS", "O"}, {"CSTICMFIS", "000"}});
        addCfop(QString(code) + "A", {{"OPERAFIS", "O"}, {"CSTICMFIS", "060"}});
    }
    addCfop("5.117A", {{"MATBASFFIS", "N"}, {"CSTICMFIS", "060"}});
    addCfop("5.922A", {{"OPERAFIS", "O"}, {"CSTICMFIS", "090"}});
    constexpr const char *kSold = "5.405 5.102 5.405 5.405 5.405",
                         *kLeft = "5.917A 5.917 5.917A 5.917A 5.917A",
                         *kUsed = "5.114A 5.114 5.114A 5.114A 5.114A";
    for (const char* typed : {kSold, kLeft}) {
        TmanFATURPED order = typedOrder("SP", typed);
        for (const char* next : {kSold, kUsed, kLeft, kSold, kLeft, kUsed, kSold}) {
            const QString former = cfopsOf(order);
            correct(order, {"SP", next});
            EXPECT_EQ(cfopsOf(order), next) << "after " << former.toStdString();
        }
    }

    // A sweets wholesaler has one code for all that he gives away. Balloons were still charged there.
    addCfop("5.949", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "060"}});
    TmanFATURPED given = typedOrder("SP", kSold);
    for (const char* next : {"5.949 5.949 5.949 5.949 5.949", kUsed, kSold}) {
        correct(given, {"SP", next});
        EXPECT_EQ(cfopsOf(given), next);
    }

    // Books led a consignment, and all came back. The rest of it is sold.
    addCfop("5.917E", {{"OPERAFIS", "O"}, {"CSTICMFIS", "040"}});
    for (const auto& [main, sold] :
         {std::pair{"5.405", "5.405 5.102"}, {"5.102", "5.405 5.102"}, {"5.101", "5.405 5.101"}}) {
        TmanFATURPED left = typedOrder("SP", "5.917E 5.917A 5.917");
        left.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
        correct(left, {"SP", main});
        EXPECT_EQ(cfopsOf(left).section(' ', 1), sold);
    }

    // Bolts that a factory sells beside its gates are billed without IPI before they leave, or are sold after all.
    // Those that it sells by order of the buyer have a variant, too.
    addCfop("5.119A", {{"CSTICMFIS", "060"}});
    constexpr const char *kAhead = "5.922 5.922A 5.922 5.922A 5.922A",
                         *kLeaves = "5.116 5.117A 5.116 5.117A 5.117A",
                         *kAtOnce = "5.101 5.405 5.101 5.405 5.405",
                         *kByOrder = "5.118 5.119A 5.118 5.119A 5.119A";
    for (const auto& [typed, customer, next] : {std::tuple{kAhead, "SP", kLeaves},
                                                {kAtOnce, "SP", kLeaves},
                                                {kAhead, "SP", kAtOnce},
                                                {kLeaves, "SP", kAtOnce},
                                                {kByOrder, "SP", kLeaves},
                                                {kByOrder, "SP", kAtOnce},
                                                {kByOrder, "MG", "6.101 6.102 6.101 6.102 6.102"}}) {
        TmanFATURPED order = typedOrder("SP", typed);
        correct(order, {customer, next});
        EXPECT_EQ(cfopsOf(order), next) << "after " << typed;
    }
}

// An imported engine kept the code of another state, and the order was refused.
TEST_F(CorrectedCfops, OfAVariantAreThoseOfItsSaleWhereTheMainOperationHasNone) {
    for (const char* code : {"5.102A", "6.102A", "6.108A", "5.110", "6.110"}) addCfop(code);
    addCfop("6.403A", {{"CSTICMFIS", "010"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102A 5.102 5.102 5.102");
    for (const auto& [next, expected] :
         {std::pair{Situation{"PR", "6.110"}, "6.110 6.102A 6.110 6.110 6.110"},
          {Situation{"PR-N", "6.108"}, "6.108 6.108A 6.108 6.108 6.108"},
          {Situation{"PR", "6.403"}, "6.403 6.403A 6.403 6.403 6.403"},
          {Situation{"MG", "6.110"}, "6.110 6.102A 6.110 6.110 6.110"},
          {Situation{"SP", "5.110"}, "5.110 5.102A 5.110 5.110 5.110"}}) {
        correct(order, next);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Imported goods have a letter of their own, and are no less under substitution.
TEST_F(CorrectedCfops, UnderAVariantOfTheMainOneAreWithheldWithItAndNoMore) {
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.101I", "6.101I", "5.102I", "6.102I"}) addCfop(code, {{"CSTICMFIS", "100"}});
    for (const char* code : {"5.401I", "6.401I", "5.403I", "6.403I"}) addCfop(code, {{"CSTICMFIS", "110"}});
    const QString codes = "%1 %1I %1 %1 %1";
    for (const auto& [plain, withheld] : {std::pair{".101", ".401"}, {".102", ".403"}}) {
        TmanFATURPED order = typedOrder("MG", codes.arg(QString("6") + plain));
        for (const auto& [customer, isWithheld] :
             {std::pair{"SP", true}, {"SP", false}, {"PR", true}, {"PR", false}, {"SP", true}}) {
            const QByteArray main =
                QByteArray(*customer == 'S' ? "5" : "6") + (isWithheld ? withheld : plain);
            correct(order, {customer, main});
            EXPECT_EQ(cfopsOf(order), codes.arg(main));
        }
    }

    // The order may have nothing else.
    TmanFATURPED order = typedOrder("SP", "5.401I 5.401I 5.401I 5.401I 5.401I");
    order.campCODFISPED1 = "5.401";
    correct(order, {"PR", "6.101"});
    EXPECT_EQ(cfopsOf(order), "6.101I 6.101I 6.101I 6.101I 6.101I");

    // Typed for the only product first, and then as the main one: the correction of that was refused.
    order = typedOrder("SP", "5.101I");
    order.KTBPEDPRODUTOS[0].PEM_INFORMADOS = "NSNNNN";
    // The product keeps the letter beside a main one without it.
    for (const char* main : {"5.102I", "5.102"}) {
        correct(order, {"SP", main});
        EXPECT_EQ(cfopsOf(order), "5.102I");
    }
}

// An importer has a letter for nearly all that he sells, and so have his customers. MG has no margin for
// gloves, and bags are made in Brazil.
TEST_F(CorrectedCfops, OfAVariantThatCustomersHaveAreUnderSubstitutionWhereThereIsAMargin) {
    for (const auto& [code, goods] : {std::pair{"GLOVES", "02"}, {"BAG", "03"}})
        company.add("ESTOQMAT",
                    {{"CODIGOMAT", code}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", goods}});
    for (const auto& [state, goods] : {std::pair{"MG", "01"}, {"PR", "02"}})
        company.add("ESTOQRED",
                    {{"CLASFISRED", goods}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.102I", "6.102I"}) addCfop(code, {{"CSTICMFIS", "100"}});
    addCfop("6.403I", {{"CSTICMFIS", "110"}});
    for (const char* shop : {"MG", "PR"}) change("CONTACLI", {shop}, {{"CODFISCLI", "6.403I"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"GLOVES", 1}, {"BAG", 1}});
    order.campCODCLIPED = "MG";
    order.campCODFISPED1 = "6.403I";
    for (int i = 0; auto& line : order.KTBPEDPRODUTOS) {
        line.PEM_INFORMADOS = i == 0 ? "NNNNNN" : "NSNNNN";
        line.PEM_CODFISPEM = QStringList{"6.403I", "6.102I", "6.102"}[i++];
    }
    for (const auto& [customer, cfops] : {std::pair{"PR", "6.403I 6.403I 6.102"},
                                          {"MG", "6.403I 6.102I 6.102"},
                                          {"SP", "5.102I 5.102I 5.102"}}) {
        correct(order, {customer, QByteArray(cfops).left(6)});
        EXPECT_EQ(cfopsOf(order), cfops) << customer;
    }
}

// An office that sells mostly fruit has a code for exempt goods as its usual one, and shops have their own.
// That of a public body is for all that it buys.
TEST_F(CorrectedCfops, AreThoseOfExemptGoodsOnlyForTheseAndOfExemptCustomersForAll) {
    for (const char* code : {"5.102E", "6.102E"}) addCfop(code, {{"CSTICMFIS", "040"}});
    for (const auto& [own, typed, next, expected] :
         {std::tuple{"", "5.403 5.102E", Situation{"C1", "5.102E"}, "5.102 5.102E"},
          {"", "5.403 5.102E", Situation{"MG", "6.102E"}, "6.102 6.102E"},
          {"", "5.401 5.102E", Situation{"C1", "5.102E"}, "5.101 5.102E"},
          {"", "5.102 5.102E", Situation{"C1", "5.102E"}, "5.102 5.102E"},
          {"5.102E", "5.102", Situation{"C1", "5.102E"}, "5.102E"}}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", own}});
        TmanFATURPED order = typedOrder("SP", typed);
        correct(order, next, false);
        EXPECT_EQ(cfopsOf(order), expected) << typed;
    }
    // A quoted main CFOP that none of them has gives way to that of the taxed ones.
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    for (const auto& [main, cfops, expected] : {std::tuple{"5.403", "5.102E 5.102", "5.102"},
                                                {"5.403", "5.405 5.102", "5.102"},
                                                {"5.102", "5.102E 5.101", "5.101"}}) {
        TmanFATURPED order = typedOrder("SP", cfops);
        order.KTBPEDPRODUTOS[0].PEM_INFORMADOS = "NSNNNN";
        EXPECT_EQ(mainCfopOfItems(main, order.KTBPEDPRODUTOS), expected);
    }
    // Pens were typed just now. The books that went with the main one had theirs.
    TmanFATURPED order = typedOrder("SP", "5.405 5.102E");
    std::swap(order.KTBPEDPRODUTOS[0].PEM_INFORMADOS, order.KTBPEDPRODUTOS[1].PEM_INFORMADOS);
    EXPECT_EQ(mainCfopOfItems("5.403", order.KTBPEDPRODUTOS), "5.102E");
}

// Nothing is withheld of what he buys, but it is again for the shop.
TEST_F(CorrectedCfops, ThatWereTypedForAllGoodsOutliveAConsumerElsewhere) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const auto& [customer, typed, ofConsumer] :
         {std::tuple{"PR", "6.403", "6.108"}, {"PR", "6.401", "6.107"}, {"SP", "5.403", "6.108"}}) {
        EXPECT_TRUE(include(kHeader, [&, code = customer, cfop = typed] {
            user.type("TXTCODCLIPED", code);
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        for (const auto& [next, expected] : {std::pair{"PR-N", ofConsumer}, {customer, typed}}) {
            EXPECT_TRUE(alter(number, kHeader, [&, code = next] {
                user.type("TXTCODCLIPED", code);
                user.press("BTNOK");
            }));
            const TmanFATURPED order = loaded(number);
            EXPECT_EQ(order.campCODFISPED1 + " " + cfopsOf(order), QString("%1 %1").arg(expected));
        }
    }
}

// Bought eggs and cables left with their ICMS once the order was free, as the main CFOP has neither letter.
TEST_F(CorrectedCfops, OfGiftsHaveTheVariantOfExemptGoodsAndOfThoseWithheldEarlier) {
    for (const char* code : {"5.101E", "5.102E"}) addCfop(code, {{"CSTICMFIS", "040"}});
    for (const auto& [code, icms] : {std::pair{"5.910A", "060"}, {"5.910E", "040"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    for (const auto& [typed, expected] : {std::pair{"5.101E 5.102E 5.101", "5.910 5.910E 5.910"},
                                          {"5.102 5.405 5.102", "5.910 5.910A 5.910"}}) {
        TmanFATURPED order = typedOrder("SP", typed);
        correct(order, {"SP", "5.910"});
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Its margin wasn't withheld any more.
TEST_F(CorrectedCfops, StayWhereTheMainOneWasDeletedAndBecomesThatOfAnotherProduct) {
    TmanFATURPED order = typedOrder("SP", "5.401 5.403 5.102");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    correct(order, {"SP", "5.102"});
    EXPECT_EQ(cfopsOf(order).section(' ', 1), "5.403 5.102");
    // What is left went along with the deleted one, and was typed otherwise.
    order = typedOrder("SP", "5.405 5.102");
    correct(order, {"PR", "6.403"});
    order.KTBPEDPRODUTOS.removeFirst();
    EXPECT_EQ(typedMain(typedFor("PR", "6.403"), order.KTBPEDPRODUTOS).main, "5.102");
    // It would go for nothing under a main one that nothing else had.
    order = typedOrder("SP", "5.101 5.102");
    order.KTBPEDPRODUTOS.removeFirst();
    correct(order, {"PR", "6.910"});
    EXPECT_EQ(cfopsOf(order), "6.102");
    // Nor would it be sold in a return.
    order = typedOrder("SP", "5.101 5.102");
    order.KTBPEDPRODUTOS.removeFirst();
    correct(order, {"SP", "1.201"});
    EXPECT_EQ(cfopsOf(order), "1.202");
}

TEST_F(CorrectedCfops, OfATradingCompanyAreThoseOfASaleForAnybodyElse) {
    addCfop("6.502", {{"CSTICMFIS", "041"}});
    const TypedCfop typed = typedFor("PR", "6.502");
    for (const auto& [customer, main] : {std::pair{"SP", "5.102"}, {"PR-N", "6.108"}, {"PR", "6.502"}}) {
        ASSERT_TRUE(CONTACLI.seek({customer}));
        EXPECT_EQ(mainCfopFor(typed), main);
    }
}

// Slabs were given away once their export had failed, and samples for New York refused.
TEST_F(CorrectedCfops, OfExportsAreThoseOfASaleAtHomeAndGiftsFollowTheirCustomerAbroad) {
    for (const char* code : {"7.127", "7.501", "7.504"}) addCfop(code);
    for (const char* code : {"5.504", "5.949", "7.949"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("CONTACLI", {{"CODIGOCLI", "NY"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "EX"}});
    for (const auto& [typed, customer, expected] : {std::tuple{"7.504", "SP", "5.101"},
                                                    {"7.504", "PR", "6.101"},
                                                    {"7.127", "SP", "5.101"},
                                                    {"7.501", "SP", "5.102"},
                                                    {"7.501", "NY", "7.501"},
                                                    {"7.949", "SP", "5.949"},
                                                    {"5.949", "EX", "7.949"}}) {
        const TypedCfop main = typedFor(*typed == '7' ? "EX" : "SP", typed);
        ASSERT_TRUE(CONTACLI.seek({customer}));
        EXPECT_EQ(mainCfopFor(main), expected) << typed;
    }
}

// A shop buys with substitution, and ribbons have no margin. They were charged to the one that got the gift.
TEST_F(CorrectedCfops, OfWhatIsGivenAwayWithTheRestAreThoseOfGiftsForTheNextCustomerToo) {
    company.add("CONTACLI", {{"CODIGOCLI", "SHOP"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"CODFISCLI", "5.403"},
                             {"INSCRCLI", "1"}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102");
    correct(order, {"SHOP", "5.403"}, false);
    EXPECT_EQ(cfopsOf(order), "5.403 5.102");
    correct(order, {"SHOP", "5.910"});
    correct(order, {"SP", "5.910"}, false);
    EXPECT_EQ(cfopsOf(order), "5.910 5.910");
    // Who had mistyped the sale as a gift comes back to what was proposed.
    order = typedOrder("SHOP", "5.910 5.910");
    correct(order, {"SHOP", "5.403"});
    EXPECT_EQ(cfopsOf(order), "5.403 5.102");
}

// Only the variant for other states has that letter. Who corrected what was sold paid ICMS for the bonus
// again.
TEST_F(CorrectedCfops, OfABonusThatComesHomeAreAskedAboutLikeThoseOfWhatIsSold) {
    for (const auto& [code, icms] : {std::pair{"5.910A", "060"}, {"6.910T", "010"}, {"5.405", "060"}})
        LIVROFIS.seek({code}) ? change("LIVROFIS", {code}, {{"CSTICMFIS", icms}})
                              : addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    TmanFATURPED order = typedOrder("PR", "6.403 6.910T");
    for (auto& line : order.KTBPEDPRODUTOS) line.PEM_CODCESTPEM = "2001500";
    const auto stored = std::make_shared<StoredOrder>(order);  // by an earlier version, which noted less
    correct(order, {"SP", "5.102"}, false);
    for (const auto& former : {stored, {}}) {
        order.asLoaded = former;
        EXPECT_TRUE(warningOfGoodsComingHome(order).contains(
            "A7: DE 6.403 PARA 5.102\r\nM3: DE 6.910T PARA 5.910\r\n"));
    }
}

// So is wine that goes out by order of who pays, as the hampers of the last customer did.
TEST_F(CorrectedCfops, OfGoodsThatComeHomeAreAskedAboutAlsoWhereTheyAreSentByOrderOfTheBuyer) {
    addCfop("5.119A", {{"CSTICMFIS", "060"}});
    addCfop("6.119");
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    TmanFATURPED order = typedOrder("MG", "6.119");
    order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "0202400";
    correct(order, {"SP", "5.119"}, false);
    EXPECT_TRUE(warningOfGoodsComingHome(order).contains("A7: DE 6.119 PARA 5.119"));
}

// Fertiliser owes a part of the ICMS whoever buys it, and feed owes none for farmers. A hospital owes none
// for anything, and nothing tells one from the other.
TEST_F(CorrectedCfops, ThatWereTypedForAProductAreNamedIfItOwesLessForTheNextCustomer) {
    for (const auto& [code, icms] : {std::pair{"5.102P", "040"}, {"5.102R", "020"}})
        addCfop(code, {{"CSTICMFIS", icms}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.102P"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102R");
    const StoredOrder opened = order;
    correct(order, {"C1", "5.102P"}, false);
    for (const StoredOrder& former : {opened, StoredOrder()})  // a new one had no products
        EXPECT_TRUE(remarkOnTypedCfops(order, former).contains(":\r\nM3: DE 5.102R PARA 5.102P\r\n"));
    const StoredOrder wrong = order;
    EXPECT_EQ(remarkOnTypedCfops(order, wrong), "");
    correct(order, {"SP", "5.102"}, false);
    EXPECT_EQ(remarkOnTypedCfops(order, wrong), "");
}

// Who exports chips owes nothing for them, nor for anything else.
TEST_F(CorrectedCfops, ThatKeepTheirLetterForTheNextCustomerAreNotNamed) {
    for (const auto& [code, icms] : {std::pair{"5.102I", "100"}, {"5.502", "041"}, {"5.502I", "141"}})
        addCfop(code, {{"CSTICMFIS", icms}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102I");
    const StoredOrder opened = order;
    correct(order, {"C1", "5.502"}, false);
    EXPECT_EQ(cfopsOf(order), "5.502 5.502I");
    EXPECT_EQ(remarkOnTypedCfops(order, opened), "");
}

// What is billed in advance owes no ICMS yet, whoever buys it.
TEST_F(CorrectedCfops, OfGoodsThatWereBilledInAdvanceAreNotAskedAboutWhenTheyAreFetched) {
    for (const char* code : {"5.922", "5.922A"}) addCfop(code, {{"OPERAFIS", "O"}, {"CSTICMFIS", "041"}});
    addCfop("5.117");
    addCfop("5.117A", {{"CSTICMFIS", "060"}});
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    TmanFATURPED order = typedOrder("SP", "5.922 5.922A");
    for (auto& line : order.KTBPEDPRODUTOS) line.PEM_CODCESTPEM = "0800500";
    correct(order, {"SP", "5.117"});
    EXPECT_EQ(cfopsOf(order), "5.117 5.117A");
    EXPECT_EQ(warningOfGoodsComingHome(order), "");
}

// Without the first product, the gift's code became the main one, and the last one was given away, too.
TEST_F(CorrectedCfops, OfWhatIsSoldBesideAGiftStayThoseOfASaleWhenThatBecomesTheMainOne) {
    TmanFATURPED order = typedOrder("SP", "5.102 5.910 5.405");
    correct(order, {"C1", "5.102"}, false);
    order.KTBPEDPRODUTOS.removeFirst();
    correct(order, {"C1", "5.910"});
    correct(order, {"SP", "5.910"}, false);
    EXPECT_EQ(cfopsOf(order), "5.910 5.405");
}

// The office has a letter for them only where there is no 5.405. Each such product was refused at home.
TEST_F(CorrectedCfops, OfGoodsThatALetterTellsToBeWithheldNeedNoneAtHome) {
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    addCfop("6.102A", {{"CSTICMFIS", "060"}});
    TmanFATURPED order = typedOrder("MG", "6.102 6.102A");
    for (const char* next : {"5.102 5.405", "6.102 6.102A"}) {
        correct(order, {*next == '5' ? "SP" : "MG", next}, false);
        EXPECT_EQ(cfopsOf(order), next);
    }
}

// A hospital is exempt. What the next one bought from the lorry was so, too, and the other way round.
TEST_F(CorrectedCfops, OfASaleFromTheVanHaveTheLetterOfWhoBuys) {
    for (const char* code : {"5.104", "6.104"}) addCfop(code);
    for (const char* code : {"5.102O", "5.104O"}) addCfop(code, {{"CSTICMFIS", "040"}});
    company.add("CONTACLI", {{"CODIGOCLI", "HOSP"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"CODFISCLI", "5.102O"},
                             {"INSCRCLI", "ISENTO"}});
    const std::pair<const char*, const char*> sales[] = {
        {"HOSP", "5.104O"}, {"SP", "5.104"}, {"MG", "6.104"}, {"C1", "5.104"}};
    for (const auto& [former, typed] : sales)
        for (const auto& [customer, expected] : sales) {
            const TypedCfop main = typedFor(former, typed);
            ASSERT_TRUE(CONTACLI.seek({customer}));
            EXPECT_EQ(mainCfopFor(main), expected) << typed;
        }
    // A farm has that letter for most of what it sells.
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102O"));
    EXPECT_EQ(mainCfopFor(typedFor("HOSP", "5.104O")), "5.104O");
}

// Machines that were left of an order left the works for the next customer, and not the fair.
TEST_F(CorrectedCfops, OfAFairStayThoseOfTheFairThoughAllGoodsHaveTheirOwn) {
    for (const char* code : {"5.103", "6.103"}) addCfop(code);
    TmanFATURPED order = typedOrder("MG", "6.102 6.101");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    correct(order, {"MG", "6.103"});
    order.KTBPEDPRODUTOS.removeFirst();
    for (const auto& [customer, expected] : {std::pair{"SP", "5.103"}, {"MG", "6.103"}}) {
        ASSERT_TRUE(CONTACLI.seek({customer}));
        const TypedCfop document = typedFor(order.campCODCLIPED, order.campCODFISPED1);
        const QByteArray main = mainCfopFor(typedMain(document, order.KTBPEDPRODUTOS)).toLatin1();
        correct(order, {customer, main}, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// A shop under substitution buys a machine that is, and another one that isn't. Both leave from the stand.
TEST_F(CorrectedCfops, OfAFairStayWithheldWhereThatWasTypedForOneProduct) {
    addCfop("5.103");
    addCfop("5.103S", {{"CSTICMFIS", "010"}});
    for (const char* ofCustomer : {"", "5.401"}) {
        change("CONTACLI", {"SP"}, {{"CODFISCLI", ofCustomer}});
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODCLIPED = "SP";
        order.campCODFISPED1 = "5.101";
        order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.401";
        order.KTBPEDPRODUTOS[0].PEM_INFORMADOS = "NSNNNN";
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.101";
        order.KTBPEDPRODUTOS[1].PEM_INFORMADOS = "NNNNNN";
        for (const auto& [main, cfops] : {std::pair{"5.103", "5.103S 5.103"}, {"5.101", "5.401 5.101"}}) {
            correct(order, {"SP", main});
            EXPECT_EQ(cfopsOf(order), cfops) << ofCustomer;
        }
    }
}

// Wine was charged to nobody once its transfer had become a sale, and transferred without its substitution.
TEST_F(CorrectedCfops, OfTransfersUnderSubstitutionAreThoseOfSuchSales) {
    for (const char* typed : {"5.408 5.409", "5.401 5.403"}) {
        TmanFATURPED order = typedOrder("SP", typed);
        for (const char* next : {"5.401 5.403", "5.408 5.409", "5.401 5.403"}) {
            correct(order, {"SP", next});
            EXPECT_EQ(cfopsOf(order), next) << typed;
        }
    }
    // A shelf was sold beside the wine.
    TmanFATURPED order = typedOrder("SP", "5.409 5.102");
    correct(order, {"C1", "5.409"}, false);
    EXPECT_EQ(cfopsOf(order), "5.409 5.102");
}

TEST_F(CorrectedCfops, OfWhatCameBackUnusedAreThoseOfTheRestWhenItIsSentOutAgain) {
    for (const char* code : {"5.901", "1.902", "1.903"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = typedOrder("SP", "1.902 1.903");
    correct(order, {"SP", "5.901"});
    EXPECT_EQ(cfopsOf(order), "5.901 5.901");
}

// A cooperative's members owe no PIS and COFINS. The last goods had been bought with substitution.
TEST_F(CorrectedCfops, OfSuppliesToMembersAreThoseOfSalesToOthers) {
    for (const char* code : {"5.159", "5.160", "6.160", "5.102R", "5.160R"}) addCfop(code);
    addCfop("5.160S", {{"CSTICMFIS", "060"}});
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    company.add("CONTACLI", {{"CODIGOCLI", "MEMBER"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"CODFISCLI", "5.160"},
                             {"INSCRCLI", "1"}});
    const std::pair<const char*, const char*> passes[] = {{"MEMBER", "5.160 5.159 5.160R 5.160S"},
                                                          {"SP", "5.102 5.101 5.102R 5.405"}};
    for (const auto& [customer, typed] : passes)
        for (const auto& [next, expected] : passes) {
            TmanFATURPED order = typedOrder(customer, typed);
            correct(order, {next, expected}, false);
            EXPECT_EQ(cfopsOf(order), expected) << typed;
        }
    change("CONTACLI", {"MG"}, {{"CODFISCLI", "6.160"}});
    TmanFATURPED order = typedOrder("MEMBER", "5.160 5.160S");
    correct(order, {"MG", "6.160"}, false);
    EXPECT_EQ(cfopsOf(order), "6.160 6.160") << "6.160S isn't registered";
}

// Strings were sold beside a lent pedal, or national goods beside imported ones, which have no relief. What a
// town hall bought under 5.405 was taxed for the next one.
TEST_F(CorrectedCfops, OfWhoIsExemptOrExportsAreHisForAllThatHeBuys) {
    for (const char* code : {"6.110", "6.502", "6.502I"}) addCfop(code, {{"CSTICMFIS", "041"}});
    for (const char* code : {"5.102I", "6.102I"}) addCfop(code, {{"CSTICMFIS", "100"}});
    for (const char* code : {"5.912", "6.912"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"ALIQICM", 12}});
    company.add("CONTACLI", {{"CODIGOCLI", "ZONE"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "AM"},
                             {"CIDADECLI", "MANAUS"},
                             {"CODFISCLI", "6.110"},
                             {"INSCRCLI", "1"}});
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.502"}});  // a trading company
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    for (const auto& [hall, code] : {std::pair{"C1", "5.102O"}, {"PR-N", "6.108O"}}) {
        addCfop(code, {{"CSTICMFIS", "040"}});
        change("CONTACLI", {hall}, {{"CODFISCLI", code}});
    }
    addCfop("5.101O", {{"CSTICMFIS", "040"}});
    for (const auto& [former, typed, next, expected] :
         {std::tuple{"SP", "5.102I 5.102", "ZONE", "6.102I 6.110"},
          {"SP", "5.912 5.102", "ZONE", "6.912 6.110"},
          {"PR", "6.502 6.502I", "ZONE", "6.110 6.102I"},
          {"ZONE", "6.110 6.102I", "PR", "6.502 6.502I"},
          {"SP", "5.101 5.102", "C1", "5.102O 5.102O"},
          {"C1", "5.102O 5.405", "PR-N", "6.108O 6.108O"}}) {
        TmanFATURPED order = typedOrder(former, typed);
        const QByteArray main = QString(expected).section(' ', 0, 0).toLatin1();
        correct(order, {next, main}, false);
        EXPECT_EQ(cfopsOf(order), expected) << typed;
    }
    // The sale was mistyped as a loan while the second product was typed.
    TmanFATURPED order = typedOrder("SP", "5.912 5.102");
    correct(order, {"SP", "5.101"});
    correct(order, {"C1", "5.102O"}, false);
    EXPECT_EQ(cfopsOf(order), "5.102O 5.102O");
    // All that was typed for a wrong customer had a code of its own. It was refused beside the next main one.
    order = typedOrder("SP", "5.101 5.102");
    order.KTBPEDPRODUTOS.removeFirst();
    correct(order, {"C1", "5.102O"}, false);
    EXPECT_EQ(cfopsOf(order), "5.102O");
}

// An importer withholds the ICMS for other states alone. Its chips became national ones.
TEST_F(CorrectedCfops, OfImportedGoodsKeepTheirLetterWhereTheOfficeWithholdsNothingAtHome) {
    for (const char* code : {"6.109", "6.110"}) addCfop(code, {{"CSTICMFIS", "040"}});
    addCfop("6.102I", {{"CSTICMFIS", "100"}});
    change("LIVROFIS", {"5.403"}, {{"CODIGOFIS", "5.999"}});
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.401"}});
    TmanFATURPED order = typedOrder("MG", "6.109 6.110 6.102I");  // a free trade zone's shop
    correct(order, {"PR", "6.401"}, false);
    EXPECT_EQ(cfopsOf(order), "6.401 6.403 6.102I");

    // The IPI of what a factory buys is suspended. Its tyres are imported for whoever else gets them.
    addCfop("6.102S", {{"CSTICMFIS", "100"}});
    change("CONTACLI", {"MG"}, {{"CODFISCLI", "6.102S"}});
    order = typedOrder("MG", "6.102S");
    for (const auto& [customer, main, expected] :
         {std::tuple{"C2", "6.102", "6.102I"}, {"MG", "6.102S", "6.102S"}}) {
        correct(order, {customer, main}, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Whoever has a letter with 5.405 alone buys all such goods with substitution. Imported bearings were refused
// at home.
TEST_F(CorrectedCfops, OfImportedGoodsAreThoseOfWithheldOnesWhereTheirLetterHasNoOther) {
    addCfop("5.104");
    for (const char* code : {"5.104I", "5.405I"}) addCfop(code, {{"CSTICMFIS", "260"}});
    for (const char* code : {"6.108I", "6.403I"})
        addCfop(code, {{"CSTICMFIS", QString(code) == "6.403I" ? "210" : "200"}});
    for (const auto& [former, typed, expected] : {std::tuple{"PR", "6.102 6.403I", "5.102 5.405I"},
                                                  {"PR-N", "6.108I", "5.405I"},
                                                  {"PR-N", "6.108 6.108I", "5.102 5.405I"},
                                                  {"C1", "5.104 5.104I", "5.104 5.104I"}}) {
        TmanFATURPED order = typedOrder(former, typed);
        ASSERT_TRUE(CONTACLI.seek({"SP"}));
        const QByteArray main = mainCfopFor(typedFor(former, order.campCODFISPED1)).toLatin1();
        correct(order, {"SP", main}, false);
        EXPECT_EQ(cfopsOf(order), expected) << typed;
    }
}

// Pipes that nobody has bought with substitution came home beside coolers as if they had been.
TEST_F(CorrectedCfops, OfWhatHasNoCestAreNotThoseOfWithheldGoodsAtHome) {
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    TmanFATURPED order = typedOrder("PR", "6.102 6.102");
    order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "2109100";
    correct(order, {"SP", "5.405"}, false);
    EXPECT_EQ(cfopsOf(order), "5.405 5.102");
}

// Notebooks that were bought with substitution paid their ICMS again beside a publisher's books.
TEST_F(CorrectedCfops, OfWithheldGoodsStayBesideWhatOthersHaveLeftWithTheCompany) {
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    addCfop("5.115E", {{"CSTICMFIS", "041"}});
    TmanFATURPED order = typedOrder("SP", "5.115E 5.405");
    correct(order, {"C1", "5.115E"}, false);
    EXPECT_EQ(cfopsOf(order), "5.115E 5.405");
}

// Tasting goods under substitution have no margin in MG, and nobody has bought them. Both orders were
// refused. Diapers, whose letter says that they owe PIS, left a pharmacy's bonus without their substitution.
TEST_F(CorrectedCfops, OfGiftsBesideASaleLeaveTheSubstitutionAndComeBackWithIt) {
    for (const char* code : {"5.910T", "6.910T"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "010"}});
    addCfop("1.949", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});  // has no place beside a return
    addCfop("5.403N", {{"CSTICMFIS", "010"}});
    for (const auto& [typed, next, expected] :
         {std::tuple{"5.403 5.910T", Situation{"MG", "6.102"}, "6.102 6.910"},
          {"5.403 5.910T", Situation{"C1", "5.102"}, "5.102 5.910"},  // who owes none
          {"5.403 5.403N 5.102", Situation{"SP", "5.910T"}, "5.910T 5.910T 5.910"},
          {"5.403N 5.403", Situation{"SP", "5.910T"}, "5.910T 5.910T"},
          {"5.910T 5.910T", Situation{"MG", "6.910T"}, "6.910 6.910"},
          {"5.102 5.910", Situation{"SP", "1.202"}, "1.202 1.202"}}) {
        TmanFATURPED order = typedOrder("SP", typed);
        correct(order, next, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Bottles that a wholesaler got free with his order left without their substitution in a copy for another
// one. What was bought with substitution has a letter of its own, and typed so, it stays.
TEST_F(CorrectedCfops, OfGiftsHaveTheirSubstitutionForWhoOwesIt) {
    for (const auto& [code, icms] : {std::pair{"6.910T", "010"}, {"5.910A", "060"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.401"}});
    for (const auto& [typed, main, expected] :
         {std::tuple{"6.101 6.910", "6.401", "6.401 6.910T"}, {"6.910 6.910", "6.910", "6.910T 6.910T"}}) {
        TmanFATURPED order = typedOrder("MG", typed);
        correct(order, {"PR", main}, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405"));
    TmanFATURPED order = typedOrder("PR", "6.908");
    correct(order, {"SP", "5.910A"});
    EXPECT_EQ(cfopsOf(order), "5.910A");
}

// A university has tried a factory's desks and bought chairs, and keeps both. Its zero-rated lamps have a
// letter, too.
TEST_F(CorrectedCfops, OfBoughtGoodsThatWereTriedOweNoIpiBesideOwnMake) {
    for (const auto& [code, ipi] :
         {std::pair{"5.101Z", "51"}, {"5.912", "50"}, {"5.912C", "53"}, {"5.912Z", "51"}})
        addCfop(code, {{"OPERAFIS", code[2] == '9' ? "O" : "V"},
                       {"MATBASFFIS", code[2] == '9' ? "N" : "+"},
                       {"CSTICMFIS", "050"},
                       {"CSTIPIFIS", ipi}});
    change("LIVROFIS", {"5.101"}, {{"CSTIPIFIS", "50"}});
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    TmanFATURPED order = typedOrder("SP", "5.912 5.912C 5.912Z");
    correct(order, {"SP", "5.101"});
    EXPECT_EQ(cfopsOf(order), "5.101 5.102 5.101Z");
    // Where no loan owes IPI, its letters tell nothing of it.
    change("LIVROFIS", {"5.912"}, {{"CSTIPIFIS", "55"}});
    order = typedOrder("SP", "5.912 5.912C");
    correct(order, {"SP", "5.101"});
    EXPECT_EQ(cfopsOf(order), "5.101 5.101");
}

// Their customers kept an imported instrument, and a bag beside consigned books, without paying for them.
TEST_F(CorrectedCfops, OfWhatWasLentOrGivenAreThoseOfAUsualSaleWhereTheMainOneHasNoneForIt) {
    for (const char* code : {"5.908", "5.908I", "6.908", "6.908I", "5.910", "5.910E"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "050"}});
    for (const char* code : {"5.102I", "6.102I", "5.115E"}) addCfop(code, {{"CSTICMFIS", "200"}});
    addCfop("5.114", {{"CSTICMFIS", "041"}});  // their ICMS went with the consignment
    addCfop("6.110", {{"CSTICMFIS", "040"}});  // not for imported goods
    for (const auto& [typed, next, expected] :
         {std::tuple{"5.908 5.908I", Situation{"SP", "5.405"}, "5.405 5.102I"},
          {"6.908 6.908I", Situation{"PR", "6.403"}, "6.403 6.102I"},
          {"5.910E 5.910", Situation{"SP", "5.115E"}, "5.115E 5.102"},
          {"5.908 5.908I", Situation{"SP", "5.114"}, "5.114 5.114"},
          {"6.908 6.908I", Situation{"MG", "6.110"}, "6.110 6.102I"}}) {
        TmanFATURPED order = typedOrder(next.customer, typed);
        correct(order, next);
        EXPECT_EQ(cfopsOf(order), expected);
    }
}

// Dead trees were replaced with 17 % of ICMS, and a fitting that was given beside a sale was charged after
// that had been mistyped as a gift, too.
TEST_F(CorrectedCfops, OfGiftsKeepTheLetterOfTheirGoods) {
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    addCfop("5.101E", {{"CSTICMFIS", "040"}});
    for (const auto& [code, icms] : {std::pair{"5.910", "000"}, {"5.910E", "040"}, {"5.910A", "060"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.101E"));
    TmanFATURPED order = typedOrder("SP", "5.101E 5.102 5.910A");
    correct(order, {"SP", "5.910"});
    EXPECT_EQ(cfopsOf(order), "5.910E 5.910 5.910A");
    correct(order, {"SP", "5.101E"});
    EXPECT_EQ(cfopsOf(order), "5.101E 5.102 5.910A");
    // Pots and trees to be shown were noted as lent, then as given away. The trees stayed lent.
    for (const char* code : {"5.908", "5.908E", "5.912", "5.912E"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "040"}});
    order = typedOrder("SP", "5.908E 5.908");
    for (const char* main : {"5.910", "5.912"}) {
        correct(order, {"SP", main});
        EXPECT_EQ(cfopsOf(order), QString("%1E %1").arg(main));
    }
}

// A public hospital is exempt, also from the ICMS of imported syringes. Books owe no PIS either.
TEST_F(CorrectedCfops, OfAnExemptCustomerAreForAllThatIsTaxed) {
    for (const auto& [code, icms] : {std::pair{"5.102O", "040"}, {"5.102E", "041"}, {"5.102I", "200"}})
        addCfop(code, {{"CSTICMFIS", icms}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.102O"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.102I 5.102E");
    correct(order, {"C1", "5.102O"}, false);
    EXPECT_EQ(cfopsOf(order), "5.102O 5.102O 5.102E");
    correct(order, {"SP", "5.102"}, false);
    EXPECT_EQ(cfopsOf(order), "5.102 5.102I 5.102E");
    // He keeps what he has tried. That was free of ICMS for anybody, but for what was withheld earlier.
    for (const auto& [code, icms] : {std::pair{"5.912", "050"}, {"5.912I", "250"}, {"5.912A", "060"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    for (const auto& [first, withheld] : {std::pair{"C1", "5.405"}, {"SP", "5.102O"}}) {
        TmanFATURPED trial = typedOrder(first, "5.912 5.912I 5.912A");
        correct(trial, {"C1", "5.102O"});
        EXPECT_EQ(cfopsOf(trial), QString("5.102O 5.102O ") + withheld);
    }
}

// A hospital's order had been typed for a clinic. Without its own make it was refused, and asked for the very
// code that had been typed.
TEST_F(CorrectedCfops, OfAnExemptCustomerStayWhenOneOfThemBecomesTheMainOne) {
    for (const char* code : {"5.101O", "5.102O"}) addCfop(code, {{"CSTICMFIS", "040"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.101O"}});
    TmanFATURPED order = typedOrder("SP", "5.101 5.102");
    correct(order, {"C1", "5.101O"}, false);
    EXPECT_EQ(cfopsOf(order), "5.101O 5.102O");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    correct(order, {"C1", "5.102O"});
    EXPECT_EQ(cfopsOf(order).section(' ', 1), "5.102O");
    // But they aren't for anybody else, whatever stood there first as the main one.
    order = typedOrder("C1", "5.910 5.102O");
    order.KTBPEDPRODUTOS.removeFirst();
    correct(order, {"SP", "5.910"}, false);
    correct(order, {"SP", "5.102"});
    EXPECT_EQ(cfopsOf(order), "5.102");
}

// Soap owes IPI, and bleach doesn't. The letters of rice tell that its base is reduced.
TEST_F(CorrectedCfops, OfAnExemptCustomerLeaveTheIpiAsItIs) {
    for (const auto& [code, icms, ipi] : {std::tuple{"5.101", "000", "51"},
                                          {"5.101I", "000", "50"},
                                          {"5.101O", "040", "51"},
                                          {"5.101OI", "040", "50"},
                                          {"5.101ORG", "020", "51"}}) {
        if (!LIVROFIS.seek({code})) addCfop(code);
        change("LIVROFIS", {code}, {{"CSTICMFIS", icms}, {"CSTIPIFIS", ipi}});
    }
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.101O"}});
    TmanFATURPED order = typedOrder("C1", "5.101O 5.101OI 5.101ORG");
    correct(order, {"SP", "5.101"}, false);
    EXPECT_EQ(cfopsOf(order), "5.101 5.101I 5.101ORG");
    order = typedOrder("SP", "5.101 5.101I");
    correct(order, {"C1", "5.101O"}, false);
    EXPECT_EQ(cfopsOf(order), "5.101O 5.101OI");
}

// A publisher's books were charged with ICMS, or with a relief from it, where the customer has a code of his
// own for pens. A butcher's sausages came home as beef, whose base is reduced, and beef lost that in order
// files.
TEST_F(CorrectedCfops, HaveTheLetterOfTheUsualOneForWhatIsMostlySoldAndForNothingElse) {
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});  // without a margin
    for (const auto& [letter, icms] : {std::pair{"E", "040"}, {"R", "020"}, {"I", "100"}, {"D", "051"}})
        for (const char* code : {"5.101", "6.101"}) addCfop(QString(code) + letter, {{"CSTICMFIS", icms}});
    for (const char* code : {"5.101S", "6.101S"}) addCfop(code, {{"CSTIPIFIS", "55"}});
    for (const auto& [code, icms] : {std::pair{"6.109", "040"}, {"6.109E", "041"}})
        addCfop(code, {{"CSTICMFIS", icms}});
    for (const auto& [usual, customer, typed, own, next, expected] :
         {std::tuple{"E", "PR", "6.101E", "5.102", "SP", "5.101E"},
          {"E", "SP", "5.101E", "6.109", "PR", "6.109E"},
          {"R", "SP", "5.101R", "6.109", "PR", "6.109"},  // beef has the whole relief there
          {"R", "SP", "5.101R", "6.401", "PR", "6.401"},
          {"I", "SP", "5.101I", "5.102", "C1", "5.101I"},
          {"D", "SP", "5.101D", "5.101", "C1", "5.101"},  // deferred for factories, and he is none
          {"S", "SP", "5.101S", "5.101", "C1", "5.101"},  // and so is their IPI suspended
          {"", "SP", "5.101E", "6.101", "PR", "6.101"},   // exempt at home alone
          {"E", "PR", "6.101", "", "SP", "5.101"},        // wire for a farm
          {"R", "PR", "6.401 6.101R", "", "SP", "5.101 5.101R"},
          {"E", "PR", "6.401 6.101E", "", "SP", "5.101 5.101E"}}) {
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, QString("5.101") + usual) &&
                    ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, QString("6.101") + usual));
        const QString former = QString(typed).section(' ', 0, 0);
        change("CONTACLI", {customer}, {{"CODFISCLI", former.size() == 5 ? former : QString()}});
        change("CONTACLI", {next}, {{"CODFISCLI", own}});
        TmanFATURPED order = typedOrder(customer, typed);
        ASSERT_TRUE(CONTACLI.seek({next}));
        const QByteArray main = IDENTIFICACAOdoCFOPdoCLIENTE({}).toLatin1();
        correct(order, {next, main}, false);
        EXPECT_EQ(cfopsOf(order), expected) << typed << " for " << own;
    }
    // Trees are exempt at home alone.
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.101"));
    TmanFATURPED trees = typedOrder("MG", "6.101");
    correct(trees, {"SP", "5.101E"}, false);
    EXPECT_EQ(cfopsOf(trees), "5.101E");
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.101R"));
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.401"}});
    TmanFATURPED ofFile = goodsOrder({{"A7", 1}, {"M3", 1}});
    ofFile.campCODFISPED1 = "6.401";
    EXPECT_EQ(followRegisters(ofFile.campCODFISPED1, {}, ofFile.KTBPEDPRODUTOS, "PR", "PR", "S"),
              QStringList{"M3: DE 6.401 PARA 6.101R"});
    // Beef that was added to other beef couldn't be sent, as if his register had changed.
    TmanFATURPED more = goodsOrder({{"M3", 1}});
    more.campCODCLIPED = "PR";
    more.campCODFISPED1 = more.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.101R";
    more.campORIGENSPED = withOrigin({}, Brought::Cfop, Origin::Register);
    noteOrigins(more);
    followRegisters(more.campCODFISPED1, more.campORIGENSPED, more.KTBPEDPRODUTOS, "PR", "PR", "S");
    EXPECT_EQ(more.campCODFISPED1 + " " + cfopsOf(more), "6.101R 6.101R");
}

// A farmer's calves went to a neighbour for nothing, as they had to his other farm. The law knows no
// transfers between companies.
TEST_F(CorrectedCfops, OfTransfersWithinTheCompanyAreThoseOfASaleForAnybodyElse) {
    for (const auto& [customer, number] :
         {std::pair{"SP", "11222333000262"}, {"MG", "11222333000343"}, {"PR", "45997418000153"}})
        change("CONTACLI", {customer}, {{"CGCCLI", number}});
    for (const char* code : {"6.151", "6.152", "6.409"})
        addCfop(code, {{"OPERAFIS", "T"},
                       {"MATBASFFIS", "N"},
                       {"CSTICMFIS", QString(code) == "6.409" ? "010" : "000"}});
    TmanFATURPED order = typedOrder("SP", "5.151 5.152 5.151 5.409 5.409");
    for (const auto& [customer, expected] : {std::pair{"MG", "6.151 6.152 6.151 6.152 6.152"},
                                             {"PR", "6.101 6.102 6.101 6.403 6.403"},
                                             {"SP", "5.151 5.152 5.151 5.409 5.409"}}) {
        ASSERT_TRUE(CONTACLI.seek({customer}));
        const QByteArray main = mainCfopFor(typedFor("SP", "5.151")).toLatin1();
        correct(order, {customer, main}, false);
        EXPECT_EQ(cfopsOf(order), expected);
    }
    // So were shoes that PR had bought before they went to the shop.
    order = typedOrder("PR", "6.101");
    correct(order, {"SP", "5.151"});
    const TypedCfop sent = typedMain(typedFor("SP", "5.151"), order.KTBPEDPRODUTOS);
    for (const auto& [customer, expected] : {std::pair{"PR", "6.101"}, {"C1", "5.101"}, {"MG", "6.151"}}) {
        ASSERT_TRUE(CONTACLI.seek({customer}));
        EXPECT_EQ(mainCfopFor(sent), expected);
    }
    // Beer that was bought with substitution was refused there, as 6.405 doesn't exist.
    for (const auto& [customer, typed, sold] :
         {std::tuple{"PR", "6.409", "6.102"}, {"C1", "5.409", "5.405"}}) {
        change("LIVROFIS", {typed}, {{"CSTICMFIS", "060"}});
        ASSERT_TRUE(CONTACLI.seek({customer}));
        EXPECT_EQ(mainCfopFor(typedFor("MG", typed)), sold);
    }
    // Whoever types one for bought goods means it, whatever his register has.
    order = typedOrder("PR", "6.401");
    correct(order, {"PR", "6.152"});
    EXPECT_EQ(cfopsOf(order), "6.152");
}

// A distributor's usual codes have the letter of cosmetics, whose PIS and COFINS the factory has paid. Shops
// have 6.403 in their register, with or without it. Toothbrushes owe both.
TEST_F(CorrectedCfops, OfCosmeticsKeepTheirLetterAndToothbrushesGetNone) {
    for (const char* code : {"5.405M", "6.102M", "6.108M", "6.403M", "6.108L"})
        addCfop(code, {{"CSTICMFIS", QString(code).startsWith("6.403") ? "010" : "000"}});
    change("ESTOQMAT", {"X1"}, {{"CLASFISMAT", "02"}});  // without a margin
    EXPECT_TRUE(LIVROFIS.seek({"6.404"}) && LIVROFIS.table.remove());
    for (const auto& [letter, own, former, typed, next, expected] :
         {std::tuple{"M", "6.403", "PR", "6.403 6.403M", "PR-N", "6.108 6.108M"},
          {"M", "6.403M", "SP", "5.405M 5.405", "PR", "6.403M 6.403"},
          {"M", "6.403", "SP", "5.405M 5.405 5.405 5.405", "PR", "6.403M 6.403 6.403 6.102"},
          {"L", "6.403", "PR", "6.403", "PR-N", "6.108L"}}) {  // there is no 6.403L
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, QString("5.405") + letter) &&
                    ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, QString("6.102") + letter));
        change("CONTACLI", {"PR"}, {{"CODFISCLI", own}});
        TmanFATURPED order = typedOrder(former, typed);
        for (auto& line : order.KTBPEDPRODUTOS) line.PEM_CODCESTPEM = "2001500";
        ASSERT_TRUE(CONTACLI.seek({next}));
        const QByteArray main = IDENTIFICACAOdoCFOPdoCLIENTE({}).toLatin1();
        correct(order, {next, main}, false);
        EXPECT_EQ(cfopsOf(order), expected) << typed << " for " << own;
    }
    // What is sold at a fair then, is so for the next customer.
    for (const char* code : {"5.102M", "5.104"}) addCfop(code);
    TmanFATURPED order = typedOrder("SP", "5.102 5.102M");
    correct(order, {"C1", "5.102M"}, false);
    correct(order, {"C1", "5.104"});
    EXPECT_EQ(typedMain(typedFor("C1", "5.104"), order.KTBPEDPRODUTOS).main, "5.104");
}

// Snacks that came back beside beer got its letter, which tells of PIS and COFINS.
TEST_F(CorrectedCfops, OfReturnsHaveALetterOnlyWhereAllOfThemHaveIt) {
    TKTBPEMSERePRO beer = goodsOrder({{"A7", 1}, {"M3", 1}}).KTBPEDPRODUTOS;
    for (auto& line : beer) line.PEM_CODFISPEM = "1.411M";
    TKTBPEMSERePRO withSnacks = beer;
    withSnacks[1].PEM_CODFISPEM = "1.411";
    EXPECT_EQ(mainCfopOfItems("1.202", beer) + " " + mainCfopOfItems("1.202", withSnacks), "1.411M 1.411");
    // Crates that come with refused fruit are no return, and would be refused with the wrong reason.
    beer[0].PEM_CODFISPEM = "1.202E";
    beer[1].PEM_CODFISPEM = "1.921";
    EXPECT_EQ(mainCfopOfItems("1.202", beer), "1.202E");
}

// Soap that has no margin stood before the shampoo, which left without its substitution, 43.00 on 129.00.
TEST_F(CorrectedCfops, OfAShopWithSubstitutionStayTheMainOnesWithTheirLetter) {
    for (const char* code : {"5.405M", "6.102M"}) addCfop(code);
    addCfop("6.403M", {{"CSTICMFIS", "010"}});
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405M") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102M"));
    change("CONTACLI", {"PR"}, {{"CODFISCLI", "6.403"}});
    change("ESTOQMAT", {"A7"}, {{"CLASFISMAT", "02"}});
    TmanFATURPED order = typedOrder("SP", "5.405M 5.405M");
    correct(order, {"PR", "6.403"}, false);
    order.campCODFISPED1 = mainCfopOfItems(order.campCODFISPED1, order.KTBPEDPRODUTOS);
    EXPECT_EQ(order.campCODFISPED1 + ": " + cfopsOf(order), "6.403M: 6.102M 6.403M");
    // What was added there couldn't be sent, as if his register had changed.
    addProduct(order, "Z1", 1).PEM_CODFISPEM = "6.403M";
    followRegisters(order.campCODFISPED1, withOrigin({}, Brought::Cfop, Origin::Register),
                    order.KTBPEDPRODUTOS, "PR", "PR", "S");
    EXPECT_EQ(order.campCODFISPED1 + ": " + cfopsOf(order), "6.403M: 6.102M 6.403M 6.403M");
    // Who had soap alone adds shampoo.
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "6.102M";
    EXPECT_TRUE(warningOfMissingSubstitution(order).contains("M3\r\n"));
    EXPECT_TRUE(warningOfMissingSubstitution(order).endsWith(" 6.403M."));
}

TEST_F(CorrectedCfops, OfWhatWasLentAndIsSoldNowStayWhenTheLastProductUnderTheMainOneIsDeleted) {
    for (const char* code : {"5.908", "5.908I"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.102I", {{"CSTICMFIS", "200"}});
    TmanFATURPED order = typedOrder("SP", "5.908 5.908I");
    correct(order, {"SP", "5.102"});
    ASSERT_EQ(cfopsOf(order), "5.102 5.102I");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    correct(order, {"SP", "5.102I"});
    EXPECT_EQ(order.KTBPEDPRODUTOS[1].PEM_CODFISPEM, "5.102I");
    // Nor is what was sold, and is lent now, sold again.
    order = typedOrder("SP", "5.102 5.102I");
    correct(order, {"SP", "5.908"});
    ASSERT_EQ(cfopsOf(order), "5.908 5.908I");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    correct(order, {"SP", "5.908I"});
    EXPECT_EQ(order.KTBPEDPRODUTOS[1].PEM_CODFISPEM, "5.908I");
}

// Flasks that were bought with substitution, in the van of a roaster. All that he makes has a letter.
TEST_F(CorrectedCfops, OfTheVanKeepWhatWasWithheldEarlierWhereThePlainCodeIsNotInUse) {
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.101R"));
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    for (const auto& [code, icms] :
         {std::pair{"5.101R", "020"}, {"5.103", ""}, {"5.103R", "020"}, {"5.104", "000"}, {"5.104A", "060"}})
        addCfop(code, {{"CSTICMFIS", icms}});
    TmanFATURPED order = typedOrder("SP", "5.101R 5.102 5.405");
    correct(order, {"SP", "5.103R"});
    EXPECT_EQ(cfopsOf(order), "5.103R 5.104 5.104A");
}

// A fridge passed to the free trade zone of the company's own state with a discount for an ICMS that nobody
// owes on it.
TEST_F(CorrectedCfops, OfAZoneAtHomeKeepTheSubstitutionOfAnEarlierSeller) {
    addCfop("5.110", {{"CSTICMFIS", "040"}});
    addCfop("1.204", {{"OPERAFIS", "D"}, {"MATBASFFIS", "-"}, {"CSTICMFIS", "040"}});
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.110"}});
    TmanFATURPED order = typedOrder("SP", "5.102 5.405");
    correct(order, {"C1", "5.110"}, false);
    EXPECT_EQ(cfopsOf(order), "5.110 5.405");
    order = typedOrder("C1", "5.110 5.405");
    correct(order, {"C1", "1.204"});
    EXPECT_EQ(cfopsOf(order), "1.204 1.411");
}

TEST_F(CorrectedCfops, OfWhatTheFactoryHasSentComeBackAsBoughtBesideOwnMake) {
    for (const char* code : {"5.120", "1.201", "1.202"})
        if (!LIVROFIS.seek({code})) addCfop(code);
    addCfop("5.120A", {{"CSTICMFIS", "060"}});
    TmanFATURPED order = typedOrder("SP", "5.101 5.120");
    correct(order, {"SP", "1.201"});
    EXPECT_EQ(cfopsOf(order), "1.201 1.202");
}

// All that a shop sold had codes of its own. A return or another customer was typed by mistake, and then not
// the usual sale.
TEST_F(CorrectedCfops, OfASaleAreThereAgainUnderWhicheverMainOneComesAfterAMistake) {
    for (const auto& [wrong, next] :
         {std::pair{Situation{"SP", "1.202"}, "5.403"}, {Situation{"PR", "6.102"}, "5.910"}}) {
        TmanFATURPED order = typedOrder("SP", "5.102 5.405");
        order.KTBPEDPRODUTOS.removeFirst();
        correct(order, wrong);
        ASSERT_NE(cfopsOf(order), "5.405");
        correct(order, {"SP", next});
        EXPECT_EQ(cfopsOf(order), "5.405");
    }
}

TEST_F(CorrectedCfops, OfWhatIsLentOrGivenArentThoseOfASaleAbroad) {
    for (const char* code : {"5.908", "5.910", "5.920", "7.949"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "041"}});
    for (const char* free : {"5.908", "5.910", "5.920"}) {
        TmanFATURPED order = typedOrder("SP", QString("5.101 ") + free);
        correct(order, {"EX", "7.101"});
        EXPECT_EQ(cfopsOf(order), "7.101 7.949") << free;
    }
}

}  // namespace
