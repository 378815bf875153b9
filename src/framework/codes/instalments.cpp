#include "framework/codes/instalments.h"

namespace {

int shareOf(TKTBRATEIOS& shares, QString TKRATEIOS::*field, const QString& code) {
    for (qsizetype i = 0; i < shares.size(); ++i) {
        if (shares.at(i).*field == code) return static_cast<int>(i);
    }
    TKRATEIOS share;
    share.*field = code;
    shares << share;
    return static_cast<int>(shares.size()) - 1;
}

}  // namespace

int TmanTBPARCELAS::PARCELA_PREPITEM() {
    if (manTOTPARITENS() == kMaximum) return 0;
    m_instalments.emplace_back();
    return manTOTPARITENS();
}

bool TmanTBPARCELAS::PESQUISA_PARCELAnaTABELA(int number, int& row) const {
    const bool exists = number >= 1 && number <= manTOTPARITENS();
    row = exists ? number : 0;
    return exists;
}

void TmanTBPARCELAS::TOTALIZA_PARCELAS() {
    // Summed in ten-thousandths, so that no residue of the additions stays in the total.
    qint64 total = 0;
    for (const TKTBPARCELASdePAGTOS& instalment : m_instalments) {
        if (instalment.P01_FLAGALT != fmEXCLUSAO) total += qRound64(instalment.P01_VALTITCZ * 10000);
    }
    manTOTVALPAR = double(total) / 10000;
}

int TmanTBPARCELAS::PESQUISA_APROPRIACAO_NA_PARCELA(int number, const QString& costCentre) {
    return shareOf(KTBPARCELASdePAGTOS(number).P01_KTBRATEIOdeAPROPRIACAO, &TKRATEIOS::RFI_CODTCCRFI,
                   costCentre);
}

int TmanTBPARCELAS::PESQUISA_PROJETO_NA_PARCELA(int number, const QString& project) {
    return shareOf(KTBPARCELASdePAGTOS(number).P01_KTBRATEIOdePROJETO, &TKRATEIOS::RFI_CODPRJRFI, project);
}
