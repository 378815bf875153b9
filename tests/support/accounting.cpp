#include "support/accounting.h"

#include <gtest/gtest.h>

#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"

static void addBranch(const QString& analytic, const char* name) {
    for (QString code = analytic; !code.isEmpty(); code = IDENTIFICA_CONTAdeGRAU_ANTERIOR(code)) {
        const bool isAnalytic = code == analytic;
        Installation::add("CONTBPLA", {{"CODIGOPLA", code},
                                       {"NOMEPLA", isAnalytic ? name : "GRUPO " + code},
                                       {"CODREDUZ", isAnalytic ? code.left(1).toInt() * 10 + 1 : 0},
                                       {"TIPOPLA", isAnalytic ? "A" : "S"},
                                       {"GRAUPLA", QString::number(code.count('.') + 1)},
                                       {"GRUPOPLA", IDENTIFICA_GRUPOdaCONTA_CONTABIL(code)}});
    }
}

Accounting::Accounting(Installation& company) {
    for (const char* name :
         {"ZUNOPINS", "CONTAINS", "EMPREINS", "CONTBINS", "CONTBPLA", "CONTBSAL", "CONTBLOG", "CONTBINT",
          "CONTBH00", "CONTBHIS", "CONTBCEN", "CONTBRAT", "CONTBTEC", "CONTBDET"})
        if (!files::fileExists(Installation::table(name).path())) company.create({name});
    for (int month = 1; month <= 12; ++month)
        company.create({"CONTBL" + TznOBRVCL::INTtoSTR_ZEROS(month, 2)});
    company.change("CONTBINS", {{"GRAUSINS", 4},
                                {"QTDDIGPLA", "01020203"},
                                {"DEFGRUPLA", "APRDNNNNN"},
                                {"CODREDUZ", 41},
                                {"PRIMESATUC", "01/2026"},
                                {"ULTMESATUC", "01/2026"},
                                {"MESLACTOC", "01/2026"}});
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    PREPVAR_CONTABIL();
    addBranch(customers, "CLIENTES");
    addBranch(taxesDue, "IMPOSTOS A RECOLHER");
    addBranch(sales, "VENDAS");
    addBranch(taxes, "IMPOSTOS");
    addEventLine("VENDA", "OPERA", "C.LI.E", sales, "VENDA NF %");
}

Accounting::~Accounting() {
    znintCONTABIL = {};
    TznOBRVCL::KCTBPLA_TAMdoCODIGO = 0;
    TznOBRVCL::KCTBPLA_PICTURE.clear();
}

void Accounting::addEventLine(const QString& event, const char* kind, const QString& debit,
                              const QString& credit, const QString& history, bool isConfirmed) {
    if (!rows("CONTBTEC", {"CODEVETEC"}).contains(event))
        Installation::add("CONTBTEC", {{"CODEVETEC", event}, {"NOMETEC", "EVENTO " + event}});
    Installation::add("CONTBDET", {{"CODEVEDET", event},
                                   {"CODIMPDET", kind},
                                   {"CTBDEBDET", debit},
                                   {"CTBCREDET", credit},
                                   {"HISPADDET", history},
                                   {"CONFDET", isConfirmed ? "S" : "N"}});
}

void Accounting::takeEntries() {
    Table& entries = DMCTGERAL.TBCONTBINT;
    const OpenTables opened(entries);
    for (bool found = entries.first(); found; found = entries.next()) {
        const int month = entries.text("DATALAN").mid(2, 2).toInt();
        Installation::Values values;
        for (const char* column :
             {"CHAVELAN", "DATALAN", "CONTAD", "CONTAC", "VALORLAN", "HISTLAN", "TOTHIST", "ORIGEMLAN"})
            values << std::pair(column, entries.value(column));
        Table file(CONTBLXX_ARQUIVO(month));
        Installation::add(file, values);
        EXPECT_EQ(ATUALIZA_PLANOdeCONTAScomLACTO(month, entries.text("CONTAD"), entries.text("CONTAC"),
                                                 entries.number("VALORLAN")),
                  Posting::Done);
        EXPECT_TRUE(entries.remove());
    }
}

QStringList Accounting::rows(const QString& name, const QStringList& columns) {
    Table table(Installation::folder() + name + "." + Installation::table(name).fileName().right(3));
    QStringList found;
    for (bool more =
             table.open(OpenMode::Shared,
                        Structure::expected(name)->tags.isEmpty() ? IndexUse::Ignore : IndexUse::Open) &&
             table.first();
         more; more = table.next()) {
        QStringList values;
        for (const QString& column : columns) {
            const QVariant value = table.value(column);
            values << (value.typeId() == QMetaType::Double ? QString::number(value.toDouble(), 'g', 15)
                                                           : table.text(column));
        }
        found << values.join('|');
    }
    return found;
}
