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

int orderOfSentRps(int rps) {
    if (rps == 0) return 0;
    const QList<int> orders = ordersOfNote(cadFATURPED, rps, [](const Cursor& order) {
        return order.text("GRANFEPED") == "S" && order.text("EMITENFPED") == "S" &&
               order.text("CONTEUDPED") == "S";
    });
    return orders.isEmpty() ? 0 : std::ranges::min(orders);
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
