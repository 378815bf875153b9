#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "products/fiscal/cfop.h"
#include "reports_commercial/consigned/goods_at_customers.h"
#include "reports_commercial/consigned/goods_reports.h"

namespace {

enum LoanMovement { OtherBusiness = -1, Remitted, Returned, Movements };

// Entries under 908 count as returns, as the report's last page tells its reader.
int movementOf(const QString& cfop) {
    if (IDENTIFICAseCFOPdeREMESSAdeCOMODATO(cfop)) return Remitted;
    const bool isEntry = cfop.startsWith("1.908") || cfop.startsWith("2.908");
    return isEntry || IDENTIFICAseCFOPdeRETORNOdeCOMODATO(cfop) ? Returned : OtherBusiness;
}

constexpr GoodsTerms kLoan{.movementOf = movementOf,
                           .movements = Movements,
                           .quantityGap = 2,
                           .valueGap = 3,
                           .onlyWithBalanceKey = "COMODSOCOMSALDO"};

constexpr std::pair<int, const char*> kCfopNotes[] = {
    {2, "Códigos de CFOPs utilizados para o tratamento dos documentos no relatório:"},
    {2, "   - 5/6.908: Remessa de bem por conta de contrato de comodato"},
    {1, "   - 1/2.909: Retorno de bem remetido por conta de contrato de comodato"},
    {2,
     "   - 1/2.908: Entrada de bem por conta de contrato de comodato (Esta codigo tambem sera tratado como"},
    {1,
     "              retorno, embora nao se trata de retorno e sim de entrada para a empresa que recebe o bem"},
    {1, "              com o cfop 5/6.908)"}};

QStringList explanation(const QString& whatItIs) {
    return {"   Esta função irá emitir um " + whatItIs,
            "de todos os produtos que a empresa movimentou em comodato: para quais",
            "clientes foram destinados, quanto foi remetido, quanto retornou e o",
            "saldo em comodato de cada cliente.",
            "   Serão consideradas as notas emitidas no período selecionado, exceto",
            "as canceladas, sempre pelos CFOPs de comodato relacionados no final",
            "do relatório."};
}

// Both reports end with the CFOPs that they go by and with what became of the notes.
class TtrataCOMODATO : public GoodsAtCustomers {
  public:
    TtrataCOMODATO(const ReportDescription& description, Detail detail)
        : GoodsAtCustomers(description, kLoan, detail) {}

  private:
    void printCount(int lines, const char* caption, int count) {
        oPRINT.LINHA(lines).COLUNA(0, caption + TRANSF(count, kCountPicture));
    }

    void endList() override {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(15, ideempNAO_IDENTIFICA_EMPRESA);
        if (m_detail == Summary)
            oPRINT.LINHA(2).COLUNA(
                0, CHKLISTASOCOMSALDO.text() + (CHKLISTASOCOMSALDO.isChecked() ? ": Sim" : ": Não"));
        for (const auto& [lines, text] : kCfopNotes) oPRINT.LINHA(lines).COLUNA(0, text);
        const int leftOut = m_notes.ofOtherBusiness + m_notes.notSelected + m_notes.notIssued;
        printCount(2, "Total de Documentos Pesquisados....: ", leftOut + m_notes.considered);
        printCount(2, "Total de Documentos não considerado: ", leftOut);
        printCount(1, "   - Documentos Não são de comodato: ", m_notes.ofOtherBusiness);
        printCount(1, "   - Documentos nao selecionados...: ", m_notes.notSelected);
        printCount(1, "   - Documentos Nao emitidos/outros: ", m_notes.notIssued);
        printCount(2, "Total de Documentos Considerados...: ", m_notes.considered);
    }
};

struct TFRMRELCOMODATOEXTRATO : TtrataCOMODATO {
    TFRMRELCOMODATOEXTRATO()
        : TtrataCOMODATO(
              {.routine = "REL_COMODATOEXTRATO",
               .title = "EXTRATO DE PRODUTOS EM COMODATO POR CLIENTE",
               .caption = "Parâmetros para Extrato de Produtos em comodato",
               .width = 113,
               .explanation = explanation("Extrato, nota por nota,"),
               .waitMessage = "Aguarde. Emitindo o Extrato de produtos em comodato...",
               .headings =
                   {" Data da     No. da   No. do            (R)emetido  (5/6.908)     (D)evolvido (1/2.909)     ------Saldo(R-D)-----",
                    " Emissão      NFeM    Pedido  CFOP      Qtde            Valor     Qtde            Valor     Qtde            Valor",
                    " -------      ----    ------  ----      ----            -----     ----            -----     ----            -----"}},
              Statement) {}
};

struct TFRMRELCOMODATORESUMO : TtrataCOMODATO {
    TFRMRELCOMODATORESUMO()
        : TtrataCOMODATO(
              {.routine = "REL_COMODATORESUMO",
               .title = "RESUMO DE PRODUTOS EM COMODATO",
               .caption = "Parâmetros para Resumo de Produtos em comodato",
               .width = 123,
               .explanation = explanation("Resumo, por cliente e produto,"),
               .waitMessage = "Aguarde. Emitindo o Resumo de produtos em comodato...",
               .headings =
                   {"                                                  (R)emetido  (5/6.908)     (D)evolvido (1/2.909)     ------Saldo(R-D)-----",
                    "Produto                                           Qtde            Valor     Qtde            Valor     Qtde            Valor",
                    "-------                                           ----            -----     ----            -----     ----            -----"}},
              Summary) {}
};

}  // namespace

void REL_COMODATOEXTRATO() {
    TFRMRELCOMODATOEXTRATO().run();
}

void REL_COMODATORESUMO() {
    TFRMRELCOMODATORESUMO().run();
}
