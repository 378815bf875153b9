// The NF-e of an order, as signed XML.
#pragma once

#include <QString>

class TznNFEMeNFES;
struct TmanFATURPED;

enum class NotePurpose { Sending, Preview };

// Gives the order its access key, and the working day when it has no date yet; leaves the note in
// services.XML_ASSINADO. Nothing is stored. The tables of EMISSAOnfePRODUTOS_ARQUIVOS() are open. False: the
// note that it refers to was not found or it could not be signed, and the user was told.
[[nodiscard]] bool FORMATACAOdoXMLdaNFdePRODUTOS(TmanFATURPED& order, TznNFEMeNFES& services,
                                                 NotePurpose purpose);

// What the customer with this code lacks for an NF-e; empty when nothing. Leaves the customers on him.
QString PREP_CONTACLIparaEMISSAOdaNFeM(const QString& code);
