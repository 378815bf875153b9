// A sales order, which becomes a note when it is issued: a plain value that can be copied and compared.
// What is done with it are functions, by subject:
//
//   record/order_store.h           load, write, note what happens to it
//   record/numbering.h             its number
//   calculation/                   taxes, totals, instalments
//   saving/order_save.h            check, compute and save
//   integration/hand_over.h        an issued note goes to receivables, books, accounting and stock
//   integration/cancellation.h     cancel, delete
//   texts/                         remarks, service texts, the mail about an NF-e
#pragma once

#include <memory>

#include "framework/codes/note_situation.h"
#include "orders/record/order_instalments.h"
#include "orders/record/order_items.h"

enum class TcadARQUIVO { cadFATURPED, cadFATURHPE, cadFATURCTV, cadFATURHCT };
using enum TcadARQUIVO;

enum class TftFUNCOES { ftCANCELAMENTO, ftEXCLUSAO, ftEMISSAO, ftMANUTENCAO };
using enum TftFUNCOES;

// All that is stored of an order. Fields are named after their columns, which schema/FATURPED.txt explains.
// As constructed it has the fixed defaults of a new order.
struct StoredOrder {
    int campNUMEROPED = 0;
    QString campORIGEMPED;         // "D" typed, "A" file, "C" quote, "P" duplicate, "T" contract billing
    QString campPEDIDOARQ;         // of one from a file, and of its copies: which order of the file it is
                                   // of the copy of a cancelled order, or of a payer's: its markOfCopies()
                                   // of any other copy: kLike, and the order that it was made of
    QString campEMITENFPED = "S";  // "S" becomes a note, "N" pending, "M" billed within a contract's note
    QString campSITUAPED = "N";    // "N" not issued, "S" issued, "C" cancelled, "D" denied, "I" voided
    QString campCONTEUDPED = "M";  // "M" goods, "S" services, "A" both
    QString campTIPONFPED = "S";   // "S" outgoing, "E" incoming
    QString campTIPOSERPED = "S";  // "S" service note, "L" rental receipt
    QString campCODCLIPED, campCODFISPED1, campNOMENATPED, campMESREFFAT;
    QString campMATBASFATP = "+";  // "+": counts as billing
    QString campREGITRIPED;        // "1" Simples Nacional, "3" normal
    QString campDESTMERPED = "N";  // "S" final consumer, "N" resale
    QString INDPRESPED = "9";
    QString campESPECIEPED, campSERIEPED;
    int campNUMNFPED = 0, campNUMCOTPED = 0;
    double campVALCOTPED = 0;  // rate of its quote's currency, 1 in reais; 0: not noted
    QDate campDATAPED, campDATCONTPED, campDSAIMERPED;
    bool ISEMIETIPED = false;
    QString campNFDEMOPED = "N";
    QDate campDTDEMDEV;
    QString NFDOCLIPEDNUM;  // the customer's own document
    QDate NFDOCLIPEDDAT;
    QString campNUMPCOPED, INSSUBTPED;

    // Payment and sale
    QString campCODTCPPED, campMEIOPAGPED = "99", campINFOPAGPED = "V", campLIT_NFTCP, campEMITDUPPED = "N";
    QDate campDBASFATPED, campVECTOPED;
    int campTOTPARCPED = 0;
    QString campCODVENPED;
    double campCOMIVENPED = 0, campVALCOMIPED = 0;
    QString campCOMINFORMADA;     // "S": a typed rate, "N": the salesman's own, "A": agreed with him alone
    QString campORIGENSPED;       // of what comes with customer and carrier: see saving/proposals.h
    QString campCODDESPED = "S";  // "S" no discount, "D" within the limit, "F" beyond it, "A" approved

    // Totals
    double campVALMATPED = 0, campVALSERPED = 0, campVALDESCPED = 0, campVALCONTPED = 0, campVALLIQPED = 0;
    double campDESRETPED = 0, campPERRETPED = 0;
    double campDESPACEPED = 0, campVALFREPED = 0, campVALSEGPED = 0, campVALOUTPED = 0;
    double campPERZICMPED = 0, campVALZICMPED = 0, campPERZIPIPED = 0, campVALZIPIPED = 0;

    // Transport
    QString campCODFRETPED = "9", campTPTRANSPED = "0", campCODTRANPED, campPLACAPED, campESTPLACPED;
    QString campPACESPEPED, campPACMARCPED, campPACNUMEPED;
    int campPACQTDEPED = 1;
    double campPESOBRUPED = 0, campPESOLIQPED = 0;

    // Purpose, and the note that this one refers to
    QString campFINANFEPED = "N", campIDEREFEPED;
    bool campISNFPROPRPED = true;
    int campNFREFEPED = 0, campNFFAZREFE = 0;
    QDate campDTREFEPED, campDTFAZREFE;

    // Taxes of the goods
    // For a customer in this state, who is a taxpayer or not ("N"); former versions have not stored it.
    QString campESTCLIPED, campCONTICMPED;
    double campINCICMPED = 0, campISEICMPED = 0, campOUTICMPED = 0, campVALICMPED = 0;
    double campVICMFCPPED = 0, campVICMUFDPED = 0, campVICMUFRPED = 0;
    double campINCSTRPED = 0, campVALSTRPED = 0, campALISIMCPED = 0, campVALCREICMP = 0;
    double INCIPIPED = 0, ISEIPIPED = 0, OUTIPIPED = 0, VALIPIPED = 0, VDEVIPIPED = 0;
    double INCPISCPED = 0, VALPISCPED = 0, INCFINCPED = 0, VALFINCPED = 0;

    // Approximate tax burden
    QString CHVIBPTPED, ORIGALIPED = "I";
    double ALIQFEDPED = 0, ALIQESTPED = 0, ALIQMUNPED = 0, ALIQTOTPED = 0;
    double TRIBFEDPED = 0, TRIBESTPED = 0, TRIBMUNPED = 0, TRIBTOTPED = 0;

    // Services and withholdings: rate, base, value
    QString campCODSERPED, campMUNPREPED, campCODTRIBPED = "T", RETISSPED;
    QString campCLIRETPED;  // whether the customer withholds at all: "S" or "N"
    double ALIQISSPED = 0, INCISSPED = 0, VRETISSPED = 0, VALISSCPED = 0;
    double ALIQIRFPED = 0, VALBASIRFP = 0, VRETIRFPED = 0;
    double ALIQINSPED = 0, VALBASINSP = 0, VRETINSPED = 0;
    double ALIQPISPED = 0, VALBASPISP = 0, VRETPISPED = 0;
    double ALIQFINPED = 0, VALBASFINP = 0, VRETFINPED = 0;
    double ALIQCSOPED = 0, VALBASCSOP = 0, VRETCSOPED = 0;

    // Import and export
    QString campTDOCIMPPED = "0", campNDOCIMPPED, campDRAWBACPED, campESTEXTPED, campLOCEXTPED,
            campDESLOCXPED;
    QDate campDTREGDIPED, campDATEXTPED;
    double campVALBASIMPP = 0, campVALIMPIMPP = 0, campVALIOFIMPP = 0, campVALSISCOMP = 0;
    double campVALPISIMPP = 0, campVALFINIMPP = 0;
    bool campISSOMICMTOT = true;

    // Receivables
    QString campCODCCCPED, campCODTCOPED, campCODTCCPED, campCODPRJPED, campCODEVEPED, campCODEVEBAIP;
    QString campPREREFEPED;  // when typed, the receivables are made at once, under this reference

    // Sending, and what the authorities answered
    QString campIDENFEPED, campHORNFEPED, campRECNFEPED, campPROTNFEPED;
    QDate campDATNFEPED;
    int campNUMLOTEPED = 0;
    QString campGRANFEPED = "A", campCODVERNFEP, campHOREMINFE;
    int campNUMNFEPED = 0;
    QDate campDATEMINFE, campDATACANPED;
    QString campPROTNFECAN;

    TKTBPEMSERePRO KTBPEDPRODUTOS, KTBPEDSERVICOS;
    QList<TKTBFATURA> KTBFATURA;  // campTOTPARCPED of them, from 0
    QStringList KTBOBSPEDFISCO{QString()}, KTBOBSPEDEMPRESA{QString()}, KTBHISTCOMPED{QString()};
    QStringList KTBDESCRCANPED;  // why it was cancelled
    QString campINFORMADOS;      // which of its proposals were typed over: see saving/proposals.h

    // A note that complements a quantity keeps it in place of the goods' value, and has none.
    double valueOfGoods() const { return campFINANFEPED == "Q" ? 0 : campVALMATPED; }
    double expenses() const { return campVALFREPED + campVALSEGPED + campVALOUTPED; }
    // A note whose ISS is withheld has no other, also where material is taken off its base.
    double issOwed() const { return VRETISSPED != 0 ? VRETISSPED : VALISSCPED; }
    // Of an import, also where its items have their own. What was typed stays when the order becomes another
    // one.
    double pisOfImport() const { return ofImport(campVALPISIMPP, VALPISCPED); }
    double cofinsOfImport() const { return ofImport(campVALFINIMPP, VALFINCPED); }
    // Without those that are given, lent or replaced beside others that are sold.
    double valueOfBilledGoods() const;

    // Whose vehicle takes the goods, where it is no carrier's. Goods that come in are sent by the customer.
    enum class OwnTransport { None, Companys, Customers };
    static OwnTransport ownTransport(const QString& freightMode, bool isSentByCompany);
    OwnTransport ownTransport() const { return ownTransport(campCODFRETPED, campTIPONFPED != "E"); }

    bool isCancelled() const { return isCancelledSituation(campSITUAPED); }
    // By which an order is known to stand in the place of this cancelled one, also as the copy of a copy.
    QString markOfCopies() const {
        return campPEDIDOARQ.isEmpty() || campPEDIDOARQ.startsWith(kLike)
                   ? kCopyOf + QString::number(campNUMEROPED)
                   : campPEDIDOARQ;
    }
    static constexpr QChar kCopyOf = u'=', kLike = u'<';
    // The order that one with this campPEDIDOARQ was copied from; 0: none.
    static int modelOf(const QString& mark) {
        return mark.startsWith(kCopyOf) || mark.startsWith(kLike) ? mark.mid(1).toInt() : 0;
    }
    bool isIssuedOrCancelled() const { return campSITUAPED == "S" || isCancelled(); }
    // The monthly billing has made it, or the one that it is a copy of.
    bool isOfContract() const { return isOfContract(campORIGEMPED, campMESREFFAT); }
    static bool isOfContract(const QString& origin, const QString& month) {
        return origin == "T" || (origin == "P" && !month.isEmpty());
    }
    // Only contracts bill goods along with their services: those of other orders need a note of their own.
    bool isForServiceNote() const {
        return campCONTEUDPED == "S" || (campCONTEUDPED == "A" && isOfContract());
    }
    // Its note was sent, and the authority has not given a final answer.
    bool awaitsAuthority() const { return !campRECNFEPED.isEmpty() && campPROTNFEPED.isEmpty(); }
    // The city has its RPS, or may have it. One that was refused is free again.
    bool mayBeWithCity() const {
        return campNUMNFEPED != 0 || (campGRANFEPED == "S" && !campRECNFEPED.isEmpty());
    }
    const QString& cfopOf(const TTKTBPEMSERePRO& line) const {
        return line.PEM_CODFISPEM.isEmpty() ? campCODFISPED1 : line.PEM_CODFISPEM;
    }

    bool operator==(const StoredOrder&) const = default;

  private:
    double ofImport(double typed, double ofItems) const {
        const QString& cfop = campCODFISPED1;
        if (cfop.isEmpty()) return typed;  // what services have is no import's
        return !cfop.startsWith('3') ? 0 : ofItems != 0 ? ofItems : typed;
    }
};

// What the next new order of the same user starts from. Survives every load.
struct OrderDefaults {
    QString antCODFISPED1, antCODTCPPED, antCODTRANPED, antPACESPEPED, antPACMARCPED;  // as last written
    int antPACQTDEPED = 1;
    bool antISCODVENPED = false;  // the salesman was the customer's own, or that of his quote
    QString defcliCODCCCINSF, defcliCODCOMINS, defcliCODPRJINS, defcliCODTCCINS;
    QString defcliCODEVEBAIP;            // the accounting event of the settlement
    QString defcliCODEVEPED;             // typed last where CFOP and service had no accounting event
    QString KHISGERALREC, KHISGERALSER;  // texts of all receipts and of all service notes
};

struct MovedDebts;

struct TmanFATURPED : StoredOrder, OrderDefaults {
    TcadARQUIVO KQUALARQLENDO = cadFATURPED;
    // The order as it was loaded or last written; null for a new one.
    std::shared_ptr<const StoredOrder> asLoaded;
    // While it is saved: how receivables had joined its titles before those that go were deleted.
    std::shared_ptr<const MovedDebts> asJoined;
    // With the proposals of the moment when it was opened: what is still so when it is saved was not typed.
    std::shared_ptr<const TmanFATURPED> asOpened;
    // One of a file's hundreds: nobody types or confirms details of it.
    bool isBeingRead() const { return campORIGEMPED == "A" && !asLoaded; }

    // Of the main CFOP: see takeMainCfop()
    bool KIS_NFdeIMPORTACAO = false;
    bool KISINFVALTOT = false;  // what was typed for a product is the total of its line
    QString KOPERAFISAUX, KMOVESTFISAUX;

    bool KISPRECO_COMBINADO = false;  // a quote has judged its discount already
    double takenBeside = 0;           // of its advance, for its quote's services; while both are billed
    std::shared_ptr<const StoredOrder> replaced;  // the cancelled one that this is a copy of

    bool hasTypedGrossWeight = false, hasTypedNetWeight = false;  // they stay
    double ALIQIRFPEDINF = 0;           // typed in place of the service's rate
    QStringList KTBDESCRCCEPED;         // text of a correction letter, for its mail

    int PED_RETORNA_QTDE_PRODUTOS() const { return countLive(KTBPEDPRODUTOS); }
    int PED_RETORNA_QTDE_SERVICOS() const { return countLive(KTBPEDSERVICOS); }
    // Description lines of the products ("M"), the services ("S") or both, with three between them.
    int PED_APURACAOdoTOTALdeLINHAS(const QString& kinds) const;

    int purposeNumber() const;  // as the NF-e has it: 1 normal, 2 complementary, 3 adjustment, 4 return
};

QString PED_TRORIGEMPED(const QString& code);
QString PED_TRCODDESPED(const QString& code);
