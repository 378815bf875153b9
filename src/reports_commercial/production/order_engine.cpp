#include "reports_commercial/production/order_engine.h"

#include <QSpinBox>
#include <QTime>

#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/quotes/quote_mark.h"
#include "orders/quotes/quote_store.h"
#include "orders/usual_ranges.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;

constexpr int kLastLineAboveFooter = 58, kLastLineOfHeader = 50;
constexpr int kProductColumn = 10, kDescriptionColumn = 56;
constexpr CellStyles kBold = CellStyle::Bold;

ReportDescription completed(ReportDescription description) {
    description.width = 130;
    description.header = opccabecSEM_CABECALHO;
    description.tables =
        FATURPED_ARQUIVOS() + Tables{&DMARQUIVOS.TBEMPREINS, &quotes, &ESTOQMAT.table} + description.tables;
    return description;
}

}  // namespace

TemiORDEMdePRODUCAO::TemiORDEMdePRODUCAO(ReportDescription description)
    : Report(completed(std::move(description))),
      quoteNumbers(numbers(
          {"NUMCOTCTV", "Cotação de Venda",
           "NÚMERO DA COTAÇÃO DE VENDA INICIAL MAIOR QUE NÚMERO DA COTAÇÃO DE VENDA FINAL.", "Cotação"},
          6)),
      delivery(dates(rangeOfDeliveryDays("Prazo de Entrega"))),
      shifts(texts(rangeOfShifts(), 3)),
      customers(codes(rangeOfCustomers("CODCLICTV"), CONTACLI)),
      UPDNUMVIAS(
          remembered(single("TXTNUMVIAS", "No. de Vias", *new QSpinBox), "ORDEM_PRODUCAO", "NUMVIAS")) {
    UPDNUMVIAS.setRange(1, 9);
}

// Selection

bool TemiORDEMdePRODUCAO::hasSelection() const {
    return !(quoteNumbers.isOpen() && delivery.isOpen() && customers.isOpen() && shifts.isOpen());
}

std::optional<TmanFATURCTV> TemiORDEMdePRODUCAO::SELECIONA_COTACAOdeVENDA() {
    if (!hasSelection() && !quotes.isEmpty("EMIPROCTV")) return {};
    const int number = quotes.integer("NUMCOTCTV");
    if (!delivery.contains(quotes.date("DATPRACTV")) || !quoteNumbers.contains(number) ||
        !customers.contains(quotes.text("CODCLICTV")) || !shifts.contains(quotes.text("TURNOPRCTV")))
        return {};
    const QString situation = quotes.text("SITUACTV");
    if (situation == "A") KQUAIS_COTACOESemABERTO << QString::number(number);
    if (situation != "P" && situation != "D") return {};
    if (const QuoteMark mark(number); mark) return loadQuote(quotes);
    KISTEMCOTACAOemMANUTENCAO = true;
    return {};
}

double TemiORDEMdePRODUCAO::leftToProduce(const TmanFATURCTV& quote, const TTKTBPEMSERePRO& line) {
    const double delivered = quote.SITUACTV == "P" ? std::max(line.CTV_QTDENTPEM, 0.0) : 0;
    return FLOAT_ROUND(line.PEM_QTDITEPEM - delivered, 4);
}

void TemiORDEMdePRODUCAO::markAsIssued(int quote) {
    // One that can't be stamped was told to the user, and is printed again next time.
    (void)stampQuote(quote, QuoteEvent::ProductionOrder);
}

// Pages

void TemiORDEMdePRODUCAO::printCentred(int lines, const QString& text, CellStyles styles) {
    oPRINT.INCLINHAsemCABEC(lines);
    oPRINT.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(0, text, styles);
}

void TemiORDEMdePRODUCAO::INICIA_NOVA_FOLHAdaOPcomLOGO() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    oPRINT.FAZ_CABECALHO_TEXTO();
    oPRINT.CAIXABOX(0, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, 6);
    oPRINT.IMPIMAGEcomBMP(1, oPRINT.COLESQ + 1, 21, 20);
    oPRINT.CHARsemCABEC(1, oPRINT.KCOLUNAaposLOGO, znGERAL.KRAZAOSOCIAL, kBold);
    oPRINT.TEXTO_ALINHADO_SEM_SUBLINHADO(0, "Emissão: " + TznOBRVCL::DTOC(znGERAL.DATADIA), ladoDIREITO);
    printTitle();
    oPRINT.CHARsemCABEC(1, oPRINT.KCOLUNAaposLOGO,
                        QStringList{PREP_ENDERECO_EMPRESA(prependEMPRESA), company.text("CIDADEINS"),
                                    company.text("ESTADOINS")}
                            .join(" - "));
    oPRINT.TEXTO_ALINHADO_SEM_SUBLINHADO(0, "Hora: " + QTime::currentTime().toString("hh:mm:ss"),
                                         ladoDIREITO);
}

// Leaves LINATU above the first line for products.
void TemiORDEMdePRODUCAO::beginPage(int linesToCome) {
    const auto goOnAt = [this](int line) {
        oPRINT.LINATU = line;
        oPRINT.CHARSAY(oPRINT.COLESQ + 4, "Continua na página seguinte...");
    };
    if (oPRINT.KTOTALdePAGINAS > 0) goOnAt(oPRINT.KLIMITE_PAGINA_DETALHES);
    INICIA_NOVA_FOLHAdaOPcomLOGO();
    IMPRIME_CABECALHO();
    if (oPRINT.LINATU > kLastLineOfHeader) {  // long remarks have left no room
        goOnAt(oPRINT.LINATU + 1);
        INICIA_NOVA_FOLHAdaOPcomLOGO();
    }
    oPRINT.KTOTALLINHASaEMITIR = linesToCome;
    oPRINT.EMITE_BLOCOdeDETALHES(kLastLineAboveFooter, kProductColumn);
    --oPRINT.LINATU;
}

void TemiORDEMdePRODUCAO::printCopy(const QList<Product>& products, int spacing) {
    int linesToCome = 0;
    for (const Product& product : products) linesToCome += spacing + int(product.furtherDescription.size());
    const auto fits = [this](qsizetype lines) {
        return oPRINT.LINATU + lines < oPRINT.KLIMITE_PAGINA_DETALHES;
    };
    oPRINT.KTOTALdePAGINAS = 0;
    for (const Product& product : products) {
        const bool isOnNewPage =
            oPRINT.KTOTALdePAGINAS == 0 || !fits(spacing + product.furtherDescription.size());
        if (isOnNewPage) beginPage(linesToCome);
        oPRINT.CHARsemCABEC(isOnNewPage ? 1 : spacing, kProductColumn, product.line, kBold);
        linesToCome -= spacing;
        for (const QString& line : product.furtherDescription) {
            if (!fits(1)) beginPage(linesToCome);
            oPRINT.CHARsemCABEC(1, kDescriptionColumn, line, kBold);
            --linesToCome;
        }
    }
    if (oPRINT.KLIMITE_PAGINA_DETALHES > kLastLineAboveFooter) beginPage(0);
    IMPRIME_RODAPE();
}

void TemiORDEMdePRODUCAO::IMPRIME_ORDEMdePRODUCAO(const QList<Product>& products, int spacing,
                                                  const QList<int>& numbersOfQuotes) {
    if (products.isEmpty()) return;
    for (int copy = 0; copy < UPDNUMVIAS.value(); ++copy) printCopy(products, spacing);
    for (const int quote : numbersOfQuotes) issue(quote);
}

void TemiORDEMdePRODUCAO::IMPRIME_RODAPE() {
    const int right = oPRINT.QTDCOLUNAS;
    oPRINT.LINATU = kLastLineAboveFooter;
    oPRINT.CAIXABOX(1, oPRINT.COLESQ, right, 7);
    oPRINT.CAIXABOX(0, 50, right, 2);
    oPRINT.CHARsemCABEC(1, 2, "Observações: ", kBold | CellStyle::Cpi12)
        .CHARSAY(80, "Dados do responsável", kBold | CellStyle::Cpi12);
    oPRINT.CAIXABOX(1, 50, right, 2);
    oPRINT.CHARsemCABEC(1, 51, "Nome: ", kBold);
    oPRINT.CAIXABOX(1, 50, right, 3);
    oPRINT.CHARsemCABEC(2, 51, "Assinatura: ", kBold).CHARSAY(107, "Data:   /   /", kBold);
}
