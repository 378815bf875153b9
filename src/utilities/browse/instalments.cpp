#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"
#include "utilities/browse/table_browses.h"

namespace {

struct TFRMFATURPARMOSTRA : RecordView {
    TFRMFATURPARMOSTRA() : RecordView(DMFATURA.TBFATURPAR) {
        setWindowTitle("Consulta Arquivo de Parcelas dos Pedidos");
        auto [instalment, values] = body().columns<2>();
        instalment.row("N.o do Pedido", value("NUMPEDPAR"));
        instalment.row("N.o da Parcela", value("NUMPARCPAR"));
        instalment.row("Data do Vencimento", value("VECTOPAR"));
        instalment.row("Referência do compromisso", value("REFEPAR"));
        values.row("Valor da Parcela", amount("VALLIQPAR"));
        values.row("Material + Serviço", amount("VALTOTPAR"));
        values.row("Valor da Comissão", amount("VALCOMIPAR"));
        values.row("Valor do Desconto", amount("DESRETPAR"));
        addWithholdings(body().group("Retenções"));
        body().row("Base cálculo(1):", "Valor efetivamente utilizado para cálculo do imposto");
        body().row("Base cálculo(2):", "Valor total dos serviços antes da redução");
        body().row("Registro", recordPlace());
    }

    void addWithholdings(Panel taxes) {
        const char* none = "-----";
        taxes.headings("", "PIS", "COFINS", "CSLL", "IRRF", "INSS", "ISS");
        taxes.cells("Base cálculo(1):", amount("VALBASPIS"), amount("VALBASFIN"), amount("VALBASCSO"),
                    amount("VALBASIRF"), amount("VALBASINS"), amount("VALBASISS"));
        taxes.cells("Valor imposto:", amount("VALRETPIS"), amount("VALRETFIN"), amount("VALRETCSO"),
                    amount("VALRETIRF"), amount("VALRETINS"), amount("VALRETISS"));
        taxes.cells("Saldo Base:", amount("VALSALPIS"), amount("VALSALFIN"), none, none, none, none);
        taxes.cells("Base cálculo(2):", amount("VALSERPIS"), amount("VALSERFIN"), amount("VALSERCSO"), none,
                    none, none);
    }
};

}  // namespace

void FATURPAR_CONSULTA() {
    REGISTRA("=1=>FATURPAR_CONSULTA");
    CSEXECUTA({.table = DMFATURA.TBFATURPAR,
               .criteria = {{"Data do Vencimento", "VECTOPAR"},
                            {"Número da Parcela", "NUMPARCPAR"},
                            {"Número do Pedido", "NUMPEDPAR"},
                            {"Valor da Parcela", "VALLIQPAR"}},
               .columns = {{"No. Pedido", "NUMPEDPAR", 100},
                           {"No. Parcela", "NUMPARCPAR", 100},
                           {"Vencimento", "VECTOPAR", 100},
                           {"Valor Parcela", "VALLIQPAR", 125}},
               .PROC_ONCLICK = [] { TFRMFATURPARMOSTRA().exec(); }});
}
