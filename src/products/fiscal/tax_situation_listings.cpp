#include "products/fiscal/tax_situation_listings.h"

#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/registers/listing.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "products/fiscal/simples_situations.h"

// Prints all rows; `subject` is what the progress window says that they are.
template <class Rows, class PrintRow>
static void printRows(Listing listing, const char* subject, const Rows& rows, PrintRow printRow) {
    listing.explanation = {"   Esta função irá emitir a tabela de códigos que o sistema utiliza.",
                           "   Esta tabela é interna do sistema e não pode ser mantida pelo",
                           "usuário. Se for encontrada alguma irregularidade nos códigos,",
                           "favor comunicar ao fornecedor do sistema."};
    const QString progress = QString("Aguarde. Imprimindo a Listagem de Códigos ") + subject + "...";
    listing.print(int(rows.size()), progress, [&](TznPRINT& print) {
        for (const auto& row : rows) {
            if (print.INTERROMPE_EMISSAO()) break;
            printRow(print, row);
            ++print.KREGLISTADOS;
        }
    });
}

static QString directionText(QStringView direction) {
    return TznADM::ADM_TRTIPONFxxx(trtipntCODIGOZUNOtoTEXTO, direction.toString()).toString();
}

void TBCSTIPI_LISTA() {
    REGISTRA("=1=>TBCSTIPI_LISTA");
    printRows(
        {.title = "TABELA DE SITUAÇÃO TRIBUTÁRIA DO IPI",
         .width = 83,
         .headings = {"Código  Descrição da Situação Tributária        Origem  Contrapartida Tributação",
                      "------  --------------------------------        ------  ------------- ----------"},
         .total = "Total de CSTs: "},
        "da Situação Tributário do IPI", KTBCSTIPI, [](TznPRINT& print, const IpiSituation& row) {
            print.LINHA(1)
                .COLUNA(2, row.code.toString(), 2)
                .COLUNA(4, row.description.toString(), 40)
                .COLUNA(0, directionText(row.direction), 10)
                .COLUNA(3, row.counterpart.toString(), 2)
                .COLUNA(7, row.bookClass.toString());
        });
}

void TBCSTPISCOFINS_LISTA() {
    REGISTRA("=1=>TBCSTPISCOFINS_LISTA");
    const QString gap(59, ' ');
    const auto footnote = [](TznPRINT& print) {
        print.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(
            2,
            "(*) Neste caso depende da alíquota utilizada - Se Zero: Isento; Diferente de Zero: Tributada");
    };
    printRows({.title = "TABELA DE SITUAÇÃO TRIBUTÁRIA DO PIS/COFINS",
               .width = 120,
               .headings = {"Código  Descrição da Situação Tributária" + gap + "Origem     Tributação",
                            "------  --------------------------------" + gap + "------     ----------"},
               .total = "Total de CSTs: ",
               .end = footnote},
              "da Situação Tributário do PIS/COFINS", KTBCSTPISCOFINS,
              [](TznPRINT& print, const PisCofinsSituation& row) {
                  print.LINHA(1)
                      .COLUNA(2, row.code.toString(), 2)
                      .COLUNA(4, row.description.toString(), 90)
                      .COLUNA(1, directionText(row.direction), 10)
                      .COLUNA(1, row.taxation.toString());
              });
}

void TBBCPISCOFINS_LISTA() {
    REGISTRA("=1=>TBBCPISCOFINS_LISTA");
    const QString gap(31, ' ');
    const auto footnotes = [](TznPRINT& print) {
        print.LINHA(2).COLUNA(0, "(x.) Código de entrada de qualquer origem: 1, 2 ou 3.");
        print.LINHA(1).COLUNA(0, "(--) Código que não depende do CFOP.");
    };
    printRows({.title = "TABELA DE BASE DE CÁLCULO DO CRÉDITO DO PIS/COFINS",
               .width = 130,
               .headings = {"Código  Descrição da Base de Cálculo do Crédito" + gap + "CFOPs",
                            "------  ---------------------------------------" + gap + "-----"},
               .leftTitle = "Tabela 4.3.7 do EFD Contribuições",
               .total = "Total de códigos: ",
               .end = footnotes},
              "de Base de Cálculo do Crédito do PIS/COFINS", KTBBCPISCOFINS,
              [](TznPRINT& print, const CreditBase& row) {
                  const QString endings = row.cfopEndings.toString();
                  print.LINHA(1)
                      .COLUNA(2, row.code.toString(), 2)
                      .COLUNA(4, row.description.toString(), 70)
                      .COLUNA(0, endings.isEmpty() ? QString("--") : "x." + endings);
              });
}

void TBCSOSN_LISTA() {
    REGISTRA("=1=>TBCSOSN_LISTA");
    const QString gap(55, ' ');
    printRows({.title = "TABELA DE SITUAÇÃO DA OPERAÇÃO NO SIMPLES NACIONAL",
               .headings = {"Código  Descrição" + gap + "Crédito?", "------  ---------" + gap + "--------"},
               .total = "Total de CSTs: "},
              "da Situação da Operação no SN", KTBCSOSN, [](TznPRINT& print, const SimplesSituation& row) {
                  print.LINHA(1)
                      .COLUNA(1, row.code.toString(), 3)
                      .COLUNA(4, row.description.toString(), 67)
                      .COLUNA(1, row.givesCredit ? "Sim" : "Não");
              });
}
