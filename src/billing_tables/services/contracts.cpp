#include "billing_tables/services/contracts.h"

#include "framework/state/state.h"
#include "framework/tables/opening.h"

const Register CONTACON{
    .table = DMCONTAS.TBCONTACON,
    .nameColumn = "DESCRCON",
    .notInformed = "CÓDIGO DO CONTRATO NÃO FOI INFORMADO.",
    .notFound = "CONTRATO INEXISTENTE NO ARQUIVO DE CONTRATOS POR CLIENTE: %1",
    .alreadyExists = {},
    .columns = {{"Contrato", "CODIGOCON", 80},
                {"No. Contrato", "NUMCONTCON", 110},
                {"Data Contrato", "DATINICON", 110},
                {"Descrição", "DESCRCON", 300}},
};

const Register CONTASER{
    .table = DMCONTAS.TBCONTASER,
    .nameColumn = "DESCRSER",
    .notInformed = "CÓDIGO DO SERVIÇO NÃO FOI INFORMADO.",
    .notFound = "SERVIÇO INEXISTENTE NO ARQUIVO DE SERVIÇOS POR CLIENTE: %1",
    .alreadyExists = {},
    .columns = {{"Serviço", "CODSERCON", 80},
                {"Contrato", "CODCONCLI", 80},
                {"Dia", "DIAVECTO", 50},
                {"Quantidade", "QTDITESER", 100},
                {"Custo Unitário", "CUSUNICON", 120},
                {"Descrição", "DESCRSER", 300}},
};

ULTIMO_CONTRATO PESQUISAdosCONTRATOSdoCLIENTE(const QString& customer) {
    ULTIMO_CONTRATO latest;
    Table& contracts = DMCONTAS.TBCONTACON;
    const OpenTables opened(contracts);
    if (!opened) return latest;
    const auto contract = contracts.newCursor();
    contract->setFilter("");
    contract->setTag("CONTACON");
    bool isFirst = true;
    for (bool found = contract->seek(customer); found && contract->text("CODCLICON") == customer;
         found = contract->next(), isFirst = false) {
        const QDate start = contract->date("DATINICON"), end = contract->date("DATRESCON");
        if (!isFirst && start > znGERAL.DATADIA) continue;
        latest = {start, end.isValid() ? end : contract->date("DATVENCON")};
    }
    return latest;
}
