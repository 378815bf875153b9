// Copying files that may take minutes, and that must arrive as they are.
#pragma once

#include <QByteArray>
#include <QString>
#include <functional>

namespace files {

constexpr qint64 kCopyBlock = 256 << 10;
// Called for each block of each pass over a file; false gives up.
using GoOn = std::function<bool()>;

[[nodiscard]] bool copyFile(const QString& from, const QString& to, const GoOn& goOn);

// The SHA-256 digest of two files that have the same content; empty when they differ or can't be read.
QByteArray commonDigest(const QString& one, const QString& other, const GoOn& goOn);

}  // namespace files
