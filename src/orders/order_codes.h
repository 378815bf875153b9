// Codes of orders, quotes and work orders in numbers, words and colours.
#pragma once

#include <QColor>

#include "framework/codes/code_decoder.h"

enum class TtremipedTRADUZ { tremipedCODIGOtoNUMERICO, tremipedNUMERICOtoCODIGO, tremipedCODIGOtoTEXTO };
using enum TtremipedTRADUZ;

extern const CodeDecoder<TtrgerTRADUZ> PED_TRNFDEMOPED;      // goods for demonstration, to come back
extern const CodeDecoder<TtrgerTRADUZ> PED_TREMITDUPPED;     // trade bill; its texts are equally wide
extern const CodeDecoder<TtremipedTRADUZ> PRC_TREMITENFPED;  // which invoice an order leads to
extern const CodeDecoder<TtrgerTRADUZ> INS_TREMIETIINS;      // labels that the installation prints

// The colour of a quote's line, by its situation.
QColor SITUACTV_QUALCOLOR(const QString& situation);
// The colour of the line of the current work order.
QColor SITORDSER_QUALCOLOR();
