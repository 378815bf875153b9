// How customers are maintained, queried and deleted.
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/contracts.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/state.h"
#include "framework/tables/pictures.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/code_masks.h"
#include "parties/agreements.h"
#include "parties/attendance.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "parties/party_form.h"
#include "parties/party_register.h"
#include "platform/ui/picture_box.h"
#include "platform/ui/text_color.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

Table& customers = DMCONTAS.TBCONTACLI;

class TFRMCONTACLIINCALT : public PartyForm {
  public:
    TFRMCONTACLIINCALT(TmanCONTACLI& customer, TfmINCALT mode);
    int exec() override;

  private:
    QString codeForAgreements();
    void addActions(Panel page);
    void addReceivables(Panel page);
    void addBilling(Panel page);
    void addParameters(Panel page);
    void addCustomersDefaults(Panel page);
    void addTexts(Panel page);
    void addBalance(Panel page);
    void addPicture(Panel page);
    void followRegistration();

    TmanCONTACLI& m_customer;
};

TFRMCONTACLIINCALT::TFRMCONTACLIINCALT(TmanCONTACLI& customer, TfmINCALT mode)
    : PartyForm(customer, mode), m_customer(customer) {
    addActions(addGeneral("Situação do Cliente")[1]);
    addReceivables(body().tab("&Recebimento"));
    addBilling(body().tab("Faturamento"));
    addParameters(body().tab("Parâmetros"));
    addCustomersDefaults(body().tab("Padrões"));
    addAccounting(body().tab("Contá&bil"), "Conta Contábil do Cliente", customer.CTBCRECLI,
                  "Conta Contábil de Receita", "Centro de Custo de Crédito");
    addTexts(body().tab("Observações"));
    addRegistrations(body().tab("Outras"));
    followRegistration();
    if (isDisplay()) addBalance(body().tab("Saldo &Atual"));
}

// Until the user says otherwise, who has no state registration is no taxpayer.
void TFRMCONTACLIINCALT::followRegistration() {
    const auto isRegistered = [](const QString& text) {
        return TzncnpjieTRATA::IE_QUAL_CONTEUDO(text) == inscrestIE;
    };
    // Who is copied may have been no taxpayer in spite of his registration; the copy gets one of its own.
    const bool wasSaid = m_customer.ISCONTICMCLI ? formMode() != fmINCLUSAO : !isNew();
    if (wasSaid && m_customer.ISCONTICMCLI != isRegistered(m_customer.END_INSCR))
        m_customer.KISCONTICMINFORMADO = true;
    auto& registration = *findChild<QLineEdit*>("TXTINSCRCLI");
    auto& isTaxpayer = *findChild<QCheckBox*>("CHKCONTICMCLI");
    connect(&isTaxpayer, &QCheckBox::clicked, this, [this] { m_customer.KISCONTICMINFORMADO = true; });
    connect(&registration, &QLineEdit::textChanged, this,
            [this, &isTaxpayer, isRegistered](const QString& text) {
                if (!m_customer.KISCONTICMINFORMADO) isTaxpayer.setChecked(isRegistered(text));
            });
}

// What was agreed on with a new customer is stored with him, or given up with him. A picture is no part of a
// group of changes.
int TFRMCONTACLIINCALT::exec() {
    const int result = PartyForm::exec();
    const QString& waiting = m_customer.KCODIGOdosACORDOS;
    if (waiting.isEmpty()) return result;
    if (result == Accepted)
        TmanIMAGEM::renamePicture("CONTACLI", waiting, m_customer.CODIGO);
    else if (deleteAgreements(waiting))
        TmanIMAGEM::discardPicture("CONTACLI", waiting);
    return result;
}

QString TFRMCONTACLIINCALT::codeForAgreements() {
    if (!isNew()) return m_customer.CODIGO;
    QString& code = m_customer.KCODIGOdosACORDOS;
    if (code.isEmpty()) code = codeForNewAgreements();
    return code;
}

void TFRMCONTACLIINCALT::addActions(Panel page) {
    Button &prices = adopt(*new Button("&Tabela de Preços"), "BTNTABELAdePRECOS"),
           &services = adopt(*new Button("Ser&viços"), "BTNSERVICOS"),
           &contracts = adopt(*new Button("Co&ntratos"), "BTNCONTRATOS");
    page.row(prices, services, contracts);
    prices.setEnabled(ESTOQMAT.isInUse());
    const auto onClick = [this](Button& button, const std::function<void(const QString& code)>& open) {
        connect(&button, &QPushButton::clicked, this, [this, open] {
            const auto typed = typedCode();
            if (!typed) return;
            const QString code = codeForAgreements();
            setCustomerInTitles(code, *typed);
            open(code);
        });
    };
    if (isDisplay()) {
        const QString lastBilled = customers.text("ULTMESSCLI");
        onClick(prices, [](const QString& code) { CONTATPR.CONSULTA_DE({code}); });
        onClick(services, [lastBilled](const QString& code) { CONTASER_MATRIZ_MOSTRA(code, lastBilled); });
        onClick(contracts, CONTACON_MATRIZ_MOSTRA);
    } else {
        onClick(prices, [](const QString& code) {
            CONTATPR.MANUT_DE({code}, "Tabela de Preços do Cliente: " + customerInTitles(code));
        });
        onClick(services, CONTASER_MANUT);
        onClick(contracts, [](const QString& code) { CONTACON_MANUT(code); });
    }
    addPicture(page);
}

void TFRMCONTACLIINCALT::addPicture(Panel page) {
    PictureBox& picture = adopt(*new PictureBox({120, 80}), "IMGIMAGEMCLI");
    page.row("Imagem", picture);
    if (!isNew()) TmanIMAGEM::IMG_APRESENTACAOdeIMAGEM("CONTACLI", m_customer.CODIGO, picture);
    if (isDisplay()) return;
    picture.setToolTip("Clique duplo: escolhe a imagem do cliente. Botão direito: exclui a imagem.");
    connect(&picture, &PictureBox::doubleClicked, this, [this, &picture] {
        if (typedCode())
            TmanIMAGEM::IMG_CADASTRAMENTOdeIMAGEM_CLIENTE("CONTACLI", codeForAgreements(), picture);
    });
    connect(&picture, &PictureBox::rightPressed, this, [this, &picture] {
        if (picture.image().isNull()) return;
        TmanIMAGEM::IMG_EXCLUSAOdeIMAGEM("CONTACLI", codeForAgreements(), picture);
    });
}

void TFRMCONTACLIINCALT::addReceivables(Panel page) {
    TmanCONTACLI& c = m_customer;
    page.row("Sacador / Avalista", field(c.campSACAVALCLI));
    page.row("% de desconto com retenção", field(c.campPERDESCLI));
    page.row("Administradora", field(c.campCODADMCLI), nameOf(c.campCODADMCLI));
    page.row("Limite Credito (R$)", field(c.campLIMCRECLI));
    page.add(choice(c.campOPCDEBCLI, "Opção de Débito Automático",
                    {{"N", "Não Definido"},
                     {"A", "Débito Autorizado"},
                     {"B", "Cancelado pelo Banco"},
                     {"C", "Cancelado pelo Usuário"}}));
    addBankAccount(page.group("Conta Corrente para Débito Automático"), c.campBANRECCLI, c.campAGERECCLI,
                   c.campCCCRECCLI, choice(c.campTIPCCCCLI, "", accountKinds));
    page.group("Débito Automático")
        .row("Data da Autorização", field(c.campDATOPCDEB), "Data do Cancelamento", field(c.campDATCANDEB));
    page.group("Dados do Cartão de Crédito")
        .row("Número de Referência de Autorização", field(c.campTOKCARCCLI, 16), "Validade do Cartão",
             month(c.campVALCARCCLI));
}

void TFRMCONTACLIINCALT::addBilling(Panel page) {
    TmanCONTACLI& c = m_customer;
    page.group("Isenção de Zona Franca ?")
        .row(choice(c.campISENTOZFCLI, "", {{"N", "Não"}, {"A", "Ambos"}, {"P", "IPI"}, {"C", "ICMS"}},
                    "RADISENTOZFCLI"),
             "Inscrição na SUFRAMA", field(c.INSCSUF, "TXTINSCSUFCLI"));
    Panel contract = page.group("Cobrança por Contrato");
    contract.add(
        choice(c.campPERCONCLI, "",
               {{"N", "Não Tem"}, {"M", "Mensal"}, {"B", "Bimestral"}, {"T", "Trimestral"}, {"A", "Anual"}},
               "RADPERCONCLI"));
    contract.row("Último Mês emitido:", "Prestação Serviço", month(c.campULTMESSCLI), "Recibo Locação",
                 month(c.campULTMESLCLI));
    Panel history = page.group("Histórico da Nota somente para notas de contratos");
    history.row(field(c.campISDETFATCLI, "Nota Fiscal detalha itens do faturamento ?", "CHKDETFATCLI"));
    history.row("Histórico", field(c.campHISTMANCLI));
    Panel mail = page.group("E-mail para Fiscal e Cobrança");
    mail.row("Destinatário:", field(c.campEMAINFECLI));
    mail.row("Cópia com:", field(c.campEMAICOPCLI));
    page.row("No. de pedido fixo", field(c.campPEDFIXCLI), "Grupo do Cliente", field(c.campGRUPOCLI));
    page.row("Seu código de Fornecedor", field(c.campCODFORCLI), "Documento Legal do Exterior",
             field(c.DOCEXTE));
}

void TFRMCONTACLIINCALT::addParameters(Panel page) {
    TmanCONTACLI& c = m_customer;
    const auto [left, right] = page.columns<2>();
    Panel choices = left, switches = right;
    choices.add(choice(c.campBLOQFATCLI, "Bloqueio para o Faturamento ?",
                       {{"B", "Sim"}, {"N", "Não"}, {"S", "Confirma pelo usuário"}}, "RADBLOQFATCLI"));
    choices.add(choice(c.campDESTMERCLI, "Destino da mercadoria",
                       {{"S", "Consumidor Final"}, {"N", "Revenda"}, {"D", "Define no pedido"}},
                       "RADDESTMERCLI"));
    choices.add(choice(c.campTIPEMPCLI, "Empresa", {{"B", "Pública"}, {"R", "Privada"}}, "RADTIPEMPCLI"));
    choices.add(choice(c.campTIPEMICLI, "Cliente emite...",
                       {{"N", "Nota fiscal de Serviço"}, {"R", "Recibo de Serviço"}}, "RADTIPEMICLI"));
    choices.add(choice(c.campSEXOCLI, "Sexo do Cliente",
                       {{"M", "Masculino"}, {"F", "Feminino"}, {"N", "Não se Aplica"}}, "RADSEXOCLI"));
    const auto add = [&](bool& value, const char* caption, const char* name) {
        switches.add(field(value, caption, name));
    };
    add(c.ISCLIISEIPI, "Cliente Isento/Suspenso do IPI ?", "CHKCLIISEIPI");
    add(c.ISUTIRAIZCNPJ, "Utiliza raiz CNPJ p/ Pis/Cofins/Csll ?", "CHKUTIRAIZCNPJ");
    add(c.ISCLIISERECIRF, "Isento de Retenção do IRRF ?", "CHKCLIISERECIRF");
    add(c.ISCLIISERECISS, "Isento de Retenção do ISS ?", "CHKCLIISERECISS");
    add(c.ISCLIISERECPIS, "Isento de Retenção de PIS ?", "CHKCLIISERECPIS");
    add(c.ISCLIISERECFIN, "Isento de Retenção de COFINS ?", "CHKCLIISERECFIN");
    add(c.ISCLIISERECCSO, "Isento de Retenção de CSLL ?", "CHKCLIISERECCSO");
    add(c.ISCONTICMCLI, "Cliente é Contribuinte de ICMS ?", "CHKCONTICMCLI");
    switches.add(
        field(c.campUTILIMCLI, "Cliente controla limite de Pis/Cofins/Csll ?", "CHKUTILIMCLI", "C", "M"));
    add(c.ISEMIBRUCLI, "Emite valor bruto na fatura ?", "CHKEMIBRUCLI");
    switches.row("Data do nascimento", field(c.campDATNASCCLI));
    if (!isDisplay()) return;
    QLabel& block =
        show(page, "Bloqueio Validação ?", "LBLBLOQVALCLI", c.campISBLOQVALCLI ? "Bloqueado" : "Liberado");
    if (c.campISBLOQVALCLI) setTextColor(block, colors::Red);
    show(page, "Tem correção de contrato ?", "LBLTEMCORCON",
         TRSIMNAO(ABREFLAG(flg17TEMCORCON), sdaCOM_CODIGO, trsnASSUME_NAO));
    show(page, "Marcado ?", "LBLMARCADOCLI", CONTACLI_TRMARCADOCLI.textOf(ABREFLAG(flg09MARCADOCLI)));
}

void TFRMCONTACLIINCALT::addCustomersDefaults(Panel page) {
    TmanCONTACLI& c = m_customer;
    addDefaults(page);
    page.row("Condição Pagto", field(c.CODTCPCLI), nameOf(c.CODTCPCLI));
    LineEdit& salesman = field(c.CODVENCLI);
    page.row("Código Vendedor", salesman, nameOf(c.CODVENCLI));
    if (znGERAL.KznSISTEMAATUAL == znLIVROS) salesman.setEnabled(false);
    page.row("Conta Corrente-dac", field(c.CODCCCCLI, "TXTCODCCCCLI"), nameOf(c.CODCCCCLI));
    MaskedEdit& cfop = masked(c.CODFISCLI, KMASCARAdoCFOP);
    page.row("CFOP principal", cfop);
    addActivity(page);
    if (isDisplay())
        show(page, "Última Transportadora", "LBLCODTRACLI", customers.text("CODTRACLI"));
    else
        LIVROFIS.offerIn(*this, cfop);
}

void TFRMCONTACLIINCALT::addTexts(Panel page) {
    TmanCONTACLI& c = m_customer;
    Panel remarks = page.group("Observação para o Cliente");
    remarks.row(field(c.OBS));
    addLines(remarks, c.vtOBSGERCLI, "TXTOBSGERCLI");
    addLines(page.group("Mensagem do Cliente ( para emissão do boleto )"), c.vtMENSBOL, "TXTMENSBOL");
    page.row("Equipamento / Serviço", field(c.campEQUIPCONT));
    page.row("Frase Secreta (para remessa de E-mails)", line(c.vtFRASEGCLI, "TXTFRASEGCLI"));
}

// What receivables and invoices have brought about.
void TFRMCONTACLIINCALT::addBalance(Panel page) {
    const auto amount = [](double value) { return moneyInColumn(value).trimmed(); };
    const auto day = [](const char* column) {
        return TznOBRVCL::DtoEDICAO(customers.date(column)).trimmed();
    };
    const auto [left, right] = page.columns<2>();
    Panel open = Panel(left).group("Títulos em aberto"), last = Panel(right).group("Último movimento"),
          quotes = Panel(left).group("Cotações de Vendas"), others = Panel(right).group("Outros dados");
    show(open, "Títulos", "LBLQTDCOMACLI", QString::number(customers.integer("QTDCOMACLI")));
    show(open, "Valor em R$", "LBLTOTALCZCLI", amount(customers.number("TOTALCZCLI")));
    show(open, "Valor em moeda", "LBLTOTALMOCLI", amount(customers.number("TOTALMOCLI")));
    show(open, "Atraso médio", "LBLMEDIAATR", QString::number(customers.integer("MEDIAATR")) + " dias");
    show(open, "Limite de Crédito", "LBLLIMCRECLI", amount(customers.number("LIMCRECLI")));
    const CREDITO_DISPONIVEL credit = APURA_CREDITO_DISPONIVEL();
    QLabel& available =
        adopt(*new QLabel(amount(credit.vtcliVALOR_CREDITO_DISPONIVEL)), "LBLCREDITO_DISPONIVEL");
    available.setStyleSheet("color: " + credit.vtcliCOLOR_CREDITO_DISPONIVEL.name());
    open.row("Crédito disponível", available);
    show(last, "Último pagamento", "LBLULTNEGDAT", day("ULTNEGDAT"));
    show(last, "Valor pago", "LBLULTNEGVAL", amount(customers.number("ULTNEGVAL")));
    show(last, "Última Nota Fiscal", "LBLULTNNFCLI", QString::number(customers.integer("ULTNNFCLI")));
    show(last, "Valor da Nota", "LBLULTFATCLI", amount(customers.number("ULTFATCLI")));
    show(last, "Último mês faturado", "LBLULTMESSCLI", customers.text("ULTMESSCLI"));
    show(last, "Última geração da IN 86", "LBLDATGERIN86", day("DATGERIN86"));
    show(quotes, "Última Cotação", "LBLULTCOTCLI", QString::number(customers.integer("ULTCOTCLI")));
    show(quotes, "Data da Cotação", "LBLDATCOTCLI", day("DATCOTCLI"));
    show(quotes, "Total de Cotações", "LBLQTDCOTCLI", QString::number(customers.integer("QTDCOTCLI")));
    show(others, "Código anterior", "LBLCODANTACLI", customers.text("CODANTACLI"));
    show(others, "Moeda", "LBLCODMOECLI", customers.text("CODMOECLI"));
    show(others, "Valor", "LBLVALORCLI1", amount(customers.number("VALORCLI1")));
    show(page, "Sequência: Fiscal", "LBLSEQCODCAD",
         TznOBRVCL::INTtoSTR_ZEROS(customers.integer("SEQCODCAD"), 4));
    show(page, "Sequência: Serviços", "LBLSEQSERCLI",
         TznOBRVCL::INTtoSTR_ZEROS(customers.integer("SEQSERCLI"), 4));
    show(page, "Origem do cadastro", "LBLORIGEMCLI", originOf(m_customer.ORIGEMCLI));
}

// Deletion

Register::Use customersUse(Table& table, const char* column, const QString& where,
                           const QString& condition = {}) {
    return partyUse(table, column, where, "CLIENTE", condition);
}

bool deleteRelated() {
    const QString code = customers.text("CODIGOCLI");
    return deletePartysRecords(customers) && deleteAgreements(code);
}

}  // namespace

const Register CONTACLI{
    .table = customers,
    .nameColumn = "RAZSOCCLI",
    .notInformed = "CÓDIGO DO CLIENTE NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES: %1",
    .alreadyExists = "INCLUSÃO DE CLIENTE JÁ EXISTENTE NO CADASTRO: %1",
    .alreadyExistsWhenTyped = "NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE CLIENTES.",
    .right = 4,
    .form = openRegisterForm<TmanCONTACLI, TFRMCONTACLIINCALT>,
    .isDuplicable = true,
    .columns = partyColumns("Cliente", "CLI"),
    .criteria = {{"Código do Cliente", "CODIGOCLI"},
                 {"Bairro", "BAIRROCLI"},
                 {"Celular", "CELULARCLI"},
                 {"Cep", "CEPCLI"},
                 {"CNAEconômica", "ATIECONCLI"},
                 {"CNPJ/CPF", "CGCCLI"},
                 {"Código de Área (Unidade)", "CODARECLI"},
                 {"Código do Vendedor", "CODVENCLI"},
                 {"Código Administradora", "CODADMCLI"},
                 {"Condição de Pagamento", "CODTCPCLI"},
                 {"Data da Inclusão", "DATAINC"},
                 {"E-mail do Contato", "EMAILCLI"},
                 {"Estado", "ESTADOCLI"},
                 {"Fax", "FAXCLI"},
                 {"Grupo do Cliente", "GRUPOCLI"},
                 {"Inscrição C.C.M.", "CCMCLI"},
                 {"Inscrição Estadual", "INSCRCLI"},
                 {"Logradouro", "ENDERECLI"},
                 {"Município", "CIDADECLI"},
                 {"Nome de Fantasia", "NOMEFANCLI"},
                 {"Nome do Contato", "NOMECONCLI"},
                 {"Número do Imóvel", "NUMENDCLI"},
                 {"Observações do Cliente", "OBSCLI"},
                 {"Razão Social", "RAZSOCCLI"},
                 {"Situação do Cliente [A)tivo, iN)ativo]", "SITUATICLI"},
                 {"Telefone", "TELEFOCLI"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST, &DMCONTAS.TBCONTAEND},
    .usedBy = {customersUse(DMFATURA.TBFATURPED, "CODCLIPED", "NO CADASTRO DE PEDIDOS DE VENDAS"),
               customersUse(DMFATURA.TBFATURHPE, "CODCLIPED", "NO CADASTRO HISTÓRICO DE PEDIDOS DE VENDAS"),
               customersUse(DMFATURA.TBFATURCTV, "CODCLICTV", "NO CADASTRO DE COTAÇÕES DE VENDAS"),
               customersUse(DMFATURA.TBFATURHCT, "CODCLICTV", "NO CADASTRO HISTÓRICO DE COTAÇÕES DE VENDAS"),
               customersUse(DMFATURA.TBFATURors, "CODCLI", "NO CADASTRO DE ORDENS DE SERVIÇOS"),
               customersUse(DMFATURA.TBFATUREQU, "CODCLIEQU", "NO CADASTRO DE EQUIPAMENTOS"),
               customersUse(DMFATURA.TBFATURCCM, "CODCLICCM", "NO CADASTRO DE CONTRATOS DE MANUTENÇÃO"),
               customersUse(DMESTOQUE.TBESTOQdep, "CLIFORDEP", "NA POSIÇÃO DO ESTOQUE POR DEPÓSITO",
                            stockHeldBy("C")),
               customersUse(DMLIVROS.TBLIVRODOC, "CLIFORDOC", "NO CADASTRO DE DOCUMENTOS FISCAIS",
                            "TIPONFDOC = 'S'"),
               customersUse(DMCONTAS.TBCONTAGER, "CLIFORGER", "NA TABELA PARA GERAÇÃO DE COMPROMISSOS",
                            "TIPOCOMGER = 'R'")},
    .showsFirstUseOnly = true,
    .refuseDeletion = [] { return commitmentsElsewhere(customers); },
    .confirmFirst = [] { return confirmLossOfCommitments(customers); },
    .deletionQuestion = "Confirma EXCLUSÃO do Cliente selecionado ?",
    .deletionTitle = "Código: {CODIGOCLI}",
    .deletionLog = "Cliente: {CODIGOCLI}",
    .deleteRelated = deleteRelated,
    .deleted =
        [](const QVariantList& key) {
            TmanIMAGEM::discardPicture("CONTACLI", key.first().toString());
            if (TEMfrequenciaNAweb()) EXCLUI_CLIENTEdaFREQUENCIA(key.first().toString());
        },
};
