#include "framework/registers/register_record.h"

#include <algorithm>

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"

// Fields

const void* RegisterRecord::Field::address() const {
    return std::visit([](const auto& held) -> const void* { return &held; }, value);
}

QVariant RegisterRecord::Field::variant() const {
    return std::visit([](const auto& held) { return QVariant(held); }, value);
}

void RegisterRecord::Field::set(const QVariant& newValue) {
    std::visit([&](auto& held) { held = newValue.value<std::decay_t<decltype(held)>>(); }, value);
}

QString& RegisterRecord::code(const FieldPlace& place, const Register& of, TtpinfOBRIG needed,
                              const FieldRules& rules) {
    QString& field = text(place, rules);
    if (needed == tpinfDEPENDE) m_fields.back().rules.isCheckedLater = true;
    m_fields.back().codesOf = &of;
    m_fields.back().needed = needed;
    return field;
}

const RegisterRecord::Field* RegisterRecord::findField(const void* value) const {
    const auto field = std::ranges::find(m_fields, value, &Field::address);
    return field == m_fields.end() ? nullptr : &*field;
}

const RegisterRecord::Field& RegisterRecord::fieldOf(const void* value) const {
    if (const Field* field = findField(value)) return *field;
    throw std::logic_error("no working field of this record");
}

Column RegisterRecord::columnOf(const Field& field) const {
    if (field.place.flag) {
        const ColumnType type =
            std::holds_alternative<int>(field.value) ? ColumnType::Numeric : ColumnType::Text;
        return {.name = field.place.column, .type = type, .length = flagWidth(field.place.flag)};
    }
    const int place = m_register.table.columnIndex(field.place.column);
    if (place < 0)
        throw TableError(TableError::NoSuchColumn, "A coluna não existe.", m_register.name(),
                         field.place.column);
    return m_register.table.columns()[place];
}

bool RegisterRecord::isKey(const Field& field) const {
    return m_register.keyColumns().contains(field.place.column);
}

QVariantList RegisterRecord::key() const {
    QVariantList values;
    for (const QString& column : m_register.keyColumns())
        for (const Field& field : m_fields)
            if (field.place.column == column) values << field.variant();
    return values;
}

QList<Table*> RegisterRecord::tablesOfCodes() const {
    QList<Table*> tables;
    for (const Field& field : m_fields)
        if (field.codesOf && !tables.contains(&field.codesOf->table)) tables << &field.codesOf->table;
    return tables;
}

// Loading

static QVariant valueIn(const Table& table, const QString& column, const QVariant& like) {
    switch (like.typeId()) {
        case QMetaType::QString:
            return table.text(column);
        case QMetaType::Bool:
            return table.text(column) == "S" || table.logical(column);
        case QMetaType::Double:
            return table.number(column);
        case QMetaType::Int:
            return table.integer(column);
        default:
            return table.date(column);
    }
}

QVariant RegisterRecord::storedValue(const Field& field) const {
    const QVariant like = field.variant();
    if (!field.place.flag) return valueIn(m_register.table, field.place.column, like);
    QVariant value = flagOf(m_register.table.text(field.place.column), field.place.flag);
    if (like.typeId() == QMetaType::Bool) return value == "S";
    value.convert(like.metaType());
    return value;
}

void RegisterRecord::PREPVAR(TfmINCALT mode) {
    REGISTRA(m_register.name() + "_PREPVAR - " + OBR_TRTfmINCALT(mode));
    m_isNew = isNew(mode);
    rememberRecord();
    for (Field& field : m_fields) {
        field.set(mode == fmINCLUSAO ? field.rules.whenNew : storedValue(field));
        field.loaded = field.variant();
        field.written.clear();
    }
    if (mode == fmINCLUSAO) takeOwner();
}

void RegisterRecord::rememberRecord() {
    m_loadedRecord = m_register.table.recordNumber();
    m_loadedKey = m_register.currentKey();
}

void RegisterRecord::takeOwner() {
    const QVariantList owner = m_register.owner();
    for (Field& field : m_fields) {
        const qsizetype place = m_register.keyColumns().indexOf(field.place.column);
        if (place >= 0 && place < owner.size()) field.set(owner[place]);
    }
}

// Checking

static bool isBlank(const QVariant& value) {
    if (value.typeId() == QMetaType::QString) return TznOBRVCL::ISSTREMPTY(value.toString());
    return value.typeId() == QMetaType::QDate ? !value.toDate().isValid() : value.toDouble() == 0;
}

bool RegisterRecord::refuseField(const Field& field, const QString& message) {
    m_faulty = field.address();
    m_message = message;
    return false;
}

// A record is named before anything is said about the rest of it.
bool RegisterRecord::checkKey(TfmINCALT mode) {
    for (const Field& field : m_fields) {
        if (!isKey(field) || !isBlank(field.variant())) continue;
        const Register& subject = field.codesOf ? *field.codesOf : m_register;
        return refuseField(field,
                           field.rules.mandatory.isEmpty() ? subject.notInformed : field.rules.mandatory);
    }
    return !isNew(mode) || m_register.isKeyShared || !m_register.seek(key()) || refuseTwin();
}

bool RegisterRecord::checkFields() {
    return std::ranges::all_of(
        m_fields, [this](const Field& field) { return field.rules.isCheckedLater || checkField(field); });
}

// A new record that is there already: the user sees what of its key he has typed.
bool RegisterRecord::refuseTwin() {
    const QString column = m_register.keyColumns().value(m_register.owner().size());
    const auto field = std::ranges::find(m_fields, column, [](const Field& f) { return f.place.column; });
    return refuseField(*field, QString(m_register.alreadyExists).replace("%1", field->variant().toString()));
}

bool RegisterRecord::checkField(const Field& field) {
    const FieldRules& rules = field.rules;
    const QVariant value = field.variant();
    const bool blank = isBlank(value);
    if (blank && !rules.mandatory.isEmpty()) return refuseField(field, rules.mandatory);
    if ((!blank || rules.isNeeded) && rules.valid && !rules.valid(value.toString()))
        return refuseField(field, KMENS_GERAL);
    return !field.codesOf || !field.codesOf->isInUse() || acceptsCode(field, value.toString()) ||
           refuseField(field, KMENS_GERAL);
}

// A record that companies share may name what only another one of them has, such as its salesman.
bool RegisterRecord::acceptsCode(const Field& field, const QString& code) const {
    const Register& codes = *field.codesOf;
    if (codes.DBSEEK(code, msgSEM_MENSAGEM, field.needed)) return true;
    if (m_isNew || code.isEmpty() || field.loaded != QVariant(code)) return false;
    const QString fault = KMENS_GERAL;
    const QStringList own = ARQUIVOSdaTABELA(codes.table),
                      all = ARQUIVOSdaTABELA(
                          codes.table, hooks.foldersOfSharers(m_register.table)(codes.table.fileName()));
    for (const QString& path : all.mid(own.size())) {
        Table ofOther(path);
        const OpenTables opened(ofOther);
        if (opened && ofOther.newCursor()->locate({codes.keyColumns().first()}, {code})) return true;
    }
    KMENS_GERAL = fault;
    return false;
}

// What was written last counts as loaded. Not before the next check, for a class's own MANUT_KMENS may still
// ask what has changed.
void RegisterRecord::startFromWritten(TfmINCALT mode) {
    for (Field& field : m_fields) {
        if (!field.written.isValid()) continue;
        field.loaded = std::exchange(field.written, {});
        m_isNew = isNew(mode);
    }
}

bool RegisterRecord::CONSISTE(TfmINCALT mode, TmsgOPCAO option) {
    startFromWritten(mode);
    m_faulty = nullptr;
    m_message.clear();
    if (checkFirst(mode) && checkKey(mode) && checkFields() && check(mode)) return true;
    return !m_message.isEmpty() && MENS_DBSEEK(m_message, option);
}

// A new key names another record, unless several may share one.
bool RegisterRecord::isTheLoadedOne() const {
    return !m_isNew && (m_register.isKeyShared || std::ranges::all_of(m_fields, [this](const Field& field) {
                            return !isKey(field) || field.loaded == field.variant();
                        }));
}

// Its number alone doesn't tell: that of a record which was taken back goes to the next one.
bool RegisterRecord::findLoaded() const {
    Table& table = m_register.table;
    return table.goTo(m_loadedRecord) && !table.isDeleted() && m_register.currentKey() == m_loadedKey;
}

static const char* const kDeletedMeanwhile =
    "ESTE REGISTRO FOI EXCLUÍDO POR OUTRO USUÁRIO ENQUANTO ERA ALTERADO.";

// A record that another station has deleted since it was loaded is written again only when the user says so.
bool RegisterRecord::mayComeBack(TmsgOPCAO option) {
    m_mayComeBack = false;
    if (!isTheLoadedOne() || findLoaded()) return true;
    KMENS_GERAL = kDeletedMeanwhile;
    m_mayComeBack = option == msgCOM_MENSAGEM &&
                    SIM_NAO(KMENS_GERAL + "\r\nDeseja incluí-lo novamente ?", "N_Registro Excluído");
    return m_mayComeBack;
}

bool RegisterRecord::MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) {
    REGISTRA(m_register.name() + "_MANUT_KMENS - " + OBR_TRTfmINCALT(mode));
    if (!CONSISTE(mode, option) || !mayComeBack(option)) return false;
    try {
        if (!write(mode)) return !m_message.isEmpty() && MENS_DBSEEK(m_message, option);
    } catch (const TableError& error) {
        // An edit counts digits, but a minus sign takes a place of the column too.
        const auto field =
            std::ranges::find(m_fields, error.column(), [](const Field& f) { return f.place.column; });
        if (error.code() != TableError::ValueTooWide || field == m_fields.end()) throw;
        refuseField(*field, "VALOR INFORMADO ESTÁ FORA DO LIMITE PERMITIDO PARA O CAMPO.");
        return MENS_DBSEEK(m_message, option);
    }
    for (Field& field : m_fields) field.written = field.variant();
    return true;
}

// Writing

void RegisterRecord::stamp(const char* user, const char* day) {
    Table& table = m_register.table;
    if (table.columnIndex(user) >= 0) table.set(user, znGERAL.CODIGOUSU);
    if (table.columnIndex(day) >= 0) table.set(day, znGERAL.DATADIA);
}

// A write that fails leaves no record half changed.
struct EndOfEdit {
    Table& table;
    ~EndOfEdit() {
        if (table.isEditing()) table.cancel();
    }
};

void RegisterRecord::keepTogether(std::initializer_list<const void*> values) {
    const auto isOne = [&](const Field& field) { return std::ranges::count(values, field.address()) != 0; };
    const auto isTyped = [&](const Field& field) {
        return isOne(field) && !field.isLeftAlone && field.loaded != field.variant();
    };
    if (std::ranges::none_of(m_fields, isTyped)) return;
    for (Field& field : m_fields)
        if (isOne(field)) field.loaded = {};
}

bool RegisterRecord::write(TfmINCALT mode) {
    Table& table = m_register.table;
    ChangeGroup changes;
    const EndOfEdit endOfEdit{table};
    // Another station may have deleted the record, or added its like.
    const bool isSameRecord = !isNew(mode) && isTheLoadedOne();
    const bool isThere = isSameRecord ? findLoaded() : !m_register.isKeyShared && m_register.seek(key());
    if (isThere && isNew(mode)) return refuseTwin();
    if (!isThere && isSameRecord && !m_mayComeBack) {
        m_message = kDeletedMeanwhile;
        return false;
    }
    m_hasComeBack = !isThere && !isNew(mode);
    if (isThere) {
        if (!LOCK_REG(table)) return false;
        stamp("QUEMALT", "DATAALT");
    } else {
        if (!APPEND_REG(table)) return false;
        stamp("QUEMINC", "DATAINC");
    }
    // What the user has left alone may have been changed by another station meanwhile, also where the form
    // shows a value that the record lacked.
    for (const Field& field : m_fields) {
        if (isThere && isSameRecord &&
            (field.loaded == field.variant() ||
             (field.isLeftAlone && field.loaded.isValid() && field.loaded != storedValue(field))))
            continue;
        const QVariant value = field.variant();
        const bool isYesNo = value.typeId() == QMetaType::Bool;
        QVariant stored = isYesNo ? QVariant(BOLtoSTR(value.toBool())) : value;
        if (field.place.flag && value.typeId() == QMetaType::Int)
            stored = TznOBRVCL::INTtoSTR_ZEROS(value.toInt(), flagWidth(field.place.flag));
        if (field.place.flag)
            table.set(field.place.column,
                      withFlag(table.rawText(field.place.column), field.place.flag, stored.toString()));
        else if (isYesNo && columnOf(field).type == ColumnType::Logical)
            table.set(field.place.column, value);
        else
            table.set(field.place.column, stored);
    }
    table.post();
    // Of two that are added in the same moment the first one stays: equal keys keep the order of the records.
    const quint32 own = table.recordNumber();
    if (!isThere && !m_register.isKeyShared && m_register.seek(key()) && table.recordNumber() != own)
        return refuseTwin();
    table.goTo(own);
    rememberRecord();
    if (!writeRelated(mode)) return false;
    changes.commit();
    return true;
}
