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

TEST_F(UsageLogReports, TheBrowseFindsAnEventAndShowsIt) {
    for (const auto& [who, event] : {std::pair{"ANA", 905}, {"JOAO", 973}})
        Installation::add("ZUNOPLOG", {{"CODUSU", who},
                                       {"DATEVENT", QDate(2025, 3, 1)},
                                       {"CODEVENT", event},
                                       {"CAMPOLOG", "SENHA ERRADA"}});
    typePassword();
    user.inForm("TFRMZNCONSULTA", [&] {
        user.choose("CMBCONSULTA", "Código do Usuário");
        user.type("TXTSTRCONSULTA", "JOAO");
        user.press("BTNCONSULTAINDIVIDUAL");
        user.inForm("TFRMZUNOPLOGMOSTRA", [&] {
            user.picture("usage_log_event");
            EXPECT_EQ(user.text("LBLCODUSUPLOG") + " " + user.text("LBLDATEVENT"), "JOAO 01/03/2025");
            EXPECT_EQ(user.text("LBLCAMPOLOG"), "SENHA ERRADA");
            user.press("BTNSAIDA");
        });
        user.press("BTNABRECONSULTA");
        user.press("BTNSAIDA");
    });
    ZUNOPLOG_CONSULTA();
}
