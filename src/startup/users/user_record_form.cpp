#include "startup/users/user_record_form.h"

#include <QMap>

#include "company/users_table.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

static constexpr int KTAMANHO_SISTEMAS = 20, KSISTEMAS_MOSTRADOS = 12;

static Table& users() {
    return DMARQUIVOS.TBZUNOPUSU;
}

// --- The user and his rights ---

namespace {

// The rights as the form has changed them; the others stay as they are stored, those of other modules' too.
class TFRMZUNOPUSUINCALT : public Form {
  public:
    explicit TFRMZUNOPUSUINCALT(TfmINCALT mode);

  protected:
    bool confirm() override;

  private:
    bool isNew() const { return m_mode == fmINCLUSAO; }
    void fillRights();
    void showRight(QListWidgetItem& item);
    void toggleRight();
    void showToggle();
    bool refuse(QWidget& field, const QString& message);
    bool write();
    QString changedRights(const QString& stored) const;

    const TfmINCALT m_mode;
    QMap<int, bool> m_changed;
    CONTROL(LineEdit, TXTCODUSU, 10);
    CONTROL(LineEdit, TXTNOMEUSU, 40);
    CONTROL(LineEdit, TXTRAMALUSU, 4);
    CONTROL(QLabel, LBLPERFIL);
    CONTROL(QListWidget, DBGPERFIL);
    CONTROL(Button, BTNAUTORIZA, "Autoriza");
};

constexpr int FunctionRole = Qt::UserRole, AllowedRole = Qt::UserRole + 1;

TFRMZUNOPUSUINCALT::TFRMZUNOPUSUINCALT(TfmINCALT mode) : m_mode(mode) {
    setWindowTitle("Manutenção do Cadastro de Usuário");
    body().row("Código", TXTCODUSU);
    body().row("Nome do Usuário", TXTNOMEUSU, "Ramal", TXTRAMALUSU);
    Panel rights = body().group("Funções disponíveis");
    QFont bold = font();
    bold.setBold(true);
    LBLPERFIL.setFont(bold);
    rights.add(LBLPERFIL);
    rights.add(DBGPERFIL);
    DBGPERFIL.setMinimumSize(560, 420);
    DBGPERFIL.setAlternatingRowColors(true);
    BTNAUTORIZA.setToolTip(" Altera o perfil do usuário para a função selecionada ");
    actions(BTNAUTORIZA);
    setMandatory(TXTCODUSU, isNew());
    setMandatory(TXTNOMEUSU);
    TXTCODUSU.setEnabled(isNew());
    if (!isNew()) {
        TXTCODUSU.setText(users().text("CODUSU"));
        TXTNOMEUSU.setText(users().text("NOMEUSU"));
        TXTRAMALUSU.setText(ABREFLAG(flg04a07RAMALUSU).trimmed());
    }
    const auto showTitle = [this] { LBLPERFIL.setText("Perfil para o usuário: " + TXTNOMEUSU.text()); };
    connect(&TXTNOMEUSU, &QLineEdit::textChanged, this, showTitle);
    showTitle();
    fillRights();
    connect(&DBGPERFIL, &QListWidget::itemDoubleClicked, this, [this] { toggleRight(); });
    connect(&DBGPERFIL, &QListWidget::currentRowChanged, this, [this] { showToggle(); });
    connect(&BTNAUTORIZA, &QPushButton::clicked, this, [this] { toggleRight(); });
    onKey(DBGPERFIL, Qt::Key_Space, [this] { toggleRight(); });
    showToggle();
}

// The functions that this module has, by their captions.
void TFRMZUNOPUSUINCALT::fillRights() {
    const QString stored = SIS_LEFTF(users().rawText("ACESSOUSU"), KTOTALdeFUNCOES);
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function) {
        if (!TBUSUARIO(function).U_ISTEMACESSO) continue;
        auto* item = new QListWidgetItem(NOME_FLAG_USUARIO(function), &DBGPERFIL);
        item->setData(FunctionRole, function);
        item->setData(AllowedRole, isNew() || FLAGtoRIGHT(function, stored[function - 1]));
        showRight(*item);
    }
    DBGPERFIL.sortItems();
    DBGPERFIL.setCurrentRow(0);
}

void TFRMZUNOPUSUINCALT::showRight(QListWidgetItem& item) {
    const bool allowed = item.data(AllowedRole).toBool();
    item.setIcon(icon(allowed ? "dialog-ok-apply" : "dialog-cancel"));
    item.setToolTip(allowed ? "Autorizado" : "Não Autorizado");
    item.setForeground(allowed ? palette().text() : QBrush(colors::Red));
}

void TFRMZUNOPUSUINCALT::toggleRight() {
    QListWidgetItem* item = DBGPERFIL.currentItem();
    if (!item) return;
    const bool allowed = !item->data(AllowedRole).toBool();
    item->setData(AllowedRole, allowed);
    m_changed[item->data(FunctionRole).toInt()] = allowed;
    noteChange();
    showRight(*item);
    showToggle();
}

void TFRMZUNOPUSUINCALT::showToggle() {
    const QListWidgetItem* item = DBGPERFIL.currentItem();
    BTNAUTORIZA.setText(item && item->data(AllowedRole).toBool() ? "Não &Autoriza" : "&Autoriza");
}

bool TFRMZUNOPUSUINCALT::refuse(QWidget& field, const QString& message) {
    APRESENTA_KMENS(message);
    showField(field);
    return false;
}

// Empty: he gets in by his code alone. Nothing: the supervisor has given up.
std::optional<QString> askFirstPassword(const QString& code) {
    for (;;) {
        const auto typed = dialogs::askText(
            {.caption = "Usuário: " + code,
             .label = "Senha para o próximo acesso (em branco: entra sem senha e cadastra a sua)",
             .length = KTAMANHOdaSENHA,
             .secret = true});
        if (!typed) return {};
        if (typed->trimmed().isEmpty() || ZUNOPUSU_SENHAaceita(typed->trimmed())) return typed->trimmed();
        APRESENTA_KMENS("SENHA SÓ PODE CONTER LETRAS, NÚMEROS E SINAIS COMUNS.");
    }
}

bool writeFirstPassword(const QString& password) {
    if (password.isEmpty()) return ZUNOPUSU_GRAVASENHA(KSENHAdeQUEMnaoTEMsenha());
    // He has not chosen it himself: without this day the login asks a new user for one of his own, and
    // everybody where passwords run out.
    return ZUNOPUSU_GRAVASENHA(password) && writeColumn(users(), "DATULTTRO", QDate());
}

bool TFRMZUNOPUSUINCALT::confirm() {
    REGISTRA("USU_MANUT_KMENS");
    const QString code = TXTCODUSU.text().trimmed();
    if (code.isEmpty()) return refuse(TXTCODUSU, "CÓDIGO DO USUÁRIO NÃO FOI INFORMADO.");
    if (isNew() && ZUNOPUSU_DBSEEK(code))
        return refuse(TXTCODUSU, "INCLUSÃO DE USUÁRIO JÁ EXISTENTE NO CADASTRO: " + code);
    if (TXTNOMEUSU.text().trimmed().isEmpty())
        return refuse(TXTNOMEUSU, "NOME DO USUÁRIO NÃO FOI INFORMADO.");
    if (!isNew()) return write();
    const auto password = askFirstPassword(code);
    return password && write() && writeFirstPassword(*password);
}

QString TFRMZUNOPUSUINCALT::changedRights(const QString& stored) const {
    QString rights = SIS_LEFTF(stored, KPRIMEIRO_SISTEMA + KTAMANHO_SISTEMAS);
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function)
        if (isNew() || m_changed.contains(function))
            rights[function - 1] = RIGHTtoFLAG(function, m_changed.value(function, true));
    return rights;
}

bool TFRMZUNOPUSUINCALT::write() {
    if (isNew()) {
        if (!APPEND_REG(users())) return false;
        users().set("CODUSU", TXTCODUSU.text().trimmed());
        users().set("QUEMINC", znGERAL.CODIGOUSU);
        users().set("DATAINC", znGERAL.DATADIA);
        users().set("TOTACEUSU", 0);
        users().set("LOGINUSU", "N");
        users().set("PASSWUSU", CRIPTOGRAFIAdeSENHA(KSENHAdeQUEMnaoTEMsenha(), cripNORMALtoCRIPTOGRAFADO));
        setFlags(users(), "FLAG_USU", withFlag(withFlag("", flg01BLOQUSU, "N"), flg08FOIBLOQGER, "N"));
    } else if (!LOCK_REG(users())) {
        return false;
    }
    const QString rights = changedRights(users().rawText("ACESSOUSU"));
    users().set("NOMEUSU", TXTNOMEUSU.text());
    users().set("ACESSOUSU", rights);
    setFlags(users(), "FLAG_USU", withFlag(users().text("FLAG_USU"), flg04a07RAMALUSU, TXTRAMALUSU.text()));
    users().post();
    if (EhUSUARIO_ATUAL()) znGERAL.KFLAGSdoUSUARIO_ATUAL = rights.left(KTOTALdeFUNCOES);
    return true;
}

}  // namespace

void ZUNOPUSU_INCALT(TfmINCALT mode) {
    REGISTRA("ZUNOPUSU_INCALT - " + OBR_TRTfmINCALT(mode));
    if (mode == fmALTERACAO && users().atEnd()) return;
    TFRMZUNOPUSUINCALT(mode).exec();
}

bool ZUNOPUSU_SENHAINICIAL() {
    const auto password = askFirstPassword(users().text("CODUSU"));
    return password && writeFirstPassword(*password);
}

// --- The modules that he may use ---

namespace {

class TFRMZUNOPUSUAUTORIZASISTEMA : public Form {
  public:
    TFRMZUNOPUSUAUTORIZASISTEMA();
    QString modules = SUBSTRF(users().rawText("ACESSOUSU"), KPRIMEIRO_SISTEMA + 1, KTAMANHO_SISTEMAS);

  private:
    void showModule(int module);
    void toggle();

    const QStringList m_names = OBR_CRIATBSISTEMAS(saidaREDUZIDA);
    CONTROL(ListBox, LBXSISTEMAS, 64, KSISTEMAS_MOSTRADOS);
    CONTROL(Button, BTNATUALIZA, "&Atualiza", "view-refresh");
};

TFRMZUNOPUSUAUTORIZASISTEMA::TFRMZUNOPUSUAUTORIZASISTEMA() : Form(Close) {
    setWindowTitle("Autorização por sistema - Usuário: " + users().text("CODUSU"));
    body().add(LBXSISTEMAS);
    actions(BTNATUALIZA);
    LBXSISTEMAS.setLines(QStringList(KSISTEMAS_MOSTRADOS, ""));
    for (int module = 0; module < KSISTEMAS_MOSTRADOS; ++module) {
        if (modules[module] != 'N') modules[module] = 'S';
        showModule(module);
    }
    connect(&BTNATUALIZA, &QPushButton::clicked, this, [this] { toggle(); });
    connect(&LBXSISTEMAS, &QListWidget::itemDoubleClicked, this, [this] { toggle(); });
}

void TFRMZUNOPUSUAUTORIZASISTEMA::showModule(int module) {
    const bool allowed = modules[module] == 'S';
    QListWidgetItem& line = *LBXSISTEMAS.item(module);
    line.setText((allowed ? "    Autorizado          " : "NÃO autorizado          ") + m_names.value(module));
    line.setForeground(allowed ? palette().text() : QBrush(colors::Red));
}

void TFRMZUNOPUSUAUTORIZASISTEMA::toggle() {
    const int module = LBXSISTEMAS.currentRow();
    if (module < 0) return;
    modules[module] = modules[module] == 'N' ? 'S' : 'N';
    showModule(module);
}

}  // namespace

void ZUNOPUSU_AUTORIZASISTEMA() {
    REGISTRA("ZUNOPUSU_AUTORIZASISTEMA");
    if (users().atEnd()) return;
    TFRMZUNOPUSUAUTORIZASISTEMA form;
    form.exec();
    const QString rights = SIS_LEFTF(users().rawText("ACESSOUSU"), KPRIMEIRO_SISTEMA);
    if (writeColumn(users(), "ACESSOUSU", rights + form.modules))
        GRAVALOG(KDIREITO_SUPERVISOR, "Usuário: " + users().text("CODUSU") + " - Sistemas");
}

// --- His details ---

namespace {

class TFRMZUNOPUSUMOSTRA : public Form {
  public:
    TFRMZUNOPUSUMOSTRA() : Form(Close) {
        setWindowTitle("Consulta cadastro de Usuários");
        const auto row = [this](const char* caption, const char* name, const QString& text) {
            body().row(caption, adopt(*new QLabel(text), name));
        };
        const auto yesNo = [](TflgFLAGUSU flag) {
            return TRSIMNAO(ABREFLAG(flag), sdaCOM_CODIGO, trsnNAOASSUMENADA);
        };
        const Table& user = users();
        row("Código", "LBLCODUSU", user.text("CODUSU"));
        row("Nome do Usuário", "LBLNOMEUSU", user.text("NOMEUSU"));
        row("Ramal", "LBLRAMALUSU", ABREFLAG(flg04a07RAMALUSU));
        row("Total de acessos", "LBLTOTACEUSU", user.text("TOTACEUSU"));
        row("Data do Último Acesso", "LBLDATULTACE", TznOBRVCL::DtoBRANCO(user.date("DATULTACE")));
        row("Data da Última troca de Senha", "LBLDATULTTRO", TznOBRVCL::DtoBRANCO(user.date("DATULTTRO")));
        row("Bloqueado ?", "LBLBLOQUSU", yesNo(flg01BLOQUSU));
        row("Status Atual", "LBLLOGINUSU", user.text("LOGINUSU") == "S" ? "Acessando" : "Logout");
        row("Bloqueio Geral", "LBLFOIBLOQGER", yesNo(flg08FOIBLOQGER));
        row("Incluido em - Por :", "LBLDATAINC",
            OBR_DATAALT(user.date("DATAINC"), user.text("QUEMINC"), deftamTAMANHO_VARIAVEL));
        row("Registro", "LBLREGISTRO", ARQ_REGISTROS(user));
    }
};

}  // namespace

void ZUNOPUSU_MOSTRA() {
    REGISTRA("ZUNOPUSU_MOSTRA");
    TFRMZUNOPUSUMOSTRA().exec();
}
