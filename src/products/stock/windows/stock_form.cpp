#include "products/stock/windows/stock_form.h"

#include "finance/commitments/commitment_party.h"
#include "framework/codes/suite_codes.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

StockForm::StockForm(const QString& title, Buttons buttons) : Form(buttons) {
    setWindowTitle(title);
}

QLabel& StockForm::shown(const char* name, const QString& text) {
    return adopt(*new QLabel(text), name);
}

QLabel& StockForm::figure(const char* name, const QString& text) {
    QLabel& label = shown(name, text);
    label.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label.setMinimumWidth(fontMetrics().horizontalAdvance("999.999.999,99"));
    return label;
}

QLabel& StockForm::amount(const char* name) {
    QLabel& label = shown(name);
    QFont bold = label.font();
    bold.setBold(true);
    label.setFont(bold);
    label.setFixedWidth(label.fontMetrics().horizontalAdvance("999.999.999,9999"));
    return label;
}

void StockForm::addAuditRows(const Table& table) {
    const auto stamp = [&](const char* day, const char* user) {
        return OBR_DATAALT(table.date(day), table.text(user), deftamTAMANHO_VARIAVEL);
    };
    body().row("Incluido em - Por :", shown("LBLDATAINC", stamp("DATAINC", "QUEMINC")));
    if (table.columnIndex("DATAALT") >= 0)
        body().row("Alterado em - Por :", shown("LBLDATAALT", stamp("DATAALT", "QUEMALT")));
    body().row("Registro", shown("LBLREGISTRO", ARQ_REGISTROS(table)));
}

void StockForm::whenPressed(QPushButton& button, std::function<void()> action) {
    connect(&button, &QPushButton::clicked, this, std::move(action));
}

void StockForm::takesCodesOf(const Register& codes, QLineEdit& field, QLabel* name,
                             std::function<bool()> alsoWhenLeft) {
    lookUp(field, [&] { codes.MANUT(&field); });
    whenLeft(field, [&codes, &field, name, alsoWhenLeft] {
        if (name) name->clear();
        if (!codes.DBSEEK(field.text(), msgCOM_MENSAGEM, tpinfOPCIONAL)) return false;
        if (name) name->setText(codes.PESQNOME(field.text(), sdaSEM_CODIGO, tpinfOPCIONAL));
        return !alsoWhenLeft || alsoWhenLeft();
    });
}

bool StockForm::passes(const QString& message, QWidget& field) {
    if (APRESENTA_KMENS(message)) return true;
    showField(field);
    return false;
}

void PossessorForm::addPossessor(Panel group, std::function<void()> changed) {
    group.row("Tipo de cadastro", RADTIPCOD);
    group.row("Código", TXTCLIFOR, LBLCLIFOR);
    showPossessor("N", {});
    const auto follow = [this, changed] {
        showPossessorName();
        changed();
    };
    connect(&RADTIPCOD, &RadioGroup::indexChanged, this, [this] { showPossessorName(); });
    whenLeft(TXTCLIFOR, follow);
    lookUp(TXTCLIFOR, [this] {
        if (possessorKind() != "N") CLIFOR_CADASTRO(possessorKind()).MANUT(&TXTCLIFOR);
    });
}

QString PossessorForm::possessorKind() const {
    return OBR_TRTIPCODxxx(tipcodNUMERICOtoCODIGO, {}, RADTIPCOD.index()).toString();
}

void PossessorForm::showPossessor(const QString& kind, const QString& code) {
    RADTIPCOD.setIndex(OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoNUMERICO, kind).toInt());
    TXTCLIFOR.setText(code);
    showPossessorName();
}

void PossessorForm::showPossessorName() {
    const bool isNamed = possessorKind() != "N" && !TznOBRVCL::ISSTREMPTY(TXTCLIFOR.text());
    LBLCLIFOR.setText(isNamed ? CLIFOR_PESQNOME(possessorKind(), TXTCLIFOR.text(), sdaSEM_CODIGO)
                              : QString());
}

QString possessionText(const QString& possession) {
    return OBR_TRCODPOSxxx(codposCODIGOZUNOtoTEXTO, possession).toString();
}

QString possessorKindText(const QString& kind) {
    return OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoTEXTO, kind).toString().trimmed();
}
