#include "framework/registers/listing.h"

#include "framework/reports/text_report.h"

void Listing::print(int records, const QString& progressTitle,
                    const std::function<void(TznPRINT& print)>& list) const {
    TznPRINT print;
    print.run({.title = title, .width = width, .explanation = explanation, .headings = headings}, [&] {
        if (!whose.isEmpty() && !print.IDENTIFICA_ORDEMdeEMISSAO()) return false;
        const char* chosen = print.saidaORDEMdeEMISSAO ? "Ordem: Nome " : "Ordem: Código ";
        print.TITESQ_INICIALIZA(whose.isEmpty() ? leftTitle : chosen + whose);
        if (showsTime) print.TITESQ_HORA();
        print.IMPINICIALIZA(records, progressTitle);
        list(print);
        print.LINHA(2).COLUNA(totalColumn, total + QString::number(print.KREGLISTADOS));
        if (end) end(print);
        return true;
    });
}
