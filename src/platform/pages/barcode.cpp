#include "platform/pages/barcode.h"

#include <zint.h>

#include <memory>

#include "platform/pages/page_document.h"

namespace {

int symbology(BarcodeKind kind) {
    switch (kind) {
        case BarcodeKind::Interleaved2of5:
            return BARCODE_C25INTER;
        case BarcodeKind::Ean:
            return BARCODE_EANX;
        case BarcodeKind::QrCode:
            return BARCODE_QRCODE;
        case BarcodeKind::Code128:
            break;
    }
    return BARCODE_CODE128;
}

}  // namespace

QPainterPath barcodeModules(BarcodeKind kind, const QString& text) {
    const std::unique_ptr<zint_symbol, void (*)(zint_symbol*)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    const QByteArray utf8 = text.toUtf8();
    if (!symbol || utf8.isEmpty()) return {};
    symbol->symbology = symbology(kind);
    symbol->input_mode = UNICODE_MODE;
    const auto* source = reinterpret_cast<const unsigned char*>(utf8.constData());
    if (ZBarcode_Encode(symbol.get(), source, int(utf8.size())) >= ZINT_ERROR) return {};

    QPainterPath modules;
    for (int row = 0; row < symbol->rows; ++row) {
        const auto dark = [&](int x) {
            return x < symbol->width && symbol->encoded_data[row][x / 8] >> (x % 8) & 1;
        };
        for (int x = 0; x < symbol->width; ++x) {
            const int start = x;
            while (dark(x)) ++x;
            if (x > start) modules.addRect(start, row, x - start, 1);
        }
    }
    return modules;
}
