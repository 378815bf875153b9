#include "framework/ui/option_grid.h"

#include <QDialog>
#include <QHeaderView>
#include <QScrollBar>
#include <QShortcut>
#include <QTreeWidget>
#include <QVBoxLayout>
#include <algorithm>

#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/dialogs.h"

namespace {

// Typed digits look for a code, and letters for its name when the codes are numbers.
class OptionRows : public QTreeWidget {
  public:
    void keyboardSearch(const QString& typed) override {
        const auto isNumber = [](const QString& text) { return !text.isEmpty() && text.front().isDigit(); };
        if (columnCount() > 1 && currentItem()) {
            const bool isName = isNumber(currentItem()->text(0)) && !isNumber(typed);
            setCurrentItem(currentItem(), isName ? 1 : 0, QItemSelectionModel::NoUpdate);
        }
        QTreeWidget::keyboardSearch(typed);
    }
};

class TFRMZNOPCAOcomGRID : public QDialog {
  public:
    TFRMZNOPCAOcomGRID(const QList<QStringList>& rows, const QList<int>& widths) {
        setWindowTitle("Escolha a Opção desejada");
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(2, 2, 2, 2);
        layout->addWidget(&GRDOPCAO);
        GRDOPCAO.setObjectName("GRDOPCAO");
        GRDOPCAO.setColumnCount(int(widths.size()));
        GRDOPCAO.setHeaderHidden(true);
        GRDOPCAO.setRootIsDecorated(false);
        GRDOPCAO.setUniformRowHeights(true);
        GRDOPCAO.setAllColumnsShowFocus(true);
        GRDOPCAO.setAlternatingRowColors(true);
        for (const QStringList& row : rows) {
            auto* item = new QTreeWidgetItem(&GRDOPCAO, row);
            item->setSizeHint(0, {0, fontMetrics().height() + 6});
            // What is longer than its column can still be read.
            for (int column = 0; column < widths.size(); ++column) item->setToolTip(column, row[column]);
        }
        int width = GRDOPCAO.verticalScrollBar()->sizeHint().width() + 2 * GRDOPCAO.frameWidth();
        for (int column = 0; column < widths.size(); ++column) {
            GRDOPCAO.setColumnWidth(column, widths[column]);
            width += widths[column];
        }
        const int height = qMax(GRDOPCAO.sizeHintForRow(0), fontMetrics().height());
        GRDOPCAO.setFixedSize(width,
                              height * qBound(3, int(rows.size()), 15) + 2 * GRDOPCAO.frameWidth() + 1);
        connect(&GRDOPCAO, &QTreeWidget::itemActivated, this, &QDialog::accept);
        connect(new QShortcut(QKeySequence("Alt+E"), this), &QShortcut::activated, this, &QDialog::accept);
    }
    OptionRows GRDOPCAO;
};

}  // namespace

TobropcFIXO::TobropcFIXO(int columns) : m_columns(qBound(1, columns, 3)) {}

void TobropcFIXO::OPC_ADDITEM(const QString& first, const QString& second, const QString& third) {
    m_rows << QStringList{first, second, third};
}

bool TobropcFIXO::choose(const QWidget* field, const QString& current) {
    const QList<int> widths{TAMANHOprimeiraCOLUNA, TAMANHOsegundaCOLUNA, TAMANHOterceiraCOLUNA};
    TFRMZNOPCAOcomGRID window(m_rows, widths.mid(0, m_columns));
    QTreeWidget& grid = window.GRDOPCAO;
    // Opens on what the field has already.
    int row = 0;
    for (int i = 0; i < m_rows.size(); ++i)
        if (m_rows[i][0].trimmed() == current.trimmed()) row = i;
    grid.setCurrentItem(grid.topLevelItem(row));
    if (!(field ? dialogs::runBelow(window, *field) : dialogs::run(window)) || !grid.currentItem())
        return false;
    vtINDRESULT = grid.indexOfTopLevelItem(grid.currentItem());
    PRICOLSELECIONADA = m_rows[vtINDRESULT][0];
    SEGCOLSELECIONADA = m_rows[vtINDRESULT][1];
    TERCOLSELECIONADA = m_rows[vtINDRESULT][2];
    return true;
}

bool TobropcFIXO::GRID_APRESENTA_STRING() {
    return choose(nullptr, PRICOLSELECIONADA);
}

bool TobropcFIXO::GRID_SELECAO_STRING(QLineEdit& field) {
    if (!choose(&field, field.text())) return false;
    field.setText(PRICOLSELECIONADA);
    return true;
}

bool TobropcFIXO::GRID_SELECAO_FLOAT(TZNGETFLOAT& field) {
    // The field itself has no points between thousands while it is typed in.
    const auto current = std::ranges::find_if(m_rows, [&](const QStringList& row) {
        return TznOBRVCL::STR_FLOAT_GERAL(row[0]) == field.ASFLOAT();
    });
    if (!choose(&field, current == m_rows.end() ? QString() : current->front())) return false;
    field.SetASFLOAT(TznOBRVCL::STR_FLOAT_GERAL(PRICOLSELECIONADA));
    return true;
}

bool TobropcFIXO::GRID_SELECAO_DATA(TZNGETDATA& field) {
    if (!choose(&field, field.text())) return false;
    field.SetASDATETIME(TznOBRVCL::CTOD(PRICOLSELECIONADA));
    return true;
}
