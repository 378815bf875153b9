// One order goes to the city's provider as an RPS, in a batch of its own.
#pragma once

#include <QStringList>

#include "einvoice/nfse/city_login.h"

class TznTRATANFeM;
struct TmanFATURPED;

struct RpsSending {
    QStringList faults;     // in lines for the listing; none when the RPS was taken
    bool isSilent = false;  // neither "yes" nor "no" has come back
};

// Numbers the loaded order, sends it, and notes on it what the provider has answered.
RpsSending sendRps(TznTRATANFeM& invoices, TmanFATURPED& order, const CityLogin& login);
