// The form of a record that names an account of the chart.
#pragma once

#include "fiscal_books/accounting/chart/chart.h"
#include "framework/registers/register_form.h"
#include "framework/state/state.h"

class LedgerAccountForm : public RegisterForm {
  public:
    using RegisterForm::RegisterForm;

  protected:
    // Nothing without accounting.
    void addLedgerAccount(Panel page, QString& account) {
        if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return;
        LineEdit& edit = field(account);
        page.row("Conta Contábil", edit);
        if (isDisplay() || !CONTABILIDADEehLOCAL()) return;
        CONTBPLA.offerIn(*this, edit);
        whenLeft(edit, [&edit] {
            const OpenTables chart(CONTBPLA.table);
            return chart && CONTBPLA_NALINHA(edit);
        });
    }
};
