#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "parties/customers.h"
#include "parties/places/states_register.h"
#include "products/fiscal/cfop.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;
using TznADM::ADM_TRCODFISxxx;
using TzncnpjieTRATA::IE_EDITA;

namespace {

constexpr const char* kTax = "@E 9999,999.99";
const AmountColumns kFirstLine = {{1}, {1}, {1, kTax}, {1, kTax}}, kSecondLine = {{0, kTax}, {1, kTax}};
constexpr int kSecondLineStart = 107, kSubstitution = 4, kUntaxed = 5;

// Each state gets its own listing, so the pages have a header of their own and are counted anew for each.
struct TFRMRELOPEINTERESTADUAIS : Report {
    TFRMRELOPEINTERESTADUAIS()
        : Report({.routine = "REL_OPEINTERESTADUAIS",
                  .title = "LISTAGEM DAS OPERAÇÕES INTERESTADUAIS",
                  .caption = "Listagem das Operações InterEstaduais",
                  .width = 130,
                  .explanation = {"   Esta função irá listar as Notas fiscais emitidas para outros",
                                  "Estados, para remessa à Secretaria da Fazenda ou de Finanças do",
                                  "Estado de destino ou do Distrito Federal.",
                                  "   A entrega é feita até o dia 15 do primeiro mês de cada trimestre",
                                  "civil, com as operações interestaduais do trimestre anterior."},
                  .waitMessage = "Aguarde. Criando Arquivo auxiliar para Listagem interestadual...",
                  .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &DMARQUIVOS.TBEMPREINS
                                                << &CONTACLI.table << &LIVROEST.table << &LIVROFIS.table,
                  .header = opccabecSEM_CABECALHO}) {
        BTNCANCELA.setText("&Saída");
        TXTDATAdaEMISSAO.SetASDATETIME(znGERAL.DATADIA);
    }

    TZNGETMES& TXTMESINI = single("TXTMESINI", "Mês inicial do trimestre", *new TZNGETMES);
    TZNGETDATA& TXTDATAdaEMISSAO = single("TXTDATAdaEMISSAO", "Data de emissão da listagem", *new TZNGETDATA);

    CustomersOfNotes customersOfNotes;
    QDate firstDay, lastDay;
    QString state;  // whose listing is being printed
    GroupBreaks groups{{nullptr, [this](const QString&, const Totals& totals) { printCityTotal(totals); }}};

    bool checkSelection() override {
        for (const auto check : {dtCONSISTE_MES, dtINICIO_TRIMESTRE})
            if (!TznDATAS::STRING_TO_BOOLEAN(check, TXTMESINI.ASSTRING(), tpinfOBRIGATORIO))
                return refuse(TXTMESINI, KMENS_GERAL);
        return TXTDATAdaEMISSAO.ASDATETIME().isValid() ||
               refuse(TXTDATAdaEMISSAO, "DATA DA EMISSÃO DA LISTAGEM NÃO FOI INFORMADA.");
    }

    bool isSelected(const Table& note) const {
        const QString cfop = note.text("CODFISPED1");
        return !REL_NAOeBASEFATURAMENTO(note) &&
               ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop) == "S" &&
               ADM_TRCODFISxxx(trcodfisCODFIStoORIGEMouDESTINO, cfop) == "O" && LIVROFIS.seek({cfop}) &&
               CONTACLI.seek({note.text("CODCLIPED")});
    }

    TmanCONTAAFI customerOf(const Table& note) {
        TmanCONTAAFI party = customersOfNotes.of(note);
        if (party.campCIDADEAFI.isEmpty()) party.campCIDADEAFI = "NAO FOI INFORMADA";
        return party;
    }

    void printHeader() {
        const Table& company = DMARQUIVOS.TBEMPREINS;
        const int left = oPRINT.COLESQ;
        const QString rule(oPRINT.QTDCOLUNAS, '-');
        oPRINT.FAZ_CABECALHO_TEXTO();
        oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(0, oPRINT.KTITULO_PRINCIPAL);
        oPRINT.CHARsemCABEC(1, left, "Estado Destinatário: " + LIVROEST.PESQNOME(state))
            .CHARSAY(left + 119, "Página: " + TznOBRVCL::INTtoSTR_ESPACOS(oPRINT.KTOTALdePAGINAS, 3))
            .CHARsemCABEC(1, left, "Emitente: " + znGERAL.KRAZAOSOCIAL.left(56))
            .CHARSAY(left + 67, "CNPJ: " + TzncnpjieTRATA::CGC_EDITA(company.text("CGCINS")))
            .CHARSAY(left + 101,
                     "Período de: " + firstDay.toString("MM/yyyy") + " a " + lastDay.toString("MM/yyyy"))
            .CHARsemCABEC(1, left, "Endereço: " + PREP_ENDERECO_EMPRESA(prependEMPRESA).left(56))
            .CHARSAY(left + 67,
                     "Inscrição Estadual: " +
                         IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"), deftamTAMANHO_FIXO))
            .CHARsemCABEC(1, left, "Cidade..: " + SIS_LEFTF(company.text("CIDADEINS"), 25))
            .COLUNA(2, "UF: " + company.text("ESTADOINS"))
            .COLUNA(2, "Cep: " + company.text("CEPINS"))
            .CHARSAY(left + 111, "Emissão: " + TznOBRVCL::DTOC(TXTDATAdaEMISSAO.ASDATETIME()));
        for (
            const QString& line : QStringList{
                rule,
                "                    Razão Social                          CNPJ                Total da Nota   Base Cálculo    Valor do    Valor do",
                "No. da              Endereço                              Inscrição Estadual                     do ICMS        ICMS        IPI",
                "NF/RPS Ser  Emissão Cidade                     Estado  Cep                                                 Vr ICMS Sub  Is/N.Trib.",
                rule})
            oPRINT.CHARsemCABEC(1, left, line);
    }

    // Goes down to a line that has `more` below it on the same page.
    TznPRINT& down(int lines, int more = 0) {
        if (oPRINT.LINATU + lines + more > oPRINT.KLIMITEPAG) printHeader();
        return oPRINT.LINHA(lines);
    }

    void printSecondLine(const auto& amounts) {
        oPRINT.COLATU = oPRINT.COLESQ + kSecondLineStart;
        printColumns(oPRINT, kSecondLine, {amounts[kSubstitution], amounts[kUntaxed]});
    }

    void printCityTotal(const Totals& totals) {
        down(2, 1).COLUNA(0, "Total do cliente...........................................................:");
        printColumns(oPRINT, kFirstLine, totals);
        down(1);
        printSecondLine(totals);
        oPRINT.INCLINHAsemCABEC(1);
    }

    void printNote(const Table& note) {
        if (!CONTACLI.seek({note.text("CODCLIPED")})) return;
        const TmanCONTAAFI party = customerOf(note);
        groups.enter({party.campESTADOAFI, party.campCIDADEAFI});
        if (groups.begins(0)) {
            state = party.campESTADOAFI;
            oPRINT.KTOTALdePAGINAS = 0;
            printHeader();
        }
        const QList<double> amounts =
            amountsOf(note, {"VALCONTPED", "INCICMPED", "VALICMPED", "VALIPIPED", "VALSTRPED"})
            << note.number("ICMOUTRAS") + note.number("ICMISENTO");
        down(1, 2)
            .COLUNA(0, note.number("NUMNFPED"), kNumber)
            .COLUNA(1, note.text("SERIEPED"), 3)
            .COLUNA(1, note.date("DATCONTPED").toString("dd/MM/yy"))
            .COLUNA(1, party.campRAZSOCAFI, 37)
            .COLUNA(1, TzncnpjieTRATA::CGC_EDITA(party.campCGCCPFAFI), 18);
        printColumns(oPRINT, kFirstLine, amounts);
        down(1)
            .COLUNA(20, party.campENDEREAFI, 37)
            .COLUNA(1, IE_EDITA(party.campINSCRAFI, state, deftamTAMANHO_FIXO));
        printSecondLine(amounts);
        down(1).COLUNA(20, party.campCIDADEAFI, 25).COLUNA(2, state, 2).COLUNA(6, party.campCEPAFI);
        groups.add(amounts);
    }

    void list() override {
        firstDay = firstDayOf(TXTMESINI.ASSTRING());
        lastDay = firstDay.addMonths(3).addDays(-1);
        SortedRecords notes;
        const bool isRead =
            forEach(OrdersOfPeriod(firstDay, {"DATCONTPED", firstDay, lastDay}), [&](Table& note) {
                if (!isSelected(note)) return;
                const TmanCONTAAFI party = customerOf(note);
                notes.add(note, keyByNumber(note, party.campESTADOAFI.leftJustified(2) +
                                                      party.campCIDADEAFI.leftJustified(25) +
                                                      party.campCEPAFI.leftJustified(9) +
                                                      party.campCGCCPFAFI.leftJustified(14)));
            });
        if (isRead && forEach(notes, [this](const Table& note) { printNote(note); })) end(groups);
    }
};

}  // namespace

void REL_OPEINTERESTADUAIS() {
    TFRMRELOPEINTERESTADUAIS().run();
}
