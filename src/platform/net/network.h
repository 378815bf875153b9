// What HTTP, mail and FTP have in common: results, progress, and which servers are trusted.
//
// Every call waits for its end, but the windows keep painting meanwhile; they take no input. Certificates of
// servers are always checked.
#pragma once

#include <QByteArray>
#include <QString>
#include <functional>

enum class NetworkFault {
    None,
    CannotConnect,    // no network, no such server, or it does not answer at that port
    ConnectionLost,   // also a server that stopped answering
    UntrustedServer,  // its certificate is missing, expired, of another name, or of an unknown issuer
    TlsMissing,       // it speaks in clear only, and that was not wanted
    LoginRefused,  // user or password; over HTTP also a certificate that the server wants and does not accept
    Refused,       // the server said no: `answer` has its words
    NoSuchFolder,  // on an FTP server
    Incomplete,    // what has arrived is not as long as the file
    TooLarge,      // more than the caller was ready to take
    Cancelled,     // by the progress callback
    LocalFile,     // a file here can't be read or written, be it for a full disk
    BadRequest     // an address or name that can't be one
};

struct NetworkResult {
    NetworkFault fault = NetworkFault::None;
    QString answer;  // the server's own words, or those of the network library; may be empty, holds no secret

    explicit operator bool() const { return fault == NetworkFault::None; }
};

// The fault as a sentence for the user, in Portuguese.
QString faultText(NetworkFault fault);

// Called some twenty times a second with the bytes done and those expected (0 = unknown); false cancels. The
// windows have been painted by then; whoever offers a button for cancelling lets it take its clicks here.
using Progress = std::function<bool(qint64 done, qint64 total)>;

// A PEM file (stored path) with issuers to trust besides those of the system: the authorities of the
// country's public services, or those of a test. Empty for none.
void setTrustedIssuers(const QString& storedPath);
const QString& trustedIssuers();
