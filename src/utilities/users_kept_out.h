// For tools that need the installation for themselves.
#pragma once

#include "company/users_block.h"
#include "framework/state/trace.h"

// Blocks all other users until the end of a scope. False when one of them is at work, which was shown.
class UsersKeptOut {
  public:
    explicit UsersKeptOut(TopcCONFIRMA confirmation)
        : m_areOut(ZUNOPUSU_BLOQ_LIB_GERAL(usuopcBLOQUEIO, confirmation)) {}
    ~UsersKeptOut() {
        if (!m_areOut) return;
        notingErrors("UsersKeptOut",
                     [] { (void)ZUNOPUSU_BLOQ_LIB_GERAL(usuopcLIBERACAO, opcSEM_CONFIRMACAO); });
    }
    UsersKeptOut(const UsersKeptOut&) = delete;
    UsersKeptOut& operator=(const UsersKeptOut&) = delete;

    explicit operator bool() const { return m_areOut; }

  private:
    bool m_areOut;
};
