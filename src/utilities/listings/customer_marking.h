// The list in which the user marks the customers that labels and mailings shall take.
#pragma once

// The customers' table is open. Each mark is written at once, and is seen by all stations.
void CONTACLI_MARCAR();
