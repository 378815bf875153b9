#include "parties/places/free_trade_zones.h"

#include <algorithm>

#include "framework/text/contact_data.h"

const FreeTradeMunicipality* VERIFICAseMUNICIPIOdeZONA_FRANCA(const QString& city, const QString& state) {
    const auto found = std::ranges::find_if(KTBMUNICIPIOSZF, [&](const FreeTradeMunicipality& row) {
        return row.state == state && VERIFICAseMESMO_MUNICIPIO(city, row.name.toString(), msgSEM_MENSAGEM);
    });
    return found == KTBMUNICIPIOSZF.end() ? nullptr : &*found;
}

bool isInAreaOfSuframa(const QString& city, const QString& state) {
    return QStringList{"AC", "AM", "RO", "RR"}.contains(state) ||
           VERIFICAseMUNICIPIOdeZONA_FRANCA(city, state) != nullptr;
}
