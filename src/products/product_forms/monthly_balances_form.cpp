// The months of one stock position.
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/monthly_position.h"
#include "products/stock/movements.h"

namespace {

class TFRMESTOQMATCSMENSAL : public Form {
  public:
    // ESTOQDEP.table stands on the position, and ESTOQMAT on its product.
    TFRMESTOQMATCSMENSAL() : Form(Close) {
        const QList<TmatCALCMES> months = monthsOfPosition();
        double allEntered = 0, allLeft = 0;
        Panel page = body();
        page.cells("Mês", heading("Entradas"), heading("Saídas"), heading("Saldo"), heading("Custo Médio"),
                   heading("Valor do Estoque"));
        page.cells("Saldo Anterior", "", "",
                   figure("LBLSALDOANT", months.first().vtQTDEdoSALDO_ANTERIOR, kQuantity));
        // Each balance follows that of the month before, and the first month is that of the stock's year.
        const QDate start = prEST_DIAINICIALdoEXERCICIO();
        for (int place = 0; place < months.size(); ++place) {
            const TmatCALCMES& position = months[place];
            const int month = start.isValid() ? start.addMonths(place).month() : place + 1;
            const auto cell = [&](const char* name, double value, const char* picture) -> QLabel& {
                return figure(name + QByteArray::number(month), value, picture);
            };
            allEntered += position.vtQTDEdasENTRADAS;
            allLeft += position.vtQTDEdasSAIDAS;
            page.cells(TznOBRVCL::INTtoSTR_ZEROS(month, 2),
                       cell("LBLQTDEENT", position.vtQTDEdasENTRADAS, kQuantity),
                       cell("LBLQTDESAI", position.vtQTDEdasSAIDAS, kQuantity),
                       cell("LBLSALDOATU", position.vtQTDEdoSALDO_ATUAL, kQuantity),
                       cell("LBLCUSMED", position.vtCUSTO_MEDIO, "@T 999,999,999.9999"),
                       cell("LBLVALEST", position.vtVALORdoSALDO_ATUAL, "@T 99,999,999,999.99"));
        }
        page.cells("Totais", figure("LBLTOTENT", allEntered, kQuantity),
                   figure("LBLTOTSAI", allLeft, kQuantity),
                   figure("LBLSALDOATU", months.last().vtQTDEdoSALDO_ATUAL, kQuantity));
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
    const OpenTables opened(DMESTOQUE.TBESTOQsal, {&ESTOQDEP.table, &ESTOQMOV.table});
    if (!opened) return;
    if (!ESTOQDEP_LESALDOS(position)) {
        APRESENTA_KMENS(
            "ARQUIVO DA POSIÇÃO DO ESTOQUE POR DEPÓSITO NÃO CADASTRADO PARA O PRODUTO INFORMADO.\r\nProduto: " +
            position.product + "\r\nDepósito: " + position.deposit +
            "\r\nCliente/Fornededor: " + position.possessor);
        return;
    }
    TFRMESTOQMATCSMENSAL form;
    form.setWindowTitle("Consulta Saldos Mensais do Produto: " + position.product + " - Depósito: " + title);
    form.exec();
}
