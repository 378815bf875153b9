#include "platform/ui/left_out.h"

#include <QToolTip>

#include "platform/ui/dialogs.h"

void showHint(const QWidget& field, const QString& text, Sound sound, HintPlace place) {
    // Once for a whole word that has no room.
    if (!QToolTip::isVisible() || QToolTip::text() != text) playSound(sound);
    const int top = place == HintPlace::Above ? -2 * field.height() : field.height() / 2;
    QToolTip::showText(field.mapToGlobal(QPoint(0, top)), text, const_cast<QWidget*>(&field));
}

void hintAtLength(const QWidget& field, int length) {
    showHint(field, QString("Este campo recebe até %1 caracteres.").arg(length));
}

void hintAtUnstorable(const QWidget& field, const QString& characters) {
    showHint(field, ("Este caractere não pode ser gravado. " + characters).trimmed());
}

void tellLeftOut(QWidget& field, const QString& withoutRoom, const QString& unstorable) {
    QStringList reasons;
    if (!withoutRoom.isEmpty())
        reasons << "O TEXTO NÃO CABE INTEIRO NESTE CAMPO. FICOU DE FORA:\r\n" + withoutRoom;
    if (!unstorable.isEmpty())
        reasons << "ESTES CARACTERES NÃO PODEM SER GRAVADOS E FICARAM DE FORA:\r\n" + unstorable;
    if (reasons.isEmpty()) return;
    const auto tell = [reasons] {
        playSound(Sound::Error);
        dialogs::message(reasons.join("\r\n\r\n"), "Atenção...", dialogs::Kind::Warning);
    };
    QMetaObject::invokeMethod(&field, tell, Qt::QueuedConnection);
}
