#include "framework/tables/bulk_sql.h"

#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "platform/tables/sql.h"

bool ARQ_EXECSQLLIBERA(const Table& table, const QString& statement, const QVariantList& values) {
    REGISTRA("ARQ_EXECSQLLIBERA - " + table.folder());
    const CURSORESPERA wait;
    vtSQL_REGISTROS_AFETADOS = 0;
    try {
        vtSQL_REGISTROS_AFETADOS = runSql(table.folder(), statement, values, table.kind()).affected;
        return true;
    } catch (const TableError& error) {
        const QString message =
            "O SISTEMA NÃO ESTÁ CONSEGUINDO EXECUTAR O SCRIPT DE SQL.\r\nErro encontrado: " + error.text() +
            "\r\n" + statement;
        tellAfterwards(message);
        return false;
    }
}

QString TRATA_CAMPOparaSQL(QString value) {
    return value.replace("'", "''");
}

QString INCLUSAO_CAMPOparaSQL(const QString& value) {
    return "'" + TRATA_CAMPOparaSQL(value) + "',";
}
