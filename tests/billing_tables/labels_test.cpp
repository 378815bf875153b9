#include <QComboBox>

#include "billing_tables/labels/label_definitions.h"
#include "billing_tables/labels/label_printer.h"
#include "parties/addresses/extra_addresses.h"
#include "platform/pages/page_output.h"
#include "support/register_test.h"

namespace {

struct Labels : RegisterTest {
    Labels() : RegisterTest({"MALAETI", "FATURINS", "CONTACLI", "CONTAEND", "CONTAFOR", "ZUNOPLOG"}) {}
    void print(const Installation::Values& definition, const std::function<void()>& write) {
        company.add("MALAETI", Installation::Values{{"NOMEETI", "A4"}, {"PRIME", "E"}} + definition);
        company.change("FATURINS", {{"CORRENTE", "GONE"}});
        company.open();
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        EXPECT_TRUE(labels.oPRINT.run({.title = "ETIQUETAS", .header = opccabecSEM_CABECALHO}, [&] {
            EXPECT_TRUE(labels.ETI_MONTACOMBOBOX(box));
            write();
            labels.ETI_ENCERRA();
            return true;
        }));
    }
    QComboBox box;
    TemiETIQUETAS labels;
};

TEST_F(Labels, DefinitionIsCheckedAndPacked) {
    const QString form = "TFRMMALAETIINCALT";
    maintain(MALAETI, "BTNNOVO", form,
             {{{{"TXTNOMEETI", "DUPLA"}, {"TXTCOLENTRETI", "4"}}, "PARA ETIQUETA DE 1 COLUNA."},
              {{{"RADNUMCOLETI", "2 Colunas"}, {"TXTNUMLINETI", "7"}}, "SEMPRE IGUAL A 1"},
              {{{"TXTNUMLINETI", "1"}, {"TXTCOLINIETI", "2"}}}});
    EXPECT_EQ(stored(MALAETI, {"DUPLA"}, "COMPRIME"), "400000102");
    maintain(MALAETI, "BTNALTERA", form, {{{{"TXTPULAINIETI", "3"}}}});
    EXPECT_EQ(stored(MALAETI, {"DUPLA"}, "COMPRIME"), "400300102");
    EXPECT_EQ(Installation::count("MALAETI"), 1);
    display(MALAETI, form);
}

TEST_F(Labels, DefinitionIsFoundByTypingItsName) {
    for (const char* name : {"A4 DUPLA", "ENVELOPE"}) company.add("MALAETI", {{"NOMEETI", name}});
    inList([] { MALAETI.MANUT(); },
           [&] {
               user.typeHere("enve");
               user.inForm("TFRMMALAETIINCALT", [&] {
                   EXPECT_EQ(user.text("TXTNOMEETI"), "ENVELOPE");
                   user.press("BTNCANCELA");
               });
               user.key(Qt::Key_Return);
               user.type("TXTCHAVEPESQ", "B5");
               user.answer("INEXISTENTE NO ARQUIVO: B5");
               user.key(Qt::Key_Return);
           });
}

TEST_F(Labels, RowsFillTheSheetAndTheLastOneNeedNotBeFull) {
    print({{"FILEIRA", "3"}, {"COLUNA", 4}, {"LINHA", 1}, {"COMPRIME", "300210202"}}, [&] {
        EXPECT_EQ(labels.oPRINT.QTDCOLUNAS, 100);
        EXPECT_EQ(DMARQUIVOS.TBARQINS.text("CORRENTE"), "A4");
        for (const char name : std::string("ABCDEFG"))
            EXPECT_TRUE(labels.ETI_EMITE({.ETI_1aL_RAZSOCDES = QString(31, name)}));
        user.inForm("preview", [&] {
            const PageDocument& document = *labels.oPRINT.document();
            EXPECT_EQ(document.pageCount(), 2);
            EXPECT_EQ(document.layout().lines, 12);
            const QStringList lines = plainText(document).split("\r\n");
            EXPECT_EQ(lines.value(2),
                      " " + QString(30, 'A') + "    " + QString(30, 'B') + "    " + QString(30, 'C'));
            EXPECT_TRUE(lines.value(7).startsWith(" D"));
            EXPECT_TRUE(lines.contains(" " + QString(30, 'G')));
            user.key(Qt::Key_Escape);
        });
    });
}

TEST_F(Labels, EnvelopeIsAskedForAndPrintedAtOnce) {
    company.add("CONTACLI", {{"CODIGOCLI", "C1"},
                             {"RAZSOCCLI", "ACME"},
                             {"GRUPOCLI", "VIP"},
                             {"ENDERECLI", "RUA DOUTOR ANTONIO CARLOS DE ARRUDA"},
                             {"NUMENDCLI", "1830"},
                             {"COMPENDCLI", "AP 1204"},
                             {"BAIRROCLI", "CENTRO"},
                             {"CIDADECLI", "VILA BELA DA SS. TRINDADE"},
                             {"ESTADOCLI", "SP"},
                             {"CEPCLI", "13300-000"}});
    labels.ISLISTACODIGO = true;
    labels.SEGLINETI = TemiETIQUETAS::Group;
    print({{"FILEIRA", "E"}, {"COLUNA", 10}}, [&] {
        const LabelAddress address = labels.CLIFOR_PREPERA_CAMPOS(endENTREGA, DMCONTAS.TBCONTACLI);
        user.answer("Posicione o Envelope", "Não");
        user.answer("Continua com a emissão de etiquetas ?", "Não");
        EXPECT_FALSE(labels.ETI_EMITE(address));
        user.answer("Posicione o Envelope", "Sim");
        user.inForm("preview", [&] {
            EXPECT_EQ(plainText(*labels.oPRINT.document()).simplified(),
                      "ACME (C1) VIP / CENTRO RUA DOUTOR ANTONIO CARLOS D,1830 AP 1204 13300-000 - VILA BELA DA SS. TRINDA - SP");
            user.key(Qt::Key_Escape);
        });
        EXPECT_TRUE(labels.ETI_EMITE(address));
    });
}

}  // namespace
