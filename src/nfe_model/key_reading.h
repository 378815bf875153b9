// What the 44 digits of an access key tell, and whether a typed key belongs to its document.
#pragma once

#include <QDate>
#include <QString>

namespace TchaveNfeTRATA {

QDate MESdaCHAVE(const QString& key);  // the first day of the month of issue
int SERIEdaCHAVE(const QString& key);
// His CNPJ, or the CPF of a farmer who has none: these have series of their own, 920 to 969.
QString EMITENTEdaCHAVE(const QString& key);
int NUMEROdaCHAVE(const QString& key);
QString TIPOdeEMISSAOdaCHAVE(const QString& key);  // tpEmis
bool ehCHAVEdeCONTINGENCIA(const QString& key);

// "35.2405.11222333000181.55.001.000001234.107001234-2"
QString NFe_EDITA_CHAVEdeACESSO(const QString& key);
// Of the first 43 digits; "0" unless there are 43 or 44.
QString NFe_CALCULA_DACdaCHAVEdeACESSO(const QString& key);
// Whether a typed key belongs to the document; number 0 and no date are not compared. Only the species "M55"
// and "M57" have a key. The reason of a refusal is in KMENS_GERAL.
bool NFe_CONSISTE_CHAVEdeACESSO(const QString& key, int number, const QString& species, const QDate& issued);

}  // namespace TchaveNfeTRATA
