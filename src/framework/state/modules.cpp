#include "framework/state/modules.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"

struct ModuleNames {
    const char* shortName;
    const char* longName;
};

static constexpr ModuleNames names[] = {
    {"CONTAS", "Contas a Pagar/Receber"},  {"CTGERAL", "Contabilidade Geral"},
    {"CHEQUE", "Emissão de Cheques"},      {"MALA", "Emissão de Mala Direta"},
    {"BIBLI", "Automação de Biblioteca"},  {"FATURA", "Faturamento/Emissão de Notas"},
    {"  ----", "Inicialização"},           {"ESTOQUE", "Controle de Estoque"},
    {"LIVROS", "Escrituração Fiscal"},     {"RECON", "Reconciliação Bancária"},
    {"ATIVO", "Ativo Imobilizado"},        {"ORCAM", "Controle Orcamentos"},
    {"ZOZOZAV", "Zozozav - Sistema ZUNO"},
};

QString OBR_TRznSISTEMAS(TtrznsTRADUZ kind, int module) {
    REGISTRA("OBR_TRznSISTEMAS");
    if (module == -1) module = int(znGERAL.KznSISTEMAATUAL);
    const bool known = module >= 0 && module < int(std::size(names));
    if (kind == trznsTIPOtoTEXTOREDUZIDO) return known ? names[module].shortName : "  ----";
    return known ? QString::fromUtf8(names[module].longName) : QString();
}

QStringList OBR_CRIATBSISTEMAS(TsaidaDIMENSAO kind) {
    QStringList list;
    for (const ModuleNames& module : names) list.append(QString::fromUtf8(module.longName));
    list[int(znINICIALIZA)] = "Controle de Vendor";
    if (kind == saidaREDUZIDA) list.removeLast();
    return list;
}
