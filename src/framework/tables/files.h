// Files and folders, as the suite's routines ask for them. Paths are stored paths.
#pragma once

#include <QString>
#include <QStringList>

#include "framework/state/options.h"
#include "framework/tables/file_names.h"
#include "framework/ui/messages.h"

class Table;
enum class TableKind;

bool CRIACAOdeDIRETORIO(const QString& folder, TmsgOPCAO option);
// Deletes the folder's files and the folder, never its subfolders, and never a folder of the suite's own
// data.
bool ELIMINA_DIRETORIO(const QString& folder, TmsgOPCAO option);

// The file's own lock, attribute or folder may prevent it; true when no such file is left.
bool OBR_DELETEARQ(const QString& path);
// All files of a folder with that extension, "*" for all; true when every one is gone. Refuses "*" in folders
// of the suite's own data.
bool OBR_DELETETODOS(const QString& folder, const QString& extension);
bool OBR_DELETEtoLIXEIRA(const QString& path);
// The index files of a table, whatever its kind.
void ARQ_DELETEINDICE(const Table& table);

// Replaces the target. The source may be an address of the maker's site ("http:..."). The reason of a failure
// is in KMENS_GERAL.
bool OBR_COPIAARQ(const QString& source, const QString& target, TmsgOPCAO option);

// Fetches a file of the maker's site into a temporary one and names it; empty when that failed.
QString LEITURAdoSITEtoTEMPORARIO_FTP(const QString& source, TmsgOPCAO option);

enum class TrenoOPCAO {
    renoCOM_MENSAGEMdeERRO,
    renoSEM_MENSAGEMdeERRO,
    renoCOM_ALTERACAOdoDESTINO,  // tries further names, with a number behind, when the target exists
};
using enum TrenoOPCAO;
bool OBR_RENOMEIAARQ(const QString& from, const QString& to, TrenoOPCAO option);

// Names in upper case, without their folder; "*" as the extension gives everything.
QStringList SIS_ADIR(const QString& extension, const QString& folder, TordORDENA order);

// A path for a work table that no other program uses.
QString CRIA_NOME_ARQ_TEMPORARIO(TableKind kind);

// Whether a name that the user typed will do; the reason in KMENS_GERAL.
bool VALIDA_NOMEdoDIRETORIO(const QString& folder, TdirFUNCAO part, TtpinfOBRIG mandatory);
bool VALIDA_NOMEdeARQUIVO(const QString& name, TarqTIPOCRIA kind);
