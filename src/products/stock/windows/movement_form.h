// The fields that the forms of entries, exits and transfers share, with their checks. Each form lays out
// those that it has.
#pragma once

#include "products/stock/windows/movement_windows.h"
#include "products/stock/windows/stock_form.h"

// What can be typed in any movement, new or stored.
class MovementForm : public StockForm {
  protected:
    MovementForm(const QString& title, const TmanESTOQMOV& movement);

    void addCostCentreAndProject(Panel group);
    void addRequester(Panel group);

    TmanESTOQMOV m_movement;
    TZNGETDATA& TXTDATACONT = mandatory(field(m_movement.DATCONTMOV, "TXTDATACONT"));
    TZNGETFLOAT& TXTQTDEMOV = mandatory(field(m_movement.QTDEMOV, 6, 4, "TXTQTDEMOV"));
    CONTROL(ChoiceBox, CMBORIGEMMOV);
};

// A new movement, whose key is typed too. The figures beside the fields follow them.
class NewMovementForm : public MovementForm {
  protected:
    NewMovementForm(const QString& title, const TmanESTOQMOV& proposed);

    Panel addProduct(Panel page);
    void addDeposit(Panel group);
    // Shows the figures of the values as they are now.
    void follow();
    // Those of the form itself. The product is the current one; null when none is named.
    virtual void showFigures(const Cursor* product) = 0;
    TmanESTOQMOV typedMovement() const;
    // What leaving the form would lose.
    virtual bool hasUnrecorded() const { return !m_movement.CODMATMOV.isEmpty(); }
    void reject() override;

    LineEdit& TXTNUMNOTA = mandatory(field(m_movement.NUMNOTAMOV, "TXTNUMNOTA"));
    LineEdit& TXTCODTDEMOV;
    QLineEdit& LBLTOTALMOV = amount("LBLTOTALMOV");

  private:
    QLineEdit &LBLCODUNIMAT = amount("LBLCODUNIMAT"), &LBLQTDEATU = amount("LBLQTDEATU"),
              &LBLULTCUSENT = amount("LBLULTCUSENT"), &LBLQTDEDEP = amount("LBLQTDEDEP");
};

// A document of entries or exits, a line for each product. OK is "Novo Produto".
class ProductLineForm : public NewMovementForm {
  protected:
    ProductLineForm(const QString& title, const QString& kind, TypingMemory& memory);

    virtual bool record(TmanESTOQMOV& line) { return includeMovement(line); }
    bool endsDocument() const { return m_endsDocument; }

  private:
    bool confirmValues() override;

    TypingMemory& m_memory;
    bool m_endsDocument = false;
};

// Whether the last production that was typed took its components: "S" or "N", empty when there was none yet.
// Some write them off by exits of their own.
QString lastProductionTook();
void noteProduction(bool takesComponents);

// As the forms show them.
QString costText(double cost);
// What lies in the position now.
QString balanceText(const StockPosition& position);
