// A company with issued notes, and a user who asks for reports on them.
#pragma once

#include <gmock/gmock.h>

#include "support/installation.h"
#include "support/lines.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

class SoldCompany : public testing::Test {
  protected:
    SoldCompany() {
        for (const char* code : {"C1", "C2", "C3"})
            company.add("CONTACLI", {{"CODIGOCLI", code},
                                     {"RAZSOCCLI", QString("PADARIA SÃO JOÃO ") + code},
                                     {"ENDERECLI", "RUA UM"},
                                     {"BAIRROCLI", "CENTRO"},
                                     {"CIDADECLI", "SANTOS"},
                                     {"ESTADOCLI", "SP"},
                                     {"CEPCLI", "11000-000"},
                                     {"CGCCLI", "11222333000181"}});
        company.add("ESTOQMAT", {{"CODIGOMAT", "A"},
                                 {"NOMEMAT", "AÇÚCAR"},
                                 {"CODUNIMAT", "KG"},
                                 {"GRUPOMAT", "G1"},
                                 {"PRECOVEN", 50.0},
                                 {"CUSMEDENT", 8.0}});
        company.add("ESTOQMAT",
                    {{"CODIGOMAT", "B"}, {"NOMEMAT", "BATATA"}, {"PRECOVEN", 10.0}, {"DESCRMAT", "LAVADA"}});
    }

    // An issued note that counts as billing, unless `more` says otherwise.
    void addNote(int number, const char* customer, QDate day, double total,
                 const Installation::Values& more = {}, const char* table = "FATURPED") {
        company.add(table, Installation::Values{{"NUMEROPED", number},
                                                {"NUMNFPED", number + 100},
                                                {"CODCLIPED", customer},
                                                {"DATCONTPED", day},
                                                {"VALCONTPED", total},
                                                {"SITUAPED", "S"},
                                                {"EMITENFPED", "S"},
                                                {"MATBASFATP", "+"}} +
                               more);
    }

    void addItem(int order, const char* product, double quantity, double value, const char* kind = "M") {
        company.add("FATURPEM", {{"NUMPEDPEM", order},
                                 {"TIPODOCPEM", kind},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", quantity},
                                 {"VALITEPEM", value}});
    }

    // The report's lines, after the user has filled its form.
    QStringList report(
        void (*entry)(), const QString& form, const std::function<void()>& fill = [] {}) {
        const QString picture = form + "_" + QString::number(++m_reports);
        return printed(user, entry, picture, [&] { select(form, fill); });
    }

    void select(const QString& form, const std::function<void()>& fill) {
        user.inForm(form, [this, fill] {
            fill();
            user.press("BTNOK");
        });
    }

    Installation company{{"FATURINS", "EMPREINS", "FATURPED", "FATURHPE", "FATURPEM", "FATUROPE", "FATURPAR",
                          "FATURVEN", "CONTACLI", "CONTAEND", "CONTATPR", "ESTOQMAT", "ESTOQMPR", "ESTOQPRE",
                          "ESTOQCRE", "CONTAMOE", "CONTACOT"}};
    TestUser user;

  private:
    int m_reports = 0;
};
