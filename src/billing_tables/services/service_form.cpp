#include "billing_tables/services/service_form.h"

#include "billing_tables/services/descriptions.h"
#include "framework/text/texts.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"

QWidget& ServiceForm::description(QStringList& lines, const char* name) {
    constexpr int kShownLines = 4;
    if (isDisplay()) {
        ListBox& list = adopt(*new ListBox(kDescriptionLineLength, kShownLines), name);
        list.setLines(lines);
        return list;
    }
    // The complement symbol stays: each month's billing puts the month in its place.
    return textLines(
        lines,
        *new TZNEDITGRID(kMostDescriptionLines, kDescriptionLineLength, hisSEM_COMPLEMENTO, kShownLines),
        name);
}

void ServiceForm::addWeekdays(Panel group, TTRATAdiadaSEMANA& week, Hours hours) {
    constexpr const char* captions[] = {"Dom.", "2a.", "3a.", "4a.", "5a.", "6a.", "Sab."};
    const auto addRow = [&](const auto& cell) {
        group.cells(cell(0), cell(1), cell(2), cell(3), cell(4), cell(5), cell(6));
    };
    addRow([&](int day) -> QWidget& {
        QCheckBox& box = adopt(*new QCheckBox(captions[day]), "CHKDIASEM" + QByteArray::number(day + 1));
        box.setEnabled(!isDisplay());
        bind(box, week.KTBDIASdaSEMANA[day].marked);
        return box;
    });
    if (hours == WithoutHours) return;
    addRow([&](int day) -> QWidget& {
        TZNGETINTEGER& edit = adopt(*new TZNGETINTEGER(2), "TXTHORARIO" + QByteArray::number(day + 1));
        edit.setReadOnly(isDisplay());
        bind(edit, week.KTBDIASdaSEMANA[day].hour);
        return edit;
    });
}

void showRecordsOfCustomer(const Register& records, const QString& customer, const RecordsMenu& texts) {
    Table& table = records.table;
    const OpenTables tables(table, records.relatedTables);
    if (!tables) return;
    const Position position(table);
    TznOPCOES menu;
    menu.CABEC = texts.title;
    for (bool found = records.seek({customer}); found && table.text("CODCLICON") == customer;
         found = table.next()) {
        const QString name = JUNCAOdeSTRINGS(table.text(texts.column), table.text(records.nameColumn), " - ");
        menu.ADD_OPCAO(QString(name).remove('|') + "|" + QString::number(table.recordNumber()));
    }
    if (!menu.VERIFICAseTEM_MENU()) APRESENTA_KMENS(texts.whenNone);
    while (menu.VERIFICAseTEM_MENU() && menu.MOSTRA_MENU())
        if (table.goTo(menu.vtOPCAOESCOLHIDA.toUInt())) records.MOSTRA();
}
