// Municipalities in free trade zones, where goods arrive without some taxes.
#pragma once

#include <QString>
#include <array>

struct FreeTradeMunicipality {
    QStringView state, name;
    QStringView giaCode;  // in the state's monthly declaration
    QStringView benefit;
    QStringView area = {};  // that has several municipalities
};

inline constexpr std::array<FreeTradeMunicipality, 17> KTBMUNICIPIOSZF{{
    {u"RR", u"BOA VISTA", u"00301", u"Livre comércio"},
    {u"RR", u"BONFIM", u"00307", u"Livre comércio"},
    {u"AC", u"BRASILÉIA", u"00105", u"Livre comércio", u"BRASILÉIA"},
    {u"AC", u"CRUZEIRO DO SUL", u"00107", u"Livre comércio"},
    {u"AC", u"EPITACIOLÂNDIA", u"99998", u"Livre comércio", u"BRASILÉIA"},
    {u"RO", u"GUAJARÁ MIRIM", u"00001", u"Livre comércio"},
    {u"AM", u"ITACOATIARA", u"99999", u"Livre comércio"},
    {u"RO", u"JI-PARANÁ", u"99999", u"Livre comércio"},
    {u"AP", u"MACAPÁ", u"00605", u"Livre comércio", u"MACAPÁ"},
    {u"AM", u"MANAUS", u"00255", u"Zona Franca", u"MANAUS"},
    {u"RR", u"PACARAIMA", u"99999", u"Livre comércio"},
    {u"RO", u"PORTO VELHO", u"99999", u"Livre comércio"},
    {u"AM", u"PRESIDENTE FIGUEIREDO", u"09841", u"Zona Franca", u"MANAUS"},
    {u"AC", u"RIO BRANCO", u"99999", u"Livre comércio"},
    {u"AM", u"RIO PRETO DA EVA", u"09843", u"Zona Franca", u"MANAUS"},
    {u"AP", u"SANTANA", u"00615", u"Livre comércio", u"MACAPÁ"},
    {u"AM", u"TABATINGA", u"09847", u"Livre comércio"},
}};

// Its row, or null when the municipality has no such benefit. Accents, blanks and case of the name do not
// matter.
const FreeTradeMunicipality* VERIFICAseMUNICIPIOdeZONA_FRANCA(const QString& city, const QString& state);

// Whether SUFRAMA registers companies there: in some states wherever they are.
bool isInAreaOfSuframa(const QString& city, const QString& state);
