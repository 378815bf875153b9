// What this folder offers to the main window's menu.
#pragma once

#include "framework/ui/menu_functions.h"

MenuFunctions orderFormsFunctions();
