#include "finance/windows/commitment_query.h"

#include "finance/commitments/settlement.h"
#include "framework/codes/dates.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/query_form.h"

// As shownDelayOf() has it.
static std::optional<QString> conditionOfDelay(const QString& isLate) {
    if (isLate != u"S" && isLate != u"N") return {};
    QDate lastOfLate = znGERAL.DATADIA;
    while (TznDATAS::VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, lastOfLate) > znGERAL.DATADIA)
        lastOfLate = lastOfLate.addDays(-1);
    const QString late = "( ( SITUACOM = 'A' AND PRELIQCOM <= " + Table::quoted(lastOfLate) +
                         " AND PRELIQCOM <> " + Table::quoted(QDate()) +
                         " ) OR ( SITUACOM <> 'A' AND ATRFLAGCO = 'S' ) )";
    return isLate == u"S" ? late : "NOT " + late;
}

// As the title's window has it: what nobody has marked is a "Não".
static TKTBCONSULTAPOR yesOrNo(const char* title, const char* flag) {
    const auto condition = [flag](const QString& value) -> std::optional<QString> {
        if (value != u"S" && value != u"N") return {};
        return QString(flag) + (value == u"S" ? " = 'S'" : " <> 'S'");
    };
    return {.CSTITULOdoCAMPO = title, .CSFIELDNAME = flag, .condition = condition};
}

static QList<TKTBCONSULTAPOR> criteria() {
    QList<TKTBCONSULTAPOR> list{
        {"Código do Cliente/Fornecedor", "CLIFORCOM"},
        {"Código da Conta Corrente", "CODCCCCOM"},
        {"Código da Moeda", "CODMOECOM"},
        {"Código da Apropriação", "CODTCCCOM"},
        {"Código do Banco", "BANCOCOM"},
        {"Código do Lançamento Bancário", "CODTCOCOM"},
        {"Código do Projeto", "CODPRJCOM"},
        {.CSTITULOdoCAMPO = "Com atraso ? [S/N]", .CSFIELDNAME = "ATRFLAGCO", .condition = conditionOfDelay},
        {"Data da Baixa", "DATLIQCOM"},
        {"Data da Emissão", "DATCONTCOM"},
        {"Data do Vencimento", "VECTOCOM"},
        {"Data Prevista Liquidação", "PRELIQCOM"},
        yesOrNo("É NF-e de Serviço ? [S/N]", "SUBSTR( FLAG_COM, 09, 01 )"),
        {"Emitiu Boleto Cobrança ? [N/J]", "EMIBLOQCOM"},
        {"Histórico do compromisso", "HISTCOM"},
        {"Nosso Número (do banco)", "NOSNUMCOM"},
        {"Número da NFe de Serviço", "NUMNFECOM"},
        {"Número do Borderô", "NUMBORCOM"},
        {"Número do documento", "NUMDOCCOM"},
        yesOrNo("Pagamento Compensado ? [S/N]", "SUBSTR( FLAG_COM, 10, 01 )"),
        yesOrNo("Pagamento Direcionado ? [S/N]", "SUBSTR( FLAG_COM, 06, 01 )"),
        {"Referência do Compromisso", "REFECOM"},
        {"Tipo [P)agar/R)eceber]", "TIPOCOMCOM"},
        {"Valor da Baixa (Em R$)", "CZLIQUI"},
        {"Valor Líquido (Em R$)", "VALLIQCZ"},
    };
    if (znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO)
        list += {{"Evento Contábil - Baixa", "CODEVEBAI"}, {"Evento Contábil - Competência", "CODEVECOM"}};
    return list;
}

static QList<GridColumn> columns(const Table& table) {
    const auto amount = [&table](const char* title, const char* column, std::function<bool()> applies) {
        return GridColumn{title, {}, 105, [&table, column, applies](GridCell& cell) {
                              cell.text =
                                  applies() ? TRANSF(table.number(column), "@E 999999,999.99") : "      ---";
                              cell.alignment = Qt::AlignRight;
                          }};
    };
    return {
        {"Código", "CLIFORCOM", 100},
        {"Referência", "REFECOM", 145},
        {"Previsão", "PRELIQCOM", 95,
         [&table](GridCell& cell) {
             cell.color = SITUACOM_QUALCOLOR(table.text("SITUACOM"), BOLtoSTR(shownDelayOf(table).isLate));
         }},
        amount("Pagto", "VALLIQCZ", [&table] { return table.text("TIPOCOMCOM") == u"P"; }),
        amount("Recto", "VALLIQCZ", [&table] { return table.text("TIPOCOMCOM") == u"R"; }),
        amount("Baixa", "CZLIQUI", [&table] { return table.number("CZLIQUI") != 0; }),
    };
}

void CONTACOM_CONSULTA(Table& commitments) {
    REGISTRA("=1=>CONTACOM_CONSULTA");
    CSEXECUTA({.table = commitments,
               .criteria = criteria(),
               .columns = columns(commitments),
               .PROC_ONCLICK = [&commitments] { CONTACOM_MOSTRA(commitments); }});
}
