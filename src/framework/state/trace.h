// The last routines entered and the last values noted, for the error report. Works before anything else
// exists.
#pragma once

#include <QStringList>
#include <array>
#include <exception>

// Keeps the last 60 texts; the 61st takes the place of the first.
class TraceRing {
  public:
    void add(const QString& text);
    int newest() const { return m_newest; }  // its slot, 1 to 60; 0 before the first text
    const QString& at(int slot) const { return m_texts[slot - 1]; }
    QStringList newestFirst() const;  // without the empty slots

  private:
    std::array<QString, 60> m_texts;
    int m_newest = 0;
};

inline TraceRing KTBERROLOG;
inline TraceRing KTBVARIAVELLOG;

// Every routine passes its name here first; "=1=>" in front marks the entry of a menu function, "=2=>" the
// next level.
inline void REGISTRA(const QString& routine) {
    KTBERROLOG.add(routine);
}
// A value worth reporting. Never a password.
inline void VARIAVELREG(const QString& value) {
    KTBVARIAVELLOG.add(value);
}

// For clean-up that must not fail, such as that of destructors: an error is only noted.
template <class Work>
void notingErrors(const char* routine, Work work) {
    try {
        work();
    } catch (const std::exception& error) {
        VARIAVELREG(QString("%1: %2").arg(routine, error.what()));
    }
}
