#include "billing_tables/orders_without_note.h"

#include "company/company_record.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "platform/files/stored_path.h"

void tellOfWaitingOrders(const Table& corrected, const QString& remark,
                         const std::function<bool(const Cursor&, const QString&)>& hasFormer) {
    const Table& own = DMFATURA.TBFATURPED;
    QStringList orders;
    for (const QString& path : ARQUIVOSdaTABELA(own, hooks.foldersOfSharers(corrected)("FATURPED"))) {
        Table documents(path);
        if (!ABRE_COM_INDICE(documents, OpenMode::Shared, msgSEM_MENSAGEM)) continue;
        const bool isOwn = path == own.path();
        const QString company =
            isOwn ? znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO : codeOfCompany(path.section('\\', 0, -2) + "\\");
        const auto order = cursorByKey(documents);
        for (bool found = order->first(); found; found = order->next())
            if (order->text("SITUAPED") == "N" && hasFormer(*order, company))
                orders << order->text("NUMEROPED") + (isOwn ? QString() : " DA EMPRESA " + company);
    }
    if (orders.isEmpty()) return;
    const int shown = 20;
    const QString more = orders.size() > shown ? QString(" E MAIS %1").arg(orders.size() - shown) : QString();
    tellAfterwards("PEDIDOS AINDA SEM NOTA CONTINUAM COM " + remark + ": " +
                   orders.first(qMin(shown, int(orders.size()))).join(", ") + more);
}
