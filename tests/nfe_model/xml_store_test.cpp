#include "nfe_model/xml_store.h"

#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "support/installation.h"

using namespace TznxmlTRATA;
using testing::EndsWith;
using testing::HasSubstr;

static const QString key1234 = "35240511222333000181550010000012341070012342";

class XmlStore : public testing::Test {
  protected:
    XmlStore() { znGERAL.DATADIA = may; }

    QString write(const QString& kind, const QString& complement, const QString& content = "<a/>") {
        const QString folder = DIRETORIOdosGRAVADOS(may, tpdirCOMcriacaodoDIRETORIO);
        const QString file = NOMEparaGRAVACAO(folder, kind, complement, content, QTime(14, 3, 59));
        EXPECT_TRUE(files::writeFile(file, content.toUtf8()));
        return file;
    }
    QString find(const QString& kind, int order, int note, int sequence = 0) const {
        return LOCALIZA_XMLnoDIRETORIOdeGRAVADOS_GERAL(kind, may, order, note, sequence, msgSEM_MENSAGEM);
    }

    const QDate may{2024, 5, 17};
    Installation company;
};

TEST_F(XmlStore, RequestsOfAnOrderStandInTheOrderInWhichTheyWereSent) {
    const QString first = write("lote-env", "0001234-LOTE-0000002"),
                  next = write("lote-env", "0001234-135240");
    EXPECT_LT(first, next);
}

TEST_F(XmlStore, FilesAreFoundAgainByWholeNumbers) {
    EXPECT_EQ(write("recibo-env", "0001234"),
              "\\DADOS\\EMP01\\ZUNONFE\\LOG2024-05\\2024-05-17-14-03-59-0001234-recibo-env.xml");
    const QString again = write("recibo-env", "0001234");
    EXPECT_THAT(again.toStdString(), EndsWith("14-04-00-0001234-recibo-env.xml"));
    EXPECT_EQ(find("recibo-env", 1234, 0), again);

    const QString note = write("procNFe", "004321"), letter = write("procEventoNFe", "004321-CCe-02");
    EXPECT_THAT(note.toStdString(), EndsWith("\\NFeM-004321-procNFe.xml"));
    EXPECT_EQ(find("procNFe", 0, 4321), note);
    EXPECT_EQ(find("procEventoNFe", 0, 4321, 2), letter);
    write("CartaCe-env", "0001234-01");
    EXPECT_EQ(find("CartaCe-env", 1234, 0, 3), "");  // "-03-" is the minute

    const QString batch = write("lote-env", "0000007-351000012340000");
    EXPECT_EQ(LOCALIZA_XMLnoDIRETORIOdeGRAVADOSporRECIBO(may, "351000012340000", msgSEM_MENSAGEM), batch);
    EXPECT_EQ(find("lote-env", 1234, 0), "");
    EXPECT_THAT(KMENS_GERAL.toStdString(),
                HasSubstr("XML GRAVADOS.\r\nNo. do Pedido: 1234\r\nTipo de arquivo XML: lote-env"));
    EXPECT_THAT(write("ConsCad-env", "..\\11.222/0001").toStdString(),
                EndsWith("59-112220001-ConsCad-env.xml"));
}

TEST_F(XmlStore, ANoteOfAnotherSeriesNeverReplacesOneWithTheSameNumber) {
    const QString otherKey = QString(key1234).replace(22, 3, "900"),
                  withLetters = QString(key1234).replace(6, 14, "12ABC34501DE35");
    const auto note = [](const QString& key) {
        return "<infNFe Id=\"NFe" + key + "\"><tpAmb>1</tpAmb>ç</infNFe>";
    };
    const QString first = write("procNFe", "001234", note(key1234)),
                  second = write("procNFe", "001234", note(otherKey)),
                  third = write("procNFe", "001234", note(withLetters));
    EXPECT_EQ(write("procNFe", "001234", note(otherKey)), second);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(key1234, msgSEM_MENSAGEM), first);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(otherKey, msgSEM_MENSAGEM), second);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(withLetters, msgSEM_MENSAGEM), third);
    EXPECT_EQ(LEITURA_XMLtoTEXTO(first, msgSEM_MENSAGEM), note(key1234));
}

TEST_F(XmlStore, ANumberOfSevenDigitsIsFoundWholeAndAsOlderVersionsCutIt) {
    const QString key = QString(key1234).replace(25, 9, "001234567");
    const QString note = "<infNFe Id=\"NFe" + key + "\"><tpAmb>1</tpAmb></infNFe>";
    const QString old = write("procNFe", "234567", note);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(key, msgSEM_MENSAGEM), old);
    const QString whole = write("procNFe", "1234567", note);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(key, msgSEM_MENSAGEM), whole);
}

TEST_F(XmlStore, DocumentsReadInAreFoundByTheirContent) {
    const QString folder =
        GERACAOdeNOMEdoDIRETORIOparaXML("05/2024", tpdirLIDOpeloFISCAL, tpdirCOMcriacaodoDIRETORIO);
    EXPECT_EQ(folder, "\\DOCUMENTOS_XMLLIDOS\\EMP01\\MES2024_05");
    EXPECT_EQ(GERACAOdeNOMEdoDIRETORIOparaXML("05/2024", tpdirGRAVADOpeloCONTAS, tpdirSEMcriacaodoDIRETORIO),
              "\\DADOS\\EMP01\\CARTAOdeCREDITO\\LOG2024_05");
    ASSERT_TRUE(files::writeFile(folder + "\\a.xml", "<nfeProc><refNFe>" + key1234.toUtf8()));
    ASSERT_TRUE(files::writeFile(folder + "\\b.xml", "<nfeProc>A\xC7\xC3O\r\n<chNFe>" + key1234.toUtf8()));
    const QString found = LOCALIZA_XMLnoDIRETORIOdeLIDOS(key1234, "nfeProc", may, msgSEM_MENSAGEM);
    EXPECT_EQ(LEITURA_XMLtoTEXTO(found, msgSEM_MENSAGEM), "<nfeProc>AÇÃO<chNFe>" + key1234);
}

TEST_F(XmlStore, ADocumentIsReadByThePathOfItsElements) {
    const QString file =
        write("procNFe", "001234",
              "<nfeProc xmlns=\"n\"><versao>4</versao><NFe><infNFe Id=\"NFe1\"><ide><nNF>7</nNF>"
              "<fim><a><b>x&amp;y</b></a></fim></ide></infNFe></NFe></nfeProc>");
    EXPECT_TRUE(VERIFICAseXML_JA_PROCESSADO(file) && VERIFICAseNOTA_JA_PROCESSADA(file));
    EXPECT_FALSE(VERIFICAseNOTA_JA_CANCELADA(file));
    const auto note = LEITURA_XMLtoXMLDOCUMENTeTEXTO(file, msgSEM_MENSAGEM);
    ASSERT_TRUE(note);
    EXPECT_EQ(EXTRAE2(*note, "nfeProc", "XR02_versao"), "4");
    EXPECT_EQ(EXTRAE2(*note, "NFe", "versao"), "");
    EXPECT_EQ(EXTRAE4(*note, "nfeProc", "NFe", "infNFe", "ide"), "");
    EXPECT_EQ(EXTRAE5(*note, "nfeProc", "NFe", "infNFe", "ide", "B08_nNF"), "7");
    EXPECT_EQ(EXTRAE5(*note, "nfeProc", "NFe", "infNFe", "ide", "fim"), "<a><b>x&amp;y</b></a>");
    EXPECT_EQ(EXTRAE7(*note, "nfeProc", "NFe", "infNFe", "ide", "fim", "a", "b"), "x&y");
    const QString text = LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
    EXPECT_EQ(EXTRACAOdeTAGcomARVORE(text, "nfeproc,infnfe", "Id"), "NFe1");
    EXPECT_EQ(EXTRACAOdeTAGcomARVORE(text, "NFe,ide", "nNF"), "7");
    EXPECT_FALSE(LEITURA_XMLtoXMLDOCUMENTeTEXTO("C:\\GONE.XML", msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.contains("C:\\GONE.XML"));
}

TEST(XmlTexts, ATagIsTakenWhole) {
    const QString answer = "<ret><cStat>104</cStat><protNFe v=\"4\"><cStat>100</cStat></protNFe><open>";
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "AR05_cStat"), "104");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "cStat", extxmlSEMaTAG, dirpesqDIREITAparaESQUERDA), "100");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG),
              "<protNFe v=\"4\"><cStat>100</cStat></protNFe>");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "open", extxmlCOMaTAG), "");
    EXPECT_EQ(EXTRACAOdeTAGcomARVORE(answer, "PROTNFE, open", "cstat"), "100");
    // An answer of a million elements without an end is read once, not once for each.
    EXPECT_EQ(EXTRACAOdeTAGcomARVORE(QString("<open>").repeated(1'000'000), "open", "open"), "");
    for (const char* date : {"<dEmi>2024-05-17</dEmi>", "<dhEmi>2024-05-17T23:59:59-03:00</dhEmi>"})
        EXPECT_EQ(EXTRAE_DATAdeEMISSAO(date), QDate(2024, 5, 17));
}
