// Telling whether two files have the same content, without having both at hand.
#pragma once

#include <QByteArray>
#include <QString>

namespace files {

// The SHA-256 digest of a file of any size; empty when it can't be read.
QByteArray fileDigest(const QString& path);

}  // namespace files
