#include "platform/pages/page_document.h"

#include <QFontMetricsF>
#include <cstring>
#include <utility>

#include "platform/pages/barcode.h"

namespace {

// One character for each cell: blanks for control characters, "?" for what is beyond the letters of a font.
QString cellCharacters(QStringView text, bool accents) {
    QString cells;
    cells.reserve(text.size());
    for (const QChar c : text) {
        if (c.isLowSurrogate()) continue;
        const QString parts = accents || c.unicode() < 0x80 ? QString() : c.decomposition();
        const QChar plain = parts.isEmpty() ? c : parts[0];
        cells += c.isHighSurrogate() ? QChar('?') : c < ' ' ? QChar(' ') : plain.isLetter() ? plain : c;
    }
    return cells;
}

struct CellHead {
    qint16 line, column;
    quint16 styles, bytes;
};

// Further pages are compressed, to a fifth or less. Such cells stand as one, of these styles, before those
// that are written later.
constexpr size_t kPlainPages = 2000;
constexpr quint16 kDeflated = 0xFFFF;

std::string deflated(const std::string& cells) {
    const QByteArray bytes = qCompress(QByteArray::fromRawData(cells.data(), qsizetype(cells.size())), 1);
    if (bytes.size() > std::numeric_limits<quint16>::max()) return cells;
    const CellHead head{0, 0, kDeflated, quint16(bytes.size())};
    return (QByteArray(reinterpret_cast<const char*>(&head), sizeof head) + bytes).toStdString();
}

void unpack(QByteArrayView cells, std::vector<Page::CellText>& texts) {
    for (CellHead head; !cells.isEmpty(); cells = cells.sliced(qsizetype(sizeof head) + head.bytes)) {
        std::memcpy(&head, cells.data(), sizeof head);
        const QByteArrayView bytes = cells.sliced(sizeof head, head.bytes);
        if (head.styles == kDeflated)
            unpack(qUncompress(bytes.toByteArray()), texts);
        else
            texts.push_back(
                {head.line, head.column, CellStyles::fromInt(head.styles), QString::fromUtf8(bytes)});
    }
}

}  // namespace

double cellsPerLetter(CellStyles styles, Pitch pagePitch) {
    static constexpr std::pair<CellStyle, Pitch> kOwnPitches[] = {{CellStyle::Normal, Pitch::Cpi10},
                                                                  {CellStyle::Cpi12, Pitch::Cpi12},
                                                                  {CellStyle::Cpi15, Pitch::Cpi15},
                                                                  {CellStyle::Cpi17, Pitch::Cpi17},
                                                                  {CellStyle::Cpi20, Pitch::Cpi20}};
    const double cells = styles & CellStyle::Expanded ? 2 : 1;
    for (const auto& [style, pitch] : kOwnPitches)
        if (styles & style) return cells * int(pagePitch) / int(pitch);
    return cells;
}

void Page::write(int line, int column, const QString& text, CellStyles styles) {
    // What lies that far out is on no paper.
    constexpr int kFarthest = 20'000;
    if (text.isEmpty() || std::abs(line) > kFarthest || std::abs(column) > kFarthest) return;
    const QStringView letters = QStringView(text).left(kFarthest);
    const bool isPlain = std::ranges::all_of(letters, [](QChar c) { return c >= ' ' && c.unicode() < 0x80; });
    const QByteArray converted = isPlain ? QByteArray() : cellCharacters(letters, m_accents).toUtf8();
    const CellHead head{qint16(line), qint16(column), quint16(styles.toInt()),
                        quint16(isPlain ? letters.size() : converted.size())};
    m_cells.resize(m_cells.size() + sizeof head + head.bytes);
    char* const bytes = m_cells.data() + m_cells.size() - head.bytes;
    std::memcpy(bytes - sizeof head, &head, sizeof head);
    if (isPlain)
        std::ranges::transform(letters, bytes, [](QChar c) { return char(c.unicode()); });
    else
        std::ranges::copy(converted, bytes);
}

std::vector<Page::CellText> Page::cellTexts() const {
    std::vector<CellText> texts;
    unpack(m_cells, texts);
    return texts;
}

void Page::cellBox(int line, int column, int lastLine, int lastColumn) {
    m_drawings.emplace_back(CellFrame{line, column, lastLine, lastColumn});
}

void Page::cellRule(int line, int column, int lastColumn) {
    m_drawings.emplace_back(CellFrame{line, column, 0, lastColumn});
}

void Page::cellRules(int line, int column, const QString& signs) {
    m_drawings.emplace_back(CellRules{line, column, signs});
}

void Page::cellPicture(int line, int column, const QImage& picture, QSizeF size) {
    if (!picture.isNull()) m_drawings.emplace_back(CellPicture{line, column, size, picture});
}

void Page::text(QPointF position, const QString& text, const PageFont& font, Qt::Alignment alignment,
                double rotation) {
    if (!text.isEmpty()) m_drawings.emplace_back(Text{position, text, font, alignment, rotation});
}

int Page::textBlock(const QRectF& area, const QString& text, const PageFont& font, Qt::Alignment alignment) {
    const QStringList lines = wrapText(text, font, area.width());
    const double height = lineHeight(font);
    // A hair of tolerance: an area made for n lines takes n lines.
    const int placed = std::min(int(lines.size()), int(area.height() / height + 0.01));

    double top = area.top();
    if (alignment & Qt::AlignVCenter) top += (area.height() - placed * height) / 2;
    if (alignment & Qt::AlignBottom) top += area.height() - placed * height;
    double x = area.left();
    if (alignment & Qt::AlignHCenter) x = area.center().x();
    if (alignment & Qt::AlignRight) x = area.right();

    const double ascent = QFontMetricsF(unscaledFont(font)).ascent() * fontScale(font);
    for (int i = 0; i < placed; ++i) this->text({x, top + i * height + ascent}, lines[i], font, alignment);
    return placed;
}

void Page::line(QPointF from, QPointF to, const PagePen& pen) {
    m_drawings.emplace_back(Line{from, to, pen});
}

void Page::box(const QRectF& area, const PagePen& pen, const QColor& fill) {
    m_drawings.emplace_back(Box{area, pen, fill});
}

void Page::picture(const QRectF& area, const QImage& picture, Qt::AspectRatioMode mode) {
    if (picture.isNull()) return;
    QRectF place(area.topLeft(), QSizeF(picture.size()).scaled(area.size(), mode));
    place.moveCenter(area.center());
    m_drawings.emplace_back(Picture{place, picture});
}

bool Page::barcode(const QRectF& area, BarcodeKind kind, const QString& text) {
    QPainterPath modules = barcodeModules(kind, text);
    if (modules.isEmpty()) return false;
    QRectF place = area;
    if (kind == BarcodeKind::QrCode) {
        const double side = std::min(area.width(), area.height());
        place = QRectF(0, 0, side, side);
        place.moveCenter(area.center());
    }
    m_drawings.emplace_back(Bars{place, std::move(modules)});
    return true;
}

void Page::watermark(const QString& text) {
    m_watermark = text;
}

PageDocument::PageDocument(const QString& title, const PageLayout& layout)
    : m_title(title), m_layout(layout) {}

Page& PageDocument::addPage() {
    Page& page = m_pages.emplace_back(m_layout.accents);
    if (m_pages.size() == 1) return page;
    // The room that has grown to a page's size goes on to the new one; the full page keeps an exact copy.
    std::string& full = m_pages[m_pages.size() - 2].m_cells;
    page.m_cells = std::exchange(full, m_pages.size() > kPlainPages ? deflated(full) : std::string(full));
    page.m_cells.clear();
    return page;
}
