// Issued notes for the logistics system WebSupply: records of 700 characters.
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/exports/note_selection.h"
#include "fiscal_files/text_files/file_writer.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/reports/report.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/file_names.h"
#include "framework/tables/table_groups.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/order_scan.h"
#include "orders/record/order_flags.h"
#include "orders/usual_ranges.h"
#include "platform/files/stored_path.h"

using fixed::blanks;
using fixed::text;

namespace {

struct TFRMAEXGRAVAWEBSUPPLY : SelectionForm {
    TFRMAEXGRAVAWEBSUPPLY() : SelectionForm("Gravação de Integração com WebSupply") {}

    DateRange& period = dates(rangeOfIssueDays({}));
    NumberRange& notes = numbers(rangeOfNoteNumbers(), KDIGITOSdoNUMEROdaNOTA);

    // The file can't say that a note is cancelled, or that its goods have come in: they would be delivered.
    bool takes(const Table& order) const {
        return order.text("SITUAPED") == "S" && order.text("EMITENFPED") == "S" &&
               ABREFLAG(order, flg07TIPONFPED) != "E" && notes.contains(order.integer("NUMNFPED")) &&
               CONTACLI.seek({order.text("CODCLIPED")});
    }
};

fixed::Field companyField() {
    return text("CNPJ da empresa", 15, DMARQUIVOS.TBEMPREINS.text("CGCINS"));
}

fixed::Record headerRecord() {
    return {text("Tipo", 2, "HA"), companyField(), fixed::date("Data", znGERAL.DATADIA),
            fixed::number("Remessa", 6, 1), blanks(663)};
}

fixed::Record noteRecord(const Table& order, const Table& customer) {
    return {text("Tipo", 2, "HN"),
            companyField(),
            fixed::number("Zeros", 4, 0),
            fixed::number("Nota", 6, order.integer("NUMNFPED")),
            text("Série", 3, order.text("SERIEPED")),
            text("CNPJ do cliente", 15, customer.text("CGCCLI")),
            fixed::date("Emissão", order.date("DATCONTPED"), "ddMMyy"),
            fixed::date("Saída", order.date("DSAIMERPED"), "ddMMyy"),
            text("CNPJ da entrega", 15, customer.text("CGCCLI")),
            text("Razão social", 40, customer.text("RAZSOCCLI")),
            text("Endereço", 60, customer.text("ENDERECLI")),
            blanks(8),
            text("Bairro", 60, customer.text("BAIRROCLI")),
            text("Município", 60, customer.text("CIDADECLI")),
            text("Estado", 2, customer.text("ESTADOCLI")),
            fixed::digits("CEP", 8, TRATAMENTOdeCEP(cepTRCEP9toCEP8, customer.text("CEPCLI"), {})),
            fixed::number("Zeros", 9, 0),
            text("Pedido de compra", 15, order.text("NUMPCOPED")),
            text("Cliente", 15, customer.text("CODIGOCLI")),
            blanks(345)};
}

fixed::Record trailerRecord(int notes, double total) {
    return {text("Tipo", 2, "TA"), fixed::number("Notas", 6, notes), fixed::amount("Valor", 15, 2, total),
            blanks(671)};
}

bool isWanted(const QString& path) {
    return SIM_NAO(
        "   Esta função irá possibilitar a gravação de um Arquivo com Pedidos,\r\n"
        "que já foram emitidos, para que possa ser utilizado pelo sistema de\r\n"
        "logística e distribuição de mercadorias WEBSUPPLY.\r\n"
        "   Para esta gravação poderá ser fornecido, um intervalo de datas da\r\n"
        "emissão das Notas fiscais ou Número da Nota fiscal. Se nada for informado\r\n"
        "será considerado todo o Cadastro de Pedidos de Vendas.\r\n"
        "   O Arquivo gerado possui um LayOut próprio, tendo sido customizado para essa\r\n"
        "empresa.\r\nArquivo a ser gerado: " +
            path,
        "N_Confirma Gravação de Pedidos ?");
}

void AEX_MESMOGRAVAWEBSUPPLY() {
    REGISTRA("AEX_MESMOGRAVAWEBSUPPLY");
    const QString path = ARQUIVO_AJUSTEdoNOMEcomCURINGA(files::absolutePath("WEBSUPPLYDDMMAA"));
    TFRMAEXGRAVAWEBSUPPLY form;
    if (!isWanted(path) || !form.exec()) return;

    TaexGRAVAEXTERNO file(700, tamREGFIXO);
    const auto add = [&file](fixed::Record record) {
        file.INCLUI_REG(record << fixed::number("Sequência", 6, file.KTOTALdeREGISTROS_GRAVADOS() + 1));
    };
    int written = 0;
    double total = 0;
    add(headerRecord());
    OrdersOfPeriod orders(form.period.from, within("DATCONTPED", form.period));
    const bool isRead = forEachOrder(orders, [&](Table& order) {
        if (!form.takes(order)) return;
        add(noteRecord(order, CONTACLI.table));
        total = cents(total + order.number("VALCONTPED"));
        ++written;
    });
    if (!isRead) return;
    add(trailerRecord(written, total));
    if (written > 0 && !file.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO)) return;

    const int read = orders.all();
    const QStringList summary{
        counted("Total de Pedidos Pesquisados: ", read),
        counted("Total de Pedidos não Selecionados: ", read - written),
        counted("Total de Pedidos gravados: ", written),
        written > 0 ? "Arquivo: " + path
                    : "Atenção: Não foram encontrados\r\n pedidos disponíveis no período\r\n solicitado."};
    TznOBRVCL::MENSAGEM(summary.join("\r\n"), written > 0 ? somSUCESSO : somERRO,
                        "Gravação de Pedidos concluída");
}

}  // namespace

void AEX_GRAVAWEBSUPPLY() {
    REGISTRA("=1=>AEX_GRAVAWEBSUPPLY");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS)) return;
    const OpenTables tables(FATURPED_ARQUIVOS() +
                            Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &CONTACLI.table});
    if (tables) AEX_MESMOGRAVAWEBSUPPLY();
}
