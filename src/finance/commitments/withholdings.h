// Whether the taxes withheld from a document agree with their bases and rates, for forms in which they are
// typed. Each check returns what is wrong.
#pragma once

#include <QString>
#include <optional>

struct TinsFISCAIS;

struct WithheldTax {
    double base = 0, rate = 0, value = 0;  // the contributions have the rates of the installation
    bool isWithheld = false;
    QString code = {};  // of the withholding; of the municipal service for ISS
};
QString CONSISTENCIA_INSS(const WithheldTax& tax, const TinsFISCAIS& taxes);
QString CONSISTENCIA_IRRF(const WithheldTax& tax, const TinsFISCAIS& taxes);
QString CONSISTENCIA_ISS(const WithheldTax& tax);
QString CONSISTENCIA_PISFINCSO(const WithheldTax& pis, const WithheldTax& cofins, const WithheldTax& csll,
                               const TinsFISCAIS& taxes);

// Not rounded. Nothing without a base or a rate, nor for a rate of 99 or more, which means that the tax is
// not computed.
std::optional<double> CALCULA_IMPOSTO_GERAL(double base, double rate);
// To the cent; 0 when it is not withheld.
double CALCULA_PISFINCSO(bool isWithheld, double base, double rate);
