#include "einvoice/tools/tools.h"

#include "company/company_record.h"
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/note_registration.h"
#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/tables/data_modules.h"
#include "orders/order_tables.h"
#include "platform/files/file_operations.h"
#include "support/nfe/issued_note.h"
#include "support/order_company.h"
#include "support/pdf_files.h"

namespace {

using testing::AllOf;
using testing::Not;

struct Tools : IssuedNote {
    // In the panel: asks for the order, and takes the steps that it offers.
    void settle(int order, const QString& step, const QStringList& questions = {}) {
        user.inForm("TFRMPFATNFEESTADO", [=, this] {
            user.type("TXTNUMEROPED", QString::number(order));
            user.press("BTNCONSULTA");
            user.picture("note-state");
            for (const QString& question : QStringList{step} + questions) user.answer(question, "Sim");
            user.answer("atualizado com Sucesso");
            user.press("BTNATUALIZA");
            EXPECT_THAT(user.text("MEMACERTO"), Says("de acordo"));
            EXPECT_FALSE(user.findWidget("BTNATUALIZA").isEnabled());
            user.press("BTNSAIDA");
        });
        PFAT_NFEESTADO();
    }
};

TEST_F(Tools, TheRegistryIsAskedWithTheBareCnpj) {
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    authority.next("registry", {});
    authority.next("registry", {.status = 259});
    const auto ask = [&](const QString& file, std::function<void()> next) {
        enter("45.997.418/0001-53");
        user.inForm("preview", [=, this] {
            user.choosePath(file);
            user.press("savePdf");
            next();
            user.key(Qt::Key_Escape);
        });
    };
    ask("C:\\1.PDF", [&] { ask("C:\\2.PDF", [&] { leave(); }); });
    CONSULTA_CONTRIBUINTES();
    EXPECT_THAT(authority.requests("registry").at(0), Says("<CNPJ>45997418000153</CNPJ>"));
    EXPECT_THAT(textOfPdf("C:\\1.PDF", "registry"),
                AllOf(Says("CONTRIBUINTE LTDA"), Says("03/02/2001"), Says("Habilitado - Ok")));
    EXPECT_THAT(textOfPdf("C:\\2.PDF", "registry-unknown"), AllOf(Says("259"), Not(Says("Razão Social"))));
}

TEST_F(Tools, TheAnswerToABatchAndTheReceivedDocumentsAreShown) {
    addOrder();
    enter("3", "NÃO LOCALIZADO");
    enter("2", "AINDA NÃO TEM O NÚMERO DO RECIBO");
    enter("1", "<cStat>100</cStat>");
    leave();
    CONSULTA_RECIBO_GERAL();
    authority.next("distribution", {.status = 138, .times = 2});
    EXPECT_THAT(run(CONSULTAnfeDESTINADAS, [] {}),
                AllOf(Says("11.222.333/0001-81"), Says("<xNome>FORNECEDOR 1</xNome>"),
                      Says("<xNome>FORNECEDOR 2</xNome>")));
}

TEST_F(Tools, TheAccountantGetsTheFinalDocumentsAndTheSummaryTellsTheTruth) {
    const auto sendMonth = [&](const QDate& month, const QString& message,
                               TxmlzipORIGEM origin = xmlzipFATURAMENTO) {
        return run([=] { AEX_ZIPANFEXML(origin); },
                   [&] {
                       user.inForm("TFRMAEXZIPANFEXML", [&] {
                           user.type("TXTMESREFGRAVACAO", month.toString("MMyyyy"));
                           user.type("TXTEMAILdoCONTADOR", "contador@escritorio.br");
                           user.press("BTNOK");
                       });
                       user.answer(message);
                   });
    };
    const QString name = "NFE_Faturamento_EMP01_" + znGERAL.DATADIA.toString("yyyy-MM") + ".ZIP";
    // The note is cancelled in the next month, an older one corrected.
    const QString later =
        TznxmlTRATA::DIRETORIOdosGRAVADOS(znGERAL.DATADIA.addMonths(1), tpdirCOMcriacaodoDIRETORIO);
    for (const auto& [event, age] : {std::pair{"101-procCancNFe-01", 0}, {"099-CCe-01", 2}})
        ASSERT_TRUE(files::writeFile(
            later + "\\NFeM-000" + event + "-procEventoNFe.xml",
            "<chNFe>35" + znGERAL.DATADIA.addMonths(-age).toString("yyMM").toLatin1() + "11222</chNFe>"));
    ASSERT_TRUE(
        files::writeFile(TznxmlTRATA::DIRETORIOdosGRAVADOS(znGERAL.DATADIA) + "\\NFeM-000001-procNFe.xml",
                         "<nfeProc><tpAmb>2</tpAmb></nfeProc>"));  // issued to try the program
    EXPECT_THAT(sendMonth(znGERAL.DATADIA, ""),
                AllOf(Says("Gravados....: 2 Outros tipos de arquivos......: 3"),
                      Says("Enviado por E-mail: " + name)));
    EXPECT_THAT(QString(mail.content("mail")), Says(name));
    EXPECT_FALSE(files::fileExists(GET_DIR_PROVISORIO() + '\\' + name));

    EXPECT_THAT(sendMonth(znGERAL.DATADIA.addMonths(-1), "NENHUM ARQUIVO"), Says("Não foram encontradas"));
    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("SERVIDOREMAIL", "PASSWORD", "errada");
    const QString folder = TznxmlTRATA::GERACAOdeNOMEdoDIRETORIOparaXML(
        znGERAL.DATADIA.toString("MM/yyyy"), tpdirGRAVADOpeloFATURAMENTO, tpdirSEMcriacaodoDIRETORIO);
    EXPECT_FALSE(files::fileExists(folder + '\\' + name));
    EXPECT_THAT(sendMonth(znGERAL.DATADIA, ""),
                AllOf(Says("NÃO foi enviado"), Says("ficou na pasta das notas")));
    EXPECT_TRUE(files::fileExists(folder + '\\' + name));
    EXPECT_EQ(mail.count(), 1);

    const QString readIn = TznxmlTRATA::GERACAOdeNOMEdoDIRETORIOparaXML(
        znGERAL.DATADIA.toString("MM/yyyy"), tpdirLIDOpeloFISCAL, tpdirCOMcriacaodoDIRETORIO);
    ASSERT_TRUE(files::writeFile(readIn + "\\FORNECEDOR.XML", "<nfeProc/>"));
    EXPECT_THAT(
        sendMonth(znGERAL.DATADIA, "", xmlzipESCRITA_FISCAL),
        AllOf(Says("Gravados....: 1 Outros tipos de arquivos......: 0"), Says("NFE_EscritaFiscal_EMP01_")));
}

TEST_F(Tools, AnOrderSavedBeforeTheSwitchTakesSeriesAndCounterOfTheContingency) {
    const auto switchMode = [&](bool activates) {
        user.inForm("TFRMPFATCONTINGENCIA", [&] {
            if (activates) {
                user.type("MEMJUSTIFCEMP", "12345678901234 ");
                user.answer("PELO MENOS 15");
                user.press("BTNOK");
                user.type("MEMJUSTIFCEMP", "SEFAZ fora do ar desde cedo");
            }
            user.press("BTNOK");
        });
        PFAT_CONTINGENCIA();
    };
    {
        const OpenTables tables(DMARQUIVOS.TBEMPREINS);
        ASSERT_TRUE(GRAVAFLAG(flg08NFEmAMBIENTE, "P"));
    }
    company.change("EMPREINS", {{"SERCONEMP", "900"}});
    user.inForm("TFRMPFATCONTINGENCIA", [&] {
        user.type("MEMJUSTIFCEMP", "SEFAZ fora do ar desde cedo");
        user.answer("SÉRIE PRÓPRIA, DE 1 A 889");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    PFAT_CONTINGENCIA();
    company.change("EMPREINS", {{"SERCONEMP", "889"}});
    const int first = addOrder(), second = addOrder();
    switchMode(true);
    send(first);
    EXPECT_THAT(authority.requests("authorisation").last(),
                Says("<xJust>SEFAZ fora do ar desde cedo</xJust>"));
    {
        const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
        TznTRATANFeM invoices;
        ASSERT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
        EXPECT_TRUE(
            registerCorrection(invoices, stored(1), 1, "Nota anterior à contingência", "comhoraatual"));
        EXPECT_TRUE(
            registerCancellation(invoices, stored(1), "Nota anterior à contingência", "comhoraatual"));
    }
    switchMode(false);
    send(second);
    collect();
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
    EXPECT_EQ(OrderCompany::rows("FATURPED", "SITUAPED SERIEPED NUMNFPED"), "S|1|101;S|889|1;S|1|102");
    EXPECT_EQ(DMARQUIVOS.TBEMPREINS.date("DATADESCON"), znGERAL.DATADIA);

    // What the state has registered about a note of the contingency is found again.
    TznTRATANFeM invoices;
    ASSERT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    for (const char* reason : {"O primeiro dos motivos", "O segundo dos motivos"})
        EXPECT_EQ(registerCancellation(invoices, stored(first), reason, "comhoraatual").value().text,
                  "O primeiro dos motivos");
}

TEST_F(Tools, ASwitchOfAnotherStationCountsAtOnce) {
    hooks.followSettings = PREPARA_VARIAVEIS_PUBLICASdaEMPRESA;
    company.change("EMPREINS", {{"MODOEMINFE", "3"}, {"FLAG_EMP", "       P"}});
    user.answer("Emissão em Contingência");
    VERIFICA_STATUS_SERVICO_NFeM();
}

TEST_F(Tools, ThePanelBringsOrdersIntoTheStateOfTheirNotes) {
    const int lost = addOrder(), unheard = addOrder();
    authority.next("authorisation", {.delivery = "lost"});
    send(lost, {""});
    authority.next("authorisation", {.delivery = "silence"});
    send(unheard, {""});
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
    TznTRATANFeM elsewhere;
    ASSERT_TRUE(elsewhere.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    ASSERT_TRUE(registerCorrection(elsewhere, stored(1), 1, "Corrigida pelo portal", "comhoraatual"));
    ASSERT_TRUE(registerCancellation(elsewhere, stored(1), "Cancelada pelo portal", "comhoraatual"));

    settle(1, "Cancelar o pedido", {"IRREVERSIVEL"});
    settle(lost, "como emitido");
    settle(unheard, "nova remessa");
    EXPECT_EQ(OrderCompany::rows("FATURPED", "SITUAPED NUMEVECCEP"), "C|1;S|0;N|0");
    EXPECT_EQ(stored(unheard).campRECNFEPED, "");
    EXPECT_EQ(Installation::count("CONTACOM"), 1);
}

}  // namespace
