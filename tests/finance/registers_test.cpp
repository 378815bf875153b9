#include <QLabel>
#include <QScopedValueRollback>

#include "finance/code_registers.h"
#include "finance/registers/quotations.h"
#include "finance_company.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/codes/currency_quotation.h"
#include "framework/state/hooks.h"
#include "framework/text/conversions.h"
#include "framework/ui/edit_grid.h"
#include "support/listings.h"

class FinanceRegistersTest : public FinanceCompany {
  protected:
    FinanceRegistersTest() { company.create({"CONTABAN", "CONTBHIS", "LIVROIRF", "LIVRONSS"}); }

    using Typed = QList<std::pair<QString, QString>>;
    // From the register's window. With a refusal the user gives up.
    void include(const Register& codes, const Typed& fields, const QString& refusal = {}) {
        user.inForm("TFRMZNMANUT", [&] {
            user.inForm("TFRM" + codes.name() + "INCALT", [&] {
                for (const auto& [control, text] : fields) user.type(control, text);
                if (!refusal.isEmpty()) user.answer(refusal);
                user.picture(codes.name());
                user.press("BTNOK");
                if (!refusal.isEmpty()) user.press("BTNCANCELA");
            });
            user.press("BTNNOVO");
            user.picture(codes.name() + "_list");
            user.press("BTNSAIDA");
        });
        codes.MANUT();
    }
    QString listed(const Register& codes) {
        return printed(
                   user, [&] { codes.LISTA(); }, codes.name())
            .join(' ')
            .simplified();
    }
};

TEST_F(FinanceRegistersTest, AccountsAndTaxCodesAreAddedAndStayWhileInUse) {
    include(CONTABAN, {{"TXTBANCO", "237"}, {"TXTNOMEBAN", "BANCO NOVO"}});
    include(CONTACCC, {{"TXTCODIGOCCC", "99-1"}, {"TXTNOMECONCCC", "MOVIMENTO"}, {"TXTBANCOCCC", "237"}});
    include(LIVROIRF, {{"TXTCODRETIRF", "1708"}, {"TXTDESCRIRF", "SERVIÇOS"}, {"TXTALIRETIRF", "1,5"}});
    include(LIVRONSS, {{"TXTCODRETNSS", "2631"}, {"TXTDESCRNSS", "CESSÃO"}, {"TXTALIRETNSS", "11"}});
    EXPECT_EQ(rows("LIVROIRF", "ALIRETIRF FLAG_IRF") + ";" + rows("LIVRONSS", "ALIRETNSS"), "1.5|S;11");

    TmanCONTACOM c = title("R", "NF-1", 100);
    c.CODCCCCOM = "99-1";
    write(c);
    const OpenTables tables({&CONTABAN.table, &CONTACCC.table});
    user.answer("Cadastro de Contas Correntes");
    CONTABAN.EXCLUSAO();
    ASSERT_TRUE(CONTACCC.seek({"99-1"}));
    user.answer("Compromisso: 123 / NF-1");
    CONTACCC.EXCLUSAO();
}

TEST_F(FinanceRegistersTest, EntryCodeServesOneTypeAndProposesItsHistory) {
    company.add("CONTBHIS", {{"CODIGOHIS", 7}, {"DESCPADHIS", "VENDA A PRAZO"}});
    include(CONTATCO, {{"TXTCODIGOTCO", "COB"}, {"TXTNOMECOMTCO", "COBRANÇA"}, {"TXTCODHCOMTCO", "7"}});
    EXPECT_TRUE(listed(CONTATCO).contains("COB COBRANÇA Crédito (recebimento) Nenhuma"));
    const OpenTables tables(CONTATCO.table);
    QLabel name;
    TZNEDITGRID history;
    EXPECT_TRUE(CONTATCO_NALINHA("R", "COB", name, fmINCLUSAO, &history));
    EXPECT_EQ(name.text(), "COBRANÇA");
    EXPECT_EQ(history.RECUPERA_GRIDdeEDICAOsemCOMPLEMENTO(), QStringList{"VENDA A PRAZO"});
    user.answer("NÃO É DE PAGAMENTO");
    EXPECT_FALSE(CONTATCO_NALINHA("P", "COB", name, fmINCLUSAO));
    EXPECT_FALSE(VALIDA_CODIGO_UTILIZADO_PARA("COB", "RD"));
}

TEST_F(FinanceRegistersTest, ApportionmentCodesFollowTheCompanysGrades) {
    const QScopedValueRollback picture(TznOBRVCL::KAPROP_PICTURE);
    const QScopedValueRollback length(TznOBRVCL::KAPROP_TAMdoCODIGO);
    company.change("EMPREINS", {{"GRAUTCCEMP", 2}, {"QTDDIGIAPR", "0203030000000000"}, {"CODREDUAPR", 4}});
    PREPVAR_APROPRIACAO();
    EXPECT_EQ(TznOBRVCL::KAPROP_PICTURE, "aa.aaa;1; ");
    EXPECT_EQ(TznOBRVCL::KAPROP_TAMdoCODIGO, 6);
    include(CONTATCC, {{"TXTCODIGOTCC", "01"}, {"TXTDESCRTCC", "DESPESAS"}});
    include(CONTATCC, {{"TXTCODIGOTCC", "0100"}, {"TXTDESCRTCC", "LUZ"}}, "GRAU INCOMPLETO");
    include(CONTATCC, {{"TXTCODIGOTCC", "01001"}, {"TXTDESCRTCC", "LUZ"}});
    EXPECT_EQ(rows("CONTATCC", "CODIGOTCC CODREDUTCC"), "01|0;01.001|5");
    EXPECT_TRUE(listed(CONTATCC).contains("01 DESPESAS 01.001 LUZ 5"));
    company.add("CONTATCC", {{"CODIGOTCC", "01.002"}, {"CODREDUTCC", 6}});  // by another company
    include(CONTATCC, {{"TXTCODIGOTCC", "01003"}, {"TXTDESCRTCC", "GÁS"}});
    EXPECT_EQ(rows("CONTATCC", "CODREDUTCC"), "0;5;6;7");

    const OpenTables tables(CONTATCC.table);
    znGERAL.KISCODTCCOBRIGATORIO = true;
    for (const auto& [code, passes] :
         {std::pair{"01.   ", true}, {"BR.ANCO", true}, {"02.001", false}, {"  .   ", false}})
        EXPECT_EQ(CONTATCC_DBSEEK(code, msgSEM_MENSAGEM, tpinfDEPENDE), passes) << code;
}

TEST_F(FinanceRegistersTest, QuotationsAreAddedInTheirWindowAndWhereOneIsMissing) {
    include(CONTAMOE, {{"TXTCODMOE", "USD"}, {"TXTNOMEMOE", "DÓLAR"}});
    company.add("CONTAMOE", {{"CODMOE", "IGPM"}, {"NOMEMOE", "ÍNDICE"}, {"TIPOMOE", "M"}});
    const Typed monthly{{"TXTCODMOE", "IGPM"}, {"TXTDATACOT", "15032026"}, {"TXTVALORCOT", "1,25"}};
    include(CONTACOT, monthly);
    include(CONTACOT, monthly, "JÁ EXISTENTE");

    const OpenTables tables({&CONTAMOE.table, &CONTACOT.table});
    ASSERT_TRUE(TznADM::ACHA_COTACAO("IGPM", "31/03/2026", msgSEM_MENSAGEM));
    const QScopedValueRollback hook(
        hooks.addQuotation, std::function([](const QString& date) { CONTACOT_INCALT(fmINCLUSAO, date); }));
    user.answer("COTAÇÃO INEXISTENTE", "Sim");
    user.inForm("TFRMCONTACOTINCALT", [&] {
        user.type("TXTVALORCOT", "5,4321");
        user.press("BTNOK");
    });
    ASSERT_TRUE(TznADM::ACHA_COTACAO("USD", "05/03/2026", msgCOM_MENSAGEM));
    EXPECT_EQ(TznADM::znVALORdaCOTACAO, 5.4321);
    EXPECT_TRUE(listed(CONTAMOE).contains("IGPM ÍNDICE Mensal USD DÓLAR Diária"));
    EXPECT_TRUE(listed(CONTACOT).contains("IGPM ÍNDICE 03/2026 1,250000 USD DÓLAR 05/03/2026 5,432100"));
}

TEST_F(FinanceRegistersTest, CorrectedQuotationReachesItsOpenTitles) {
    company.add("CONTAMOE", {{"CODMOE", "USD"}, {"TIPOMOE", "D"}});
    company.add("CONTACOT", {{"CODMOE", "USD"}, {"DATACLA", "C6096"}, {"VALORCOT", 5}, {"TIPOCOT", "P"}});
    const Accounting accounting(company);
    Accounting::addEventLine("DOLAR", "LIQUI", Accounting::customers, Accounting::sales, "VENDA %", true);
    const auto addTitle = [](const char* reference) {
        TmanCONTACOM c = title("R", reference, 0);
        c.CODMOECOM = "USD";
        c.DATACOT = "06/04/26";
        c.campVALTITMO = 100.01;
        c.CALCULA_MOEDAtoREAIS(5);
        c.omanCONTARFI.KTBRATEIOdePROJETO = {{{}, "A", "A", 33.33, 166.68}, {{}, "B", "B", 66.67, 333.37}};
        c.CODEVECOM = "DOLAR";
        ASSERT_TRUE(c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO));
        write(c);
    };
    addTitle("ABERTO");
    addTitle("PAGO");
    change("PAGO", {{"SITUACOM", "T"}, {"CZLIQUI", 500.05}});
    // Of companies that share the titles, one shares the quotations, too.
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    hooks.isCodeOfAnotherCompany = [](const Table&, const QString& code) { return code == "02"; };
    addTitle("OUTRA");
    change("ABERTO", {{"CODEMPCOM", "02"}, {"FLAG_COM", withFlag({}, flg02ORIGEMCOM, "L")}});
    change("OUTRA", {{"CODEMPCOM", "03"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACOTINCALT", [&] {
            user.type("TXTVALORCOT", "5,4321");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.press("BTNSAIDA");
    });
    CONTACOT.MANUT();
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ VALMULCZ JURTITCZ"),
              "ABERTO|543.26|10.87|0.54;OUTRA|500.05|10|0.5;PAGO|500.05|10|0.5");
    EXPECT_EQ(rows("CONTARFI", "VALRATRFI"), "181.08;362.18;166.68;333.37;166.68;333.37");
    EXPECT_EQ(rows("CONTACLI", "TOTALCZCLI"), "1543.36");
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "543.26;500.05;500.05");
}
