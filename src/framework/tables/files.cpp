#include "framework/tables/files.h"

#include "framework/net/ftp_client.h"
#include "framework/state/folders.h"
#include "framework/state/trace.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table.h"

bool CRIACAOdeDIRETORIO(const QString& folder, TmsgOPCAO option) {
    REGISTRA("CRIACAOdeDIRETORIO: " + folder);
    return files::makeFolder(folder) ||
           MENS_DBSEEK(
               "O SISTEMA NÃO ESTÁ CONSEGUINDO CRIAR O DIRETÓRIO SOLICITADO.\r\nDiretório solicitado: " +
                   folder,
               option);
}

bool ELIMINA_DIRETORIO(const QString& folder, TmsgOPCAO option) {
    REGISTRA("ELIMINA_DIRETORIO");
    if (!files::folderExists(folder)) return true;
    if (!OBR_DELETETODOS(folder, "*")) return false;
    return files::removeFolder(folder) || MENS_DBSEEK(
                                              "O SISTEMA NÃO CONSEGUIU ELIMINAR O DIRETÓRIO SOLICITADO.\r\n"
                                              "DEVERÁ SER ELIMINADO MANUALMENTE.\r\nDIRETÓRIO: " +
                                                  folder,
                                              option);
}

bool OBR_DELETEARQ(const QString& path) {
    return files::removeFile(path);
}

bool OBR_DELETETODOS(const QString& folder, const QString& extension) {
    REGISTRA("OBR_DELETETODOS: " + folder + " | " + extension);
    if (extension == "*" && ehDIRETORIOdoSISTEMA(folder)) return false;
    bool allGone = true;
    for (const QString& name : files::list(folder + "\\*." + extension, files::Entries::Files)) {
        allGone &= OBR_DELETEARQ(folder + "\\" + name);
    }
    return allGone;
}

bool OBR_DELETEtoLIXEIRA(const QString& path) {
    REGISTRA("OBR_DELETEtoLIXEIRA");
    return files::moveToRecycleBin(path);
}

void ARQ_DELETEINDICE(const Table& table) {
    const QString base = ARQUIVO_TRATAMENTOdoNOME(table.path(), dirSEMEXTENSAO);
    for (const char* ending : {"I.CDX", ".CDX", "I.ADI", ".ADI"}) OBR_DELETEARQ(base + ending);
}

bool OBR_COPIAARQ(const QString& source, const QString& target, TmsgOPCAO option) {
    const CURSORESPERA wait;
    QString local = source;
    if (source.startsWith("http:")) {
        local = LEITURAdoSITEtoTEMPORARIO_FTP(source, option);
        if (local.isEmpty()) return false;
    }
    if (!files::fileExists(local)) {
        return MENS_DBSEEK("O ARQUIVO DE ORIGEM INFORMADO NÃO FOI LOCALIZADO NO DISCO.\r\nOrigem: " + source,
                           option);
    }
    return files::copyFile(local, target) ||
           MENS_DBSEEK("O SISTEMA NÃO ESTÁ CONSEGUINDO COPIAR O ARQUIVO SOLICITADO.\r\nOrigem: " + source +
                           "\r\nDestino: " + target,
                       option);
}

QString LEITURAdoSITEtoTEMPORARIO_FTP(const QString& source, TmsgOPCAO option) {
    REGISTRA("LEITURAdoSITEtoTEMPORARIO_FTP");
    const CURSORESPERA wait;
    const QString target = files::temporaryPath(prDIR_TEMPORARIO(), "ARQTEMP", ".TXT");
    TftpCLIENTE client;
    client.IDENTIFICA_SERVIDOR_FTPdaEMPRESA(origemSERVIDORdaZUNO);
    if (client.GET_DOWNLOADdoARQUIVO(source, target, msgSEM_MENSAGEM)) return target;
    MENS_DBSEEK("O sistema não conseguiu acessar o arquivo solicitado.\r\nArquivo: " + source +
                    "\r\nVerifique se a sua conexão com a INTERNET está disponível." + client.vtSOLUCAO,
                option);
    return {};
}

bool OBR_RENOMEIAARQ(const QString& from, const QString& to, TrenoOPCAO option) {
    if (from.isEmpty() || files::renameFile(from, to)) return true;
    if (option == renoSEM_MENSAGEMdeERRO) return false;
    if (option == renoCOM_ALTERACAOdoDESTINO) {
        for (int number = 1; number <= 999; ++number) {
            if (files::renameFile(from, to + QString::number(number))) return true;
        }
    }
    return MENS_DBSEEK("O SISTEMA NÃO ESTÁ CONSEGUINDO RENOMEAR O ARQUIVO.\r\nNome atual: " + from + "\r\n" +
                           (option == renoCOM_ALTERACAOdoDESTINO ? "Novo  nome: " : " Novo nome: ") + to,
                       msgCOM_MENSAGEM);
}

QStringList SIS_ADIR(const QString& extension, const QString& folder, TordORDENA order) {
    REGISTRA("SIS_ADIRcomSAIDA");
    QStringList names;
    for (const QString& entry : files::list((folder == "." ? QString() : folder + "\\") + "*." + extension)) {
        const QString name = entry.toUpper();
        if (folder == "." && extension.isEmpty()) {
            names.append(name.left(8));
        } else if (extension.size() != 3 || name.endsWith(extension)) {
            names.append(name);
        }
    }
    if (order == ordCLASSIFICA) OBR_CLASSIFICA_MATRIZ(names);
    return names;
}

// Programs that ended in the middle of their work leave their work tables behind.
static void removeAbandonedTables(const QString& folder) {
    const QDateTime lastWeek = QDateTime::currentDateTime().addDays(-7);
    for (const QString& name : files::list(folder + "\\TABAUX*", files::Entries::Files)) {
        const QString path = folder + "\\" + name;
        if (files::fileTime(path) < lastWeek) OBR_DELETEARQ(path);
    }
}

QString CRIA_NOME_ARQ_TEMPORARIO(TableKind kind) {
    const QString folder = prDIR_TEMPORARIO();
    removeAbandonedTables(folder);
    const QString name = files::temporaryPath(folder, "TABAUX", kind == TableKind::Adt ? ".ADT" : ".DBF");
    REGISTRA("CRIA_NOME_ARQ_TEMPORARIO - Criado: " + name);
    return name;
}

// The characters that are neither letters nor digits nor among those allowed beside them.
static QStringList refusedCharacters(const QString& name, const QString& allowed) {
    QStringList refused;
    for (const QChar c : name) {
        if (!VERIFICAseEhALFA(c) && !VERIFICAseEhDIGITO(c) && !allowed.contains(c)) refused.append(c);
    }
    return refused;
}

static QString folderNameError(const QString& folder, TdirFUNCAO part, TtpinfOBRIG mandatory) {
    if (folder.trimmed().isEmpty()) return "NOME DO DIRETÓRIO NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.";
    const QChar first = folder.at(0);
    if (first == ' ') return "NOME DE DIRETÓRIO NÃO PODE COMEÇAR COM ESPAÇO.";
    if (VERIFICAseEhDIGITO(first)) return "NOME DE DIRETÓRIO NÃO PODE COMEÇAR COM NÚMERO.";
    if (mandatory == tpinfOBRIGATORIO && !files::folderExists(folder)) {
        return "DIRETÓRIO DO ARQUIVO INFORMADO NÃO FOI LOCALIZADO NO DISCO.";
    }
    if (folder.trimmed().contains(' ')) return "NOME DO DIRETÓRIO NÃO PODE CONTER ESPAÇOS.";
    if (part == dirDIREMPRESA && folder.contains('\\')) return "NOME DO DIRETÓRIO NÃO PODE CONTER \"\\\"";
    if (part == dirDIRETORIO_COMPLETO && !VERIFICAseEhALFA(first) && first != '\\') {
        return QString(
                   "NOME DO DIRETÓRIO PRECISA INICIAR COM UM LETRA OU UMA BARRA INVERTIDA.\r\nEsta iniciando com: ") +
               first;
    }
    const QStringList refused = refusedCharacters(folder, "-:\\_");
    if (refused.isEmpty()) return {};
    return "NOME DE DIRETÓRIO NÃO PODE CONTER CARACTERES ESPECIAIS. SOMENTE LETRAS, NÚMEROS E \"_\".\r\n"
           "Caracter encontrado: " +
           refused.join(", ");
}

bool VALIDA_NOMEdoDIRETORIO(const QString& folder, TdirFUNCAO part, TtpinfOBRIG mandatory) {
    REGISTRA("VALIDA_NOMEdoDIRETORIO");
    KMENS_GERAL = folderNameError(folder, part, mandatory);
    if (KMENS_GERAL.isEmpty()) return true;
    KMENS_GERAL += "\r\nDiretório informado: " + folder;
    return false;
}

static QString fileNameError(const QString& name, TarqTIPOCRIA kind) {
    if (!VERIFICAseEhALFA(name)) return "PRIMEIRA POSIÇÃO DO NOME DO ARQUIVO PRECISA SER UMA LETRA.";
    if (name.contains(' ')) return "NOME DO ARQUIVO NÃO PODE CONTER ESPAÇOS ENTRE OS CARACTERES.";
    if (!refusedCharacters(name, "_:\\.").isEmpty())
        return "NOME DO ARQUIVO NÃO PODE CONTER CARACTERES ESPECIAIS. SOMENTE LETRAS, NÚMEROS E \"_\".";
    const qsizetype dots = name.count('.');
    if (kind == arqSEMEXTENSAO && dots)
        return "NOME DO ARQUIVO NÃO PODE CONTER PONTO. DEVERA SER INFORMADO SEM EXTENSÃO.";
    if (dots == 1 && name.endsWith('.')) return "NOME DO ARQUIVO NÃO PODE TERMINAR COM PONTO.";
    if (dots > 1)
        return "NOME DO ARQUIVO NÃO PODE CONTER MAIS DE UM PONTO. SOMENTE UM PARA SEPARAR SUA EXTENSÃO.";
    return {};
}

bool VALIDA_NOMEdeARQUIVO(const QString& name, TarqTIPOCRIA kind) {
    REGISTRA("VALIDA_NOMEdeARQUIVO");
    if (name.isEmpty()) return true;
    KMENS_GERAL = fileNameError(name, kind);
    return KMENS_GERAL.isEmpty();
}
