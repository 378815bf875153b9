#include "framework/state/trace.h"

#include <QStringList>

void TraceRing::add(const QString& text) {
    m_newest = m_newest % int(m_texts.size()) + 1;
    m_texts[m_newest - 1] = text;
}

QStringList TraceRing::newestFirst() const {
    QStringList texts;
    for (size_t back = 0; back < m_texts.size(); ++back) {
        const QString& text = m_texts[(m_newest - 1 + m_texts.size() - back) % m_texts.size()];
        if (!text.isEmpty()) texts.append(text);
    }
    return texts;
}
