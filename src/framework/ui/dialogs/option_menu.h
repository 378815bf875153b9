// A menu of options in two levels.
#pragma once

#include <QStringList>

#include "framework/state/options.h"

//   TznOPCOES menu;
//   menu.ADD_OPCAO("1)Clientes");               // a group
//   menu.ADD_OPCAO("2)Sem endereço|CLIEND");    // an option of it, and the value that it stands for
//   menu.ADD_OPCAO("Limpeza do histórico|HIS");
//   if (menu.MOSTRA_MENU()) run(menu.vtOPCAOESCOLHIDA);
struct TznOPCOES {
    QStringList oSTRLMENU;  // an option without "|" stands for its own text
    QString CABEC;
    TordORDENA KORDENA = ordNAO_CLASSIFICA;  // ordCLASSIFICA sorts the options once, before they are shown
    // The option that is selected at first, and the chosen one afterwards, from 1. 0: none; -1: only shows
    // them.
    int KOPCAOESCOLHIDA = 0;
    QString vtOPCAOESCOLHIDA;  // the value of the chosen option

    void ADD_OPCAO(const QString& option) { oSTRLMENU << option; }
    void AADD_VERIFICA_ANTES_DUPLICIDADE(const QString& option);
    bool VERIFICAseTEM_MENU() const { return !oSTRLMENU.isEmpty(); }
    int TEM_TEXTO(const QString& option) const { return int(oSTRLMENU.indexOf(option)) + 1; }  // 0: not there

    bool MOSTRA_MENU();  // true when an option was chosen
};
