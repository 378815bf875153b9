// Fetching the program that brings the installation to the maker's latest version.
#pragma once

// Downloads it into a fixed folder, where the user runs it later. A module that the maker has not signed
// never reaches the disk: the server and the maker's public key stand in the settings, section "ATUALIZACAO".
void ZN_ATUALIZAVERSAO();
