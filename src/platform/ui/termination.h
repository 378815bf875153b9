// The system's wish that the program ends: the computer is shut down, the user's session ends.
#pragma once

#include <functional>

// Calls the handler on the window thread, whatever window is open then.
void whenAskedToEnd(std::function<void()> handler);
