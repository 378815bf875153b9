#include "utilities/support/usage_log_reports.h"

#include "support/listings.h"
#include "utilities/tool_company.h"

using UsageLogReports = ToolTest;

TEST_F(UsageLogReports, AccessControlListsOnlyRefusals) {
    for (const auto& [event, text] :
         {std::pair{973, "SENHA ERRADA"}, {905, "ENTRADA"}, {34, "*** PERFIL NÃO AUTORIZADO ***"}})
        Installation::add("ZUNOPLOG", {{"CODUSU", "JOAO"},
                                       {"DATEVENT", QDate(2025, 3, 1)},
                                       {"SISTEMLOG", 15},
                                       {"CODEVENT", event},
                                       {"CAMPOLOG", text}});
    typePassword();
    const QStringList lines = printedOnce(
        user, [] { ZUNOPLOG_LISTA(rellogCONTROLE_ACESSO); },
        [&] {
            user.inForm("TFRMZUNOPLOGLISTA", [&] {
                user.type("TXTDATEVENTINI", "01/03/2025");
                user.press("BTNOK");
            });
        });
    EXPECT_EQ(lines.filter("JOAO").size(), 2);
    EXPECT_EQ(lines.filter("SENHA ERRADA").size(), 1);
}
