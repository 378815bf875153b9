#include "orders/record/order_items.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/column_map.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"
#include "platform/tables/change_group.h"
#include "platform/tables/record_batch.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/products.h"
#include "products/fiscal/ncm.h"

namespace {

using Line = TTKTBPEMSERePRO;
Table& items = DMFATURA.TBFATURPEM;

const ColumnMap<Line> kColumnsOfAll = {
    {"CODFISPEM", &Line::PEM_CODFISPEM},   {"CODPREPEM", &Line::PEM_CODPREPEM},
    {"CUSDIGPEM", &Line::PEM_CUSDIGPEM},   {"CUSUNIPEM", &Line::PEM_CUSUNIPEM},
    {"QTDITEPEM", &Line::PEM_QTDITEPEM},   {"UNIVALPEM", &Line::PEM_UNIVALPEM},
    {"VALDCOMPEM", &Line::PEM_VALDCOMPEM}, {"VALITEPEM", &Line::PEM_VALITEPEM},
    {"ITEMPCOPEM", &Line::PEM_ITEMPCOPEM}, {"NUMPCOPEM", &Line::PEM_NUMPCOPEM},
    {"CODUNIPEM", &Line::PEM_CODUNIPEM},
};
const ColumnMap<Line> kColumnsOfOrders = {
    {"CLASFISPEM", &Line::PEM_CLASFISPEM},
    {"CODBARPEM", &Line::PEM_CODBARPEM},
    {"CODNCMPEM", &Line::PEM_CODNCMPEM},
    {"CODTDEPEM", &Line::PEM_CODTDEPEM},
    {"CODMATVIN", &Line::PEM_CODMATVIN},
    {"DIASCONPEM", &Line::PEM_DIASCONPEM},
    {"HORASERPEM", &Line::PEM_HORASERPEM},
    {"VUNIENTPEM", &Line::PEM_CUSDIGANT},
    {"VITEENTPEM", &Line::PEM_INCICMANT},
    {"PESOBRUPEM", &Line::PEM_PESOBRUPEM},
    {"PESOLIQPEM", &Line::PEM_PESOLIQPEM},
    {"CSOSNPEM", &Line::PEM_CSOSNPEM},
    {"VALCREICMM", &Line::PEM_VALCREICMM},
    {"ALIQICMPEM", &Line::PEM_ALIQICMPEM_AliquotaPropria},
    {"CSTICMPEM", &Line::PEM_CSTICMPEM},
    {"INCICMPEM", &Line::PEM_INCICMPEM},
    {"ISEICMPEM", &Line::PEM_ISEICMPEM},
    {"OUTICMPEM", &Line::PEM_OUTICMPEM},
    {"PREDICMPEM", &Line::PEM_PREDICMPEM},
    {"VALICMPEM", &Line::PEM_VALICMPEM},
    {"AICMUFDPEM", &Line::PEM_AICMUFDPEM_AliquotaInterna},
    {"PICMPRVPEM", &Line::PEM_PICMPRVPEM},
    {"VICMUFDPEM", &Line::PEM_VICMUFDPEM},
    {"VICMUFRPEM", &Line::PEM_VICMUFRPEM},
    {"BICMUFDPEM", &Line::PEM_BICMUFDPEM},
    {"PICMFCPPEM", &Line::PEM_PICMFCPPEM},
    {"VICMFCPPEM", &Line::PEM_VICMFCPPEM},
    {"ALIQSTRPEM", &Line::PEM_ALIQICMPEM_PropriaOriginal},
    {"INCSTRPEM", &Line::PEM_INCSTRPEM},
    {"STRPERPEM", &Line::PEM_STRPERPEM_IVAdoST},
    {"TIPSTRCPEM", &Line::PEM_TIPSTRCPEM},
    {"VALSTRPEM", &Line::PEM_VALSTRPEM},
    {"VDEDSTRPEM", &Line::PEM_VDEDSTRPEM},
    {"ALIQIPIPEM", &Line::PEM_ALIQIPIPEM},
    {"CENQIPIPEM", &Line::PEM_CENQIPIPEM},
    {"CSTIPIPEM", &Line::PEM_CSTIPIPEM},
    {"INCIPIPEM", &Line::PEM_INCIPIPEM},
    {"ISEIPIPEM", &Line::PEM_ISEIPIPEM},
    {"OUTIPIPEM", &Line::PEM_OUTIPIPEM},
    {"VALIPIPEM", &Line::PEM_VALIPIPEM},
    {"PREDIPIPEM", &Line::PEM_PREDIPIPEM},
    {"ALIPISCPEM", &Line::PEM_ALIPISCPEM},
    {"CSTPISPEM", &Line::PEM_CSTPISPEM},
    {"INCPISCPEM", &Line::PEM_INCPISCPEM},
    {"TIPPISCPEM", &Line::PEM_TIPPISCPEM},
    {"VALPISCPEM", &Line::PEM_VALPISCPEM},
    {"ALIFINCPEM", &Line::PEM_ALIFINCPEM},
    {"CSTFINPEM", &Line::PEM_CSTFINPEM},
    {"INCFINCPEM", &Line::PEM_INCFINCPEM},
    {"TIPFINCPEM", &Line::PEM_TIPFINCPEM},
    {"VALFINCPEM", &Line::PEM_VALFINCPEM},
    {"VALFRETPEM", &Line::PEM_VALFRETPEM},
    {"VALSEGUPEM", &Line::PEM_VALSEGUPEM},
    {"VALOUTRPEM", &Line::PEM_VALOUTRPEM},
    {"VALDESCPEM", &Line::PEM_VALDESCPEM},
    {"VALZICMPEM", &Line::PEM_VALZICMPEM},
    {"VALZIPIPEM", &Line::PEM_VALZIPIPEM},
    {"CODCESTPEM", &Line::PEM_CODCESTPEM},
    {"CODNVEPEM", &Line::PEM_CODNVEPEM},
    {"NUMFCIPEM", &Line::PEM_NUMFCIPEM},
    {"PERCFCIPEM", &Line::PEM_PERCFCIPEM},
    {"PDEVMATPEM", &Line::PEM_PDEVMATPEM},
    {"VDEVIPIPEM", &Line::PEM_VDEVIPIPEM},
    {"VALCONTPEM", &Line::PEM_VALCONTPEM},
    {"ALIQESTPEM", &Line::PEM_ALIQESTPEM},
    {"ALIQFEDPEM", &Line::PEM_ALIQFEDPEM},
    {"ALIQMUNPEM", &Line::PEM_ALIQMUNPEM},
    {"ALIQTOTPEM", &Line::PEM_ALIQTOTPEM},
    {"TRIBESTPEM", &Line::PEM_TRIBESTPEM},
    {"TRIBFEDPEM", &Line::PEM_TRIBFEDPEM},
    {"TRIBMUNPEM", &Line::PEM_TRIBMUNPEM},
    {"TRIBTOTPEM", &Line::PEM_TRIBTOTPEM},
    {"VALBASIMPM", &Line::PEM_VALBASIMPM},
    {"VALIMPIMPM", &Line::PEM_VALIMPIMPM},
    {"VALIOFIMPM", &Line::PEM_VALIOFIMPM},
    {"VALSISCOMM", &Line::PEM_VALSISCOMM},
    {"NUMADICPEM", &Line::PEM_NUMADICPEM},
    {"SEQADICPEM", &Line::PEM_SEQADICPEM},
    {"DRAWBACPEM", &Line::PEM_DRAWBACPEM},
    {"NREGEXPPEM", &Line::PEM_NREGEXPPEM},
};
// Quotes have no taxes, and use two of their columns.
const ColumnMap<Line> kColumnsOfQuotes = {
    {"VALICMPEM", &Line::CTV_PRECOVENCTV}, {"PREDICMPEM", &Line::CTV_DESMAXCTV},
    {"QTDENTPEM", &Line::CTV_QTDENTPEM},   {"VUNIENTPEM", &Line::CTV_VUNIENTPEM},
    {"VITEENTPEM", &Line::CTV_VITEENTPEM},
};

// Off unless they are "S", but for stock and instalments.
const std::pair<TflgFLAGPEM, bool Line::*> kSwitches[] = {
    {flg01PPEMCODBASIRF, &Line::PEM_ISCODBASIRF},     {flg02PPEMCODBASINS, &Line::PEM_ISCODBASINS},
    {flg03MOVESTPEM, &Line::PEM_ISMOVESTPEM},         {flg04PPEMCODBASPCC, &Line::PEM_ISCODBASPCC},
    {flg06PPEMISINFICMS, &Line::PEM_ISICMSINFORMADO}, {flg07PPEMISINFST, &Line::PEM_ISSTRINFORMADO},
    {flg08PPEMISINFPIS, &Line::PEM_ISPISINFORMADO},   {flg09PPEMISINFFIN, &Line::PEM_ISFININFORMADO},
    {flg10PPEMISINFIPI, &Line::PEM_ISIPIINFORMADO},   {flg11PPEMCODBASISS, &Line::PEM_ISCODBASISS},
    {flg12CRIPARSERPEM, &Line::PEM_ISCRIPARSER},      {flg16SEMCOBRANCA, &Line::PEM_ISSEMCOBRANCA},
};

// In the place of the switch that says that they are typed. An order may wait under a wrong CFOP.
constexpr const char* kLost = "P";
const std::pair<TflgFLAGPEM, bool Line::*> kLostTaxes[] = {
    {flg06PPEMISINFICMS, &Line::hasLostTypedIcms},
    {flg07PPEMISINFST, &Line::hasLostTypedSubstitution},
    {flg08PPEMISINFPIS, &Line::hasLostTypedContributions},
    {flg10PPEMISINFIPI, &Line::hasLostTypedIpi},
};

// The column of a quote's list price has cents only. What lies below them stands in this one, or a price of
// 0.125 would be a discount at the next save.
constexpr const char* kRestOfListPrice = "ALIPISCPEM";

// The column of the destination's share has no room for 100 %.
constexpr double kWholeShareAsStored = 99.99;

// The lines of one kind of one document.
struct Document {
    int number;
    QString kind;

    bool isQuote() const { return kind == "C" || kind == "R"; }
    bool hasCurrentItem(const Cursor& item = items) const {
        return !item.atEnd() && item.integer("NUMPEDPEM") == number && item.text("TIPODOCPEM") == kind;
    }
    DocumentText description(const QString& code) const {
        const TextType ofOrder = kind == "M" ? opeDESCRICAOdoPRODUTO : opeDESCRICAOdoSERVICO;
        return {number, isQuote() ? opeCTV_DESCRICAOdoITEM : ofOrder, code};
    }
    DocumentText additions(const QString& code) const { return {number, opeADICIONAISdoPRODUTO, code}; }
};

// In the order in which they are stored.
constexpr QString TypedCfop::*kTypedCfop[] = {
    &TypedCfop::own,      &TypedCfop::main,       &TypedCfop::other, &TypedCfop::isProposed,
    &TypedCfop::customer, &TypedCfop::ofCustomer, &TypedCfop::state, &TypedCfop::taxpayer};

QString asStored(const TypedCfop& typed) {
    QStringList texts;
    for (const auto text : kTypedCfop) texts << typed.*text;
    while (!texts.isEmpty() && texts.last().isEmpty()) texts.removeLast();
    return texts.join(';');
}

Line lineWithoutTexts(const Document& document, const Cursor& item) {
    Line line;
    line.PEM_FLAGALT = fmSEMALTERACAO;
    line.PEM_TIPODOCPEM = document.kind;
    line.PEM_CODMATPEM = item.text("CODMATPEM");
    readColumns(kColumnsOfAll, item, line);
    readColumns(document.isQuote() ? kColumnsOfQuotes : kColumnsOfOrders, item, line);
    line.PEM_QTDITEPEMANT = line.PEM_QTDITEPEM;
    const QString flags = item.text("FLAG_PEM");
    for (const auto& [flag, field] : kSwitches) line.*field = flagOf(flags, flag) == "S";
    for (const auto& [flag, field] : kLostTaxes) line.*field = flagOf(flags, flag) == kLost;
    line.PEM_ISMOVESTPEM = flagOf(flags, flg03MOVESTPEM) != "N";
    line.PEM_ISCRIPARSER = flagOf(flags, flg12CRIPARSERPEM) != "N";
    line.PEM_INFORMADOS = flagOf(flags, flg13a15INFORMADOS) + flagOf(flags, flg17a20INFORMADOS);
    line.PEM_CFODIGPEM = typedCfopOf(item);
    if (document.isQuote())
        line.CTV_PRECOVENCTV = FLOAT_ROUND(line.CTV_PRECOVENCTV + item.number(kRestOfListPrice), 4);
    else if (line.PEM_PICMPRVPEM > 99)
        line.PEM_PICMPRVPEM = 100;
    return line;
}

Line readLine(const Document& document) {
    Line line = lineWithoutTexts(document, items);
    (document.isQuote() ? line.CTV_TBDESCRMATSER : line.PEM_TBDESCRMATSER) =
        FATUROPE_LEITEM(document.description(line.PEM_CODMATPEM), items.integer("TOTHISTPEM"), 1);
    if (!document.isQuote()) line.PEM_TBINFADICPROD = FATUROPE_LEITEM(document.additions(line.PEM_CODMATPEM));
    return line;
}

TKTBPEMSERePRO readLines(const Document& document) {
    TKTBPEMSERePRO lines;
    if (!items.seek(document.number, document.kind)) return lines;
    for (; document.hasCurrentItem(); items.next()) lines << readLine(document);
    return lines;
}

QList<WrittenText> textsOf(const Document& document, const Line& line) {
    if (document.isQuote()) return {{document.description(line.PEM_CODMATPEM), line.CTV_TBDESCRMATSER}};
    return {{document.description(line.PEM_CODMATPEM), line.PEM_TBDESCRMATSER},
            {document.additions(line.PEM_CODMATPEM), line.PEM_TBINFADICPROD}};
}

// The test mode tells which block of an order's line is written.
void showBlocks(const Line& line) {
    QString interstate = "DADOS DO ICMS INTERESTADUAL";
    const std::pair<const char*, double> values[] = {
        {"PEM_AICMUFDPEM: ", line.PEM_AICMUFDPEM_AliquotaInterna},
        {"PEM_PICMPRVPEM: ", line.PEM_PICMPRVPEM},
        {"PEM_VICMUFDPEM: ", line.PEM_VICMUFDPEM},
        {"PEM_VICMUFRPEM: ", line.PEM_VICMUFRPEM},
        {"PEM_BICMUFDPEM", line.PEM_BICMUFDPEM},
        {"PEM_PICMFCPPEM: ", line.PEM_PICMFCPPEM},
        {"PEM_VICMFCPPEM: ", line.PEM_VICMFCPPEM}};
    for (const auto& [name, value] : values)
        interstate += QString("\r\n") + name + TRANSF(value, "@T 999,999,999,999.9999");
    const QStringList blocks = {"BLOCO GERAL",
                                "DADOS DO SIMPLES NACIONAL",
                                "DADOS DO ICMS NORMAL",
                                interstate,
                                "DADOS DO ICMS ST",
                                "DADOS DO IPI",
                                "DADOS DO PIS DA OPERACAO",
                                "DADOS DO COFINS DA OPERACAO",
                                "DADOS DAS DESPESAS ACESSORIAS",
                                "DADOS DO DESCONTO",
                                "DADOS DAS OUTRAS INFORMACOES DO PRODUTO",
                                "DADOS DA CARGA TRIBUTARIA",
                                "DADOS DO EXTERIOR",
                                "FLAGS DE USO GERAL"};
    for (const QString& block : blocks)
        tellAfterwards("Entrou em: FATURPEM_GRAVAITEMdePEDIDOVENDA - " + block);
}

bool writeLine(RecordBatch& batch, const Document& document, Line line) {
    const Sought sought = seekAndLock(items, {document.number, document.kind, line.PEM_CODMATPEM});
    if (sought == Sought::Refused || (sought == Sought::Missing && !APPEND_REG(items))) return false;
    items.set("NUMPEDPEM", document.number);
    items.set("TIPODOCPEM", document.kind);
    items.set("CODMATPEM", line.PEM_CODMATPEM);
    if (line.PEM_PICMPRVPEM > 99) line.PEM_PICMPRVPEM = kWholeShareAsStored;
    writeColumns(kColumnsOfAll, items, line);
    writeColumns(document.isQuote() ? kColumnsOfQuotes : kColumnsOfOrders, items, line);
    if (document.isQuote())
        items.set(kRestOfListPrice, FLOAT_ROUND(line.CTV_PRECOVENCTV, 4) - items.number("VALICMPEM"));
    QString flags = items.text("FLAG_PEM");
    for (const auto& [flag, field] : kSwitches) flags = withFlag(flags, flag, line.*field ? "S" : "N");
    for (const auto& [flag, field] : kLostTaxes)
        if (line.*field && flagOf(flags, flag) == "N") flags = withFlag(flags, flag, kLost);
    flags = withFlag(flags, flg13a15INFORMADOS, line.PEM_INFORMADOS.left(3));
    flags = withFlag(flags, flg17a20INFORMADOS, line.PEM_INFORMADOS.mid(3));
    setFlags(items, "FLAG_PEM", flags);
    items.set("CFODIGPEM", asStored(line.PEM_CFODIGPEM));
    items.set("TOTHISTPEM", qMin(countOfLines(textsOf(document, line).first().lines), kMostTextLines));
    batch.take();
    if (znGERAL.KISMODOTESTE && !document.isQuote()) showBlocks(line);
    return true;
}

// Their texts become empty ones.
bool removeAllBut(const Document& document, const QStringList& codes, RecordBatch& batch,
                  QList<WrittenText>& texts) {
    if (!items.seek(document.number, document.kind)) return true;
    QString last;  // an earlier program may have written an item twice
    for (; document.hasCurrentItem(); items.next()) {
        Line gone;
        gone.PEM_CODMATPEM = items.text("CODMATPEM");
        if (codes.contains(gone.PEM_CODMATPEM)) continue;
        if (!removeRecord(items, batch)) return false;
        if (std::exchange(last, gone.PEM_CODMATPEM) != gone.PEM_CODMATPEM) texts += textsOf(document, gone);
    }
    return true;
}

bool writeLines(const Document& document, const TKTBPEMSERePRO& lines) {
    QStringList codes;
    for (const Line& line : liveLines(lines)) codes << withoutTrailingBlanks(line.PEM_CODMATPEM);
    // The table has one record for each code: a second line would take the place of the first.
    for (const QString& code : codes)
        if (codes.count(code) > 1) {
            KMENS_GERAL = "PRODUTO/SERVIÇO INFORMADO MAIS DE UMA VEZ NO MESMO DOCUMENTO: " + code.trimmed();
            return false;
        }
    ChangeGroup changes;
    items.lockAhead({{document.number, document.kind}});
    RecordBatch batch(items);
    QList<WrittenText> texts;
    if (!removeAllBut(document, codes, batch, texts)) return false;
    for (const Line& line : liveLines(lines)) {
        if (!writeLine(batch, document, line)) return false;
        texts += textsOf(document, line);
    }
    batch.write();
    if (!writeTexts(texts)) return false;
    changes.commit();
    return true;
}

// Of a contracted service its place: "002-00015" is item 2, and two may be of the same service.
int numberIn(const QString& code) {
    const QString number = code.mid(3, 1) == "-" ? code.left(3) : EXTRAE_NUMEROS(code).right(9);
    return TznOBRVCL::STR_INT(number);
}

}  // namespace

TypedCfop typedCfopOf(const Cursor& item) {
    TypedCfop typed;
    if (item.columnIndex("CFODIGPEM") < 0) return typed;  // another company may have yet to get it
    const QStringList texts = item.text("CFODIGPEM").split(';');
    for (qsizetype place = 0; const auto text : kTypedCfop) typed.*text = texts.value(place++);
    return typed;
}

int countTextLines(const TKTBPEMSERePRO& lines, QStringList Line::*description) {
    qsizetype count = 0;
    for (const Line& line : liveLines(lines)) count += (line.*description).size();
    return int(count);
}

int countLive(const TKTBPEMSERePRO& lines) {
    return int(std::ranges::count_if(lines, &Line::isLive));
}

Line& FATURPEM_PREPITEM(TKTBPEMSERePRO& lines, const QString& kind) {
    REGISTRA("FATURPEM_PREPITEM: " + kind);
    lines.emplace_back().PEM_TIPODOCPEM = kind;
    return lines.last();
}

// Where totals are typed, a price may lack a fraction that makes no cent. And the same percentage of another
// weight, typed as an amount, may be a cent more.
static bool costsAsMuch(const Line& line, double agreedPrice) {
    const auto costAt = [&](double price) {
        return cents(line.PEM_QTDITEPEM * price / unitsOfPrice(line.PEM_UNIVALPEM));
    };
    const double rounding = line.PEM_VALDCOMPEM != 0 ? 0.01 : 0;
    return line.PEM_CUSUNIPEM >= agreedPrice ||
           cents(costAt(line.PEM_CUSUNIPEM) + rounding) >= costAt(agreedPrice);
}

const Line* agreedLine(const TKTBPEMSERePRO& saved, const Line& line, const QString& formerCustomer) {
    const Line* former = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(saved, line.PEM_CODMATPEM);
    const bool stands =
        former && former->PEM_UNIVALPEM == line.PEM_UNIVALPEM &&
        (line.PEM_ISSEMCOBRANCA || !former->PEM_ISSEMCOBRANCA) &&
        line.PEM_QTDITEPEM <= former->PEM_QTDITEPEM && costsAsMuch(line, former->PEM_CUSUNIPEM) &&
        (formerCustomer.isEmpty() || (line.PEM_INFORMADOS.left(1) == former->PEM_INFORMADOS.left(1) &&
                                      !isPricedForCustomer(formerCustomer, line.PEM_CODMATPEM)));
    return stands ? former : nullptr;
}

Line* PEM_PESQUISA_SERVICOnaTABELA(TKTBPEMSERePRO& lines, int itemNumber) {
    const auto found =
        std::ranges::find(lines, itemNumber, [](const Line& line) { return numberIn(line.PEM_CODMATPEM); });
    return found == lines.end() ? nullptr : &*found;
}

QString PREPARA_NUMEROdoITEM(const QString& code) {
    return TznOBRVCL::INTtoSTR_ZEROS(numberIn(code), 3) + ")";
}

QString serviceOfItem(const QString& code) {
    return code.mid(3, 1) == "-" ? withoutTrailingBlanks(code.mid(4, 5)) : code;
}

void COMPLEMENTA_PRODUTOcomCADASTRO(Line& line) {
    REGISTRA("COMPLEMENTA_PRODUTOcomCADASTRO");
    const Table& product = DMESTOQUE.TBESTOQmat;
    line.PEM_CLASFISPEM = product.text("CLASFISMAT");
    line.PEM_CODNCMPEM = PESQUISA_CLASFIStoNCM(line.PEM_CLASFISPEM, clfncmCOM_EDICAO);
    line.PEM_CODUNIPEM = product.text("CODUNIMAT");
    line.PEM_CODBARPEM = product.text("CODBARMAT");
}

TKTBPEMSERePRO FATURPEM_LEITEMdePEDIDOVENDA(int order, const QString& kind) {
    REGISTRA(QString("FATURPEM_LEITEMdePEDIDOVENDA - Pedido: %1").arg(order));
    return readLines({order, kind});
}

TKTBPEMSERePRO productsElsewhere(const Table& ofCompany, int order) {
    const Document document{order, "M"};
    const auto item = cursorByKey(ofCompany);
    TKTBPEMSERePRO lines;
    for (bool found = item->seek(order, document.kind); found && document.hasCurrentItem(*item);
         found = item->next())
        lines << lineWithoutTexts(document, *item);
    return lines;
}

Line productOf(const Cursor& item) {
    return lineWithoutTexts({item.integer("NUMPEDPEM"), "M"}, item);
}

TKTBPEMSERePRO FATURPEM_LEITEMdeCOTACAOVENDA(int quote, const QString& kind) {
    REGISTRA(QString("FATURPEM_LEITEMdeCOTACAOVENDA - Cotação: %1 - Tipo: %2").arg(quote).arg(kind));
    return readLines({quote, kind});
}

bool FATURPEM_GRAVAITEMdePEDIDOVENDA(int order, const QString& kind, const TKTBPEMSERePRO& lines) {
    REGISTRA(QString("FATURPEM_GRAVAITEMdePEDIDOVENDA - Pedido: %1 - Tipo: %2").arg(order).arg(kind));
    return writeLines({order, kind}, lines);
}

bool FATURPEM_GRAVAITEMdeCOTACAOVENDA(int quote, const QString& kind, const TKTBPEMSERePRO& lines) {
    REGISTRA(QString("FATURPEM_GRAVAITEMdeCOTACAOVENDA - Cotação: %1 - Tipo: %2").arg(quote).arg(kind));
    return writeLines({quote, kind}, lines);
}

void takeFciAndCest(Line& line) {
    line.PEM_NUMFCIPEM = DMESTOQUE.TBESTOQmat.text("NUMFCIMAT");
    line.PEM_PERCFCIPEM = DMESTOQUE.TBESTOQmat.number("MATVALOR1");
    line.PEM_CODCESTPEM = CODIGOdoCEST_IDENTIFICACAO(line.PEM_CODMATPEM);
}
