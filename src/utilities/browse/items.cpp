#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"
#include "orders/record/order_flags.h"
#include "utilities/browse/table_browses.h"

namespace {

constexpr const char *kPercent = "@E 999.99", *kFineMoney = "@E 999,999,999.999";

class TFRMFATURPEMMOSTRA : public RecordView {
  public:
    TFRMFATURPEMMOSTRA() : RecordView(DMFATURA.TBFATURPEM) {
        setWindowTitle("Consulta Arquivo de Produtos/Serviços dos Pedidos e Cotações");
        addGeneral(body().tab("Geral"));
        addOthers(body().tab("Outras informações"));
        addImport(body().tab("Exterior"));
        addTaxes(body().tab("Impostos"));
        addInterstate(body().tab("ICMS-Difal"));
    }

  private:
    QWidget& onUnlessOff(const char* name, TflgFLAGPEM flag) {
        return shown(name, ABREFLAG(flag) == "N" ? "N" : "S");
    }
    QWidget& yesOrNo(const char* name, TflgFLAGPEM flag) {
        return shown(name, TRSIMNAO(ABREFLAG(flag), sdaCOM_CODIGO, trsnNAOASSUMENADA), 7);
    }

    void addGeneral(Panel page) {
        const QVariant kind =
            TznADM::ADM_TRTIPODOCxxx(trtipodocCODIGOZUNOtoTEXTOFATURA, m_record.text("TIPODOCPEM"));
        auto [item, values] = page.columns<2>();
        item.row("Tipo", label("TIPODOCPEM", kind.toString(), colors::Red));
        item.row("Pedido/ Cotação", value("NUMPEDPEM"));
        item.row(" Produto / Serviço", value("CODMATPEM"));
        item.row("Depósito do produto", value("CODTDEPEM"));
        item.row("Pedido de Compra - No. Ítem", value("NUMPCOPEM"), amount("ITEMPCOPEM", "@E 999,999"));
        item.row("Código de Barras", value("CODBARPEM"));
        item.row("Código do Preço", value("CODPREPEM"));
        item.row("Classificação fiscal - código", value("CLASFISPEM"));
        item.row("Classificação fiscal - NCM", value("CODNCMPEM"));
        item.row("Código da unidade", value("CODUNIPEM"));
        item.row("CFOP do Produto", value("CODFISPEM"));
        item.row("Movimenta estoque ?", onUnlessOff("MOVESTPEM", flg03MOVESTPEM));
        item.row("Registro", recordPlace());
        values.row("Quantidade de ítens", amount("QTDITEPEM", "@E 9,999,999.9999"));
        values.row("Custo unitário do ítem", amount("CUSUNIPEM", "@E 99,999,999.999999"));
        values.row("Valor Total do ítem", amount("VALITEPEM", "@E 99,999,999.99"));
        values.row("Valor Desconto Comercial", amount("VALDCOMPEM", "@E 9,999,999.99"));
        values.row("Desconto ICMS para ZF", amount("VALZICMPEM", "@E 9,999,999.99"));
        values.row("Desconto IPI para ZF", amount("VALZIPIPEM", "@E 9,999,999.99"));
        values.row("Valor Total do Desconto", amount("VALDESCPEM", "@E 99,999,999.99"),
                   onUnlessOff("DESBASEICM", flg05PPEMDESBASEICM));
        values.group("Peso (Em Kg)")
            .row("Bruto", amount("PESOBRUPEM", "@E 99,999.999"), "Líquido",
                 amount("PESOLIQPEM", "@E 99,999.999"));
    }

    void addOthers(Panel page) {
        page.row("C.E.S.T.", value("CODCESTPEM"), "Codificação NVE", value("CODNVEPEM"));
        page.group("FCI - Ficha de Conteúdo de Importação")
            .row("Código da FCI:", value("NUMFCIPEM"), "Alíq.(%)", amount("PERCFCIPEM", kPercent));
        page.group("4 - NFe de Devolução")
            .row("% de devolução", value("PDEVMATPEM"), "Valor  IPI devolvido", amount("VDEVIPIPEM"));
    }

    void addImport(Panel page) {
        Panel tax = page.group("Imposto de Importação");
        tax.row("Base cálculo", amount("VALBASIMPM"));
        tax.row("Valor imposto", amount("VALIMPIMPM"));
        tax.row("SISCOMEX", amount("VALSISCOMM"));
        tax.row("Valor do IOF", amount("VALIOFIMPM"));
        page.group("Adição").row("Número", amount("NUMADICPEM", "@E 999"), "Sequencial",
                                 amount("SEQADICPEM", "@E 999"));
    }

    void addTaxes(Panel page) {
        page.group("Flags de retenção dos Impostos")
            .row("INSS", yesOrNo("CODBASINS", flg02PPEMCODBASINS), "IRRF",
                 yesOrNo("CODBASIRF", flg01PPEMCODBASIRF), "ISS", yesOrNo("CODBASISS", flg11PPEMCODBASISS),
                 "P.C.C.", yesOrNo("CODBASPCC", flg04PPEMCODBASPCC));
        page.headings("CST do ICMS", "Base cálculo do ICMS", "Alíq. ICMS", "Valor do ICMS", "Isento",
                      "Outras", "% Red.Base");
        page.cells(value("CSTICMPEM"), amount("INCICMPEM"), rate("ALIQICMPEM"),
                   amount("VALICMPEM", kFineMoney), amount("ISEICMPEM"), amount("OUTICMPEM"),
                   amount("PREDICMPEM", kPercent));
        page.cells("CST do IPI", "Base cálculo do IPI", "Alíq. IPI", "Valor do IPI", "Isento", "Outras",
                   "Enq.legal do IPI");
        page.cells(value("CSTIPIPEM"), amount("INCIPIPEM"), rate("ALIQIPIPEM"),
                   amount("VALIPIPEM", kFineMoney), amount("ISEIPIPEM"), amount("OUTIPIPEM"),
                   value("CENQIPIPEM"));
        page.cells("IVA ST", "BC ICMS ST", "Alíq. ICMS", "Valor ICMS ST", "Valor Dedução", "Valor Crédito SN",
                   "CSO do SN");
        page.cells(amount("STRPERPEM", "@E 999.999"), amount("INCSTRPEM"), amount("ALIQSTRPEM", kPercent),
                   amount("VALSTRPEM"), amount("VDEDSTRPEM"), amount("VALCREICMM", kFineMoney),
                   value("CSOSNPEM"));
        Panel burden = page.group("Carga Tributária");
        burden.headings("", "Federal", "Estadual", "Municipal", "Total");
        burden.cells("Alíquotas:", rate("ALIQFEDPEM"), rate("ALIQESTPEM"), rate("ALIQMUNPEM"),
                     rate("ALIQTOTPEM"));
        burden.cells("Valor (R$):", amount("TRIBFEDPEM", kFineMoney), amount("TRIBESTPEM", kFineMoney),
                     amount("TRIBMUNPEM", kFineMoney), amount("TRIBTOTPEM", kFineMoney));
    }

    void addInterstate(Panel page) {
        Panel values = page.group("Valor total do ICMS Interestadual");
        values.row("BC na UF do Destino", amount("BICMUFDPEM"));
        values.row("FCP", amount("VICMFCPPEM"));
        values.row("UF Destino", amount("VICMUFDPEM"));
        values.row("UF Remet.", amount("VICMUFRPEM"));
        Panel rates = page.group("Operações Interestaduais");
        rates.row("Alíquota Interna do Destino", rate("AICMUFDPEM"));
        rates.row("% do Fundo de Combate a Pobreza", rate("PICMFCPPEM"));
        rates.row("% Provisório de partilha", rate("PICMPRVPEM"));
    }
};

}  // namespace

void FATURPEM_CONSULTA() {
    REGISTRA("=1=>FATURPEM_CONSULTA");
    CSEXECUTA({.table = DMFATURA.TBFATURPEM,
               .criteria = {{"Classificação fiscal", "CLASFISPEM"},
                            {"Código da unidade", "CODUNIPEM"},
                            {"Código do produto", "CODMATPEM"},
                            {"CST do ICMS", "CSTICMPEM"},
                            {"Depósito do produto", "CODTDEPEM"},
                            {"Número do Pedido/Cotação", "NUMPEDPEM"},
                            {"Quantidade de ítens", "QTDITEPEM"},
                            {"Tipo: [M)Prod/S)erv  CV: C)Prod/R)Serv]", "TIPODOCPEM"},
                            {"Valor Total do ítem", "VALITEPEM"}},
               .columns = {{"No. Pedido", "NUMPEDPEM", 100},
                           {"Tipo ítem", "TIPODOCPEM", 100},
                           {"Código do produto", "CODMATPEM", 125},
                           {"Depósito", "CODTDEPEM", 85}},
               .PROC_ONCLICK = [] { TFRMFATURPEMMOSTRA().exec(); }});
}
