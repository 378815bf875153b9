#include "einvoice/tools/sent_documents.h"

#include <QRegularExpression>

#include "company/company_record.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/engine/web_services.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "parties/customers.h"
#include "platform/files/file_operations.h"

using namespace TznxmlTRATA;

namespace {

// An NF-e, which has a key, or an RPS.
struct Sent {
    QString file, text, key;
    QDate day;
    int order = 0, number = 0, batch = 0;
    bool isReal = true;  // not a test, as an RPS never is

    bool isNfe() const { return !key.isEmpty(); }
    QString digest() const { return EXTRACAOdeTAGdoXML(text, "DigestValue"); }
};

int numberIn(const QString& text, const char* element) {
    const QRegularExpression number(QString(R"(<(?:\w+:)?%1>(\d{1,9})</)").arg(element));
    return number.match(text).captured(1).toInt();
}

// Its name begins with day and time, and the order.
Sent readRequest(const QString& file) {
    constexpr int dayWidth = 10, orderPlace = 20, orderWidth = 7;
    const QString name = file.section('\\', -1);
    Sent sent;
    sent.file = name;
    sent.text = LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
    sent.day = QDate::fromString(name.left(dayWidth), Qt::ISODate);
    sent.order = name.mid(orderPlace, orderWidth).toInt();
    static const QRegularExpression key(R"re( Id="NFe([0-9A-Z]{44})")re");
    sent.key = key.match(sent.text).captured(1);
    if (sent.isNfe()) {
        sent.number = TchaveNfeTRATA::NUMEROdaCHAVE(sent.key);
        sent.batch = numberIn(sent.text, "idLote");
        sent.isReal = EXTRACAOdeTAGdoXML(sent.text, "tpAmb") == "1";
    } else {
        sent.number = numberIn(sent.text, "Numero(?:RPS)?");
        sent.batch = numberIn(sent.text, "NumeroLote");
    }
    return sent;
}

// With their folders, from that month on.
QStringList filesSince(const QDate& day, const QString& pattern) {
    const QString all = DIRETORIOdosGRAVADOS(znGERAL.DATADIA).section('\\', 0, -2),
                  first = day.toString("'LOG'yyyy-MM");
    QStringList found;
    for (const QString& month : files::list(all + "\\LOG*", files::Entries::Folders)) {
        if (month.toUpper() < first) continue;
        const QString folder = all + '\\' + month + '\\';
        for (const QString& name : files::list(folder + pattern, files::Entries::Files))
            found << folder + name;
    }
    return found;
}

// In the order in which they were sent, without notes of a company whose files were copied here.
QList<Sent> sentSince(const QDate& day) {
    const QString company = TzncnpjieTRATA::CGC_SEM_EDICAO(DMARQUIVOS.TBEMPREINS.text("CGCINS"));
    QList<Sent> documents;
    for (const QString& file : filesSince(day, "*-env.XML")) {
        const bool isNfe = file.contains("-lote-env", Qt::CaseInsensitive);
        if (!isNfe && !file.contains("-loteSer-env", Qt::CaseInsensitive)) continue;
        const Sent sent = readRequest(file);
        if ((!isNfe || TchaveNfeTRATA::EMITENTEdaCHAVE(sent.key) == company) && sent.order != 0 &&
            sent.number != 0)
            documents << sent;
    }
    return documents;
}

// The backup has them as issued: their customers owe them again.
QStringList notesCancelledSince(const QDate& day) {
    QStringList numbers;
    for (const QString& file : filesSince(day, "*-procCancNFe-*.XML")) {
        const QString key = EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "chNFe");
        const int number = TchaveNfeTRATA::NUMEROdaCHAVE(key);
        const auto isIssued = [&](const Cursor& order) {
            return order.text("SITUAPED") == "S" && order.text("IDENFEPED") == key;
        };
        if (!ordersOfNote(cadFATURPED, number, isIssued).isEmpty() ||
            !ordersOfNote(cadFATURHPE, number, isIssued).isEmpty())
            numbers << QString::number(number);
    }
    return numbers;
}

void raise(Table& record, const char* counter, int number) {
    if (number > record.integer(counter)) record.set(counter, number);
}

int seriesIn(const char* column) {
    return DMARQUIVOS.TBEMPREINS.text(column).toInt();  // "U" is 0
}

bool raiseCounters(const QList<Sent>& documents) {
    Table &company = DMARQUIVOS.TBEMPREINS, &module = DMARQUIVOS.TBARQINS;
    if (!LOCK_REG(module)) return false;
    for (const Sent& sent : documents)
        raise(module, sent.order < kFirstContractOrder ? "NUMPEDINS" : "NUMCONINS", sent.order);
    module.post();
    if (!LOCK_REG(company)) return false;
    for (const Sent& sent : documents) {
        if (!sent.isNfe()) {
            raise(company, "NUMRPSEMP", sent.number);
            raise(company, "NUMLOTRPSI", sent.batch);
            continue;
        }
        const int series = TchaveNfeTRATA::SERIEdaCHAVE(sent.key);
        if (series == seriesIn("SERNFNEMP")) raise(company, "NUMNFNEMP", sent.number);
        if (series == seriesIn("SERCONEMP")) raise(company, "NUMCONEMP", sent.number);
        raise(company, "NUMLOTNFEI", sent.batch);
    }
    company.post();
    return true;
}

// The number of an order may have been another one's since the backup. The recipient of a test note is always the same.
bool isFor(const Sent& sent, const StoredOrder& order) {
    const QString document = CONTACLI.seek({order.campCODCLIPED})
                                 ? TzncnpjieTRATA::CGC_SEM_EDICAO(CONTACLI.table.text("CGCCLI"))
                                 : QString();
    return order.campCONTEUDPED == (sent.isNfe() ? "M" : "S") &&
           (sent.text.contains(document) || (sent.isNfe() && AMBIENTEdaSEFAZ() != "1"));
}

// Whether the order as the backup has it was sent before this document, or not at all.
bool isNews(const Sent& sent, const StoredOrder& order) {
    if (!order.campRECNFEPED.isEmpty() && sent.file.contains('-' + order.campRECNFEPED + '-')) return false;
    if (!sent.isNfe()) return order.campCODVERNFEP.isEmpty() && order.campRECNFEPED.isEmpty();
    return !order.isIssuedOrCancelled() &&
           !attemptsUnder(sent.key, order.campNUMEROPED).contains(sent.digest());
}

// As if it had just left. The authority may have any of the attempts under that number.
bool noteSending(TmanFATURPED& order, const QList<Sent>& attempts) {
    const Sent& last = attempts.last();
    TmanFATURPED noted = order;
    noted.campNUMNFPED = last.number;
    noted.campRECNFEPED = RECIBO_SEM_RESPOSTA(order.campNUMEROPED);
    noted.campDATNFEPED = last.day;
    if (last.batch) noted.campNUMLOTEPED = last.batch;
    QStringList columns{"NUMNFPED", "RECNFEPED", "DATNFEPED", "NUMLOTEPED", "DATCONTPED"};
    if (last.isNfe()) {
        noted.campSERIEPED = QString::number(TchaveNfeTRATA::SERIEdaCHAVE(last.key));
        noted.campIDENFEPED = last.key;
        noted.campPROTNFEPED.clear();
        noted.campDATCONTPED = EXTRAE_DATAdeEMISSAO(last.text);
        columns << "SERIEPED"
                << "IDENFEPED"
                << "PROTNFEPED";
    } else {
        noted.campGRANFEPED = "S";
        if (order.campSITUAPED != "S") noted.campDATCONTPED = last.day;
        columns << "GRANFEPED";
    }
    return allOrNothing([&] {
        return lockUnchanged(order) && writeOrderColumns(noted, columns) &&
               std::ranges::all_of(attempts, [&](const Sent& one) {
                   return !one.isNfe() || one.number != last.number || !isNews(one, order) ||
                          noteAttempt(noted, one.digest());
               });
    });
}

// Deleted orders had left them, but other notes have got them since.
bool takeFreeNumbers(const QList<Sent>& documents) {
    return allOrNothing([&] {
        if (!lockNoteNumbers()) return false;
        for (const Sent& sent : documents)
            if (sent.isNfe())
                (void)takeFreeNoteNumber(QString::number(TchaveNfeTRATA::SERIEdaCHAVE(sent.key)),
                                         sent.number);
        return true;
    });
}

QString listed(const char* caption, const QStringList& numbers) {
    constexpr int most = 20;
    return caption + numbers.mid(0, most).join(", ") + (numbers.size() > most ? "..." : "");
}

// Nobody would ever ask for the notes of lost orders whose answer has not been read. The next Retorno does,
// as for deleted ones. A number may have been given again: its last note counts.
QStringList leaveLostNotesBehind(const QList<Sent>& documents, const QDate& backup) {
    QMap<std::pair<int, int>, Sent> lastUnder;
    for (const Sent& sent : documents)
        if (sent.isNfe() && sent.day >= backup)
            lastUnder[{TchaveNfeTRATA::SERIEdaCHAVE(sent.key), sent.number}] = sent;
    QStringList numbers;
    const bool areLeft = allOrNothing([&] {
        return lockNoteNumbers() && std::ranges::all_of(lastUnder, [&](const Sent& sent) {
                   if (tableWithOrder(sent.order) ||
                       !LOCALIZA_NOTA_AUTORIZADA(sent.key, msgSEM_MENSAGEM).isEmpty())
                       return true;
                   StoredOrder lost;
                   lost.campNUMEROPED = sent.order;
                   lost.campIDENFEPED = sent.key;
                   lost.campNUMNFPED = sent.number;
                   lost.campSERIEPED = QString::number(TchaveNfeTRATA::SERIEdaCHAVE(sent.key));
                   numbers << QString::number(sent.number);
                   return leaveNoteBehind(lost, OrderOfNote::IsDeleted);
               });
    });
    return areLeft ? numbers : QStringList();
}

// The orders' part: what was sent for them waits for its answer, and the notes of lost ones are told.
QStringList settleOrders(const QList<Sent>& documents, const QDate& backup) {
    QMap<int, QList<Sent>> byOrder;
    for (const Sent& sent : documents) byOrder[sent.order] << sent;
    QStringList waiting, lost;
    for (const auto& [number, attempts] : byOrder.asKeyValueRange()) {
        const Sent& last = attempts.last();
        TmanFATURPED order;
        if (loadOrder(order, number)) {
            if (isFor(last, order) && isNews(last, order) && noteSending(order, attempts))
                waiting << QString::number(number);
        } else if (last.day >= backup && !tableWithOrder(number) &&
                   (!last.isNfe() || !LOCALIZA_NOTA_AUTORIZADA(last.key, msgSEM_MENSAGEM).isEmpty())) {
            lost << QString(last.isNfe() ? "NF-e %1" : "RPS %1").arg(last.number);
        }
    }
    QStringList lines;
    if (!waiting.isEmpty())
        lines << listed("Pedidos que já foram enviados depois do Backup, e aguardam o Retorno: ", waiting);
    if (!lost.isEmpty())
        lines << listed("Notas enviadas depois do Backup, cujos pedidos se perderam: ", lost);
    if (const QStringList unanswered = leaveLostNotesBehind(documents, backup); !unanswered.isEmpty())
        lines << listed(
            "Notas sem resposta de pedidos que se perderam, canceladas no próximo Retorno se autorizadas: ",
            unanswered);
    return lines;
}

}  // namespace

QStringList continueBehindSentDocuments(const QDate& backup) {
    REGISTRA("continueBehindSentDocuments");
    const CURSORESPERA wait;
    const auto isThere = [](const Table* table) {
        return !belongsToModule(*table) || files::fileExists(table->path());
    };
    Table &company = DMARQUIVOS.TBEMPREINS, &module = DMARQUIVOS.TBARQINS;
    if (!isThere(&company) || !isThere(&module)) return {};
    const OpenTables tables(Tables{&company, &module});
    if (!tables) return {};
    const Tables ofOrders = tablesOfOrderChanges();  // follows the restored settings
    znGERAL.KNFEmAMBIENTE =
        ABREFLAG(flg08NFEmAMBIENTE);  // of a company that nobody could enter it isn't loaded

    // The restored record has the day of the backup before. Some work in an earlier day than others.
    const QDate day = backup.isValid() ? backup : company.date("DTULTBACK");
    // Who has begun with real notes since is back in the tests, but they count.
    const QDate first = day.addMonths(-1);
    QList<Sent> documents = sentSince(first);
    QStringList lines;
    const auto isRealSinceBackup = [&](const Sent& sent) {
        return sent.isNfe() && sent.isReal && sent.day >= day;
    };
    if (znGERAL.KNFEmAMBIENTE == "H" && std::ranges::any_of(documents, isRealSinceBackup)) {
        znGERAL.KNFEmAMBIENTE = "P";
        lines
            << "O Backup é do tempo do ambiente de testes (Homologação). Antes de enviar notas, escolha Produção em Vários > Instalação da Empresa.";
    }
    documents.removeIf(
        [](const Sent& sent) { return sent.isReal != (AMBIENTEdaSEFAZ() == "1") && sent.isNfe(); });

    const OpenTables orders(std::ranges::all_of(ofOrders, isThere) ? ofOrders : Tables());
    const bool hasOrders = DMFATURA.TBFATURPED.isOpen();
    if (!documents.isEmpty()) {
        if (!raiseCounters(documents)) return {};
        lines << "A numeração continua depois das notas que já foram enviadas.";
        if (hasOrders && takeFreeNumbers(documents)) lines += settleOrders(documents, day);
    }
    if (const QStringList cancelled = hasOrders ? notesCancelledSince(first) : QStringList();
        !cancelled.isEmpty())
        lines << listed("Notas canceladas depois do Backup, que devem ser canceladas outra vez: ", cancelled);
    QStringList next;
    for (const auto& [caption, counter] : {std::pair("Próxima nota fiscal: ", "NUMNFNEMP"),
                                           {"Próximo RPS: ", "NUMRPSEMP"},
                                           {"Próximo recibo de locação: ", "NUMLOCEMP"},
                                           {"Próximo recibo: ", "NUMRECEMP"}})
        if (const int last = company.integer(counter)) next << caption + QString::number(last + 1);
    if (next.isEmpty()) return lines;
    return lines +
           QStringList{
               next.join(". ") + '.',
               "Se já existem notas ou recibos com números maiores, corrija-os em Vários > Instalação da Empresa, aba Formulário, antes de enviar outras."};
}
