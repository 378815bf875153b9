#include "fiscal_files/text_files/file_reader.h"

#include <QCryptographicHash>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTime>
#include <cmath>

#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/tables/engine/characters.h"

using TznOBRVCL::STR_FLOAT_GERAL;

namespace {

// Far beyond any real file: something else was chosen by mistake, and would not fit into the memory.
constexpr qint64 kLargestFile = 128 << 20;

// Older systems write in page 850, where É has a place that page 1252 leaves free, and Ç that of the euro.
// Such places, and strange signs in the midst of words, tell which page it was. KÖHLER and Jäger are no
// strangers in the South, though page 850 has Í and õ in these places.
QString inItsPage(const QByteArray& bytes) {
    static const QRegularExpression strange(
        R"([\x80-\x9F]|(?<=\pL)[^\x00-\xA0’ÁÀÂÃÇÉÊÍÓÔÕÚÜáàâãçéêíóôõúüÖäö](?=\pL))");
    QByteArray ofOem = bytes;
    for (char& letter : ofOem) letter = char(ansiOfOem[uchar(letter)]);
    const QString usual = files::fromAnsi(bytes), older = files::fromAnsi(ofOem);
    return older.count(strange) < usual.count(strange) ? older : usual;
}

std::optional<QStringList> LEITURA_TXTtoMEMORIA(const QString& path,
                                                std::optional<QStringConverter::Encoding>& encoding) {
    const CURSORESPERA wait;
    const std::optional<QByteArray> bytes =
        files::fileSize(path) <= kLargestFile ? files::readFile(path) : std::nullopt;
    if (!bytes) return {};
    // UTF-8 often comes without its mark. Accents in page 1252 can't be taken for it.
    const auto marked = QStringConverter::encodingForData(*bytes);
    encoding = marked.value_or(QStringConverter::Utf8);
    QStringDecoder decoder(*encoding, QStringConverter::Flag::Stateless);
    QString text = decoder.decode(*bytes);
    const qsizetype damaged = text.count(QChar::ReplacementCharacter),
                    letters = std::ranges::count_if(text, [](QChar c) { return c.unicode() >= 0x80; });
    if (!marked && 2 * damaged > letters) {
        encoding.reset();
        text = inItsPage(*bytes);
    } else if (decoder.hasError()) {  // a letter was cut in two at the end of its field
        text.replace(QChar::ReplacementCharacter, ' ');
    }
    QStringList lines = text.replace("\r\n", "\n").replace('\r', '\n').split('\n');
    if (lines.last().isEmpty()) lines.removeLast();
    if (!lines.isEmpty() && lines.last() == "\x1A") lines.removeLast();
    return lines;
}

qsizetype bytesOf(const QString& text) {
    return text.toUtf8().size();
}

// Senders who fill their fields up to a number of bytes have lines of one size, but with fewer characters
// where there are accents. Marks that nobody sees bring the columns back to their places.
void alignColumns(QStringList& lines) {
    const qsizetype size = bytesOf(*std::ranges::max_element(lines, {}, bytesOf));
    QSet<qsizetype> lengths;
    int full = 0;
    for (const QString& line : std::as_const(lines)) {
        if (bytesOf(line) == size) {
            lengths << line.size();
            ++full;
        } else if (bytesOf(line) != line.size()) {
            return;
        }
    }
    if (lengths.size() < 2 || 2 * full <= lines.size()) return;
    for (QString& line : lines) {
        QString aligned;
        for (const char32_t character : line.toUcs4()) {
            const QString text = QString::fromUcs4(&character, 1);
            aligned += text + QString(bytesOf(text) - text.size(), QChar(0x2060));
        }
        line = aligned;
    }
}

QString fingerprintOf(const QStringList& lines) {
    return QCryptographicHash::hash(lines.join('\n').toUtf8(), QCryptographicHash::Sha256)
        .toBase64()
        .left(10);
}

std::pair<QDateTime, qint64> versionOf(const QString& path) {
    return {files::fileTime(path), files::fileSize(path)};
}

}  // namespace

// Finding and loading the file

bool TmanZUNOPLAY::PEDE_NOMdoARQUIVO_EXTERNO(TarqTIPOCRIA kind, const QString& title) {
    REGISTRA("PEDE_NOMdoARQUIVO_EXTERNO");
    KNOMEdoARQUIVOaSERLIDO = DIALOGO_LER_ARQUIVO(kind, title);
    return !KNOMEdoARQUIVOaSERLIDO.isEmpty();
}

bool TmanZUNOPLAY::isOnTheWeb() const {
    return KNOMEdoARQUIVOaSERLIDO.startsWith("http:") || KNOMEdoARQUIVOaSERLIDO.startsWith("https:");
}

bool TmanZUNOPLAY::findFile() {
    if (TznOBRVCL::ISSTRSPACE(KNOMEdoARQUIVOaSERLIDO) || KNOMEdoARQUIVOaSERLIDO == ".TXT")
        return APRESENTA_KMENS("NOME DO ARQUIVO DE ENTRADA AINDA NÃO DEFINIDO PELO USUÁRIO.");
    const OpenTables opened(DMARQUIVOS.TBZUNOPINS);
    if (!opened) return false;
    m_backupFolder = DMARQUIVOS.TBZUNOPINS.text("DIRLEIBKP").trimmed();
    if (!m_backupFolder.isEmpty() && !files::folderExists(m_backupFolder))
        return APRESENTA_KMENS(
            "DIRETÓRIO PARA INTEGRAÇÕES JÁ LIDAS NÃO FOI LOCALIZADO. PRECISA ESTAR DISPONÍVEL PARA PODER SER AQUI UTILIZADO.\r\nSua definição é feita na Instalação do Sistema - Integrações.");
    // The name of a layout for files whose names differ each time.
    if (KNOMEdoARQUIVOaSERLIDO.contains("TODOS.TXT", Qt::CaseInsensitive) && m_layout)
        return PEDE_NOMdoARQUIVO_EXTERNO(arqtipoQUALQUER, "Selecione o arquivo a ser lido");
    return isOnTheWeb() || files::fileExists(KNOMEdoARQUIVOaSERLIDO) ||
           APRESENTA_KMENS("ARQUIVO EXTERNO AINDA NÃO DISPONÍVEL NO MOMENTO.\r\nARQUIVO PROCURADO: " +
                           KNOMEdoARQUIVOaSERLIDO);
}

bool TmanZUNOPLAY::INICIA_LEITURAsemMODELOdeLAYOUT() {
    REGISTRA("INICIA_LEITURAsemMODELOdeLAYOUT");
    if (!findFile()) return false;
    const QString path = isOnTheWeb() ? LEITURAdoSITEtoTEMPORARIO_FTP(KNOMEdoARQUIVOaSERLIDO, msgCOM_MENSAGEM)
                                      : KNOMEdoARQUIVOaSERLIDO;
    if (path.isEmpty()) return false;
    const std::optional<QStringList> lines = LEITURA_TXTtoMEMORIA(path, m_encoding);
    m_version = versionOf(path);  // before the reading, a file server might tell what it still remembers
    if (isOnTheWeb()) files::removeFile(path);
    if (!lines)
        return APRESENTA_KMENS(
            "NÃO CONSEGUIU TRANSFORMAR O ARQUIVO TEXTO EM MEMÓRIA.\r\nARQUIVO PROCURADO: " +
            KNOMEdoARQUIVOaSERLIDO);
    oSTRDADOS = *lines;
    return !oSTRDADOS.isEmpty() ||
           APRESENTA_KMENS("NENHUM REGISTRO DISPONÍVEL PARA LEITURA NO ARQUIVO FORNECIDO.");
}

bool TmanZUNOPLAY::INICIA_LEITURAcomMODELOdeLAYOUT(const FileModel& model, bool* listsGood) {
    REGISTRA("INICIA_LEITURAcomMODELOdeLAYOUT");
    m_layout = chooseLayout(model, listsGood);
    if (!m_layout) return false;
    KNOMEdoARQUIVOaSERLIDO = ARQUIVO_TRATAMENTOdaEXTENSAO(m_layout->NOMARQLAY);
    if (!INICIA_LEITURAsemMODELOdeLAYOUT()) return false;
    if (m_encoding == QStringConverter::Utf8) alignColumns(oSTRDADOS);
    if (model.fields.isEmpty()) return true;
    static const QRegularExpression withSeparator(R"(^[\d.,]*[.,]\d+$)");
    double sum = 0;
    for (const QString& line : std::as_const(oSTRDADOS))
        for (int field = 1; field <= model.fields.size(); ++field) {
            if (placeOf(field).isRequired) sum += MEMO_ABRCAMPO_DOUBLE(line, field);
            if (MEMO_ABRCAMPO_STRING(line, field).contains(withSeparator)) m_withSeparators << field;
        }
    return confirmIfReadBefore(sum);
}

bool TmanZUNOPLAY::confirmIfReadBefore(double sum) {
    const QString checksum = TznOBRVCL::FLOATtoSTR_ESPACOS(sum + double(oSTRDADOS.size()), 18, 0).right(10);
    Table& layouts = DMARQUIVOS.TBZUNOPLAY;
    const OpenTables opened(layouts);
    if (!opened || !layouts.goTo(m_layout->record) || !LOCK_REG(layouts)) return false;  // told
    // Another file of the day may have as many lines and the same total.
    const QString content = fingerprintOf(oSTRDADOS), last = ABREFLAG(flg241a250CONTEUDO);
    const bool isKnown = layouts.text("TOTLIDLAY") == checksum && (last.isEmpty() || last == content);
    layouts.set("TOTLIDLAY", checksum);
    layouts.set("CAMPOSLAY", withFlag(layouts.text("CAMPOSLAY"), flg241a250CONTEUDO, content));
    layouts.post();
    return !isKnown || SIM_NAO("Confirma LEITURA do MESMO arquivo já Lido anteriormente ? ", "N_Confirme");
}

void TmanZUNOPLAY::countAsUnread() {
    Table& layouts = DMARQUIVOS.TBZUNOPLAY;
    const OpenTables opened(layouts);
    if (opened && layouts.goTo(m_layout->record)) std::ignore = writeColumn(layouts, "TOTLIDLAY", "");
}

bool TmanZUNOPLAY::CONSISTE_NUMERO_ARQUIVO_LIDO(const QString& numberInFile, const QDate& created) {
    REGISTRA("CONSISTE_NUMERO_ARQUIVO_LIDO");
    constexpr int last = 999999;
    const int ofFile = numberInFile.toInt();
    int expected = m_layout->NUMARQLAY >= last ? 1 : m_layout->NUMARQLAY + 1;
    while (expected != ofFile) {
        const QStringList facts{QString("Arquivo esperado: %1").arg(expected),
                                QString("Arquivo informado: %1").arg(ofFile),
                                "Data da criação: " + TznOBRVCL::DTOC(created)};
        TznOBRVCL::MENSAGEM(
            "   Número do Arquivo informado ao sistema\r\nnão corresponde ao número esperado.\r\n" +
                facts.join("\r\n"),
            somERRO, "Leitura de arquivo errada");
        expected = askForFileNumber(KNOMEdoARQUIVOaSERLIDO, ofFile, expected);
        if (expected != 0) continue;
        KMENS_GERAL = facts.join(" - ");
        return false;
    }
    KNUMARQLAY_CONFIRMADO = ofFile;
    return true;
}

qsizetype TmanZUNOPLAY::sizeInFile(const QString& line) const {
    if (!m_encoding) return line.size();
    return QByteArray(QStringEncoder(*m_encoding).encode(line)).size();
}

// Fields

DelimitedFields TmanZUNOPLAY::delimitedBy(QChar delimiter) const {
    return {delimiter, oSTRDADOS.value(0).startsWith(delimiter)};
}

bool TmanZUNOPLAY::VALIDACAOdaESTRUTURAdoARQUIVO_TEXTO(int delimiters, QChar delimiter) const {
    REGISTRA("VALIDACAOdaESTRUTURAdoARQUIVO_TEXTO");
    const QString& line = oSTRDADOS.first();
    const int found = int(line.count(delimiter)) + (line.startsWith(delimiter) ? 1 : 0);
    if (found == delimiters) return true;
    TznOBRVCL::MENSAGEM(QString("O ARQUIVO INFORMADO NÃO CONTÉM OS CAMPOS DEFINIDO NO LAYOUT PARA ELE.\r\n"
                                "Número de campos esperados: %1\r\nNúmero de campos informados: %2")
                            .arg(delimiters)
                            .arg(found),
                        somERRO, "Lay Out incorreto");
    return false;
}

QString DelimitedFields::EXTRACAOdoCAMPO(const QString& line, int field) const {
    const QList<QStringView> fields = QStringView(line).split(delimiter);
    return fields.value(isLeading ? field : field - 1, fields.last()).toString();
}

QString TmanZUNOPLAY::MEMO_ABRCAMPO_STRING(const QString& line, int field) const {
    const TTBLAYCAM& place = placeOf(field);
    return place.E1_INICIO == 0
               ? QString()
               : files::withPlainSigns(line.mid(place.E1_INICIO - 1, place.E1_TAMCAM)).trimmed();
}

int TmanZUNOPLAY::MEMO_ABRCAMPO_INTEIRO(const QString& line, int field) const {
    const TTBLAYCAM& place = placeOf(field);
    const bool isWhole = place.E1_INICIO != 0 && line.size() >= place.end() && line[place.end() - 1] != ' ';
    return isWhole ? MEMO_ABRCAMPO_STRING(line, field).toInt() : 0;
}

double TmanZUNOPLAY::MEMO_ABRCAMPO_DOUBLE(const QString& line, int field) const {
    static const QRegularExpression marks("[^\\pL\\d]");
    QString text = MEMO_ABRCAMPO_STRING(line, field);
    const int decimals = placeOf(field).E1_DECCAM;
    if (decimals == 0) return STR_FLOAT_GERAL(text);
    return FLOAT_ROUND(STR_FLOAT_GERAL(text.remove(marks)) / std::pow(10, decimals), decimals);
}

QDate TmanZUNOPLAY::MEMO_ABRCAMPO_DATA(const QString& line, int field) const {
    const QString text = MEMO_ABRCAMPO_STRING(line, field);
    const int size = placeOf(field).E1_TAMCAM;
    if (size == 6) return TznDATAS::STRING_TO_DATA(dtDIAeMESeANOtoDATA, text);
    if (size == 8 && !text.contains('/')) return TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, text);
    return TznOBRVCL::CTOD(text);
}

bool TmanZUNOPLAY::isDamagedNumber(const QString& line, int field) const {
    static const QRegularExpression interrupted(R"(\d.*\pL.*\d)"), filledOnTheLeft(R"(^( +|00)\d)"),
        pointNotOfThousands(R"(\d{4}\.|\.\d{4}|\.\d{0,2}(?!\d))"), separator("[.,]"), notZero("[1-9]");
    if (!VALIDA_DEFINICAOdoCAMPO(field)) return false;
    const TTBLAYCAM& place = placeOf(field);
    const QString text = line.mid(place.E1_INICIO - 1, place.E1_TAMCAM), digits = text.trimmed();
    if (text.contains('-') || text.contains(interrupted)) return true;
    // One that stands on the left of its field may have lost nothing but blanks.
    if (text.size() < place.E1_TAMCAM && text.contains(filledOnTheLeft)) return true;
    // "12.50" would be 1250; with two implied decimals "12,5" would be 1.25.
    if (place.E1_DECCAM == 0) return text.contains(pointNotOfThousands);
    const qsizetype comma = digits.lastIndexOf(separator);
    // Beside "8,50" an "8" is no 0.08.
    if (comma < 0) return m_withSeparators.contains(field) && digits.contains(notZero);
    return digits.size() - comma - 1 != place.E1_DECCAM;
}

// The end

void TmanZUNOPLAY::FINALIZA_LEITURAcomEsemMODELO(TrenaposTRATAMENTO option) {
    REGISTRA("FINALIZA_LEITURAcomEsemMODELO");
    if (KNUMARQLAY_CONFIRMADO != 0) {
        Table& layouts = DMARQUIVOS.TBZUNOPLAY;
        const OpenTables opened(layouts);
        if (opened && layouts.goTo(m_layout->record))
            std::ignore = writeColumn(layouts, "NUMARQLAY", KNUMARQLAY_CONFIRMADO);
    }
    if (option == renaposNAO_RENOMEIA || isOnTheWeb()) return;
    const QString& path = KNOMEdoARQUIVOaSERLIDO;
    if (versionOf(path) != m_version) {
        APRESENTA_KMENS(
            "ARQUIVO FOI GRAVADO NOVAMENTE DURANTE A LEITURA E CONTINUA DISPONÍVEL.\r\n"
            "VERIFIQUE O SEU CONTEÚDO ANTES DE LER NOVAMENTE.\r\nARQUIVO: " +
            path);
        return;
    }
    const QString aside = m_backupFolder.isEmpty()
                              ? path + "JaLido"
                              : m_backupFolder + '\\' + ARQUIVO_TRATAMENTOdoNOME(path, dirTIRAARQUIVO) +
                                    QTime::currentTime().toString("HHmmss");
    OBR_RENOMEIAARQ(path, aside, renoCOM_ALTERACAOdoDESTINO);
}
