#include "framework/tables/sequential_reader.h"

#include "framework/state/trace.h"

TarqSKIPGERAL::~TarqSKIPGERAL() {
    notingErrors("TarqSKIPGERAL", [this] { removeFilter(); });
}

// Whoever has the table open too must not miss records because of a reader that is gone.
void TarqSKIPGERAL::removeFilter() {
    if (m_filtered && m_filtered->isOpen() && m_filtered->filter() == KFILTROSKIP) m_filtered->setFilter("");
    m_filtered = nullptr;
}

bool TarqSKIPGERAL::SKPGERAL_INICIA_LEITURAdoARQUIVO() {
    REGISTRA("SKPGERAL_INICIA_LEITURAdoARQUIVO");
    if (!KFILTROSKIP.isEmpty()) {
        removeFilter();
        oARQparaSKIPGERAL->setFilter(KFILTROSKIP);
        m_filtered = oARQparaSKIPGERAL;
    }
    return oARQparaSKIPGERAL->first();
}
