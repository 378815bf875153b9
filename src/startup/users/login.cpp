#include "startup/users/login.h"

#include "company/tax_data.h"
#include "company/users_table.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/calendar.h"
#include "framework/ui/dialogs/manual.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"
#include "startup/users/password_change.h"
#include "startup/users/user_companies.h"

static constexpr int KTOTALdeTENTATIVAS = 3;
static constexpr int KDIREITO_DATAdoDIA = 11;

static Table& users() {
    return DMARQUIVOS.TBZUNOPUSU;
}

static bool userHasRight(int function) {
    return FLAGtoRIGHT(function, SIS_LEFTF(users().rawText("ACESSOUSU"), KTOTALdeFUNCOES)[function - 1]);
}

static bool isLoggedIntoThisModule() {
    return users().text("LOGINUSU") == "S" &&
           ABREFLAG(flg02a03KP_SISTEMA).trimmed().toInt() == int(znGERAL.KznSISTEMAATUAL);
}

// Either he works at another station, or his last run ended without a logout.
static bool goesOnThoughLoggedIn() {
    if (SIM_NAO("   O código do usuário informado já se encontra ativo no\r\n"
                "Sistema. O mesmo usuário não poderá entrar em duas estações\r\n"
                "de trabalho ao mesmo tempo. Neste caso, identifique em\r\n"
                "que estação ele está ativo, e saia fora para libera-lo.\r\n\r\n"
                "   Caso isto não esteja ocorrendo significa que o Sistema\r\n"
                "foi interrompido de maneira anormal, na última vez que\r\n"
                "foi utilizado, sendo portanto necessário se efetuar uma\r\n"
                "Reorganização Geral dos arquivos. Neste caso responda\r\n"
                "afirmativamente a pergunta: ",
                "Confirma a Reorganização dos arquivos ?")) {
        znGERAL.KQUALINDEXARGERAL = idxREORGANIZA_TODOS;
        return true;
    }
    return SIM_NAO(
        "   ATENCAO. É fundamental para a integridade dos dados\r\n"
        "cadastrados que a Reorganização seja feita, após uma saida\r\n"
        "irregular do Sistema. Contudo, caso isso não seja possível\r\n"
        "agora, responda afirmativamente e após entrar no Sistema vá\r\n"
        "para o menu de \"Segurança\" e efetue a \"Reorganização\" la\r\n"
        "existente.",
        "Continua sem Reorganização ?");
}

// Why the user, whose password is right, has to give himself a new one now.
static QString reasonToChangePassword(const QString& typed) {
    const Table& rules = DMARQUIVOS.TBZUNOPINS;
    const QDate changed = users().date("DATULTTRO");
    const int least = rules.integer("NUMMINSEN"), period = rules.integer("DISTROSEN");
    const bool isFirstAccess = users().integer("TOTACEUSU") == 0;
    if (!ZUNOPUSU_TEM_SENHA() || (isFirstAccess && changed.isNull())) {
        return QString(isFirstAccess ? "Este é o primeiro acesso do usuário ao Sistema."
                                     : "Foi eliminada a senha utilizada anteriormente.") +
               "\r\nDeverá portanto cadastrar uma nova senha. Informe a nova senha em seguida.";
    }
    if (typed.size() < least) {
        return QString(
                   "O tamanho da senha informada é menor que o tamanho mínimo definido para ser utilizado pelo sistema. A mesma deverá ser trocada em seguida.\r\n"
                   "Tamanho da senha informada: %1\r\nTamanho mínimo definido: %2")
            .arg(typed.size())
            .arg(least);
    }
    if (period == 0) return {};
    if (changed.isNull()) {
        return "Não existe registro no sistema da data da última troca de sua senha. A mesma deverá ser trocada em seguida.";
    }
    const qint64 days = changed.daysTo(znGERAL.DATADIA);
    if (days < period) return {};
    return QString(
               "A sua senha já ultrapassou o limite de dias estipulado \r\n"
               "pelo administrador do sistema.\r\nA mesma deverá ser trocada em seguida.\r\n"
               "Data da última troca: %1\r\nLimite de dias estipulado: %2\r\nDias desde última troca: %3")
        .arg(TznOBRVCL::DTOC(changed))
        .arg(period)
        .arg(days);
}

namespace {

// Kinds of failure, in the order in which the usage log has them.
enum Failure { SenhaInvalida, Bloqueado, SistemaNaoAutorizado, EmpresaNaoAutorizada, DataInvalida, Codigo };
constexpr const char* failureTexts[] = {
    "Senha Inválida: ",         "Usuário esta bloqueado: ", "Sistema Não Autorizado: ",
    "Empresa Não Autorizada: ", "Data inválida: ",          "Código usuário inválido: "};

class TFRMINIENTRADA : public Form {
  public:
    TFRMINIENTRADA();
    bool knowsThatLoggedIn = false;  // he goes on although the users table says that he is at work

  protected:
    bool confirm() override;

  private:
    void LOCALIZA_USUARIO_INFORMADO();
    bool INIENTRADA_MANUT_KMENS();
    bool isUserFine();
    bool mayEnterWhileBlocked();
    bool isDateFine();
    bool confirmsDay();
    bool VALIDA_SENHA_USUARIO();
    bool fail(Failure kind, const QString& message);
    void endAttempts();

    int KTOTAL_TENTATIVAS = 0;
    std::array<int, std::size(failureTexts)> m_failures{};
    QDate m_proposedDay;  // for those who may not choose another one
    bool m_isBlocked = false, m_givesUp = false;

    CONTROL(LineEdit, TXTCODIGOUSU, 10);
    CONTROL(QLabel, LBLSENHAUSU, "Senha");
    CONTROL(LineEdit, TXTSENHAUSU, KTAMANHOdaSENHA);
    CONTROL(TZNGETDATA, TXTDATADIA);
    CONTROL(Button, BTNAJUDA, "&Ajuda", "help-contents");
};

TFRMINIENTRADA::TFRMINIENTRADA() {
    REGISTRA("=1=>INIENTRADA_FORMSHOW");
    setWindowTitle("Zuno Software: Identificação do Usuário");
    Panel user = body().group("Usuário"), day = body().group("Data do Dia");
    user.row("Código", TXTCODIGOUSU);
    user.row(LBLSENHAUSU, TXTSENHAUSU);
    day.row("", TXTDATADIA);
    actions(BTNAJUDA);
    TXTSENHAUSU.setEchoMode(QLineEdit::Password);
    LBLSENHAUSU.setBuddy(&TXTSENHAUSU);
    // The form keeps its size when a user has no password to type.
    for (QWidget* widget : {static_cast<QWidget*>(&LBLSENHAUSU), static_cast<QWidget*>(&TXTSENHAUSU)}) {
        QSizePolicy policy = widget->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        widget->setSizePolicy(policy);
    }

    TXTCODIGOUSU.setToolTip(" Informe o seu código de acesso ao Sistema ZUNO ");
    TXTSENHAUSU.setToolTip(" Informe a sua senha de acesso ao Sistema ZUNO ");
    BTNOK.setToolTip(" Confirma os dados para a entrada no sistema ");
    BTNCANCELA.setToolTip(" Abandona a entrada do Sistema ");
    BTNAJUDA.setToolTip(" Aciona o Help OnLine do Sistema ");
    connect(&BTNAJUDA, &QPushButton::clicked, this, [] { OBR_ABRHLPWIN(helpMANUALdoSISTEMA); });
    whenLeft(TXTCODIGOUSU, [this] { LOCALIZA_USUARIO_INFORMADO(); });
    lookUp(TXTDATADIA, [this] { chooseDay(TXTDATADIA); });

    const QDate lastDay = DMARQUIVOS.TBARQINS.date("DATA");
    const bool usesComputerDate = ABREFLAG(flg20UTIDATCOM) == "S" || lastDay.isNull();
    m_proposedDay = usesComputerDate ? QDate::currentDate() : lastDay;
    TXTDATADIA.SetASDATETIME(m_proposedDay);
    TXTDATADIA.setEnabled(false);

    // Nobody knows the code of a new installation's only user yet.
    if (users().count() != 1 || !users().first() || ZUNOPUSU_TEM_SENHA()) return;
    TXTCODIGOUSU.setText(users().text("CODUSU"));
    TXTCODIGOUSU.selectAll();
    LOCALIZA_USUARIO_INFORMADO();
}

void TFRMINIENTRADA::LOCALIZA_USUARIO_INFORMADO() {
    REGISTRA("LOCALIZA_USUARIO_INFORMADO");
    if (TXTCODIGOUSU.text().trimmed().isEmpty()) return;
    const bool found = ZUNOPUSU_DBSEEK(TXTCODIGOUSU.text());
    const bool mayChooseDay = found && userHasRight(KDIREITO_DATAdoDIA);
    TXTDATADIA.setEnabled(mayChooseDay);
    if (!mayChooseDay)
        TXTDATADIA.SetASDATETIME(m_proposedDay);  // and not what a colleague's code has let him type
    const bool asksPassword = !found || ZUNOPUSU_TEM_SENHA();
    LBLSENHAUSU.setVisible(asksPassword);
    TXTSENHAUSU.setVisible(asksPassword);
}

bool TFRMINIENTRADA::fail(Failure kind, const QString& message) {
    ++m_failures[kind];
    TznOBRVCL::MENSAGEM(message, somERRO);
    return false;
}

bool TFRMINIENTRADA::confirm() {
    ++KTOTAL_TENTATIVAS;
    if (INIENTRADA_MANUT_KMENS()) return true;
    if (!m_givesUp && !m_isBlocked && KTOTAL_TENTATIVAS < KTOTALdeTENTATIVAS) {
        showField(TXTCODIGOUSU);
        return false;
    }
    if (!m_givesUp) endAttempts();
    done(QDialog::Rejected);
    return false;
}

void TFRMINIENTRADA::endAttempts() {
    if (ZUNOPUSU_DBSEEK(znGERAL.CODIGOUSU)) (void)GRAVAFLAG(flg01BLOQUSU, "S");
    for (size_t kind = 0; kind < m_failures.size(); ++kind) {
        if (m_failures[kind])
            GRAVALOG(eventoCONTROLEdeACESSO, failureTexts[kind] + QString::number(m_failures[kind]));
    }
    if (m_isBlocked) return;
    TznOBRVCL::MENSAGEM(
        "   Mais de Três tentativas de acesso ao Sistema, sem\r\n"
        "sucesso. Não poderá continuar. Caso você tenha esquecido\r\n"
        "sua senha, a mesma poderá ser trocada, após a eliminação\r\n"
        "da existente atualmente.\r\n"
        "Entre em contato com seu Supervisor.",
        somERRO, "Acesso Inválido");
}

bool TFRMINIENTRADA::INIENTRADA_MANUT_KMENS() {
    REGISTRA("INIENTRADA_MANUT_KMENS");
    znGERAL.CODIGOUSU = TXTCODIGOUSU.text().trimmed().toUpper();
    znGERAL.KSENHAdoUSUARIO_ATUAL = TXTSENHAUSU.text().trimmed().toUpper();
    if (!isUserFine() || !mayEnterWhileBlocked() || !isDateFine() || !VALIDA_SENHA_USUARIO() ||
        !confirmsDay())
        return false;
    if (isLoggedIntoThisModule()) {
        knowsThatLoggedIn = goesOnThoughLoggedIn();
        m_givesUp = !knowsThatLoggedIn;
    }
    return !m_givesUp;
}

bool TFRMINIENTRADA::isUserFine() {
    if (znGERAL.CODIGOUSU.isEmpty()) return fail(Codigo, "CÓDIGO DO USUÁRIO NÃO FOI INFORMADO.");
    // Before the login everything is allowed, and this code stands for nobody.
    if (znGERAL.CODIGOUSU == KUSUARIO_SEM_LOGIN || !ZUNOPUSU_DBSEEK(znGERAL.CODIGOUSU))
        return fail(Codigo, "USUÁRIO INFORMADO INEXISTENTE NO CADASTRO DE USUÁRIOS.");
    REGISTRA("AUTORIZADO_UTILIZAR_ESTE_SISTEMA");
    const QString rights = users().rawText("ACESSOUSU");
    if (rights.mid(KPRIMEIRO_SISTEMA + int(znGERAL.KznSISTEMAATUAL), 1) == "N")
        return fail(SistemaNaoAutorizado, "USUÁRIO NÃO ESTÁ AUTORIZADO A UTILIZAR ESTE SISTEMA.");
    if (!companyOfUser()) {
        --KTOTAL_TENTATIVAS;  // nobody is guessing a password
        return fail(EmpresaNaoAutorizada, KMENS_GERAL);
    }
    znGERAL.KFLAGSdoUSUARIO_ATUAL = SIS_LEFTF(rights, KTOTALdeFUNCOES);
    znGERAL.KNOMEdoUSUARIO_ATUAL = users().text("NOMEUSU");
    return true;
}

bool TFRMINIENTRADA::mayEnterWhileBlocked() {
    if (ABREFLAG(flg01BLOQUSU) != "S") return true;
    if (userHasRight(KDIREITO_SUPERVISOR)) {
        return SIM_NAO(
            "USUÁRIO BLOQUEADO DE USAR O SISTEMA.\r\n"
            "Este bloqueio pode ter sido feito para uma troca de versão ou backup do Sistema.\r\n"
            "Verifique se este bloqueio é temporário ou tem algum motivo especial.\r\n"
            "Como você tem perfil de SUPERVISOR se confirmar a pergunta acima poderá entrar no Sistema",
            "Confirma a entrada no Sistema ? ");
    }
    m_isBlocked = true;
    return fail(Bloqueado, "USUÁRIO BLOQUEADO TEMPORARIAMENTE DE USAR O SISTEMA.");
}

bool TFRMINIENTRADA::isDateFine() {
    if (!userHasRight(KDIREITO_DATAdoDIA)) TXTDATADIA.SetASDATETIME(m_proposedDay);
    const QDate date = TXTDATADIA.ASDATETIME();
    if (date.isNull()) return fail(DataInvalida, "DATA DO DIA NÃO FOI INFORMADA.");
    if (date < TznOBRVCL::KDATAINICIALdoSECULO || date > TznOBRVCL::KDATAFINALdoSECULO)
        return fail(DataInvalida, "DATA DO DIA FORA DO INTERVALO DE DATAS PERMITIDO.");
    znGERAL.DATADIA = date;
    znGERAL.followsComputer = date == QDate::currentDate();
    return true;
}

// The next year is soon typed, and whatever is sold under it would be due a year late.
bool TFRMINIENTRADA::confirmsDay() {
    const QDate day = znGERAL.DATADIA, today = QDate::currentDate();
    if (day <= today.addMonths(1) ||
        SIM_NAO("A DATA INFORMADA AINDA ESTÁ POR VIR. A DO COMPUTADOR É " + TznOBRVCL::DTOC(today) +
                    ".\r\nOS PRAZOS DO QUE SE VENDE CONTARÃO DA DATA INFORMADA.",
                "N_Confirma a data " + TznOBRVCL::DTOC(day) + " ?"))
        return true;
    --KTOTAL_TENTATIVAS;  // he is no stranger
    return false;
}

bool TFRMINIENTRADA::VALIDA_SENHA_USUARIO() {
    REGISTRA("VALIDA_SENHA_USUARIO");
    const QString typed = znGERAL.KSENHAdoUSUARIO_ATUAL;
    if (EhACESSOdoSUPORTE(znGERAL.CODIGOUSU, typed)) return true;
    if (ZUNOPUSU_TEM_SENHA()) {
        if (typed.isEmpty()) return fail(SenhaInvalida, "SENHA NÃO FOI INFORMADA.");
        if (typed != ZUNOPUSU_SENHA()) {
            return fail(SenhaInvalida,
                        "SENHA INFORMADA NÃO CONFERE COM A EXISTENTE NO CADASTRO DE USUÁRIOS.");
        }
    }
    const QString reason = reasonToChangePassword(typed);
    if (reason.isEmpty()) return true;
    TznOBRVCL::MENSAGEM(reason, somERRO);
    m_givesUp = !ZUNOPUSU_TROCASENHA();
    return !m_givesUp;
}

}  // namespace

// Another station may have let the same user in since the form looked.
static bool noteLogin(bool knowsThatLoggedIn) {
    if (!LOCK_REG(users())) return false;
    if (users().text("LOGINUSU") == "S") {
        const bool asks = !knowsThatLoggedIn && isLoggedIntoThisModule();
        users().cancel();
        return !asks || goesOnThoughLoggedIn();
    }
    users().set("DATULTACE", znGERAL.DATADIA);
    users().set("TOTACEUSU", users().integer("TOTACEUSU") + 1);
    users().set("LOGINUSU", "S");
    const bool noted =
        GRAVAFLAG(flg02a03KP_SISTEMA, TznOBRVCL::INTtoSTR_ESPACOS(int(znGERAL.KznSISTEMAATUAL), 2));
    users().post();
    return noted;
}

bool IDENTIFICA_USUARIO() {
    TFRMINIENTRADA form;
    if (form.exec() && noteLogin(form.knowsThatLoggedIn)) {
        znGERAL.KDIRENTRADACADUSU = users().folder();
        if (DMARQUIVOS.TBARQINS.date("DATA") != znGERAL.DATADIA)
            GRAVALOG(KDIREITO_DATAdoDIA, "Informada: " + TznOBRVCL::DTOC(znGERAL.DATADIA));
        return true;
    }
    // Whoever was typed may be at work at another station: this one must not log him out.
    znGERAL.CODIGOUSU = KUSUARIO_SEM_LOGIN;
    return false;
}
