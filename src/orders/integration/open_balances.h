// What customers and suppliers have open. A restore, or a change of folders, gives a register other titles.
#pragma once

class QString;
struct Register;

// Counts anew what the companies that work with the register in that folder have open with each of its
// parties. False, after the user was told: nothing was changed.
[[nodiscard]] bool recountBalances(const Register& parties, const QString& folder);
