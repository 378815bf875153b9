#include "company/cnpj_stamp.h"

#include <QFontDatabase>
#include <QRegularExpression>

#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"
#include "platform/ui/form.h"
#include "platform/ui/text_color.h"

static constexpr int freeLines = 7, lineWidth = 23;

static QString framed(const QString& text) {
    return "<" + OBR_CENTRALIZA(text, lineWidth) + ">";
}
static QString numberLine(const QString& cnpj) {
    return framed(TzncnpjieTRATA::CGC_EDITA(cnpj));
}
static QString placeLine(const QString& city, const QString& state) {
    return framed(city + " - " + state);
}

bool TcbrCARIMBOCNPJ::LE_CARIMBO(TcrbORIGEM origin) {
    REGISTRA("LE_CARIMBO");
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const QString packed = company.text("CARICGCINS"), margin = origin == crbEMISSAO ? " " : "";
    LINHAS = {numberLine(company.text("CGCINS"))};
    for (int line = 0; line < freeLines; ++line)
        LINHAS << margin + SIS_LEFTF(packed.mid(line * lineWidth, lineWidth), lineWidth) + margin;
    LINHAS << placeLine(company.text("CIDADEINS"), company.text("ESTADOINS"));
    return !packed.trimmed().isEmpty();
}

bool TcbrCARIMBOCNPJ::GRAVA_CARIMBO() const {
    QString packed;
    for (int line = 1; line <= freeLines; ++line) packed += SIS_LEFTF(LINHAS.value(line), lineWidth);
    return writeColumn(DMARQUIVOS.TBEMPREINS, "CARICGCINS", packed);
}

namespace {

class TFRMINSCARIMBO : public Form {
  public:
    explicit TFRMINSCARIMBO(TcbrCARIMBOCNPJ& stamp);

  protected:
    bool confirm() override;

  private:
    void addLine(QWidget& line);

    TcbrCARIMBOCNPJ& m_stamp;
    QList<LineEdit*> m_lines;
    CONTROL(QLabel, LBL1);
    CONTROL(QLabel, LBL2);
};

TFRMINSCARIMBO::TFRMINSCARIMBO(TcbrCARIMBOCNPJ& stamp) : m_stamp(stamp) {
    setWindowTitle("Carimbo do CNPJ da Empresa");
    LBL1.setText(stamp.LINHAS.first());
    LBL2.setText(stamp.LINHAS.last());
    addLine(LBL1);
    for (int line = 1; line <= freeLines; ++line) {
        static const QRegularExpression trailingBlanks("\\s+$");
        m_lines << &adopt(*new LineEdit(lineWidth), qPrintable(QString("TXT%1").arg(line)));
        addLine(*m_lines.last());
        m_lines.last()->setText(QString(stamp.LINHAS[line]).remove(trailingBlanks));
    }
    addLine(LBL2);
    for (QLabel* border : {&LBL1, &LBL2}) {
        border->setAlignment(Qt::AlignCenter);
        setTextColor(*border, QColor(0, 0, 128));
    }
}

// As on paper, where all characters are equally wide.
void TFRMINSCARIMBO::addLine(QWidget& line) {
    line.setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    body().add(line);
}

bool TFRMINSCARIMBO::confirm() {
    for (int line = 1; line <= freeLines; ++line) m_stamp.LINHAS[line] = m_lines[line - 1]->text();
    return m_stamp.GRAVA_CARIMBO();
}

}  // namespace

void TcbrCARIMBOCNPJ::DESENHA_CARIMBO(const QString& cnpj, const QString& city, const QString& state) {
    REGISTRA("DESENHA_CARIMBO");
    LE_CARIMBO(crbDESENHO);
    LINHAS.first() = numberLine(cnpj);
    LINHAS.last() = placeLine(city, state);
    TFRMINSCARIMBO(*this).exec();
}
