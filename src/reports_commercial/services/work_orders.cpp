#include "framework/reports/report.h"
#include "framework/text/numbers.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"
#include "orders/work_orders/work_order.h"
#include "reports_commercial/services/service_listings.h"

namespace {

Table& orders = DMFATURA.TBFATURors;
constexpr const char* kAmount = "@E 999,999,999.99";

// Selects by one of the order's dates, by technician and by customer.
struct WorkOrderListing : Report {
    WorkOrderListing(const ReportDescription& description, const RangeTexts& days)
        : Report(description), period(dates(days)) {}

    DateRange& period;
    TextRange& technicians = codes(
        {"CODTECSER", "Código do Técnico", "CÓDIGO DO TÉCNICO INICIAL MAIOR QUE CÓDIGO FINAL.", "Técnico"},
        FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLIORS"), CONTACLI);
    Totals totals;

    static Tables tables() { return {&CONTACLI.table, &DMFATURA.TBFATUROPE, &orders, &FATURVEN.table}; }

    bool isInRanges(const char* day) const {
        return period.contains(orders.date(day)) && customers.contains(orders.text("CODCLI")) &&
               technicians.contains(orders.text("CODTECSER"));
    }

    // The first line goes on in the current one, followed by `after`; the others stand below it.
    void printText(int gap, TextType type, const char* count, const QString& after = {}) {
        const QStringList lines =
            FATUROPE_LEITEM({orders.integer("NUMORDSER"), type}, orders.integer(count), 1);
        const int column = oPRINT.COLATU + gap;
        oPRINT.COLUNA(gap, lines.first(), kTextLineLength).COLUNA(1, after);
        for (const QString& line : lines.mid(1)) oPRINT.CHARcomCABEC(1, column, line);
    }
};

struct TFRMRELPOSICAOdasORDENSSERVICOS : WorkOrderListing {
    TFRMRELPOSICAOdasORDENSSERVICOS()
        : WorkOrderListing(
              {.routine = "REL_POSICAOdasORDENSSERVICOS",
               .title = "POSIÇÃO DAS ORDENS DE SERVIÇOS",
               .caption = "Parâmetros para a Posição das Ordens de Serviços",
               .width = 133,
               .explanation = {"   Esta função irá emitir uma Listagem contendo as Ordens de Serviços",
                               "cadastradas, de acordo com o Status de cada uma delas, selecionado",
                               "pelo usuário.",
                               "   Poderá haver seleção por período em relação a data da solicitação",
                               "da mesma."},
               .waitMessage = "Aguarde. Emitindo a Listagem das OSs cadastradas...",
               .headings =
                   {"        Código do      Solicitação                  Nome do",
                    " O.S.    Cliente      Data     Hora  Valor da O.S. Solicitante          Serviço solicitado                       Situação da O.S.",
                    "------  -------       ----     ----  ------------- -----------          ------------------                       ----------------"},
               .tables = tables()},
              rangeOfDays("DATASOLORS", "Data da Solicitação", "Data da solicitação")) {
        connect(&all, &QCheckBox::clicked, this, [this] {
            for (const auto& [letter, box] : situations) box->setChecked(true);
        });
    }

    QCheckBox* situation(const char* name, const QString& caption, bool isChecked = false) {
        return &option(name, caption, isChecked, "Situação da O.S.");
    }
    const QList<std::pair<QString, QCheckBox*>> situations{
        {"A", situation("CHKABERTA", "Aberta", true)},
        {"P", situation("CHKAGUARDANDOPECA", "Aguardando peça")},
        {"O", situation("CHKORCAMENTO", "Orçamento")},
        {"L", situation("CHKLABORATORIO", "Laboratório")},
        {"C", situation("CHKCONCLUIDA", "Concluída")}};
    QCheckBox& all = *situation("CHKTODASasACIMA", "Todas as acima");

    void list() override {
        showSelection(period, technicians, customers);
        QStringList wanted;
        for (const auto& [letter, box] : situations)
            if (box->isChecked()) wanted << letter;
        oPRINT.TITESQ_MONTA_SITUACAO(wanted.size() == situations.size(), "Todas");
        for (const auto& [letter, box] : situations)
            oPRINT.TITESQ_MONTA_SITUACAO(box->isChecked(), box->text());

        forEach(orders, [&] {
            const QString letter = orders.text("SITORDSER");
            if (!wanted.contains(letter) || !isInRanges("DATASOL")) return;
            oPRINT.LINHA(1)
                .COLUNA(0, orders.number("NUMORDSER"), "@E 999999")
                .COLUNA(2, orders.text("CODCLI"), 10)
                .COLUNA(1, orders.date("DATASOL"))
                .COLUNA(1, orders.text("HORASOL"), 5)
                .COLUNA(1, orders.number("VALOROS"), kAmount)
                .COLUNA(1, orders.text("NOMESOL"), 20);
            printText(1, opeORS_DEFEITO_INFORMADO, "TOTHISSOL", ORS_TRSITORDSER.textOf(letter));
            totals.add({orders.number("VALOROS")});
        });
        oPRINT.LINHA(2)
            .COLUNA(0, "Total de O.Ss listadas: " + TRANSF(totals.count, "@E 9999,999"))
            .COLUNA(4, totals[0], kAmount);
    }
};

struct TFRMRELOSBAIXADAS : WorkOrderListing {
    TFRMRELOSBAIXADAS()
        : WorkOrderListing(
              {.routine = "REL_OSBAIXADAS",
               .title = "LISTAGEM DAS ORDENS DE SERVIÇOS BAIXADAS",
               .caption = "Parâmetros para listagem das OSs baixadas",
               .width = 125,
               .explanation = {"   Esta função irá emitir uma Listagem contendo todas as Ordens",
                               "de Serviços já baixadas no sistema.",
                               "   Poderá haver seleção por período em relação a data da baixa,",
                               "por cliente, ou por técnico."},
               .waitMessage = "Aguarde. Emitindo a Listagem das OSS Baixadas...",
               .headings =
                   {"No. da       Solicitação       Dados da visita        Data da",
                    " O.S.       Data     Hora   Data    Inicio Término     Baixa     Valor da O.S.  Serviço executado",
                    "------      ----     ----   ----    ------ -------     -----     -------------  -----------------"},
               .tables = tables()},
              {"DATABAIV", "Data da Baixa", "DATA DA BAIXA INICIAL MAIOR QUE DATA FINAL.", "Data baixa"}) {}

    void list() override {
        showSelection(period, customers, technicians);
        forEach(orders, [&] {
            if (orders.text("SITORDSER") != "C" || !isInRanges("DATABAIV")) return;
            oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ,
                                  "Cliente: " + CONTACLI.PESQNOME(orders.text("CODCLI")) +
                                      " / Técnico: " + FATURVEN.PESQNOME(orders.text("CODTECSER")));
            oPRINT.LINHA(1)
                .COLUNA(0, orders.number("NUMORDSER"), "@E 999999")
                .COLUNA(3, orders.date("DATASOL"))
                .COLUNA(1, orders.text("HORASOL"), 5)
                .COLUNA(2, orders.date("DATAVIS"))
                .COLUNA(1, orders.text("HORAINIC"), 5)
                .COLUNA(2, orders.text("HORATERM"), 5)
                .COLUNA(2, orders.date("DATABAIV"))
                .COLUNA(2, orders.number("VALOROS"), kAmount);
            printText(2, opeORS_SERVICO_EXECUTADO, "TOTHISEXE");
            totals.add({orders.number("VALOROS")});
        });
        oPRINT.LINHA(2)
            .COLUNA(25, "Total de O.Ss Baixadas: " + TRANSF(totals.count, "@E 9,999,999"))
            .COLUNA(6, totals[0], kAmount);
    }
};

}  // namespace

void REL_POSICAOdasORDENSSERVICOS() {
    TFRMRELPOSICAOdasORDENSSERVICOS().run();
}

void REL_OSBAIXADAS() {
    TFRMRELOSBAIXADAS().run();
}
