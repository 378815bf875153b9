// Progress of a long run in the main window.
#pragma once

#include <QElapsedTimer>
#include <QString>
#include <optional>

#include "framework/ui/messages.h"
#include "platform/tables/table.h"

enum class TstsBARRA { stsCREATE, stsINICIALIZA, stsENCERRA };
using enum TstsBARRA;
enum class TmnuFUNCAO { mnuHABILITA_GERAL, mnuDESABILITA_GERAL };
using enum TmnuFUNCAO;

// Menu, tool bar and companies box of the main window are disabled while one lives. Between INICIALIZA and
// ENCERRA the windows stay painted, but take no input except the one that stops the run:
//
//   TznBARRA bar;
//   bar.INICIALIZA(table.recordCount(), "Aguarde. Pesquisando...");
//   for (bool found = table.first(); found && !bar.RECUPERA_FLAGINTERROMPE(); found = table.next()) {
//       bar.SO_CONTA();
//       ...
//   }
//   bar.ENCERRA();  // or leave it to the destructor
class TznBARRA {
  public:
    TznBARRA();
    ~TznBARRA();
    TznBARRA(const TznBARRA&) = delete;
    TznBARRA& operator=(const TznBARRA&) = delete;

    void INICIALIZA(int total, const QString& title);
    void SO_CONTA();  // one step; cheap enough for every record
    void ENCERRA();
    void ATUALIZA_TITULO_BARRA(const QString& title);

    // Whether the user has asked to stop. Only a run that calls this offers it to him.
    bool RECUPERA_FLAGINTERROMPE();
    // How many runs have ended so since the program began: whoever reports on one compares.
    static int stops() { return s_stops; }

    int KTOTALdePASSADASdaBARRA() const { return m_steps; }
    TstsBARRA KSTATUSdaBARRA() const { return m_state; }

  private:
    class InputGuard;
    int percentage() const;
    void show();

    TstsBARRA m_state = stsCREATE;
    int m_steps = 0, m_total = 0;
    int m_shown = -1;  // the percentage on the screen
    bool m_canStop = false, m_stop = false;
    bool m_isStopCounted = false;
    inline static int s_stops = 0;
    bool m_disabledMenus;
    QElapsedTimer m_sinceShown;
    std::optional<CURSORESPERA> m_wait;
};

// Visits all records in the order of the table, with progress. A work may return false, which ends the
// visits: then this is false too.
template <class Work>
bool visitRecords(Table& table, const QString& title, Work work) {
    TznBARRA bar;
    bar.INICIALIZA(int(table.recordCount()), title);
    for (bool found = table.first(); found; found = table.next()) {
        bar.SO_CONTA();
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
            work();
        else if (!work())
            return false;
    }
    return true;
}

// Disables or enables what the main window offers; whether that changed anything.
bool BARRA_TRATA_MENUS(TmnuFUNCAO function);
