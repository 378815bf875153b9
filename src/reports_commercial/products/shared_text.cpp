#include "reports_commercial/products/shared_text.h"

#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"

SharedText SharedTexts::of(const QString& text) {
    const auto [entry, isNew] = m_entries.try_emplace(text);
    if (isNew) entry->second = files::toAnsi(m_width > 0 ? SIS_LEFTF(text, m_width) : text);
    return SharedText(*entry);
}
