// The menu's entries for cities that take RPS, and answer with their NFS-e, as text files.
#pragma once

void AEX_REMESSARPSSERVICO();
void AEX_LERETORNORPS();

// How old an RPS may be to go into a file.
constexpr int kDaysForRemittance = 10;
