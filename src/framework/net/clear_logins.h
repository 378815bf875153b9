// Users and passwords leave this computer over TLS only, to a server whose certificate was checked. A server that
// knows no TLS is named in the installation's settings:
//
//   [SEM_CONEXAO_SEGURA]
//   smtp.empresa.com.br = S
#pragma once

#include <QString>

bool mayLogInInClear(const QString& host);

// The end of the message when such a server has refused TLS: which setting lets the login go in clear.
QString howToLogInInClear(const QString& host);
