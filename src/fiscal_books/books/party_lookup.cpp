#include "fiscal_books/books/party_lookup.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

using TznOBRVCL::INTtoSTR_ZEROS;

static constexpr int kCnpjLength = 14, kCpfLength = 11;

// The root of the CNPJ and the number of the branch; when that is taken the next number, and then letters.
static QString codeForCompany(Cursor& parties, const QString& cnpj) {
    const QString root = cnpj.left(8);
    int branch = cnpj.mid(10, 2).toInt();
    for (int tried = 0; tried < 100; ++tried, branch = branch % 99 + 1)
        if (const QString code = root + INTtoSTR_ZEROS(branch, 2); !parties.seek(code)) return code;
    for (QString letters = "A0"; letters != "ZZ";)
        if (const QString code = root + (letters = OBR_SOMA_STRING(letters)); !parties.seek(code))
            return code;
    return {};
}

static QString codeForForeigner(Cursor& parties) {
    for (quint32 number = parties.recordCount() + 1;; ++number)
        if (const QString code = "EX-" + INTtoSTR_ZEROS(number, 6); !parties.seek(code)) return code;
}

PartyOfDocument LOCALIZACAO_CLIFORtoCODIGOENCONTRADO(const QString& direction, const QString& taxNumber,
                                                     const QString& name, const QString& address) {
    Table& table = direction == "S" ? DMCONTAS.TBCONTACLI : DMCONTAS.TBCONTAFOR;
    const QString of = direction == "S" ? "CLI" : "FOR", number = taxNumber.trimmed();
    const auto parties = cursorByKey(table);
    const auto found = [&] {
        table.goTo(parties->recordNumber());
        return PartyOfDocument{true, table.text("CODIGO" + of)};
    };
    if (number.size() == kCnpjLength || number.size() == kCpfLength) {
        if (parties->locate({"CGC" + of}, {number})) return found();
        return {false, number.size() == kCpfLength ? number.left(10) : codeForCompany(*parties, number)};
    }
    const auto says = [&](const QString& column, const QString& text) {
        return parties->text(column).compare(text.trimmed(), Qt::CaseInsensitive) == 0;
    };
    for (bool more = parties->first(); more; more = parties->next())
        if (says("ESTADO" + of, "EX") && says("RAZSOC" + of, name) && says("ENDERE" + of, address))
            return found();
    return {false, codeForForeigner(*parties)};
}
