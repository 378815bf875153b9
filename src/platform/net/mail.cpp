#include "platform/net/mail.h"

#include <QBuffer>

#include "platform/net/transfer.h"

namespace {

curl_usessl tlsFor(const MailServer& server) {
    if (server.security == MailServer::None) return CURLUSESSL_NONE;
    return server.security == MailServer::StartTlsIfOffered && server.user.isEmpty() ? CURLUSESSL_TRY
                                                                                     : CURLUSESSL_ALL;
}

}  // namespace

NetworkResult sendMail(const MailServer& server, const MailMessage& message, const Progress& progress) {
    const QStringList receivers = message.recipients + message.copies;
    for (const QString& address : receivers + QStringList(message.sender))
        if (!isMailAddress(address)) return {NetworkFault::BadRequest, address};
    if (message.recipients.isEmpty() || server.host.isEmpty()) return {NetworkFault::BadRequest, {}};
    std::optional<QByteArray> text = composeMail(message);
    if (!text) return {NetworkFault::LocalFile, {}};

    Transfer transfer(server.timeoutSeconds);
    const bool tlsAtOnce = server.security == MailServer::Tls || server.port == 465;
    const QString port = server.port > 0 ? ':' + QString::number(server.port) : QString();
    transfer.set(CURLOPT_URL, (tlsAtOnce ? "smtps://" : "smtp://") + server.host.trimmed() + port);
    transfer.set(CURLOPT_PROTOCOLS_STR, "smtp,smtps");
    transfer.set(CURLOPT_USE_SSL, long(tlsFor(server)));
    if (!server.user.isEmpty()) {
        transfer.set(CURLOPT_USERNAME, server.user);
        transfer.set(CURLOPT_PASSWORD, server.password);
    }
    QList<QByteArray> to;
    for (const QString& address : receivers) to.append('<' + address.toLatin1() + '>');
    transfer.set(CURLOPT_MAIL_FROM, '<' + message.sender + '>');
    transfer.set(CURLOPT_MAIL_RCPT, to);
    QBuffer source(&*text);
    source.open(QIODevice::ReadOnly);
    transfer.sendFrom(source);

    return transfer.run(progress);
}
