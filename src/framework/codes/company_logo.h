// The company's logo on the documents that it issues.
#pragma once

#include <QImage>
#include <QString>

namespace TznADM {

inline QImage vtLOGOdaEMPRESA;
// The logo's file; "Não Definido" until it was looked for, empty when there is none.
inline QString vtENDERECOdoLOGOdaEMPRESA = "Não Definido";

// Looks for the company's own file, then for those of the installation. Without any, the logo is a blank
// picture.
void NFe_IDENTIFICA_LOGOdaEMPRESA();

}  // namespace TznADM
