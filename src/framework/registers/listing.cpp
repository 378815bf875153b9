#include "framework/registers/listing.h"

#include "framework/reports/text_report.h"

bool Listing::begin(TznPRINT& print, int records, const QString& progressTitle) const {
    print.QTDCOLUNAS = width;
    for (const QString& line : explanation.isEmpty() ? QStringList(title) : explanation) print.AADD(line);
    if (!print.OPCAOdoUSUARIOparaEMISSAO(title)) return false;
    if (!whose.isEmpty() && !print.IDENTIFICA_ORDEMdeEMISSAO()) return false;
    print.IMPINICIALIZA(records, progressTitle);
    const char* chosen = print.saidaORDEMdeEMISSAO ? "Ordem: Nome " : "Ordem: Código ";
    print.TITESQ_INICIALIZA(whose.isEmpty() ? leftTitle : chosen + whose);
    if (showsTime) print.TITESQ_HORA();
    for (const QString& heading : headings) print.ADDCAB(heading);
    return true;
}

void Listing::finish(TznPRINT& print) const {
    print.LINHA(2).COLUNA(totalColumn, total + QString::number(print.KREGLISTADOS));
    if (end) end(print);
    print.ENCERRA_EMISSAO();
}
