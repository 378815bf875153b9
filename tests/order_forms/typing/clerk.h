// A clerk at the order forms of a company with stock, receivables and accounting.
#pragma once

#include "billing_tables/billing_parameters.h"
#include "framework/state/state.h"
#include "order_forms/typing/order_entry.h"
#include "orders/record/order_store.h"
#include "platform/ui/line_grid.h"
#include "support/accounting.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

struct Clerk : testing::Test, OrderCompany {
    using Work = std::function<void()>;
    Clerk() {
        znGERAL.KISTEMalgumSERVICO = false;
        company.open();
        company.change("FATURINS", {{"CODTCPINS", "1X"}, {"CODTRANS", "T1"}});
    }

    static void set(TflgFLAGFAT flag, const char* value) { EXPECT_TRUE(GRAVAFLAG(flag, value)); }

    // Where the cursor is; each "|" is Enter.
    void keys(const QString& text) {
        const QStringList parts = text.split('|');
        for (int i = 0; i < parts.size(); ++i) {
            if (i > 0) user.key(Qt::Key_Return);
            user.typeHere(parts[i]);
        }
    }

    bool include(const char* form, const Work& work) {
        user.inForm(form, work);
        return OrderEntry().FATURPED_INCALT(fmINCLUSAO);
    }
    bool alter(int number, const char* form, const Work& work) {
        user.inForm(form, work);
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        return OrderEntry().FATURPED_INCALT(fmALTERACAO);
    }

    // The button is refused with this message, and the cursor goes to that control.
    void refused(const char* button, const QString& message, const char* control) {
        user.answer(message);
        user.press(button);
        EXPECT_EQ(user.focused(), QString(control)) << message.toStdString();
    }
    void giveUp() {
        user.answer("o que foi digitado ?", "Sim");
        user.key(Qt::Key_Escape);
    }
    bool isEnabled(const char* control) const { return user.findWidget(control).isEnabled(); }
    QString line(const char* list, int row) const {
        return user.find<LineGrid>(list).rowTexts(row).join('|');
    }

    Accounting accounting{company};
    TestUser user;
};
