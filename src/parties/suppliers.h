// Suppliers.
//
//   if (CONTAFOR.DBSEEK(code) && VERIFICAseLIBERADOparaPAGAMENTO()) pay(PREPARA_NOME_FAVORECIDO());
#pragma once

#include "framework/codes/code_decoder.h"
#include "parties/party_record.h"

extern const Register CONTAFOR;

enum class TflgFLAGFOR {
    flg01EMIBORCHE = flagAt(1),  // stands on lists of cheques
    flg02EMIBORPAG = flagAt(2),  // lists of payments show the account
    flg03TIPCCCFOR = flagAt(3),  // kind of that account
    flg04NOMCONFAV = flagAt(4),  // the contact is the payee
    flg05a07PFORSEMUSO = flagNotUsed(5),
    flg08AGRPAGFOR = flagAt(8),  // payments of a day become one; blank: yes
    flg09FORSEMUSO = flagNotUsed(9),
    flg10PFORISERECPIS = flagAt(10),
    flg11PFORISERECFIN = flagAt(11),
    flg12PFORISERECCSO = flagAt(12),
    flg13BLOQPAGFOR = flagAt(13),  // payments: "B" blocked, "S" the user decides, "N" free
    flg14BLOFAXFOR = flagAt(14),   // no fax about missing documents
    flg15JACADSPFOR = flagAt(15),  // registered in São Paulo: "S", "N", or "A" does not apply
    flg16ORIGEMFOR =
        flagAt(16),  // the record was "M" typed, "S" simplified, "A" read from a file, "X" from books
};
using enum TflgFLAGFOR;
inline FlagColumn columnOfFlags(TflgFLAGFOR) {
    return {DMCONTAS.TBCONTAFOR, "FLAG_FOR"};
}

struct TmanCONTAFOR : PartyRecord {
    TmanCONTAFOR() : PartyRecord(CONTAFOR) {}
    void PREPVAR(TfmINCALT mode) override;

    QString& ORIGEMFOR = text(flg16ORIGEMFOR);  // "M" for new records, unless their maker says otherwise

    // Payment
    QString& campBANPAGFOR = text("BANPAGFOR");
    QString& campAGEPAGFOR = text("AGEPAGFOR");
    QString& campCCCPAGFOR = text("CCCPAGFOR");
    QString& campTIPCCCFOR = text(flg03TIPCCCFOR, {.whenNew = "C"});
    QString& campBLOQPAGFOR = text(flg13BLOQPAGFOR, {.whenNew = "N"});
    QString& campJACADSPFOR = text(flg15JACADSPFOR, {.whenNew = "A"});
    bool& ISEMIBORCHE = yesNo(flg01EMIBORCHE);
    bool& ISEMIBORPAG = yesNo(flg02EMIBORPAG);
    bool& ISAGRPAGFOR = yesNo(flg08AGRPAGFOR, {.whenNew = true});
    bool& ISNOMCONFAV = yesNo(flg04NOMCONFAV);
    bool& ISBLOFAXFOR = yesNo(flg14BLOFAXFOR);
    bool& ISFORISERECPIS = yesNo(flg10PFORISERECPIS);
    bool& ISFORISERECFIN = yesNo(flg11PFORISERECFIN);
    bool& ISFORISERECCSO = yesNo(flg12PFORISERECCSO);

    QString& campCODVINCFOR = text("CODVINCFOR");
    QString& campCTBDEBFOR = text("CTBDEBFOR");

  protected:
    bool checkFirst(TfmINCALT mode) override;  // what payments need
    bool check(TfmINCALT mode) override;
};

// --- About the supplier on whom CONTAFOR.table stands ---

QString IDENTIFICA_NOMEdeFANTASIAdoFORNECEDOR();
QString PREPARA_NOME_FAVORECIDO(const QString& code = {});  // the payee of the supplier with this code
// Before a payment. The user may release some suppliers; silently these pass.
bool VERIFICAseLIBERADOparaPAGAMENTO(TmsgOPCAO option = msgCOM_MENSAGEM);

enum class ToperaFUNCAO { operaSOMA, operaSUBTRAI };
using enum ToperaFUNCAO;
// Counts a purchase order ("C") or a quotation (any other kind), and keeps its number. False: another station
// has the record.
[[nodiscard]] bool CONTAFOR_ATUALIZA_DADOS_COMPRAS(const QString& code, const QString& kind, int number,
                                                   ToperaFUNCAO operation);
