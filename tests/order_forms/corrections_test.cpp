// What is typed wrong and corrected, in a new document or after it was stored, leaves the same records as what is
// typed right at once. Other documents and mistakes: --gtest_random_seed=2, 3...
#include <QApplication>
#include <QComboBox>
#include <QGroupBox>
#include <QTabWidget>
#include <random>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "framework/state/state.h"
#include "order_forms/quotes/quote_grid.h"
#include "order_forms/typing/order_entry.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "support/quote_company.h"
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
                     *kCarrier = "TXTCODTRANPED|TXTCODTRANCTV", *kQuoteNumber = "TXTNUMCOTPED";
const QList<Field> kHeader{
    {kCustomer, "C1|C2|C3"},
    {kTerms, "||1X|2X|3X"},
    {"TXTDBASFATPED|TXTDBASFATCTV", "05/03/2026|10/03/2026"},
    {"CMBMEIOPAGPED|CMBMEIOPAGCTV", "|||15 - Boleto Bancário"},
    {"TXTOBSPRACTV", "IMEDIATO"},
    {kCfop, "||#.102|#.405|#.910|#.152"},
    {"TXTCODSERPED|TXTCODSERCTV", "1401|1702"},
    {"TXTMUNPREPED|TXTMUNPRECTV", "||SPAUL|CURIT"},
    {"TXTALIQISSPED|TXTALIQISSCTV", "||3,00"},
    {"TXTALIQIRFPEDINF|TXTALIQIRFCTV", "||1,00"},
    {"RADTIPOSERPED|RADTIPOSERCTV", "||Prestação de Serviço|Recibo de Locação"},
    {"TXTNOMENATPED", "REVISÃO|PINTURA"},
    {kSalesman, "||V1|V2"},
    {"TXTCOMIVENPED|TXTCOMIVENCTV", "|||2,00"},
    {"RADDESTMERPED|RADDESTMERCTV", "||Consumidor Final|Revenda"},
    {kQuoteNumber, ""},  // only named by mistake: what was quoted stays agreed, whoever pays
    {kCarrier, "||T1|T2"},
    {"CMBCODFRETPED|CMBCODFRETCTV", "0-Remetente(CIF)|1-Destinatário(FOB)"},
    {"TXTVALFREPED|TXTVALFRECTV", "|12,34"}};
const QList<Field> kOfProducts{{"TXTCODTDEPEM", "|01|02"},
                               {"TXTQTDITEPEM", "1|7,5|10"},
                               {"TXTCUSDIGPEM", "||80|99,99"},
                               {"TXTCODFISPEM", "||#.949"},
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
};
const Form kProductOrder{"TFRMPEDINCALTPRODUTOS", {kProducts}},
    kServiceOrder{"TFRMPEDINCALTSERVICOS", {kServices}}, kQuote{"TFRMFATURCTVINCALT", {kProducts, kServices}};

// By names of controls, those of an item behind its code: "A7/TXTQTDITEPEM".
using Values = QMap<QString, QString>;

// Customers, terms and cities have something of their own or not, as the dice fall; and somebody types there.
struct Office : QuoteCompany {
    explicit Office(unsigned seed) {
        std::mt19937 random(seed);
        const auto either = [&random](const char* one, const char* other = "") {
            return random() % 2 ? one : other;
        };
        for (const char* gift : {"5.910", "6.910"})
            addCfop(gift, {{"MATBASFFIS", "N"}, {"NATUREFIS", "BRINDE"}});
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
        company.change("FATURINS", {{"CODTCPINS", "1X"}, {"CODTRANS", "T1"}});
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102") &&
                    ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
        EXPECT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S") && GRAVAFLAG(flg19DESTMERINS, "I"));
        for (const QString state : {"5", "6"}) {
            addCfop(state + ".405", {{"CSTIPIFIS", "53"}, {"NATUREFIS", "REVENDA"}});
            addCfop(state + ".949", {{"CSTICMFIS", "040"}});
            addCfop(state + ".152", {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}, {"NATUREFIS", "TRANSFERÊNCIA"}});
        }
        change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
        company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
        change("ESTOQMAT", {"A7"}, {{"ULTVALENT", 55}});
        company.add("LIVROSER", {{"CODSERSMU", "1702"}, {"NOMESMU", "DIGITAÇÃO"}, {"ALIQISSSMU", 5}});
        company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
        company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 3}});
        company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 1}});
        company.add("CONTATCO", {{"CODIGOTCO", "BOL"}});
        change("FATURTCP", {"2X"}, {{"INFPAGTCP", either("15")}});
        change("FATURTCP", {"3X"}, {{"INFPAGTCP", either("90")}});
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
        for (const char* customer : {"C1", "C2", "C3"}) {
            change("CONTACLI", {customer},
                   {{"NOMECONCLI", either("MARIA", "RUI")},
                    {"CODTCPCLI", either("2X")},
                    {"CODTRACLI", either("T2")},
                    {"CODVENCLI", either("V1", "V2")},
                    {"CODCOMCLI", either("BOL")},
                    {"CODFISCLI", either(customer == QString("C2") ? "6.405" : "5.405")}});
            company.add("CONTATPR",
                        {{"CODCLITPR", customer}, {"CODMATTPR", either("A7", "M3")}, {"PREVENTPR", 33}});
        }
    }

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
        user.key(Qt::Key_A, Qt::ControlModifier);
        user.key(Qt::Key_Delete);
        user.typeHere(value);
        user.key(Qt::Key_Tab);
    }
    // What isn't there yet; tells whether there was anything.
    bool type(const QList<Field>& fields, const Values& values, const QString& item = {}) {
        bool hasTyped = false;
        for (const Field& field : fields) {
            const QString key = item + field.names, name = nameOf(field.names);
            if (name.isEmpty() || !user.findWidget(name).isEnabled() || !values.contains(key) ||
                values[key] == user.text(name).trimmed())
                continue;
            typeInto(name, values[key]);
            hasTyped = true;
        }
        for (const Field& field : fields)
            if (const QString name = nameOf(field.names); !name.isEmpty())
                seen[item + field.names] = user.text(name).trimmed();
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
    void typeForm(const Form& form, const Values& values) {
        type(kHeader, values);
        for (const Items& items : form.items) {
            if (&form == &kQuote) {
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
    void enter(const Form& form, const QList<Values>& attempts, TfmINCALT mode = fmINCLUSAO) {
        const auto work = [&] {
            for (const Values& values : attempts) typeForm(form, values);
            user.press("BTNOK");
        };
        if (&form == &kQuote) {
            user.inForm("TFRMFATURCTVMANUT", [&] {
                user.inForm(form.window, work);
                user.press(mode == fmINCLUSAO ? "BTNNOVA" : "BTNALTERA");
                user.press("BTNSAIDA");
            });
            return FATURCTV_MANUT();
        }
        user.inForm(form.window, work);
        (&form == &kProductOrder ? znGERAL.KISTEMalgumSERVICO : znGERAL.KISTEMNFdePRODUTO) = false;
        EXPECT_TRUE(mode == fmINCLUSAO || seekOrder(DMFATURA.TBFATURPED, 1));
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(mode));
    }

    // Of customers, salesmen and carriers that are not in the right document.
    static void changeRegistersOfOthers(const Values& right) {
        const auto others = [&right](const QString& names, const QStringList& codes) {
            QStringList found = codes;
            found.removeAll(right.value(names));
            return found;
        };
        for (const QString& customer : others(kCustomer, {"C1", "C2", "C3"})) {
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

    // All columns but those that tell when a document was typed and altered.
    QSet<QString> records() const {
        static const QRegularExpression others("^(HORA|HORSOL|DATAALT|QUEMALT)");
        QSet<QString> found;
        for (const char* table :
             {"FATURPED", "FATURCTV", "FATURPEM", "FATURPAR", "CONTACOM", "ESTOQMAT", "CONTBLOG"}) {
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
                        value = withFlag(withFlag(withoutPlace(flg51a56INFORMADOS), flg48a50ORIGENS, {}),
                                         flg58a60ORIGENS, {});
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

    const Accounting accounting{company};
    TestUser user;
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
        values.removeIf([&](const auto& value) {
            return value.value().isEmpty() || (customer == "C3" && value.value() == "Revenda");
        });
        for (QString& value : values) value.replace('#', customer == "C2" ? '6' : '5');
        return values;
    }

    static void expectRecords(const QSet<QString>& found, const QSet<QString>& expected, const char* when) {
        // Texts of items that are gone stay, and nobody reads them.
        static const QRegularExpression noText("^(?!text)");
        QStringList differences = (expected - found).values() + (found - expected).values().filter(noText);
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
    QString typing;
    QDebug(&typing) << "seed" << seed << "\nright:" << right << "\nwrong:" << wrong << "\nworse:" << worse;
    SCOPED_TRACE(typing.toStdString());

    Values atOnce, correction, ofStored;
    QSet<QString> expected;
    {
        Office office(seed);
        const Values proposed = Office::proposalsFor(right[kCustomer]);
        office.enter(form, {right});
        atOnce = office.seen;
        expected = office.records();
        office.enter(form, {}, fmALTERACAO);
        expectRecords(office.records(), expected, "after it was only opened again");
        for (const auto& [key, value] : office.seen.asKeyValueRange()) {
            if (right.contains(key) || wrong.contains(key) || worse.contains(key)) correction[key] = value;
            // It keeps what was not the wrong customer's own, as that may have been typed.
            if (correction.contains(key) ||
                (key.startsWith("TXTCOD") && (value.isEmpty() || value != proposed.value(key))))
                ofStored[key] = value;
        }
    }
    for (const bool isStored : {false, true}) {
        Office office(seed);
        if (isStored) wrong.remove(kQuoteNumber);  // what was stored with a quote keeps its terms
        office.enter(form, isStored ? QList{wrong} : QList{wrong, worse, correction});
        if (isStored) {
            Office::changeRegistersOfOthers(atOnce);
            office.enter(form, {worse, ofStored}, fmALTERACAO);
        }
        expectRecords(office.records(), expected, isStored ? "after it was stored" : "at once");
    }
}
INSTANTIATE_TEST_SUITE_P(Of, Corrections, testing::Values(&kProductOrder, &kServiceOrder, &kQuote));

}  // namespace
