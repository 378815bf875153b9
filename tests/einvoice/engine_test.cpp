// Messages, keys, addresses and files: what needs no authority.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/note_key.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/engine/xml_store.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/text/states.h"
#include "platform/files/file_operations.h"
#include "support/installation.h"

using namespace TchaveNfeTRATA;
using namespace TznxmlTRATA;
using testing::EndsWith;
using testing::HasSubstr;

static const QString key1234 = "35240511222333000181550010000012341070012342";

TEST(XmlMessage, GroupsAndTagsGoToTheEndOfTheLastElementOfTheirName) {
    XmlMessage message;
    message.XML_INICIALIZA_MENSAGEM("<Rps v=\"1\"></Rps>");
    message.INCLUSAOdeGRUPOnoXML("004_LIXORps", "A01_Rps", "Id=\"1\"");
    message.INCLUSAOdeTAGnoXML("X_Y_Z", tptagOBRIGATORIO, "  ");
    message.INCLUSAOdeGRUPOnoXML("lost", "nowhere");
    for (const char* number : {"", "0", "0.00", "0,00", "0.01"})
        message.INCLUSAOdeTAGnoXML("n", tptagOPCIONALNUMERICO, number);
    message.ATUALIZA_ULTIMO_GRUPO_XML("Rps");
    message.INCLUSAOdeTAGnoXML("empty", tptagOPCIONALSTRING, "\r\n");
    message.INCLUSAOdeTAGnoXML("t", tptagOPCIONALSTRING, " Ação & Cia\r\nLIXORps\t</t> CABO <5M");
    message.INCLUSAOdeTAGnoXML("cut", tptagOBRIGATORIO, "A<B CD", 4);
    message.XML_ELIMINA_REDUNCANCIA("Rps");
    EXPECT_EQ(message.XML_TXTGERAL,
              "<Rps v=\"1\"><Rps Id=\"1\"><Y_Z></Y_Z><n>0.01</n></Rps>"
              "<t>Acao e Cia LIXORps &lt;/t&gt; CABO &lt;5M</t><cut>A&lt;B</cut></Rps>");
}

TEST(AccessKey, IsMadeOfTheCompanyAndTheNote) {
    Installation company({"EMPREINS"});
    company.change("EMPREINS", {{"CGCINS", "11222333000181"}, {"ESTADOINS", "SP"}});
    company.open();
    znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 = "6.81.07";
    const QDate may(2024, 5, 17);
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("1", may, 1234), key1234);
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("U", may, 12), "35240511222333000181550010000000121070000120");
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("001", may, 8), "35240511222333000181550010000000081070000080");
    const struct {
        const char* release;
        int number;
        QString code;
    } codes[] = {{"07", 1234567, "07234567"},  {"00", 1234, "00001235"},  // never the note's own number
                 {"12", 12345678, "12345679"}, {"11", 111111, "11111112"},
                 {"99", 999999, "00000001"},   {"89", 12345, "89012346"}};
    for (const auto& [release, number, code] : codes) {
        znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 = QString("6.81.") + release;
        EXPECT_EQ(GERACAOdoCODIGO_cNF(number), code);
    }

    znGERAL.KNFEmMODOdeEMISSAO = "3";
    EXPECT_EQ(TIPOdeEMISSAOdaCHAVE(GERACAOdaCHAVEdeACESSO("1", may, 8)), "6");
    EXPECT_EQ(TIPOdeEMISSAO("PR"), "7");
}

TEST(AccessKey, ATypedOneIsHeldAgainstItsDocument) {
    const struct {
        QString key;
        int number;
        QDate issued;
        const char* fault;
    } cases[] = {{"", 0, {}, "NÃO FOI INFORMADA"},
                 {key1234.left(43), 0, {}, "44 DÍGITOS"},
                 {key1234, 1235, {2024, 6, 1}, "NÃO PERTENCE AO NÚMERO"},
                 {key1234, 1234, {2024, 6, 1}, "01/06/2024 - Chave de acesso: 2405"},
                 {key1234.left(43) + '3', 0, {}, "Digito calculado: 2 - Chave de acesso: 3"}};
    for (const auto& [key, number, issued, fault] : cases) {
        EXPECT_FALSE(NFe_CONSISTE_CHAVEdeACESSO(key, number, "M57", issued));
        EXPECT_THAT(KMENS_GERAL.toStdString(), HasSubstr(fault));
        EXPECT_TRUE(NFe_CONSISTE_CHAVEdeACESSO(key, number, "M01", issued));
    }
    EXPECT_TRUE(NFe_CONSISTE_CHAVEdeACESSO(key1234, 1234, "M55", {2024, 5, 31}));
    EXPECT_EQ(NFe_EDITA_CHAVEdeACESSO(key1234), "35.2405.11222333000181.55.001.000001234.107001234-2");
}

TEST(ServiceAddresses, EveryStateHasItsServicesAndTheInstallationMayMoveThem) {
    const Installation company;
    for (const State& state : kStates)
        for (const bool contingency : {false, true})
            for (const char* service : {"authorisation", "receipt", "situation", "event", "status"}) {
                const QString authority = AUTORIZADORdoESTADO(state.code.toString(), contingency);
                const QString production = ENDERECOdoSERVICO(authority, "P", service),
                              test = ENDERECOdoSERVICO(authority, "H", service);
                EXPECT_TRUE(production.startsWith("https://") && test.startsWith("https://") &&
                            production != test)
                    << qPrintable(authority) << ' ' << service;
            }
    ASSERT_TRUE(files::makeFolder(DIRETORIOdasCERTIFICADORAS()));
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), "SP\ttest  status https://novo.example/status\r\n"));
    EXPECT_EQ(ENDERECOdoSERVICO("SP", "H", "status"), "https://novo.example/status");
    EXPECT_THAT(ENDERECOdoSERVICO("SP", "P", "status").toStdString(), EndsWith("nfestatusservico4.asmx"));

    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("INSTEMPRESA", "URLdeSERVICO", "https://prefeitura.example/ws");
    znGERAL.vtCODIGOdoIBGEdaEMPRESA = "3532009";
    TznNFEMeNFES services;
    services.PREPARA_WEBSERVICESdaPREFEITURA();
    EXPECT_EQ(services.KNFeS_URL_WEB_SERVICE_PADRAO + ' ' + services.KVERSAOSOAP,
              "https://prefeitura.example/ws 1.1");
}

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
    const QString otherKey = QString(key1234).replace(22, 3, "900");
    const auto note = [](const QString& key) {
        return "<infNFe Id=\"NFe" + key + "\"><tpAmb>1</tpAmb>ç</infNFe>";
    };
    const QString first = write("procNFe", "001234", note(key1234)),
                  second = write("procNFe", "001234", note(otherKey));
    EXPECT_EQ(write("procNFe", "001234", note(otherKey)), second);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(key1234, msgSEM_MENSAGEM), first);
    EXPECT_EQ(LOCALIZA_NOTA_AUTORIZADA(otherKey, msgSEM_MENSAGEM), second);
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

TEST(Answers, TagsAndStatusCodesAreTakenWhole) {
    const QString answer = "<ret><cStat>104</cStat><protNFe v=\"4\"><cStat>100</cStat></protNFe><open>";
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "AR05_cStat"), "104");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "cStat", extxmlSEMaTAG, dirpesqDIREITAparaESQUERDA), "100");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG),
              "<protNFe v=\"4\"><cStat>100</cStat></protNFe>");
    EXPECT_EQ(EXTRACAOdeTAGdoXML(answer, "open", extxmlCOMaTAG), "");
    for (const char* date : {"<dEmi>2024-05-17</dEmi>", "<dhEmi>2024-05-17T23:59:59-03:00</dhEmi>"})
        EXPECT_EQ(EXTRAE_DATAdeEMISSAO(date), QDate(2024, 5, 17));
    EXPECT_TRUE(STATUSestaNaLISTA("151", KCODIGOSdosSTATUSdeCANCELAMENTO));
    for (const char* code : {"", "15", "135"})
        EXPECT_FALSE(STATUSestaNaLISTA(code, KCODIGOSdosSTATUSdeCANCELAMENTO));
}
