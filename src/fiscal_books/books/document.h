// A document of the fiscal books with its items and texts: a plain value. document_store.h reads and writes
// it.
#pragma once

#include <QDate>
#include <QStringList>

#include "framework/codes/instalments.h"
#include "parties/fiscal_history.h"

// Fields are named after the columns of the items table.
struct TKTBMERSERePRO {
    int MER_NUMMATMER = 0;  // as it was read; items are written under the number of their place
    bool MER_ISMOVESTMER = true, MER_ISRESSICMMER = false;  // moves stock; its ICMS is reimbursed
    QString MER_CODMATMER, MER_CODTDEMER = "01", MER_CODUNIMER, MER_CODFISMER, MER_HISTOPEMER;
    QString MER_CODANEMER, MER_CODBARMER, MER_CODNCMMER, MER_CODCESTMER, MER_CODNVEMER, MER_NUMFCIMER;
    double MER_PERCFCIMER = 0;
    QString MER_NUMPCOMER;  // the purchase order, and the item in it
    int MER_ITEMPCOMER = 0;

    double MER_QTDITEMER = 0, MER_CUSUNIMER = 0, MER_UNITRIMER = 0, MER_VALITEMER = 0, MER_VALCONTMER = 0;
    double MER_VALDESCMER = 0, MER_VALDCOMMER = 0, MER_VALZICMMER = 0, MER_VALZIPIMER = 0;
    double MER_VALFRETMER = 0, MER_VALOUTRMER = 0, MER_VALSEGUMER = 0;
    double MER_FATORdeCORRECAO = 0;  // units of the stock in one of the document; not stored

    // ICMS: own, between states, by substitution
    QString MER_CSTICMMER, MER_CSOSNMER;
    double MER_ALIQICMMER_AliquotaPropria = 0, MER_INCICMMER = 0, MER_ISEICMMER = 0, MER_OUTICMMER = 0;
    double MER_PREDICMMER = 0, MER_VALICMMER = 0, MER_VALCREICMM = 0;
    double MER_AICMUFDMER_AliquotaInterna = 0, MER_BICMUFDMER = 0, MER_PICMFCPMER = 0, MER_PICMPRVMER = 0;
    double MER_VICMFCPMER = 0, MER_VICMUFDMER = 0, MER_VICMUFRMER = 0;
    QString MER_TIPSTRCMER;
    double MER_INCSTRMER = 0, MER_STRPERMER_IVAdoST = 0, MER_VALSTRMER = 0;

    // IPI, and what of it comes back with returned goods
    QString MER_CSTIPIMER, MER_CENQIPIMER;
    double MER_ALIQIPIMER = 0, MER_INCIPIMER = 0, MER_ISEIPIMER = 0, MER_OUTIPIMER = 0, MER_NAOCREIPIM = 0;
    double MER_VALIPIMER = 0, MER_VDEVIPIMER = 0;
    int MER_PDEVMATMER = 0;

    // PIS and COFINS
    QString MER_CSTPISMER, MER_TIPPISCMER, MER_CSTFINMER, MER_TIPFINCMER;
    double MER_ALIPISCMER = 0, MER_INCPISCMER = 0, MER_VALPISCMER = 0;
    double MER_ALIFINCMER = 0, MER_INCFINCMER = 0, MER_VALFINCMER = 0;

    // Imports
    double MER_VALBASIMPR = 0, MER_VALIMPIMPR = 0, MER_VALIOFIMPR = 0, MER_VALSISCOMR = 0;
    int MER_NUMADICMER = 0, MER_SEQADICMER = 0;

    QString MER_CODFIS_AJUSTADO_4() const { return MER_CODFISMER.left(1) + MER_CODFISMER.mid(2, 3); }
    double expenses() const { return MER_VALFRETMER + MER_VALSEGUMER + MER_VALOUTRMER; }
};

// Fields are named after the columns, which schema/LIVRODOC.txt explains.
struct TmanLIVRODOC {
    TmanLIVRODOC();  // a new, regular document of the company in use

    // Number and day are its key. Direction, species, series and party tell it from others with that key.
    QString NUMNOTADOC;
    QDate DATCONTDOC;
    QString TIPONFDOC = "S";  // "S" exit, the party is a customer; "E" entry, a supplier
    QString ESPECIEDOC, SERIEDOC, CLIFORDOC;

    QString SITUADOC = "S";  // "S" regular, "C" cancelled, "D" denied, "I" number voided
    QString ORIGEMDOC;       // as it was read: see LIVRODOC_TRORIGEMDOC
    QDate DATAEMIDOC;
    QString CODEMPDOC, CODCENDOC, CODFISDOC, MATBASFATD, NATBCREDOC, REGITRIDOC, CGCDOC, NRSATDOC;
    QString MEIOPAGDOC = "99", INDPRESDOC = "9";
    bool ISDOCEXCECAO = false, ISFLGNOTDNF = false;
    bool ISNFPROPRDOC = false;  // an entry for which the company itself has issued the note

    // The party as it was when the document was written. A party that is in no register is recorded with
    // these data.
    QString SEQCODDOC;
    TmanCONTAAFI omanCONTAAFI;

    // Totals
    double VALCONTDOC = 0, VALDESCDOC = 0, VALLIQDOC = 0, VALZICMDOC = 0, VALZIPIDOC = 0, TRIBTOTDOC = 0;
    double campDESPACEDOC = 0, campVALFREDOC = 0, campVALOUTDOC = 0, campVALSEGDOC = 0;

    // Transport
    QString campCODFRETDOC = "9", campTPTRANSDOC = "0", campCODTRANDOC, campPLACADOC, campESTPLACDOC;
    QString campPACESPEDOC, campPACMARCDOC, campPACNUMEDOC;
    int campPACQTDEDOC = 0;
    double campPESOBRUDOC = 0, campPESOLIQDOC = 0;

    // Taxes of the goods
    double ALIQICMDOC = 0, INCICMDOC = 0, ISEICMDOC = 0, OUTICMDOC = 0, VALICMDOC = 0;
    double VICMFCPDOC = 0, VICMUFDDOC = 0, VICMUFRDOC = 0, INCSTRDOC = 0, VALSTRDOC = 0;
    double ALISIMCDOC = 0, VALCREICMD = 0;
    QString INSSUBTDOC;
    double ALIQIPIDOC = 0, INCIPIDOC = 0, ISEIPIDOC = 0, OUTIPIDOC = 0, NAOCREIPI = 0, VALIPIDOC = 0;
    double VDEVIPIDOC = 0;
    QString CSTPISDOC, CSTFINDOC;
    double ALIPISCDOC = 0, INCPISCDOC = 0, VALPISCDOC = 0, ALIFINCDOC = 0, INCFINCDOC = 0, VALFINCDOC = 0;

    // Services and withholdings
    QString CODSERDOC, CODVERNFES, MUNPREDOC, CODRETINS, CODRETIRF;
    QDate DPRESERDOC;
    bool ISFRETISSDOC = false, ISFRETINSDOC = false, ISFRETIRFDOC = false;
    double ALIQISSDOC = 0, INCISSDOC = 0, VALISSDOC = 0, VALMATISS = 0, VALSUBISS = 0;
    double ALIQINSDOC = 0, INCIDEINS = 0, VRETINSDOC = 0, ALIQIRFDOC = 0, INCIDEIRF = 0, VRETIRFDOC = 0;
    double VALBASPISD = 0, VRETPISDOC = 0, VALBASFIND = 0, VRETFINDOC = 0, VALBASCSOD = 0, VRETCSODOC = 0;

    // Import and export
    QString campTDOCIMPDOC = "0", campNDOCIMPDOC, campDRAWBACDOC, campESTEXTDOC, campLOCEXTDOC;
    QDate campDTREGDIDOC, campDATEXTDOC;
    double campVALBASIMPD = 0, campVALIMPIMPD = 0, campVALIOFIMPD = 0, campVALSISCOMD = 0;
    double campVALPISIMPD = 0, campVALFINIMPD = 0;

    // Printed forms, and the note that this one refers to
    QString CODAIDFDOC;
    int FORINIDOC = 0, FORFINDOC = 0;
    QString FINANFEDOC = "N", NFREFEDOC;
    QDate DTREFEDOC;

    // Authorisation, cancellation, and the last correction letter
    QString IDENFEDOC, PROTNFEDOC, PROTNFECAN, PROTNFECCE;
    QDate DATACANDOC, DATCCEDOC;
    int NUMEVECCED = 0;

    // Of a purchase: its order, and its payables
    int NUMPEDDOC = 0, TOTPARDOC = 0;
    QString PREFCOMDOC;
    TmanTBPARCELAS omanTBPARCCONTAS;

    QList<TKTBMERSERePRO> KTBMERSERePRO;
    bool hasSummaryItem = false;  // none is stored: the only one was made of the document's totals
    // Lines of 40 characters: remarks for the treasury and of the company, why it was cancelled, the letter.
    QStringList KTBOBSDOCFISCO, KTBOBSDOCEMPRESA, KTBDESCRCANDOC, KTBDESCRCCEDOC;

    QString DATACLAS() const;  // the day as the keys have it: "C4046" is 15/02/2024
    double TOTVALITEMER() const;
    bool isEntry() const { return TIPONFDOC == "E"; }
    bool IDENTIFICA_NOTAdoPROPRIO_EMITENTE() const { return TIPONFDOC == "S" || ISNFPROPRDOC; }

    // The place of the first item with that number, or that product; -1 when there is none.
    int MER_PESQUISA_PRODUTOnaTABELAporITEM(int number) const;
    int MER_PESQUISA_PRODUTOnaTABELAporCODIGO(const QString& product) const;
    // Gives an accounting value to the items that have none; the last takes the rest of the document's.
    void APURA_VALOR_CONTABILdoPRODUTO();
    TKTBMERSERePRO summaryItem() const;
};

// Where a document has come from: "D" typed, "A" and "X" read from files, "F" from billing, "Z" independent.
QString LIVRODOC_TRORIGEMDOC(const QString& code);
QString codeOfOrigin(int place);  // in this list

enum class TconsRECIBO { consCONSIDERA_RECIBO, consNAO_CONSIDERA_RECIBO };
using enum TconsRECIBO;
bool IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO(const QString& species, TconsRECIBO receipts);
// By its species, or by a CFOP of services.
bool IDENTIFICA_NOTA_FISCALdeSERVICO(const QString& species, const QString& cfop, TconsRECIBO receipts);
