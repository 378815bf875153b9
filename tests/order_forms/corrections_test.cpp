// What is typed wrong and corrected, in a new document or after it was stored, leaves the same records as what
// is typed right at once. So does an order that is copied, was quoted, is delivered in parts or read from a
// file; and goods that come back leave nothing. Other documents and mistakes: --gtest_random_seed=2, 3...
#include <QApplication>
#include <QComboBox>
#include <QGroupBox>
#include <QListWidget>
#include <QMessageBox>
#include <QScopedValueRollback>
#include <QTabWidget>
#include <random>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "fiscal_files/imports/read_order.h"
#include "framework/state/state.h"
#include "order_forms/quotes/quote_grid.h"
#include "order_forms/typing/order_entry.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote_situation.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/proposals.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "products/catalogue/prices.h"
#include "support/lines.h"
#include "support/quote_company.h"
#include "support/resolute_user.h"
#include "support/sums.h"
#include "support/ui/test_user.h"

namespace {

// What can be typed, under the names that its control has in the forms.
struct Field {
    const char* names;
    const char* choices;  // nothing: it stays as proposed; "#": the digit of CFOPs for the customer's state
};
constexpr const char *kCustomer = "TXTCODCLIPED|TXTCODCLICTV", *kTerms = "TXTCODTCPPED|TXTCODTCPCTV",
                     *kCfop = "TXTCODFISPED1|TXTCODFISCTV", *kSalesman = "TXTCODVENPED|TXTCODVENCTV",
                     *kCarrier = "TXTCODTRANPED|TXTCODTRANCTV", *kQuoteNumber = "TXTNUMCOTPED",
                     *kBaseDay = "TXTDBASFATPED|TXTDBASFATCTV", *kNature = "TXTNOMENATPED",
                     *kServiceKind = "RADTIPOSERPED|RADTIPOSERCTV", *kMeans = "CMBMEIOPAGPED|CMBMEIOPAGCTV",
                     *kFreightMode = "CMBCODFRETPED|CMBCODFRETCTV", *kFreight = "TXTVALFREPED|TXTVALFRECTV",
                     *kInsurance = "TXTVALSEGPED|TXTVALSEGCTV", *kPurpose = "RADFINANFEPED",
                     *kDestination = "RADDESTMERPED|RADDESTMERCTV", *kReturnedNote = "TXTNFREFEPED",
                     *kItsDay = "TXTDTREFEPED", *kAdvance = "TXTPREREFEPED";
const QList<Field> kHeader{
    {kCustomer, "C1|C2|C3|C4"},
    {kTerms, "||1X|2X|3X"},
    {kBaseDay, "05/03/2026|10/03/2026"},
    {kMeans, "|||15 - Boleto Bancário"},
    {"TXTOBSPRACTV", "IMEDIATO"},
    {kCfop, "||#.102|#.405|#.403|#.910|#.152"},
    {"TXTCODSERPED|TXTCODSERCTV", "1401|1702"},
    {"TXTMUNPREPED|TXTMUNPRECTV", "||SPAUL|CURIT"},
    {"TXTALIQISSPED|TXTALIQISSCTV", "||3,00"},
    {"TXTALIQIRFPEDINF|TXTALIQIRFCTV", "||1,00"},
    {kServiceKind, "||Prestação de Serviço|Recibo de Locação"},
    {kNature, "REVISÃO|PINTURA"},
    {kSalesman, "||V1|V2"},
    {"TXTCOMIVENPED|TXTCOMIVENCTV", "|||2,00"},
    {kDestination, "||Consumidor Final|Revenda"},
    {kQuoteNumber, ""},  // only named by mistake: what was quoted stays agreed, whoever pays
    {kCarrier, "||T1|T2"},
    {kFreightMode, "0-Remetente(CIF)|1-Destinatário(FOB)"},
    {kFreight, "|12,34"},
    {kInsurance, "||5,55"},
    {"TXTPACQTDEPED|TXTPACQTDECTV", "1|3"},
    {"CMBTPTRANSPED|CMBTPTRANSCTV", ""},
    {kPurpose, ""},
    {kReturnedNote, ""},
    {kItsDay, ""},
    {kAdvance, "||SINAL"}};
const QList<Field> kOfProducts{{"TXTCODTDEPEM", "|01|02"},
                               {"TXTQTDITEPEM", "1|7,5|10"},
                               {"TXTCUSDIGPEM", "||80|99,99|F8"},
                               {"TXTCODFISPEM", "||#.949|#.102I"},
                               {"TXTVALDCOMPEM", "||5,00"}};
const QList<Field> kOfServices{{"TXTQTDITESER|TXTQTDITEPEM", "1|7,5|10"},
                               {"TXTCUSTODIGSER|TXTCUSDIGPEM", "80|9999,99"},
                               {"GRDDESCRSER", "REVISÃO|PINTURA"}};
struct Items {
    QStringList codes;  // the first one is in each document
    const QList<Field>& fields;
    const char *code, *ok, *remove;
    const char *button, *window;  // of orders; quotes have them on a tab
};
const Items kProducts{{"A7", "M3", "Z1"},
                      kOfProducts,
                      "TXTCODMATPEM",
                      "BTNOKMAT|BTNMATOK",
                      "BTNEXCLUSAOPRODUTO|BTNMATEXCLUI",
                      "BTNPRODUTOS",
                      "TFRMPEDDIGPRODUTO"};
const Items kServices{{"1", "2"},         kOfServices,    "TXTITEMSERPEM|TXTITEMSERCTV",
                      "BTNSEROK",         "BTNSEREXCLUI", "BTNSERVICOS",
                      "TFRMPEDDIGSERVICO"};
struct Form {
    const char* window;
    QList<Items> items;
    bool isQuote = false;
};
const Form kProductOrder{"TFRMPEDINCALTPRODUTOS", {kProducts}},
    kServiceOrder{"TFRMPEDINCALTSERVICOS", {kServices}},
    kQuote{"TFRMFATURCTVINCALT", {kProducts, kServices}, true};

constexpr const char* kOfTable = "F8";  // a price that is chosen from a table
constexpr const char* kCustomers[] = {"C1", "C2", "C3", "C4"};

// By names of controls, those of an item behind its code: "A7/TXTQTDITEPEM".
using Values = QMap<QString, QString>;

// Customers, terms and cities have something of their own or not, as the dice fall; and somebody types there.
struct Office : QuoteCompany {
    // Copies, and orders from quotes or files, propose equal instalments again.
    explicit Office(unsigned seed, bool splitsByHand = false) {
        std::mt19937 random(seed);
        const auto either = [&random](const char* one, const char* other = "") {
            return random() % 2 ? one : other;
        };
        for (const char* gift : {"5.910", "6.910"})
            addCfop(gift, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"NATUREFIS", "BRINDE"}});
        for (const char* customer : {"C1", "C2"}) {
            TmanFATURCTV quote = mixedQuote();
            quote.CODCLICTV = customer;
            quote.DESTMERCTV = "S";
            quote.campVALFRECTV = 50;
            quoteProduct(quote, "A7", 3, 81);
            quoteProduct(quote, "M3", 3, 81).PEM_CODFISPEM = "5.910";
            stored(quote);
        }
        znGERAL.KISTEMRECIBOdeLOCACAO = true;
        company.change("FATURINS", {{"CODTCPINS", "1X"}, {"CODTRANS", "T1"}, {"CODCOMINS", "BOL"}});
        const QString usual = random() % 3 ? ".102" : either(".405", ".102I");
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, '5' + usual) &&
                    ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, usual == ".405" ? "6.102" : '6' + usual));
        EXPECT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S") && GRAVAFLAG(flg19DESTMERINS, "I"));
        addCfop("5.405", {{"CSTIPIFIS", "53"}, {"NATUREFIS", "REVENDA"}});
        for (const QString state : {"5", "6"}) {
            addCfop(state + ".949", {{"CSTICMFIS", "040"}});
            addCfop(state + ".152", {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}, {"NATUREFIS", "TRANSFERÊNCIA"}});
        }
        change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
        company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
        change("ESTOQMAT", {"A7"}, {{"ULTVALENT", 55}});
        company.add("LIVROSER", {{"CODSERSMU", "1702"}, {"NOMESMU", "DIGITAÇÃO"}, {"ALIQISSSMU", 5}});
        company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
        for (const char* product : {"A7", "M3", "Z1"})
            company.add("ESTOQMPR", {{"CODMATMPR", product}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 70}});
        company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
        company.add("FATURTRA", {{"CODTRANS", "CORREIO"}});  // takes the orders of files
        company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 3}});
        company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 1}});
        company.add("CONTATCO", {{"CODIGOTCO", "BOL"}});
        change("FATURTCP", {"2X"}, {{"INFPAGTCP", either("15")}});
        change("FATURTCP", {"3X"},
               {{"INFPAGTCP", either("90")}, {"FLAG_TCP", splitsByHand ? either("S") : ""}});
        change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", either("S")}});
        change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", either("S")}});
        company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                                 {"RAZSOCCLI", "ANA SOUZA"},
                                 {"SITUATICLI", "A"},
                                 {"CGCCLI", "52998224725"},
                                 {"INSCRCLI", "ISENTO"},
                                 {"CIDADECLI", "SÃO PAULO"},
                                 {"ESTADOCLI", "SP"},
                                 {"FLAG_CLI", QString(15, ' ') + "N"}});
        company.add("CONTACLI", {{"CODIGOCLI", "C4"},
                                 {"RAZSOCCLI", "PREFEITURA"},
                                 {"SITUATICLI", "A"},
                                 {"CGCCLI", "11222333000181"},
                                 {"INSCRCLI", "ISENTO"},
                                 {"CIDADECLI", "SÃO PAULO"},
                                 {"ESTADOCLI", "SP"}});
        for (const char* customer : kCustomers) {
            const QString withholding = QString(either("SS  S S")).leftJustified(15),
                          paysIcms = customer < QString("C3") ? "S " : "N ";
            change("CONTACLI", {customer},
                   {{"NOMECONCLI", either("MARIA", "RUI")},
                    {"CODTCPCLI", either("2X")},
                    {"CODTRACLI", either("T2")},
                    {"CODVENCLI", either("V1", "V2")},
                    {"CODCOMCLI", either("BOL")},
                    {"FLAG_CLI", withholding + paysIcms + either("S", " ") + either("S")},
                    {"CODFISCLI", either(customer == QString("C2") ? "6.403" : "5.405")}});
            company.add("CONTACOM", {{"CLIFORCOM", customer},
                                     {"REFECOM", "SINAL"},
                                     {"TIPOCOMCOM", "R"},
                                     {"SITUACOM", "T"},
                                     {"VALTITCZ", 50},
                                     {"VALLIQCZ", 50}});
            const auto price = random() % 3 ? std::pair("PREVENTPR", 33) : std::pair("PERCPRETPR", 10);
            company.add("CONTATPR", {{"CODCLITPR", customer}, {"CODMATTPR", either("A7", "M3")}, price});
        }
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
        znGERAL.TIPOEMPSIM = either("N", "M");
        change("ESTOQRED", {"01", "TD"}, {{"PERICMCRED", 33.33}, {"STRPERRED", 40}, {"PICMFCPRED", 2}});
        const QString reduced = either("000", "020"), substituted = either("000", "010"),
                      inSimples = either("101", "202"), ofOthers = hasMargins(seed) ? inSimples : "101";
        for (const char* situation : {"010", "020"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
        change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", substituted}, {"CSOSNFIS", inSimples}});
        for (const QString state : {"5", "6"}) {
            change("LIVROFIS", {state + ".102"}, {{"CSTICMFIS", reduced}});
            addCfop(state + ".102I", {{"CSTICMFIS", reduced}, {"NATUREFIS", "IMPORTADOS"}});
            addCfop(state + ".403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
            for (const QString cfop : {".102", ".102I", ".403", ".910", ".949", ".152"})
                change("LIVROFIS", {state + cfop},
                       {{"CSOSNFIS", cfop == ".403" ? QString("202") : ofOthers}});
        }
        change("LIVROFIS", {"5.102I"}, {{"CODEVEFIS", "VENDA"}});
        // The company may withhold the ICMS of some goods for a customer's state, and cities have own rates.
        company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "7013.37.00"}, {"ALIIPICLF", 10}});
        company.add("ESTOQRED",
                    {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}, {"PERICMCRED", 10}});
        if (!hasMargins(seed)) change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
        for (const char* service : {"1401", "1702"}) {
            change("LIVROSER", {service}, {{"CODSERFED", either("07.10", "14.01")}});
            if (random() % 2)
                company.add("LIVROSER", {{"CODSERSMU", service},
                                         {"CODMUNSMU", either("CURIT", "SPAUL")},
                                         {"ALIQISSSMU", 4},
                                         {"ALIQIRFSER", either("1", "0")}});
        }
    }

    // All goods have one for the substitution, or "M3" has none, and is sold under a CFOP of its own.
    static bool hasMargins(unsigned seed) { return seed % 2 == 0; }

    // The name that the window on top has for it, if it has any.
    static QString nameOf(const QString& names) {
        for (const QString& name : names.split('|'))
            if (QApplication::activeWindow()->findChild<QWidget*>(name)) return name;
        return {};
    }
    void typeInto(const QString& name, const QString& value) {
        const QWidget& control = user.findWidget(name);
        for (auto* tabs : control.window()->findChildren<QTabWidget*>())
            for (int page = 0; page < tabs->count(); ++page)
                if (tabs->widget(page)->isAncestorOf(&control)) user.showTab(tabs->tabText(page));
        if (qobject_cast<const QComboBox*>(&control) || qobject_cast<const QGroupBox*>(&control))
            return user.choose(name, value);
        user.focus(name);
        if (value == kOfTable) {
            user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
            return user.key(Qt::Key_F8);
        }
        user.key(Qt::Key_A, Qt::ControlModifier);
        user.key(Qt::Key_Delete);
        user.typeHere(value);
        user.key(Qt::Key_Tab);
    }
    // What isn't there yet; tells whether there was anything.
    bool type(const QList<Field>& fields, const Values& values, const QString& item = {}) {
        bool hasTyped = false;
        const bool hasTablePrice = !isPricedForCustomer(seen[kCustomer], item.section('/', 0, 0));
        for (const Field& field : fields) {
            const QString key = item + field.names, name = nameOf(field.names);
            if (name.isEmpty() || !user.findWidget(name).isEnabled() || !values.contains(key) ||
                values[key] == user.text(name).trimmed() || (values[key] == kOfTable && !hasTablePrice))
                continue;
            typeInto(name, values[key]);
            hasTyped = true;
        }
        for (const Field& field : fields)
            if (const QString name = nameOf(field.names); !name.isEmpty())
                seen[item + field.names] = hasTablePrice && values.value(item + field.names) == kOfTable
                                               ? kOfTable
                                               : user.text(name).trimmed();
        return hasTyped;
    }
    void typeItems(const Items& items, const Values& values) {
        for (const QString& code : items.codes) {
            const QString deposit = code + "/TXTCODTDEPEM";
            const bool isWanted = values.contains(code);
            // A product keeps its deposit as long as it is there.
            const bool isElsewhere = values.contains(deposit) && values[deposit] != seen.value(deposit);
            if (seen.contains(code) && (!isWanted || isElsewhere)) {
                typeInto(nameOf(items.code), code);
                user.answer("EXCLUSÃO", "Sim");
                user.press(nameOf(items.remove));
                seen.remove(code);
            }
            if (!isWanted) continue;
            typeInto(nameOf(items.code), code);
            if (type(items.fields, values, code + "/") || !seen.contains(code)) user.press(nameOf(items.ok));
            seen[code] = code;
        }
    }
    // What he has paid before, which takes a window of its own.
    void typeAdvance(const Values& values) {
        if (values.value(kAdvance) == seen.value(kAdvance)) return;
        user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
            if (!values.value(kAdvance).isEmpty()) user.press("CHKAPRESENTABAIXADOS");
            type({{kAdvance, ""}}, {{kAdvance, values.value(kAdvance)}});
            user.press("BTNOK");
        });
        user.press("BTNRECEBER");
    }
    void typeForm(const Form& form, const Values& values) {
        type(kHeader, values);
        typeAdvance(values);
        for (const Items& items : form.items) {
            if (form.isQuote) {
                typeItems(items, values);
                continue;
            }
            user.inForm(items.window, [&] {
                typeItems(items, values);
                user.press("BTNSAIDA");
            });
            user.press(items.button);
        }
        type(kHeader, values);  // what came with another customer in the place of what was typed
    }
    void enter(
        const Form& form, const QList<Values>& attempts, TfmINCALT mode = fmINCLUSAO, int order = 1,
        const std::function<void()>& more = [] {}) {
        user.isSplitting = !attempts.isEmpty();
        const auto work = [&] {
            for (const Values& values : attempts) typeForm(form, values);
            more();
            user.press("BTNOK");
        };
        if (form.isQuote) {
            user.inForm("TFRMFATURCTVMANUT", [&] {
                user.inForm(form.window, work);
                user.press(mode == fmINCLUSAO ? "BTNNOVA" : "BTNALTERA");
                user.press("BTNSAIDA");
            });
            return FATURCTV_MANUT();
        }
        user.inForm(form.window, work);
        const QScopedValueRollback onlyThese(
            &form == &kProductOrder ? znGERAL.KISTEMalgumSERVICO : znGERAL.KISTEMNFdePRODUTO, false);
        EXPECT_TRUE(mode == fmINCLUSAO || seekOrder(DMFATURA.TBFATURPED, order));
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(mode));
    }

    // Of customers, salesmen and carriers that are not in the right document.
    static void changeRegistersOfOthers(const Values& right) {
        const auto others = [&right](const QString& names, const QStringList& codes) {
            QStringList found = codes;
            found.removeAll(right.value(names));
            return found;
        };
        for (const QString& customer : others(kCustomer, {"C1", "C2", "C3", "C4"})) {
            change("CONTACLI", {customer},
                   {{"NOMECONCLI", "EVA"},
                    {"CODTCPCLI", "3X"},
                    {"CODTRACLI", ""},
                    {"CODVENCLI", ""},
                    {"CODCOMCLI", ""},
                    {"CODFISCLI", ""}});
            for (const char* product : {"A7", "M3"})
                if (CONTATPR.seek({customer, product}))
                    change("CONTATPR", {customer, product}, {{"PREVENTPR", 44}});
        }
        for (const QString& salesman : others(kSalesman, {"V1", "V2"}))
            change("FATURVEN", {salesman}, {{"COMISVEN", 7}});
        for (const QString& carrier : others(kCarrier, {"T1", "T2"}))
            change("FATURTRA", {carrier}, {{"PLACATRA", "XYZ-9876"}, {"ESTPLACTRA", "SP"}});
    }
    // What the customer has of his own need not be typed.
    static Values proposalsFor(const QString& customer) {
        EXPECT_TRUE(CONTACLI.seek({customer}));
        const auto own = [](const char* column) { return CONTACLI.table.text(column); };
        return {{kTerms, own("CODTCPCLI")},
                {kSalesman, own("CODVENCLI")},
                {kCarrier, own("CODTRACLI")},
                {kCfop, own("CODFISCLI")}};
    }

    // All columns but those that tell when a document was typed and altered, and these. How a product's CFOP
    // and the price below a customer's own one have come about only counts for the next customer.
    QSet<QString> records(const QString& leftOut = {}) const {
        const QRegularExpression others("^(HORA|HORSOL|DATAALT|QUEMALT|CFODIG|VUNIENT|CODPRE" + leftOut +
                                        ")");
        QSet<QString> found;
        for (const char* table : {"FATURPED", "FATURCTV", "FATURPEM", "FATURPAR", "CONTACOM", "ESTOQMAT",
                                  "ESTOQMOV", "LIVRON03", "LIVROMER", "CONTBLOG", "CONTBINT"}) {
            QStringList columns;
            for (const Column& column : Structure::expected(table)->columns)
                if (!column.name.contains(others)) columns << column.name;
            for (int row = 0; const QString& record : Accounting::rows(table, columns))
                for (++row; const QString& column : columns) {
                    QString value = record.section('|', columns.indexOf(column), columns.indexOf(column));
                    // What was typed into a stored document is noted as such, also when it is proposed today.
                    // So is the place of a service that was typed for a wrong customer.
                    const auto withoutPlace = [&value](auto letters) {
                        return withFlag(value, letters, ' ' + flagOf(value, letters).mid(1));
                    };
                    if (column == "FLAG_PED")
                        for (const auto origin : {flg48a50ORIGENS, flg58a60ORIGENS, flg31a40PEDIDOARQ})
                            value = withFlag(withoutPlace(flg51a56INFORMADOS), origin, {});
                    if (column == "FLAG_PEM") {
                        QString letters = flagOf(value, flg13a15INFORMADOS);
                        value = withFlag(value, flg13a15INFORMADOS,
                                         letters.replace(int(ProposedOfProduct::Cfop), 1, ' '));
                    }
                    if (column == "FLAG_CTV")
                        value = withFlag(withoutPlace(flg14a17INFORMADOS), flg20a25ORIGENS, {});
                    found << QString("%1 %2 %3: ").arg(table).arg(row).arg(column) + value;
                }
        }
        for (const auto& [deposit, reserved] : Sums("ESTOQDEP", {"CODMATDEP", "CODTDEDEP"}, "QTDEPED"))
            found << QString("reserved %1: %2").arg(deposit).arg(reserved);
        for (const QString& text :
             Accounting::rows("FATUROPE", {"NUMPEDOPE", "TIPHISTOPE", "CODMATOPE", "NUMHISTOPE", "HISTOPE"}))
            found << "text " + text;
        return found;
    }

    // Some answers are always the same.
    struct Clerk : TestUser {
        using TestUser::answer;
        int answer(QDialog& dialog) override {
            if (const auto* box = qobject_cast<QMessageBox*>(&dialog);
                box && box->text().contains("O ADIANTAMENTO "))
                answer(box->text());
            if (dialog.findChild<QWidget*>("GRPPARCELAS"))
                inForm("TFRMPEDFATURAMENTO", [this] { typeInstalments(); });
            return TestUser::answer(dialog);
        }
        // 10.00 each, and the last one pays the rest.
        void typeInstalments() {
            auto& list = find<QListWidget>("LBXPARC");
            double rest = text("LBLVALASERRATEADO").remove('.').replace(',', '.').toDouble();
            for (int last = list.count() - 1, each = 0; isSplitting && each <= last; ++each) {
                list.setCurrentRow(each);
                press("BTNCORRIGE");
                type("TXTVALTOTPAR", QString::number(each < last ? 10 : rest, 'f', 2).replace('.', ','));
                press("BTNOKPARC");
                rest -= 10;
            }
            press("BTNOK");
        }
        bool isSplitting = true;
    };

    const Accounting accounting{company};
    Clerk user;
    Values seen;  // in the document, when its windows were left
};

struct Corrections : testing::TestWithParam<const Form*> {
    // Any document, or one that is in part like another.
    Values document(const Values& like = {}) {
        Values values = like;
        const auto choose = [&](const QString& key, const QString& choices) {
            const QStringList all = choices.split('|');
            if (like.isEmpty() || random() % 2) values[key] = all[int(random() % unsigned(all.size()))];
        };
        for (const Field& field : kHeader) choose(field.names, field.choices);
        for (const Items& items : form.items)
            for (const QString& code : items.codes) {
                const bool isFirst = code == items.codes[0];
                choose(code, isFirst ? code : code + '|');
                for (const Field& field : items.fields)
                    if (!isFirst || field.choices[2] != '#')  // one has the main CFOP
                        choose(code + '/' + field.names, field.choices);
            }
        return values;
    }
    // What has to be typed for it. Who is no taxpayer resells nothing.
    Values typed(Values values) const {
        const QString customer = values[kCustomer];
        QString& cfop = values["M3/TXTCODFISPEM"];
        if (!Office::hasMargins(seed) && cfop.isEmpty() && form.items[0].codes.contains("M3"))
            cfop = "#.102I";
        values.removeIf([&](const auto& value) {
            return value.value().isEmpty() || (customer >= "C3" && value.value() == "Revenda");
        });
        for (QString& value : values)
            value.replace('#', customer == "C2" ? '6' : '5').replace("6.405", "6.403");
        return values;
    }

    // Discounts from a chosen table's price are judged by that, also when another price is typed afterwards.
    static void keepToTablesOf(const Values& right, Values& mistaken) {
        mistaken.removeIf([&right](const auto& value) {
            return value.value() == kOfTable && right.value(value.key()) != kOfTable;
        });
    }

    // What is typed into a stored document that was one of these. It keeps what was not the wrong customer's
    // own, as that may have been typed.
    static Values correctionOf(const Values& seen, const Values& proposed, const QList<Values>& documents) {
        Values correction;
        for (const auto& [key, value] : seen.asKeyValueRange())
            if (std::ranges::any_of(documents, [&key](const Values& each) { return each.contains(key); }) ||
                (key.startsWith("TXTCOD") && (value.isEmpty() || value != proposed.value(key))))
                correction[key] = value;
        return correction;
    }

    static void expectRecords(const QSet<QString>& found, const QSet<QString>& expected, const char* when) {
        // Texts of items that are gone stay, and nobody reads them.
        static const QRegularExpression noText("^(?!text)");
        QStringList differences;
        for (const QString& record : expected - found) differences << record + " <== right";
        differences += (found - expected).values().filter(noText);
        differences.sort();
        EXPECT_EQ(differences.join('\n').toStdString(), "") << when;
    }

    const Form& form = *GetParam();
    const unsigned seed = unsigned(GTEST_FLAG_GET(random_seed));
    std::mt19937 random{seed};
};

TEST_P(Corrections, LeaveNoTraceOfMistakes) {
    const Values meant = document(), right = typed(meant);
    Values wrong = typed(document(meant)), worse = typed(document(meant));
    wrong[kQuoteNumber] = QString::number(random() % 3);
    worse[kQuoteNumber] = QString::number(random() % 3);
    for (Values* mistaken : {&wrong, &worse}) keepToTablesOf(right, *mistaken);
    QString typing;
    QDebug(&typing) << "seed" << seed << "\nright:" << right << "\nwrong:" << wrong << "\nworse:" << worse;
    SCOPED_TRACE(typing.toStdString());

    Values atOnce, correction, ofStored;
    QSet<QString> expected;
    {
        Office office(seed, true);
        const Values proposed = Office::proposalsFor(right[kCustomer]);
        office.enter(form, {right});
        atOnce = office.seen;
        expected = office.records();
        office.enter(form, {}, fmALTERACAO);
        expectRecords(office.records(), expected, "after it was only opened again");
        for (const auto& [key, value] : office.seen.asKeyValueRange())
            if (right.contains(key) || wrong.contains(key) || worse.contains(key)) correction[key] = value;
        ofStored = correctionOf(office.seen, proposed, {right, wrong, worse});
    }
    for (const bool isStored : {false, true}) {
        Office office(seed, true);
        if (isStored) wrong.remove(kQuoteNumber);  // what was stored with a quote keeps its terms
        office.enter(form, isStored ? QList{wrong} : QList{wrong, worse, correction});
        if (isStored) {
            Office::changeRegistersOfOthers(atOnce);
            office.enter(form, {worse, ofStored}, fmALTERACAO);
        }
        expectRecords(office.records(), expected, isStored ? "after it was stored" : "at once");
    }
}

// He looks at no other field again: typed terms, salesman and freight were gone after a wrong customer, or
// after the number of a wrong quote.
TEST_P(Corrections, WhoMistypesOneFieldForAMomentLosesNothingElse) {
    Values right = typed(document());
    right.remove(kMeans);  // terms that may be free take them away
    QString typing;
    QDebug(&typing) << "seed" << seed << right;
    SCOPED_TRACE(typing.toStdString());
    QSet<QString> expected;
    {
        Office office(seed, true);
        office.enter(form, {right});
        expected = office.records();
    }
    Office office(seed, true);
    office.enter(form, {right}, fmINCLUSAO, 1, [&] {
        const Values seen = office.seen;
        for (const char* names : {kQuoteNumber, kCarrier, kSalesman, kTerms, kCustomer})
            for (const char* wrong : {"1", "2", "T1", "T2", "V1", "V2", "1X", "2X", "3X", "C1", "C2", "C3"}) {
                const auto field = std::ranges::find(kHeader, QString(names), &Field::names);
                const QString choices = names == kQuoteNumber ? "1|2" : field->choices;
                if (!choices.split('|').contains(wrong)) continue;
                office.type({*field}, {{names, wrong}});
                office.type({*field}, seen);
            }
    });
    expectRecords(office.records(), expected, "after mistakes");
}
INSTANTIATE_TEST_SUITE_P(Of, Corrections, testing::Values(&kProductOrder, &kServiceOrder, &kQuote));

struct Origins : Corrections {
    using Way = std::function<void(Office&)>;

    static int nextNumber() { return DocumentNumbers(NumberSeries::Orders).draw(); }
    static void issue(int order, int note) {
        const ResoluteUser user;
        Office::issued(Office::loaded(order), note);
    }
    static void copyFirst() {
        const ResoluteUser user;
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCLUSAO(cadFATURPED));
    }
    static void bill(int quote) {
        const ResoluteUser user;
        EXPECT_TRUE(seekQuote(quote));
        TmanFATURCTV billed = loadQuote(DMFATURA.TBFATURCTV);
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(billed, "F", {})) << KMENS_GERAL.toStdString();
    }
    // Once its order 2 is issued, as number 1 may have been the model. Without quotes, and what tells where
    // the order has come from. Services have no destination.
    QSet<QString> recordsAfter(const Way& way, const QString& leftOut = {}) const {
        Office office(seed);
        way(office);
        issue(2, 77);
        Table& quotes = DMFATURA.TBFATURCTV;
        while (quotes.first()) EXPECT_TRUE(deleteQuote(loadQuote(quotes)));
        return office.records("|ORIGEMPED|CHAVELAN|CHAGERLAN" + leftOut +
                              (&form == &kServiceOrder ? "|FLAG_PED" : ""));
    }
    Way typing(const Values& values) const {
        return [this, &values](Office& office) {
            EXPECT_EQ(nextNumber(), 1);
            office.enter(form, {values});
        };
    }
    // What the amounts and quantities of a table come to, by column.
    static Sums totals(const QString& table) {
        Sums totals;
        for (const Column& column : Structure::expected(table)->columns)
            if (column.length > 6 && (column.decimals == 2 || column.decimals == 3))
                for (const QString& value : Accounting::rows(table, {column.name}))
                    totals.add(column.name, value.toDouble());
        return totals;
    }
    // Under the usual CFOPs, and with a carrier, which a quote need not have.
    Values sale() {
        Values values = document();
        values[kCfop] = random() % 2 ? "#.102" : "#.405";
        values["M3/TXTCODFISPEM"] = values["Z1/TXTCODFISPEM"] = "";
        values[kCarrier] = "T1";
        values[kBaseDay] = "05/03/2026";  // the terms of a copy count from today
        values.remove(kAdvance);          // was for the order that is copied
        return typed(values);
    }

    Values right = sale();
    const testing::ScopedTrace trace{__FILE__, __LINE__, QDebug::toString(right).toStdString()};
    const Form quote{kQuote.window, form.items, true};
};

TEST_P(Origins, AnOrderThatIsAlteredOrCopiedFollowsTheRegisters) {
    const bool isCfopProposed = random() % 2;
    if (isCfopProposed) right.remove(kCfop);
    const auto change = [=] {
        for (const char* customer : kCustomers)
            // The letter of what the office mostly sells stays beside a new one.
            if (isCfopProposed && LEITURA_CFOPdaINSTALACAO(KCODFISPEDD).trimmed().size() == 5)
                Office::change("CONTACLI", {customer},
                               {{"CODFISCLI", customer == QString("C2") ? "6.403" : "5.405"}});
        Office::change("ESTOQMAT", {"A7"}, {{"NOMEMAT", "ARRUELA"}, {"PESOBRUMAT", 3}});
        Office::change("ESTOQCLF", {"01"}, {{"ALIIPICLF", 5}, {"CODNCMCLF", "7318.16.00"}});
        Office::change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 17}});
        Office::change("LIVROEST", {"PR"}, {{"ALIQICM", 7}});
        Office::change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 4}});
        Office::change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    };
    const auto copy = [&] {
        change();
        copyFirst();
    };
    const QSet<QString> expected = recordsAfter([&](Office& office) {
        change();
        typing(right)(office);
    });
    const Way altered = [&](Office& office) {
        typing(right)(office);
        change();
        office.enter(form, {}, fmALTERACAO, 2);
    };
    const Way copied = [&](Office& office) {
        office.enter(form, {right});
        copy();
    };
    const Way replaced = [&](Office& office) {
        office.enter(form, {right});
        issue(1, 76);
        TmanFATURPED order = Office::loaded(1);
        EXPECT_TRUE(cancelIssuedOrder(order));
        copy();
    };
    expectRecords(recordsAfter(altered), expected, "altered");
    expectRecords(recordsAfter(copied), expected, "copied");
    expectRecords(recordsAfter(replaced), expected, "copied in the place of a cancelled one");
}

TEST_P(Origins, ACopyForAnotherIsTheOrderThatWouldBeTypedForHim) {
    Values copied = sale(), correction;
    keepToTablesOf(right, copied);
    // What was taxed earlier at home may be so by the company elsewhere, with all the rest.
    const bool isWithheld = &form == &kProductOrder && Office::hasMargins(seed) && right[kCustomer] == "C2" &&
                            copied[kCustomer] != "C2";
    const QString leftOut = isWithheld ? "|FLAG_PEM" : "";
    if (isWithheld) {
        right[kCfop] = "6.403";
        copied[kCfop] = "5.102";
        copied["M3"] = right["M3"] = "M3";
        copied["M3/TXTCODFISPEM"] = "5.405";
    }
    const QSet<QString> expected = recordsAfter(
        [&](Office& office) {
            const Values proposed = Office::proposalsFor(right[kCustomer]);
            typing(right)(office);
            correction = correctionOf(office.seen, proposed, {right, copied});
            if (isWithheld) correction.remove("M3/TXTCODFISPEM");
        },
        leftOut);
    const Way corrected = [&](Office& office) {
        office.enter(form, {copied});
        copyFirst();
        office.enter(form, {correction}, fmALTERACAO, 2);
    };
    expectRecords(recordsAfter(corrected, leftOut), expected, "corrected");
}

TEST_P(Origins, AQuoteThatIsBilledIsTheOrderThatWouldBeTyped) {
    // The note of services charges nothing else, and is paid by the terms alone.
    if (&form == &kServiceOrder)
        for (const char* ofGoods : {kFreight, kInsurance, kMeans}) right.remove(ofGoods);
    // The quote's number and rate, means of payment that services don't have, and what was typed for items.
    const QString leftOut = "|NUMCOTPED|PEDVALOR8|INFPAGPED|FLAG_PEM";
    Values seen;
    const auto bought = [&](Office& office) {
        EXPECT_EQ(nextNumber(), 1);
        office.enter(quote, {right});
        seen = office.seen;
        bill(3);
    };
    const QSet<QString> expected = recordsAfter(bought, leftOut);
    if (&form == &kServiceOrder) seen[kNature] = seen[kServiceKind];
    expectRecords(recordsAfter(typing(seen), leftOut), expected, "typed");

    if (&form == &kServiceOrder) return;
    // Another buys a copy of it, whose CFOP nobody types.
    Values other = seen;
    other[kCustomer] = right[kCustomer] == "C1" ? "C3" : "C1";
    other[kDestination] = "Consumidor Final";
    other.removeIf([](const auto& value) { return value.key().contains("CODFIS"); });
    const auto forAnother = [&](const Way& way) {
        return recordsAfter(
            [&](Office& office) {
                way(office);
                copyFirst();
                office.enter(form, {other}, fmALTERACAO, 2);
            },
            leftOut);
    };
    const Way sold = [&](Office& office) {
        office.enter(quote, {right});
        bill(3);
    };
    const Way typedSale = [&](Office& office) { office.enter(form, {seen}); };
    expectRecords(forAnother(sold), forAnother(typedSale), "copied for another");
}
INSTANTIATE_TEST_SUITE_P(Of, Origins, testing::Values(&kProductOrder, &kServiceOrder));

struct Goods : Origins {};

TEST_P(Goods, APartOfAQuoteAndItsRestAreTheWhole) {
    static const QMap<QString, QStringList> inParts{
        {"1", {"1", "", "1"}}, {"7,5", {"3", "4,5", "7,5"}}, {"10", {"4", "6", "10"}}};
    const QStringList tables{"CONTACOM", "ESTOQMAT", "LIVRON03", "CONTBINT"};
    // All may be billed in advance, and leave with copies of that bill.
    const bool isBilledFirst = random() % 2;
    const QString place = right[kCfop].left(2);
    if (isBilledFirst) {
        right[kCfop] = place + "922";
        right.remove("M3/TXTCODFISPEM");
    }
    // The first part has all expenses, and their taxes.
    if (isBilledFirst || !Office::hasMargins(seed))
        for (const char* expense : {kFreight, kInsurance}) right.remove(expense);
    const auto quoted = [&](Office& office) {
        Office::addCfop(place + "922",
                        {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}, {"CSOSNFIS", "400"}});
        Office::addCfop(place + "117", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "53"}, {"CSOSNFIS", "101"}});
        office.enter(quote, {right});
        if (!isBilledFirst) return;
        bill(3);
        Values agreed{{"A7/TXTVALDCOMPEM", "7,50"}};
        for (const QString& code : kProducts.codes)
            if (right.contains(code)) agreed[code] = code;
        office.user.answer("Confirma alteração do Pedido", "Sim");
        office.enter(form, {agreed}, fmALTERACAO);
        issue(1, 76);
    };
    const auto deliver = [&](Office& office, int part, int order) {
        Values delivered{{kCustomer, right[kCustomer]}, {kQuoteNumber, "3"}};
        for (const QString& code : kProducts.codes) {
            const QString key = code + "/TXTQTDITEPEM", quantity = inParts[right[key]][part];
            if (!right.contains(code) || quantity.isEmpty()) continue;
            delivered[code] = code;
            delivered[key] = quantity;
        }
        if (delivered.size() == 2) return;
        if (isBilledFirst) {
            delivered.remove(kQuoteNumber);
            delivered[kCfop] = place + "117";
            office.user.answer("Confirma Duplicação", "Sim");
            office.user.answer("A cópia é mais uma entrega", part == 2 ? "Não" : "Sim");
            EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
            for (const QString& code : kProducts.codes)
                if (right.contains(code)) office.seen[code] = code;
        } else {
            office.seen.clear();
        }
        office.enter(form, {delivered}, isBilledFirst ? fmALTERACAO : fmINCLUSAO, order);
        issue(order, 76 + order);
    };
    QList<Sums> whole;
    {
        Office office(seed);
        quoted(office);
        if (isBilledFirst) {
            deliver(office, 2, 2);
        } else {
            bill(3);
            issue(1, 77);
        }
        for (const QString& table : tables) whole << totals(table);
    }
    Office office(seed);
    quoted(office);
    for (const int part : {0, 1}) deliver(office, part, part + 1 + isBilledFirst);
    for (const QString& table : tables)
        for (const auto& [column, total] : whole[tables.indexOf(table)])
            EXPECT_NEAR(totals(table).total(column), total, 0.05) << (table + column).toStdString();
}

TEST_P(Goods, WhatComesBackWasNeverSold) {
    Office office(seed);
    Accounting::addEventLine("DEVOL", "OPERA", Accounting::sales, "C.LI.E", "DEVOLUÇÃO NF %");
    static const QMap<QString, QString> returns{
        {"5.102", "1.202"}, {"6.102", "2.202"}, {"5.405", "1.411"}, {"6.403", "2.411"}};
    for (const auto& [sale, itsReturn] : returns.asKeyValueRange()) {
        Office::change("LIVROFIS", {sale}, {{"CODEVEFIS", "VENDA"}});
        Office::addCfop(itsReturn, {{"OPERAFIS", "D"},
                                    {"MATBASFFIS", "-"},
                                    {"CODEVEFIS", "DEVOL"},
                                    {"CSTIPIFIS", sale.endsWith("102") ? "00" : "03"},
                                    {"CSTPISFIS", "98"},
                                    {"CSTFINFIS", "98"},
                                    {"CSOSNFIS", "900"}});
    }
    for (const char* customer : kCustomers)
        Office::change("CONTACLI", {customer}, {{"CONTACTB", Accounting::customers}});
    office.enter(form, {right});
    issue(1, 77);
    const Sums sold = totals("LIVRON03");
    // The company may have joined the Simples Nacional since, or left it.
    if (random() % 2) znGERAL.TIPOEMPSIM = znGERAL.isInSimples() ? "N" : "M";

    Values back{{kCustomer, right[kCustomer]},
                {kCfop, returns[right[kCfop]]},
                {kPurpose, "4 - NFe de Devolução"},
                {kReturnedNote, "77"},
                {kItsDay, "05/03/2026"}};
    for (const char* expense : {kFreight, kInsurance}) back[expense] = office.seen[expense];
    for (const QString& code : kProducts.codes) {
        if (!right.contains(code)) continue;
        back[code] = code;
        for (const char* field : {"/TXTQTDITEPEM", "/TXTCODTDEPEM"})
            back[code + field] = office.seen[code + field];
    }
    office.seen.clear();
    office.enter(form, {back});
    issue(2, 78);
    const Sums both = totals("LIVRON03");
    for (const char* column :
         {"VALCONTDOC", "INCICMDOC", "VALICMDOC", "VALSTRDOC", "VALIPIDOC", "VICMFCPDOC"})
        EXPECT_DOUBLE_EQ(both.total(column), 2 * sold.total(column)) << column;
    EXPECT_EQ(Sums("ESTOQDEP", {"CODMATDEP", "CODTDEDEP"}, "QTDEATU"), Sums());
    EXPECT_EQ(Sums("CONTBINT", {"CONTAD"}, "VALORLAN"), Sums("CONTBINT", {"CONTAC"}, "VALORLAN"));
}

TEST_P(Goods, AnOrderOfAFileIsAsIfTyped) {
    // What the file has no place for is as proposed.
    right.removeIf([](const auto& value) {
        static const QRegularExpression others(
            "^(TXT(VALSEG|NOMENAT|PACQTDE|COMIVEN)|RADDESTMER|CMBMEIOPAG)|DCOM");
        return value.key().contains(others);
    });
    if (!Office::hasMargins(seed)) right.remove("M3");
    for (QString& value : right)
        if (value == "7,5" || value == kOfTable) value = "7";
    right[kCarrier] = "CORREIO";
    right[kFreightMode] = "0-Remetente(CIF)";
    right.insert(kTerms, right.value(kTerms, "2X"));
    Values seen;
    const auto type = [&](Office& office) {
        typing(right)(office);
        seen = office.seen;
    };
    const QSet<QString> expected = recordsAfter(type, "|FLAG_PEM");
    const auto inCents = [](QString amount, int width) {
        const double value = amount.remove('.').replace(',', '.').toDouble();
        return QString::number(qRound64(value * 100)).rightJustified(width, '0');
    };
    const auto read = [&](Office&) {
        EXPECT_EQ(nextNumber(), 1);
        OrderOfFile file{"A"};
        FATURPED_PREPVAR(file.order, fmINCLUSAO);
        file.order.campNUMEROPED = nextNumber();
        file.take({lineWith({{1, "30A"},
                             {30, inCents(seen[kFreight], 8) + right[kTerms]},
                             {77, right[kCfop]},
                             {82, seen[kSalesman]},
                             {93, right[kCustomer]}})});
        for (const QString& code : kProducts.codes)
            if (right.contains(code))
                file.take({lineWith({{1, "36A"},
                                     {32, right[code + "/TXTQTDITEPEM"].rightJustified(6, '0')},
                                     {38, inCents(seen[code + "/TXTCUSDIGPEM"], 12)},
                                     {110, code},
                                     {167, seen[code + "/TXTCODTDEPEM"]}})});
        const ResoluteUser user;
        EXPECT_EQ(recordOrderOfFile(file), QStringList());
    };
    expectRecords(recordsAfter(read, "|FLAG_PEM"), expected, "read");
}
INSTANTIATE_TEST_SUITE_P(Of, Goods, testing::Values(&kProductOrder));

}  // namespace
