#include "utilities/services/service_tools.h"

#include <gmock/gmock.h>

#include <QScopedValueRollback>

#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "reports_commercial/services/service_listings.h"
#include "support/accounting.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"
#include "utilities/services/readjustment.h"

namespace {

using Values = Installation::Values;

struct ServiceTools : testing::Test {
    ServiceTools() {
        company.add(
            "CONTACLI",
            {{"CODIGOCLI", "C1"}, {"RAZSOCCLI", "PADARIA"}, {"FLAG_CLI", "     M"}, {"ENDERECLI", "RUA A"}});
        company.add("FATURTSE", {{"CODSERCON", "00015"}, {"DESCRTSE", "VIGIA"}, {"TOTDESTSE", 1}});
        company.change("FATURINS", {{"MESREFFAT", "02/2024"}});
    }
    static void addService(const Values& values = {}) {
        Installation::add("CONTASER", Values{{"CODCLICON", "C1"},
                                             {"CODSERCON", "00015"},
                                             {"TIPOSERSER", "S"},
                                             {"DIAVECTO", "10"},
                                             {"QTDITESER", 1},
                                             {"CUSUNICON", 100},
                                             {"DATPRXREA", "03/2024"}} +
                                          values);
    }

    Installation company{
        QString("FATURINS EMPREINS CONTACLI CONTACON CONTASER CONTADSC CONTAETC CONTAMOE CONTACOT FATURTSE "
                "FATUREQU FATURCCM ESTOQMAT ZUNOPINS ZUNOPLAY")
            .split(' ')};
    TestUser user;
};

}  // namespace

TEST_F(ServiceTools, ReadjustsByTwoPercentagesOnce) {
    addService();
    addService({{"DIAVECTO", "99"}});
    addService({{"DIAVECTO", ""}});
    addService({{"DATFINSER", QDate(2024, 2, 29)}});
    addService({{"CUSUNICON", 950000}});  // times 1.08 it has no room in its column
    addService({{"CUSUNICON", 200}});
    const QStringList lines = printed(user, CONTACLI_ATUALIZA_SERVICOS, "readjustment", [&] {
        user.inForm("TFRMCONTACLIATUALIZASERVICO", [&] {
            const std::pair<const char*, const char*> typed[] = {
                {"TXTCODEMPSER", "ZZ"},   {"TXTDATPRXREAATU", "03/2024"}, {"TXTDATPRXREANOV", "03/2025"},
                {"TXTPRIPERCCOR", "10"},  {"TXTPRIPROPORCAO", "60"},      {"TXTSEGPERCCOR", "5"},
                {"TXTSEGPROPORCAO", "30"}};
            for (const auto& [field, text] : typed) user.type(field, text);
            user.choose("RADAPRESENTAparaCONFIRMACAO", "Não");
            user.press("BTNOK");
            user.type("TXTSEGPROPORCAO", "40");
            user.press("BTNOK");
        });
        user.answer("Informado:  90,00");
        user.answer("sem confirmação", "Sim");
    });
    company.open();
    EXPECT_EQ(Accounting::rows("CONTASER", {"CUSUNICON", "DATPRXREA"}).join(';').remove(".000000"),
              "108|03/2025;100|03/2024;100|03/2024;100|03/2024;950000|03/2024;216|03/2025");
    EXPECT_EQ(lines.filter("NÃO CORRIGIDO").size(), 1);
    EXPECT_EQ(DMCONTAS.TBCONTACLI.text("FLAG_CLI").mid(16), "S");
}

// The wages have risen, and what else the price is made of has not.
TEST_F(ServiceTools, ReadjustsAPartOfThePrice) {
    addService();
    company.open();
    Readjustment readjustment{
        .nextMonth = "03/2024", .newNextMonth = "03/2025", .firstPercent = 10, .firstShare = 60};
    EXPECT_THAT(readjustment.objection().toStdString(), testing::HasSubstr("SEM O 2o. % DE PROPORÇÃO"));
    readjustment.secondShare = 40;
    EXPECT_EQ(readjustment.objection(), "");
    bool needsNotice = false;
    EXPECT_TRUE(readjustment.applyToService(needsNotice));
    EXPECT_EQ(DMCONTAS.TBCONTASER.number("CUSUNICON"), 106);
}

TEST_F(ServiceTools, ReadjustsTheDaysThatWereMeantAndRentsWhereNothingElseIsBilled) {
    znGERAL.KISTEMRECIBOdeLOCACAO = true;
    znGERAL.KISTEMNFdeSERVICO = false;
    for (const char* day : {"05", "10"}) addService({{"DIAVECTO", day}, {"TIPOSERSER", "L"}});
    printedOnce(user, CONTACLI_ATUALIZA_SERVICOS, [&] {
        user.inForm("TFRMCONTACLIATUALIZASERVICO", [&] {
            const std::pair<const char*, const char*> typed[] = {
                {"TXTCODEMPSER", "ZZ"},  {"TXTDATPRXREAATU", "03/2024"}, {"TXTDATPRXREANOV", "03/2025"},
                {"TXTPRIPERCCOR", "10"}, {"TXTDIAVECTOINI", "1"},        {"TXTDIAVECTOFIN", "9"}};
            for (const auto& [field, text] : typed) user.type(field, text);
            user.choose("RADAPRESENTAparaCONFIRMACAO", "Não");
            user.press("BTNOK");
        });
        user.answer("sem confirmação", "Sim");
    });
    company.open();
    EXPECT_EQ(Accounting::rows("CONTASER", {"CUSUNICON"}).join(';').remove(".000000"), "110;100");
}

// The services of February have been billed, but not the rentals, whose run of January was the last one.
TEST_F(ServiceTools, AsksBeforeItRaisesWhatIsStillToBeBilledForAFormerMonth) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2023, 10, 31)}});
    addService({{"FLAG_SER", " 02/2024"}});
    addService({{"FLAG_SER", " 10/2023"}, {"CODCONCLI", "01"}});
    addService({{"TIPOSERSER", "L"}, {"FLAG_SER", " 01/2024"}});
    company.change("CONTACLI", {{"ULTMESSCLI", "02/2024"}, {"ULTMESLCLI", "01/2024"}});
    company.change("FATURINS", {{"MESREFFAT", "01/2024"}});
    const auto readjust = [&](const char* kind, const char* question) {
        SCOPED_TRACE(question);
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        user.inForm("TFRMCONTACLIATUALIZASERVICO", [&] {
            const std::pair<const char*, const char*> typed[] = {{"TXTCODEMPSER", "ZZ"},
                                                                 {"TXTDATPRXREAATU", "03/2024"},
                                                                 {"TXTDATPRXREANOV", "03/2025"},
                                                                 {"TXTPRIPERCCOR", "10"}};
            for (const auto& [field, text] : typed) user.type(field, text);
            user.choose("RADTIPOSERSER", kind);
            user.choose("RADAPRESENTAparaCONFIRMACAO", "Não");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        user.answer(question, "Não");
        CONTACLI_ATUALIZA_SERVICOS();
    };
    readjust("Prestação de Serviço", "Confirma correção dos Serviços");
    readjust("Recibo de Locação", "Os contratos de 02/2024 ainda não foram faturados.\nPrimeiro cliente: C1");

    // Another company has still to bill what this one never does.
    const QString other = "C:\\DADOS\\EMP02\\";
    ASSERT_TRUE(files::makeFolder(other));
    company.change("EMPREINS", {{"CODEMPINS", "02"}});
    for (const char* name : {"EMPREINS", "FATURINS"}) {
        const QString file = Installation::table(name).fileName();
        ASSERT_TRUE(files::copyFile(Installation::folder() + file, other + file));
    }
    company.change("FATURINS", {{"MESREFFAT", "02/2024"}});
    hooks.foldersOfSharers = [&](const Table&) { return [&](const QString&) { return QStringList{other}; }; };
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    addService({{"CODEMPSER", "02"}});
    readjust("Prestação de Serviço", "Os contratos de 02/2024 ainda não foram faturados");
}

TEST_F(ServiceTools, KeepsTheValueInReaisWhenTheCurrencyHasFallen) {
    company.add("CONTAMOE", {{"CODMOE", "UFIR"}, {"TIPOMOE", "M"}});
    for (const auto& [month, value] : {std::pair{1, 2.0}, {2, 1.6}, {3, 2.5}})
        company.add("CONTACOT", {{"CODMOE", "UFIR"},
                                 {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, {2024, month, 1})},
                                 {"VALORCOT", value}});
    addService({{"CODMOESER", "UFIR"}, {"DTMOEDA", "01/2024"}});
    company.open();
    for (const auto& [month, notice] : {std::pair{"02/2024", false}, {"03/2024", true}}) {
        bool needsNotice = false;
        const Readjustment readjustment{
            .newCurrencyMonth = month, .nextMonth = "03/2024", .newNextMonth = "03/2024"};
        EXPECT_TRUE(readjustment.applyToService(needsNotice));
        EXPECT_EQ(needsNotice, notice);
        EXPECT_EQ(DMCONTAS.TBCONTASER.number("CUSUNICON"), 125);
    }
}

TEST_F(ServiceTools, AsksForAMissingQuotationBeforeThePriceDependsOnIt) {
    company.add("CONTAMOE", {{"CODMOE", "UFIR"}, {"TIPOMOE", "M"}});
    const auto quote = [&](int month, double value) {
        company.add("CONTACOT", {{"CODMOE", "UFIR"},
                                 {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, {2024, month, 1})},
                                 {"VALORCOT", value}});
    };
    quote(1, 2);
    const QScopedValueRollback missing(hooks.addQuotation,
                                       std::function([&](const QString&) { quote(3, 1.6); }));
    for (int i = 0; i < 2; ++i) addService({{"CODMOESER", "UFIR"}, {"DTMOEDA", "01/2024"}});
    printedOnce(user, CONTACLI_ATUALIZA_SERVICOS, [&] {
        user.inForm("TFRMCONTACLIATUALIZASERVICO", [&] {
            const std::pair<const char*, const char*> typed[] = {{"TXTCODEMPSER", "ZZ"},
                                                                 {"TXTDATPRXREAATU", "03/2024"},
                                                                 {"TXTDATPRXREANOV", "03/2025"},
                                                                 {"TXTDTMOEATU", "01/2024"},
                                                                 {"TXTDTMOEPRX", "03/2024"}};
            for (const auto& [field, text] : typed) user.type(field, text);
            user.choose("RADAPRESENTAparaCONFIRMACAO", "Não");
            user.press("BTNOK");
        });
        user.answer("sem confirmação", "Sim");
        user.answer("COTAÇÃO INEXISTENTE", "Sim");
    });
    company.open();
    EXPECT_EQ(Accounting::rows("CONTASER", {"CUSUNICON"}).join(';').remove(".000000"), "125;125");
}

TEST_F(ServiceTools, ListsCancelledServicesOnlyUnderTheirContracts) {
    addService({{"DESCRSER", "PORTARIA"}, {"TOTDESSER", 1}, {"DATINISER", QDate(2023, 1, 1)}});
    addService({{"DIAVECTO", "99"}});
    addService({{"TIPOSERSER", "L"}, {"QTDITESER", 2}});
    for (const auto& [code, flags] : {std::pair{"01", "NM"}, {"02", "E"}})
        company.add("CONTACON", {{"CODCLICON", "C1"},
                                 {"CODIGOCON", code},
                                 {"FLAG_CNT", flags},
                                 {"DATINICON", QDate(2024, 1, 1)}});
    const auto listed = [&](void (*listing)(), const char* form, const char* box = nullptr) {
        return printed(user, listing, form, [&] {
            user.inForm(form, [&] {
                if (box) user.find<QAbstractButton>(box).setChecked(true);
                user.press("BTNOK");
            });
        });
    };
    EXPECT_EQ(
        listed(REL_SERVICOSCLIENTES, "TFRMRELSERVICOSCLIENTES").filter("Total Geral").value(0).simplified(),
        "Total Geral de Serviços.......: 2 200,000000 300,000000");
    company.change(
        "CONTACLI",
        {{"RAZSOCCLI", QString(60, 'A')}, {"NOMECONCLI", QString(40, 'B')}, {"TELEFOCLI", "11 3333-4444"}});
    const QStringList contracts =
        listed(REL_CONTRATOSCLIENTES, "TFRMRELCONTRATOSCLIENTES", "CHKLISTASERVICOS");
    EXPECT_EQ(contracts.filter("00015").size(), 6);
    EXPECT_THAT(contracts, testing::Each(testing::Property(&QString::size, testing::Le(120))));
    EXPECT_EQ(
        listed(REL_CONTRATOSPENDENTES, "TFRMRELCONTRATOSPENDENTES").filter("Total de").value(0).simplified(),
        "Total de Contratos pendentes: 1");
}

TEST_F(ServiceTools, ImportsEachSerialNumberOnce) {
    company.add("FATURCCM", {{"CODCONCCM", "K1"}, {"PRZEMPCCM", 12}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "A7"}});
    company.add("FATUREQU", {{"NUMSEREQU", "      0005"}});  // as former versions have read it
    const QString file = "C:\\DADOS\\EQUIP.TXT";
    ASSERT_TRUE(files::writeFile(file,
                                 "S1        K1        C1        A7\r\nS1        K1        C1        A7\r\n"
                                 "S2        K1        C1\r\nS3        K9        C1        A7\r\n"
                                 "      0004K1        C1        A7\r\n      0005K1        C1        A7\r\n"));
    typeSecurityPassword(user, "DULVEKRANO");
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.choosePath(file);
    user.inForm("preview", [&] {
        user.picture("equipment_import");
        user.key(Qt::Key_Escape);
    });
    FATUREQU_LECADASTRO();
    company.open();
    EXPECT_EQ(Accounting::rows("FATUREQU", {"NUMSEREQU", "ENDEREEQU", "PRZEMPEQU"}),
              (QStringList{"      0005||0", "0004|RUA A|12", "S1|RUA A|12"}));
}
