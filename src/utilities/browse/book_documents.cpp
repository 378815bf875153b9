#include "utilities/browse/book_documents.h"

#include "fiscal_books/books/month_book.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/number_cell.h"
#include "framework/ui/query_form.h"

namespace {

Table& documents = DMLIVROS.TBLIVRODOC;

const QString kEmptyMonth = "NÃO EXISTEM DADOS NO ARQUIVO PARA CONSULTA.";

class MonthInView {
  public:
    // A month that is not available is shown, and the one before stays in view.
    bool show(int month) {
        if (m_book.emplace(month, msgSEM_MENSAGEM)) {
            m_month = month;
            return true;
        }
        const QString reason = KMENS_GERAL;
        if (m_month != 0) m_book.emplace(m_month, msgSEM_MENSAGEM);
        return APRESENTA_KMENS(reason);
    }

    // The window does not open on a month without documents: the user may name another.
    bool showFirst() {
        int month = prLIV_MESemLANCAMENTO().left(2).toInt();
        if (month == 0) month = znGERAL.DATADIA.month();
        while (!show(month) ||
               VERIFICAseARQUIVOestaVAZIO(documents,
                                          "NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A CONSULTA SOLICITADA.")) {
            const auto chosen = INFORMA_QUAL_MESemCONSULTA();
            if (!chosen) return false;
            month = chosen->toInt();
        }
        return true;
    }

    QString LIVRODOC_CONSMUDAMES() {
        REGISTRA("LIVRODOC_CONSMUDAMES");
        const auto month = INFORMA_QUAL_MESemCONSULTA();
        if (!month || !show(month->toInt())) return {};
        VERIFICAseARQUIVOestaVAZIO(documents, kEmptyMonth);
        return QString("Consulta de Documentos Fiscais - Mês Referência %1 - Registros: %2")
            .arg(TznOBRVCL::INTtoSTR_ZEROS(m_month, 2))
            .arg(documents.count());
    }

  private:
    std::optional<TabrfecLIVRODOC> m_book;
    int m_month = 0;
};

}  // namespace

void LIVRODOC_CONSULTA() {
    REGISTRA("=1=>LIVRODOC_CONSULTA");
    MonthInView month;
    if (!month.showFirst()) return;
    CSEXECUTA({.table = documents,
               .criteria = {{"Número do Documento Fiscal", "NUMNOTADOC"},
                            {"Código do Cliente/Fornecedor", "CLIFORDOC"},
                            {"Código Fiscal Operação", "CODFISDOC"},
                            {"Data Contábil", "DATCONTDOC"},
                            {"Data da Emissão", "DATAEMIDOC"},
                            {"Data da Inclusão", "DATAINC"},
                            {"Alíquota - ICMS", "ALIQICMDOC"},
                            {"Valor imposto - ICMS (R$)", "VALICMDOC"},
                            {"Alíquota - IPI", "ALIQIPIDOC"},
                            {"Valor imposto - IPI (R$)", "VALIPIDOC"},
                            {"Alíquota - ISS", "ALIQISSDOC"},
                            {"Valor imposto - ISS (R$)", "VALISSDOC"},
                            {"Tipo de Documento [E/S]", "TIPONFDOC"},
                            {"Valor imposto - Subst.Trib.(R$)", "VALSTRDOC"},
                            {"Valor Total da Nota", "VALCONTDOC"},
                            {"Troca de Mês", "TROCA_MES", csTROCA_MES}},
               .columns = {{"Documento", "NUMNOTADOC", 125},
                           {"Data Contábil", "DATCONTDOC", 100},
                           {"C.F.O.P.", "CODFISDOC", 125},
                           {"Valor Total Nota", "VALCONTDOC", 125,
                            inPicture(documents, "VALCONTDOC", "@T 99,999,999,999.99")},
                           {"Cli/For", "CLIFORDOC", 100},
                           {"Tipo", "TIPONFDOC", 55}},
               .PROC_ONCLICK = LIVRODOC_MOSTRA,
               .PROC_TROCA_MES = [&] { return month.LIVRODOC_CONSMUDAMES(); },
               .relatedTables = {&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMLIVROS.TBLIVROFIS}});
}
