// How suppliers are maintained, queried and deleted.
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "parties/party_form.h"
#include "parties/party_register.h"
#include "parties/suppliers.h"

namespace {

Table& suppliers = DMCONTAS.TBCONTAFOR;

class TFRMCONTAFORINCALT : public PartyForm {
  public:
    TFRMCONTAFORINCALT(TmanCONTAFOR& supplier, TfmINCALT mode);

  private:
    void addOrigin(Panel page);
    void addPayment(Panel page);
    void addPurchases(Panel page);
    void addBalance(Panel page);

    TmanCONTAFOR& m_supplier;
};

TFRMCONTAFORINCALT::TFRMCONTAFORINCALT(TmanCONTAFOR& supplier, TfmINCALT mode)
    : PartyForm(supplier, mode), m_supplier(supplier) {
    const std::array<Panel, 2> general = addGeneral("Situação do Fornecedor");
    if (isDisplay()) addOrigin(general[1]);
    addPayment(body().tab("&Pagamento"));
    Panel defaults = body().tab("Padrões");
    addDefaults(defaults);
    addActivity(defaults);
    defaults.row("Inscrição na SUFRAMA", field(supplier.INSCSUF, 9));
    defaults.row("Código Vinculado", field(supplier.campCODVINCFOR));
    if (isDisplay()) addPurchases(body().tab("Compras"));
    addAccounting(body().tab("Contábil"), "Conta Contábil do Fornecedor", supplier.campCTBDEBFOR,
                  "Conta Contábil de Despesa", "Centro de Custo de Débito");
    Panel remarks = body().tab("Observações").group("Observação para o Fornecedor");
    addLines(remarks, supplier.omanCONTAEND.TEXTO(textoFORNECEDOR), "TXTOBSGERFOR");
    remarks.row(field(supplier.OBS));
    addRegistrations(body().tab("Outras"));
    if (isDisplay()) addBalance(body().tab("Saldo &Atual"));
}

void TFRMCONTAFORINCALT::addOrigin(Panel page) {
    show(page, "Sequência: Fiscal", "LBLSEQCODCAD",
         TznOBRVCL::INTtoSTR_ZEROS(suppliers.integer("SEQCODCAD"), 4));
    show(page, "Origem do cadastro", "LBLORIGEMFOR", originOf(m_supplier.ORIGEMFOR));
    show(page, "Observação", "LBLOBSFOR", m_supplier.OBS);
}

void TFRMCONTAFORINCALT::addPayment(Panel page) {
    TmanCONTAFOR& s = m_supplier;
    const auto add = [&](Panel where, bool& value, const char* caption, const char* name) {
        where.add(field(value, caption, name));
    };
    const auto [left, right] = page.columns<2>();
    add(left, s.ISEMIBORCHE, "Emite Borderô de Cheques ?", "CHKEMIBORCHE");
    add(left, s.ISEMIBORPAG, "Emite dados Conta Corrente no Borderô de Pagtos ?", "CHKEMIBORPAG");
    add(left, s.ISAGRPAGFOR, "Agrupa Pagamentos para remessa ?", "CHKAGRPAGFOR");
    add(left, s.ISNOMCONFAV, "Utiliza Nome do Contato como Favorecido ?", "CHKNOMCONFAV");
    add(right, s.ISFORISERECPIS, "Isento de Retenção do PIS ?", "CHKFORISERECPIS");
    add(right, s.ISFORISERECFIN, "Isento de Retenção do COFINS ?", "CHKFORISERECFIN");
    add(right, s.ISFORISERECCSO, "Isento de Retenção do CSLL ?", "CHKFORISERECCSO");
    add(right, s.ISBLOFAXFOR, "Bloqueia geração fax doctos faltantes ?", "CHKBLOFAXFOR");
    addBankAccount(page.group("Conta Corrente para pagamento"), s.campBANPAGFOR, s.campAGEPAGFOR,
                   s.campCCCPAGFOR, choice(s.campTIPCCCFOR, "", accountKinds, "RADTIPCCCFOR"));
    page.row("Bloqueio para Pagamento ?",
             choice(s.campBLOQPAGFOR, "", {{"B", "Sim"}, {"N", "Não"}, {"S", "Confirma pelo usuário"}},
                    "RADBLOQPAGFOR"));
    page.row(
        "Já cadastrado em São Paulo ?",
        choice(s.campJACADSPFOR, "", {{"S", "Sim"}, {"N", "Não"}, {"A", "não se Aplica"}}, "RADJACADSPFOR"));
    page.row("Documento Legal do Exterior", field(s.DOCEXTE));
}

void TFRMCONTAFORINCALT::addPurchases(Panel page) {
    const auto add = [&](Panel group, const QString& what) {
        const auto number = [&](const QString& column) {
            return TRANSF(suppliers.number(column), "@E 999,999").trimmed();
        };
        const auto day = [&](const QString& column) {
            return TznOBRVCL::DtoEDICAO(suppliers.date(column)).trimmed();
        };
        const QByteArray name = "LBL" + what.toLatin1();
        show(group, "Último número", (name + "ULT").constData(), number("ULT" + what));
        show(group, "Data da emissão", (name + "DAT").constData(), day("DAT" + what));
        show(group, "Data do recebimento", (name + "REC").constData(), day("REC" + what));
        show(group, "Total", (name + "QTD").constData(), number("QTD" + what));
    };
    const auto [left, right] = page.columns<2>();
    add(Panel(left).group("Pedidos de Compra"), "PDCFOR");
    add(Panel(right).group("Cotações"), "CTCFOR");
}

void TFRMCONTAFORINCALT::addBalance(Panel page) {
    show(page, "Atraso médio", "LBLMEDIAATR", QString::number(suppliers.integer("MEDIAATR")) + " dias");
    show(page, "Títulos pendentes", "LBLQTDCOMAFOR", QString::number(suppliers.integer("QTDCOMAFOR")));
    show(page, "Valor total", "LBLTOTALCZFOR", moneyInColumn(suppliers.number("TOTALCZFOR")).trimmed());
    show(page, "Data da última geração da IN 86", "LBLDATGERIN86",
         TznOBRVCL::DtoEDICAO(suppliers.date("DATGERIN86")).trimmed());
}

Register::Use suppliersUse(Table& table, const char* column, const QString& where,
                           const QString& condition = {}) {
    return partyUse(table, column, where, "FORNECEDOR", condition);
}

}  // namespace

const Register CONTAFOR{
    .table = suppliers,
    .nameColumn = "RAZSOCFOR",
    .notInformed = "CÓDIGO DO FORNECEDOR NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO FORNECEDOR INEXISTENTE NO CADASTRO DE FORNECEDORES: %1",
    .alreadyExists = "INCLUSÃO DE FORNECEDOR JÁ EXISTENTE NO CADASTRO: %1",
    .alreadyExistsWhenTyped = "NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE FORNECEDORES.",
    .right = 3,
    .form = openRegisterForm<TmanCONTAFOR, TFRMCONTAFORINCALT>,
    .columns = partyColumns("Fornecedor", "FOR"),
    .criteria = {{"Código do Fornecedor", "CODIGOFOR"},
                 {"Bairro", "BAIRROFOR"},
                 {"Cep", "CEPFOR"},
                 {"CNAEconômica", "ATIECONFOR"},
                 {"CNPJ/CPF", "CGCFOR"},
                 {"Código Vinculado", "CODVINCFOR"},
                 {"Data Geração IN86", "DATGERIN86"},
                 {"Data da Inclusão", "DATAINC"},
                 {"E-mail do Contato", "EMAILFOR"},
                 {"Estado", "ESTADOFOR"},
                 {"Inscrição Estadual", "INSCRFOR"},
                 {"Logradouro", "ENDEREFOR"},
                 {"Município", "CIDADEFOR"},
                 {"Nome de Fantasia", "NOMEFANFOR"},
                 {"Nome do Contato", "NOMECONFOR"},
                 {"Número do Imóvel", "NUMENDFOR"},
                 {"Observação do Fornecedor", "OBSFOR"},
                 {"Razão Social", "RAZSOCFOR"},
                 {"Situação do Fornecedor [A)tivo, iN)ativo]", "SITUATIFOR"},
                 {"Telefone", "TELEFOFOR"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST, &DMCONTAS.TBCONTAEND},
    .usedBy = {suppliersUse(DMLIVROS.TBLIVRODOC, "CLIFORDOC", "NO CADASTRO DE DOCUMENTOS FISCAIS",
                            "TIPONFDOC = 'E'"),
               suppliersUse(DMESTOQUE.TBESTOQpdc, "CODFORPDC", "NO CADASTRO DE PEDIDOS DE COMPRAS"),
               suppliersUse(DMFATURA.TBFATUREQU, "CODFOREQU", "NO CADASTRO DE EQUIPAMENTOS"),
               suppliersUse(DMFATURA.TBFATURCCM, "CODFORCCM", "NO CADASTRO DE CONTRATOS DE MANUTENÇÃO"),
               suppliersUse(DMESTOQUE.TBESTOQdep, "CLIFORDEP", "NA POSIÇÃO DO ESTOQUE POR DEPÓSITO",
                            stockHeldBy("F")),
               suppliersUse(DMCONTAS.TBCONTAGER, "CLIFORGER", "NA TABELA PARA GERAÇÃO DE COMPROMISSOS",
                            "TIPOCOMGER = 'P'")},
    .showsFirstUseOnly = true,
    .refuseDeletion = [] { return commitmentsElsewhere(suppliers); },
    .confirmFirst = [] { return confirmLossOfCommitments(suppliers); },
    .deletionQuestion = "Confirma EXCLUSÃO do Fornecedor selecionado ?",
    .deletionTitle = "Código: {CODIGOFOR}",
    .deletionLog = "Fornecedor: {CODIGOFOR}",
    .deleteRelated = [] { return deletePartysRecords(suppliers); },
};
