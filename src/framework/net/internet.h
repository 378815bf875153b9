// Whether this computer reaches the Internet.
#pragma once

#include <QIcon>
#include <QString>

// Asks the maker's site; the reason of a failure is in KMENS_GERAL.
bool VERIFICAseINTERNETestaCONECTADA();

QString TR_STATUS_INTERNET_TEXTO();
QIcon TR_STATUS_INTERNET_IMAGEM();
