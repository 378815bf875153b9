// The accounting entries of a document. Its event says which accounts and history each kind of value takes;
// the log, CONTBLOG, remembers them by document; CONTBINT hands them over to the accounting module.
//
//   TznlogCONTABIL entries(lanCOMPROMISSO_COMPETENCIA);
//   entries.CODIGOdoEVENTO_CONTABIL = event;
//   entries.CHAVESIST = CHAVEdoCOMPROMISSO(lanCOMPROMISSO_COMPETENCIA, "R", customer, reference);
//   entries.INF_VALORLAN(valOPERA) = total;
//   if (!entries.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO()) return false;  // may ask; writes nothing
//   ChangeGroup changes;
//   ...
//   if (!entries.LLAN_GRAVA_INTEGRACAO_CONTABIL(msgSEM_MENSAGEM)) return false;  // writes; asks nothing
//
// Everything here opens the tables that it needs, and has nothing to do unless accounting is local. Each
// routine that writes does all or nothing, alone or inside its caller's ChangeGroup. When it fails the reason
// is in KMENS_GERAL; inside a group pass msgSEM_MENSAGEM and show it after the group has ended.
#pragma once

#include <QDate>
#include <QStringList>
#include <array>

#include "framework/state/options.h"

class Cursor;

enum class TlanORIGEM {
    lanATIVO_FIXO,
    lanESTOQUE,
    lanFATURAMENTO,
    lanLIVROS_DOC_FISCAL,
    lanLIVROS_CTE_FISCAL,
    lanCOMPROMISSO_COMPETENCIA,
    lanCOMPROMISSO_BAIXA,
    lanCTB_ABREeFECHA,
    lanCTB_ARQUIVO_EXTERNO
};
using enum TlanORIGEM;

// Whether the lines that the event marks for it are shown to the user.
enum class TorilctOPCAO { orilctLEITURA_ARQUIVO, orilctDIGITACAO };
using enum TorilctOPCAO;

// The kinds of value that a document can have; places in KTBEVENTOS and among the lines of a set.
enum TvalorCONTABIL {
    valOPERA,
    valIPIOP,
    valICMOP,
    valICMST,
    valPISNC,
    valFINNC,
    valIRFRT,
    valINSRT,
    valISSRT,
    valPISRT,
    valFINRT,
    valCSORT,
    valMULJU,
    valABATI,
    valTOTMT,
    valTOTSR,
    valLIQUI,
    valICMBC,
    valRT135,
    valJUROC,
    valOUTEN,
    valISSOP
};
constexpr int KTOTALdeVALORES_CONTABEIS = valISSOP + 1;

struct TKTBEVENTOS {
    const char* INF_CODLACTODET;  // "OPERA"
    const char* INF_NOMEIMP;      // "a) Valor Total da Nota"
};
extern const std::array<TKTBEVENTOS, KTOTALdeVALORES_CONTABEIS> KTBEVENTOS;
// By its code or its name; what is neither counts as valOPERA.
TvalorCONTABIL ITC_TRTBEVENTOS(const QString& codeOrName);

// The company's own account, for parties that have none; CONTAINS is open.
enum class DefaultAccount { Customers, Suppliers, Revenue, Expense };
QString accountOfCompany(DefaultAccount account);

// A party's own. Companies may have their parties in common, and charts of their own: what this one lacks is none.
QString accountOfParty(const Cursor& party, const char* column);

// One entry in preparation, or as the log has it.
struct TKTBLACTOCONTABIL {
    QString PL1_CODCENDEB, PL1_CODCENCRE;
    QString PL1_CONTAdeDEBITO, PL1_CONTAdeCREDITO;
    QDate PL1_DATCONTLAN;
    double PL1_VALORLAN = 0;
    QString PL1_EXCLUSIVO;
    QStringList PL1_TBHISTdoLANCAMENTO;
    QString PL1_CHAVEGER, PL1_CHAVESIST;  // of one that was read from the log: its keys in CONTBINT and there
    // What the user may type; date and history he then has to.
    bool PL1_IStemCONTAD = true, PL1_IStemCONTAC = true, PL1_IStemDATCONTLAN = false, PL1_IStemHIST = true;
    bool PL1_ISCONFDET = false;  // is shown to him
    QString PL1_TITCAB;
    bool PL1_ISTEMLACTO = false;           // the event or the log has it
    TfmINCALT PL1_FLAGALT = fmINICIALIZA;  // fmALTERACAO: to be written; fmEXCLUSAO: to be removed
};

// The entries of one document, as a value.
class TznlogCONTABIL {
  public:
    explicit TznlogCONTABIL(TlanORIGEM origin) : FUNCORIGEM(origin) {}

    TlanORIGEM FUNCORIGEM;
    QString CODIGOdoEVENTO_CONTABIL;  // without one that exists there are no entries
    // The document's key, see below. One that gets its number only when it is written may set it then.
    QString CHAVESIST;
    QString TITCHAVEORIGEM;  // "Pedido:     123 / 05/03/2026", for the user
    QString COMPLHIST;       // takes the place of the complement symbol in the first line of each history
    QString CODCEN;          // for accounts that need a cost centre
    QDate DATCONTLAN;
    TorilctOPCAO ORIGEMLACTO = orilctDIGITACAO;
    // What is logged for the document counts before its event, unless the caller is going to remove it
    // (LGER_CONTBLOG_EXCLUSAO) before he writes this set.
    bool ISSUBSTITUI_ANTERIORES = false;
    bool wasMadeWithoutUser = false;  // nobody has confirmed what is logged
    // For the wildcard accounts and the placeholders of histories; as their tables have them, uncut.
    QString KCONTAdefaultCLIENTE, KCONTAdefaultFORNECEDOR, KCONTAdefaultDESPESA, KCONTAdefaultRECEITA,
        KCONTAdefaultBANCO;
    QString KHISTORICOdefaultFORNECEDOR, KHISTORICOdefaultCLIENTE, KHISTORICOdefaultCOMPROMISSO,
        KHISTORICOdefaultBAIXA;
    // Those of a customer, on whom the cursor stands.
    void takeCustomer(const Cursor& customer);
    double& INF_VALORLAN(TvalorCONTABIL kind) { return m_values[kind]; }

    // Builds the lines and lets the user confirm those that need it. False, after a message: a table is not
    // available. A user who rejects the entries leaves a set whose writing removes the logged ones.
    [[nodiscard]] bool LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO();

    // Writes the prepared lines into the log alone, ...
    [[nodiscard]] bool LLAN_CONTBLOG_GRAVA(TmsgOPCAO option = msgCOM_MENSAGEM) const;
    // ... or into the log and the integration file, with the letter of their origin.
    [[nodiscard]] bool LLAN_GRAVA_INTEGRACAO_CONTABIL(TmsgOPCAO option = msgCOM_MENSAGEM) const;

    // Gives a logged line the accounts that it lacks, as event and defaults have them now; CONTBDET is open.
    // Where the event lets the user confirm the line, he may have left one out.
    void completeLogged(TKTBLACTOCONTABIL& line) const;

    std::array<TKTBLACTOCONTABIL, KTOTALdeVALORES_CONTABEIS> KTBLACTOCONTABIL;

  private:
    void LLAN_CONTBLOG_LEITEM();
    void complete(TKTBLACTOCONTABIL& line) const;
    QString ITC_TROCA_CONTA_CURINGA(const QString& account) const;
    void LLAN_COMPLEMENTA_HISTORICOdaLINHA(QStringList& history) const;
    bool confirm();

    std::array<double, KTOTALdeVALORES_CONTABEIS> m_values{};
};

// The keys of documents. Several companies may have one log.
QString CHAVEdoPEDIDO(int number);  // of this company
QString CHAVEdoCOMPROMISSO(TlanORIGEM origin, const QString& type, const QString& party,
                           const QString& reference);
// Each of its sets has five more characters: its CFOP or service.
QString CHAVEdoDOCUMENTO_FISCAL(const QString& number, const QString& classification, const QString& company);
// Of the record on which a table of such documents stands; empty for origins that have no documents.
QString ITC_GERACHAVEdaORIGEM(TlanORIGEM origin, const Cursor& document);

// An order has become an invoice: what was logged when it was saved gets its date and number, the accounts
// that were missing then, and goes to the integration file. Doing it again changes nothing, or puts back what
// has gone from there.
[[nodiscard]] bool CONTABILIZA_NOTA_EMITIDA(int order, const QDate& date, const QString& invoiceNumber,
                                            TmsgOPCAO option = msgCOM_MENSAGEM);

struct EntryRemoval {
    bool isDone = false;
    bool ISTEVE_EXCLUSAOdeLACTO_CONTABIL = false;  // some had been handed over already
    explicit operator bool() const { return isDone; }
};
// Removes the entries of a document from the log and from wherever they have gone: the integration file, or
// their month's file and the balances. With remote accounting there is only the log.
[[nodiscard]] EntryRemoval LGER_CONTBLOG_EXCLUSAO(TlanORIGEM origin, const QString& documentKey,
                                                  TmsgOPCAO option = msgCOM_MENSAGEM);
[[nodiscard]] EntryRemoval LGER_CONTBLOG_EXCLUSAO(TlanORIGEM origin, const Cursor& document,
                                                  TmsgOPCAO option = msgCOM_MENSAGEM);

// Files what is logged for this company's orders under the code that it has now, in place of a former one or of none,
// as older versions wrote it. False, after a message: not all of it.
[[nodiscard]] bool carryEntriesOfOrders(const QString& formerCompany, bool isLogShared);

// Files what is logged for a document of the books under another key, which its company's code has changed.
[[nodiscard]] bool carryEntriesOfDocument(const QString& formerKey, const QString& key);

// Forgets which entries a document has; they stay in the books.
[[nodiscard]] bool clearEntryLog(TlanORIGEM origin, const QString& documentKey);

// The logged entries of a document, in the log's order.
QList<TKTBLACTOCONTABIL> LMAX_CONTBLOG_LEITEM(TlanORIGEM origin, const QString& documentKey);

// The place among them of the entry of that kind; the first one when there is none.
int ITC_IDENTIFICAumLACTO_CONTABIL(const QList<TKTBLACTOCONTABIL>& lines, TvalorCONTABIL kind);

// "D": only a debit account, "C": only a credit account, "2": both, "N": neither.
QString ITC_IDENTIFICA_TIPLANCON(const QString& debit, const QString& credit);
// The letter in ORIGEMLAN in words.
QString ITC_TRORIGEMLAN(const QString& letter);
QString ITC_TRFUNCORIGEM(TlanORIGEM origin);
