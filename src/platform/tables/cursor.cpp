#include <QScopeGuard>
#include <cmath>

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/cursor_state.h"
#include "platform/tables/steady_records.h"
#include "platform/tables/table.h"

const std::vector<CursorState*>& CursorState::editing() {
    return ofThisProcess<std::vector<CursorState*>>();
}

void CursorState::beginEdit(Edit kind) {
    static uint64_t edits = 0;
    ofThisProcess<std::vector<CursorState*>>().push_back(this);
    editNumber = ++edits;
    edit = kind;
    modified = false;
}

void CursorState::editLocked(const unsigned char* record) {
    edited.assign(record, record + session->table->records().recordLength());
    beginEdit(Edit::Change);
}

void CursorState::endEdit() {
    std::erase(ofThisProcess<std::vector<CursorState*>>(), this);
    edit = Edit::None;
}

void CursorState::begin(std::shared_ptr<TableSession> opened) {
    session = std::move(opened);
    cursor = std::make_unique<RecordCursor>(*session->table);
    filter.clear();
    atBegin = false;
    edit = Edit::None;
}

void CursorState::end() {
    cursor.reset();
    session.reset();
    filter.clear();
}

const unsigned char* CursorState::record() {
    if (edit != Edit::None) return edited.data();
    return !isOpen() ? nullptr : steadyRecords > 0 ? cursor->bytesOnce() : cursor->bytes();
}

const unsigned char* CursorState::record(int column) {
    if (edit != Edit::None || !isOpen() || steadyRecords > 0) return record();
    const StoredColumn& wanted = session->table->records().layout().columns[size_t(column)];
    return cursor->bytes({wanted.offset, wanted.offset + wanted.length});
}

bool CursorState::moved(bool found) {
    atBegin = false;
    return found;
}

bool CursorState::isReadyToMove() {
    if (edit != Edit::None) modified ? post() : cancel();
    return isOpen();
}

void CursorState::post() {
    if (edit == Edit::None) return;
    OpenTable& table = *session->table;
    // What could not be written is put away: nobody must find it half done in the next change.
    auto failed = qScopeGuard([this] { cancel(); });
    OpenTable::Written written{edit == Edit::Change ? cursor->record() : 0, edited};
    table.write({&written, 1});
    if (edit == Edit::Change) table.unlockRecord(written.record);
    failed.dismiss();
    endEdit();
    moved(cursor->goTo(written.record));
}

void CursorState::cancel() {
    if (edit == Edit::Change) session->table->unlockRecord(cursor->record());
    endEdit();
}

std::shared_ptr<IndexTag> TableSession::tag(const QString& name) const {
    const std::string wanted = name.toStdString();
    for (const auto& tag : temporaryTags)
        if (name.compare(QString::fromStdString(tag->text.name), Qt::CaseInsensitive) == 0) return tag;
    auto tag = table->index() ? table->index()->tag(wanted) : nullptr;
    if (!tag)
        throw TableError(TableError::NoSuchTag, QStringLiteral("O índice %1 não existe.").arg(name),
                         QString::fromStdString(table->records().file().path()));
    return tag;
}

void CursorState::requireTag() const {
    if (!cursor->tag())
        throw TableError(TableError::NoSuchTag, QStringLiteral("A tabela está sem índice para a pesquisa."),
                         QString::fromStdString(session->table->records().file().path()));
}

std::optional<std::string> CursorState::keyOf(const QVariantList& values) const {
    requireTag();
    std::vector<KeyValue> keys;
    keys.reserve(size_t(values.size()));
    for (const QVariant& value : values) {
        switch (value.typeId()) {
            case QMetaType::Bool:
                keys.push_back(KeyValue::ofLogical(value.toBool()));
                break;
            case QMetaType::QDate:
            case QMetaType::QDateTime: {
                const QDate day = value.toDate();
                keys.push_back(KeyValue::ofDate(day.isValid() ? int(day.toJulianDay()) : 0));
                break;
            }
            case QMetaType::Int:
            case QMetaType::UInt:
            case QMetaType::LongLong:
            case QMetaType::ULongLong:
            case QMetaType::Double:
                keys.push_back(KeyValue::ofNumber(value.toDouble()));
                break;
            default:
                keys.push_back(KeyValue::ofText(files::toAnsiString(value.toString())));
        }
    }
    return cursor->tag()->key.leadingBytes(keys);
}

std::vector<std::string> CursorState::keysOf(const QList<QVariantList>& keys) const {
    std::vector<std::string> all;
    for (const QVariantList& values : keys)
        if (const auto key = keyOf(values)) all.push_back(*key);
    return all;
}

int CursorState::place(const ColumnRef& column) const {
    const int place = !session        ? -1
                      : column.m_name ? session->values.indexOf(column.m_name, column.m_key)
                      : column.m_text ? session->values.indexOf(column.m_text->toLatin1().constData())
                                      : column.m_place;
    if (place >= 0 && place < session->values.columns().size()) return place;
    const QString text = column.m_name   ? QString::fromUtf8(column.m_name)
                         : column.m_text ? *column.m_text
                                         : QString::number(column.m_place);
    if (!isOpen())
        throw TableError(TableError::NotOpen,
                         QStringLiteral("A tabela da coluna %1 não está aberta.").arg(text), {}, text);
    const QString table = QString::fromStdString(session->table->records().file().path());
    throw TableError(TableError::NoSuchColumn, QStringLiteral("A coluna %1 não existe na tabela.").arg(text),
                     table, text);
}

SteadyRecords::SteadyRecords(const Cursor& cursor) : m_state(CursorState::of(cursor)) {
    ++m_state.steadyRecords;
}
SteadyRecords::~SteadyRecords() {
    --m_state.steadyRecords;
}

Cursor::Cursor() : d(std::make_unique<CursorState>()) {}
Cursor::~Cursor() = default;

void Cursor::setFilter(const QString& condition) {
    if (!d->isOpen()) return;
    std::optional<Condition> filter;
    if (!condition.trimmed().isEmpty()) {
        const QByteArray text = files::toAnsi(condition);
        filter.emplace(std::string_view(text.data(), size_t(text.size())),
                       d->session->table->records().layout());
    }
    d->cursor->setFilter(std::move(filter));
    d->filter = condition;
}

QString Cursor::filter() const {
    return d->filter;
}

QString Cursor::quoted(const QString& value) {
    return u'"' + QString(value).replace(u'"', QStringLiteral("\"\"")) + u'"';
}

QString Cursor::quoted(const QDate& value) {
    return value.isValid() ? value.toString(QStringLiteral("'CTOD(\"'dd/MM/yyyy'\")'"))
                           : QStringLiteral("CTOD(\"\")");
}

bool Cursor::first() {
    if (!d->isReadyToMove()) return false;
    if (d->moved(d->cursor->first())) return true;
    d->cursor->goToEnd();
    return false;
}

bool Cursor::last() {
    if (!d->isReadyToMove()) return false;
    if (d->moved(d->cursor->last())) return true;
    d->cursor->goToEnd();
    return false;
}

bool Cursor::next() {
    return d->isReadyToMove() && d->moved(d->cursor->next());
}

bool Cursor::prior() {
    if (!d->isReadyToMove()) return false;
    const bool found = d->moved(d->cursor->prior());
    d->atBegin = !found;
    return found;
}

bool Cursor::goTo(quint32 recordNumber) {
    return d->isReadyToMove() && d->moved(d->cursor->goTo(recordNumber));
}

void Cursor::goToEnd() {
    if (!d->isReadyToMove()) return;
    d->cursor->goToEnd();
    d->moved(false);
}

bool Cursor::atEnd() const {
    return d->edit == CursorState::Edit::None && recordNumber() == 0;
}
bool Cursor::atBegin() const {
    return d->atBegin;
}

quint32 Cursor::recordNumber() const {
    return d->isOpen() ? d->cursor->record() : 0;
}

quint32 Cursor::recordCount() const {
    quint32 count = 0;
    if (d->isOpen()) d->session->table->consistently([&] { count = d->session->table->state().records; });
    return count;
}

void Cursor::setTag(const QString& name) {
    if (d->isOpen()) d->cursor->setTag(name.isEmpty() ? nullptr : d->session->tag(name));
}

QString Cursor::tag() const {
    const IndexTag* tag = d->isOpen() ? d->cursor->tag() : nullptr;
    return tag ? QString::fromStdString(tag->text.name) : QString();
}

quint32 Cursor::count() const {
    return d->isOpen() ? d->cursor->count() : 0;
}

double Cursor::relativePosition() const {
    return d->isOpen() ? d->cursor->position() : 0;
}

bool Cursor::goToRelativePosition(double position) {
    if (!d->isReadyToMove()) return false;
    if (d->moved(d->cursor->goToPosition(position))) return true;
    d->cursor->goToEnd();
    return false;
}

bool Cursor::seek(const QVariantList& values) {
    if (!d->isReadyToMove()) return false;
    const auto key = d->keyOf(values);
    return key && d->cursor->seekTaken(*key) && d->moved(true);
}

bool Cursor::seekPrefix(const QString& keyText) {
    if (!d->isReadyToMove()) return false;
    d->requireTag();
    const bool isText = d->cursor->tag()->key.parts().front().kind != KeyExpression::Part::Number &&
                        d->cursor->tag()->key.parts().front().kind != KeyExpression::Part::Date;
    if (!isText) return seek(QVariantList{keyText});
    const std::string beginning = files::toAnsiString(keyText);
    return std::ssize(beginning) <= d->cursor->tag()->key.width() && d->cursor->seek(beginning) &&
           d->moved(true);
}

bool Cursor::seekNearest(const QVariantList& values) {
    if (!d->isReadyToMove()) return false;
    const auto key = d->keyOf(values);
    if (key && d->cursor->seekFrom(*key)) return d->moved(true);
    d->cursor->goToEnd();
    return d->moved(false);
}

void Cursor::readAhead(const QList<QVariantList>& keys) const {
    if (d->isOpen() && d->isRemote()) d->cursor->readAhead(d->keysOf(keys));
}

bool Cursor::isDeleted() const {
    const unsigned char* record = d->record();
    return record && d->session->table->records().isDeleted(record);
}

bool Cursor::locate(const QStringList& names, const QVariantList& values) {
    if (!d->isReadyToMove()) return false;
    QStringList terms;
    for (qsizetype i = 0; i < names.size() && i < values.size(); ++i) {
        const QString name = columns()[d->place(names[i])].name;
        switch (values[i].typeId()) {
            case QMetaType::Bool:
                terms += (values[i].toBool() ? QString() : QStringLiteral("NOT ")) + name;
                break;
            case QMetaType::QDate:
            case QMetaType::QDateTime:
                terms += name + '=' + quoted(values[i].toDate());
                break;
            case QMetaType::QString:
                terms += name + '=' + quoted(values[i].toString());
                break;
            default:
                terms +=
                    name + '=' + QString::number(values[i].toDouble(), 'f', QLocale::FloatingPointShortest);
        }
    }
    const QByteArray text = files::toAnsi(terms.join(QStringLiteral(" AND ")));
    const Condition wanted({text.data(), size_t(text.size())}, d->session->table->records().layout());
    return d->cursor->find(wanted) && d->moved(true);
}

QString Cursor::text(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record ? d->session->values.text(record, place, true) : QString();
}

QString Cursor::text(const ColumnRef& column, int first, int width) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record ? d->session->values.part(record, place, first - 1, width) : QString();
}

QString Cursor::rawText(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record ? d->session->values.text(record, place, false) : QString();
}

double Cursor::number(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record ? d->session->values.number(record, place) : 0;
}

int Cursor::integer(const ColumnRef& column) const {
    return int(std::clamp(std::round(number(column)), -2147483647.0, 2147483647.0));
}

QDate Cursor::date(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record ? d->session->values.date(record, place) : QDate();
}

bool Cursor::logical(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return record && d->session->values.logical(record, place);
}

QVariant Cursor::value(const ColumnRef& column) const {
    const int place = d->place(column);
    if (const unsigned char* record = d->record(place)) return d->session->values.value(record, place);
    std::vector<unsigned char> empty(d->session->table->records().recordLength());
    d->session->table->records().clearRecord(empty.data());
    return d->session->values.value(empty.data(), place);
}

bool Cursor::isEmpty(const ColumnRef& column) const {
    const int place = d->place(column);
    const unsigned char* record = d->record(place);
    return !record || d->session->values.isEmpty(record, place);
}

QString Cursor::evaluate(const QString& expression) const {
    const unsigned char* record = d->record();
    if (!record) return {};
    auto known = d->session->expressions.find(expression);
    if (known == d->session->expressions.end()) {
        KeyExpression key(files::toAnsiString(expression), d->session->table->records().layout());
        known = d->session->expressions.emplace(expression, std::move(key)).first;
    }
    return files::fromAnsi(known->second.text(record));
}

const QList<Column>& Cursor::columns() const {
    static const QList<Column> none;
    return d->session ? d->session->values.columns() : none;
}

int Cursor::columnIndex(const QString& name) const {
    return d->session ? d->session->values.indexOf(name.toLatin1().constData()) : -1;
}

std::unique_ptr<Cursor> Cursor::newCursor() const {
    std::unique_ptr<Cursor> cursor(new Cursor);
    if (!d->isOpen()) return cursor;
    cursor->d->begin(d->session);
    cursor->setFilter(d->filter);
    cursor->setTag(tag());
    cursor->d->cursor->goTo(d->cursor->record());
    return cursor;
}
