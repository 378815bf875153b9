// Tables on a file server that the program has just closed.
#pragma once

#include <chrono>
#include <memory>

#include "platform/tables/host_file.h"

class OpenTable;

// Opening a table there costs dozens of calls over the network, and what the user does next mostly needs the
// same ones. So they stay open for a moment, as if a window were still using them; whoever wants one for
// himself waits that long for it.
constexpr auto momentAfterClosing = std::chrono::seconds(3);

void closeSoon(std::shared_ptr<OpenTable> table);
void closeOneOverdue();  // for a long run that lets no events through
void closeNow(const HostFile::Identity& table);
void closeAllNow();  // before waiting for another station, who may be waiting for one of them
