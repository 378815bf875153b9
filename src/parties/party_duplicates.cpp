// Who shares a CNPJ, CPF or state registration with whom, and whose are wrong.
#include "framework/codes/registration_numbers.h"
#include "framework/reports/count_lines.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/texts.h"
#include "parties/customers.h"
#include "parties/party_check_up.h"
#include "parties/suppliers.h"

using namespace TzncnpjieTRATA;

// A column of numbers, what its progress and findings are called, and whether the current record's is right.
struct TckpCONTACLIeCONTAFOR::Numbers {
    QString column, progress, repeated, invalid;
    std::function<bool()> isValid;
};

// In the order of the numbers equal ones stand beside each other.
TckpCONTACLIeCONTAFOR::Findings TckpCONTACLIeCONTAFOR::listNumbers(const Register& parties,
                                                                   const Numbers& numbers) {
    Table& table = parties.table;
    const QString code = parties.keyColumns().first(), suffix = code.right(3);
    const auto list = [&](const QString& previous, const QString& finding) {
        oPRINT.LINHA(1)
            .COLUNA(0, previous, 10)
            .COLUNA(2, table.text(code), 10)
            .COLUNA(2, table.text("CGC" + suffix), 14)
            .COLUNA(2, table.text("INSCR" + suffix), 16)
            .COLUNA(2, finding);
    };
    Findings findings;
    if (oPRINT.wasStopped()) return findings;
    QString previousCode, previousNumber;
    TznBARRA bar;
    bar.INICIALIZA(int(table.recordCount()),
                   "Aguarde. " + numbers.progress + " no " + OBTENCAOdoNOMEdoARQUIVO(table) + "...");
    oPRINT.oindauxCRIACAO.CRIACAO_INDICE(table, numbers.column + "+" + code);
    for (bool found = table.first(); found && !bar.RECUPERA_FLAGINTERROMPE(); found = table.next()) {
        bar.SO_CONTA();
        const QString number = table.text(numbers.column);
        if (!EXTRAE_NUMEROS(number).isEmpty() && number == previousNumber) {
            list(previousCode, numbers.repeated);
            ++findings.repeated;
        }
        if (!numbers.isValid()) {
            list({}, numbers.invalid);
            ++findings.invalid;
        }
        previousCode = table.text(code);
        previousNumber = number;
    }
    return findings;
}

void TckpCONTACLIeCONTAFOR::listDuplicates(const Register& parties, const Printout& report) {
    Table& table = parties.table;
    const OpenTables opened(table);
    if (!opened) return;
    oPRINT.run(report, [&] {
        oPRINT.TITESQ_HORA();
        const Position position(table);
        const bool isCustomers = &parties == &CONTACLI;
        const QString suffix = isCustomers ? "CLI" : "FOR";
        const Findings documents = listNumbers(
            parties, {"CGC" + suffix,
                      isCustomers ? "Verificando duplicidade de CNPJ" : "Pesquisando duplicidade de CNPJ/CPF",
                      "CNPJ/CPF em Duplicidade", "CNPJ/CPF inválido", [&] {
                          return CGC_VALIDA(table.text("CGC" + suffix), tpinfOBRIGATORIO, msgSEM_MENSAGEM);
                      }});
        const Findings registrations = listNumbers(
            parties, {"INSCR" + suffix, "Verificando duplicidade de I.Estadual", "I.E. em Duplicidade",
                      "I.E. inválido", [&] {
                          return IE_VALIDA(table.text("INSCR" + suffix), table.text("ESTADO" + suffix),
                                           tpinfOBRIGATORIO, msgSEM_MENSAGEM);
                      }});

        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
        const auto total = [&](int lines, const QString& caption, int count) {
            printCounts(oPRINT, {{lines, caption.leftJustified(isCustomers ? 33 : 34, '.') + ": ", count}});
        };
        const QString registration = isCustomers ? "Insc.Est. " : "Inscric.Est. ";
        total(2, isCustomers ? "Total de Clientes Pesquisados" : "Fornecedores Pesquisados",
              int(table.count()));
        total(1, "CNPJ duplicados", documents.repeated);
        total(1, "CNPJ inválidos", documents.invalid);
        total(1, registration + "duplicadas", registrations.repeated);
        total(1, registration + "inválidas", registrations.invalid);
        return true;
    });
}

static Printout duplicatesReport(const char* title, int width, const char* whose, const QStringList& codes) {
    return {.title = title,
            .width = width,
            .explanation =
                QStringList{"   Nesta opção será verificada a existência de duplicidade",
                            "de CNPJ/CPF e Inscrição Estadual no Cadastro de " + QString(whose) + ". Se"} +
                codes +
                QStringList{"   Esses códigos serão também validados, conforme as regras definidas",
                            "para cada um dos Estados (IE). Nenhuma correção será aqui efetuada.",
                            "Somente serão apontadas.",
                            "   Para efeito desta validação, não serão considerados CNPJ/CPF/IE",
                            "com ISENTO, ILEGIVEL ou sem esta informacao."},
            .headings = {"Codigo 1    Codigo 2    CNPJ/CPF        I.E.              Ocorrencia",
                         "--------    --------    --------        ----              ----------"}};
}

void TckpCONTACLI::CLIENTE_DUPLICIDADEdoCNPJ() {
    REGISTRA("CLIENTE_DUPLICIDADEdoCNPJ");
    listDuplicates(CONTACLI,
                   duplicatesReport(
                       "VERIFICA DUPLICIDADE DE CNPJ/CPF/IE DOS CLIENTES", 90, "Clientes",
                       {"encontrada, serão mostrados os códigos dos clientes que tenham a", "duplicidade."}));
}

void TckpCONTAFOR::FORNECEDOR_DUPLICIDADEdoCNPJ() {
    REGISTRA("FORNECEDOR_DUPLICIDADEdoCNPJ");
    listDuplicates(
        CONTAFOR, duplicatesReport("VERIFICA DUPLICIDADE DE CNPJ/CPF/IE DOS FORNECEDORES", 88, "Fornecedores",
                                   {"encontrada, serão mostrados os códigos dos fornecedores que tenham",
                                    "a duplicidade."}));
}
