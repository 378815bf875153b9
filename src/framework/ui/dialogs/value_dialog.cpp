#include "framework/ui/dialogs/value_dialog.h"

#include "framework/codes/dates.h"
#include "framework/net/mail_settings.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "platform/ui/form.h"

using namespace TznDATAS;

namespace {

QLineEdit* newField(TgetTIPOCAMPOGET kind, int length, const QString& proposed) {
    QLineEdit* field = nullptr;
    if (kind == getTIPO_DATA)
        field = new TZNGETDATA;
    else if (kind == getTIPO_INTEIRO)
        field = new TZNGETINTEGER(length);
    else if (kind == getTIPO_MESeANO)
        field = new TZNGETMES;
    else
        field = new LineEdit(length);
    if (!proposed.isEmpty()) field->setText(proposed);
    return field;
}

QString faultOfTexts(TgetGERAL& asked) {
    QString &start = asked.vtLIMINISTR, &end = asked.vtLIMFINSTR;
    if (end.isEmpty()) end = start;
    const QString &lowest = asked.KCAMPOparaVALIDACAOINI, &highest = asked.KCAMPOparaVALIDACAOFIN;
    if (start.trimmed() > end.trimmed()) return "LIMITE INFERIOR MAIOR QUE LIMITE SUPERIOR INFORMADO.";
    if (!lowest.isEmpty() && ((!start.isEmpty() && start < lowest) || end < lowest))
        return "CAMPO INFORMADO MENOR QUE LIMITE POSSÍVEL: " + lowest;
    if (!highest.isEmpty() && end > highest) return "CAMPO INFORMADO MAIOR QUE ÚLTIMO POSSÍVEL: " + highest;
    return {};
}

QString faultOfMonths(TgetGERAL& asked) {
    QString &start = asked.vtLIMINIMESeANO, &end = asked.vtLIMFINMESeANO;
    if (TznOBRVCL::ISSTREMPTY(end)) end = start;
    const auto isMonth = [](const QString& text) {
        return STRING_TO_BOOLEAN(dtCONSISTE_MES, text, tpinfOBRIGATORIO);
    };
    if (!isMonth(start)) return asked.KCABEClimiteINI.toUpper() + " INVÁLIDO.";
    if (!isMonth(end)) return asked.KCABEClimiteFIN.toUpper() + " INVÁLIDO.";

    if (firstDayOf(start) > firstDayOf(end)) return "MÊS INICIAL MAIOR QUE MÊS FINAL INFORMADO.";
    const QString &lowest = asked.KCAMPOparaVALIDACAOINI, &highest = asked.KCAMPOparaVALIDACAOFIN;
    if (!lowest.isEmpty() && firstDayOf(start) < firstDayOf(lowest))
        return "MÊS INFORMADO MENOR QUE PRIMEIRO MÊS POSSÍVEL (" + lowest + ")";
    if (!highest.isEmpty() && firstDayOf(end) > firstDayOf(highest))
        return "MÊS INFORMADO MAIOR QUE ÚLTIMO MÊS POSSÍVEL (" + highest + ")";
    return {};
}

class TFRMZNGETGERAL : public Form {
  public:
    TFRMZNGETGERAL(TgetGERAL& asked, TgetTIPOCAMPOGET kind)
        : m_asked(asked),
          m_kind(kind),
          TXTTEXTOINI(adopt(*newField(kind, asked.KTAMANHOdoCAMPO, asked.KCAMPOanteriorINI), "TXTTEXTOINI")),
          TXTTEXTOFIN(adopt(*newField(kind, asked.KTAMANHOdoCAMPO, asked.KCAMPOanteriorFIN), "TXTTEXTOFIN")) {
        setWindowTitle(asked.KCABECdaJANELA.isEmpty() ? "Informe o campo solicitado..."
                                                      : asked.KCABECdaJANELA);
        body().row(asked.KCABEClimiteINI, TXTTEXTOINI);
        if (isRange())
            body().row(asked.KCABEClimiteFIN, TXTTEXTOFIN);
        else
            setEnterButton(BTNOK);
        if (!asked.KCABECdoCHECKBOX.isEmpty()) {
            CHKCHKCKBOXGERAL.setText(asked.KCABECdoCHECKBOX);
            CHKCHKCKBOXGERAL.setToolTip(" Neste caso não precisa informar o Endereço acima ");
            body().row("", CHKCHKCKBOXGERAL);
        }
    }

  protected:
    bool confirm() override {
        if (APRESENTA_KMENS(read())) {
            if (isRange()) fillOpenEnds();
            if (m_asked.vtLIMINISTR.isEmpty() && CHKCHKCKBOXGERAL.isChecked()) {
                TtrataEMAIL maker;
                maker.IDENTIFICA_EMAILdaZUNO();
                m_asked.vtLIMINISTR = maker.vtEMAILdaEMPRESA;
            }
            return true;
        }
        showField(TXTTEXTOINI);
        return false;
    }

  private:
    bool isRange() const { return !m_asked.KCABEClimiteFIN.isEmpty(); }

    // Takes what was typed, with the end that is missing; returns what is wrong with it.
    QString read() {
        TgetGERAL& asked = m_asked;
        if (m_kind == getTIPO_CARACTER) {
            asked.vtLIMINISTR = TXTTEXTOINI.text().trimmed();
            asked.vtLIMFINSTR = isRange() ? TXTTEXTOFIN.text() : QString();
            return faultOfTexts(asked);
        }
        if (m_kind == getTIPO_MESeANO) {
            asked.vtLIMINIMESeANO = TXTTEXTOINI.text();
            asked.vtLIMFINMESeANO = isRange() ? TXTTEXTOFIN.text() : QString();
            return faultOfMonths(asked);
        }
        if (m_kind == getTIPO_DATA) {
            asked.vtLIMINIDAT = static_cast<TZNGETDATA&>(TXTTEXTOINI).ASDATETIME();
            asked.vtLIMFINDAT = isRange() ? static_cast<TZNGETDATA&>(TXTTEXTOFIN).ASDATETIME() : QDate();
            return ALINHA_INTERVALO_DATA(asked.vtLIMINIDAT, asked.vtLIMFINDAT)
                       ? "DATA INFERIOR MAIOR QUE DATA SUPERIOR INFORMADA."
                       : "";
        }
        asked.vtLIMINIINT = static_cast<TZNGETINTEGER&>(TXTTEXTOINI).ASINTEGER();
        asked.vtLIMFININT = isRange() ? static_cast<TZNGETINTEGER&>(TXTTEXTOFIN).ASINTEGER() : 0;
        return ALINHA_INTERVALOdeNUMERO(asked.vtLIMINIINT, asked.vtLIMFININT)
                   ? "NÚMERO INFERIOR MAIOR QUE NÚMERO SUPERIOR INFORMADO."
                   : "";
    }

    void fillOpenEnds() {
        AJUSTA_STRING_LIMITE(m_asked.vtLIMFINSTR, m_asked.KTAMANHOdoCAMPO);
        AJUSTA_DATAS_LIMITE(m_asked.vtLIMINIDAT, m_asked.vtLIMFINDAT);
        if (m_asked.vtLIMFININT == 0) {
            const int digits = qBound(0, m_asked.KTAMANHOdoCAMPO, 9);
            m_asked.vtLIMFININT = TznOBRVCL::REPL("9", digits).toInt();
            m_asked.vtLIMINIINT = -m_asked.vtLIMFININT;
        }
    }

    TgetGERAL& m_asked;
    TgetTIPOCAMPOGET m_kind;
    QLineEdit &TXTTEXTOINI, &TXTTEXTOFIN;
    CONTROL(QCheckBox, CHKCHKCKBOXGERAL);
};

}  // namespace

bool TgetGERAL::GET_GERAL(TgetTIPOCAMPOGET kind) {
    REGISTRA("GET_GERAL: " + KCABEClimiteINI);
    return TFRMZNGETGERAL(*this, kind).exec() == QDialog::Accepted;
}
