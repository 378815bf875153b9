// Layouts of incoming text files: what the file is called and, for some models, where its fields stand. A
// model may have several, one for each system that sends such files.
#pragma once

#include <QList>
#include <QString>
#include <optional>

#include "framework/tables/packed_flags.h"

enum class LayoutFieldKind { UpToLargestSize, OfLargestSize, Date };

// A field of a model, and its place in a layout.
struct TTBLAYCAM {
    QString E1_CABEC;
    int E1_CAMTAMMAX = 0, E1_DECTAMMAX = 0;  // only numbers may have decimals
    bool isRequired = true;
    LayoutFieldKind kind = LayoutFieldKind::UpToLargestSize;
    int E1_INICIO = 0, E1_TAMCAM = 0, E1_DECCAM = 0;  // start 0: the file does not have it

    int end() const { return E1_INICIO + E1_TAMCAM - 1; }
};

// A kind of file.
struct FileModel {
    QString code, name, defaultFile;
    QList<TTBLAYCAM> fields;  // none: its reader knows the positions
};
extern const FileModel KMODELO_PRECOS, KMODELO_PEDIDOS;
// Those of all modules, whose layouts stand in one table. The others' fields are their readers' own.
extern const QList<FileModel> KMODELOS;
enum PriceFileField {
    preCODIGOdoPRODUTO = 1,
    preCODIGOdoPRECO,
    prePRECOdeVENDA,
    prePESO_BRUTO,
    prePESO_LIQUIDO
};

// Behind the places of the fields.
enum class TflgCAMPOSLAY {
    flg241a250CONTEUDO = flagAt(241, 10),  // by which the last file read is known again
};
using enum TflgCAMPOSLAY;
inline FlagColumn columnOfFlags(TflgCAMPOSLAY) {
    return {DMARQUIVOS.TBZUNOPLAY, "CAMPOSLAY"};
}

struct FileLayout {
    QString MODELOLAY, NOMELAY, DESCRLAY, NOMARQLAY;
    int TAMREGLAY = 0;
    int NUMARQLAY = 0;  // the number of the last file read, where the files have one
    QList<TTBLAYCAM> TBLAYCAM;
    quint32 record = 0;  // 0: not stored yet

    static FileLayout blank(const FileModel& model);
    static FileLayout current(const FileModel& model);  // the one on which the open table stands
    // All but what is known of the files read. False: the record is in use, the user was told.
    [[nodiscard]] bool GRAVACAO_LAYOUT();
};

struct LayoutFaults {
    QString message;    // empty: the layout is right
    QList<int> fields;  // those that it is about, from 0
};
LayoutFaults faultsOf(const FileLayout& layout);

// The window in which the user keeps the layouts of a model and chooses the one to read with. `listsGood` is
// the option to list the records without errors too, for readers that have it.
std::optional<FileLayout> chooseLayout(const FileModel& model, bool* listsGood);

// Which number the user expects the file to have; 0: he gives up.
int askForFileNumber(const QString& file, int numberOfFile, int expected);
