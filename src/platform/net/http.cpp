#include "platform/net/http.h"

#include <QBuffer>

#include "platform/net/transfer.h"

namespace {

void give(Transfer& transfer, CURLoption option, const QByteArray& pem) {
    curl_blob blob{const_cast<char*>(pem.constData()), size_t(pem.size()), CURL_BLOB_COPY};
    transfer.set(option, &blob);
}

void showCertificate(Transfer& transfer, const Certificate& certificate) {
    give(transfer, CURLOPT_SSLCERT_BLOB, certificate.certificatePem() + certificate.chainPem());
    give(transfer, CURLOPT_SSLKEY_BLOB, certificate.keyPem());
}

// A header without value has a form of its own in the library, and services of the state can't be asked in
// advance whether they want a long body.
QList<QByteArray> headersFor(const HttpRequest& request) {
    QList<QByteArray> headers = request.headers;
    for (QByteArray& header : headers)
        if (header.trimmed().endsWith(':')) header = header.trimmed().chopped(1) + ';';
    headers.append("Expect:");
    return headers;
}

HttpResponse run(Transfer& transfer, const HttpRequest& request) {
    HttpResponse response;
    const bool secure = request.address.startsWith("https:", Qt::CaseInsensitive);
    transfer.set(CURLOPT_URL, request.address);
    transfer.set(CURLOPT_PROTOCOLS_STR, "http,https");
    transfer.set(CURLOPT_REDIR_PROTOCOLS_STR, secure ? "https" : "http,https");
    transfer.set(CURLOPT_ACCEPT_ENCODING, "");
    transfer.set(CURLOPT_HTTPHEADER, headersFor(request));
    if (request.certificate) showCertificate(transfer, *request.certificate);
    if (!request.trustedIssuers.isEmpty()) {
        transfer.set(CURLOPT_CAPATH, "/etc/ssl/certs");
        give(transfer, CURLOPT_CAINFO_BLOB, request.trustedIssuers);
    }
    if (!request.proxy.isEmpty()) {
        transfer.set(CURLOPT_PROXY, request.proxy);
        transfer.set(CURLOPT_PROXYUSERNAME, request.proxyUser);
        transfer.set(CURLOPT_PROXYPASSWORD, request.proxyPassword);
    }
    QBuffer body(&response.body);
    body.open(QIODevice::WriteOnly);
    transfer.receiveInto(body, request.sizeLimit);

    static_cast<NetworkResult&>(response) = transfer.run(request.progress);
    long status = 0, sentBytes = 0;
    curl_easy_getinfo(transfer.handle(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(transfer.handle(), CURLINFO_REQUEST_SIZE, &sentBytes);
    response.status = int(status);
    response.wasSent = sentBytes > 0;
    if (response && status >= 400) {
        const bool login = status == 401 || status == 403 || status == 407;
        response.fault = login ? NetworkFault::LoginRefused : NetworkFault::Refused;
        response.answer = "HTTP " + QString::number(status);
    }
    return response;
}

}  // namespace

HttpResponse httpGet(const HttpRequest& request) {
    Transfer transfer(request.timeoutSeconds);
    transfer.set(CURLOPT_FOLLOWLOCATION, 1L);
    transfer.set(CURLOPT_MAXREDIRS, 5L);
    return run(transfer, request);
}

HttpResponse httpPost(const HttpRequest& request, const QByteArray& body) {
    Transfer transfer(request.timeoutSeconds);
    transfer.set(CURLOPT_POST, 1L);
    transfer.set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
    transfer.set(CURLOPT_POSTFIELDS, body);
    return run(transfer, request);
}
