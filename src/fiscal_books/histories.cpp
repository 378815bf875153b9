#include "fiscal_books/histories.h"

#include <QRegularExpression>

const Register CONTBHIS{.table = DMCTGERAL.TBCONTBHIS,
                        .nameColumn = "DESCPADHIS",
                        .notInformed = "CÓDIGO DO HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO.",
                        .notFound = "CÓDIGO DO HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: %1",
                        .alreadyExists = {},
                        .columns = {{"Histórico", "CODIGOHIS", 85}, {"Texto", "DESCPADHIS", 350}}};

bool HISTORICO_CONSISTE_TEXTO(const QString& text) {
    static const QRegularExpression codes("^\\s*\\d+(\\s*,\\s*\\d+)*\\s*$");
    QStringList missing;
    if (codes.match(text).hasMatch()) {
        for (const QString& code : text.split(','))
            if (code.trimmed().size() > 3 || !CONTBHIS.seek({code.toInt()})) missing << code.trimmed();
    }
    KMENS_GERAL = missing.isEmpty()
                      ? QString()
                      : "HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: " + missing.join(", ");
    return missing.isEmpty();
}
