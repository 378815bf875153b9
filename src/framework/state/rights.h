// What the logged user may do: one right for each of the suite's 175 functions.
#pragma once

#include <QString>

constexpr int KTOTALdeFUNCOES = 175;

struct TKTBUSUARIO {
    bool U_ISTEMACESSO =
        false;         // the function exists in this module and is offered in the users' maintenance
    QString U_CABUSU;  // its caption, or "_" and the number of the table that it maintains
    QChar U_FLAG_STRING = u'0';  // the letter whose shift hides the right in the stored text
    int U_FLAG_NUMERO = 0;       // that shift
};

// A function outside 1 to 175 is a programming error: std::out_of_range.
const TKTBUSUARIO& TBUSUARIO(int function);

// The caption as the user sees it: "Manutenção: Cadastro de Clientes".
QString NOME_FLAG_USUARIO(int function);

// A right as it is stored in the user's text of rights, and back.
QChar RIGHTtoFLAG(int function, bool allowed);
bool FLAGtoRIGHT(int function, QChar stored);

enum class TusumsgOPCAO {
    usumsgCOM_MENSAGEM,    // a refusal is shown, entry and refusal are logged
    usumsgSEM_MENSAGEM,    // a refusal is logged
    usumsgSOMENTE_VALIDA,  // only the answer
};
using enum TusumsgOPCAO;

// Whether the logged user may use the function. Before the login everything is allowed.
bool USUACESSO(int function, TusumsgOPCAO option = usumsgCOM_MENSAGEM);
