#include "order_forms/typing/typing_form.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QTabWidget>

#include "billing_tables/carriers.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/projects.h"
#include "finance/registers/apportionment_codes.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "orders/saving/order_fault.h"
#include "orders/texts/text_lines.h"
#include "platform/ui/field_order.h"
#include "platform/ui/left_out.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

MaskedEdit& TypingForm::cfop(QString& value, const char* name) {
    MaskedEdit& edit = masked(value, KMASCARAdoCFOP, name);
    offerCodes(edit, LIVROFIS);
    return edit;
}

MaskedEdit& TypingForm::apportionment(QString& value, const char* name) {
    MaskedEdit& edit = masked(value, maskOf(tpediApropriacao), name);
    offerCodes(edit, CONTATCC);
    whenLeft(edit, [&edit] { return CONTATCC_DBSEEK(edit.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    return edit;
}

LineEdit& TypingForm::project(QString& value, const char* name) {
    LineEdit& edit = code(value, CONTAPRJ, name);
    whenLeft(edit, [&edit] { return CONTAPRJ_DBSEEK(edit.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    return edit;
}

TZNEDITGRID& TypingForm::filledLines(QStringList& value, int shownLines, const char* name) {
    auto& grid =
        adopt(*new TZNEDITGRID(kMostTextLines, kTextLineLength, hisCOM_COMPLEMENTO, shownLines), name);
    const auto typed = [&grid] {
        QStringList lines = grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA);
        lines.removeIf(TznOBRVCL::ISSTRSPACE);
        return lines;
    };
    bind(
        grid, value,
        [typed, &grid, &value] {
            if (typed() != value) grid.PREPARA_GRIDdeEDICAO(value);
        },
        [typed, &value] { value = typed(); });
    return grid;
}

MemoEdit& TypingForm::runningText(QStringList& pieces, int length, const char* name) {
    MemoEdit& edit = adopt(*new MemoEdit(4, length), name);
    const auto differs = [&edit, &pieces] {
        return edit.text().trimmed() != pieces.join(QString()).trimmed();
    };
    bind(
        edit, pieces,
        [differs, &edit, &pieces] {
            if (differs()) edit.setText(withoutTrailingBlanks(pieces.join(QString())));
        },
        [differs, &edit, &pieces] {
            if (differs()) pieces = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(edit.text());
        });
    return edit;
}

ChoiceBox& TypingForm::paymentMeans(QString& value, const char* name) {
    ChoiceBox& box = adopt(*new ChoiceBox, name);
    PREPARA_COMBOBOXdaFORMAdoPAGTO(box, value);
    bind(
        box, value, [&] { box.setCurrentIndex(TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoNUMERICO, value).toInt()); },
        [&] { value = TRMEIOPAGxxx(trmeiopagNUMERICOtoCODIGOZUNO, {}, box.currentIndex()).toString(); });
    return box;
}

ChoiceBox& TypingForm::freightMode(QString& value, const char* name) {
    ChoiceBox& box = adopt(*new ChoiceBox, name);
    PREPARA_COMBOBOXdaMODALIDADEdoTRANSPORTE(box, value);
    bind(
        box, value, [&] { box.setCurrentIndex(TRCODFRETxxx(trfreCODIGOZUNOtoNUMERICO, value).toInt()); },
        [&] { value = TRCODFRETxxx(trfreNUMERICOtoCODIGOZUNO, {}, box.currentIndex()).toString(); });
    return box;
}

void TypingForm::addWithholdings(Panel page, TTKTBPEMSERePRO& service) {
    Panel bases = page.group("Retenções");
    bases.add(field(service.PEM_ISCODBASINS, "Valor é base para retenção de INSS ?", "CHKCODBASINS"));
    bases.add(field(service.PEM_ISCODBASIRF, "Valor é base para retenção de IRRF ?", "CHKCODBASIRF"));
    bases.add(field(service.PEM_ISCODBASISS, "Valor é base para retenção de ISS ?", "CHKCODBASISS"));
    bases.add(
        field(service.PEM_ISCODBASPCC, "Valor é base para retenção de Pis/Cofins/Csll ?", "CHKCODBASPCC"));
}

bool TypingForm::mayDropUnconfirmedItem() {
    return SIM_NAO("O item não foi confirmado com OK. Descarta o que foi digitado ?", "N_Descarta o item ?");
}

void TypingForm::tellOfLine(const QWidget& quantity, const TTKTBPEMSERePRO& line) {
    const QString hint = QString("Este produto já foi informado. A nova quantidade substitui a anterior: %1.")
                             .arg(TRANSF(line.PEM_QTDITEPEM, "@T 9,999,999.9999").trimmed());
    // The cursor has yet to arrive there, which takes hints away.
    const auto tell = [&quantity, hint] { showHint(quantity, hint, Sound::Hint, HintPlace::Above); };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void TypingForm::chooseProduct(QLineEdit& code, TTKTBPEMSERePRO& line, TTKTBPEMSERePRO& shown,
                               const std::function<bool()>& isAsShown, const std::function<bool()>& follow) {
    ESTOQMAT_MANUT(&code, true);
    takeValues();
    const double quantity = std::exchange(line.PEM_QTDITEPEM, shown.PEM_QTDITEPEM);
    if (isAsShown()) {
        shown.PEM_CODMATPEM.clear();
        if (!follow()) return;
    }
    line.PEM_QTDITEPEM = quantity;
    showValues();
}

bool TypingForm::showFaultyField() {
    if (!refusedSave.field) return false;
    const QRegularExpression name(QString("^(TXT|CMB|RAD|GRD|BTN)") + refusedSave.field);
    for (QWidget* control : findChildren<QWidget*>(name))
        if (canBeTyped(*control)) {
            showField(*control);
            return true;
        }
    return false;
}

void TypingForm::setUsable(QWidget& control, bool isUsable) {
    control.setEnabled(isUsable);
    for (QLabel* label : findChildren<QLabel*>())
        if (label->buddy() == &control) label->setEnabled(isUsable);
}

void TypingForm::setApplies(QWidget& control, bool applies) {
    setUsable(control, applies);
    setMandatory(control, applies);
}

void TypingForm::whenPressed(QPushButton& button, std::function<void()> work) {
    connect(&button, &QPushButton::clicked, this, [this, &button, work] {
        button.setFocus();
        if (focusWidget() != &button) return;
        takeValues();
        work();
    });
}

void TypingForm::keepHeightOfFields() {
    static_cast<QGridLayout*>(body().widget().layout())->setRowStretch(0, 0);
}

bool TypingForm::leavesTab(const QKeyEvent& event) const {
    if (!isEnter(event) || !tabs()) return false;
    const auto* page = static_cast<ScrollingPage*>(tabs()->currentWidget());
    const QWidgetList fields = fieldsIn(*page->widget()->layout());
    const auto here =
        std::ranges::find_if(fields, [this](const QWidget* one) { return one->isAncestorOf(focusWidget()); });
    return here != fields.end() && std::none_of(here + 1, fields.end(), [here](const QWidget* later) {
               return isStop(*later, *here) && canBeTyped(*later);
           });
}

bool TypingForm::event(QEvent* event) {
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    return (key && key->isAutoRepeat() && isEnter(*key)) || ValueForm::event(event);
}

CodeChoice orElse(CodeChoice codes, int place) {
    codes.placeOf = [known = codes.placeOf, place](const QString& code) {
        return known(code) < 0 ? place : known(code);
    };
    return codes;
}

int freeServiceNumber(TKTBPEMSERePRO& lines) {
    int number = int(lines.size()) + 1;
    while (PEM_PESQUISA_SERVICOnaTABELA(lines, number)) ++number;
    return number;
}
