#include "framework/reports/report.h"

#include <gmock/gmock.h>

#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

using testing::ElementsAre;

namespace {

struct Sample : Report {
    Sample() : Report({.routine = "SAMPLE", .title = "AMOSTRA", .caption = "Seleção"}) {}
    TextRange& names = texts({"NOME", "Nome", "NOME INVERTIDO.", "Nome"}, 5);
    NumberRange& notes = numbers({"NOTA", "Nota", "NOTA INVERTIDA.", "Nota"}, 3);
    DateRange& days = dates({"DIA", "Dia", "DIA INVERTIDO.", "Emissão"});
    MonthRange& period = months({"MES", "Mês", "MÊS INVERTIDO.", "Mês"});
    QCheckBox& CHKNADA = remembered(option("CHKNADA", "Nada"), "AMOSTRA", "NADA");

    void list() override {
        showSelection(names, notes, days, period);
        const QStringList rows = CHKNADA.isChecked() ? QStringList() : QStringList{"UM"};
        if (forEach(rows, [this](const QString& row) { oPRINT.LINHA(1).COLUNA(0, row); }))
            oPRINT.LINHA(2).COLUNA(0, "FIM");
    }
};

// An order that is marked once it was issued.
struct Sheet : Report {
    Sheet() : Report({.routine = "SHEET", .title = "FICHA"}) {}
    void list() override {
        oPRINT.LINHA(1).COLUNA(0, "Pedido 7");
        issue(7);
    }
    void markAsIssued(int number) override { marked << number; }
    QList<int> marked;
};

}  // namespace

TEST(Report, RangesTakeOneValueOrStayOpenAndTheFirstReversedOneIsTold) {
    Installation company;
    TestUser user;
    Sample form;
    user.inForm("Sample", [&] {
        user.type("TXTNOMEINI", "B");
        user.type("TXTNOMEFIN", "A");
        user.type("TXTDIAFIN", "31/03/2024");
        user.type("TXTMESINI", "02/2024");
        user.answer("NOME INVERTIDO.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTNOMEINI");
        user.type("TXTNOMEINI", "B ");
        user.type("TXTNOMEFIN", "");
        user.press("BTNOK");
    });
    ASSERT_TRUE(form.exec());
    EXPECT_TRUE(form.names.contains("B") && !form.names.contains("BA"));
    EXPECT_TRUE(form.notes.isOpen() && form.notes.contains(123456));
    EXPECT_TRUE(form.days.contains({2001, 1, 1}) && !form.days.contains({2024, 4, 1}) &&
                !form.days.contains({}));
    EXPECT_EQ(form.period.to, QDate(2024, 2, 29));
}

TEST(Report, ShowsItsSelectionRemembersOptionsAndPrintsNothingOfNothing) {
    Installation company;
    TestUser user;
    const auto select = [&] {
        user.inForm("Sample", [&] {
            user.type("TXTNOMEFIN", "B");
            user.type("TXTNOTAINI", "7");
            user.type("TXTNOTAFIN", "9");
            user.press("BTNOK");
        });
    };
    EXPECT_THAT(printed(
                    user, [] { Sample().run(); }, "sample_report", select)
                    .filter("Nome: Até B - Nota: 7 a 9  "),
                testing::SizeIs(1));

    for (const bool isRemembered : {false, true}) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        user.inForm("Sample", [&] {
            if (!isRemembered) user.press("CHKNADA");
            user.press("BTNOK");
        });
        user.answer("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.");
        Sample().run();
    }
}

TEST(Report, WhatWasOnlySeenCountsAsIssuedWhenTheUserSaysSo) {
    Installation company;
    TestUser user;
    const auto marked = [&](const std::function<void()>& inPreview) {
        Sheet sheet;
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        user.inForm("preview", [&] {
            inPreview();
            user.key(Qt::Key_Escape);
        });
        sheet.run();
        return sheet.marked;
    };
    const auto look = [&](const QString& answer) {
        return [&, answer] { user.answer("Deve ser considerado como já emitido ?", answer); };
    };
    EXPECT_THAT(marked(look("Não")), ElementsAre());
    EXPECT_THAT(marked(look("Sim")), ElementsAre(7));
    EXPECT_THAT(marked([&] {
                    user.choosePath("C:\\DADOS\\FICHA.PDF");
                    user.press("savePdf");
                }),
                ElementsAre(7));
}

TEST(GroupBreaks, EndFromTheInsideAndBeginAnewUnderAnotherOuterKey) {
    QStringList lines;
    const auto footing = [&](const QString& key, const Totals& totals) {
        lines << key + "=" + QString::number(totals[0]);
    };
    GroupBreaks groups({footing, footing});
    for (const QStringList& keys : QList<QStringList>{{"A", "x"}, {"A", "x"}, {"A", "y"}, {"B", "y"}}) {
        groups.enter(keys);
        if (groups.begins(0)) lines << keys[0];
        groups.add({1.5});
    }
    EXPECT_EQ(groups.total().count, 4);
    groups.end();
    EXPECT_THAT(lines, ElementsAre("A", "x=3", "y=1.5", "A=4.5", "B", "y=1.5", "B=1.5"));
    // What breaks off isn't whole.
    groups.enter({"C", "x"});
    groups.add({1.5});
    groups.drop();
    EXPECT_EQ(lines.last(), "B=1.5");
    EXPECT_EQ(groups.total().count, 4);
}
