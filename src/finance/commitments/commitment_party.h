// The customer or supplier of a commitment, of a stock movement or of a fiscal document.
#pragma once

#include "framework/state/options.h"

struct Register;

// `type` is that of any of them: "P", "E" and "F" mean a supplier, "N" nobody, all others a customer.
const Register& CLIFOR_CADASTRO(const QString& type);
bool CLIFOR_DBSEEK(const QString& type, const QString& code, TmsgOPCAO option = msgCOM_MENSAGEM,
                   TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
QString CLIFOR_PESQNOME(const QString& type, const QString& code, TsdaGERAL output = sdaCOM_CODIGO);
