#include "fiscal_books/accounting/entries/entry_forms.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"

namespace {

constexpr const char* kAmount = "@E 999,999,999.99";

class TFRMITCENTRACTB : public Form {
  public:
    TFRMITCENTRACTB(TKTBLACTOCONTABIL& line, const QString& document) : m_line(line) {
        setWindowTitle(line.PL1_TITCAB.isEmpty() ? "Lançamento Contábil" : line.PL1_TITCAB);
        Panel identification = body().group("Identificação do lançamento");
        identification.add(LBLCHAVEORIGEM);
        identification.row("Valor", LBLVALORLAN);
        setMinimumWidth(fontMetrics().averageCharWidth() * 90);  // for the names of accounts yet to be typed
        LBLCHAVEORIGEM.setText(document);
        LBLVALORLAN.setText(TRANSF(line.PL1_VALORLAN, kAmount).trimmed());
        addSide("Conta de Débito", m_debit, line.PL1_CONTAdeDEBITO, line.PL1_CODCENDEB);
        addSide("Conta de Crédito", m_credit, line.PL1_CONTAdeCREDITO, line.PL1_CODCENCRE);
        body().row("Data Contábil", TXTDATCONTLAN);
        body().group("Histórico do Lançamento").add(GRDHISTdoLANCAMENTO);
        TXTDATCONTLAN.SetASDATETIME(line.PL1_DATCONTLAN);
        GRDHISTdoLANCAMENTO.PREPARA_GRIDdeEDICAO(line.PL1_TBHISTdoLANCAMENTO);

        TXTCONTADEB.setEnabled(line.PL1_IStemCONTAD);
        TXTCONTACRE.setEnabled(line.PL1_IStemCONTAC);
        TXTDATCONTLAN.setEnabled(line.PL1_IStemDATCONTLAN);
        setMandatory(TXTDATCONTLAN, line.PL1_IStemDATCONTLAN);
        GRDHISTdoLANCAMENTO.setEnabled(line.PL1_IStemHIST);
        setMandatory(GRDHISTdoLANCAMENTO, line.PL1_IStemHIST);
    }

  private:
    struct Side {
        TznGETCODIGO& edit;
        QLabel &name, &centre;
        TypedAccount typed = {};
    };

    void addSide(const char* caption, Side& side, const QString& account, const QString& centre) {
        body().row(caption, side.edit, side.name);
        body().row("C. Custo", side.centre);
        showAccount(side.edit, account);
        side.typed.costCentre = centre;
        side.centre.setText(side.typed.shownCostCentre());
        if (!account.isEmpty()) side.name.setText(CONTBPLA_PESQNOME(account, sdaSEM_CODIGO));
        lookUp(side.edit, [&side] { CONTBPLA_MANUT(&side.edit); });
        whenLeft(side.edit, [&side] {
            if (!CONTBPLA_NALINHA(side.edit, &side.name, &side.typed)) return false;
            side.centre.setText(side.typed.shownCostCentre());
            return true;
        });
    }

    bool refuse(QWidget& field, const QString& message) {
        APRESENTA_KMENS(message);
        showField(field);
        return false;
    }

    bool confirm() override {
        REGISTRA("ITCENTRA_MANUT_KMENS");
        const QStringList history = GRDHISTdoLANCAMENTO.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaREDUZIDA);
        const QString debit = accountIn(TXTCONTADEB), credit = accountIn(TXTCONTACRE);
        if (m_line.PL1_IStemDATCONTLAN && !TXTDATCONTLAN.ASDATETIME().isValid())
            return refuse(TXTDATCONTLAN, "DATA CONTÁBIL NÃO FOI INFORMADA.");
        if (m_line.PL1_IStemHIST && history.isEmpty())
            return refuse(GRDHISTdoLANCAMENTO, "HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO.");
        if (debit == credit && !debit.isEmpty()) {
            return refuse(m_line.PL1_IStemCONTAD ? TXTCONTADEB : TXTCONTACRE,
                          "CONTA CONTÁBIL DE DÉBITO NÃO PODE SER IGUAL A CONTA DE CRÉDITO.");
        }
        if (debit.isEmpty() && credit.isEmpty()) APRESENTA_KMENS("LANÇAMENTO SEM AS RESPECTIVAS CONTAS.");

        m_line.PL1_CONTAdeDEBITO = debit;
        m_line.PL1_CONTAdeCREDITO = credit;
        m_line.PL1_CODCENDEB = m_debit.typed.costCentre;
        m_line.PL1_CODCENCRE = m_credit.typed.costCentre;
        m_line.PL1_DATCONTLAN = TXTDATCONTLAN.ASDATETIME();
        m_line.PL1_TBHISTdoLANCAMENTO = history;
        return true;
    }

    TKTBLACTOCONTABIL& m_line;
    CONTROL(QLabel, LBLCHAVEORIGEM);
    CONTROL(QLabel, LBLVALORLAN);
    CONTROL(TznGETCODIGO, TXTCONTADEB, tpediContaContabil);
    CONTROL(QLabel, LBLNOMEDEB);
    CONTROL(QLabel, LBLCODCENDEB);
    CONTROL(TznGETCODIGO, TXTCONTACRE, tpediContaContabil);
    CONTROL(QLabel, LBLNOMECRE);
    CONTROL(QLabel, LBLCODCENCRE);
    CONTROL(TZNGETDATA, TXTDATCONTLAN);
    // The complement symbol stays: the document fills it in.
    CONTROL(TZNEDITGRID, GRDHISTdoLANCAMENTO, KLINHASdoHISTORICO, KTAMANHOdoHISTORICO, hisSEM_COMPLEMENTO);
    Side m_debit{TXTCONTADEB, LBLNOMEDEB, LBLCODCENDEB}, m_credit{TXTCONTACRE, LBLNOMECRE, LBLCODCENCRE};
};

class TFRMITCCSLACTO : public Form {
  public:
    explicit TFRMITCCSLACTO(const QList<TKTBLACTOCONTABIL>& lines) : Form(Close), m_lines(lines) {
        setWindowTitle("Consulta Lançamentos Contábeis");
        Panel page = body();
        page.row("Lançamento", LBLREGISTRO);
        page.row("Tipo de Lançamento:", LBLTITCAB);
        page.row("No. Lote", LBLCHAVEANT);
        page.row("Linha", LBLCHAVEANT1);
        page.row("Data Lançamento", LBLDATALAN);
        page.row("Conta de Débito", LBLCONTADEB);
        page.row("C. Custo", LBLCODCENDEB);
        page.row("Conta de Crédito", LBLCONTACRE);
        page.row("C. Custo", LBLCODCENCRE);
        page.row("Valor do Lacto (R$)", LBLVALORLAN);
        page.row("Chave do Lançamento", LBLCHAVESIST);
        page.group("Histórico do Lançamento").add(LBXHISTORLAN);
        actions(BTNAVANCA);
        connect(&BTNAVANCA, &QPushButton::clicked, this, [this] { ITCCSLACTO_MOSTRA_LANCAMENTO(); });
        ITCCSLACTO_MOSTRA_LANCAMENTO();
    }

  private:
    // The next one; after the last, the first again.
    void ITCCSLACTO_MOSTRA_LANCAMENTO() {
        KINDLACTO = KINDLACTO % m_lines.size() + 1;
        const TKTBLACTOCONTABIL& line = m_lines[KINDLACTO - 1];
        LBLREGISTRO.setText(QString("%1 de %2").arg(KINDLACTO).arg(m_lines.size()));
        LBLTITCAB.setText(line.PL1_TITCAB);
        LBLCHAVEANT.setText(line.PL1_CHAVEGER.left(4).trimmed());
        LBLCHAVEANT1.setText(line.PL1_CHAVEGER.right(3).trimmed());
        LBLDATALAN.setText(TznOBRVCL::DTOC(line.PL1_DATCONTLAN));
        LBLCONTADEB.setText(CONTBPLA_PESQNOME(line.PL1_CONTAdeDEBITO));
        LBLCODCENDEB.setText(CONTBCEN_PESQNOME(line.PL1_CODCENDEB));
        LBLCONTACRE.setText(CONTBPLA_PESQNOME(line.PL1_CONTAdeCREDITO));
        LBLCODCENCRE.setText(CONTBCEN_PESQNOME(line.PL1_CODCENCRE));
        LBLVALORLAN.setText(TRANSF(line.PL1_VALORLAN, "@E 99,999,999,999.99").trimmed());
        LBLCHAVESIST.setText(line.PL1_CHAVESIST.trimmed());
        LBXHISTORLAN.setLines(line.PL1_TBHISTdoLANCAMENTO);
    }

    const QList<TKTBLACTOCONTABIL> m_lines;
    qsizetype KINDLACTO = 0;
    CONTROL(QLabel, LBLREGISTRO);
    CONTROL(QLabel, LBLTITCAB);
    CONTROL(QLabel, LBLCHAVEANT);
    CONTROL(QLabel, LBLCHAVEANT1);
    CONTROL(QLabel, LBLDATALAN);
    CONTROL(QLabel, LBLCONTADEB);
    CONTROL(QLabel, LBLCODCENDEB);
    CONTROL(QLabel, LBLCONTACRE);
    CONTROL(QLabel, LBLCODCENCRE);
    CONTROL(QLabel, LBLVALORLAN);
    CONTROL(QLabel, LBLCHAVESIST);
    CONTROL(ListBox, LBXHISTORLAN, 70, 5);
    CONTROL(Button, BTNAVANCA, "&Avança", "go-next");
};

}  // namespace

bool LGER_DIGITACAOdoLACTO_CONTABIL(TKTBLACTOCONTABIL& line, const QString& document) {
    REGISTRA("LGER_DIGITACAOdoLACTO_CONTABIL");
    return TFRMITCENTRACTB(line, document).exec();
}

void LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(TlanORIGEM origin, const Cursor& document) {
    REGISTRA("LMAX_CONTBLOG_APRESENTA_LANCAMENTOS");
    const QList<TKTBLACTOCONTABIL> lines =
        LMAX_CONTBLOG_LEITEM(origin, ITC_GERACHAVEdaORIGEM(origin, document));
    if (lines.isEmpty())
        APRESENTA_KMENS("NÃO EXISTEM LANÇAMENTOS CONTÁBEIS DISPONÍVEIS PARA CONSULTA.");
    else
        TFRMITCCSLACTO(lines).exec();
}

void LMAX_CONTBLOG_LISTA_LANCAMENTOS(TznPRINT& print, int lines, TlanORIGEM origin, const Cursor& document) {
    const QList<TKTBLACTOCONTABIL> entries =
        LMAX_CONTBLOG_LEITEM(origin, ITC_GERACHAVEdaORIGEM(origin, document));
    if (entries.isEmpty()) return;
    print.LINHA(lines).COLUNA(0, "*****  Lançamentos contábeis - Origem: " + ITC_TRFUNCORIGEM(origin));
    print.LINHA(1).COLUNA(
        0,
        "                   Lote/Linha Data Laçto  Conta de Débito Conta de Crédito    Valor Laçto Histórico do Lançamento");
    for (const TKTBLACTOCONTABIL& entry : entries) {
        print.LINHA(1)
            .COLUNA(0, entry.PL1_TITCAB, 18)
            .COLUNA(1, entry.PL1_CHAVEGER.left(4), 4)
            .COLUNA(2, entry.PL1_CHAVEGER.right(3), 3)
            .COLUNA(2, entry.PL1_DATCONTLAN)
            .COLUNA(2, entry.PL1_CONTAdeDEBITO, 16)
            .COLUNA(0, entry.PL1_CONTAdeCREDITO, 16)
            .COLUNA(1, entry.PL1_VALORLAN, kAmount)
            .COLUNA(1, entry.PL1_TBHISTdoLANCAMENTO.first());
    }
}
