#include "fiscal_files/text_files/file_writer.h"

#include <QIODevice>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/whole_file.h"

// A month's file stays below it, and is spared the work of compressing.
static constexpr qsizetype kBlockBytes = 8 << 20;

// Records

void TaexGRAVAEXTERNO::INICIALIZA_PIPE(const QString& text) {
    m_record = "|" + inOneLine(text) + "|";
}

void TaexGRAVAEXTERNO::MONTA_PIPE(const QString& text) {
    m_record += inOneLine(text).replace('|', '/') + "|";
}

void TaexGRAVAEXTERNO::INCLUI_REG(const fixed::Record& fields) {
    m_record = fixed::joined(fields);
    INCLUI_REG(-1);
}

void TaexGRAVAEXTERNO::INCLUI_REG(int size) {
    const qsizetype width = m_kind == tamREGFIXO ? m_recordSize : size == -1 ? m_record.size() : size;
    QString line = withoutTrailingBlanks(m_record.left(m_recordSize));
    if (width > 0) line = line.leftJustified(width, ' ', true);
    m_lines += (m_format == frmarqUTF8 ? line.toUtf8() : files::toAnsi(line)) + "\r\n";
    ++m_count;
    if (m_lines.size() >= kBlockBytes) m_packed << qCompress(std::exchange(m_lines, {}), 1);
}

void TaexGRAVAEXTERNO::LIMPA_AUXILIAR() {
    m_packed.clear();
    m_lines.clear();
    m_count = 0;
}

// The file

static bool provideFolder(const QString& folder) {
    if (folder.isEmpty() || files::folderExists(folder)) return true;
    if (!CRIACAOdeDIRETORIO(folder, msgCOM_MENSAGEM)) return false;
    TznOBRVCL::MENSAGEM(
        "DIRETÓRIO SOLICITADO PARA GRAVAÇÃO DO ARQUIVO INEXISTENTE NO DISCO.\r\nPARA CONCLUIR A GRAVAÇÃO, O "
        "DIRETÓRIO FOI CRIADO. VERIFIQUE SE O MESMO\r\nSERÁ NECESSÁRIO PARA AS FUTURAS GRAVAÇÕES.\r\n"
        "Diretório solicitado: " +
            folder,
        somSUCESSO);
    return true;
}

bool TaexGRAVAEXTERNO::GRAVA_ARQUIVO_EXTERNO(const QString& path, TtipTEMFIMARQUIVO end) const {
    REGISTRA("GRAVA_ARQUIVO_EXTERNO: " + path);
    if (!provideFolder(ARQUIVO_TRATAMENTOdoNOME(path, dirDIRETORIO_COMPLETO))) return false;
    const auto writeAll = [&](QIODevice& file) {
        const auto write = [&](const QByteArray& bytes) { return file.write(bytes) == bytes.size(); };
        const auto writePacked = [&](const QByteArray& packed) {
            const QByteArray lines = qUncompress(packed);
            return !lines.isEmpty() && write(lines);
        };
        return write(m_format == frmarqUTF8 ? "\xEF\xBB\xBF" : "") &&
               std::ranges::all_of(m_packed, writePacked) && write(m_lines) &&
               write(end == tipCOMFIMARQUIVO ? "\x1A" : "");
    };
    return files::writeWholeFile(path, writeAll) ||
           APRESENTA_KMENS(
               "GRAVA_ARQUIVO_EXTERNO - IMPOSSíVEL CRIAR O ARQUIVO EXTERNO SOLICITADO.\r\nNome do arquivo: " +
               path);
}

// Its name

static QString outputFolder(const OutputName& parts) {
    QString folder = parts.root;
    if (folder == KDRIVEdaREDE) folder = "\\ARQUIVOS_";
    if (folder == KDRIVEdaINSTALACAO) folder = znGERAL.KLOC_PASTA != 0 ? "\\ARQUIVOS_" : "C:\\ARQUIVOS_";
    folder += parts.folder;
    return folder.endsWith('\\') ? folder : folder + '\\';
}

QString GERA_NOMEARQSAIDA(const OutputName& parts) {
    REGISTRA("GERA_NOMEARQSAIDA");
    const QString folder = outputFolder(parts);
    if (!files::folderExists(folder)) CRIACAOdeDIRETORIO(folder, msgCOM_MENSAGEM);

    QString name = parts.name;
    if (parts.withCompany)
        name.prepend(ARQUIVO_TRATAMENTOdoNOME(znGERAL.KDIR_EMPRESAATUAL, dirTIRAARQUIVO) + "_");
    QStringList period{EXTRAE_NUMEROS(parts.start), EXTRAE_NUMEROS(parts.end)};
    period.removeDuplicates();
    period.removeAll("");
    if (!period.isEmpty()) name += "_" + period.join('a');
    if (!parts.extension.isEmpty() && !parts.extension.startsWith('.')) name += '.';
    return folder + name + parts.extension;
}
