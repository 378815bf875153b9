// The listings of customers, suppliers and products: a line for each record, and below it the contents that
// the user has ticked.
#pragma once

#include "framework/reports/report.h"
#include "utilities/listings/selections.h"

class MasterListing : public Report {
  protected:
    MasterListing(Table& listed, const ReportDescription& description) : Report(description), table(listed) {}

    // The form

    QCheckBox& content(const char* name, const QString& caption);
    RadioGroup& spacing();
    void layOutRest(Panel panel) override;
    CONTROL(QCheckBox, CHKTODASasACIMA, "Listagem completa (todas as opções acima )");
    void tickAllContents();

    // Selecting: an empty field takes all.
    bool equals(const char* column, const QLineEdit& wanted) const;
    void showSituation(const RadioGroup& situation);

    // Values of the current record; days and amounts are empty when there is none.

    QString text(const char* column) const { return table.text(column); }
    QString day(const char* column) const;
    QString amount(const char* column, int decimals) const;
    QString edited(const char* column, const char* picture) const;  // zero too
    QString stamps() const;                                         // who included and changed it, and when

    // Printing

    using Details = QList<std::pair<QString, QString>>;  // captions and values; the empty ones are left out
    void print(const Details& details);
    void printLine(const QString& line, int indent = 0);

    Table& table;

  private:
    QList<QCheckBox*> m_contents;
};

// Customers and suppliers, in groups with their counts.
class PartyListing : public MasterListing {
  protected:
    using MasterListing::MasterListing;

    struct Order {
        const char* title;
        const char* key = nullptr;  // none: by code
        const char *groupColumn = nullptr, *groupLabel = nullptr;
    };
    struct Layout {
        QString parties;  // "Clientes"
        QString afterCount;
        bool isDoubleSpaced, breaksPages;
    };
    void listParties(const Order& order, const Layout& layout);
    virtual bool isSelected() const = 0;
    virtual void printParty() = 0;

    ApportionmentRange& apportionments(const char* name, const QString& caption);
    void showBlocking(const QString& caption, const RadioGroup& blocking);

    // `suffix` ends the names of the party's columns: "CLI".
    void printIdentification(const QString& suffix);
    Details contacts(const QString& suffix) const;
    // Four lines of text, two by two, after their caption and a remark; nothing when there is neither.
    void printObservations(const QString& remark, const std::array<QString, 4>& lines);
    void printLinePairs(int lines, int column, const std::array<QString, 4>& texts);
    static bool isFilled(const std::array<QString, 4>& lines);
};
