// Mail and other logins of the company of an Installation.
#pragma once

#include "framework/state/ini.h"
#include "platform/net/test_server.h"

// The servers of most tests know no TLS.
inline void letLoginsGoInClear() {
    TiniTRATA(iniZUNOINST).GRAVACAO_INI("SEM_CONEXAO_SEGURA", "127.0.0.1", "S");
}

// It sends as loja@empresa.br.
struct CompanyMail : TestServer {
    CompanyMail() : TestServer("smtp") {
        letLoginsGoInClear();
        const std::pair<QString, QString> account[] = {{"EMAILEMPRESA", "loja@empresa.br"},
                                                       {"HOST", "127.0.0.1"},
                                                       {"PORTASMTP", QString::number(port())},
                                                       {"USERNAME", "maria"},
                                                       {"PASSWORD", "senha"}};
        for (const auto& [key, value] : account)
            TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("SERVIDOREMAIL", key, value);
    }
    int count() const { return int(QString(log()).split('\n').filter("to ").size()); }
};
