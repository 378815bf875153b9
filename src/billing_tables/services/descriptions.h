// What invoices say about a service, in several lines. The first line and their number stand in the service's
// own record, the others in DMCONTAS.TBCONTADSC, which is open.
#pragma once

#include "framework/registers/register_record.h"

// Whose description: that of the current record of the billing services, or of the customers' services.
enum class DescriptionOwner { dscSERVICOdoFATURAMENTO, dscSERVICOdoCLIENTE };
using enum DescriptionOwner;

constexpr int kMostDescriptionLines = 255, kDescriptionLineLength = 60;

QStringList CONTADSC_LEITEM(DescriptionOwner owner);  // at least one line, which may be empty
// All or nothing. False: another station has a record, and the user gave up.
[[nodiscard]] bool CONTADSC_GRAVAITEM(DescriptionOwner owner, const QStringList& lines);
[[nodiscard]] bool CONTADSC_EXCLUSAO(DescriptionOwner owner);  // before the service itself is deleted

// A service that is worked on, with its description.
class DescribedRecord : public RegisterRecord {
  public:
    DescribedRecord(const Register& owner, DescriptionOwner kind) : RegisterRecord(owner), m_kind(kind) {}
    QStringList KTBDESCRSER;

    void PREPVAR(TfmINCALT mode) override;

  protected:
    // Lines that the user has left alone are not written: another station may have changed them meanwhile.
    bool writeDescription();
    void writeWholeDescription() { m_stored.reset(); }  // the next time

  private:
    const DescriptionOwner m_kind;
    std::optional<QStringList> m_stored;
};

// For the invoice of the current service of a customer: its own description, else that of its billing
// service. Both tables are open.
QStringList PREPARA_DESCRICAOdoSERVICO();
