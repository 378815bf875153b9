#include "fiscal_files/sintegra/sintegra_report.h"

#include "framework/codes/registration_numbers.h"
#include "framework/reports/report_totals.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"

using namespace TzncnpjieTRATA;
using TznOBRVCL::DTOC;

static QString money(double value) {
    return numberInColumn(value, "@E 999,999,999.99");
}

void SintegraReport::run(const QString& month, const std::function<bool()>& work) {
    const Printout printout{
        .title = "GRAVAÇÃO ARQUIVO SINTEGRA - CONVÊNIO ICMS 57/95",
        .width = 90,
        .explanation = {"   Esta função, irá efetuar a gravação de um arquivo que conterá os",
                        "Documentos Fiscais cadastrados no sistema, no formato do SINTEGRA,",
                        "de acordo com os Convênios e CATs citadas no Help do sistema.",
                        "   O intervalo a ser selecionado, e outras informações de como será",
                        "a gravação deverão ser dadas a seguir.",
                        "A geração deste arquivo está em conformidade com a legislação:",
                        "   - Convênio ICMS 57/95 de 30/06/1995", "   - CAT 32/96 de 28/03/1996",
                        "   - Convênio ICMS 31/99 de 02/08/1999", "   - CAT 04/00 de 17/01/2000",
                        "   - Convênio ICMS 69/02 de 05/07/2002", "   - CAT 92/02 de 30/12/2002",
                        "Atualizado até a versão 5.2.11 do Validador SINTEGRA de 10/2011",
                        "Mês em Processamento: " + month},
        .headings = {
            "Tipo/No.   Cance-    Data            Valor    Cliente/                              Modelo",
            "documento  lado ?  Contábil        contábil  Fornecedor   CFOP            C.N.P.J.  /Série",
            "---------  ------  --------        --------  ----------   ----            --------  ------"}};
    oPRINT.run(printout, [&] {
        oPRINT.TITESQ_HORA();
        return work();
    });
}

void SintegraReport::LISTA_DOCUMENTO_GRAVADO(const FiscalDocument& document) {
    oPRINT.LINHA(1)
        .COLUNA(0, QString::fromLatin1(fixed::digits("Número", 6, document.number).text))
        .COLUNA(2, document.direction, 1)
        .COLUNA(4, cancellationMark(document.situation))
        .COLUNA(4, document.day)
        .COLUNA(1, money(document.total))
        .COLUNA(2, document.partyCode, 10)
        .COLUNA(2, document.CODFISORI(), 5)
        .COLUNA(2, CGC_EDITA(document.party.campCGCCPFAFI), 18)
        .COLUNA(2, fileModelOf(document.species) + "/" + document.series);
}

void SintegraReport::printOptions(const SintegraOptions& options) {
    const auto answer = [](bool isOn) { return QString(isOn ? "Sim" : "Não"); };
    print(2, "Período de Abrangência das informações..........: " + DTOC(options.period.first) + " até " +
                 DTOC(options.period.last));
    print(1, "Código identificação da Natureza operações......: " + options.nature);
    print(1, "Código da finalidade do arquivo gerado..........: " + options.purpose);
    print(1, "Código do Convênio (Identificado pelo sistema)..: " + QString::number(options.CONVENIO()) +
                 " [veja códigos abaixo]");
    print(1, "Grava individual por estado de origem/destino ?.: " + answer(options.isPerState));
    print(1, "Lista os documentos selecionados para gravação ?: " + answer(options.listsDocuments));
    print(1, "Grava os Registros 51 (IPI) ?...................: " + answer(options.has51));
    print(1, "Grava os Registros 53 (S.T.) ?..................: " + answer(options.has53));
    print(1, "Grava os Registros 54 (Produtos) ?..............: " + answer(options.has54));
    print(2, "Códigos possíveis para o Convênio que é identificado pelo período selecionado:");
    print(1, "   - Convênio 1: documentos até 31/12/2002");
    print(1, "   - Convênio 2: documentos entre 01/01/2003 até 31/12/2003");
    print(1, "   - Convênio 3: documentos após 01/01/2004");
}

void SintegraReport::printCounts(const SintegraCounts& counts) {
    const auto figure = [](int count) { return numberInColumn(count, "999,999"); };
    print(2, "Total de documentos Pesquisados.................: " + figure(counts.KDOCTOLIDOS));
    print(1, "Total de Documentos não considerados............: " +
                 figure(counts.KDOCTOnaoTRATADO + counts.KDOCTOsemESTADO + counts.KDOCTOforaPERIODO));
    print(1, "   - Modelo de Documento Não tratado............: " + figure(counts.KDOCTOnaoTRATADO));
    print(1, "   - Documentos com Estado em branco............: " + figure(counts.KDOCTOsemESTADO));
    print(1, "   - Documentos fora do período solicitado......: " + figure(counts.KDOCTOforaPERIODO));
    print(1, "Total de documentos gravados....................: " + figure(counts.KDOCTOGRAVADOS));
}

void SintegraReport::printCompany() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    print(2, "Razão Social da empresa: " + znGERAL.KRAZAOSOCIAL);
    print(1, "C.N.P.J................: " + CGC_EDITA(company.text("CGCINS")));
    oPRINT.COLUNA(5, "Inscrição Estadual: " +
                         IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"), deftamTAMANHO_FIXO));
    print(1, "Endereço da Empresa....: " + PREP_ENDERECO_EMPRESA(prependEMPRESA));
    print(1, company.text("CIDADEINS") + " - " + company.text("ESTADOINS") + " - " + company.text("CEPINS") +
                 " - Telefone: " + company.text("TELEMPINS"));
}

void SintegraReport::printSums(const SintegraFile& file) {
    print(2, "Totais por:    Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Tipo  Geral");
    print(1, "Tipo Registro    10    11    50    51    53    54    61    70    74    75    90");
    print(1, SPACE(13));
    for (const int type : {10, 11, 50, 51, 53, 54, 61, 70, 74, 75, 90})
        oPRINT.COLUNA(1, numberInColumn(file.count(type), "99999"));
    oPRINT.COLUNA(1, numberInColumn(file.KTOTGRAVADOS(), "999999"));

    print(2, "                              --------- I.C.M.S. --------      --------- I.P.I. ----------");
    print(1, "           Total da Nota      Base cálculo        Imposto      Base cálculo        Imposto");
    const auto amounts = [](const SintegraFile::Sums& sums) {
        return " " + money(sums.total) + SPACE(4) + money(sums.icmsBase) + " " + money(sums.icms) + SPACE(4) +
               money(sums.ipiBase) + " " + money(sums.ipi);
    };
    print(2, "Entradas:" + amounts(file.entries));
    print(1, "  Saídas:" + amounts(file.exits));

    print(2, "Total de quantidade de produto movimentado - Registro 54: ");
    oPRINT.LINHA(1).COLUNA(10, "Entrada: " + numberInColumn(file.entries.quantity, "@E 999,999,999.999"));
    oPRINT.LINHA(1).COLUNA(10, "  Saída: " + numberInColumn(file.exits.quantity, "@E 999,999,999.999"));
}

void SintegraReport::IMPRIME_TOTAISdoPROCESSAMENTO(const QString& outcome, const SintegraOptions& options,
                                                   const SintegraCounts& counts, const SintegraFile& file) {
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    print(2, outcome);
    printOptions(options);
    printCounts(counts);
    if (file.count(50) == 0)
        oPRINT.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(
            2, "*****  Nenhum Documento Fiscal foi gravado neste processamento *****");
    printCompany();
    printSums(file);
}
