#include "upgrades/check_ups/rps_file_check.h"

#include "einvoice/rps_files/note_listing.h"
#include "fiscal_files/text_files/file_reader.h"
#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"

namespace {

struct Findings {
    QString registration;
    std::optional<double> trailerTotal;
    Totals receipts;
};

Findings listReceipts(TznPRINT& print, const QStringList& lines) {
    Findings found;
    TznBARRA bar;
    bar.INICIALIZA(int(lines.size()), "Aguarde. Lendo as Notas Fiscais emitidas...");
    for (const QString& line : lines) {
        bar.SO_CONTA();
        const FixedLine at{line};
        if (line.startsWith('1')) found.registration = at.text(5, 8);
        if (line.startsWith('9')) found.trailerTotal = at.cents(9);
        if (!line.startsWith('2')) continue;
        const ReturnedNote receipt{
            at.integer(18, 6), {0, {}, at.day(24), {}}, at.text(108, 40), at.cents(33)};
        listNote(print, orderOfSentRps(receipt), receipt).COLUNA(2, "Considerado");
        found.receipts.add({*receipt.KVALSERPED});
    }
    return found;
}

void printFindings(TznPRINT& print, const Findings& found, const TmanZUNOPLAY& file) {
    print.LINHA(2).COLUNA(0, "Nome do arquivo Lido: " + file.KNOMEdoARQUIVOaSERLIDO);
    const QString own = DMARQUIVOS.TBEMPREINS.text("CCMINS");
    if (found.registration != own) {
        print.LINHA(2).COLUNA(5, "ARQUIVO REMESSA DE NOTAS FISCAIS NÃO PERTENCE A EMPRESA EM PROCESSAMENTO.");
        print.LINHA(1).COLUNA(10, "CCM da empresa: " + own);
        print.LINHA(1).COLUNA(10, "CCM do arquivo: " + found.registration);
    }
    if (!found.trailerTotal)
        print.LINHA(2).COLUNA(5, "ARQUIVO REMESSA DE NOTAS FISCAIS SEM REGISTRO RODAPÉ (9).");

    const double total = FLOAT_ROUND(found.receipts[0], 2), informed = found.trailerTotal.value_or(0);
    print.LINHA(2).COLUNA(5, total == informed
                                 ? "VALOR TOTAL DOS SERVIÇOS CONTIDO NO ARQUIVO BATE COM O RODAPÉ."
                                 : "VALOR TOTAL DOS SERVIÇOS CONTIDO NO ARQUIVO NÃO BATE COM O RODAPÉ.");
    print.LINHA(1).COLUNA(10, "  Total apurado: ").COLUNA(0, total, "@E 999,999,999.99");
    print.LINHA(1).COLUNA(10, "Total no Rodapé: ").COLUNA(0, informed, "@E 999,999,999.99");

    const qsizetype lines = file.oSTRDADOS.size();
    print.LINHA(3).COLUNA(19, QString("  Total de Registros Lidos: %1").arg(lines));
    print.LINHA(1).COLUNA(19, QString("Notas Fiscais Consideradas: %1").arg(found.receipts.count));
    print.LINHA(1).COLUNA(19, QString("     Registros de Controle: %1").arg(lines - found.receipts.count));
    print.LINHA(2).COLUNA(19, "   Total de notas emitidas: ").COLUNA(0, total, "@E 99,999,999,999.99");
}

}  // namespace

void CKP_REMESSAdeRPS() {
    REGISTRA("=1=>CKP_REMESSAdeRPS");
    const OpenTables tables(Tables{&DMARQUIVOS.TBEMPREINS, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE});
    if (!tables) return;
    TznPRINT print;
    const Printout printout{
        .title = "VALIDAÇÃO DA REMESSA COM RPSs",
        .width = kWidthOfNoteListing,
        .explanation = {"   Esta função irá ler um Arquivo com as Notas Fiscais emitidas pela",
                        "empresa: os recibos (RPS) gerados pelo Sistema de Faturamento para",
                        "envio a Prefeitura do Município de São Paulo.",
                        "   Os registros lidos serão listados e totalizados em um relatório."},
        .headings = headingsOfNoteListing()};
    print.run(printout, [&] {
        TmanZUNOPLAY file;
        if (!chooseAndRead(file)) return false;
        if (!file.oSTRDADOS.first().startsWith('1'))
            return APRESENTA_KMENS(
                "ARQUIVO REMESSA DE NOTAS FISCAIS SEM REGISTRO TIPO 1 - CABEÇALHO.\r\nNÃO PODE SER LIDO.");
        print.TITESQ_HORA();
        printFindings(print, listReceipts(print, file.oSTRDADOS), file);
        return true;
    });
}
