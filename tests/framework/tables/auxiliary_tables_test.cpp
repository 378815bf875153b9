#include "framework/tables/auxiliary_tables.h"

#include "framework/tables/files.h"
#include "framework/tables/filters.h"
#include "framework/tables/sequential_reader.h"
#include "framework/tables/upkeep/table_copies.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

QStringList column(Table& table, const char* name) {
    QStringList values;
    for (bool found = table.first(); found; found = table.next()) values += table.text(name);
    return values;
}

class AuxiliaryTables : public testing::Test {
  protected:
    AuxiliaryTables() {
        for (const char* name : {"SANTOS", "ARARAS", "OLÍMPIA"})
            company.add("CONTAMUN", {{"CIDADEMUN", name}, {"ESTADOMUN", "SP"}, {"CODIBGEMUN", "35"}});
        company.open();
    }
    Installation company{{"CONTAMUN"}};
    Table& municipalities = DMCONTAS.TBCONTAMUN;
    TestUser user;
};

TEST_F(AuxiliaryTables, AreMadeFromColumnsAndVanish) {
    ASSERT_TRUE(files::makeFolder("C:\\ZUNOTEMP") && files::writeFile("C:\\ZUNOTEMP\\TABAUX1.DBF", ""));
    QFile abandoned(files::hostPath("C:\\ZUNOTEMP\\TABAUX1.DBF"));
    ASSERT_TRUE(abandoned.open(QIODevice::ReadWrite));
    abandoned.setFileTime(QDateTime::currentDateTime().addDays(-8), QFileDevice::FileModificationTime);
    QString path;
    {
        TauxTABELA work;
        work.ADDCAMPO("CODIGO", tipCHAR, 6);
        user.answer("TAMANHO DO NOME DO CAMPO É MAIOR QUE 10 CARACTERES");
        work.ADDCAMPO("TOTALGERAL1", tipNUME, 12, 2);
        ASSERT_TRUE(work.CRIATABELAfromMATRIZ("CODIGO"));
        path = work.oARQAUX.path();
        EXPECT_FALSE(work.VERIFICA_SE_TEM_REGISTROS(msgSEM_MENSAGEM));
        for (const char* code : {"B", "C", "A"})
            Installation::add(work.oARQAUX, {{"CODIGO", code}, {"TOTALGERAL", 1234.5}});
        EXPECT_EQ(column(work.oARQAUX, "CODIGO"), QStringList({"A", "B", "C"}));
        work.CRIAINDICE("STR( TOTALGERAL, 12 )+CODIGO");
        EXPECT_EQ(work.oARQAUX.number("TOTALGERAL"), 1234.5);
        work.LIMPA_AUXILIAR();
        user.answer("NENHUM REGISTRO DISPONÍVEL");
        EXPECT_FALSE(work.VERIFICA_SE_TEM_REGISTROS(msgCOM_MENSAGEM));
    }
    EXPECT_FALSE(tableExists(path));
    EXPECT_TRUE(files::list(path.section('\\', 0, -2) + "\\*").isEmpty());
}

TEST_F(AuxiliaryTables, CopyOthersInWholeOrInPart) {
    TauxTABELA copy;
    ASSERT_TRUE(copy.COPIATABELA(municipalities, "CODIBGEMUN+CIDADEMUN", "COPIA"));
    EXPECT_EQ(column(copy.oARQAUX, "CIDADEMUN"), QStringList({"ARARAS", "OLÍMPIA", "SANTOS"}));
    municipalities.close();
    TauxTABELA model;
    ASSERT_TRUE(model.CRIATABELAfromMODELO(municipalities, ""));
    EXPECT_FALSE(municipalities.isOpen());
    EXPECT_EQ(model.oARQAUX.columns(), copy.oARQAUX.columns());
    EXPECT_FALSE(model.VERIFICA_SE_TEM_REGISTROS(msgSEM_MENSAGEM));
    ASSERT_TRUE(copy.APPENDFROM_AUXILIAR(model.oARQAUX));
    EXPECT_EQ(model.oARQAUX.count(), 3u);

    TauxTABELA list, rebuilt, extended;
    ASSERT_TRUE(list.CRIATABELAcomESTRUTURA(model.oARQAUX, ""));
    EXPECT_EQ(list.oARQAUX.text("FIELD_NAME") + list.oARQAUX.text("FIELD_TYPE"), "CIDADEMUNC");
    ASSERT_TRUE(rebuilt.CRIATABELAfromESTRUTURA(list.oARQAUX, ""));
    EXPECT_TRUE(ARQ_IS_ESTRUTURAS_IGUAIS(rebuilt.oARQAUX, model.oARQAUX));
    Installation::add(list.oARQAUX, {{"FIELD_NAME", "ATIVO"}, {"FIELD_TYPE", "L"}});
    ASSERT_TRUE(extended.CRIATABELAfromESTRUTURA(list.oARQAUX, ""));
    EXPECT_EQ(extended.oARQAUX.columns().last(), (Column{"ATIVO", ColumnType::Logical, 1, 0}));
}

TEST_F(AuxiliaryTables, TemporaryOrdersGiveTheFormerOneBack) {
    {
        TindauxCRIACAO orders;
        orders.CRIACAO_INDICE(municipalities, "ESTADOMUN+SUBSTR( CIDADEMUN, 2, 5 )", tpcriaINDICE_REPETITIVO);
        EXPECT_EQ(column(municipalities, "CIDADEMUN"), QStringList({"SANTOS", "OLÍMPIA", "ARARAS"}));
        orders.CRIACAO_INDICE(municipalities, "CIDADEMUN", tpcriaINDICE_REPETITIVO);
        EXPECT_EQ(municipalities.text("CIDADEMUN"), "ARARAS");
        EXPECT_EQ(municipalities.tags().size(), Structure::expected("CONTAMUN")->tags.size() + 1);
    }
    EXPECT_EQ(municipalities.tag(), "CONTAMUN");
    EXPECT_TRUE(municipalities.seek("SANTOS", "SP"));
}

TEST_F(AuxiliaryTables, FiltersAreJoined) {
    TtrataFILTER filter;
    filter.AADD_FILTER("ESTADOMUN = 'SP'");
    filter.AADD_FILTER("CIDADEMUN > " + Table::quoted("P"));
    EXPECT_EQ(filter.KFILTER_AUXILIAR, "ESTADOMUN = 'SP' AND CIDADEMUN > " + Table::quoted("P"));
    TtrataFILTER::FILTER_ATIVA(municipalities, filter.KFILTER_AUXILIAR);
    EXPECT_EQ(municipalities.text("CIDADEMUN"), "SANTOS");
    TtrataFILTER::FILTER_DESATIVA(municipalities);
    EXPECT_EQ(municipalities.count(), 3u);
    filter.AADD_FILTER("");
    EXPECT_EQ(filter.KFILTER_AUXILIAR, "");
    EXPECT_EQ(TtrataFILTER::LIMPEZAdoFILTRO("CAIXA \"D'AGUA\""), "CAIXA DAGUA");
}

// As the readers of orders and commitments are made.
class MunicipalityReader : public TarqSKIPGERAL {
  public:
    bool start(const QString& filter) {
        oARQparaSKIPGERAL = &DMCONTAS.TBCONTAMUN;
        KFILTROSKIP = filter;
        return SKPGERAL_INICIA_LEITURAdoARQUIVO();
    }
};

TEST_F(AuxiliaryTables, ReadersLeaveNoFilterAndHideNothingFromOthers) {
    ASSERT_TRUE(municipalities.seek("ARARAS", "SP") && municipalities.remove());
    const DeletedRecordsVisible forOthers;
    {
        MunicipalityReader reader;
        EXPECT_FALSE(reader.start("ESTADOMUN = 'RJ'"));
        reader.SKPGERAL_APRESENTA_OS_DELETADOS();
        EXPECT_TRUE(reader.start("CIDADEMUN < 'B'"));
        reader.KFILTROSKIP = "for the table that would come next";
    }
    EXPECT_TRUE(Table::showsDeleted());
    EXPECT_EQ(municipalities.count(), 3u);
}

TEST_F(AuxiliaryTables, HistoryIsReadOnlyForTimesBeforeTheCleanUp) {
    company.create({"FATURINS"});
    company.open({"FATURINS"});
    company.change("FATURINS", {{"LIMPCOMP", "05/03/2026MARIA     31/12/2024"}});
    TmanLIMPEZAARQINS cleanup;
    EXPECT_TRUE(cleanup.ARQ_PRECISA_LER_HISTORICO(QDate()));
    EXPECT_TRUE(cleanup.ARQ_PRECISA_LER_HISTORICO(QDate(2024, 12, 30)));
    EXPECT_FALSE(cleanup.ARQ_PRECISA_LER_HISTORICO(QDate(2024, 12, 31)));
    EXPECT_EQ(cleanup.KARQ_USUARIOdaLIMPEZA, "MARIA");
}

TEST_F(AuxiliaryTables, FilesAreAppendedWithTheirDeletedRecords) {
    ASSERT_TRUE(municipalities.first() && municipalities.remove());
    TauxTABELA model;
    ASSERT_TRUE(model.CRIATABELAfromMODELO(municipalities, ""));
    EXPECT_TRUE(ARQ_APPENDFROM(model.oARQAUX, "CONTAMUN.DBF", arqtipoTABELAGERAL));
    EXPECT_EQ(vtTOTREGANEXADOS, 3);
    EXPECT_EQ(model.oARQAUX.count(), 2u);
    EXPECT_EQ(model.oARQAUX.recordCount(), 3u);

    ASSERT_TRUE(files::writeFile("LINHAS.TXT", "UM\r\n\r\nTR\xCAS\r\n"));
    TauxTABELA lines;
    lines.ADDCAMPO("DADOS1", tipCHAR, 20);
    ASSERT_TRUE(lines.CRIATABELAfromMATRIZ(""));
    EXPECT_TRUE(ARQ_APPENDFROM(lines.oARQAUX, "LINHAS.TXT", arqtipoTXT));
    EXPECT_EQ(column(lines.oARQAUX, "DADOS1"), QStringList({"UM", "", "TRÊS"}));
    user.answer("NÃO FOI POSSÍVEL COPIAR OS DADOS DO ARQUIVO: NADA.TXT");
    EXPECT_FALSE(ARQ_APPENDFROM(lines.oARQAUX, "NADA.TXT", arqtipoTXT));
}

TEST(Indexes, AreDeletedWithoutTheirTableWhichStillOpensAlone) {
    Installation company({"CONTAARE"});
    const Table& areas = DMCONTAS.TBCONTAARE;
    const QString index = company.folder() + "CONTAARE.ADI";
    company.add("CONTAARE", {{"CODIGOARE", "1"}});
    ASSERT_TRUE(files::fileExists(index));
    ARQ_DELETEINDICE(areas);
    EXPECT_FALSE(files::fileExists(index));
    {
        TauxTABELA alone;
        ASSERT_TRUE(alone.ABRETABELAAUX(areas.path()));
        EXPECT_TRUE(alone.VERIFICA_SE_TEM_REGISTROS(msgSEM_MENSAGEM));
    }
    EXPECT_TRUE(files::fileExists(areas.path()));  // only what it has made is temporary
    EXPECT_FALSE(OBR_DELETEtoLIXEIRA(index));
}

}  // namespace
