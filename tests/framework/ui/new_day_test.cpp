#include "framework/ui/new_day.h"

#include <QScopedValueRollback>

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "support/ui/test_user.h"

// A station that was left open over the night.
TEST(NewDay, IsOfferedOnceToWhoeverWorksInTheComputersDay) {
    const QDate today = QDate::currentDate(), yesterday = today.addDays(-1);
    const QScopedValueRollback state(znGERAL);
    hooks.beginDay = [](const QDate& day) { znGERAL.DATADIA = day; };
    TestUser user;
    offerNewDay();  // nobody's day has passed
    znGERAL.DATADIA = yesterday;
    offerNewDay();  // it was chosen on purpose
    EXPECT_EQ(znGERAL.DATADIA, yesterday);

    znGERAL.followsComputer = true;
    user.answer("O dia mudou", "Sim");
    offerNewDay();
    offerNewDay();
    EXPECT_EQ(znGERAL.DATADIA, today);

    znGERAL.DATADIA = today.addYears(1);  // the clock was wrong at the login, and has been set since
    user.answer("O dia mudou", "Sim");
    offerNewDay();
    EXPECT_EQ(znGERAL.DATADIA, today);

    znGERAL.DATADIA = yesterday;
    user.answer("O dia mudou", "Não");
    offerNewDay();
    offerNewDay();
    EXPECT_EQ(znGERAL.DATADIA, yesterday);
}
