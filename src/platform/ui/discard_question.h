// The one question by which every form asks before it drops what was typed.
#pragma once

#include "platform/ui/dialogs.h"

inline bool mayDiscardTyping() {
    return dialogs::ask("Deseja abandonar o que foi digitado ?", "Confirme", dialogs::Answer::No);
}
