#include "fiscal_files/text_files/file_reader.h"

#include <QRegularExpression>
#include <QStringDecoder>
#include <QTime>
#include <cmath>

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"

using TznOBRVCL::STR_FLOAT_GERAL;

namespace {

// Far beyond any real file: something else was chosen by mistake, and would not fit into the memory.
constexpr qint64 kLargestFile = 128 << 20;

std::optional<QStringList> LEITURA_TXTtoMEMORIA(const QString& path) {
    const CURSORESPERA wait;
    const std::optional<QByteArray> bytes =
        files::fileSize(path) <= kLargestFile ? files::readFile(path) : std::nullopt;
    if (!bytes) return {};
    const auto marked = QStringConverter::encodingForData(*bytes);
    QString text = marked ? QString(QStringDecoder(*marked).decode(*bytes)) : files::fromAnsi(*bytes);
    QStringList lines = text.replace("\r\n", "\n").replace('\r', '\n').split('\n');
    if (lines.last().isEmpty()) lines.removeLast();
    if (!lines.isEmpty() && lines.last() == "\x1A") lines.removeLast();
    return lines;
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
            "DIRETÓRIO PARA INTEGRAÇÕES JÁ LIDAS NÃO FOI LOCALIZADO. PRECISA ESTAR DISPONÍVEL PARA PODER SER "
            "AQUI "
            "UTILIZADO.\r\nSua definição é feita na Instalação do Sistema - Integrações.");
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
    const std::optional<QStringList> lines = LEITURA_TXTtoMEMORIA(path);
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
    if (model.fields.isEmpty()) return true;
    double sum = 0;
    for (const QString& line : std::as_const(oSTRDADOS))
        for (int field = 1; field <= model.fields.size(); ++field)
            if (placeOf(field).isRequired) sum += MEMO_ABRCAMPO_DOUBLE(line, field);
    return confirmIfReadBefore(sum);
}

bool TmanZUNOPLAY::confirmIfReadBefore(double sum) {
    KTOTLIDLAY_APURADO = TznOBRVCL::FLOATtoSTR_ESPACOS(sum + double(oSTRDADOS.size()), 18, 0).right(10);
    return KTOTLIDLAY_APURADO != m_layout->TOTLIDLAY ||
           SIM_NAO("Confirma LEITURA do MESMO arquivo já Lido anteriormente ? ", "Confirme");
}

// Fields

DelimitedFields TmanZUNOPLAY::delimitedBy(QChar delimiter) const {
    return {delimiter, oSTRDADOS.value(0).startsWith(delimiter)};
}

QString DelimitedFields::EXTRACAOdoCAMPO(const QString& line, int field) const {
    const QList<QStringView> fields = QStringView(line).split(delimiter);
    return fields.value(isLeading ? field : field - 1, fields.last()).toString();
}

QString TmanZUNOPLAY::MEMO_ABRCAMPO_STRING(const QString& line, int field) const {
    const TTBLAYCAM& place = placeOf(field);
    return place.E1_INICIO == 0 ? QString() : line.mid(place.E1_INICIO - 1, place.E1_TAMCAM).trimmed();
}

double TmanZUNOPLAY::MEMO_ABRCAMPO_DOUBLE(const QString& line, int field) const {
    static const QRegularExpression marks("[^\\pL\\d]");
    QString text = MEMO_ABRCAMPO_STRING(line, field);
    const int decimals = placeOf(field).E1_DECCAM;
    if (decimals == 0) return STR_FLOAT_GERAL(text);
    return FLOAT_ROUND(STR_FLOAT_GERAL(text.remove(marks)) / std::pow(10, decimals), decimals);
}

bool TmanZUNOPLAY::isDamagedNumber(const QString& line, int field) const {
    static const QRegularExpression interrupted(R"(\d.*\pL.*\d)"), filledOnTheLeft(R"(^( +|00)\d)");
    if (!VALIDA_DEFINICAOdoCAMPO(field)) return false;
    const TTBLAYCAM& place = placeOf(field);
    const QString text = line.mid(place.E1_INICIO - 1, place.E1_TAMCAM);
    // One that stands on the left of its field may have lost nothing but blanks.
    return text.contains(interrupted) || (text.size() < place.E1_TAMCAM && text.contains(filledOnTheLeft));
}

// The end

void TmanZUNOPLAY::storeChecksum() const {
    Table& layouts = DMARQUIVOS.TBZUNOPLAY;
    const OpenTables opened(layouts);
    if (opened && layouts.goTo(m_layout->record) && layouts.text("NOMELAY") == m_layout->NOMELAY)
        std::ignore =
            writeColumn(layouts, "TOTLIDLAY", KTOTLIDLAY_APURADO);  // the file is renamed all the same
}

void TmanZUNOPLAY::FINALIZA_LEITURAcomEsemMODELO(TrenaposTRATAMENTO option) {
    REGISTRA("FINALIZA_LEITURAcomEsemMODELO");
    if (m_layout && !KTOTLIDLAY_APURADO.isEmpty()) storeChecksum();
    if (option == renaposNAO_RENOMEIA || isOnTheWeb()) return;
    const QString& path = KNOMEdoARQUIVOaSERLIDO;
    const QString aside = m_backupFolder.isEmpty()
                              ? path + "JaLido"
                              : m_backupFolder + '\\' + ARQUIVO_TRATAMENTOdoNOME(path, dirTIRAARQUIVO) +
                                    QTime::currentTime().toString("HHmmss");
    OBR_RENOMEIAARQ(path, aside, renoCOM_ALTERACAOdoDESTINO);
}
