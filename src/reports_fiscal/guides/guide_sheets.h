// Payment guides on paper: only their values on a pre-printed continuous form, or whole on a blank sheet.
#pragma once

#include "framework/reports/text_report.h"
#include "parties/fiscal_history.h"

// The places of guidePapers().
enum class GuidePaper { PrePrinted, Blank };
inline QStringList guidePapers() {
    return {"Folha Pré Impressa", "Folha em Branco"};
}

// Of the company, whose record is open, for the INSS that a customer has withheld.
struct GpsGuide {
    QString KCODRECEITA, KMESCOMPETENCIA;
    double KVALORdoIMPOSTO = 0, KVALORdaMULTA = 0;
    QDate KVECTOdoGPS;
    QString customer, KRAZAOSOCIAL, KCNPJdaEMPRESA;
    int KNUMNFPED = 0;
    QString KTITNUMNFPED, KOBSGPS;
    bool ISGPSCOMTOTAL = true;
};
void setPaperOfGps(TznPRINT& oPRINT, GuidePaper paper);  // once, before the guides of a run
void GPS_EMITE(TznPRINT& oPRINT, const GpsGuide& guide, GuidePaper paper);

// A DARF, whose payer may be anybody.
struct TdrfEMISSAO {
    GuidePaper paper = GuidePaper::PrePrinted;
    int KNUMVIASDARF = 0;  // on a blank sheet: 0 two copies, 1 three
    bool ISDARFCOMTOTAL = false;
    bool isSimples = false;
    QString KRAZAOSOCIAL, TELEMP, KCNPJdaEMPRESA;
    QDate KPERIODOdeAPURACAO;
    QString KCODRECEITA, KTITULOdoDARF;
    QString KNUMEROdeREFERENCIA;  // these two not in the DARF-SIMPLES,
    QDate KVECTOdoDARF;
    double BASEIMP = 0, ALIIMP = 0;  // and these only there
    double KVALORdoIMPOSTO = 0, KVALORdaMULTA = 0, KVALORdosJUROS = 0;
    QString customer;  // of one that is made from a note
    int KNUMNFPED = 0;
};
void setPaperOfDarfs(TznPRINT& oPRINT, const TdrfEMISSAO& guide);  // all of a run have the paper of this one
void DRF_DARF_EMITE(TznPRINT& oPRINT, const TdrfEMISSAO& guide);

// As he was when the note was issued from which the guide is made.
void takeCustomer(auto& guide, const TmanCONTAAFI& customer) {
    guide.customer = customer.campCLIFORAFI;
    guide.KRAZAOSOCIAL = customer.campRAZSOCAFI;
    guide.KCNPJdaEMPRESA = customer.campCGCCPFAFI;
}

inline void setGuidePaper(TznPRINT& oPRINT, int columns, int lines) {
    oPRINT.QTDCOLUNAS = columns;
    oPRINT.TAMANHOQTELINHAS = lines;
    oPRINT.oFONTECHARPADRAO = CellStyle::Normal;
    oPRINT.IMPINICIALIZA(-1);
}
// Begins the page of a guide. `name` is that of its PDF file or print job; empty: the report's.
inline void beginGuide(TznPRINT& oPRINT, QString name) {
    // A text file has all the guides of a run.
    if (!name.isEmpty() && oPRINT.KDEVICE_SELECIONADO != opcdevARQUIVO)
        oPRINT.TitulodoRelatorio = name.replace("/", "--");
    oPRINT.FAZ_CABECALHO_TEXTO();
}
// On the printer each guide is a job of its own; elsewhere those of a run stay together.
inline void endGuide(TznPRINT& oPRINT) {
    oPRINT.LINATU = 9999;
    if (oPRINT.KDEVICE_SELECIONADO == opcdevIMPRESSORA) oPRINT.ENCERRA_FOLHA(9999);
}
inline constexpr int kLinesOfContinuousForm = 24;
