// How often contracts, services and customers are billed.
#pragma once

#include "framework/codes/code_decoder.h"

class QComboBox;

namespace TtrataPERIODICIDADES {

enum class TperiodoTRADUZ {
    periodoCODIGOtoNUMERICO,
    periodoCODIGOtoTXTREDUZIDO,
    periodoCODIGOtoTEXTOCOMPLETO,
    periodoCODIGOtoTEXTOcomCHEQUE,
    periodoNUMERICOtoCODIGO
};
using enum TperiodoTRADUZ;

extern const CodeDecoder<TperiodoTRADUZ> TRPERIODICIDADES;

// Fills the box, where the place of an item is its number, and selects the code's item.
void PREPARA_COMBOBOXdePERIODICIDADES(QComboBox& box, const QString& code);

}  // namespace TtrataPERIODICIDADES
