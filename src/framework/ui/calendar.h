// A day chosen with the mouse.
#pragma once

class TZNGETDATA;

// Drops a calendar down below the field: lookUp(TXTDATA, [this] { chooseDay(TXTDATA); });
void chooseDay(TZNGETDATA& field);
