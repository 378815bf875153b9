#include "fiscal_books/accounting/entries/history_store.h"

#include "fiscal_books/accounting/writing.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

namespace {

Table& store = DMCTGERAL.TBCONTBH00;

struct Key {
    QString month, entry;
};

Key CONTBH00_PREPARA_CHAVE(TcadCTGERAL kind, const Cursor& entry) {
    if (kind == cadCONTBLOG) return {"LG" + entry.text("CODSISTEMA"), entry.text("CHAVESIST")};
    if (kind != cadCONTBDIG) return {entry.text("DATALAN").left(4), entry.text("CHAVELAN")};
    const QString date = entry.text("DATADIG");
    return {date.mid(4, 2) + date.mid(2, 2), entry.text("CHAVEDIG")};
}

Key exclusiveKey(const QString& entry, const QString& date) {
    return {"EXCL", entry.leftJustified(7) + date.left(4)};
}

const char* firstLineColumn(TcadCTGERAL kind) {
    return kind == cadCONTBDIG ? "HISTDIG" : kind == cadCONTBLOG ? "HISTORLAN" : "HISTLAN";
}

QString readLine(const Key& key, int number) {
    return store.seek(key.month, key.entry, number) ? store.text("HISTH00") : QString();
}

bool writeLine(const Key& key, int number, const QString& text) {
    if (!editStamped(store, store.seek(key.month, key.entry, number))) return false;
    store.set("MESH00", key.month);
    store.set("CHAVEH00", key.entry);
    store.set("NUMHIST", number);
    store.set("HISTH00", text);
    store.post();
    return true;
}

bool removeLines(const Key& key) {
    while (store.seek(key.month, key.entry))
        if (!removeRecord(store)) return false;
    return true;
}

}  // namespace

QStringList CONTBH00_LEITEM(TcadCTGERAL kind, const Cursor& entry) {
    QStringList lines{entry.text(firstLineColumn(kind))};
    const int count = entry.integer("TOTHIST");
    if (count <= 1) return lines;
    const OpenTables opened(store);
    const Key key = CONTBH00_PREPARA_CHAVE(kind, entry);
    for (int number = 2; opened && number <= count; ++number) lines << readLine(key, number);
    return lines;
}

QString CONTBH00_LEEXCLUSIVO(const QString& key, const QString& date) {
    const OpenTables opened(store);
    return opened ? readLine(exclusiveKey(key, date), 1) : QString();
}

bool CONTBH00_GRAVAITEM(TcadCTGERAL kind, Table& entry, const QStringList& lines) {
    QStringList kept = lines;
    kept.removeIf(TznOBRVCL::ISSTRSPACE);
    kept = kept.isEmpty() ? QStringList{"LANÇAMENTO SEM HISTÓRICO..."} : kept.mid(0, KLINHASdoHISTORICO);
    entry.set("TOTHIST", int(kept.size()));
    entry.set(firstLineColumn(kind), kept.first());
    entry.post();
    const Key key = CONTBH00_PREPARA_CHAVE(kind, entry);
    for (int number = 2; number <= kept.size(); ++number)
        if (!writeLine(key, number, kept[number - 1])) return false;
    return true;
}

bool CONTBH00_GRAVAEXCLUSIVO(const Cursor& entry, const QString& text) {
    return text.isEmpty() || writeLine(exclusiveKey(entry.text("CHAVELAN"), entry.text("DATALAN")), 1, text);
}

bool CONTBH00_EXCLUSAO(TcadCTGERAL kind, const Cursor& entry) {
    return entry.integer("TOTHIST") <= 1 || removeLines(CONTBH00_PREPARA_CHAVE(kind, entry));
}

bool CONTBH00_EXCLUI_LACTO(Table& entry) {
    return CONTBH00_EXCLUSAO(cadCONTBLXX, entry) &&
           removeLines(exclusiveKey(entry.text("CHAVELAN"), entry.text("DATALAN"))) && removeRecord(entry);
}
