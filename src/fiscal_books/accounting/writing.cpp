#include "fiscal_books/accounting/writing.h"

#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"

static bool openQuietly(Table& table, OpenMode mode, TmsgOPCAO) {
    const bool hasIndex = !Structure::expected(table.fileName())->tags.isEmpty();
    const bool exists = files::fileExists(table.path());
    if (exists && (hasIndex ? ABRE_COM_INDICE : ABRE_NAO_TEM_INDICE)(table, mode, msgSEM_MENSAGEM))
        return true;
    KMENS_GERAL = "OS LANÇAMENTOS CONTÁBEIS NÃO PUDERAM SER ATUALIZADOS.\r\n" + table.path() +
                  (exists ? "\r\nARQUIVO ESTÁ EM USO NA REDE DE MODO EXCLUSIVO. TENTE DEPOIS..."
                          : "\r\nARQUIVO NÃO ENCONTRADO. VERIFIQUE A INSTALAÇÃO DO MÓDULO CONTÁBIL.");
    return false;
}

QuietlyOpenTables::QuietlyOpenTables(const Tables& tables) {
    for (Table* table : tables) m_areOpen = m_areOpen && bool(m_tables.emplace_back(*table, openQuietly));
}

bool writeTogether(TmsgOPCAO option, const std::function<bool()>& work) {
    KMENS_GERAL.clear();
    {
        ChangeGroup changes;
        if (work()) {
            changes.commit();
            return true;
        }
    }
    // Without a reason it was a record in use, and the user has chosen not to wait for it.
    if (!KMENS_GERAL.isEmpty()) return MENS_DBSEEK(KMENS_GERAL, option);
    KMENS_GERAL = "OS LANÇAMENTOS CONTÁBEIS NÃO PUDERAM SER ATUALIZADOS: REGISTRO EM USO.";
    return false;
}

void addTo(Table& table, const ColumnRef& column, double value) {
    table.set(column, FLOAT_ROUND(table.number(column) + value, 2));
}
