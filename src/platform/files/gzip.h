// Texts compressed by gzip.
#pragma once

#include <QByteArray>

namespace files {

// Empty when it is damaged, or larger than anything that is sent so.
QByteArray gunzip(const QByteArray& packed);

}  // namespace files
