#include "framework/ui/ranges.h"

#include "framework/state/options.h"
#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/month_blocking.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/month_checks.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

using namespace TznOBRVCL;

TEST(Ranges, AreAlignedAndFilled) {
    TZNGETDATA from, to;
    to.SetASDATETIME(QDate(2024, 5, 10));
    EXPECT_FALSE(ALINHA_INTERVALO_DATA(from, to));
    EXPECT_EQ(from.ASDATETIME(), KDATAINICIALdoSECULO);
    from.SetASDATETIME(QDate(2024, 5, 11));
    EXPECT_TRUE(ALINHA_INTERVALO_DATA(from, to));

    TZNGETDATA openFrom, openTo;
    AJUSTA_DATAS_LIMITE(openFrom, openTo);
    EXPECT_EQ(openFrom.ASDATETIME(), KDATAINICIALdoSECULO);
    EXPECT_EQ(openTo.ASDATETIME(), KDATAFINALdoSECULO);

    TZNGETFLOAT lowest, highest;
    lowest.SetASFLOAT(1.5);
    EXPECT_FALSE(ALINHA_INTERVALO_FLOAT(lowest, highest));
    EXPECT_EQ(highest.ASFLOAT(), 1.5);
    lowest.SetASFLOAT(1.51);
    EXPECT_TRUE(ALINHA_INTERVALO_FLOAT(lowest, highest));
    TZNGETINTEGER number(7);
    AJUSTA_LIMITEdeNUMERO(number, 9999999);
    AJUSTA_LIMITEdeNUMERO(number, 5);
    EXPECT_EQ(number.ASINTEGER(), 9999999);

    QString first = "123", last;
    EXPECT_FALSE(ALINHA_INTERVALO_STRING(first, last));
    EXPECT_EQ(last, "123");
    first = "B", last = "A";
    EXPECT_TRUE(ALINHA_INTERVALO_STRING(first, last));

    QString open;
    AJUSTA_STRING_LIMITE(open, 6);
    EXPECT_EQ(open, "ÿÿÿÿÿÿ");
    MaskedEdit account("!99.99;1; ");  // takes nothing but digits
    AJUSTA_STRING_LIMITE(account, 4);
    EXPECT_EQ(account.text(), "99.99");
    QDate start, end;
    AJUSTA_DATAS_LIMITE(start, end);
    EXPECT_TRUE(SELECIONA_DATAnoINTERVALO({}, start, end));
    EXPECT_FALSE(SELECIONA_DATAnoINTERVALO({}, QDate(2024, 1, 1), end));
    EXPECT_TRUE(SELECIONA_STRINGnoINTERVALO("X", "", "QQ"));
    EXPECT_FALSE(SELECIONA_STRINGnoINTERVALO("", "", "QQ"));
    for (const char* text : {"ÉVORA", "“CASA”"}) EXPECT_TRUE(SELECIONA_STRINGnoINTERVALO(text, "", "ÿÿÿÿÿÿ"));
}

TEST(Ranges, AreReadAlikeWhateverTheyAreOf) {
    const QDate none, day(2026, 2, 3), later(2026, 3, 4);
    const struct {
        QString words, expected;
    } cases[] = {{rangeInWords(QString("001"), QString("099")), "001 a 099"},
                 {rangeInWords(QString("001"), QString("001")), "001"},
                 {rangeInWords(QString("001"), QString()), "001"},  // a start alone is that one value
                 {rangeInWords(QString("001"), QString("ÿÿÿ")), "A partir de 001"},
                 {rangeInWords(QString(), QString("099")), "Até 099"},
                 {rangeInWords(QString("  .  "), QString("ÿÿÿ")), ""},
                 {rangeInWords(QString("QQ"), QString("QQ")), "Todos"},
                 {rangeInWords(7, 9), "7 a 9"},
                 {rangeInWords(7, 0), "7"},
                 {rangeInWords(0, 9), "Até 9"},
                 {rangeInWords(-999, 999), ""},
                 {rangeInWords(0.0, 2000.0, 2), "Até 2000,00"},
                 {rangeInWords(1.5, 1.5, 2), "1,50"},
                 {rangeInWords(day, later), "03/02/2026 a 04/03/2026"},
                 {rangeInWords(day, none), "Dia 03/02/2026"},
                 {rangeInWords(KDATAINICIALdoSECULO, day), "Até Dia 03/02/2026"},
                 {rangeInWords(day, KDATAFINALdoSECULO), "A partir de 03/02/2026"},
                 {rangeInWords(KDATAINICIALdoSECULO, KDATAFINALdoSECULO), ""},
                 {rangeInWords(none, none), ""},
                 {MONTA_TEXTO("Cliente", QString(), "099"), "Cliente: Até 099"},
                 {MONTA_TEXTO("", QString(), ""), "Não informado"},
                 {MONTA_TEXTO("Emissão", none, none), "Emissão: Não informada"}};
    for (const auto& [words, expected] : cases) EXPECT_EQ(words, expected);
}

TEST(MonthChecks, TwelveMonthsAreProcessedAtMost) {
    struct Case {
        const char *first, *last, *current, *fault;
    };
    const Case cases[] = {
        {"01/2024", "12/2024", "06/2024", ""},
        {"13/2024", "12/2024", "06/2024", "PRIMEIRO MÊS ATUALIZADO ESTÁ"},
        {"01/2024", "", "06/2024", "ÚLTIMO MÊS ATUALIZADO ESTÁ"},
        {"01/2024", "12/2024", "0/2024", "MÊS EM LANÇAMENTO ESTÁ"},
        {"02/2024", "01/2024", "01/2024", "ÚLTIMO MÊS ATUALIZADO MENOR"},
        {"01/2024", "01/2025", "06/2024", "MAIOR QUE O ÚLTIMO MÊS POSSÍVEL: 12/2024"},
        {"01/2024", "05/2024", "06/2024", "FORA DO INTERVALO PERMITIDO DE 01/2024 a 05/2024"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(VALIDA_MESESemPROCESSAMENTO(c.first, c.last, c.current), !*c.fault);
        EXPECT_TRUE(KMENS_GERAL.contains(c.fault)) << KMENS_GERAL.toStdString();
        EXPECT_EQ(KMENS_GERAL.isEmpty(), !*c.fault);
    }
    EXPECT_EQ(SIS_MONTA_TBMESES("11/2024", "01/2025"), QStringList({"11/2024", "12/2024", "01/2025"}));
    EXPECT_EQ(SIS_MONTA_TBMESES("01/2024", "12/2030").size(), 12);
    TestUser user;
    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.key(Qt::Key_Down);
        user.press("Escolha");
    });
    EXPECT_EQ(SIS_NOVOMES("11/2024", "12/2024"), "01/2025");
}

TEST(MonthChecks, ReadTheClosedDayAndTheClosedYear) {
    Installation company({"CONTAINS", "FATURINS"});
    Table& receivables = DMCONTAS.TBCONTAINS;
    PREP_DATAdoBLOQeLIBdoMES();
    EXPECT_EQ(znGERAL.XDATFECDES, KDATAINICIALdoSECULO);
    company.open();
    company.change(receivables, {{"DATFECDES", QDate(2026, 1, 31)}});
    receivables.close();
    PREP_DATAdoBLOQeLIBdoMES();
    EXPECT_EQ(znGERAL.XDATFECDES, QDate(2026, 1, 31));
    EXPECT_FALSE(receivables.isOpen());

    KPERIODOSdosMODULOS = {};
    KPERIODOSdosMODULOS.company = znGERAL.KDIR_EMPRESAATUAL;
    KPERIODOSdosMODULOS.accountingLastMonth = "12/2025";
    EXPECT_FALSE(VERIFICAseEXERCICIO_FECHADO());
    company.change("FATURINS", {{"ULTEXEFECC", "2025"}});
    EXPECT_TRUE(VERIFICAseEXERCICIO_FECHADO());
}

TEST(MonthBlocking, ClosedMonthsAreBlockedInEveryYear) {
    Installation company({"FATURINS", "ESTOQINS"});
    Table& books = DMARQUIVOS.TBARQINS;
    company.open({"FATURINS"});
    company.change(books, {{"BLOMESINS", "BBBLLLLLLLLL"}, {"DIABLOQMES", 10}});

    const TblolibMESES blocking(blolibORIGEM_LIVROS);
    EXPECT_TRUE(books.isOpen());
    for (const char* date : {"15/03/2016", "15/04/2016", "31/12/2015"})
        EXPECT_TRUE(blocking.VERIFICA_BLOQUEIO_MES(date, msgSEM_MENSAGEM)) << date;
    for (const char* date : {"10/03/2016", "28/02/2016", "28/02/2020", "00/03/2016"})
        EXPECT_FALSE(blocking.VERIFICA_BLOQUEIO_MES(date, msgSEM_MENSAGEM)) << date;
    TestUser user;
    user.answer(
        "DIA/MÊS ENCONTRA-SE BLOQUEADO PARA MANUTENÇÃO.\nDia solicitado: 10\nMês solicitado: 03/2016");
    EXPECT_FALSE(blocking.VERIFICA_BLOQUEIO_MES("10/03/2016", msgCOM_MENSAGEM));

    Table& stock = DMESTOQUE.TBESTOQins;
    company.open({"ESTOQINS"});
    company.change(stock, {{"BLOMESINS", "BBBBBBBBBBBB"}});
    stock.close();
    const auto isFree = [] {
        return TblolibMESES(blolibORIGEM_ESTOQUE).VERIFICA_BLOQUEIO_MES("01/01/2026", msgSEM_MENSAGEM);
    };
    EXPECT_TRUE(isFree());  // as long as this module does not work with the stock
    znGERAL.IS_I_ESTOQUE = true;
    EXPECT_FALSE(isFree());
    EXPECT_FALSE(stock.isOpen());
}
