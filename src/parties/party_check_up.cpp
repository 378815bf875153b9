#include "parties/party_check_up.h"

#include "billing_tables/contracts.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/sql.h"
#include "framework/text/contact_data.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "parties/municipalities.h"
#include "parties/suppliers.h"
#include "platform/tables/change_group.h"

static Table& company = DMARQUIVOS.TBEMPREINS;
static const QString KCONTADOR = "@E 9999,999";

// The report

bool TckpCONTACLIeCONTAFOR::begin(int width, const QStringList& explanation, const QString& title) {
    oPRINT.QTDCOLUNAS = width;
    for (const QString& line : explanation) oPRINT.AADD(line);
    if (!oPRINT.OPCAOdoUSUARIOparaEMISSAO(title)) return false;
    oPRINT.IMPINICIALIZA(-1);
    oPRINT.TITESQ_HORA();
    return true;
}

void TckpCONTACLIeCONTAFOR::forEach(Table& table, const std::function<void()>& work) {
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

static bool rewrite(Table& table, const QString& column, const QString& text) {
    if (!LOCK_REG(table)) return false;
    table.set(column, text);
    table.post();
    return true;
}

// In capitals, as the table of municipalities has it. "SAO PAULO" was written in many ways.
static QString correctedCity(const QString& city) {
    const QString name = city.trimmed().toUpper();
    return name.startsWith('S') && name.mid(2) == "O PAULO" ? QString("SÃO PAULO") : name;
}

void TckpCONTACLIeCONTAFOR::checkCity(const Addresses& a) {
    const QString city = a.table.text(a.city), corrected = correctedCity(city);
    if (city != corrected && rewrite(a.table, a.city, corrected)) ++KMUNALTERADOS;
    if (a.table.isEmpty(a.state) && rewrite(a.table, a.state, company.text("ESTADOINS"))) ++KSEMESTADO;

    const QString name = a.table.text(a.city), state = a.table.text(a.state);
    if (name.isEmpty() || name == ".") {
        if (name == "." || rewrite(a.table, a.city, ".")) ++KMUNEMBRANCO;
    } else if (CONTAMUN.seek({name, state})) {
        ++KMUNCORRETOS;
    } else {
        ++KMUNINEXISTENTES;
        CKP_AEXLISTA_MENSAGEM(a.record() + " - Município Inexistente: " + name + " - " + state);
        const QString missing = name + "/" + state;
        if (!oSTRMUNICIPIOS.contains(missing)) oSTRMUNICIPIOS << missing;
    }
}

void TckpCONTACLIeCONTAFOR::checkAddress(const Addresses& addresses) {
    if (addresses.table.isEmpty(addresses.number))
        ++(EXTRAE_NUMEROdoENDERECO(addresses.table) ? KTOTSEMNUMEROCORRIGIDO : KTOTSEMNUMEROERRADO);
    checkCity(addresses);
}

void TckpCONTACLIeCONTAFOR::checkExtraAddresses() {
    REGISTRA("CONSISTE_ARQUIVOdeENDERECOS");
    Table& extra = DMCONTAS.TBCONTAEND;
    const Addresses addresses{extra, "CIDADEEND", "ESTADOEND", "NUMENDEND", [&extra] {
                                  return "Endereco: " + extra.text("CLIFOREND") + "/" + extra.text("TIPOEND");
                              }};
    forEach(extra, [&] {
        ++KENDPESQUISADOS;
        // The others are texts that lie in the same columns.
        if (QString("CEO").contains(extra.text("TIPOEND")) && !extra.isEmpty("TIPOEND"))
            checkAddress(addresses);
    });
}

void TckpCONTACLIeCONTAFOR::offerMissingCities() {
    if (oSTRMUNICIPIOS.isEmpty() ||
        !SIM_NAO("ATENÇÃO. FORAM ENCONTRADOS ENDEREÇOS CUJOS MUNICÍPIOS NÃO EXISTEM NA TABELA DE "
                 "MUNICÍPIOS.\r\nSE CONFIRMADO AGORA, ESSES MUNICÍPIOS PODERÃO SER INCLUÍDOS NA TABELA.",
                 "N_Confirma Inclusão dos Municipios na Tabela ?"))
        return;
    oPRINT.LINHA(1);
    for (const QString& missing : oSTRMUNICIPIOS) {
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
    const auto total = [&](int lines, const char* caption, int count, const char* remark = "") {
        oPRINT.LINHA(lines).COLUNA(oPRINT.COLAUX - oPRINT.COLESQ,
                                   caption + TRANSF(count, KCONTADOR) + remark);
    };
    total(1,
          isCustomers ? "Total de Clientes Pesquisados............: "
                      : "Total de Fornecedores Pesquisados........: ",
          KPESQUISADOS);
    total(1, "Endereços Auxiliares Pesquisados.........: ", KENDPESQUISADOS);
    total(2, "Endereços com Municípios corretos........: ", KMUNCORRETOS);
    total(1, "Enderecos com Municípios inexistentes....: ", KMUNINEXISTENTES, " [listados acima]");
    total(1, "Municípios Corrigidos no Cadastro........: ", KMUNALTERADOS);
    total(1, "Municípios Incluídos na Tabela...........: ", KMUNINCLUIDOS);
    total(1, "Endereços com Estado Não informado.......: ", KSEMESTADO,
          " [utilizado da Instalação da Empresa]");
    total(1, "Endereços com Município Não informado....: ", KMUNEMBRANCO, " [atualizado com um ponto(.)]");
    total(2, "Endereços SEM o No. do Imovel............: ", KTOTSEMNUMEROCORRIGIDO + KTOTSEMNUMEROERRADO);
    total(1, "   - Endereços SEM o No. Corrigidos......: ", KTOTSEMNUMEROCORRIGIDO);
    total(1, "   - Endereços SEM o No. Fora do Padrão..: ", KTOTSEMNUMEROERRADO);
    if (isCustomers) {
        total(1, "Periodicidade de cobrança Corrigidas.....: ", KPERCORRRIGIDAS);
        total(1, "Contratos excluídos dos clientes.........: ", KCONTRADOS_EXCLUIDOS);
        total(1, "Serviços excluídos dos clientes..........: ", KSERVICOS_EXCLUIDOS);
        total(1, "Preços excluídos dos clientes............: ", KPRECOS_EXCLUIDOS);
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
    oPRINT.ENCERRA_EMISSAO();
}

// Customers

// Deletes the records of a table whose customer does not exist any more.
static int removeWithoutCustomer(Table& table, const char* customer,
                                 const std::function<bool()>& related = {}) {
    QList<quint32> orphans;
    const auto record = table.newCursor();
    for (bool found = record->first(); found; found = record->next())
        if (!CONTACLI.seek({record->text(customer)})) orphans << record->recordNumber();
    int removed = 0;
    for (const quint32 orphan : orphans) {
        ChangeGroup changes;
        if (!table.goTo(orphan) || (related && !related()) || !LOCK_REG(table) || !table.remove()) continue;
        changes.commit();
        ++removed;
    }
    return removed;
}

void TckpCONTACLI::removeOrphans() {
    KCONTRADOS_EXCLUIDOS = removeWithoutCustomer(CONTACON.table, "CODCLICON");
    KPRECOS_EXCLUIDOS = removeWithoutCustomer(CONTATPR.table, "CODCLITPR");
    const Table& services = CONTASER.table;
    KSERVICOS_EXCLUIDOS = removeWithoutCustomer(CONTASER.table, "CODCLICON", [&services] {
        return ARQ_EXECSQLLIBERA(
            DMCONTAS.TBCONTADSC,
            "DELETE FROM CONTADSC WHERE CODIGODSC = ? AND CODSERDSC = ? AND TIPCODDSC = 'C'",
            {services.text("CODCLICON"), services.integer("NUMSEQSER")});
    });
}

// Without a service that falls due there is nothing to bill by contract.
void TckpCONTACLI::checkPeriod() {
    const auto service = CONTASER.table.newCursor();
    service->setFilter("DIAVECTO <> '99'");
    const bool isBilled = service->seek({CONTACLI.table.text("CODIGOCLI")});
    const QString period = CONTACLI.ABREFLAG(flg06PERCONCLI);
    const bool isKnown = !period.isEmpty() && QString("MBTAN").contains(period);
    const QString right = isBilled && isKnown ? period : QString("N");
    if (period != right && CONTACLI.GRAVAFLAG(flg06PERCONCLI, right)) ++KPERCORRRIGIDAS;
}

void TckpCONTACLI::CONSISTE_CONTACLI() {
    REGISTRA("CONSISTE_CONTACLI");
    Table& customers = CONTACLI.table;
    const TablesOpenedForAWhile tables(
        customers, {&company, &CONTACON.table, &DMCONTAS.TBCONTADSC, &DMCONTAS.TBCONTAEND, &CONTAMUN.table,
                    &CONTASER.table, &CONTATPR.table, &LIVROEST.table});
    if (!tables.areOpen() ||
        !begin(100,
               {"   Nesta opção serão verificadas algumas consistências existentes",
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
                "função para verificação posterior.", "Município da Empresa: " + company.text("CIDADEINS")},
               "VERIFICAÇÃO DO CADASTRO DE CLIENTES"))
        return;
    if (!VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA()) return;
    removeOrphans();
    const Addresses addresses{customers, "CIDADECLI", "ESTADOCLI", "NUMENDCLI",
                              [&customers] { return "Cliente: " + customers.text("CODIGOCLI"); }};
    forEach(customers, [&] {
        ++KPESQUISADOS;
        checkPeriod();
        checkAddress(addresses);
    });
    finish(true);
}

// Suppliers

void TckpCONTAFOR::CONSISTE_CONTAFOR() {
    REGISTRA("CONSISTE_CONTAFOR");
    Table& suppliers = CONTAFOR.table;
    const TablesOpenedForAWhile tables(suppliers,
                                       {&company, &DMCONTAS.TBCONTAEND, &CONTAMUN.table, &LIVROEST.table});
    if (!tables.areOpen() || !begin(100,
                                    {"   Nesta opção serão verificadas algumas consistências",
                                     "existentes no Cadastro de Fornecedores, como as abaixo: ",
                                     "   - Município do Fornecedor contra a Tabela de Municípios",
                                     "   - Separação do No. Imóvel e logradouro, atualizando esses campos",
                                     "   - Correção da Instalação da Empresa se \"SAO PAULO\"",
                                     "Município da Empresa: " + company.text("CIDADEINS")},
                                    "VERIFICAÇÃO DO CADASTRO DE FORNECEDORES"))
        return;
    if (!VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA()) return;
    const Addresses addresses{suppliers, "CIDADEFOR", "ESTADOFOR", "NUMENDFOR",
                              [&suppliers] { return "Fornecedor: " + suppliers.text("CODIGOFOR"); }};
    forEach(suppliers, [&] {
        ++KPESQUISADOS;
        checkAddress(addresses);
    });
    finish(false);
}

// Duplicates

void TckpCONTACLIeCONTAFOR::listDuplicates(Table& parties) {
    const bool isCustomers = &parties == &CONTACLI.table;
    const QString suffix = isCustomers ? "CLI" : "FOR", code = "CODIGO" + suffix, cnpj = "CGC" + suffix,
                  registration = "INSCR" + suffix, state = "ESTADO" + suffix;
    const OpenedForAWhile opened(parties);
    if (!opened) return;
    oPRINT.ADDCAB("Codigo 1    Codigo 2    CNPJ/CPF        I.E.              Ocorrencia");
    oPRINT.ADDCAB("--------    --------    --------        ----              ----------");

    const Position position(parties);
    const auto report = [&](const QString& first, const QString& what) {
        oPRINT.LINHA(1)
            .COLUNA(0, first, 10)
            .COLUNA(2, parties.text(code), 10)
            .COLUNA(4, parties.text(cnpj), 14)
            .COLUNA(2, parties.text(registration), 16)
            .COLUNA(2, what);
    };
    // Equal numbers stand beside each other in the order of the column.
    struct Count {
        int duplicates = 0, invalid = 0;
    };
    const auto look = [&](const QString& column, const QString& name, const QString& invalidName,
                          const std::function<bool()>& isValid) {
        Count count;
        QString previousCode, previous;
        TznBARRA bar;
        bar.INICIALIZA(int(parties.recordCount()), "Aguarde. Verificando duplicidade de " + name + " no " +
                                                       OBTENCAOdoNOMEdoARQUIVO(parties) + "...");
        oPRINT.oindauxCRIACAO.CRIACAO_INDICE(parties, column + "+" + code);
        for (bool found = parties.first(); found && !bar.RECUPERA_FLAGINTERROMPE(); found = parties.next()) {
            bar.SO_CONTA();
            const QString number = parties.text(column);
            if (VERIFICAseEhDIGITO(number) && number == previous) {
                report(previousCode, name + " em Duplicidade");
                ++count.duplicates;
            }
            if (!isValid()) {
                report({}, invalidName);
                ++count.invalid;
            }
            previousCode = parties.text(code);
            previous = number;
        }
        return count;
    };
    using namespace TzncnpjieTRATA;
    const Count documents = look(cnpj, "CNPJ/CPF", "CNPJ/CPF inválido", [&] {
        return CGC_VALIDA(parties.text(cnpj), tpinfOBRIGATORIO, msgSEM_MENSAGEM);
    });
    const Count registrations = look(registration, "I.E.", "I.E. inválido", [&] {
        return IE_VALIDA(parties.text(registration), parties.text(state), tpinfOBRIGATORIO, msgSEM_MENSAGEM);
    });

    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    const auto total = [&](int lines, const char* customers, const char* suppliers, int count) {
        oPRINT.LINHA(lines).COLUNA(oPRINT.COLAUX - oPRINT.COLESQ,
                                   (isCustomers ? customers : suppliers) + TRANSF(count, KCONTADOR));
    };
    total(2, "Total de Clientes Pesquisados....: ", "Fornecedores Pesquisados..........: ",
          int(parties.count()));
    total(2, "CNPJ duplicados..................: ", "CNPJ duplicados...................: ",
          documents.duplicates);
    total(1,
          "CNPJ inválidos...................: ", "CNPJ inválidos....................: ", documents.invalid);
    total(1, "Insc.Est. duplicadas.............: ", "Inscric.Est. duplicadas...........: ",
          registrations.duplicates);
    total(1, "Insc.Est. inválidas..............: ", "Inscric.Est. inválidas............: ",
          registrations.invalid);
    oPRINT.ENCERRA_EMISSAO();
}

static QStringList duplicatesExplanation(const QString& who, const QStringList& codes) {
    return QStringList{"   Nesta opção será verificada a existência de duplicidade",
                       "de CNPJ/CPF e Inscrição Estadual no Cadastro de " + who + ". Se"} +
           codes +
           QStringList{"   Esses códigos serão também validados, conforme as regras definidas",
                       "para cada um dos Estados (IE). Nenhuma correção será aqui efetuada.",
                       "Somente serão apontadas.",
                       "   Para efeito desta validação, não serão considerados CNPJ/CPF/IE",
                       "com ISENTO, ILEGIVEL ou sem esta informacao."};
}

void TckpCONTACLI::CLIENTE_DUPLICIDADEdoCNPJ() {
    REGISTRA("CLIENTE_DUPLICIDADEdoCNPJ");
    if (begin(90,
              duplicatesExplanation(
                  "Clientes",
                  {"encontrada, serão mostrados os códigos dos clientes que tenham a", "duplicidade."}),
              "VERIFICA DUPLICIDADE DE CNPJ/CPF/IE DOS CLIENTES"))
        listDuplicates(CONTACLI.table);
}

void TckpCONTAFOR::FORNECEDOR_DUPLICIDADEdoCNPJ() {
    REGISTRA("FORNECEDOR_DUPLICIDADEdoCNPJ");
    if (begin(88,
              duplicatesExplanation(
                  "Fornecedores",
                  {"encontrada, serão mostrados os códigos dos fornecedores que tenham", "a duplicidade."}),
              "VERIFICA DUPLICIDADE DE CNPJ/CPF/IE DOS FORNECEDORES"))
        listDuplicates(CONTAFOR.table);
}
