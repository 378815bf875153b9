#include "orders/texts/text_lines.h"

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"
#include "platform/tables/record_batch.h"
#include "platform/tables/steady_records.h"

namespace {

Table& stored = DMFATURA.TBFATUROPE;

constexpr QStringView kCountedTypes = u"OMSDABVGE", kRunningTextTypes = u"IJDAVGE";
constexpr QStringView kTypesOfDocuments[] = {u"EVG", u"DLABF", u"MSOIJCKH"};  // by TeosFATURATIPOARQUIVO
constexpr QStringView kReference = u"P";

QString letterOf(TextType type) {
    return QChar(char(type));
}

bool isOn(const DocumentText& text) {
    return !stored.atEnd() && stored.integer("NUMPEDOPE") == text.number &&
           stored.text("TIPHISTOPE") == letterOf(text.type) &&
           stored.text("CODMATOPE") == withoutTrailingBlanks(text.product);
}

bool seekLine(const DocumentText& text, int line) {
    return stored.seek(text.number, letterOf(text.type), text.product, line);
}

bool appendLine(int number, const QString& type) {
    if (!APPEND_REG(stored)) return false;
    stored.set("NUMPEDOPE", number);
    stored.set("TIPHISTOPE", type);
    return true;
}

bool writeLine(RecordBatch& batch, const DocumentText& text, int line, const QString& content) {
    if (seekLine(text, line)) {
        if (stored.text("HISTOPE") == withoutTrailingBlanks(content)) return true;
        if (!LOCK_REG(stored)) return false;
    } else {
        if (!appendLine(text.number, letterOf(text.type))) return false;
        stored.set("CODMATOPE", text.product);
        stored.set("NUMHISTOPE", line);
    }
    stored.set("HISTOPE", content);
    batch.take();
    return true;
}

bool writeText(RecordBatch& batch, const DocumentText& text, const QStringList& lines) {
    REGISTRA(QString("FATUROPE_GRAVAITEM - Pedido: %1 - Tipo: %2 - Código: %3")
                 .arg(text.number)
                 .arg(letterOf(text.type), text.product));
    const int count = countOfLines(lines);
    if (count > kMostTextLines)
        return MENS_DBSEEK(
            QString("TEXTO COM %1 LINHAS. O MÁXIMO PERMITIDO É DE %2 LINHAS.").arg(count).arg(kMostTextLines),
            msgSEM_MENSAGEM);
    for (int line = 1; line <= count; ++line)
        if (!writeLine(batch, text, line, lines[line - 1])) return false;
    // Lines beyond a count stay: another item of the same product may have a higher one.
    if (!kCountedTypes.contains(letterOf(text.type))) {
        for (int line = count + 1; line <= kMostTextLines && seekLine(text, line); ++line)
            if (!removeRecord(stored, batch)) return false;
    }
    return true;
}

}  // namespace

QString asRunningText(const QStringList& lines) {
    QString text;
    for (const QString& line : lines) text += line.leftJustified(kTextLineLength);
    return text.simplified();
}

int countOfLines(const QStringList& lines) {
    return lines.size() == 1 && TznOBRVCL::ISSTREMPTY(lines.first()) ? 0 : int(lines.size());
}

QStringList FATUROPE_LEITEM(const DocumentText& text, int count, int minimum) {
    const bool isRunningText = kRunningTextTypes.contains(letterOf(text.type));
    const int most = count == kAllLines ? kMostTextLines : count;
    const SteadyRecords steady(stored);
    QStringList lines;
    for (bool found = most > 0 && stored.seek(text.number, letterOf(text.type), text.product); found;
         found = lines.size() < most && stored.next() && isOn(text))
        lines << (isRunningText ? stored.rawText("HISTOPE") : stored.text("HISTOPE").remove("\r\n"));
    lines.resize(std::max({int(lines.size()), count, minimum}));
    return lines;
}

bool FATUROPE_GRAVAITEM(const DocumentText& text, const QStringList& lines) {
    return writeTexts({{text, lines}});
}

bool writeTexts(const QList<WrittenText>& texts) {
    ChangeGroup changes;
    RecordBatch batch(stored);
    for (const auto& [text, lines] : texts)
        if (!writeText(batch, text, lines)) return false;
    batch.write();
    changes.commit();
    return true;
}

// What does not fit into the line stands in the column of the product.
static QString referenceIn(const Cursor& line) {
    return withoutTrailingBlanks(line.rawText("HISTOPE") + line.text("CODMATOPE"));
}

QString readOrderReference(int order) {
    return stored.seek(order, kReference.toString()) ? referenceIn(stored) : QString();
}

QString readOrderReference(int order, const Table& ofCompany) {
    const auto line = cursorByKey(ofCompany);
    return line->seek(order, kReference.toString()) ? referenceIn(*line) : QString();
}

bool writeOrderReference(int order, const QString& reference) {
    REGISTRA(QString("FATUROPE_GRAVAITEM - Pedido: %1 - Tipo: %2").arg(order).arg(kReference));
    if (readOrderReference(order) == reference) return true;
    if (!(stored.seek(order, kReference.toString()) ? LOCK_REG(stored)
                                                    : appendLine(order, kReference.toString())))
        return false;
    stored.set("HISTOPE", reference.left(kTextLineLength));
    stored.set("CODMATOPE", reference.mid(kTextLineLength));
    stored.post();
    return true;
}

bool isTextOf(TeosFATURATIPOARQUIVO kind, QChar type) {
    return kTypesOfDocuments[int(kind)].contains(type);
}

bool FATUROPE_EXCMESMO(int number, TeosFATURATIPOARQUIVO kind) {
    REGISTRA(QString("FATUROPE_EXCMESMO - Chave: %1").arg(number));
    ChangeGroup changes;
    stored.lockAhead({{number}});
    RecordBatch batch(stored);
    for (bool found = stored.seek(number); found && stored.integer("NUMPEDOPE") == number;
         found = stored.next()) {
        const QChar type = stored.rawText("TIPHISTOPE").front();
        if (isTextOf(kind, type) && !removeRecord(stored, batch)) return false;
    }
    batch.write();
    changes.commit();
    return true;
}
