#include "framework/codes/code_tables.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"
#include "utilities/browse/table_browses.h"

namespace {

struct TFRMFATUROPEMOSTRA : RecordView {
    TFRMFATUROPEMOSTRA() : RecordView(DMFATURA.TBFATUROPE) {
        setWindowTitle("Consulta Arquivo de Observações do Faturamento");
        const QVariant kind = TznADM::ADM_TRTIPHISTOPE(trgerCODIGOtoTEXTO, m_record.text("TIPHISTOPE"));
        Panel page = body();
        page.row("Tipo", label("TIPHISTOPE", kind.toString(), colors::Red));
        page.row("Pedido/ Cotação/ OS", value("NUMPEDOPE"));
        page.row(" Produto / Serviço", value("CODMATOPE"));
        page.row("Sequencia", value("NUMHISTOPE"));
        page.row("Hístórico/Descrição/Observação", shown("HISTOPE", m_record.text("HISTOPE"), 40));
        page.row("Registro", recordPlace());
    }
};

}  // namespace

void FATUROPE_CONSULTA() {
    REGISTRA("=1=>FATUROPE_CONSULTA");
    CSEXECUTA({.table = DMFATURA.TBFATUROPE,
               .criteria = {{"Código do Item", "CODMATOPE"},
                            {"Pedido/Cotação/OS", "NUMPEDOPE"},
                            {"Texto do Rregistro", "HISTOPE"},
                            {"Tipo do Item (Vários)", "TIPHISTOPE"}},
               .columns = {{"No. Chave", "NUMPEDOPE", 100},
                           {"Tipo ítem", "TIPHISTOPE", 100},
                           {"Código do Item", "CODMATOPE", 125},
                           {"Sequencia", "NUMHISTOPE", 100}},
               .PROC_ONCLICK = [] { TFRMFATUROPEMOSTRA().exec(); }});
}
