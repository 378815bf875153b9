#include "platform/ui/style.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QComboBox>
#include <QFontDatabase>
#include <QLabel>
#include <QLibraryInfo>
#include <QLocale>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleFactory>
#include <QStyleOption>
#include <QTranslator>
#include <QWidget>

#include "platform/ui/elided_label.h"

namespace {

// Fusion with what people who type all day ask for: nothing moves by itself, and a field that cannot be
// changed looks like one.
class SuiteStyle : public QProxyStyle {
  public:
    SuiteStyle() : QProxyStyle(QStyleFactory::create("Fusion")) {}

    using QProxyStyle::polish;
    void polish(QWidget* widget) override {
        QProxyStyle::polish(widget);
        if (auto* label = qobject_cast<QLabel*>(widget)) elideWhenCut(*label);
    }

    // A long caption does not touch the edges of its button.
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize padding(type == CT_PushButton ? 8 : 0, 0);
        return QProxyStyle::sizeFromContents(type, option, size + padding, widget);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* result) const override {
        switch (hint) {
            case SH_Widget_Animation_Duration:
                return 0;
            case SH_DialogButtonBox_ButtonsHaveIcons:
                return 1;
            case SH_ToolTip_WakeUpDelay:
                return 300;
            case SH_UnderlineShortcut:
                return 1;
            case SH_ComboBox_Popup:
                return 0;  // below the field and with a scroll bar, not over the whole screen
            default:
                return QProxyStyle::styleHint(hint, option, widget, result);
        }
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        // Titles of columns begin where the texts below them do.
        return metric == PM_HeaderMargin ? 5 : QProxyStyle::pixelMetric(metric, option, widget);
    }

    // A flat group box has neither frame nor title, only its content.
    static bool isFlat(const QStyleOptionComplex* option) {
        const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
        return box && box->features.testFlag(QStyleOptionFrame::Flat);
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        return isFlat(option) ? option->rect : QProxyStyle::subControlRect(control, option, part, widget);
    }

    // Titles in bold tell the groups of a dense form apart.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        if (control != CC_GroupBox) return QProxyStyle::drawComplexControl(control, option, painter, widget);
        if (isFlat(option)) return;
        QStyleOptionGroupBox bold(*qstyleoption_cast<const QStyleOptionGroupBox*>(option));
        QFont font = painter->font();
        font.setBold(true);
        bold.fontMetrics = QFontMetrics(font);
        painter->save();
        painter->setFont(font);
        QProxyStyle::drawComplexControl(control, &bold, painter, widget);
        painter->restore();
    }

    // The icons are dark, and so is what is selected.
    QPixmap generatedIconPixmap(QIcon::Mode mode, const QPixmap& pixmap,
                                const QStyleOption* option) const override {
        if (mode != QIcon::Selected) return QProxyStyle::generatedIconPixmap(mode, pixmap, option);
        QPixmap white = pixmap;
        QPainter painter(&white);
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(white.rect(), Qt::white);
        return white;
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        if (element == CE_MenuItem && item && item->state.testFlags(State_Selected | State_Enabled)) {
            QStyleOptionMenuItem selected(*item);
            if (!item->icon.isNull())
                selected.icon =
                    item->icon.pixmap(pixelMetric(PM_SmallIconSize, option, widget), QIcon::Selected);
            return QProxyStyle::drawControl(element, &selected, painter, widget);
        }
        QProxyStyle::drawControl(element, option, painter, widget);
        // Enter would press this button, however the cursor has come there.
        if (element == CE_PushButton && option->state.testFlag(State_HasFocus))
            for (const int inset : {1, 2})
                drawFrame(option->rect.adjusted(inset, inset, -inset, -inset),
                          option->palette.color(QPalette::Active, QPalette::Highlight), *painter);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        if (element == PE_PanelLineEdit && option->state.testFlag(State_ReadOnly)) {
            QStyleOptionFrame readOnly(*qstyleoption_cast<const QStyleOptionFrame*>(option));
            readOnly.palette.setBrush(QPalette::Base, readOnly.palette.window());
            QProxyStyle::drawPrimitive(element, &readOnly, painter, widget);
            return;
        }
        if (element == PE_Frame && qobject_cast<const QAbstractScrollArea*>(widget))
            return drawFrame(option->rect, option->palette.window().color().darker(130), *painter);
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }

  private:
    // Filled areas, because a drawn line may lie half outside and vanish where the screen is scaled by 1.5.
    static void drawFrame(const QRect& box, const QColor& colour, QPainter& painter) {
        for (const QRect& side :
             {QRect(box.topLeft(), QSize(box.width(), 1)), QRect(box.bottomLeft(), QSize(box.width(), 1)),
              QRect(box.topLeft(), QSize(1, box.height())), QRect(box.topRight(), QSize(1, box.height()))})
            painter.fillRect(side, colour);
    }
};

QPalette suitePalette() {
    const QColor window(0xef, 0xf1, 0xf4), text(0x1d, 0x23, 0x2b), accent(0x2b, 0x66, 0xa8);
    QPalette palette(window);
    palette.setColor(QPalette::Window, window);
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::AlternateBase, QColor(0xf6, 0xf8, 0xfb));
    palette.setColor(QPalette::Button, QColor(0xe9, 0xec, 0xf1));
    for (auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText})
        palette.setColor(role, text);
    palette.setColor(QPalette::ToolTipBase, colors::Mandatory);
    palette.setColor(QPalette::PlaceholderText, QColor(0x8b, 0x93, 0x9e));
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, accent);
    for (auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, QColor(0x8b, 0x93, 0x9e));
    palette.setColor(QPalette::Disabled, QPalette::Base, window);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, QColor(0xb6, 0xbe, 0xc9));
    return palette;
}

}  // namespace

void applyStyle() {
    static bool done = false;
    if (done) return;
    done = true;
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    auto* translator = new QTranslator(qApp);
    if (translator->load("qtbase_pt_BR", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(translator);
    QApplication::setStyle(new SuiteStyle);
    QApplication::setPalette(suitePalette());
    QFont font("Liberation Sans");
    font.setPointSizeF(9.75);  // 13 pixels before scaling
    QApplication::setFont(font);
    // Without a desktop nobody tells Qt where the themes are.
    QIcon::setThemeSearchPaths(QIcon::themeSearchPaths() << "/usr/share/icons");
    QIcon::setThemeName("breeze");
    QIcon::setFallbackThemeName("breeze");
}

QIcon icon(const QString& name) {
    return QIcon::fromTheme(name);
}

void setMandatory(QWidget& field, bool mandatory) {
    QPalette palette = field.palette();
    // A drop-down list is drawn like a button.
    const auto role = qobject_cast<QComboBox*>(&field) ? QPalette::Button : QPalette::Base;
    // One that is disabled keeps its grey, which says that nothing can be typed there.
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, role, mandatory ? colors::Mandatory : QApplication::palette().color(role));
    field.setPalette(palette);
}

QSize fieldSize(const QWidget& field, int characters) {
    // Most texts are in capitals, which are wider than digits; nobody fills a long field to its end.
    const QFontMetrics metrics = field.fontMetrics();
    const int capitals = qMin(characters, 12), rest = qBound(0, characters - 12, 48);
    const int width = capitals * metrics.horizontalAdvance('E') + rest * metrics.horizontalAdvance('0') + 14;
    // Few widths, so that the fields of a form do not end raggedly.
    const int needed = width + 22 * int(field.actions().size()), step = needed <= 160 ? 32 : 64;
    return {(needed + step - 1) / step * step, metrics.height() + 8};
}
