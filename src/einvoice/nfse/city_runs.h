// The two runs through the orders that talk to the city's provider, from the menu. Each ends with a listing.
#pragma once

constexpr int KFUNCAO_REMESSAdeRPS = 117;  // the right to both, and to the text files in their place

// After so many orders in a row without an answer both leave out the others: each would keep the user
// waiting, and be one more whose note he has to look for.
constexpr int kMostSilences = 3;

// Sends the RPS of service orders.
void AEX_REMESSAXMLSERVICO();
// Fetches the NFS-e of those that GINFES has taken.
void AEX_RETORNOXMLSERVICO();
