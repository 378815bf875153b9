// A note that the authority has authorised, as the company keeps it.
#pragma once

#include <gtest/gtest.h>

#include "nfe_model/access_key.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"

// Files it with what it says of its recipient, and returns its key.
inline QString fileNote(int number, const QDate& issued, const QString& recipient) {
    const QString id = GeraChaveNFe(35, 1, "11222333000181", issued, 1, number, 1, 55),
                  folder = TznxmlTRATA::DIRETORIOdosGRAVADOS(issued, tpdirCOMcriacaodoDIRETORIO),
                  note = "<nfeProc><NFe><infNFe Id=\"" + id + "\"><ide><tpAmb>1</tpAmb></ide><dest>" +
                         recipient + "</dest></infNFe></NFe></nfeProc>";
    EXPECT_TRUE(files::writeFile(folder + QString("\\NFeM-%1-procNFe.xml").arg(number, 6, 10, QChar('0')),
                                 note.toUtf8()));
    return id.mid(3);
}
