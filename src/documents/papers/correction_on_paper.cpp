#include "company/cnpj_stamp.h"
#include "documents/papers/papers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "orders/record/orders_of_note.h"
#include "orders/usual_ranges.h"

using namespace TznOBRVCL;

namespace {

const Table& customer = DMCONTAS.TBCONTACLI;
constexpr int kMargin = 3, kColumnOfStamp = 50, kWidthOfCorrections = 68;

struct Note {
    QString customer, series;
    QDate day;
    double value;
};

// Notes of goods, RPS and receipts count by themselves, so a number may be there more than once.
QList<Note> notesNumbered(int number, const QString& ofCustomer) {
    const CURSORESPERA wait;
    QList<Note> notes;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto order = cursorByNote(table);
        for (bool found = order->seek(number); found && order->integer("NUMNFPED") == number;
             found = order->next())
            if (order->text("SITUAPED") == "S" && order->text("EMITENFPED") == "S" &&
                (ofCustomer.isEmpty() || order->text("CODCLIPED") == ofCustomer))
                notes.append({order->text("CODCLIPED"), order->text("SERIEPED"), order->date("DATCONTPED"),
                              order->number("VALCONTPED")});
    }
    return notes;
}

struct TFRMRELCARTACORRECAOANTIGA : Report {
    TFRMRELCARTACORRECAOANTIGA()
        : Report({.routine = "REL_CARTACORRECAOANTIGA",
                  .title = "CARTA DE CORREÇÃO",
                  .caption = "Emissão da Carta de Correção",
                  .explanation = {"   Esta função irá emitir, em papel, uma carta que comunica ao cliente",
                                  "a correção de uma nota fiscal, com o carimbo do CNPJ da empresa.",
                                  "   Para Nota Fiscal Eletrônica utilize a Carta de Correção Eletrônica."},
                  .tables = {&DMARQUIVOS.TBEMPREINS, &CONTACLI.table, &DMFATURA.TBFATURPED,
                             &DMFATURA.TBFATURHPE},
                  .header = opccabecSEM_CABECALHO}) {
        MEMCORRECOES.setMinimumWidth(MEMCORRECOES.fontMetrics().averageCharWidth() * 70);
    }

    TZNGETINTEGER& TXTNUMNFPED = single("TXTNUMNFPED", "No. da Nota Fiscal", *new TZNGETINTEGER(9));
    LineEdit& TXTCODCLIPED = code("TXTCODCLIPED", "Código do Cliente", CONTACLI);
    MemoEdit& MEMCORRECOES = single("MEMCORRECOES", "Correções", *new MemoEdit(8, 1000));
    TcbrCARIMBOCNPJ stamp;
    Note note{};

    bool prepare() override {
        return stamp.LE_CARIMBO(crbEMISSAO) ||
               APRESENTA_KMENS(
                   "FALTA A DEFINIÇÃO DO CARIMBO DO CNPJ: \"Instalação da Empresa\", Identificação.");
    }

    bool checkSelection() override {
        if (TXTNUMNFPED.ASINTEGER() == 0)
            return refuse(TXTNUMNFPED, "NÚMERO DA NOTA FISCAL NÃO FOI INFORMADO.");
        const QList<Note> notes = notesNumbered(TXTNUMNFPED.ASINTEGER(), TXTCODCLIPED.text().trimmed());
        if (notes.isEmpty()) return refuse(TXTNUMNFPED, "NÃO HÁ NOTA FISCAL EMITIDA COM ESTE NÚMERO.");
        note = std::ranges::max(notes, {}, &Note::day);
        if (std::ranges::any_of(notes, [&](const Note& other) { return other.customer != note.customer; }))
            return refuse(TXTCODCLIPED,
                          "HÁ NOTAS COM ESTE NÚMERO PARA MAIS DE UM CLIENTE. INFORME O CLIENTE.");
        if (!CONTACLI.DBSEEK(note.customer, msgSEM_MENSAGEM)) return refuse(TXTCODCLIPED, KMENS_GERAL);
        return !ISSTRSPACE(MEMCORRECOES.text()) || refuse(MEMCORRECOES, "AS CORREÇÕES NÃO FORAM INFORMADAS.");
    }

    void say(int lines, const QString& text, CellStyles styles = {}) {
        oPRINT.LINHA(lines).COLUNA(kMargin, text, 0, styles);
    }

    void printAddressee() {
        const auto of = [](const char* column) { return customer.text(column); };
        say(3, "À");
        say(1, of("RAZSOCCLI"), CellStyle::Bold);
        say(1, JUNCAOdeSTRINGS(JUNCAOdeSTRINGS(of("ENDERECLI"), of("NUMENDCLI"), ", "), of("COMPENDCLI"),
                               " - "));
        say(1, QStringList{of("CEPCLI"), of("CIDADECLI"), of("ESTADOCLI")}.join(" - "));
        say(1, TzncnpjieTRATA::CGC_EDITA(of("CGCCLI"), saidaCOMPLETA, cnpjcpfCOM_PREFIXO));
    }

    void printSignatures() {
        const int lines = int(stamp.LINHAS.size());
        // Stamp and signatures stay on one page.
        if (oPRINT.LINATU + lines + 9 > oPRINT.KLIMITEPAG) oPRINT.FAZ_CABECALHO_TEXTO();
        say(3, "Acusamos o recebimento em ___/___/______");
        oPRINT.CHARSAY(kColumnOfStamp, "Atenciosamente,").INCLINHAsemCABEC(1);
        for (const QString& line : std::as_const(stamp.LINHAS)) oPRINT.CHARsemCABEC(1, kColumnOfStamp, line);
        say(3, QString(40, '_'));
        oPRINT.CHARSAY(kColumnOfStamp, QString(25, '_'));
        say(1, "Carimbo e assinatura do destinatário");
        oPRINT.CHARSAY(kColumnOfStamp, "Assinatura do emitente");
    }

    void list() override {
        oPRINT.FAZ_CABECALHO_TEXTO();
        say(2, znGERAL.KRAZAOSOCIAL, CellStyle::Bold);
        say(1, DMARQUIVOS.TBEMPREINS.text("CIDADEINS") + ", " + DTOC(znGERAL.DATADIA));
        oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(3, "CARTA DE CORREÇÃO", CellStyle::Bold);
        printAddressee();
        say(2,
            QString("Ref.: Nota Fiscal No. %1").arg(TXTNUMNFPED.ASINTEGER()) +
                (note.series.isEmpty() ? "" : ", série " + note.series) + ", de " + DTOC(note.day) +
                " - R$ " + TRANSF(note.value, "@T 9,999,999,999.99"),
            CellStyle::Bold);
        say(2, "Prezados Senhores,");
        say(2, "Comunicamos que a nota fiscal em referência deve ser considerada com as");
        say(1, "seguintes correções:");
        oPRINT.LINHA(1);
        for (const QString& paragraph : MEMCORRECOES.text().trimmed().split('\n'))
            for (const QString& line :
                 STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(paragraph.trimmed(), " ", kWidthOfCorrections))
                say(1, "   " + line.trimmed());
        say(2, "Solicitamos arquivar esta carta junto à nota fiscal e devolver-nos uma");
        say(1, "cópia assinada.");
        printSignatures();
    }
};

}  // namespace

void REL_CARTACORRECAOANTIGA() {
    TFRMRELCARTACORRECAOANTIGA().run();
}
