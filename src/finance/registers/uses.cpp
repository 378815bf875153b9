#include "finance/registers/uses.h"

Register::Use useIn(Table& table, const char* column) {
    return {table, {column}, "CÓDIGO SOLICITADO AINDA ESTÁ EM USO. NÃO PODE SER EXCLUÍDO.\r\n{}"};
}

std::vector<Register::Use> usesInCommitmentsAnd(const char* column,
                                                const std::vector<Register::Use>& others) {
    std::vector<Register::Use> uses;
    for (Table* table : {&DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTAHCO, &DMCONTAS.TBCONTASUS}) {
        uses.push_back(useIn(*table, column));
        uses.back().message += "\r\nCompromisso: {CLIFORCOM} / {REFECOM}";
    }
    for (const Register::Use& use : others) uses.push_back(use);
    return uses;
}
