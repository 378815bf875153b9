#include "platform/xml/xml_signature.h"

#include <QCryptographicHash>

#include "platform/certificates/certificate.h"
#include "platform/files/stored_path.h"
#include "platform/xml/xml_document.h"
#include "support/test_certificates.h"

namespace {

class XmlSignatures : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        const TestCertificates made;
        files::useInstallation(made.folder());
        company = Certificate::read(files::storedPath(made.company()), "senha");
    }

    static inline std::optional<Certificate> company;
};

TEST_F(XmlSignatures, StandInTheirParentWithoutBlanksAndCoverTheElement) {
    const QByteArray invoice = "<infNFe Id=\"NFe35\"><xNome>São  José</xNome>\n</infNFe>";
    const QByteArray xml =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?><NFe xmlns=\"urn:nfe\">" + invoice + "</NFe>";
    const SignedXml result = signXml(xml, {"NFe", "NFe35", ""}, *company);
    ASSERT_FALSE(result.xml.isEmpty()) << result.fault.toStdString();
    EXPECT_TRUE(
        result.xml.startsWith(xml.chopped(6) + "<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\">"));
    EXPECT_TRUE(result.xml.endsWith("</X509Certificate></X509Data></KeyInfo></Signature></NFe>"));
    EXPECT_FALSE(result.xml.mid(xml.size()).contains('\n'));

    const QByteArray canonical = QByteArray(invoice).replace("<infNFe", "<infNFe xmlns=\"urn:nfe\"");
    EXPECT_EQ(XmlDocument::read(result.xml)->text("NFe/Signature/SignedInfo/Reference/DigestValue"),
              QCryptographicHash::hash(canonical, QCryptographicHash::Sha1).toBase64());

    const QList<SignatureCheck> checks = checkSignatures(result.xml);
    ASSERT_EQ(checks.size(), 1);
    EXPECT_TRUE(checks[0].isIntact);
    EXPECT_EQ(checks[0].signedId, "NFe35");
    EXPECT_EQ(checks[0].signer, TestCertificates::companySubject);
    EXPECT_FALSE(checkSignatures(QByteArray(result.xml).replace("São", "Sao"))[0].isIntact);
    // A second element under the signed name could be taken for the signed one.
    EXPECT_FALSE(
        checkSignatures(QByteArray(result.xml).replace("</NFe>", "<x Id=\"NFe35\"/></NFe>"))[0].isIntact);
}

TEST_F(XmlSignatures, CoverABatchOfSignedDocuments) {
    const SignedXml inner =
        signXml("<p:Lote Id=\"L1\" xmlns:p=\"urn:p\"><p:Rps><p:Inf Id=\"R1\">1</p:Inf></p:Rps></p:Lote>",
                {"p:Rps", "R1", ""}, *company);
    const SignedXml outer = signXml(inner.xml, {"p:Lote", "", "AssLote"}, *company);
    ASSERT_FALSE(outer.xml.isEmpty()) << outer.fault.toStdString();
    EXPECT_FALSE(outer.xml.startsWith("<?xml"));
    const QList<SignatureCheck> checks = checkSignatures(outer.xml);
    ASSERT_EQ(checks.size(), 2);
    EXPECT_TRUE(checks[0].isIntact && checks[1].isIntact);
    EXPECT_EQ(checks[1].signedId, "");
}

TEST_F(XmlSignatures, FailWithAReason) {
    for (const auto& [parent, id] : std::map<QString, QString>{{"b", "1"}, {"a", "2"}}) {
        const SignedXml result = signXml("<a Id=\"1\"/>", {parent, id, ""}, *company);
        EXPECT_TRUE(result.xml.isEmpty());
        EXPECT_FALSE(result.fault.isEmpty());
    }
    EXPECT_FALSE(signXml("<a>", {"a", "", ""}, *company).fault.isEmpty());
}

}  // namespace
