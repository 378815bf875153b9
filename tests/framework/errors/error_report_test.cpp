#include "framework/errors/error_report.h"

#include "framework/errors/engine_error.h"
#include "framework/errors/occurrence.h"
#include "framework/errors/secrets.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/net/test_server.h"
#include "platform/ui/form.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

// In place of the end of the process.
struct Ended {};

class ErrorReport : public NetworkTest {
  protected:
    ErrorReport() {
        hooks.endProcess = [] { throw Ended(); };
    }

    static void handle(const std::exception_ptr& error) { EXPECT_THROW(ERR_TRATAERROS(error), Ended); }

    TestUser user;
};

// No login, no company, no folder, no network.
TEST_F(ErrorReport, WorksBeforeAnythingElseDoes) {
    znGERAL = {};
    user.inForm("TFRMERROSYS", [&] {
        EXPECT_EQ(user.text("LBLERRO"), "Erro: senha: ***");
        EXPECT_TRUE(user.text("LBLSITUACAO").startsWith("Não foi possível enviar"));
        // A second error while the first is on the screen.
        ERR_TRATAERROS(std::make_exception_ptr(std::logic_error("outro")));
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        user.inForm("PreviewWindow", [&] { user.key(Qt::Key_Escape); });
        user.press("BTNIMPRIME");
        user.press("BTNSAIDA");
    });
    handle(std::make_exception_ptr(std::runtime_error("senha: segredo 123")));
}

TEST_F(ErrorReport, GoesToTheMakerWithWhatWasGoingOn) {
    Installation company({"CONTACLI"});
    company.open();
    const TestServer server("smtp", &certificates());
    setTrustedIssuers(files::storedPath(certificates().authority()));
    const QString root = znGERAL.KDIR_RAIZCOMDRIVE + "\\ZUNOINST.INI";
    const QMap<QString, QString> values{{"HOST", "127.0.0.1"},
                                        {"PORTA", QString::number(server.port())},
                                        {"EMAIL", "maria@zuno.example"},
                                        {"SENHA", "senha"}};
    for (auto value = values.begin(); value != values.end(); ++value)
        ASSERT_TRUE(IniFile(root).setValue("SUPORTE", value.key(), value.value()));
    KTBERROLOG = {};
    REGISTRA("=1=>FATURPED_MANUT");
    REGISTRA("USUACESSO(  13 ) ");

    user.inForm("TFRMERROSYS", [&] {
        user.type("TXTEMAILRETORNO", "suporte@zuno.example");
        user.answer("NÃO PODE SER INFORMADO UM E-MAIL DA ZUNO");
        user.press("BTNEMAIL");
        user.type("TXTEMAILRETORNO", "joao@empresa.br");
        user.answer("Destinatário: ");
        user.press("BTNEMAIL");
    });
    handle(std::make_exception_ptr(TableError(TableError::CorruptFile, "Danificado", "CONTACLI.DBF")));
    const QString mail = QString::fromLatin1(server.content("mail"));
    for (const char* part :
         {"CONTACLI.DBF/CONTACLI - Registro(fisico): 0 de 0", "joao@empresa.br", "FATURPED_MANUT"})
        EXPECT_TRUE(mail.contains(part)) << part << mail.toStdString();
}

TEST_F(ErrorReport, LeavesTheUserWhatHeWasTypingWhenHeCanPutThingsRight) {
    const auto full =
        std::make_exception_ptr(TableError(TableError::NoSpace, "Verifique o espaço em disco."));
    const auto broken = std::make_exception_ptr(TableError(TableError::CorruptFile, "Danificado"));
    znGERAL = {};
    EXPECT_FALSE(userGoesOn(full));  // there is no window to go on in
    user.inForm("Form", [&] {
        user.answer("Verifique o espaço em disco.", "Sim");
        EXPECT_TRUE(userGoesOn(full));
        user.answer("não cabe");
        EXPECT_TRUE(userGoesOn(std::make_exception_ptr(TableError(TableError::ValueTooWide, "não cabe"))));
        EXPECT_FALSE(userGoesOn(broken));
        znGERAL.KDIR_EMPRESAATUAL = "C:\\SERVIDOR\\FORA";
        user.answer("ESTE EQUIPAMENTO PERDEU A CONEXÃO COM O SERVIDOR.", "Não");
        EXPECT_FALSE(userGoesOn(broken));
        user.press("BTNCANCELA");
    });
    Form().exec();
    znGERAL = {};
}

TEST(EngineErrors, SayWhatIsMissing) {
    Installation company({"CONTACLI"});
    files::removeFile("C:\\DADOS\\EMP01\\CONTACLI.CDX");
    const QString text = ERRO_ARQUIVO_ADS(
        TableError(TableError::NoIndexFile, "Sem índice.", company.folder() + "CONTACLI.DBF", "NOME"));
    EXPECT_EQ(text,
              "Base de Dados - Erro - Código: 5093\r\nSem índice.\r\n"
              "Nome do arquivo: Cadastro de Clientes\r\n"
              "ÍNDICE DO ARQUIVO INEXISTENTE.\r\n"
              "Diretório foi localizado: C:\\DADOS\\EMP01\r\n"
              "Arquivo foi localizado: C:\\DADOS\\EMP01\\CONTACLI.DBF - Coluna: NOME\r\n"
              "( DOS 2 ) ÍNDICE INEXISTENTE NO DIRETÓRIO: C:\\DADOS\\EMP01\\CONTACLI.CDX");

    EXPECT_TRUE(
        ERRO_ARQUIVO_ADS(TableError(TableError::NoSuchTable, "", "X.DBF"))
            .endsWith("Nome do arquivo: \r\nARQUIVO INEXISTENTE.\r\n"
                      "Está sendo processado no diretório corrente.\r\n"
                      "( DOS 2 ) ARQUIVO INEXISTENTE NO DIRETÓRIO: X.DBF\r\nArquivo não utiliza índice."));
}

TEST(Occurrences, KeepTheLast60RoutinesAndShortLines) {
    KTBERROLOG = {};
    for (int i = 1; i <= 70; ++i) REGISTRA((i % 2 ? "=2=>R" : "R") + QString::number(i));
    const QStringList lines = PREPARA_DETALHESdaOCORRENCIA({});
    const qsizetype first = lines.indexOf("Lista de Chamadas") + 2;
    EXPECT_EQ(lines[first], "1)      R70");
    EXPECT_EQ(lines[first + 1], "2)    R69");
    EXPECT_EQ(lines[first + 60], "");

    const QStringList text = PREPARA_TEXTOdaOCORRENCIA({"Classe", QString(200, 'x') + "\r\ny", "", "", ""});
    ASSERT_EQ(text.size(), 7);
    EXPECT_EQ(text[5].size(), 40);
}

TEST(Occurrences, HoldNoSecrets) {
    const struct {
        const char *text, *sent;
    } cases[] = {
        {"LEITURA_INI: FTP - PASSWORDFTP - x y", "LEITURA_INI: FTP - PASSWORDFTP - ***"},
        {"ftp://zuno1:kw@tomu36@servidor/a", "ftp://***@servidor/a"},
        {"ARQ_EXECSQLLIBERA: UPDATE CONTACLI SET NOME = 'D''ÁVILA', SALDO = 1234.5 WHERE C = \"1\"",
         "ARQ_EXECSQLLIBERA: UPDATE CONTACLI SET NOME = ?, SALDO = ? WHERE C = ?"},
        {"Coluna inválida na expressão: NOMECLI = 'MARIA", "Coluna inválida na expressão: NOMECLI = ?"},
        {"Pedido 123 de 'MARIA'", "Pedido 123 de 'MARIA'"}};
    for (const auto& [text, sent] : cases) EXPECT_EQ(semDADOS_SIGILOSOS(text), sent);
}

}  // namespace
