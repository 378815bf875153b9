#include "documents/drawn_document.h"

#include "support/installation.h"
#include "support/pdf_files.h"
#include "support/stops_the_run.h"
#include "support/ui/test_user.h"

namespace {

struct Sample : TznRAVEREPORT {
    std::function<void()> draw;
    void RavePrint() override { draw(); }

    QList<Page::Text> texts(const QString& piece, int page = 0) const {
        QList<Page::Text> found;
        for (const Page::Drawing& drawing : document()->page(page).drawings())
            if (const auto* text = std::get_if<Page::Text>(&drawing); text && text->text.contains(piece))
                found << *text;
        return found;
    }

    void drawList() {
        ADDCAB("Cabeçalho");
        for (int line = 1; line <= 70; ++line) CHARcomCABEC(1, 10, QString("Linha %1.").arg(line));
    }
    void drawUntilStopped() {
        IMPINICIALIZA(3, "Aguarde...");
        while (!INTERROMPE_EMISSAO()) CHARcomCABEC(1, 10, "Documento");
        issue([this] { ++issued; });
    }
    int issued = 0;
    void drawHeading() {
        TEXTO_CENTRALIZADO_SUBLINHADO(1, "RESUMO");
        IMPLINE(10, 100, int(LINATU));
        ENCERRA_FOLHA(KSEM_PAGINA);
        CHARcomCABEC(1, 10, "Segunda folha");
    }
    void drawBoxes() {
        FAZCABECALHO();
        IMPMEMO(10, 100, 18, "Por extenso", "DEZ REAIS", "*");
        LINATU = 200;
        KTOTALLINHASaEMITIR = 100;
        EMITE_BLOCOdeDETALHES(225, 13, NEGRITOrv);
        EXPECT_EQ(std::pair(LIMITE_PAGINA_DETALHES, KTOTALLINHASaEMITIR), std::pair(285, 17));
        IMPCON(10, 285, "Rodapé");
    }
};

struct DrawnDocuments : testing::Test {
    Installation company;
    TestUser user;
    Sample sample;
};

TEST_F(DrawnDocuments, PagesBeginByThemselvesWithTitlesAndHeadings) {
    sample.draw = [&] { sample.drawList(); };
    sample.TITESQ_MONTA_GERAL("Cliente", QString(40, 'A'));
    sample.TITESQ_MONTA_GERAL("Produto", QString(40, 'B'));
    ASSERT_TRUE(sample.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "LISTA", opccabecCOM_CABECALHO));
    user.inForm("preview", [&] { user.key(Qt::Key_Escape); });
    EXPECT_TRUE(sample.Execute());
    EXPECT_EQ(sample.texts(" - Produto").at(0).position, QPointF(6, 21));
    EXPECT_EQ(sample.texts("Linha 1.").at(0).position, QPointF(10, 33));
    EXPECT_EQ(sample.texts("Linha 64.").at(0).position.y(), 285);
    EXPECT_EQ(sample.texts("Linha 65.", 1).at(0).position.y(), 33);
    EXPECT_EQ(sample.texts("Página:    2", 1).size(), 1);
}

TEST_F(DrawnDocuments, NothingLeavesItsBoxNorASheetOnItsSide) {
    sample.draw = [&] { sample.drawBoxes(); };
    sample.AADD("Explicação");
    sample.ISTEMRQUIVOparaPDF = true;
    sample.KNOMEdoARQUIVOparaPDF = "C:\\RECIBOS\\1";
    user.inForm("TFRMIMPTESTAIMPRAVE", [&] {
        user.choose("RADORIENTACAO", "Paisagem");
        user.press("BTNPDF");
    });
    ASSERT_TRUE(sample.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "RECIBO", opccabecSEM_CABECALHO));
    EXPECT_TRUE(sample.Execute());
    EXPECT_EQ(sample.texts("***").size(), 3);
    EXPECT_LT(sample.texts("Rodapé").at(0).position.y(), 210);
    EXPECT_THAT(textOfPdf("C:\\RECIBOS\\1.PDF", "drawn"), Says("DEZ REAIS***"));

    sample.KNOMEdoARQUIVOparaPDF = "C:\\RECIBOS\\1.PDF\\2";
    user.answer("NÃO CONSEGUIU GRAVAR");
    EXPECT_FALSE(sample.Execute());
    sample.ENCERRA_EMISSAO(krPARA_CONTINUAR);  // no word of success
}

TEST_F(DrawnDocuments, AStoppedSeriesSaysSoAndWhatWasOnlySeenIsNotIssuedUnasked) {
    StopsTheRun impatient;
    sample.draw = [&] { sample.drawUntilStopped(); };
    ASSERT_TRUE(sample.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "RECIBO", opccabecSEM_CABECALHO));
    for (const char* answer : {"Não", "Sim"}) {
        user.answer("Emissão interrompida");
        user.inForm("preview", [&] { user.key(Qt::Key_Escape); });
        user.answer("Deve ser considerado como já emitido ?", answer);
        EXPECT_TRUE(sample.Execute());
    }
    EXPECT_EQ(sample.issued, 1);
}

TEST_F(DrawnDocuments, NeedTheRightToReports) {
    company.logIn("ANA", {8});
    user.answer("USUÁRIO NÃO ESTÁ AUTORIZADO");
    EXPECT_FALSE(sample.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "RECIBO", opccabecSEM_CABECALHO));
}

TEST_F(DrawnDocuments, AHeadingIsCentredAndUnderlinedAndASheetCanEndEarly) {
    sample.draw = [&] { sample.drawHeading(); };
    ASSERT_TRUE(sample.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "LISTA", opccabecCOM_CABECALHO));
    user.inForm("preview", [&] { user.key(Qt::Key_Escape); });
    EXPECT_TRUE(sample.Execute());
    EXPECT_EQ(sample.texts("========").at(0).position - sample.texts("RESUMO").at(0).position, QPointF(0, 4));
    EXPECT_EQ(sample.texts("Segunda folha", 1).size(), 1);
}

}  // namespace
