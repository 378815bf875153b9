// What a DANFE says, apart from where it stands.
#pragma once

#include <QStringList>

struct TNFe;
struct TEndereco;
struct TDetCollectionItem;

namespace danfe {

QString amount(double value);                  // "1.234,50"
QString street(const TEndereco& address);      // "RUA A, 10 - SALA 2"
QString postalCode(const TEndereco& address);  // empty when there is none
QString noteNumber(const TNFe& note);          // "Nº 000.001.234", and the series below it

QString issuerAddress(const TNFe& note);
QString receiptOfGoods(const TNFe& note, bool withSummary);
QString freightPayer(const TNFe& note);

// The caption and the content of the protocol's box.
std::pair<QString, QString> protocol(const TNFe& note);
// Across every sheet of a note that is not plainly valid; else empty.
QString warning(const TNFe& note, bool isCancelled);

// The cells of an item's line, from its code to the rate of its IPI.
QStringList itemCells(const TDetCollectionItem& item, int quantityDecimals, int priceDecimals);
// Paragraphs of the additional data; among them the instalments after the first `instalmentsShown`.
QStringList remarks(const TNFe& note, int instalmentsShown);

}  // namespace danfe
