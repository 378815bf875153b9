#include "company/users_table.h"
#include "framework/reports/report.h"
#include "framework/state/rights.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "utilities/listings/listings.h"

using namespace TznOBRVCL;

namespace {

// A line for each function of this module, in the order of their names.
QStringList profileOf(const Table& user) {
    const QString rights = user.text("ACESSOUSU").leftJustified(KTOTALdeFUNCOES);
    QStringList lines;
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function)
        if (TBUSUARIO(function).U_ISTEMACESSO)
            lines << SIS_LEFTF(NOME_FLAG_USUARIO(function), 50) +
                         (FLAGtoRIGHT(function, rights[function - 1]) ? " Sim" : " Não");
    lines.sort(Qt::CaseInsensitive);
    return lines;
}

struct TFRMZUNOPUSULISTA : Report {
    TFRMZUNOPUSULISTA()
        : Report(
              {.routine = "ZUNOPUSU_LISTA",
               .title = "CADASTRO DE USUÁRIOS",
               .caption = "Parâmetros para Listagem do Cadastro de Usuários",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma listagem do Cadastro de Usuários,",
                               "podendo ser integral ou com seleção de usuários. Opcionalmente",
                               "também poderá ser listado o perfil de utilização de cada um deles."},
               .waitMessage = "Aguarde. Imprimindo a Listagem do " +
                              OBTENCAOdoNOMEdoARQUIVO(DMARQUIVOS.TBZUNOPUSU) + "...",
               .headings =
                   {"                                                    Total de  Data do Ult.   Data da Última",
                    "Código      Nome do Usuário                         Acessos     Acesso       Troca de Senha    Situação",
                    "------      ---------------                         --------  ------------   --------------    --------"},
               .tables = {&DMARQUIVOS.TBZUNOPUSU},
               .right = 2}) {}

    Table& users = DMARQUIVOS.TBZUNOPUSU;
    TextRange& range =
        texts({"CODIGOUSU", "Código do Usuário", "CÓDIGO DO USUÁRIO INICIAL MAIOR QUE CÓDIGO FINAL."}, 10);
    QCheckBox& CHKLISPERFIL = option("CHKLISPERFIL", "Lista Perfil de utilização do usuário ?");

    void list() override {
        oPRINT.oindauxCRIACAO.CRIACAO_INDICE(users, "CODUSU");
        forEach(users, [this] {
            if (!range.contains(users.text("CODUSU"))) return;
            oPRINT.LINHA(2)
                .COLUNA(0, users.text("CODUSU"), 10)
                .COLUNA(2, users.text("NOMEUSU"), 40)
                .COLUNA(2, INTtoSTR_ESPACOS(users.integer("TOTACEUSU"), 5))
                .COLUNA(4, users.date("DATULTACE"))
                .COLUNA(6, users.date("DATULTTRO"))
                .COLUNA(6, ABREFLAG(flg01BLOQUSU) == "S" ? "Bloqueado" : "Liberado");
            if (CHKLISPERFIL.isChecked()) printProfile();
            ++oPRINT.KREGLISTADOS;
        });
        oPRINT.LINHA(2).COLUNA(0, "Total de Usuários: " + TRANSF(oPRINT.KREGLISTADOS, "@E 9999,999"));
    }

    void printProfile() {
        const QString heading = "Perfil do usuario                               Autorizado";
        const QString rule = "-----------------                               ----------";
        oPRINT.LINHA(2).COLUNA(0, heading).COLUNA(8, heading);
        oPRINT.LINHA(1).COLUNA(0, rule).COLUNA(8, rule);
        const QStringList lines = profileOf(users);
        for (qsizetype i = 0; i < lines.size(); i += 2)
            oPRINT.LINHA(1).COLUNA(0, lines[i]).COLUNA(12, lines.value(i + 1));
    }
};

}  // namespace

void ZUNOPUSU_LISTA() {
    TFRMZUNOPUSULISTA().run();
}
