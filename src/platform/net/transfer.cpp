#include "platform/net/transfer.h"

#include <openssl/ssl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QElapsedTimer>

#include "platform/files/stored_path.h"

namespace {

constexpr int tick = 50;  // milliseconds between two paintings

QString issuersPath;

// "550 No such file", but not "HTTP/1.1 ..." or a header.
bool isRefusal(const QByteArray& line) {
    return (line.startsWith('4') || line.startsWith('5')) && line.size() > 3;
}

}  // namespace

void setTrustedIssuers(const QString& storedPath) {
    issuersPath = storedPath;
}

const QString& trustedIssuers() {
    return issuersPath;
}

QString faultText(NetworkFault fault) {
    switch (fault) {
        case NetworkFault::None:
            return {};
        case NetworkFault::CannotConnect:
            return "Uma conexão com o servidor não pode ser estabelecida.";
        case NetworkFault::ConnectionLost:
            return "A conexão com o servidor foi finalizada.";
        case NetworkFault::UntrustedServer:
            return "O certificado do servidor não é confiável. Use o nome do servidor que consta no certificado, ou peça ao provedor um certificado válido.";
        case NetworkFault::TlsMissing:
            return "O servidor não oferece uma conexão segura.";
        case NetworkFault::LoginRefused:
            return "O servidor não aceitou o usuário, a senha ou o certificado.";
        case NetworkFault::Refused:
            return "O servidor recusou a solicitação.";
        case NetworkFault::NoSuchFolder:
            return "A pasta não existe no servidor.";
        case NetworkFault::Incomplete:
            return "O arquivo não chegou inteiro. Tente novamente.";
        case NetworkFault::TooLarge:
            return "A resposta do servidor é maior do que o esperado.";
        case NetworkFault::Cancelled:
            return "A transmissão foi interrompida.";
        case NetworkFault::LocalFile:
            return "Um arquivo deste computador não pode ser lido ou gravado.";
        case NetworkFault::BadRequest:
            return "O endereço ou o nome informado não é válido.";
    }
    return {};
}

Transfer::Transfer(int timeoutSeconds)
    : m_curl(nullptr, curl_easy_cleanup), m_timeoutSeconds(timeoutSeconds) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready != CURLE_OK) qFatal("curl");
    m_curl.reset(curl_easy_init());
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_ERRORBUFFER, m_error);
    set(CURLOPT_CONNECTTIMEOUT, long(timeoutSeconds));
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, long(timeoutSeconds));
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, long(timeoutSeconds));
    set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_2));
    set(CURLOPT_HEADERFUNCTION, &takeAnswer);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &takeContent);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_SSL_CTX_FUNCTION, &prepareTls);
    set(CURLOPT_SSL_CTX_DATA, this);
    // The system's issuers lie in a folder, so that the further ones do not take their place.
    if (!trustedIssuers().isEmpty()) {
        set(CURLOPT_CAPATH, "/etc/ssl/certs");
        set(CURLOPT_CAINFO, files::hostPath(trustedIssuers()));
    }
}

void Transfer::set(CURLoption option, const QList<QByteArray>& lines) {
    curl_slist* list = nullptr;
    for (const QByteArray& line : lines) list = curl_slist_append(list, line.constData());
    m_lists.emplace_back(list, curl_slist_free_all);
    set(option, list);
}

void Transfer::receiveInto(QIODevice& device, qint64 limit) {
    m_target = &device;
    m_room = limit;
}

void Transfer::sendFrom(QIODevice& device) {
    m_source = &device;
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_READFUNCTION, &giveContent);
    set(CURLOPT_READDATA, this);
    set(CURLOPT_INFILESIZE_LARGE, curl_off_t(device.size()));
}

void Transfer::letServerCloseFirst() {
    set(CURLOPT_CLOSESOCKETFUNCTION, &closeAfterServer);
    set(CURLOPT_CLOSESOCKETDATA, this);
}

int Transfer::closeAfterServer(void* transfer, curl_socket_t socket) {
    const auto* self = static_cast<Transfer*>(transfer);
    const QDeadlineTimer patience(std::chrono::seconds(self->m_timeoutSeconds));
    bool isOpen = !self->m_cancelled && self->m_source->atEnd() && shutdown(socket, SHUT_WR) == 0;
    while (isOpen && !patience.hasExpired()) {
        pollfd arrival{socket, POLLIN, 0};
        char ignored[4096];
        if (poll(&arrival, 1, tick) > 0)
            isOpen = recv(socket, ignored, sizeof ignored, 0) > 0;
        else
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
    return close(socket);
}

// Notes when a server asks for a certificate that we have not got. It hangs up then, and not always is there
// time to read why.
CURLcode Transfer::prepareTls(CURL*, void* tls, void* transfer) {
    auto* context = static_cast<SSL_CTX*>(tls);
    SSL_CTX_set_app_data(context, transfer);
    SSL_CTX_set_client_cert_cb(context, [](SSL* connection, X509**, EVP_PKEY**) {
        static_cast<Transfer*>(SSL_CTX_get_app_data(SSL_get_SSL_CTX(connection)))->m_certificateMissing =
            true;
        return 0;
    });
    return CURLE_OK;
}

size_t Transfer::takeAnswer(char* data, size_t, size_t length, void* transfer) {
    static_cast<Transfer*>(transfer)->m_answers.append(QByteArray(data, qsizetype(length)).trimmed());
    return length;
}

size_t Transfer::takeContent(char* data, size_t, size_t length, void* transfer) {
    auto* self = static_cast<Transfer*>(transfer);
    if (!self->m_target) return length;
    self->m_room -= qint64(length);
    if (self->m_room < 0) {
        self->m_ownFault = NetworkFault::TooLarge;
        return 0;
    }
    if (self->m_target->write(data, qint64(length)) == qint64(length)) return length;
    self->m_ownFault = NetworkFault::LocalFile;
    return 0;
}

size_t Transfer::giveContent(char* data, size_t, size_t length, void* transfer) {
    auto* self = static_cast<Transfer*>(transfer);
    const qint64 given = self->m_source->read(data, qint64(length));
    if (given >= 0) return size_t(given);
    self->m_ownFault = NetworkFault::LocalFile;
    return CURL_READFUNC_ABORT;
}

bool Transfer::report(const Progress& progress) const {
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    if (!progress) return true;
    const auto amount = [this](CURLINFO info) {
        curl_off_t value = 0;
        curl_easy_getinfo(m_curl.get(), info, &value);
        return qint64(std::max<curl_off_t>(value, 0));
    };
    return m_source ? progress(amount(CURLINFO_SIZE_UPLOAD_T), m_source->size())
                    : progress(amount(CURLINFO_SIZE_DOWNLOAD_T), amount(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T));
}

NetworkResult Transfer::run(const Progress& progress) {
    const std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> loop(curl_multi_init(), curl_multi_cleanup);
    curl_multi_add_handle(loop.get(), m_curl.get());
    int running = 1;
    QElapsedTimer sinceReport;
    sinceReport.start();
    while (curl_multi_perform(loop.get(), &running) == CURLM_OK && running > 0 && !m_cancelled) {
        curl_multi_poll(loop.get(), nullptr, 0, tick, nullptr);
        if (sinceReport.elapsed() < tick) continue;
        m_cancelled = !report(progress);
        sinceReport.restart();
    }
    int left = 0;
    const CURLMsg* message = curl_multi_info_read(loop.get(), &left);
    const CURLcode code = message ? message->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(loop.get(), m_curl.get());
    if (m_cancelled) return {NetworkFault::Cancelled, {}};
    return resultOf(code);
}

NetworkResult Transfer::resultOf(CURLcode code) const {
    static const std::map<CURLcode, NetworkFault> faults{
        {CURLE_URL_MALFORMAT, NetworkFault::BadRequest},
        {CURLE_UNSUPPORTED_PROTOCOL, NetworkFault::BadRequest},
        {CURLE_COULDNT_RESOLVE_PROXY, NetworkFault::CannotConnect},
        {CURLE_COULDNT_RESOLVE_HOST, NetworkFault::CannotConnect},
        {CURLE_COULDNT_CONNECT, NetworkFault::CannotConnect},
        {CURLE_PEER_FAILED_VERIFICATION, NetworkFault::UntrustedServer},
        {CURLE_SSL_CACERT_BADFILE, NetworkFault::UntrustedServer},
        {CURLE_USE_SSL_FAILED, NetworkFault::TlsMissing},
        {CURLE_LOGIN_DENIED, NetworkFault::LoginRefused},
        {CURLE_SSL_CERTPROBLEM, NetworkFault::LoginRefused},
        {CURLE_REMOTE_ACCESS_DENIED, NetworkFault::NoSuchFolder},
        {CURLE_WEIRD_SERVER_REPLY, NetworkFault::Refused},
        {CURLE_PARTIAL_FILE, NetworkFault::Incomplete},
        {CURLE_QUOTE_ERROR, NetworkFault::Refused},
        {CURLE_UPLOAD_FAILED, NetworkFault::Refused},
        {CURLE_REMOTE_FILE_NOT_FOUND, NetworkFault::Refused},
        {CURLE_FTP_COULDNT_RETR_FILE, NetworkFault::Refused},
        {CURLE_HTTP_RETURNED_ERROR, NetworkFault::Refused},
        {CURLE_REMOTE_DISK_FULL, NetworkFault::Refused},
        {CURLE_TOO_MANY_REDIRECTS, NetworkFault::Refused}};
    if (code == CURLE_OK) return {};
    const auto found = faults.find(code);
    QString answer = QString::fromUtf8(m_error);
    NetworkFault fault = found == faults.end() ? NetworkFault::ConnectionLost : found->second;
    curl_off_t connected = 0;
    curl_easy_getinfo(m_curl.get(), CURLINFO_CONNECT_TIME_T, &connected);
    if (code == CURLE_OPERATION_TIMEDOUT && connected == 0) fault = NetworkFault::CannotConnect;
    const bool certificateRefused = answer.contains("alert") && answer.contains("certificate");
    if (fault == NetworkFault::ConnectionLost && (m_certificateMissing || certificateRefused))
        fault = NetworkFault::LoginRefused;
    // An FTP server that has taken the login over TLS and then wants files in clear is not one without TLS.
    const auto beginsTls = [](const QByteArray& line) { return line.startsWith("234 "); };
    if (fault == NetworkFault::TlsMissing && std::ranges::any_of(m_answers, beginsTls))
        fault = NetworkFault::Refused;
    // A server of mail or files that says no tells more than the library. Its last word may be the goodbye.
    const auto last = std::find_if(m_answers.rbegin(), m_answers.rend(),
                                   [](const QByteArray& line) { return !line.startsWith("221"); });
    if (last != m_answers.rend() && isRefusal(*last)) {
        answer = QString::fromUtf8(*last);
        if (fault == NetworkFault::ConnectionLost) fault = NetworkFault::Refused;
    }
    return {m_ownFault != NetworkFault::None ? m_ownFault : fault, answer};
}
