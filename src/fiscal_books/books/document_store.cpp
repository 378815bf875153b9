#include "fiscal_books/books/document_store.h"

#include <QTime>

#include "finance/commitments/document_payables.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/document_columns.h"
#include "fiscal_books/books/document_lines.h"
#include "fiscal_books/books/purchases.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "nfe_model/xml_store.h"
#include "platform/files/station_lock.h"
#include "platform/tables/change_group.h"

using namespace TznOBRVCL;

namespace {

Table& documents = DMLIVROS.TBLIVRODOC;

QString identificationOf(const TmanLIVRODOC& document) {
    return "\r\nNúmero do documento: " + document.NUMNOTADOC +
           "\r\nData do documento: " + DTOC(document.DATCONTDOC);
}

void showStepInTestMode(const QString& step) {
    if (znGERAL.KISMODOTESTE) tellAfterwards(step);
}

bool isServiceNote(const QString& species) {
    return IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO(species, consNAO_CONSIDERA_RECIBO);
}

// Whoever has typed a service note may have called it an NFS-e, which billing knows as the RPS that it has
// issued.
bool isTypedServiceNote(const TmanLIVRODOC& note) {
    return isServiceNote(note.ESPECIEDOC) && isServiceNote(documents.text("ESPECIEDOC")) &&
           documents.number("VALCONTDOC") == note.VALCONTDOC && ABREFLAG(flg04ORIGEMDOC) != "F";
}

// Numbers repeat: in other series, in notes of services, in those of every supplier, and in other companies.
bool standsOn(const TmanLIVRODOC& document) {
    const bool isOfKind = documents.text("ESPECIEDOC") == document.ESPECIEDOC.trimmed() &&
                          documents.text("SERIEDOC").trimmed() == document.SERIEDOC.trimmed();
    return documents.text("TIPONFDOC") == document.TIPONFDOC && (isOfKind || isTypedServiceNote(document)) &&
           documents.text("CLIFORDOC") == document.CLIFORDOC && DocumentsOfCompany().has(documents);
}

QStringList spellingsOf(const QString& number) {
    QStringList spellings = placesOfNote(number);
    if (const uint value = number.toUInt())
        for (const int width : {0, 6, 7, 8, 9}) spellings << QString("%1").arg(value, width, 10, QChar('0'));
    return spellings;
}

const char* const kNotNamed = "NÃO FOI INFORMADO O DOCUMENTO FISCAL A SER LOCALIZADO.";

bool isNamed(const TmanLIVRODOC& document) {
    return !document.NUMNOTADOC.trimmed().isEmpty() && document.DATCONTDOC.isValid();
}

bool changeInMonthOf(const TmanLIVRODOC& document, const std::function<bool()>& work) {
    if (!isNamed(document)) return MENS_DBSEEK(kNotNamed, msgSEM_MENSAGEM);
    const TabrfecLIVRODOC book(document.DATCONTDOC.month(), msgSEM_MENSAGEM);
    if (!book)
        return MENS_DBSEEK(
            "O SISTEMA NÃO CONSEGUIU ABRIR O CADASTRO DE DOCUMENTOS FISCAIS SOLICITADO. VERIFIQUE." +
                identificationOf(document),
            msgSEM_MENSAGEM);
    KMENS_GERAL.clear();
    ChangeGroup changes;
    if (!work()) return false;
    changes.commit();
    return true;
}

// The work gets the document with its number spelt as it is stored, and the table stands on it, locked.
bool changeStored(TmanLIVRODOC document, const std::function<bool(const TmanLIVRODOC&)>& work) {
    return changeInMonthOf(document, [&] {
        if (!LIVRODOC_DBSEEK(document, msgSEM_MENSAGEM) || !holdRecord(documents)) return false;
        document.NUMNOTADOC = documents.text("NUMNOTADOC");
        return work(document);
    });
}

// Writing

// A figure that is too wide for its column must not keep a note out of the books.
void fitVolumes(TmanLIVRODOC& document) {
    constexpr double kLimit = 1e8;
    if (std::max({document.campPESOBRUDOC, document.campPESOLIQDOC, 1.0 * document.campPACQTDEDOC}) < kLimit)
        return;
    while (document.campPESOBRUDOC >= kLimit) document.campPESOBRUDOC /= 10;
    while (document.campPESOLIQDOC >= kLimit) document.campPESOLIQDOC /= 10;
    while (document.campPACQTDEDOC >= kLimit)
        document.campPACQTDEDOC = INTEIRO_TRUNCA(document.campPACQTDEDOC);
    tellAfterwards(
        "PESO OU QUANTIDADE DE VOLUMES NÃO CABE NO CADASTRO DE DOCUMENTOS FISCAIS E FOI REDUZIDO. VERIFIQUE." +
        identificationOf(document));
}

// The bases of PIS and COFINS have narrower columns than the values that they come from.
void fitContributionBases(TmanLIVRODOC& document) {
    constexpr double kLimit = 1e7;
    QList<double*> bases{&document.INCPISCDOC, &document.INCFINCDOC};
    for (TKTBMERSERePRO& item : document.KTBMERSERePRO) bases << &item.MER_INCPISCMER << &item.MER_INCFINCMER;
    bases.removeIf([](const double* base) { return *base < kLimit; });
    if (bases.isEmpty()) return;
    for (double* base : std::as_const(bases)) *base = 0;
    tellAfterwards(
        "BASE DE CÁLCULO DO PIS/COFINS NÃO CABE NO CADASTRO DE DOCUMENTOS FISCAIS E FICOU EM BRANCO. VERIFIQUE." +
        identificationOf(document));
}

// The books' own module empties a month before its next year. Said once, with the first document that follows
// those of another year.
void warnOfAnotherYear(const TmanLIVRODOC& document) {
    const auto newest = cursorBy(documents, {});
    if (!newest->last() || newest->date("DATCONTDOC").year() == document.DATCONTDOC.year()) return;
    tellAfterwards("O CADASTRO DE DOCUMENTOS FISCAIS DESTE MÊS CONTÉM DOCUMENTOS DE OUTRO ANO (" +
                   DTOC(newest->date("DATCONTDOC")) +
                   "). VERIFIQUE A MUDANÇA DE EXERCÍCIO NA ESCRITA FISCAL." + identificationOf(document));
}

// On one day billing may give the same number to goods and to a service, in two series, or in two companies, and the
// key holds nothing else. The later note then stands under its number with more zeros.
void takeFreePlace(TmanLIVRODOC& note) {
    QString free;
    for (const QString& number : placesOfNote(note.NUMNOTADOC)) {
        const bool isTaken = seekByKey(documents, {number, note.DATACLAS()});
        if (isTaken && standsOn(note)) {
            note.NUMNOTADOC = number;
            return;
        }
        if (!isTaken && free.isEmpty()) free = number;
    }
    // Somebody may have typed it by now, who spells the number of an NFS-e otherwise.
    for (const QString& number : spellingsOf(note.NUMNOTADOC))
        if (seekByKey(documents, {number, note.DATACLAS()}) && standsOn(note) &&
            ABREFLAG(flg04ORIGEMDOC) != "F") {
            note.NUMNOTADOC = number;
            return;
        }
    if (!free.isEmpty()) note.NUMNOTADOC = free;
}

// Who has typed it has posted it under that number, too, and types another one.
bool refuseTakenKey(TmanLIVRODOC document) {
    KMENS_GERAL =
        "JÁ EXISTE OUTRO DOCUMENTO FISCAL COM O MESMO NÚMERO E A MESMA DATA. VERIFIQUE NA ESCRITA FISCAL." +
        identificationOf(document) +
        QString("\r\nJá cadastrado: tipo %1, modelo %2, série %3, cliente/fornecedor %4")
            .arg(documents.text("TIPONFDOC"), documents.text("ESPECIEDOC"), documents.text("SERIEDOC"),
                 documents.text("CLIFORDOC"));
    const QString taken = document.NUMNOTADOC;
    takeFreePlace(document);
    if (document.NUMNOTADOC != taken)
        KMENS_GERAL += "\r\nSe não for o mesmo documento, informe o número assim: " + document.NUMNOTADOC;
    return false;
}

bool writeWhole(TmanLIVRODOC document, const QString& origin) {
    // Companies with common books may issue notes of one number at the same instant, and each find the same
    // place free. Whoever waits in vain for his turn goes on without it.
    constexpr int patience = 5000;
    std::optional<StationLock> turn;
    // Others have posted to stock and accounting under their number as it is.
    if (origin == "F") {
        turn.emplace(documents.path() + ".LUGAR", patience);
        takeFreePlace(document);
    }
    const bool isStored = seekByKey(documents, {document.NUMNOTADOC, document.DATACLAS()});
    if (isStored && !standsOn(document)) return refuseTakenKey(document);
    if (!isStored) warnOfAnotherYear(document);
    fitVolumes(document);
    fitContributionBases(document);

    // A note that billing writes again was issued to its customer as he was then.
    const QString former = isStored && origin == "F" ? documents.text("SEQCODDOC") : QString();
    TmanCONTAAFI& party = document.omanCONTAAFI;
    if ((former.isEmpty() && !party.GRAVACAOdoARQUIVO_FISCAL(document.TIPONFDOC, document.CLIFORDOC,
                                                             document.DATCONTDOC, document.SEQCODDOC)) ||
        !editStamped(documents, isStored))
        return false;
    document.SEQCODDOC = former.isEmpty() ? party.campSEQCODAFI : former;
    if (!isStored) {
        documents.set("NUMNOTADOC", document.NUMNOTADOC);
        documents.set("DATACLAS", document.DATACLAS());
        documents.set("HORAINC", QTime::currentTime().toString("hh:mm:ss"));
        setFlags(documents, "FLAG_DOC", withFlag({}, flg04ORIGEMDOC, origin));
    }
    const bool writesLetter = !isStored || document.NUMEVECCED != 0 || !document.KTBDESCRCCEDOC.isEmpty();
    writeDocumentColumns(documents, document);
    if (writesLetter) writeLetterColumns(documents, document);
    documents.post();
    turn.reset();

    showStepInTestMode("LIVRODOC_ATUALIZA_MANUT: Vai gravar cntTIPREGOBS_MOTIVOdoCANCELAMENTO");
    for (const BookText& text : {obsCANCELAMENTO, obsFISCO, obsEMPRESA})
        if (!LIVROOBS_GRAVAITEM(document, text)) return false;
    if ((writesLetter && !LIVROOBS_GRAVAITEM(document, obsCARTAdeCORRECAO)) || !LIVROMER_GRAVAITEM(document))
        return false;
    showStepInTestMode("LIVRODOC_ATUALIZA_MANUT: Acabou de gravar o documento");
    return true;
}

// Deleting

// A file is no part of a group of changes: it moves once the document has gone for good.
void moveXmlOfDeleted(const TmanLIVRODOC& document) {
    const TabrfecLIVRODOC book(document.DATCONTDOC.month(), msgSEM_MENSAGEM);
    if (!book || LIVRODOC_DBSEEK(document, msgSEM_MENSAGEM)) return;
    const QString file = TznxmlTRATA::LOCALIZA_XMLnoDIRETORIOdeLIDOS(document.IDENFEDOC, "nfeProc",
                                                                     document.DATCONTDOC, msgSEM_MENSAGEM);
    if (file.isEmpty()) return;
    const QString folder = TznxmlTRATA::GERACAOdeNOMEdoDIRETORIOparaXML(
        TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, document.DATCONTDOC), tpdirEXCLUIDOpeloFISCAL,
        tpdirCOMcriacaodoDIRETORIO);
    if (!folder.isEmpty() &&
        OBR_COPIAARQ(file, folder + '\\' + ARQUIVO_TRATAMENTOdoNOME(file, dirTIRAARQUIVO), msgCOM_MENSAGEM))
        OBR_DELETEARQ(file);
}

bool removeCurrent() {
    const TmanLIVRODOC stored = LIVRODOC_PREPVAR();
    if (!takeBackPurchase(stored) ||
        !LGER_CONTBLOG_EXCLUSAO(lanLIVROS_DOC_FISCAL, documents, msgSEM_MENSAGEM) || !removeLinesOf(stored) ||
        !removeRecord(documents))
        return false;
    GRAVALOG(eventoEXCLUSAO, "Doc:" + stored.NUMNOTADOC + "|" + DTOC(stored.DATCONTDOC));
    if (stored.ORIGEMDOC == "X" && !stored.IDENFEDOC.isEmpty())
        ChangeGroup::afterwards([stored] {
            const QString reason = KMENS_GERAL;  // of a caller whose group has failed
            moveXmlOfDeleted(stored);
            KMENS_GERAL = reason;
        });
    return true;
}

}  // namespace

QStringList placesOfNote(const QString& number) {
    constexpr int width = 15;
    QStringList places;
    for (const int zeros : {0, 1, 4, 5, 8, 9})
        if (number.size() + zeros <= width) places << QString(zeros, '0') + number;
    return places;
}

TmanLIVRODOC LIVRODOC_PREPVAR(TsaimerCONTEUDO content) {
    TmanLIVRODOC document;
    readDocumentColumns(documents, document);
    for (const BookText& text : {obsFISCO, obsEMPRESA, obsCANCELAMENTO, obsCARTAdeCORRECAO})
        LIVROOBS_LEITEM(document, text);
    document.omanCONTAAFI.RECUPERACAOdoARQUIVO_FISCAL(document.TIPONFDOC, document.CLIFORDOC,
                                                      document.SEQCODDOC);

    LIVROMER_LEITEM(document);
    document.hasSummaryItem = document.KTBMERSERePRO.isEmpty() && content == saimerCOM_CRIACAO_PRODUTO;
    if (document.hasSummaryItem) document.KTBMERSERePRO << document.summaryItem();
    document.APURA_VALOR_CONTABILdoPRODUTO();

    if (znGERAL.IS_I_CONTAS && document.TOTPARDOC > 0)
        document.omanTBPARCCONTAS =
            LEITURAdasPARCELASdoCONTASaPAGAR(document.CLIFORDOC, document.PREFCOMDOC, document.TOTPARDOC)
                .value_or(TmanTBPARCELAS());
    return document;
}

bool LIVRODOC_DBSEEK(const TmanLIVRODOC& document, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (!isNamed(document)) return mandatory != tpinfOBRIGATORIO || MENS_DBSEEK(kNotNamed, option);
    for (const QString& number : spellingsOf(document.NUMNOTADOC))
        if (seekByKey(documents, {number, document.DATACLAS()}) && standsOn(document)) return true;
    return MENS_DBSEEK(
        "O DOCUMENTO FISCAL ABAIXO NÃO FOI LOCALIZADO NO CADASTRO DE DOCUMENTOS FISCAIS (LIVROS). VERIFIQUE." +
            identificationOf(document),
        option);
}

bool LIVRODOC_ATUALIZA_MANUT(const TmanLIVRODOC& document, const QString& origin) {
    REGISTRA("LIVRODOC_ATUALIZA_MANUT: " + document.NUMNOTADOC);
    showStepInTestMode("Entrou em: LIVRODOC_ATUALIZA_MANUT");
    return changeInMonthOf(document, [&] { return writeWhole(document, origin); });
}

bool LIVRODOC_GRAVA_CANCELAMENTO(const TmanLIVRODOC& document) {
    REGISTRA("LIVRODOC_GRAVA_CANCELAMENTO: " + document.NUMNOTADOC);
    return changeStored(document, [](const TmanLIVRODOC& cancelled) {
        if (!LOCK_REG(documents)) return false;
        writeCancellationColumns(documents, cancelled);
        documents.set("QUEMCAN", znGERAL.CODIGOUSU);
        documents.post();
        return LIVROOBS_GRAVAITEM(cancelled, obsCANCELAMENTO);
    });
}

bool LIVRODOC_GRAVA_CARTAdeCORRECAO(const TmanLIVRODOC& document) {
    REGISTRA("LIVRODOC_GRAVA_CARTAdeCORRECAO: " + document.NUMNOTADOC);
    return changeStored(document, [](const TmanLIVRODOC& corrected) {
        if (!LOCK_REG(documents)) return false;
        writeLetterColumns(documents, corrected);
        documents.post();
        return LIVROOBS_GRAVAITEM(corrected, obsCARTAdeCORRECAO);
    });
}

bool LIVRODOC_FINALIZAEXCLUSAO(const TmanLIVRODOC& document) {
    REGISTRA("LIVRODOC_FINALIZAEXCLUSAO: " + document.NUMNOTADOC);
    return changeStored(document, [](const TmanLIVRODOC&) { return removeCurrent(); });
}
