#include "framework/tables/records.h"

#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

static bool editWithinAttempts(Table& table) {
    if (table.edit()) return true;
    const CURSORESPERA waiting;
    for (int attempt = 1; attempt < 20; ++attempt) {
        TznOBRVCL::SIS_CONTADORdeTEMPO(KPAUSAdoLOCK_REG);
        if (table.edit()) return true;
    }
    return false;
}

bool LOCK_REG(Table& table) {
    do {
        if (editWithinAttempts(table)) return true;
        REGISTRA("Erro no LOCK_REG: " + table.fileName());
    } while (SIM_NAO("ESTE REGISTRO ESTÁ EM USO EM OUTRO EQUIPAMENTO.\r\n\r\n" +
                         OBTENCAOdoNOMEdoARQUIVO(table) + "\r\n" + "Registro: " + ARQ_REGISTROS(table) +
                         "\r\n\r\nDeseja tentar novamente ?\r\nSe responder Não, nada será gravado.",
                     "S_Registro em uso"));
    return false;
}

bool writeColumn(Table& table, const ColumnRef& column, const QVariant& value) {
    if (!LOCK_REG(table)) return false;
    table.set(column, value);
    table.post();
    return true;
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
    return function == exeexclusaoSOMENTECONFIRMA || (LOCK_REG(table) && table.remove());
}
