#include <gtest/gtest.h>

#include <QSet>

#include "fiscal_books/books/document_completion.h"
#include "fiscal_books/books/document_store.h"
#include "fiscal_books/books/party_lookup.h"
#include "fiscal_books/books/tax_totals.h"
#include "framework/state/state.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"
#include "support/accounting.h"
#include "support/ui/test_user.h"

namespace {

Table& documents = DMLIVROS.TBLIVRODOC;
const auto rows = Accounting::rows;

struct BooksTest : testing::Test {
    Installation company{
        {"LIVRON01", "LIVRON02", "LIVRON12", "LIVROMER", "LIVROOBS", "CONTAAFI", "CONTACLI", "CONTAFOR"}};
    TestUser user;

    BooksTest() { company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"RAZSOCCLI", "ALFA LTDA"}}); }

    static TmanLIVRODOC note(const QString& number, const QStringList& products = {"A"},
                             QDate day = {2024, 2, 15}) {
        TmanLIVRODOC document;
        document.NUMNOTADOC = number;
        document.DATCONTDOC = day;
        document.ESPECIEDOC = "M55";
        document.SERIEDOC = "1";
        document.CLIFORDOC = "C1";
        document.CODFISDOC = "5.102";
        for (const QString& product : products) document.KTBMERSERePRO.emplace_back().MER_CODMATMER = product;
        return document;
    }
    static void write(const TmanLIVRODOC& document) {
        EXPECT_TRUE(LIVRODOC_ATUALIZA_MANUT(document, "F")) << KMENS_GERAL.toStdString();
    }
    static TmanLIVRODOC stored(const TmanLIVRODOC& document,
                               TsaimerCONTEUDO content = saimerPRODUTOS_OBTIDOS) {
        const TabrfecLIVRODOC book(document.DATCONTDOC.month());
        EXPECT_TRUE(book && LIVRODOC_DBSEEK(document, msgCOM_MENSAGEM));
        return LIVRODOC_PREPVAR(content);
    }
};

TEST_F(BooksTest, ADocumentComesBackAsItWasWritten) {
    TmanLIVRODOC document = note("000123", {"A", "B"});
    document.campPESOBRUDOC = 120000;
    document.campNDOCIMPDOC = "26BR00001234567";
    document.ISFRETISSDOC = document.ISNFPROPRDOC = true;
    document.KTBOBSDOCFISCO = {"um", " ", "três"};
    document.KTBMERSERePRO[1].MER_PICMPRVMER = 100;
    document.KTBMERSERePRO[1].MER_ISMOVESTMER = false;
    write(document);

    const TmanLIVRODOC read = stored(note("123"));
    EXPECT_EQ(rows("LIVRON02", {"NUMNOTADOC", "DATACLAS", "FLAG_DOC"}),
              QStringList{"000123|C4046| N F    N  9S  9" + QString(21, ' ') + "567"});
    EXPECT_EQ(read.campPESOBRUDOC, 120000);
    EXPECT_EQ(read.campNDOCIMPDOC, "26BR00001234567");
    EXPECT_TRUE(read.ISFRETISSDOC);
    EXPECT_EQ(read.KTBOBSDOCFISCO, (QStringList{"um", "três"}));
    EXPECT_EQ(read.omanCONTAAFI.campRAZSOCAFI, "ALFA LTDA");
    ASSERT_EQ(read.KTBMERSERePRO.size(), 2);
    EXPECT_EQ(read.KTBMERSERePRO[1].MER_PICMPRVMER, 100);
    EXPECT_EQ(read.KTBMERSERePRO[1].MER_CODFIS_AJUSTADO_4(), "5102");
    EXPECT_FALSE(read.KTBMERSERePRO[1].MER_ISMOVESTMER);
    EXPECT_FALSE(documents.isOpen());
}

TEST_F(BooksTest, WritingAgainRenumbersAndKeepsOriginAndLetter) {
    TmanLIVRODOC document = note("000123", {"A", "B", "C"}), letter = note("123");
    document.KTBOBSDOCEMPRESA = {"1", "2"};
    write(document);
    letter.NUMEVECCED = 1;
    letter.KTBDESCRCCEDOC = {"peso errado"};
    ASSERT_TRUE(LIVRODOC_GRAVA_CARTAdeCORRECAO(letter));

    document.KTBMERSERePRO.removeAt(1);
    document.KTBOBSDOCEMPRESA = {"2"};
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(document, "D"));
    EXPECT_EQ(rows("LIVROMER", {"NUMMATMER", "CODMATMER"}), (QStringList{"1|A", "2|C"}));
    const TmanLIVRODOC read = stored(document);
    EXPECT_EQ(read.ORIGEMDOC, "F");
    EXPECT_EQ(read.NUMEVECCED, 1);
    EXPECT_EQ(read.KTBDESCRCCEDOC, QStringList{QString("peso errado").leftJustified(40)});
    EXPECT_EQ(read.KTBOBSDOCEMPRESA, QStringList{"2"});

    write(note("000123", {}));
    EXPECT_EQ(Installation::count("LIVROMER"), 2);
}

TEST_F(BooksTest, AnotherDocumentWithTheSameNumberIsNeverTouched) {
    write(note("000123"));
    for (const auto field : {&TmanLIVRODOC::TIPONFDOC, &TmanLIVRODOC::ESPECIEDOC, &TmanLIVRODOC::SERIEDOC,
                             &TmanLIVRODOC::CLIFORDOC}) {
        TmanLIVRODOC other = note("000123", {"X"});
        other.*field = "E";
        other.SITUADOC = "C";
        EXPECT_FALSE(LIVRODOC_ATUALIZA_MANUT(other, "D"));
        EXPECT_TRUE(KMENS_GERAL.startsWith("JÁ EXISTE OUTRO DOCUMENTO") &&
                    KMENS_GERAL.endsWith("informe o número assim: 0000123"));
        EXPECT_FALSE(LIVRODOC_GRAVA_CANCELAMENTO(other));
        EXPECT_FALSE(LIVRODOC_FINALIZAEXCLUSAO(other));
    }
    TmanLIVRODOC service = note("00000123", {});
    service.ESPECIEDOC = "RPS";
    write(service);
    service.SITUADOC = "C";
    ASSERT_TRUE(LIVRODOC_GRAVA_CANCELAMENTO(service));
    EXPECT_EQ(stored(note("123")).SITUADOC, "S");
    EXPECT_EQ(stored(service).SITUADOC, "C");
    EXPECT_EQ(rows("LIVROMER", {"CODMATMER"}), QStringList{"A"});
}

TEST_F(BooksTest, NotesOfBillingMayHaveOneNumberAndDay) {
    TmanLIVRODOC goods = note("000123"), service = note("000123", {"S"}), third = note("000123");
    service.ESPECIEDOC = "RPS";
    third.SERIEDOC = "2";
    for (int time = 0; time < 2; ++time) {
        write(goods);
        write(service);
        write(third);
        EXPECT_EQ(rows("LIVRON02", {"NUMNOTADOC", "ESPECIEDOC", "SERIEDOC"}),
                  (QStringList{"0000000123|M55|2", "0000123|RPS|1", "000123|M55|1"}));
        EXPECT_EQ(rows("LIVROMER", {"NUMNOTAMER", "CODMATMER"}),
                  (QStringList{"0000000123|A", "0000123|S", "000123|A"}));
    }
    ASSERT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(goods) && LIVRODOC_FINALIZAEXCLUSAO(third));
    write(service);  // stays where it is
    service.SITUADOC = "C";
    ASSERT_TRUE(LIVRODOC_GRAVA_CANCELAMENTO(service));
    EXPECT_EQ(rows("LIVRON02", {"NUMNOTADOC", "SITUADOC"}), QStringList{"0000123|C"});
}

TEST_F(BooksTest, CompaniesThatIssueAtTheSameInstantFindPlacesOfTheirOwn) {
    constexpr int notes = 60;
    const auto writeAll = [&](const char* series) {
        for (int number = 1; number <= notes; ++number) {
            TmanLIVRODOC each = note(QString::number(number));
            each.SERIEDOC = series;
            write(each);
        }
    };
    {
        const Installation::Station other([&](Installation::Station& station) {
            station.ready();
            writeAll("2");
        });
        writeAll("1");
    }
    const QStringList places = rows("LIVRON02", {"NUMNOTADOC"});
    EXPECT_EQ(QSet<QString>(places.begin(), places.end()).size(), 2 * notes);
}

TEST_F(BooksTest, AServiceNoteThatSomebodyHasTypedStandsOnceWhateverHeCallsIt) {
    TmanLIVRODOC typed = note("000077", {}), service = note("00000077", {});
    typed.ESPECIEDOC = "NF-e";
    typed.SERIEDOC = "";
    service.ESPECIEDOC = "RPS";
    typed.VALCONTDOC = service.VALCONTDOC = 1500;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(typed, "D"));
    write(service);
    write(service);
    EXPECT_EQ(rows("LIVRON02", {"NUMNOTADOC", "ESPECIEDOC", "VALCONTDOC"}), QStringList{"000077|RPS|1500"});
}

TEST_F(BooksTest, DeletingTakesOnlyItsOwnLinesAndJoinsTheCallersGroup) {
    TmanLIVRODOC odd = note("1' OR '1'='1'--", {"X"});  // as wide as its column
    odd.KTBOBSDOCFISCO = {"texto"};
    write(odd);
    write(note("1"));
    {
        const ChangeGroup abandoned;
        EXPECT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(odd));
        write(note("2", {"Y"}, {2024, 1, 2}));
    }
    EXPECT_EQ(company.count("LIVRON01"), 0);
    EXPECT_EQ(stored(odd).KTBOBSDOCFISCO, QStringList{"texto"});

    EXPECT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(odd));
    EXPECT_FALSE(LIVRODOC_FINALIZAEXCLUSAO(odd));
    EXPECT_EQ(rows("LIVRON02", {"NUMNOTADOC"}), QStringList{"1"});
    EXPECT_EQ(rows("LIVROMER", {"CODMATMER"}), QStringList{"A"});
    EXPECT_EQ(company.count("LIVROOBS"), 0);
}

TEST_F(BooksTest, TheXmlOfADeletedDocumentMovesOnlyWhenTheDeletionIsFinal) {
    const auto fileIn = [](TtpdirTIPOdeDIRETORIO kind) {
        return TznxmlTRATA::GERACAOdeNOMEdoDIRETORIOparaXML("02/2024", kind, tpdirCOMcriacaodoDIRETORIO) +
               "\\nota.xml";
    };
    TmanLIVRODOC document = note("1");
    document.IDENFEDOC = QString(44, '3');
    ASSERT_TRUE(files::writeFile(fileIn(tpdirLIDOpeloFISCAL),
                                 "<nfeProc>" + document.IDENFEDOC.toUtf8() + "</nfeProc>"));
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(document, "X"));
    for (const bool isFinal : {false, true}) {
        {
            ChangeGroup changes;
            ASSERT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(document));
            if (isFinal) changes.commit();
        }
        EXPECT_EQ(files::fileExists(fileIn(tpdirLIDOpeloFISCAL)), !isFinal);
        EXPECT_EQ(files::fileExists(fileIn(tpdirEXCLUIDOpeloFISCAL)), isFinal);
    }
}

TEST_F(BooksTest, ItemsWithoutAnAccountingValueShareTheDocuments) {
    TmanLIVRODOC document = note("1", {"A", "B"});
    document.VALCONTDOC = 1000;
    document.campDESPACEDOC = 10;
    document.VALIPIDOC = 50;
    document.KTBMERSERePRO[0].MER_VALITEMER = 600;
    document.KTBMERSERePRO[1].MER_VALITEMER = 390;
    write(document);
    EXPECT_EQ(stored(document).KTBMERSERePRO[0].MER_VALCONTMER, 606);
    EXPECT_EQ(stored(document).KTBMERSERePRO[1].MER_VALCONTMER, 394);

    // One that was free by its discount is worth nothing, and the other one all.
    document.KTBMERSERePRO[0].MER_VALDCOMMER = document.KTBMERSERePRO[0].MER_VALDESCMER = 606;
    write(document);
    EXPECT_EQ(stored(document).KTBMERSERePRO[0].MER_VALCONTMER, 0);
    EXPECT_EQ(stored(document).KTBMERSERePRO[1].MER_VALCONTMER, 1000);

    document.NUMNOTADOC = "2";
    document.KTBMERSERePRO.clear();
    write(document);
    const TmanLIVRODOC summed = stored(document, saimerCOM_CRIACAO_PRODUTO);
    ASSERT_TRUE(summed.hasSummaryItem);
    EXPECT_EQ(summed.KTBMERSERePRO[0].MER_VALITEMER, 950);
    EXPECT_EQ(summed.KTBMERSERePRO[0].MER_CSTIPIMER, "50");
}

TEST_F(BooksTest, NothingIsFoundWhereNothingIsNamed) {
    EXPECT_TRUE(LIVRODOC_DBSEEK({}, msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(LIVRODOC_DBSEEK({}, msgSEM_MENSAGEM));
    TmanLIVRODOC document = note("1", {"A", "B"});
    document.KTBMERSERePRO[1].MER_NUMMATMER = 7;
    EXPECT_EQ(document.MER_PESQUISA_PRODUTOnaTABELAporITEM(7), 1);
    EXPECT_EQ(document.MER_PESQUISA_PRODUTOnaTABELAporCODIGO("B"), 1);
    EXPECT_EQ(document.MER_PESQUISA_PRODUTOnaTABELAporCODIGO("C"), -1);
}

TEST_F(BooksTest, WhatIsOddIsWrittenAndSaid) {
    write(note("1"));
    user.answer("DOCUMENTOS DE OUTRO ANO (15/02/2024)");
    write(note("1", {}, {2025, 2, 15}));
    TmanLIVRODOC heavy = note("2", {}, {2025, 2, 16});
    heavy.campPESOLIQDOC = 123456789;
    user.answer("FOI REDUZIDO");
    write(heavy);
    EXPECT_EQ(stored(heavy).campPESOLIQDOC, 12345678.9);

    TmanLIVRODOC large = note("3", {"A", "B"}, {2025, 2, 17});
    large.KTBMERSERePRO[0].MER_VALITEMER = large.KTBMERSERePRO[0].MER_INCPISCMER = 1e7;
    large.KTBMERSERePRO[1].MER_INCPISCMER = 9999999.99;
    user.answer("BASE DE CÁLCULO DO PIS/COFINS NÃO CABE");
    write(large);
    const auto items = stored(large).KTBMERSERePRO;
    EXPECT_EQ((QList{items[0].MER_VALITEMER, items[0].MER_INCPISCMER, items[1].MER_INCPISCMER}),
              (QList{1e7, 0.0, 9999999.99}));
}

TEST_F(BooksTest, MonthsAreReadInTurnAndTheTableIsPutBack) {
    write(note("7", {}, {2023, 12, 31}));
    write(note("8"));
    write(note("9"));
    const TabrfecLIVRODOC february(2);
    ASSERT_TRUE(documents.seek("9"));
    QStringList read;
    user.answer("CADASTRO DE DOCUMENTOS DO MÊS 11 NÃO DISPONÍVEL PARA A LEITURA.");
    for (TarqLIVRODOCSKIP reader("11/2023", "01/2024"); reader.ARQNEXT();) read << documents.text("DATACLAS");
    EXPECT_EQ(read, QStringList{"C3365"});
    EXPECT_EQ(documents.text("NUMNOTADOC"), "9");

    EXPECT_FALSE(LIVRODOC_ATUALIZA_MANUT(note("1", {}, {2024, 3, 1}), "F"));
    EXPECT_TRUE(KMENS_GERAL.startsWith("O SISTEMA NÃO CONSEGUIU ABRIR"));
    company.change(documents, {{"DATCONTDOC", QDate(2024, 6, 1)}, {"NUMNOTADOC", "0"}});
    user.answer("MÊS encontrado no documento: 01/06/2024");
    EXPECT_FALSE(TabrfecLIVRODOC(2));
}

TEST_F(BooksTest, APartyIsFoundOrGetsAFreeCode) {
    company.add("CONTAFOR", {{"CODIGOFOR", "1122233301"}, {"CGCFOR", "11222333000181"}});
    company.add("CONTAFOR", {{"CODIGOFOR", "EX-000003"},
                             {"RAZSOCFOR", "Acme Inc"},
                             {"ENDEREFOR", "MAIN ST"},
                             {"ESTADOFOR", "EX"}});
    company.open({"CONTAFOR"});
    const struct {
        const char *number, *name, *code;
        bool exists;
    } cases[] = {{"11222333000181", "", "1122233301", true},
                 {"11222333010181", "", "1122233302", false},
                 {"52998224725", "", "5299822472", false},
                 {"", "ACME INC", "EX-000003", true},
                 {"", "OTHER", "EX-000004", false}};
    for (const auto& sought : cases) {
        const auto party = LOCALIZACAO_CLIFORtoCODIGOENCONTRADO("E", sought.number, sought.name, "main st");
        EXPECT_EQ(party.code, sought.code);
        EXPECT_EQ(party.exists, sought.exists);
    }
}

TEST_F(BooksTest, ADocumentFromOutsideIsCompleted) {
    EXPECT_EQ(PREPARA_NUMEROdoDOCUMENTO(" 42 ") + PREPARA_NUMEROdoDOCUMENTO("ABC", 4), "0000420000");
    EXPECT_EQ(PREPARA_NUMEROdoDOCUMENTO("009876543"), "9876543");

    EXPECT_EQ(LIVRODOC_TRORIGEMDOC(codeOfOrigin(2)) + codeOfOrigin(9), "Livros - Arquivo DigitalZ");
    EXPECT_TRUE(IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO("R", consCONSIDERA_RECIBO));
    EXPECT_FALSE(IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO("R", consNAO_CONSIDERA_RECIBO));
    EXPECT_TRUE(IDENTIFICA_NOTA_FISCALdeSERVICO("M55", "5.933", consNAO_CONSIDERA_RECIBO));

    TmanLIVRODOC document = note("1", {"A", "B"});
    for (TKTBMERSERePRO& item : document.KTBMERSERePRO) item.MER_VALITEMER = item.MER_VALIMPIMPR = 100;
    document.KTBMERSERePRO[0].MER_PREDICMMER = 25;
    document.KTBMERSERePRO[0].MER_CODANEMER = "1";
    const ItemTotals totals = DOCUMENTO_TOTALIZA_PRODUTOS(document);
    EXPECT_EQ(totals.sums.MER_VALITEMER, 200);
    EXPECT_EQ(totals.TOTMATRED, 175);
    EXPECT_EQ(document.campVALIMPIMPD, 200);
    EXPECT_TRUE(document.ISFLGNOTDNF);

    company.create({"EMPREINS", "ESTOQCRE", "ESTOQMAT", "ESTOQUNI"});
    company.change("EMPREINS", {{"ALIQPISCAL", 0.65}, {"ALIQFINCAL", 3}});
    company.add(
        "ESTOQCRE",
        {{"CODMATCRE", "A"}, {"TIPCODCRE", "F"}, {"CLIFORCRE", "F1"}, {"CODMATREL", "X"}, {"FATCORCRE", 12}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "A"}, {"FATCORMAT", 6}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "B"}, {"FATCORMAT", -1}});
    company.add("ESTOQUNI", {{"CODIGOUNI", "CX"}, {"FATCORUNI", 3}});
    company.open({"EMPREINS", "ESTOQCRE", "ESTOQMAT", "ESTOQUNI"});
    document.KTBMERSERePRO[1].MER_CODUNIMER = "CX";
    EXPECT_EQ(PESQUISA_FATOR_CONVERSAO(document.KTBMERSERePRO[0], "F1", "X"), 12);
    EXPECT_EQ(PESQUISA_FATOR_CONVERSAO(document.KTBMERSERePRO[0], "F1", "Y"), 6);
    EXPECT_EQ(PESQUISA_FATOR_CONVERSAO(document.KTBMERSERePRO[1], "F1", "X"), 3);

    document.INCISSDOC = 110;
    CALCULOdoPIS_COFINSnaLEITURAdeNFeS(document, "01", "");
    EXPECT_EQ(document.VALPISCDOC, 0.72);
    EXPECT_EQ(document.VALFINCDOC, 0);
}

TEST_F(BooksTest, AClosingHasOneRecordOfTotals) {
    company.create({"LIVROTOT"});
    company.open({"LIVROTOT"});
    const TmanLIVROTOT closing{"03/2024", codeOfClosedTax(9), "1", "SP"};
    EXPECT_FALSE(closing.LIVROTOT_LEITEM(TmanLIVROTOT::Fail));
    EXPECT_TRUE(closing.LIVROTOT_LEITEM(TmanLIVROTOT::Create) &&
                closing.LIVROTOT_LEITEM(TmanLIVROTOT::Create));
    EXPECT_EQ(rows("LIVROTOT", {"PERITOT", "TIPOIMPTOT"}), QStringList{"2024/03|DIF"});
    EXPECT_EQ(LIVROTOT_TRTIPOIMPTOT("DIF"), "ICMS - Difal");
    znGERAL.TIPOEMPICM = znGERAL.TIPOEMPIPI = "Q";
    EXPECT_EQ(assessmentPeriodOf("ICM") + assessmentPeriodOf("IPI"), "Inválido Quinzenal");
}

}  // namespace
