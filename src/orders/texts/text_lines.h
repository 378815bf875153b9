// The free texts of orders, quotes and work orders, kept as lines of 40 characters in DMFATURA.TBFATUROPE,
// which is open. A document carries each text as a QStringList and writes it inside its own ChangeGroup:
//
//   order.KTBOBSPEDFISCO = FATUROPE_LEITEM({number, opeOBSERVACAOdoFISCO}, orders.integer("TOTHISTPED"));
//   ...
//   orders.set("TOTHISTPED", countOfLines(order.KTBOBSPEDFISCO));
//   if (!FATUROPE_GRAVAITEM({number, opeOBSERVACAOdoFISCO}, order.KTBOBSPEDFISCO)) return false;
#pragma once

#include <QStringList>

class Table;

// Where a column is named, the owner of the text writes the number of its lines there, and reads by it.
enum class TextType : char {
    // Of an order
    opeOBSERVACAOdoFISCO = 'O',  // FATURPED.TOTHISTPED
    opeOBSERVACAOdaEMPRESA = 'I',
    opeMOTIVOdoCANCELAMENTO = 'C',
    opeCARTAdeCORRECAO = 'K',
    opeHISTORICOdoCOMPROMISSO = 'H',
    opeDESCRICAOdoPRODUTO = 'M',  // FATURPEM.TOTHISTPEM
    opeDESCRICAOdoSERVICO = 'S',  // FATURPEM.TOTHISTPEM
    opeADICIONAISdoPRODUTO = 'J',
    // Of a quote
    opeCTV_OBSERVACAOdaEMPRESA = 'D',  // FATURCTV.TOTOBSCTV
    opeCTV_OBSERVACAOdoFISCO = 'L',
    opeCTV_HISTORICOdoCOMPROMISSO = 'F',
    opeCTV_COMENTARIOdoSTATUS = 'A',  // FATURCTV.TOTHISCTV
    opeCTV_DESCRICAOdoITEM = 'B',     // FATURPEM.TOTHISTPEM
    // Of a work order
    opeORS_DEFEITO_INFORMADO = 'V',   // FATURSER.TOTHISSOL
    opeORS_DEFEITO_CONSTATADO = 'G',  // FATURSER.TOTHISDFC
    opeORS_SERVICO_EXECUTADO = 'E',   // FATURSER.TOTHISEXE
};
using enum TextType;

// Which text of which document.
struct DocumentText {
    int number;
    TextType type;
    QString product = {};  // the code of the product or service, for the texts of an item
};

constexpr int kMostTextLines = 99, kTextLineLength = 40;
constexpr int kAllLines = -1;

// A single blank line is no text.
int countOfLines(const QStringList& lines);

// A full line goes on in the next one, in the middle of a word; a shorter one ended in a blank.
QString asRunningText(const QStringList& lines);

// Exactly `count` lines, or those that are there; empty ones fill them up to the minimum. Lines of the types
// that are joined into running text (I, J, D, A, V, G, E) come with blanks to their whole length.
QStringList FATUROPE_LEITEM(const DocumentText& text, int count = kAllLines, int minimum = 0);
// All lines or none. False: another station has one, and the user gave up; or there are more than the table
// can number, which KMENS_GERAL tells.
[[nodiscard]] bool FATUROPE_GRAVAITEM(const DocumentText& text, const QStringList& lines);
struct WrittenText {
    DocumentText text;
    QStringList lines;
};
[[nodiscard]] bool writeTexts(const QList<WrittenText>& texts);  // the same for several, each named once

// The access key, or other text of up to 54 characters, of the note that an order refers to (type "P").
QString readOrderReference(int order);
QString readOrderReference(int order, const Table& ofCompany);  // of another one
[[nodiscard]] bool writeOrderReference(int order, const QString& reference);

// Orders, quotes and work orders are numbered apart, and share the table.
enum class TeosFATURATIPOARQUIVO { eosORDEMdeSERVICO, eosCOTACAOdeVENDA, eosPEDIDOdeVENDA };
using enum TeosFATURATIPOARQUIVO;
bool isTextOf(TeosFATURATIPOARQUIVO kind, QChar type);
// Deletes all texts of a document, or none.
[[nodiscard]] bool FATUROPE_EXCMESMO(int number, TeosFATURATIPOARQUIVO kind);
