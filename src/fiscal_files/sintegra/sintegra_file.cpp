#include "fiscal_files/sintegra/sintegra_file.h"

#include "fiscal_files/text_files/file_writer.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/text/contact_data.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/rest_of_shares.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/ncm.h"

using namespace fixed;

namespace {

constexpr std::string_view kLineEnd = "\r\n";
constexpr int kRecordSize = 126, kLineSize = kRecordSize + int(kLineEnd.size()), kItemDigits = 3,
              kProductWidth = 14, kBlockSize = 64 << 10;

// Reckoned, for a date takes long to format and nearly every record has one or two. Zeros for no date.
Field day(const char* name, const QDate& value) {
    int year, month, dayOfMonth;
    value.getDate(&year, &month, &dayOfMonth);
    return number(name, 8, year * 10000 + month * 100 + dayOfMonth);
}

Field taxNumber(const QString& cnpjOrCpf) {
    return text("CNPJ", 14, TzncnpjieTRATA::CGC_FORMATA_FISCAL(cnpjOrCpf, cgcNUMERICO).numero);
}

// Who has none is "ISENTO", whatever the register says: the state's validator refuses blanks and identity cards.
Field stateRegistration(const QString& registration) {
    const bool hasNone = TzncnpjieTRATA::VERIFICAseCONTRIBUINTEdeICMS(ctrCNPJGERAL, registration, {}) == "N";
    return text("Inscrição Estadual", 14, hasNone ? "ISENTO" : SIS_CHRLIMPA(registration, 0, chrCOMPLETO));
}

Field numberOf(const FiscalDocument& document) {
    return digits("Número", 6, document.number);
}

std::string companyNumbers() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    return joined({taxNumber(company.text("CGCINS")), stateRegistration(company.text("INSCRINS"))});
}

// Expenses of the whole document, which have item numbers of their own.
constexpr struct {
    int item;
    double FiscalDocument::*amount;
} kExpenses[] = {{991, &FiscalDocument::freight},
                 {992, &FiscalDocument::insurance},
                 {999, &FiscalDocument::otherExpenses}};

// What completes another note has no items to tell its rate, and may not have all of its base.
double rateOfComplement(const FiscalDocument& document) {
    return document.icms < document.icmsBase ? cents(document.icms / document.icmsBase * 100) : 0;
}

constexpr int kComplement = 997;  // its item number

// Documents of one party, series and number share one sequence: no item number may occur twice among them.
struct ItemNumbers {
    const int place;
    std::string document = {};
    int item = 0;

    void set(std::string_view key, char* line) {
        if (key.substr(key.size() - kItemDigits) >= std::to_string(kExpenses[0].item)) return;
        key.remove_suffix(kItemDigits);
        item = document == key ? item + 1 : 1;
        document = key;
        std::ranges::copy(number("Número do Item", kItemDigits, item).text, line + place);
    }
};

}  // namespace

int SintegraOptions::CONVENIO() const {
    if (period.last.year() <= 2002) return 1;
    if (period.first.year() == 2003 && period.last.year() == 2003) return 2;
    return period.first.year() >= 2004 ? 3 : 0;
}

bool VERIFICA_MODELOdoREGISTRO61(const QString& fileModel) {
    static const QStringList models{"02", "04", "13", "14", "15", "16"};
    return models.contains(fileModel);
}

SintegraFile::SintegraFile(const SintegraOptions& options)
    : m_options(options),
      CONVENIO(options.CONVENIO()),
      m_period(joined({day("Data Inicial", options.period.first), day("Data Final", options.period.last)})) {
    GRAVA_10_11_IDENTIFICACAO();
}

int SintegraFile::count(int type) const {
    return m_lines.contains(type) ? m_lines.at(type).count() : 0;
}

int SintegraFile::KTOTGRAVADOS() const {
    int total = 0;
    for (const auto& [type, lines] : m_lines) total += lines.count();
    return total;
}

void SintegraFile::GRAVA_REGISTRO_ORDENADO(int type, std::string_view key,
                                           std::initializer_list<std::string_view> fields) {
    char* const line = m_lines.try_emplace(type, kLineSize).first->second.add(key);
    char* to = std::ranges::copy(std::to_string(type), line).out;
    for (const std::string_view field : fields) to = std::ranges::copy(field, to).out;
    to = std::fill_n(to, line + kRecordSize - to, ' ');
    std::ranges::copy(kLineEnd, to);
}

void SintegraFile::GRAVA_10_11_IDENTIFICACAO() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    GRAVA_REGISTRO_ORDENADO(
        10, {},
        {companyNumbers(), text("Nome do Contribuinte", 35, znGERAL.KRAZAOSOCIAL),
         text("Município", 30, company.text("CIDADEINS")),
         text("Unidade da Federação", 2, company.text("ESTADOINS")),
         digits("Fax", 10, company.text("FAXINS")), m_period, number("Convênio", 1, CONVENIO),
         text("Natureza das operações", 1, m_options.nature), text("Finalidade", 1, m_options.purpose)});

    TELEFONE telephone;
    CONSISTENCIAePADRONIZACAO_TELEFONE(company.text("TELEMPINS"), tpinfOPCIONAL, tiptelTELEFONE, &telephone);
    GRAVA_REGISTRO_ORDENADO(
        11, {},
        {text("Logradouro", 34, company.text("ENDEREINS")),
         digits("Número", 5, SIS_TIRANUMERO(company.text("NUMEROINS"), ladoESQUERDO, 5)),
         text("Complemento", 22, company.text("COMPLEINS")), text("Bairro", 15, company.text("BAIRROINS")),
         digits("CEP", 8, TRATAMENTOdeCEP(cepTRCEP9toCEP8, company.text("CEPINS"), {})),
         text("Nome do Contato", 28, company.text("NOMECONTAD")),
         digits("Telefone", 12, telephone.vtNUMEROdoTELEFONE)});
}

// Documents

// What a document has under one ICMS rate and CFOP, or one CFOP.
struct SintegraFile::TaxedPart {
    std::string cfop;
    double icmsRate = 0;
    std::array<double, 5> amounts = {};  // those of the record, in its order
};

const std::string& SintegraFile::cfopField(const QString& cfop) {
    std::string& field = m_cfops[cfop];
    if (field.empty())
        field = text("Código Fiscal", CONVENIO == 1 ? 3 : 4,
                     CONVERTE_CFOP4ou5toCFOP5ou4(cfop.isEmpty() ? "0.000" : cfop))
                    .text;
    return field;
}

// The fields that several records of a document have.
struct SintegraFile::SharedFields {
    std::string number, party, partyAndDay, modelAndSeries, subseriesAndNumber, cfop, situation;
    std::string dayAndNumber;  // the order of records 50, 51 and 53
};

SintegraFile::SharedFields SintegraFile::sharedFields(const FiscalDocument& document, const QString& model) {
    const Field number = numberOf(document), party = taxNumber(document.party.campCGCCPFAFI),
                issue = day("Data", document.day);
    return {.number = number.text,
            .party = party.text,
            .partyAndDay = joined({party, stateRegistration(document.party.campINSCRAFI), issue,
                                   text("Unidade da Federação", 2, document.party.campESTADOAFI)}),
            .modelAndSeries = joined({text("Modelo", 2, model), text("Série", 3, document.series)}),
            .subseriesAndNumber = joined({text("Subsérie", CONVENIO == 1 ? 2 : 0, {}), number}),
            .cfop = cfopField(document.cfop),
            .situation = text("Situação", 1, cancellationMark(document.situation)).text,
            .dayAndNumber = joined({issue, number})};
}

const std::string& SintegraFile::cfopOf(const FiscalItem& item, const SharedFields& shared) {
    return item.cfop.isEmpty() ? shared.cfop : cfopField(item.cfop);
}

bool SintegraFile::add(const FiscalDocument& document) {
    const QString model = fileModelOf(document.species);
    if (VERIFICA_MODELOdoREGISTRO61(model)) {
        // A summary has no state, so the file of one state has none.
        if (m_options.isPerState) return false;
        addConsumerNote(document, model);
        return true;
    }
    static const QStringList modelsOf50{"01", "06", "21", "22", "55"};
    if (!modelsOf50.contains(model)) return false;
    const SharedFields shared = sharedFields(document, model);
    GRAVA_50_DOCUMENTO(document, shared);
    if (m_options.has51 && document.ipi != 0) GRAVA_51_IPI(document, shared);
    if (m_options.has53 && (document.substitutionBase != 0 || document.substitution != 0))
        GRAVA_53_SUBSTITUICAO(document, shared);
    if (m_options.has54 && !document.isCancelled()) GRAVA_54_PRODUTOS(document, shared);
    return true;
}

// Those of its items with one rate and CFOP together. They add up to the document, whatever its items say.
std::vector<SintegraFile::TaxedPart> SintegraFile::partsOf(const TaxedPart& document,
                                                           const std::vector<TaxedPart>& items) {
    std::vector<TaxedPart> parts;
    for (const TaxedPart& item : items) {
        const auto part = std::ranges::find_if(parts, [&](const TaxedPart& one) {
            return one.icmsRate == item.icmsRate && one.cfop == item.cfop;
        });
        if (part == parts.end())
            parts.push_back(item);
        else
            std::ranges::transform(part->amounts, item.amounts, part->amounts.begin(), std::plus());
    }
    if (parts.empty()) return {document};
    for (size_t amount = 0; amount < document.amounts.size(); ++amount) {
        std::vector<double*> shares;
        for (TaxedPart& part : parts) shares.push_back(&part.amounts[amount]);
        giveRestToLast(shares, document.amounts[amount]);
    }
    return parts;
}

void SintegraFile::GRAVA_50_DOCUMENTO(const FiscalDocument& document, const SharedFields& shared) {
    const bool isOfOthers = document.isEntry() && !document.isOwn;
    std::vector<TaxedPart> items;
    for (const FiscalItem& item : document.items)
        items.push_back({cfopOf(item, shared),
                         item.icmsBase == 0 ? 0 : item.icmsRate,
                         {item.total, item.icmsBase, item.icms, item.icmsExempt, item.icmsOther}});
    const TaxedPart whole{
        shared.cfop,
        rateOfComplement(document),
        {document.total, document.icmsBase, document.icms, document.icmsExempt, document.icmsOther}};
    for (const auto& [cfop, icmsRate, amounts] : partsOf(whole, items)) {
        const auto& [total, icmsBase, icms, exempt, other] = amounts;
        GRAVA_REGISTRO_ORDENADO(
            50, shared.dayAndNumber,
            {shared.partyAndDay, shared.modelAndSeries, shared.subseriesAndNumber, cfop,
             text("Emitente", CONVENIO == 1 ? 0 : 1, isOfOthers ? "T" : "P"),
             amount("Valor Total", 13, 2, total), amount("Base de Cálculo do ICMS", 13, 2, icmsBase),
             amount("Valor do ICMS", 13, 2, icms), amount("Isenta ou não tributada", 13, 2, exempt),
             amount("Outras", 13, 2, other), amount("Alíquota", 4, 2, icmsRate), shared.situation});
    }
    Sums& sums = sumsOf(document);
    sums.total += document.total;
    sums.icmsBase += document.icmsBase;
    sums.icms += document.icms;
    sums.ipiBase += document.ipiBase;
    sums.ipi += document.ipi;
}

void SintegraFile::GRAVA_51_IPI(const FiscalDocument& document, const SharedFields& shared) {
    std::vector<TaxedPart> items;
    for (const FiscalItem& item : document.items)
        items.push_back({cfopOf(item, shared), 0, {item.total, item.ipi, item.ipiExempt, item.ipiOther}});
    const TaxedPart whole{
        shared.cfop, 0, {document.total, document.ipi, document.ipiExempt, document.ipiOther}};
    for (const auto& [cfop, rate, amounts] : partsOf(whole, items))
        GRAVA_REGISTRO_ORDENADO(
            51, shared.dayAndNumber,
            {shared.partyAndDay, text("Série", CONVENIO == 1 ? 2 : 3, document.series),
             shared.subseriesAndNumber, cfop, amount("Valor Total", 13, 2, amounts[0]),
             amount("Valor do IPI", 13, 2, amounts[1]), amount("Isenta ou não tributada", 13, 2, amounts[2]),
             amount("Outras", 13, 2, amounts[3]), blanks(20), shared.situation});
}

// Under the CFOPs of what bears it: beside that, a note may sell goods for which it was withheld earlier.
void SintegraFile::GRAVA_53_SUBSTITUICAO(const FiscalDocument& document, const SharedFields& shared) {
    std::vector<TaxedPart> items;
    for (const FiscalItem& item : document.items)
        if (item.substitution != 0)
            items.push_back({cfopOf(item, shared), 0, {item.substitutionBase, item.substitution}});
    double expenses = document.expenses;
    const TaxedPart whole{shared.cfop, 0, {document.substitutionBase, document.substitution}};
    for (const auto& [cfop, rate, amounts] : partsOf(whole, items))
        GRAVA_REGISTRO_ORDENADO(53, shared.dayAndNumber,
                                {shared.partyAndDay, shared.modelAndSeries, shared.subseriesAndNumber, cfop,
                                 text("Emitente", CONVENIO == 1 ? 0 : 1, "P"),
                                 amount("Base de Cálculo da Substituição", 13, 2, amounts[0]),
                                 amount("ICMS retido", 13, 2, amounts[1]),
                                 amount("Despesas Acessórias", 13, 2, std::exchange(expenses, 0)),
                                 shared.situation, blanks(30)});
}

// Products

void SintegraFile::GRAVA_54_PRODUTOS(const FiscalDocument& document, const SharedFields& shared) {
    std::string key = joined(
        {shared.party, text("Série", 3, document.series), shared.number, std::string(kItemDigits, '0')});
    const std::string start = joined({shared.party, shared.modelAndSeries, shared.subseriesAndNumber});
    const auto add = [&](int place, const std::string& cfop, const FiscalItem& item) {
        const Field itemNumber = number("Número do Item", kItemDigits, place);
        std::ranges::copy(itemNumber.text, key.end() - kItemDigits);
        GRAVA_REGISTRO_ORDENADO(
            54, key,
            {start, cfop, text("CST", CONVENIO == 1 ? 0 : 3, item.cst), itemNumber,
             text("Código do Produto", kProductWidth, item.code),
             amount("Quantidade", CONVENIO == 1 ? 13 : 11, 3, item.quantity),
             amount("Valor do Produto", 12, 2, item.value), amount("Valor do Desconto", 12, 2, item.discount),
             amount("Base de Cálculo do ICMS", 12, 2, item.icmsBase),
             amount("Base de Cálculo da Substituição", 12, 2, item.substitutionBase),
             amount("Valor do IPI", 12, 2, item.ipi), amount("Alíquota do ICMS", 4, 2, item.icmsRate)});
    };
    int place = 0;
    for (const FiscalItem& item : document.items) {
        const std::string& cfop = cfopOf(item, shared);
        add(++place, cfop, item);
        sumsOf(document).quantity += item.quantity;
        ACUMULA_75(item, cfop);
    }
    if (document.items.isEmpty()) {
        FiscalItem complement;
        complement.discount = document.total - document.ipi - document.substitution - document.freight -
                              document.insurance - document.otherExpenses;
        complement.icmsBase = document.icmsBase;
        complement.icmsRate = rateOfComplement(document);
        complement.substitutionBase = document.substitutionBase;
        complement.ipi = document.ipi;
        add(kComplement, shared.cfop, complement);
    }
    // An expense stands where products have their discount. Their ICMS bases have it already.
    for (const auto& expense : kExpenses) {
        FiscalItem item;
        item.discount = document.*expense.amount;
        if (item.discount != 0) add(expense.item, shared.cfop, item);
    }
}

std::string SintegraFile::textsOf75(const FiscalItem& item) const {
    return joined({m_period, text("Código do Produto", kProductWidth, item.code),
                   text("Código NCM", 8, CODIGOncmZUNOtoFISCAL(item.ncm)),
                   text("Descrição", 53, item.description.value(0)),
                   text("Unidade de Medida", 6, item.unit)});
}

// ICMS rate and reduction are those within the state, if the product was traded there. Suppliers in the
// Simples Nacional have lower ones, and samples no IPI.
void SintegraFile::ACUMULA_75(const FiscalItem& item, const std::string& cfop) {
    int& place = m_places[item.code];
    const bool isFirst = place == 0;
    if (isFirst) {
        m_products.emplace_back(textsOf75(item));
        place = int(m_products.size());
    }
    Product& product = m_products[size_t(place) - 1];
    const double ownRate = cfop[0] == '2' || cfop[0] == '6' ? 0 : item.icmsRate;
    if (isFirst || ownRate > product.ownRate) {
        product.cst = item.cst;
        product.icmsRate = item.icmsRate;
        product.icmsReduction = item.icmsReduction;
    }
    product.ownRate = std::max(product.ownRate, ownRate);
    product.ipiRate = std::max(product.ipiRate, item.ipiRate);
    product.substitutionBase += item.substitutionBase;
}

void SintegraFile::GRAVA_75_PRODUTOS() {
    const int wider = CONVENIO == 3 ? 1 : 0;  // three fields have shared the place of the CST since 2004
    for (const Product& product : m_products)
        GRAVA_REGISTRO_ORDENADO(
            75, std::string_view(product.texts).substr(16, kProductWidth),
            {product.texts, text("Situação Tributária", 3 - 3 * wider, product.cst.trimmed() + "000"),
             amount("Alíquota do IPI", 4 + wider, 2, product.ipiRate),
             amount("Alíquota do ICMS", 4, 2, product.icmsRate),
             amount("Redução da Base de Cálculo", 4 + wider, 2, product.icmsReduction),
             amount("Base de Cálculo da Substituição", 12 + wider, 2, product.substitutionBase)});
}

// Consumer notes: one record for each unbroken run of numbers of a model, day and series.

void SintegraFile::addConsumerNote(const FiscalDocument& document, const QString& model) {
    const Field number = numberOf(document);
    ConsumerNotes note{.model = model,
                       .series = document.series,
                       .day = document.day,
                       .isEntry = document.isEntry(),
                       .first = std::stoi(number.text),
                       .icmsRate = document.icmsRate};
    note.last = note.first;
    // The record can't mark a cancelled note: its number stays in the run, without its amounts.
    if (!document.isCancelled())
        note.amounts = {document.total, document.icmsBase, document.icms, document.icmsExempt,
                        document.icmsOther};
    m_consumerNotes.emplace(joined({text("Modelo", 2, model), day("Data", document.day),
                                    text("Série", 3, document.series), number}),
                            note);
}

void SintegraFile::GRAVA_61_RESUMO() {
    for (auto next = m_consumerNotes.begin(); next != m_consumerNotes.end();) {
        ConsumerNotes run = next->second;
        for (; ++next != m_consumerNotes.end() && next->second.follow(run); run.last = next->second.last)
            std::ranges::transform(run.amounts, next->second.amounts, run.amounts.begin(), std::plus());
        const auto& [total, icmsBase, icms, exempt, other] = run.amounts;
        const Field issue = day("Data de Emissão", run.day);
        GRAVA_REGISTRO_ORDENADO(
            61, issue,
            {blanks(28), issue, text("Modelo", 2, run.model),
             text("Série", 3, SIS_TIRASTRING(run.series, -1)),
             text("Subsérie", 2, SIS_TIRANUMERO(run.series, ladoDIREITO, 0)),
             number("Número inicial", 6, run.first), number("Número final", 6, run.last),
             amount("Valor Total", 13, 2, total), amount("Base de Cálculo do ICMS", 13, 2, icmsBase),
             amount("Valor do ICMS", 12, 2, icms), amount("Isenta ou não tributada", 13, 2, exempt),
             amount("Outras", 13, 2, other), amount("Alíquota", 4, 2, run.icmsRate), blanks(1)});
        Sums& sums = run.isEntry ? entries : exits;
        sums.total += total;
        sums.icmsBase += icmsBase;
        sums.icms += icms;
    }
}

void SintegraFile::GRAVA_70_CONHECIMENTO(const Table& bill, const Table& carrier) {
    const Field issue = day("Data de Emissão", bill.date("DATCONTCTE"));
    GRAVA_REGISTRO_ORDENADO(
        70, issue.text,
        {taxNumber(carrier.text("CGCTRANS")), text("Inscrição Estadual", 14, carrier.text("INSCTRANS")),
         issue, text("Unidade da Federação", 2, carrier.text("ESTTRANS")),
         text("Modelo", 2, fileModelOf(bill.text("ESPECIECTE"))), text("Série", 3, bill.text("SERIECTE")),
         number("Número", 6, bill.integer("NUMNOTACTE")), cfopField(bill.text("CODFISCTE")),
         amount("Valor Total", 13, 2, bill.number("VALCONTCTE")),
         amount("Base de Cálculo do ICMS", 14, 2, bill.number("INCICMCTE")),
         amount("Valor do ICMS", 14, 2, bill.number("VALICMCTE")),
         amount("Isenta ou não tributada", 14, 2, bill.number("ISEICMCTE")),
         amount("Outras", 14, 2, bill.number("OUTICMCTE")), text("CIF/FOB", 1, bill.text("CODFRETCTE")),
         text("Situação", 1, cancellationMark(bill.text("SITUACTE")))});
}

bool SintegraFile::GRAVA_90_TOTAL_ARQUIVO(const QString& path) {
    GRAVA_61_RESUMO();
    GRAVA_75_PRODUTOS();
    std::string counts = companyNumbers();
    for (const auto& [type, lines] : m_lines)
        if (type >= 50)
            counts += joined({number("Tipo", 2, type), number("Total de registros", 8, lines.count())});
    counts += joined({number("Tipo", 2, 99), number("Total geral", 8, KTOTGRAVADOS() + 1)});
    GRAVA_REGISTRO_ORDENADO(
        90, {}, {text("Totais", 123, QString::fromStdString(counts)), number("Registros 90", 1, 1)});

    return writeExternalFile(path, [&](QIODevice& file) {
        QByteArray block;
        const auto writeBlock = [&] { return file.write(block) == block.size() && (block.resize(0), true); };
        const auto write = [&](std::string_view, const char* line) {
            block.append(line, kLineSize);
            return block.size() < kBlockSize || writeBlock();
        };
        ItemNumbers numbers{CONVENIO == 1 ? 32 : 34};
        const auto writeItem = [&](std::string_view key, char* line) {
            numbers.set(key, line);
            return write(key, line);
        };
        for (auto& [type, lines] : m_lines)
            if (!(type == 54 ? lines.take(writeItem) : lines.take(write))) return false;
        block.append('\x1A');
        return writeBlock();
    });
}
