// Situation codes of operations of companies in the Simples Nacional (CSOSN), which stand in the place of the
// ICMS situation codes.
#pragma once

#include <QStringView>
#include <array>

#include "framework/state/options.h"

class QLineEdit;

struct SimplesSituation {
    QStringView code;
    QStringView description;
    bool givesCredit;  // the buyer may take the ICMS as a credit
};

inline constexpr std::array<SimplesSituation, 10> KTBCSOSN{{
    {u"101", u"Tributada pelo SN COM permissão de crédito", true},
    {u"102", u"Tributada pelo SN SEM permissão de crédito", false},
    {u"103", u"Isenção do ICMS no SN para faixa de Receita Bruta", false},
    {u"201", u"Tributada pelo SN COM permissão de crédito e com ICMS por ST", true},
    {u"202", u"Tributada pelo SN SEM permissão de crédito e com ICMS por ST", false},
    {u"203", u"Isenção do ICMS no SN para faixa de Receita Bruta e com ICMS por ST", false},
    {u"300", u"Imune", false},
    {u"400", u"Não tributada pelo Simples Nacional", false},
    {u"500", u"ICMS cobrado anteriormente por ST (substituído) ou por antecipação", false},
    {u"900", u"Outros", false},
}};

[[nodiscard]] bool CSOSN_DBSEEK(const QString& code, TmsgOPCAO option = msgCOM_MENSAGEM,
                                TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
QString CSOSN_PESQNOME(const QString& code, TsdaGERAL output = sdaCOM_CODIGO);
bool VERIFICAseCSOSN_PERMITE_CREDITO(const QString& code);
bool VERIFICAseCSOSN_COM_ST(const QString& code);
// The same operation with a buyer who pays no ICMS: he can take no credit, and the authority lets none be given.
QString CSOSNparaNAO_CONTRIBUINTE(const QString& code);
// Offers the codes below the field that takes one.
void SELECIONA_CSOSN(QLineEdit& field);
