#include "documents/papers/papers.h"

#include <gmock/gmock.h>

#include <QRegularExpression>

#include "billing_tables/trade_bill_layout.h"
#include "company/cnpj_stamp.h"
#include "framework/state/state.h"
#include "parties/customers.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/pdf_files.h"
#include "support/ui/test_user.h"

namespace {

struct Papers : testing::Test, OrderCompany {
    void fillIn(const QString& form, const QList<std::pair<QString, QString>>& fields) {
        user.inForm(form, [=, this] {
            for (const auto& [name, text] : fields) user.type(name, text);
            user.press("BTNOK");
        });
    }
    TestUser user;
};

TEST_F(Papers, TradeBillsFollowTheirFormAndAreMarkedOnTheUsersWord) {
    TdupLAYOUT layout;
    layout.GER_PULADUP = 24;
    layout.GER_PULINIDUP = layout.FAT_01a02TOTLIN04 = layout.DES_51a52TOTLIN05 = layout.EXT_31a32TOTLIN02 = 2;
    layout.GER_13a14COLINIXX = layout.FAT_11a12TAMNATXX = 40;
    layout.FAT_03a04COLINIXX = layout.DES_53a54COLINIXX = layout.EXT_33a34COLINIXX = 10;
    layout.EXT_35a36TAMLIN55 = 37;
    ASSERT_TRUE(layout.LAY_DUPGRAVA());
    user.answer("O VALOR POR EXTENSO NÃO CABE");
    REL_EMISSAODUPLICATAS();
    layout.EXT_35a36TAMLIN55 = 55;
    layout.EXT_37a38LINEXT02 = 2;
    ASSERT_TRUE(layout.LAY_DUPGRAVA());
    TmanFATURPED order = goodsOrder();
    order.campCODTCPPED = "2X";
    issued(saved(order), 123);
    saved(goodsOrder());
    order = goodsOrder({});
    order.campCODTCPPED = "2X";
    addProduct(order, "A7", 1, 0.01);  // the second instalment is 0
    issued(saved(order), 124);
    issued(saved(goodsOrder()), 125);
    change("CONTACOM", {"C1", "M55-000125"}, {{"SITUACOM", "T"}});  // nothing of it is printed
    for (const int number : {1, 2, 3, 4}) change("FATURPED", {number}, {{"EMITDUPPED", "S"}});

    const QString file = "C:\\DADOS\\BILLS.PDF";
    for (const bool isSaved : {false, true}) {
        EXPECT_EQ(rows("FATURPED", "EMITDUPPED"), "S;S;S;S");
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        fillIn("TFRMRELEMISSAODUPLICATAS", {});
        user.inForm("preview", [&] {
            if (isSaved) {
                user.choosePath(file);
                user.press("savePdf");
            }
            user.answer("impressas corretamente", "");  // what it proposes
            user.key(Qt::Key_Escape);
        });
        REL_EMISSAODUPLICATAS();
    }
    EXPECT_THAT(
        textOfPdf(file, "trade_bills").toUpper(),
        testing::AllOf(Says("000123 550,00 000123/02"), Says("QUINHENTOS E CINQ"), Says("45.997.418/0001-53"),
                       Says("000124/01"), testing::Not(Says("000124/02"))));
    EXPECT_EQ(rows("FATURPED", "EMITDUPPED"), "J;S;J;S");
}

TEST_F(Papers, TradeBillsAreForWhatIsStillToBePaid) {
    TdupLAYOUT layout;
    layout.GER_PULADUP = 24;
    layout.GER_13a14COLINIXX = layout.FAT_11a12TAMNATXX = 40;
    layout.EXT_35a36TAMLIN55 = 55;
    layout.EXT_37a38LINEXT02 = 2;
    ASSERT_TRUE(layout.LAY_DUPGRAVA());
    TmanFATURPED order = goodsOrder();
    order.campCODTCPPED = "3X";
    order.campVALFREPED = 200;
    issued(saved(order), 123);
    issued(saved(serviceOrder(6000)), 124);  // less 279.00 that are withheld
    for (const int number : {1, 2}) change("FATURPED", {number}, {{"EMITDUPPED", "J"}});
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", withFlag(QString(15, ' ') + "S", flg22EMIBRUCLI, "S")}});
    change("CONTACOM", {"C1", "M55000123-03/01"}, {{"SITUACOM", "T"}});
    change("CONTACOM", {"C1", "M55000123-03/02"}, {{"VECTOCOM", QDate(2026, 8, 20)}});
    // Another note is paid in the same title.
    change("CONTACOM", {"C1", "M55000123-03/03"}, {{"VALTITCZ", 1540}, {"VALLIQCZ", 1540}});
    const QStringList lines = printedOnce(user, REL_EMISSAODUPLICATAS, [&] {
        user.inForm("TFRMRELEMISSAODUPLICATAS", [&] {
            user.press("CHKREEMISSAO");
            user.type("TXTDATCONTPEDINI", "05/03/2026");
            user.press("BTNOK");
        });
    });
    QStringList amounts;
    for (const QString& line : lines.filter("/0").filter(QRegularExpression("^0001")))
        amounts << line.simplified();
    EXPECT_EQ(amounts.join('\n'),
              "000123 440,00 000123/02 20/08/2026\n"
              "000123 440,00 000123/03 03/06/2026\n"
              "000124 6.000,00 000124/01 04/04/2026");
}

TEST_F(Papers, ALetterNeedsTheStamp) {
    znGERAL.KRAZAOSOCIAL = "INDÚSTRIA PAULISTA DE FIXADORES LTDA";
    issued(saved(goodsOrder()), 123);
    user.answer("FALTA A DEFINIÇÃO DO CARIMBO");
    REL_CARTACORRECAOANTIGA();

    TcbrCARIMBOCNPJ stamp;
    stamp.LE_CARIMBO(crbDESENHO);
    stamp.LINHAS[3] = "  INDÚSTRIA PAULISTA";
    ASSERT_TRUE(stamp.GRAVA_CARIMBO());
    const QString correction =
        "ONDE SE LÊ RUA DAS FLORES, 10, LEIA-SE RUA DAS FLORES, 100, FUNDOS, COM ENTRADA PELA TRAVESSA.";
    const QString letter =
        printed(
            user, REL_CARTACORRECAOANTIGA, "paper_letter",
            [&] {
                fillIn("TFRMRELCARTACORRECAOANTIGA", {{"TXTNUMNFPED", "123"}, {"MEMCORRECOES", correction}});
            })
            .join(' ')
            .simplified();
    for (const QString& text :
         QStringList{"MERCADO CENTRAL", "R$ 1.100,00", correction, "11.222.333/0001-81"})
        EXPECT_THAT(letter, Says(text));
}

TEST_F(Papers, EachNoteHasItsSerialNumbers) {
    company.create({"FATUREQU"});
    for (const auto& [serial, note] : {std::pair("S1", 7), {"S2", 8}, {"S3", 7}, {"S4", 9}})
        company.add("FATUREQU", {{"NUMSEREQU", serial},
                                 {"NUMNFVEQU", note},
                                 {"CODCLIEQU", "C1"},
                                 {"CODMATEQU", "A7"},
                                 {"PRZEMPEQU", 12}});
    const QString listing =
        printed(user, REL_COMPLEMENTONF, "serial_numbers",
                [&] {
                    fillIn("TFRMRELCOMPNF", {{"TXTNUMNFVEQUINI", "7"}, {"TXTNUMNFVEQUFIN", "8"}});
                })
            .join(' ')
            .simplified();
    EXPECT_THAT(listing.toStdString(),
                testing::ContainsRegex("No. 7 .* S1 A7 PARAFUSO A7 12 meses S3 .*: 2 .*No. 8 .* S2 .*: 1"));
    EXPECT_FALSE(listing.contains("S4"));
}

TEST_F(Papers, AReaderCanReadTheLabels) {
    change("ESTOQMAT", {"A7"}, {{"CODBARMAT", "7891000315507"}});
    change("ESTOQMAT", {"M3"}, {{"CODBARMAT", "7891000315508"}});
    user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNPDF"); });
    fillIn("TFRMRELCODIGOBARRASPRODUTO", {{"TXTQUANTIDADE", "24"}, {"TXTPRIMEIRA", "2"}});
    user.answer("SEM ETIQUETA: 1");
    user.choosePath("C:\\DADOS\\LABELS.PDF");
    REL_CODIGOBARRASPRODUTO();
    EXPECT_EQ(textOfPdf("C:\\DADOS\\LABELS.PDF", "labels").count("PARAFUSO A7"), 24);

    const QString kept = testOutputFolder() + "/labels";
    outputOf("pdftoppm", {"-r", "200", "-f", "2", "-png", "-singlefile", kept + ".pdf", kept});
    EXPECT_THAT(outputOf("zbarimg", {"-q", kept + ".png"}), Says("EAN-13:7891000315507"));
}

}  // namespace
