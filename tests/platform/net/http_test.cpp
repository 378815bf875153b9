#include "platform/net/http.h"

#include <QElapsedTimer>
#include <QTimer>

#include "platform/files/stored_path.h"
#include "test_server.h"

namespace {

class Http : public NetworkTest {};

HttpRequest to(const TestServer& server, const QString& path, const QString& scheme = "http") {
    HttpRequest request;
    request.address = QString("%1://127.0.0.1:%2%3").arg(scheme).arg(server.port()).arg(path);
    return request;
}

TEST_F(Http, GetsAndPosts) {
    const TestServer server("http");
    EXPECT_EQ(httpGet(to(server, "/moved")).body, "GET ");

    HttpRequest soap = to(server, "/servico");
    soap.headers = {"Content-Type: text/xml; charset=utf-8", "SOAPAction:"};
    const HttpResponse answer = httpPost(soap, "<nota/>");
    EXPECT_TRUE(answer);
    EXPECT_EQ(answer.status, 200);
    EXPECT_EQ(answer.body, "POST <nota/>");
    EXPECT_EQ(server.log(), "soap text/xml; charset=utf-8 ''\n");

    const HttpResponse missing = httpGet(to(server, "/missing"));
    EXPECT_EQ(missing.fault, NetworkFault::Refused);
    EXPECT_EQ(missing.status, 404);
}

TEST_F(Http, StopsWhenItTakesTooLongOrTooMuchOrNobodyWantsItAnyMore) {
    const TestServer server("http");
    QElapsedTimer time;
    time.start();
    HttpRequest slow = to(server, "/slow");
    slow.timeoutSeconds = 1;
    int paints = 0;
    QTimer window;
    window.callOnTimeout([&] { ++paints; });
    window.start(20);
    EXPECT_EQ(httpGet(slow).fault, NetworkFault::ConnectionLost);
    EXPECT_GT(paints, 5);
    int calls = 0;
    slow.timeoutSeconds = 30;
    slow.progress = [&](qint64, qint64) { return ++calls < 3; };
    EXPECT_EQ(httpGet(slow).fault, NetworkFault::Cancelled);
    EXPECT_LT(time.elapsed(), 10000);

    HttpRequest big = to(server, "/big");
    big.sizeLimit = 999999;
    EXPECT_EQ(httpGet(big).fault, NetworkFault::TooLarge);
    big.sizeLimit = 1000000;
    EXPECT_EQ(httpGet(big).body.size(), 1000000);
}

TEST_F(Http, ChecksTheServerAndShowsTheCompanysCertificate) {
    const TestServer server("http", &certificates());
    HttpRequest request = to(server, "/servico", "https");
    EXPECT_TRUE(httpPost(request, "a"));
    EXPECT_EQ(server.log(), "");
    request.certificate = Certificate::read(files::storedPath(certificates().company()), "senha");
    EXPECT_TRUE(httpPost(request, "a"));
    EXPECT_EQ(server.log(), "client EMPRESA AÇÃO LTDA:11222333000181\n");

    const TestServer strict("http-strict", &certificates());
    const NetworkResult stranger = httpPost(to(strict, "/", "https"), "a");
    EXPECT_EQ(stranger.fault, NetworkFault::LoginRefused) << stranger.answer.toStdString();

    HttpRequest otherName = to(server, "/", "https");
    otherName.address.replace("127.0.0.1", "localhost");
    EXPECT_EQ(httpGet(otherName).fault, NetworkFault::UntrustedServer);
    setTrustedIssuers({});
    EXPECT_EQ(httpGet(request).fault, NetworkFault::UntrustedServer);
}

TEST_F(Http, SaysWhyThereIsNoAnswer) {
    auto ended = std::make_unique<TestServer>("http");
    HttpRequest request = to(*ended, "/");
    ended.reset();
    EXPECT_EQ(httpGet(request).fault, NetworkFault::CannotConnect);
    for (const char* address : {"", "file:///etc/passwd", "http://"}) {
        request.address = address;
        EXPECT_EQ(httpGet(request).fault, NetworkFault::BadRequest) << address;
    }
}

}  // namespace
