#include "einvoice/rps_files/note_listing.h"

#include "fiscal_files/text_files/file_reader.h"
#include "framework/reports/text_report.h"
#include "framework/text/conversions.h"
#include "orders/record/orders_of_note.h"
#include "platform/tables/table.h"

bool chooseAndRead(TmanZUNOPLAY& file) {
    return file.PEDE_NOMdoARQUIVO_EXTERNO(arqtipoTXT, "Selecione o arquivo a ser lido") &&
           file.INICIA_LEITURAsemMODELOdeLAYOUT();
}

int orderOfSentRps(const ReturnedNote& note) {
    enum Fit { HasAnother, Waits, HasThis };
    std::pair<Fit, int> best{};  // and the order's number: the latest of those that fit alike
    if (note.rps == 0) return 0;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const bool isFound = best.second != 0;
        ordersOfNote(table, note.rps, [&](const Cursor& order) {
            const bool isSent = order.text("GRANFEPED") == "S" && order.text("EMITENFPED") == "S" &&
                                order.text("CONTEUDPED") == "S";
            const int held = order.integer("NUMNFEPED");
            // Both may begin at 1 again each year.
            const QDate issued = order.date("DATEMINFE"), day = note.nfse.date;
            const bool isOfYear = issued.isNull() || day.isNull() || issued.year() == day.year();
            const Fit fit = held == 0 ? Waits : held == note.nfse.number && isOfYear ? HasThis : HasAnother;
            // The history has the RPS of former series, too: another note there is another one's. The same
            // one may come again after a new series has begun.
            const QString& code = note.nfse.verificationCode;  // not all cities send it
            const bool isSame = fit == HasThis && (code.isEmpty() || order.text("CODVERNFEP") == code);
            const bool mayBeIt =
                isSent && (table == cadFATURPED || isSame || (!isFound && fit != HasAnother));
            if (mayBeIt) best = std::max(best, {fit, order.integer("NUMEROPED")});
            return mayBeIt;
        });
    }
    return best.second;
}

QStringList headingsOfNoteListing() {
    return {
        " No. do  No. do   No. da  Código de    Data da",
        " Pedido  R.P.S.    NFeS   Verificação  Emissão   Valor do Serviço  Razão Social                              Obs.:",
        " ------  ------   ------  -----------  -------   ----------------  ------------                              -----"};
}

TznPRINT& listNote(TznPRINT& print, int order, const ReturnedNote& note) {
    using TznOBRVCL::INTtoSTR_ESPACOS;
    return print.LINHA(1)
        .COLUNA(0, INTtoSTR_ESPACOS(order, 7))
        .COLUNA(2, INTtoSTR_ESPACOS(note.rps, 6))
        .COLUNA(1, INTtoSTR_ESPACOS(note.nfse.number, 8))
        .COLUNA(3, note.nfse.verificationCode, 9)
        .COLUNA(1, note.nfse.date)
        .COLUNA(1, note.KVALSERPED.value_or(0), "@E 99,999,999,999.99")
        .COLUNA(2, note.KNOMECLI, 40);
}
