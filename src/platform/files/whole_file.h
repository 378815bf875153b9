// writeFile() for a content that is not in memory all at once.
#pragma once

#include <functional>

class QIODevice;
class QString;

namespace files {

// The file appears, or replaces an older one, only when `write` returns true and all is on the disk.
[[nodiscard]] bool writeWholeFile(const QString& path, const std::function<bool(QIODevice& file)>& write);

}  // namespace files
