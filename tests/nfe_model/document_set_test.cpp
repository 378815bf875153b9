#include "nfe_model/document_set.h"

#include <QTemporaryDir>

#include "nfe_model/errors.h"
#include "nfe_model/text_utilities.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

TEST(DocumentSettings, valuesOutOfRangeAreMended) {
    TConfiguracoes settings;
    EXPECT_EQ(settings.Geral.FormaEmissaoCodigo(), 1);
    settings.Geral.FormaEmissao = teSVCAN;
    settings.Geral.ModeloDF = moNFCe;
    EXPECT_EQ(settings.Geral.FormaEmissaoCodigo(), 6);
    EXPECT_EQ(settings.Geral.ModeloDFCodigo(), 65);
    settings.Geral.setFormatoAlerta("nada");
    EXPECT_EQ(settings.Geral.FormatoAlerta(), defaultAlertFormat);
    settings.Geral.setFormatoAlerta("%MSG%");
    EXPECT_EQ(settings.Geral.FormatoAlerta(), "%MSG%");

    TWebServicesConf& services = settings.WebServices;
    EXPECT_EQ(services.AmbienteCodigo(), 2);
    EXPECT_THROW(services.setUF("XX"), ENFeException);
    EXPECT_EQ(services.UF(), "SP");
    EXPECT_EQ(services.UFCodigo(), 35);
    services.setIntervaloTentativas(500);
    services.setTentativas(-3);
    EXPECT_EQ(services.IntervaloTentativas(), 1000U);
    EXPECT_EQ(services.Tentativas(), 5);

    TCasasDecimais places;
    places.setvUnCom(4);
    places.setqCom(5);
    EXPECT_EQ(places.vUnCom(), 4);
    EXPECT_EQ(places.qCom(), 2);
    places.setvUnCom(11);
    EXPECT_EQ(places.vUnCom(), 2);
}

class DocumentFiles : public testing::Test {
  protected:
    void SetUp() override { files::setRoots({{"C:", folder.path()}}); }
    QTemporaryDir folder;
};

TEST_F(DocumentFiles, savesInTheFolderOfTheNameOrTheGivenOne) {
    TGeralConf settings;
    settings.Save("nota.xml", "<a>ção</a><-><->\n<b/>", "C:\\XML\\2021");
    EXPECT_EQ(files::readFile("C:\\XML\\2021\\nota.xml"), QString("<a>ção</a>\r\n<b/>\r\n").toUtf8());
    settings.Save("C:\\OUTRA\\nota.xml", "<a/>", "C:\\XML");
    EXPECT_TRUE(files::fileExists("C:\\OUTRA\\nota.xml"));
    EXPECT_THROW(settings.Save("nota.xml", "<a/>", "Q:\\NADA"), ENFeException);
}

TEST_F(DocumentFiles, eachNoteOfAFileHasItsOwnItemsAndProtocol) {
    QString text = "<lote>";
    for (const QString series : {"1", "2"}) {
        const QString key = series.repeated(44);
        text +=
            "<NFe><infNFe Id=\"NFe" + key + "\" versao=\"4.00\"><ide><serie>" + series + "</serie></ide>" +
            QString("<det nItem=\"1\"><prod><cProd>P</cProd></prod></det>").repeated(2) + "</infNFe></NFe>";
        if (series == "2")
            text += "<protNFe><infProt><chNFe>" + key + "</chNFe><nProt>7</nProt></infProt></protNFe>";
    }
    ASSERT_TRUE(files::writeFile("C:\\LOTE.XML", (text + "</lote>").toUtf8()));
    TNFeComponente documents;
    documents.NotasFiscais.LoadFromFile("C:\\LOTE.XML");
    ASSERT_EQ(documents.NotasFiscais.Count(), 2);
    for (int index = 0; index < 2; ++index) {
        const TNFe& note = documents.NotasFiscais[index].NFe;
        EXPECT_EQ(note.Ide.serie, index + 1);
        EXPECT_EQ(note.Det.size(), 2U);
        EXPECT_EQ(note.procNFe.nProt, index ? "7" : "");
    }
}

TEST_F(DocumentFiles, textIsAddedToAFile) {
    EXPECT_TRUE(AnexarEmArquivo("C:\\A.TXT", "é", false, true));
    EXPECT_TRUE(AnexarEmArquivo("C:\\A.TXT", "b", true, false));
    EXPECT_EQ(files::readFile("C:\\A.TXT"), QByteArray("\xE9\r\nb"));
    EXPECT_TRUE(HaArquivosNaMascara("C:\\*.TXT"));
    EXPECT_FALSE(HaArquivosNaMascara("C:\\*.XML"));
    EXPECT_EQ(ObterFuncaoDeBiblioteca("no_such_library", "function"), nullptr);
}

TEST_F(DocumentFiles, printoutWritesWhereItsDocumentsAreSaved) {
    TNFeComponente documents;
    TNFeDANFEClass printout;
    EXPECT_EQ(printout.PathPDF(), "");
    documents.Configuracoes.Geral.setPathSalvar("C:\\NOTAS");
    documents.setDANFE(&printout);
    EXPECT_EQ(printout.PathPDF(), "C:\\NOTAS\\");
    EXPECT_TRUE(files::folderExists("C:\\NOTAS"));
}

TEST(DocumentSet, printoutAndDocumentsKnowEachOther) {
    TNFeComponente documents;
    EXPECT_THROW(documents.NotasFiscais.Imprimir(), ENFeException);
    TNFeDANFEClass first;
    first.setNFeComponente(&documents);
    EXPECT_EQ(documents.DANFE(), &first);
    {
        TNFeDANFEClass second;
        documents.setDANFE(&second);
        EXPECT_EQ(first.NFeComponente(), nullptr);
        EXPECT_EQ(second.NFeComponente(), &documents);
    }
    EXPECT_EQ(documents.DANFE(), nullptr);
    EXPECT_THROW(first.ImprimirDANFE(), ENFeException);
}

TEST(DocumentModel, newDocument) {
    TNFe note;
    EXPECT_EQ(note.infNFe.Versao(), 2);
    EXPECT_EQ(note.infNFe.VersaoStr(), "versao=\"2.00\"");
    note.infNFe.setVersao(3.1);
    EXPECT_EQ(note.infNFe.VersaoStr(), "versao=\"3.10\"");
    EXPECT_EQ(note.Emit.CRT, crtRegimeNormal);
    EXPECT_EQ(note.Dest.EnderDest.nro, "SEM NUMERO");
    const char* fuels[][2] = {{"1", "01 - ALCOOL"},
                              {"01", "01 - ALCOOL"},
                              {"18", "18 - GASOLINA/ELETRICO"},
                              {"19", "19"},
                              {"0", "0"},
                              {"x", "x"}};
    for (const auto& row : fuels) {
        TveicProd vehicle;
        vehicle.tpComb = row[0];
        EXPECT_EQ(vehicle.CombDescricao(), row[1]);
    }
}

}  // namespace
