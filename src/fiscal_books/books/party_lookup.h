// The customer or supplier of a document that comes from outside, where our codes are not known.
#pragma once

#include <QString>

struct PartyOfDocument {
    bool exists = false;
    QString code;  // of one that does not exist: a free code for it; empty when none is left
};

// By its CNPJ or CPF; a foreigner, who has none, by name and address. Direction "S" seeks a customer, any
// other a supplier. That table is open, and stays on the party found.
PartyOfDocument LOCALIZACAO_CLIFORtoCODIGOENCONTRADO(const QString& direction, const QString& taxNumber,
                                                     const QString& name, const QString& address);
