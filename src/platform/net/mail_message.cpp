#include "platform/net/mail_message.h"

#include <QDateTime>
#include <QLocale>
#include <QMimeDatabase>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QUrl>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

bool isPlain(const QString& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c >= ' ' && c < '\x7F'; });
}

// The older mail programs of customers show ISO-8859-1 best; other letters need UTF-8.
struct Encoded {
    const char* charset;
    QByteArray bytes;
};

Encoded encoded(const QString& text) {
    const bool narrow = std::all_of(text.begin(), text.end(), [](QChar c) {
        return c < QChar(0x80) || (c >= QChar(0xA0) && c <= QChar(0xFF));
    });
    return narrow ? Encoded{"ISO-8859-1", text.toLatin1()} : Encoded{"UTF-8", text.toUtf8()};
}

// Text for a header line. Accents go in words of their own, short enough for every server; line breaks can't
// add headers.
QByteArray headerText(const QString& text) {
    const QString line = text.simplified();
    if (isPlain(line) && line.size() < 70 && !line.contains("=?")) return line.toLatin1();
    const Encoded whole = encoded(line);
    const bool narrow = whole.bytes.size() == line.size();
    QByteArray result;
    for (qsizetype start = 0, end = 0; start < line.size(); start = end) {
        QByteArray word;
        while (end < line.size()) {
            const QString letter = line.mid(end, line[end].isHighSurrogate() ? 2 : 1);
            const QByteArray bytes = narrow ? letter.toLatin1() : letter.toUtf8();
            if (word.size() + bytes.size() > 42) break;
            word += bytes;
            end += letter.size();
        }
        if (!result.isEmpty()) result += "\r\n ";
        result += QByteArray("=?") + whole.charset + "?B?" + word.toBase64() + "?=";
    }
    return result;
}

QByteArray mailbox(const QString& name, const QString& address) {
    if (name.trimmed().isEmpty()) return address.toLatin1();
    QByteArray shown = headerText(name);
    if (!shown.startsWith("=?")) shown = '"' + shown.replace('\\', "\\\\").replace('"', "\\\"") + '"';
    return shown + "\r\n <" + address.toLatin1() + '>';
}

// Lines stay readable for whoever looks at the raw text, and none gets too long for a server.
QByteArray quotedPrintable(const QByteArray& text) {
    QByteArray result;
    qsizetype column = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (byte == '\n') {
            result += "\r\n";
            column = 0;
            continue;
        }
        const bool atEnd = i + 1 == text.size() || text[i + 1] == '\n';
        const bool asItIs =
            (byte > ' ' && byte < 0x7F && byte != '=') || ((byte == ' ' || byte == '\t') && !atEnd);
        const QByteArray piece =
            asItIs ? QByteArray(1, text[i]) : '=' + QByteArray(1, text[i]).toHex().toUpper();
        if (column + piece.size() > 75) {
            result += "=\r\n";
            column = 0;
        }
        result += piece;
        column += piece.size();
    }
    return result;
}

QByteArray textPart(const QString& body) {
    const Encoded text = encoded(QString(body).replace("\r\n", "\n").replace('\r', '\n'));
    return QByteArray("Content-Type: text/plain; charset=") + text.charset +
           "\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\n" + quotedPrintable(text.bytes) + "\r\n";
}

QByteArray filePart(const QString& path, const QByteArray& content) {
    const QString name = files::absolutePath(path).section('\\', -1);
    const QString type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension).name();
    // Names with accents are given in the old way and in the new one.
    const QByteArray fileName = isPlain(name) ? "filename=\"" + name.toLatin1() + '"'
                                              : "filename*=UTF-8''" + QUrl::toPercentEncoding(name);
    QByteArray part = "Content-Type: " + type.toLatin1() + ";\r\n name=\"" + headerText(name) +
                      "\"\r\nContent-Disposition: attachment;\r\n " + fileName +
                      "\r\nContent-Transfer-Encoding: base64\r\n\r\n";
    const QByteArray text = content.toBase64();
    for (qsizetype start = 0; start < text.size(); start += 76) part += text.mid(start, 76) + "\r\n";
    return part;
}

}  // namespace

bool isMailAddress(const QString& address) {
    static const QRegularExpression form("\\A[!-~]+@[!-~]+\\z");
    static const QRegularExpression reserved("[<>,;:\"\\\\()\\[\\]]");
    return form.match(address).hasMatch() && address.count('@') == 1 && !address.contains(reserved);
}

std::optional<QByteArray> composeMail(const MailMessage& message) {
    const QDateTime now = QDateTime::currentDateTime();
    const QByteArray unique = QByteArray::number(QRandomGenerator::system()->generate64(), 36);
    QByteArray mail =
        "Date: " + now.toOffsetFromUtc(now.offsetFromUtc()).toString(Qt::RFC2822Date).toLatin1() +
        "\r\nFrom: " + mailbox(message.senderName, message.sender) +
        "\r\nTo: " + message.recipients.join(",\r\n ").toLatin1();
    if (!message.copies.isEmpty()) mail += "\r\nCc: " + message.copies.join(",\r\n ").toLatin1();
    mail += "\r\nSubject: " + headerText(message.subject) + "\r\nMessage-ID: <" + unique + '.' +
            QByteArray::number(now.toMSecsSinceEpoch(), 36) + '@' +
            message.sender.section('@', 1).toLatin1() + ">\r\nMIME-Version: 1.0\r\n";
    if (message.isUrgent) mail += "X-Priority: 2\r\nImportance: high\r\n";
    if (message.attachments.isEmpty()) return mail + textPart(message.body);

    const QByteArray boundary = "=_" + unique;
    mail += "Content-Type: multipart/mixed; boundary=\"" + boundary + "\"\r\n\r\n--" + boundary + "\r\n" +
            textPart(message.body);
    for (const QString& path : message.attachments) {
        const std::optional<QByteArray> content = files::readFile(path);
        if (!content) return std::nullopt;
        mail += "--" + boundary + "\r\n" + filePart(path, *content);
    }
    return mail + "--" + boundary + "--\r\n";
}
