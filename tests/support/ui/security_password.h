#pragma once

#include "support/ui/test_user.h"

// The next window asks for the security password.
inline void typeSecurityPassword(TestUser& user, const QString& password) {
    user.inForm("TFRMZUNOCONFSENHA", [&user, password] {
        user.type("TXTSENHAdeSEGURANCA", password);
        user.press("BTNOK");
    });
}
