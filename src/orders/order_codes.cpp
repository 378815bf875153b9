#include "orders/order_codes.h"

#include "framework/tables/data_modules.h"
#include "platform/ui/style.h"

namespace {

// Code, number, text; the last row is for every other code or number.
constexpr CodeForms kDemonstration[] = {
    {u"S", u"0", u"Sim"}, {u"D", u"2", u"Devolvido"}, {u"N", u"1", u"Não"}};
constexpr CodeForms kTradeBill[] = {{u"S", u"0", u"Sim      "},
                                    {u"N", u"1", u"Não      "},
                                    {u"J", u"2", u"Já emitiu"},
                                    {u"N", u"1", u"Inválido "}};
constexpr CodeForms kInvoice[] = {{u"S", u"0", u"Emite Nota fiscal"},
                                  {u"N", u"1", u"Pedido Pendente"},
                                  {u"M", u"2", u"Cobr. de Contrato"},
                                  {u"S", u"0", u"Não Identificada"}};
constexpr CodeForms kLabels[] = {{u"S", u"0", u"Emite"},
                                 {u"N", u"1", u"Não emite"},
                                 {u"I", u"2", u"Individual(pedido)"},
                                 {u" ", u"1", u"Não determinado"},
                                 {u"N", u"1", u"Código Inválido"}};
constexpr CodeWay kWays[] = {{0, 1}, {1, 0}, {0, 2}};

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> PED_TRNFDEMOPED{kDemonstration, kWays};
constinit const CodeDecoder<TtrgerTRADUZ> PED_TREMITDUPPED{kTradeBill, kWays};
constinit const CodeDecoder<TtremipedTRADUZ> PRC_TREMITENFPED{kInvoice, kWays};
constinit const CodeDecoder<TtrgerTRADUZ> INS_TREMIETIINS{kLabels, kWays};

QColor SITUACTV_QUALCOLOR(const QString& situation) {
    if (situation == "B" || situation == "N") return colors::Blue;
    if (situation == "F" || situation == "C") return colors::Green;
    if (situation == "P" || situation == "D") return colors::Purple;
    return colors::Red;
}

QColor SITORDSER_QUALCOLOR() {
    const Table& orders = DMFATURA.TBFATURors;
    if (orders.text("SITORDSER") == "C") return colors::Green;
    return orders.text("JAEMITSER") == "S" ? colors::Purple : colors::Red;
}
