#include "einvoice/rps_files/remittance_file.h"

#include "einvoice/rps_files/remittance_layouts.h"
#include "fiscal_files/text_files/file_writer.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"

using namespace TznOBRVCL;

namespace {

// The customers stand on the order's.
Rps rpsOf(TmanFATURPED order) {
    order.campVALSERPED = remittedValue(order);
    if (order.isCancelled()) order.ALIQISSPED = order.VRETISSPED = 0;
    Rps rps = PREPARA_DADOS_COMUNSdaRPS(order);
    using namespace TnfIMPRESSAO;
    LE_HISTORICOS_GERAIS(order);
    rps.KDESCRICAOdosSERVICOS =
        descriptionOfRps(order, R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(order), rotoriGRAVACAO_RPS,
                         {.delimiter = "|", .longest = kLongestDescription});
    return rps;
}

int drawFileNumber() {
    Table& installation = DMARQUIVOS.TBARQINS;
    if (!LOCK_REG(installation)) return 0;
    const int number = installation.integer("ARQRPSINS") + 1;
    installation.set("ARQRPSINS", number);
    installation.post();
    return number;
}

bool markAsSent(const TmanFATURPED& order, int file) {
    Table& orders = DMFATURA.TBFATURPED;
    if (!lockUnchanged(order) || !LOCK_REG(orders)) return false;
    orders.set("ARQRPSPED", file);
    orders.set("DATGRANFE", znGERAL.DATADIA);
    orders.set("GRANFEPED", "S");
    orders.post();
    return true;
}

bool stage(RemittanceContent& content, const QList<TmanFATURPED>& orders) {
    if (content.ARQRPSPED == 0) content.ARQRPSPED = drawFileNumber();
    const auto mark = [&](const TmanFATURPED& order) { return markAsSent(order, content.ARQRPSPED); };
    if (content.ARQRPSPED == 0 || !std::ranges::all_of(orders, mark)) return false;
    for (const TmanFATURPED& order : orders) {
        if (!CONTACLI.DBSEEK(order.campCODCLIPED, msgSEM_MENSAGEM)) return false;
        content.receipts << rpsOf(order);
    }
    return true;
}

}  // namespace

QString RemittanceFile::path() const {
    return GERA_NOMEARQSAIDA({.root = KDRIVEdaREDE,
                              .folder = "RPS",
                              .name = "Arquivo_" + INTtoSTR_ZEROS(ARQRPSPED, 5),
                              .start = DTOC(from),
                              .end = DTOC(to)});
}

double remittedValue(const StoredOrder& order) {
    return order.isCancelled() ? 0 : order.campVALSERPED;
}

RemittanceResult writeRemittance(RemittanceFile& file, const QList<TmanFATURPED>& orders) {
    RemittanceContent content{.city = znGERAL.vtCODIGOdoIBGEdaEMPRESA,
                              .version = znGERAL.KNFEsVersaoAtualCompleto,
                              .issuer = currentIssuer(),
                              .ARQRPSPED = file.ARQRPSPED,
                              .from = file.from,
                              .to = file.to,
                              .time = QTime::currentTime(),
                              .receipts = {}};
    if (!allOrNothing([&] { return stage(content, orders); })) return RemittanceResult::Nothing;
    file.ARQRPSPED = content.ARQRPSPED;

    TaexGRAVAEXTERNO writer(kLongestRemittanceRecord, tamREGVARIAVEL);
    for (const fixed::Record& record : recordsOf(content)) writer.INCLUI_REG(record);
    return writer.GRAVA_ARQUIVO_EXTERNO(file.path(), tipSEMFIMARQUIVO) ? RemittanceResult::Written
                                                                       : RemittanceResult::OnlyMarked;
}
