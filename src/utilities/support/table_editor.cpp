#include <QAction>

#include "framework/tables/files.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "platform/tables/sql.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "platform/ui/text_grid.h"
#include "utilities/exclusive_table.h"
#include "utilities/support/support_tools.h"

namespace {

// Invalid when the text is nothing that the column can hold.
QVariant valueOf(const QString& typed, const Column& column) {
    const QString text = typed.trimmed();
    switch (column.type) {
        case ColumnType::Text:
        case ColumnType::Memo:
            return typed;
        case ColumnType::Logical:
            return QString("TSVY").contains(text.left(1).toUpper());
        case ColumnType::Date:
        case ColumnType::DateTime: {
            const QDate day = TznOBRVCL::CTOD(text.section(' ', 0, 0));
            if (day.isNull()) return {};
            if (column.type == ColumnType::Date) return day;
            return QDateTime(day, QTime::fromString(text.section(' ', 1)));
        }
        default: {
            bool isNumber = false;
            const double number = QString(text).replace(',', '.').toDouble(&isNumber);
            return isNumber ? number : QVariant();
        }
    }
}

// All columns of the current record or of a new one, one below the other. Only what was typed is written.
class RawRecordForm : public Form {
  public:
    RawRecordForm(Table& table, bool isNew) : m_table(table), m_isNew(isNew) {
        setWindowTitle(isNew ? "Novo registro" : "Registro No.: " + ARQ_REGISTROS(table));
        for (const Column& column : table.columns())
            m_before << QStringList{column.name, isNew ? QString() : table.text(column.name)};
        GRDCAMPOS.setRows(m_before);
        GRDCAMPOS.setCurrentCell(0, 1);
        body().add(GRDCAMPOS);
    }

  private:
    bool confirm() override {
        if (!(m_isNew ? APPEND_REG(m_table) : LOCK_REG(m_table))) return false;
        bool isWritten = false;
        showingTableErrors([&] { isWritten = write(); });
        if (!isWritten) m_table.cancel();
        return isWritten;
    }

    bool write() {
        const QList<QStringList> rows = GRDCAMPOS.rows();
        for (int place = 0; place < rows.size(); ++place) {
            if (rows[place] == m_before[place]) continue;
            const QString& typed = rows[place][1];
            const Column& column = m_table.columns()[place];
            const QVariant value = valueOf(typed, column);
            if (typed.trimmed().isEmpty()) {
                m_table.clear(place);
            } else if (!value.isValid() ||
                       (column.type == ColumnType::Text && typed.size() > column.length)) {
                GRDCAMPOS.setCurrentCell(place, 1);
                return APRESENTA_KMENS("VALOR INVÁLIDO OU MAIOR QUE O CAMPO: " + column.name);
            } else {
                m_table.set(place, value);
            }
        }
        m_table.post();
        return true;
    }

    Table& m_table;
    const bool m_isNew;
    QList<QStringList> m_before;
    CONTROL(TextGrid, GRDCAMPOS, {{"Campo", 120, 0, false}, {"Conteúdo", 480}}, 16);
};

class TFRMESPEDITADBF : public Form {
  public:
    explicit TFRMESPEDITADBF(Table& table) : Form(Close), oARQEDITA(table) {
        QList<GridColumn> columns{
            {"", {}, 70, [&table](GridCell& cell) { cell.text = table.isDeleted() ? "Excluído" : ""; }}};
        for (const Column& column : table.columns())
            columns << GridColumn{column.name, column.name, std::clamp(column.length, 10, 40) * 9};
        DBGrid1.setColumns(columns);
        DBGrid1.setRowStyle([&table](GridCell& cell) {
            if (table.isDeleted()) cell.color = colors::Red;
        });
        DBGrid1.setTable(&table);
        body().add(DBGrid1);
        body().row("Registro No.:", LBLRECNO);
        DBGrid1.setContextMenuPolicy(Qt::ActionsContextMenu);
        offer(BTNALTERA, [this] {
            if (!oARQEDITA.atEnd()) RawRecordForm(oARQEDITA, false).exec();
        });
        offer(BTNEXCLUIR, [this] {
            if (!oARQEDITA.atEnd() && !oARQEDITA.isDeleted() &&
                SIM_NAO("Tem certeza que deseja excluir este registro ?", "Confirme"))
                (void)removeRecord(oARQEDITA);
        });
        offer(BTNNOVO, [this] { RawRecordForm(oARQEDITA, true).exec(); });
        offer(BTNPACK, [this] { oARQEDITA.pack(); });
        connect(&DBGrid1, &TableGrid::chosen, &BTNALTERA, &QPushButton::click);
        connect(&DBGrid1, &TableGrid::currentChanged, this, [this] { showPlace(); });
        showPlace();
    }

  private:
    // As a button, and in the grid's own menu.
    void offer(Button& button, const std::function<void()>& work) {
        actions(button);
        connect(&button, &QPushButton::clicked, this, [this, work] {
            showingTableErrors(work);
            DBGrid1.reload();
            showPlace();
        });
        connect(DBGrid1.addAction(button.text()), &QAction::triggered, &button, &QPushButton::click);
    }

    void showPlace() {
        setWindowTitle(oARQEDITA.path() +
                       (oARQEDITA.tags().isEmpty() ? "  -  Sem índice" : "  -  Com índice") +
                       " - Total de Registros: " + QString::number(oARQEDITA.recordCount()));
        LBLRECNO.setText(oARQEDITA.atEnd() ? "---" : ARQ_REGISTROS(oARQEDITA));
    }

    Table& oARQEDITA;
    CONTROL(TableGrid, DBGrid1, 18);
    CONTROL(QLabel, LBLRECNO);
    CONTROL(Button, BTNALTERA, "&Alterar", "document-edit");
    CONTROL(Button, BTNEXCLUIR, "&Excluir", "edit-delete");
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNPACK, "&Pack", "edit-clear");
};

class TFRMZNESPSCRIPTsqlADSSERVER : public Form {
  public:
    TFRMZNESPSCRIPTsqlADSSERVER() {
        setWindowTitle("Script SQL no banco ADS Server");
        body().group("Informe o String a ser executado").add(MEMSCRIPTSQL);
        body().group("Informe o Diretório do arquivo").row(TXTNOMEDIR, BTNOPENDIR);
        body().add(RADTIPOTABELA);
        RADTIPOTABELA.setIndex(0);
        TXTNOMEDIR.setReadOnly(true);
        TXTNOMEDIR.setMaxLength(260);
        letEscapeClose();
        connect(&BTNOPENDIR, &QPushButton::clicked, this, [this] {
            const QString folder = DIALOGO_ESCOLHER_DIRETORIO(
                TXTNOMEDIR.text(), "Selecione o diretório do Arquivo a ser tratado.");
            if (!folder.isEmpty()) TXTNOMEDIR.setText(folder);
        });
    }

  private:
    bool confirm() override {
        if (!VALIDA_NOMEdoDIRETORIO(TXTNOMEDIR.text(), dirDIRETORIO_COMPLETO, tpinfOBRIGATORIO))
            APRESENTA_KMENS("Diretório do Arquivo: " + KMENS_GERAL);
        else if (MEMSCRIPTSQL.text().trimmed().isEmpty())
            APRESENTA_KMENS("SCRIPT SQL NÃO FOI INFORMADO.");
        else
            run();
        showField(MEMSCRIPTSQL);
        return false;
    }

    void run() {
        try {
            const CURSORESPERA wait;
            const TableKind kind = RADTIPOTABELA.index() == 1 ? TableKind::Adt : TableKind::Dbf;
            const SqlResult result = runSql(TXTNOMEDIR.text() + "\\", MEMSCRIPTSQL.text(), {}, kind);
            TznOBRVCL::MENSAGEM(
                QString("O Script foi executado com sucesso.\r\nForam considerados %1 registros do arquivo.")
                    .arg(result.columns.isEmpty() ? result.affected : int(result.rows.size())),
                somSUCESSO);
        } catch (const TableError& error) {
            APRESENTA_KMENS("NÃO FOI POSSÍVEL EXECUTAR O SCRIPT DE SQL.\r\nErro encontrado: " + error.text());
        }
    }

    CONTROL(MemoEdit, MEMSCRIPTSQL, 10);
    CONTROL(LineEdit, TXTNOMEDIR, 60);
    CONTROL(Button, BTNOPENDIR, "Escolhe...", "folder-open");
    CONTROL(RadioGroup, RADTIPOTABELA, "Tipo de tabela", {".Dbf", ".Adt"}, RadioGroup::Across);
};

}  // namespace

void ESP_EDICAOARQUIVO() {
    REGISTRA("ESP_EDICAOARQUIVO");
    if (!mayUseRestrictedTool("Edição de Arquivo")) return;
    const QString path = DIALOGO_LER_ARQUIVO(arqtipoTABELAGERAL, "Selecione o arquivo a ser editado");
    if (path.isEmpty()) return;
    Table table(path);
    const ExclusiveTable alone(table);
    if (!alone) return;
    const DeletedRecordsVisible all;
    table.setTag({});
    table.first();
    TFRMESPEDITADBF(table).exec();
}

void ESP_SCRIPTsqlADSSERVER() {
    REGISTRA("ESP_SCRIPTsqlADSSERVER");
    if (mayUseRestrictedTool("Execução de Script de SQL")) TFRMZNESPSCRIPTsqlADSSERVER().exec();
}
