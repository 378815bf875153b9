#include "framework/codes/periodicity.h"

#include <QComboBox>

namespace TtrataPERIODICIDADES {

namespace {

constexpr CodeForms kPeriods[] = {
    {u"A", u"1", u"Diário", u"Não se aplica"},
    {u"D", u"2", u"Semanal", u"Não se aplica"},
    {u"G", u"3", u"Quinzenal", u"Não se aplica"},
    {u"J", u"4", u"Mensal", u"Mensal (a vista)"},
    {u"M", u"5", u"Bimestral", u"Não se aplica"},
    {u"P", u"6", u"Trimestral", u"Trimestral (3 cheques)"},
    {u"S", u"7", u"Semestral", u"Semestral (6 cheques)"},
    {u"V", u"8", u"Anual", u"Anual (12 cheques)"},
    {u"W", u"9", u"Bi-Anual", u"Não se aplica"},
    {u"Z", u"10", u"Maior 2 anos", u"Não se aplica"},
    {u"-", u"0", u"Não se aplica", u"Não se aplica"},
    {u"-", u"0", u"%1 - Não Identificado", u"Não se aplica"},
};

}  // namespace

constinit const CodeDecoder<TperiodoTRADUZ> TRPERIODICIDADES{kPeriods, {{0, 1}, {}, {0, 2}, {0, 3}, {1, 0}}};

void PREPARA_COMBOBOXdePERIODICIDADES(QComboBox& box, const QString& code) {
    box.clear();
    box.addItems({"Não se aplica", "Diario", "Semanal", "Quinzenal", "Mensal", "Bimestral", "Trimestral",
                  "Semestral", "Anual", "Bi-Anual", "Maior que 2 anos"});
    box.setMaxVisibleItems(box.count());
    box.setCurrentIndex(TRPERIODICIDADES(periodoCODIGOtoNUMERICO, code).toInt());
}

}  // namespace TtrataPERIODICIDADES
