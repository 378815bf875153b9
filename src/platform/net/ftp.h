// Files on an FTP server. Each call connects, logs in and disconnects.
//
// Paths on the server are taken from the folder of the login, or from the server's root when they begin with
// "/".
#pragma once

#include <QString>

#include "platform/net/network.h"

struct FtpServer {
    QString host;
    int port = 21;
    // With StartTls and Tls neither login nor files travel in clear.
    enum Security { None, StartTls, Tls } security = None;
    QString user, password;
    int timeoutSeconds = 50;
};

// Into a file here (stored path), which changes only when all has arrived.
NetworkResult ftpDownload(const FtpServer& server, const QString& path, const QString& localFile);
// From a file here, replacing one of that name on the server. Incomplete: it has another size there.
NetworkResult ftpUpload(const FtpServer& server, const QString& localFile, const QString& path);
