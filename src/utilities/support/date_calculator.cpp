#include "framework/codes/dates.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"
#include "utilities/support/support_tools.h"

using namespace TznDATAS;

namespace {

QStringList characterTable() {
    QStringList lines;
    for (int code = 0; code <= 500; ++code) {
        const QChar character(code);
        lines << QString(" %1    ").arg(code, 3) + (character.isPrint() ? character : u' ') + "    (1)";
    }
    return lines;
}

// Of base, count and end, each group works out the one that is missing.
class TFRMESPCALCULOSDATA : public Form {
  public:
    TFRMESPCALCULOSDATA() : Form(Close) {
        setWindowTitle("Cálculos com datas");
        QList<Panel> sides = body().columnsAsNeeded(2);
        Panel days = sides[0].group("Cálculo com datas/dias");
        days.row("Data Base", TXTDATABASE, "No. dias", TXTNUMDIAS, "Data Final", TXTDATAFINAL);
        days.row("Tipo de período", RADTIPOPERIODO, BTNCALCDATAS);
        days.add(LBLAJUDA);
        Panel months = sides[0].group("Cálculo com Meses");
        months.row("Mês Base", TXTMESBASE, "No. meses", TXTNUMMESES, "Mês Final", TXTMESFINAL, BTNCALCMESES);
        Panel hours = sides[0].group("Cálculo de hora");
        hours.row("Hora inicial", TXTHORAINICIAL, "[informar no formato: hh:mm:ss]");
        hours.row("Hora final", TXTHORAFINAL, BTNCALCHORA, LBLTOTALHORAS);
        sides[0].group("Informa o dia da semana").row("Data", TXTDIAdaSEMANA, LBLDIAdaSEMANA);
        Panel characters = sides[1].group("Tabela ASC");
        characters.add(LBLTITULOASC);
        characters.add(LBXSTRINGASC);
        LBLTITULOASC.setFont(LBXSTRINGASC.font());
        LBXSTRINGASC.setLines(characterTable());
        RADTIPOPERIODO.setIndex(0);
        letEscapeClose();

        connect(&BTNCALCDATAS, &QPushButton::clicked, this, [this] { workOutDays(); });
        connect(&BTNCALCMESES, &QPushButton::clicked, this, [this] { workOutMonths(); });
        connect(&BTNCALCHORA, &QPushButton::clicked, this, [this] {
            LBLTOTALHORAS.setText(
                DIFERENCAentreHORAS(TXTHORAINICIAL.text(), TXTHORAFINAL.text(), ordNAO_CLASSIFICA));
        });
        whenLeft(TXTDIAdaSEMANA, [this] {
            LBLDIAdaSEMANA.setText(DATAtoDIAdaSEMANA(TXTDIAdaSEMANA.ASDATETIME(), sdaSEM_CODIGO));
        });
    }

  private:
    void workOutDays() {
        const QDate base = TXTDATABASE.ASDATETIME(), end = TXTDATAFINAL.ASDATETIME();
        const int days = TXTNUMDIAS.ASINTEGER();
        const bool working = RADTIPOPERIODO.index() == 0;
        if (base.isValid() && days)
            TXTDATAFINAL.SetASDATETIME(working ? DATA_TO_DATA(dtDATAFINALcomDIAS_UTEIS, base, days)
                                               : base.addDays(days));
        else if (end.isValid() && days)
            TXTDATABASE.SetASDATETIME(working ? DATA_TO_DATA(dtDATABASEcomDIAS_UTEIS, end, days)
                                              : end.addDays(-days));
        else if (base.isValid() && end.isValid())
            TXTNUMDIAS.SetASINTEGER(working ? APURACAO_DIAS_UTEIS(base, end) : int(base.daysTo(end)));
        showField(TXTDATABASE);
    }

    void workOutMonths() {
        const QString base = TXTMESBASE.ASSTRING(), end = TXTMESFINAL.ASSTRING();
        const int months = TXTNUMMESES.ASINTEGER();
        if (!base.isEmpty() && months)
            TXTMESFINAL.SetASSTRING(MES_TO_STRING(dtSOMA_MES, base, months));
        else if (!end.isEmpty() && months)
            TXTMESBASE.SetASSTRING(MES_TO_STRING(dtSUBTRAI_MES, end, months));
        else if (!base.isEmpty() && !end.isEmpty())
            TXTNUMMESES.SetASINTEGER(std::min(DIFERENCA_MESES(base, end, 0), 1000) - 1);
        showField(TXTMESBASE);
    }

    CONTROL(TZNGETDATA, TXTDATABASE);
    CONTROL(TZNGETINTEGER, TXTNUMDIAS, 3);
    CONTROL(TZNGETDATA, TXTDATAFINAL);
    CONTROL(TZNRADIOGROUP, RADTIPOPERIODO, "", {"Dias úteis", "Dias corridos"}, RadioGroup::Across);
    CONTROL(Button, BTNCALCDATAS, "&Calcular");
    CONTROL(QLabel, LBLAJUDA, "Data base + No. dias = Data final   (15/12/2012 + 2 = 17/12/2012)");
    CONTROL(TZNGETMES, TXTMESBASE);
    CONTROL(TZNGETINTEGER, TXTNUMMESES, 3);
    CONTROL(TZNGETMES, TXTMESFINAL);
    CONTROL(Button, BTNCALCMESES, "&Calcular");
    CONTROL(LineEdit, TXTHORAINICIAL, 8);
    CONTROL(LineEdit, TXTHORAFINAL, 8);
    CONTROL(Button, BTNCALCHORA, "&Calcular");
    CONTROL(QLabel, LBLTOTALHORAS, "Diferença");
    CONTROL(TZNGETDATA, TXTDIAdaSEMANA);
    CONTROL(QLabel, LBLDIAdaSEMANA, "dia da semana");
    CONTROL(QLabel, LBLTITULOASC, " Dec   Chr   Tam");
    CONTROL(ListBox, LBXSTRINGASC, 18, 14);
};

}  // namespace

void ESP_CALCULOSDATA() {
    TFRMESPCALCULOSDATA().exec();
}
