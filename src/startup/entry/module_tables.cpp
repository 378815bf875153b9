#include "startup/entry/module_tables.h"

#include "framework/tables/catalogue.h"
#include "platform/tables/structure.h"

static constexpr int installationTable = 64;

// Tables that say nothing of a module belong to this one.
static void mark(const QString& module) {
    for (const Structure& table : Structure::all()) {
        const int number = table.facts.value("number").toInt();
        if (number && table.facts.value("module") == module) TBZNTABELAS(number).ISTBEXISTE = true;
    }
}

void MARCA_TABELASdoMODULO() {
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) TBZNTABELAS(number).ISTBEXISTE = false;
    TBZNTABELAS(installationTable).ISTBEXISTE = true;
    mark("");
}

void MARCA_TABELASdaCONTABILIDADE() {
    mark("accounting");
}
