#include "startup/users/users_form.h"

#include "company/users_block.h"
#include "company/users_table.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_form.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "startup/users/user_record_form.h"

static Table& users() {
    return DMARQUIVOS.TBZUNOPUSU;
}

static QString titleOfUser() {
    return "Usuário: " + users().text("CODUSU");
}

static void drawSituation(GridCell& cell) {
    const bool isWorking = users().text("LOGINUSU") == "S";
    cell.text = isWorking ? "Acessando" : "Logout";
    if (isWorking) cell.color = colors::Blue;
}

static void drawBlock(GridCell& cell) {
    const bool isBlocked = ABREFLAG(flg01BLOQUSU) == "S";
    cell.text = isBlocked ? "Bloqueado" : "Liberado";
    cell.color = isBlocked ? colors::Red : colors::Green;
}

// --- What the buttons do with the current user ---

// With all that is kept under his code: whoever gets the code next must not inherit it.
static bool deleteWithRecords() {
    const QString code = users().text("CODUSU"), name = users().text("NOMEUSU");
    ChangeGroup changes;
    if (!LOCK_REG(users())) return false;
    const QVariantList codes = {code.toUpper(), code};
    const bool deleted =
        ARQ_EXECSQLLIBERA(DMARQUIVOS.TBZUNOUEMP, "DELETE FROM ZUNOUEMP WHERE CODUSUUEM IN (?, ?)", codes) &&
        ARQ_EXECSQLLIBERA(DMARQUIVOS.TBZUNOULOG, "DELETE FROM ZUNOULOG WHERE CODUSULOG IN (?, ?)", codes);
    if (!deleted || !users().remove()) {
        users().cancel();
        return false;
    }
    changes.commit();
    GRAVALOG(eventoEXCLUSAO, "Usuário: " + code + "|" + name);
    return true;
}

static void deleteUser() {
    REGISTRA("ZUNOPUSU_EXCLUSAO");
    if (EhUSUARIO_ATUAL()) {
        APRESENTA_KMENS("USUÁRIO UTILIZANDO O SISTEMA. NÃO PODE SER EXCLUÍDO.");
    } else if (SIM_NAO("Confirma EXCLUSÃO do Usuário ?", "N_" + titleOfUser()) && deleteWithRecords()) {
        if (!users().next()) users().last();
    }
}

static void setBlock(bool blocks) {
    if (blocks && EhUSUARIO_ATUAL()) {
        APRESENTA_KMENS("USUÁRIO UTILIZANDO O SISTEMA. NÃO PODE SER BLOQUEADO.");
    } else if ((ABREFLAG(flg01BLOQUSU) == "S") == blocks) {
        APRESENTA_KMENS(blocks ? "USUÁRIO JÁ ESTA BLOQUEADO." : "USUÁRIO JÁ ESTA LIBERADO.");
    } else {
        (void)GRAVAFLAG(flg01BLOQUSU, blocks ? "S" : "N");
    }
}

static void removePassword() {
    if (SIM_NAO("Confirma TIRAR a Senha deste Usuário ?", "N_" + titleOfUser()))
        (void)ZUNOPUSU_SENHAINICIAL();
}

static void markAsLoggedOut() {
    const QString user = "Usuario: " + users().text("CODUSU");
    if (users().text("LOGINUSU") != "S") {
        APRESENTA_KMENS("USUÁRIO SOLICITADO NÃO ESTÁ ACESSANDO O SISTEMA NESTE INSTANTE. " + user + "\r\n" +
                        user);
    } else if (EhUSUARIO_ATUAL()) {
        APRESENTA_KMENS("USUÁRIO UTILIZANDO O SISTEMA. NÃO PODE TER SUA SITUAÇÃO ALTERADA.\r\n" + user);
    } else if (SIM_NAO("Confirma alteração da SITUAÇÃO do Usuário ?", "N_" + titleOfUser())) {
        (void)ATUALIZA_LOGOUTdoUSUARIO();
    }
}

// The rights of the model, those for whole modules too. True when the current user has them now.
static bool copyProfile(const QString& model) {
    REGISTRA("ALTERA_PERFIL_COM_MODELO");
    const QString code = users().text("CODUSU");
    if (model.isEmpty())
        return APRESENTA_KMENS("NÃO FOI INFORMADO O CÓDIGO DO USUÁRIO DE MODELO PARA O PERFIL.");
    if (model.toUpper() == code.toUpper()) {
        return APRESENTA_KMENS(
            "O PERFIL INFORMADO É DO PRÓPRIO USUÁRIO SELECIONADO PARA A ALTERAÇÃO. NÃO PODE.");
    }
    QString rights;
    {
        const Position position(users());
        if (!ZUNOPUSU_DBSEEK(model)) {
            return APRESENTA_KMENS(
                "CÓDIGO DO USUÁRIO INFORMADO COMO PERFIL DE MODELO INEXITSENTE NO CADASTRO DE USUÁRIOS.");
        }
        rights = users().rawText("ACESSOUSU");
    }
    if (!SIM_NAO("Confirma atualização do perfil do Usuário ?\r\nUsuário a ser alterado: " + code +
                     "\r\nPerfil a ser utilizado: " + model,
                 "N_Atualização de perfil") ||
        !writeColumn(users(), "ACESSOUSU", rights))
        return false;
    if (EhUSUARIO_ATUAL()) znGERAL.KFLAGSdoUSUARIO_ATUAL = rights.left(KTOTALdeFUNCOES);
    return true;
}

static void ZUNOPUSU_CONSULTA() {
    REGISTRA("=1=>ZUNOPUSU_CONSULTA");
    CSEXECUTA({.table = users(),
               .criteria = {{"Código", "CODUSU"},
                            {"Nome do usuário", "NOMEUSU"},
                            {"Data do Último Acesso", "DATULTACE"},
                            {"Total de acessos", "TOTACEUSU"}},
               .columns = {{"Código", "CODUSU", 110},
                           {"Situação atual", "LOGINUSU", 100, drawSituation},
                           {"Acessos", "TOTACEUSU", 85},
                           {"Último", "DATULTACE", 90},
                           {"Nome do usuário", "NOMEUSU", 350}},
               .PROC_ONCLICK = ZUNOPUSU_MOSTRA});
}

namespace {

class TFRMZUNOPUSUMANUT : public Form {
  public:
    TFRMZUNOPUSUMANUT();

  private:
    // For buttons that need a user: nothing happens in an empty table.
    template <class Work>
    void onClick(QPushButton& button, Work work) {
        connect(&button, &QPushButton::clicked, this, [this, work] {
            if (!users().atEnd()) work();
            DBGZUNOPUSU.setFocus();
        });
    }
    void blockOrRelease(bool blocks);

    CONTROL(TableGrid, DBGZUNOPUSU, 14);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "E&xclui", "edit-delete");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
    CONTROL(Button, BTNSISTEMAS, "S&istemas", "view-list-details");
    CONTROL(Button, BTNLIBERACAO, "&Liberação", "unlock");
    CONTROL(Button, BTNBLOQUEIO, "&Bloqueio", "lock");
    CONTROL(RadioGroup, RADQUAIS, "Para quem", {"Individual", "Geral"}, RadioGroup::Across);
    CONTROL(LineEdit, TXTPERFIL, 10);
    CONTROL(Button, BTNPERFIL, "Atualiza Perfil", "edit-copy");
    CONTROL(Button, BTNTIRASENHA, "&Tira Senha", "edit-clear");
    CONTROL(Button, BTNSITUACAO, "Situação Atual", "system-log-out");
};

TFRMZUNOPUSUMANUT::TFRMZUNOPUSUMANUT() : Form(Close) {
    setWindowTitle("Cadastro de Usuários");
    DBGZUNOPUSU.setColumns({{"Acesso", "", 90, drawBlock},
                            {"Código", "CODUSU", 110},
                            {"Nome", "NOMEUSU", 330},
                            {"Situação atual", "", 110, drawSituation}});
    DBGZUNOPUSU.setTable(&users());
    body().add(DBGZUNOPUSU);
    auto [block, model, options] = body().columns<3>();
    Panel blockGroup = block.group("Bloqueio e Liberação");
    blockGroup.row(RADQUAIS);
    blockGroup.row(BTNLIBERACAO, BTNBLOQUEIO);
    Panel modelGroup = model.group("Perfil de Modelo");
    modelGroup.row("Usuário", TXTPERFIL);
    modelGroup.row(BTNPERFIL);
    Panel optionGroup = options.group("Opções");
    optionGroup.add(BTNTIRASENHA);
    optionGroup.add(BTNSITUACAO);
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNCONSULTA, BTNSISTEMAS);
    RADQUAIS.setIndex(0);

    BTNSISTEMAS.setToolTip(" Autorização de utilização para cada módulo do Sistema ");
    BTNLIBERACAO.setToolTip(" Liberação de um usuário ou de todos os cadastrados ");
    BTNBLOQUEIO.setToolTip(" Bloqueio de um usuário ou de todos os cadastrados ");
    BTNPERFIL.setToolTip(" Atualiza o Perfil do usuário selecionado no grid ");
    BTNTIRASENHA.setToolTip(" Elimina a Senha existente para o Usuário ");
    BTNSITUACAO.setToolTip(" Atualização da Situação Atual do usuário ");

    connect(&BTNNOVO, &QPushButton::clicked, this, [] { ZUNOPUSU_INCALT(fmINCLUSAO); });
    connect(&DBGZUNOPUSU, &TableGrid::chosen, this, [] { ZUNOPUSU_INCALT(fmALTERACAO); });
    onClick(BTNALTERA, [] { ZUNOPUSU_INCALT(fmALTERACAO); });
    onClick(BTNEXCLUI, deleteUser);
    onClick(BTNCONSULTA, ZUNOPUSU_CONSULTA);
    onClick(BTNSISTEMAS, ZUNOPUSU_AUTORIZASISTEMA);
    onClick(BTNLIBERACAO, [this] { blockOrRelease(false); });
    onClick(BTNBLOQUEIO, [this] { blockOrRelease(true); });
    onClick(BTNTIRASENHA, removePassword);
    onClick(BTNSITUACAO, markAsLoggedOut);
    onClick(BTNPERFIL, [this] {
        if (copyProfile(TXTPERFIL.text().trimmed())) TXTPERFIL.clear();
    });
}

void TFRMZUNOPUSUMANUT::blockOrRelease(bool blocks) {
    if (RADQUAIS.index() == 0)
        setBlock(blocks);
    else
        (void)ZUNOPUSU_BLOQ_LIB_GERAL(blocks ? usuopcBLOQUEIO : usuopcLIBERACAO, opcCOM_CONFIRMACAO);
}

}  // namespace

void ZUNOPUSU_MANUT() {
    REGISTRA("=1=>ZUNOPUSU_MANUT");
    if (!USUACESSO(KDIREITO_SUPERVISOR)) return;
    const OpenTables opened(users(), ABRE_SEM_INDICE);
    const OpenTables companies(DMARQUIVOS.TBZUNOUEMP);
    if (!opened || !companies) return;
    users().first();
    TFRMZUNOPUSUMANUT().exec();
}
