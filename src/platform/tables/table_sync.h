// Bringing tables to the disk.
#pragma once

#include <string>

class HostFile;

// All that stands in the table, and before it the former images of what open groups have changed there: when
// the machine stops, those groups can be put back. For the holder of the header's lock.
void syncTable(HostFile& table);

// The same within two seconds, between two events of the program, which reports a disk that fails. A table
// that has been removed by then is left out.
void syncSoon(const std::string& path);

// Marks a table that has just been closed as one that is on the disk with its index, unless somebody still
// has it open. Without that it is looked through after the machine's next start, and on another machine's
// disk, whose starts nobody can see from here, whenever it is opened by nobody but one station.
void finishTable(const std::string& path, const std::string& indexPath);

// What syncSoon() has left at the program's end. Goes by itself with the application object.
void finishTables();
