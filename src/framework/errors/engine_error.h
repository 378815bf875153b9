// What went wrong in a table, in words: which table, what is missing, and what was found on the disk.
#pragma once

#include <QString>

class TableError;

// For user and maker, one fact a line.
QString ERRO_ARQUIVO_ADS(const TableError& error);
