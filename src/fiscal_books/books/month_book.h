// The fiscal books have one file of documents for each month of the calendar, whatever its year. Items and
// texts of all months share two tables.
#pragma once

#include <list>
#include <optional>

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"

// While it lives DMLIVROS.TBLIVRODOC is the file of the month, open with the tables of items, texts and
// parties' versions. Afterwards the table is again the file that it was, open or closed as it was. A scope
// for the month that is open already changes nothing and costs nothing.
//
//   const TabrfecLIVRODOC book(day.month());
//   if (!book) return false;
class TabrfecLIVRODOC {
  public:
    // Month 0 is the one that the books' own module works on. The reason of a failure is in KMENS_GERAL. Only
    // who asks for messages is also refused a file that holds another month's documents.
    explicit TabrfecLIVRODOC(int month, TmsgOPCAO option = msgCOM_MENSAGEM, OpenMode mode = OpenMode::Shared);
    ~TabrfecLIVRODOC();
    TabrfecLIVRODOC(const TabrfecLIVRODOC&) = delete;
    TabrfecLIVRODOC& operator=(const TabrfecLIVRODOC&) = delete;

    explicit operator bool() const { return m_isOpen; }

  private:
    TabrfecLIVRODOC() = default;
    bool LIVRODOC_ABRE_ARQUIVOS(int month, OpenMode mode);

    struct Former {
        QString path;
        bool wasOpen;
    };
    std::optional<Position> m_position;
    std::optional<Former> m_former;  // of a table that had to be opened
    std::list<OpenTables> m_companions;
    bool m_isOpen = false;
};

// Companies may keep their books in common. Tells whether a document of DMLIVROS.TBLIVRODOC is the company's in use.
class DocumentsOfCompany {
  public:
    bool has(const Cursor& document);

  private:
    QHash<QString, bool> m_isOwnCode;
};

// Reads the company's documents of a range of months. A month that is not available is shown and passed over.
//
//   TarqLIVRODOCSKIP reader("11/2025", "02/2026");
//   while (reader.ARQNEXT()) use(LIVRODOC_PREPVAR());
class TarqLIVRODOCSKIP : public TarqSKIPGERAL {
  public:
    TarqLIVRODOCSKIP(const QString& firstMonth, const QString& lastMonth);
    // Puts DMLIVROS.TBLIVRODOC on the next document; false after the last.
    bool ARQNEXT();

  private:
    QList<int> m_months;  // not yet begun
    DocumentsOfCompany m_own;
    std::optional<TabrfecLIVRODOC> m_book;
};
