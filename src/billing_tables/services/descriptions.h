// What invoices say about a service, in several lines. The first line and their number stand in the service's
// own record, the others in DMCONTAS.TBCONTADSC, which is open.
#pragma once

#include <QStringList>

// Whose description: that of the current record of the billing services, or of the customers' services.
enum class DescriptionOwner { dscSERVICOdoFATURAMENTO, dscSERVICOdoCLIENTE };
using enum DescriptionOwner;

constexpr int kMostDescriptionLines = 255, kDescriptionLineLength = 60;

QStringList CONTADSC_LEITEM(DescriptionOwner owner);  // at least one line, which may be empty
// All or nothing. False: another station has a record, and the user gave up.
[[nodiscard]] bool CONTADSC_GRAVAITEM(DescriptionOwner owner, const QStringList& lines);
[[nodiscard]] bool CONTADSC_EXCLUSAO(DescriptionOwner owner);  // before the service itself is deleted

// For the invoice of the current service of a customer: its own description, else that of its billing
// service. Both tables are open.
QStringList PREPARA_DESCRICAOdoSERVICO();
