#include "framework/tables/opening.h"

#include "framework/errors/engine_error.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/damaged_tables.h"
#include "framework/tables/file_names.h"
#include "framework/text/conversions.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"

static void showRefusal(const Table& table, OpenMode mode) {
    const QString reason = mode == OpenMode::Exclusive
                               ? "ABRINDO EM MODO EXCLUSIVO.\r\n"
                                 "ARQUIVO SOLICITADO ESTÁ EM USO NA REDE. PRECISA SER EXCLUSIVO."
                               : "ABRINDO EM MODO COMPARTILHADO.\r\n"
                                 "ARQUIVO ESTÁ EM USO NA REDE DE MODO EXCLUSIVO. TENTE DEPOIS...";
    QString code = "Codigo de erro: " + QString::number(table.refusal());
    if (table.refusal() == TableError::InUseOrMissing) code += "   " + table.path();
    TznOBRVCL::MENSAGEM(table.path() + "\r\n" + reason + "\r\n" + code, somERRO, "Abertura de arquivo");
}

static void tellLostRecords(Table& table) {
    const quint32 lost = ChangeGroup::holdsRecords() ? 0 : table.takeLostRecords();
    if (lost == 0) return;
    const QString folder = files::absolutePath(table.path()).section('\\', 0, -2);
    noteDamagedTables(folder, damagedTablesOf(folder) << table.fileName());
    TznOBRVCL::MENSAGEM(
        table.path() + QString("\r\nESTE ARQUIVO PERDEU %1 REGISTROS E FICOU COM %2.\r\n"
                               "O disco, uma cópia interrompida ou a falta de energia pode ser a causa.\r\n"
                               "Recupere o último Backup antes de continuar, e não o substitua.")
                           .arg(lost)
                           .arg(table.recordCount()),
        somERRO, "Abertura de arquivo");
}

static bool open(Table& table, OpenMode mode, IndexUse index, TmsgOPCAO option) {
    if (table.open(mode, index)) {
        tellLostRecords(table);
        return true;
    }
    znGERAL.ARQUIVOSOK = true;
    if (option == msgCOM_MENSAGEM) showRefusal(table, mode);
    return false;
}

bool ABRE_COM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option) {
    return open(table, mode, IndexUse::Open, option);
}

bool ABRE_SEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option) {
    return open(table, mode, IndexUse::Ignore, option);
}

bool ABRE_NAO_TEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option) {
    return open(table, mode, IndexUse::Ignore, option);
}

bool belongsToModule(const Table& table) {
    return !table.number() || TBZNTABELAS(table.number()).ISTBEXISTE;
}

// With its index, when it is meant to have one.
static auto* usualOpening(const Table& table) {
    const Structure* structure = Structure::expected(table.fileName().section('.', 0, 0));
    return structure && structure->tags.isEmpty() ? ABRE_NAO_TEM_INDICE : ABRE_COM_INDICE;
}

// The constructors delegate, so that the destructor closes what is open when a damaged table throws.
OpenTables::OpenTables(const Tables& tables) : OpenTables() {
    for (Table* table : tables)
        if (!table->isOpen() && belongsToModule(*table)) open(*table, usualOpening(*table));
}

OpenTables::OpenTables(Table& table, const Tables& related) : OpenTables(related) {
    if (!table.isOpen()) open(table, usualOpening(table));
}

OpenTables::OpenTables(Table& table, decltype(ABRE_COM_INDICE)* opening) : OpenTables() {
    if (!table.isOpen()) open(table, opening);
}

OpenTables::~OpenTables() {
    close();
}

void OpenTables::open(Table& table, decltype(ABRE_COM_INDICE)* opening) {
    if (!m_areOpen) return;
    m_areOpen = opening(table, OpenMode::Shared, msgCOM_MENSAGEM);
    if (m_areOpen) {
        m_opened << &table;
    } else {
        close();
    }
}

void OpenTables::close() {
    for (Table* table : std::exchange(m_opened, {})) table->close();
}

void showingTableErrors(const std::function<void()>& work) {
    try {
        work();
    } catch (const TableError& error) {
        TznOBRVCL::MENSAGEM(ERRO_ARQUIVO_ADS(error), somERRO, "Abertura de arquivo");
    }
}

static QString folderOf(const QString& path) {
    const qsizetype last = path.lastIndexOf('\\');
    return last < 0 ? QString(".") : path.left(last + 1);
}

void PREPENDENTRADA(Table& table, const QString& path) {
    QString name = path.section('\\', -1);
    if (!isTableFile(name)) name += ".DBF";
    table.close();
    table.setFolder(folderOf(path));
    table.setFileName(name);
}

void PREPDATABASENAME(Table& table, const QString& folderOrPath) {
    table.close();
    table.setFolder(folderOf(folderOrPath));
    if (const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(table.fileName())) table.setNumber(number);
}

QStringList ARQUIVOSdaTABELA(const Table& table) {
    if (!temARQUIVOSmensais(table.number())) return {table.path()};
    QStringList paths;
    for (int month = 1; month <= 12; ++month)
        paths << ARQUIVO_TRATAMENTOdoNOME(table.path(), dirINCLUE_MES, month);
    return paths;
}

QString OBTENCAOdoNOMEdoARQUIVO(const Table& table) {
    return table.number() ? TBNOMEARQ(table.number()).description : table.fileName() + " - SEM TAG DEFINIDA";
}

QString IDENTIFICA_VERSAOdoADS() {
    return "Gerenciador Banco de dados: SEM ADServer - Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7;
}
