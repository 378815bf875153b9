#include "products/stock/windows/stock_form.h"

#include "finance/commitments/commitment_party.h"
#include "finance/registers/apportionment_codes.h"
#include "framework/codes/suite_codes.h"
#include "framework/ui/code_masks.h"

StockForm::StockForm(const QString& title, TfmINCALT mode, const char* table) : ValueForm(table, mode) {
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

QLineEdit& StockForm::amount(const char* name) {
    LineEdit& edit = adopt(*new LineEdit(12), name);
    edit.setMaxLength(30);
    edit.setReadOnly(true);
    edit.setAlignment(Qt::AlignRight);
    return edit;
}

std::function<void()> StockForm::withValues(std::function<void()> action) {
    return [this, action] {
        takeValues();
        action();
        showValues();
    };
}

Button& StockForm::button(const char* name, const QString& caption, const QString& icon,
                          std::function<void()> action) {
    Button& pressed = adopt(*new Button(caption, icon), name);
    connect(&pressed, &QPushButton::clicked, this, withValues(std::move(action)));
    return pressed;
}

void StockForm::whenEdited(QWidget& control, std::function<void()> follow) {
    whenChanged(control, [follow] {
        follow();
        return true;
    });
}

void StockForm::whenTyped(QLineEdit& edit, std::function<void()> propose) {
    const auto isTyped = std::make_shared<bool>(false);
    connect(&edit, &QLineEdit::textEdited, this, [isTyped] { *isTyped = true; });
    whenEdited(edit, [isTyped, propose] {
        if (std::exchange(*isTyped, false)) propose();
    });
}

MaskedEdit& StockForm::costCentre(QString& value, const char* name) {
    MaskedEdit& edit = masked(value, maskOf(tpediApropriacao), name);
    offerCodes(edit, CONTATCC);
    whenChanged(edit, [&value] { return CONTATCC_DBSEEK(value, msgCOM_MENSAGEM, tpinfOPCIONAL); });
    return edit;
}

void StockForm::addPossessor(Panel group, QString& kind, QString& code, std::function<void()> changed) {
    const CodeChoice kinds{{"C", "Cliente"}, {"F", "Fornecedor"}, {"N", "Não se aplica"}};
    RadioGroup& radio = choice(kind, {}, kinds, "RADTIPCOD");
    LineEdit& edit = field(code, 10, "TXTCLIFOR");
    QLabel& name = shown("LBLCLIFOR");
    group.row("Tipo de cadastro", radio);
    group.row("Código", edit, name);

    const auto parties = [&radio, kinds]() -> const Register* {
        const QString chosen = kinds.codeAt(qMax(radio.index(), 0));
        return chosen == "N" ? nullptr : &CLIFOR_CADASTRO(chosen);
    };
    const auto showName = [&edit, &name, parties] {
        name.setText(parties() ? parties()->PESQNOME(edit.text(), sdaSEM_CODIGO, tpinfOPCIONAL) : QString());
    };
    connect(&radio, &RadioGroup::indexChanged, this, showName);
    connect(&edit, &QLineEdit::textChanged, this, showName);
    whenEdited(edit, std::move(changed));
    connect(&edit, &QLineEdit::editingFinished, this, [&edit, parties] {
        if (parties()) edit.setText(parties()->asStored(edit.text()));
    });
    lookUp(edit, [&edit, parties] {
        if (parties()) parties()->MANUT(&edit);
    });
}

QString possessionText(const QString& possession) {
    return OBR_TRCODPOSxxx(codposCODIGOZUNOtoTEXTO, possession).toString();
}

QString possessorKindText(const QString& kind) {
    return OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoTEXTO, kind).toString().trimmed();
}
