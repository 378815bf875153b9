#include "orders/integration/regeneration.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/entries/integration_file.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/reports/count_lines.h"
#include "framework/reports/text_report.h"
#include "framework/state/other_modules.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "orders/order_scan.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"

namespace {

class TFRMPFATGERALACTOCONTABIL : public Form {
  public:
    TFRMPFATGERALACTOCONTABIL() {
        setWindowTitle("Parâmetros para Geração de Lançamentos para a Contabilidade");
        body().group("Data emissão da Nota").row("Inicial", TXTDATCONTPEDINI, "Final", TXTDATCONTPEDFIN);
        setMandatory(TXTDATCONTPEDINI);
    }
    QDate firstDay() const { return TXTDATCONTPEDINI.ASDATETIME(); }
    QDate lastDay() const { return TXTDATCONTPEDFIN.ASDATETIME(); }

  private:
    QString PFATLACTO_MANUT_KMENS() {
        if (!firstDay().isValid()) return "DATA DA EMISSÃO DA NOTA FISCAL NÃO FOI INFORMADA.";
        if (ALINHA_INTERVALO_DATA(TXTDATCONTPEDINI, TXTDATCONTPEDFIN))
            return "DATA DA EMISSÃO DA NOTA FISCAL INICIAL MAIOR QUE DATA FINAL.";
        return {};
    }
    bool confirm() override {
        if (APRESENTA_KMENS(PFATLACTO_MANUT_KMENS())) return true;
        showField(TXTDATCONTPEDINI);
        return false;
    }
    CONTROL(TZNGETDATA, TXTDATCONTPEDINI);
    CONTROL(TZNGETDATA, TXTDATCONTPEDFIN);
};

struct Counts {
    int KPEDPESQUISADOS = 0, KNAOEMITIDOS = 0, KFORAdoPERIODO = 0, KNAOCLASSIFICADOS = 0, KCONTABILIZADAS = 0;
};

const Printout kReport{
    .title = "FATURAMENTO - GERAÇÃO DE LANÇAMENTOS PARA A CONTABILIDADE",
    .width = 130,
    .explanation = {"   Esta função irá possibilitar a recriação de lançamentos Contábeis",
                    "que já foram gerados anteriormente por este sistema, quando da emissão",
                    "de Notas Fiscais, mas que por qualquer motivo não foram utilizados, na",
                    "integração do Sistema Contábil.",
                    "   Para a recriação deverá ser fornecido abaixo, um intervalo de datas",
                    "da emissão das NFs, que não foram aproveitados os Lançamentos",
                    "automáticos da integração.",
                    "   Dependendo do período solicitado será utilizado também o Cadastro",
                    "Histórico, além do Cadastro principal."}};

// One that was billed within a contract's note has its values there, and was never handed over.
bool isWithinNote(const Table& order, const QList<TKTBLACTOCONTABIL>& logged) {
    return order.text("EMITENFPED") == "M" &&
           std::ranges::all_of(logged, &QString::isEmpty, &TKTBLACTOCONTABIL::PL1_CHAVEGER);
}

// Another station may have cancelled the note since the walk has read it, or be about to.
bool handOver(Table& order, Counts& counts) {
    ChangeGroup changes;
    if (!holdRecord(order)) return false;
    const int number = order.integer("NUMEROPED");
    const auto logged = LMAX_CONTBLOG_LEITEM(lanFATURAMENTO, CHAVEdoPEDIDO(number));
    const bool isIssued = order.text("SITUAPED") == "S" && !isWithinNote(order, logged);
    if (isIssued && !CONTABILIZA_NOTA_EMITIDA(number, order.date("DATCONTPED"),
                                              order.text("NUMNFPED").trimmed(), msgSEM_MENSAGEM)) {
        tellAfterwards(KMENS_GERAL);
        return false;
    }
    ++(!isIssued          ? counts.KNAOEMITIDOS
       : logged.isEmpty() ? counts.KNAOCLASSIFICADOS
                          : counts.KCONTABILIZADAS);
    changes.commit();
    return true;
}

// Nothing when it has failed, which was shown.
std::optional<Counts> regenerate(const QDate& firstDay, const QDate& lastDay) {
    const QuietlyOpenTables tables({&DMCTGERAL.TBCONTBLOG, &DMCTGERAL.TBCONTBH00, &DMCTGERAL.TBCONTBINT});
    if (!tables) APRESENTA_KMENS(KMENS_GERAL);
    OrdersOfPeriod orders(firstDay, {"DATCONTPED", firstDay, lastDay});
    if (!tables || orders.isStopped) return {};
    orders.canStop = false;  // the former entries are cleared already
    Counts counts;
    while (orders.ARQNEXT()) {
        Table& order = *orders.oARQparaSKIPGERAL;
        if (order.text("SITUAPED") != "S")
            ++counts.KNAOEMITIDOS;
        else if (!handOver(order, counts))
            return {};
    }
    const auto isIssued = [](const OrderStage& order) { return order.SITUAPED == "S"; };
    counts.KPEDPESQUISADOS = orders.all();
    counts.KNAOEMITIDOS += orders.ofOtherDays(std::not_fn(isIssued));
    counts.KFORAdoPERIODO = orders.ofOtherDays(isIssued);
    return counts;
}

void IMPRIME_TOTAISdoPROCESSAMENTO(TznPRINT& print, const Counts& counts) {
    print.CABEC_TOTAISdoPROCESSAMENTO(19, ideempNAO_IDENTIFICA_EMPRESA);
    printCounts(print,
                {{2, "Total de Pedidos Pesquisados....: ", counts.KPEDPESQUISADOS},
                 {2, "Total de Pedidos Desprezados....: ", counts.KPEDPESQUISADOS - counts.KCONTABILIZADAS},
                 {1, "   - Pedidos Não Emitidos.......: ", counts.KNAOEMITIDOS},
                 {1, "   - Pedidos Fora do Período....: ", counts.KFORAdoPERIODO},
                 {1, "   - Pedidos Não Classificados..: ", counts.KNAOCLASSIFICADOS},
                 {2, "Total de Pedidos Considerados...: ", counts.KCONTABILIZADAS}});
}

bool isGeneratedHere() {
    return CONTABILIDADEehLOCAL() ||
           APRESENTA_KMENS(
               "A INTEGRAÇÃO COM A CONTABILIDADE É REMOTA. OS LANÇAMENTOS NÃO SÃO GERADOS NESTE EQUIPAMENTO.\r\n"
               "NÃO PODE EXECUTAR A OPÇÃO SOLICITADA.");
}

}  // namespace

void PFAT_GERALACTOCONTABIL() {
    REGISTRA("=1=>PFAT_GERALACTOCONTABIL");
    if (!TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL) || !isGeneratedHere()) return;
    TznPRINT print;
    print.run(kReport, [&] {
        TFRMPFATGERALACTOCONTABIL period;
        // Nothing is cleared for a user who may still give up.
        if (!period.exec() || !ITC_LIMPAINTEGRACAO(oriCHAMADA_INTERNA, period.firstDay(), period.lastDay()))
            return false;
        const std::optional<Counts> counts = regenerate(period.firstDay(), period.lastDay());
        if (!counts) return false;
        print.TITESQ_MONTA_GERAL("Data da emissão", period.firstDay(), period.lastDay());
        IMPRIME_TOTAISdoPROCESSAMENTO(print, *counts);
        return true;
    });
}
