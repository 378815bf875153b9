#include "platform/pages/page_document.h"

#include <QDataStream>
#include <QFontMetricsF>
#include <QTemporaryFile>
#include <QVarLengthArray>
#include <algorithm>
#include <cstring>
#include <optional>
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

// Begins the texts that follow each other on a line. In front of the second and each further one stands how
// many cells are left between it and the one before, plus one: no text has such characters.
struct CellHead {
    qint16 line, column;
    quint16 styles, bytes;
};
constexpr int kMostBetween = ' ' - 2;
constexpr size_t kLongestLine = 2000;

constexpr int kFarthest = 20'000;

// The full ones of further pages are put into a file, but for those that have more than cells.
constexpr size_t kPagesInMemory = 2000;

void unpack(QByteArrayView cells, std::vector<Page::CellText>& texts) {
    for (CellHead head; !cells.isEmpty(); cells = cells.sliced(qsizetype(sizeof head) + head.bytes)) {
        std::memcpy(&head, cells.data(), sizeof head);
        QByteArrayView line = cells.sliced(sizeof head, head.bytes);
        for (int column = head.column;;) {
            const auto end = std::ranges::find_if(line, [](char c) { return c >= 0 && c < ' '; });
            const QString text = QString::fromUtf8(line.first(end - line.begin()));
            texts.push_back({head.line, column, CellStyles::fromInt(head.styles), text});
            if (end == line.end()) break;
            column += int(text.size()) + *end - 1;
            line = line.sliced(end + 1 - line.begin());
        }
    }
}

}  // namespace

// A long document's full pages, compressed, in a file without a name that ends with the document.
class PageStore {
  public:
    // Their place; nothing when the disk takes no more.
    std::optional<qint64> add(const QByteArray& cells, const std::vector<Page::Drawing>& drawings) {
        QByteArray page;
        QDataStream out(&page, QIODevice::WriteOnly);
        out << cells << quint32(drawings.size());
        for (const Page::Drawing& drawing : drawings) write(out, drawing);
        const qint64 place = m_end;
        QDataStream file(&m_file);
        if ((!m_file.isOpen() && !m_file.open()) || !m_file.seek(place)) return {};
        file << qCompress(page, 1);
        if (file.status() != QDataStream::Ok || !m_file.flush()) return {};
        m_end = m_file.pos();
        return place;
    }

    void read(qint64 place, std::vector<Page::CellText>* texts, std::vector<Page::Drawing>* drawings) const {
        QByteArray packed, cells;
        m_file.seek(place);
        QDataStream file(&m_file);
        file >> packed;
        const QByteArray page = qUncompress(packed);
        QDataStream in(page);
        quint32 count = 0;
        in >> cells >> count;
        if (texts) unpack(cells, *texts);
        for (quint32 i = 0; drawings && i < count; ++i) drawings->push_back(readDrawing(in));
    }

    static bool takes(const Page::Drawing& drawing) {
        return std::holds_alternative<Page::CellFrame>(drawing) ||
               std::holds_alternative<Page::CellRules>(drawing) ||
               std::holds_alternative<Page::CellPicture>(drawing);
    }

  private:
    void write(QDataStream& out, const Page::Drawing& drawing) {
        out << quint8(drawing.index());
        if (const auto* frame = std::get_if<Page::CellFrame>(&drawing)) {
            out << frame->line << frame->column << frame->lastLine << frame->lastColumn;
        } else if (const auto* rules = std::get_if<Page::CellRules>(&drawing)) {
            out << rules->line << rules->column << rules->signs;
        } else if (const auto* picture = std::get_if<Page::CellPicture>(&drawing)) {
            // Nearly always the logo, which all pages share.
            const auto known = std::ranges::find(m_pictures, picture->picture.cacheKey(), &QImage::cacheKey);
            out << picture->line << picture->column << picture->size << qint32(known - m_pictures.begin());
            if (known == m_pictures.end()) m_pictures.push_back(picture->picture);
        }
    }

    Page::Drawing readDrawing(QDataStream& in) const {
        quint8 kind = 0;
        in >> kind;
        if (kind == Page::Drawing(Page::CellFrame()).index()) {
            Page::CellFrame frame;
            in >> frame.line >> frame.column >> frame.lastLine >> frame.lastColumn;
            return frame;
        }
        if (kind == Page::Drawing(Page::CellRules()).index()) {
            Page::CellRules rules;
            in >> rules.line >> rules.column >> rules.signs;
            return rules;
        }
        Page::CellPicture picture;
        qint32 number = 0;
        in >> picture.line >> picture.column >> picture.size >> number;
        picture.picture = m_pictures.at(size_t(number));
        return picture;
    }

    mutable QTemporaryFile m_file;
    qint64 m_end = 0;
    std::vector<QImage> m_pictures;
};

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

void Page::add(int line, int column, std::string_view utf8, int letters, CellStyles styles) {
    if (letters == 0 || std::abs(line) > kFarthest || std::abs(column) > kFarthest) return;
    const int between = column - m_end.column;
    const bool follows = !m_cells.empty() && line == m_end.line && styles == m_end.styles && between >= 0 &&
                         between <= kMostBetween && m_cells.size() - m_end.head < kLongestLine;
    CellHead head{qint16(line), qint16(column), quint16(styles.toInt()), 0};
    if (follows) {
        std::memcpy(&head, m_cells.data() + m_end.head, sizeof head);
        m_cells += char(between + 1);
    } else {
        m_end.head = m_cells.size();
        m_cells.resize(m_cells.size() + sizeof head);
    }
    head.bytes = quint16(head.bytes + follows + utf8.size());
    std::memcpy(m_cells.data() + m_end.head, &head, sizeof head);
    m_cells += utf8;
    m_end = {m_end.head, line, column + letters, styles};
}

void Page::writeAscii(int line, int column, std::string_view letters, CellStyles styles) {
    letters = letters.substr(0, kFarthest);
    add(line, column, letters, int(letters.size()), styles);
}

void Page::write(int line, int column, const QString& text, CellStyles styles) {
    QVarLengthArray<char, 256> ascii(std::min<qsizetype>(text.size(), kFarthest));
    bool isPlain = true;  // as nearly all are
    for (qsizetype i = 0; i < ascii.size(); ++i) {
        const char16_t letter = text[i].unicode();
        isPlain &= letter >= u' ' && letter < 0x80;
        ascii[i] = char(letter);
    }
    if (isPlain) return writeAscii(line, column, {ascii.data(), size_t(ascii.size())}, styles);
    const QString cells = cellCharacters(QStringView(text).left(ascii.size()), m_accents);
    add(line, column, cells.toStdString(), int(cells.size()), styles);
}

std::vector<Page::CellText> Page::cellTexts() const {
    std::vector<CellText> texts;
    if (m_store) m_store->read(m_placeInStore, &texts, nullptr);
    unpack(m_cells, texts);
    return texts;
}

std::vector<Page::Drawing> Page::drawings() const {
    std::vector<Drawing> drawings;
    if (m_store) m_store->read(m_placeInStore, nullptr, &drawings);
    drawings.insert(drawings.end(), m_drawings.begin(), m_drawings.end());
    return drawings;
}

void Page::putInto(PageStore& store) {
    if (!std::ranges::all_of(m_drawings, PageStore::takes)) return;
    const auto place =
        store.add(QByteArray::fromRawData(m_cells.data(), qsizetype(m_cells.size())), m_drawings);
    if (!place) return;
    m_store = &store;
    m_placeInStore = *place;
    m_cells.clear();
    m_drawings = std::vector<Drawing>();  // "{}" would keep its room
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
    Page& full = m_pages[m_pages.size() - 2];
    if (m_pages.size() > kPagesInMemory) {
        if (!m_store) m_store = std::make_shared<PageStore>();
        full.putInto(*m_store);
    }
    // The room that has grown to a page's size goes on to the new one; the full page keeps an exact copy.
    page.m_cells = std::exchange(full.m_cells, std::string(full.m_cells));
    page.m_cells.clear();
    return page;
}
