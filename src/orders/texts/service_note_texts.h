// The texts of service notes and receipts. The customer is the current one.
#pragma once

#include "orders/texts/order_remarks.h"

namespace TnfIMPRESSAO {

// Takes the installation's texts for all receipts and all service notes; they stay when orders are loaded.
void LE_HISTORICOS_GERAIS(TmanFATURPED& order);

// Whether the municipality of the main address, or of the one for deliveries, has its IBGE code. Shows why
// not.
bool R04_VALIDACAOdoIBGEdoCLIENTE();
bool R04_VALIDACAOdoIBGEdeENTREGA();

// Each service with quantity, description and values.
QStringList R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(const TmanFATURPED& order);
// The same, or one line for a contract whose customer wants no detail.
QStringList R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(const TmanFATURPED& order);
// Net value and due dates.
QStringList R04_PREPARA_FATURAMENTOdoSERVICO(const TmanFATURPED& order);

// All that a city is told: these lines of the services, remarks and due dates, with a blank line between
// them.
QStringList descriptionOfRps(const TmanFATURPED& order, QStringList services, TrotoriFATURAMENTO origin);

// The same in one text, as a city takes it. When it would get too long the blanks between the columns make room, and
// then the last services and remarks: what is withheld and when it is due have to be told.
struct CitysText {
    QString delimiter;
    qsizetype longest;
    bool hasBlankLines = true;
};
QString descriptionOfRps(TmanFATURPED order, QStringList services, TrotoriFATURAMENTO origin,
                         const CitysText& city);

}  // namespace TnfIMPRESSAO
