// The instalments of a commitment while it is being built, before they go to its table.
#pragma once

#include <QDate>
#include <QStringList>
#include <vector>

#include "framework/state/options.h"

// The share of a cost centre or of a project.
struct TKRATEIOS {
    QString RFI_CODTCCRFI;
    QString RFI_CODPRJRFI;
    QString RFI_CODEDITADO;  // the code as shown
    double RFI_PERRATRFI = 0;
    double RFI_VALRATRFI = 0;
};
using TKTBRATEIOS = QList<TKRATEIOS>;

// Fields are named after the columns of the commitments table.
struct TKTBPARCELASdePAGTOS {
    QString P01_CODBARBOL;        // bar code of the slip
    QString P01_ORICODBAR = "D";  // where the bar code comes from
    QString P01_CODTCOCOM;
    QString P01_CODCCCCOM;  // current account
    QString P01_CODEVEBAI;  // event of the settlement
    QString P01_CODEVECOM;  // event of the commitment
    QDate P01_PRELIQCOM;    // expected settlement
    QString P01_REFECOM;
    QStringList P01_TBHISTdoCOMPROMISSO;
    double P01_VALTITCZ = 0;
    QDate P01_VECTOCOM;
    QString P01_CODPRJCOM;
    QString P01_CODTCCCOM;
    TKTBRATEIOS P01_KTBRATEIOdeAPROPRIACAO;  // by cost centre
    TKTBRATEIOS P01_KTBRATEIOdePROJETO;
    QString P01_SITUACOM = "A";
    TfmINCALT P01_FLAGALT = fmINCLUSAO;  // fmEXCLUSAO: left out of the total
};

// Instalments are numbered from 1, as users count them.
class TmanTBPARCELAS {
  public:
    static constexpr int kMaximum = 60;

    double manTOTVALPAR = 0;  // set by TOTALIZA_PARCELAS
    bool manFLAGALTPAR = false;
    QString KSITUACOMGERAL = "A";

    int manTOTPARITENS() const { return static_cast<int>(m_instalments.size()); }
    // std::out_of_range for a number that is not in use.
    TKTBPARCELASdePAGTOS& KTBPARCELASdePAGTOS(int number) { return m_instalments.at(size_t(number) - 1); }

    void INICIALIZA_TABELA_PARCELAS() { *this = {}; }
    // Adds an empty instalment and returns its number; 0 when the table is full.
    [[nodiscard]] int PARCELA_PREPITEM();
    bool PESQUISA_PARCELAnaTABELA(int number, int& row) const;
    void TOTALIZA_PARCELAS();

    // Place (from 0) of the code's share in the instalment; a new share of 0 when it had none.
    int PESQUISA_APROPRIACAO_NA_PARCELA(int number, const QString& costCentre);
    int PESQUISA_PROJETO_NA_PARCELA(int number, const QString& project);

  private:
    std::vector<TKTBPARCELASdePAGTOS> m_instalments;
};
