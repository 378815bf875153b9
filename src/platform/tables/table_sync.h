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

// At the program's end the table is marked as one that is on the disk with its index, unless somebody has it
// open: after the machine's next start it then need not be looked through. For tables that take long to look
// through.
void finishAtExit(const std::string& path, const std::string& indexPath);

// What is left of all this at the program's end. Goes by itself with the application object.
void finishTables();
