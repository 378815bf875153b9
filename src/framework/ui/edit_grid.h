// Lines of text that belong together: histories of accounting entries, remarks on orders and invoices.
#pragma once

#include "framework/state/modules.h"
#include "platform/ui/controls.h"
#include "platform/ui/text_grid.h"

class QLineEdit;

// Whether the user is asked for what takes the place of the complement symbols in a line.
enum class ThisCOMPLEMENTO { hisCOM_COMPLEMENTO, hisSEM_COMPLEMENTO };
using enum ThisCOMPLEMENTO;

// One column in which the cursor stands ready to type. A line that begins with the code of a standard history
// becomes its text; F8 offers the histories. Down and Tab behind the last line add one, or go on to the next
// field. What is longer than a line goes on in the next ones; the user is told what has no room at all.
class TZNEDITGRID : public TextGrid, public CheckedField {
    Q_OBJECT
  public:
    explicit TZNEDITGRID(int Limite = 99, int MaxLength = 40,
                         ThisCOMPLEMENTO Complemento = hisCOM_COMPLEMENTO, int lines = 6);

    void INICIALIZA_GRIDdeEDICAO() { PREPARA_GRIDdeEDICAO({}); }
    void PREPARA_GRIDdeEDICAO(const QStringList& lines);

    // All lines up to the last one with a text, or only those with a text.
    QStringList RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(TsaidaDIMENSAO which) const;
    // The lines with a text as they were typed, with the codes of the histories.
    QStringList RECUPERA_GRIDdeEDICAOsemCOMPLEMENTO() const;
    // No line, or nothing in the first one.
    bool VERIFICAseGRIDdeEDICAOestaVAZIO() const;

    bool leave() override;

  protected:
    using TextGrid::edit;
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

  protected slots:
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

  private:
    void expand(int row);
    void separate(int row);
    void chooseHistory();
    void type();
    void wrap(QLineEdit& editor);
    void takeAsTyped(int row, const QString& text, bool goesOn);
    void makeRoomBelow(int row, int lines);
    bool isBlank(int row) const;

    int m_limit, m_length;
    ThisCOMPLEMENTO m_complement;
    bool m_closing = false;
    int m_unexpanded = -1;  // the line that a click has ended
};
