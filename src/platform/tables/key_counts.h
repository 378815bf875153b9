// What a tag with few different keys, which are texts, tells by itself. No record is read, so that the
// cursor's filter does not matter and deleted records count: a key can tell them by DELETED().
#pragma once

#include <QMap>
#include <functional>

class Cursor;

// How many records each class of keys has, in the cursor's tag.
QMap<int, quint32> countKeys(const Cursor& cursor, const std::function<int(const QString& key)>& classOf);

QList<quint32> recordsOfKeys(const Cursor& cursor, const std::function<bool(const QString& key)>& isWanted);
