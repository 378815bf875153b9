#include "platform/ui/shortcuts.h"

#include <QAbstractButton>
#include <QStackedWidget>
#include <QTabWidget>
#include <functional>

namespace {

struct Caption {
    QString text;
    std::function<void(const QString& text)> change;

    QChar letter() const { return text.section('&', 1).left(1).toUpper().front(); }
};

// By the page of tabs on which they stand; null: on the window itself.
using Captions = QMap<const QWidget*, QList<Caption>>;

const QWidget* pageOf(const QWidget* widget) {
    while (widget && !qobject_cast<const QStackedWidget*>(widget->parentWidget()))
        widget = widget->parentWidget();
    return widget;
}

Captions captionsIn(QWidget& window) {
    Captions captions;
    const auto add = [&](QWidget* widget, const QString& text, std::function<void(const QString&)> change) {
        const qsizetype mark = text.indexOf('&');
        const bool hasLetter = mark >= 0 && mark + 1 < text.size() && !text.contains("&&");
        // Before the window opens nothing else tells a control that will not be there.
        const bool isAbsent = widget->isHidden() && widget->testAttribute(Qt::WA_WState_ExplicitShowHide);
        QList<Caption>& page = captions[pageOf(widget)];
        if (hasLetter && !isAbsent) page << Caption{text, std::move(change)};
    };
    for (auto* button : window.findChildren<QAbstractButton*>())
        add(button, button->text(), [button](const QString& text) { button->setText(text); });
    for (auto* tabs : window.findChildren<QTabWidget*>())
        for (int i = 0; i < tabs->count(); ++i)
            add(tabs, tabs->tabText(i), [tabs, i](const QString& text) { tabs->setTabText(i, text); });
    return captions;
}

void separate(const Captions& captions, const QWidget* page, QSet<QChar> taken) {
    QList<Caption> late;
    for (const Caption& caption : captions[page]) {
        if (taken.contains(caption.letter()))
            late << caption;
        else
            taken << caption.letter();
    }
    for (const Caption& caption : late) {
        QString text = QString(caption.text).remove('&');
        for (qsizetype i = 0; i < text.size(); ++i) {
            const QChar letter = text[i].toUpper();
            if (letter < 'A' || letter > 'Z' || taken.contains(letter)) continue;
            taken << letter;
            text.insert(i, '&');
            break;
        }
        caption.change(text);
    }
    for (const QWidget* inner : captions.keys())
        if (inner && pageOf(inner->parentWidget()) == page) separate(captions, inner, taken);
}

}  // namespace

void separateShortcuts(QWidget& window) {
    separate(captionsIn(window), nullptr, {});
}
