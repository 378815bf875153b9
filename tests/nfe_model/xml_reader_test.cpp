#include "nfe_model/xml_reader.h"

#include <QBuffer>

#include "nfe_model/xml_text.h"

namespace {

const QString document =
    "<r a='1'><dup><n>1</n></dup><dup x=\"2\"><n>2</n><N y=\"\">0</N></dup><dup><n>3</n></dup>"
    "<nNF>-15</nNF><v>1.5</v><late>x</late><vcto>05/03/2014</vcto><empty/></r>";

TEST(XmlReader, groupsByLevelAndNumber) {
    TLeitor reader;
    reader.setArquivo(document);
    EXPECT_EQ(reader.rExtrai(2, u"dup"), u"");
    reader.rExtrai(1, u"r");
    EXPECT_EQ(reader.rExtrai(2, u"dup", 2), u"<dup x=\"2\"><n>2</n><N y=\"\">0</N></dup>");
    EXPECT_EQ(reader.rAtributo(u"x="), "2");
    EXPECT_EQ(reader.rExtrai(2, u"dup", 3), u"<dup><n>3</n></dup>");
    EXPECT_EQ(reader.rExtrai(2, u"dup x=\"2\""), u"<dup x=\"2\"><n>2</n><N y=\"\">0</N></dup>");
    EXPECT_EQ(reader.rExtrai(2, u"DUP"), u"");
    EXPECT_EQ(reader.rCampo(tcInt, u"n"), 0);
    EXPECT_EQ(reader.rExtrai(3, u"n"), u"");
    EXPECT_EQ(reader.rExtrai(2, u"dup", u"dup", 3), u"<dup><n>3</n></dup>");
}

TEST(XmlReader, groupsByTheirPrefix) {
    TLeitor reader;
    reader.setArquivo("<r><ns2:a><ns2:b>1</ns2:b></ns2:a><ns2:c>2</ns2:c><ns>3</ns></r>");
    reader.rExtrai(1, u"r");
    EXPECT_EQ(reader.rExtrai(2, u"ns2"), u"<ns2:a><ns2:b>1</ns2:b></ns2:a>");
    EXPECT_EQ(reader.rExtrai(2, u"ns2", 2), u"<ns2:c>2</ns2:c>");
    EXPECT_EQ(reader.rExtrai(2, u"ns2", 3), u"");
    EXPECT_EQ(reader.rExtrai(2, u"ns"), u"<ns>3</ns>");
}

TEST(XmlReader, elementsByTypeWhateverTheirCapitals) {
    TLeitor reader;
    reader.setGrupo(document);
    EXPECT_EQ(reader.rCampo(tcInt, u"NNf"), 15);
    EXPECT_EQ(reader.rCampo(tcInt, u"v"), 15);
    EXPECT_EQ(reader.rCampo(tcDe2, u"v"), 1.5);
    EXPECT_EQ(reader.rCampo(tcDatVcto, u"vcto"), QDate(2014, 3, 5));
    EXPECT_EQ(reader.rCampo(tcStr, u"late", u"v"), "");
    EXPECT_EQ(reader.rCampo(tcStr, u"late", u"absent"), "x");
    EXPECT_EQ(reader.rCampo(tcStr, u"empty"), "");
}

// Letters whose capitals are longer must not shift what is found behind them.
TEST(XmlReader, filesInEitherEncoding) {
    for (const QByteArray& content : {QByteArray("<a>Stra\xC3\x9F"
                                                 "e \xC3\xA7</a><b>1</b>"),
                                      QByteArray("<a>Stra\xDF"
                                                 "e \xE7</a><b>1</b>")}) {
        QBuffer file;
        file.setData(content);
        file.open(QIODevice::ReadOnly);
        TLeitor reader;
        reader.CarregarArquivo(file);
        reader.setGrupo(reader.Arquivo());
        EXPECT_EQ(reader.rCampo(tcStr, u"a"), "Straße ç");
        EXPECT_EQ(reader.rCampo(tcStr, u"b"), "1");
    }
}

// Texts so long that a reader which starts anew at each fault would not end within the test program's time.
TEST(XmlReader, brokenTextsEndSoon) {
    for (const char* part : {"<", "<a", "<a>", "</b>", "<a></b>", "</", "<a/"}) {
        TLeitor reader;
        reader.setArquivo(QString(part).repeated(200000));
        EXPECT_EQ(reader.rExtrai(1, u"a"), u"");
    }
    EXPECT_EQ(DesfazFiltroTextoXML(QString("&#x41;").repeated(200000)), QString("A").repeated(200000));
}

TEST(XmlReader, amountsThatAreNoNumbersAreZero) {
    TLeitor reader;
    for (const char* amount : {"nan", "inf", "1,5", "x", ""}) {
        reader.setGrupo(QString("<v>%1</v>").arg(amount));
        EXPECT_EQ(reader.rCampo(tcDe2, u"v"), 0.0) << amount;
    }
}

TEST(XmlReader, textsMayStandAsTheyAre) {
    TLeitor reader;
    reader.setGrupo("<v><![CDATA[R&D <5 &amp; 6>]]></v>");
    EXPECT_EQ(reader.rCampo(tcStr, u"v"), "R&D <5 &amp; 6>");
}

TEST(XmlText, filterAndItsReverse) {
    EXPECT_EQ(FiltraTextoXML(true, "  Ação  &  <x>\n ", true), "Acao &amp; &lt;x&gt;");
    EXPECT_EQ(FiltraTextoXML(true, " Ação ", false), "Ação");
    EXPECT_EQ(FiltraTextoXML(true, "D’Ávila – KM 5", true), "D&#39;Avila - KM 5");
    EXPECT_EQ(FiltraTextoXML(false, "a\x1F\nb", false), "a \nb");
    EXPECT_EQ(DesfazFiltroTextoXML("&#x41;&amp;lt; &#x2019;&#231;&apos;&#x; &amp;amp; R&D"),
              "A< ’ç'&#x; &amp; R&D");
    EXPECT_EQ(ConverterEntidadesXML("a&amp;lt;&Ccedil;&atilde;&apos;", true), "a<Çã'");
    EXPECT_EQ(ConverterEntidadesXML("<'&\">", false), "&lt;&#39;&amp;&quot;&gt;");
    EXPECT_EQ(ConverterEntidadesXML("AÃ§Ã£o &ccedil;", true, true), "Ação ç");
    EXPECT_EQ(ConverterEntidadesXML("Ação &", false, true), "Ação &amp;");
}

TEST(XmlText, contentOfTags) {
    const QString answer = "<ns2:Lote id='1'><cStat>103</cStat></ns2:Lote>";
    EXPECT_EQ(ConteudoDaTag(answer, "CSTAT"), "");
    EXPECT_EQ(ConteudoDaTag(answer, "CSTAT", true), "103");
    EXPECT_EQ(ExtrairConteudoTag(answer, "lote"), "<cStat>103</cStat>");
    EXPECT_EQ(ExtrairConteudoTag(answer, "Lote", true), answer);
    EXPECT_EQ(TextoEntre("a(b)c)", "(", ")"), "b");
}

}  // namespace
