#include "platform/files/gzip.h"

#include <zlib.h>

#include <QScopeGuard>

QByteArray files::gunzip(const QByteArray& packed) {
    constexpr int gzipHeader = 16;
    constexpr qsizetype largest = 64 << 20;
    z_stream stream{};
    if (inflateInit2(&stream, gzipHeader + MAX_WBITS) != Z_OK) return {};
    const auto end = qScopeGuard([&] { inflateEnd(&stream); });
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.constData()));
    stream.avail_in = uInt(packed.size());
    QByteArray text;
    while (text.size() < largest) {
        char piece[1 << 14];
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        const int result = inflate(&stream, Z_NO_FLUSH);
        text.append(piece, qsizetype(sizeof piece - stream.avail_out));
        if (result == Z_STREAM_END) return text;
        if (result != Z_OK) break;
    }
    return {};
}
