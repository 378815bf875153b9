#include "reports_fiscal/withholding/income_tax_summary.h"

#include <numeric>

#include "company/tax_data.h"
#include "finance/registers/withholding_codes.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;
using TznOBRVCL::DTOC;

bool TdirfDEMONSTRATIVO::prepare() {
    TinsFISCAIS taxes;
    if (!taxes.LE_DADOSFISCAIS()) return false;
    m_revenueCode = taxes.RECIRJINS.trimmed();
    return true;
}

std::optional<TdirfDEMONSTRATIVO::Reason> TdirfDEMONSTRATIVO::CONSISTE_CODIGOdeRECEITA() const {
    if (m_revenueCode.isEmpty()) return KSEMCODRECEITA;
    // All notes have the same code: the user is told once.
    if (!LIVROIRF.DBSEEK(m_revenueCode, m_leftOut[KCODRECINEXISTENTE] ? msgSEM_MENSAGEM : msgCOM_MENSAGEM))
        return KCODRECINEXISTENTE;
    if (ABREFLAG(flg01GERDIRFIRF) == "N") return KCODNAOGRADIRF;
    return {};
}

bool TdirfDEMONSTRATIVO::takes(const Cursor& note, std::optional<Reason> reason) {
    if (!reason) reason = CONSISTE_CODIGOdeRECEITA();
    if (reason)
        ++m_leftOut[*reason];
    else
        m_taken.add(amountsOf(note, {"VALBASIRFP", "VRETIRFPED"}));
    return !reason;
}

void TdirfDEMONSTRATIVO::printCounts(TznPRINT& oPRINT) const {
    static constexpr std::pair<const char*, const char*> kReasons[Reasons] = {
        {"   - Pagamento sem Código Receita.: ", ""},
        {"   - Código Receita Não cadastrado: ", ""},
        {"   - Código Receita Não Grava.....: ", " [(*) Listagem dos Códigos abaixo]"},
        {"   - Registros fora do Período....: ", ""},
        {"   - Registros Não Selecionados...: ", " [parâmetros fornecidos/Imposto]"},
        {"   - Valor do Imposto Zerado......: ", ""},
        {"   - Cadastros Não Localizados....: ", ""},
        {"   - Documentos Cancelados........: ", ""},
        {"   - Isento de CPF/CNPJ...........: ", ""}};
    const auto printCount = [&](int lines, const char* caption, int count, const char* remark = "") {
        oPRINT.LINHA(lines).COLUNA(5, caption + TRANSF(count, "@E 9999,999") + remark);
    };
    const int leftOut = std::reduce(m_leftOut.begin(), m_leftOut.end());
    printCount(1, "Total de Registros lidos..........: ", leftOut + m_taken.count);
    printCount(2, "Total de Registros Desprezados....: ", leftOut);
    for (int i = 0; i < Reasons; ++i)
        if (m_leftOut[i] > 0) printCount(1, kReasons[i].first, m_leftOut[i], kReasons[i].second);
    printCount(2, "Total de Registros Considerados...: ", m_taken.count);
    oPRINT.LINHA(2).COLUNA(
        5, "Valor Total da Base de Cálculo....: " + numberInColumn(m_taken[0], kMoneyPicture));
    oPRINT.LINHA(1).COLUNA(
        5, "Valor Total da Retenção...........: " + numberInColumn(m_taken[1], kMoneyPicture));
    if (m_leftOut[KCODNAOGRADIRF] == 0) return;
    oPRINT.LINHA(2).COLUNA(
        5, "(*) Códigos de Receitas que foram desprezados pois não são tratados pela DIRF, conforme");
    oPRINT.LINHA(1).COLUNA(5, "    flag da Tabela de Códigos da Receita Federal:");
    oPRINT.LINHA(2).COLUNA(5, "    - " + m_revenueCode);
}

void TdirfDEMONSTRATIVO::IMPRIME_TOTAISdoPROCESSAMENTO(TznPRINT& oPRINT, const DateRange& period,
                                                       const QString& year,
                                                       const TextRange* customers) const {
    oPRINT.KISIMPRIMEcomCABECALHO = true;
    oPRINT.INICIALIZA_TBCABEC();
    oPRINT.TITESQ_HORA();
    oPRINT.FAZ_CABECALHO_TEXTO();
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(5, ideempNAO_IDENTIFICA_EMPRESA);

    const QString codes = customers ? customers->inWords() : QString();
    oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Parâmetros de Seleção");
    oPRINT.EMITE_TB_SEM_AJUSTE(
        1, oPRINT.COLESQ,
        {"Período selecionado...............: " + DTOC(period.from) + " a " + DTOC(period.to),
         "Ano Calendário....................: " + year,
         "Código do Cliente/Fornecedor......: " + (codes.isEmpty() ? "Não informado" : codes),
         "CNPJ Selecionado..................: Não informado"});
    oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Totais obtidos no processamento");
    printCounts(oPRINT);
}
