#include "framework/ui/messages.h"

#include <gtest/gtest.h>

#include "support/ui/test_user.h"

TEST(Questions, AreWholeInTheirText) {
    TestUser user;
    for (const char* question : {"N_Confirma EXCLUSÃO do Pedido ?", "N_Confirma EXCLUSÃO do Pedido ? "}) {
        user.answer("Número Pedido: 7\n\nConfirma EXCLUSÃO do Pedido ?", "Sim");
        EXPECT_TRUE(SIM_NAO("Número Pedido: 7", question));
    }
    user.answer("Descarta o que foi digitado ?", "Não");
    EXPECT_FALSE(SIM_NAO("Descarta o que foi digitado ?", "N_Descarta o item ?"));
    EXPECT_FALSE(user.messages().last().contains("Descarta o item"));
}
