#include "upgrades/versions/version_chain.h"

#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/due_work.h"
#include "upgrades/versions/table_places.h"
#include "upgrades/versions/version_change.h"
#include "utilities/backup/backup.h"

namespace {

struct Target {
    const TableUpgrade* upgrade;
    int lastStep = tiptrcTROCA_GERAL_VERSOES;
};

struct ProgramVersion {
    const char* version;
    QList<Target> targets;
    std::optional<DueWork> afterwards = {};
};

// What each version of the program has changed. The first is the oldest that can be brought up to date.
const ProgramVersion chain[] = {
    {"6.23", {{&TverFATURCTV, 7}}},
    {"6.30",
     {{&TverCONTACLI, 17},
      {&TverCONTACOM, 21},
      {&TverCONTAFOR, 10},
      {&TverCONTBHIS, 1},
      {&TverEMPREINS, 4},
      {&TverESTOQMAT, 23},
      {&TverESTOQMOV, 16}}},
    {"6.31", {{&TverCONTATCC, 4}, {&TverCONTARFI, 2}, {&TverFATURCTV, 8}, {&TverFATURPED, 39}}},
    // The company record first: it gets the column for the last reduced code of the appropriations.
    {"6.32", {{&TverCONTATRF}, {&TverEMPREINS, 5}, {&TverCONTATCC, 5}}},
    {"6.33",
     {{&TverCONTACLI, 18}, {&TverESTOQCLF, 5}, {&TverFATURCTV, 9}, {&TverFATURPEM, 30}, {&TverLIVROSMU, 6}}},
    {"6.34", {{&TverCONTATCC, 6}, {&TverFATURCTV, 10}}},
    {"6.35", {{&TverFATURPEM, 31}, {&TverLIVROFIS, 15}, {&TverLIVROMER, 15}, {&TverLIVROSMU, 7}}},
    {"6.40", {{&TverESTOQDEP, 4}, {&TverESTOQMOV, 17}, {&TverESTOQSAL, 4}}},
    {"6.50",
     {{&TverESTOQCRE, 1},
      {&TverESTOQEXP, 2},
      {&TverESTOQMAT, 24},
      {&TverESTOQUNI, 2},
      {&TverFATURPEM, 32},
      {&TverLIVROMER, 16}}},
    {"6.51", {{&TverFATURHCT}, {&TverFATURINS, 28}, {&TverFATURPEM, 33}, {&TverLIVROMER, 17}}},
    {"6.52",
     {{&TverEMPREINS, 6}, {&TverFATURPED, 40}, {&TverFATURCTV, 11}, {&TverCONTASER, 7}, {&TverCONTACLI, 19}}},
    {"6.53",
     {{&TverCONTACCC, 11},
      {&TverCONTACLI, 20},
      {&TverCONTAFOR, 11},
      {&TverCONTATCO, 3},
      {&TverZUNOPINS, 11}}},
    {"6.60",
     {{&TverESTOQCLF, 6}, {&TverFATURPED, 41}, {&TverFATURPEM, 34}, {&TverLIVROSMU, 8}},
     DueWork::TaxBurdenReload},
    {"6.61", {{&TverFATUROPE, 4}, {&TverFATURPAR, 8}}},
    {"6.62",
     {{&TverCONTACLI, 21},
      {&TverCONTAINS, 26},
      {&TverCONTBINS, 8},
      {&TverCONTBPLA, 7},
      {&TverCONTBCSC, 2},
      {&TverEMPREINS, 7},
      {&TverESTOQINS, 19}}},
    {"6.63", {{&TverESTOQMAT, 25}, {&TverFATURCAR, 1}, {&TverFATURVEN, 5}}},
    {"6.70", {{&TverESTOQCLF, 7}, {&TverESTOQMAT, 26}, {&TverFATURPEM, 35}, {&TverLIVROMER, 18}}},
    {"6.71", {{&TverFATURPED, 42}, {&TverFATURPEM, 36}, {&TverLIVRODOC, 25}, {&TverLIVROMER, 19}}},
    {"6.72", {{&TverCONTACCC, 12}, {&TverESTOQRED, 2}, {&TverLIVROFIS, 16}}},
    {"6.73", {{&TverCONTACOM, 22}, {&TverCONTACON, 1}, {&TverZUNOPTXT}}},
    {"6.80",
     {{&TverFATURCTV, 12},
      {&TverFATURPED, 43},
      {&TverFATURPEM, 37},
      {&TverFATURTCP, 8},
      {&TverLIVRODOC, 26},
      {&TverLIVROMER, 20}}},
    {"6.81",
     {{&TverCONTACLI, 22},
      {&TverCONTAEND, 4},
      {&TverCONTAFOR, 12},
      {&TverCONTBPLA, 8},
      {&TverFATURPAR, 9},
      {&TverFATURPED, 44},
      {&TverFATURPEM, 38},
      // Older than the chain. It may lack its step where only the accounting module has looked after it.
      {&TverCONTBINT, 1}}},
};

void takeDueVersions() {
    TverTROCAVERSAO change;
    for (const auto& [version, targets, afterwards] : chain) {
        if (!change.VERIFICA_TROCAdaVERSAO(version)) continue;
        if (afterwards) noteAsDue(*afterwards);
        for (const auto& [upgrade, lastStep] : targets) change.run(*upgrade, lastStep);
    }
    change.FINAL_CONVERSAO();
}

bool isDue(const Step& step, const QString& path) {
    try {
        return tableExists(path) && step.isDue(readStructure(path));
    } catch (const TableError&) {
        return false;  // whoever opens the table tells what is wrong with it
    }
}

// Companies that have this version may have got some columns too narrow for all marks that follow an issued
// note: it would reach neither receivables nor stock. And some products can't note how their CFOP was typed.
void takeLateSteps() {
    for (const TableUpgrade* upgrade : {&TverFATURPED, &TverFATURPEM, &TverFATURPAR}) {
        const Step& late = upgrade->steps.last();
        if (std::ranges::none_of(upgrade->files, [&](const TableFile& file) {
                return isDue(late, pathsToUpgrade(file).first());
            }))
            continue;
        TverTROCAVERSAO change;
        change.takeStep(*upgrade, late);
        if (!change.advice().isEmpty()) TznOBRVCL::MENSAGEM(change.advice(), somFINALIZA);
    }
}

}  // namespace

void TROCAdaVERSAO() {
    const bool isCurrent = DMARQUIVOS.TBARQINS.text("VERSAO").left(4) == znGERAL.KVERSAOemUSOdoEXECUTAVEL_4();
    try {
        isCurrent ? takeLateSteps() : takeDueVersions();
    } catch (const TableError& error) {
        if (error.code() != TableError::CorruptFile) throw;
        endOfferingRestore("NÃO FOI POSSÍVEL CONCLUIR A TROCA DE VERSÃO.\r\nARQUIVO DANIFICADO: " +
                           files::storedPath(error.table()) +
                           "\r\n   Os dados dos demais arquivos foram mantidos.");
    }
    REGISTRA("=1=>PRO_ENTRADA - Saida");
}
