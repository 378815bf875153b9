// The XML files of electronic invoices: their folders by month, their names, finding and reading them.
#pragma once

#include <QDate>
#include <QStringList>

#include "framework/state/options.h"
#include "platform/xml/xml_document.h"

enum class TtpdirTIPOdeDIRETORIO {
    tpdirGRAVADOpeloFATURAMENTO,  // requests, answers and the company's own documents
    tpdirLIDOpeloFISCAL,          // documents of others that the fiscal books have read in
    tpdirEXCLUIDOpeloFISCAL,      // those whose record was deleted since
    tpdirGRAVADOpeloCONTAS,       // card transactions of the receivables
};
using enum TtpdirTIPOdeDIRETORIO;
enum class TtpdirCOMCRIACAOouNAO { tpdirCOMcriacaodoDIRETORIO, tpdirSEMcriacaodoDIRETORIO };
using enum TtpdirCOMCRIACAOouNAO;
enum class TextxmlTIPO { extxmlCOMaTAG, extxmlSEMaTAG };
using enum TextxmlTIPO;
enum class TdirpesqDIRECAOdaPESQUISA { dirpesqESQUERDAparaDIREITA, dirpesqDIREITAparaESQUERDA };
using enum TdirpesqDIRECAOdaPESQUISA;

// Look-ups return the file with its folder. Empty: there is none, the reason is in KMENS_GERAL and was shown
// unless silence was asked for.
namespace TznxmlTRATA {

// `month` is "mm/yyyy". Without a final "\"; empty when it could not be created, which was shown.
QString GERACAOdeNOMEdoDIRETORIOparaXML(const QString& month, TtpdirTIPOdeDIRETORIO kind,
                                        TtpdirCOMCRIACAOouNAO creation);
// Billing's folder for the month of the date.
QString DIRETORIOdosGRAVADOS(const QDate& date, TtpdirCOMCRIACAOouNAO creation = tpdirSEMcriacaodoDIRETORIO);

// Where a text of that kind is to be written, in a folder without its final "\":
//   requests and answers ("recibo-env", "recibo-pro")   2024-05-17-14-03-59-0001234-recibo-env.xml
//   final documents ("procNFe", "procEventoNFe"...)     NFeM-004321-procNFe.xml
//   anything else                                       TEMP-999999.xml
// It is never the name of an earlier request or answer, nor that of a final document about another note.
QString NOMEparaGRAVACAO(const QString& folder, const QString& kind, const QString& complement,
                         const QString& content, QTime time = QTime::currentTime());

// The XML files of a folder, each with the folder, in the order of their names; requests and answers
// therefore stand in the order in which they were written.
QStringList PESQUISA_ARQUIVOS_XMLnaPASTA(TmsgOPCAO option, const QString& folder);
// Billing's files of that month and kind whose complement has this piece ("0001234"), the newest first.
QStringList ARQUIVOS_GRAVADOS(const QDate& month, const QString& kind, const QString& piece);

// The same by a note's number, also where an older version kept only the last six digits of it.
QStringList ARQUIVOSdaNOTA(const QDate& month, const QString& kind, int note, const QString& event = {});

// By the order (its newest file), or by the note and, unless it is 0, the sequence of an event. The request
// of an event goes by order and sequence (its first attempt).
QString LOCALIZA_XMLnoDIRETORIOdeGRAVADOS_GERAL(const QString& kind, const QDate& date, int order, int note,
                                                int sequence, TmsgOPCAO option);
// The authorised note with that key. Numbers repeat in other series, keys do not.
QString LOCALIZA_NOTA_AUTORIZADA(const QString& key, TmsgOPCAO option);
// The same, where it has the name that it was given: for whoever reads many notes, as the whole folder would be searched
// for each one that is gone.
QString authorisedNoteAsFiled(const QString& key);
// The request of the batch that got this receipt.
QString LOCALIZA_XMLnoDIRETORIOdeGRAVADOSporRECIBO(const QDate& issued, const QString& receipt,
                                                   TmsgOPCAO option);
// The file read in whose text has the key and the kind ("nfeProc").
QString LOCALIZA_XMLnoDIRETORIOdeLIDOS(const QString& key, const QString& kind, const QDate& issued,
                                       TmsgOPCAO option);

// By the name of a file: whether it is a note, an authorised one, a cancelled one.
bool VERIFICAseXML_JA_PROCESSADO(const QString& file);
bool VERIFICAseNOTA_JA_PROCESSADA(const QString& file);
bool VERIFICAseNOTA_JA_CANCELADA(const QString& file);

// The text without its line breaks; empty when it can't be read.
QString LEITURA_XMLtoTEXTO(const QString& file, TmsgOPCAO option);

// The first or last element of that name ("cStat", "AR05_cStat"), up to the next end tag of the name; empty
// when there is none.
QString EXTRACAOdeTAGdoXML(const QString& xml, const QString& tag, TextxmlTIPO form = extxmlSEMaTAG,
                           TdirpesqDIRECAOdaPESQUISA direction = dirpesqESQUERDAparaDIREITA);

// The same along the names of the elements around it, with "," between them; one that is missing is passed by.
// An attribute of that name goes before. Capitals don't count.
QString EXTRACAOdeTAGcomARVORE(const QString& xml, const QString& tree, const QString& tag);

// A file, or an address on the maker's site. Nothing when there is no document, which was shown unless silence
// was asked for.
std::optional<XmlDocument> LEITURA_XMLtoXMLDOCUMENTeTEXTO(const QString& file, TmsgOPCAO option);
// The text of the element at that path; empty where it is missing or has elements inside.
QString EXTRAE(const XmlDocument& document, const QStringList& path);
// By the number of names, from the root on: EXTRAE3(note, "nfeProc", "NFe", "Signature").
template <size_t names>
struct Extraction {
    template <class... Names>
    requires(sizeof...(Names) == names) QString operator()(const XmlDocument& document,
                                                           const Names&... path) const {
        return EXTRAE(document, {path...});
    }
};
inline constexpr Extraction<2> EXTRAE2;
inline constexpr Extraction<3> EXTRAE3;
inline constexpr Extraction<4> EXTRAE4;
inline constexpr Extraction<6> EXTRAE6;
inline constexpr Extraction<7> EXTRAE7;
// This one also gives what an element has inside, with its tags.
QString EXTRAE5(const XmlDocument& document, const QString& root, const QString& first, const QString& second,
                const QString& third, const QString& tag);

// The day on which a note was issued, in any version of its layout.
QDate EXTRAE_DATAdeEMISSAO(const QString& note);

}  // namespace TznxmlTRATA
