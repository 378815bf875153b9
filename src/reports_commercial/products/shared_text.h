// Codes and names for reports that hold a row for each item of years of notes: each text is kept once, and
// the rows only point to it.
#pragma once

#include <QByteArray>
#include <QString>
#include <unordered_map>

// Valid as long as the SharedTexts that it came from. Sorts as the tables do.
class SharedText {
  public:
    const QString& text() const { return m_entry->first; }
    std::weak_ordering operator<=>(const SharedText& other) const {
        return m_entry == other.m_entry ? std::weak_ordering::equivalent
                                        : m_entry->second.compare(other.m_entry->second) <=> 0;
    }

  private:
    friend class SharedTexts;
    using Entry = std::pair<const QString, QByteArray>;  // with its sort key
    explicit SharedText(const Entry& entry) : m_entry(&entry) {}

    const Entry* m_entry;
};

class SharedTexts {
  public:
    // With a width, the texts sort as if they were cut or filled with blanks to it.
    explicit SharedTexts(int width = 0) : m_width(width) {}
    SharedText of(const QString& text);

  private:
    int m_width;
    std::unordered_map<QString, QByteArray> m_entries;
};
