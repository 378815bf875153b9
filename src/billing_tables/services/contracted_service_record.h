// A service of a customer while it is worked on: its checks and its writing.
#pragma once

#include "billing_tables/job_positions.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/work_scales.h"
#include "finance/registers/currencies.h"
#include "framework/state/state.h"

// Its description is empty where that of the billing service holds.
class TmanCONTASER : public DescribedRecord {
  public:
    TmanCONTASER() : DescribedRecord(CONTASER, dscSERVICOdoCLIENTE) {}
    QString& CODCLICON = text("CODCLICON");
    QString& CODSERCON = code("CODSERCON", FATURTSE, tpinfOBRIGATORIO);
    QString& CODCONCLI =
        text("CODCONCLI", {.mandatory = "CÓDIGO DO CONTRATO NÃO FOI INFORMADO PARA O SERVIÇO."});
    QString& DIAVECTO = text("DIAVECTO", {.isNeeded = true});  // "99": never billed
    bool& ISMESVECTO = yesNo("MESVECTO", {.whenNew = true});   // due in the billed month itself
    QString& CODEMPSER = text("CODEMPSER");                    // the only company that bills it
    QString& CODTCPSER = code("CODTCPSER", FATURTCP, tpinfDEPENDE);
    QString& CODETCSER = code("CODETCSER", CONTAETC, tpinfDEPENDE);
    QString& CODCARSER = code("CODCARSER", FATURCAR, tpinfDEPENDE);
    QString& TURNOSER = text("TURNOSER", {.whenNew = "A"});
    QString& TIPOSERSER = text("TIPOSERSER", {.whenNew = znGERAL.issuesOnlyRentReceipts() ? "L" : "S"});
    QString& MUNPRESER = text("MUNPRESER");
    QDate& DATINISER = date("DATINISER");
    QDate& DATFINSER = date("DATFINSER");
    bool& ISCRIPARSER = yesNo(flg01CRIPARSER, {.whenNew = true});
    // The price
    QString& CODMOESER = code("CODMOESER", CONTAMOE, tpinfDEPENDE);
    QString& DTMOEDA = text("DTMOEDA");
    QString& DATPRXREA = text("DATPRXREA");
    double& QTDITESER = number("QTDITESER", {.isNeeded = true});
    double& CUSUNICON = number("CUSUNICON");  // 0: that of the billing service
    double& DIASCON = number("DIASCON");
    double& HORASCON = number("HORASCON");
    double VALORTOTALAUX = 0;  // may be typed in place of the unit cost, which follows from it
    // A correction of the price in monthly steps
    double& PERCORSER = number("PERCORSER");
    double& CUSINICOR = number("CUSINICOR");
    QString& INICORSER = text("INICORSER");
    QString& FINCORSER = text("FINCORSER");
    QString& ULTCORSER = text("ULTCORSER");

    void PREPVAR(TfmINCALT mode) override;

  private:
    int& NUMSEQSER = integer("NUMSEQSER");

    bool check(TfmINCALT mode) override;
    bool hasNewSteps() const;
    bool checkDay();
    bool checkCurrency();
    bool checkPeriodAndPlace();
    bool checkPrice();
    bool checkCorrection();
    bool write(TfmINCALT mode) override;
    void followCorrection(bool isStored, bool hasSteps);
    bool beginsAgain() const;
    bool isCorrected() const;
    void tellOfEndedContract() const;
    bool drawSequence();

    bool m_needsSequence = true;
    double m_loadedCost = 0;
    QDate m_loadedLastStep;
    bool m_hasStepsToCome = false;
};
