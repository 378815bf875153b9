#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "framework/tables/catalogue.h"
#include "framework/tables/files.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

TEST(Catalogue, FindsTablesByTheirFiles) {
    EXPECT_EQ(ARQUIVO_IDENTIFICAseuNUMEROdeTAG("livron07.dbf"), 4);
    EXPECT_EQ(ARQUIVO_IDENTIFICAseuNUMEROdeTAG("CONTBL12"), 98);
    EXPECT_EQ(ARQUIVO_IDENTIFICAseuNUMEROdeTAG("CONTBL13"), 0);
    EXPECT_EQ(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(""), 0);
}

TEST(Files, RefusesNamesThatWillNotDo) {
    const struct {
        const char* name;
        const char* reason;  // what the message holds; empty: accepted
    } cases[] = {{"", ""},
                 {"RELAT.TXT", ""},
                 {"RELAT..TXT", "MAIS DE UM PONTO"},
                 {"RELAT.", "TERMINAR COM PONTO"},
                 {"1RELAT", "PRIMEIRA POSIÇÃO"},
                 {"RE LAT", "ESPAÇOS"},
                 {"RE*LAT", "CARACTERES ESPECIAIS"}};
    for (const auto& [name, reason] : cases) {
        KMENS_GERAL.clear();
        EXPECT_EQ(VALIDA_NOMEdeARQUIVO(name, arqtipoTXT), !*reason) << name;
        EXPECT_TRUE(KMENS_GERAL.contains(reason)) << name;
    }
    EXPECT_FALSE(VALIDA_NOMEdoDIRETORIO("C:\\DADOS.2015", dirDIRETORIO_COMPLETO, tpinfOPCIONAL));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Caracter encontrado: .\r\nDiretório informado: C:\\DADOS.2015"));
}

TEST(Files, RenamesBesideATakenName) {
    QTemporaryDir folder;
    files::useInstallation(folder.path());
    ASSERT_TRUE(files::writeFile("C:\\A.TXT", "a") && files::writeFile("C:\\LOG.TXT", "b"));
    EXPECT_TRUE(OBR_RENOMEIAARQ("C:\\A.TXT", "C:\\LOG.TXT", renoCOM_ALTERACAOdoDESTINO));
    EXPECT_EQ(files::readFile("C:\\LOG.TXT1"), "a");
    EXPECT_EQ(files::readFile("C:\\LOG.TXT"), "b");
    EXPECT_EQ(SIS_ADIR("TXT", "C:", ordCLASSIFICA), QStringList("LOG.TXT"));
}

}  // namespace
