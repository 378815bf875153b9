// An e-mail and the text that goes to the server.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <optional>

struct MailMessage {
    QString sender, senderName;
    QStringList recipients, copies;  // one address each
    QString subject;
    QString body;
    QStringList attachments;  // stored paths; all of them must be there
    bool isUrgent = false;
};

// An address that can go to a server as it is: no blanks, no line breaks, one "@" with something on both
// sides.
bool isMailAddress(const QString& address);

// The message as mail programs read it, in ISO-8859-1 as far as its letters allow. Nothing when an attachment
// can't be read.
std::optional<QByteArray> composeMail(const MailMessage& message);
