// What the forms of customers and suppliers have in common: the tab with name, address and documents, and the
// fields for accounts, defaults and texts.
#pragma once

#include "framework/tables/opening.h"
#include "parties/addresses/address_form.h"
#include "parties/party_record.h"

class PartyForm : public AddressForm {
  protected:
    PartyForm(PartyRecord& party, TfmINCALT mode);

    // The first tab. The two panels that it ends in, beside each other, are for what the class adds.
    std::array<Panel, 2> addGeneral(const QString& situation);
    // Rows for what the documents of the party start with, and for the economic activity.
    void addDefaults(Panel page);
    void addActivity(Panel page);
    // The party's account at a bank, with a choice among its kinds.
    void addBankAccount(Panel group, QString& bank, QString& branch, QString& account, RadioGroup& kind);
    static inline const CodeChoice accountKinds = {
        {"C", "Conta Corrente"}, {"P", "Conta Poupança"}, {"S", "Conta Salário"}};
    // Ledger accounts and cost centre, which need the accounting module.
    void addAccounting(Panel page, const char* partysAccount, QString& otherAccount, const char* otherCaption,
                       const char* costCentre);
    void addRegistrations(Panel page);

    // A line of a text that is kept apart from the record.
    LineEdit& line(QString& value, const char* name);
    void addLines(Panel page, KENDCAMPO& lines, const char* name);

    // In the query: what the record has no field for.
    QLabel& show(Panel page, const char* caption, const char* name, const QString& text);

    // The code as it is typed; tells the user when there is none yet.
    std::optional<QString> typedCode() const;

    PartyRecord& m_party;

  private:
    void connectToAccounting(QLineEdit& edit, const Register& codes, std::function<bool()> check);
    void addAccount(Panel page, const char* caption, QString& account);
    void addCostCentre(Panel page, const char* caption);
    void openExtraAddress(int place);

    std::optional<OpenTables> m_accounting;
    LineEdit& TXTCODIGO = field(m_party.CODIGO);
};
