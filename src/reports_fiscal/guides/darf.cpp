#include "company/tax_data.h"
#include "finance/registers/withholding_codes.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/registers/value_form.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/numbers.h"
#include "orders/record/order_instalments.h"
#include "parties/customers.h"
#include "reports_fiscal/guides/darf_dates.h"
#include "reports_fiscal/guides/guide_sheets.h"
#include "reports_fiscal/guides/payment_guides.h"
#include "reports_fiscal/note_columns.h"

using TzncnpjieTRATA::CGC_VALIDA;

namespace {

const QStringList kCopies = {"2 Vias", "3 Vias"};

void takePayerFromCustomer(TdrfEMISSAO& guide) {
    guide.KRAZAOSOCIAL = CONTACLI.table.text("RAZSOCCLI");
    guide.KCNPJdaEMPRESA = CONTACLI.table.text("CGCCLI");
    guide.TELEMP = CONTACLI.table.text("TELEFOCLI");
}

// The values of a guide that the user types.
class DarfForm : public ValueForm {
  public:
    DarfForm(TdrfEMISSAO& guide, const QString& caption) : m_guide(guide) {
        setWindowTitle(caption);
        layOutPayer(body().group("Dados do Emitente"));
        const QList<Panel> columns = body().columnsAsNeeded(2);
        layOutValues(columns[0]);
        layOutPaper(columns[1]);
    }

  private:
    void layOutPayer(Panel panel) {
        LineEdit& customer = field(m_customer, 10, "TXTCODCLI");
        LineEdit& cnpj = field(m_guide.KCNPJdaEMPRESA, 14, "TXTCNPJdaEMPRESA");
        cnpj.dropMarks();
        panel.row("Código Cliente", customer, "[ ou informe os dados abaixo ]");
        panel.row("[01] Nome", field(m_guide.KRAZAOSOCIAL, 40, "TXTRAZAOSOCIAL"));
        panel.row(m_guide.isSimples ? "[03] C.N.P.J." : "[03] CNPJ/CPF", cnpj);
        panel.row("[01] Telefone", field(m_guide.TELEMP, 20, "TXTTELEMP"));
        CONTACLI.offerIn(*this, customer);
        whenChanged(customer, [this] {
            if (isNew(m_customer, m_lastCustomer) && CONTACLI.seek({m_customer}))
                takePayerFromCustomer(m_guide);
            return true;
        });
        whenLeft(cnpj, [&cnpj] { return CGC_VALIDA(cnpj.text(), tpinfOPCIONAL, msgCOM_MENSAGEM); });
    }

    void layOutValues(Panel panel) {
        LineEdit& revenueCode = field(m_guide.KCODRECEITA, 4, "TXTCODRECEITA");
        LIVROIRF.offerIn(*this, revenueCode);
        panel.row("[02] Período de Apuração", field(m_guide.KPERIODOdeAPURACAO, "TXTPERIODOdeAPURACAO"));
        panel.row("[04] Código da Receita", revenueCode);
        if (m_guide.isSimples) {
            panel.row("[05] Receita Bruta", field(m_guide.BASEIMP, "TXTBASEIMP"));
            panel.row("[06] Percentual (%)", field(m_guide.ALIIMP, 2, 2, "TXTALIIMP"));
        } else {
            panel.row("[05] Número de Referência",
                      field(m_guide.KNUMEROdeREFERENCIA, 20, "TXTNUMEROdeREFERENCIA"));
            panel.row("[06] Data de Vencimento", field(m_guide.KVECTOdoDARF, "TXTVECTOdoDARF"));
            whenChanged(revenueCode, [this] {
                if (isNew(m_guide.KCODRECEITA, m_lastRevenueCode) && LIVROIRF.seek({m_guide.KCODRECEITA}))
                    m_guide.KTITULOdoDARF = LIVROIRF.table.text("DESCRIRF").left(40);
                return true;
            });
        }
        panel.row("[07] Valor do Principal", field(m_guide.KVALORdoIMPOSTO, "TXTVALORdoIMPOSTO"));
        panel.row("[08] Valor da Multa", field(m_guide.KVALORdaMULTA, "TXTVALORdaMULTA"));
        panel.row("[09] Valor dos Juros", field(m_guide.KVALORdosJUROS, "TXTVALORdosJUROS"));
        panel.row(m_guide.isSimples ? "Observação" : "Tipo / Nome da Receita",
                  field(m_guide.KTITULOdoDARF, 40, "TXTTITULOdoDARF"));
    }

    void layOutPaper(Panel panel) {
        RADTIPOdeFORMULARIO.setIndex(int(m_guide.paper));
        RADNUMVIASDARF.setIndex(m_guide.KNUMVIASDARF);
        panel.add(RADTIPOdeFORMULARIO);
        panel.add(RADNUMVIASDARF);
        panel.add(field(m_guide.ISDARFCOMTOTAL,
                        m_guide.isSimples ? "Emite o Valor Total ?" : "Emite Valor Total ?",
                        "CHKDARFCOMTOTAL"));
    }

    // Passing through a code once more leaves alone what the user has corrected since.
    static bool isNew(const QString& code, QString& last) { return std::exchange(last, code) != code; }

    bool confirmValues() override {
        TdrfEMISSAO& guide = m_guide;
        guide.paper = GuidePaper(RADTIPOdeFORMULARIO.index());
        guide.KNUMVIASDARF = RADNUMVIASDARF.index();
        if (guide.KRAZAOSOCIAL.trimmed().isEmpty())
            return refuse(guide.KRAZAOSOCIAL, "RAZÃO SOCIAL DA EMPRESA NÃO FOI INFORMADO.");
        if (!CGC_VALIDA(guide.KCNPJdaEMPRESA, tpinfOBRIGATORIO, msgSEM_MENSAGEM))
            return refuse(guide.KCNPJdaEMPRESA, KMENS_GERAL);
        if (guide.KPERIODOdeAPURACAO.isNull())
            return refuse(guide.KPERIODOdeAPURACAO, "PERÍODO DE APURAÇÃO NÃO FOI INFORMADO.");
        if (guide.KCODRECEITA.trimmed().isEmpty())
            return refuse(guide.KCODRECEITA, "CÓDIGO DA RECEITA NÃO FOI INFORMADO.");
        if (!guide.isSimples && guide.KVECTOdoDARF.isNull())
            return refuse(guide.KVECTOdoDARF, "DATA DO VENCIMENTO NÃO FOI INFORMADA.");
        return guide.KVALORdoIMPOSTO != 0 ||
               refuse(guide.KVALORdoIMPOSTO, "VALOR DO PRINCIPAL (R$) NÃO FOI INFORMADO.");
    }

    TdrfEMISSAO& m_guide;
    QString m_customer, m_lastCustomer, m_lastRevenueCode;
    CONTROL(RadioGroup, RADTIPOdeFORMULARIO, "Formulário", guidePapers());
    CONTROL(RadioGroup, RADNUMVIASDARF, "Quantidade de Vias", kCopies);
};

struct TFRMRELDARFNORMAL : DarfForm {
    explicit TFRMRELDARFNORMAL(TdrfEMISSAO& guide)
        : DarfForm(guide, "Dados para a emissão do DARF NORMAL avulso") {}
};
struct TFRMRELDARFSIMPLES : DarfForm {
    explicit TFRMRELDARFSIMPLES(TdrfEMISSAO& guide)
        : DarfForm(guide, "Dados para emissão do DARF SIMPLES avulso") {}
};

// A run of DARFs, with the installation's codes, limit and last number of copies.
class DarfRun : public Report {
  protected:
    using Report::Report;

    bool prepareGuides(const QString& captionOfLimit) {
        if (!taxes.LE_DADOSFISCAIS()) return false;
        oPRINT.AADD(captionOfLimit + numberInColumn(taxes.LIMIDARF, "@E 99.99"));
        guide.ISDARFCOMTOTAL = taxes.ISDARFCOMTOTAL;
        guide.KNUMVIASDARF = ABREFLAG(flg25NUMVIASDARF) == "1";
        return true;
    }

    void rememberCopies() const {
        const QString copies = QString::number(guide.KNUMVIASDARF);
        if (ABREFLAG(flg25NUMVIASDARF) != copies)
            (void)GRAVAFLAG(flg25NUMVIASDARF, copies);  // only a proposal
    }

    TinsFISCAIS taxes;
    TdrfEMISSAO guide;
};

struct TypedDarf : DarfRun {
    TypedDarf()
        : DarfRun(
              {.routine = "REL_DARFNORMAL",
               .title = "EMISSÃO DE DARFs AVULSOS",
               .explanation = {"   Esta função irá emitir um DARF avulso, com os dados da Instalação",
                               "da Empresa, de um Cliente cadastrado ou digitados agora.",
                               "   Poderá ser usado o formulário contínuo pré impresso do DARF ou uma",
                               "folha em branco."},
               .tables = {&DMARQUIVOS.TBZUNOPINS, &DMARQUIVOS.TBEMPREINS, &CONTACLI.table, &LIVROIRF.table},
               .header = opccabecSEM_CABECALHO}) {}

    bool prepare() override { return prepareGuides("   Limite para emissão de DARFs (R$): "); }

    void list() override {
        guide.KRAZAOSOCIAL = znGERAL.KRAZAOSOCIAL;
        guide.KCNPJdaEMPRESA = DMARQUIVOS.TBEMPREINS.text("CGCINS");
        guide.TELEMP = DMARQUIVOS.TBEMPREINS.text("TELEMPINS");
        guide.isSimples = znGERAL.isInSimples();
        const int answer =
            guide.isSimples ? TFRMRELDARFSIMPLES(guide).exec() : TFRMRELDARFNORMAL(guide).exec();
        if (answer == Accepted) {
            setPaperOfDarfs(oPRINT, guide);
            DRF_DARF_EMITE(oPRINT, guide);
        }
        rememberCopies();
    }
};

struct TFRMRELEMISSAODARF : DarfRun {
    TFRMRELEMISSAODARF()
        : DarfRun({.routine = "REL_EMISSAODARF",
                   .title = "EMISSÃO DOS DARFs",
                   .caption = "Parâmetros para emissão do DARF",
                   .explanation = {"   Esta função irá emitir os DARFs do IRRF e do PIS/COFINS/CSLL",
                                   "retidos na fonte, das Notas já emitidas que ainda estão no Cadastro",
                                   "de Pedidos, selecionadas pelos parâmetros a seguir.",
                                   "   O período de apuração e o vencimento vêm do vencimento ou da",
                                   "emissão da Nota, conforme a MP 447 de 17/11/2008: ", "   - IRRF: mensal;",
                                   "   - PIS/COFINS/CSLL: por parcela.", ""},
                   .waitMessage = "Aguarde. Emitindo os Darfs solicitados...",
                   .tables = {&DMARQUIVOS.TBZUNOPINS, &CONTACLI.table, &DMFATURA.TBFATURPED,
                              &DMFATURA.TBFATURPAR},
                   .header = opccabecSEM_CABECALHO}) {}

    NumberRange& noteNumbers =
        numbers({"NUMNFPED", "No. da RPS", "No.DA RPS INICIAL MAIOR QUE NÚMERO FINAL."}, 9);
    TextRange& customers = codes(
        {"CODIGOCLI", "Código do Cliente", "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CLIENTE FINAL."}, CONTACLI);
    RadioGroup& RADQUALIMPOSTO = choice("RADQUALIMPOSTO", "Imposto", {"I.R.R.F.", "PIS/Cofins/CSLL"});
    RadioGroup& RADPERIODOdeAPURACAO = choice("RADPERIODOdeAPURACAO", "Período de Apuração a partir da...",
                                              {"Data de Vencimento", "Data de Emissão"});
    RadioGroup& RADTIPOdeFORMULARIO = choice("RADTIPOdeFORMULARIO", "Formulário", guidePapers(), 1);
    RadioGroup& RADNUMVIASDARF = choice("RADNUMVIASDARF", "Qtde de Vias", kCopies);

    Table& orders = DMFATURA.TBFATURPED;
    fiscalReports::CustomersOfNotes customersOfNotes;

    bool prepare() override {
        if (!prepareGuides("Limite para emissão do DARF (R$): ")) return false;
        RADNUMVIASDARF.setIndex(guide.KNUMVIASDARF);
        return true;
    }

    bool isOfIncomeTax() const { return RADQUALIMPOSTO.index() == 0; }

    bool isSelected() const {
        const auto has = [this](const char* tax) { return orders.number(tax) != 0; };
        return (isOfIncomeTax() ? has("VRETIRFPED")
                                : has("VALRETPIS") && has("VALRETFIN") && has("VALRETCSO")) &&
               orders.text("SITUAPED") == "S" && orders.text("EMITENFPED") == "S" &&
               customers.contains(orders.text("CODCLIPED")) &&
               noteNumbers.contains(orders.integer("NUMNFPED")) && CONTACLI.seek({orders.text("CODCLIPED")});
    }

    void printGuide(const QString& title, double principal, const DarfDates& dates) {
        guide.KVALORdoIMPOSTO = FLOAT_ROUND(principal, 2);
        if (wasStopped() || guide.KVALORdoIMPOSTO <= FLOAT_ROUND(taxes.LIMIDARF, 4)) return;
        takePayerFromCustomer(guide);
        takeCustomer(guide, customersOfNotes.of(orders));
        guide.KNUMNFPED = orders.integer("NUMNFPED");
        guide.KTITULOdoDARF =
            title + TznADM::IDENTIFICA_NUMEROdaNFouRPS(orders.text("CONTEUDPED"), guide.KNUMNFPED,
                                                       qint64(orders.number("NUMNFEPED")));
        guide.KPERIODOdeAPURACAO = dates.period;
        guide.KVECTOdoDARF = dates.due;
        DRF_DARF_EMITE(oPRINT, guide);
    }

    void printGuidesOfNote() {
        const QList<TKTBFATURA> parts =
            FATURPAR_LEITEM(orders.integer("NUMEROPED"), orders.integer("TOTPARCPED"));
        const QDate issued = orders.date("DATCONTPED");
        // A note without a due date is paid at once.
        const auto paidOn = [&](const TKTBFATURA& part) {
            return part.PAR_VECTOPAR.isValid() ? part.PAR_VECTOPAR : issued;
        };
        if (isOfIncomeTax()) {
            const auto reduced =
                std::ranges::find_if(parts, [](const TKTBFATURA& part) { return part.PAR_VRETIRFPAR != 0; });
            const TKTBFATURA part = reduced == parts.end() ? parts.value(0) : *reduced;
            return printGuide("RETENÇÃO I.R.R.F. - ", orders.number("VRETIRFPED"),
                              RADPERIODOdeAPURACAO.index() == 0 ? datesOfIncomeTax(paidOn(part))
                                                                : datesOfIncomeTax(issued, DayOfDarf::Issue));
        }
        for (int number = 0; const TKTBFATURA& part : parts)
            printGuide(
                "RETENÇÃO COFINS/PIS/CSLL-" + (parts.size() > 1 ? QString("(%1a.parc.)").arg(++number) : ""),
                part.PAR_VRETPISPAR + part.PAR_VRETFINPAR + part.PAR_VRETCSOPAR,
                datesOfContributions(paidOn(part), taxes.DIAVCTPCC));
    }

    void list() override {
        guide.paper = GuidePaper(RADTIPOdeFORMULARIO.index());
        guide.KNUMVIASDARF = RADNUMVIASDARF.index();
        guide.KCODRECEITA = isOfIncomeTax() ? taxes.RECIRJINS : taxes.RECPISFINCSOINS;
        setPaperOfDarfs(oPRINT, guide);
        forEach(orders, {within("CODCLIPED", customers), within("NUMNFPED", noteNumbers)}, [this] {
            if (isSelected()) printGuidesOfNote();
        });
        rememberCopies();
    }
};

}  // namespace

void REL_DARFNORMAL() {
    TypedDarf().run();
}

void REL_EMISSAODARF() {
    TFRMRELEMISSAODARF().run();
}
