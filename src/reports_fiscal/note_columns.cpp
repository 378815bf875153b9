#include "reports_fiscal/note_columns.h"

#include "framework/codes/registration_numbers.h"
#include "framework/text/conversions.h"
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

QString customerWithCity(const QString& code) {
    const QString name = "Cliente: " + CONTACLI.PESQNOME(code);
    if (!CONTACLI.seek({code})) return name;
    return name + " - " + CONTACLI.table.text("CIDADECLI") + " - " + CONTACLI.table.text("ESTADOCLI");
}

void printCustomerAndCnpj(TznPRINT& oPRINT, const QString& code) {
    const QString cnpj =
        CONTACLI.seek({code}) ? TzncnpjieTRATA::CGC_EDITA(CONTACLI.table.text("CGCCLI")) : QString();
    oPRINT.COLUNA(0, code, 10).COLUNA(1, CONTACLI.PESQNOME(code, sdaSEM_CODIGO), 40).COLUNA(1, cnpj, 18);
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
