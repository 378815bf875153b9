#include "documents/quotes/quote_printout.h"

#include "documents/quotes/quote_sheet.h"
#include "framework/reports/selection_form.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/titles.h"
#include "orders/quotes/quote_mark.h"
#include "orders/quotes/quote_orders.h"
#include "orders/quotes/quote_store.h"
#include "orders/quotes/quote_write_off.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
constexpr const char *kSection = "ORCAMENTOVENDA", *kListsNcm = "LISTANCM", *kWatermark = "MENSFUNDO";

// The sheets of whichever quotes a routine hands to add(), with the options that were chosen last.
class TctvrvEMISSAO : public QuoteSheet {
  public:
    bool chooseOutput() {
        ISTEMRQUIVOparaPDF = true;
        return RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "EMISSÃO DA COTAÇÃO DE VENDA", opccabecSEM_CABECALHO);
    }

    void print(std::function<void()> addAll) {
        TiniTRATA settings(iniFATURAINI);
        KISLISTAoNCM = settings.LEITURA_INI(kSection, kListsNcm, "N") == "S";
        KMENSAGEMdeFUNDO = settings.LEITURA_INI(kSection, kWatermark);
        m_addAll = std::move(addAll);
        Execute();
    }
    void add(const StoredQuote& quote, const QList<TKTBFATURA>& ofOrder = {}) {
        IMPRIME_MESMOCOTACAOdeVENDA(quote, ofOrder);
    }

    // Visits the records of the table whose number, its key, lies in the range.
    void forEachIn(const Table& table, const char* column, const NumberRange& range,
                   const std::function<void(const Cursor&)>& visit) {
        IMPINICIALIZA(qMin(int(table.recordCount()), range.to - range.from + 1),
                      "Aguarde. Imprimindo as Cotações de Vendas solicitadas...");
        const auto record = cursorByKey(table);
        for (bool more = record->seekNearest({range.from});
             more && record->integer(column) <= range.to && !INTERROMPE_EMISSAO(); more = record->next())
            visit(*record);
    }

  private:
    void RavePrint() override { m_addAll(); }
    std::function<void()> m_addAll;
};

struct TFRMRELrvCOTACAOVENDA : SelectionForm {
    TFRMRELrvCOTACAOVENDA(const QString& caption, const RangeTexts& documents, int digits)
        : SelectionForm(caption), range(numbers(documents, digits)) {
        remembered(option("CHKLISTAoNCM", "Lista o N.C.M.  juntamente com o produto ?"), kSection, kListsNcm);
        remembered(single("TXTMENSAGEMdeFUNDO", "Mensagem de fundo", *new LineEdit(45)), kSection,
                   kWatermark);
    }
    NumberRange& range;
};

// Orders keep no mark of having been printed so: an open range would print them all.
struct TFRMRELrvCOTACAOdoPEDIDOVENDA : TFRMRELrvCOTACAOVENDA {
    TFRMRELrvCOTACAOdoPEDIDOVENDA()
        : TFRMRELrvCOTACAOVENDA("Parâmetros para emissao da Cotação a partir do Pedido de Venda",
                                rangeOfOrders("NUMEROPED"), 7) {}
    bool checkSelection() override {
        return range.from > 0 || refuse(range.first, "NÚMERO DO PEDIDO DE VENDA NÃO FOI INFORMADO.");
    }
};

// Of a quote that was billed or written off, for goods and services together: another copy asks for the same.
QList<TKTBFATURA> instalmentsOfBilled(const StoredQuote& quote) {
    QMap<QDate, TKTBFATURA> byDay;
    const auto add = [&byDay](const QDate& due, double value) {
        TKTBFATURA& sum = byDay[due];
        sum.PAR_VECTOPAR = due;
        sum.PAR_VALTOTPAR += value;
    };
    if (quote.SITUACTV == "D" || quote.SITUACTV == "F")  // to look for orders takes time
        for (const TmanFATURPED& order : ordersOf(quote))
            for (const TKTBFATURA& each : order.KTBFATURA) add(each.PAR_VECTOPAR, each.PAR_VALTOTPAR);
    const OpenTables titles(quote.SITUACTV == "C" ? tablesOfTitles() : Tables());
    if (quote.SITUACTV == "C" && titles)
        for (const QString& reference : receivablesOf(quote)) {
            const FoundTitle title = findTitle(quote.CODCLICTV, reference);
            if (!title) return {};  // it was joined with others, or paid long ago
            add(title.record->date("VECTOCOM"), title.record->number("VALCONTCOM"));
        }
    return byDay.values();
}

void markAsPrinted(int quote) {
    // The user knows of a failure; the quote is then offered again with the next run.
    std::ignore = stampQuote(quote, QuoteEvent::Printing);
}

StoredQuote asQuote(const StoredOrder& order) {
    StoredQuote quote;
    quote.NUMCOTCTV = order.campNUMEROPED;
    quote.DATSOLCTV = order.campDATAPED;
    quote.SITUACTV = order.isCancelled() ? "N" : order.campSITUAPED == "S" ? "F" : "A";
    quote.CONTEUDCTV = order.campCONTEUDPED;
    quote.CODCLICTV = order.campCODCLIPED;
    if (CONTACLI.seek({order.campCODCLIPED})) {
        quote.NOMSOLCTV = CONTACLI.table.text("NOMECONCLI");
        quote.TELEFOCTV = CONTACLI.table.text("TELEFOCLI");
    }
    quote.CODVENCTV = order.campCODVENPED;
    quote.CODTCPCTV = order.campCODTCPPED;
    quote.OBSPAGCTV = FATURTCP.PESQNOME(order.campCODTCPPED, sdaSEM_CODIGO, tpinfOPCIONAL);
    quote.DBASFATCTV = order.campDBASFATPED;
    quote.MEIOPAGCTV = order.campMEIOPAGPED;
    quote.CODFISCTV = order.campCODFISPED1;
    quote.DATPRACTV = order.campDSAIMERPED;
    quote.DESTMERCTV = order.campDESTMERPED;
    quote.NUMPCOCTV = order.campNUMPCOPED;
    quote.campCODTRANCTV = order.campCODTRANPED;
    quote.campOBFRETECTV = TRCODFRETxxx(trfreCODIGOZUNOtoTEXTO, order.campCODFRETPED).toString();
    quote.campVALFRECTV = order.campVALFREPED;
    quote.campVALSEGCTV = order.campVALSEGPED;
    quote.campVALOUTCTV = order.campVALOUTPED;
    // As on its note. What the company notes about an order is for itself, unlike that of a quote.
    quote.KTBOBSCTVEMPRESA = {asRunningText(order.KTBOBSPEDFISCO)};
    quote.KTBCTVPRODUTOS = order.KTBPEDPRODUTOS;
    quote.KTBCTVSERVICOS = order.KTBPEDSERVICOS;
    for (TKTBPEMSERePRO* lines : {&quote.KTBCTVPRODUTOS, &quote.KTBCTVSERVICOS})
        for (auto& line : *lines) line.CTV_TBDESCRMATSER = line.PEM_TBDESCRMATSER;
    quote.CALCULA_VALOR_TOTALdaCOTACAO();
    // The prices of an order are before its discount.
    quote.campVALDESCCTV = order.campVALDESCPED;
    quote.TOTALCTV = cents(quote.TOTALCTV - order.campVALDESCPED);
    return quote;
}

}  // namespace

static Tables tablesOfOrders() {
    return FATURPED_ARQUIVOS() + Tables{&DMFATURA.TBFATURPAR};
}

void REL_rvCOTACAOVENDA() {
    REGISTRA("=1=>REL_rvCOTACAOVENDA");
    const OpenTables tables(quotes, QuoteSheet::tables() + tablesOfOrders());
    if (!tables) return;
    TctvrvEMISSAO sheets;
    sheets.AADD("   Esta função irá emitir as Cotações de Vendas solicitadas pelos");
    sheets.AADD("clientes, que depois de aprovadas são cadastradas como Pedidos de");
    sheets.AADD("Venda para a emissão da Nota Fiscal.");
    sheets.AADD("   Poderá haver seleção pelo número da cotação. Sem o número inicial");
    sheets.AADD("são emitidas somente as cotações ainda não emitidas.");
    TFRMRELrvCOTACAOVENDA form("Parâmetros para listagem das Cotações",
                               {"NUMCOTCTV", "Cotação de Venda",
                                "NÚMERO DA COTAÇÃO DE VENDA INICIAL MAIOR QUE NÚMERO DA COTAÇÃO FINAL."},
                               6);
    if (!sheets.chooseOutput() || !form.exec()) return;

    sheets.print([&] {
        sheets.forEachIn(quotes, "NUMCOTCTV", form.range, [&](const Cursor& record) {
            if (record.text("CODDESCTV") == "F" || (form.range.from == 0 && record.text("JAEMITCTV") == "S"))
                return;
            const QuoteMark mark(record.integer("NUMCOTCTV"));
            if (!mark) return;
            const TmanFATURCTV quote = loadQuote(quotes);
            sheets.add(quote, instalmentsOfBilled(quote));
            sheets.issue([number = quote.NUMCOTCTV] { markAsPrinted(number); });
        });
    });
    if (!sheets.ISJAfezCABECALHO)
        TznOBRVCL::MENSAGEM("NÃO EXISTEM COTAÇÕES DISPONÍVEIS PARA EMISSÃO", somERRO);
}

void REL_rvCOTACAOdoPEDIDOVENDA() {
    REGISTRA("=1=>REL_rvCOTACAOdoPEDIDOVENDA");
    const OpenTables tables(QuoteSheet::tables() + tablesOfOrders());
    if (!tables) return;
    TctvrvEMISSAO sheets;
    sheets.AADD("   Esta função irá emitir uma Cotação de Venda com os dados de um");
    sheets.AADD("Pedido de Venda já cadastrado, para ser apresentada ao cliente.");
    sheets.AADD("   A seleção é feita pelo número do pedido.");
    TFRMRELrvCOTACAOdoPEDIDOVENDA form;
    if (!sheets.chooseOutput() || !form.exec()) return;
    sheets.print([&] {
        sheets.forEachIn(DMFATURA.TBFATURPED, "NUMEROPED", form.range, [&](const Cursor& record) {
            TmanFATURPED order;
            if (record.text("CODDESPED") != "F" && loadOrder(order, record.integer("NUMEROPED")))
                sheets.add(asQuote(order), order.KTBFATURA);
        });
    });
    if (!sheets.ISJAfezCABECALHO)
        TznOBRVCL::MENSAGEM("NÃO EXISTEM PEDIDOS DISPONÍVEIS PARA EMISSÃO", somERRO);
}

void REL_rvCOTACAOVENDA_AGORA(const StoredQuote& quote) {
    REGISTRA("REL_rvCOTACAOVENDA_AGORA");
    if (quote.campCODDESCTV == "F") {
        APRESENTA_KMENS(
            "NAO É POSSÍVEL EMITIR AGORA A COTAÇÃO POIS O DESCONTO ESTÁ FORA DO LIMITE PERMITIDO.\r\n"
            "DEPENDE DE APROVAÇÃO.");
        return;
    }
    const OpenTables tables(quotes, QuoteSheet::tables());
    TctvrvEMISSAO sheets;
    if (!tables || !sheets.chooseOutput()) return;
    sheets.issue([&] { markAsPrinted(quote.NUMCOTCTV); });
    sheets.print([&] { sheets.add(quote); });
}
