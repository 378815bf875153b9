// The months of one stock position.
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/positions.h"

namespace {

Table& balances = DMESTOQUE.TBESTOQsal;

class TFRMESTOQMATCSMENSAL : public Form {
  public:
    // ESTOQDEP.table stands on the position.
    explicit TFRMESTOQMATCSMENSAL(const StockPosition& position) : Form(Close) {
        const bool hasMonths = balances.seek(position.key());
        double balance = ESTOQDEP.table.number("QTDEANT"), allEntered = 0, allLeft = 0;
        Panel page = body();
        page.cells("Mês", heading("Entradas"), heading("Saídas"), heading("Saldo"), heading("Custo Médio"),
                   heading("Valor do Estoque"));
        page.cells("Saldo Anterior", "", "", figure("LBLSALDOANT", balance, kQuantity));
        // Each balance follows that of the month before, and the first month is that of the stock's year.
        const QDate start = prEST_DIAINICIALdoEXERCICIO();
        for (int place = 0; place < 12; ++place) {
            const int month = start.isValid() ? start.addMonths(place).month() : place + 1;
            const QString mm = TznOBRVCL::INTtoSTR_ZEROS(month, 2);
            const auto stored = [&](const char* column) {
                return hasMonths ? balances.number(column + mm) : 0;
            };
            const auto cell = [&](const char* name, double value, const char* picture) -> QLabel& {
                return figure(name + QByteArray::number(month), value, picture);
            };
            const double entered = stored("QTDEENT"), left = stored("QTDESAI");
            balance += entered - left;
            allEntered += entered;
            allLeft += left;
            page.cells(mm, cell("LBLQTDEENT", entered, kQuantity), cell("LBLQTDESAI", left, kQuantity),
                       cell("LBLSALDOATU", balance, kQuantity),
                       cell("LBLCUSMED", stored("CUSMEDEN"), "@T 999,999,999.9999"),
                       cell("LBLVALEST", stored("VALESTAT"), "@T 99,999,999,999.99"));
        }
        page.cells("Totais", figure("LBLTOTENT", allEntered, kQuantity),
                   figure("LBLTOTSAI", allLeft, kQuantity), figure("LBLSALDOATU", balance, kQuantity));
    }

  private:
    static constexpr const char* kQuantity = "@T 99,999,999.999";

    QLabel& heading(const char* text) { return rightAligned("LBLCABECALHO", text); }
    QLabel& figure(const QByteArray& name, double value, const char* picture) {
        return rightAligned(name, TRANSF(value, picture));
    }
    QLabel& rightAligned(const QByteArray& name, const QString& text) {
        QLabel& label = adopt(*new QLabel(text), name.constData());
        label.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        label.setMinimumWidth(110);
        return label;
    }
};

}  // namespace

void ESTOQMAT_CSMENSAL(const StockPosition& position, const QString& title) {
    const OpenTables opened(balances, {&ESTOQDEP.table});
    if (!opened) return;
    if (!ESTOQDEP_LESALDOS(position)) {
        APRESENTA_KMENS(
            "ARQUIVO DA POSIÇÃO DO ESTOQUE POR DEPÓSITO NÃO CADASTRADO PARA O PRODUTO INFORMADO.\r\nProduto: " +
            position.product + "\r\nDepósito: " + position.deposit +
            "\r\nCliente/Fornededor: " + position.possessor);
        return;
    }
    TFRMESTOQMATCSMENSAL form(position);
    form.setWindowTitle("Consulta Saldos Mensais do Produto: " + position.product + " - Depósito: " + title);
    form.exec();
}
