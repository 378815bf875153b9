// Text files on their way out and in.
#include <gtest/gtest.h>

#include "fiscal_files/text_files/file_reader.h"
#include "fiscal_files/text_files/file_writer.h"
#include "fiscal_files/text_files/size_check.h"
#include "fiscal_files/text_files/sorted_lines.h"
#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "platform/ui/line_grid.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

namespace {

class TextFiles : public testing::Test {
  protected:
    void arrive(const QByteArray& content) { ASSERT_TRUE(files::writeFile(path, content)); }
    QByteArray written(const TaexGRAVAEXTERNO& file, TtipTEMFIMARQUIVO end) {
        EXPECT_TRUE(file.GRAVA_ARQUIVO_EXTERNO(path, end));
        return files::readFile(path).value_or("?");
    }
    void placeField(int line, const char* start, const char* size, const char* decimals = nullptr) {
        user.find<LineGrid>("GRDCAMPOS").setCurrentCell(line, 0);
        user.inForm("TFRMLAYATUCAMPO", [&] {
            user.type("TXTINICIO", start);
            user.type("TXTTAMCAM", size);
            if (decimals) user.type("TXTDECCAM", decimals);
            user.press("BTNOK");
        });
        user.press("BTNCAMPO");
    }

    Installation company{{"ZUNOPINS", "ZUNOPLAY", "EMPREINS"}};
    TestUser user;
    const QString path = "C:\\DADOS\\A.TXT";
};

TEST_F(TextFiles, FixedRecordsHaveTheirWidthInCharactersAndLoseNoCent) {
    TaexGRAVAEXTERNO file(46, tamREGFIXO);
    file.INCLUI_REG({fixed::text("Nome", 6, "SÃ\r\nO JOÃO"), fixed::digits("CEP", 9, "01310-100"),
                     fixed::amount("Valor", 5, 2, 100.3 - 100), fixed::amount("Peso", 4, 2, 19.988),
                     fixed::amount("Saldo", 6, 2, -12.505), fixed::date("Baixa", {}, "ddMMyy"),
                     fixed::amount("Total", 4, 2, -100), fixed::number("Série", 3, 7)});
    file.INICIALIZA_REG(QString(40, 'X'));
    file.INCLUI_REG();
    EXPECT_EQ(file.KTOTALdeREGISTROS_GRAVADOS(), 2);
    EXPECT_EQ(written(file, tipCOMFIMARQUIVO),
              "S\xC3 O J"
              "001310100"
              "00030"
              "1998"
              "-01250"
              "000000"
              "-***"
              "007"
              "   \r\n" +
                  QByteArray(40, 'X') + "      " + "\r\n\x1A");
}

TEST(SortedLines, TooManyForMemoryComeInOrderAndEqualOnesAsTheyWereAdded) {
    constexpr int count = 450000, keys = 7919;
    SortedLines lines(7);
    for (int i = 0; i < count; ++i)
        std::ranges::copy(fixed::number("", 7, i).text, lines.add(fixed::number("", 4, i * 31 % keys).text));
    std::pair last(-1, -1);
    int wrong = 0, found = 0;
    EXPECT_TRUE(lines.take([&](std::string_view key, const char* line) {
        const std::pair next(std::stoi(std::string(key)), std::stoi(std::string(line, 7)));
        wrong += next <= std::exchange(last, next) || next.second * 31 % keys != next.first;
        return ++found > 0;
    }));
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(found, count);
}

TEST_F(TextFiles, VariableRecordsKeepTheirBlanksOnlyWhenAsked) {
    TaexGRAVAEXTERNO file(20, tamREGVARIAVEL, frmarqUTF8);
    file.INICIALIZA_PIPE("É");
    file.MONTA_PIPE("A|B");
    file.MONTA_REG("  ");
    for (const int size : {0, -1, 3}) file.INCLUI_REG(size);
    EXPECT_EQ(written(file, tipSEMFIMARQUIVO), "\xEF\xBB\xBF|É|A/B|\r\n|É|A/B|  \r\n|É|\r\n");
    file.LIMPA_AUXILIAR();
    file.INICIALIZA_ASPAS("É\"");
    file.MONTA_ASPAS("A|B");
    file.MONTA_REG("1\r\n2");
    file.INCLUI_LIMPA_REG();
    EXPECT_EQ(written(file, tipSEMFIMARQUIVO), "\xEF\xBB\xBF\"É'\"|\"A|B\"|12\r\n");
    file.LIMPA_AUXILIAR();
    EXPECT_EQ(written(file, tipSEMFIMARQUIVO), "\xEF\xBB\xBF");

    user.answer("IMPOSSíVEL CRIAR O ARQUIVO EXTERNO");
    EXPECT_FALSE(file.GRAVA_ARQUIVO_EXTERNO("C:\\DADOS", tipSEMFIMARQUIVO));
    user.answer("O DIRETÓRIO FOI CRIADO");
    EXPECT_TRUE(file.GRAVA_ARQUIVO_EXTERNO("C:\\NOVO\\A.TXT", tipSEMFIMARQUIVO));
}

TEST_F(TextFiles, AFileOfManyMegabytesIsWrittenWholeAndInOrder) {
    constexpr int kSize = 100'000;
    TaexGRAVAEXTERNO file(kSize, tamREGFIXO);
    QByteArray expected;
    for (int i = 0; i < 180; ++i) {
        file.INICIALIZA_REG(QString::number(i));
        file.INCLUI_REG();
        expected += QByteArray::number(i).leftJustified(kSize) + "\r\n";
    }
    // Totals that are known at last, in the first and in the last of its blocks.
    for (const int record : {7, 178}) {
        const QString number = QString::number(record);
        ASSERT_TRUE(file.LOCALIZA_REGISTRO(1, number + " "));
        EXPECT_TRUE(file.SUBSTITUI_STRING_REG(number + "      ", number + "=12,50"));
        file.ATUALIZA_REG();
        expected.replace(record * (kSize + 2) + number.size(), 6, "=12,50");
    }
    EXPECT_FALSE(file.LOCALIZA_REGISTRO(2, "X") || file.SUBSTITUI_STRING_REG("X", "Y"));
    EXPECT_TRUE(written(file, tipCOMFIMARQUIVO) == expected + "\x1A");
    file.LIMPA_AUXILIAR();
    EXPECT_EQ(written(file, tipSEMFIMARQUIVO).size(), 0);
}

TEST_F(TextFiles, RecordsOf400CharactersEndInTheirNumber) {
    TaexGRAVAEXTERNO file(400, tamREGFIXO);
    for (const int size : {10, 500}) {
        file.INICIALIZA_REG(QString(size, 'X'));
        file.GRAVA_REGISTRO_400_CARACTERES();
    }
    EXPECT_EQ(written(file, tipSEMFIMARQUIVO), QByteArray(10, 'X') + QByteArray(384, ' ') + "000001\r\n" +
                                                   QByteArray(394, 'X') + "000002\r\n");
}

TEST_F(TextFiles, OutputNamesTellCompanyAndPeriod) {
    znGERAL.KDIR_EMPRESAATUAL = "C:\\DADOS\\EMP01";
    EXPECT_EQ(GERA_NOMEARQSAIDA(
                  {.folder = "SINTEGRA", .name = "SINTEGRA", .start = "01/03/2024", .end = "31/03/2024"}),
              "C:\\ARQUIVOS_SINTEGRA\\EMP01_SINTEGRA_01032024a31032024.TXT");
    EXPECT_TRUE(files::folderExists("C:\\ARQUIVOS_SINTEGRA"));
    EXPECT_EQ(GERA_NOMEARQSAIDA(
                  {.root = KDRIVEdaREDE, .folder = "RPS", .name = "R", .start = "03/24", .end = "03/24"}),
              "\\ARQUIVOS_RPS\\EMP01_R_0324.TXT");
    EXPECT_EQ(
        GERA_NOMEARQSAIDA({.root = "C:\\DADOS\\", .withCompany = false, .name = "R", .extension = "CSV"}),
        "C:\\DADOS\\R.CSV");
    user.answer("Grava ?", "Sim");
    user.choosePath("C:\\DADOS\\SAIDA");
    EXPECT_EQ(PEDE_NOMESAI(iniFATURAINI, "Grava ?"), "C:\\DADOS\\SAIDA.TXT");
}

TEST_F(TextFiles, LinesAreFoundInAnyEncodingAndSplitAtTheirDelimiter) {
    const QByteArray contents[] = {";\xC9;2\r\n;b\x1A\r\n\x1A", "\xEF\xBB\xBF;É;2\n;b\x1A\n", ";É;2\n;b\x1A",
                                   QByteArray("\xFF\xFE;\0\xC9\0;\0"
                                              "2\0\r\0;\0b\0\x1A\0",
                                              18)};
    for (const QByteArray& content : contents) {
        arrive(content);
        TmanZUNOPLAY file;
        file.KNOMEdoARQUIVOaSERLIDO = path;
        ASSERT_TRUE(file.INICIA_LEITURAsemMODELOdeLAYOUT());
        ASSERT_EQ(file.oSTRDADOS, QStringList({";É;2", ";b\x1A"}));
        EXPECT_EQ(file.delimitedBy(';').EXTRACAOdoCAMPO(file.oSTRDADOS[0], 1), "É");
        EXPECT_EQ(file.delimitedBy(';').EXTRACAOdoCAMPO(file.oSTRDADOS[0], 9), "2");
        EXPECT_TRUE(file.VALIDACAOdaESTRUTURAdoARQUIVO_TEXTO(3, ';'));
        user.answer("esperados: 2\nNúmero de campos informados: 3");
        EXPECT_FALSE(file.VALIDACAOdaESTRUTURAdoARQUIVO_TEXTO(2, ';'));
        file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);
    }
    EXPECT_EQ(files::list("C:\\DADOS\\A.*"),
              QStringList({"A.TXTJaLido", "A.TXTJaLido1", "A.TXTJaLido2", "A.TXTJaLido3"}));
}

TEST_F(TextFiles, WordsTellWhichPageAnOldSystemHasWrittenIn) {
    const std::pair<const char*, const char*> cases[] = {
        {"PADARIA JO\xC7O DA CONCEI\x80\xC7O", "PADARIA JOÃO DA CONCEIÇÃO"},  // page 850
        {"JOS\x90", "JOSÉ"},
        {"PADARIA JO\xC3O DA CONCEI\xC7\xC3O", "PADARIA JOÃO DA CONCEIÇÃO"},  // page 1252
        {"RUA\xA0NOVA 5 \x80", "RUA\u00A0NOVA 5 €"},
        {"K\xD6HLER & J\xE4ger", "KÖHLER & Jäger"},
    };
    for (const auto& [content, line] : cases) {
        arrive(content);
        TmanZUNOPLAY file;
        file.KNOMEdoARQUIVOaSERLIDO = path;
        ASSERT_TRUE(file.INICIA_LEITURAsemMODELOdeLAYOUT());
        EXPECT_EQ(file.oSTRDADOS.first(), line);
    }
}

TEST_F(TextFiles, AFileThatWasReadGoesIntoTheBackupFolder) {
    TmanZUNOPLAY file;
    file.KNOMEdoARQUIVOaSERLIDO = path;
    const auto isRefused = [&](const char* reason) {
        user.answer(reason);
        return !file.INICIA_LEITURAsemMODELOdeLAYOUT();
    };
    company.change("ZUNOPINS", {{"DIRLEIBKP", "C:\\LIDOS\\"}});
    EXPECT_TRUE(isRefused("DIRETÓRIO PARA INTEGRAÇÕES JÁ LIDAS"));
    files::makeFolder("C:\\LIDOS");
    EXPECT_TRUE(isRefused("AINDA NÃO DISPONÍVEL"));
    arrive("\x1A");
    EXPECT_TRUE(isRefused("NENHUM REGISTRO DISPONÍVEL"));
    arrive("1");
    ASSERT_TRUE(file.INICIA_LEITURAsemMODELOdeLAYOUT());
    arrive("22");
    user.answer("GRAVADO NOVAMENTE DURANTE A LEITURA");
    file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);
    ASSERT_TRUE(file.INICIA_LEITURAsemMODELOdeLAYOUT());
    file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);
    EXPECT_FALSE(files::fileExists(path));
    EXPECT_EQ(files::list("C:\\LIDOS\\A.TXT??????").size(), 1);
}

TEST_F(TextFiles, ALayoutIsDefinedOnceAndKnowsAFileThatComesAgain) {
    arrive("P1    VAREJO1.234,56\r\n7\r\n");
    user.answer("Lay-out externo foi criado");
    user.inForm("TFRMZUNOPLAYMANUT", [&] {
        user.answer("FALTAM PARÂMETROS");
        user.press("BTNLEITURA");
        user.answer("EXISTE SOMENTE UM REGISTRO");
        user.press("BTNEXCLUI");
        user.inForm("TFRMZUNOPLAYINCALT", [&] {
            user.type("TXTNOMARQLAY", "C:\\DADOS\\A");
            user.type("TXTTAMREGLAY", "19");
            placeField(0, "1", "7");
            placeField(1, "7", "6");
            user.answer("TAMANHO DE CAMPO OBRIGATÓRIO.\nEXISTE CAMPO INVADINDO");
            user.press("BTNOK");
            EXPECT_EQ(user.find<LineGrid>("GRDCAMPOS").rowTexts(1).last(), "<=====");
            user.picture("layout");
            placeField(0, "1", "5");
            placeField(2, "13", "8", "2");
            user.answer("ÚLTIMO CAMPO EXCEDE");
            user.press("BTNOK");
            user.type("TXTTAMREGLAY", "20");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.press("BTNLEITURA");
    });
    TmanZUNOPLAY file;
    ASSERT_TRUE(file.INICIA_LEITURAcomMODELOdeLAYOUT(KMODELO_PRECOS));
    EXPECT_EQ(file.MEMO_ABRCAMPO_STRING(file.oSTRDADOS[0], preCODIGOdoPRODUTO), "P1");
    EXPECT_EQ(file.MEMO_ABRCAMPO_DOUBLE(file.oSTRDADOS[0], prePRECOdeVENDA), 1234.56);
    EXPECT_EQ(file.MEMO_ABRCAMPO_DOUBLE(file.oSTRDADOS[1], prePRECOdeVENDA), 0);
    EXPECT_EQ(file.MEMO_ABRCAMPO_INTEIRO("   12", preCODIGOdoPRODUTO), 12);
    for (const char* line : {"12   3", "12", "12,50"})
        EXPECT_EQ(file.MEMO_ABRCAMPO_INTEIRO(line, preCODIGOdoPRODUTO), 0) << line;
    EXPECT_FALSE(file.VALIDA_DEFINICAOdoCAMPO(prePESO_BRUTO));
    company.open({"ZUNOPLAY"});  // the reading breaks off here
    EXPECT_EQ(DMARQUIVOS.TBZUNOPLAY.text("TOTLIDLAY"), "      1244");
    EXPECT_EQ(DMARQUIVOS.TBZUNOPLAY.text("CAMPOSLAY", 1, 40), "   1  50   7  60  13  82   0  00   0  00");

    user.inForm("TFRMZUNOPLAYMANUT", [&] { user.press("BTNLEITURA"); });
    user.answer("MESMO arquivo já Lido", "Não");
    EXPECT_FALSE(TmanZUNOPLAY().INICIA_LEITURAcomMODELOdeLAYOUT(KMODELO_PRECOS));

    arrive("P1    VAREJO1.234,60\r\n7\r\n");
    user.inForm("TFRMZUNOPLAYMANUT", [&] { user.press("BTNLEITURA"); });
    EXPECT_TRUE(TmanZUNOPLAY().INICIA_LEITURAcomMODELOdeLAYOUT(KMODELO_PRECOS)) << "a few cents more";
}

TEST_F(TextFiles, NumberedFilesAreTakenInTheirTurn) {
    using enum LayoutFieldKind;
    const FileModel model{
        "LB",
        "LANÇAMENTOS",
        path,
        {{"Dia", 10, 0, true, Date}, {"Mês", 10, 0, true, Date}, {"Banco", 3, 0, true, OfLargestSize}}};
    FileLayout layout = FileLayout::blank(model);
    layout.NOMARQLAY = path;
    layout.TAMREGLAY = 20;
    const auto place = [&](int field, int start, int size) {
        layout.TBLAYCAM[field].E1_INICIO = start;
        layout.TBLAYCAM[field].E1_TAMCAM = size;
    };
    place(0, 1, 7);
    place(1, 8, 8);
    place(2, 16, 2);
    EXPECT_EQ(faultsOf(layout).fields, QList<int>({0, 2}));
    place(0, 1, 6);
    place(1, 7, 8);
    place(2, 15, 3);
    EXPECT_EQ(faultsOf(layout).message, "");
    company.open({"ZUNOPLAY"});
    ASSERT_TRUE(layout.GRAVACAO_LAYOUT());

    // When it comes out of its turn, `answer` tells in the window what is right.
    const auto read = [&](const char* content, const char* number, const std::function<void()>& answer = {}) {
        arrive(content);
        user.inForm("TFRMZUNOPLAYMANUT", [&] { user.press("BTNLEITURA"); });
        if (answer) user.answer("Arquivo esperado: 3\nArquivo informado: 7");
        if (answer) user.inForm("TFRMLAYLEEXTERNO", answer);
        TmanZUNOPLAY file;
        if (!file.INICIA_LEITURAcomMODELOdeLAYOUT(model) || !file.CONSISTE_NUMERO_ARQUIVO_LIDO(number, {}))
            return QString();
        file.FINALIZA_LEITURAcomEsemMODELO(renaposNAO_RENOMEIA);
        return file.MEMO_ABRCAMPO_DATA(file.oSTRDADOS[0], 1).toString(Qt::ISODate) + '|' +
               file.MEMO_ABRCAMPO_DATA(file.oSTRDADOS[0], 2).toString(Qt::ISODate);
    };
    EXPECT_EQ(read("050326        001", "000001"), "2026-03-05|");
    EXPECT_EQ(read("06032620260401001", "2"), "2026-03-06|2026-04-01");
    EXPECT_EQ(read("07032605/04/26001", "7", [&] { user.press("BTNCANCELA"); }), "");
    const auto confirm = [&] {
        user.picture("file_number");
        user.type("TXTNUMARQLAY_CONFIRMADO", "7");
        user.press("BTNOK");
    };
    EXPECT_EQ(read("08032605/04/26001", "7", confirm), "2026-03-08|2026-04-05");
    EXPECT_EQ(DMARQUIVOS.TBZUNOPLAY.integer("NUMARQLAY"), 7);
}

TEST_F(TextFiles, TheSizeCheckCountsBytes) {
    const auto check = [&](const QByteArray& content) {
        arrive(content);
        const QStringList lines = printedOnce(user, AEX_VALIDAARQTXT, [&] {
            user.inForm("TFRMAEXVALIDAARQTXT", [&] {
                user.type("TXTTAMANHOdoREGISTRO", "12");
                user.press("BTNOK");
            });
            user.choosePath(path);
        });
        return lines.filter("PREVISTO").join("").simplified();
    };
    const QString text = "10SÃO PAULO \r\n";
    EXPECT_EQ(check(text.toUtf8()), "REGISTRO: 1 - TAMANHO DIFERENTE DO PREVISTO: 13");
    EXPECT_EQ(check(text.toLatin1()), "");
}

TEST_F(TextFiles, TheSizeCheckListsFaultsAndHoldsCountsAgainstTheTrailer) {
    arrive("10AAAAAAAAAA\r\n11BBBBBBBBBB\r\n11CCC\r\n990000100001\r\n");
    const QStringList lines = printed(user, AEX_VALIDAARQTXT, "size_check", [&] {
        user.inForm("TFRMAEXVALIDAARQTXT", [&] {
            user.type("TXTTAMANHOdoREGISTRO", "12");
            user.press("BTNOK");
        });
        user.choosePath(path);
    });
    EXPECT_EQ(lines.filter("REGISTRO:     3 - ").size(), 2);
    EXPECT_EQ(lines.filter("Registros Sem erros:        3").size(), 1);
    EXPECT_EQ(lines.filter("<=====").join("").simplified(), "Total Registros 11.....: 2 1 <=====");
}

}  // namespace
