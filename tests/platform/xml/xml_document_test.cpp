#include "platform/xml/xml_document.h"

namespace {

TEST(XmlDocuments, AreReadByPathWhateverThePrefix) {
    const auto document = XmlDocument::read(
        "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?>\n<n:nfe xmlns:n=\"urn:n\"><n:det "
        "nItem=\"1\"><n:xProd>P\xE3o "
        "&amp; caf\xE9</n:xProd></n:det><n:det nItem=\"2\"/></n:nfe>");
    ASSERT_TRUE(document);
    EXPECT_EQ(document->text("nfe/det/xProd"), "Pão & café");
    EXPECT_EQ(document->root().children("det").size(), 2);
    EXPECT_EQ(document->root().children("det")[1].attribute("nItem"), "2");
    EXPECT_EQ(document->text("nfe/det/vazio/vazio"), "");
    EXPECT_EQ(document->text("outro/det"), "");
    EXPECT_EQ(XmlElement().find("a").attribute("b"), "");
}

TEST(XmlDocuments, RefuseWhatIsBrokenOrReachesOutside) {
    QString fault;
    EXPECT_FALSE(XmlDocument::read("<a>\n<b></a>", &fault));
    EXPECT_TRUE(fault.startsWith("[2: ")) << fault.toStdString();
    for (const char* xml : {"", "texto", "<!DOCTYPE a [<!ENTITY e SYSTEM \"file:///etc/passwd\">]><a>&e;</a>",
                            "<!DOCTYPE a SYSTEM \"http://127.0.0.1:1/a.dtd\"><a/>"}) {
        fault.clear();
        EXPECT_FALSE(XmlDocument::read(xml, &fault)) << xml;
        EXPECT_FALSE(fault.isEmpty()) << xml;
    }
}

TEST(XmlDocuments, AreWrittenAsBuilt) {
    const XmlDocument document = *XmlDocument::read("<enviNFe xmlns='urn:nfe' xmlns:s='urn:s'/>");
    XmlElement root = document.root();
    root.setAttribute("versao", "4.00");
    root.add("idLote", "1 < 2 & \"é\"\x01");
    root.add("s:Body").add("vazio");
    const QByteArray text =
        "<enviNFe xmlns=\"urn:nfe\" xmlns:s=\"urn:s\" versao=\"4.00\"><idLote>1 &lt; 2 &amp; \"é\"</idLote>"
        "<s:Body><s:vazio/></s:Body></enviNFe>";
    EXPECT_EQ(document.toBytes(XmlDocument::Declaration::Without), text);
    EXPECT_EQ(document.toBytes(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>" + text);
}

}  // namespace
