#include "nfe_model/xml_store.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "framework/ui/messages.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_message.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"

using TznADM::noteNumber;
using TznOBRVCL::DTOC;
using TznOBRVCL::INTtoSTR_ZEROS;

namespace TznxmlTRATA {

static QString notFound(const QStringList& lines, TmsgOPCAO option) {
    MENS_DBSEEK(ARRAYtoSTRING(lines, "\r\n"), option);
    return {};
}

static QString lineIfGiven(const QString& caption, int number) {
    return number ? caption + QString::number(number) : QString();
}

static QString folderName(const QString& month, TtpdirTIPOdeDIRETORIO kind) {
    const QString year = month.mid(3, 4), number = month.left(2);
    if (kind == tpdirGRAVADOpeloFATURAMENTO)
        return znGERAL.KDIR_EMPRESAATUAL + "\\ZUNONFE\\LOG" + year + '-' + number;
    if (kind == tpdirGRAVADOpeloCONTAS)
        return znGERAL.KDIR_EMPRESAATUAL + "\\CARTAOdeCREDITO\\LOG" + year + '_' + number;
    return (kind == tpdirLIDOpeloFISCAL ? "\\DOCUMENTOS_XMLLIDOS\\" : "\\DOCUMENTOS_XMLEXCLUIDOS\\") +
           znGERAL.KDIR_EMPRESAATUAL.section('\\', -1) + "\\MES" + year + '_' + number;
}

QString GERACAOdeNOMEdoDIRETORIOparaXML(const QString& month, TtpdirTIPOdeDIRETORIO kind,
                                        TtpdirCOMCRIACAOouNAO creation) {
    REGISTRA("GERACAOdeNOMEdoDIRETORIOparaXML: " + month);
    const QString folder = folderName(month, kind);
    const bool isMissing =
        creation == tpdirCOMcriacaodoDIRETORIO && !CRIACAOdeDIRETORIO(folder, msgCOM_MENSAGEM);
    return isMissing ? QString() : folder;
}

QString DIRETORIOdosGRAVADOS(const QDate& date, TtpdirCOMCRIACAOouNAO creation) {
    return GERACAOdeNOMEdoDIRETORIOparaXML(date.toString("MM/yyyy"), tpdirGRAVADOpeloFATURAMENTO, creation);
}

// The Id of what was signed, and its environment: tests and production count their notes apart.
static QString identityOf(const QString& document) {
    static const QRegularExpression id(R"re( Id="(?:NFe|ID)([0-9A-Z]+)")re");
    return id.match(document).captured(1) + '_' + EXTRACAOdeTAGdoXML(document, "tpAmb");
}

QString NOMEparaGRAVACAO(const QString& folder, const QString& kind, const QString& complement,
                         const QString& content, QTime time) {
    static const QStringList finalKinds = {"procNFe", "procCancNFe", "procEventoNFe", "InutilizaProc"};
    static const QRegularExpression unfit(R"([^\w-])");
    const QString middle = QString(complement).remove(unfit);
    const auto named = [&](const QStringList& pieces) {
        return folder + '\\' + ARRAYtoSTRING(pieces, "-") + ".xml";
    };

    if (finalKinds.contains(kind)) {
        const QString usual = named({"NFeM", middle, kind}), identity = identityOf(content);
        const bool isFree =
            !files::fileExists(usual) || identityOf(LEITURA_XMLtoTEXTO(usual, msgSEM_MENSAGEM)) == identity;
        return isFree ? usual : named({"NFeM", middle, identity, kind});
    }
    if (!kind.endsWith("-env") && !kind.endsWith("-pro")) return named({kind, middle});
    // Two of one order have different seconds, whatever follows its number: they are read in the order of their names.
    const QString order = middle.section('-', 0, 0);
    for (;; time = time.addSecs(1)) {
        const QString second = znGERAL.DATADIA.toString(Qt::ISODate) + time.toString("-HH-mm-ss");
        const QString name = named({second, middle, kind});
        if (!files::fileExists(name) &&
            files::list(named({second, order, "*", kind}), files::Entries::Files).isEmpty())
            return name;
    }
}

static QStringList filesLike(const QString& folder, const QString& pattern) {
    QStringList names = files::list(folder + '\\' + pattern, files::Entries::Files);
    for (QString& name : names) name.prepend(folder + '\\');
    return names;
}

QStringList PESQUISA_ARQUIVOS_XMLnaPASTA(TmsgOPCAO option, const QString& folder) {
    REGISTRA("PESQUISA_ARQUIVOS_XMLnaPASTA");
    const QStringList found = filesLike(folder, "*.XML");
    if (found.isEmpty())
        notFound({"NO DIRETÓRIO INFORMADO NÃO FOI LOCALIZADO NENHUM ARQUIVO COM EXTENSÃO XML.",
                  "Diretório informado: " + folder},
                 option);
    return found;
}

// Whole pieces between hyphens: the digits of an order also occur inside receipts and keys.
static QStringList withPieces(QStringList paths, const QString& kind, const QStringList& pieces) {
    paths.removeIf([&](const QString& path) {
        const QString name = path.section('\\', -1);
        const QString rest =
            name.startsWith("NFeM", Qt::CaseInsensitive) ? name : name.mid(19);  // after the time
        const auto has = [&](const QString& piece) {
            return rest.contains('-' + piece + '-', Qt::CaseInsensitive);
        };
        return !name.contains(kind, Qt::CaseInsensitive) || !std::ranges::all_of(pieces, has);
    });
    return paths;
}

QStringList ARQUIVOS_GRAVADOS(const QDate& month, const QString& kind, const QString& piece) {
    QStringList found =
        withPieces(filesLike(DIRETORIOdosGRAVADOS(month), '*' + kind + ".XML"), kind, {piece});
    std::ranges::reverse(found);
    return found;
}

QStringList ARQUIVOSdaNOTA(const QDate& month, const QString& kind, int note, const QString& event) {
    QStringList found = ARQUIVOS_GRAVADOS(month, kind, noteNumber(note) + event);
    if (note > 999'999) found += ARQUIVOS_GRAVADOS(month, kind, INTtoSTR_ZEROS(note, 6) + event);
    return found;
}

QString LOCALIZA_XMLnoDIRETORIOdeGRAVADOS_GERAL(const QString& kind, const QDate& date, int order, int note,
                                                int sequence, TmsgOPCAO option) {
    REGISTRA("LOCALIZA_XMLnoDIRETORIOdeGRAVADOS_GERAL");
    if (!order && !note && !date.isValid())
        return notFound(
            {"NÃO FORAM INFORMADOS OS DADOS NECESSÁRIOS A PESQUISA DO XML NO DIRETÓRIO PADRÃO DE GRAVAÇÃO.",
             "No. do Pedido: 0", "No. da NFe: 0", "Tipo de arquivo XML: " + kind,
             "Data pesquisada: " + DTOC(date)},
            option);
    const QString folder = DIRETORIOdosGRAVADOS(date);
    const QStringList all = PESQUISA_ARQUIVOS_XMLnaPASTA(option, folder);
    if (all.isEmpty()) return {};

    const bool isEvent = kind == "CartaCe-env" || kind == "EveCancela-env";
    const bool byOrder = !isEvent && order && !note;
    QStringList pieces = {isEvent || byOrder ? INTtoSTR_ZEROS(order, 7) : noteNumber(note)};
    if (isEvent || (sequence && !byOrder)) pieces += INTtoSTR_ZEROS(sequence, 2);
    const QStringList found = withPieces(all, kind, pieces);
    if (!found.isEmpty()) return byOrder ? found.last() : found.first();
    return notFound({"O ARQUIVO XML SOLICITADO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS.",
                     lineIfGiven("No. do Pedido: ", order), lineIfGiven("No. da NFe: ", note),
                     kind.isEmpty() ? QString() : "Tipo de arquivo XML: " + kind,
                     "Diretório Padrão: " + folder, "Data pesquisada: " + DTOC(date)},
                    option);
}

QString authorisedNoteAsFiled(const QString& key) {
    const QString start = DIRETORIOdosGRAVADOS(TchaveNfeTRATA::MESdaCHAVE(key)) + "\\NFeM-" +
                          noteNumber(TchaveNfeTRATA::NUMEROdaCHAVE(key)) + '-',
                  real = key + "_1";
    for (const QString& usual : {start + "procNFe.xml", start + real + "-procNFe.xml"})
        if (files::fileExists(usual) && identityOf(LEITURA_XMLtoTEXTO(usual, msgSEM_MENSAGEM)) == real)
            return usual;
    return {};
}

QString LOCALIZA_NOTA_AUTORIZADA(const QString& key, TmsgOPCAO option) {
    if (const QString filed = authorisedNoteAsFiled(key); !filed.isEmpty()) return filed;
    const QDate month = TchaveNfeTRATA::MESdaCHAVE(key);
    const int note = TchaveNfeTRATA::NUMEROdaCHAVE(key);
    QString ofOtherEnvironment;
    for (const QString& file : ARQUIVOSdaNOTA(month, "procNFe", note)) {
        const QString identity = identityOf(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM));
        if (identity == key + "_1") return file;
        if (identity.startsWith(key)) ofOtherEnvironment = file;
    }
    if (!ofOtherEnvironment.isEmpty()) return ofOtherEnvironment;
    return notFound({"O ARQUIVO XML SOLICITADO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS.",
                     lineIfGiven("No. da NFe: ", note), "Tipo de arquivo XML: procNFe",
                     "Diretório Padrão: " + DIRETORIOdosGRAVADOS(month)},
                    option);
}

QString LOCALIZA_XMLnoDIRETORIOdeGRAVADOSporRECIBO(const QDate& issued, const QString& receipt,
                                                   TmsgOPCAO option) {
    REGISTRA("LOCALIZA_XMLnoDIRETORIOdeGRAVADOSporRECIBO");
    if (receipt.isEmpty())
        return notFound(
            {"NÃO FOI INFORMADO O NÚMERO DO RECIBO DA REMESSA PARA A PESQUISA DO XML NO DIRETÓRIO PADRÃO DE GRAVAÇÃO."},
            option);
    const QStringList found = ARQUIVOS_GRAVADOS(issued, "lote-env", receipt);
    if (!found.isEmpty()) return found.first();
    return notFound({"O ARQUIVO XML DE RECIBO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS.",
                     "No. do Recibo: " + receipt, "Data Emissão da Nota: " + DTOC(issued)},
                    option);
}

QString LOCALIZA_XMLnoDIRETORIOdeLIDOS(const QString& key, const QString& kind, const QDate& issued,
                                       TmsgOPCAO option) {
    REGISTRA("LOCALIZA_XMLnoDIRETORIOdeLIDOS");
    const QString keyLine = "Chave de autorização: " + key, kindLine = "Tipo de arquivo XML: " + kind;
    const QString dateLine = "Data da emissão da nota: " + DTOC(issued);
    if (key.isEmpty() || !issued.isValid())
        return notFound(
            {"NÃO FORAM INFORMADOS OS DADOS NECESSÁRIOS A PESQUISA DO XML NO DIRETÓRIO PADRÃO DE LEITURA.",
             keyLine, kindLine, dateLine},
            option);
    const QString folder = folderName(issued.toString("MM/yyyy"), tpdirLIDOpeloFISCAL);
    for (const QString& file : filesLike(folder, "*.XML")) {
        const QString text = LEITURA_XMLtoTEXTO(file, option);
        // Not a note that only refers to this key.
        if (text.contains(kind) && QString(text).remove("<refNFe>" + key).contains(key)) return file;
    }
    return notFound({"O ARQUIVO XML SOLICITADO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML LIDOS.", keyLine,
                     kindLine, "Diretório Padrão: " + folder, dateLine},
                    option);
}

static bool isNamed(const QString& file, const char* kind) {
    return file.section('\\', -1).contains(kind, Qt::CaseInsensitive);
}

bool VERIFICAseXML_JA_PROCESSADO(const QString& file) {
    return isNamed(file, "NFeM-");
}

bool VERIFICAseNOTA_JA_PROCESSADA(const QString& file) {
    return isNamed(file, "procNFe");
}

bool VERIFICAseNOTA_JA_CANCELADA(const QString& file) {
    return isNamed(file, "procCancNFe");
}

QString LEITURA_XMLtoTEXTO(const QString& file, TmsgOPCAO option) {
    REGISTRA("LEITURA_XMLtoTEXTO: " + file);
    const QString nameLine = "Arquivo XML solicitado: " + file;
    if (!files::fileExists(file))
        return notFound({"ARQUIVO XML SOLICITADO PARA LEITURA NÃO FOI LOCALIZADO NO DISCO.", nameLine},
                        option);
    const QByteArray bytes = files::readFile(file).value_or(QByteArray());
    QStringDecoder decoder(QStringDecoder::encodingForData(bytes).value_or(QStringDecoder::Utf8));
    QString text = decoder(bytes);
    if (decoder.hasError()) text = files::fromAnsi(bytes);
    text.remove('\r').remove('\n');
    if (!text.isEmpty()) return text;
    return notFound({"O SISTEMA NAO CONSEGUIU LER O ARQUIVO XML SOLICITADO PARA LEITURA.", nameLine}, option);
}

QString EXTRACAOdeTAGdoXML(const QString& xml, const QString& tag, TextxmlTIPO form,
                           TdirpesqDIRECAOdaPESQUISA direction) {
    const QString name = NOMEdoELEMENTO(tag), endTag = "</" + name + '>';
    const auto find = [&](const QString& text) {
        return direction == dirpesqESQUERDAparaDIREITA ? xml.indexOf(text) : xml.lastIndexOf(text);
    };
    qsizetype start = find('<' + name + '>');
    if (start < 0) start = find('<' + name + ' ');
    const qsizetype end = start < 0 ? -1 : xml.indexOf(endTag, start);
    if (end < 0) return {};
    if (form == extxmlCOMaTAG) return xml.mid(start, end + endTag.size() - start);
    const qsizetype content = xml.indexOf('>', start) + 1;
    return xml.mid(content, std::max<qsizetype>(end - content, 0));
}

namespace {

struct ElementText {
    QString whole, content;
};

// The first element of that name, in capitals or not. Without an end behind its beginning no later one has any.
std::optional<ElementText> firstElement(const QString& text, const QString& name) {
    const QString beginning = '<' + name, endTag = "</" + name + '>';
    qsizetype begin = -1, behindName = 0;
    do {
        begin = text.indexOf(beginning, begin + 1, Qt::CaseInsensitive);
        if (begin < 0) return {};
        behindName = begin + beginning.size();
    } while (behindName < text.size() && text[behindName] != '>' && !text[behindName].isSpace());
    const qsizetype content = text.indexOf('>', behindName) + 1;
    const qsizetype end = content == 0 ? -1 : text.indexOf(endTag, content, Qt::CaseInsensitive);
    if (end < 0) return {};
    return ElementText{text.sliced(begin, end + endTag.size() - begin), text.sliced(content, end - content)};
}

}  // namespace

QString EXTRACAOdeTAGcomARVORE(const QString& xml, const QString& tree, const QString& tag) {
    QString span = xml;
    for (const QString& name : tree.split(','))
        if (const auto found = firstElement(span, name.trimmed())) span = found->whole;
    const QString name = NOMEdoELEMENTO(tag);
    const QRegularExpression attribute(R"(\s)" + QRegularExpression::escape(name) + R"re(="([^"]*)")re",
                                       QRegularExpression::CaseInsensitiveOption);
    if (const auto found = attribute.match(span); found.hasMatch()) return found.captured(1);
    const auto found = firstElement(span, name);
    return found ? found->content : QString();
}

std::optional<XmlDocument> LEITURA_XMLtoXMLDOCUMENTeTEXTO(const QString& file, TmsgOPCAO option) {
    REGISTRA("LEITURA_XMLtoXMLDOCUMENTeTEXTO: " + file);
    const CURSORESPERA wait;
    const bool isOnTheWeb = file.startsWith("http:") || file.startsWith("https:");
    const QString path = isOnTheWeb ? LEITURAdoSITEtoTEMPORARIO_FTP(file, msgSEM_MENSAGEM) : file;
    std::optional<XmlDocument> document = XmlDocument::read(files::readFile(path).value_or(QByteArray()));
    if (isOnTheWeb) files::removeFile(path);
    if (!document)
        notFound({"O sistema não conseguiu acessar o arquivo XML solicitado.", "Arquivo: " + file,
                  "Verifique se a sua conexão com a INTERNET está disponível."},
                 option);
    return document;
}

static XmlElement elementAt(const XmlDocument& document, QStringList path) {
    path.last() = NOMEdoELEMENTO(path.last());
    return document.find(path.join('/'));
}

QString EXTRAE(const XmlDocument& document, const QStringList& path) {
    const XmlElement found = elementAt(document, path);
    return found.children().isEmpty() ? found.text() : QString();
}

QString EXTRAE5(const XmlDocument& document, const QString& root, const QString& first, const QString& second,
                const QString& third, const QString& tag) {
    const XmlElement found = elementAt(document, {root, first, second, third, tag});
    return found.children().isEmpty() ? found.text()
                                      : EXTRACAOdeTAGdoXML(QString::fromUtf8(found.toBytes()), tag);
}

QDate EXTRAE_DATAdeEMISSAO(const QString& note) {
    const QString day = EXTRACAOdeTAGdoXML(note, "dEmi"), moment = EXTRACAOdeTAGdoXML(note, "dhEmi");
    return QDate::fromString((day.isEmpty() ? moment : day).left(10), Qt::ISODate);
}

}  // namespace TznxmlTRATA
