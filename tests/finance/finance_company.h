// A company that works with receivables and payables, with the customer and the supplier "123".
#pragma once

#include <gtest/gtest.h>

#include "company/tax_data.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/settlement.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"
#include "parties/suppliers.h"
#include "support/accounting.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

class FinanceCompany : public testing::Test {
  protected:
    FinanceCompany() {
        znGERAL.IS_I_CONTAS = true;
        znGERAL.DATADIA = QDate(2026, 3, 5);
        company.change("EMPREINS", {{"CGCINS", "11222333000181"}});
        company.change("CONTAINS", {{"JUROSCED", 3}, {"PERMULINS", 2}, {"CODCOMP", "DUP"}});
        company.add("CONTATCO", {{"CODIGOTCO", "DUP"}, {"NOMECOMTCO", "DUPLICATA"}, {"CODOPCTCO", "N"}});
        company.add("CONTACCC", {{"CODIGOCCC", "1234-5"}, {"BANCOCCC", "341"}});
        company.add("CONTACLI", {{"CODIGOCLI", "123"},
                                 {"RAZSOCCLI", "MERCADO CENTRAL LTDA"},
                                 {"CGCCLI", "45997418000153"},
                                 {"CODVENCLI", "MARIA"}});
        company.add("CONTAFOR",
                    {{"CODIGOFOR", "123"}, {"RAZSOCFOR", "MOINHO SUL SA"}, {"CGCFOR", "60746948000112"}});
        const OpenTables installation(DMARQUIVOS.TBZUNOPINS);
        TinsFISCAIS taxes;
        taxes.ALIQPISRET = 0.65;
        taxes.LIMRETPCC = 5000;
        taxes.LIMCLIQCZ = 5;
        EXPECT_TRUE(taxes.INS_GRADADOSFISCAIS() && taxes.GRAVA_DADOSFISCAIS(flgLIMRETIMP_LIMCLIQCZ));
    }

    // Valid as it is, due on a working day of the next month.
    static TmanCONTACOM title(const QString& type, const QString& reference, double value) {
        TmanCONTACOM c;
        c.ORIGEMCOM = type == "R" ? "F" : "E";
        EXPECT_TRUE(c.CONTACOM_PREPVAR(fmINCLUSAO, type));
        c.CLIFORCOM = "123";
        c.REFECOM = reference;
        c.DATCONTCOM = znGERAL.DATADIA;
        c.campVECTOCOM = c.campPRELIQCOM = QDate(2026, 4, 6);
        c.campVALTITCZ = c.campVALCONTCOM = value;
        c.KTBHISTdoCOMPROMISSO = {"VENDA"};
        return c;
    }
    static void write(const TmanCONTACOM& c) {
        EXPECT_TRUE(c.CONTACOM_ATUALIZA1PARTE()) << KMENS_GERAL.toStdString();
    }
    static TmanCONTACOM load(const QString& reference) {
        const OpenTables tables(CONTACOM.table);
        TmanCONTACOM c;
        EXPECT_TRUE(CONTACOM.seek({"123", reference}) && c.CONTACOM_PREPVAR(fmALTERACAO, {}));
        return c;
    }
    // As the receivables module would.
    static void change(const QString& reference, const Installation::Values& values) {
        const OpenTables tables(CONTACOM.table);
        ASSERT_TRUE(CONTACOM.seek({"123", reference}));
        Installation::change(CONTACOM.table, values);
    }

    // As the receivables module settles it, with the sums.
    static void settle(const QString& reference, double paid, bool isInPart) {
        const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
        Table& record = CONTACOM.table;
        ASSERT_TRUE(CONTACOM.seek({"123", reference}));
        ASSERT_TRUE(ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSUBTRAI, QDate(2026, 4, 20)));
        ASSERT_TRUE(LOCK_REG(record));
        record.set("SITUACOM", "T");
        record.set("DATLIQCOM", QDate(2026, 4, 20));
        record.set("CZLIQUI", paid);
        record.set("FLAG_COM", withFlag(record.rawText("FLAG_COM"), flg12BXPARCIALCOM, BOLtoSTR(isInPart)));
        if (isInPart) AJUSTEdosVALORES_FISCAISdoCOMPROMISSO(record, tpajusteBAIXA_PARCIAL);
        APURA_ATRASOdoCOMPROMISSO(record);
        record.post();
        ASSERT_TRUE(ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSOMA));
    }

    // Records with ";" between them, their columns with "|".
    static QString rows(const QString& table, const QString& columns) {
        return Accounting::rows(table, columns.split(' ')).join(';');
    }
    static QString balance() { return rows("CONTACLI", "QTDCOMACLI TOTALCZCLI"); }
    static QString months() { return rows("CONTATOT", "MESREFTOT CONACUMES CONBASMES"); }

    Installation company{{"CONTACOM", "CONTAHCO", "CONTASUS", "CONTAACO", "CONTARFI", "CONTATOT", "CONTAINS",
                          "CONTACLI", "CONTAFOR", "CONTACCC", "CONTATCO", "CONTATCC", "CONTAPRJ", "CONTAMOE",
                          "CONTACOT", "ZUNOPINS", "EMPREINS", "ZUNOPLOG"}};
    TestUser user;
};
