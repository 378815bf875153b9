// The company's account on its city's site, which the provider Fiorilli asks for with every request.
//
// All stations read it from the company's settings. The password stands there encrypted with the company's
// certificate: whoever may sign can use it, and with a new certificate it has to be typed again.
#pragma once

#include <QString>

class TznCERTIFICADO;

struct CityLogin {
    QString user, password;
};

// A password that still stands there as it was typed is encrypted on the way.
CityLogin readCityLogin(TznCERTIFICADO& certificate);
void keepCityLogin(const CityLogin& login, TznCERTIFICADO& certificate);
