// What stands in the menus and on the tool bar of the main window.
#pragma once

#include <span>

// The module of the suite without which an action makes no sense.
enum class Needs { Nothing, Accounting, Receivables, FiscalBooks, Stock };

// One line of a menu. Lines below it with a greater depth make it a submenu; the caption "-" is a line
// between two groups.
struct MenuLine {
    int depth;  // 0: in the menu bar
    const char* caption;
    const char* action = "";  // its name, by which its function is offered
    const char* icon = "";    // a menu of the menu bar shows it in a banner along its edge
    Needs needs = Needs::Nothing;
};

// A button that does the same as a menu line.
struct ToolButton {
    const char* name;
    const char* hint;
    const char* icon;
    const char* action;  // of the menu line
    bool endsGroup = false;
};

std::span<const MenuLine> menuLines();
std::span<const ToolButton> toolButtons();
