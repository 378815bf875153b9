// The cancellation of a sales quotation, for all who cancel one.
#pragma once

#include <QString>

namespace TznADM {

// Marks the sales quotation on which its table stands; false when another station has it.
[[nodiscard]] bool ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA(const QString& situation);
}  // namespace TznADM
