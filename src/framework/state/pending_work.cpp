#include "framework/state/pending_work.h"

#include <array>

namespace TznADM {

static std::array<QString, 13> mainWindowLines;

QString& KTBMENSPRINCIPAL(int line) {
    return mainWindowLines.at(static_cast<size_t>(line) - 1);
}

void INICIALIZA_TBMENSPRINCIPAL() {
    mainWindowLines.fill({});
}

}  // namespace TznADM
