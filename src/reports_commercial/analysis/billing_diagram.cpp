#include "finance/registers/bank_accounts.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/ranges.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/analysis/diagram_series.h"

using namespace TznOBRVCL;

namespace {

constexpr const char* kSection = "GRAFICO_FATURA";

enum Grouping { ByMonth, ByCustomer, BySalesman, ByState, ByArea };
constexpr const char* kTitles[] = {"Faturamento por Período", "Faturamento por Cliente",
                                   "Faturamento por Vendedor", "Faturamento por Estado",
                                   "Faturamento por Área"};

struct TFRMGRAFICOFATURAMENTO : SelectionForm {
    TFRMGRAFICOFATURAMENTO() : SelectionForm("Parâmetros para Gráfico de faturamento") {
        for (const auto& [key, edit] : rememberedDays)
            edit->SetASDATETIME(QDate::fromString(oiniFATURA.LEITURA_INI(kSection, key), "dd/MM/yyyy"));
    }

    DateRange& period = dates(rangeOfIssueDays({}));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& cfops = codes(rangeOfCfops("CODFIS"), LIVROFIS);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    RadioGroup& RADGRAFICOPOR = choice("RADGRAFICOPOR", "Apresenta gráfico por...",
                                       {"Data de emissão", "Código do Cliente", "Código do Vendedor",
                                        "Estado do Cliente", "Código de Área"});

    TiniTRATA oiniFATURA{iniFATURAINI};
    const std::pair<const char*, TZNGETDATA*> rememberedDays[2] = {
        {"DATAINICIAL", static_cast<TZNGETDATA*>(&period.first)},
        {"DATAFINAL", static_cast<TZNGETDATA*>(&period.last)}};

    // Leaves the customers on the note's.
    bool isSelected(const Table& note) const {
        return isOfAccount(note, TXTCODCCCPED) && salesmen.contains(note.text("CODVENPED")) &&
               customers.contains(note.text("CODCLIPED")) &&
               (note.isEmpty("CODFISPED1") || cfops.contains(billedCfopOf(note))) &&
               CONTACLI.seek({note.text("CODCLIPED")});
    }

    QString keyOf(const Table& note) const {
        switch (RADGRAFICOPOR.index()) {
            case ByMonth:
                return DTOC(note.date("DATCONTPED"));
            case ByCustomer:
                return note.text("CODCLIPED");
            case BySalesman:
                return note.text("CODVENPED");
            case ByState:
                return CONTACLI.table.text("ESTADOCLI");
            default:
                return CONTACLI.table.text("CODARECLI");
        }
    }

    void showDiagram() {
        for (const auto& [key, edit] : rememberedDays)
            if (!oiniFATURA.GRAVACAO_INI(kSection, key, edit->ASDATETIME().toString("dd/MM/yyyy"))) break;

        TgrfGRAFICOS ogrfGRAFICO(1);
        ogrfGRAFICO.KFORMTITULO = "Gráfico do Total de Faturamento";
        ogrfGRAFICO.KVALORLIMITE = 9'999'999;
        QString title = kTitles[RADGRAFICOPOR.index()];
        if (RADGRAFICOPOR.index() != ByMonth) {
            ogrfGRAFICO.KTIPOdaSERIE = tipserSTRING;
            ogrfGRAFICO.KLIMITECOLUNAS = 12;
            title += " - " + MONTA_TEXTO("Período", period.from, period.to);
        }
        ogrfGRAFICO.ATUALIZA_TITULOdaSERIE(numseriePRIMEIRA, title);
        BilledNotes notes(period, {within("CODCLIPED", customers)});
        while (notes.ARQNEXT())
            if (const Table& note = *notes.oARQparaSKIPGERAL; isSelected(note))
                ogrfGRAFICO.MONTA_SERIES(numseriePRIMEIRA, keyOf(note), soldTotalOf(note));
        if (!notes.isStopped) ogrfGRAFICO.APRESENTA_GRAFICO();
    }
};

}  // namespace

void GRAFICO_FATURAMENTO() {
    REGISTRA("=1=>GRAFICO_FATURAMENTO");
    const OpenTables tables(CONTACLI.table, {&DMFATURA.TBFATURPEM});
    if (!tables) return;
    TFRMGRAFICOFATURAMENTO form;
    if (form.exec() == QDialog::Accepted) form.showDiagram();
}
