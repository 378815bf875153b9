#include <cmath>

#include "framework/registers/value_form.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/order_scan.h"
#include "parties/suppliers.h"
#include "utilities/orders/order_tools.h"

using namespace TznOBRVCL;

namespace {

Table& installation = DMARQUIVOS.TBARQINS;

// The last purchase, as it stands in the first 60 characters of NOTFISINS.
struct FormPurchase {
    static constexpr int Length = 60;

    explicit FormPurchase(const QString& stored)
        : day(CTOD(stored.left(10))),
          quantity(stored.mid(10, 5).toInt()),
          cost(STR_FLOAT_GERAL(stored.mid(15, 10).trimmed())),
          monthlyUse(stored.mid(25, 5).toInt()),
          supplier(stored.mid(50, 10).trimmed()) {}

    QString stored() const {
        const auto place = [](const QString& text) { return text.leftJustified(10, ' ', true); };
        return DTOC(day) + INTtoSTR_ESPACOS(quantity, 5) + FLOATtoSTR_ESPACOS(cost, 10, 2) +
               INTtoSTR_ESPACOS(monthlyUse, 5) + place(unitCost()) + place(nextPurchase()) + place(supplier);
    }

    QString unitCost() const { return quantity > 0 ? FLOATtoSTR_ESPACOS(cost / quantity, 10, 2) : "0,00"; }

    QString nextPurchase() const {
        if (monthlyUse <= 0 || !day.isValid()) return {};
        const long days = std::lrint(quantity % monthlyUse * 30.0 / monthlyUse);
        return DTOC(day.addMonths(quantity / monthlyUse).addDays(days));
    }

    QDate day;
    int quantity;
    double cost;
    int monthlyUse;
    QString supplier;
};

// By the numbers of the first and the last note of the past three months.
int estimatedMonthlyUse() {
    const QDate end = znGERAL.DATADIA, start = end.addMonths(-3);
    QList<std::pair<QDate, int>> notes;
    for (OrdersOfPeriod orders(start, {"DATCONTPED", start, end}); orders.ARQNEXT();)
        if (const Table& order = *orders.oARQparaSKIPGERAL; order.text("SITUAPED") != "N")
            notes.emplaceBack(order.date("DATCONTPED"), order.integer("NUMNFPED"));
    if (notes.isEmpty()) return 1;
    const auto [first, last] = std::ranges::minmax(notes);
    const double used = last.second - first.second + 1, days = double(first.first.daysTo(last.first));
    return int(std::clamp(days > 0 ? std::rint(used * 30 / days) : used, 0.0, 99999.0));
}

class TFRMCTRFORM : public ValueForm {
  public:
    TFRMCTRFORM() {
        setWindowTitle("Controle de Formulários das Notas Fiscais");
        Panel given = body().group("Informado");
        given.row("Data da última compra", counted(field(m_purchase.day, "TXTDATULTCOM")));
        given.row("Quantidade comprada", counted(field(m_purchase.quantity, 5, "TXTQTDCOM")));
        given.row("Custo total", counted(field(m_purchase.cost, 5, 2, "TXTCUSTOT")));
        given.row("Consumo mensal", counted(field(m_purchase.monthlyUse, 5, "TXTCONSMEN")), BTNCALCULAR);
        given.row("Fornecedor", code(m_purchase.supplier, CONTAFOR, "TXTCODFOR"));
        Panel results = body().group("Apurado");
        results.row("Custo Unitário", LBLCUSUNI);
        results.row("Data da próxima compra", LBLDATPROXCOM);
        showResults();
        BTNCALCULAR.setToolTip(" Apura a média dos últimos 3 meses ");
        connect(&BTNCALCULAR, &QPushButton::clicked, this, [this] { estimate(); });
    }

  private:
    // A field from which the results follow.
    QWidget& counted(QWidget& control) {
        whenChanged(control, [this] {
            showResults();
            return true;
        });
        return control;
    }

    void showResults() {
        LBLCUSUNI.setText(m_purchase.unitCost().trimmed());
        LBLDATPROXCOM.setText(m_purchase.nextPurchase());
    }

    void estimate() {
        const OpenTables orders(Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE});
        if (!orders) return;
        takeValues();
        m_purchase.monthlyUse = estimatedMonthlyUse();
        showValues();
        showResults();
    }

    bool confirmValues() override {
        REGISTRA("CTR_MANUT_KMENS");
        if (!m_purchase.day.isValid())
            return refuse(m_purchase.day, "DATA DA ÚLTIMA COMPRA NÃO FOI INFORMADA.");
        if (m_purchase.quantity <= 0)
            return refuse(m_purchase.quantity, "QUANTIDADE COMPRADA NÃO FOI INFORMADA.");
        if (m_purchase.cost <= 0) return refuse(m_purchase.cost, "CUSTO TOTAL NÃO FOI INFORMADO.");
        if (m_purchase.monthlyUse <= 0)
            return refuse(m_purchase.monthlyUse, "CONSUMO MENSAL NÃO FOI INFORMADO.");
        if (!LOCK_REG(installation)) return false;
        installation.set("NOTFISINS",
                         m_purchase.stored() + installation.text("NOTFISINS").mid(FormPurchase::Length));
        installation.post();
        return true;
    }

    FormPurchase m_purchase{installation.rawText("NOTFISINS")};
    CONTROL(Button, BTNCALCULAR, "Ca&lcular", "accessories-calculator");
    CONTROL(QLabel, LBLCUSUNI);
    CONTROL(QLabel, LBLDATPROXCOM);
};

}  // namespace

void CTR_FORMULARIO() {
    REGISTRA("=1=>CTR_FORMULARIO");
    const OpenTables tables(installation, {&CONTAFOR.table});
    if (tables) TFRMCTRFORM().exec();
}
