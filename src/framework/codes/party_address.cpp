#include "framework/codes/party_address.h"

#include "framework/tables/data_modules.h"

namespace TznADM {

namespace {

struct AddressColumn {
    QString CLIFOR::*field;
    const char* ofCustomer;
    const char* ofSupplier;
};

constexpr AddressColumn kColumns[] = {
    {&CLIFOR::RAZSOCCLIFOR, "RAZSOCCLI", "RAZSOCFOR"},    {&CLIFOR::CNPJCPFCLIFOR, "CGCCLI", "CGCFOR"},
    {&CLIFOR::INSCRCLIFOR, "INSCRCLI", "INSCRFOR"},       {&CLIFOR::INSCSUFCLIFOR, "INSCSUFRA", "INSCSUFFOR"},
    {&CLIFOR::ENDERECLIFOR, "ENDERECLI", "ENDEREFOR"},    {&CLIFOR::NUMENDCLIFOR, "NUMENDCLI", "NUMENDFOR"},
    {&CLIFOR::COMPENDCLIFOR, "COMPENDCLI", "COMPENDFOR"}, {&CLIFOR::BAIRROCLIFOR, "BAIRROCLI", "BAIRROFOR"},
    {&CLIFOR::CIDADECLIFOR, "CIDADECLI", "CIDADEFOR"},    {&CLIFOR::ESTADOCLIFOR, "ESTADOCLI", "ESTADOFOR"},
};

}  // namespace

QString CLIFOR_IDENTIFICA_TIPOdoPOSSUIDOR(const QString& code) {
    if (code.trimmed().isEmpty()) return "N";
    if (DMCONTAS.TBCONTACLI.seek(code)) return "C";
    return DMCONTAS.TBCONTAFOR.seek(code) ? "F" : "N";
}

bool CLIFOR_PREPVAR(const QString& kind, const QString& code, CLIFOR& party) {
    if (kind == u"N") return false;
    const bool isSupplier = kind == u"P" || kind == u"E" || kind == u"F";
    ModuleTable& table = isSupplier ? DMCONTAS.TBCONTAFOR : DMCONTAS.TBCONTACLI;
    if (!table.seek(code)) return false;
    for (const AddressColumn& column : kColumns) {
        party.*column.field = table.text(isSupplier ? column.ofSupplier : column.ofCustomer).trimmed();
    }
    return true;
}

}  // namespace TznADM
