#include "framework/tables/catalogue.h"

#include <stdexcept>

#include "platform/tables/structure.h"

namespace {

constexpr int KINSTALACAOdoMODULO = 64, KMENSAL_LIVROS = 4, KMENSAL_CONTABIL = 98;

size_t placeOf(int number) {
    if (number < 1 || number > KTOTALdeARQUIVOS)
        throw std::out_of_range("table catalogue: no entry " + std::to_string(number));
    return size_t(number - 1);
}

std::array<CatalogueEntry, KTOTALdeARQUIVOS> makeCatalogue() {
    std::array<CatalogueEntry, KTOTALdeARQUIVOS> entries;
    // Each module has another file for it, which none of them finds by this name.
    entries[placeOf(KINSTALACAOdoMODULO)] = {"Arquivo de Instalação do Módulo", "", "", ".DBF"};
    for (const Structure& table : Structure::all()) {
        if (!table.facts.contains("number")) continue;
        CatalogueEntry& entry = entries[placeOf(table.facts["number"].toInt())];
        if (!entry.description.isEmpty())
            throw std::logic_error("table catalogue: two with the number of " + table.name.toStdString());
        entry = {table.description, table.tags.value(0).key, table.name,
                 table.kind == TableKind::Adt ? ".ADT" : ".DBF"};
    }
    return entries;
}

}  // namespace

const CatalogueEntry& TBNOMEARQ(int number) {
    static const std::array<CatalogueEntry, KTOTALdeARQUIVOS> entries = makeCatalogue();
    return entries[placeOf(number)];
}

TTBZNTABELAS& TBZNTABELAS(int number) {
    static std::array<TTBZNTABELAS, KTOTALdeARQUIVOS> tables;
    return tables[placeOf(number)];
}

bool temARQUIVOSmensais(int number) {
    return number == KMENSAL_LIVROS || number == KMENSAL_CONTABIL;
}

int ARQUIVO_IDENTIFICAseuNUMEROdeTAG(const QString& fileName) {
    const QString name = fileName.section('.', 0, 0).toUpper();
    if (name >= "CONTBL01" && name <= "CONTBL12") return KMENSAL_CONTABIL;
    if (name >= "LIVRON01" && name <= "LIVRON12") return KMENSAL_LIVROS;
    if (name.isEmpty()) return 0;
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) {
        if (TBNOMEARQ(number).file == name) return number;
    }
    return 0;
}
