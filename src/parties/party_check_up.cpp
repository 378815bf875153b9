#include "parties/party_check_up.h"

#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/contracts.h"
#include "framework/reports/count_lines.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "parties/suppliers.h"
#include "platform/tables/change_group.h"

static Table& company = DMARQUIVOS.TBEMPREINS;

void TckpCONTACLIeCONTAFOR::forEach(Table& table, const std::function<void()>& work) {
    if (oPRINT.wasStopped()) return;
    TznBARRA bar;
    bar.INICIALIZA(int(table.recordCount()),
                   "Aguarde. Verificando a consistência do " + OBTENCAOdoNOMEdoARQUIVO(table) + "...");
    // What is corrected may be part of the table's order: the records are visited as they stand in the file.
    const auto record = table.newCursor();
    record->setTag("");
    for (bool found = record->first(); found && !bar.RECUPERA_FLAGINTERROMPE(); found = record->next()) {
        bar.SO_CONTA();
        if (table.goTo(record->recordNumber())) work();
    }
}

// Addresses

// In capitals, as the table of municipalities has it. "SAO PAULO" was written in many ways.
static QString correctedCity(const QString& city) {
    const QString name = city.trimmed().toUpper();
    return name.startsWith('S') && name.mid(2) == "O PAULO" ? QString("SÃO PAULO") : name;
}

void TckpCONTACLIeCONTAFOR::checkCity(const Addresses& addresses) {
    Table& table = addresses.owner.table;
    const QString city = "CIDADE" + addresses.suffix, state = "ESTADO" + addresses.suffix;
    const QString corrected = correctedCity(table.text(city));
    if (table.text(city) != corrected && writeColumn(table, city, corrected)) ++KMUNALTERADOS;
    if (table.isEmpty(state) && writeColumn(table, state, company.text("ESTADOINS"))) ++KSEMESTADO;

    const QString name = table.text(city), place = name + "/" + table.text(state);
    if (name.isEmpty() || name == ".") {
        if (name == "." || writeColumn(table, city, ".")) ++KMUNEMBRANCO;
    } else if (CONTAMUN.seek({name, table.text(state)})) {
        ++KMUNCORRETOS;
    } else {
        ++KMUNINEXISTENTES;
        QStringList code;
        for (const QVariant& part : addresses.owner.currentKey()) code << part.toString();
        CKP_AEXLISTA_MENSAGEM(addresses.caption + code.join("/") + " - Município Inexistente: " + name +
                              " - " + table.text(state));
        if (!oSTRMUNICIPIOS.contains(place)) oSTRMUNICIPIOS << place;
    }
}

void TckpCONTACLIeCONTAFOR::checkAddress(const Addresses& addresses) {
    Table& table = addresses.owner.table;
    if (table.isEmpty("NUMEND" + addresses.suffix))
        ++(EXTRAE_NUMEROdoENDERECO(table) ? KTOTSEMNUMEROCORRIGIDO : KTOTSEMNUMEROERRADO);
    checkCity(addresses);
}

void TckpCONTACLIeCONTAFOR::checkExtraAddresses() {
    REGISTRA("CONSISTE_ARQUIVOdeENDERECOS");
    forEach(CONTAEND.table, [this] {
        ++KENDPESQUISADOS;
        // The others are texts that lie in the same columns.
        const QString kind = CONTAEND.table.text("TIPOEND");
        if (kind == "C" || kind == "E" || kind == "O") checkAddress({CONTAEND, "END", "Endereco: "});
    });
}

void TckpCONTACLIeCONTAFOR::offerMissingCities() {
    if (oPRINT.wasStopped() || oSTRMUNICIPIOS.isEmpty() ||
        !SIM_NAO(
            "ATENÇÃO. FORAM ENCONTRADOS ENDEREÇOS CUJOS MUNICÍPIOS NÃO EXISTEM NA TABELA DE MUNICÍPIOS.\r\nSE CONFIRMADO AGORA, ESSES MUNICÍPIOS PODERÃO SER INCLUÍDOS NA TABELA.",
            "N_Confirma Inclusão dos Municipios na Tabela ?"))
        return;
    TznBARRA bar;
    bar.INICIALIZA(int(oSTRMUNICIPIOS.size()),
                   "Aguarde. Incluindo os municipios na " + OBTENCAOdoNOMEdoARQUIVO(CONTAMUN.table) + "...");
    oPRINT.LINHA(2);
    for (const QString& missing : oSTRMUNICIPIOS) {
        bar.SO_CONTA();
        TmanCONTAMUN municipality;
        municipality.PREPVAR(fmINCLUSAO);
        municipality.campCIDADEMUN = missing.section('/', 0, -2);
        municipality.campESTADOMUN = missing.section('/', -1);
        municipality.campCODZUNOMUN = GERACAO_CODIGO_ZUNO(municipality.campCIDADEMUN);
        municipality.KOBRIGdoIBGE = tpinfOPCIONAL;
        const bool isIncluded = municipality.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM);
        if (isIncluded) ++KMUNINCLUIDOS;
        CKP_AEXLISTA_MENSAGEM("Municipio: " + missing + " - " + (isIncluded ? "Incluído" : KMENS_GERAL));
    }
}

// Totals

void TckpCONTACLIeCONTAFOR::printTotals(bool isCustomers) {
    REGISTRA("CKP_IMPRIME_TOTAISdoPROCESSAMENTO");
    oPRINT.FAZ_CABECALHO_TEXTO();
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    printCounts(
        oPRINT,
        {{1,
          isCustomers ? "Total de Clientes Pesquisados............: "
                      : "Total de Fornecedores Pesquisados........: ",
          KPESQUISADOS},
         {1, "Endereços Auxiliares Pesquisados.........: ", KENDPESQUISADOS},
         {2, "Endereços com Municípios corretos........: ", KMUNCORRETOS},
         {1, "Enderecos com Municípios inexistentes....: ", KMUNINEXISTENTES, " [listados acima]"},
         {1, "Municípios Corrigidos no Cadastro........: ", KMUNALTERADOS},
         {1, "Municípios Incluídos na Tabela...........: ", KMUNINCLUIDOS},
         {1, "Endereços com Estado Não informado.......: ", KSEMESTADO,
          " [utilizado da Instalação da Empresa]"},
         {1, "Endereços com Município Não informado....: ", KMUNEMBRANCO, " [atualizado com um ponto(.)]"},
         {2, "Endereços SEM o No. do Imovel............: ", KTOTSEMNUMEROCORRIGIDO + KTOTSEMNUMEROERRADO},
         {1, "   - Endereços SEM o No. Corrigidos......: ", KTOTSEMNUMEROCORRIGIDO},
         {1, "   - Endereços SEM o No. Fora do Padrão..: ", KTOTSEMNUMEROERRADO}});
    if (isCustomers) {
        printCounts(oPRINT, {{1, "Periodicidade de cobrança Corrigidas.....: ", KPERCORRRIGIDAS},
                             {1, "Contratos excluídos dos clientes.........: ", KCONTRADOS_EXCLUIDOS},
                             {1, "Serviços excluídos dos clientes..........: ", KSERVICOS_EXCLUIDOS},
                             {1, "Preços excluídos dos clientes............: ", KPRECOS_EXCLUIDOS}});
    }
    if (!KMUNINEXISTENTES) return;
    oPRINT.LINHA(1);
    for (const char* line :
         {"ATENÇÃO. FORAM ENCONTRADOS ENDEREÇOS CUJOS MUNICÍPIOS NÃO EXISTEM NA TABELA DE MUNICÍPIOS.",
          "PRECISARÃO SER CORRIGIDOS OU OS MUNICÍPIOS APRESENTADOS DEVERÃO SER INCLUÍDOS NA TABELA",
          "SE FOI CONFIRMADA A CRIAÇÃO DESSES MUNICÍPIOS FALTANTES PODERÃO JÁ TER SIDO INCLUÍDOS",
          "   AUTOMATICAMENTE NA TABELA DE MUNICÍPIOS, SE NÃO FOI IDENTIFICADO NENHUM OUTRO ERRO."})
        oPRINT.LINHA(1).COLUNA(0, line);
}

void TckpCONTACLIeCONTAFOR::finish(bool isCustomers) {
    checkExtraAddresses();
    offerMissingCities();
    printTotals(isCustomers);
}

// Customers

// Deletes the records of a table whose customer, in the first column, does not exist any more. He may have
// been lost himself: the report has what is to be typed again then.
int TckpCONTACLI::removeOrphans(Table& table, const QStringList& columns,
                                const std::function<bool()>& related) {
    int removed = 0;
    forEach(table, [&] {
        if (CONTACLI.seek({table.text(columns.first())})) return;
        QStringList values;
        for (const QString& column : columns) values << table.text(column);
        ChangeGroup changes;
        if ((related && !related()) || !removeRecord(table)) return;
        changes.commit();
        ++removed;
        CKP_AEXLISTA_MENSAGEM(OBTENCAOdoNOMEdoARQUIVO(table) + " - Excluído: " + values.join(" - "));
    });
    return removed;
}

// Without a service that falls due there is nothing to bill by contract.
void TckpCONTACLI::checkPeriod() {
    const auto service = CONTASER.table.newCursor();
    service->setFilter("DIAVECTO <> '99'");
    const bool isBilled = service->seek({CONTACLI.table.text("CODIGOCLI")});
    const QString period = ABREFLAG(flg06PERCONCLI);
    const bool isKnown = !period.isEmpty() && QString("MBTAN").contains(period);
    const QString right = isBilled && isKnown ? period : QString("N");
    if (period != right && GRAVAFLAG(flg06PERCONCLI, right)) ++KPERCORRRIGIDAS;
}

void TckpCONTACLI::CONSISTE_CONTACLI() {
    REGISTRA("CONSISTE_CONTACLI");
    const OpenTables tables(
        CONTACLI.table, {&company, &CONTACON.table, &DMCONTAS.TBCONTADSC, &CONTAEND.table, &CONTAMUN.table,
                         &CONTASER.table, &CONTATPR.table, &LIVROEST.table});
    if (!tables) return;
    const Printout report{
        .title = "VERIFICAÇÃO DO CADASTRO DE CLIENTES",
        .width = 100,
        .explanation = {"   Nesta opção serão verificadas algumas consistências existentes",
                        "no Cadastro de Clientes, como as abaixo: ",
                        "   - Cobrança por Contrato (Se = b altera para \"Não Tem\");",
                        "   - Exclusão de Contratos do Arquivo de Contratos por cliente;",
                        "   - Exclusão de Serviços do Arquivo de Serviços por cliente;",
                        "   - Exclusão de Preços do Arquivo de Preços por cliente;",
                        "   - Município do Cliente contra a Tabela de Municípios;",
                        "   - Separação do No. Imóvel, complemento e logradouro;",
                        "   - Correção da Instalação da Empresa se \"SAO PAULO\"",
                        "   Se existirem municípios que não estejam na Tabela de Municípios",
                        "poderão, opcionalmente, ser incluídos automaticamente por essa",
                        "função para verificação posterior.",
                        "Município da Empresa: " + company.text("CIDADEINS")}};
    oPRINT.run(report, [this] {
        if (!VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA()) return false;
        oPRINT.TITESQ_HORA();
        KCONTRADOS_EXCLUIDOS = removeOrphans(CONTACON.table, {"CODCLICON", "NUMCONTCON", "DESCRCON"});
        KPRECOS_EXCLUIDOS =
            removeOrphans(CONTATPR.table, {"CODCLITPR", "CODMATTPR", "PREVENTPR", "PERCPRETPR"});
        KSERVICOS_EXCLUIDOS =
            removeOrphans(CONTASER.table, {"CODCLICON", "CODSERCON", "QTDITESER", "CUSUNICON", "DIAVECTO"},
                          deleteOwnDescription);
        forEach(CONTACLI.table, [this] {
            ++KPESQUISADOS;
            checkPeriod();
            checkAddress({CONTACLI, "CLI", "Cliente: "});
        });
        finish(true);
        return true;
    });
}

// Suppliers

void TckpCONTAFOR::CONSISTE_CONTAFOR() {
    REGISTRA("CONSISTE_CONTAFOR");
    const OpenTables tables(CONTAFOR.table, {&company, &CONTAEND.table, &CONTAMUN.table, &LIVROEST.table});
    if (!tables) return;
    const Printout report{
        .title = "VERIFICAÇÃO DO CADASTRO DE FORNECEDORES",
        .width = 100,
        .explanation = {"   Nesta opção serão verificadas algumas consistências",
                        "existentes no Cadastro de Fornecedores, como as abaixo: ",
                        "   - Município do Fornecedor contra a Tabela de Municípios",
                        "   - Separação do No. Imóvel e logradouro, atualizando esses campos",
                        "   - Correção da Instalação da Empresa se \"SAO PAULO\"",
                        "Município da Empresa: " + company.text("CIDADEINS")}};
    oPRINT.run(report, [this] {
        if (!VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA()) return false;
        oPRINT.TITESQ_HORA();
        forEach(CONTAFOR.table, [this] {
            ++KPESQUISADOS;
            checkAddress({CONTAFOR, "FOR", "Fornecedor: "});
        });
        finish(false);
        return true;
    });
}
