#include "company/tax_data.h"
#include "finance/registers/withholding_codes.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/registers/value_form.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/record/order_flags.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/guides/guide_sheets.h"
#include "reports_fiscal/guides/payment_guides.h"
#include "reports_fiscal/note_columns.h"

using TznADM::IDENTIFICA_NUMEROdaNFouRPS;

namespace {

class TFRMRELGPSAVULSO : public ValueForm {
  public:
    explicit TFRMRELGPSAVULSO(GpsGuide& guide) : m_guide(guide) {
        setWindowTitle("Dados para a GPS avulsa");
        LineEdit& paymentCode = field(guide.KCODRECEITA, 4, "TXTCODRECEITA");
        LineEdit& name = field(guide.KRAZAOSOCIAL, 40, "TXTRAZAOSOCIAL");
        LineEdit& cnpj = field(guide.KCNPJdaEMPRESA, 40, "TXTCNPJdaEMPRESA");
        LineEdit& remark = field(guide.KOBSGPS, 40, "TXTOBSGPS");
        Panel page = body();
        page.row("[3] Código de Pagamento :", paymentCode);
        page.row("[4] Competência..............: ", month(guide.KMESCOMPETENCIA, "TXTMESCOMPETENCIA"),
                 "[ MM/AAAA ]");
        page.row("[6] Valor do INSS (R$)......:", field(guide.KVALORdoIMPOSTO, "TXTVALORdoIMPOSTO"));
        page.row("[10] Juros/Multa (R$)........:", field(guide.KVALORdaMULTA, "TXTVALORdaMULTA"));
        page.row("Data do Vencimento", field(guide.KVECTOdoGPS, "TXTVECTOdoGPS"));
        page.row("No. da NFeM - RPS", field(guide.KNUMNFPED, 9, "TXTNUMNFPED"), "OU", "No. da NFeS",
                 field(m_serviceNote, 9, "TXTNUMNFEPED"));
        page.row("Razão Social da Empresa Contratante", name);
        page.row("CNPJ da contratante", cnpj);
        page.row("Observações", remark);
        LIVRONSS.offerIn(*this, paymentCode);
        for (LineEdit* edit : {&name, &cnpj, &remark})
            lookUp(*edit, [&name, &cnpj] { chooseCustomer(name, cnpj); });
    }

  private:
    static void chooseCustomer(LineEdit& name, LineEdit& cnpj) {
        CONTACLI.MANUT(&name, "RAZSOCCLI");
        if (cnpj.text().isEmpty() && name.text() == CONTACLI.table.text("RAZSOCCLI"))
            cnpj.setText(CONTACLI.table.text("CGCCLI"));
    }

    bool confirmValues() override {
        if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, m_guide.KMESCOMPETENCIA, tpinfOBRIGATORIO))
            return refuse(m_guide.KMESCOMPETENCIA, KMENS_GERAL);
        if (m_guide.KVALORdoIMPOSTO == 0)
            return refuse(m_guide.KVALORdoIMPOSTO, "VALOR DO IMPOSTO DA EMPRESA (R$) NÃO FOI INFORMADO.");
        if (m_guide.KCODRECEITA.trimmed().isEmpty())
            return refuse(m_guide.KCODRECEITA, "CÓDIGO DO PAGAMENTO NÃO FOI INFORMADO.");
        m_guide.KTITNUMNFPED = IDENTIFICA_NUMEROdaNFouRPS("S", m_guide.KNUMNFPED, m_serviceNote);
        return true;
    }

    GpsGuide& m_guide;
    int m_serviceNote = 0;
};

struct TFRMRELGPSEMISSAO : Report {
    TFRMRELGPSEMISSAO()
        : Report({.routine = "REL_GPS_EMISSAO",
                  .title = "EMISSÃO DAS GPSs",
                  .caption = "Emissão das GPSs",
                  .explanation = {"   Esta função irá emitir as GPSs do INSS apurado até agora, em",
                                  "formulário contínuo ou em folha em branco.",
                                  "   Poderá ser pedida a GPS de um Cliente ou de uma Nota fiscal.",
                                  "Se nenhuma seleção for informada o sistema irá emitir",
                                  "automaticamente as GPSs que ainda não foram emitidas, desde a",
                                  "última emissão ocorrida.",
                                  "   Para uma GPS avulsa os valores serão solicitados um a um.", ""},
                  .waitMessage = "Aguarde. Emitindo as Guias de INSS...",
                  .tables = {&DMARQUIVOS.TBEMPREINS, &CONTACLI.table, &DMFATURA.TBFATURPED},
                  .header = opccabecSEM_CABECALHO}) {
        actions(BTNAVULSA);
        connect(&BTNAVULSA, &QPushButton::clicked, this, [this] {
            KISTIPOAVULSA = true;
            accept();
        });
    }

    NumberRange& noteNumbers =
        numbers({"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL."}, 9);
    TextRange& customers = codes(
        {"CODIGOCLI", "Código do Cliente", "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CLIENTE FINAL."}, CONTACLI);
    NumberRange& orderNumbers = numbers(rangeOfOrders("NUMEROPED"));
    TZNGETDATA& TXTVECTOdoGPS = single("TXTVECTOdoGPS", "Data do Vencimento", *new TZNGETDATA);
    TZNGETMES& TXTMESCOMPETENCIA = single("TXTMESCOMPETENCIA", "Competência", *new TZNGETMES);
    RadioGroup& RADTIPOdeFORMULARIO = choice("RADTIPOdeFORMULARIO", "Formulário", guidePapers(), 1);
    CONTROL(Button, BTNAVULSA, "&Emite GPS Avulsa");

    Table& orders = DMFATURA.TBFATURPED;
    fiscalReports::CustomersOfNotes customersOfNotes;
    TinsFISCAIS taxes;
    bool KISTIPOAVULSA = false;

    bool prepare() override {
        if (!taxes.LE_DADOSFISCAIS()) return false;
        if (taxes.RECINSSPRIV.trimmed().isEmpty())
            return APRESENTA_KMENS(
                "CÓDIGO DA RECEITA DO INSS NÃO FOI INFORMADO. PRECISA SER CADASTRADO NA OPÇÃO \"Dados Fiscais do Sistema Zuno\".");
        oPRINT.AADD("Cidade da empresa: " + DMARQUIVOS.TBEMPREINS.text("CIDADEINS"));
        oPRINT.AADD("Códigos de Pagamento - Emp. Privada: " + taxes.RECINSSPRIV +
                    " - Emp. PÚblica: " + taxes.RECINSSPUBL);
        oPRINT.AADD("Limite para emissão de GPS (R$): " + numberInColumn(taxes.LIMRETINS, "@E 999.99"));
        return true;
    }

    // Then guides that were printed before come out again.
    bool hasSelection() const {
        return !(customers.isOpen() && noteNumbers.isOpen() && orderNumbers.isOpen());
    }

    bool isSelected() const {
        const double withheld = orders.number("VRETINSPED");
        return withheld != 0 && withheld >= FLOAT_ROUND(taxes.LIMRETINS, 4) &&
               orders.text("SITUAPED") == "S" && orders.text("EMITENFPED") == "S" &&
               customers.contains(orders.text("CODCLIPED")) &&
               noteNumbers.contains(orders.integer("NUMNFPED")) &&
               orderNumbers.contains(orders.integer("NUMEROPED")) &&
               (hasSelection() || ABREFLAG(flg03JAEMIINSS) != "S") &&
               CONTACLI.seek({orders.text("CODCLIPED")});
    }

    void fillFromOrder(GpsGuide& guide) {
        if (ABREFLAG(flg23TIPEMPCLI) == "B") guide.KCODRECEITA = taxes.RECINSSPUBL;
        // A contract's note may bill another month, but the tax is of that of its issue.
        if (!TznOBRVCL::ISSTREMPTY(orders.text("MESREFFAT")) || TznOBRVCL::ISSTREMPTY(guide.KMESCOMPETENCIA))
            guide.KMESCOMPETENCIA = TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, orders.date("DATCONTPED"));
        guide.KVALORdoIMPOSTO = orders.number("VRETINSPED");
        guide.KVECTOdoGPS = TXTVECTOdoGPS.ASDATETIME();
        takeCustomer(guide, customersOfNotes.of(orders));
        guide.KNUMNFPED = orders.integer("NUMNFPED");
        guide.KTITNUMNFPED = IDENTIFICA_NUMEROdaNFouRPS(orders.text("CONTEUDPED"), guide.KNUMNFPED,
                                                        qint64(orders.number("NUMNFEPED")));
    }

    void list() override {
        const auto paper = GuidePaper(RADTIPOdeFORMULARIO.index());
        setPaperOfGps(oPRINT, paper);
        GpsGuide proposal;
        proposal.KCODRECEITA = taxes.RECINSSPRIV;
        proposal.KMESCOMPETENCIA = TXTMESCOMPETENCIA.ASSTRING();
        proposal.ISGPSCOMTOTAL = taxes.ISGPSCOMTOTAL;
        if (KISTIPOAVULSA) {
            if (TFRMRELGPSAVULSO(proposal).exec() == Accepted) GPS_EMITE(oPRINT, proposal, paper);
            return;
        }
        forEach(orders,
                {within("CODCLIPED", customers), within("NUMNFPED", noteNumbers),
                 within("NUMEROPED", orderNumbers)},
                [&] {
                    if (!isSelected()) return;
                    GpsGuide guide = proposal;
                    fillFromOrder(guide);
                    issue(orders.integer("NUMEROPED"));
                    GPS_EMITE(oPRINT, guide, paper);
                });
    }

    void markAsIssued(int number) override {
        if (orders.seek(number)) (void)GRAVAFLAG(flg03JAEMIINSS, "S");  // unmarked, it comes out again
    }
};

}  // namespace

void REL_GPS_EMISSAO() {
    TFRMRELGPSEMISSAO().run();
}
