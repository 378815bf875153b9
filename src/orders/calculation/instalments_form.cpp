#include "orders/calculation/instalments_form.h"

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "orders/calculation/instalment_values.h"
#include "platform/ui/form.h"
#include "platform/ui/text_color.h"

namespace {

class TFRMPEDFATURAMENTO : public Form {
  public:
    explicit TFRMPEDFATURAMENTO(const TmanFATURPED& order)
        : m_instalments(order.KTBFATURA), KTOTOPERACIONAL(amountToSpread(order)) {
        setWindowTitle("Dados do faturamento para alteração");
        layOut();
        LBLVALCONTPED.setText(moneyInColumn(order.campVALCONTPED));
        LBLVALMATPED.setText(moneyInColumn(order.campVALMATPED));
        LBLVALSERPED.setText(moneyInColumn(order.campVALSERPED));
        LBLVALASERRATEADO.setText(moneyInColumn(KTOTOPERACIONAL));
        setTextColor(LBLVALASERRATEADO, colors::Red);
        BTNCORRIGE.setToolTip(" Abre a parcela selecionada para alteração ");

        connect(&BTNCORRIGE, &QPushButton::clicked, this, [this] { openInstalment(); });
        connect(&LBXPARC, &QListWidget::itemDoubleClicked, this, [this] { openInstalment(); });
        connect(&BTNOKPARC, &QPushButton::clicked, this, [this] { storeInstalment(); });
        setCorrecting(false);
        showInstalments(0);
    }

    const QList<TKTBFATURA>& instalments() const { return m_instalments; }

    // Esc first leaves the instalment that is open.
    void reject() override {
        if (LBXPARC.isEnabled()) return Form::reject();
        setCorrecting(false);
    }

  protected:
    bool confirm() override {
        if (APRESENTA_KMENS(PEDFATURA_MANUT_KMENS(m_instalments, KTOTOPERACIONAL))) return true;
        showField(LBXPARC);
        return false;
    }

  private:
    void layOut() {
        auto [left, right] = body().columns<2>();
        auto note = left.group("Nota");
        note.row("Valor total da Nota", LBLVALCONTPED);
        note.row("Valor do Produto", LBLVALMATPED);
        note.row("Valor do Serviço", LBLVALSERPED);
        note.row("Data Vecto da fatura", LBLDATVECTO);
        note.row("Valor a ser rateado", LBLVALASERRATEADO);
        note.row("Total Já rateado", LBLTOTJARATEADO);
        for (QLabel* label : {&LBLVALCONTPED, &LBLVALMATPED, &LBLVALSERPED, &LBLDATVECTO, &LBLVALASERRATEADO,
                              &LBLTOTJARATEADO}) {
            label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
            label->setMinimumWidth(fontMetrics().horizontalAdvance("999.999.999,99 "));
        }
        auto list = right.group("Parcelas para o pedido");
        list.widget().setObjectName("GRPPARCELAS");
        list.add(LBXPARC);
        list.row(BTNCORRIGE);

        GRPALTERACAO = body().group("Altere a parcela");
        GRPALTERACAO.widget().setObjectName("GRPALTERACAO");
        GRPALTERACAO.row("Data de vecto", TXTVECTOPAR, "Valor Total da parcela (R$)", TXTVALTOTPAR,
                         BTNOKPARC);
        // The window does not change its size when the group comes and goes.
        QSizePolicy policy = GRPALTERACAO.widget().sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        GRPALTERACAO.widget().setSizePolicy(policy);
    }

    void showInstalments(int selected) {
        QStringList lines;
        for (const TKTBFATURA& instalment : m_instalments)
            lines << TznOBRVCL::INTtoSTR_ESPACOS(lines.size() + 1, 2) + "a.  " +
                         TznOBRVCL::DTOC(instalment.PAR_VECTOPAR) + "   " +
                         moneyInColumn(instalment.PAR_VALTOTPAR);
        LBXPARC.setLines(lines);
        LBXPARC.setCurrentRow(selected);
        LBLDATVECTO.setText(TznOBRVCL::DTOC(m_instalments.last().PAR_VECTOPAR));
        const double spread = grossValueOf(m_instalments);
        LBLTOTJARATEADO.setText(moneyInColumn(spread));
        setTextColor(LBLTOTJARATEADO, spread == KTOTOPERACIONAL ? colors::Green
                                      : spread == 0             ? colors::Blue
                                                                : colors::Red);
    }

    void setCorrecting(bool isCorrecting) {
        for (QWidget* other : QList<QWidget*>{&LBXPARC, &BTNCORRIGE, &BTNOK, &BTNCANCELA})
            other->setEnabled(!isCorrecting);
        if (!isCorrecting) LBXPARC.setFocus();
        GRPALTERACAO.widget().setVisible(isCorrecting);
        if (isCorrecting) TXTVECTOPAR.setFocus();
    }

    TKTBFATURA& selected() { return m_instalments[qMax(0, LBXPARC.currentRow())]; }

    void openInstalment() {
        TXTVECTOPAR.SetASDATETIME(selected().PAR_VECTOPAR);
        TXTVALTOTPAR.SetASFLOAT(selected().PAR_VALTOTPAR);
        setCorrecting(true);
    }

    void storeInstalment() {
        selected().PAR_VECTOPAR = TXTVECTOPAR.ASDATETIME();
        selected().PAR_VALTOTPAR = TXTVALTOTPAR.ASFLOAT();
        setCorrecting(false);
        showInstalments(qMin(LBXPARC.currentRow() + 1, LBXPARC.count() - 1));
    }

    QList<TKTBFATURA> m_instalments;
    const double KTOTOPERACIONAL;

    Panel GRPALTERACAO;
    CONTROL(QLabel, LBLVALCONTPED);
    CONTROL(QLabel, LBLVALMATPED);
    CONTROL(QLabel, LBLVALSERPED);
    CONTROL(QLabel, LBLDATVECTO);
    CONTROL(QLabel, LBLVALASERRATEADO);
    CONTROL(QLabel, LBLTOTJARATEADO);
    CONTROL(ListBox, LBXPARC, 35, 8);
    CONTROL(Button, BTNCORRIGE, "&Corrige");
    CONTROL(TZNGETDATA, TXTVECTOPAR);
    CONTROL(TZNGETFLOAT, TXTVALTOTPAR, 9, 2);
    CONTROL(Button, BTNOKPARC, "&OK");
};

}  // namespace

bool editInstalments(TmanFATURPED& order) {
    TFRMPEDFATURAMENTO form(order);
    if (!form.exec()) return false;
    order.KTBFATURA = form.instalments();
    return true;
}
