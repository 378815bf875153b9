#include <deque>
#include <unordered_map>

#include "finance/registers/apportionment_codes.h"
#include "finance/registers/bank_accounts.h"
#include "finance/windows/apportionment_ranges.h"
#include "framework/codes/dates.h"
#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_stages.h"
#include "orders/usual_ranges.h"
#include "parties/administrators.h"
#include "parties/places/states_register.h"
#include "reports_commercial/analysis/abc_classification.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/billed_sales.h"

namespace {

constexpr const char *kSection = "CLASSIFICACAOABC", *kTotal = "@E 99,999,999.99";
constexpr int kMonthsInALine = 6, kMonthsColumn = 11, kTotalsColumn = 90;

struct Totaliser {
    const char* choice;
    AbcTotaliser kind;
    const char* column;               // of the customer; null: the note's salesman
    const Register* names = nullptr;  // null: a row is named after its first customer
    bool fallsBackOnCustomer = false;
};
const Totaliser kTotalisers[] = {
    {"Código do cliente (analítico)", AbcTotaliser::Customer, "CODIGOCLI"},
    {"Grupo de Clientes", AbcTotaliser::CustomerGroup, "GRUPOCLI", nullptr, true},
    {"CNAEconômica", AbcTotaliser::Activity, "ATIECONCLI"},
    {"Vendedor", AbcTotaliser::Salesman, nullptr, &FATURVEN},
    {"Estado", AbcTotaliser::State, "ESTADOCLI", &LIVROEST},
    {"Código de Área", AbcTotaliser::Area, "CODARECLI"},
    {"Código da Administradora", AbcTotaliser::Administrator, "CODADMCLI", &CONTAADM}};

QStringList totaliserChoices() {
    QStringList choices;
    for (const Totaliser& totaliser : kTotalisers) choices << totaliser.choice;
    return choices;
}

struct Buyer {
    void lookUp(const Totaliser& by) {
        exists = CONTACLI.seek({code});
        if (!exists) return;
        if (by.column) key = CONTACLI.table.text(by.column);
        if (key.isEmpty() && by.fallsBackOnCustomer) key = code;
        name = IDENTIFICA_NOMEdeFANTASIAdoCLIENTE();
    }

    QString code, key = {}, name = {};
    bool exists = false;
};

struct Sale {
    const Buyer* buyer;
    QString salesman;
    double value;
    QDate day;
};

struct TFRMRELCLASABCFATURAMENTO : Report {
    TFRMRELCLASABCFATURAMENTO()
        : Report({.routine = "REL_CLASABCFATURAMENTO",
                  .title = "CLASSIFICAÇÃO A B C DE VENDAS",
                  .caption = "Parâmetros para Relatório de Classificação A B C de vendas",
                  .width = 132,
                  .explanation = {"   Esta função irá emitir um Relatório Classificando as Vendas,",
                                  "no período selecionado para o processamento, por um dos critérios",
                                  "de totalização disponíveis na tela de opções, em seguida.",
                                  "   As Notas que eventualmente foram canceladas, não serão aqui",
                                  "consideradas. Pedidos cadastrados com codificação fiscal que não",
                                  "seja Base de Faturamento, também não serão considerados.",
                                  "   Para efeito de totalização, deverá ser informado um período de no",
                                  "máximo 12 meses, a ser selecionado a partir da data da emissão da",
                                  "nota fiscal. Será considerado o Valor Total da Nota.",
                                  "   Dependendo do período solicitado será utilizado também o Cadastro",
                                  "Histórico, além do Cadastro principal."},
                  .waitMessage = "Aguarde. Imprimindo a listagem da Classificação ABC...",
                  .tables = salesTables() << &CONTACLI.table << &CONTAADM.table << &LIVROEST.table}) {
        for (QLineEdit* edit : {&TXTCODTCCPEDINI, &TXTCODTCCPEDFIN}) CONTATCC.offerIn(*this, *edit);
    }

    MonthRange& period = months({"MESABC", "Data emissão da nota [ máximo de 12 meses ]", {}, "Período"});
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    RadioGroup& RADTOTALIZAPOR = choice("RADTOTALIZAPOR", "Totalização por...", totaliserChoices());
    CONTROL(TZNGETINTEGER, TXTCLASSA, 2);
    CONTROL(TZNGETINTEGER, TXTCLASSB, 2);
    CONTROL(TZNGETINTEGER, TXTCLASSC, 2);
    CONTROL(TznGETCODIGO, TXTCODTCCPEDINI, tpediApropriacao);
    CONTROL(TznGETCODIGO, TXTCODTCCPEDFIN, tpediApropriacao);

    TCLASABCGERAL oCLASABCGERAL;
    ApportionmentRanges apportionments;
    TiniTRATA oiniFATURA{iniFATURAINI};
    int KTOTregLIDOS = 0, KTOTregCONSIDERADOS = 0;

    void layOutRest(Panel page) override {
        setMandatory(period.first);
        page.group("Classificação ABC").row("% de A", TXTCLASSA, "% de B", TXTCLASSB, "% de C", TXTCLASSC);
        page.group("Código da Apropriação").row("Inicial", TXTCODTCCPEDINI, "Final", TXTCODTCCPEDFIN);
    }

    bool prepare() override {
        const QString shares = oiniFATURA.LEITURA_INI(kSection, "PERCENTUAIS", "7020100"),
                      lastPeriod = oiniFATURA.LEITURA_INI(kSection, "PERIODO");
        TXTCLASSA.SetASINTEGER(shares.mid(0, 2).toInt());
        TXTCLASSB.SetASINTEGER(shares.mid(2, 2).toInt());
        TXTCLASSC.SetASINTEGER(shares.mid(4, 2).toInt());
        RADTOTALIZAPOR.setIndex(std::min(shares.mid(6, 1).toInt(), int(std::size(kTotalisers)) - 1));
        period.first.setText(lastPeriod.mid(0, 7).trimmed());
        period.last.setText(lastPeriod.mid(7, 7).trimmed());
        return true;
    }

    void rememberChoices() {
        const QString shares =
            QString::asprintf("%02d%02d%02d%d", TXTCLASSA.ASINTEGER(), TXTCLASSB.ASINTEGER(),
                              TXTCLASSC.ASINTEGER(), RADTOTALIZAPOR.index());
        if (oiniFATURA.GRAVACAO_INI(kSection, "PERCENTUAIS", shares))
            oiniFATURA.GRAVACAO_INI(kSection, "PERIODO",
                                    period.from.toString("MM/yyyy") + period.to.toString("MM/yyyy"));
    }

    // A month without its whole year would count as none.
    bool confirm() override {
        const auto typed = [](const QLineEdit& month) {
            return static_cast<const TZNGETMES&>(month).ASSTRING();
        };
        return TznDATAS::CONSISTE_INTERVALO_MESES(typed(period.first), typed(period.last), {}, {},
                                                  tpinfOPCIONAL, msgSEM_MENSAGEM)
                   ? Report::confirm()
                   : refuse(period.first, KMENS_GERAL);
    }

    bool checkSelection() override {
        if (!apportionments.ALINHA_INTERVALO_CODTCC_EDITADO(TXTCODTCCPEDINI, TXTCODTCCPEDFIN))
            return refuse(TXTCODTCCPEDINI, "CÓDIGO DA APROPRIAÇÃO INICIAL MAIOR QUE CÓDIGO FINAL.");
        oCLASABCGERAL.KDATAREFINI = static_cast<TZNGETMES&>(period.first).isBlank() ? QDate() : period.from;
        oCLASABCGERAL.KDATAREFFIN = period.to;
        oCLASABCGERAL.KPERCCLASSA = TXTCLASSA.ASINTEGER();
        oCLASABCGERAL.KPERCCLASSB = TXTCLASSB.ASINTEGER();
        oCLASABCGERAL.KPERCCLASSC = TXTCLASSC.ASINTEGER();
        if (const QString fault = oCLASABCGERAL.ABC_MANUT_KMENS(); !fault.isEmpty())
            return refuse(period.first, fault);
        rememberChoices();
        return true;
    }

    bool isSelected(const Table& note) const {
        return apportionments.SELECIONA_CODTCCnoINTERVALO(note.text("CODTCCPED")) &&
               salesmen.contains(note.text("CODVENPED")) && isOfAccount(note, TXTCODCCCPED);
    }

    // Each customer is read once, in the order of the codes, which is far quicker than following the notes.
    // False: it was stopped.
    bool addSales(const Totaliser& by) {
        std::unordered_map<QString, Buyer> buyers;
        std::vector<Buyer*> byCode;
        std::deque<Sale> sales;
        BilledNotes notes(period);
        const bool isRead = forEach(notes, [&](const Table& note) {
            if (!isSelected(note)) return;
            const QString code = note.text("CODCLIPED");
            const auto [place, isNew] = buyers.try_emplace(code, Buyer{code});
            if (isNew) byCode.push_back(&place->second);
            sales.push_back({&place->second, by.column ? QString() : note.text("CODVENPED"),
                             soldTotalOf(note), note.date("DATCONTPED")});
        });
        if (!isRead) return false;
        KTOTregLIDOS = notes.all();
        std::ranges::sort(byCode, {}, &Buyer::code);
        if (!forEach(byCode, [&](Buyer* buyer) { buyer->lookUp(by); }) || wasStopped()) return false;
        return forEach(sales, [&](const Sale& sale) { add(sale, by); }) && !wasStopped();
    }

    void add(const Sale& sale, const Totaliser& by) {
        if (!sale.buyer->exists) return;
        const QString& key = by.column ? sale.buyer->key : sale.salesman;
        const QString name =
            by.names && !key.isEmpty() ? by.names->PESQNOME(key, sdaSEM_CODIGO) : sale.buyer->name;
        oCLASABCGERAL.ATUALIZACAO_ARQUIVO_AUXILIAR(key, name, sale.value, sale.day);
        ++KTOTregCONSIDERADOS;
    }

    // The texts of the first six months, and of the others.
    std::array<QString, 2> inTwoLines(const std::function<QString(int month)>& textOf) const {
        std::array<QString, 2> lines;
        for (int month = 0, months = oCLASABCGERAL.KDIFMESES(); month < months; ++month) {
            QString& line = lines[month / kMonthsInALine];
            line.reserve(kTotalsColumn);
            line.append(' ').append(textOf(month).rightJustified(12));
        }
        return lines;
    }
    std::array<QString, 2> monthlyAmounts(const auto& amounts) const {
        // Most customers buy nothing in most months.
        constexpr const char* picture = "@E 9,999,999.99";
        static const QString nothing = numberInColumn(0, picture);
        return inTwoLines([&](int month) {
            return amounts[month] == 0 ? nothing : numberInColumn(amounts[month], picture);
        });
    }
    // Headings and totals of a short period stand in the lower line.
    static std::array<QString, 2> lowered(const std::array<QString, 2>& lines) {
        return lines[1].isEmpty() ? std::array{QString(), lines[0]} : lines;
    }

    void addHeadings() {
        const auto captions = lowered(
            inTwoLines([this](int month) { return period.from.addMonths(month).toString("MM/yyyy"); }));
        const QString dashes = inTwoLines([](int) { return "-------"; })[0];
        oPRINT.ADDCAB(("Total      " + captions[0]).leftJustified(95) +
                      "Total do      Média do % de Particip.");
        oPRINT.ADDCAB(("escolhido  " + captions[1]).leftJustified(95) +
                      " Período       Período Indiv.   Acum.");
        oPRINT.ADDCAB(("---------  " + dashes).leftJustified(95) + "--------      -------- ------   -----");
    }

    void printAt(int column, const QString& text) { oPRINT.CHARSAY(oPRINT.COLESQ + column, text); }
    void printWithAverage(double total) {
        printAt(kTotalsColumn, numberInColumn(total, kTotal));
        oPRINT.COLUNA(1, total / oCLASABCGERAL.KDIFMESES(), kTotal);
    }

    void printRow(const AbcRow& row) {
        const auto amounts = monthlyAmounts(row.months);
        oPRINT.MANTEM_JUNTAS(2);
        oPRINT.LINHA(1).COLUNA(0, row.CODTOTABC, kMonthsColumn).COLUNA(0, amounts[0]);
        printAt(kTotalsColumn, row.NOMETOTABC.left(40));
        oPRINT.LINHA(1).COLUNA(kMonthsColumn, amounts[1]);
        printWithAverage(row.TOTPEDPER);
        oPRINT.COLUNA(1, row.PORCABC, "@E 999.99").COLUNA(2, row.accumulated, "@E 999.99");
    }

    void printClassTotal(const Totals& of) {
        oPRINT.LINHA(2)
            .COLUNA(0, QString("Qtde de elementos: %1").arg(of.count))
            .COLUNA(7, "Média por elemento: " + numberInColumn(CALCULA_MEDIA(of[0], of.count), kTotal));
        printWithAverage(of[0]);
    }

    void printTotals(const Totals& byMonth, double total) {
        const auto amounts = lowered(monthlyAmounts(byMonth));
        oPRINT.TEXTO_CENTRALIZADO_COM_HIFENS(2, "Total do Período");
        oPRINT.LINHA(2).COLUNA(0, "Elementos: ").COLUNA(0, amounts[0]);
        oPRINT.LINHA(1).COLUNA(3, byMonth.count, "99999");
        printAt(kMonthsColumn, amounts[1]);
        printWithAverage(total);
        oPRINT.LINHA(2).COLUNA(0, "Totais obtidos na emissão da classificação: ");
        for (const auto& [caption, count] :
             {std::pair{"   - Total de registros Lidos............: ", KTOTregLIDOS},
              {"   - Total de registros Desprezados......: ", KTOTregLIDOS - KTOTregCONSIDERADOS},
              {"   - Total de registros considerados.....: ", KTOTregCONSIDERADOS}})
            oPRINT.LINHA(1).COLUNA(0, caption).COLUNA(0, count, "@E 999,999,999");
    }

    void list() override {
        const Totaliser& by = kTotalisers[RADTOTALIZAPOR.index()];
        showSelection("Totalizado por: " + titleOf(by.kind), period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        oPRINT.TITESQ_MONTA_GERAL("Apropriação", apportionments.vtCODTCCxxx_EDITADOINI,
                                  apportionments.vtCODTCCxxx_EDITADOFIN);
        showSelection(salesmen);
        addHeadings();
        if (!addSales(by)) return;

        GroupBreaks byClass({[this](const QString&, const Totals& totals) { printClassTotal(totals); }});
        Totals byMonth;
        if (!forEach(oCLASABCGERAL.CALCULOdaMEDIA(), [&](const AbcRow& row) {
                const QString rank(QChar::fromLatin1(row.rank));
                if (byClass.enter({rank})) oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Classificação " + rank);
                printRow(row);
                byClass.add({row.TOTPEDPER});
                byMonth.add(row.months);
            }))
            return;
        if (wasStopped()) return;
        byClass.end();
        printTotals(byMonth, byClass.total()[0]);
    }
};

}  // namespace

void REL_CLASABCFATURAMENTO() {
    TFRMRELCLASABCFATURAMENTO().run();
}
