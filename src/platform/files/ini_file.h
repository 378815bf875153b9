// A file of settings in page 1252: "[SECTION]" lines, each followed by its "KEY=value" lines.
//
// Sections and keys are found without regard to case. Every call works on the file as it is now, so that all
// stations see each other's changes at once; nothing is kept in memory.
#pragma once

#include <QString>

class IniFile {
  public:
    explicit IniFile(const QString& storedPath) : m_path(storedPath) {}

    // The value, or the given one when the file, the section or the key is missing.
    QString value(const QString& section, const QString& key, const QString& missing = {}) const;

    // Changes one value, or adds it with its section and file; all other lines stay as they are, comments
    // too. Several stations may write at the same time. False when the file can't be written; it is unchanged
    // then. Line breaks in the value become blanks.
    [[nodiscard]] bool setValue(const QString& section, const QString& key, const QString& value);

  private:
    QString m_path;
};
