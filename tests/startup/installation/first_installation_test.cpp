#include "startup/installation/first_installation.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "billing_tables/trade_bill_layout.h"
#include "company/company_record.h"
#include "company/tax_data.h"
#include "company/users_table.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/opening.h"
#include "parties/places/municipalities.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/fiscal/cfop.h"
#include "startup/entry/table_folders.h"
#include "support/installation.h"

static const QString companyFolder = "C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA;

TEST(FirstInstallation, IsReadyToWorkIn) {
    Installation host;  // another one beside it, and the state of a program's start
    ASSERT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    EXPECT_EQ(files::list("C:\\*", files::Entries::Folders), QStringList({"DADOS", "ZUNO"}));
    ASSERT_TRUE(files::setCurrentFolder(companyFolder));
    OBR_ACHA_DIRETORIOS();
    EXPECT_EQ(znGERAL.KDIR_RAIZCOMDRIVE, "C:\\ZUNO");

    DMARQUIVOS.TBARQINS.setFolder(".");
    ASSERT_TRUE(ABRE_SEM_INDICE(DMARQUIVOS.TBARQINS, OpenMode::Shared));
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("VERSAO"), znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("FLAG_FAT").mid(34, 4), "SSSS");
    ARQ_PREPARA_CAMINHO();
    PREPENDENTRADA(DMARQUIVOS.TBZUNOEMPR, TiniTRATA(iniZUNOINST).LEITURA_INI("EMPRESAS", "DIRTABEMP"));
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) {
        const CatalogueEntry& entry = TBNOMEARQ(number);
        Table* table = entry.file.isEmpty() ? nullptr : DataModule::find(entry.file);
        if (!table || entry.key1.isEmpty()) continue;
        EXPECT_TRUE(ABRE_COM_INDICE(*table, OpenMode::Shared)) << entry.file.toStdString();
    }
    EXPECT_EQ(DMCONTAS.TBCONTAMUN.recordCount(), 5571U);
    for (const char* city : {"SÃO PAULO", "CAMPINAS"}) {
        Installation::change("EMPREINS", {{"CIDADEINS", city}, {"ESTADOINS", "SP"}});
        EXPECT_TRUE(VALIDA_IBGEdoMUNICIPIOdaEMPRESA()) << city;
    }
    EXPECT_EQ(DMESTOQUE.TBESTOQtri.count(), 99U);
    ASSERT_TRUE(DMLIVROS.TBLIVROFIS.seek("5.102"));
    EXPECT_EQ(DMLIVROS.TBLIVROFIS.text("OPERAFIS") + DMLIVROS.TBLIVROFIS.text("NATUREFIS"),
              "VVenda de mercadoria");
    Table& cfops = DMLIVROS.TBLIVROFIS;
    for (cfops.first(); !cfops.atEnd(); cfops.next()) {
        EXPECT_EQ(cfops.text("NOMEFIS").startsWith("Devolução"), cfops.text("OPERAFIS") == "D")
            << cfops.text("CODIGOFIS").toStdString() << ": the authority wants returns to be sent as such";
        EXPECT_EQ(ABREFLAG(flg01EMITDUPFIS) == "S", cfops.text("MATBASFFIS") == "+")
            << cfops.text("CODIGOFIS").toStdString() << ": trade bills are for what is charged";
        if (cfops.text("NATUREFIS").startsWith("Fornecimento"))
            EXPECT_EQ(cfops.text("MATBASFFIS"), "+") << "members pay for what their cooperative supplies";
        if (cfops.text("NATUREFIS") == "Remessa com fim de exportação")
            EXPECT_EQ(cfops.text("MATBASFFIS"), "+") << "the trading company pays for what it will export";
        if (cfops.text("NATUREFIS") == "Industrialização para outra empresa")
            EXPECT_EQ(ABREFLAG(flg11MOVESTFIS), "I") << "the work is in no stock, the material is";
    }
    // What the notes of one deal bring into the stock together, and how often they charge for it.
    struct Deal {
        const char* notes;
        int pieces, charges;
    };
    for (const auto& [notes, pieces, charges] : {Deal{"5.904 5.104", -1, 1},
                                                 {"5.904 5.405", -1, 1},
                                                 {"5.415 5.104", -1, 1},
                                                 {"5.914 5.102", -1, 1},
                                                 {"5.914 5.104", -1, 1},
                                                 {"5.917 5.113", -1, 1},
                                                 {"6.917 6.114", -1, 1},
                                                 {"5.923 5.119", -1, 1},
                                                 {"5.924 5.122", -1, 1},
                                                 {"5.922 5.117", -1, 1},
                                                 {"5.905 5.106", -1, 1},
                                                 {"5.415 5.405", -1, 1},
                                                 {"5.657 5.656", -1, 1},
                                                 {"5.663 5.655", -1, 1},
                                                 {"5.504 1.505 7.504", -1, 1},
                                                 {"7.552", -1, 1},
                                                 {"5.456", 0, 1},
                                                 {"7.501 3.503", 0, 0},
                                                 {"5.551 1.553", 0, 0},
                                                 {"5.352 1.206", 0, 0},
                                                 {"1.917 1.113", 1, 0},
                                                 {"1.923 1.121", 1, 0},
                                                 {"1.122 1.925", 1, 0},
                                                 {"1.126 5.210", 0, 0},
                                                 {"1.905 5.907 5.923", 0, 0},
                                                 {"1.923 1.934 5.907", 0, 0},
                                                 {"1.663 5.665 5.666", 0, 0}}) {
        int moved = 0, charged = 0;
        for (const QString& code : QString(notes).split(' ')) {
            ASSERT_TRUE(cfops.seek(code));
            const QString base = cfops.text("MATBASFFIS");
            if (ABREFLAG(flg11MOVESTFIS) != "N") moved += code < "5" ? 1 : -1;
            charged += (base == "+") - (base == "-");
        }
        EXPECT_EQ(moved, pieces) << notes;
        EXPECT_EQ(charged, charges) << notes;
    }
    EXPECT_TRUE(DMCONTAS.TBCONTABAN.seek("237"));
    EXPECT_TRUE(DMCONTAS.TBCONTATCO.seek("REC")) << "contracts can't be billed without";
    TdupLAYOUT tradeBill;
    tradeBill.LAY_DUPPREPVARIAVEIS();
    EXPECT_EQ(tradeBill.packed(), layoutForPlainPaper().packed());
    EXPECT_EQ(tradeBill.GER_PULADUP, 66);
    ASSERT_TRUE(DMLIVROS.TBLIVROIRF.seek("5952"));
    EXPECT_DOUBLE_EQ(DMLIVROS.TBLIVROIRF.number("ALIRETIRF"), 4.65);

    ASSERT_TRUE(ABRE_NAO_TEM_INDICE(DMARQUIVOS.TBZUNOPUSU, OpenMode::Shared));
    EXPECT_FALSE(ZUNOPUSU_TEM_SENHA());
    const QString rights = DMARQUIVOS.TBZUNOPUSU.rawText("ACESSOUSU");
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function)
        EXPECT_TRUE(FLAGtoRIGHT(function, rights[function - 1])) << function;

    ASSERT_TRUE(ABRE_NAO_TEM_INDICE(DMARQUIVOS.TBEMPREINS, OpenMode::Shared));
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    EXPECT_EQ(znGERAL.KNFEmAMBIENTE, "N");
    EXPECT_EQ(DMARQUIVOS.TBEMPREINS.text("LOCALBACK"), "C:\\ZUNOBACK\\EMPRESA1");
    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    EXPECT_DOUBLE_EQ(taxes.ALIQPISRET, 0.65);
}

TEST(FirstInstallation, LeavesWhatIsThereAlone) {
    Installation host;
    files::makeFolder("C:\\ZUNO\\EMP01");
    EXPECT_FALSE(makeFirstInstallation("C:\\ZUNO"));
    EXPECT_EQ(files::list("C:\\ZUNO\\*"), QStringList("EMP01"));
    EXPECT_TRUE(files::list("C:\\ZUNO\\EMP01\\*").isEmpty());
}

TEST(FirstInstallation, AKilledStartLeavesNone) {
    Installation host;
    files::makeFolder("C:\\ZUNO");  // empty
    const pid_t station = fork();
    if (station == 0) {
        makeFirstInstallation("C:\\ZUNO");
        std::_Exit(0);
    }
    int status = 0;
    const auto madeTables = [] {
        const QStringList work = files::list("C:\\NOVAINST*");
        return work.isEmpty()
                   ? 0
                   : files::list("C:\\" + work.first() + "\\" + KDIR_PRIMEIRA_EMPRESA + "\\*").size();
    };
    while (madeTables() < 20 && waitpid(station, &status, WNOHANG) == 0) usleep(1000);
    kill(station, SIGKILL);
    waitpid(station, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    EXPECT_TRUE(files::list("C:\\ZUNO\\*").isEmpty());
    EXPECT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    EXPECT_TRUE(files::fileExists(companyFolder + "\\FATURINS.DBF"));
}
