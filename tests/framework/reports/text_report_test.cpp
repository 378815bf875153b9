#include "framework/reports/text_report.h"

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/pages/page_output.h"
#include "platform/ui/controls.h"
#include "support/company_mail.h"
#include "support/installation.h"
#include "support/open_pages.h"
#include "support/stops_the_run.h"
#include "support/ui/test_user.h"

namespace {

class TextReport : public testing::Test {
  protected:
    void SetUp() override {
        znGERAL.KRAZAOSOCIAL = "PADARIA SÃO JOÃO LTDA";
        znGERAL.DATADIA = QDate(2026, 2, 3);
    }

    // Begins a report that goes to the screen without questions.
    void begin(OpenPages& report, const QString& title = "TABELA DE ESTADOS",
               TopccabecCABECALHO header = opccabecCOM_CABECALHO) {
        report.KDEVICE_SOLICITADOparaIMPRESSAO = opcdevVIDEO;
        ASSERT_TRUE(report.OPCAOdoUSUARIOparaEMISSAO(title, header));
        report.IMPINICIALIZA(-1);
    }
    // Begins one for which the user presses this button.
    void begin(OpenPages& report, const char* button, const QString& title) {
        report.AADD("   Lista os estados.");
        m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { m_user.press(button); });
        ASSERT_TRUE(report.OPCAOdoUSUARIOparaEMISSAO(title));
        report.IMPINICIALIZA(-1);
    }
    // The lines of all pages so far, from 1.
    static QStringList lines(const TznPRINT& report) {
        return QStringList("") + plainText(*report.document()).split("\r\n");
    }

    Installation m_company{QStringList{"EMPREINS", "FATURVEN"}};
    TestUser m_user;
};

TEST_F(TextReport, PagesBeginWithTitlesAndHeadings) {
    OpenPages report;
    begin(report);
    report.TITESQ_MONTA_GERAL("Ordem: Sigla");
    for (const char* heading : {"Sigla  Nome", "       do Estado", "-----  ---------"})
        report.ADDCAB(heading);
    for (int i = 1; i <= 60; ++i) {
        report.LINHA(1).COLUNA(1, "SP").COLUNA(4, "São Paulo", 12).COLUNA(2, i * 1.5, "@E 999.99");
        if (i == 1) {
            EXPECT_EQ(report.LINATU, 9);
        }
    }
    EXPECT_EQ(report.KTOTALdePAGINAS, 2);

    const QStringList text = lines(report);
    EXPECT_EQ(text[1], "PADARIA SÃO JOÃO LTDA" + QString(47, ' ') + "Página:    1");
    EXPECT_EQ(text[1].indexOf("Página:    1") + 1, report.COLESQ + 68);
    EXPECT_EQ(text[2], QString(31, ' ') + "TABELA DE ESTADOS");
    EXPECT_EQ(text[3], QString(30, ' ') + "-------------------");
    EXPECT_EQ(text[4], "Ordem: Sigla" + QString(52, ' ') + "Data: 03/02/2026");
    EXPECT_EQ(text[5], "");
    EXPECT_EQ(text[8], "-----  ---------");
    EXPECT_EQ(text[9], " SP    São Paulo       1,50");
    EXPECT_EQ(text[66], " SP    São Paulo      87,00");
    EXPECT_TRUE(text[67].endsWith("Página:    2"));
    EXPECT_EQ(text[75], " SP    São Paulo      88,50");
}

TEST_F(TextReport, NumbersTooWideForTheirColumnsAreReadableAndTakeBlanksFromTheNext) {
    OpenPages report;
    begin(report);
    for (const double note : {12.0, 123456789.0})
        report.LINHA(1)
            .COLUNA(0, note, "999999")
            .COLUNA(1, "SP")
            .COLUNA(1, 5, "99")
            .COLUNA(1, 34.5, "@E 99,999.99")
            .COLUNA(1, 1e8, "@E 99,999.99");
    EXPECT_EQ(lines(report).mid(6, 2), QStringList({"    12 SP  5     34,50 100000000,00",  //
                                                    "123456789 SP 5   34,50 100000000,00"}));
}

TEST_F(TextReport, LongParametersGoOnBelow) {
    OpenPages report;
    begin(report);
    report.TITESQ_MONTA_GERAL("Ordem: Sigla");
    report.TITESQ_MONTA_GERAL(QString(90, 'X'));
    report.TITESQ_MONTA_GERAL("Estado", "SP");
    report.LINHA(1);
    const QStringList text = lines(report);
    EXPECT_TRUE(text[4].startsWith("Ordem: Sigla  "));
    EXPECT_EQ(text.mid(5, 3).join("").count('X'), 90);
    EXPECT_TRUE(text.mid(5, 3).join("").endsWith("Estado: SP"));
    for (const QString& line : text) EXPECT_LE(line.size(), 80);
}

TEST_F(TextReport, NothingIsWrittenBesideThePaper) {
    OpenPages report;
    begin(report, "RECIBO", opccabecSEM_CABECALHO);
    report.CHARSAY(0, "first");
    report.CHARsemCABEC(65, 1, "last line");
    report.CHARsemCABEC(2, 1, "second line of the next page");
    EXPECT_EQ(report.LINATU, 2);
    const QStringList text = lines(report);
    EXPECT_EQ(text[1], "first");
    EXPECT_EQ(text[66], "last line");
    EXPECT_EQ(text[68], "second line of the next page");
}

TEST_F(TextReport, AHeadingGoesToTheNextPageWithItsLines) {
    OpenPages report;
    begin(report);
    report.LINHA(1);
    report.LINATU = report.KLIMITEPAG - 4;
    for (int page : {1, 2}) {
        report.MANTEM_JUNTAS(4);
        report.LINHA(2).COLUNA(0, "Cliente");
        EXPECT_EQ(report.KTOTALdePAGINAS, page);
    }
}

TEST_F(TextReport, LeftTitleTellsWhatTheUserChose) {
    using namespace TznOBRVCL;
    m_company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"NOMEVEN", "ANA"}});
    const QDate day(2026, 2, 3), later(2026, 3, 4);
    OpenPages report;
    const auto title = [&](const auto&... values) {
        report.TITESQ_INICIALIZA("");
        report.TITESQ_MONTA_GERAL(values...);
        return report.KTITULOdaESQUERDA;
    };
    EXPECT_EQ(title("Cliente", "A", "B"), "Cliente: A a B");
    EXPECT_EQ(title("Nota", 0, 9), "Nota: Até 9");
    EXPECT_EQ(title("Nota", 7), "Nota: 7");
    EXPECT_EQ(title("Valor", 2, 1234.5, 2000.0), "Valor: 1234,50 a 2000,00");
    EXPECT_EQ(title("Com itens", true), "Com itens: Sim");
    EXPECT_EQ(title("Abertos", "Fechados", false), "Fechados");
    EXPECT_EQ(title("Data", day, later), "Data: 03/02/2026 a 04/03/2026");
    EXPECT_EQ(title("Data", KDATAINICIALdoSECULO, KDATAFINALdoSECULO), "");
    EXPECT_EQ(title("Data", QDate()), "");

    report.TITESQ_INICIALIZA("Destino: ");
    report.TITESQ_MONTA_GERAL("Revenda");
    report.TITESQ_MONTA_COLABORADOR("Vendedor", "V1", "V1");
    report.TITESQ_MONTA_COLABORADOR("Vendedor", "V9", "V9");
    report.TITESQ_MONTA_SITUACAO(false, "Aberta");
    report.TITESQ_MONTA_SITUACAO(true, "Vencida");
    report.TITESQ_MONTA_SITUACAO(true, "Paga");
    EXPECT_EQ(report.KTITULOdaESQUERDA,
              "Destino: Revenda - Vendedor: V1 - ANA - Vendedor: V9 - NÃO LOCALIZADO NO CADASTTRO"
              " - Situação: Vencida, Paga");
}

TEST_F(TextReport, TextFileIsOneListOfAllDocuments) {
    OpenPages report;
    begin(report, "BTNARQUIVO_TEXTO", "NOTAS \"A/B\" À VISTA - 2026");
    report.ADDCAB("Número");
    for (int i = 1; i <= 70; ++i) report.LINHA(1).COLUNA(0, "Ação " + QString::number(i));
    m_user.choosePath("C:\\DADOS");
    report.ENCERRA_FOLHA(9999);
    report.LINHA(1).COLUNA(0, "Total");
    m_user.answer("C:\\DADOS\\NOTAS AB A VISTA - 2026.TXT");
    report.ENCERRA_EMISSAO();

    const QStringList text =
        files::fromAnsi(files::readFile("C:\\DADOS\\NOTAS AB A VISTA - 2026.TXT").value_or("")).split("\r\n");
    ASSERT_EQ(text.size(), 6 + 70 + 1 + 1);
    for (int i = 1; i <= 70; ++i) EXPECT_EQ(text[5 + i], "Ação " + QString::number(i));
    EXPECT_EQ(text[76], "Total");

    // Another run replaces it only when the user agrees.
    begin(report, "BTNARQUIVO_TEXTO", "NOTAS \"A/B\" À VISTA - 2026");
    report.LINHA(1).COLUNA(0, "Outra");
    m_user.choosePath("C:\\DADOS");
    m_user.answer("Quer substituí-lo ?", "Não");
    m_user.choosePath("");
    report.ENCERRA_EMISSAO();
    EXPECT_FALSE(files::readFile("C:\\DADOS\\NOTAS AB A VISTA - 2026.TXT")->contains("Outra"));

    // Nothing is called done that was not written.
    begin(report, "BTNARQUIVO_TEXTO", "NOTAS");
    report.LINHA(1);
    m_user.choosePath("");
    report.ENCERRA_EMISSAO();
}

// Whichever progress bar was stopped, and however the pages look.
TEST_F(TextReport, AStoppedRunIsNoCompleteReport) {
    StopsTheRun impatient;
    TznPRINT report;
    const auto ownBar = [&] {
        report.IMPINICIALIZA(3);
        while (!report.INTERROMPE_EMISSAO()) report.LINHA(1).COLUNA(0, "SP");
        report.IMPINICIALIZA(3);  // what follows is left out
        EXPECT_TRUE(report.INTERROMPE_EMISSAO());
    };
    const auto otherBar = [&] {
        report.LINHA(1).COLUNA(0, "SP");
        TznBARRA bar;
        bar.INICIALIZA(3, "Pesquisando...");
        while (!bar.RECUPERA_FLAGINTERROMPE()) bar.SO_CONTA();
    };
    const auto complete = [&] { report.LINHA(1).COLUNA(0, "SP"); };
    const struct {
        std::function<void()> write;
        TopccabecCABECALHO header;
        int remarks, pages;
    } cases[] = {{ownBar, opccabecCOM_CABECALHO, 1, 1},
                 {otherBar, opccabecCOM_CABECALHO, 1, 1},
                 {otherBar, opccabecSEM_CABECALHO, 1, 2},
                 {complete, opccabecCOM_CABECALHO, 0, 1}};
    for (const auto& [write, header, remarks, pages] : cases) {
        m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { m_user.press("BTNVIDEO"); });
        m_user.inForm("preview", [&] {
            EXPECT_EQ(lines(report).filter("o relatório está incompleto").size(), remarks);
            EXPECT_EQ(report.document()->pageCount(), pages);
            m_user.key(Qt::Key_Escape);
        });
        EXPECT_TRUE(report.run({.title = "ESTADOS", .header = header}, [&] {
            write();
            return true;
        }));
        EXPECT_EQ(report.wasStopped(), remarks > 0);
    }
}

TEST_F(TextReport, WhoGivesUpOrHasNoRightGetsNone) {
    TznPRINT report;
    bool isWritten = false;
    const auto write = [&] {
        isWritten = true;
        report.LINHA(1);
        return false;
    };
    m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { m_user.press("BTNARQUIVO_TEXTO"); });
    EXPECT_FALSE(report.run({.title = "ESTADOS"}, write));
    EXPECT_TRUE(isWritten && !report.document());

    isWritten = false;
    znGERAL.CODIGOUSU = "ANA";
    znGERAL.KFLAGSdoUSUARIO_ATUAL[8 - 1] = RIGHTtoFLAG(8, false);
    EXPECT_FALSE(report.run({.title = "ESTADOS"}, write) || isWritten);
}

TEST_F(TextReport, EmptyReportsSaySoWhenAsked) {
    OpenPages report;
    begin(report);
    report.ENCERRA_EMISSAO(krSEM_MENSAGEM);
    begin(report);
    m_user.answer("NENHUM REGISTRO DISPONÍVEL PARA LISTAGEM.");
    report.ENCERRA_EMISSAO(krREGISTRO_DISPONIVEL);
    begin(report, "BTNARQUIVO_TEXTO", "NOTAS");
    m_user.answer("NENHUM REGISTRO DISPONÍVEL PARA LISTAGEM.");
    report.ENCERRA_EMISSAO(krSEM_MENSAGEM);
}

TEST_F(TextReport, OutputChoiceWorksWithoutPrinterAndRemembers) {
    if (!installedPrinters().isEmpty()) GTEST_SKIP() << "this machine has printers";
    OpenPages report;
    report.AADD("   Esta função irá emitir uma listagem contendo todos os Estados");
    report.AADD("cadastrados no sistema.");
    m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] {
        EXPECT_EQ(m_user.text("LBLIMPRESSORA"), "Impressora: Nenhuma disponível");
        m_user.answer("não tem nenhuma impressora");
        m_user.press("BTNIMPRESSORA");
        m_user.choose("RADORIENTACAO", "Paisagem");
        m_user.picture("output_choice");
        m_user.press("BTNVIDEO");
    });
    ASSERT_TRUE(report.OPCAOdoUSUARIOparaEMISSAO("TABELA DE ESTADOS"));
    EXPECT_EQ(report.KDEVICE_SELECIONADO, opcdevVIDEO);

    m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] {
        EXPECT_EQ(m_user.focused(), "BTNVIDEO");
        EXPECT_EQ(m_user.find<RadioGroup>("RADORIENTACAO").index(), 1);
        m_user.press("BTNCANCELA");
    });
    EXPECT_FALSE(report.OPCAOdoUSUARIOparaEMISSAO("TABELA DE ESTADOS"));

    // Other reports have their own choice.
    begin(report, "BTNARQUIVO_TEXTO", "TABELA DE ESTADOS");
    for (const auto& [title, proposed] :
         {std::pair("TABELA DE ESTADOS", "BTNARQUIVO_TEXTO"), {"REMESSA", "BTNVIDEO"}}) {
        m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] {
            EXPECT_EQ(m_user.focused(), proposed);
            m_user.press("BTNCANCELA");
        });
        EXPECT_FALSE(report.OPCAOdoUSUARIOparaEMISSAO(title));
    }

    // Without an explanation there is nothing to ask, but a printer is needed.
    OpenPages other;
    m_user.answer("não tem nenhuma impressora");
    EXPECT_FALSE(other.OPCAOdoUSUARIOparaEMISSAO("RECIBO"));
}

TEST_F(TextReport, NeedsTheRightToReports) {
    znGERAL.CODIGOUSU = "ANA";
    znGERAL.KFLAGSdoUSUARIO_ATUAL[8 - 1] = RIGHTtoFLAG(8, false);
    OpenPages report;
    report.AADD("   Lista os estados.");
    EXPECT_FALSE(report.OPCAOdoUSUARIOparaEMISSAO("TABELA DE ESTADOS"));
    report.KDEVICE_SOLICITADOparaIMPRESSAO = opcdevVIDEO;
    m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] {
        EXPECT_FALSE(m_user.findWidget("BTNVIDEO").isEnabled());
        m_user.key(Qt::Key_Escape);
    });
    EXPECT_FALSE(report.OPCAOdoUSUARIOparaEMISSAO("Relatório de Ocorrência"));
}

TEST_F(TextReport, PreviewSavesAndMails) {
    const TestServer server("smtp");
    letLoginsGoInClear();
    IniFile settings(m_company.folder() + "EMPREINI.INI");
    for (const auto& [key, value] : {std::pair<QString, QString>{"EMAILEMPRESA", "loja@empresa.br"},
                                     {"HOST", "127.0.0.1"},
                                     {"PORTASMTP", QString::number(server.port())},
                                     {"USERNAME", "maria"},
                                     {"PASSWORD", "senha"}})
        ASSERT_TRUE(settings.setValue("SERVIDOREMAIL", key, value));

    OpenPages report;
    begin(report);
    report.KEMAIL_ASSUNTO = "NF 12/2026";
    report.LINHA(1).COLUNA(0, "São Paulo");
    m_user.inForm("preview", [&] {
        m_user.choosePath("C:\\DADOS\\ESTADOS.PDF");
        m_user.press("savePdf");

        // Nobody gets a report without having been named.
        m_user.inForm("TFRMZNGETGERAL", [&] { m_user.press("BTNOK"); });
        m_user.answer("Erro no enderêço de E-mail informado", "Não");
        m_user.press("sendMail");
        EXPECT_EQ(server.log(), "");

        m_user.inForm("TFRMZNGETGERAL", [&] {
            m_user.type("TXTTEXTOINI", "ana");
            m_user.press("BTNOK");
        });
        m_user.answer("Erro no enderêço de E-mail informado", "Sim");
        m_user.inForm("TFRMZNGETGERAL", [&] {
            EXPECT_EQ(m_user.text("TXTTEXTOINI"), "ana");
            m_user.type("TXTTEXTOINI", "ana@b.br");
            m_user.press("BTNOK");
        });
        m_user.answer("Destinatário: ana@b.br");
        m_user.press("sendMail");
        m_user.press("close");
    });
    report.ENCERRA_EMISSAO(krPARA_CONTINUAR);
    EXPECT_TRUE(files::fileExists("C:\\DADOS\\ESTADOS.PDF"));
    EXPECT_THAT(server.log().toStdString(), testing::HasSubstr("to ana@b.br"));
    EXPECT_THAT(server.content("mail").toStdString(), testing::HasSubstr("NF 12-2026.PDF"));
}

TEST_F(TextReport, CommitmentsGetTheirHeadingsAndAPdfEndsTheDocument) {
    m_company.create({"CONTACOM"});
    m_company.add("CONTACOM", {{"CLIFORCOM", "C1"}, {"REFECOM", "NF-7"}, {"VALLIQCZ", 1234.5}});
    m_company.open({"CONTACOM"});
    OpenPages report;
    report.QTDCOLUNAS = 132;
    begin(report);
    report.CONTACOM_AEXLISTA(DMCONTAS.TBCONTACOM, "JÁ BAIXADO");
    report.IMPRIME_TBCABEC();
    EXPECT_TRUE(report.KISTEMERROREGLIDO);
    EXPECT_EQ(lines(report).filter(QRegularExpression("C1 +NF-7 +1.234,50 .*JÁ BAIXADO")).size(), 1);
    EXPECT_EQ(lines(report).filter("Ocorrência").size(), 2);

    EXPECT_TRUE(files::readFile(report.EMITEemPDF(0)).value_or("").startsWith("%PDF"));
    EXPECT_EQ(report.EMITEemPDF(0), "");
    m_user.answer("Formulário já está", "Não");
    EXPECT_FALSE(report.CONFIRMAseFORMULARIOestaPOSICIONADO());
}

}  // namespace
