// The groups 4.3: notes of goods and of services, and their items.
#include "billing_tables/carriers.h"
#include "fiscal_books/books/document.h"
#include "fiscal_books/books/month_book.h"
#include "fiscal_books/books/shares.h"
#include "fiscal_files/in86/groups.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/fiscal_book.h"
#include "orders/order_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/record/order_stages.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/ncm.h"

using namespace fixed;

namespace {

Field money(const char* name, double value) {
    return amount(name, 17, 2, value);
}

// The notes of the period, cancelled ones too, with this content: "M" goods, "S" services. Those with both
// stand among either, those within a contract's note nowhere.
In86Tally forEachNote(In86Run& run, const char* content, const std::function<void(const Table&)>& use) {
    In86Tally tally;
    OrdersOfPeriod orders({}, {"DATCONTPED", run.period.first, run.period.last});
    run.isStopped = !forEachOrder(orders, [&](const Table& order) {
        const bool isSelected = order.text("SITUAPED") != "N" && order.text("EMITENFPED") != "M" &&
                                QStringList{content, "A"}.contains(order.text("CONTEUDPED"));
        if (tally.takes(isSelected, order.number("VALCONTPED"))) use(order);
    });
    tally.KTOTREGLIDOS = orders.all();
    return tally;
}

void reportOrders(In86File& file, const In86Tally& tally) {
    file.reportCount("Total de Pedidos Pesquisados.......: ", tally.KTOTREGLIDOS);
    file.reportCount("Total de Pedidos Não selecionados..: ", tally.KTOTREGDESPREZADOS());
}

void reportItems(In86File& file, const In86Tally& tally, const char* written) {
    reportOrders(file, tally);
    file.reportCount("Total de Pedidos Selecionados......: ", tally.KTOTREGSEL);
    file.reportWritten(written);
    file.reportAmount("Valor Total das Notas acumulado....: ", tally.KTOTVALTOTAL);
}

QString participantOf(const Table& order, CitedCodes& cited) {
    const QString code = order.text("CODCLIPED");
    Table& customers = DMCONTAS.TBCONTACLI;
    return customers.isOpen() && seekByKey(customers, {code})
               ? cited.customerThen(customerOfNote(order, customers, false))
               : cited.INCLUI_AUXILIAR_491(code, In86Party::CLIENTE);
}

// Goods

Record goodsNoteKey(const Table& order) {
    return {text("Indicador do Movimento", 1, ABREFLAG(order, flg07TIPONFPED)),
            text("Modelo", 2, fileModelOf(order.text("ESPECIEPED"))),
            text("Série", 5, order.text("SERIEPED")), number("Número", 9, order.integer("NUMNFPED")),
            date("Data de Emissão", order.date("DATCONTPED"))};
}

Record goodsNote(const Table& order, CitedCodes& cited) {
    const QStringList remarks =
        FATUROPE_LEITEM({order.integer("NUMEROPED"), opeOBSERVACAOdoFISCO}, order.integer("TOTHISTPED"));
    return goodsNoteKey(order) +
           Record{text("Participante", 14, participantOf(order, cited)),
                  date("Data de Saída", order.date("DSAIMERPED")),
                  money("Valor das Mercadorias", valueOfGoods(order)),
                  money("Desconto", order.number("VALDESCPED")),
                  money("Frete", order.number("VALFREPED")),
                  money("Seguro", order.number("VALSEGPED")),
                  money("Outras Despesas", otherExpensesOf(order)),
                  money("IPI", order.number("VALIPIPED")),
                  money("ICMS Substituição", order.number("VALSTRPED")),
                  money("Valor Total", order.number("VALCONTPED")),
                  blanks(14 + 15),
                  text("Transportador", 14,
                       cited.INCLUI_AUXILIAR_491(order.text("CODTRANPED"), In86Party::TRANSPORTADORA)),
                  number("Quantidade de Volumes", 17, order.integer("PACQTDEPED")),
                  text("Espécie de Volumes", 10, order.text("PACESPEPED")),
                  amount("Peso Bruto", 17, 3, order.number("PESOBRUPED")),
                  amount("Peso Líquido", 17, 3, order.number("PESOLIQPED")),
                  text("Modalidade do Frete", 3,
                       TRCODFRETxxx(trfreCODIGOZUNOtoLITERAL, ABREFLAG(order, flg04CODFRETPED)).toString()),
                  text("Identificação do Veículo", 15, order.text("PLACAPED")),
                  text("Cancelamento", 1, cancellationMark(order.text("SITUAPED"))),
                  text("Tipo de Fatura", 1, order.date("DATCONTPED") == order.date("VECTOPED") ? "1" : "2"),
                  text("Observação", 45, remarks.value(0)),
                  blanks(50 + 2 + 5),
                  number("Reservado", 9 + 8, 0),
                  blanks(14)};
}

// `untaxed` is the indicator of a tax that the item does not have.
Record goodsItem(const TTKTBPEMSERePRO& item, int place, const char* untaxed) {
    const auto indicator = [&](double base, double tax) { return base != 0 || tax != 0 ? "1" : untaxed; };
    return {number("Número do Item", 3, place),
            text("Código da Mercadoria", 20, item.PEM_CODMATPEM),
            text("Descrição", 45, item.PEM_TBDESCRMATSER.value(0)),
            text("Código Fiscal", 4, EXTRAE_NUMEROS(item.PEM_CODFISPEM)),
            blanks(6),
            text("Classificação Fiscal", 8, CODIGOncmZUNOtoFISCAL(item.PEM_CODNCMPEM)),
            amount("Quantidade", 17, 3, item.PEM_QTDITEPEM),
            text("Unidade", 3, item.PEM_CODUNIPEM),
            amount("Valor Unitário", 17, 4, priceOfOne(item)),
            money("Valor Total", item.PEM_VALITEPEM),
            money("Desconto", item.PEM_VALDESCPEM),
            text("Tributação do IPI", 1, indicator(item.PEM_INCIPIPEM, item.PEM_VALIPIPEM)),
            amount("Alíquota do IPI", 5, 2, item.PEM_ALIQIPIPEM),
            money("Base do IPI", item.PEM_INCIPIPEM),
            money("Valor do IPI", item.PEM_VALIPIPEM),
            text("Situação Tributária Estadual", 3, item.PEM_CSTICMPEM),
            text("Tributação do ICMS", 1, indicator(item.PEM_INCICMPEM, item.PEM_VALICMPEM)),
            amount("Alíquota do ICMS", 5, 2, item.PEM_ALIQICMPEM_AliquotaPropria),
            money("Base do ICMS", item.PEM_INCICMPEM),
            money("Valor do ICMS", item.PEM_VALICMPEM),
            money("Base da Substituição", item.PEM_INCSTRPEM),
            money("Valor da Substituição", item.PEM_VALSTRPEM),
            text("Movimentação Física", 1, "S"),
            text("Situação Tributária do IPI", 2, item.PEM_CSTIPIPEM)};
}

// Services

struct ServiceItem {
    QString code, description;
    double value, issBase, iss;
};

struct ServiceNote {
    QString series;
    qint64 number;
    QDate day;
    QString participant, situation;
    double value, discount, irrfRate, irrfBase, irrf, issRate;
    QList<ServiceItem> items;
};

void addServiceNote(In86Run& run, const ServiceNote& note) {
    const Record key{text("Série", 5, note.series), number("Número", 9, note.number),
                     date("Data de Emissão", note.day)};
    run.serviceNotes.emplace(
        note.number,
        key + Record{text("Participante", 14, note.participant), money("Valor dos Serviços", note.value),
                     money("Desconto", note.discount), amount("Alíquota do IRRF", 5, 2, note.irrfRate),
                     money("Base do IRRF", note.irrfBase), money("Valor do IRRF", note.irrf),
                     text("Cancelamento", 1, cancellationMark(note.situation))});
    int place = 0;
    for (const ServiceItem& item : note.items) {
        ++place;
        run.serviceItems.emplace(
            std::pair(note.number, place),
            key + Record{number("Número do Item", 3, place), text("Código do Serviço", 20, item.code),
                         text("Descrição", 45, item.description), money("Valor do Serviço", item.value),
                         money("Desconto", 0), amount("Alíquota do ISS", 5, 2, note.issRate),
                         money("Base do ISS", item.issBase), money("Valor do ISS", item.iss)});
        run.cited.INCLUI_AUXILIAR_495(item.code, In86Item::SERVICO);
    }
}

// An order has its ISS as a whole: the items share it.
QList<ServiceItem> serviceItemsOf(const Table& order) {
    const auto [base, iss] = issDueOf(order);
    const TKTBPEMSERePRO lines = FATURPEM_LEITEMdePEDIDOVENDA(order.integer("NUMEROPED"), "S");
    QList<double> values;
    for (const auto& line : lines) values << line.PEM_VALITEPEM;

    QList<ServiceItem> items;
    for (const auto& line : lines) {
        const qsizetype place = items.size();
        items << ServiceItem{line.PEM_CODMATPEM, line.PEM_TBDESCRMATSER.value(0), line.PEM_VALITEPEM,
                             shareOf(base, values, place), shareOf(iss, values, place)};
    }
    return items;
}

}  // namespace

void GRAVA_431_MESTREdeMERCADORIASeSERVICOS(In86Run& run, In86File& file) {
    const In86Tally tally =
        forEachNote(run, "M", [&](const Table& order) { file.INCLUI_REG(goodsNote(order, run.cited)); });
    reportOrders(file, tally);
    file.reportWritten("Total de Notas fiscais Gravadas....: ");
    file.reportAmount("Valor Total das Notas acumulado....: ", tally.KTOTVALTOTAL);
}

void GRAVA_432_ITENSdeMERCADORIASeSERVICOS(In86Run& run, In86File& file) {
    const In86Tally tally = forEachNote(run, "M", [&](const Table& order) {
        const Record key = goodsNoteKey(order);
        const char* untaxed = RECUPERA_TIPO_OPERACAO(order.text("CODFISPED1")) == "O" ? "3" : "2";
        int place = 0;
        for (auto& item : FATURPEM_LEITEMdePEDIDOVENDA(order.integer("NUMEROPED"), "M")) {
            if (wasWithheldEarlier(order.text("REGITRIPED"), item.PEM_CSTICMPEM, item.PEM_CSOSNPEM))
                item.PEM_INCSTRPEM = item.PEM_VALSTRPEM = 0;
            file.INCLUI_REG(key + goodsItem(item, ++place, untaxed));
            run.cited.INCLUI_AUXILIAR_495(item.PEM_CODMATPEM, In86Item::MATERIAL);
        }
    });
    reportItems(file, tally, "Total de Itens Mercadorias Gravados: ");
}

void GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFATURAMENTO(In86Run& run) {
    run.services = forEachNote(run, "S", [&](const Table& order) {
        addServiceNote(run, {.series = order.text("SERIEPED"),
                             .number = order.integer("NUMNFPED"),
                             .day = order.date("DATCONTPED"),
                             .participant = participantOf(order, run.cited),
                             .situation = order.text("SITUAPED"),
                             .value = order.number("VALSERPED"),
                             // that of goods, where there are any
                             .discount = order.text("CONTEUDPED") == "S" ? order.number("VALDESCPED") : 0,
                             .irrfRate = order.number("ALIQIRFPED"),
                             .irrfBase = order.number("VALBASIRFP"),
                             .irrf = order.number("VRETIRFPED"),
                             .issRate = order.number("ALIQISSPED"),
                             .items = serviceItemsOf(order)});
    });
}

void GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFISCAL(In86Run& run) {
    TarqLIVRODOCSKIP reader(run.period.first.toString("MM/yyyy"), run.period.last.toString("MM/yyyy"));
    const Table& note = *reader.oARQparaSKIPGERAL;
    while (reader.ARQNEXT()) {
        const double value = note.number("VALCONTDOC");
        const bool isSelected = note.text("TIPONFDOC") == "S" &&
                                run.period.contains(note.date("DATCONTDOC")) &&
                                note.text("SITUADOC") == "S" &&
                                IDENTIFICA_NOTA_FISCALdeSERVICO(note.text("ESPECIEDOC"),
                                                                note.text("CODFISDOC"), consCONSIDERA_RECIBO);
        if (!run.services.takes(isSelected, value)) continue;
        TmanCONTAAFI customer;
        (void)customer.RECUPERACAOdoARQUIVO_FISCAL("S", note.text("CLIFORDOC"), note.text("SEQCODDOC"));
        addServiceNote(run, {.series = note.text("SERIEDOC"),
                             .number = SIS_TIRANUMERO(note.text("NUMNOTADOC"), ladoESQUERDO, 0).toLongLong(),
                             .day = note.date("DATCONTDOC"),
                             .participant = run.cited.customerThen(customer),
                             .situation = note.text("SITUADOC"),
                             .value = value,
                             .discount = note.number("VALDESCDOC"),
                             .irrfRate = note.number("ALIQIRFDOC"),
                             .irrfBase = note.number("INCIDEIRF"),
                             .irrf = note.number("VRETIRFDOC"),
                             .issRate = note.number("ALIQISSDOC"),
                             .items = {{note.text("CODSERDOC"), "PRESTAÇÃO DE SERVICO", value,
                                        note.number("INCIDEISS"), note.number("VALISSDOC")}}});
    }
}

void GRAVA_435_MESTREdasNOTASSERVICOS(In86Run& run, In86File& file) {
    file.addAll(run.serviceNotes, "Aguarde. Gravando os Mestres das notas de serviços...");
    file.reportCount("Total de Documentos Pesquisados.....: ", run.services.KTOTREGLIDOS);
    file.reportCount("Total de Documentos Não selecionados: ", run.services.KTOTREGDESPREZADOS());
    file.reportCount("Total de Documentos Selecionados....: ", run.services.KTOTREGSEL);
    file.reportWritten("Total de Notas Servicos Gravadas....: ");
    file.reportAmount("Valor Total das Notas acumulado.....: ", run.services.KTOTVALTOTAL);
}

void GRAVA_436_ITENSdasNOTASSERVICOS(In86Run& run, In86File& file) {
    file.addAll(run.serviceItems, "Aguarde. Gravando os Itens das notas de serviços...");
    reportItems(file, run.services, "Total de Itens Servicos Gravados...: ");
}
