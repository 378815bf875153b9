// Look-ups in the lists of codes that are fixed in the program: every row has a `code` and a `description`.
#pragma once

#include <QStringList>
#include <QStringView>

#include "framework/state/options.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "framework/ui/option_grid.h"

struct CodeListMessages {
    QStringView notInformed;
    QStringView notFound;  // followed by the code
};

// 1 for the first row, 0 when the code is not in the list.
template <class Rows>
int codeListRow(const Rows& rows, const QString& code) {
    int row = 0;
    for (const auto& candidate : rows) {
        ++row;
        if (candidate.code == code) return row;
    }
    return 0;
}

// Whether the code is valid; `row` stays as it was when no code was found.
template <class Rows>
[[nodiscard]] bool seekCodeList(const Rows& rows, const QString& code, TmsgOPCAO option,
                                TtpinfOBRIG mandatory, const CodeListMessages& messages, int& row) {
    if (TznOBRVCL::ISSTREMPTY(code)) {
        return mandatory != tpinfOBRIGATORIO || MENS_DBSEEK(messages.notInformed.toString(), option);
    }
    const int found = codeListRow(rows, code);
    if (found == 0) return MENS_DBSEEK(messages.notFound.toString() + code, option);
    row = found;
    return true;
}

// A description as lists and forms show it.
inline QString withCode(const QString& code, const QString& description, TsdaGERAL output) {
    return output == sdaCOM_CODIGO ? code.trimmed() + " - " + description : description;
}

template <class Rows>
QString describeCode(const Rows& rows, const QString& code, TsdaGERAL output) {
    const int row = codeListRow(rows, code);
    return row == 0 ? INFORMAcodigoINEXISTENTE(code)
                    : withCode(code, rows[row - 1].description.toString(), output);
}

// Offers the list below the field that takes the code.
template <class Rows>
void chooseCode(const Rows& rows, QLineEdit& field) {
    TobropcFIXO options(2);
    options.TAMANHOprimeiraCOLUNA = 55;
    options.TAMANHOsegundaCOLUNA = 350;
    for (const auto& row : rows) options.OPC_ADDITEM(row.code.toString(), row.description.toString());
    options.GRID_SELECAO_STRING(field);
}
