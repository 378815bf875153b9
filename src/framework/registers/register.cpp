#include "framework/registers/register.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include "framework/reports/text_report.h"
#include "framework/state/hooks.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/filters.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "framework/ui/pick_list.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"

// Puts the columns of the record in the place of their names in braces.
static QString filledIn(QString text, const Cursor& record) {
    static const QRegularExpression column("\\{(\\w+)\\}");
    qsizetype from = 0;  // braces in the values themselves mean nothing
    for (QRegularExpressionMatch match; (match = column.match(text, from)).hasMatch();) {
        const QString value = record.text(match.captured(1));
        text.replace(match.capturedStart(), match.capturedLength(), value);
        from = match.capturedStart() + value.size();
    }
    return text;
}

// What it knows of its table

QString Register::name() const {
    return table.fileName().section('.', 0, 0);
}

QStringList Register::keyColumns() const {
    QStringList names;
    const QList<Tag> tags = Structure::expected(table.fileName())->tags;
    QString key = tags.isEmpty() ? nameColumn : tags.first().key;
    // "STR( NUMPARC, 2 )" is the column inside it.
    for (const QString& part : key.replace(';', '+').split('+'))
        names << part.section('(', -1).section(',', 0, 0).trimmed();
    return names;
}

QVariantList Register::currentKey() const {
    QVariantList key;
    for (const QString& column : keyColumns()) key << table.value(column);
    return key;
}

bool Register::isInUse() const {
    return table.isOpen() || belongsToModule(table);
}

// Look-ups

bool Register::isInOwnOrder() const {
    return table.filter().isEmpty() && table.tag() == name();
}

void Register::readAhead(const QList<QVariantList>& keys) const {
    if (isInOwnOrder()) table.readAhead(keys);
}

void Register::lockAhead(const QList<QVariantList>& keys) const {
    if (isInOwnOrder()) table.lockAhead(keys);
}

Sought Register::seekAndLock(const QVariantList& key) const {
    if (isInOwnOrder()) return ::seekAndLock(table, key);
    if (!seek(key)) return Sought::Missing;
    return LOCK_REG(table) ? Sought::Locked : Sought::Refused;
}

bool Register::seek(const QVariantList& key) const {
    if (isInOwnOrder()) return table.seek(key);
    // Else the user would read that his code doesn't exist. Tables of modules that he hasn't got stay closed.
    if (!table.isOpen() && belongsToModule(table))
        throw TableError(TableError::NotOpen, "A tabela " + name() + " não está aberta.", table.fileName());
    if (!table.tags().isEmpty()) return seekByKey(table, key);
    const auto everywhere = table.newCursor();
    everywhere->setFilter("");
    return everywhere->locate(keyColumns(), key) && table.goTo(everywhere->recordNumber());
}

void Register::seekOrNone(const QVariantList& key) const {
    if (!seek(key)) table.goToEnd();
}

bool Register::DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) const {
    if (TznOBRVCL::ISSTREMPTY(code)) return mandatory != tpinfOBRIGATORIO || MENS_DBSEEK(notInformed, option);
    return seek({code}) || MENS_DBSEEK(QString(notFound).replace("%1", code), option);
}

void Register::offerIn(Form& window, QLineEdit& field) const {
    window.lookUp(field, [this, &field] { MANUT(&field); });
    acceptSmallLetters(field);
}

void Register::acceptSmallLetters(QLineEdit& field) const {
    QObject::connect(&field, &QLineEdit::editingFinished, [this, &field] {
        const QString stored = asStored(field.text());
        if (stored != field.text()) field.setText(stored);
    });
}

QString Register::asStored(const QString& typed) const {
    const QString capitals = typed.toUpper(), small = typed.toLower();
    if (capitals == small || !files::fileExists(table.path())) return typed;
    const OpenTables opened(table);
    if (!opened) return typed;
    const Position position(table);
    for (const QString& code : {typed, capitals, small})  // older codes may stand in small letters
        if (seek({code})) return code;
    return typed;
}

void Register::takeNewCode(QLineEdit& field) const {
    acceptSmallLetters(field);
    QObject::connect(&field, &QLineEdit::editingFinished, [this, &field] {
        const Position position(table);
        if (!seek({field.text()})) field.setText(field.text().toUpper());
    });
}

QString Register::PESQNOME(const QString& code, TsdaGERAL output, TtpinfOBRIG mandatory) const {
    if (mandatory != tpinfOBRIGATORIO && TznOBRVCL::ISSTREMPTY(code)) return {};
    TznOBRVCL::ISSTREMPTY(code) ? table.goToEnd() : seekOrNone({code});
    if (table.atEnd()) return INFORMAcodigoINEXISTENTE(code);
    const QString text = table.text(nameColumn);
    return output == sdaCOM_CODIGO ? code.trimmed() + " - " + text : text;
}

// Maintenance

// Of the register that is maintained for one owner; a form of his may maintain another one meanwhile.
static const Register* ownedRegister = nullptr;
static QVariantList currentOwner;

QVariantList Register::owner() const {
    return ownedRegister == this ? currentOwner : QVariantList();
}

void Register::MANUT_DE(const QVariantList& owner, const QString& title, QLineEdit* field) const {
    const QScopedValueRollback owned(ownedRegister, this);
    const QScopedValueRollback whose(currentOwner, owner);
    const OpenTables opened(table);
    if (!opened) return;
    const Position position(table);
    PickList list = pickList();
    list.title = title;
    list.condition = conditionOf(owner);
    const QStringList key = keyColumns();
    for (qsizetype i = 0; i < owner.size(); ++i)
        list.keyPrefix +=
            owner[i].toString().leftJustified(table.columns()[table.columnIndex(key[i])].length);
    list.keyColumn = key.value(owner.size(), list.keyColumn);
    list.chosenColumn = list.keyColumn;
    list.whenEmpty = QString(ownerHasNone).replace("%1", owner.value(0).toString());
    MNTEXECUTA(list, field);
}

QString Register::conditionOf(const QVariantList& owner) const {
    TtrataFILTER condition;
    for (qsizetype i = 0; i < owner.size(); ++i)
        condition.AADD_FILTER(keyColumns()[i] + " = " + Table::quoted(owner[i].toString()));
    return condition.KFILTER_AUXILIAR;
}

void Register::CONSULTA_DE(const QVariantList& owner) const {
    const OpenTables opened(table);
    if (!opened) return;
    const Position position(table);
    table.setFilter(conditionOf(owner));
    CONSULTA();
}

void Register::MANUT(QLineEdit* field, const char* chosenColumn) const {
    PickList list = pickList();
    if (chosenColumn) list.chosenColumn = chosenColumn;
    MNTEXECUTA(list, field);
}

PickList Register::pickList() const {
    REGISTRA("=1=>" + name() + "_MANUT");
    PickList list{.table = table,
                  .columns = columns,
                  .searchedColumn = nameColumn,
                  .chosenColumn = keyColumns().first(),
                  .PROC_EXCLUI = [this] { EXCLUSAO(); },
                  .PROC_CONSULTA = [this] { CONSULTA(); },
                  .isDuplicable = isDuplicable,
                  .isDeletable = isDeletable && form,  // one that is only looked up is left alone
                  .relatedTables = relatedTables};
    if (form) list.PROC_INCALT = [this](TfmINCALT mode) { INCALT(mode); };
    if (adaptList) adaptList(list);
    return list;
}

void Register::INCALT(TfmINCALT mode) const {
    REGISTRA(name() + "_INCALT - " + OBR_TRTfmINCALT(mode));
    if (right != -1 && !USUACESSO(right)) return;
    const quint32 record = table.recordNumber();
    if (!form(mode)) table.goTo(record);  // checks and look-ups may have moved it
}

// Tells it, once no other station has to wait for the user.
static bool isObjection(const QString& text) {
    tellAfterwards(text);
    return !text.isEmpty();
}

static bool findUser(Cursor& user, const Register::Use& use, const QVariantList& key) {
    if (!use.isNamedIn) return user.locate(use.columns, key);
    bool found = user.first();
    while (found && !use.isNamedIn(user.text(use.columns.first()), key.first().toString()))
        found = user.next();
    return found;
}

// Shows the record that refers to the key; "{}" in the message is its table. Nothing when that could not be
// found out, which was shown.
static std::optional<bool> isUsedIn(Table& table, const Register::Use& use, const QVariantList& key,
                                    const QString& company = {}) {
    // Not every company has the suite's other modules.
    const bool isOfOtherModule = Structure::expected(table.fileName())->facts.contains("module");
    if (isOfOtherModule && !files::fileExists(table.path())) return false;
    const OpenTables opened(table);
    if (!opened) return {};
    const auto user = table.newCursor();
    user->setFilter(use.condition);
    return findUser(*user, use, key) &&
           isObjection(filledIn(use.message, *user).replace("{}", OBTENCAOdoNOMEdoARQUIVO(use.table)) +
                       company);
}

using Folders = std::function<QStringList(const QString& table)>;

// By this company, or by another one that works with the same register.
static std::optional<bool> isUsed(const Register::Use& use, const QVariantList& key,
                                  const Folders& foldersOfOthers) {
    const QStringList own = ARQUIVOSdaTABELA(use.table);
    const bool isSingle = own.size() == 1;
    std::optional<bool> found = isSingle ? isUsedIn(use.table, use, key) : false;
    for (const QString& path : ARQUIVOSdaTABELA(use.table, foldersOfOthers(use.table.fileName()))) {
        if (!found || *found) break;
        const bool isOwn = own.contains(path);
        if ((isOwn && isSingle) || !files::fileExists(path)) continue;
        Table file(path);
        found = isUsedIn(file, use, key, isOwn ? QString() : "\r\nEmpresa: " + path.section('\\', 0, -2));
    }
    return found;
}

// False after the user was told what stands in the way.
static bool isFreeToDelete(const Register& records, const QVariantList& key) {
    if (records.refuseDeletion && isObjection(records.refuseDeletion())) return false;
    bool isInTheWay = false;
    const Folders foldersOfOthers = hooks.foldersOfSharers(records.table);
    for (const Register::Use& use : records.usedBy) {
        if (!belongsToModule(use.table)) continue;
        const std::optional<bool> found = isUsed(use, key, foldersOfOthers);
        if (!found) return false;
        isInTheWay |= *found;
        if (isInTheWay && records.showsFirstUseOnly) break;
    }
    return !isInTheWay;
}

void Register::EXCLUSAO() const {
    REGISTRA(name() + "_EXCLUSAO");
    if (!VALIDA_EXCLUSAO(table, right, {}, exeexclusaoSOMENTECONSISTE)) return;
    const QVariantList key = currentKey();
    if (!isFreeToDelete(*this, key) || (confirmFirst && !confirmFirst())) return;

    const QString title = deletionTitle.isEmpty() ? key.first().toString() : filledIn(deletionTitle, table);
    const QString question = (warning ? warning() : QString()) + deletionQuestion;
    if (!(question.isEmpty() ? VALIDA_EXCLUSAO(table, right, title, exeexclusaoSOMENTECONFIRMA)
                             : SIM_NAO(question, "N_" + title)))
        return;
    // Another station may have used it while the question was open.
    if (beforeDeleting && !(isFreeToDelete(*this, key) && beforeDeleting())) return;
    const QString log = filledIn(deletionLog, table);
    ChangeGroup changes;
    // Documents hold the record while they are written: none comes to use it after this check.
    if (!holdRecord(table) || !isFreeToDelete(*this, key) || (deleteRelated && !deleteRelated()) ||
        !removeRecord(table))
        return;
    changes.commit();
    GRAVALOG(eventoEXCLUSAO, log);
    if (deleted) deleted(key);
}

// Query

void Register::CONSULTA() const {
    REGISTRA("=1=>" + name() + "_CONSULTA");
    TableQuery query{.table = table,
                     .criteria = criteria,
                     .columns = queryColumns.isEmpty() ? columns : queryColumns,
                     .relatedTables = relatedTables};
    if (form) query.PROC_ONCLICK = [this] { MOSTRA(); };
    CSEXECUTA(query);
}

void Register::MOSTRA() const {
    REGISTRA(name() + "_MOSTRA");
    form(fmSEMALTERACAO);
}

// Listing

void Register::LISTA() const {
    REGISTRA("=1=>" + name() + "_LISTA");
    LISTA(listing);
}

void Register::LISTA(const Listing& other) const {
    const OpenTables tables(table, relatedTables);
    if (!tables) return;
    const QString subject = OBTENCAOdoNOMEdoARQUIVO(table);
    const QString progress = QString("Aguarde. Imprimindo a Listagem %1 %2...")
                                 .arg(subject.startsWith("Tabela") ? "da" : "do", subject);
    other.print(int(table.recordCount()), progress, [&](TznPRINT& print) {
        const Position position(table);
        const QString order = print.saidaORDEMdeEMISSAO ? nameColumn : other.order;
        if (!order.isEmpty()) print.oindauxCRIACAO.CRIACAO_INDICE(table, order);
        for (bool found = table.first(); found && !print.INTERROMPE_EMISSAO(); found = table.next()) {
            if (other.isListed && !other.isListed()) continue;
            const quint32 record = table.recordNumber();
            other.record(print);
            if (table.recordNumber() != record) table.goTo(record);  // it has looked something up here
            ++print.KREGLISTADOS;
        }
    });
}
