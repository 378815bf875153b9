#include "fiscal_files/text_files/file_writer.h"

#include <QIODevice>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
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

void TaexGRAVAEXTERNO::INICIALIZA_ASPAS(const QString& text) {
    m_record.clear();
    MONTA_ASPAS(text);
}

void TaexGRAVAEXTERNO::MONTA_ASPAS(const QString& text) {
    m_record += '"' + inOneLine(text).replace('"', '\'') + "\"|";
}

void TaexGRAVAEXTERNO::INCLUI_REG(const fixed::Record& fields) {
    m_record = files::fromAnsi(fixed::joined(fields));
    INCLUI_REG(-1);
}

void TaexGRAVAEXTERNO::INCLUI_REG(int size) {
    m_lines += lineOf(m_record, size == -1 ? m_record.size() : size);
    ++m_count;
    if (m_lines.size() >= kBlockBytes) m_packed << qCompress(std::exchange(m_lines, {}), 1);
}

void TaexGRAVAEXTERNO::INCLUI_LIMPA_REG() {
    m_record.remove("\r\n");
    INCLUI_REG();
}

QByteArray TaexGRAVAEXTERNO::lineOf(QString record, qsizetype width) const {
    record = withoutTrailingBlanks(record.left(m_recordSize));
    if (m_kind == tamREGFIXO) width = m_recordSize;
    if (width > 0) record = record.leftJustified(width, ' ', true);
    return (m_format == frmarqUTF8 ? record.toUtf8() : files::toAnsi(record)) + "\r\n";
}

void TaexGRAVAEXTERNO::GRAVA_REGISTRO_400_CARACTERES() {
    m_record = m_record.leftJustified(394, ' ', true) + TznOBRVCL::INTtoSTR_ZEROS(m_count + 1, 6);
    INCLUI_REG();
}

// Records that wait for their totals

QByteArray TaexGRAVAEXTERNO::linesOf(qsizetype block) const {
    return block < m_packed.size() ? qUncompress(m_packed[block]) : m_lines;
}

bool TaexGRAVAEXTERNO::LOCALIZA_REGISTRO(int position, const QString& text) {
    for (qsizetype block = 0; block <= m_packed.size(); ++block) {
        const QByteArray lines = linesOf(block);
        for (qsizetype start = 0, end; start < lines.size(); start = end + 2) {
            end = lines.indexOf("\r\n", start);
            const QByteArray line = lines.mid(start, end - start);
            const QString record = m_format == frmarqUTF8 ? QString::fromUtf8(line) : files::fromAnsi(line);
            if (QStringView(record).mid(position - 1, text.size()) != text) continue;
            m_found = {block, start, end + 2 - start};
            m_record = record;
            return true;
        }
    }
    return false;
}

bool TaexGRAVAEXTERNO::SUBSTITUI_STRING_REG(const QString& text, const QString& replacement) {
    const qsizetype place = m_record.indexOf(text);
    if (place >= 0) m_record.replace(place, text.size(), replacement);
    return place >= 0;
}

void TaexGRAVAEXTERNO::ATUALIZA_REG() {
    const auto& [block, start, size] = m_found;
    QByteArray lines = linesOf(block);
    const QByteArray line = lineOf(m_record, m_record.size());
    lines.replace(start, size, line);
    m_found.size = line.size();
    if (block < m_packed.size())
        m_packed[block] = qCompress(lines, 1);
    else
        m_lines = lines;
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
        "DIRETÓRIO SOLICITADO PARA GRAVAÇÃO DO ARQUIVO INEXISTENTE NO DISCO.\r\nPARA CONCLUIR A GRAVAÇÃO, O DIRETÓRIO FOI CRIADO. VERIFIQUE SE O MESMO\r\nSERÁ NECESSÁRIO PARA AS FUTURAS GRAVAÇÕES.\r\n"
        "Diretório solicitado: " +
            folder,
        somSUCESSO);
    return true;
}

bool writeExternalFile(const QString& path, const std::function<bool(QIODevice& file)>& write) {
    REGISTRA("GRAVA_ARQUIVO_EXTERNO: " + path);
    if (!provideFolder(ARQUIVO_TRATAMENTOdoNOME(path, dirDIRETORIO_COMPLETO))) return false;
    return files::writeWholeFile(path, write) ||
           APRESENTA_KMENS(
               "GRAVA_ARQUIVO_EXTERNO - IMPOSSíVEL CRIAR O ARQUIVO EXTERNO SOLICITADO.\r\nNome do arquivo: " +
               path);
}

bool TaexGRAVAEXTERNO::GRAVA_ARQUIVO_EXTERNO(const QString& path, TtipTEMFIMARQUIVO end) const {
    return writeExternalFile(path, [&](QIODevice& file) {
        const auto write = [&](const QByteArray& bytes) { return file.write(bytes) == bytes.size(); };
        const auto writePacked = [&](const QByteArray& packed) {
            const QByteArray lines = qUncompress(packed);
            return !lines.isEmpty() && write(lines);
        };
        return write(m_format == frmarqUTF8 ? "\xEF\xBB\xBF" : "") &&
               std::ranges::all_of(m_packed, writePacked) && write(m_lines) &&
               write(end == tipCOMFIMARQUIVO ? "\x1A" : "");
    });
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

QString PEDE_NOMESAI(TiniARQUIVOS settings, const QString& question) {
    REGISTRA("PEDE_NOMESAI");
    if (!question.isEmpty() && !SIM_NAO(question, "Confirma Gravação do Arquivo ?")) return {};
    TiniTRATA kept(settings);
    const QString chosen =
        DIALOGO_GRAVAR_ARQUIVO(arqtipoQUALQUER, kept.LEITURA_INI("ARQUIVO_EXTERNO", "ARQ_SAIDA", "ARQSAIDA"),
                               "Informe o nome completo do arquivo");
    if (chosen.isEmpty()) return {};
    kept.GRAVACAO_INI("ARQUIVO_EXTERNO", "ARQ_SAIDA", chosen);
    return ARQUIVO_TRATAMENTOdaEXTENSAO(chosen);
}
