#include "platform/net/ftp.h"

#include <QSaveFile>
#include <QUrl>
#include <limits>

#include "platform/files/stored_path.h"
#include "platform/net/transfer.h"

namespace {

class FtpTransfer : public Transfer {
  public:
    FtpTransfer(const FtpServer& server, const QString& path) : Transfer(server.timeoutSeconds) {
        // A leading slash would be lost in the address.
        const QByteArray place = path.startsWith('/') ? "%2F" + QUrl::toPercentEncoding(path.mid(1), "/")
                                                      : QUrl::toPercentEncoding(path, "/");
        const QString start = QString("%1://%2:%3/")
                                  .arg(server.security == FtpServer::Tls ? "ftps" : "ftp",
                                       server.host.trimmed(), QString::number(server.port));
        set(CURLOPT_URL, start + place);
        set(CURLOPT_PROTOCOLS_STR, "ftp,ftps");
        set(CURLOPT_USE_SSL, long(server.security == FtpServer::None ? CURLUSESSL_NONE : CURLUSESSL_ALL));
        set(CURLOPT_FTP_FILEMETHOD, long(CURLFTPMETHOD_SINGLECWD));
        set(CURLOPT_USERNAME, server.user);
        set(CURLOPT_PASSWORD, server.password);
    }
};

}  // namespace

NetworkResult ftpDownload(const FtpServer& server, const QString& path, const QString& localFile) {
    const QString host = files::hostPath(localFile);
    QSaveFile target(host);
    if (host.isEmpty() || !target.open(QIODevice::WriteOnly)) return {NetworkFault::LocalFile, {}};
    FtpTransfer transfer(server, path);
    transfer.receiveInto(target, std::numeric_limits<qint64>::max());
    NetworkResult result = transfer.run({});
    if (result && !target.commit()) result.fault = NetworkFault::LocalFile;
    return result;
}

NetworkResult ftpUpload(const FtpServer& server, const QString& localFile, const QString& path) {
    QFile source(files::hostPath(localFile));
    if (!source.open(QIODevice::ReadOnly)) return {NetworkFault::LocalFile, {}};
    FtpTransfer transfer(server, path);
    transfer.sendFrom(source);
    transfer.letServerCloseFirst();
    // Servers call a transfer complete however its connection has ended. The star: not all can tell a size.
    transfer.set(CURLOPT_POSTQUOTE, QList<QByteArray>{"*SIZE " + path.section('/', -1).toUtf8()});
    const NetworkResult result = transfer.run({});
    for (const QByteArray& answer : transfer.answers())
        if (result && answer.startsWith("213 ") && answer.mid(4).toLongLong() != source.size())
            return {NetworkFault::Incomplete, QString::fromUtf8(answer)};
    return result;
}
