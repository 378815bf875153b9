#include "framework/net/clear_logins.h"

#include "framework/state/ini.h"

static const char* const section = "SEM_CONEXAO_SEGURA";

bool mayLogInInClear(const QString& host) {
    return LEITURA_PARAMETRO(section, host.trimmed()) == "S";
}

QString howToLogInInClear(const QString& host) {
    return QString(
               "\r\nA senha só é enviada em uma conexão segura. Se este servidor realmente não tiver uma, peça ao responsável pelo sistema para incluir no arquivo ZUNOINST.INI, na seção [%1], a linha: %2=S")
        .arg(section, host.trimmed());
}
