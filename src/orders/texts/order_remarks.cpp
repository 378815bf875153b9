#include "orders/texts/order_remarks.h"

#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/code_tables.h"
#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/product_lines.h"
#include "parties/customers.h"

namespace {

QString percent(double rate) {
    return TRANSF(rate, "@T 99.99") + "%";
}

QStringList discountRemarks(const TmanFATURPED& order) {
    QStringList remarks;
    if (order.campVALDESCPED != 0) remarks << "Todal Desconto - R$: " + moneyText(order.campVALDESCPED);
    // The order has one rate. It is told where all goods have it, which those with imported parts may not.
    const auto freeZone = [&](const QString& tax, double rate, double value, const auto& hasRate) {
        if (value == 0) return;
        const bool isCommon = std::ranges::all_of(liveLines(order.KTBPEDPRODUTOS), hasRate);
        const QString shown = rate == FLOAT_ROUND(rate, 0) ? TznOBRVCL::FLOATtoSTR_ESPACOS(rate, 2, 0) + "%"
                                                           : " " + percent(rate);
        remarks << "Desconto de Zona Franca de " + tax + (isCommon ? shown : "") + " -  R$ " +
                       moneyText(value);
    };
    freeZone("ICMS", order.campPERZICMPED, order.campVALZICMPED, [&order](const auto& line) {
        const double base = icmsBase(order, line, {}, line.PEM_VALDCOMPEM), relief = line.PEM_VALZICMPEM;
        return relief == 0 || cents(relief - percentOf(base, order.campPERZICMPED)) == 0;
    });
    freeZone("IPI", order.campPERZIPIPED, order.campVALZIPIPED, [&order](const auto& line) {
        return line.PEM_VALZIPIPEM == 0 || line.PEM_ALIQIPIPEM == order.campPERZIPIPED;
    });
    if ((order.campVALZICMPED != 0 || order.campVALZIPIPED != 0) && !CONTACLI.table.isEmpty("INSCSUFRA"))
        remarks << "Inscrição na SUFRAMA: " + CONTACLI.table.text("INSCSUFRA");
    return remarks;
}

QStringList taxRemarks(const TmanFATURPED& order) {
    QStringList remarks, contributions;
    const auto withheld = [&](const QString& what, double rate, double value) {
        if (value != 0)
            remarks << "[-] RETENÇÃO " + what + " (" + percent(rate) + ") - R$ " + moneyText(value);
    };
    withheld("DO I.R.R.F.", order.ALIQIRFPED, order.VRETIRFPED);
    if (order.VRETPISPED != 0) contributions << "PIS(" + moneyText(order.VRETPISPED) + ")";
    if (order.VRETFINPED != 0) contributions << "COFINS(" + moneyText(order.VRETFINPED) + ")";
    if (order.VRETCSOPED != 0) contributions << "CSLL(" + moneyText(order.VRETCSOPED) + ")";
    withheld(contributions.join('/'), order.ALIQPISPED + order.ALIQFINPED + order.ALIQCSOPED,
             order.VRETPISPED + order.VRETFINPED + order.VRETCSOPED);
    const double pis = order.pisOfImport(), cofins = order.cofinsOfImport(), fee = order.campVALSISCOMP;
    if (pis != 0 || cofins != 0 || fee != 0)
        remarks << "PIS/PASEP(R$" + moneyText(pis) + ")/COFINS(R$" + moneyText(cofins) + ")/SISCOMEX(R$ " +
                       moneyText(fee) + ")";
    withheld("PARA A PREVIDÊNCIA SOCIAL", order.ALIQINSPED, order.VRETINSPED);
    withheld("PARA O I.S.S", order.ALIQISSPED, order.VRETISSPED);
    if (order.campDESRETPED != 0)
        remarks << "RETENÇÃO COM DEVOLUÇÃO FUTURA - R$: " + moneyText(order.campDESRETPED);
    if (order.TRIBTOTPED != 0) remarks << MONTAGEMdoLITERALparaCARGA_TRIBUTARIA(order);
    return remarks;
}

// The currency or index that moves the price of his last service in the order.
QString indexOfContract(const TmanFATURPED& order) {
    const OpenTables tables({&CONTASER.table, &FATURTSE.table});
    if (!tables) return {};
    QStringList billed;
    for (const auto& line : liveLines(order.KTBPEDSERVICOS)) billed << serviceOfItem(line.PEM_CODMATPEM);
    QString index;
    forEachServiceOf(order.campCODCLIPED, [&](const Cursor& service) {
        const QString code = service.text("CODSERCON");
        if (!billed.contains(code) || isBilledElsewhere(service)) return;
        const bool hasOwnPrice = service.number("CUSUNICON") != 0 || !FATURTSE.seek({code});
        index = hasOwnPrice ? service.text("CODMOESER") : FATURTSE.table.text("CODMOETSE");
    });
    return index;
}

// Companies ask for it in the module's settings.
bool tellsOfCorrections() {
    return TiniTRATA(iniFATURAINI).LEITURA_INI("DADOSDAIMPLANTACAO", "AVISOCORRECAO") == "S";
}

QStringList correctionNotice(const TmanFATURPED& order, TrotoriFATURAMENTO origin) {
    if (!tellsOfCorrections()) return {};
    if (ABREFLAG(flg17TEMCORCON) != "S") return {" "};
    if (origin == rotoriGRAVACAO_RPS) noteCorrectionAsTold();
    const QString index = indexOfContract(order);
    return {" ",
            "Neste mês ocorreu a correção anual " + (index.isEmpty() ? "" : "da variação do " + index + " ") +
                "do período.",
            " "};
}

}  // namespace

QStringList PREPARA_OBSERVACOES_AUTOMATICAS(const TmanFATURPED& order, TrotoriFATURAMENTO origin) {
    REGISTRA("PREPARA_OBSERVACOES_AUTOMATICAS");
    QStringList remarks = discountRemarks(order) + taxRemarks(order);
    if (origin == rotoriFORMATAxmlPRODUTO) return remarks;
    const QString ofContracts = DMARQUIVOS.TBARQINS.text("HIST_MAN");
    if (order.isOfContract() && !ofContracts.isEmpty()) remarks << " " << ofContracts;
    remarks << correctionNotice(order, origin);
    if (!order.KHISGERALSER.isEmpty()) remarks << HISTORICO_PREPARA_STRINGtoMATRIZ(order.KHISGERALSER);
    return remarks;
}

void noteCorrectionAsTold() {
    if (tellsOfCorrections() && ABREFLAG(flg17TEMCORCON) == "S") (void)GRAVAFLAG(flg17TEMCORCON, "N");
}

QString MONTAGEMdoLITERALparaCARGA_TRIBUTARIA(const TmanFATURPED& order) {
    if (order.TRIBTOTPED == 0) return {};
    QString text = "Trib.Aprox.(R$)";
    if (order.TRIBFEDPED != 0) text += " Federal: " + moneyText(order.TRIBFEDPED);
    if (order.TRIBESTPED != 0) text += " Estadual: " + moneyText(order.TRIBESTPED);
    if (order.TRIBMUNPED != 0) text += " Municipal: " + moneyText(order.TRIBMUNPED);
    return text + " Total: " + moneyText(order.TRIBTOTPED) + "(" + percent(order.ALIQTOTPED) + ") " +
           TznADM::ADM_TRORIGALIxxx(trcargatriCODIGOtoNOTA_FISCAL, order.ORIGALIPED).toString() + "  " +
           order.CHVIBPTPED;
}
