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
    for (const auto digest : {SignatureRequest::Sha1, SignatureRequest::Sha256}) {
        const SignedXml result = signXml(xml, {"NFe", "NFe35", "", digest}, *company);
        ASSERT_FALSE(result.xml.isEmpty()) << result.fault.toStdString();
        EXPECT_TRUE(result.xml.startsWith(xml.chopped(6) +
                                          "<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\">"));
        EXPECT_TRUE(result.xml.endsWith("</X509Certificate></X509Data></KeyInfo></Signature></NFe>"));
        EXPECT_FALSE(result.xml.mid(xml.size()).contains('\n'));

        const QByteArray canonical = QByteArray(invoice).replace("<infNFe", "<infNFe xmlns=\"urn:nfe\"");
        const auto method =
            digest == SignatureRequest::Sha1 ? QCryptographicHash::Sha1 : QCryptographicHash::Sha256;
        EXPECT_EQ(XmlDocument::read(result.xml)->text("NFe/Signature/SignedInfo/Reference/DigestValue"),
                  QCryptographicHash::hash(canonical, method).toBase64());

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
}

TEST_F(XmlSignatures, CoverABatchOfSignedDocuments) {
    const SignedXml inner =
        signXml("<p:Lote Id=\"L1\" xmlns:p=\"urn:p\"><p:Rps><p:Inf Id=\"R1\">1</p:Inf></p:Rps></p:Lote>",
                {"p:Rps", "R1", "", SignatureRequest::Sha1}, *company);
    const SignedXml outer = signXml(inner.xml, {"p:Lote", "", "AssLote", SignatureRequest::Sha1}, *company);
    ASSERT_FALSE(outer.xml.isEmpty()) << outer.fault.toStdString();
    EXPECT_FALSE(outer.xml.startsWith("<?xml"));
    const QList<SignatureCheck> checks = checkSignatures(outer.xml);
    ASSERT_EQ(checks.size(), 2);
    EXPECT_TRUE(checks[0].isIntact && checks[1].isIntact);
    EXPECT_EQ(checks[1].signedId, "");
}

TEST_F(XmlSignatures, FailWithAReason) {
    for (const auto& [parent, id] : std::map<QString, QString>{{"b", "1"}, {"a", "2"}}) {
        const SignedXml result = signXml("<a Id=\"1\"/>", {parent, id, "", SignatureRequest::Sha1}, *company);
        EXPECT_TRUE(result.xml.isEmpty());
        EXPECT_FALSE(result.fault.isEmpty());
    }
    EXPECT_FALSE(signXml("<a>", {"a", "", "", SignatureRequest::Sha1}, *company).fault.isEmpty());
}

TEST(CanonicalXml, OrdersAttributesAndNamespaces) {
    const QByteArray xml =
        "<?xml version=\"1.0\"?>\n<a xmlns:y=\"urn:y\" xmlns:x=\"urn:x\" c='2'  b=\"1\"><x:d/><!-- nota "
        "-->\r\n</a>";
    EXPECT_EQ(canonicalXml(xml), "<a xmlns:x=\"urn:x\" xmlns:y=\"urn:y\" b=\"1\" c=\"2\"><x:d></x:d>\n</a>");
    EXPECT_EQ(canonicalXml(xml, CanonicalForm::Exclusive),
              "<a b=\"1\" c=\"2\"><x:d xmlns:x=\"urn:x\"></x:d>\n</a>");
}

}  // namespace
