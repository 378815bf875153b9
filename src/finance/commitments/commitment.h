// A commitment: one payable or receivable title of a supplier or customer.
//
// It is a value. Whatever may ask or tell the user something comes first; the writing then joins the
// ChangeGroup of the document that it belongs to, after the document's own records and products:
//
//   TmanCONTACOM title;
//   title.ORIGEMCOM = "F";
//   if (!title.CONTACOM_PREPVAR(fmINCLUSAO, "R")) return false;
//   title.CLIFORCOM = customer;
//   ...
//   if (!title.CONTACOM_MANUT_KMENS(fmINCLUSAO)) return false;  // for what a user has typed
//   ChangeGroup changes;
//   if (!title.CONTACOM_ATUALIZA1PARTE()) return false;
//
// Every routine opens the tables that it needs and finds closed.
#pragma once

#include <memory>

#include "finance/commitments/apportionment.h"

class Cursor;
class Table;
struct Register;
enum class TlanORIGEM;
enum class TorilctOPCAO;

// What a title costs on the day on which it is paid.
struct SettlementValue {
    double vtTOTJURCZCalculado = 0, vtTOTMULTACalculado = 0, vtVALTOTCZCalculado = 0;
};

// Fields are called as their columns.
struct TmanCONTACOM {
    QString TIPOCOMCOM;  // "P" payable, "R" receivable
    QString CLIFORCOM, REFECOM;
    QString SITUACOM = "A";  // "A" open, "T" settled, "N" written off unpaid
    QString ORIGEMCOM;       // of a new one: "F" billing, "B" fiscal books, "E" stock
    // Else one that another company has under this key is never replaced.
    bool mayBeOfAnotherCompany = false;
    QDate DATCONTCOM, campVECTOCOM, campPRELIQCOM, campDATLIQCOM, DTCONTPRX;
    QStringList KTBHISTdoCOMPROMISSO, KTBHISTdaCOBRANCA, KTBHISTdaBAIXA;

    // In reais, also where the commitment is kept in a currency
    double campVALTITCZ = 0, campVALABACZ = 0, campVALLIQCZ = 0, DESRETCOM = 0;
    double JUROSTIT = 0, KPERMULINS = 0;        // interest a month and fine, in percent
    double campJURTITCZ = 0, campVALMULCZ = 0;  // interest a day and fine
    double campCZLIQUI = 0;                     // paid, of which interest, fine and other charges:
    double campJURLIQCOM = 0, campMULLIQCOM = 0, campOUTLIQCOM = 0;

    // In its currency
    QString CODMOECOM, DATACOT, TIPOCOTCOM;
    double campVALTITMO = 0, campVALABAMO = 0, campVALLIQMO = 0, JURTITMO = 0;
    double campVALORCOT = 0;  // the quotation that was found for it; 0: none was sought

    // Classification and accounting
    QString CODVENCOM, CODFORORI, CODPRJCOM, CODTCCCOM, CODEVECOM, CODEVEBAI;
    TmanCONTARFI omanCONTARFI;  // where the value is split among apportionment codes or projects

    // Bank
    QString CODCCCCOM, CODTCOCOM, CAUCAOCOM, CODBARBOL, CODBARCOM;
    QString ORICODBAR = "D", EMIBLOQCOM = "N", EMIFICHCOM = "N";
    double NOSNUMCOM = 0;
    int NUMARQREM = 0;
    bool ISBAIXREMCOM = false, ISCOMPAGDIR = false;

    // The fiscal document and the taxes withheld from it
    QString ESPECIECOM, SERIECOM, NUMNOTACOM;
    int NUMNFECOM = 0;
    bool ISINDNFeSCOM = false;
    double campVALCONTCOM = 0;
    QString CODSERCOM, CODRETINS, CODRETIRF;
    bool ISFRETISSCOM = false, ISFRETINSCOM = false, ISFRETIRFCOM = false;
    double ALIQISSCOM = 0, INCISSCOM = 0, VRETISSCOM = 0;
    double ALIQINSCOM = 0, INCIDEINS = 0, VRETINSCOM = 0;
    double ALIQIRFCOM = 0, INCIDEIRF = 0, VRETIRFCOM = 0;
    double campALIQPISCOM = 0, campVALBASPISC = 0, campVRETPISCOM = 0;
    double campALIQFINCOM = 0, campVALBASFINC = 0, campVRETFINCOM = 0;
    double campALIQCSOCOM = 0, campVALBASCSOC = 0, campVRETCSOCOM = 0;

    // The payment of a tax
    QString CODTRIBCOM = "NN";
    QString CODBARDIG, CODPAGCOM, DIVATIVCOM, MESCOMPCOM, NUMREFDARF, PARNOTICOM, IPVADPVATC;
    QDate PERAPUCOM;
    double PERCRECCOM = 0, VALOUTRCOM = 0, campVALTRIBCOM = 0;

    bool isReceivable() const { return TIPOCOMCOM == u"R"; }

    // fmINCLUSAO: a new one of this type with the company's defaults, withholding rates included; of what was
    // set before, ORIGEMCOM, ORICODBAR, CODCCCCOM and CODTCOCOM stay. Any other mode: the record on which
    // DMCONTAS.TBCONTACOM stands. False: a table could not be opened, which was shown.
    [[nodiscard]] bool CONTACOM_PREPVAR(TfmINCALT mode, const QString& type);

    // For a form in which several are typed. After one of the same party, which was written: the next
    // reference, a month later, with the texts of that one.
    void GERACAOdoPROXIMO_COMPROMISSO(const TmanCONTACOM& former);
    // The codes that the register has for the party, or else those of `otherwise`. His table stands on him.
    void COM_DEFAULTparaPADROESdoCADASTRO(const TmanCONTACOM& otherwise);

    // Checks the fields and asks about doubtful ones; writes nothing. It completes the net value, the bar
    // code and the reais of one in a currency. A refusal is shown, or left in KMENS_GERAL, its tab in
    // vtFOLDERdoERRO.
    [[nodiscard]] bool CONTACOM_MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option = msgCOM_MENSAGEM);

    // Build the accounting entries of the accrual, or those of the settlement, which may ask the user; the
    // next writing takes them along. Not for titles of invoices, whose accrual is the invoice's. False: as
    // CONTACOM_PREPVAR.
    [[nodiscard]] bool COMPETENCIA_INTEGRACAO_COM_CONTABIL(TorilctOPCAO source);
    [[nodiscard]] bool BAIXA_INTEGRACAO_COM_CONTABIL(TorilctOPCAO source);
    // For one that is corrected without being asked about. A user may have wanted no entries.
    [[nodiscard]] bool renewAccrual();
    // Writes them alone, for whoever settles a commitment in his own ChangeGroup.
    [[nodiscard]] bool GRAVA_INTEGRACAO_COM_CONTABIL() const;

    // Writes it as an open commitment, in place of the one with its key if there is one, with history,
    // apportionment, the party's balance and his monthly totals: all or nothing, without a question.
    // DMCONTAS.TBCONTACOM stands on it then. False: the reason is in KMENS_GERAL, which is empty when the
    // user knows it already (a record in use). One that has changed since it was loaded is refused.
    [[nodiscard]] bool CONTACOM_ATUALIZA1PARTE() const;

    // The same for a settled one of the history: the record on which DMCONTAS.TBCONTAHCO stands, and its
    // correction, after which it is still settled.
    [[nodiscard]] bool CONTAHCO_PREPVAR();
    [[nodiscard]] bool CONTAHCO_ATUALIZA_MANUT() const;

    // For a payment on campDATLIQCOM, or on campPRELIQCOM while it is open. Needs no table.
    SettlementValue CALCULA_VALORdaLIQUIDACAO(const QDate& dueDate) const;
    void CALCULA_MULTAeJUROSaoDIA();
    void CALCULA_MOEDAtoREAIS(double quotation);

    // Finds the quotation of the currency for a due date, which the user confirms if wanted: campVALORCOT,
    // DATACOT and TIPOCOTCOM. Without a currency there is nothing to find. False, after a message: none.
    [[nodiscard]] bool COM_CODMOENALINHA(const QString& currency, const QDate& due,
                                         TopcCONFIRMA confirmation);

  private:
    struct Entries;
    bool prepare(const Cursor* record, const QString& type);
    void takeDefaults(const QString& type);
    void load(const Cursor& record);
    QString objectionToReplacing(const Table& record, bool exists) const;
    bool writeInto(const Register& place) const;
    bool buildEntries(std::shared_ptr<const Entries>& built, TlanORIGEM origin, TorilctOPCAO source) const;

    QStringList m_loaded;  // the record as it was loaded, column by column
    std::shared_ptr<const Entries> m_accrual, m_settlement;
};

// Whether an open, settled or suspended commitment has this key: the reason is in KMENS_GERAL then, and
// `origin` is its ORIGEMCOM.
bool VALIDA_EXISTENCIAdoCOMPROMISSO(const QString& party, const QString& reference,
                                    QString* origin = nullptr);

// Whether the company demands the accounting event of the accrual, and that of the settlement.
bool ISEVECTBCOMINS();
bool ISEVECTBBAIINS();
