// The one writer of the text files that go to tax authorities and to other systems. Records are gathered in
// memory; the file appears whole or not at all.
//
//   TaexGRAVAEXTERNO file(126, tamREGFIXO);
//   file.INCLUI_REG({fixed::text("Tipo", 2, "10"), fixed::digits("CNPJ", 14, cnpj)});
//   const QString path = GERA_NOMEARQSAIDA({.folder = "SINTEGRA", .name = "SINTEGRA", .start = "01/03/2024"});
//   if (!file.GRAVA_ARQUIVO_EXTERNO(path, tipSEMFIMARQUIVO)) return;
#pragma once

#include <QByteArrayList>
#include <QIODevice>
#include <functional>

#include "fiscal_files/text_files/fixed_fields.h"
#include "framework/state/ini.h"

enum class TfrmarqFORMATOARQUIVO { frmarqUTF8, frmarqANSI };  // UTF-8 has a byte-order mark
using enum TfrmarqFORMATOARQUIVO;
enum class TtamTIPOdoTAMANHOdoREGISTRO { tamREGVARIAVEL, tamREGFIXO };
using enum TtamTIPOdoTAMANHOdoREGISTRO;
enum class TtipTEMFIMARQUIVO { tipCOMFIMARQUIVO, tipSEMFIMARQUIVO };  // Ctrl-Z after the last line
using enum TtipTEMFIMARQUIVO;

class TaexGRAVAEXTERNO {
  public:
    // No record is longer than the size; fixed ones are filled to it with blanks.
    TaexGRAVAEXTERNO(int recordSize, TtamTIPOdoTAMANHOdoREGISTRO kind,
                     TfrmarqFORMATOARQUIVO format = frmarqANSI)
        : m_recordSize(recordSize), m_kind(kind), m_format(format) {}

    // A whole record, which keeps its blanks at the end.
    void INCLUI_REG(const fixed::Record& fields);

    // Or piece by piece.
    void INICIALIZA_REG(const QString& text = {}) { m_record = text; }
    void MONTA_REG(const QString& text) { m_record += text; }
    void INICIALIZA_PIPE(const QString& text);   // "|text|"
    void MONTA_PIPE(const QString& text);        // "text|", with "/" for each "|" of the text
    void INICIALIZA_ASPAS(const QString& text);  // the same in quotation marks: "\"text\"|"
    void MONTA_ASPAS(const QString& text);
    const QString& EXTRAI_REG() const { return m_record; }
    // A variable record is written with this size; 0: without its blanks at the end, -1: with them.
    void INCLUI_REG(int size = 0);
    void INCLUI_LIMPA_REG();  // without the line breaks inside it
    // With its number in the file as the last six of 400 characters.
    void GRAVA_REGISTRO_400_CARACTERES();

    // For what is known only later, as a total in the header: takes up the first record that has this text at
    // the position, counted from 1. ATUALIZA_REG puts it back into its place. False: there is none.
    [[nodiscard]] bool LOCALIZA_REGISTRO(int position, const QString& text);
    bool SUBSTITUI_STRING_REG(const QString& text, const QString& replacement);  // the first; false: none
    void ATUALIZA_REG();

    int KTOTALdeREGISTROS_GRAVADOS() const { return m_count; }
    void LIMPA_AUXILIAR();  // before the records of another file

    // Replaces a file of that name. False, after a message: it stays as it was.
    [[nodiscard]] bool GRAVA_ARQUIVO_EXTERNO(const QString& path, TtipTEMFIMARQUIVO end) const;

  private:
    QByteArray lineOf(QString record, qsizetype width) const;
    QByteArray linesOf(qsizetype block) const;

    int m_recordSize;
    TtamTIPOdoTAMANHOdoREGISTRO m_kind;
    TfrmarqFORMATOARQUIVO m_format;
    QString m_record;
    QByteArrayList m_packed;  // the earlier lines of a large file, compressed block by block
    QByteArray m_lines;       // those after them, as the file will have them
    int m_count = 0;
    struct {
        qsizetype block = 0, start = 0, size = 0;
    } m_found;  // by LOCALIZA_REGISTRO
};

// The same for lines that somebody else keeps and writes.
[[nodiscard]] bool writeExternalFile(const QString& path, const std::function<bool(QIODevice& file)>& write);

inline const QString KDRIVEdaINSTALACAO = "_DRIVEdaINSTALACAO_", KDRIVEdaREDE = "_DRIVEdaREDE_";

// The parts of "C:\ARQUIVOS_SINTEGRA\EMP01_SINTEGRA_01032024a31032024.TXT".
struct OutputName {
    QString root = KDRIVEdaINSTALACAO;  // one of the two above, or the text that the path begins with
    QString folder = {};                // follows the root directly
    bool withCompany = true;
    QString name;
    QString start = {}, end = {};  // of the period; only their digits count
    QString extension = ".TXT";
};
// Also makes the folder.
QString GERA_NOMEARQSAIDA(const OutputName& parts);
// Or the user names the file, after the question if there is one. The settings keep the name for the next
// time. Empty: he gives up.
QString PEDE_NOMESAI(TiniARQUIVOS settings, const QString& question = {});
