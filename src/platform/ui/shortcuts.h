// The letters behind "&", with which Alt presses a button or opens a tab.
#pragma once

class QWidget;

// Two things with the same letter would both only get the cursor. Of those that are on the screen together
// the later one gets another letter of its text, or none; buttons of the window come before tabs.
void separateShortcuts(QWidget& window);
