// The access key of the company's own notes.
#pragma once

#include <QDate>
#include <QString>

namespace TchaveNfeTRATA {

// For the company of DMARQUIVOS.TBEMPREINS, which is open, in the present mode of emission. A series that is
// no number counts as 1.
QString GERACAOdaCHAVEdeACESSO(const QString& series, const QDate& issued, int number);
QString GERACAOdoCODIGO_cNF(int number);

}  // namespace TchaveNfeTRATA
