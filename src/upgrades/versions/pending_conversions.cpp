#include "upgrades/versions/pending_conversions.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/messages.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

namespace {

enum Kind { creation, steps };

struct Conversion {
    Kind kind;
    const TableUpgrade* upgrade;
};

struct Module {
    const char* name;
    QList<Conversion> conversions;
};

const Module modules[] = {
    {"Contas a Pagar / Receber",
     {{creation, &TverCONTAARE},
      {creation, &TverCONTAETC},
      {creation, &TverCONTAPRJ},
      {steps, &TverCONTAAFI},
      {steps, &TverCONTABAN},
      {steps, &TverCONTACCC},
      {steps, &TverCONTACLI},
      {steps, &TverCONTACOM},
      {steps, &TverCONTAFOR},
      {steps, &TverCONTASER}}},
    {"Contabilidade Geral",
     {{creation, &TverCONTBH00},
      {creation, &TverCONTBLOG},
      {steps, &TverCONTBH00},
      {steps, &TverCONTBLOG},
      {steps, &TverCONTBLXX}}},
    {"Controle de Estoque",
     {{creation, &TverESTOQHMO},
      {steps, &TverESTOQEXP},
      {steps, &TverESTOQMAT},
      {steps, &TverESTOQMOV},
      {steps, &TverESTOQRED},
      {steps, &TverESTOQSAL}}},
    {"Emissão de Cheques", {{steps, &TverCHEQUCHE}}},
    {"Escrituração Fiscal",
     {{steps, &TverLIVRODOC},
      {steps, &TverLIVROFIS},
      {steps, &TverLIVROMER},
      {steps, &TverLIVROOBS},
      {steps, &TverLIVROSMU}}},
    {"Faturamento e Emissao de Nota fiscal",
     {{creation, &TverFATURCAR},
      {steps, &TverFATURPED},
      {steps, &TverFATURPEM},
      {steps, &TverFATURVEN},
      {steps, &TverFATURTRA}}},
    {"Reconciliação Bancária", {{steps, &TverRECONLAN}}},
};

// Whether there was anything to do. A table that the program never makes gets its steps in either case.
bool convert(const Conversion& conversion) {
    const TableUpgrade& upgrade = *conversion.upgrade;
    const CURSORESPERA wait;
    TverTROCAVERSAO change;
    if (conversion.kind == creation && upgrade.files.first().whenMissing == WhenMissing::Create)
        change.CRIACAOARQ(upgrade);
    else
        change.run(upgrade);
    return change.hasChangedTables();
}

}  // namespace

void TtrcverPENDENTES::CONVERSOES_PENDENTES() {
    REGISTRA("=1=>CONVERSOES_PENDENTES");
    TznOPCOES menu;
    menu.CABEC = "Escolha a Troca de Versão desejada";
    QMap<QString, Conversion> offered;
    for (const Module& module : modules) {
        menu.ADD_OPCAO(QString("1)") + module.name);
        for (const Conversion& conversion : module.conversions) {
            const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(conversion.upgrade->name);
            if (!TBZNTABELAS(number).ISTBEXISTE) continue;
            const CatalogueEntry& table = TBNOMEARQ(number);
            const QString text =
                QString("%1 - %2 - %3")
                    .arg(conversion.kind == creation ? "Criação" : "Troca", table.file, table.description);
            menu.ADD_OPCAO("2)" + text);
            offered.insert(text, conversion);
        }
    }
    const OpenTables installation(DMARQUIVOS.TBARQINS);
    while (installation && menu.MOSTRA_MENU()) {
        const auto chosen = offered.constFind(menu.vtOPCAOESCOLHIDA);
        if (chosen != offered.cend() && convert(*chosen)) {
            TznOBRVCL::MENSAGEM("Arquivo selecionado: \r\n\r\n" + menu.vtOPCAOESCOLHIDA + ".", somSUCESSO,
                                "Troca de Versão concluída com sucesso.");
        } else {
            TznOBRVCL::MENSAGEM("NÃO EXISTEM TROCAS DE VERSÕES PENDENTES NO SISTEMA ESCOLHIDO.", somERRO);
        }
    }
}
