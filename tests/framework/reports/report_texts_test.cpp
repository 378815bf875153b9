#include "framework/codes/company_logo.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "platform/pages/page_output.h"
#include "support/installation.h"
#include "support/open_pages.h"
#include "support/ui/test_user.h"

namespace {

class ReportTexts : public testing::Test {
  protected:
    void SetUp() override {
        znGERAL.KRAZAOSOCIAL = "PADARIA SÃO JOÃO LTDA";
        znGERAL.DATADIA = QDate(2026, 2, 3);
        m_company.open();
        m_company.change("EMPREINS", {{"CGCINS", "11222333000181"},
                                      {"INSCRINS", "110042490114"},
                                      {"ENDEREINS", "RUA DAS FLORES"},
                                      {"NUMEROINS", "123"},
                                      {"CIDADEINS", "SÃO PAULO"},
                                      {"ESTADOINS", "SP"},
                                      {"TELEMPINS", "11 3333-4444"},
                                      {"PERPRESUM", "T"}});
        m_report.KDEVICE_SOLICITADOparaIMPRESSAO = opcdevVIDEO;
        ASSERT_TRUE(m_report.OPCAOdoUSUARIOparaEMISSAO("ORDEM DE SERVIÇO", opccabecSEM_CABECALHO));
        m_report.IMPINICIALIZA(-1);
        m_report.FAZ_CABECALHO_TEXTO();
    }
    QStringList lines() const { return plainText(*m_report.document()).split("\r\n"); }

    Installation m_company{QStringList{"EMPREINS"}};
    TestUser m_user;
    OpenPages m_report;
};

TEST_F(ReportTexts, CentredAndFramed) {
    m_report.QTDCOLUNAS = 20;
    m_report.TEXTO_CENTRALIZADO_SUBLINHADO(0, "AÇÃO");
    m_report.TEXTO_CENTRALIZADO_COM_HIFENS(0, "AÇÃO");
    m_report.TEXTO_CENTRALIZADO_COM_BORDA(1, "AÇÃO");
    m_report.TEXTO_ALINHADO_SEM_SUBLINHADO(1, "AÇÃO", ladoDIREITO);
    EXPECT_EQ(lines().join('\n'),
              "        AÇÃO\n"
              "       ======\n"
              "------- AÇÃO -------\n"
              "    ************\n"
              "    *          *\n"
              "    *   AÇÃO   *\n"
              "    *          *\n"
              "    ************\n"
              "              AÇÃO\n");
}

TEST_F(ReportTexts, WrappingLosesNothingAndEnds) {
    m_report.QTDCOLUNAS = 25;
    EXPECT_EQ(m_report.PREPARA_MATRIZparaIMPRESSAO("Obs.", "entregar na porta dos fundos,sem falta"),
              (QStringList{"Obs.: entregar na", "     porta dos", "     fundos,sem", "     falta"}));
    EXPECT_EQ(m_report.PREPARA_MATRIZparaIMPRESSAO("", "Total a pagar 1.234,56"),
              (QStringList{"Total a pagar", "     1.234,56"}));
    EXPECT_EQ(m_report.PREPARA_MATRIZparaIMPRESSAO("", QString(40, 'X')),
              (QStringList{QString(20, 'X'), "     " + QString(15, 'X'), "     XXXXX"}));
    m_report.TEXTO_COM_CRLF(0, 21, "um\r\ndoistres\r\n\r\nfim");
    m_report.TEXTO_COM_CRLF(1, 40, "ab");  // beyond the right edge
    EXPECT_EQ(lines().replaceInStrings(" ", ""),
              (QStringList{"um", "doist", "res", "", "fim", "a", "b", ""}));

    m_report.INICIALIZA_TBDETALHES(" - ");
    m_report.ADDTBDETALHES("Nota", "123");
    m_report.ADDTBDETALHES("Peso", 2, 0.0);
    m_report.ADDTBDETALHES("UF", "SP");
    m_report.ADDTBDETALHES("Dia", QDate(2026, 2, 3));
    m_report.IMPRIME_TBDETALHES(1);
    EXPECT_EQ(lines().mid(7), (QStringList{"Nota: 123 - UF: SP", "     Dia: 03/02/2026", ""}));
}

TEST_F(ReportTexts, DocumentsOfHalfAPageShareASheet) {
    TznADM::vtLOGOdaEMPRESA = QImage(100, 100, QImage::Format_RGB32);
    TznADM::vtLOGOdaEMPRESA.fill(Qt::darkGreen);
    TznADM::vtENDERECOdoLOGOdaEMPRESA = "LOGO.JPG";
    m_report.QTDCOLUNAS = 80;
    const int before = m_report.KTOTALdePAGINAS;
    for (const int page : {1, 1, 2}) {
        m_report.KSUBTITULOdoEMITENTE = "No. de Chamado: 12/2026";
        m_report.FAZ_CABECALHO_GRAFICO(true);
        EXPECT_EQ(m_report.KTOTALdePAGINAS, before + page);
        m_report.CAIXABOX(255, 1, 80, 5);
        m_report.CAIXABOX(0, 1, 40, 5);
        m_report.CHARsemCABEC(1, 3, "Cliente: AÇOUGUE CONCEIÇÃO", CellStyle::Bold);
        for (const char* row : {"a----t-------b", "i    i       i", "d----v-------c"})
            m_report.TRACOBOX(1, 45, row);
        m_report.CHARsemCABEC(-1, 47, "07", CellStyle::Bold).CHARSAY(53, "1,50");
        m_report.TRACOHORIZONTAL(4, 1, "Defeito Informado", 80);
        m_report.EMITE_TB_EM_BOX_COM_AJUSTE({"A porta não fecha", "e faz barulho."}, "Defeito");
    }
    const QStringList text = lines();
    EXPECT_TRUE(text[1].contains("PADARIA SÃO JOÃO LTDA") && text[1].endsWith("Emissão: 03/02/2026 |"))
        << text[1].toStdString();
    EXPECT_TRUE(text[2].contains("CNPJ: 11.222.333/0001-81"));
    EXPECT_TRUE(text[34].contains("PADARIA SÃO JOÃO LTDA"));
    EXPECT_EQ(text[8].mid(44, 14), "+----+-------+");
    EXPECT_EQ(text[9].mid(44, 14), "| 07 |  1,50 |");
    m_user.inForm("preview", [&] {
        m_user.press("nextPage");
        m_user.picture("report_boxes");
        m_user.press("close");
    });
    m_report.ENCERRA_EMISSAO();
}

TEST_F(ReportTexts, ClosingSectionNamesTheCompany) {
    m_report.CABEC_TOTAISdoPROCESSAMENTO(19, ideempIDENTIFICA_EMPRESA_COMPLETA);
    EXPECT_EQ(m_report.COLAUX, 20);
    const QString text = lines().join('\n');
    EXPECT_TRUE(text.contains("Parâmetros utilizados e totais obtidos - Versão: " +
                              znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 + "\nFaturamento"))
        << "what passes 80 columns goes a line down";
    EXPECT_TRUE(text.contains("\n   - C.N.P.J.: 11.222.333/0001-81 - I.E.: 110.042.490.114"));
    EXPECT_TRUE(text.contains("\n   - RUA DAS FLORES, 123 - SÃO PAULO - SP"));
    EXPECT_TRUE(text.contains("\n   - Periodicidade do IRPJ/CSLL.......: Trimestral"));

    m_company.change("EMPREINS", {{"ENDEREINS", "AVENIDA PRESIDENTE JUSCELINO KUBITSCHEK"},
                                  {"COMPLEINS", "BLOCO B SALA 1203"},
                                  {"CCMINS", "12345678"},
                                  {"CEPINS", "04543-011"}});
    m_report.CABEC_TOTAISdoPROCESSAMENTO(19, ideempIDENTIFICA_EMPRESA_PARCIAL);
    EXPECT_EQ(lines().filter("04543-011").size(), 1);
    for (const QString& line : lines()) EXPECT_LE(line.size(), 80) << line.toStdString();
}

TEST_F(ReportTexts, TestPageIsOnePage) {
    TznPRINT report;
    m_user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { m_user.press("BTNVIDEO"); });
    m_user.inForm("preview", [&] {
        m_user.picture("report_test_page");
        m_user.press("close");
    });
    report.IMP_PAGTESTE();
    EXPECT_EQ(report.KTOTALdePAGINAS, 1);
}

}  // namespace
