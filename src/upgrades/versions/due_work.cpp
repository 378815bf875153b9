#include "upgrades/versions/due_work.h"

#include "framework/state/ini.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"

static constexpr const char* section = "TROCAVERSAO";

static const char* keyOf(DueWork work) {
    return work == DueWork::IndexRebuild ? "REORGANIZACAO" : "CARGATRIBUTARIA";
}

static bool isDue(DueWork work) {
    return TiniTRATA(iniFATURAINI).LEITURA_INI(section, keyOf(work)) == "S";
}

void noteAsDue(DueWork work) {
    if (!isDue(work) && !TiniTRATA(iniFATURAINI).GRAVACAO_INI(section, keyOf(work), "S")) INI_ABORTA({});
}

void noteAsDone(DueWork work) {
    if (isDue(work)) TiniTRATA(iniFATURAINI).GRAVACAO_INI(section, keyOf(work), "N");
}

void recallDueWork() {
    if (isDue(DueWork::IndexRebuild)) znGERAL.KQUALINDEXARGERAL = idxREORGANIZA_TODOS;
    znGERAL.KEVENTOcomTROCAdaVERSAO =
        isDue(DueWork::TaxBurdenReload) ? evetrcNOVA_CARGA_TRIBUTARIA : evetrcSEM_EVENTO;
}
