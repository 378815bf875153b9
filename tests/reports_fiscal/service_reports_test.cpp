#include "reports_fiscal/services/service_reports.h"

#include "reports_fiscal/fiscal_company.h"
#include "support/company_mail.h"

struct ServiceReport : FiscalReport {
    ServiceReport() {
        company.change("FATURINS", {{"MESREFFAT", "03/2024"}});
        company.add("FATURCAR", {{"CODIGOCAR", "V"}, {"NOMECAR", "VIGIA"}});
        for (const char* customer : {"C1", "C2"}) change("CONTACLI", {customer}, {{"FLAG_CLI", "     M"}});
        addService("C1", "02", "10", 100.1);
        addService("C1", "", "10", 200.2);
        addService("C1", "", "99", 5);
        addService("C2", "", "10", 50);
    }
    void addService(const char* customer, const char* biller, const char* day, double cost) {
        company.add("CONTASER", {{"CODCLICON", customer},
                                 {"CODEMPSER", biller},
                                 {"DIAVECTO", day},
                                 {"DESCRSER", "PORTARIA"},
                                 {"CODCARSER", "V"},
                                 {"QTDITESER", 1},
                                 {"CUSUNICON", cost}});
    }
};

TEST_F(ServiceReport, CustomersThatAgreeAreLeftOutButCountInTheTotal) {
    addNote(1, {{"MESREFFAT", "03/2024"}, {"VALCONTPED", 200.3}});
    addNote(4, {{"MESREFFAT", "03/2024"}, {"VALCONTPED", 100}}, "FATURHPE");
    addNote(2, {{"MESREFFAT", "03/2024"}, {"CODCLIPED", "C2"}, {"SITUAPED", "N"}});
    addNote(3, {{"MESREFFAT", "02/2024"}, {"CODCLIPED", "C2"}});
    addNote(5, {{"MESREFFAT", "03/2024"}, {"CODCLIPED", "C2"}, {"VALCONTPED", 50}, {"SITUAPED", "C"}});
    const QStringList lines = run(REL_DIVERGENCIASFATURAMENTO, "TFRMRELDIVERGENCIASFATURAMENTO",
                                  [&] { check("CHKLISTASODIVERGENTES"); });
    EXPECT_EQ(with(lines, ",00"),
              "C2 FERRAGENS DO SUL SA 50,00 0,00 -50,00|Total Geral: 350,30 300,30 -50,00");

    change("CONTACLI", {"C2"}, {{"CODARECLI", "SUL"}});
    EXPECT_EQ(with(run(REL_DIVERGENCIASFATURAMENTO, "TFRMRELDIVERGENCIASFATURAMENTO",
                       [&] { user.type("TXTCODARECLIINI", "SUL"); }),
                   "Total Geral"),
              "Total Geral: 50,00 0,00 -50,00");
}

TEST_F(ServiceReport, AQuarterIsExpectedInTheMonthInWhichItIsBilled) {
    change("CONTACLI", {"C2"}, {{"FLAG_CLI", "     T"}, {"ULTMESSCLI", "03/2024"}});
    addNote(1, {{"MESREFFAT", "03/2024"}, {"CODCLIPED", "C2"}, {"VALCONTPED", 150}});
    for (const auto& [month, line] :
         {std::pair{"03/2024", "150,00 150,00 0,00"}, {"04/2024", "0,00 0,00 0,00"}})
        EXPECT_EQ(with(run(REL_DIVERGENCIASFATURAMENTO, "TFRMRELDIVERGENCIASFATURAMENTO",
                           [&] { user.type("TXTMESREFERENCIA", month); }),
                       "C2 "),
                  std::string("C2 FERRAGENS DO SUL SA ") + line);
}

TEST_F(ServiceReport, TheStatementChargesNothingForWhatHasEnded) {
    change("CONTASER", {"C2"}, {{"DATFINSER", QDate(2024, 2, 29)}});
    EXPECT_EQ(with(run(REL_EXTRATODESERVICOS, "TFRMRELEXTRATODESERVICOS"), "Total do Cliente"),
              "Total do Cliente C1: 300,30|Total do Cliente C2: 0,00");
}

TEST_F(ServiceReport, TheStatementHasTotalsByCompanyAndIsMailed) {
    change("CONTACLI", {"C2"}, {{"SITUATICLI", "N"}});
    company.add("FATURTSE", {{"CODSERCON", "00015"}, {"CUSUNITSE", 100.1}});
    company.change("CONTASER", {{"CODSERCON", "00015"}, {"CUSUNICON", 0}});  // costs what its kind does
    const QStringList lines = run(REL_EXTRATODESERVICOS, "TFRMRELEXTRATODESERVICOS");
    EXPECT_EQ(with(lines, "Total d"),
              "Total da Empresa --: 200,20|Total da Empresa 02: 100,10|Total do Cliente C1: 300,30");
    EXPECT_EQ(lines.filter("100,100000").size(), 1);

    const CompanyMail mail;
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    answer("TFRMRELEXTRATODESERVICOS", [&] { user.type("TXTEMAILREMESSA", "ana@cliente.example"); });
    user.inForm("preview", [&] { user.key(Qt::Key_Escape); });
    user.answer("Confirma envio do relatório", "Sim");
    user.answer("");
    REL_EXTRATODESERVICOS();
    EXPECT_THAT(QString(mail.log()).toStdString(), testing::HasSubstr("ana@cliente.example"));
    EXPECT_EQ(TiniTRATA(iniFATURAINI).LEITURA_INI("EXTRATOSERVICOS", "EMAILEXTRATO"), "ana@cliente.example");
}
