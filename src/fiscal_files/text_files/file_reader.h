// The reader of text files that other systems hand to this one. One object reads one file:
//
//   TmanZUNOPLAY file;
//   if (!file.PEDE_NOMdoARQUIVO_EXTERNO(arqtipoTXT, "Informe o arquivo")) return;
//   if (!file.INICIA_LEITURAsemMODELOdeLAYOUT()) return;
//   const DelimitedFields fields = file.delimitedBy(';');
//   for (const QString& line : file.oSTRDADOS) ... fields.EXTRACAOdoCAMPO(line, 3) ...
//   file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);
//
// Whatever returns false has told the user why, or he has given up.
#pragma once

#include <QDateTime>
#include <QSet>
#include <QStringConverter>
#include <QStringList>

#include "fiscal_files/text_files/layouts.h"
#include "framework/ui/messages.h"

enum class TrenaposTRATAMENTO { renaposRENOMEIA, renaposNAO_RENOMEIA };
using enum TrenaposTRATAMENTO;

struct DelimitedFields {
    QChar delimiter;
    bool isLeading = false;  // the lines begin with it

    // From 1, untrimmed. Beyond the last field: the text after the last delimiter.
    QString EXTRACAOdoCAMPO(const QString& line, int field) const;
};

class TmanZUNOPLAY {
  public:
    QString KNOMEdoARQUIVOaSERLIDO;  // a stored path, or an address on the maker's site
    QStringList oSTRDADOS;           // its lines, at least one

    [[nodiscard]] bool PEDE_NOMdoARQUIVO_EXTERNO(TarqTIPOCRIA kind, const QString& title);
    [[nodiscard]] bool INICIA_LEITURAsemMODELOdeLAYOUT();
    // The user chooses a layout, which names the file. With `listsGood` he also says whether records without
    // errors shall be listed. A model with fields asks before the same file is read again.
    [[nodiscard]] bool INICIA_LEITURAcomMODELOdeLAYOUT(const FileModel& model, bool* listsGood = nullptr);
    // For other models their reader does: with a sum of the file's figures, to which its lines are added.
    // From then on the file counts as read, even if the reading should break off.
    [[nodiscard]] bool confirmIfReadBefore(double sum);
    // It was of no use: when what it needs is there, it may be read again without a question.
    void countAsUnread();
    // For files that their sender numbers: whether this is the next one, or the one that the user expects.
    [[nodiscard]] bool CONSISTE_NUMERO_ARQUIVO_LIDO(const QString& numberInFile, const QDate& created);

    // In bytes, without its end.
    qsizetype sizeInFile(const QString& line) const;

    DelimitedFields delimitedBy(QChar delimiter) const;
    // Whether the first line has as many delimiters, of which a leading one counts twice.
    [[nodiscard]] bool VALIDACAOdaESTRUTURAdoARQUIVO_TEXTO(int delimiters, QChar delimiter) const;

    // By the positions of the layout, fields counted from 1. Empty and 0 for one that the file does not have.
    bool VALIDA_DEFINICAOdoCAMPO(int field) const { return placeOf(field).E1_INICIO != 0; }
    QString MEMO_ABRCAMPO_STRING(const QString& line, int field) const;
    // 0 also for a number that has blanks behind it: it may have lost digits.
    int MEMO_ABRCAMPO_INTEIRO(const QString& line, int field) const;
    double MEMO_ABRCAMPO_DOUBLE(const QString& line, int field) const;
    // "ddmmyy", "yyyymmdd", "dd/mm/yy" or "dd/mm/yyyy", as wide as the field is.
    QDate MEMO_ABRCAMPO_DATA(const QString& line, int field) const;
    // It would be read as another one: it has a minus, letters among its digits, or a comma or point where
    // the layout has none, or neither where other lines have one; or the line ends in its middle.
    bool isDamagedNumber(const QString& line, int field) const;

    // With renaposRENOMEIA the file goes into the folder for files that were read, or where there is none
    // gets "JaLido" behind its name; not when its sender has written it anew meanwhile.
    void FINALIZA_LEITURAcomEsemMODELO(TrenaposTRATAMENTO option);

  private:
    const TTBLAYCAM& placeOf(int field) const { return m_layout->TBLAYCAM[field - 1]; }
    bool findFile();
    bool isOnTheWeb() const;

    std::optional<FileLayout> m_layout;
    QSet<int> m_withSeparators;                            // fields with a number like "8,50"
    std::optional<QStringConverter::Encoding> m_encoding;  // none: page 1252
    int KNUMARQLAY_CONFIRMADO = 0;                         // 0: the file has no number
    QString m_backupFolder;
    std::pair<QDateTime, qint64> m_version;  // by time and size, of the file as it was read
};
