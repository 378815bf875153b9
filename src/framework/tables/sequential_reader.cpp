#include "framework/tables/sequential_reader.h"

#include "framework/state/trace.h"

TarqSKIPGERAL::~TarqSKIPGERAL() {
    notingErrors("TarqSKIPGERAL", [this] { removeFilter(); });
}

// Whoever has the table open too must not miss records because of a reader that is gone.
void TarqSKIPGERAL::removeFilter() {
    if (m_filtered && m_filtered->isOpen() && m_filtered->filter() == m_filter) m_filtered->setFilter("");
    m_filtered = nullptr;
}

bool TarqSKIPGERAL::SKPGERAL_INICIA_LEITURAdoARQUIVO() {
    REGISTRA("SKPGERAL_INICIA_LEITURAdoARQUIVO");
    removeFilter();
    if (!KFILTROSKIP.isEmpty()) {
        oARQparaSKIPGERAL->setFilter(KFILTROSKIP);
        m_filtered = oARQparaSKIPGERAL;
        m_filter = oARQparaSKIPGERAL->filter();
    }
    return oARQparaSKIPGERAL->first();
}
