#include "fiscal_books/document_models.h"

#include <gtest/gtest.h>

#include "framework/state/options.h"

TEST(DocumentModels, TranslateFromColumnToColumn) {
    const auto fileModel = [](const char* code) {
        return TRMODELOS(code, &DocumentModel::especie, &DocumentModel::modeloArquivo);
    };
    EXPECT_EQ(fileModel("M55"), "55");
    EXPECT_EQ(fileModel("NFS"), "--");
    EXPECT_EQ(fileModel("?"), "01");
    EXPECT_EQ(TRMODELOS("CF", &DocumentModel::especie, &DocumentModel::descricao), "Cupom Fiscal");
}

TEST(DocumentModels, ModelAndSeriesFitTogether) {
    struct Case {
        const char *model, *series, *message;
    };
    for (const auto& [model, series, message] :
         std::initializer_list<Case>{{"M55", "1", ""},
                                     {"M55", "U", ""},
                                     {"M55", "Não se aplica", ""},
                                     {"M55", "A1", "SÉRIE INFORMADA: A1"},
                                     {"NFS", "E1", ""},
                                     {"NFS", "B", "SÉRIE DEVERÁ SER A, C, D ou E"},
                                     {"M01", "", "SÉRIE DO DOCUMENTO É OBRIGATÓRIA"},
                                     {"M02", "", ""},
                                     {"m55", "1", "NÃO É VÁLIDO: m55"}}) {
        EXPECT_EQ(VALIDA_MODELOeSERIE(model, series, true), *message == 0) << model << series;
        EXPECT_TRUE(KMENS_GERAL.contains(message)) << qPrintable(KMENS_GERAL);
    }
    EXPECT_TRUE(VALIDA_MODELOeSERIE("", "", false));
    EXPECT_FALSE(VALIDA_MODELOeSERIE("", "", true));
}

TEST(DocumentModels, OfConsumersAndOfTransport) {
    EXPECT_TRUE(VERIFICAseNOTAdeCONSUMIDOR_GERAL("2D") && VERIFICAseNOTAparaREGISTRO_D100("M57"));
    EXPECT_FALSE(VERIFICAseNOTAdeCONSUMIDOR_GERAL("55") || VERIFICAseNOTAparaREGISTRO_D100("M55"));
    EXPECT_FALSE(VERIFICAseNOTAdeCONSUMIDOR_GERAL("") || VERIFICAseNOTAparaREGISTRO_D100(""));
}
