#include "platform/certificates/certificate.h"

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "support/test_certificates.h"

TEST(Certificates, AreReadFromPkcs12Files) {
    const TestCertificates made;
    files::useInstallation(made.folder());
    const QString path = files::storedPath(made.company());

    const std::optional<Certificate> company = Certificate::read(path, "senha");
    ASSERT_TRUE(company);
    EXPECT_EQ(company->subject(), TestCertificates::companySubject);
    EXPECT_EQ(certificateSubject(company->certificatePem()), company->subject());
    EXPECT_EQ(company->validFrom().daysTo(company->validUntil()), 400);
    EXPECT_FALSE(company->serialNumber().isEmpty());

    EXPECT_FALSE(Certificate::read(path, "outra"));
    EXPECT_FALSE(Certificate::read("C:\\NADA.PFX", "senha"));
    ASSERT_TRUE(files::writeFile("C:\\TEXTO.PFX", "texto"));
    EXPECT_FALSE(Certificate::read("C:\\TEXTO.PFX", "senha"));
}
