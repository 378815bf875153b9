// Sending e-mail over SMTP.
#pragma once

#include "platform/net/mail_message.h"
#include "platform/net/network.h"

struct MailServer {
    QString host;
    int port = 0;  // 0: the usual one
    // Whatever is chosen, port 465 speaks TLS from the first byte. A login goes over TLS or not at all,
    // except with None.
    enum Security { None, StartTlsIfOffered, StartTls, Tls } security = StartTls;
    QString user, password;  // no login when the user is empty
    int timeoutSeconds = 30;
};

// Sends the message to all its recipients and copies, or to nobody.
// `LocalFile` means an attachment that can't be read, `BadRequest` an address that can't be one (named in the
// answer).
NetworkResult sendMail(const MailServer& server, const MailMessage& message, const Progress& progress = {});
