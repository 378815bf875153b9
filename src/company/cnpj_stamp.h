// The stamp with which a company signs its papers: CNPJ, seven lines of its own, city and state. Works on
// DMARQUIVOS.TBEMPREINS, which is open.
#pragma once

#include <QStringList>

enum class TcrbORIGEM { crbDESENHO, crbEMISSAO };
using enum TcrbORIGEM;

class TcbrCARIMBOCNPJ {
  public:
    // The nine lines from top to bottom: as wide as they are typed, or for printing all 25 characters wide.
    // False when the company has not designed its stamp yet.
    bool LE_CARIMBO(TcrbORIGEM origin);
    // Keeps the seven lines in the middle. False: another station has the record.
    [[nodiscard]] bool GRAVA_CARIMBO() const;
    // Lets the user design it, between the CNPJ and the place that he is typing into the company's record.
    void DESENHA_CARIMBO(const QString& cnpj, const QString& city, const QString& state);

    QStringList LINHAS;
};
