// The company of the order tests, with notes written straight into its table, and a user who runs reports.
#pragma once

#include <gmock/gmock.h>

#include <QCheckBox>

#include "company/tax_data.h"
#include "framework/state/state.h"
#include "support/lines.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

struct FiscalReport : testing::Test, OrderCompany {
    FiscalReport() {
        company.create({"LIVROIRF", "CONTADSC", "CONTAETC", "CONTACON", "FATURCAR"});
        company.open({"LIVROIRF"});
        company.add("LIVROIRF", {{"CODRETIRF", "1708"}, {"DESCRIRF", "SERVIÇOS DE PESSOA JURÍDICA"}});
        znGERAL.KRAZAOSOCIAL = "OFICINA SÃO JOSÉ LTDA";
        company.change(
            "EMPREINS",
            {{"ENDEREINS", "RUA AUGUSTA"}, {"BAIRROINS", "CENTRO"}, {"TELEMPINS", "(11) 3333-4444"}});
        TinsFISCAIS taxes;
        taxes.RECIRJINS = "1708";
        taxes.RECPISFINCSOINS = "5952";
        taxes.RECINSSPRIV = "2631";
        taxes.RECINSSPUBL = "2640";
        taxes.LIMIDARF = 10;
        taxes.LIMRETINS = 29.1;
        taxes.DIAVCTPCC = 20;
        taxes.ISGPSCOMTOTAL = true;
        EXPECT_TRUE(taxes.INS_GRADADOSFISCAIS());
    }

    // An issued note of services of 1000,00 for "C1", but for these values. Its order has the same number.
    void addNote(int number, const Installation::Values& values = {}, const char* table = "FATURPED") {
        company.add(table, Installation::Values{{"NUMEROPED", number},
                                                {"NUMNFPED", number},
                                                {"SITUAPED", "S"},
                                                {"EMITENFPED", "S"},
                                                {"MATBASFATP", "+"},
                                                {"CONTEUDPED", "S"},
                                                {"CODCLIPED", "C1"},
                                                {"DATCONTPED", QDate(2024, 3, 5)},
                                                {"VECTOPED", QDate(2024, 3, 20)},
                                                {"VALSERPED", 1000},
                                                {"VALCONTPED", 1000},
                                                {"VALLIQPED", 900}} +
                               values);
    }
    void addInstalment(int order, int number, const QDate& due, double pis) {
        company.add("FATURPAR", {{"NUMPEDPAR", order},
                                 {"NUMPARCPAR", number},
                                 {"VECTOPAR", due},
                                 {"VALTOTPAR", 500},
                                 {"VALLIQPAR", 480},
                                 {"VALRETPIS", pis},
                                 {"VALRETFIN", 2 * pis}});
    }
    void setCleanUpOfFebruary2024() {
        company.change("FATURINS", {{"LIMPCOMP", "05/03/2025MARIA     01/02/2024"}});
    }

    // Also leaves the report as a PDF file to look at.
    QStringList run(
        void (*report)(), const QString& form, const std::function<void()>& fill = [] {},
        const QString& variant = {}, const QStringList& refusals = {}) {
        return printed(user, report, form + variant, [&] { answer(form, fill, refusals); });
    }
    // `refusals` are the messages that come while the form is filled.
    void answer(
        const QString& form, const std::function<void()>& fill = [] {}, const QStringList& refusals = {}) {
        user.inForm(form, [this, fill] {
            fill();
            user.press("BTNOK");
        });
        for (const QString& message : refusals) user.answer(message);
    }
    void check(const char* box) { user.find<QCheckBox>(box).setChecked(true); }

    // The lines with this text, their blanks reduced, between "|".
    static std::string with(const QStringList& lines, const QString& text) {
        return having(lines, text).join('|').toStdString();
    }

    TestUser user;
};
