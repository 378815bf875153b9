// Customers: the register that orders, invoices, receivables and most reports read more than any other.
//
//   if (!CONTACLI.DBSEEK(code, msgCOM_MENSAGEM)) return;
//   if (!CLI_VERIFICAseLIBERADOparaFATURAMENTO() || !TEM_CREDITOparaFATURAMENTO(total)) return;
//   order.set("CODTCPPED", CONTACLI.table.text("CODTCPCLI"));
//   order.set("DESTMERPED", ABREFLAG(flg18DESTMERCLI));
//
// CONTACLI.MANUT(&field, "CGCCLI") brings another column than the code into a field.
#pragma once

#include <QColor>

#include "billing_tables/payment_conditions.h"
#include "parties/administrators.h"
#include "parties/collaborators.h"
#include "parties/party_record.h"

extern const Register CONTACLI;

enum class TflgFLAGCLI {
    flg01PCLIISERECPIS = flagAt(1),  // the first ones: no withholding of PIS, COFINS...
    flg02PCLIISERECFIN = flagAt(2),
    flg03BLOQFATCLI = flagAt(3),   // billing: "B" blocked, "S" the user decides, "N" free
    flg04ISENTOZFCLI = flagAt(4),  // exempt in free trade zones: see CONTACLI_TRISENTOZFCLI
    flg05PCLIISERECCSO = flagAt(5),
    flg06PERCONCLI = flagAt(6),  // how often contracts are billed: see CONTACLI_TRPERCONCLI
    flg07PCLIISERECIRF = flagAt(7),
    flg08PCLISEMUSO = flagNotUsed(8),
    flg09MARCADOCLI = flagAt(9),   // for labels and mailings: "S" marked, "E" issued already
    flg10BLOQVALCLI = flagAt(10),  // blocked for validation
    flg11DETFATCLI = flagAt(11),   // invoices of contracts list what is billed; "N": no
    flg12TIPEMICLI = flagAt(12),   // gets "N" service invoices, "R" receipts
    flg13PCLISEMUSO = flagNotUsed(13),
    flg14PCLISEMUSO = flagNotUsed(14),
    flg15PCLIISEIPI = flagAt(15),  // exempt from IPI
    flg16CONTICMCLI = flagAt(16),  // pays ICMS himself
    flg17TEMCORCON = flagAt(17),   // a contract was corrected this month
    flg18DESTMERCLI = flagAt(18),  // the goods are for "S" his own use, "N" resale, "D" as each order says
    flg19PCLIISERECISS = flagAt(19),
    flg20UTILIMCLI = flagAt(20),  // "C" controls the limit of PIS, COFINS and CSLL withholdings, "M" does not
    flg21UTIRAIZCNPJ = flagAt(21),  // these add up by the root of his CNPJ
    flg22EMIBRUCLI = flagAt(22),    // bills show the gross value
    flg23TIPEMPCLI = flagAt(23),    // "B" public, "R" private
    flg24PCLISEMUSO = flagNotUsed(24),
    flg25PCLISEMUSO = flagNotUsed(25),
    flg26ORIGEMCLI = flagAt(26),  // the record was "D" typed, "A" read from a file, "X" from fiscal books
    flg27SEXOCLI = flagAt(27),
};
using enum TflgFLAGCLI;
inline FlagColumn columnOfFlags(TflgFLAGCLI) {
    return {DMCONTAS.TBCONTACLI, "FLAG_CLI"};
}

enum class TtrcbTRADUZ {
    trcbCODIGOtoNUMERICO,
    trcbNUMERICOtoCODIGO,
    trcbNUMERICOIMPtoTEXTO,  // of a report's choice
    trcbCODIGOtoTEXTO,
    trcbCODIGOtoNUMEROdeMESES,
    trcbCODIGOtoTXTASPAS
};
using enum TtrcbTRADUZ;

extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TROPCDEBCLI;    // automatic debit
extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRISENTOZFCLI;  // free trade zones
extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRSEXOCLI;
extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRTIPEMPCLI;
extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRTIPEMICLI;
extern const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRMARCADOCLI;
QVariant CONTACLI_TRPERCONCLI(TtrcbTRADUZ direction, const QString& code, int number = 0);
int monthsOfBillingPeriod();  // which a contract order of the current customer covers

struct TmanCONTACLI : PartyRecord {
    TmanCONTACLI() : PartyRecord(CONTACLI) {}
    void PREPVAR(TfmINCALT mode) override;
    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option = msgCOM_MENSAGEM) override;

    int& campSEQSERCLI = integer("SEQSERCLI");
    QString& ORIGEMCLI = text(flg26ORIGEMCLI);  // "D" for new records, unless their maker says otherwise

    // Receivables
    QString& campSACAVALCLI = text("SACAVALCLI");
    double& campPERDESCLI = number("PERDESCLI");
    QString& campCODADMCLI = code("CODADMCLI", CONTAADM, tpinfDEPENDE);
    double& campLIMCRECLI = number("LIMCRECLI");
    QString& campOPCDEBCLI = text("OPCDEBCLI", {.whenNew = "N"});
    QString& campBANRECCLI = text("BANRECCLI");
    QString& campAGERECCLI = text("AGERECCLI");
    QString& campCCCRECCLI = text("CCCRECCLI");
    QString& campTIPCCCCLI = text("TIPCCCCLI", {.whenNew = "C"});
    QDate& campDATOPCDEB = date("DATOPCDEB");
    QDate& campDATCANDEB = date("DATCANDEB");
    QString& campTOKCARCCLI = text("TOKCARCCLI");
    QString& campVALCARCCLI = text("VALCARCCLI");

    // Billing
    QString& campISENTOZFCLI = text(flg04ISENTOZFCLI, {.whenNew = "N"});
    QString& campPERCONCLI = text(flg06PERCONCLI, {.whenNew = "N"});
    QString& campULTMESSCLI = text("ULTMESSCLI");
    QString& campULTMESLCLI = text("ULTMESLCLI");
    bool& campISDETFATCLI = yesNo(flg11DETFATCLI, {.whenNew = true});
    QString& campHISTMANCLI = text("HISTMANCLI");
    QString& campEMAINFECLI = email("EMAINFECLI", {.isCheckedLater = true});
    QString& campEMAICOPCLI = email("EMAICOPCLI", {.isCheckedLater = true});
    QString& campPEDFIXCLI = text("PEDFIXCLI");
    QString& campGRUPOCLI = text("GRUPOCLI");
    QString& campCODFORCLI = text("CODFORCLI");

    // Parameters
    QString& campBLOQFATCLI = text(flg03BLOQFATCLI, {.whenNew = "N"});
    bool& campISBLOQVALCLI = yesNo(flg10BLOQVALCLI);
    QString& campDESTMERCLI = text(flg18DESTMERCLI, {.whenNew = "D"});
    QString& campTIPEMPCLI = text(flg23TIPEMPCLI, {.whenNew = "R"});
    QString& campTIPEMICLI = text(flg12TIPEMICLI, {.whenNew = "N"});
    QString& campSEXOCLI = text(flg27SEXOCLI, {.whenNew = "N"});
    QString& campUTILIMCLI = text(flg20UTILIMCLI, {.whenNew = "C"});
    bool& ISCLIISEIPI = yesNo(flg15PCLIISEIPI);
    bool& ISUTIRAIZCNPJ = yesNo(flg21UTIRAIZCNPJ);
    bool& ISCLIISERECIRF = yesNo(flg07PCLIISERECIRF);
    bool& ISCLIISERECISS = yesNo(flg19PCLIISERECISS);
    bool& ISCLIISERECPIS = yesNo(flg01PCLIISERECPIS);
    bool& ISCLIISERECFIN = yesNo(flg02PCLIISERECFIN);
    bool& ISCLIISERECCSO = yesNo(flg05PCLIISERECCSO);
    bool& ISCONTICMCLI = yesNo(flg16CONTICMCLI, {.whenNew = true});
    bool KISCONTICMINFORMADO = false;  // by the user; else a new customer's registration tells it
    bool& ISEMIBRUCLI = yesNo(flg22EMIBRUCLI);
    QDate& campDATNASCCLI = date("DATNASCCLI");

    // Defaults of his documents
    QString& CODCCCCLI = code("CODCONTACL", CONTACCC, tpinfDEPENDE);
    QString& CODTCPCLI = code("CODTCPCLI", FATURTCP, tpinfDEPENDE);
    QString& CODVENCLI = code("CODVENCLI", FATURVEN, tpinfDEPENDE);
    QString& CODFISCLI = text("CODFISCLI");
    QString& CTBCRECLI = text("CTBCRECLI");
    QString& campEQUIPCONT = text("EQUIPCONT");

    // Texts, which PREPVAR loads and MANUT_KMENS writes too
    KENDCAMPO& vtMENSBOL = omanCONTAEND.TEXTO(textoBOLETO);  // on his payment slips
    KENDCAMPO& vtOBSGERCLI = omanCONTAEND.TEXTO(textoOBSERVACOES);
    QString& vtFRASEGCLI = omanCONTAEND.TEXTO(textoFRASE)[0];  // by which he knows our e-mails

    // Under which his prices, contracts and services wait until he is stored; see agreements.h.
    QString KCODIGOdosACORDOS;

  protected:
    bool check(TfmINCALT mode) override;
    bool writeRelated(TfmINCALT mode) override;

  private:
    bool checkDebit();
    bool checkCard();
    bool checkFreeTradeZone();
};

// --- About the customer on whom CONTACLI.table stands, or the one with the code given ---

QString IDENTIFICA_NOMEdeFANTASIAdoCLIENTE(const QString& code = {});

QString IDENTIFICA_EMAILdoCLIENTE(const QString& code = {});  // of his contact; may be empty
struct EMAILS_FISCAIS {
    QString vtPRIMEIRO_EMAIL_FISCALdoCLIENTE, vtSEGUNDO_EMAIL_FISCALdoCLIENTE;
};
EMAILS_FISCAIS IDENTIFICA_EMAILS_FISCAISdoCLIENTE(const QString& code = {});  // for invoices and slips

// What he may still owe; nothing for one without a limit.
struct CREDITO_DISPONIVEL {
    double vtcliVALOR_CREDITO_DISPONIVEL = 0;
    QColor vtcliCOLOR_CREDITO_DISPONIVEL;
};
CREDITO_DISPONIVEL APURA_CREDITO_DISPONIVEL();

// Whether the current customer pays no ICMS himself.
bool customerIsNoTaxpayer();
// Whether the company is in the same free trade zone: the zones' relief is for what comes from elsewhere.
bool isInZoneOfCompany();
// What a document notes of him: "N" for such a one, "Z" for a taxpayer in a free trade zone, "I" for one
// whose goods are free of ICMS there, "S" for others.
QString kindOfTaxpayer();
constexpr const char* kExemptTaxpayer = "I";
// He has got a registration, or lost it, or has left his zone or lost his exemption since. Earlier versions
// have noted nothing, or no zone, or no exemption.
bool hasChangedAsTaxpayer(const QString& noted);
// The same for his state.
bool hasMovedFrom(const QString& state);
QString stateOfCustomer(const QString& code);  // empty for an unknown one

// Whether he gets a receipt for services in place of a note. No city takes one over nothing, as for a month
// that is free.
bool getsReceipt(double total);

// Before an order: whether he may be billed at all, and for this amount. The user may release some customers.
bool CLI_VERIFICAseLIBERADOparaFATURAMENTO();
QString objectionToBillingCustomer();  // which no user can overrule
bool TEM_CREDITOparaFATURAMENTO(double amount);

// "X" turns the mark of the customer over, any other option is the new mark.
void CLIENTE_MARCARouDESMARCAR(const QString& code, const QString& option);
// The carrier of an order is proposed for the next one, unless an older one had it before and was only
// opened.
void GRAVA_CAMPOS_DEFAULT_FATURAMENTO(const QString& carrier, const QString& former);

// --- Whether a listing that was asked for these customers shows one with this flag ---

bool SELECIONA_MARCADOSouDESMARCADOS(int wanted, const QString& mark);  // all, marked, issued
bool SELECIONA_SEXOdoCLIENTE(int wanted, const QString& sex);           // men, women, all
bool SELECIONA_COBRANCAporCONTRATO(int wanted, const QString& period);  // all, with, without contract
