#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"
#include "utilities/browse/table_browses.h"

namespace {

Table& entryLog = DMCTGERAL.TBCONTBLOG;
Table& handedOver = DMCTGERAL.TBCONTBINT;

// Batch and line: "  12- 27".
QString entryKey(const QString& key) {
    return SUBSTRF(key, 1, 4) + "-" + SUBSTRF(key, 5, 3);
}

// The file keeps it as yymmdd.
QString dayOfEntry() {
    return TznOBRVCL::DtoBRANCO(TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, handedOver.text("DATALAN")));
}

class EntryView : public RecordView {
  protected:
    using RecordView::RecordView;
    QWidget& account(const char* column) {
        return shown(column, CONTBPLA_PESQNOME(m_record.text(column)), 50);
    }
    void addHistory(TcadCTGERAL kind) {
        ListBox& history = adopt(*new ListBox(KTAMANHOdoHISTORICO, 5), "LBXHISTORICO");
        history.setLines(CONTBH00_LEITEM(kind, m_record));
        body().group("Histórico do Lançamento").add(history);
    }
};

struct TFRMCONTBLOGMOSTRA : EntryView {
    TFRMCONTBLOGMOSTRA() : EntryView(entryLog) {
        setWindowTitle("Consulta Arquivo de LOG da Integração Contábil");
        Panel page = body();
        page.row("Código Sistema", value("CODSISTEMA"), "Chave do Sistema", value("CHAVESIST"));
        page.row("Laçto Contábil", shown("CHAGERLAN", entryKey(m_record.text("CHAGERLAN"))), "Data contábil",
                 value("DATLANINT"), "Valor", amount("VALLANLOG"));
        page.row("Conta Débito", account("CONTADEB"));
        page.row("Conta Crédito", account("CONTACRE"));
        page.row("Centro de Custo Débito", value("CENCUSDEB"), "Centro de Custo Crédito", value("CENCUSCRE"));
        addHistory(cadCONTBLOG);
        page.row("Registro", recordPlace());
    }
};

struct TFRMCONTBLXXMOSTRA : EntryView {
    TFRMCONTBLXXMOSTRA() : EntryView(handedOver) {
        setWindowTitle("Consulta " + OBTENCAOdoNOMEdoARQUIVO(m_record));
        const QString key = m_record.text("CHAVELAN");
        Panel page = body();
        page.row("Lote", shown("LOTE", key.left(4).trimmed(), 4), "Linha",
                 shown("LINHA", key.mid(4).trimmed(), 3), "Data contábil", shown("DATALAN", dayOfEntry(), 10),
                 "Valor do Lançamento", amount("VALORLAN", "@E 99,999,999,999.99"));
        page.row("Tipo de Lacto",
                 decoded("TIPLANCON", TznADM::ADM_TRTIPOLANxxx, trtplrecCODIGOtoTEXTOCOMPLETO),
                 "Origem:", shown("ORIGEMLAN", ITC_TRORIGEMLAN(m_record.text("ORIGEMLAN"))));
        page.row("Conta de Débito", account("CONTAD"), "C. Custo", costCentre("CODCENDEB"));
        page.row("Conta de Crédito", account("CONTAC"), "C. Custo", costCentre("CODCENCRE"));
        addHistory(cadCONTBINT);
        page.row(
            "Uso Exclusivo do cliente",
            shown("EXCLUSIVO", CONTBH00_LEEXCLUSIVO(key, m_record.text("DATALAN")), KTAMANHOdoHISTORICO));
        page.row("Incluido em - Por:", stamp("DATAINC", "QUEMINC"),
                 "Alterado em - Por:", stamp("DATAALT", "QUEMALT"));
        page.row("Registro", recordPlace());
    }

    QWidget& costCentre(const char* column) {
        return shown(column, CONTBCEN.table.isOpen() ? CONTBCEN.PESQNOME(m_record.text(column)) : QString(),
                     20);
    }
};

}  // namespace

void CONTBLOG_CONSULTA() {
    REGISTRA("=1=>CONTBLOG_CONSULTA");
    CSEXECUTA({.table = entryLog,
               .criteria = {{"Código do Sistema", "CODSISTEMA"},
                            {"Chave do Lançamento", "CHAGERLAN"},
                            {"Chave do Sistema", "CHAVESIST"},
                            {"Conta de Débito", "CONTADEB"},
                            {"Conta de Crédito", "CONTACRE"},
                            {"Centro de Custo Débito", "CENCUSDEB"},
                            {"Centro de Custo Crédito", "CENCUSCRE"},
                            {"Data Contábil", "DATLANINT"},
                            {"Histórico do Lançamento", "HISTORLAN"},
                            {"Valor do Lançamento", "VALLANLOG"}},
               .columns = {{"Sist.", "CODSISTEMA", 35},
                           {"Chave Sistema", "CHAVESIST", 220},
                           {"Data contábil", "DATLANINT", 100},
                           {"Conta Débito", "CONTADEB", 170},
                           {"Conta Crédito", "CONTACRE", 170},
                           {"Valor Laçto", "VALLANLOG", 100}},
               .PROC_ONCLICK = [] { TFRMCONTBLOGMOSTRA().exec(); },
               .relatedTables = {&DMCTGERAL.TBCONTBH00, &DMCTGERAL.TBCONTBPLA}});
}

void CONTBLXX_CONSULTA() {
    REGISTRA("=1=>CONTBLXX_CONSULTA");
    CSEXECUTA(
        {.table = handedOver,
         .criteria = {{"Número do Lote", "SUBSTR( CHAVELAN, 01, 4 )"},
                      {"Número da Linha", "SUBSTR( CHAVELAN, 5, 3 )"},
                      {"Centro de Custo - Débito", "CODCENDEB"},
                      {"Centro de Custo - Crédito", "CODCENCRE"},
                      {"Conta de Débito", "CONTAD"},
                      {"Conta de Crédito", "CONTAC"},
                      {"Data contábil", "DATALAN"},
                      {"Histórico do Lançamento", "HISTLAN"},
                      {"Tipo de Lançamento", "TIPLANCON"},
                      {"Valor do Lançamento (R$)", "VALORLAN"}},
         .columns = {{"Laçto", "CHAVELAN", 70, [](GridCell& cell) { cell.text = entryKey(cell.text); }},
                     {"Data contábil", "DATALAN", 100, [](GridCell& cell) { cell.text = dayOfEntry(); }},
                     {"Debita", "CONTAD", 120},
                     {"Cc.D.", "CODCENDEB", 55},
                     {"Credita", "CONTAC", 120},
                     {"Cc.C.", "CODCENCRE", 55},
                     {"Valor Laçto", "VALORLAN", 100}},
         .PROC_ONCLICK = [] { TFRMCONTBLXXMOSTRA().exec(); },
         .relatedTables = {&DMCTGERAL.TBCONTBH00, &DMCTGERAL.TBCONTBPLA, &CONTBCEN.table}});
}
