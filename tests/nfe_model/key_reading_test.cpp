#include "nfe_model/key_reading.h"

#include <gmock/gmock.h>

#include "framework/state/options.h"

using namespace TchaveNfeTRATA;

TEST(KeyReading, ATypedKeyIsHeldAgainstItsDocument) {
    const QString key1234 = "35240511222333000181550010000012341070012342";
    const struct {
        QString key;
        int number;
        QDate issued;
        const char* fault;
    } cases[] = {{"", 0, {}, "NÃO FOI INFORMADA"},
                 {key1234.left(43), 0, {}, "44 DÍGITOS"},
                 {key1234, 1235, {2024, 6, 1}, "NÃO PERTENCE AO NÚMERO"},
                 {key1234, 1234, {2024, 6, 1}, "01/06/2024 - Chave de acesso: 2405"},
                 {key1234.left(43) + '3', 0, {}, "Digito calculado: 2 - Chave de acesso: 3"}};
    for (const auto& [key, number, issued, fault] : cases) {
        EXPECT_FALSE(NFe_CONSISTE_CHAVEdeACESSO(key, number, "M57", issued));
        EXPECT_THAT(KMENS_GERAL.toStdString(), testing::HasSubstr(fault));
        EXPECT_TRUE(NFe_CONSISTE_CHAVEdeACESSO(key, number, "M01", issued));
    }
    EXPECT_TRUE(NFe_CONSISTE_CHAVEdeACESSO(key1234, 1234, "M55", {2024, 5, 31}));
    EXPECT_TRUE(NFe_CONSISTE_CHAVEdeACESSO("35260812ABC34501DE35550010000012341070012348", 1234, "M55", {}));
    EXPECT_EQ(NFe_EDITA_CHAVEdeACESSO(key1234), "35.2405.11222333000181.55.001.000001234.107001234-2");
}
