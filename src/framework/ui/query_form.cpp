#include "framework/ui/query_form.h"

#include <QKeyEvent>
#include <QRegularExpression>

#include "framework/state/trace.h"
#include "framework/tables/filters.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/marked_numbers.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_listing.h"
#include "platform/ui/form.h"

using TznOBRVCL::MENSAGEM;

namespace {

const QString DateMask = "!99/99/9999;1; ";
const char* const kGone =
    "O REGISTRO CONSULTADO JÁ NÃO ESTÁ DISPONÍVEL NO SISTEMA.\r\n"
    "DEVE TER SIDO EXCLUÍDO OU ALTERADO POR OUTRO USUÁRIO.";
constexpr int NumberLength = 18;  // 999.999.999.999,99

// The list of criteria. Who walks through it with the keys has not chosen yet: he does so by going on.
class CriteriaBox : public ChoiceBox {
  public:
    bool isWalking() const { return m_isWalking; }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        m_isWalking = true;
        ChoiceBox::keyPressEvent(event);
        m_isWalking = false;
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }

  private:
    bool m_isWalking = false;
};

// Dates and numbers are compared as such, however the criterion was described.
TcsTIPOSCP kindOf(const Table& table, const TKTBCONSULTAPOR& criterion) {
    const int place = table.columnIndex(criterion.CSFIELDNAME);
    if (criterion.CSTIPOCP != csTEXTO || place < 0) return criterion.CSTIPOCP;
    switch (table.columns()[place].type) {
        case ColumnType::Text:
        case ColumnType::Memo:
        case ColumnType::Logical:
        case ColumnType::DateTime:
            return csTEXTO;
        case ColumnType::Date:
            return csDATA;
        default:
            return csNUMERO;
    }
}

// How many characters the criterion's value has: the last argument of SUBSTR, or the column's width; always
// room for "QQ" and "VZ".
int textLength(const Table& table, const QString& field) {
    if (field.startsWith("SUBSTR"))
        return qMax(field.section(',', -1).section(')', 0, 0).trimmed().toInt(), 2);
    const int place = table.columnIndex(field);
    if (place < 0) return 60;
    return qMax(table.columns()[place].length, 2) * (storesDigitsOnly(field) ? 2 : 1);
}

// The typed value as a number of the filter; nothing when it is none.
std::optional<QString> numberLiteral(const QString& value, int decimals) {
    static const QRegularExpression number("^-?(?=.*[0-9])[0-9.]*(,[0-9]*)?$");
    if (!number.match(value).hasMatch()) return {};
    return TznOBRVCL::semPONTOS(value, decimals).replace(',', '.');
}

// "15/01/  20" is 15/01/2020.
QDate dateOf(const QString& value) {
    return TznOBRVCL::CTOD(QString(value).remove(' '));
}

// What a record must meet to be found; nothing when the value does not suit the criterion.
std::optional<QString> conditionOf(const Table& table, const TKTBCONSULTAPOR& criterion,
                                   const QString& value) {
    if (criterion.condition) return criterion.condition(value.trimmed().toUpper());
    const QString& field = criterion.CSFIELDNAME;
    const bool isAny = value.trimmed().toUpper() == "QQ";
    switch (criterion.CSTIPOCP) {
        case csDATA: {
            if (value == "99/99/9999") return field + " <> " + Table::quoted(QDate());
            const QDate date = dateOf(value);
            if (!date.isValid()) return {};
            return field + " = " + Table::quoted(date);
        }
        case csNUMERO:
        case csINTEIRO: {
            if (isAny) return field + " <> 0";
            const int place = table.columnIndex(field);
            const auto number =
                numberLiteral(value.trimmed(), place < 0 ? 0 : table.columns()[place].decimals);
            if (!number) return {};
            return field + " = " + *number;
        }
        default:
            if (isAny) return field + " <> \"\"";
            if (value.trimmed().toUpper() == "VZ") return field + " = \"\"";
            return TtrataFILTER::CONTEM(field, asStoredIn(field, value));
    }
}

quint32 liveRecords(const Table& table) {
    const auto all = table.newCursor();
    all->setFilter("");
    return all->count();
}

class TFRMZNCONSULTA : public Form {
  public:
    explicit TFRMZNCONSULTA(const TableQuery& query);

  private:
    const TKTBCONSULTAPOR& criterion() const { return m_criteria[CMBCONSULTA.currentIndex()]; }
    void addHints();
    void connectControls();
    void criterionChosen();
    void prepareValue();
    void search(const QString& base);
    QString narrow(const QString& base, const QString& value);
    void openRecord();

    const TableQuery& m_query;
    Table& m_table;
    const QString m_entryFilter;  // holds whatever is searched
    QList<TKTBCONSULTAPOR> m_criteria;
    int m_chosen = -1;  // the criterion that the value edit is prepared for

    CONTROL(CriteriaBox, CMBCONSULTA);
    CONTROL(QLabel, LBLCONSULTA);
    CONTROL(MaskedEdit, TXTSTRCONSULTA);
    CONTROL(Button, BTNCONSULTAINDIVIDUAL, "&Consulta", "edit-find");
    CONTROL(Button, BTNCONSULTAAGRUPADA, "Consulta A&grupada", "view-filter");
    CONTROL(Button, BTNLIMPACONS, "&Limpar Consulta", "edit-clear");
    const QWidgetList m_valueControls{&LBLCONSULTA, &TXTSTRCONSULTA, &BTNCONSULTAINDIVIDUAL,
                                      &BTNCONSULTAAGRUPADA, &BTNLIMPACONS};
    CONTROL(TableGrid, DBGGRIDINICIAL, 20);
    CONTROL(Button, BTNABRECONSULTA, "&Abre", "document-open");
    CONTROL(Button, BTNIMPRIME, "&Imprimir", "document-print");
};

TFRMZNCONSULTA::TFRMZNCONSULTA(const TableQuery& query)
    : Form(Close),
      m_query(query),
      m_table(query.table),
      m_entryFilter(query.table.filter()),
      m_criteria(query.criteria) {
    setWindowTitle("Consulta " + OBTENCAOdoNOMEdoARQUIVO(m_table) +
                   " - Registros: " + TRANSF(liveRecords(m_table), "@T 99,999,999"));
    m_criteria += {"Sequencialmente", "", csSEQUENCIAL};
    for (TKTBCONSULTAPOR& each : m_criteria) {
        each.CSTIPOCP = kindOf(m_table, each);
        CMBCONSULTA.addItem(each.CSTITULOdoCAMPO);
    }
    CMBCONSULTA.setMaxVisibleItems(int(m_criteria.size()));
    CMBCONSULTA.setCurrentIndex(int(m_criteria.size()) - 1);
    LBLCONSULTA.setText("Digite o que será procurado :");
    LBLCONSULTA.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    body().row("Consulta por:", CMBCONSULTA, LBLCONSULTA, TXTSTRCONSULTA, BTNCONSULTAINDIVIDUAL);
    body().add(DBGGRIDINICIAL);
    actions(BTNABRECONSULTA, BTNIMPRIME, BTNCONSULTAAGRUPADA, BTNLIMPACONS);
    BTNABRECONSULTA.setVisible(bool(query.PROC_ONCLICK));

    addHints();

    DBGGRIDINICIAL.setColumns(query.columns);
    DBGGRIDINICIAL.setTable(&m_table);
    DBGGRIDINICIAL.setSearchEdit(TXTSTRCONSULTA);

    // Everything keeps its place when the value comes and goes.
    TXTSTRCONSULTA.setMinimumWidth(fieldSize(TXTSTRCONSULTA, 20).width());
    for (QWidget* control : m_valueControls) {
        QSizePolicy policy = control->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        control->setSizePolicy(policy);
    }
    prepareValue();

    connectControls();
}

void TFRMZNCONSULTA::addHints() {
    CMBCONSULTA.setToolTip("Escolha um campo para seleção");
    TXTSTRCONSULTA.setToolTip(
        "Informe o campo a ser pesquisado ou: VZ para campo vazio; QQ para qualquer conteúdo");
    BTNCONSULTAINDIVIDUAL.setToolTip("Efetua a consulta somente pelo parâmetro selecionado");
    BTNCONSULTAAGRUPADA.setToolTip("Permite fazer a consulta agrupando vários parâmetros de seleção");
    BTNLIMPACONS.setToolTip("Limpa os parâmetros já utilizados para a consulta agrupada");
    BTNIMPRIME.setToolTip("Efetua a impressão da  tela apresentada");
    BTNABRECONSULTA.setToolTip("Apresenta o ítem selecionado para consulta");
    if (m_query.PROC_ONCLICK)
        DBGGRIDINICIAL.setToolTip("De um clique duplo para apresentar o item selecionado");
}

void TFRMZNCONSULTA::connectControls() {
    connect(&CMBCONSULTA, &QComboBox::activated, this, [this] {
        if (!CMBCONSULTA.isWalking()) criterionChosen();
    });
    whenLeft(CMBCONSULTA, [this] {
        if (CMBCONSULTA.currentIndex() != m_chosen) criterionChosen();
    });
    connect(&BTNCONSULTAINDIVIDUAL, &QPushButton::clicked, this, [this] { search(m_entryFilter); });
    connect(&BTNCONSULTAAGRUPADA, &QPushButton::clicked, this, [this] { search(m_table.filter()); });
    connect(&BTNLIMPACONS, &QPushButton::clicked, this, [this] {
        CMBCONSULTA.setCurrentIndex(int(m_criteria.size()) - 1);
        criterionChosen();
    });
    connect(&BTNIMPRIME, &QPushButton::clicked, this,
            [this] { LISTAGEMdaCONSULTA(m_table, m_query.columns); });
    connect(&BTNABRECONSULTA, &QPushButton::clicked, this, &TFRMZNCONSULTA::openRecord);
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, this, &TFRMZNCONSULTA::openRecord);
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        onKey(TXTSTRCONSULTA, enter, [this] { search(m_entryFilter); });
}

void TFRMZNCONSULTA::criterionChosen() {
    if (criterion().CSTIPOCP == csTROCA_MES) {
        m_table.setFilter("");
        const QString title = m_query.PROC_TROCA_MES ? m_query.PROC_TROCA_MES() : QString();
        if (!title.isEmpty()) setWindowTitle(title);
        m_table.setFilter(m_entryFilter);
        m_table.first();
        CMBCONSULTA.setCurrentIndex(int(m_criteria.size()) - 1);
    }
    m_chosen = CMBCONSULTA.currentIndex();
    if (criterion().CSTIPOCP == csSEQUENCIAL) m_table.setFilter(m_entryFilter);
    prepareValue();
    if (TXTSTRCONSULTA.isEnabled()) TXTSTRCONSULTA.setFocus();
}

void TFRMZNCONSULTA::prepareValue() {
    const TcsTIPOSCP kind = criterion().CSTIPOCP;
    const bool hasValue = kind != csSEQUENCIAL;
    for (QWidget* control : m_valueControls) {
        control->setVisible(hasValue);
        control->setEnabled(hasValue);
    }
    const int length = kind == csTEXTO ? textLength(m_table, criterion().CSFIELDNAME) : NumberLength;
    TXTSTRCONSULTA.clear();
    TXTSTRCONSULTA.setMask(kind == csDATA ? DateMask : criterion().CSPICTURE);
    TXTSTRCONSULTA.setMaxLength(length);
    TXTSTRCONSULTA.updateGeometry();
}

// Shows the records that meet the base condition and the typed one, or tells why there are none.
void TFRMZNCONSULTA::search(const QString& base) {
    if (criterion().CSTIPOCP == csDATA && dateOf(TXTSTRCONSULTA.text()).isValid())
        TXTSTRCONSULTA.setText(TznOBRVCL::DTOC(dateOf(TXTSTRCONSULTA.text())));
    const QString value = TXTSTRCONSULTA.text();
    QString problem;
    if (TXTSTRCONSULTA.isBlank()) {
        problem = "PREENCHA O CAMPO QUE SERÁ PROCURADO.";
    } else {
        const CURSORESPERA wait;
        problem = narrow(base, value);
    }
    if (problem.isEmpty()) return DBGGRIDINICIAL.setFocus();
    MENSAGEM(problem, somERRO);
    TXTSTRCONSULTA.setFocus();
    TXTSTRCONSULTA.selectAll();
}

QString TFRMZNCONSULTA::narrow(const QString& base, const QString& value) {
    const auto condition = conditionOf(m_table, criterion(), value);
    const QString before = m_table.filter();
    const quint32 record = m_table.recordNumber();
    try {
        if (!condition) throw TableError(TableError::BadExpression, value);
        m_table.setFilter(base.isEmpty() ? *condition : "( " + base + " ) AND " + *condition);
        if (m_table.first()) return {};
    } catch (const TableError& error) {
        if (error.code() != TableError::BadExpression) throw;
        m_table.setFilter(before);
        return "FOI INSERIDO UM CONTEÚDO FORA DO PADRÃO DO CAMPO SOLICITADO:" + value;
    }
    m_table.setFilter(m_entryFilter);
    m_table.goTo(record);
    const QString searched = value.trimmed().toUpper();
    return "SOLICITAÇÃO DE CONSULTA INEXISTENTE NO ARQUIVO: " +
           (searched == "QQ"   ? "NENHUM CAMPO COM CONTEÚDO"
            : searched == "VZ" ? "NENHUM CAMPO ESTÁ \"VAZIO\""
                               : value);
}

void TFRMZNCONSULTA::openRecord() {
    if (m_table.isDeleted()) {
        MENSAGEM(kGone, somERRO);
        DBGGRIDINICIAL.reload();
    } else if (m_query.PROC_ONCLICK) {
        if (DBGGRIDINICIAL.currentRow() >= 0) m_query.PROC_ONCLICK();
    } else {
        MENSAGEM("PARA ESTA CONSULTA NÃO ESTÁ DISPONÍVEL UMA PÁGINA COM DETALHES.", somERRO);
    }
}

}  // namespace

void CSEXECUTA(const TableQuery& query) {
    Table& table = query.table;
    REGISTRA("CSEXECUTA: " + table.fileName());
    const bool stands = table.isOpen() && !table.atEnd();  // in a list that the user looks further from
    const OpenTables tables(table, query.relatedTables);
    if (!tables ||
        VERIFICAseARQUIVOestaVAZIO(table, "NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A CONSULTA SOLICITADA."))
        return;
    const QString entryFilter = table.filter();
    Table* outer = std::exchange(oARQCONS, &table);
    if (!stands) table.first();
    TFRMZNCONSULTA(query).exec();
    oARQCONS = outer;
    const bool wasNarrowed = table.filter() != entryFilter;
    table.setFilter(entryFilter);
    if (wasNarrowed && (table.atEnd() || table.isDeleted())) MENSAGEM(kGone, somERRO);
}

QString APRESENTAaCHAVEdoREGISTRO_CONSULTADO(const QString& key) {
    return "Consulta " + (oARQCONS ? OBTENCAOdoNOMEdoARQUIVO(*oARQCONS) : QString()) + ": " + key;
}

std::optional<QString> INFORMA_QUAL_MESemCONSULTA() {
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Mês de Referência";
    dialog.KCABEClimiteINI = "Mês";
    dialog.KTAMANHOdoCAMPO = 2;
    if (oARQCONS) dialog.KCAMPOanteriorINI = oARQCONS->fileName().section('.', 0, 0).right(2);
    dialog.KCAMPOparaVALIDACAOINI = "01";
    dialog.KCAMPOparaVALIDACAOFIN = "12";
    if (!dialog.GET_GERAL(getTIPO_CARACTER)) return {};
    return dialog.vtLIMINISTR;
}
