#include "startup/installation/tax_data_form.h"

#include <QMetaProperty>

#include "billing_tables/services/municipal_services.h"
#include "company/tax_data.h"
#include "finance/code_registers.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "platform/ui/form.h"

namespace {

// A value of the installation and the name of its field.
template <class Value>
struct TaxField {
    const char* name = nullptr;
    Value TinsFISCAIS::*value = nullptr;
};
#define FIELD(NAME) \
    { "TXT" #NAME, &TinsFISCAIS::NAME }

// Where the codes of a tax come from, whether they must be there, and the column with their usual rate.
struct CodeSource {
    const Register* codes = nullptr;
    bool isMandatory = false;
    const char* usualRate = nullptr;
};
const CodeSource revenueCode{&LIVROIRF, true, "ALIRETIRF"}, anyRevenueCode{&LIVROIRF};
const CodeSource inssCode{&LIVRONSS, true, "ALIRETNSS"}, anyInssCode{&LIVRONSS};
const CodeSource serviceCode{&LIVROSMU, true}, anyCode;

// What is kept of one tax; it is a row of the form.
struct Tax {
    const char* label;
    TaxField<double> rate;
    TaxField<QString> code;
    int codeLength;
    const CodeSource& source;
    TaxField<int> day;
    // What messages call it: "DIA DE VENCIMENTO DO PIS", "CÓDIGO DA RECEITA PARA PIS", "CÁLCULO DO PIS".
    const char *dayOf = "", *codeFor = "", *rateOf = "";
};

constexpr TaxField<double> noRate;
constexpr TaxField<int> noDay;
const Tax taxes[] = {
    {"PIS", FIELD(ALIQPISRET), FIELD(RECPISINS), 4, revenueCode, FIELD(DIAVCTPIS), "DO PIS", "PIS", "DO PIS"},
    {"COFINS", FIELD(ALIQFINRET), FIELD(RECFININS), 4, revenueCode, FIELD(DIAVCTFIN), "DA COFINS", "COFINS",
     "DA COFINS"},
    {"CSLL", FIELD(ALIQCSORET), FIELD(RECCSOINS), 4, revenueCode, noDay, "", "CONTRIBUIÇÃO SOCIAL",
     "DA CONTRIBUIÇÃO SOCIAL"},
    {"P/C/C (Pis/Cofins/Csll)", noRate, FIELD(RECPISFINCSOINS), 4, revenueCode, FIELD(DIAVCTPCC)},
    {"IRRF", FIELD(ALIQIRJRET), FIELD(RECIRJINS), 4, revenueCode, noDay, "", "IRRF", "DO I.R.R.F."},
    {"ISS", FIELD(ALIQISSRET), FIELD(RECISSINS), 12, serviceCode, FIELD(DIAVCTISS), "DO ISS", "ISS",
     "DO I.S.S."},
    {"INSSpriv", FIELD(PERCINSRET), FIELD(RECINSSPRIV), 4, inssCode, noDay, "", "INSS (EMPRESA PRIVADA)",
     "DO INSS "},
    {"INSSpubl", noRate, FIELD(RECINSSPUBL), 4, anyInssCode, noDay},
    {"Simples", noRate, FIELD(RECSIMINS), 4, anyRevenueCode, FIELD(DIAVCTSIM)},
    {"IPI", noRate, FIELD(RECIPIINS), 4, anyCode, noDay},
    {"ICMS (GARE-ICMS)", noRate, FIELD(RECGAREICMS), 4, anyCode, FIELD(DIAVCTICM)},
    {"GARE-ST", noRate, FIELD(RECGAREST), 6, anyCode, noDay},
    {"GARE-DIFAL", noRate, FIELD(RECGAREDIFAL), 6, anyCode, noDay},
};

// What is wrong, and the field in which.
struct TaxFault {
    QString message;
    const char* field = nullptr;
};

bool isDay(int day) {
    return day >= 1 && day <= 30;
}

TaxFault faultOf(const Tax& tax, const TinsFISCAIS& data) {
    if (!tax.rate.value) return {};
    const bool hasRate = data.*tax.rate.value != 0, hasCode = !(data.*tax.code.value).trimmed().isEmpty();
    const int day = tax.day.value ? data.*tax.day.value : 0;
    if (!hasRate && !hasCode && day == 0) return {};
    if (tax.day.value && !isDay(day)) {
        return {QString("DIA DE VENCIMENTO %1 %2.")
                    .arg(tax.dayOf, day ? "INVÁLIDO (01 a 30)" : "NÃO FOI INFORMADO"),
                tax.day.name};
    }
    if (hasRate && !hasCode)
        return {QString("CÓDIGO DA RECEITA PARA %1 NÃO FOI INFORMADO.").arg(tax.codeFor), tax.code.name};
    if (!hasRate)
        return {QString("PERCENTUAL PARA CÁLCULO %1 NÃO FOI INFORMADO.").arg(tax.rateOf), tax.rate.name};
    return {};
}

// PIS, COFINS and CSLL can be withheld together, under one code.
TaxFault faultOfCombinedTaxes(const TinsFISCAIS& data) {
    const bool hasCode = !data.RECPISFINCSOINS.trimmed().isEmpty();
    const bool hasRates = data.ALIQPISRET != 0 && data.ALIQFINRET != 0 && data.ALIQCSORET != 0;
    const int day = data.DIAVCTPCC;
    const char *const code = "TXTRECPISFINCSOINS", *const dayField = "TXTDIAVCTPCC";
    if (hasCode && !hasRates) {
        return {
            "FOI INFORMADO O CÓDIGO DA RECEITA PARA PIS/COFINS/CSLL (P/f/C) E NÃO FORAM INFORMADAS TODAS AS ALÍQUOTAS NECESSÁRIAS (PIS, COFINS E CSLL).",
            code};
    }
    if (hasRates && !hasCode) {
        return {
            "FORAM INFORMADAS AS ALÍQUOTAS PARA PIS, COFINS E CSLL E NÃO FOI INFORMADO O CÓDIGO DA RECEITA PARA PIS/COFINS/CSLL (P/f/C).",
            code};
    }
    if (!hasCode && day == 0) return {};
    if (day == 0) {
        return {
            "FOI INFORMADO O CÓDIGO DA RECEITA MAS NÃO FOI INFORMADO O DIA DE VENCIMENTO DA PIS/COFINS/CSLL (P/f/C).",
            dayField};
    }
    if (!isDay(day)) return {"DIA DE VENCIMENTO DA PIS/COFINS/CSLL (P/f/C) INVÁLIDO (01 a 30).", dayField};
    if (!hasCode) {
        return {
            "FOI INFORMADO O DIA DE VENCIMENTO MAS NÃO FOI INFORMADO O CÓDIGO DA RECEITA PARA PIS/COFINS/CSLL (P/f/C).",
            code};
    }
    return {};
}

// The last fault is the one that is told.
TaxFault faultOf(const TinsFISCAIS& data) {
    if (data.LIMRETPCC < 0)
        return {"LIMITE PARA RETENÇÃO DO PIS/COFINS/CSLL NÃO PODERÁ SER INFERIOR A ZERO.", "TXTLIMRETPCC"};
    if (data.DIAVCTSIM && !isDay(data.DIAVCTSIM))
        return {"DIA DE VENCIMENTO DO SIMPLES INVÁLIDO (01 a 30).", "TXTDIAVCTSIM"};
    if (data.DIAVCTICM && !isDay(data.DIAVCTICM))
        return {"DIA DE VENCIMENTO DO ICMS INVÁLIDO (01 a 30).", "TXTDIAVCTICM"};
    if (const TaxFault fault = faultOfCombinedTaxes(data); fault.field) return fault;
    for (auto tax = std::rbegin(taxes); tax != std::rend(taxes); ++tax)
        if (const TaxFault fault = faultOf(*tax, data); fault.field) return fault;
    return {};
}

class TFRMINSDADOSFISCAIS : public Form {
  public:
    explicit TFRMINSDADOSFISCAIS(TinsFISCAIS& values);

  protected:
    bool confirm() override;

  private:
    void addTax(Panel& page, const Tax& tax);
    void addCodeChecks(const CodeSource& source, LineEdit& code, TZNGETFLOAT* rate);
    // A control for a value of the installation.
    template <class Control, class Value>
    Control& field(Control* control, const char* name, Value& value);
    // The installation as it is now, with what the user has changed.
    void takeChanges();

    TinsFISCAIS& m_values;
    std::vector<std::function<void()>> m_changes;
};

template <class Control, class Value>
Control& TFRMINSDADOSFISCAIS::field(Control* control, const char* name, Value& value) {
    const QMetaProperty property = control->metaObject()->userProperty();
    property.write(control, QVariant::fromValue(value));
    const auto typed = [=] { return property.read(control).template value<Value>(); };
    m_changes.push_back([typed, shown = typed(), &value] {
        if (typed() != shown) value = typed();
    });
    return adopt(*control, name);
}

void TFRMINSDADOSFISCAIS::takeChanges() {
    m_values.LE_DADOSFISCAIS();
    for (const auto& take : m_changes) take();
}

TFRMINSDADOSFISCAIS::TFRMINSDADOSFISCAIS(TinsFISCAIS& values) : m_values(values) {
    setWindowTitle("Dados Fiscais do Sistema");
    auto [left, right] = body().columns<2>();
    Panel table = left.group("Impostos e taxas");
    table.headings("", "Alíquotas para retenção\ndos impostos e taxas", "Códigos de receitas\ndos impostos",
                   "Dias dos vectos dos\nimpostos e taxas");
    for (const Tax& tax : taxes) addTax(table, tax);

    const auto percent = [&](const char* name, int& value) -> QWidget& {
        return field(new TZNGETINTEGER(2), name, value);
    };
    Panel base = right.group("% apuração base de cálculo do IRPJ");
    base.row("% sobre o faturamento", percent("TXTPERCIRFATURAMENTO", values.PERCIRFATURAMENTO));
    base.row("% sobre Receita deServiço", percent("TXTPERCIRSERVICO", values.PERCIRSERVICO));
    base.row("% sobre o Adicional", percent("TXTPERCIRADICIONAL", values.PERCIRADICIONAL));
    right.group("Limite para retenção")
        .row("Pis/Cofins/Csll", field(new TZNGETFLOAT(4), "TXTLIMRETPCC", values.LIMRETPCC));
    Panel darf = right.group("Parâmetros para os Darfs");
    darf.row("Limite para emissão dos Darfs(R$)", field(new TZNGETFLOAT(2), "TXTLIMIDARF", values.LIMIDARF),
             "[cálculo e emissão]");
    darf.add(field(new QCheckBox("Emite o Valor total no DARF ?"), "CHKDARFCOMTOTAL", values.ISDARFCOMTOTAL));
    Panel gps = right.group("Parâmetros para GPS");
    gps.row("Limite para emissão GPS (R$)", field(new TZNGETFLOAT(3), "TXTLIMRETINS", values.LIMRETINS),
            "[somente para emissão]");
    gps.add(field(new QCheckBox("Emite o Valor total ?"), "CHKGPSCOMTOTAL", values.ISGPSCOMTOTAL));
}

void TFRMINSDADOSFISCAIS::addTax(Panel& page, const Tax& tax) {
    static const char* const none = "";
    TZNGETFLOAT* rate = nullptr;
    if (tax.rate.value) rate = &field(new TZNGETFLOAT(2), tax.rate.name, m_values.*tax.rate.value);
    LineEdit& code = field(new LineEdit(tax.codeLength), tax.code.name, m_values.*tax.code.value);
    if (tax.source.codes) addCodeChecks(tax.source, code, rate);
    if (rate && tax.day.value)
        page.cells(tax.label, *rate, code,
                   field(new TZNGETINTEGER(2), tax.day.name, m_values.*tax.day.value));
    else if (rate)
        page.cells(tax.label, *rate, code);
    else if (tax.day.value)
        page.cells(tax.label, none, code, field(new TZNGETINTEGER(2), tax.day.name, m_values.*tax.day.value));
    else
        page.cells(tax.label, none, code);
}

void TFRMINSDADOSFISCAIS::addCodeChecks(const CodeSource& source, LineEdit& code, TZNGETFLOAT* rate) {
    source.codes->offerIn(*this, code);
    if (!source.isMandatory) return;
    whenLeft(code, [&source, &code, rate] {
        if (!source.codes->DBSEEK(code.text(), msgCOM_MENSAGEM, tpinfOPCIONAL)) return false;
        if (rate && rate->ASFLOAT() == 0 && source.usualRate && !code.text().trimmed().isEmpty())
            rate->SetASFLOAT(source.codes->table.number(source.usualRate));
        return true;
    });
}

bool TFRMINSDADOSFISCAIS::confirm() {
    REGISTRA("INSFISCAIS_MANUT_KMENS");
    takeChanges();
    const TaxFault fault = faultOf(m_values);
    if (fault.field) return refuseField(*this, *findChild<QWidget*>(fault.field), fault.message);
    if (!LOCK_REG(DMARQUIVOS.TBZUNOPINS)) return false;
    takeChanges();
    return m_values.INS_GRADADOSFISCAIS();
}

}  // namespace

void INS_DADOSFISCAIS() {
    REGISTRA("=1=>INS_DADOSFISCAIS");
    if (!USUACESSO(42)) return;
    const OpenTables installation(DMARQUIVOS.TBZUNOPINS);
    if (!installation) return;
    const OpenTables codes(LIVROIRF.table, {&LIVROSMU.table, &LIVRONSS.table});
    TinsFISCAIS data;
    if (codes && data.LE_DADOSFISCAIS()) TFRMINSDADOSFISCAIS(data).exec();
}
