#include "framework/tables/records.h"

#include <QDeadlineTimer>

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"
#include "platform/tables/record_batch.h"

// Most locks are held for some milliseconds: the pauses between the twenty attempts are not slept through.
static bool editWithinAttempts(Table& table) {
    constexpr int attempts = 20, shortPause = 10;
    const auto isHeld = [&] { return !table.edit() && table.refusal() == TableError::InUse; };
    if (!isHeld()) return table.isEditing();
    const CURSORESPERA waiting;
    const QDeadlineTimer end((attempts - 1) * KPAUSAdoLOCK_REG);
    do TznOBRVCL::SIS_CONTADORdeTEMPO(std::min(shortPause, KPAUSAdoLOCK_REG));
    while (isHeld() && !end.hasExpired());
    return table.isEditing();
}

// Missing: the current record is no longer the one that was found.
static Sought lockCurrent(Table& table) {
    while (!editWithinAttempts(table)) {
        if (table.refusal() != TableError::InUse) return Sought::Missing;
        REGISTRA("Erro no LOCK_REG: " + table.fileName());
        const QString inUse = "ESTE REGISTRO ESTÁ EM USO EM OUTRO EQUIPAMENTO.\r\n\r\n" +
                              OBTENCAOdoNOMEdoARQUIVO(table) + "\r\nRegistro: " + ARQ_REGISTROS(table);
        if (ChangeGroup::holdsRecords()) {
            tellAfterwards(inUse + "\r\n\r\nA gravação não foi feita. Tente novamente.", "Registro em uso");
            return Sought::Refused;
        }
        if (!SIM_NAO(
                inUse +
                    "\r\n\r\nSe isto se repetir, verifique se algum equipamento travou e feche o Sistema nele."
                    "\r\nDeseja tentar novamente ?\r\nSe responder Não, nada será gravado.",
                "S_Registro em uso"))
            return Sought::Refused;
    }
    return Sought::Locked;
}

bool LOCK_REG(Table& table) {
    const Sought result = lockCurrent(table);
    if (result == Sought::Missing)
        tellAfterwards("ESTE REGISTRO FOI EXCLUÍDO OU ALTERADO EM OUTRO EQUIPAMENTO.\r\n\r\n" +
                           OBTENCAOdoNOMEdoARQUIVO(table) +
                           "\r\n\r\nA gravação não foi feita. Tente novamente.",
                       "Registro em uso");
    return result == Sought::Locked;
}

Sought seekAndLock(Table& table, const QVariantList& key) {
    if (table.seekAndEdit(key)) return Sought::Locked;
    while (table.seek(key))
        if (const Sought result = lockCurrent(table); result != Sought::Missing) return result;
    return Sought::Missing;
}

bool writeColumn(Table& table, const ColumnRef& column, const QVariant& value) {
    if (!LOCK_REG(table)) return false;
    table.set(column, value);
    table.post();
    return true;
}

bool holdRecord(Table& table) {
    if (!LOCK_REG(table)) return false;
    table.post();
    return true;
}

bool removeRecord(Table& table) {
    return LOCK_REG(table) && table.remove();
}

bool removeRecords(Table& table, const QVariantList& key) {
    while (table.seek(key))
        if (!removeRecord(table)) return false;
    return true;
}

bool removeAndMark(Table& table) {
    if (!removeRecord(table)) return false;
    if (table.number()) TBZNTABELAS(table.number()).ISTEVEEXCLUSAO = true;
    return true;
}

bool removeRecord(Table& table, RecordBatch& batch) {
    if (!LOCK_REG(table)) return false;
    batch.takeRemoved();
    return true;
}

std::unique_ptr<Cursor> cursorBy(const Table& table, const QString& tag) {
    auto cursor = table.newCursor();
    cursor->setFilter({});
    cursor->setTag(tag);
    return cursor;
}

std::unique_ptr<Cursor> cursorByKey(const Table& table) {
    return cursorBy(table, table.fileName().section('.', 0, 0));
}

bool seekByKey(Table& table, const QVariantList& key) {
    const auto cursor = cursorByKey(table);
    return cursor->seek(key) && table.goTo(cursor->recordNumber());
}

bool APPEND_REG(Table& table) {
    try {
        table.append();
        return true;
    } catch (const TableError& error) {
        VARIAVELREG("APPEND_REG: " + error.text());
    }
    TznOBRVCL::MENSAGEM(
        "O SISTEMA NÃO ESTÁ CONSEGUINDO ESPAÇO EM DISCO PARA A CRIAÇÃO DE UM NOVO REGISTRO.\r\nArquivo: " +
            table.path(),
        somERRO, "Erro de Append");
    return false;
}

bool editStamped(Table& table, bool isStored) {
    if (!(isStored ? LOCK_REG(table) : APPEND_REG(table))) return false;
    if (table.columnIndex(isStored ? "QUEMALT" : "QUEMINC") < 0) return true;
    table.set(isStored ? "QUEMALT" : "QUEMINC", znGERAL.CODIGOUSU);
    table.set(isStored ? "DATAALT" : "DATAINC", znGERAL.DATADIA);
    return true;
}

QString ARQ_REGISTROS(const Table& table) {
    return QString("%1 de %2").arg(table.recordNumber()).arg(table.recordCount());
}

bool VERIFICAseARQUIVOestaVAZIO(const Table& table, const QString& message) {
    REGISTRA("VERIFICAseARQUIVOestaVAZIO: " + table.fileName());
    if (table.newCursor()->first()) return false;
    if (!message.isEmpty()) TznOBRVCL::MENSAGEM(message, somERRO);
    return true;
}

bool VALIDA_EXCLUSAO(Table& table, int right, const QString& caption, TexeexclusaoFUNCAO function) {
    REGISTRA("VALIDA_EXCLUSAO - Arquivo: " + QString::number(table.number()));
    if (right != -1 && !USUACESSO(right)) return false;
    const QString nothing = "NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A EXCLUSÃO SOLICITADA.";
    if (VERIFICAseARQUIVOestaVAZIO(table, nothing)) return false;
    if (function == exeexclusaoSOMENTECONSISTE) return true;
    if (table.atEnd()) return APRESENTA_KMENS(nothing);
    if (!SIM_NAO(OBTENCAOdoNOMEdoARQUIVO(table) + "\r\n\r\nConfirma a exclusão do registro selecionado ? ",
                 "N_" + caption))
        return false;
    return function == exeexclusaoSOMENTECONFIRMA || removeRecord(table);
}
