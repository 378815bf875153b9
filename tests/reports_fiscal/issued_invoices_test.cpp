#include <gmock/gmock.h>

#include <QCheckBox>

#include "reports_fiscal/billing/billing_reports.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

using testing::ElementsAre;
using testing::IsEmpty;

TEST(IssuedInvoices, ShowGapsOnlyWhenAllNotesAreTakenAndAddUpTheValidOnes) {
    Installation company(
        {"FATURINS", "FATURPED", "FATURHPE", "FATURPEM", "FATUROPE", "CONTACLI", "LIVROFIS"});
    company.add("CONTACLI", {{"CODIGOCLI", "C1"},
                             {"RAZSOCCLI", "PADARIA SÃO JOÃO"},
                             {"CIDADECLI", "SANTOS"},
                             {"ESTADOCLI", "SP"},
                             {"CGCCLI", "11222333000181"}});
    int order = 0;
    for (const auto& [number, situation] :
         {std::pair{7, "S"}, {1, "S"}, {2, "C"}, {2, "S"}, {4, "S"}, {5, "N"}})
        company.add("FATURPED", {{"NUMEROPED", ++order},
                                 {"NUMNFPED", number},
                                 {"SITUAPED", situation},
                                 {"EMITENFPED", "S"},
                                 {"MATBASFATP", "+"},
                                 {"CONTEUDPED", "M"},
                                 {"CODCLIPED", "C1"},
                                 {"CODFISPED1", "5.102"},
                                 {"DATCONTPED", QDate(2024, 3, 5)},
                                 {"VALMATPED", 100.1},
                                 {"VALCONTPED", 100.1},
                                 {"VALICMPED", 18.02}});
    company.add("FATURPEM", {{"NUMPEDPEM", 1},
                             {"TIPODOCPEM", "M"},
                             {"CODMATPEM", "A"},
                             {"CODFISPEM", "5.102"},
                             {"CSTICMPEM", "060"},  // its supplier has withheld the tax
                             {"INCSTRPEM", 140},
                             {"VALSTRPEM", 7.2},
                             {"VALICMPEM", 18.0}});
    TestUser user;
    const auto listed = [&](const QString& content) {
        return printed(user, REL_NOTASEMITIDAS, "issued_invoices", [&] {
            user.inForm("TFRMRELNOTASEMITIDAS", [&] {
                user.choose("RADCONTEUDPED", content);
                user.find<QCheckBox>("CHKLISTACLIENTES").setChecked(true);
                user.find<QCheckBox>("CHKLISTAIMPOSTOS").setChecked(true);
                user.press("BTNOK");
            });
        });
    };
    EXPECT_THAT(listed("Produto").filter("não disponível"), IsEmpty());
    const QStringList lines = listed("Independe");
    EXPECT_THAT(lines.filter("não disponível"),
                ElementsAre("             3  Nota fiscal não disponível para listagem",
                            "             5  Nota fiscal não disponível para listagem"));
    EXPECT_EQ(lines.filter("  Total do faturamento").value(0).simplified(),
              "Total do faturamento: 4 400,40 0,00 400,40 0,00");
    EXPECT_EQ(lines.filter("Total de canceladas").value(0).simplified(), "Total de canceladas: 1");
    EXPECT_EQ(lines.filter("ICMS DIVERGENTE").join("|").simplified(),
              "ATENÇÃO: ICMS DIVERGENTE - NO PEDIDO: 18,02 - TOTALIZADO NOS PRODUTOS: 18,00");
    // Three of them have no items, but their own values.
    EXPECT_THAT(lines.filter("5.102").last().simplified().toStdString(),
                testing::HasSubstr(" 300,30 I.C.M.S. 0,00 72,06"));
    EXPECT_EQ(lines.filter("7,20").size(), 0);
}

TEST(IssuedInvoices, OfChosenServicesLeaveOutThoseWhoseCodeIsPartOfAnother) {
    Installation company(
        {"FATURINS", "FATURPED", "FATURHPE", "FATURPEM", "FATUROPE", "CONTACLI", "LIVROFIS"});
    int order = 0;
    for (const auto& [service, value] : {std::pair{"CURSO", 1000}, {"CURSO2", 200}, {"7", 30}, {"1207", 4}})
        company.add("FATURPED", {{"NUMEROPED", ++order},
                                 {"NUMNFPED", order},
                                 {"SITUAPED", "S"},
                                 {"EMITENFPED", "S"},
                                 {"MATBASFATP", "+"},
                                 {"CONTEUDPED", "S"},
                                 {"CODSERPED", service},
                                 {"DATCONTPED", QDate(2024, 3, 5)},
                                 {"VALCONTPED", value}});
    TestUser user;
    for (const auto& [services, total] :
         {std::pair{"CURSO2", "1 0,00 0,00 200,00"}, {"1207, CURSO", "2 0,00 0,00 1.004,00"}}) {
        const QStringList lines = printedOnce(user, REL_NOTASEMITIDAS, [&] {
            user.inForm("TFRMRELNOTASEMITIDAS", [&] {
                user.type("TXTCODSERPEDMUL", services);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(lines.filter("Total do faturamento").value(0).simplified(),
                  QString("Total do faturamento: %1 0,00").arg(total));
    }
}
