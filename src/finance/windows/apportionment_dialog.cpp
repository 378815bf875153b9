#include "finance/windows/apportionment_dialog.h"

#include "finance/code_registers.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "framework/ui/setting_fields.h"
#include "platform/ui/form.h"
#include "platform/ui/line_grid.h"
#include "platform/ui/text_color.h"

namespace {

// The share of one code is typed above the list of all; a code that is there already gets the new share.
class TFRMCONTARFIRATEIO : public Form {
  public:
    TFRMCONTARFIRATEIO(bool isByProject, const TKTBRATEIOS& lines, double value)
        : m_isByProject(isByProject),
          m_codes(isByProject ? CONTAPRJ : CONTATCC),
          m_value(value),
          m_lines(lines) {
        const QString subject = isByProject ? "Projeto" : "Apropriação";
        setWindowTitle("Rateio por código de " + subject);
        if (isByProject)
            TXTCODIGO.setMaxLength(10);
        else
            TXTCODIGO.setMask(maskOf(tpediApropriacao));
        Panel page = body();
        page.row(subject, TXTCODIGO, LBLNOME);
        page.row("% rateio", TXTPERRATRFI, "Valor rateio", TXTVALRATRFI, BTNINCLUI);
        page.add(GRDRATEIO);
        page.add(LBLTOTAL);
        actions(BTNEXCLUI);
        showApportionment(GRDRATEIO, subject, m_lines);
        startLine();

        m_codes.offerIn(*this, TXTCODIGO);
        whenLeft(TXTCODIGO, [this] { return checkCode(); });
        connect(&TXTPERRATRFI, &QLineEdit::textEdited, this,
                [this] { TXTVALRATRFI.SetASFLOAT(FLOAT_ROUND(m_value * TXTPERRATRFI.ASFLOAT() / 100, 2)); });
        connect(&TXTVALRATRFI, &QLineEdit::textEdited, this,
                [this] { TXTPERRATRFI.SetASFLOAT(percentOf(TXTVALRATRFI.ASFLOAT())); });
        connect(&BTNINCLUI, &QPushButton::clicked, this, [this] { takeLine(); });
        endAt(TXTVALRATRFI, BTNINCLUI);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, [this] { removeLine(); });
        connect(&GRDRATEIO, &LineGrid::itemActivated, this, [this] { showLine(); });
    }
    const TKTBRATEIOS& lines() const { return m_lines; }

  protected:
    bool confirm() override { return code().isEmpty() || takeLine(); }

  private:
    QString code() const {
        return m_isByProject ? TXTCODIGO.text().trimmed() : STRINGtoCODTCCEDITADO(TXTCODIGO.text());
    }
    double percentOf(double share) const { return FLOAT_ROUND(share * 100 / m_value, 2); }

    bool checkCode() {
        LBLNOME.clear();
        if (code().isEmpty()) return true;
        // The words that may stand for a code elsewhere are no share of anything.
        if (!m_codes.seek({code()})) return APRESENTA_KMENS(m_codes.notFound.arg(code()));
        if (!m_isByProject && !CONSITENCIAdeCODIGOTCC_ANALITICO(code(), tpinfOBRIGATORIO))
            return APRESENTA_KMENS(KMENS_GERAL);
        LBLNOME.setText(m_codes.table.text(m_codes.nameColumn));
        return true;
    }

    // Proposes what is left.
    void startLine() {
        const double rest = FLOAT_ROUND(m_value - totalOf(m_lines).value, 2);
        GRDRATEIO.showLines(m_lines.size());
        LBLTOTAL.setText(describeTotal(m_lines) + "   Valor a ratear: R$ " + moneyText(m_value) +
                         "   Diferença: R$ " + moneyText(rest));
        setTextColor(LBLTOTAL, VERIFICA_CONDICAO_QUALCOLOR(rest != 0));
        BTNEXCLUI.setEnabled(!m_lines.isEmpty());
        TXTCODIGO.setText({});
        LBLNOME.clear();
        TXTVALRATRFI.SetASFLOAT(qMax(rest, 0.0));
        TXTPERRATRFI.SetASFLOAT(percentOf(qMax(rest, 0.0)));
    }

    void showLine() {
        const TKRATEIOS line = m_lines.value(GRDRATEIO.currentRow());
        TXTCODIGO.setText(line.RFI_CODEDITADO);
        TXTPERRATRFI.SetASFLOAT(line.RFI_PERRATRFI);
        TXTVALRATRFI.SetASFLOAT(line.RFI_VALRATRFI);
        showField(TXTCODIGO);
    }

    bool takeLine() {
        if (code().isEmpty()) return refuseField(*this, TXTCODIGO, m_codes.notInformed);
        if (!checkCode()) return false;
        const double share = TXTVALRATRFI.ASFLOAT();
        if (share <= 0) return refuseField(*this, TXTVALRATRFI, "VALOR DO RATEIO NÃO FOI INFORMADO.");
        TKRATEIOS line{{}, {}, code(), percentOf(share), share};
        (m_isByProject ? line.RFI_CODPRJRFI : line.RFI_CODTCCRFI) = code();
        const auto same = std::ranges::find(m_lines, code(), &TKRATEIOS::RFI_CODEDITADO);
        if (same == m_lines.end())
            m_lines << line;
        else
            *same = line;
        startLine();
        showField(TXTCODIGO);
        return true;
    }

    void removeLine() {
        if (GRDRATEIO.currentRow() < 0) return;
        m_lines.removeAt(GRDRATEIO.currentRow());
        startLine();
    }

    const bool m_isByProject;
    const Register& m_codes;
    const double m_value;
    TKTBRATEIOS m_lines;
    CONTROL(MaskedEdit, TXTCODIGO);
    CONTROL(QLabel, LBLNOME);
    CONTROL(TZNGETFLOAT, TXTPERRATRFI, 3, 2);
    CONTROL(TZNGETFLOAT, TXTVALRATRFI, 9, 2);
    CONTROL(Button, BTNINCLUI, "&Inclui", "list-add");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "list-remove");
    CONTROL(LineGrid, GRDRATEIO);
    CONTROL(QLabel, LBLTOTAL);
};

}  // namespace

void showApportionment(LineGrid& grid, const QString& codeTitle, const TKTBRATEIOS& lines) {
    grid.setColumns({
        {codeTitle, 130, [&lines](int i) { return GridCell{lines[i].RFI_CODEDITADO}; }},
        {"% rateio", 80, [&lines](int i) { return GridCell{TRANSF(lines[i].RFI_PERRATRFI, "@E 999.99")}; },
         Qt::AlignRight},
        {"Valor rateio", 120, [&lines](int i) { return GridCell{moneyText(lines[i].RFI_VALRATRFI)}; },
         Qt::AlignRight},
    });
    grid.showLines(lines.size());
}

QString describeTotal(const TKTBRATEIOS& lines) {
    const ApportionedTotal total = totalOf(lines);
    return "Total: " + moneyText(total.percent) + " %   R$ " + moneyText(total.value);
}

bool F2_DETALHA_RATEIO_COMPROMISSO(TmanCONTARFI& apportionment, const char* kind, QLineEdit& field,
                                   double value) {
    REGISTRA("F2_DETALHA_RATEIO_COMPROMISSO");
    const QString code = CAMPOEDITADOtoSTRING(field.text(), -1);
    if (!code.isEmpty() && code != KRATEIO)
        return APRESENTA_KMENS("JÁ FOI INFORMADO UM CÓDIGO. PARA O RATEIO DEIXE O CAMPO EM BRANCO.");
    if (value == 0) return APRESENTA_KMENS("VALOR A RATEAR NÃO FOI INFORMADO.");

    const bool isByProject = kind[0] == 'P';
    const OpenTables tables(isByProject ? CONTAPRJ.table : CONTATCC.table);
    if (!tables) return false;
    TKTBRATEIOS& lines =
        isByProject ? apportionment.KTBRATEIOdePROJETO : apportionment.KTBRATEIOdeAPROPRIACAO;
    TFRMCONTARFIRATEIO form(isByProject, lines, value);
    if (!form.exec()) return false;
    lines = form.lines();
    field.setText(lines.isEmpty() ? QString() : isByProject ? KRATEIO : STRINGtoCODTCCEDITADO(KRATEIO));
    return true;
}
