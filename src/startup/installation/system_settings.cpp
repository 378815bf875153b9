#include "startup/installation/system_settings.h"

#include <QTabWidget>

#include "company/mail_account.h"
#include "company/tax_data.h"
#include "framework/reports/text_report.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"
#include "startup/companies/initialisation.h"
#include "startup/entry/table_folders_form.h"

static constexpr int KDIRETORIOSdasINTEGRACOES = 51;

namespace {

enum Page { General, Database, Mail, Integrations, Reports, Passwords };

class TFRMINSdoSISTEMA : public Form {
  public:
    TFRMINSdoSISTEMA();

  protected:
    bool confirm() override { return INSSISTEMA_MANUT_KMENS() && save(); }

  private:
    void addGeneralPage(Panel page);
    void addDatabasePage(Panel page);
    void addMailPage(Panel page);
    void addIntegrationsPage(Panel page);
    void addReportsPage(Panel page);
    void addPasswordsPage(Panel page);
    void showPage(int page);

    bool refuse(QWidget& field, const QString& message) { return refuseField(*this, field, message); }
    bool INSSISTEMA_MANUT_KMENS();
    bool INT_CONSISTE_PARAMETROSdeINTEGRACAO();
    bool isFolderName(LineEdit& folder, const QString& purpose, const QString& example);
    bool save();

    // Settings that the user has not looked at are neither read nor written.
    SettingFields m_always = newFields(), m_database = newFields(), m_mail = newFields(),
                  m_integrations = newFields();
    static SettingFields newFields() { return {DMARQUIVOS.TBZUNOPINS, iniZUNOINST}; }

    CONTROL(LineEdit, TXTCOMPLHIS, 1);
    CONTROL(QCheckBox, CHKQUERSOM, "Deseja Bip nas mensagens ?");
    CONTROL(QCheckBox, CHKUTIDATCOM, "Utiliza a data do computador ?");
    CONTROL(QCheckBox, CHKVERUSUBAK, "Verifica Usuários no BackUp ?");
    CONTROL(QCheckBox, CHKISPESQUISACEP, "Pesquisa Cep na Web ?");
    CONTROL(TZNRADIOGROUP, RADLOC_PASTA, "Local de gravação de arquivos fiscais e de integração",
            {"Drive local do usuário (C:\\)", "Drive da Rede onde está instalado o Sistema"});
    CONTROL(LineEdit, TXTDIRTABEMP, 60);

    CONTROL(QCheckBox, CHKREORGAUTO, "Reorganização Automática ?");
    CONTROL(LineEdit, TXTMSDATABASE, 60);
    CONTROL(LineEdit, TXTMSSERVER, 60);
    CONTROL(LineEdit, TXTMSUSERNAME, 60);
    CONTROL(LineEdit, TXTMSPASSWORD, 60);
    CONTROL(TZNRADIOGROUP, RADAUTSQLSERVER, "Autenticação no Banco de dados",
            {"Usuário do Windows", "Login no Server"}, RadioGroup::Across);

    MailAccountFields m_account{[this](QWidget& control, const char* name) { adopt(control, name); }};

    CONTROL(LineEdit, TXTUSULEIARQ, 30);
    CONTROL(LineEdit, TXTSENLEIARQ, 30);
    CONTROL(LineEdit, TXTDIRLEIARQ, 50);
    CONTROL(LineEdit, TXTDIRLEIBKP, 50);

    CONTROL(TZNGETINTEGER, TXTCOLESQENC, 2);
    CONTROL(QCheckBox, CHKOPCAOIMP, "Imprimirá Comprimido ?");
    CONTROL(QCheckBox, CHKIMPCOMACE, "Com Acentuação ?");
    CONTROL(QCheckBox, CHKPAGZEBRADA, "Página Zebrada ?");
    CONTROL(QCheckBox, CHKCOMREMALINA, "Folha com Remalina ?");
    CONTROL(TZNRADIOGROUP, RADQUALGERAREL, "Gerador de Relatório",
            {"RDPrint - Texto", "Rave Reports - Gráfico"}, RadioGroup::Across);
    CONTROL(Button, BTNPAGINATESTE, "&Pagina teste", "document-print");

    CONTROL(TZNGETINTEGER, TXTDISTROSEN, 2);
    CONTROL(TZNGETINTEGER, TXTNUMMINSEN, 2);
    CONTROL(TZNGETINTEGER, TXTNUMSENREP, 2);
    CONTROL(TZNRADIOGROUP, RADCONTSENHA, "Conteúdo da Senha", {"Letras e Números", "Independe"});
    CONTROL(TZNRADIOGROUP, RADTIPLETRSEN, "Tipo de Letra da Senha", {"Maiúsculas e Minúsculas", "Independe"});

    CONTROL(Button, BTNINICIALIZA, "&Inicializa", "edit-clear-all");
    CONTROL(Button, BTNDIRETORIOS, "&Diretórios", "folder");
};

TFRMINSdoSISTEMA::TFRMINSdoSISTEMA() {
    setWindowTitle("Instalação do Sistema (válido para todos os módulos e todas as empresas)");
    addGeneralPage(body().tab("Geral"));
    addDatabasePage(body().tab("Banco de Dados"));
    addMailPage(body().tab("E-Mail Geral"));
    addIntegrationsPage(body().tab("Integrações"));
    addReportsPage(body().tab("Relatórios"));
    addPasswordsPage(body().tab("Senhas"));
    m_always.show();
    connect(tabs(), &QTabWidget::currentChanged, this, &TFRMINSdoSISTEMA::showPage);

    actions(BTNINICIALIZA, BTNDIRETORIOS);
    connect(&BTNINICIALIZA, &QPushButton::clicked, this, &INICIALIZA_GERAL);
    connect(&BTNDIRETORIOS, &QPushButton::clicked, this, &ARQ_CONFIGURA);
}

void TFRMINSdoSISTEMA::addGeneralPage(Panel page) {
    page.row("Símbolo de Complementação :", m_always.add(TXTCOMPLHIS, "FLAG_INS", flg19COMPLHIS),
             "[ Para os textos de descrições e históricos ]");
    Panel various = page.group("Diversos");
    various.add(m_always.add(CHKQUERSOM, "SOMINS"));
    various.add(m_always.add(CHKUTIDATCOM, "FLAG_INS", flg20UTIDATCOM));
    various.add(m_always.add(CHKVERUSUBAK, "FLAG_INS", flg26VERUSUBAK, {.whenNotSet = "S"}));
    various.add(m_always.add(CHKISPESQUISACEP, "FLAG_INS", flg31PESQUISACEP, {.whenNotSet = "S"}));
    page.add(
        m_always.add(RADLOC_PASTA, "FLAG_INS", flg32LOC_PASTA, {.codes = {"0", "1"}, .whenNotSet = "0"}));
    Panel companies = page.group("Cadastro de Empresas");
    companies.row(
        m_always.add(TXTDIRTABEMP, IniKey{"EMPRESAS", "DIRTABEMP"}, {.whenNotSet = "ZUNOEMPR.DBF"}));
    companies.row(
        "[ Para instalação Muli-empresa deverá ser direcionado para  a empresa principal onde estará o Cadastro. ]");
}

void TFRMINSdoSISTEMA::addDatabasePage(Panel page) {
    const auto key = [](const char* name) { return IniKey{"CONEXAO", name}; };
    page.add(m_database.add(CHKREORGAUTO, key("REORGAUTO"), {.whenNotSet = "S"}));
    Panel server = page.group("MS SQLServer");
    TXTMSPASSWORD.setEchoMode(QLineEdit::Password);
    server.row("Database:", m_database.add(TXTMSDATABASE, key("MS_DATABASE")));
    server.row("Server:", m_database.add(TXTMSSERVER, key("MS_SERVER")));
    server.row("UserName:", m_database.add(TXTMSUSERNAME, key("MS_USERNAME")));
    server.row("Password:", m_database.add(TXTMSPASSWORD, key("MS_PASSWORD")));
    server.add(m_database.add(RADAUTSQLSERVER, "FLAG_INS", flg33AUTSQLSERVER,
                              {.codes = {"0", "1"}, .whenNotSet = "0"}));
}

void TFRMINSdoSISTEMA::addMailPage(Panel page) {
    auto* note = new QLabel(
        "Essa definição de E-mail geral somente será utilizada quando não houver uma definição própria informada na Instalação da empresa.");
    note->setWordWrap(true);
    page.add(*note);
    m_account.keepIn(m_mail, "SMTPPTSEGURA");
    page.row("E-mail geral do Sistema [Remetente/único]", m_account.TXTEMAILEMPRESA);
    page.row("E-mail de Suporte do Sistema", m_account.TXTEMAILSUPORTE);
    page.row("", "(somente para as ocorrências geradas pelo Sistema)");
    m_account.addServer(page);
}

void TFRMINSdoSISTEMA::addIntegrationsPage(Panel page) {
    page.row("Parâmetros para leitura do Arquivo de Integração de Compromissos");
    Panel folders = page.group("Diretórios para Compromissos a Pagar/Receber");
    folders.row("Diretório para Leitura dos arquivos de integração",
                m_integrations.add(TXTDIRLEIARQ, "DIRLEIARQ"));
    folders.row("Diretório para transferir os arquivos JÁ lidos",
                m_integrations.add(TXTDIRLEIBKP, "DIRLEIBKP"));
    Panel access = page.group("Usuário e Senha para acesso aos Diretórios");
    TXTSENLEIARQ.setEchoMode(QLineEdit::Password);
    access.row("Código do Usuário:", m_integrations.add(TXTUSULEIARQ, "USULEIARQ"));
    access.row("Senha do Usuário:", m_integrations.add(TXTSENLEIARQ, "SENLEIARQ"));
}

void TFRMINSdoSISTEMA::addReportsPage(Panel page) {
    m_always.add(TXTCOLESQENC, "FLAG_INS", flg05a06COLESQENC, {.whenNotSet = "1"});
    page.row("Margem esquerda", TXTCOLESQENC, "[ encadernar ]", BTNPAGINATESTE);
    Panel printer = page.group("Impressora matricial");
    printer.add(m_always.add(CHKOPCAOIMP, "OPCAOIMP"));
    printer.add(m_always.add(CHKIMPCOMACE, "FLAG_INS", flg28IMPCOMACE));
    Panel preview = page.group("Preview do relatório");
    preview.add(m_always.add(CHKPAGZEBRADA, "FLAG_INS", flg29PAGZEBRADA, {.whenNotSet = "S"}));
    preview.add(m_always.add(CHKCOMREMALINA, "FLAG_INS", flg30COMREMALINA));
    page.add(
        m_always.add(RADQUALGERAREL, "FLAG_INS", flg34QUALGERAREL, {.codes = {"0", "1"}, .whenNotSet = "1"}));
    RADQUALGERAREL.setEnabled(false);
    connect(&BTNPAGINATESTE, &QPushButton::clicked, this, [] { TznPRINT().IMP_PAGTESTE(); });
}

void TFRMINSdoSISTEMA::addPasswordsPage(Panel page) {
    page.row("Nº de dias para troca da senha :", m_always.add(TXTDISTROSEN, "DISTROSEN"));
    page.row("Quantidade mínima de caracteres :", m_always.add(TXTNUMMINSEN, "NUMMINSEN"),
             "[ o máximo é sempre 10 ]");
    page.row("Nº de senhas Não permitidas :", m_always.add(TXTNUMSENREP, "NUMSENREP"),
             "[ para reutilização. Se = a zero, não controla ]");
    auto [content, letters] = page.columns<2>();
    content.add(m_always.add(RADCONTSENHA, "CONTSENHA", {.codes = {"L", "I"}, .whenNotSet = "I"}));
    letters.add(m_always.add(RADTIPLETRSEN, "TIPLETRSEN", {.codes = {"M", "I"}, .whenNotSet = "I"}));
    RADTIPLETRSEN.setEnabled(false);  // passwords are always kept in capitals
}

void TFRMINSdoSISTEMA::showPage(int page) {
    if (page == Database && !m_database.isShown()) m_database.show();
    if (page == Mail && !m_mail.isShown()) m_mail.show();
    if (page != Integrations || m_integrations.isShown()) return;
    if (USUACESSO(KDIRETORIOSdasINTEGRACOES, usumsgSEM_MENSAGEM)) return m_integrations.show();
    showTab(General);
    TznOBRVCL::MENSAGEM(
        "PARÂMETROS PARA LEITURA DE INTEGRAÇÕES.\r\n"
        "USUÁRIO NÃO ESTÁ AUTORIZADO A ALTERAR ESSAS INFORMAÇÕES.\r\n"
        "ENTRE EM CONTATO COM O SEU SUPERVISOR.",
        somERRO);
}

static bool isBlank(const QLineEdit& field) {
    return field.text().trimmed().isEmpty();
}

bool TFRMINSdoSISTEMA::INSSISTEMA_MANUT_KMENS() {
    REGISTRA("INSSISTEMA_MANUT_KMENS");
    if (TXTNUMMINSEN.ASINTEGER() < 4) {
        return refuse(TXTNUMMINSEN,
                      "QUANTIDADE MÍNIMA DE CARACTERES PARA TROCA DE SENHA NÃO PODE SER INFERIOR A 4.");
    }
    if (TXTNUMMINSEN.ASINTEGER() > 10)
        return refuse(TXTNUMMINSEN, "QUANTIDADE MÍNIMA DE CARACTERES PARA SENHA NÃO PODE SER SUPERIOR A 10.");
    if (TXTCOLESQENC.ASINTEGER() < 1) {
        return refuse(
            TXTCOLESQENC,
            "MARGEM ESQUERDA DO RELATÓRIO PARA ENCADERNAÇÃO FORA DO INTERVALO PERMITIDO. De 1 a 99.");
    }
    if (isBlank(TXTCOMPLHIS))
        return refuse(TXTCOMPLHIS, "NÃO FOI INFORMADO O SÍMBOLO PARA COMPLEMENTAÇÃO DOS HISTÓRICOS PADRÃO.");
    if (isBlank(TXTDIRTABEMP))
        return refuse(TXTDIRTABEMP, "ENDEREÇO DO CADASTRO DE EMPRESAS NÃO FOI INFORMADA.");
    if (!files::fileExists(TXTDIRTABEMP.text()))
        return refuse(TXTDIRTABEMP, "CADASTRO DE EMPRESAS INEXISTENTE NO DISCO.");
    if (m_database.isShown() && RADAUTSQLSERVER.ITEMINDEX() == 1) {
        if (isBlank(TXTMSUSERNAME)) {
            return refuse(TXTMSUSERNAME,
                          "USUÁRIO (USERNAME) PARA O BANCO DE DADOS SQL SERVER NÃO FOI INFORMADO.");
        }
        if (isBlank(TXTMSPASSWORD)) {
            return refuse(TXTMSPASSWORD,
                          "SENHA (PASSWORD) PARA O BANCO DE DADOS SQL SERVER NÃO FOI INFORMADA.");
        }
    }
    if (const Fault fault = m_account.check()) return refuse(*fault.field, fault.message);
    return !m_integrations.isShown() || INT_CONSISTE_PARAMETROSdeINTEGRACAO();
}

// A folder below a drive or a share, without a final "\".
bool TFRMINSdoSISTEMA::isFolderName(LineEdit& folder, const QString& purpose, const QString& example) {
    const QString name = folder.text();
    if (!name.contains('\\')) {
        return refuse(
            folder, purpose + " TEM QUE TER ALGUM DIRECIONAMENTO DE DIRETÓRIO DENTRO DE ALGUM DRIVE. Ex.: " +
                        example + "\r\nDiretório informado: " + name);
    }
    if (name.size() == 2) {
        return refuse(
            folder,
            purpose +
                " NÃO PODE SER A RAIZ DE UM DRIVE. TEM QUE TER ALGUM DIRETÓRIO INFORMADO. Ex.: " + example);
    }
    return !name.endsWith('\\') || refuse(folder, purpose + " NÃO PODE TERMINAR COM UMA BARRA.");
}

bool TFRMINSdoSISTEMA::INT_CONSISTE_PARAMETROSdeINTEGRACAO() {
    REGISTRA("INT_CONSISTE_PARAMETROSdeINTEGRACAO");
    if (isBlank(TXTDIRLEIARQ)) {
        if (!isBlank(TXTDIRLEIBKP)) {
            return refuse(
                TXTDIRLEIARQ,
                "FOI INFORMADO O DIRETÓRIO PARA TRANSFERÊNCIA DE COMPROMISSOS JÁ LIDOS SEM O RESPECTIVO DIRETORIO PARA LEITURA.");
        }
        const char* const incomplete = " DO USUÁRIO PARA ACESSO SEM O RESPECTIVO DIRETÓRIO PARA LEITURA.";
        if (!isBlank(TXTUSULEIARQ))
            return refuse(TXTDIRLEIARQ, QString("FOI INFORMADO O CÓDIGO") + incomplete);
        return isBlank(TXTSENLEIARQ) || refuse(TXTDIRLEIARQ, QString("FOI INFORMADO A SENHA") + incomplete);
    }
    if (!isFolderName(TXTDIRLEIARQ, "DIRETÓRIO PARA LEITURA DAS INTEGRAÇÕES DE COMPROMISSOS", "D:\\ZUNOFILE"))
        return false;
    if (isBlank(TXTDIRLEIBKP)) {
        return refuse(TXTDIRLEIBKP,
                      "NÃO FOI INFORMADO O DIRETÓRIO PARA TRANSFERÊNCIA DE COMPROMISSOS JÁ LIDOS.");
    }
    if (!isFolderName(TXTDIRLEIBKP, "DIRETÓRIO PARA INTEGRAÇÕES DE COMPROMISSOS JÁ LIDAS",
                      "D:\\ZUNOFILE\\BKP"))
        return false;
    if (TXTDIRLEIARQ.text() == TXTDIRLEIBKP.text()) {
        return refuse(
            TXTDIRLEIBKP,
            "FOI INFORMADO O MESMO DIRETÓRIO PARA LEITURA E PARA ARQUIVOS JÁ LIDOS. NÃO PODE. DEVERÃO SER DOIS DIRETÓRIOS DIFERENTES.");
    }
    if (isBlank(TXTUSULEIARQ)) {
        return isBlank(TXTSENLEIARQ) ||
               refuse(TXTUSULEIARQ, "SENHA DO USUÁRIO FOI INFORMADA SEM O RESPECTIVO CÓDIGO DO USUÁRIO.");
    }
    if (isBlank(TXTSENLEIARQ))
        return refuse(TXTSENLEIARQ, "CÓDIGO DO USUÁRIO FOI INFORMADO SEM A RESPECTIVA SENHA DO USUÁRIO.");
    const char* const notFound =
        " NÃO FOI LOCALIZADO. PRECISA ESTAR DISPONÍVEL PARA PODER SER AQUI UTILIZADO.";
    if (!files::folderExists(TXTDIRLEIBKP.text())) {
        return refuse(
            TXTDIRLEIBKP,
            QString("DIRETÓRIO PARA TRANSFERÊNCIA DAS INTEGRAÇÕES DE COMPROMISSOS JÁ LIDOS") + notFound);
    }
    return files::folderExists(TXTDIRLEIARQ.text()) ||
           refuse(TXTDIRLEIARQ, QString("DIRETÓRIO PARA LEITURA DAS INTEGRAÇÕES DE COMPROMISSOS") + notFound);
}

bool TFRMINSdoSISTEMA::save() {
    Table& installation = DMARQUIVOS.TBZUNOPINS;
    if (!LOCK_REG(installation)) return false;
    const bool isWritten = m_always.store() && m_database.store() && m_mail.store() && m_integrations.store();
    installation.post();
    PREPARA_VARIAVEIS_PUBLICASdoSISTEMA();
    return isWritten;
}

}  // namespace

void INS_doSISTEMA() {
    REGISTRA("=1=>INS_doSISTEMA");
    if (!USUACESSO(15)) return;
    const OpenTables module(DMARQUIVOS.TBARQINS);
    const OpenTables installation(DMARQUIVOS.TBZUNOPINS);
    if (module && installation) TFRMINSdoSISTEMA().exec();
}
