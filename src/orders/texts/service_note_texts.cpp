#include "orders/texts/service_note_texts.h"

#include "billing_tables/billing_parameters.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/contract_billing/service_items.h"
#include "orders/integration/receivable_plan.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

const Table& customer = DMCONTAS.TBCONTACLI;
const QString kIndent = "     ";
constexpr int kDescriptionWidth = 40, kLineWidth = 80;

struct AddressTexts {
    const char *address, *municipality, *mandatory;
};

bool hasIbgeCode(const QString& city, const QString& state, const AddressTexts& texts) {
    const QString who = "\r\nCliente: " + customer.text("CODIGOCLI");
    if (!VALIDA_MUNICIPIO_ESTADO(city, state, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return APRESENTA_KMENS(KMENS_GERAL + "\r\nSERÁ NECESSÁRIO EFETUAR O CADASTRAMENTO DO MUNICÍPIO DO " +
                               texts.address + " PARA SELECIONAR ESSE CLIENTE." + who);
    if (!CONTAMUN.table.isEmpty("CODIBGEMUN")) return true;
    return APRESENTA_KMENS(
        QString(
            "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O %1 DO CLIENTE.\r\nESTE CAMPO É %2 PARA TODOS OS MUNICÍPIOS CADASTRADOS QUANDO ESTÁ ENQUADRADA NA NFe.")
            .arg(texts.municipality, texts.mandatory) +
        who + "\r\nMunicípio: " + CONTAMUN.table.text("CIDADEMUN"));
}

// How many decimals it is written with: those that it has, of four.
int decimalsOf(double value, int least) {
    int decimals = least;
    while (FLOAT_ROUND(value, decimals) != FLOAT_ROUND(value, 4)) ++decimals;
    return decimals;
}

// Of a building its part is measured, or its area.
QString quantityText(double quantity) {
    return TznOBRVCL::FLOATtoSTR_ESPACOS(quantity, 0, decimalsOf(quantity, 0)).rightJustified(3);
}

// A word or a kilometre may cost a fraction of a cent. Thousands of copies are only worked out from all of
// its decimals.
QString valueColumns(double quantity, double unit, double total) {
    constexpr int width = 17, mostDecimals = 6;
    int decimals = decimalsOf(unit, 2);
    while (decimals < mostDecimals && cents(quantity * FLOAT_ROUND(unit, decimals)) != total) ++decimals;
    const QString price = TRANSF(unit, "@T 999,999,999." + QString(decimals, '9'));
    return price.rightJustified(width) + moneyInColumn(total).rightJustified(width);
}

QStringList summaryOfContract(const TmanFATURPED& order) {
    QString first = customer.text("HISTMANCLI"), second;
    if (first.isEmpty()) {
        first = CONTBHIS_PESQNOME(ABREFLAG(flg32a34CODHISEMP1).toInt());
        second = CONTBHIS_PESQNOME(ABREFLAG(flg54a56CODHISEMP2).toInt());
    }
    if (first.trimmed().isEmpty())
        first = "PRESTAÇÃO DE SERVIÇO REF. AO MÊS " + znGERAL.KSIMBOLOdeCOMPLEMENTACAO;
    const auto described = [&](const QString& text) {
        return SIS_LEFTF(withMonth(text, order.campMESREFFAT), kDescriptionWidth);
    };
    QStringList lines{"  1  " + described(first)};
    if (!second.isEmpty()) lines << kIndent + described(second);
    lines.last() += valueColumns(1, order.campVALCONTPED, order.campVALCONTPED);
    return lines;
}

}  // namespace

namespace TnfIMPRESSAO {

void LE_HISTORICOS_GERAIS(TmanFATURPED& order) {
    TiniTRATA settings(iniFATURAINI);
    order.KHISGERALREC = settings.LEITURA_INI("DADOSDAIMPLANTACAO", "HIST_GERAL");
    order.KHISGERALSER = settings.LEITURA_INI("DADOSDAIMPLANTACAO", "HISTGERSER");
}

bool R04_VALIDACAOdoIBGEdoCLIENTE() {
    return hasIbgeCode(customer.text("CIDADECLI"), customer.text("ESTADOCLI"),
                       {"ENDERECO PRINCIPAL", "MUNICÍPIO", "OBRIGATÓRIO"});
}

bool R04_VALIDACAOdoIBGEdeENTREGA() {
    TmanCONTAEND addresses(DMCONTAS.TBCONTACLI);
    addresses.LEITURAdosENDERECOS();
    const TKTBENDERECO& delivery = addresses.KTBENDERECO(endENTREGA);
    return delivery.END_TIPOEND != "E" ||
           hasIbgeCode(delivery.END_CIDADE, delivery.END_ESTADO,
                       {"ENDEREÇO DE ENTREGA", "MUNICÍPIO DE ENTREGA", "OBRIGATORIO"});
}

QStringList R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(const TmanFATURPED& order) {
    // Kilos have more digits than pieces. All columns stand below each other.
    qsizetype width = 0;
    for (const auto& service : liveLines(order.KTBPEDSERVICOS))
        width = qMax(width, quantityText(service.PEM_QTDITEPEM).size());
    const QString indent(width + 2, ' ');
    QStringList lines;
    for (const auto& service : liveLines(order.KTBPEDSERVICOS)) {
        QStringList description = service.PEM_TBDESCRMATSER;
        description.removeIf(TznOBRVCL::ISSTRSPACE);  // those of contracts may end with blank lines
        QString beginning = quantityText(service.PEM_QTDITEPEM).rightJustified(width) + "  ";
        for (const QString& text : std::as_const(description))
            lines << (std::exchange(beginning, indent) + text)
                         .leftJustified(kIndent.size() + kDescriptionWidth);
        if (description.isEmpty()) continue;
        const QString values =
            valueColumns(service.PEM_QTDITEPEM, priceOfOne(service), service.PEM_VALITEPEM);
        const qsizetype excess = lines.last().size() - kIndent.size() - kDescriptionWidth,
                        blanks = values.size() - values.trimmed().size();
        lines.last() += values.mid(qMin(excess, blanks - 1));
    }
    return lines;
}

QStringList R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(const TmanFATURPED& order) {
    REGISTRA("R04_PREPARA_SERVICOSdaDESCRICAO_GERAL");
    const bool isSummary =
        order.isOfContract() && ABREFLAG(flg76EMPDETSEMP) != "S" && ABREFLAG(flg11DETFATCLI) == "N";
    return isSummary ? summaryOfContract(order) : R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(order);
}

// It may have been postponed in receivables.
static QString dueTextOf(const TmanFATURPED& order, const TKTBFATURA& instalment) {
    const QDate due = agreedDueDate(order, instalment);
    const bool isAsPlanned = due == instalment.PAR_VECTOPAR || due < order.campDATCONTPED;
    return isAsPlanned ? instalment.PAR_VECPARTXT : TznOBRVCL::DTOC(due);
}

QStringList R04_PREPARA_FATURAMENTOdoSERVICO(const TmanFATURPED& order) {
    REGISTRA("R04_PREPARA_FATURAMENTOdoSERVICO");
    QList<std::pair<double, QString>> due;
    double advance = 0, rebate = 0;
    for (const TKTBFATURA& each : order.KTBFATURA) {
        const OwedAtIssue owed = owedAtIssue(order, each);
        rebate += owed.rebate;
        advance += each.PAR_VALLIQPAR - owed.value - owed.rebate;
        if (order.campVALLIQPED == 0 || owed.value != 0) due << std::pair(owed.value, dueTextOf(order, each));
    }
    const QString whole = "VALOR LÍQUIDO: R$ " + moneyText(order.campVALLIQPED);
    QString net = whole;
    for (const auto& [name, value] : {std::pair{"Adiantamento", advance}, {"Abatimento", rebate}})
        if (FLOAT_ROUND(value, 2) != 0) net += QString(" - %1: R$ ").arg(name) + moneyText(value);
    if (due.isEmpty() && !order.KTBFATURA.isEmpty()) return {net};
    if (order.KTBFATURA.size() <= 1 && net == whole)
        return {net + " - Vencimento em: " + due.value(0).second};
    QStringList lines{net + " - com os vencimentos: ", QString()};
    int number = 0;
    for (const auto& [value, day] : std::as_const(due)) {
        const QString item = QString::number(++number) + ") " + moneyText(value) + " em " + day;
        if (lines.last().size() + item.size() > kLineWidth) lines << QString();
        lines.last() += item + "  ";
    }
    return lines;
}

QStringList descriptionOfRps(const TmanFATURPED& order, QStringList services, TrotoriFATURAMENTO origin) {
    const auto addParagraph = [&](const QStringList& paragraph) {
        if (!paragraph.join("").trimmed().isEmpty()) services << " " << paragraph;
    };
    addParagraph(PREPARA_OBSERVACOES_AUTOMATICAS(order, origin));
    QStringList pairs;
    for (qsizetype i = 0; i < order.KTBOBSPEDFISCO.size(); i += 2)
        pairs << asRunningText(order.KTBOBSPEDFISCO.mid(i, 2));
    addParagraph(pairs);
    addParagraph(R04_PREPARA_FATURAMENTOdoSERVICO(order));
    return services;
}

QString descriptionOfRps(TmanFATURPED order, QStringList services, TrotoriFATURAMENTO origin,
                         const CitysText& city) {
    const auto text = [&](bool hasColumns) {
        QStringList lines = descriptionOfRps(order, services, origin);
        if (!hasColumns)
            for (QString& line : lines) line = line.simplified();
        if (!city.hasBlankLines) lines.removeIf([](const QString& line) { return line.trimmed().isEmpty(); });
        return lines.join(city.delimiter);
    };
    if (const QString whole = text(true); whole.size() <= city.longest) return whole;
    for (;;) {
        const QString shortened = text(false);
        QStringList& remarks = order.KTBOBSPEDFISCO;
        QStringList& longer = remarks.size() > services.size() ? remarks : services;
        if (shortened.size() <= city.longest || longer.size() < 2) return shortened.left(city.longest);
        longer.removeLast();
        longer.last() = "...";
    }
}

}  // namespace TnfIMPRESSAO
