// The functions of the program as the main window's menu calls them.
//
// Each folder offers its own in a list, by the names that the menu's table of actions gives them:
//
//   MenuFunctions partiesFunctions() {
//       return {
//           {"arq_cadcli", [] { CONTACLI_MANUT(nullptr, 0); }},
//       };
//   }
//
// The program puts the lists together and gives them to the main window, so that no folder needs to be built
// for another one's sake.
#pragma once

#include <QList>

struct MenuFunction {
    const char* action;
    void (*run)();
};
using MenuFunctions = QList<MenuFunction>;
