// EAN-13 bar codes of the company's own.
#pragma once

#include <QString>
#include <optional>

// The next one, from the company's prefix and counter; it is used up even if no product gets it. Nothing when
// there is no prefix or the record is in use, which was shown.
std::optional<QString> drawBarCode();
