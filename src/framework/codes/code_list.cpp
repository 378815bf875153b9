#include "framework/codes/code_list.h"

bool MENS_DBSEEK(const QString& message, TmsgOPCAO option, const QString& caption) {
    KMENS_GERAL = message;
    if (option == msgCOM_MENSAGEM) TznOBRVCL::MENSAGEM(message, somERRO, caption);
    return message.isEmpty();
}
