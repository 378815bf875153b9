#include "framework/tables/upkeep/index_rebuild.h"

#include "framework/state/ini.h"
#include "framework/tables/catalogue.h"
#include "platform/files/file_operations.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class IndexRebuild : public testing::Test {
  protected:
    // The tables that are always rebuilt, and what the test adds.
    explicit IndexRebuild() {
        company.create(
            {"ZUNOEMPR", "ZUNOPLAY", "ZUNOPTXT", "ZUNOPUSU", "ZUNOUEMP", "ZUNOULOG", "CONTAMUN", "LIVROEST"});
    }
    // A table with one record of two deleted.
    void createWithDeletion(const QString& name, const char* column) {
        company.create({name});
        Table table(Installation::folder() + name + ".DBF");
        ASSERT_TRUE(table.open());
        for (const char* value : {"1", "2"}) {
            table.append();
            table.set(column, value);
            table.post();
        }
        ASSERT_TRUE(table.remove());
    }
    static int records(const QString& file) {
        Table table(Installation::folder() + file);
        EXPECT_TRUE(table.open());
        return int(table.recordCount());
    }

    Installation company;
    TestUser user;
};

TEST_F(IndexRebuild, PacksAndIndexesTheModulesTables) {
    createWithDeletion("FATURPED", "NUMEROPED");
    files::removeFile(Installation::folder() + "FATURPED.CDX");
    user.answer("Esta opção, irá Reorganizar", "Sim");
    user.answer("concluída com sucesso");
    ARQ_INDEXA_GERAL(opcCOM_CONFIRMACAO, idxREORGANIZA_TODOS);
    EXPECT_EQ(records("FATURPED.DBF"), 1);
    company.open({"FATURPED"});
    DMFATURA.TBFATURPED.setTag("FATURPED2");
    EXPECT_EQ(DMFATURA.TBFATURPED.tags().size(), Structure::expected("FATURPED")->tags.size());
    EXPECT_EQ(TiniTRATA(iniZUNOINST).LEITURA_INI("ARQUIVOS", "FATURA"), "9");
}

TEST_F(IndexRebuild, MarkedRunsTouchOnlyWhatHadDeletions) {
    createWithDeletion("FATURPED", "NUMEROPED");
    createWithDeletion("CONTABAN", "BANCO");
    createWithDeletion("LIVRON03", "NUMNOTADOC");
    createWithDeletion("LIVRON04", "NUMNOTADOC");
    TBZNTABELAS(DMFATURA.TBFATURPED.number()).ISTEVEEXCLUSAO = true;
    TBDELEMESES[3] = true;
    company.open({"FATURPED"});
    REORGANIZACAOdeARQUIVOS_MARCADOS();
    EXPECT_EQ(records("FATURPED.DBF"), 1);
    EXPECT_EQ(records("CONTABAN.DBF"), 2);
    EXPECT_EQ(records("LIVRON03.DBF"), 1);
    EXPECT_EQ(records("LIVRON04.DBF"), 2);
    EXPECT_FALSE(TBZNTABELAS(DMFATURA.TBFATURPED.number()).ISTEVEEXCLUSAO);
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.fileName(), "LIVRON01.DBF");
}

TEST_F(IndexRebuild, TablesInUseAreNamedAndNoSuccessIsClaimed) {
    const QStringList used = {"CONTABAN", "CONTACLI", "CONTAFOR", "CONTAMOE", "CONTATCO", "CONTATCC"};
    company.create(used);
    company.create({"FATURPED"});
    Installation::Station other([&](Installation::Station& station) {
        company.open(used);
        station.stay();
    });
    user.answer("Esta opção, irá Reorganizar", "Sim");
    user.answer("- Entre outros (no total: 6)");
    ARQ_INDEXA_GERAL(opcCOM_CONFIRMACAO, idxREORGANIZA_TODOS);
    EXPECT_EQ(user.messages().last().count("\n   - "), 6);
}

TEST_F(IndexRebuild, ADamagedTableKeepsNoOtherFromItsIndex) {
    company.create({"CONTABAN", "FATURPED"});
    ASSERT_TRUE(files::writeFile(Installation::folder() + "CONTABAN.DBF", {}));
    ASSERT_TRUE(files::removeFile(Installation::folder() + "FATURPED.CDX"));
    user.answer("Esta opção, irá Reorganizar", "Sim");
    user.answer("CONTABAN - Cadastro de Bancos: O arquivo não é uma tabela ou está danificado.");
    ARQ_INDEXA_GERAL(opcCOM_CONFIRMACAO, idxREORGANIZA_TODOS);
    EXPECT_TRUE(files::fileExists(Installation::folder() + "FATURPED.CDX"));
}

TEST_F(IndexRebuild, NoChangesNothing) {
    createWithDeletion("CONTABAN", "BANCO");
    user.answer("Esta opção, irá Reorganizar", "Não");
    ARQ_INDEXA_GERAL(opcCOM_CONFIRMACAO, idxREORGANIZA_TODOS);
    EXPECT_EQ(records("CONTABAN.DBF"), 2);
    EXPECT_EQ(TiniTRATA(iniZUNOINST).LEITURA_INI("ARQUIVOS", "FATURA"), "");
}

}  // namespace
