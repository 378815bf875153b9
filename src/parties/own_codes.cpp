#include "parties/own_codes.h"

#include <QScopedValueRollback>

#include "finance/registers/apportionment_codes.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"

static bool isRegisteredHere(Table& codes, const QString& code) {
    const OpenTables opened(Tables{&codes});
    if (!opened || !codes.isOpen()) return true;
    if (&codes != &DMCONTAS.TBCONTATCC) return cursorByKey(codes)->seek(code);
    const Position position(codes);
    const QScopedValueRollback message(KMENS_GERAL);
    return CONTATCC_DBSEEK(code, msgSEM_MENSAGEM, tpinfOPCIONAL);
}

QString ownCodeOf(const Cursor& party, const char* column) {
    static const QMap<QString, Table*> registers = {
        {"CODCON", &DMCONTAS.TBCONTACCC}, {"CODCOM", &DMCONTAS.TBCONTATCO}, {"CODPRJ", &DMCONTAS.TBCONTAPRJ},
        {"CODTCC", &DMCONTAS.TBCONTATCC}, {"CODVEN", &DMFATURA.TBFATURVEN}, {"CODTRA", &DMFATURA.TBFATURTRA},
        {"CODTCP", &DMFATURA.TBFATURTCP}};
    const QString code = party.text(column);
    Table* codes = registers.value(QString(column).left(6));
    return code.isEmpty() || !codes || isRegisteredHere(*codes, code) ? code : QString();
}
