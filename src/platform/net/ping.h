// Whether another computer answers at all.
#pragma once

#include <QString>
#include <optional>

struct Echo {
    QString from;  // its IPv4 address
    int bytes = 0, timeToLive = 0, milliseconds = 0;
};

// One echo request. Nothing: no such host, no answer in time, or this computer does not let its users ask.
std::optional<Echo> ping(const QString& host, int sequence, int timeoutMilliseconds = 3000);
