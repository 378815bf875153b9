#include "fiscal_books/accounting/entries/entry_store.h"

#include <QMultiHash>

#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_books/accounting/entries/origins.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/month_blocking.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

static Table& logged = DMCTGERAL.TBCONTBLOG;
static Table& integration = DMCTGERAL.TBCONTBINT;

static QString monthOf(const QDate& date) {
    return date.toString("yyMM");
}

namespace {

// The integration file belongs to the accounting module and has no index. Its keys are read once in a run of
// the program, and later only those of new records.
class IntegrationKeys {
  public:
    QList<quint32> recordsOf(const QString& key) {
        const auto isInPlace = [&](quint32 record) {
            return integration.goTo(record) && integration.text("CHAVELAN") == key;
        };
        if (landmarks() != m_landmarks || !std::ranges::all_of(m_records.values(key), isInPlace)) *this = {};
        const quint32 count = integration.recordCount();
        while (m_read < count && integration.goTo(m_read + 1))
            m_records.insert(integration.text("CHAVELAN"), ++m_read);
        m_landmarks = landmarks();
        return m_records.values(key);
    }

  private:
    // Others stand in these places once the file has been emptied or packed, or a new record put back.
    QStringList landmarks() const {
        QStringList marks{files::absolutePath(integration.path())};
        for (const quint32 record : {1U, m_read})
            if (integration.goTo(record)) marks << integration.evaluate("CHAVELAN+DATALAN+ORIGEMLAN");
        return marks;
    }

    QMultiHash<QString, quint32> m_records;
    quint32 m_read = 0;
    QStringList m_landmarks;
};

}  // namespace

EntryStore::EntryStore(TlanORIGEM origin) : m_origin(origin), m_log({&logged, &DMCTGERAL.TBCONTBH00}) {}

// Finding entries

// Opens the integration file, and takes this station's turn.
bool EntryStore::openGenerated() {
    if (!m_integration) m_integration.emplace(Tables{&integration});
    if (!*m_integration) return false;
    if (m_chart) return true;
    m_chart.emplace(Tables{&CONTBPLA.table});
    if (*m_chart) return holdChart();
    KMENS_GERAL.clear();  // a chart that is busy must not hold up an invoice
    return true;
}

static bool seekWaiting(const QString& key, const std::function<bool()>& isMeant) {
    static IntegrationKeys keys;
    return std::ranges::any_of(keys.recordsOf(key), [&](quint32 record) {
        return integration.goTo(record) && !integration.isDeleted() && isMeant();
    });
}

bool EntryStore::isWaiting(const QString& key) {
    return seekWaiting(key, [] { return true; });
}

bool EntryStore::seekIntegration(const QString& key, const QDate& date) {
    return seekWaiting(key, [&] {
        return integration.text("DATALAN").startsWith(monthOf(date)) &&
               !isOfAnotherOrigin(integration.text("ORIGEMLAN"), m_origin);
    });
}

// Points m_month at the file of the date.
bool EntryStore::hasMonthFile(const QDate& date) {
    const QString path = CONTBLXX_ARQUIVO(date.isValid() ? date.month() : 1);
    if (path != m_month.path()) {
        m_monthOpened.reset();
        m_month.setFile(path);
    }
    return m_month.isOpen() || files::fileExists(path);
}

bool EntryStore::openMonth() {
    if (!m_month.isOpen()) m_monthOpened.emplace(Tables{&m_month});
    return m_month.isOpen();
}

// Puts m_month on the entry of this key that accounting has taken. Nothing: its file can't be opened.
std::optional<bool> EntryStore::seekTaken(const QString& key, const QDate& date) {
    if (!hasMonthFile(date)) return false;
    if (!openMonth()) return {};
    const auto seekOne = [&](const std::function<bool(const QString& letter)>& isOwn) {
        for (bool found = m_month.seek(key); found && m_month.text("CHAVELAN") == key;
             found = m_month.next()) {
            // The same file serves the month of every year.
            if (m_month.text("DATALAN").startsWith(monthOf(date)) && isOwn(m_month.text("ORIGEMLAN")))
                return true;
        }
        return false;
    };
    // One that was typed may have its key. But once ours is taken, it may be that, corrected by accounting.
    return seekOne([&](const QString& letter) { return letter == originOf(m_origin).letter; }) ||
           (!seekIntegration(key, date) &&
            seekOne([&](const QString& letter) { return !isOfAnotherOrigin(letter, m_origin); }));
}

bool EntryStore::hasGone(const TKTBLACTOCONTABIL& line) {
    return !line.PL1_CHAVEGER.isEmpty() &&
           (!openGenerated() || seekTaken(line.PL1_CHAVEGER, line.PL1_DATCONTLAN).value_or(true));
}

// Writing

bool EntryStore::isInMonth(const QString& key, const QDate& date) {
    const bool isThere = hasMonthFile(date) && openMonth() && m_month.seek(key) &&
                         m_month.text("DATALAN").startsWith(monthOf(date));
    KMENS_GERAL.clear();  // a month that is busy must not hold up an invoice
    return isThere;
}

bool EntryStore::isTaken(const QString& key, const QDate& date) {
    return isWaiting(key) || isInMonth(key, date);
}

// The counters of the origins run through the same numbers: keys that another one has given are passed over.
bool EntryStore::ITC_GERACHAVElactoCONTABIL(TKTBLACTOCONTABIL& entry) {
    constexpr int KLINHASporLOTE = 999, KULTIMO_LOTE = 9999;
    const auto& [counter, batchColumn, lineColumn] = originOf(m_origin).counter;
    const QuietlyOpenTables opened({&counter});
    if (!opened || !LOCK_REG(counter)) return false;
    int batch = counter.integer(batchColumn), line = counter.integer(lineColumn);
    do {
        if (++line > KLINHASporLOTE) {
            batch = batch % KULTIMO_LOTE + 1;
            line = 1;
        }
        entry.PL1_CHAVEGER = CHAVEdoLACTO(batch, line);
    } while (isTaken(entry.PL1_CHAVEGER, entry.PL1_DATCONTLAN));
    counter.set(batchColumn, batch);
    counter.set(lineColumn, line);
    counter.post();
    return true;
}

// Into the record of the integration file or of a month that is being edited, and posts it.
static bool writeEntry(TcadCTGERAL kind, Table& entry, const TKTBLACTOCONTABIL& line) {
    entry.set("CHAVELAN", line.PL1_CHAVEGER);
    entry.set("CODCENDEB", line.PL1_CODCENDEB);
    entry.set("CODCENCRE", line.PL1_CODCENCRE);
    entry.set("CONTAD", CONTA_GRAVADA(line.PL1_CONTAdeDEBITO));
    entry.set("CONTAC", CONTA_GRAVADA(line.PL1_CONTAdeCREDITO));
    entry.set("DATALAN", line.PL1_DATCONTLAN.toString("yyMMdd"));
    entry.set("TIPLANCON", ITC_IDENTIFICA_TIPLANCON(line.PL1_CONTAdeDEBITO, line.PL1_CONTAdeCREDITO));
    entry.set("VALORLAN", line.PL1_VALORLAN);
    return CONTBH00_GRAVAITEM(kind, entry, line.PL1_TBHISTdoLANCAMENTO) &&
           CONTBH00_GRAVAEXCLUSIVO(entry, line.PL1_EXCLUSIVO);
}

// Whether the log, which stands on it, has the same. Accounting may have corrected its entry since.
static bool isAsLogged(const TKTBLACTOCONTABIL& line) {
    return logged.number("VALLANLOG") == line.PL1_VALORLAN &&
           logged.date("DATLANINT") == line.PL1_DATCONTLAN &&
           CONTA_GRAVADA(logged.text("CONTADEB")) == CONTA_GRAVADA(line.PL1_CONTAdeDEBITO) &&
           CONTA_GRAVADA(logged.text("CONTACRE")) == CONTA_GRAVADA(line.PL1_CONTAdeCREDITO);
}

// Handed over once more, it would count twice until accounting notices that it has the key already.
bool EntryStore::correctTaken(const TKTBLACTOCONTABIL& line) {
    return postToAccounts(m_month, -1) && CONTBH00_EXCLUSAO(cadCONTBLXX, m_month) &&
           editStamped(m_month, true) && writeEntry(cadCONTBLXX, m_month, line) && postToAccounts(m_month, 1);
}

bool EntryStore::LGER_CONTBINT_GRAVA(TKTBLACTOCONTABIL& line, const QDate& formerDate) {
    if (!openGenerated()) return false;
    const QString& key = line.PL1_CHAVEGER;
    const bool isThere = !key.isEmpty() && seekIntegration(key, formerDate);
    if (!isThere && !key.isEmpty()) {
        const std::optional<bool> isTaken = seekTaken(key, line.PL1_DATCONTLAN);
        if (!isTaken || *isTaken) return isTaken && (isAsLogged(line) || correctTaken(line));
    }
    const bool needsKey = !isThere && (key.isEmpty() || isWaiting(key));
    if (needsKey && !ITC_GERACHAVElactoCONTABIL(line)) return false;
    // The further lines of its history are filed by its month, which may change now.
    if (isThere && !CONTBH00_EXCLUSAO(cadCONTBINT, integration)) return false;

    if (!editStamped(integration, isThere)) return false;
    if (!isThere) integration.set("ORIGEMLAN", originOf(m_origin).letter);
    return writeEntry(cadCONTBINT, integration, line);
}

bool EntryStore::writeLog(const QString& logKey, const TKTBLACTOCONTABIL& line) {
    const char* system = originOf(m_origin).system;
    const bool isThere = logged.seek(system, logKey);
    if (isThere && !CONTBH00_EXCLUSAO(cadCONTBLOG, logged)) return false;
    if (!editStamped(logged, isThere)) return false;
    logged.set("CODSISTEMA", system);
    logged.set("CHAVESIST", logKey);
    logged.set("CHAGERLAN", line.PL1_CHAVEGER);
    logged.set("CENCUSDEB", line.PL1_CODCENDEB);
    logged.set("CENCUSCRE", line.PL1_CODCENCRE);
    logged.set("CONTADEB", line.PL1_CONTAdeDEBITO);
    logged.set("CONTACRE", line.PL1_CONTAdeCREDITO);
    logged.set("DATLANINT", line.PL1_DATCONTLAN);
    logged.set("VALLANLOG", line.PL1_VALORLAN);
    return CONTBH00_GRAVAITEM(cadCONTBLOG, logged, line.PL1_TBHISTdoLANCAMENTO);
}

bool EntryStore::write(const QString& logKey, const TKTBLACTOCONTABIL& prepared, Reach reach) {
    // The generated key is the one that the log has now, whatever it had when the line was prepared.
    const bool isLogged = logged.seek(originOf(m_origin).system, logKey);
    TKTBLACTOCONTABIL line = prepared;
    line.PL1_CHAVEGER = isLogged ? logged.text("CHAGERLAN") : QString();
    const QDate formerDate = isLogged ? logged.date("DATLANINT") : QDate();
    // Key and date are all that leads to an entry which accounting has taken: neither changes while the entry
    // stays behind.
    if (!line.PL1_CHAVEGER.isEmpty() && !line.PL1_DATCONTLAN.isValid()) line.PL1_DATCONTLAN = formerDate;
    if (reach == HandOver && !bookInOpenMonth(line, formerDate)) return false;
    if (!line.PL1_CHAVEGER.isEmpty() && CONTABILIDADEehLOCAL()) {
        // Before looking where the entry is, which accounting may be moving just now.
        if (!openGenerated()) return false;
        if (reach == HandOver && line.PL1_VALORLAN == 0) {
            if (!removeGenerated(std::exchange(line.PL1_CHAVEGER, {}), formerDate)) return false;
        } else if (monthOf(line.PL1_DATCONTLAN) == monthOf(formerDate)) {
        } else if (reach == LogOnly && seekIntegration(line.PL1_CHAVEGER, formerDate)) {
            line.PL1_DATCONTLAN = formerDate;
        } else {
            const bool isAnothersThere = isInMonth(line.PL1_CHAVEGER, line.PL1_DATCONTLAN);
            if (!(isAnothersThere ? removeGenerated(std::exchange(line.PL1_CHAVEGER, {}), formerDate)
                                  : CONTBLXX_EXCLUIporCHAVE(line.PL1_CHAVEGER, formerDate)))
                return false;
        }
    }
    if (reach == HandOver && line.PL1_VALORLAN != 0 && !LGER_CONTBINT_GRAVA(line, formerDate)) return false;
    return writeLog(logKey, line);
}

// Removing

bool EntryStore::CONTBLXX_EXCLUIporCHAVE(const QString& key, const QDate& date) {
    const std::optional<bool> isTaken = seekTaken(key, date);
    if (!isTaken || !*isTaken) return isTaken.has_value();
    m_hasRemovedGenerated = true;
    return postToAccounts(m_month, -1) && CONTBLXX_EXCLUSAO(m_month);
}

// One that an older version wrote again after accounting had taken it stands in both places.
bool EntryStore::removeGenerated(const QString& key, const QDate& date) {
    if (key.isEmpty() || !CONTABILIDADEehLOCAL()) return true;
    if (!openGenerated() || !CONTBLXX_EXCLUIporCHAVE(key, date)) return false;
    if (!seekIntegration(key, date)) return true;
    m_hasRemovedGenerated = true;
    return CONTBH00_EXCLUI_LACTO(integration);
}

// Accounting takes no entries of the years before.
static QDate firstDayOfYear() {
    const QuietlyOpenTables opened({&DMCTGERAL.TBCONTBINS});
    return opened ? firstDayOf(DMCTGERAL.TBCONTBINS.text("PRIMESATUC")) : QDate();
}

static bool isOfClosedYear(const QDate& date) {
    return date.isValid() && date < firstDayOfYear();
}

// Today, also for who still works in the year before.
static QDate openDay() {
    return std::max(znGERAL.DATADIA, firstDayOfYear());
}

// Also a month that the accountant has blocked, as long as there is an open day to turn to.
static bool isClosed(const QDate& date) {
    const QuietlyOpenTables opened({&DMCTGERAL.TBCONTBINS});
    return isOfClosedYear(date) || (opened && TblolibMESES(blolibORIGEM_CONTABIL).hasToMove(date, openDay()));
}

// Whether accounting has taken the entry in a month that it has closed since.
bool EntryStore::isBookedForGood(const QString& key, const QDate& date) {
    return isClosed(date) && !seekIntegration(key, date) &&
           (isOfClosedYear(date) || seekTaken(key, date).value_or(true));
}

static const char* const kReversal = "ESTORNO DE ";

bool canBeGeneratedAgain(const Cursor& entry, const QDate& firstDay, const QDate& lastDay) {
    const QDate day = QDate::fromString("20" + entry.text("DATALAN"), "yyyyMMdd");
    return entry.text("ORIGEMLAN") == originOf(lanFATURAMENTO).letter && firstDay <= day && day <= lastDay &&
           !entry.text("HISTLAN").startsWith(kReversal);
}

// For the entry on which the log stands. One that is booked for good is booked the other way round today: after the end
// of the year, the balances of its month are those of another one.
bool EntryStore::takeBack() {
    const QString key = logged.text("CHAGERLAN");
    const QDate date = logged.date("DATLANINT");
    if (key.isEmpty() || !CONTABILIDADEehLOCAL()) return true;
    if (!openGenerated()) return false;
    if (!isBookedForGood(key, date)) return removeGenerated(key, date);
    // As it is booked: the accountant may have given it other accounts.
    const bool isThere = seekTaken(key, date).value_or(false);
    const Table& entry = isThere ? m_month : logged;
    const auto booked = [&](const char* inMonth, const char* inLog) {
        return entry.text(isThere ? inMonth : inLog);
    };
    TKTBLACTOCONTABIL reversal;
    reversal.PL1_CODCENDEB = booked("CODCENCRE", "CENCUSCRE");
    reversal.PL1_CODCENCRE = booked("CODCENDEB", "CENCUSDEB");
    reversal.PL1_CONTAdeDEBITO = booked("CONTAC", "CONTACRE");
    reversal.PL1_CONTAdeCREDITO = booked("CONTAD", "CONTADEB");
    reversal.PL1_DATCONTLAN = openDay();
    reversal.PL1_VALORLAN = entry.number(isThere ? "VALORLAN" : "VALLANLOG");
    reversal.PL1_TBHISTdoLANCAMENTO =
        (QStringList{kReversal + TznOBRVCL::DTOC(date)} + CONTBH00_LEITEM(cadCONTBLOG, logged))
            .mid(0, KLINHASdoHISTORICO);
    m_hasRemovedGenerated = true;
    return LGER_CONTBINT_GRAVA(reversal, {});
}

// The same for one that is corrected: it is reversed, and booked anew today, or on the open day that it was
// moved to. Further corrections find it there. A note that is posted late is booked today, too.
bool EntryStore::bookInOpenMonth(TKTBLACTOCONTABIL& line, const QDate& formerDate) {
    if (!CONTABILIDADEehLOCAL()) return true;
    if (!m_year) m_year.emplace(Tables{&DMCTGERAL.TBCONTBINS});  // once for all lines
    const QString& key = line.PL1_CHAVEGER;
    if (isClosed(line.PL1_DATCONTLAN)) line.PL1_DATCONTLAN = key.isEmpty() ? openDay() : formerDate;
    if (key.isEmpty() || !isClosed(formerDate)) return true;
    if (!openGenerated()) return false;
    if (isAsLogged(line) || !isBookedForGood(key, formerDate)) return true;
    line.PL1_CHAVEGER.clear();
    if (isClosed(line.PL1_DATCONTLAN)) line.PL1_DATCONTLAN = openDay();
    return takeBack();
}

bool EntryStore::remove(const QString& keyPrefix, Reach reach) {
    while (logged.seekPrefix(originOf(m_origin).system + keyPrefix)) {
        if ((reach == HandOver && !takeBack()) || !CONTBH00_EXCLUSAO(cadCONTBLOG, logged) ||
            !removeRecord(logged))
            return false;
    }
    return true;
}
