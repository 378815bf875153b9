// What the user sees when another station holds a table file and hangs.
#pragma once

// From now on he is asked every 20 seconds whether to wait on.
void askAboutLongWaits();
