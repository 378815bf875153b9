// The mail server of the company of an Installation, which sends as loja@empresa.br.
#pragma once

#include "framework/state/ini.h"
#include "platform/net/test_server.h"

struct CompanyMail : TestServer {
    CompanyMail() : TestServer("smtp") {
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
