// HTTP and HTTPS.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <optional>

#include "platform/certificates/certificate.h"
#include "platform/net/network.h"

struct HttpRequest {
    QString address;                         // "https://servidor/caminho"
    QList<QByteArray> headers;               // "Content-Type: text/xml; charset=utf-8"
    std::optional<Certificate> certificate;  // shown to a server that asks who we are
    QByteArray trustedIssuers;               // PEM; for this request, besides those of the system
    QString proxy, proxyUser, proxyPassword;
    int timeoutSeconds = 30;  // to connect, and for every silence after that
    qint64 sizeLimit = 64 << 20;
    Progress progress;
};

struct HttpResponse : NetworkResult {
    int status = 0;   // 200, 404 ...; 0 when there was no answer. From 400 on, the fault is `Refused`.
    QByteArray body;  // also that of a refusal
    // Whether anything of the request has left: without an answer the server may have it then.
    bool wasSent = false;
};

// Follows the server to another address, but never from HTTPS to HTTP.
HttpResponse httpGet(const HttpRequest& request);
// Goes to the given address only.
HttpResponse httpPost(const HttpRequest& request, const QByteArray& body);
