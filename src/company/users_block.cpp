#include "company/users_block.h"

#include "company/users_table.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

namespace {

class TFRMZUNOPUSULOGADO : public Form {
  public:
    explicit TFRMZUNOPUSULOGADO(const QStringList& users) : Form(Close) {
        setWindowTitle("Usuários utilizando o Sistema");
        LBLATENCAO.setWordWrap(true);
        body().add(LBLATENCAO);
        body().add(LBLTITULO);
        body().add(LBXUSULOGADO);
        body().add(LBLSAIDA);
        LBLTITULO.setFont(LBXUSULOGADO.font());
        LBXUSULOGADO.setLines(users);
    }

  private:
    CONTROL(
        QLabel, LBLATENCAO,
        "Atenção !!!!!!\nForam encontrados usuários utilizando o sistema. Portanto não será possível concluir a função desejada, até que saiam do sistema.");
    CONTROL(QLabel, LBLTITULO, line("Código", "Nome", "Ramal"));
    CONTROL(ListBox, LBXUSULOGADO, 58, 10);
    CONTROL(QLabel, LBLSAIDA,
            "Quem já saiu, porque a sua estação caiu, é liberado em Cadastro de Usuários > Situação Atual.");

  public:
    static QString line(const QString& code, const QString& name, const QString& extension) {
        return SIS_LEFTF(code, 10) + " " + SIS_LEFTF(name, 40) + " " + extension;
    }
};

}  // namespace

// Each user's two flags go together, or he would stay blocked after the release of all.
static bool setBlock(const char* value) {
    Table& users = DMARQUIVOS.TBZUNOPUSU;
    if (!LOCK_REG(users)) return false;
    const bool written = GRAVAFLAG(flg01BLOQUSU, value) && GRAVAFLAG(flg08FOIBLOQGER, value);
    users.post();
    return written;
}

static bool releaseAll() {
    Table& users = DMARQUIVOS.TBZUNOPUSU;
    bool all = true;
    for (bool found = users.first(); found; found = users.next()) {
        if (EhUSUARIO_ATUAL() || ABREFLAG(flg08FOIBLOQGER) != "S") continue;
        all = setBlock("N") && all;
    }
    return all;
}

static bool blockAll() {
    Table& users = DMARQUIVOS.TBZUNOPUSU;
    QStringList working;
    bool all = true;
    for (bool found = users.first(); found && all; found = users.next()) {
        if (EhUSUARIO_ATUAL()) continue;
        if (users.text("LOGINUSU") == "S") {
            working << TFRMZUNOPUSULOGADO::line(users.text("CODUSU"), users.text("NOMEUSU"),
                                                ABREFLAG(flg04a07RAMALUSU));
        } else if (ABREFLAG(flg01BLOQUSU) != "S") {
            all = setBlock("S");
        }
    }
    if (working.isEmpty() && all) return true;
    (void)releaseAll();
    if (working.isEmpty()) return false;
    TznOBRVCL::SIS_BEEP(somERRO);
    TFRMZUNOPUSULOGADO(working).exec();
    return false;
}

bool ZUNOPUSU_BLOQ_LIB_GERAL(TusuopcOPCAO option, TopcCONFIRMA confirmation) {
    REGISTRA("ZUNOPUSU_BLOQ_LIB_GERAL");
    const char* question = option == usuopcLIBERACAO ? "Confirma Liberação de TODOS Usuários ? "
                                                     : "Confirma o Bloqueio de TODOS os Usuários ? ";
    if (confirmation == opcCOM_CONFIRMACAO && !SIM_NAO(question, "S_Confirme")) return false;
    const OpenTables opened(DMARQUIVOS.TBZUNOPUSU, ABRE_SEM_INDICE);
    if (!opened) return false;
    const Position position(DMARQUIVOS.TBZUNOPUSU);
    return option == usuopcLIBERACAO ? releaseAll() : blockAll();
}
