// What this folder and the framework offer to the main window's menu.
#pragma once

#include "framework/ui/menu_functions.h"

MenuFunctions startupFunctions();
// Those of all folders.
MenuFunctions allFunctions();
