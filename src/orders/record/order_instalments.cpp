#include "orders/record/order_instalments.h"

#include "framework/state/trace.h"
#include "framework/tables/column_map.h"
#include "framework/tables/packed_flags.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/tables/change_group.h"
#include "platform/tables/record_batch.h"
#include "platform/tables/steady_records.h"

namespace {

Table& table = DMFATURA.TBFATURPAR;

const ColumnMap<TKTBFATURA> kColumns = {
    {"VECTOPAR", &TKTBFATURA::PAR_VECTOPAR},    {"VALTOTPAR", &TKTBFATURA::PAR_VALTOTPAR},
    {"VALLIQPAR", &TKTBFATURA::PAR_VALLIQPAR},  {"VALCOMIPAR", &TKTBFATURA::PAR_VALCOMIPAR},
    {"DESRETPAR", &TKTBFATURA::PAR_DESRETPAR},  {"REFEPAR", &TKTBFATURA::PAR_REFEPAR},
    {"VALBASPIS", &TKTBFATURA::PAR_VALBASPIS},  {"VALRETPIS", &TKTBFATURA::PAR_VRETPISPAR},
    {"VALSERPIS", &TKTBFATURA::PAR_VALSERPIS},  {"VALBASFIN", &TKTBFATURA::PAR_VALBASFIN},
    {"VALRETFIN", &TKTBFATURA::PAR_VRETFINPAR}, {"VALSERFIN", &TKTBFATURA::PAR_VALSERFIN},
    {"VALBASCSO", &TKTBFATURA::PAR_VALBASCSO},  {"VALRETCSO", &TKTBFATURA::PAR_VRETCSOPAR},
    {"VALSERCSO", &TKTBFATURA::PAR_VALSERCSO},  {"VALBASISS", &TKTBFATURA::PAR_INCISSPAR},
    {"VALRETISS", &TKTBFATURA::PAR_VRETISSPAR}, {"VALBASIRF", &TKTBFATURA::PAR_VALBASIRF},
    {"VALRETIRF", &TKTBFATURA::PAR_VRETIRFPAR}, {"VALBASINS", &TKTBFATURA::PAR_VALBASINS},
    {"VALRETINS", &TKTBFATURA::PAR_VRETINSPAR}, {"PARVALOR1", &TKTBFATURA::PAR_VALADIPAR},
};

// "N": not in the customer's monthly billing. Older instalments have a blank here, and are in it whenever
// their order has rates of PIS, COFINS or CSLL. Behind it stands under which key, and for which CNPJ of the
// company.
constexpr int kCountedFlag = flagAt(2), kCountedUnder = flagAt(3, 14), kCountedFor = flagAt(17, 14);

bool isOf(int order) {
    return !table.atEnd() && table.integer("NUMPEDPAR") == order;
}

}  // namespace

QList<TKTBFATURA> FATURPAR_LEITEM(int order, int count, const QString& literal) {
    REGISTRA(QString("FATURPAR_LEITEM - Pedido: %1").arg(order));
    QList<TKTBFATURA> instalments(qMax(count, 0));
    const bool found = order != 0 && table.seek(order);
    const SteadyRecords steady(table);
    for (TKTBFATURA& instalment : instalments) {
        if (found && isOf(order)) {
            readColumns(kColumns, table, instalment);
            const QString flags = table.text("FLAG_PAR");
            instalment.PAR_ISJAGRAVOUCONTAATL = flagOf(flags, kCountedFlag) != "N";
            instalment.PAR_CHAVETOT = flagOf(flags, kCountedUnder);
            instalment.PAR_CGCEMPTOT = flagOf(flags, kCountedFor);
            table.next();
        }
        instalment.PAR_VECPARTXT = TznOBRVCL::DTOC(instalment.PAR_VECTOPAR);
    }
    // A fixed date may be over when the note leaves.
    if (count > 0 && !literal.isEmpty() && TznOBRVCL::CTOD(literal).isNull())
        instalments.first().PAR_VECPARTXT = SIS_LEFTF(literal, 10);
    return instalments;
}

bool FATURPAR_GRAVAITEM(int order, const QList<TKTBFATURA>& instalments) {
    REGISTRA("FATURPAR_GRAVAITEM");
    ChangeGroup changes;
    table.lockAhead({{order}});
    RecordBatch batch(table);
    int number = 0;
    for (const TKTBFATURA& instalment : instalments) {
        const Sought sought = seekAndLock(table, {order, ++number});
        if (sought == Sought::Refused || (sought == Sought::Missing && !APPEND_REG(table))) return false;
        table.set("NUMPEDPAR", order);
        table.set("NUMPARCPAR", number);
        writeColumns(kColumns, table, instalment);
        QString flags =
            withFlag(table.text("FLAG_PAR"), kCountedFlag, instalment.PAR_ISJAGRAVOUCONTAATL ? "S" : "N");
        flags = withFlag(flags, kCountedUnder, instalment.PAR_CHAVETOT);
        setFlags(table, "FLAG_PAR", withFlag(flags, kCountedFor, instalment.PAR_CGCEMPTOT));
        batch.take();
    }
    for (table.seekNearest({order, number + 1}); isOf(order); table.next())
        if (!removeRecord(table, batch)) return false;
    batch.write();
    changes.commit();
    return true;
}

bool FATURPAR_ATUALIZA_REFEPAR(int order, const QList<TKTBFATURA>& instalments) {
    REGISTRA("FATURPAR_ATUALIZA_REFEPAR");
    int number = 0;
    for (const TKTBFATURA& instalment : instalments)
        if (table.seek(order, ++number) && !(writeColumn(table, "REFEPAR", instalment.PAR_REFEPAR) &&
                                             writeColumn(table, "PARVALOR1", instalment.PAR_VALADIPAR)))
            return false;
    return true;
}
