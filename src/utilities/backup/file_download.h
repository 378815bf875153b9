// One file from a web server.
#pragma once

#include <optional>

#include "platform/net/network.h"

enum class TEvDownError {
    deInvalidURL,
    deInvalidFile,
    deOverwrite,
    deDownloding,
    deConnect,
    deCreateFile,
    deOpenURL,
    deWriteFile,
    deTimeOut,
    deAbort,
    deIncomplete
};
using enum TEvDownError;
QString textOf(TEvDownError error);

struct TEvFileDownload {
    QByteArray content;  // what has arrived
    std::optional<TEvDownError> error;
};
// Over HTTPS only. Less than the server has announced is an error.
TEvFileDownload GetNetFile(const QString& address, const Progress& progress = {});
