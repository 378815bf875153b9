// Texts of reports that are more than a column of a record: centred, framed, wrapped, side by side.

#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"

using namespace TznOBRVCL;

static constexpr int KRECUO = 5;  // of the lines that continue a text

int TznPRINT::centredColumn(int width) const {
    return COLESQ + (QTDCOLUNAS - width) / 2;
}

// One line of text

void TznPRINT::TEXTO_ALINHADO_SEM_SUBLINHADO(int lines, const QString& text, TladoPOSICAO side,
                                             CellStyles styles) {
    CHARsemCABEC(lines, side == ladoDIREITO ? QTDCOLUNAS - int(text.size()) - 1 : COLESQ + 1, text, styles);
}

void TznPRINT::TEXTO_CENTRALIZADO_SEM_SUBLINHADO(int lines, const QString& text, CellStyles styles) {
    if (lines > 0) INCLINHAcomCABEC(lines);
    page();  // which has a pitch
    const double letter = cellsPerLetter(styles, m_document->layout().pitch);
    CHARSAY(centredColumn(qRound(double(text.size()) * letter)), text, styles);
}

void TznPRINT::TEXTO_CENTRALIZADO_SUBLINHADO(int lines, const QString& text, CellStyles styles) {
    const int length = int(text.size());
    const int width = length > QTDCOLUNAS ? QTDCOLUNAS - 2 : length;
    if (lines > 0) INCLINHAcomCABEC(lines);
    CHARSAY(centredColumn(width), text, styles);
    CHARcomCABEC(1, centredColumn(width) - 1, QString(width + 2, '='));
    INCLINHAcomCABEC(1);
}

void TznPRINT::TEXTO_CENTRALIZADO_COM_HIFENS(int lines, const QString& text, CellStyles styles) {
    const int length = int(text.size());
    const int column = centredColumn(length);
    CHARcomCABEC(lines, 1, QString(std::max(column - 2, 0), '-'));
    CHARSAY(column, text, styles);
    CHARSAY(column + length + 1, QString(std::max(QTDCOLUNAS - column - length, 0), '-'));
}

void TznPRINT::TEXTO_CENTRALIZADO_COM_BORDA(int lines, const QString& text) {
    REGISTRA("TEXTO_CENTRALIZADO_COM_BORDA");
    const int length = int(text.size());
    const int column = centredColumn(length + 8);
    const QString border(length + 8, '*'), blank = "*" + QString(length + 6, ' ') + "*";
    INCLINHAcomCABEC(std::max(lines, 1) - 1);
    for (const QString& line : {border, blank, "*   " + text + "   *", blank, border})
        CHARcomCABEC(1, column, line);
}

// Several lines of text

void TznPRINT::TEXTO_COM_CRLF(int lines, int column, const QString& text, TcrlfTRATAMENTO lineEnds) {
    const int room = std::max(QTDCOLUNAS - column + 1, 1);
    QString whole = text;
    whole.replace("\r\n", lineEnds == crlfUNICALINHA ? " " : "\n");
    QStringList pieces;
    for (QString piece : whole.split('\n')) {
        for (; piece.size() > room; piece.remove(0, room)) pieces += piece.left(room);
        pieces += piece;
    }
    EMITE_TB_SEM_AJUSTE(lines, column, pieces);
}

QStringList TznPRINT::PREPARA_MATRIZparaIMPRESSAO(const QString& caption, const QString& text) const {
    QStringList lines;
    int width = std::max(QTDCOLUNAS - KRECUO, 2 * KRECUO);
    QString rest = caption.isEmpty() ? text : caption + ": " + text;
    while (!rest.isEmpty()) {
        qsizetype end = rest.size();
        if (end > width) {
            // Where a blank stands, or after a comma that is not an amount's.
            const auto isBreak = [&](qsizetype i) {
                return rest[i - 1] == ' ' || (rest[i - 1] == ',' && !rest[i].isDigit()) || rest[i] == ' ';
            };
            for (end = width; end > 0 && !isBreak(end);) --end;
            if (end == 0) end = width;
        }
        const QString line = rest.left(end).trimmed();
        rest.remove(0, end);
        if (line.isEmpty()) continue;
        if (lines.isEmpty()) width -= KRECUO;
        lines += lines.isEmpty() ? line : SPACE(KRECUO) + line;
    }
    return lines;
}

void TznPRINT::EMITE_TB_COM_AJUSTE(int lines, int column, const QStringList& texts, const QString& caption) {
    EMITE_TB_SEM_AJUSTE(lines, column, PREPARA_MATRIZparaIMPRESSAO(caption, ARRAYtoSTRING(texts, " ")));
}

void TznPRINT::EMITE_TB_SEM_AJUSTE(int lines, int column, const QStringList& texts,
                                   TimptbhistTRATAMENTO which, CellStyles styles) {
    for (const QString& text : texts.mid(which == imptbhistSEGUNDOemDIANTE ? 1 : 0)) {
        if (lines > 0) INCLINHAcomCABEC(lines);
        CHARSAY(column, text, styles);
        lines = 1;
    }
}

void TznPRINT::EMITE_TB_EM_BOX_COM_AJUSTE(const QStringList& texts, const QString& caption) {
    QStringList lines = PREPARA_MATRIZparaIMPRESSAO(caption, ARRAYtoSTRING(texts, " "));
    while (!lines.isEmpty()) {
        constexpr int borders = 2;
        if (LINATU + borders >= m_pageLines) FAZ_CABECALHO_TEXTO();
        const QStringList here = lines.mid(0, m_pageLines - LINATU - borders);
        CAIXABOX(1, COLESQ, QTDCOLUNAS, int(here.size()) + 1);
        for (const QString& line : here) CHARsemCABEC(1, COLESQ + 1, line, CellStyle::Bold);
        lines.remove(0, here.size());
    }
}

// Details

void TznPRINT::INICIALIZA_TBDETALHES(const QString& separator) {
    m_details.clear();
    m_detailSeparator = separator;
}

void TznPRINT::ADDTBDETALHES(const QString& caption, const QString& text) {
    if (text.isEmpty()) return;
    const QString piece = caption.isEmpty() ? text : caption + ": " + text;
    if (m_details.isEmpty())
        m_details += piece;
    else if (m_details.last().size() + piece.size() + 3 > QTDCOLUNAS)
        m_details += SPACE(KRECUO) + piece;
    else
        m_details.last() += m_detailSeparator + piece;
}

void TznPRINT::ADDTBDETALHES(const QString& caption, const QDate& date) {
    ADDTBDETALHES(caption, DtoBRANCO(date));
}

void TznPRINT::ADDTBDETALHES(const QString& caption, int decimals, double value) {
    if (value != 0) ADDTBDETALHES(caption, FLOATtoSTR_ESPACOS(value, 0, decimals));
}

void TznPRINT::IMPRIME_TBDETALHES(int lines, const QString& title) {
    if (m_details.isEmpty()) return;
    if (!title.isEmpty()) TEXTO_CENTRALIZADO_SEM_SUBLINHADO(lines, title);
    if (lines > 1) INCLINHAcomCABEC(lines - 1);
    for (const QString& line : m_details) CHARcomCABEC(1, COLESQ, line);
}
