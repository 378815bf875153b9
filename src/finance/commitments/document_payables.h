// The payables of a purchase: a series of commitments whose references are a prefix and "01", "02"...
#pragma once

#include <functional>
#include <optional>

#include "finance/commitments/commitment.h"

enum class TgrrefeORIGEM { grrefeLIVROS, grrefePEDIDO_COMPRA, grrefeENTRADA_ESTOQUE };
using enum TgrrefeORIGEM;

// "ENT-4711", at most 13 characters. A document that has a prefix keeps it.
QString PREFIXOREFE_PREPVAR(const QString& previous, const QString& number, TgrrefeORIGEM origin);
QString REFERENCIAdaPARCELA(const QString& prefix, int number);

// The instalments up to the first one that is missing. Nothing: a table could not be opened, which was shown.
std::optional<TmanTBPARCELAS> LEITURAdasPARCELASdoCONTASaPAGAR(const QString& supplier, const QString& prefix,
                                                               int count);

// Those that were foreseen when the goods were ordered, under the prefix of the entry that brings them. None
// when the order has none. Nothing: as above.
std::optional<TmanTBPARCELAS> LE_PARCELAS_PREVISTASdeCOMPRAS(int purchaseOrder, const QString& prefix);

// An instalment as it is typed, and back. The bar code of the commitment follows from the typed one.
void PARCELAtoCOMPROMISSO(const TKTBPARCELASdePAGTOS& instalment, TmanCONTACOM& commitment);
TKTBPARCELASdePAGTOS COMPROMISSOtoPARCELA(const TmanCONTACOM& commitment);

// Writes the instalments of a document and deletes those marked fmEXCLUSAO, in two steps:
//
//   DocumentPayables payables;
//   const auto complete = [&](TmanCONTACOM& title) {
//       title.ORIGEMCOM = "E";
//       title.DATCONTCOM = day;
//       return title.COMPETENCIA_INTEGRACAO_COM_CONTABIL();
//   };
//   if (!payables.prepare(supplier, instalments, complete)) return false;
//   ChangeGroup changes;
//   if (!payables.write()) return false;
//
// Refusals are in KMENS_GERAL, as those of CONTACOM_ATUALIZA1PARTE.
class DocumentPayables {
  public:
    // `complete` adds what the document gives to each of its commitments, and may ask the user.
    [[nodiscard]] bool prepare(const QString& supplier, TmanTBPARCELAS instalments,
                               const std::function<bool(TmanCONTACOM&)>& complete);
    [[nodiscard]] bool write() const;
    int count() const { return int(m_written.size()); }  // of the instalments that stay

  private:
    QString m_supplier;
    std::vector<TmanCONTACOM> m_written;
    QStringList m_deleted;
};
