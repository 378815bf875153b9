#include "framework/tables/upkeep/table_copies.h"

#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"

bool ARQ_GRAVA_REG(const Table& source, Table& target) {
    const QList<Column>&from = source.columns(), &to = target.columns();
    QList<std::pair<int, QVariant>> values;
    for (int place = 0; place < to.size(); ++place) {
        // Mostly both tables have the same columns, and most of them are empty.
        const bool isAlike = place < from.size() && from[place].name == to[place].name;
        const ColumnRef column = isAlike ? ColumnRef(place) : ColumnRef(to[place].name);
        if (!source.isEmpty(column)) values.append({place, source.value(column)});
    }
    if (!APPEND_REG(target)) return false;
    for (const auto& [place, value] : values) target.set(place, value);
    target.post();
    return true;
}

static std::optional<QStringList> linesOf(const QString& file) {
    const auto content = files::readFile(file);
    if (!content) return {};
    QStringList lines = files::fromAnsi(*content).remove('\r').split('\n');
    if (lines.last().isEmpty()) lines.removeLast();
    return lines;
}

bool ARQ_APPENDFROM(Table& target, const QString& file, TarqTIPOCRIA kind) {
    REGISTRA("ARQ_APPENDFROM: " + file);
    const CURSORESPERA wait;
    vtTOTREGANEXADOS = 0;
    try {
        if (kind == arqtipoTABELAGERAL) {
            Table source;
            PREPENDENTRADA(source, file);
            if (!ABRE_NAO_TEM_INDICE(source, OpenMode::Shared)) {
                return APRESENTA_KMENS(
                    "NÃO CONSEGUIU ABRIR O ARQUIVO A SER ANEXADO NO APPEND FROM.\r\nArquivo: " + file);
            }
            const DeletedRecordsVisible all;
            vtTOTREGANEXADOS = appendRecords(source, target);
            return true;
        }
        if (const auto lines = linesOf(file)) {
            vtTOTREGANEXADOS = appendLines(*lines, target, "DADOS1");
            return true;
        }
    } catch (const TableError& error) {
        VARIAVELREG("ARQ_APPENDFROM: " + error.text());
    }
    APRESENTA_KMENSdeERROcopiaARQUIVO("NÃO FOI POSSÍVEL COPIAR OS DADOS DO ARQUIVO: " + file +
                                      " - PARA O ARQUIVO: " + target.path());
    return false;
}

static QString namesOf(const Table& source, const Table& target) {
    return "Arquivo de Origem: " + source.path() + "\r\nArquivo de Destino: " + target.path() + "\r\n";
}

static QString described(const char* title, const Column& column) {
    return QString("%1%2 - %3 - Tamanho: %4")
        .arg(title, column.name, QChar(char(column.type)))
        .arg(column.length);
}

bool ARQ_IS_ESTRUTURAS_IGUAIS(const Table& source, const Table& target) {
    REGISTRA("ARQ_IS_ESTRUTURAS_IGUAIS");
    if (!source.isOpen() || !target.isOpen()) {
        QString text = "ARQUIVO INFORMADO PARA TESTE DE ESTRUTURA NÃO ESTÁ ABERTO.\r\n";
        if (!source.isOpen()) text += "Arquivo de Origem: " + source.path() + "\r\n";
        if (!target.isOpen()) text += "Arquivo de Destino: " + target.path() + "\r\n";
        TznOBRVCL::MENSAGEM(text, somERRO);
        return false;
    }
    const QList<Column>&from = source.columns(), &to = target.columns();
    QStringList differences;
    if (from.size() != to.size()) {
        differences = {QString("Total de campos do %1: %2").arg(source.path()).arg(from.size()),
                       QString("Total de campos do %1: %2").arg(target.path()).arg(to.size())};
    } else {
        for (int place = 0; place < from.size(); ++place) {
            const Column &a = from[place], &b = to[place];
            if (a.type == b.type && a.name == b.name && a.length == b.length) continue;
            differences += {described("Campo Origem: ", a), described("Campo Destino: ", b)};
        }
    }
    if (differences.isEmpty()) return true;
    // A message that is higher than the screen could not be closed.
    constexpr int most = 20;
    if (differences.size() > most) differences = differences.mid(0, most) << "...";
    TznOBRVCL::MENSAGEM("Estruturas dos arquivos abaixo estão incompatíveis:\r\n" + namesOf(source, target) +
                            differences.join("\r\n"),
                        somERRO, "Estruturas incompatíveis. Comunique A ZUNO");
    return false;
}
