// Makes the tables of the current folder as long as years of work do.
#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>

#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "platform/tables/host_file.h"
#include "platform/tables/table_files.h"

class PastYears {
  public:
    explicit PastYears(const QStringList& files) {
        for (const QString& file : files) lengthen(file);
    }
    ~PastYears() {
        HostFile::onRead = {};
        s_added.clear();
    }

    // Whether the current record is one of those.
    static bool has(const Table& table) {
        const auto [first, last] = s_added.value(table.fileName().toUpper());
        return table.recordNumber() >= first && table.recordNumber() <= last;
    }

    static void expectNoneIsWalked(const std::function<void()>& work, const QString& except) {
        QMap<QString, size_t> read;
        HostFile::onRead = [&](const std::string& path, size_t bytes) {
            read[QString::fromStdString(path).section('/', -1).toUpper()] += bytes;
        };
        work();
        HostFile::onRead = {};
        for (const QString& file : s_added.keys())
            if (file != except)
                EXPECT_LT(read.value(file), size_t(files::fileSize(file) / 2)) << qPrintable(file);
    }

  private:
    static constexpr size_t kBytes = 400'000, kRecords = 1200;  // at least, in each table

    // Their keys come after all that a test uses. The orders are issued notes.
    static void lengthen(const QString& file) {
        Table table(file);
        openWithAnyIndex(table);
        QStringList inKeys;
        for (const Tag& tag : table.tags()) inKeys += tag.key.split(QRegularExpression("\\W+"));
        size_t length = 1;
        for (const Column& column : table.columns()) length += size_t(column.length);
        const quint32 first = table.recordCount() + 1;
        for (size_t i = 0; i < std::max(kRecords, kBytes / length); ++i) {
            table.append();
            for (const Column& column : table.columns())
                if (inKeys.contains(column.name)) table.set(column.name, lateValue(column, i));
            if (table.columnIndex("SITUAPED") >= 0)
                for (const auto& [column, value] : {std::pair{"SITUAPED", "S"},
                                                    {"EMITENFPED", "S"},
                                                    {"CONTEUDPED", "M"},
                                                    {"GRANFEPED", "A"}})
                    table.set(column, value);
            if (table.columnIndex("DATCONTDOC") >= 0) table.set("DATCONTDOC", znGERAL.DATADIA);
            table.post();
        }
        s_added[file] = {first, table.recordCount()};
    }

    static QVariant lateValue(const Column& column, size_t i) {
        if (column.type == ColumnType::Date) return QDate(2020, 1, 1).addDays(qint64(i % 1000));
        if (column.type == ColumnType::Text) return "Z" + QString::number(i, 36).toUpper();
        return column.length >= 6 || column.type == ColumnType::Integer ? int(500'000 + i) : 9;
    }

    static inline QMap<QString, std::pair<quint32, quint32>> s_added;  // the first and the last record
};
