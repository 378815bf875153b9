#include "reports_fiscal/note_columns.h"

#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/integration/fiscal_book.h"
#include "orders/record/order_columns.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"

namespace fiscalReports {

QList<double> amountsOf(const Cursor& note, const QList<const char*>& columns) {
    QList<double> amounts;
    amounts.reserve(columns.size() + 1);  // many callers add a sum
    for (const char* column : columns)
        amounts << (qstrcmp(column, "VALMATPED") == 0 ? valueOfGoods(note) : note.number(column));
    return amounts;
}

double otherDeductions(const Cursor& note, const char* withheld) {
    return note.number("VALCONTPED") - note.number("VALLIQPED") - note.number(withheld);
}

QString keyByNumber(const Cursor& note, const QString& first) {
    return first + TznOBRVCL::INTtoSTR_ZEROS(note.integer("NUMNFPED"), 9);
}

TmanCONTAAFI CustomersOfNotes::of(const Cursor& note) {
    const QString code = note.text("CODCLIPED");
    const QDate issued = note.date("DATCONTPED");
    auto registered = m_registered.constFind(code);
    if (registered == m_registered.cend()) {
        const auto customer = cursorByKey(CONTACLI.table);
        std::optional<Registered> found;
        if (customer->seek(code))
            found = {TmanCONTAAFI::ofCustomer(*customer, true), customer->date("DATAALT")};
        registered = m_registered.insert(code, found);
    }
    if (*registered && (*registered)->altered < issued) return (*registered)->data;
    const int number = note.integer("NUMEROPED");
    if (const auto known = m_former.constFind(number); known != m_former.cend()) return *known;
    if (znGERAL.keepsBooks() && issued.month() != m_month) {
        m_month = issued.month();
        m_book.reset();
        m_book.emplace(m_month, msgSEM_MENSAGEM);
    }
    StoredOrder order;
    readOrderRecord(note, order);
    return *m_former.insert(number, customerOfNote(order));
}

QString customerWithCity(const TmanCONTAAFI& customer) {
    const QString &code = customer.campCLIFORAFI, &name = customer.campRAZSOCAFI;
    QStringList parts{"Cliente: " + (name.isEmpty() ? CONTACLI.PESQNOME(code) : code + " - " + name)};
    if (!customer.campESTADOAFI.isEmpty()) parts << customer.campCIDADEAFI << customer.campESTADOAFI;
    return parts.join(" - ");
}

void printCustomerAndCnpj(TznPRINT& oPRINT, const TmanCONTAAFI& customer) {
    const QString &code = customer.campCLIFORAFI, &name = customer.campRAZSOCAFI;
    oPRINT.COLUNA(0, code, 10)
        .COLUNA(1, name.isEmpty() ? CONTACLI.PESQNOME(code, sdaSEM_CODIGO) : name, 40)
        .COLUNA(1, TzncnpjieTRATA::CGC_EDITA(customer.campCGCCPFAFI), 18);
}

QString numberOfNote(double number) {
    return numberInColumn(number, kNumber);
}

void printServiceNote(TznPRINT& oPRINT, int gap, const Cursor& note) {
    if (note.number("NUMNFEPED") == 0) return;
    oPRINT.LINHA(1).COLUNA(gap, "NFeS: " + numberOfNote(note.number("NUMNFEPED")) +
                                    " - Emissão: " + TznOBRVCL::DTOC(note.date("DATEMINFE")) +
                                    " - Código verificação: " + note.text("CODVERNFEP"));
}

}  // namespace fiscalReports
