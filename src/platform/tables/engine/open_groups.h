// The groups of changes that other stations have open, as their undo files tell, and the putting back of
// those whose station has died. Folders are named without symbolic links.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

// Another station may have mounted its folders in other places: a group's other folders are looked for where
// it says, and among those in which this program has opened tables.
void noteTableFolder(const std::string& folder);

// Puts the changes of dead stations back that concern tables of the folder; false when a table that is needed
// for it is in exclusive use. `othersAlive`: groups of living stations are open there. Throws, and leaves
// everything to a station that can do it, when one of a group's folders is not to be found.
bool settleDeadGroups(const std::string& folder, bool& othersAlive);
bool hasGroups(const std::string& folder);  // of other stations, dead or alive

constexpr uint32_t anyRecord = 0;

// For each record that an open group of another station has written, the first byte that it had before: 0 for
// a new one, and for all records while a group is open whose images are out of this station's reach.
using FormerStates = std::vector<std::optional<unsigned char>>;
FormerStates formerStatesInOpenGroups(const std::string& folder, const std::string& table,
                                      std::span<const uint32_t> records);
inline std::optional<unsigned char> formerStateInOpenGroup(const std::string& folder,
                                                           const std::string& table, uint32_t record) {
    return formerStatesInOpenGroups(folder, table, {&record, 1}).front();
}
