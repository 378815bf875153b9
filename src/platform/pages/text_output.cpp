#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

namespace {

// The lines of one page, made longer as far as something is written.
class TextPage {
  public:
    explicit TextPage(const Page& page, const PageLayout& layout) {
        for (const Page::Drawing& drawing : page.drawings()) {
            if (const auto* frame = std::get_if<Page::CellFrame>(&drawing)) drawFrame(*frame);
            if (const auto* rules = std::get_if<Page::CellRules>(&drawing)) drawRules(*rules);
        }

        // From left to right, so that a text in a narrow pitch can push the next one on.
        std::vector<Page::CellText> texts = page.cellTexts();
        std::ranges::stable_sort(texts, {},
                                 [](const auto& text) { return std::pair(text.line, text.column); });
        int line = 0;
        int pushedTo = 0;
        for (const Page::CellText& text : texts) {
            if (text.line != line) pushedTo = 0;
            line = text.line;
            const int column = std::max(text.column, pushedTo);
            for (int i = 0; i < text.text.size(); ++i) put(line, column + i, text.text[i]);
            if (cellsPerLetter(text.styles, layout.pitch) < 1) pushedTo = column + int(text.text.size()) + 1;
        }
    }

    QString text() const {
        QString result;
        for (QString line : m_lines) {
            while (line.endsWith(' ')) line.chop(1);
            result += line + "\r\n";
        }
        return result;
    }

  private:
    void put(int line, int column, QChar c) {
        if (line < 1 || column < 1) return;
        while (m_lines.size() < line) m_lines += QString();
        QString& cells = m_lines[line - 1];
        if (cells.size() < column) cells.resize(column, ' ');
        // A blank wipes out the frame below it, but never a letter.
        if (c != ' ' || QStringLiteral("+-|").contains(cells[column - 1])) cells[column - 1] = c;
    }

    void drawFrame(const Page::CellFrame& frame) {
        const bool isRule = frame.lastLine == 0;
        for (const int line : {frame.line, isRule ? frame.line : frame.lastLine})
            for (int column = frame.column; column <= frame.lastColumn; ++column) put(line, column, '-');
        if (isRule) return;
        for (int line = frame.line; line <= frame.lastLine; ++line)
            for (const int column : {frame.column, frame.lastColumn})
                put(line, column, line == frame.line || line == frame.lastLine ? '+' : '|');
    }

    void drawRules(const Page::CellRules& rules) {
        for (int i = 0; i < rules.signs.size(); ++i) {
            const QChar sign = rules.signs[i];
            if (QStringLiteral("abcdtv<>+-i").contains(sign))
                put(rules.line, rules.column + i, sign == '-' ? '-' : sign == 'i' ? '|' : '+');
        }
    }

    QStringList m_lines;
};

}  // namespace

QString plainText(const PageDocument& document) {
    QString text;
    for (int page = 0; page < document.pageCount(); ++page)
        text += TextPage(document.page(page), document.layout()).text();
    return text;
}

bool writeTextFile(const PageDocument& document, const QString& path) {
    return files::writeFile(path, files::toAnsi(plainText(document)));
}
