#include "framework/ui/pick_list.h"

#include <QApplication>
#include <algorithm>

#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/filters.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/typed_search.h"
#include "platform/ui/form.h"

namespace {

// The column that the table's key begins with.
QString keyColumn(const Table& table) {
    if (!table.number()) return {};
    return TBNOMEARQ(table.number()).key1.section('+', 0, 0).section(';', 0, 0).trimmed();
}

// It names a record in the usage log when it is a text.
QString logColumn(const Table& table) {
    const int place = table.columnIndex(keyColumn(table));
    return place >= 0 && table.columns()[place].type == ColumnType::Text ? keyColumn(table) : QString();
}

// Finds "SÃO PAULO" for "SAO P" and "5.102" for "5102": users leave accents and signs away. Each seek is one
// in the index, which stays quick however many records there are.
bool seekWithAccents(Cursor& keys, const QString& begun, const QString& rest) {
    if (rest.isEmpty()) return true;
    QString letters = rest.left(1);
    for (const char* group : {"AÁÂÃÀ", "CÇ", "EÉÊ", "IÍ", "OÓÔÕ", "UÚÜ", " -"})
        if (QString(group).startsWith(letters)) letters = group;
    const auto isNext = [&](QChar letter, const QString& then) {
        return keys.seekPrefix(begun + letter) && seekWithAccents(keys, begun + letter, then);
    };
    return std::ranges::any_of(letters, [&](QChar letter) { return isNext(letter, rest.mid(1)); }) ||
           std::ranges::any_of(QString(".-/'"), [&](QChar sign) { return isNext(sign, rest); });
}

// The column that is typed to find a record.
QString typedColumn(const PickList& list) {
    for (const QString& column : {list.keyColumn, keyColumn(list.table), list.chosenColumn})
        if (!column.isEmpty()) return column;
    return list.columns.first().field;
}

bool isInOrder(const Table& table, const QString& column) {
    const QList<Tag> tags = table.tags();
    const auto current = std::ranges::find(tags, table.tag(), &Tag::name);
    return !table.tag().isEmpty() && (current == tags.end() || current->key.contains(column));
}

// For the few records that no index brings into the order of the column.
bool readBegun(const PickList& list, const QString& column, const QString& text) {
    const auto record = list.table.newCursor();
    const bool isOwned = !list.keyPrefix.isEmpty();
    if (isOwned) record->setFilter("");
    const QString key = TBNOMEARQ(list.table.number()).key1;
    const auto belongs = [&] { return !isOwned || record->evaluate(key).startsWith(list.keyPrefix); };
    const QString begun = withoutAccents(text).toUpper();
    for (bool found = isOwned ? record->seekPrefix(list.keyPrefix) : record->first(); found && belongs();
         found = record->next())
        if (withoutAccents(record->text(column)).toUpper().startsWith(begun))
            return list.table.goTo(record->recordNumber());
    return false;
}

// Goes to the first record whose key begins as the user has begun it. False: there is none.
bool seekBegun(const PickList& list, const QString& text) {
    if (TznOBRVCL::ISSTREMPTY(text)) return true;
    if (const QString column = typedColumn(list); !isInOrder(list.table, column))
        return readBegun(list, column, text);
    for (const QString& spelled : {text, text.toUpper(), text.toLower()})
        if (list.table.seekPrefix(list.keyPrefix + spelled)) return true;
    const auto keys = list.table.newCursor();
    return seekWithAccents(*keys, list.keyPrefix, text.toUpper()) && list.table.goTo(keys->recordNumber());
}

class TFRMZNMANUT : public Form {
  public:
    TFRMZNMANUT(const PickList& list, bool canChoose, const QString& searched);
    bool KISHOUVE_SELECAO = false;

  private:
    void addHints();
    void connectControls(bool canChoose);
    void addNewCode();
    void add(TfmINCALT mode);
    void alter();
    void remove();
    void query();
    void choose();
    void enter(bool canChoose);
    void search(const QString& text);
    QString key() const { return m_logColumn.isEmpty() ? QString() : m_table.text(m_logColumn); }
    void showAll();
    bool isEmpty(const char* usualMessage) const {
        return VERIFICAseARQUIVOestaVAZIO(m_table,
                                          m_list.whenEmpty.isEmpty() ? usualMessage : m_list.whenEmpty);
    }

    const PickList& m_list;
    Table& m_table;
    const QString m_logColumn;

    CONTROL(LineEdit, TXTCHAVEPESQ, 20);
    TypedSearch m_search{m_table, TXTCHAVEPESQ};
    CONTROL(QLabel, LBLFILTRO);
    CONTROL(TableGrid, DBGGRIDINICIAL, 20);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "E&xclui", "edit-delete");
    CONTROL(Button, BTNMNUDUPLICA, "&Duplica", "edit-copy");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
    CONTROL(Button, BTNESCOLHA, "&Escolha", "dialog-ok-apply");
};

TFRMZNMANUT::TFRMZNMANUT(const PickList& list, bool canChoose, const QString& searched)
    : Form(Close), m_list(list), m_table(list.table), m_logColumn(logColumn(list.table)) {
    setWindowTitle(list.title.isEmpty() ? OBTENCAOdoNOMEdoARQUIVO(m_table) : list.title);
    body().group("Seleção").row(TXTCHAVEPESQ, LBLFILTRO);
    body().add(DBGGRIDINICIAL);
    if (!list.legend.isEmpty()) {
        QLabel& legend = adopt(*new QLabel(list.legend), "LBLLEGENDA");
        legend.setTextFormat(Qt::RichText);
        body().add(legend);
    }
    if (list.duplicateAs.write) addNewCode();
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNMNUDUPLICA, BTNCONSULTA, BTNESCOLHA);
    for (Button* button : {&BTNNOVO, &BTNALTERA}) button->setVisible(bool(list.PROC_INCALT));
    BTNMNUDUPLICA.setVisible(list.isDuplicable);
    BTNEXCLUI.setVisible(list.isDeletable);
    BTNCONSULTA.setVisible(bool(list.PROC_CONSULTA));
    BTNESCOLHA.setVisible(canChoose);

    addHints();

    const QString typed = typedColumn(list);
    for (const GridColumn& column : list.columns)
        if (column.field == typed) TXTCHAVEPESQ.setPlaceholderText(column.title);
    DBGGRIDINICIAL.setColumns(list.columns);
    DBGGRIDINICIAL.setTable(&m_table);
    DBGGRIDINICIAL.setSearchEdit(TXTCHAVEPESQ);
    if (!searched.isEmpty()) {
        LBLFILTRO.setText("Somente com: " + searched);
        DBGGRIDINICIAL.setFocus();
    }

    connectControls(canChoose);
}

void TFRMZNMANUT::addHints() {
    BTNNOVO.setToolTip("Inclui um Novo registro");
    BTNALTERA.setToolTip("Altera o registro selecionado");
    BTNEXCLUI.setToolTip("Exclui o registro selecionado");
    BTNMNUDUPLICA.setToolTip("Duplicacao do Registro selcionado");
    BTNCONSULTA.setToolTip("Consulta geral dos registros do arquivo");
    BTNESCOLHA.setToolTip("Escolha o registro selecionado");
    BTNCANCELA.setToolTip("Abandona a manutenção");
    TXTCHAVEPESQ.setToolTip("Informe o campo Chave do arquivo para a pesquisa do mesmo");
    DBGGRIDINICIAL.setToolTip("De um clique duplo para alterar o registro selecionado");
}

void TFRMZNMANUT::connectControls(bool canChoose) {
    connect(&BTNNOVO, &QPushButton::clicked, this, [this] { add(fmINCLUSAO); });
    connect(&BTNMNUDUPLICA, &QPushButton::clicked, this, [this] { add(fmDUPLICACAO); });
    connect(&BTNALTERA, &QPushButton::clicked, this, &TFRMZNMANUT::alter);
    connect(&BTNEXCLUI, &QPushButton::clicked, this, &TFRMZNMANUT::remove);
    connect(&BTNCONSULTA, &QPushButton::clicked, this, &TFRMZNMANUT::query);
    connect(&BTNESCOLHA, &QPushButton::clicked, this, &TFRMZNMANUT::choose);
    // Enter then takes what was added, corrected or found for the field.
    if (canChoose)
        for (const Button* button : {&BTNNOVO, &BTNMNUDUPLICA, &BTNALTERA, &BTNCONSULTA})
            connect(button, &QPushButton::clicked, &DBGGRIDINICIAL, [this] { DBGGRIDINICIAL.setFocus(); });
    connect(&TXTCHAVEPESQ, &QLineEdit::textEdited, this, &TFRMZNMANUT::search);
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, this, &TFRMZNMANUT::alter);
    // A click into the list ends a search.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* to) {
        if (to == &DBGGRIDINICIAL) TXTCHAVEPESQ.clear();
    });
    for (QWidget* field : {static_cast<QWidget*>(&TXTCHAVEPESQ), static_cast<QWidget*>(&DBGGRIDINICIAL)})
        for (const int key : {Qt::Key_Return, Qt::Key_Enter})
            onKey(*field, key, [this, canChoose] { enter(canChoose); });
}

void TFRMZNMANUT::addNewCode() {
    LineEdit& code = adopt(*new LineEdit(m_list.duplicateAs.length), m_list.duplicateAs.fieldName);
    Button& button = adopt(*new Button("&Duplica", "edit-copy"), "BTNDUPLICA");
    code.setToolTip(m_list.duplicateAs.hint);
    body().row("Novo código", code, button);
    connect(&button, &QPushButton::clicked, this, [this, &code] {
        if (isEmpty("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A DUPLICAÇÃO SOLICITADA.")) return;
        showAll();
        const quint32 model = m_table.recordNumber();
        if (m_list.duplicateAs.write(code.text())) {
            GRAVALOG(eventoINCLUSAO, "Inc.: " + key());
            code.clear();
        } else {
            m_table.goTo(model);
            code.setFocus();
        }
    });
}

void TFRMZNMANUT::search(const QString& text) {
    m_search.setFound(seekBegun(m_list, text));
}

// Enter does what the list was opened for.
void TFRMZNMANUT::enter(bool canChoose) {
    if (m_search.acceptsRecord()) canChoose ? choose() : alter();
}

void TFRMZNMANUT::showAll() {
    TXTCHAVEPESQ.clear();  // what is typed after this begins another search
    m_table.setFilter(m_list.condition);
    LBLFILTRO.clear();
}

void TFRMZNMANUT::add(TfmINCALT mode) {
    if (mode == fmDUPLICACAO && isEmpty("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A DUPLICAÇÃO SOLICITADA."))
        return;
    showAll();
    const QString keyBefore = key();
    const quint32 recordBefore = m_table.recordNumber(), lastBefore = m_table.recordCount();
    m_list.PROC_INCALT(mode);
    if (m_table.recordNumber() <= lastBefore) {
        // Given up; the form has gone to other records meanwhile, such as the last code in use.
        m_table.goTo(recordBefore);
    } else if (key() != keyBefore) {
        GRAVALOG(eventoINCLUSAO, "Inc.: " + key());
    }
}

void TFRMZNMANUT::alter() {
    if (!m_list.PROC_INCALT || isEmpty("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A ALTERAÇÃO SOLICITADA."))
        return;
    showAll();
    m_list.PROC_INCALT(fmALTERACAO);
    GRAVALOG(eventoALTERACAO, "Alt.: " + key());
}

void TFRMZNMANUT::remove() {
    // Looked at before the filter goes: behind an empty list stands no record that the user could mean.
    if (isEmpty("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A EXCLUSÃO SOLICITADA.")) return;
    showAll();
    const QString removed = key();
    if (m_list.PROC_EXCLUI)
        m_list.PROC_EXCLUI();
    else if (VALIDA_EXCLUSAO(m_table, m_list.FLAGUSUEXC, "Atenção - Exclusão", exeexclusaoFAZaEXCLUSAO))
        GRAVALOG(eventoEXCLUSAO, "Exc.: " + removed);
    DBGGRIDINICIAL.reload();
}

void TFRMZNMANUT::query() {
    showAll();
    m_list.PROC_CONSULTA();
}

void TFRMZNMANUT::choose() {
    if (DBGGRIDINICIAL.currentRow() < 0) return;
    KISHOUVE_SELECAO = true;
    accept();
}

// What stands behind "=" in the field: part of a name.
QString searchedText(const QLineEdit* field) {
    return field && field->text().startsWith('=') ? field->text().mid(1).trimmed() : QString();
}

}  // namespace

bool MNTEXECUTA(const PickList& list, QLineEdit* field) {
    REGISTRA("MNTEXECUTA");
    Table& table = list.table;
    std::optional<Position> callersPlace;
    if (field && table.isOpen()) callersPlace.emplace(table);
    const OpenTables tables(table, list.relatedTables);
    if (!tables) return false;

    const QString searched = list.searchedColumn.isEmpty() ? QString() : searchedText(field);
    TtrataFILTER shown;
    shown.AADD_FILTER(list.condition);
    if (!searched.isEmpty()) shown.AADD_FILTER(TtrataFILTER::CONTEM(list.searchedColumn, searched));
    table.setFilter(shown.KFILTER_AUXILIAR);
    table.first();
    if (field && searched.isEmpty()) seekBegun(list, field->text().trimmed());
    TFRMZNMANUT form(list, field, searched);
    form.exec();
    table.setFilter("");
    if (form.KISHOUVE_SELECAO && !list.chosenColumn.isEmpty()) field->setText(table.text(list.chosenColumn));
    return form.KISHOUVE_SELECAO;
}
