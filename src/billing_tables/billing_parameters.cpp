#include "billing_tables/billing_parameters.h"

#include "framework/tables/data_modules.h"

QString FATURINS_ABREFLAGFAT(TflgFLAGFAT flag) {
    return readFlag(DMARQUIVOS.TBARQINS, "FLAG_FAT", flag);
}

bool FATURINS_GRAVAFLAGFAT(TflgFLAGFAT flag, const QString& value) {
    return writeFlag(DMARQUIVOS.TBARQINS, "FLAG_FAT", flag, value, "FATURINS_GRAVAFLAGFAT");
}

QString FATURINS_ABRELAYNFINS(TflgLAYNFINS flag) {
    return readFlag(DMARQUIVOS.TBARQINS, "LAYNFINS", flag);
}

bool FATURINS_GRAVALAYNFINS(TflgLAYNFINS flag, const QString& value) {
    return writeFlag(DMARQUIVOS.TBARQINS, "LAYNFINS", flag, value, "FATURINS_GRAVALAYNFINS");
}
