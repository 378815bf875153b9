// What goes to other systems and, after the fact, to the other modules.
#include "fiscal_files/exports/exports.h"

#include <gmock/gmock.h>

#include <QRegularExpression>

#include "einvoice/nfse/nfse_result.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "support/company_mail.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/stops_the_run.h"
#include "support/ui/test_user.h"

using testing::HasSubstr;

namespace {

class Exports : public testing::Test, protected OrderCompany {
  protected:
    Exports() { znGERAL.KDIR_EMPRESAATUAL = "C:\\DADOS\\EMP01"; }

    // Without the mark of the end, which must be there.
    static QStringList linesOf(const QString& path) {
        QStringList lines = files::fromAnsi(files::readFile(path).value_or("")).split("\r\n");
        EXPECT_EQ(lines.takeLast(), "\x1A") << path.toStdString();
        return lines;
    }
    static void issuePurchase(int note) {
        TmanFATURPED order = goodsOrder();
        order.campCODFISPED1 = "1.102";
        issued(saved(order), note);
    }
    // The report, with single blanks. The refusals are those that `fill` meets, with the answer to a
    // question.
    std::string run(void (*function)(), const QString& form, const std::function<void()>& fill,
                    const QStringList& refusals = {}) {
        const auto answers = [&] {
            user.inForm(form, [&] {
                fill();
                user.press("BTNOK");
            });
            for (const QString& refusal : refusals)
                user.answer(refusal.section('=', 0, 0),
                            refusal.contains('=') ? refusal.section('=', 1) : "OK");
        };
        return printedOnce(user, function, answers).join(' ').simplified().toStdString();
    }
    QStringList costingFile(
        const QString& subject, const QString& name, const std::function<void()>& fill = [] {}) {
        user.answer("HiperCusto", "Sim");
        user.inForm("TFRMAEXGRAVAHIPERCUSTO", [&] {
            user.press("BTNOK");
            user.choose("RADARQUIVOaserGRAVADO", subject);
            fill();
            user.press("BTNOK");
        });
        user.answer("NÃO FOI DEFINIDO QUAL O ARQUIVO");
        user.answer("Arquivo: " + Installation::folder() + name);
        AEX_GRAVAHIPERCUSTO();
        return linesOf(name + "050326.TXT");
    }

    TestUser user;
};

TEST_F(Exports, CostingFilesHaveTheirFieldsWhateverTheTextsHold) {
    change("CONTACLI", {"C1"}, {{"ENDERECLI", "RUA A, 10"}});
    const QStringList customer = costingFile("Cadastro de Clientes", "HC_CLIENTES").value(0).split(',');
    EXPECT_EQ(customer.size(), 16);
    EXPECT_EQ(customer.mid(5, 2), QStringList({"RUA A  10", "CENTRO"}));
    EXPECT_EQ(costingFile("Cadastro de Matéria Prima", "HC_MPRIMA").value(0),
              "A7,PARAFUSO A7,UN, ,0,0.0000,18.00,0.0000,0.00,0.0000,        , ,");
    EXPECT_EQ(costingFile("Cadastro de Produto Semi-acabado", "HC_PSEMI").value(0).count(','), 17);
    const QStringList finished = costingFile("Cadastro de Produto Acabado", "HC_PACABADO", [&] {
        user.showTab("Produtos");
        user.type("TXTCODIGOMATINI", "M3");
        user.picture("costing_products");
    });
    ASSERT_EQ(finished.size(), 1);
    EXPECT_EQ(finished[0].count(','), 25);
}

TEST_F(Exports, CostingSalesHaveALineForEachProductAndRememberTheirTerms) {
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 2.5}, {"M3", 7.5}});
    addProduct(order, "Z1", 10).PEM_CODFISPEM = "5.910";  // a gift
    order.campVALFREPED = 30;
    issued(saved(order), 7);
    saved(goodsOrder());
    issuePurchase(8);
    const QStringList lines = costingFile("Histórico de Vendas", "HC_VENDAS", [&] {
        user.showTab("Vendas");
        user.type("TXTDATCONTPEDINI", "05/03/2026");
        user.type("TXTPERCPIS", "4,65");
        user.type("TXTPRAZOMEDIO", "1200");
        user.picture("costing_sales");
    });
    ASSERT_EQ(lines.size(), 2);
    const QStringList fields = lines[0].split(',');
    ASSERT_EQ(fields.size(), 62);
    QStringList known;
    for (const int field : {1, 2, 5, 9, 10, 25, 30, 40, 41, 45, 54, 58, 59, 60}) known << fields[field - 1];
    EXPECT_EQ(known.join('|'),
              "A7|20260305|P|100.000000|2.5000|1200|MERCADO CENTRAL LTDA|18.0000|4.6500|25.0000|0000|1|1|C1");
    EXPECT_EQ(costingFile("Histórico de Vendas", "HC_VENDAS"), lines);
}

TEST_F(Exports, LogisticsGetsTheNotesThatStand) {
    const double total = issued(saved(goodsOrder({{"A7", 1}})), 1000007).campVALCONTPED;
    issued(saved(goodsOrder()), 8);
    change("FATURPED", {2}, {{"SITUAPED", "C"}});
    issuePurchase(9);
    user.answer("WEBSUPPLY050326.TXT", "Sim");
    user.inForm("TFRMAEXGRAVAWEBSUPPLY", [&] { user.press("BTNOK"); });
    user.answer("Total de Pedidos gravados:        1");
    AEX_GRAVAWEBSUPPLY();
    const QStringList lines = linesOf("WEBSUPPLY050326.TXT");
    ASSERT_EQ(lines.size(), 3);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(lines[i].mid(694), QString("00000%1").arg(i + 1));
    EXPECT_EQ(lines[0].left(32), "HA11222333000181 05032026000001 ");
    EXPECT_EQ(lines[1].mid(17, 40), "00000000071  45997418000153 050326000000");
    EXPECT_EQ(lines[1].mid(300, 36), "SP01001000000000000               C1");
    EXPECT_EQ(lines[2].left(8), "TA000001");
    EXPECT_EQ(lines[2].mid(8, 15).toInt(), qRound(total * 100));
}

TEST_F(Exports, ContractedServicesOfAMonth) {
    company.create({"CONTACON", "CONTADSC", "CONTAETC", "FATURCAR"});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    change("CONTACLI", {"C2"}, {{"FLAG_CLI", "     N"}});
    company.add("FATURCAR", {{"CODIGOCAR", "V"}, {"NOMECAR", "VIGIA"}});
    for (const auto& [customer, day] : {std::pair{"C1", "10"}, {"C1", "99"}, {"C2", "10"}})
        company.add("CONTASER", {{"CODCLICON", customer},
                                 {"DIAVECTO", day},
                                 {"CODCARSER", "V"},
                                 {"QTDITESER", 2},
                                 {"CUSUNICON", 1500.25}});
    const std::string report =
        run(AEX_GRAVASERVICOS, "TFRMAEXGRAVASERVICOS", [&] { user.type("TXTMESREFERENCIA", "03/2026"); });
    const QStringList lines = linesOf("C:\\ARQUIVOS_SERVICOS\\EMP01_Empresa_01_032026.TXT");
    ASSERT_EQ(lines.size(), 1);
    EXPECT_EQ(lines[0].mid(80, 5), "VIGIA");
    EXPECT_EQ(lines[0].mid(120), "10  2,000  0,000  0,000000  1500,250000        3000,50");
    EXPECT_THAT(report, HasSubstr("Sem Cobrança de contrato: 1"));
    EXPECT_THAT(report, HasSubstr("gravados......: 3.000,50"));

    // A part of the services doesn't replace them.
    change("CONTASER", {"C1"}, {{"CUSUNICON", 1.0}});
    StopsTheRun impatient;
    EXPECT_THAT(run(AEX_GRAVASERVICOS, "TFRMAEXGRAVASERVICOS", [] {}),
                testing::AllOf(HasSubstr("Arquivo NÃO gravado"), HasSubstr("o relatório está incompleto")));
    EXPECT_EQ(linesOf("C:\\ARQUIVOS_SERVICOS\\EMP01_Empresa_01_032026.TXT"), lines);
}

TEST_F(Exports, CustomersInThreeFormats) {
    change("CONTACLI", {"C1"}, {{"NOMECONCLI", "=ANA|JOSÉ"}});
    change("CONTACLI", {"C2"}, {{"SITUATICLI", "N"}});
    const QString path = "C:\\ARQUIVOS_TEMPORARIOS\\CADASTROdeCLIENTES";
    const auto write = [&](const char* format) {
        return run(AEX_GRAVACADASTROCLIENTES, "TFRMAEXGRAVACADASTROCLIENTES",
                   [&] { user.choose("RADFORMATOARQ", format); });
    };
    EXPECT_THAT(write("Texto - Tamanho Fixo"),
                HasSubstr("Desprezados.......: 1 - Clientes Gravados..........: 1"));
    EXPECT_EQ(linesOf(path + ".TXT").value(0).mid(190), "SÃO PAULO                SP");
    write("Texto - Tamanho Variável");
    EXPECT_EQ(linesOf(path + ".TXT"),
              QStringList{"|C1|MERCADO CENTRAL LTDA|=ANA/JOSÉ|compras@cliente.example||SÃO PAULO|SP|"});

    write("Formato Excel - XLS");
    QProcess unzip;
    unzip.start("/usr/bin/python3",
                {"-c",
                 "import sys, zipfile; "
                 "sys.stdout.buffer.write(zipfile.ZipFile(sys.argv[1]).read('xl/sharedStrings.xml'))",
                 files::hostPath(path + ".XLS")});
    ASSERT_TRUE(unzip.waitForFinished());
    EXPECT_THAT(QString(unzip.readAll()).replace(QRegularExpression("(<[^>]*>)+"), ";").toStdString(),
                HasSubstr(";Município;Estado;C1;MERCADO CENTRAL LTDA;=ANA|JOSÉ;"));
}

TEST_F(Exports, ServiceNotesGoIntoAFileAndByMail) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACACAO_REMOTA;
    company.create({"CONTAAFI"});
    const CompanyMail server;
    issued(saved(serviceOrder(1500)), 40);
    change("FATURPED", {1}, {{"NUMNFEPED", 2026000012}});
    issued(saved(goodsOrder()), 41);
    saved(serviceOrder(10));
    change("FATURPED", {3}, {{"CODCLIPED", "SUMIU"}});
    const std::string report = run(AEX_GRAVADOCTOFISCAL, "TFRMAEXGRAVADOCTOFISCAL", [&] {
        user.type("TXTDATCONTPEDINI", "05/03/2026");
        user.type("TXTCSTPISDOC", "02");
        user.type("TXTCSTFINDOC", "01");
        user.type("TXTEMAILREMESSA", "fiscal@escritorio.br");
        user.press("CHKGERCONTACLI");
        user.picture("service_documents");
    });
    const QStringList lines = linesOf("C:\\ARQUIVOS_FATURA\\EMP01_NotasFiscais_05032026.TXT");
    QStringList types;
    for (const QString& line : lines) types << line.left(2);
    ASSERT_EQ(types.join(' '), "00 20 21 30 32 34 40 99");
    EXPECT_EQ(lines[6].mid(43, 2), "02");
    EXPECT_EQ(server.count(), 1);
    EXPECT_THAT(report, HasSubstr("Desprezados........: 2 - Cliente Inexistente............: 0"));
    EXPECT_THAT(report, HasSubstr("E-mail com Arquivo enviado para: fiscal@escritorio.br"));
}

TEST_F(Exports, ServiceNotesAreFoundByTheWholeNumberThatTheirCityGave) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACACAO_REMOTA;
    company.create({"CONTAAFI"});
    for (const int note : {40, 41, 42}) issued(saved(serviceOrder(1500)), note);
    change("FATURPED", {1}, {{"NUMNFEPED", 2026000012}});
    change("FATURPED", {2}, {{"NUMNFEPED", 12}, {"PROTNFEPED", "202600000000012"}});
    change("FATURPED", {3}, {{"NUMNFEPED", 12}});
    for (const QString& number : {"2026000012", "202600000000012", "12"}) {
        const std::string report = run(AEX_GRAVADOCTOFISCAL, "TFRMAEXGRAVADOCTOFISCAL", [&] {
            user.type("TXTCSTPISDOC", "02");
            user.type("TXTCSTFINDOC", "01");
            user.type("TXTNUMNFEPEDINI", number);
        });
        EXPECT_THAT(report, HasSubstr("No. da NFeS: " + number.toStdString() + " "));
        EXPECT_THAT(report, HasSubstr("Total de Pedidos Selecionados.......: 1 "));
    }
}

TEST_F(Exports, AServiceNoteStandsOnceInTheBooksBeforeAndAfterItsNfse) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    TmanFATURPED order = issued(saved(serviceOrder(1500)), 40);
    const auto write = [&] {
        run(AEX_GRAVADOCTOFISCAL, "TFRMAEXGRAVADOCTOFISCAL",
            [&] {
                user.press("BTNOK");
                user.type("TXTDATCONTPEDINI", "01/03/2026");
                user.type("TXTDATCONTPEDFIN", "01/04/2026");
                user.press("BTNOK");
                user.type("TXTDATCONTPEDFIN", "31/03/2026");
                user.type("TXTCSTPISDOC", "01");
                user.type("TXTCSTFINDOC", "01");
            },
            {"PARA INTEGRAÇÃO LOCAL É OBRIGATÓRIA", "DO MESMO MÊS"});
        return rows("LIVRON03", "NUMNOTADOC VALCONTDOC");
    };
    EXPECT_EQ(write(), "000040|1500");
    EXPECT_EQ(storeNfse(order, {77, "ABC", znGERAL.DATADIA, "10:00:00"}), NfseStorage::Stored);
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "00000077");
    EXPECT_EQ(write(), "00000077|1500");
}

TEST_F(Exports, OnlyReceivablesThatAreNowhereAreMade) {
    TmanFATURPED order = goodsOrder();
    order.campCODTCPPED = "3X";
    znGERAL.IS_I_CONTAS = false;
    issued(saved(order), 7);
    issued(saved(goodsOrder()), 8);
    change("LIVROFIS", {"5.102"}, {{"MATBASFFIS", "N"}});
    TmanFATURPED loan = goodsOrder();
    loan.campVALFREPED = 20;
    issued(saved(loan), 9);
    znGERAL.IS_I_CONTAS = true;
    company.add("CONTAHCO", {{"CLIFORCOM", "C1"}, {"REFECOM", "M55000007-03/02"}, {"SITUACOM", "B"}});
    const auto write = [&](const char* note, const QStringList& questions = {}) {
        return run(
            AEX_GRAVACONTASaRECEBER, "TFRMAEXGRAVACONTASaRECEBER",
            [&] {
                user.type("TXTDATCONTPEDINI", "05/03/2026");
                user.press("BTNOK");
                user.type("TXTNUMNFPEDINI", note);
            },
            QStringList{"RPS INICIAL NÃO FOI INFORMADO"} + questions);
    };
    EXPECT_THAT(write("7"), HasSubstr("Gravados.: 2 - Compromissos Já existentes.....: 1"));
    EXPECT_THAT(write("7"), HasSubstr("Gravados.: 0 - Compromissos Já existentes.....: 3"));
    const std::string ofLoan = write("9");
    EXPECT_THAT(ofLoan, HasSubstr("Gravados.: 0 - Compromissos Já existentes.....: 0"));
    EXPECT_THAT(ofLoan, HasSubstr("Não emitidas/Nf Contrato.......: 0"));
    EXPECT_THAT(ofLoan, HasSubstr("CFOP que não é de Faturamento..: 1"));
    EXPECT_EQ(rows("FATURPED", "MATBASFATP"), "+;+;N");
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "M55000007-03/01;M55000007-03/03");
    const TmanFATURPED note = loaded(1);
    EXPECT_EQ(note.KTBFATURA[1].PAR_REFEPAR, "M55000007-03/02");
    EXPECT_DOUBLE_EQ(figure("CONTACLI", {"C1"}, "TOTALCZCLI"),
                     note.campVALLIQPED - note.KTBFATURA[1].PAR_VALLIQPAR);

    // The customer pays his week in one title.
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "M55000007-03/03"}));
    EXPECT_THAT(write("7", {"M55000007-03/03=Não"}), HasSubstr("Gravados.: 0"));
    EXPECT_THAT(write("7", {"M55000007-03/03=Sim"}), HasSubstr("Gravados.: 1"));
}

}  // namespace
