// The stock movements of a note or a quote.
//
//   if (!ESTOQMOV_PREPARA_GRAVACAO(day)) return false;     // questions first
//   ChangeGroup changes;
//   if (!lockProducts(codes)) return false;
//   ... commitments, books; the stock comes last, for it may take the stock's installation record ...
//   StockDocument note("NFS-000123", "C", customer);
//   if (!note.write(lines)) return false;                  // then show KMENS_GERAL, outside the group
//   changes.commit();
#pragma once

#include "products/stock/movements.h"

class StockBatch;

// Its movements never take the place of others: a second line of a product, or the note of another supplier
// with the same number, is stored as "NFS-000123/2". Failures as of ESTOQMOV_ATUALIZA_MOVIMENTACAO.
class StockDocument {
  public:
    explicit StockDocument(const QString& number, const QString& partyKind = "N", const QString& party = {})
        : m_number(number), m_partyKind(partyKind), m_party(party) {}

    // Fills in number and party. Writing the document again with a new object rewrites the same movements. A
    // line without a quantity moves nothing.
    [[nodiscard]] bool write(const TmanESTOQMOV& line) { return write(QList{line}); }
    // Quicker than one after the other, and than giving back the order's reservations by themselves.
    [[nodiscard]] bool write(QList<TmanESTOQMOV> lines, const StockQuantities& ofOrder = {});
    // The other side of the line just written, in the deposit that was its SGCODTDEMV.
    [[nodiscard]] bool writeCounterpart(TmanESTOQMOV mirror);
    // Deletes all that the document has moved of the product, in every deposit.
    [[nodiscard]] bool remove(const QString& product);
    // The same for a document of that day that is cancelled: the goods are there again, or gone. What has moved in a
    // year or month that the stock module has closed is in its balances for good, and moves back today.
    [[nodiscard]] bool takeBack(const QString& product, const QDate& day);
    bool hasMoved(const QString& product) const { return !storedOf(product).isEmpty(); }
    bool hasMovedOn(const QDate& day, const QString& product) const;
    // Whether takeBack() would find anything.
    bool standsFor(const QDate& day, const QString& product) const;
    // In this deposit, with that one on the other side: write() corrects it.
    bool hasMoved(const QString& product, const QString& deposit, const QString& counterpart) const;

  private:
    QList<TmanESTOQMOV> storedOf(const QString& product, const Table& table = ESTOQMOV.table) const;
    QList<TmanESTOQMOV> closedOf(const QString& product, const QDate& day) const;
    QString numberFor(const TmanESTOQMOV& line) const;
    bool writeAs(TmanESTOQMOV& movement, const QString& number, StockBatch& batch);

    QString m_number, m_partyKind, m_party;
    QString m_lastNumber;
    QList<QVariantList> m_written;
};
