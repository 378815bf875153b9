// The signature block of an electronic invoice.
#pragma once

#include <QString>

#include "nfe_model/xml_generator.h"

struct TSignature {
    TGerador Gerador;
    QString URI;  // the access key that the signature refers to, also as it stands there: "#NFe3521..."
    QString DigestValue, SignatureValue;
    QString X509Certificate;  // in Base64

    void Clear();
    // Writes the block into the generator; false when that has alerts.
    bool GerarXML();
};
