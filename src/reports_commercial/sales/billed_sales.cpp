#include "reports_commercial/sales/billed_sales.h"

#include "billing_tables/billing_parameters.h"
#include "framework/tables/table_groups.h"

Tables salesTables() {
    return FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &DMFATURA.TBFATURVEN;
}

void beginTitledPage(TznPRINT& print, const QString& title) {
    print.TITESQ_INICIALIZA(title);
    print.LINATU = 9999;
    print.KISIMPRIMEcomCABECALHO = true;
}

double commissionBase(const TKTBFATURA& instalment) {
    return ABREFLAG(flg12BASCALVEN) == "B" ? instalment.PAR_VALLIQPAR : instalment.PAR_VALTOTPAR;
}

QStringList explainSales(const QStringList& lines) {
    return lines + QStringList{"   Não serão consideradas as notas canceladas, nem os pedidos cujo",
                               "Código Fiscal não seja base de faturamento.",
                               "   Dependendo do período selecionado será considerado o Cadastro de",
                               "Pedidos e também o Cadastro Histórico de Pedidos."};
}
