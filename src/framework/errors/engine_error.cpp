#include "framework/errors/engine_error.h"

#include "framework/errors/secrets.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/file_names.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

static const char* meaningOf(int code) {
    switch (code) {
        case TableError::NoIndexFile:
        case TableError::NoSuchTag:
            return "ÍNDICE DO ARQUIVO INEXISTENTE.";
        case TableError::NoSuchTable:
        case TableError::InUseOrMissing:
            return "ARQUIVO INEXISTENTE.";
        case TableError::NoSpace:
            return "NÃO FOI POSSÍVEL GRAVAR. O DISCO PODE ESTAR CHEIO OU PROTEGIDO CONTRA GRAVAÇÃO.";
    }
    return nullptr;
}

QString ERRO_ARQUIVO_ADS(const TableError& error) {
    // The engine names the file that it was working on: the table, its index, or a file of the host.
    QString file = error.table().startsWith('/') ? files::storedPath(error.table()) : error.table();
    const QString folder = file.contains('\\') ? file.section('\\', 0, -2) : QString();
    QString index, description;
    if (const int number = file.isEmpty() ? 0 : ARQUIVO_IDENTIFICAseuNUMEROdeTAG(file.section('\\', -1))) {
        const CatalogueEntry& entry = TBNOMEARQ(number);
        description = entry.description;
        file = ARQUIVO_TRATAMENTOdoNOME(file, dirSEMEXTENSAO) + entry.extension;
        if (!entry.key1.isEmpty()) index = indexPath(file);
    }
    REGISTRA("=1=>ERRO_ARQUIVO_ADS: " + QString::number(error.code()) + " - " + file);

    QStringList lines{"Base de Dados - Erro - Código: " + QString::number(error.code()),
                      semDADOS_SIGILOSOS(error.text()), "Nome do arquivo: " + description};
    if (const char* meaning = meaningOf(error.code())) lines << meaning;
    if (folder.isEmpty() || folder == ".") {
        lines << "Está sendo processado no diretório corrente.";
    } else {
        lines << (files::folderExists(folder) ? "Diretório foi localizado: "
                                              : "( DOS 3 ) DIRETÓRIO INEXISTENTE: ") +
                     folder;
    }
    lines << (files::fileExists(file) ? "Arquivo foi localizado: " + file + " - Coluna: " + error.column()
                                      : "( DOS 2 ) ARQUIVO INEXISTENTE NO DIRETÓRIO: " + file);
    if (index.isEmpty()) {
        lines << "Arquivo não utiliza índice.";
    } else {
        lines << (files::fileExists(index) ? "Índice foi localizado: "
                                           : "( DOS 2 ) ÍNDICE INEXISTENTE NO DIRETÓRIO: ") +
                     index;
    }
    return lines.join("\r\n");
}
