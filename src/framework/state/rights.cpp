#include "framework/state/rights.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/text/conversions.h"

QString NOME_FLAG_USUARIO(int function) {
    const QString caption = TBUSUARIO(function).U_CABUSU;
    if (!caption.startsWith('_')) return caption;
    return "Manutenção: " + TBNOMEARQ(caption.mid(1).toInt()).description;
}

QChar RIGHTtoFLAG(int function, bool allowed) {
    return QChar((allowed ? 'S' : 'N') - TBUSUARIO(function).U_FLAG_NUMERO);
}

bool FLAGtoRIGHT(int function, QChar stored) {
    return stored.unicode() + TBUSUARIO(function).U_FLAG_NUMERO == 'S';
}

static void showRefusal(int function, TusumsgOPCAO option) {
    if (function == 11) {
        TznOBRVCL::MENSAGEM(
            "USUÁRIO NÃO AUTORIZADO A ATUALIZAR A DATA DO DIA.\r\n"
            "Verifique com o Supervisor do Sistema para alterar seu\r\n"
            "perfil de utilização, se for o caso.",
            somERRO);
    } else if (option == usumsgCOM_MENSAGEM) {
        TznOBRVCL::MENSAGEM("USUÁRIO NÃO ESTÁ AUTORIZADO A UTILIZAR ESTA FUNÇÃO: \r\n\r\n" +
                                NOME_FLAG_USUARIO(function) +
                                "\r\n\r\nVerifique com o Supervisor do Sistema para autorizar sua\r\n"
                                "utilização, se for o caso.",
                            somERRO, "Controle de acesso ao Sistema");
    }
}

bool USUACESSO(int function, TusumsgOPCAO option) {
    REGISTRA(QString("USUACESSO( %1 ) ").arg(function, 3));
    const bool allowed = FLAGtoRIGHT(function, znGERAL.KFLAGSdoUSUARIO_ATUAL.at(function - 1));
    if (option == usumsgSOMENTE_VALIDA) return allowed;
    if (allowed) {
        znGERAL.ARQUIVOSOK = false;
        if (option == usumsgCOM_MENSAGEM) GRAVALOG(function, "Entrada na opção");
        return true;
    }
    if (znGERAL.CODIGOUSU == KUSUARIO_SEM_LOGIN) return true;
    showRefusal(function, option);
    GRAVALOG(function, "*** PERFIL NÃO AUTORIZADO ***");
    return false;
}
