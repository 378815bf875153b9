#include "reports_commercial/products/sold_item.h"

#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/text/numbers.h"
#include "orders/record/item_scan.h"
#include "orders/texts/unit_price.h"

SoldItem::SoldItem(const Table& note, const QString& billedAs, const Table& item, Texts& texts)
    : noteNumber(note.integer("NUMNFPED")),
      movesStock(ABREFLAG(item, flg03MOVESTPEM) != "N"),
      issued(note.date("DATCONTPED")),
      customer(texts.customers.of(note.text("CODCLIPED"))),
      cfop(texts.cfops.of(billedAs)),
      product(texts.products.of(item.text("CODMATPEM"))),
      quantity(item.number("QTDITEPEM")),
      unitValue(unitPriceOf(item.number("CUSUNIPEM"), item.text("UNIVALPEM"))),
      value(soldValueOf(item)),
      ipi(item.number("VALIPIPEM")) {}

void SoldItem::add(const SoldItem& other) {
    const double both = quantity + other.quantity;
    if (both != 0)
        unitValue = FLOAT_ROUND((unitValue * quantity + other.unitValue * other.quantity) / both, 4);
    quantity = both;
    value += other.value;
    ipi += other.ipi;
    movesStock |= other.movesStock;
}

void SoldItem::printFigures(TznPRINT& print, int gapBeforeIpi) const {
    print.COLUNA(0, quantity, "@E 999,999.9999")
        .COLUNA(3, unitValue, pictureOfUnitPrice(unitValue))
        .COLUNA(1, value, "@E 999,999,999.99")
        .COLUNA(gapBeforeIpi, ipi, "@E 999,999.99")
        .COLUNA(11 - gapBeforeIpi, movesStock ? "Sim" : "Não");
}

QStringList explanationOfSoldProducts(const QStringList& particulars) {
    return QStringList{"   Esta função irá emitir um Relatório considerando todos os produtos,",
                       "no período selecionado para o processamento.",
                       "   As Notas que eventualmente foram canceladas, não serão aqui",
                       "consideradas. Pedidos cadastrados com codificação fiscal que não",
                       "seja Base de Faturamento, também não serão consideradas."} +
           particulars +
           QStringList{"   Dependendo do período solicitado será utilizado também o Cadastro",
                       "Histórico, além do Cadastro principal."};
}
