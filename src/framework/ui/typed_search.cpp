#include "framework/ui/typed_search.h"

#include <QLineEdit>

#include "framework/text/conversions.h"

bool TypedSearch::acceptsRecord() const {
    const bool isStopped = m_stoppedAt != 0 && m_stoppedAt == m_table.recordNumber();
    if (!isStopped || m_field.text().trimmed().isEmpty()) return true;
    TznOBRVCL::MENSAGEM(m_message + m_field.text(), somERRO);
    m_field.setFocus();
    m_field.selectAll();
    return false;
}
