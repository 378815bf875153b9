#include "framework/codes/registration_numbers.h"
#include "framework/tables/table_groups.h"
#include "orders/usual_ranges.h"
#include "parties/places/municipalities.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;

namespace {

constexpr const char* kTax = "@E 9,999,999.99";
constexpr int kCityWidth = 25;
const AmountColumns kSumColumns = {{1}, {1}, {1, kTax}, {7, kTax}, {1}};

struct ServicePlace {
    QString city = "----------", state = "--";

    // Several states may have a city of that name.
    QString key() const { return city.leftJustified(kCityWidth) + state; }
};

// By their own codes, for which the table has no index.
QHash<QString, ServicePlace> placesByCode() {
    QHash<QString, ServicePlace> places;
    const auto row = CONTAMUN.table.newCursor();
    for (bool found = row->first(); found; found = row->next())
        if (const QString code = row->text("CODZUNOMUN"); !code.isEmpty() && !places.contains(code))
            places.insert(code, {row->text("CIDADEMUN"), row->text("ESTADOMUN")});
    return places;
}

// The stored base is that of a withheld tax alone. What the company pays itself is due on the services, too.
double baseOfIss(const Table& note) {
    const double ofWithheld = note.number("VALBASISSP");
    return ofWithheld != 0 || note.number("ALIQISSPED") == 0 ? ofWithheld : note.number("VALSERPED");
}

// An empty field takes all.
bool matches(const QLineEdit& field, const QString& text) {
    const QString typed = field.text().trimmed();
    return typed.isEmpty() || typed == text;
}

struct TFRMRELFATUMUNIC : Report {
    TFRMRELFATUMUNIC()
        : Report(
              {.routine = "REL_FATUMUNIC",
               .title = "FATURAMENTO POR MUNICÍPIO DA PRESTAÇÃO DO SERVIÇO",
               .caption = "Relatório de Faturamento por Município da Prestação do Serviço",
               .width = 130,
               .explanation = {"   Esta função irá emitir um Relatório analítico das Notas fiscais",
                               "emitidas no período selecionado, com um total para cada Município",
                               "da prestação do serviço e um total geral.",
                               "   Ficam de fora as Notas canceladas e aquelas cuja Codificação",
                               "Fiscal não é base de faturamento.",
                               "   Quando o período exigir, o Cadastro Histórico de Pedidos será lido",
                               "junto com o Cadastro de Pedidos."},
               .waitMessage = "Aguarde. Emitindo o Relatório de faturamento por Município...",
               .headings =
                   {"No. do   No.da    Data da     Data do   Código do        Valor total      Base de       Retenção  Alíq.    Outros           Valor",
                    "R.P.S.   NFeS     emissão      Vecto     Serviço           da Nota      Cálculo ISS      do ISS    ISS    Descontos        Líquido",
                    "------   -----    -------     -------   ---------        -----------    -----------     --------- -----   ---------        -------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &CONTAMUN.table}) {
        CONTAMUN.offerIn(*this, TXTCIDADEPRE);
    }

    DateRange& period = dates(rangeOfIssueDays("Data emissão da Nota"));
    LineEdit& TXTESTADOPRE = code("TXTESTADOPRE", "Estado", LIVROEST);
    LineEdit& TXTCIDADEPRE = single("TXTCIDADEPRE", "Município", *new LineEdit(25));

    QHash<QString, ServicePlace> places;
    CustomersOfNotes customersOfNotes;
    GroupBreaks groups{
        {[this](const QString& place, const Totals& totals) { printCityTotal(place, totals); }, nullptr}};

    void printCityTotal(const QString& place, const Totals& totals) {
        const QString caption = "Total do Município " + place.left(kCityWidth).trimmed() + ": ";
        printColumns(oPRINT.LINHA(2).COLUNA(7, caption.rightJustified(46).right(46)), kSumColumns, totals);
    }

    void printNote(const Table& note) {
        const ServicePlace place = places.value(note.text("MUNPREPED"));
        const TmanCONTAAFI customer = customersOfNotes.of(note);
        if (groups.enter({place.key(), customer.campCLIFORAFI + ' ' + customer.campCGCCPFAFI}))
            oPRINT.MANTEM_JUNTAS(groups.begins(0) ? 5 : 2);
        if (groups.begins(0))
            oPRINT.LINHA(2).COLUNA(0, "Município: " + place.city + " - " + place.state).LINHA(1);
        if (groups.begins(1))
            oPRINT.LINHA(1).COLUNA(
                0, "Cliente: " + QStringList{customer.campCLIFORAFI, customer.campRAZSOCAFI,
                                             TzncnpjieTRATA::CGC_EDITA(customer.campCGCCPFAFI),
                                             customer.campCIDADEAFI, customer.campESTADOAFI}
                                     .join(" - "));
        QList<double> amounts{note.number("VALCONTPED"), baseOfIss(note), note.number("VALISSRPED"),
                              otherDeductions(note, "VALISSRPED"), note.number("VALLIQPED")};
        groups.add(amounts);
        oPRINT.LINHA(1)
            .COLUNA(0, note.number("NUMNFPED"), kNumber)
            .COLUNA(2, note.number("NUMNFEPED"), kNumber)
            .COLUNA(2, note.date("DATCONTPED"))
            .COLUNA(2, note.date("VECTOPED"))
            .COLUNA(2, note.text("CODSERPED"), 12);
        amounts.insert(3, note.number("ALIQISSPED"));
        printColumns(oPRINT, {{2}, {1}, {1, kTax}, {1, "@E 99.99"}, {1, kTax}, {1}}, amounts);
    }

    void list() override {
        showSelection(period);
        oPRINT.TITESQ_MONTA_GERAL("do estado", TXTESTADOPRE.text());
        oPRINT.TITESQ_MONTA_GERAL("do município", TXTCIDADEPRE.text());
        places = placesByCode();
        SortedRecords notes;
        const bool isRead = forEach(BilledNotes(period), [&](Table& note) {
            const ServicePlace place = places.value(note.text("MUNPREPED"));
            if (matches(TXTESTADOPRE, place.state) && matches(TXTCIDADEPRE, place.city) &&
                CONTACLI.seek({note.text("CODCLIPED")}))
                notes.add(note,
                          keyByNumber(
                              note, place.key() + customersOfNotes.of(note).campRAZSOCAFI.leftJustified(40)));
        });
        if (!isRead) return;
        if (!forEach(notes, [this](const Table& note) { printNote(note); })) return;
        end(groups);
        printColumns(oPRINT.LINHA(2).COLUNA(29, "Total geral do período: "), kSumColumns, groups.total());
    }
};

}  // namespace

void REL_FATUMUNIC() {
    TFRMRELFATUMUNIC().run();
}
