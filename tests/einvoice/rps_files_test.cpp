// RPS that go to their city as a text file, and the file that comes back.
#include "einvoice/rps_files/rps_files.h"

#include <gmock/gmock.h>

#include "einvoice/nfse/nfse_result.h"
#include "einvoice/rps_files/remittance_file.h"
#include "einvoice/rps_files/remittance_layouts.h"
#include "framework/state/state.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "support/lines.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"
#include "upgrades/check_ups/rps_file_check.h"

#define EXPECT_HAS(text, part) EXPECT_THAT((text).toStdString(), testing::HasSubstr(part))

namespace {

QString cents(int value) {
    return QString::number(value).rightJustified(15, '0');
}

struct RpsFiles : testing::Test, OrderCompany {
    RpsFiles() {
        znGERAL.DATADIA = QDate(2024, 5, 17);
        znGERAL.vtCODIGO_ZUNOdaEMPRESA = "SPAUL";
        znGERAL.KNFEsVersaoAtualCompleto = "001";
        znGERAL.IS_I_ESTOQUE = false;
        Installation::change("FATURINS", {{"ARQRPSINS", 6}});
        settleIn(kSaoPaulo, "12345678");
    }
    static void settleIn(const QString& city, const char* registration) {
        znGERAL.vtCODIGOdoIBGEdaEMPRESA = city;
        Installation::change("EMPREINS", {{"CCMINS", registration}});
    }
    static void addRps(int number, double value, const Installation::Values& values = {}) {
        const int order = issued(saved(serviceOrder(value)), number).campNUMEROPED;
        change("FATURPED", {order}, Installation::Values{{"GRANFEPED", "N"}} + values);
    }

    void choose(const std::function<void()>& typing) {
        user.inForm("TFRMAEXREMESSARPSSERVICO", [this, typing] {
            user.type("TXTDATCONTPEDINI", "17/05/2024");
            typing();
            user.press("BTNOK");
        });
    }
    QString remit(const std::function<void()>& typing = [] {}) {
        return printedOnce(user, AEX_REMESSARPSSERVICO, [&] { choose(typing); }).join('\n').simplified();
    }
    static QString path() { return RemittanceFile{{2024, 5, 17}, znGERAL.DATADIA, 7}.path(); }
    static QStringList written() {
        return files::fromAnsi(files::readFile(path()).value_or("")).chopped(2).split("\r\n");
    }

    QString read(const QStringList& lines, const QString& name = "RETORNO.TXT") {
        const QString file = "C:\\DADOS\\" + name;
        EXPECT_TRUE(files::writeFile(file, files::toAnsi(lines.join("\r\n") + "\r\n")));
        return printedOnce(user, AEX_LERETORNORPS, [&] { user.choosePath(file); }).join('\n').simplified();
    }
    static QString notes() { return rows("FATURPED", "NUMNFEPED CODVERNFEP HOREMINFE"); }

    TestUser user;
};

TEST_F(RpsFiles, SaoPauloGetsEachRpsOnceAndInItsOrder) {
    Installation::change("CONTACLI", {{"CCMCLI", "8.765.432-1"}, {"INSCRCLI", "110.042.490.114"}});
    addRps(124, 1500);
    addRps(123, 19.99);
    addRps(5, 10, {{"GRANFEPED", "A"}});
    addRps(6, 10, {{"CONTEUDPED", "A"}});
    addRps(7, 10, {{"DATCONTPED", QDate(2024, 5, 2)}});
    saved(serviceOrder(10));
    znGERAL.DATADIA = QDate(2024, 5, 20);

    const auto estimate = [&] { choose([&] { user.press("CHKFAZESTIMATIVA"); }); };
    const QString listing =
        printed(user, AEX_REMESSARPSSERVICO, "rps_file", estimate).join('\n').simplified();
    for (const char* text : {"Somente estimativa", "FORA DO PERÍODO", "não Emitidos..........: 1",
                             "Produtos...: 1", "se aplica.....: 1", "(R$)......: 1.519,99"})
        EXPECT_HAS(listing, text);
    EXPECT_FALSE(files::readFile(path()));

    EXPECT_HAS(remit(), "Gravação do arquivo No. 7");
    EXPECT_HAS(path(), "_Arquivo_00007_17052024a20052024.TXT");
    const QStringList lines = written();
    ASSERT_EQ(lines.size(), 4);
    EXPECT_EQ(lines[0], "1001123456782024051720240520");
    EXPECT_EQ(lines[1].left(47), "2RPS       00000000012320240517T000000000001999");
    EXPECT_EQ(lines[1].mid(62, 45), "014010200224599741800015387654321110042490114");
    EXPECT_EQ(lines[1].mid(440, 12), "  1  REVISÃO");
    EXPECT_EQ(lines[3], "90000002000000000151999000000000000000");
    EXPECT_EQ(rows("FATURPED", "GRANFEPED ARQRPSPED"), "S|7;S|7;A|0;N|0;N|0;A|0");
    change("FATURPED", {2}, {{"DATCONTPED", QDate(2024, 5, 1)}});
    const QString again = remit();
    for (const char* text : {"aguardando retorno: 1", "período selecionado...: 2"}) EXPECT_HAS(again, text);
    change("FATURPED", {2}, {{"DATCONTPED", QDate(2024, 5, 17)}});
    EXPECT_HAS(remit(), "aguardando retorno: 2");

    const QString check = printed(user, CKP_REMESSAdeRPS, "rps_file_check", [&] { user.choosePath(path()); })
                              .join(' ')
                              .simplified();
    EXPECT_HAS(check, "2 123 0 17/05/2024 19,99 MERCADO CENTRAL LTDA (C1) Considerado");
    EXPECT_HAS(check, "ARQUIVO BATE COM O RODAPÉ");

    change("FATURPED", {1}, {{"SITUAPED", "C"}});
    znGERAL.KNFEsVersaoAtualCompleto = "002";
    EXPECT_HAS(remit([&] { user.type("TXTARQRPSPED", "7"); }), "*CANCELADA*");
    EXPECT_EQ(written().at(2).left(47), "6RPS       00000000012420240517C" + cents(0));
    EXPECT_EQ(written().at(2).mid(786, 12), "  1  REVISÃO");
    EXPECT_EQ(rows("FATURINS", "ARQRPSINS"), "7");
}

TEST_F(RpsFiles, ManyServicesLeaveRoomForWhatIsDue) {
    TmanFATURPED order = serviceOrder(10);
    order.KTBPEDSERVICOS = TKTBPEMSERePRO(30, order.KTBPEDSERVICOS[0]);
    for (int item = 0; item < 30; ++item)
        order.KTBPEDSERVICOS[item].PEM_CODMATPEM = QString::number(item + 1).rightJustified(10);
    change("FATURPED", {issued(saved(order), 1).campNUMEROPED}, {{"GRANFEPED", "N"}});
    remit();
    EXPECT_HAS(written()[1], "R$ 300,00 - Vencimento em: ");
}

TEST_F(RpsFiles, TheCheckUpComparesAFileWithItsTrailerAndTheCompany) {
    const auto check = [&](const QString& registration, const QString& trailer) {
        const QString file = "C:\\DADOS\\REMESSA.TXT";
        const QStringList lines{"1001" + registration, lineWith({{1, "2"}, {33, cents(100000)}}),
                                lineWith({{1, "2"}, {33, cents(23456)}}), trailer};
        EXPECT_TRUE(files::writeFile(file, files::toAnsi(lines.join("\r\n") + "\r\n")));
        return printedOnce(user, CKP_REMESSAdeRPS, [&] { user.choosePath(file); }).join(' ').simplified();
    };
    const QString right = check("12345678", "90000002" + cents(123456));
    EXPECT_HAS(right, "ARQUIVO BATE COM O RODAPÉ. Total apurado: 1.234,56");
    EXPECT_HAS(right, "Lidos: 4 Notas Fiscais Consideradas: 2 Registros de Controle: 2");
    EXPECT_FALSE(right.contains("NÃO PERTENCE"));
    EXPECT_HAS(check("12345678", "90000002" + cents(123457)), "NÃO BATE COM O RODAPÉ");
    const QString foreign = check("87654321", "6");
    EXPECT_HAS(foreign, "CCM da empresa: 12345678 CCM do arquivo: 87654321");
    EXPECT_HAS(foreign, "SEM REGISTRO RODAPÉ (9).");
}

TEST_F(RpsFiles, BarueriListsWhatIsWithheld) {
    settleIn(kBarueri, "1234567");
    addRps(1, 1000, {{"VRETIRFPED", 15}, {"VALRETPIS", 6.5}});
    addRps(2, 1000, {{"VRETIRFPED", 0}});
    remit();
    const QStringList lines = written();
    ASSERT_EQ(lines.size(), 6);
    EXPECT_EQ(lines[0], "11234567PMB00217052400007");
    EXPECT_EQ(lines[1].size(), 1970);
    EXPECT_EQ(lines[1].mid(457, 42), "000001" + cents(100000) + "     " + cents(2150) + "2");
    EXPECT_EQ(lines[2] + ' ' + lines[3], "301" + cents(1500) + " 302" + cents(650));
    EXPECT_EQ(lines[5], "90000006000000000200000000000000002150");
}

TEST_F(RpsFiles, BarueriReadsWhyANoteWasCancelledInWholeWords) {
    settleIn(kBarueri, "1234567");
    addRps(1, 1000, {{"SITUAPED", "C"}});
    int line = 0;
    for (const char* text : {"O CLIENTE DESISTIU", "ANTES DA ENTREGA"})
        Installation::add("FATUROPE",
                          {{"NUMPEDOPE", 1}, {"TIPHISTOPE", "C"}, {"NUMHISTOPE", ++line}, {"HISTOPE", text}});
    remit();
    EXPECT_HAS(written().join('\n'), "DESISTIU ANTES DA ENTREGA");
}

TEST_F(RpsFiles, RioAndParnaibaHaveTheirWidths) {
    addRps(123, 1.15);
    settleIn(kRioDeJaneiro, "1234567");
    remit();
    QStringList lines = written();
    ASSERT_EQ(lines.size(), 3);
    EXPECT_EQ(lines[0], "100032112223330001810000000012345672024051720240517");
    EXPECT_EQ(lines[1].mid(689, 26), "00140100200" + cents(115));
    EXPECT_EQ(lines[1].mid(954, 12), "  1  REVISÃO");
    EXPECT_EQ(lines[2], "9000000001" + cents(115) + QString(45, '0'));

    settleIn(kSantanaDeParnaiba, "1234567");
    remit([&] { user.type("TXTARQRPSPED", "7"); });
    lines = written();
    ASSERT_EQ(lines.size(), 5);
    EXPECT_EQ(lines[1].left(37), "2RPS-000123  202405171" + cents(115));
    EXPECT_THAT((QList{lines[1].size(), lines[2].size(), lines[3].size()}),
                testing::ElementsAre(443, 303, 327));
    EXPECT_EQ(lines[4], "90000003");
}

TEST_F(RpsFiles, OnlyTheCompanysWholeAnswerIsTakenAndOnlyOnce) {
    settleIn(kBarueri, "1234567");
    addRps(123, 19.99, {{"GRANFEPED", "S"}});
    addRps(124, 10);
    const auto answer = [](const char* header, int total) {
        const auto note = [](const char* rps) {
            return lineWith({{1, "2"}, {7, "00050120240520140359ABCD1234"}, {59, rps}, {108, "MERCADO"}});
        };
        return QStringList{header, note("000123"), lineWith({{1, "3"}, {77, cents(1999)}}), note("000124"),
                           lineWith({{1, "9"}, {9, cents(total)}})};
    };
    EXPECT_HAS(read(answer("11234567", 1998)), "19,99 19,98 0,01");
    EXPECT_HAS(read(answer("17654321", 1999)), "NÃO PERTENCE A EMPRESA");
    EXPECT_HAS(read(answer("11234567", 1999).mid(1)), "SEM REGISTRO DE CABEÇALHO");
    EXPECT_HAS(read(answer("11234567", 1999).first(4)), "SEM REGISTRO TRAILLER");
    EXPECT_HAS(
        read({"11234567", lineWith({{1, "2"}, {20, "00012320240517"}, {1629, "CEP INVÁLIDO"}})}, "A.ERR"),
        "(REG.2): CEP INVÁLIDO");
    EXPECT_EQ(notes(), "0||;0||");

    EXPECT_HAS(read(answer("11234567", 1999)), "INEXISTENTE NO CADASTRO DE PEDIDOS DE VENDAS: 124");
    EXPECT_EQ(notes(), "501|ABCD1234|14:03:59;0||");
    EXPECT_EQ(rows("CONTACOM", "NUMNFECOM"), "501;0");
    EXPECT_FALSE(files::readFile("C:\\DADOS\\RETORNO.TXT"));
    EXPECT_HAS(read(answer("11234567", 1999)), "Já atualizadas.......: 1");
}

TEST_F(RpsFiles, EachCityAnswersInItsOwnLayout) {
    for (int rps = 1; rps <= 3; ++rps) addRps(rps, 1500, {{"GRANFEPED", "S"}});
    const auto ofSaoPaulo = [](const QString& registration) {
        return QStringList{"Tipo;Nota", "2;202400000000501;20/05/2024 14:03:59;SP01;RPS;;1;;" + registration +
                                            QString(18, ';') + "1.500,00" + QString(11, ';') + "MERCADO"};
    };
    EXPECT_HAS(read(ofSaoPaulo("8.765.432-1")), "NÃO PERTENCE A EMPRESA");
    EXPECT_HAS(read(ofSaoPaulo("1.234.567-8")), "1.500,00 MERCADO Emitido Considerado");
    EXPECT_EQ(loaded(1).campPROTNFEPED, "202400000000501");

    settleIn(kRioDeJaneiro, "1234567");
    const auto ofRio = [](const QString& note, const char* rps) {
        return lineWith(
            {{1, "20"}, {10, note + "RJ01-ABCD20240520090000"}, {57, rps}, {1380, cents(150000)}});
    };
    EXPECT_HAS(read({lineWith({{1, "10"}, {29, "1234567"}}), ofRio("000005021", "000002"),
                     ofRio("000005092", "000009"), lineWith({{1, "90"}, {11, cents(150000)}})}),
               "Cancelado do período..............: 1.500,00");

    settleIn(kSantanaDeParnaiba, "1234567");
    const auto ofParnaiba = [](int value) {
        return QStringList{
            lineWith({{1, "00000503"}, {17, "000003"}, {25, "20/05/2024"}, {65, cents(value)}})};
    };
    EXPECT_HAS(read(ofParnaiba(7700)), "VALOR DA NOTA DIFERENTE");
    read(ofParnaiba(150000));
    EXPECT_EQ(notes(), "501|SP01|14:03:59;502|RJ01-ABCD|09:00:00;503||");
}

QString noteOfSaoPaulo(const char* number, const char* situation = "T") {
    return QString("2;%1;20/05/2024 14:03:59;SP%1;RPS;;1;;12345678").arg(number) + QString(14, ';') +
           situation + ";;;;1.500,00" + QString(11, ';') + "MERCADO";
}

// The file of a month has the note that was cancelled in it, and the next one that which took its place.
TEST_F(RpsFiles, ACancelledNoteTakesNoOthersPlace) {
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    for (const QString& note : {noteOfSaoPaulo("501"), noteOfSaoPaulo("502"), noteOfSaoPaulo("501", "C")})
        read({"Tipo", note});
    EXPECT_EQ(notes(), "502|SP502|14:03:59");
    const QString cancelled = noteOfSaoPaulo("502", "C");
    EXPECT_FALSE(read({"Tipo", cancelled, noteOfSaoPaulo("503")}).contains("CANCELE TAMBÉM O PEDIDO"));
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("503", "C")}), "CANCELE TAMBÉM O PEDIDO");
    change("FATURPED", {1}, {{"SITUAPED", "C"}});
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("503")}), "CANCELE-A NO SITE DA PREFEITURA");
}

// Santana de Parnaíba's file has no codes of verification: the clerk types them from the city's site.
TEST_F(RpsFiles, ATypedCodeOfVerificationOutlivesAFileWithoutCodes) {
    settleIn(kSantanaDeParnaiba, "1234567");
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    TmanFATURPED order = loaded(1);
    ASSERT_EQ(storeNfse(order, {501, "AB12", {2024, 5, 17}, {}}), NfseStorage::Stored);
    const auto answer = [&](const char* note) {
        return read({lineWith({{1, note}, {17, "000001"}, {25, "17/05/2024"}, {65, cents(150000)}})});
    };
    EXPECT_HAS(answer("00000501"), "Pedido Já atualizado anteriormente");
    EXPECT_EQ(notes(), "501|AB12|");
    answer("00000502");  // another note has another code
    EXPECT_EQ(notes(), "502||");
}

// The city began at 1 again, and its file has no codes.
TEST_F(RpsFiles, ACancelledOrderKeepsItsNoteWhenThatNumberComesAgainAnotherYear) {
    settleIn(kSantanaDeParnaiba, "1234567");
    addRps(1, 1500,
           {{"GRANFEPED", "S"}, {"NUMNFEPED", 501}, {"DATEMINFE", QDate(2023, 5, 17)}, {"SITUAPED", "C"}});
    addRps(2, 1500, {{"GRANFEPED", "S"}});
    read({lineWith({{1, "00000501"}, {17, "000002"}, {25, "17/05/2024"}, {65, cents(150000)}})});
    EXPECT_EQ(notes(), "501||;501||");
}

// So did the office, with a new series.
TEST_F(RpsFiles, ANoteGoesToTheRpsOfItsYear) {
    settleIn(kSantanaDeParnaiba, "1234567");
    addRps(1, 1500, {{"GRANFEPED", "S"}, {"NUMNFEPED", 1}, {"DATEMINFE", QDate(2023, 1, 5)}});
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    const QString answer =
        lineWith({{1, "00000001"}, {17, "000001"}, {25, "05/01/2024"}, {65, cents(150000)}});
    for (const char* remark : {"Considerado", "Já atualizado"}) {
        EXPECT_TRUE(read({answer}).contains(remark));
        EXPECT_EQ(notes(), "1||;1||");
    }
}

// The year's last RPS went by file, and its order to the history before the city's answer was read.
TEST_F(RpsFiles, AnAnswerFindsItsOrderInTheHistory) {
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    moveToHistory(1);
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("501")}), "1.500,00 MERCADO Emitido Considerado");
    EXPECT_EQ(rows("FATURHPE", "NUMNFEPED CODVERNFEP") + " " + rows("CONTACOM", "NUMNFECOM"),
              "501|SP501 501");
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("501", "C")}), "CANCELE TAMBÉM O PEDIDO");
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("502")}), "INEXISTENTE");  // of a new series
}

TEST_F(RpsFiles, ANoteBelongsToTheNewSeriesThatBeganAtOneAgain) {
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    read({"Tipo", noteOfSaoPaulo("501")});
    Installation::change("EMPREINS", {{"SERRPSEMP", "B"}});
    addRps(1, 1500, {{"GRANFEPED", "S"}});
    for (const char* number : {"502", "501"}) read({"Tipo", noteOfSaoPaulo(number)});
    EXPECT_EQ(notes(), "501|SP501|14:03:59;502|SP502|14:03:59");
    moveToHistory(1);
    EXPECT_HAS(read({"Tipo", noteOfSaoPaulo("501")}), "Pedido Já atualizado anteriormente");
    EXPECT_EQ(notes(), "502|SP502|14:03:59");
}

}  // namespace
