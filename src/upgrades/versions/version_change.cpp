#include "upgrades/versions/version_change.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QThread>

#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/delivered_records.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "upgrades/versions/clauses.h"
#include "upgrades/versions/due_work.h"
#include "upgrades/versions/table_places.h"
#include "utilities/backup/backup.h"

namespace {

Table& installation = DMARQUIVOS.TBARQINS;

QString storedVersion() {
    return installation.text("VERSAO").left(4);
}

QString programVersion() {
    return znGERAL.KVERSAOemUSOdoEXECUTAVEL_4();
}

QString descriptionOf(const TableFile& file) {
    const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(file.name);
    return number ? TBNOMEARQ(number).description : Structure::expected(file.name)->description;
}

// The program's tags as far as the table has their columns by now, named after its file.
QList<Tag> tagsFor(const TableFile& file, const QString& path, const Structure& structure) {
    static const QRegularExpression separators("\\W+");
    const Structure& current = *Structure::expected(file.name);
    const auto isYetToCome = [&](const QString& word) {
        return current.indexOf(word) >= 0 && structure.indexOf(word) < 0;
    };
    QList<Tag> tags;
    for (Tag tag : current.tags) {
        tag.name.replace(current.name, path.section('\\', -1).section('.', 0, 0));
        if (std::ranges::none_of((tag.key + ' ' + tag.condition).split(separators), isYetToCome)) tags << tag;
    }
    return tags;
}

int wholeDigits(const Column& column) {
    return column.length - column.decimals - (column.decimals ? 1 : 0);
}

// Only then can a value fail to fit. The numbers of ADT files have no width.
bool isNarrowed(const Table& table, const Clause& clause) {
    if (clause.verb != Clause::Alter) return false;
    if (clause.column.type != ColumnType::Text && table.kind() == TableKind::Adt) return false;
    const Column& former = table.columns()[table.columnIndex(clause.former)];
    return former.type != clause.column.type || wholeDigits(clause.column) < wholeDigits(former) ||
           clause.column.decimals < former.decimals;
}

bool fits(const Cursor& record, const Clause& clause) {
    const Column& column = clause.column;
    if (column.type == ColumnType::Text) return record.text(clause.former).size() <= column.length;
    if (column.type != ColumnType::Numeric) return true;
    return TznOBRVCL::FLOATtoSTR_ESPACOS(record.number(clause.former), 0, column.decimals).size() <=
           column.length;
}

// Names the record by its number and by its first columns, which hold its key.
[[noreturn]] void refuseValue(const Cursor& record, const QString& reason) {
    QStringList key;
    for (int column = 0; column < std::min(3, int(record.columns().size())); ++column)
        key << record.columns()[column].name + ": " + record.text(column).trimmed();
    throw TableError(
        TableError::ValueTooWide,
        QString("Registro %1 (%2)\r\n%3").arg(record.recordNumber()).arg(key.join(", "), reason));
}

void checkValues(Table& table, QList<Clause> clauses) {
    clauses.removeIf([&](const Clause& clause) { return !isNarrowed(table, clause); });
    if (clauses.isEmpty()) return;
    for (bool found = table.first(); found; found = table.next()) {
        for (const Clause& clause : std::as_const(clauses)) {
            if (fits(table, clause)) continue;
            refuseValue(table,
                        QString("O valor %1 da coluna %2 não cabe na coluna %3.")
                            .arg(table.text(clause.former).trimmed(), clause.former, clause.column.name));
        }
    }
}

// Who has just ended, or died, may still hold it for a moment.
bool opensSoon(Table& table, OpenMode mode) {
    const QDeadlineTimer moment(1000);
    while (!ABRE_SEM_INDICE(table, mode, msgSEM_MENSAGEM)) {
        if (moment.hasExpired()) return false;
        QThread::msleep(20);
    }
    return true;
}

[[noreturn]] void stopForExclusiveUse(const QString& path) {
    INI_ABORTA(
        "NÃO FOI POSSÍVEL CONCLUIR A TROCA DE VERSÃO.\r\nARQUIVO ESTÁ EM USO NA REDE: " +
        files::absolutePath(path) +
        "\r\nPARA EFETUAR A TROCA DE VERSÃO É NECESSÁRIO QUE TODOS OS MÓDULOS DO SISTEMA ZUNO ESTEJAM FECHADOS. VERIFIQUE E TENTE NOVAMENTE.");
}

}  // namespace

QString TRVERSAO(int step) {
    const QString label = step == tiptrcTROCA_GERAL_VERSOES ? "Todas"
                          : step < 0 || step > 49           ? "Não Prevista"
                                                  : QString("%1.%2").arg(1 + step / 10).arg(step % 10) + '0';
    return " - Versão: " + label;
}

TverTROCAVERSAO::TverTROCAVERSAO() {
    REGISTRA("=1=>CREATE_TROCAVERSAO");
    znGERAL.KVERSAOINICIALdaTROCA.clear();
    znGERAL.KPRIMEIRAVERSAOcomTROCA.clear();
}

// The versions of the program

void TverTROCAVERSAO::CONFIRMA_INICIO_CONVERSAO() {
    const QString& oldest = znGERAL.KVERSAOINICIALdaTROCA;
    REGISTRA("=1=>CONFIRMA_INICIO_CONVERSAO: " + oldest);
    if (storedVersion() > programVersion()) {
        INI_ABORTA(
            "   A versão do Sistema que está em processamento é anterior a versão informada no Arquivo de instalação da empresa. \r\n   Não é possível executar o Sistema com essa irregularidade, visto que os arquivos não estão compatíveis com a versão em uso do mesmo.\r\nVersão do Sistema: " +
            programVersion() + "\r\nVersão da Empresa: " + storedVersion());
    }
    if (storedVersion() < oldest) {
        INI_ABORTA(
            "   A versão da empresa para a qual se está iniciando a troca é anterior a versão que este Sistema consegue atualizar. \r\n   Não é possível executar o Sistema com essa defasagem de versões, visto que os arquivos não estão compatíveis\r\n   Entre em contato com a ZUNO SOFTWARE para providenciar uma versão anterior do Sistema que consiga tratar essa empresa.\r\n"
            "Versão atual do Sistema: " +
            programVersion() + "\r\nVersão inicial de troca: " + oldest +
            "\r\nVersão da Empresa: " + storedVersion());
    }
    oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Será iniciado um processo de troca de Versão - De: " +
                                           storedVersion() + " para: " + programVersion());
    if (!oFRMTROCAVERSAO.exec()) INI_ABORTA({});
    // The backup closes all tables.
    if (!installation.isOpen()) ABRE_ARQUIVOparaTROCA(installation, installation.path());
    oFRMTROCAVERSAO.showWorking();
    oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Aguarde. Efetuando o processo de Troca de Versao...");
}

// Never backwards: another station may be ahead with the same change.
void TverTROCAVERSAO::recordVersion(const QString& version) {
    if (storedVersion() >= version || writeColumn(installation, "VERSAO", version)) return;
    INI_ABORTA(
        "Algum outro usuário esta utilizando o sistema neste instante. Para efetuar a troca de versão será necessário trabalhar em Modo exclusivo.\r\nO processamento será encerrado. Assim que for possível, tente novamente.");
}

bool TverTROCAVERSAO::VERIFICA_TROCAdaVERSAO(const QString& version) {
    REGISTRA("=1=>VERIFICA_TROCAdaVERSAO: " + version);
    if (znGERAL.KVERSAOINICIALdaTROCA.isEmpty()) {
        znGERAL.KVERSAOINICIALdaTROCA = version;
        CONFIRMA_INICIO_CONVERSAO();
    }
    if (storedVersion() >= version) return false;
    if (!KVERSAO_ANTERIOR.isEmpty()) {
        REGISTRA("=1=>ATUVERSAO - Encerrou: " + KVERSAO_ANTERIOR);
        recordVersion(KVERSAO_ANTERIOR);
    }
    if (version > programVersion()) return false;
    if (znGERAL.KPRIMEIRAVERSAOcomTROCA.isEmpty()) znGERAL.KPRIMEIRAVERSAOcomTROCA = version;
    REGISTRA("=1=>ATUVERSAO - Iniciou: " + version);
    KVERSAO_ANTERIOR = version;
    oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Aguarde. Iniciando a troca para a Versão " + version);
    return true;
}

void TverTROCAVERSAO::FINAL_CONVERSAO() {
    REGISTRA("=1=>FINAL_CONVERSAO");
    noteAsDue(DueWork::IndexRebuild);
    recordVersion(programVersion());
    oFRMTROCAVERSAO.showFinished();
    TznOBRVCL::MENSAGEM(
        "   A troca de versão foi concluída com sucesso.\r\nPara conhecer as alterações que foram efetuadas, acione o item de \"Ajuda\" e em seguida \"Índice\", onde será apresentado um resumo de cada mudança de versão." +
            (m_advice.isEmpty() ? m_advice : "\r\n\r\n" + m_advice),
        somSUCESSO);
}

// The steps of a table

void TverTROCAVERSAO::run(const TableUpgrade& upgrade, int lastStep) {
    REGISTRA(QString("=2=>%1_VERSAO").arg(upgrade.name) + TRVERSAO(lastStep));
    if (upgrade.gate && !upgrade.gate()) return;
    if (upgrade.steps.isEmpty()) CRIACAOARQ(upgrade);
    for (const Step& step : upgrade.steps)
        if (lastStep == tiptrcTROCA_GERAL_VERSOES || step.number <= lastStep) takeStep(upgrade, step);
}

void TverTROCAVERSAO::takeStep(const TableUpgrade& upgrade, const Step& step) {
    REGISTRA(QString("%1_MESMOVERSAO").arg(upgrade.name) + TRVERSAO(step.number));
    bool isPrepared = !step.before;
    for (const TableFile& file : upgrade.files) {
        if (step.number < file.firstStep) continue;
        for (const QString& path : pathsToUpgrade(file)) {
            if (!provide(upgrade, file, path) || !isDue(path, step)) continue;
            if (!std::exchange(isPrepared, true)) step.before(*this);
            rewrite(file, path, step);
            if (step.advice) m_advice = step.advice;
        }
    }
    if (step.after) step.after(*this);
}

// Needs no exclusive use: other companies may be working with a table that has had the step.
bool TverTROCAVERSAO::isDue(const QString& path, const Step& step) {
    Table table;
    ABRE_ARQUIVOparaTROCA(table, path);
    return step.isDue(table.structure());
}

void TverTROCAVERSAO::ABRE_ARQUIVOparaTROCA(Table& table, const QString& path) {
    REGISTRA("ABRE_ARQUIVOparaTROCA: " + path);
    PREPENDENTRADA(table, path);
    if (!tableExists(table.path())) {
        INI_ABORTA(
            "NÃO FOI POSSÍVEL EFETUAR A TROCA DA VERSÃO " + KVERSAO_ANTERIOR +
            "\r\nArquivo Não localizado no disco: " + files::absolutePath(table.path()) +
            "\r\nArquivo informado para troca: " + path +
            "\r\nSistema: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO) +
            " - Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 +
            "\r\nPara efetuar a Troca de versão é necessário providenciar a existência do arquivo informado.\r\nENTRE EM CONTATO COM A ZUNO SOFTWARE.");
    }
    if (opensSoon(table, OpenMode::Shared)) return;
    INI_ABORTA(
        "NÃO FOI POSSÍVEL CONCLUIR A TROCA DE VERSÃO " + KVERSAO_ANTERIOR +
        "\r\nARQUIVO ESTÁ EM USO NA REDE: " + files::absolutePath(table.path()) +
        "\r\nPARA EFETUAR A TROCA DE VERSÃO É NECESSÁRIO QUE TODOS OS USUÁRIOS E MÓDULOS DO SISTEMA ZUNO ESTEJAM FECHADOS.\r\nVERIFIQUE E TENTE NOVAMENTE.");
}

std::unique_ptr<Table> TverTROCAVERSAO::opened(const TableFile& file) {
    const QString path = pathsToUpgrade(file).first();
    if (!tableExists(path)) return nullptr;
    auto table = std::make_unique<Table>();
    ABRE_ARQUIVOparaTROCA(*table, path);
    return table;
}

std::unique_ptr<Table> TverTROCAVERSAO::openedCompany() {
    auto company = std::make_unique<Table>();
    ABRE_ARQUIVOparaTROCA(*company, "EMPREINS.ADT");
    return company;
}

void TverTROCAVERSAO::rewrite(const TableFile& file, const QString& path, const Step& step) {
    const bool isInstallation = path == installation.path();
    if (isInstallation) installation.close();
    Table table(path);
    if (!opensSoon(table, OpenMode::Exclusive)) stopForExclusiveUse(path);
    // Another station may have taken the step since we looked.
    if (step.isDue(table.structure())) {
        write(file, path, [&] {
            oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Aguarde. Convertendo " + m_description + "...");
            const QList<Clause> clauses = parseClauses(step.clauses, table.kind());
            auto [structure, renamed] = applyClauses(table.structure(), clauses);
            checkValues(table, clauses);
            structure.tags = tagsFor(file, path, structure);
            changeStructure(table, structure, renamed, completion(step.fill));
        });
    }
    table.close();
    if (isInstallation) ABRE_ARQUIVOparaTROCA(installation, path);
}

Completion TverTROCAVERSAO::completion(const Fill& fill) {
    if (!fill) return {};
    return [this, fill](Table& copy) { fill(*this, copy); };
}

void TverTROCAVERSAO::fillRecords(Table& copy, const std::function<void(Table&)>& fill) {
    oFRMTROCAVERSAO.INICIALIZA(int(copy.recordCount()));
    oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Aguarde. Efetuando ajuste em " + m_description + "...");
    for (bool found = copy.first(); found; found = copy.next()) {
        oFRMTROCAVERSAO.SO_CONTA();
        if (!copy.edit()) stopForExclusiveUse(m_path);
        try {
            fill(copy);
        } catch (const TableError& error) {
            if (error.code() != TableError::ValueTooWide) throw;
            refuseValue(copy, error.text());
        }
    }
    oFRMTROCAVERSAO.ENCERRA_CONTADOR();
}

// Around every writing of a table. The program ends only when the unfinished copy has been taken away.
void TverTROCAVERSAO::write(const TableFile& file, const QString& path, const std::function<void()>& work) {
    REGISTRA("EXECSQLTROCA: " + path);
    noteAsDue(DueWork::IndexRebuild);
    const QString outerPath = std::exchange(m_path, path);
    const QString outerDescription = std::exchange(m_description, descriptionOf(file));
    try {
        work();
    } catch (const TableError& error) {
        const QString reason = "Arquivo: " + files::absolutePath(path) + "\r\n" + error.text();
        if (error.code() == TableError::NoSpace) {
            INI_ABORTA("NÃO FOI POSSÍVEL CONCLUIR A TROCA DE VERSÃO.\r\n" + reason +
                       "\r\nNenhum dado foi perdido. Libere espaço no disco e tente novamente.");
        }
        if (error.code() != TableError::ValueTooWide) throw;
        endOfferingRestore(
            "NÃO FOI POSSÍVEL CONCLUIR A TROCA DE VERSÃO.\r\n" + reason +
            "\r\n\r\n   Nenhum dado foi perdido, mas a empresa só poderá ser usada depois que esse valor for corrigido. Recupere o Backup tirado antes da troca, corrija o registro com a versão anterior do Sistema e tente novamente. Sem o Backup, entre em contato com a ZUNO SOFTWARE.");
    }
    m_path = outerPath;
    m_description = outerDescription;
    m_hasChangedTables = true;
}

// Tables that are missing

// False for a table that is not there and need not be. Any other is missed when it is opened.
bool TverTROCAVERSAO::provide(const TableUpgrade& upgrade, const TableFile& file, const QString& path) {
    if (tableExists(path)) return true;
    switch (file.whenMissing) {
        case WhenMissing::Stop:
            break;
        case WhenMissing::StopWithOwnAccounting:
            return znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL;
        case WhenMissing::StopWithFiscalBooks:
            return znGERAL.keepsBooks();
        case WhenMissing::Create:
            create(file, path, *Structure::expected(file.name));
            break;
        case WhenMissing::CreateLikeFirst: {
            Table model;
            ABRE_ARQUIVOparaTROCA(model, pathsToUpgrade(upgrade.files.first()).first());
            create(file, path, model.structure());
        }
    }
    return true;
}

// Stations that start together all miss the table: one makes it.
void TverTROCAVERSAO::create(const TableFile& file, const QString& path, Structure structure) {
    REGISTRA(QString("%1_CRIACAOARQ").arg(file.name));
    structure.tags = tagsFor(file, path, structure);
    write(file, path, [&] {
        oFRMTROCAVERSAO.APRESENTA_TEXTOdaTROCA("Criação do arquivo: " + m_description + "...");
        const StationLock alone(path.left(path.lastIndexOf('\\') + 1) + "CRIACAO.LCK");
        if (!alone.isHeld()) stopForExclusiveUse(path);
        if (!tableExists(path)) createWholeTable(path, structure, completion(file.firstRecords));
    });
}

void TverTROCAVERSAO::CRIACAOARQ(const TableUpgrade& upgrade) {
    for (const TableFile& file : upgrade.files)
        for (const QString& path : pathsToUpgrade(file)) provide(upgrade, file, path);
}

// From the installation's supply file or, without one, from the records inside the program.
void TverTROCAVERSAO::COPIAARQVER(const char* table, const QString& path) {
    if (tableExists(path)) return;
    const QString supply = QString(table) + ".D43", source = znGERAL.KDIR_RAIZCOMDRIVE + '\\' + supply;
    if (!files::fileExists(source)) {
        const Fill delivered = [=](TverTROCAVERSAO&, Table& made) { appendDeliveredRecords(made, table); };
        create({.name = table, .firstRecords = delivered}, path, *Structure::expected(table));
    } else if (!files::copyFile(source, path)) {
        INI_ABORTA(
            "NÃO FOI POSSÍVEL COPIAR O ARQUIVO DE TROCA DE VERSÃO.\r\nArquivo origem: " + supply +
            "\r\nArquivo destino: " + path +
            "\r\nVERIFIQUE SE A PASTA EXISTE OU ENTRE EM CONTATO COM A ZUNO SOFTWARE PARA CONTINUAR COM A TROCA DE VERSÃO.");
    }
}
