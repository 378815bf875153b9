#include "nfe_model/items.h"

#include <QStringList>

QString TveicProd::CombDescricao() const {
    static const QStringList fuels = {"ALCOOL",
                                      "GASOLINA",
                                      "DIESEL",
                                      "GASOGENIO",
                                      "GAS METANO",
                                      "ELETRICO/FONTE INTERNA",
                                      "ELETRICO/FONTE EXTERNA",
                                      "GASOL/GAS NATURAL COMBUSTIVEL",
                                      "ALCOOL/GAS NATURAL COMBUSTIVEL",
                                      "DIESEL/GAS NATURAL COMBUSTIVEL",
                                      "VIDE/CAMPO/OBSERVACAO",
                                      "ALCOOL/GAS NATURAL VEICULAR",
                                      "GASOLINA/GAS NATURAL VEICULAR",
                                      "DIESEL/GAS NATURAL VEICULAR",
                                      "GAS NATURAL VEICULAR",
                                      "ALCOOL/GASOLINA",
                                      "GASOLINA/ALCOOL/GAS NATURAL",
                                      "GASOLINA/ELETRICO"};
    const int code = tpComb.toInt();
    if (code < 1 || code > fuels.size()) return tpComb;
    return QString("%1 - %2").arg(code, 2, 10, QChar('0')).arg(fuels[code - 1]);
}
