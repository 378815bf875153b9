// Service notes for the fiscal books: straight into them where they are kept here, else into a file.
#include "fiscal_books/books/month_book.h"
#include "fiscal_files/exports/covering_letter.h"
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/exports/interface_file.h"
#include "fiscal_files/exports/note_selection.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/suite_codes.h"
#include "framework/net/mail_settings.h"
#include "framework/reports/report.h"
#include "framework/state/other_modules.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/ranges.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/order_locks.h"
#include "orders/order_scan.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"

namespace {

const struct Wording {
    QString caption, title;
    QStringList explanation;
} kIntoBooks{
    "Gravação de Documentos de Serviços na Escrita Fiscal",
    "FATURAMENTO - GRAVAÇÃO DE DOCUMENTOS DE SERVIÇOS NA ESCRITA FISCAL",
    {"   Esta função irá possibilitar a gravação dos documentos de serviços",
     "que já foram emitidos anteriormente por este sistema, diretamente no",
     "módulo de Escrituração fiscal (LIVROS).",
     "   Para esta gravação deverá ser fornecido, um intervalo de datas",
     "da emissão das Notas fiscais. Esse intervalo de datas deverá", "pertencer sempre a um determinado mês.",
     "   Serão selecionadas somente Notas Fiscais de Serviços."}},
    kIntoFile{"Gravação de Documentos de Serviços em formato Texto (TXT)",
              "FATURAMENTO - GRAVAÇÃO DE DOCUMENTOS DE SERVIÇOS EM FORMATO TEXTO",
              {"   Esta função irá possibilitar a gravação de um Arquivo com",
               "Documentosde serviços, que já foram emitidos anteriormente por este",
               "sistema, para que possa ser utilizado na Escrituração fiscal (LIVROS).",
               "   Para esta gravação poderá ser fornecido, um intervalo de datas",
               "da emissão das Notas fiscais. Se nada for informado será",
               "considerado todo o Cadastro de Pedidos de Vendas.",
               "   O Arquivo gerado possui um LayOut próprio, com registros de",
               "controle, que está definido no Manual do Sistema.",
               "   Serão selecionadas somente Notas Fiscais de Serviços."}};

const Wording& wording() {
    return znGERAL.keepsBooks() ? kIntoBooks : kIntoFile;
}

// The documents take their tax situations from what this form leaves in the settings.
constexpr const char* kSection = "GRAVADOCTOFISCAL";

constexpr int kDigitsOfNfse = 15;  // some cities begin with the year

class TFRMAEXGRAVADOCTOFISCAL : public NotesOfAccountForm {
  public:
    TFRMAEXGRAVADOCTOFISCAL() : NotesOfAccountForm(wording().caption) {
        remembered(TXTCSTPISDOC, kSection, "CSTPISSERV");
        remembered(TXTCSTFINDOC, kSection, "CSTFINSERV");
        if (!znGERAL.keepsBooks()) return;
        leaveOut(withCustomers);
        leaveOut(recipient.field);
    }

    AmountRange& nfses =
        amounts({"NUMNFEPED", "No. da NFeS", "NÚMERO DA NFeS INICIAL MAIOR QUE NÚMERO FINAL.", "No. da NFeS"},
                kDigitsOfNfse, 0);
    RecipientOfFile recipient{
        single("TXTEMAILREMESSA", "E-mail para a remessa do arquivo gerado", *new LineEdit(60)), kSection,
        "EMAILGERADOCTO"};
    QCheckBox& withCustomers = remembered(
        option("CHKGERCONTACLI", "Gerar clientes para a Escrituração Fiscal ?"), kSection, "GERACLIENTE");
    CONTROL(LineEdit, TXTCSTPISDOC, 2);
    CONTROL(LineEdit, TXTCSTFINDOC, 2);

  private:
    void layOutRest(Panel page) override {
        Panel situations = page.group("Códigos de Situação Tributária (para gravação dos serviços)");
        addSituation(situations, "CST do PIS da operação", TXTCSTPISDOC, LBLCSTPISDOC);
        addSituation(situations, "CST do Cofins da operação", TXTCSTFINDOC, LBLCSTFINDOC);
    }

    void addSituation(Panel panel, const QString& caption, LineEdit& field, QLabel& name) {
        panel.row(caption, field, name);
        name.setMinimumWidth(name.fontMetrics().averageCharWidth() * 55);
        setMandatory(field);
        lookUp(field, [&field] { TmanCST_PISCOFINS().CST_PC_SELECIONA(field); });
        connect(&field, &QLineEdit::textChanged, &name, [&name](const QString& situation) {
            name.setText(TmanCST_PISCOFINS().CST_PIS_COFINS_PESQNOME(situation, sdaSEM_CODIGO));
        });
    }

    bool confirm() override {
        REGISTRA("GRAVADOCTO_MANUT_KMENS");
        if (znGERAL.keepsBooks() &&
            !checkOneMonth("DATA DA EMISSÃO INICIAL NÃO FOI INFORMADA. PARA INTEGRAÇÃO LOCAL É OBRIGATÓRIA."))
            return false;
        return SelectionForm::confirm();
    }

    bool checkSelection() override {
        if (!znGERAL.keepsBooks() && !VALIDA_CAMPOdeEMAIL(recipient.address(), tpinfOPCIONAL))
            return refuse(recipient.field, KMENS_GERAL);
        for (LineEdit* situation : {&TXTCSTPISDOC, &TXTCSTFINDOC})
            if (!TmanCST_PISCOFINS().CST_PIS_COFINS_DBSEEK(situation->text(), msgSEM_MENSAGEM,
                                                           tpinfOBRIGATORIO))
                return refuse(*situation, KMENS_GERAL);
        recipient.remember();
        return true;
    }

    CONTROL(QLabel, LBLCSTPISDOC);
    CONTROL(QLabel, LBLCSTFINDOC);
};

class ServiceDocumentsRun : SkippedNotes {
  public:
    void AEX_MESMOGRAVADOCTOFISCAL();

  private:
    bool write();
    bool takes(const Table& order);
    void countAll(const OrdersOfPeriod& orders);
    void AEX_GRAVA_DOCUMENTO(TmanFATURPED order);
    QStringList deliverFile();
    void IMPRIME_TOTAISdoPROCESSAMENTO(const QStringList& destination);

    TznPRINT oPRINT;
    TFRMAEXGRAVADOCTOFISCAL m_form;
    TfatgraDOCTOFISCAL m_file;
    int KPEDPESQUISADOS = 0, KNOTAdePRODUTO = 0, KTOTGRAVADOSCANCELADOS = 0, KTOTGRAVADOSNORMAIS = 0;
    double KTOTVALGRAVADOSNORMAIS = 0;
};

bool isNoDocument(const OrderStage& order) {
    return order.SITUAPED == "N" || order.EMITENFPED != "S";
}

bool isNoteOfGoods(const OrderStage& order) {
    return !isNoDocument(order) && order.CONTEUDPED != "S";
}

// A long number stands apart: see IssuedNfse.
double nfseOf(const Table& order) {
    return order.isEmpty("PROTNFEPED") ? order.number("NUMNFEPED") : order.text("PROTNFEPED").toDouble();
}

// Those of other days under the first reason that their stage gives.
void ServiceDocumentsRun::countAll(const OrdersOfPeriod& orders) {
    KPEDPESQUISADOS = orders.all();
    KNAOEMITIDOS = orders.all(isNoDocument);
    KNOTAdePRODUTO = orders.all(isNoteOfGoods);
    KFORAdoPERIODO = orders.ofOtherDays(
        [](const OrderStage& order) { return !isNoDocument(order) && !isNoteOfGoods(order); });
}

bool ServiceDocumentsRun::takes(const Table& order) {
    const OrderStage stage = OrderStage::of(order);
    if (isNoDocument(stage)) return skip(KNAOEMITIDOS);
    if (isNoteOfGoods(stage)) return skip(KNOTAdePRODUTO);
    const double nfse = nfseOf(order);
    const bool isWanted = m_form.nfses.isOpen() || (nfse != 0 && m_form.nfses.contains(nfse));
    if (!isWanted || !m_form.notes.contains(order.integer("NUMNFPED"))) return skip(KNFENAOSEL);
    if (!m_form.takesAccountOf(order)) return skip(KCONTACORRENTE);
    return CONTACLI.DBSEEK(order.text("CODCLIPED"), msgCOM_MENSAGEM, tpinfOPCIONAL) || skip(KSEMCLIENTE);
}

// Under the order's lock, so that the books never get it as it was before its NFS-e or its cancellation.
void ServiceDocumentsRun::AEX_GRAVA_DOCUMENTO(TmanFATURPED order) {
    if (!znGERAL.keepsBooks()) {
        m_file.GRAVA_INTERFACE_EXTERNA(PREPARACAOdoDOCTO_FISCAL(order), m_form.withCustomers.isChecked());
    } else if (!allOrNothing([&] { return lockAndReload(order, order) && writeBookDocument(order); })) {
        oPRINT.LINHA(1).COLUNA(0, QString("DOCUMENTO NÃO GRAVADO - Pedido: %1 - Nota: %2")
                                      .arg(order.campNUMEROPED)
                                      .arg(order.campNUMNFPED));
        return;
    }
    ++(order.isCancelled() ? KTOTGRAVADOSCANCELADOS : KTOTGRAVADOSNORMAIS);
    if (!order.isCancelled()) KTOTVALGRAVADOSNORMAIS = cents(KTOTVALGRAVADOSNORMAIS + order.campVALCONTPED);
}

// Returns what the report says of it. A file of that name from an earlier run is never sent.
QStringList ServiceDocumentsRun::deliverFile() {
    const QDate &first = m_form.period.from, &last = m_form.period.to;
    const QString path = GERA_NOMEARQSAIDA({.folder = "FATURA",
                                            .name = "NotasFiscais",
                                            .start = TznOBRVCL::DTOC(first),
                                            .end = TznOBRVCL::DTOC(last)});
    if (m_file.isEmpty() || !m_file.GRAVA_TRAILLER_INTERFACE(path)) return {"Arquivo NÃO gravado: " + path};
    const QString written = "Arquivo gravado: " + path, address = m_form.recipient.address();
    if (address.isEmpty()) return {written};
    const bool isSent =
        sendCoveringLetter({.address = address,
                            .subject = "Remessa de Documentos de Serviços - Faturamento",
                            .file = path,
                            .addressee = DMARQUIVOS.TBEMPREINS.text("NOMEESCRIT"),
                            .attention = "A/c do Depto Fiscal",
                            .reference = MONTA_TEXTO("Notas fiscais emitidas - período", first, last),
                            .text = {"         Segue em anexo o arquivo gerado pelo Sistema de Faturamento",
                                     "conforme o período de referência especificado acima, para integração",
                                     "com o Sistema Zuno de Escrituração Fiscal."}},
                           msgSEM_MENSAGEM);
    return {written, "",
            (isSent ? "E-mail com Arquivo enviado para: " : "ERRO NO ENVIO DO E-MAIL PARA: ") + address};
}

void ServiceDocumentsRun::IMPRIME_TOTAISdoPROCESSAMENTO(const QStringList& destination) {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    const auto situation = [](const LineEdit& code) {
        return TmanCST_PISCOFINS().CST_PIS_COFINS_PESQNOME(code.text(), sdaCOM_CODIGO);
    };
    QStringList parameters{
        "Integração com a Escrita Fiscal.......... ?: " + INTEGRACAOtoTEXTO(znGERAL.STR_I_LIVROS),
        "CST do PIS da operação.....................: " + situation(m_form.TXTCSTPISDOC),
        "CST da COFINS da operação..................: " + situation(m_form.TXTCSTFINDOC)};
    if (!znGERAL.keepsBooks())
        parameters << "Gerar clientes para a Escrituração Fiscal ?: " +
                          TRSIMNAO(BOLtoSTR(m_form.withCustomers.isChecked()), sdaCOM_CODIGO, trsnASSUME_NAO);
    const int written = KTOTGRAVADOSCANCELADOS + KTOTGRAVADOSNORMAIS;
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    printClosingLines(oPRINT, parameters);
    printClosingLines(
        oPRINT, lines(KPEDPESQUISADOS, KPEDPESQUISADOS - written, "   - No. NFeM/NFeS Não selecionados.: ")
                    << counted("   - Notas de Produtos..............: ", KNOTAdePRODUTO) +
                           " [Grava somente de Serviço]");
    printClosingLines(oPRINT,
                      {counted("Total de Pedidos Selecionados.......: ", written) + " [Documentos gravados]",
                       counted("   - Pedidos Cancelados.............: ", KTOTGRAVADOSCANCELADOS),
                       counted("   - Pedidos Não Cancelados.........: ", KTOTGRAVADOSNORMAIS), "",
                       "Total do Valor Contábil Gravado.....: " + moneyInColumn(KTOTVALGRAVADOSNORMAIS) +
                           " [somente Não cancelados]"});
    printClosingLines(oPRINT, destination);
}

void ServiceDocumentsRun::AEX_MESMOGRAVADOCTOFISCAL() {
    REGISTRA("AEX_MESMOGRAVADOCTOFISCAL");
    oPRINT.run({.title = wording().title, .width = 130, .explanation = wording().explanation},
               [this] { return m_form.exec() && write(); });
}

bool ServiceDocumentsRun::write() {
    std::optional<TabrfecLIVRODOC> book;
    if (znGERAL.keepsBooks() && !book.emplace(m_form.period.from.month())) return false;
    oPRINT.TITESQ_HORA();
    m_form.period.addTo(oPRINT);
    oPRINT.TITESQ_MONTA_GERAL("Conta", m_form.account.text());
    m_form.notes.addTo(oPRINT);
    m_form.nfses.addTo(oPRINT);
    OrdersOfPeriod orders(m_form.period.from, within("DATCONTPED", m_form.period));
    const bool isRead = forEachOrder(orders, [this](Table& order) {
        ++KPEDPESQUISADOS;
        if (!takes(order)) return;
        const Position position(order);
        AEX_GRAVA_DOCUMENTO(loadCurrentOrder(order));
    });
    if (isRead) countAll(orders);
    if (!isRead && !book) return false;  // what is in the books by now must be reported
    IMPRIME_TOTAISdoPROCESSAMENTO(
        book ? QStringList{"Cadastro de Documentos Fiscais: " + DMLIVROS.TBLIVRODOC.path()} : deliverFile());
    return true;
}

}  // namespace

void AEX_GRAVADOCTOFISCAL() {
    REGISTRA("=1=>AEX_GRAVADOCTOFISCAL");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS) || !TznADM::VERIFICA_INTEGRACAOcomMODULO(znLIVROS)) return;
    const OpenTables tables(tablesOfOrderChanges());
    if (tables) ServiceDocumentsRun().AEX_MESMOGRAVADOCTOFISCAL();
}
