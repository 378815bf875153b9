// Tells the first pass through a table from the following ones.
#pragma once

#include <utility>

namespace TznADM {

inline bool KISPRIMEIRA_PASSADA = true;

inline void PRIMEIRA_PASSADA_INICIALIZA() {
    KISPRIMEIRA_PASSADA = true;
}
// True only the first time.
inline bool PRIMEIRA_PASSADA_VERIFICACAO() {
    return std::exchange(KISPRIMEIRA_PASSADA, false);
}
// True every other time.
inline bool PRIMEIRA_PASSADA_ALTERNANDO() {
    return std::exchange(KISPRIMEIRA_PASSADA, !KISPRIMEIRA_PASSADA);
}

}  // namespace TznADM
