#include "nfe_model/xml_generator.h"

#include <QTemporaryDir>
#include "nfe_model/signature.h"
#include "nfe_model/xml_reader.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

struct FieldCase {
    TcnvTipoCampo type;
    int min, max, occurrences;
    QVariant value;
    QString xml;
    QString alert = {};
};

TEST(XmlGenerator, fieldsWithTheirAlerts) {
    const FieldCase cases[] = {
        {tcDe2, 1, 15, 1, 0.0, "<x>0.00</x>"},
        {tcDe2, 1, 15, 0, 0.004, ""},
        {tcDe10, 1, 5, 0, 0.0, ""},
        {tcDe2, 1, 15, 1, 1.005, "<x>1.01</x>"},
        {tcDe10, 1, 21, 1, 19.99, "<x>19.9900000000</x>"},
        {tcDe2, 1, 6, 1, 1234.5, "<x>1234.50</x>"},
        {tcDe2, 1, 6, 1, 12345.5, "<x>12345.50</x>", "Tamanho maior que o máximo permitido [12345.50]"},
        {tcInt, 8, 8, 1, 123, "<x>00000123</x>"},
        {tcInt, 8, 8, 1, 123456789, "<x>23456789</x>"},
        {tcStr, 1, 60, 1, " ", "<x/>", "Nenhum valor informado"},
        {tcStr, 0, 60, 1, "", "<x/>"},
        {tcStr, 1, 60, 0, "", ""},
        {tcStr, 1, 60, 0, "°", ""},
        {tcStr, 1, 60, 1, " São  João & <Cia> ", "<x>Sao Joao &amp; &lt;Cia&gt;</x>"},
        {tcStr, 2, 60, 1, "a", "<x>a</x>"},
        {tcStr, 3, 60, 1, "ab", "<x>ab</x>", "Tamanho menor que o mínimo permitido [ab]"},
        {tcEsp, 1, 9, 1, "12a", "<x>12a</x>", "Conteúdo inválido"},
        {tcDat, 10, 10, 1, QDate(2014, 3, 5), "<x>2014-03-05</x>"},
        {tcDatVcto, 10, 10, 1, QDate(2014, 3, 5), "<x>05/03/2014</x>"},
        {tcDat, 10, 10, 0, QDate(), ""},
        {tcDatHor, 19, 19, 1, QDateTime(QDate(2014, 3, 5), QTime(1, 2, 3)), "<x>2014-03-05T01:02:03</x>"},
        {tcHorCFe, 6, 6, 1, QTime(1, 2, 3), "<x>010203</x>"},
    };
    for (const FieldCase& row : cases) {
        TGerador generator;
        generator.Opcoes.FormatoAlerta = "%MSG%";
        generator.wCampo(row.type, "A01", "x", row.min, row.max, row.occurrences, row.value);
        EXPECT_EQ(generator.ArquivoFormatoXML, row.xml);
        EXPECT_EQ(generator.ListaDeAlertas.join('/'), row.alert) << row.xml.toStdString();
    }
}

TEST(XmlGenerator, alertsTellWhere) {
    TGerador generator;
    generator.wGrupo("?xml version=\"1.0\"?");
    generator.wGrupo("infNFe versao=\"4.00\"", "A01");
    generator.wGrupo("det nItem=\"1\"", "H01");
    generator.wGrupo("prod", "I01");
    generator.wGrupo("/prod");
    generator.wCampo(tcStr, "V01", "infAdProd", 1, 500, 1, "");
    generator.wGrupo("/det");
    generator.wGrupo("ide", "B01");
    generator.wCampo(tcStr, "B04", "natOp", 1, 60, 1, "", "Natureza");
    EXPECT_EQ(
        generator.ListaDeAlertas,
        QStringList(
            {"TAG:<infNFe versao=\"4.00\"><det nItem=\"1\"> ID:V01/infAdProd() - Nenhum valor informado.",
             "TAG:<infNFe versao=\"4.00\"><ide> ID:B04/natOp(Natureza) - Nenhum valor informado."}));
}

TEST(XmlGenerator, optionsShapeTheText) {
    TGerador generator;
    generator.Opcoes.IdentarXML = true;
    generator.Opcoes.SuprimirDecimais = true;
    generator.Opcoes.TagVaziaNoFormatoResumido = false;
    generator.Prefixo = "ns:";
    generator.wGrupo("a");
    generator.wCampo(tcDe2, "", "b", 1, 9, 1, 10.0);
    generator.wCampo(tcDe2, "", "b", 1, 9, 1, 10.5);
    generator.wCampoNFSe(tcStr, "", "c", 0, 9, 1, "");
    generator.wGrupo("/a");
    EXPECT_EQ(generator.ArquivoFormatoXML,
              "<a>\r\n   <b>10</b>\r\n   <b>10.50</b>\r\n   <ns:c></ns:c>\r\n</a>\r\n");
}

TEST(XmlGenerator, numbersOfCompaniesAndPersons) {
    const struct {
        QString number;
        int country;
        QString xml, alert;
    } cases[] = {
        {"11.222.333/0001-81", 1058, "<CNPJ>11222333000181</CNPJ>", ""},
        {"11222333000182", 1058, "<CNPJ>11222333000182</CNPJ>", "C02/CNPJ Conteúdo inválido"},
        {"529.982.247-25", 1058, "<CPF>52998224725</CPF>", ""},
        {"123456789012", 1058, "", "C02-C02a/CNPJ-CPF Nenhum valor informado"},
        {"123", 249, "<CNPJ/>", ""},
    };
    for (const auto& row : cases) {
        TGerador generator;
        generator.Opcoes.FormatoAlerta = "%ID%/%TAG% %MSG%";
        generator.wCampoCNPJCPF("C02", "C02a", row.number, row.country);
        EXPECT_EQ(generator.ArquivoFormatoXML, row.xml);
        EXPECT_EQ(generator.ListaDeAlertas.join('/'), row.alert);
    }
}

TEST(XmlGenerator, readerUnderstandsWhatWasWritten) {
    TGerador generator;
    generator.Opcoes.RetirarAcentos = false;
    generator.wGrupo("cobr");
    for (int number = 1; number <= 3; ++number) {
        generator.wGrupo("dup");
        generator.wCampo(tcStr, "", "nDup", 1, 60, 1, QString("Parcela n° %1 <ação> & 'fim'").arg(number));
        generator.wCampo(tcDat, "", "dVenc", 10, 10, 1, QDate(2021, number, 28));
        generator.wCampo(tcDe2, "", "vDup", 1, 15, 1, 343.6 * number);
        generator.wGrupo("/dup");
    }
    generator.wGrupo("/cobr");
    TLeitor reader;
    reader.setArquivo(generator.ArquivoFormatoXML);
    ASSERT_FALSE(reader.rExtrai(1, u"cobr").isEmpty());
    ASSERT_FALSE(reader.rExtrai(2, u"dup", 3).isEmpty());
    EXPECT_EQ(reader.rCampo(tcStr, u"nDup"), "Parcela n° 3 <ação> & 'fim'");
    EXPECT_EQ(reader.rCampo(tcDat, u"dVenc"), QDate(2021, 3, 28));
    EXPECT_EQ(reader.rCampo(tcDe2, u"vDup"), 1030.8);
}

// An item that leaves a field out does not get it from the next one.
TEST(XmlGenerator, recordsOfATextFile) {
    TGerador generator;
    generator.LayoutArquivoTXT =
        QStringList({"<A>A|VERSAO¨|^ID^|", "<I05A>I05A|CPROD¨|XPED¨|", "<Z>Z|INFCPL¨|"});
    generator.wGrupo("infNFe versao=\"4.00\"", "A");
    for (const char* order : {"", "4711"}) {
        generator.wGrupo("prod", "I05a");
        generator.wCampo(tcStr, "I02", "cProd", 1, 60, 1, "7");
        if (*order) generator.wCampo(tcStr, "I60", "xPed", 1, 15, 0, order);
        generator.wGrupo("/prod");
    }
    generator.wGrupo("infAdic", "Z");
    generator.gtAjustarRegistros("NFe35");
    EXPECT_EQ(generator.ArquivoFormatoTXT, "A|4.00|NFe35|\rI05a|7||\rI05a|7|4711|\r");
}

TEST(Signature, blockWithEmptyAndTooLongParts) {
    TSignature signature;
    signature.URI = "3521";
    signature.DigestValue = "abc=";
    EXPECT_TRUE(signature.GerarXML());
    const QString xml = signature.Gerador.ArquivoFormatoXML;
    EXPECT_TRUE(xml.startsWith("<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\"><SignedInfo>"));
    EXPECT_TRUE(xml.contains("<Reference URI=\"#NFe3521\"><Transforms>"));
    EXPECT_TRUE(xml.contains(
        "<DigestValue>abc=</DigestValue></Reference></SignedInfo><SignatureValue></SignatureValue>"));
    signature.X509Certificate = QString(1000, 'a');
    EXPECT_FALSE(signature.GerarXML());
    signature.X509Certificate = "a";
    signature.URI = "#NFe3521";
    EXPECT_TRUE(signature.GerarXML());
    EXPECT_TRUE(signature.Gerador.ArquivoFormatoXML.contains("URI=\"#NFe3521\""));
}

TEST(XmlGenerator, numbersAreEmptyAbroadAndTheTextIsSaved) {
    const QTemporaryDir folder;
    files::useInstallation(folder.path());
    TGerador generator;
    generator.Prefixo = "ns:";
    generator.wGrupoNFSe("a");
    generator.wCampoCNPJ("", "11.222.333/0001-81", 1058, true);
    generator.wCampoCPF("", "529.982.247-25", 1058, true);
    generator.wCampoCPF("", "529.982.247-25", 2496, true);
    generator.wGrupoNFSe("/a");
    ASSERT_TRUE(generator.SalvarArquivo("C:\\A.XML", fgXML));
    EXPECT_EQ(files::readFile("C:\\A.XML"),
              "<ns:a><CNPJ>11222333000181</CNPJ><CPF>52998224725</CPF><CPF/></ns:a>\r\n");
}

}  // namespace
