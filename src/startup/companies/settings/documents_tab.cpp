#include "einvoice/engine/service_addresses.h"
#include "fiscal_books/document_models.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

// What the company issues, one place for each kind of document.
enum class Issues {
    services = flagAt(1),
    products = flagAt(2),
    rentReceipts = flagAt(3),
    receipts = flagAt(4)
};

// The record keeps the last number that was used, the form shows the next one. Other stations count on while
// the form is open: only a number that the user has changed is written.
struct NextNumber {
    TZNGETINTEGER& field;
    const char* column;
    int shown = 0;
    bool wasUsed = false;

    void show(bool isUsed) {
        wasUsed = isUsed;
        shown = DMARQUIVOS.TBEMPREINS.integer(column) + 1;
        field.SetASINTEGER(shown);
    }
    // That of documents which the company does not issue stands there by itself.
    bool isGiven() const { return field.ASINTEGER() != 0 && (wasUsed || field.ASINTEGER() != shown); }
    // Without a next number, for documents that are no longer issued, the last one stays known.
    void store(Table& record) const {
        if (field.ASINTEGER() != 0 && field.ASINTEGER() != shown) record.set(column, field.ASINTEGER() - 1);
    }
};

struct DocumentsTab : SettingsTab {
    // One kind of document: its model and series with the next number.
    struct Kind {
        LineEdit &model, &series;
        NextNumber next;
    };
    Kind products = kind("MODNFNEMP", "SERNFNEMP", "NUMNFNEMP");
    Kind contingency = kind("MODCONEMP", "SERCONEMP", "NUMCONEMP");
    Kind services = kind("MODRPSEMP", "SERRPSEMP", "NUMRPSEMP");
    Kind rentReceipts = kind("MODLOCEMP", "SERLOCEMP", "NUMLOCEMP");
    NextNumber receipts = nextNumber("NUMRECEMP");
    QCheckBox& CHKTEMSEREMP = issues("CHKTEMSEREMP", "N.F. Serviço", Issues::services);
    QCheckBox& CHKTEMMATEMP = issues("CHKTEMMATEMP", "N.F. Produto", Issues::products);
    QCheckBox& CHKTEMLOCEMP = issues("CHKTEMLOCEMP", "Recibo de Locação", Issues::rentReceipts);
    QCheckBox& CHKTEMRECEMP = issues("CHKTEMRECEMP", "Recibo de Cliente", Issues::receipts);

    explicit DocumentsTab(SettingsForm& owner) : SettingsTab(owner) {
        form.CHKTEMSEREMP = &CHKTEMSEREMP;
        form.CHKTEMMATEMP = &CHKTEMMATEMP;
        Panel page = form.body().tab("Formulário");
        Panel table = page.group("Modelo do documento e formulários");
        table.headings("", "Modelo documento:", "Série documento:", "Formulário Inicial:");
        const auto row = [&](const char* caption, const Kind& document) {
            table.cells(caption, document.model, document.series, document.next.field);
            form.lookUp(document.model, [&document] { SELECIONA_MODELOdoDOCUMENTO(document.model); });
        };
        row("N.F. de Produto", products);
        row("N.F. de Contingência", contingency);
        row("N.F. de Serviço", services);
        row("Recibo de Locação", rentReceipts);
        table.cells("Recibo de Cliente", "", "", receipts.field);
        page.group("Tipos de Documentos utilizados pela empresa")
            .row(CHKTEMSEREMP, CHKTEMMATEMP, CHKTEMLOCEMP, CHKTEMRECEMP);
        tintWith(CHKTEMMATEMP, products);
        tintWith(CHKTEMSEREMP, services);
        tintWith(CHKTEMLOCEMP, rentReceipts);
    }

    NextNumber nextNumber(const char* column) {
        return {adopt(*new TZNGETINTEGER(9), QByteArray("TXT") + column), column};
    }
    Kind kind(const char* model, const char* series, const char* next) {
        return {text(model, 5), text(series, 3), nextNumber(next)};
    }
    QCheckBox& issues(const char* name, const char* caption, Issues place) {
        QCheckBox& box = adopt(*new QCheckBox(caption), name);
        form.fields.add(box, "TEMTIPEMP", place);
        return box;
    }
    // Documents that the company issues must have all three.
    void tintWith(const QCheckBox& box, const Kind& document) {
        QObject::connect(&box, &QCheckBox::toggled, &form, [&document](bool issued) {
            for (QWidget* field :
                 {(QWidget*)&document.model, (QWidget*)&document.series, (QWidget*)&document.next.field})
                setMandatory(*field, issued);
        });
    }

    void show() override {
        products.next.show(CHKTEMMATEMP.isChecked());
        contingency.next.show(!contingency.series.text().isEmpty());
        services.next.show(CHKTEMSEREMP.isChecked());
        rentReceipts.next.show(CHKTEMLOCEMP.isChecked());
        receipts.show(CHKTEMRECEMP.isChecked());
    }
    void store(Table& record) override {
        for (const NextNumber* next :
             {&products.next, &contingency.next, &services.next, &rentReceipts.next, &receipts})
            next->store(record);
    }

    static Fault checkModel(const Kind& document, const char* name, bool isIssued) {
        if (VALIDA_MODELOeSERIE(document.model.text(), document.series.text(), isIssued)) return {};
        return {document.model, name + KMENS_GERAL};
    }
    static Fault checkNumber(const Kind& document, bool isIssued, const char* message) {
        if (!isIssued || document.next.field.ASINTEGER() != 0) return {};
        return {document.next.field, message};
    }

    Fault checkProducts() const {
        const bool isIssued = CHKTEMMATEMP.isChecked();
        if (Fault fault = checkModel(products, "NF. de Produto: ", isIssued)) return fault;
        if (form.RADNFEmAMBIENTE->index() != 0 && products.model.text() != "M55") {
            return {
                products.model,
                "MODELO DO DOCUMENTO PARA N.F. DE PRODUTO DIFERENTE DO NECESSÁRIO PARA NOTA FISCAL ELETRÔNICA. DEVERÁ SER M55"};
        }
        if (!isIssued && products.next.isGiven()) {
            return {
                products.next.field,
                "NÚMERO DO FORMULÁRIO PARA N.F. DE PRODUTO NÃO PODE SER INFORMADO. NÃO UTILIZA NOTA FISCAL DE PRODUTO."};
        }
        return checkNumber(products, isIssued,
                           "NÚMERO INICIAL DO FORMULÁRIO PARA N.F. DE PRODUTO NÃO FOI INFORMADO.");
    }

    Fault checkContingency() const {
        if (Fault fault = checkModel(contingency, "NF. de Contingência: ", CHKTEMMATEMP.isChecked()))
            return fault;
        const QString series = contingency.series.text().trimmed();
        if (series.isEmpty() && contingency.next.isGiven()) {
            return {
                contingency.series,
                "NÚMERO INICIAL DO FORMULÁRIO PARA N.F. DE CONTINGÊNCIA FOI INFORMADO SEM A RESPECTIVA SÉRIE."};
        }
        if (series.isEmpty()) return {};
        // Companies that come from elsewhere may have one of 900 to 999, which need not keep them from the rest.
        const bool isNew = series != DMARQUIVOS.TBEMPREINS.text("SERCONEMP");
        const SeriesRange taken = SERIESparaCONTINGENCIA(form.TXTCGCINS->text());
        if (isNew && !taken.has(series.toInt())) {
            return {
                contingency.series,
                QString(
                    "SÉRIE PARA EMISSÃO DE NOTA FISCAL EM CONTINGÊNCIA PRECISA ESTAR NO INTERVALO ENTRE %1 a %2, O ÚNICO ACEITO PELA SEFAZ VIRTUAL DE CONTINGÊNCIA.\r\nInformado: %3")
                    .arg(taken.first)
                    .arg(taken.last)
                    .arg(series)};
        }
        return checkNumber(contingency, true,
                           "NÚMERO INICIAL DO FORMULÁRIO PARA N.F. DE CONTINGÊNCIA NÃO FOI INFORMADO.");
    }

    Fault check() override {
        if (Fault fault = checkProducts()) return fault;
        if (Fault fault = checkContingency()) return fault;
        if (Fault fault = checkModel(services, "NF. de Serviço: ", CHKTEMSEREMP.isChecked())) return fault;
        if (Fault fault = checkNumber(services, CHKTEMSEREMP.isChecked(),
                                      "NÚMERO INICIAL DO FORMULÁRIO PARA N.F. DE SERVIÇO NÃO FOI INFORMADO."))
            return fault;
        if (Fault fault = checkModel(rentReceipts, "Recibo de Locação: ", CHKTEMLOCEMP.isChecked()))
            return fault;
        return checkNumber(rentReceipts, CHKTEMLOCEMP.isChecked(),
                           "NÚMERO INICIAL DO FORMULÁRIO PARA RECIBO DE LOCAÇÃO NÃO FOI INFORMADO.");
    }
};

}  // namespace

void addDocumentsTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<DocumentsTab>(form));
}
