#include <gtest/gtest.h>

#include "company/tax_data.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "fiscal_books/accounting/registers/event_record.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

namespace {

constexpr auto rows = Accounting::rows;

struct AccountingRegisters : testing::Test {
    AccountingRegisters() {
        company.add("CONTBHIS", {{"CODIGOHIS", 12}, {"DESCPADHIS", "VENDA DE MERCADORIAS"}});
        company.add("CONTBHIS", {{"CODIGOHIS", 15}, {"DESCPADHIS", "RECEBIDO DE % EM %"}});
        company.add("CONTBCEN", {{"CODCEN", "ADM"}, {"NOMECEN", "ADMINISTRAÇÃO"}});
    }
    void maintain(const Register& subject, const std::function<void()>& work) {
        user.inForm("TFRMZNMANUT", [&] {
            work();
            user.key(Qt::Key_Escape);
        });
        subject.MANUT();
    }
    Installation company;
    Accounting accounting{company};
    TestUser user;
};

TEST_F(AccountingRegisters, AHistoryIsCodesOrText) {
    const struct {
        QString text;
        QStringList lines;
        QString missing;
    } cases[] = {{"12,15", {"VENDA DE MERCADORIAS", "RECEBIDO DE % EM %"}, ""},
                 {"012", {"VENDA DE MERCADORIAS"}, ""},
                 {"0012", {"0012"}, "0012"},
                 {"12 PARCIAL", {"12 PARCIAL"}, ""},
                 {"12,99,98", {"VENDA DE MERCADORIAS", "99", "98"}, "99, 98"},
                 {"12, 99", {"VENDA DE MERCADORIAS", "99"}, ""},
                 {QString(45, 'A'), {QString(40, 'A'), "AAAAA"}, ""},
                 {" ", {}, ""}};
    for (const auto& [text, lines, missing] : cases) {
        EXPECT_EQ(HISTORICO_PREPARA_STRINGtoMATRIZ(text), lines);
        EXPECT_EQ(HISTORICO_CONSISTE_TEXTO(text), missing.isEmpty()) << qPrintable(text);
        EXPECT_EQ(KMENS_GERAL.section(": ", 1), missing);
    }
    EXPECT_EQ(CONTBHIS_PESQNOME(15, " ACME ", sdaCOM_CODIGO), " 15 - RECEBIDO DE ACME EM %");
    QString blank = " ";
    EXPECT_TRUE(HISTORICO_TRATA_PADRAOeCOMPLEMENTO(blank, false, msgSEM_MENSAGEM));
    EXPECT_FALSE(HISTORICO_TRATA_PADRAOeCOMPLEMENTO(blank, false, msgSEM_MENSAGEM, tpinfOBRIGATORIO));
}

TEST_F(AccountingRegisters, EachComplementIsAskedForOnce) {
    for (const char* complement : {"10% ", "MAIO"}) {
        user.inForm("TFRMCOMPLEMENTO", [this, complement] {
            user.type("TXTCOMPLEMENTO", complement);
            user.press("BTNOK");
        });
    }
    QString line = "15";
    EXPECT_TRUE(HISTORICO_TRATA_PADRAOeCOMPLEMENTO(line, true, msgCOM_MENSAGEM));
    EXPECT_EQ(line, "RECEBIDO DE 10% EM MAIO");
    line = "100% ALGODÃO";
    user.inForm("TFRMCOMPLEMENTO", [this] { user.key(Qt::Key_Escape); });
    EXPECT_TRUE(HISTORICO_TRATA_PADRAOeCOMPLEMENTO(line, true, msgCOM_MENSAGEM));
    EXPECT_EQ(line, "100% ALGODÃO");
    line = "007";
    user.answer("HISTÓRICOS PADRÃO: 7");
    EXPECT_FALSE(HISTORICO_TRATA_PADRAOeCOMPLEMENTO(line, true, msgCOM_MENSAGEM));
}

TEST_F(AccountingRegisters, ANewHistoryFollowsTheLastOneAdded) {
    company.change("ZUNOPINS", {{"FLAG_INS", withFlag("", flg22a24PRXCODHIS, "998")}});
    maintain(CONTBHIS, [&] {
        for (const char* proposed : {"999", "1"}) {
            user.inForm("TFRMCONTBHISINCALT", [&] {
                EXPECT_EQ(user.text("TXTCODIGOHIS"), proposed);
                user.type("TXTDESCPADHIS", QString("ALUGUEL ") + proposed);
                user.press("BTNOK");
            });
            user.press("BTNNOVO");
        }
    });
    const QStringList lines = printed(
        user, [] { CONTBHIS.LISTA(); }, "histories", [&] { user.answer("Em que ordem", "Alfabética"); });
    EXPECT_TRUE(lines.join(' ').simplified().contains("1 ALUGUEL 1 999 ALUGUEL 999 15 RECEBIDO"));
}

TEST_F(AccountingRegisters, ChoosingACostCentreChangesNothingAndAUsedOneStays) {
    Table january(CONTBLXX_ARQUIVO(1));
    company.add(january, {{"CHAVELAN", "   7  1"}, {"DATALAN", "250105"}, {"CODCENDEB", "ADM"}});
    company.add("CONTBRAT", {{"CONTARAT", Accounting::taxes}, {"CODCEN", "ADM"}});
    const auto contents = [&] {
        return QList{files::readFile(january.path()), files::readFile(DMCTGERAL.TBCONTBINS.path())};
    };
    const auto before = contents();
    QLineEdit field;
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("Conta do Rateio: 4.01.01.001");
        user.answer("DE DÉBITO AINDA UTILIZADO");
        user.press("BTNEXCLUI");
        user.press("BTNESCOLHA");
    });
    CONTBCEN.MANUT(&field);
    EXPECT_EQ(field.text(), "ADM");
    EXPECT_EQ(contents(), before);
}

TEST_F(AccountingRegisters, WhatEventsAndCfopsNameStays) {
    company.create({"LIVROFIS"});
    company.add("LIVROFIS", {{"CODIGOFIS", "5.949"}, {"OBSPADFIS", "15, 012"}});
    accounting.addEventLine("BAIXA", "OPERA", "BANC", "CLIE", "12,15");
    company.change("CONTBDET", {{"CENCREDET", "ADM"}});
    const auto remove = [&](const Register& subject, const char* message, const char* button = "OK") {
        maintain(subject, [&] {
            user.answer(message, button);
            user.press("BTNEXCLUI");
        });
    };
    remove(CONTBHIS, "5.949");
    {
        const Installation::Station other([](Installation::Station& station) {
            Table cfops(DMLIVROS.TBLIVROFIS.path());
            EXPECT_TRUE(cfops.open(OpenMode::Exclusive));
            station.ready();
            station.stay();
        });
        remove(CONTBHIS, "MODO EXCLUSIVO");  // whether it is used can't be told
    }
    company.change("LIVROFIS", {{"OBSPADFIS", "12 MESES"}});
    remove(CONTBHIS, "BAIXA");
    remove(CONTBCEN, "CENTRO DE CUSTO UTILIZADO EM");
    company.change("CONTBDET", {{"HISPADDET", "15"}});
    remove(CONTBHIS, "Confirma a exclusão", "Sim");
}

TEST_F(AccountingRegisters, AnEventIsPutTogetherFromConfirmedLines) {
    const auto refused = [&](const char* button, const char* message) {
        user.answer(message);
        user.press(button);
    };
    maintain(CONTBTEC, [&] {
        user.inForm("TFRMCONTBTECINCALT", [&] {
            user.type("TXTCODEVETEC", "ICMS");
            user.type("TXTNOMETEC", "ICMS SOBRE VENDAS");
            refused("BTNOK", "NENHUM LANÇAMENTO CONTÁBIL");
            user.choose("LBXDISPONIVEIS", "c) ICMS da Operação");
            user.press("BTNINCLUI");
            refused("BTNOK", "PRECISA TER SEUS DADOS CONFIRMADOS");
            user.press("BTNDADOS");
            user.type("TXTCTBDEBDET", "41");
            user.type("TXTCENDEBDET", "ADM");
            refused("BTNOKLINHA", "HISTÓRICO PADRÃO É OBRIGATÓRIO");
            user.type("TXTHISPADDET", "12,15");
            user.picture("event_line");
            user.press("BTNOKLINHA");
            refused("BTNOK", "NENHUMA CONTA DE CRÉDITO");
            user.press("BTNDADOS");
            user.type("TXTCTBDEBDET", "999");
            user.press("BTNSAIDALINHA");
            user.press("BTNDADOS");
            user.type("TXTCTBCREDET", "forn");
            user.press("BTNOKLINHA");
            user.choose("LBXDISPONIVEIS", "b) IPI da Operação");
            user.press("BTNINCLUI");
            refused("BTNOK", "PRECISA TER SEUS DADOS CONFIRMADOS");
            user.choose("LBXEVENTO", "b) IPI da Operação");
            user.press("BTNEXCLUI");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.inForm("TFRMCONTBTECMOSTRA", [&] {
            EXPECT_EQ(user.text("LBLDEBITO"), "4.01.01.001 - IMPOSTOS");
            user.press("BTNSAIDA");
        });
        CONTBTEC.MOSTRA();
    });
    EXPECT_EQ(rows("CONTBDET", {"CODIMPDET", "CTBDEBDET", "CENDEBDET", "CTBCREDET", "HISPADDET", "CONFDET"})
                  .first(),
              "ICMOP|4.01.01.001|ADM|F.OR.N|12,15|N");
    EXPECT_EQ(printed(user, CONTBTEC_LISTA, "events").filter("VENDA DE MERCADORIAS").size(), 1);
}

TEST_F(AccountingRegisters, WhoCorrectsAnEventsHistoryKeepsTheNewAccountOfAnotherStation) {
    TmanCONTBTEC event;
    const OpenTables tables(CONTBTEC.table, CONTBTEC.relatedTables);
    ASSERT_TRUE(CONTBTEC.table.first());
    event.PREPVAR(fmALTERACAO);
    company.change("CONTBDET", {{"CTBCREDET", Accounting::taxesDue}, {"HISPADDET", "VENDA"}});
    TKTBDETEVENTOS& line = *std::ranges::find_if(event.KTBDETEVENTOS, &TKTBDETEVENTOS::isInUse);
    line.EVE_HISPADDET = "12";
    line.EVE_FLAGALT = fmALTERACAO;
    ASSERT_TRUE(event.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(rows("CONTBDET", {"CTBCREDET", "HISPADDET"}),
              QStringList{QString(Accounting::taxesDue) + "|12"});
}

TEST_F(AccountingRegisters, LinesLeaveWithTheirEventOrByThemselves) {
    accounting.addEventLine("VENDA", "IPIOP", Accounting::taxes, Accounting::taxesDue, "IPI");
    company.create({"LIVROFIS"});
    company.add("LIVROFIS", {{"CODEVEFIS", "VENDA"}});
    maintain(CONTBTEC, [&] {
        user.inForm("TFRMCONTBTECINCALT", [&] {
            user.press("BTNEXCLUI");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        EXPECT_EQ(rows("CONTBDET", {"CODIMPDET"}), QStringList{"IPIOP"});
        user.answer("UTILIZADO PELA TABELA DE CODIFICAÇÃO FISCAL");
        user.press("BTNEXCLUI");
        company.change("LIVROFIS", {{"CODEVEFIS", ""}});
        user.answer("Confirma EXCLUSÃO do Evento", "Sim");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(Installation::count("CONTBDET"), 0);
}

TEST_F(AccountingRegisters, AnEventIsNamedOnlyByLocalAccounting) {
    company.add("CONTBTEC", {{"CODEVETEC", "NOVO"}, {"NOMETEC", "DEVOLUÇÃO"}});
    EXPECT_EQ(CONTBTEC_PESQNOME("NOVO", sdaSEM_CODIGO), "DEVOLUÇÃO");
    znGERAL.STR_I_CONTABIL = defintSEM_INTEGRACAO;
    EXPECT_EQ(CONTBTEC_PESQNOME("NOVO", sdaSEM_CODIGO), "NOVO");
}

}  // namespace
