// The records without which nothing starts: what the installation, its modules and the first company are like
// until somebody says otherwise, and the user who does.
#pragma once

#include <QString>

inline const QString KPRIMEIRO_USUARIO =
    "SUPERVISOR";  // has every right, and sets his password when he comes
inline const QString KPRIMEIRA_EMPRESA = "EMPRESA 1";

// Into the new tables in `folder`, which is going to be `finalFolder`.
void addFirstRecords(const QString& folder, const QString& finalFolder);
