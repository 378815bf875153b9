#include "platform/net/ftp.h"

#include "platform/files/file_operations.h"
#include "test_server.h"

namespace {

class Ftp : public NetworkTest, public testing::WithParamInterface<FtpServer::Security> {};

TEST_P(Ftp, CarriesFilesBothWays) {
    const bool tls = GetParam() != FtpServer::None;
    const TestServer running("ftp", tls ? &certificates() : nullptr);
    const FtpServer server{"127.0.0.1", running.port(), GetParam(), "maria", "senha", 5};

    ASSERT_TRUE(files::writeFile("C:\\NOTA Nº 1.XML", QByteArray(200000, 'n')));
    EXPECT_TRUE(ftpUpload(server, "C:\\NOTA Nº 1.XML", "NOTA Nº 1.XML"));

    ASSERT_TRUE(files::writeFile("C:\\ARQTEMP.TXT", "antigo"));
    const NetworkResult missing = ftpDownload(server, "/nada.xml", "C:\\ARQTEMP.TXT");
    EXPECT_EQ(missing.fault, NetworkFault::Refused);
    EXPECT_TRUE(missing.answer.startsWith("550")) << missing.answer.toStdString();
    EXPECT_EQ(ftpDownload(server, "nada/x.xml", "C:\\ARQTEMP.TXT").fault, NetworkFault::NoSuchFolder);
    EXPECT_EQ(files::readFile("C:\\ARQTEMP.TXT"), "antigo");
    EXPECT_TRUE(ftpDownload(server, "/NOTA Nº 1.XML", "C:\\ARQTEMP.TXT"));
    EXPECT_EQ(files::fileSize("C:\\ARQTEMP.TXT"), 200000);

    FtpServer stranger = server;
    stranger.password = "outra";
    EXPECT_EQ(ftpDownload(stranger, "x.xml", "C:\\ARQTEMP.TXT").fault, NetworkFault::LoginRefused);
    if (!tls) {
        FtpServer demanding = server;
        demanding.security = FtpServer::StartTls;
        EXPECT_EQ(ftpDownload(demanding, "x.xml", "C:\\ARQTEMP.TXT").fault, NetworkFault::TlsMissing);
    }
}

TEST_P(Ftp, AFileArrivesWholeOrTheTransferHasFailed) {
    const QByteArray content(200000, 'n');
    ASSERT_TRUE(files::writeFile("C:\\COPIA.ZIP", content));
    for (const bool isLossy : {false, true}) {
        const TestServer running(isLossy ? "ftp-lossy" : "ftp-slow",
                                 GetParam() == FtpServer::None ? nullptr : &certificates());
        const FtpServer server{"127.0.0.1", running.port(), GetParam(), "maria", "senha", 5};
        EXPECT_EQ(bool(ftpUpload(server, "C:\\COPIA.ZIP", "COPIA.ZIP")), !isLossy);
        EXPECT_EQ(running.content("ftp/COPIA.ZIP").size(), isLossy ? 1000 : content.size());
    }
}

INSTANTIATE_TEST_SUITE_P(InClearAndOverTls, Ftp, testing::Values(FtpServer::None, FtpServer::StartTls));

}  // namespace
