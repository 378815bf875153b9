// What the user is told when a field can't take all that he types or pastes.
#pragma once

#include "platform/ui/sounds.h"

class QWidget;

// Beside the field, until the cursor moves: the typing goes on. About a field that was left above it, where the next
// one is not covered.
enum class HintPlace { Below, Above };
void showHint(const QWidget& field, const QString& text, Sound sound = Sound::Hint,
              HintPlace place = HintPlace::Below);
void hintAtLength(const QWidget& field, int length);
void hintAtUnstorable(const QWidget& field, const QString& characters);

// In a message, as soon as the field has ended its work with the paste. Each may be empty.
void tellLeftOut(QWidget& field, const QString& withoutRoom, const QString& unstorable = {});
