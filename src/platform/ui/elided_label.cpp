#include "platform/ui/elided_label.h"

#include <QApplication>
#include <QHelpEvent>
#include <QLabel>
#include <QPainter>
#include <QStyle>
#include <QTextDocument>
#include <QToolTip>

namespace {

bool isCut(const QLabel& label) {
    const QString text = label.text();
    const bool isPlain = label.textFormat() == Qt::PlainText ||
                         (label.textFormat() == Qt::AutoText && !Qt::mightBeRichText(text));
    return isPlain && !label.wordWrap() && !text.contains('\n') && label.frameShape() == QFrame::NoFrame &&
           label.sizeHint().width() > label.width();
}

class Elider : public QObject {
  public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Paint && event->type() != QEvent::ToolTip) return false;
        auto* label = qobject_cast<QLabel*>(watched);
        if (!label || !isCut(*label)) return false;
        const QString text = label->text().trimmed();
        if (event->type() == QEvent::ToolTip) {
            // A name may contain what looks like HTML.
            QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(),
                               "<nobr>" + text.toHtmlEscaped() + "</nobr>", label);
            return true;
        }
        QPainter painter(label);
        const QRect place = label->contentsRect();
        label->style()->drawItemText(
            &painter, place, int(label->alignment()), label->palette(), label->isEnabled(),
            label->fontMetrics().elidedText(text, Qt::ElideRight, place.width()), label->foregroundRole());
        return true;
    }
};

}  // namespace

void elideWhenCut(QLabel& label) {
    static auto* elider = new Elider(qApp);
    label.installEventFilter(elider);
}
