// What the start of the module has done by functions that are not its own. Unset ones are left out.
#pragma once

#include <QColor>
#include <QString>
#include <functional>

struct CertificateStatus {
    QString text;  // how long it is valid; empty when the company has none here
    QColor color;
};

struct EntryNeighbours {
    std::function<void()> restoreBackup;  // without a question before it
    std::function<CertificateStatus()> companyCertificate;
    std::function<void()> readTaxBurden;  // the file with the tax burden of products, after an upgrade
};

inline EntryNeighbours entryNeighbours;
