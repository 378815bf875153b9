#include "order_forms/work_orders/equipment.h"

#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "order_forms/work_orders/maintenance_contracts.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "products/catalogue/products.h"

// The record

TmanFATUREQU::TmanFATUREQU()
    : AddressRecord(FATUREQU),
      NUMSEREQU(text("NUMSEREQU")),
      CODCONEQU(code("CODCONEQU", FATURCCM, tpinfDEPENDE)),
      CODCLIEQU(code("CODCLIEQU", CONTACLI, tpinfOBRIGATORIO)),
      CODMATEQU(code("CODMATEQU", ESTOQMAT, tpinfOBRIGATORIO)),
      CODFOREQU(code("CODFOREQU", CONTAFOR)) {}

void TmanFATUREQU::PREPVAR(TfmINCALT mode) {
    AddressRecord::PREPVAR(mode);
    if (mode == fmDUPLICACAO) NUMSEREQU.clear();
}

static QStringList placeOf(const Cursor& customer) {
    TKTBENDERECO address;
    address.END_ENDERECO = customer.text("ENDERECLI");
    address.END_NUMERO = customer.text("NUMENDCLI");
    address.END_COMPLEMENTO = customer.text("COMPENDCLI");
    return {address.END_ENDCOMPLETO40(), customer.text("CIDADECLI"), customer.text("CEPCLI"),
            customer.text("ESTADOCLI"), customer.text("TELEFOCLI")};
}

void TmanFATUREQU::takePlaceOfCustomer(const QString& former) {
    QString* const fields[] = {&ENDEREEQU, &CIDADEEQU, &CEPEQU, &ESTADOEQU, &TELEFOEQU};
    const auto other = cursorByKey(CONTACLI.table);
    const QStringList place = placeOf(CONTACLI.table),
                      formers = other->seek({former}) ? placeOf(*other) : QStringList();
    for (int i = 0; i < place.size(); ++i)
        if (TznOBRVCL::ISSTREMPTY(*fields[i]) || *fields[i] == formers.value(i)) *fields[i] = place[i];
}

template <class Value>
static Value valueIn(const Cursor& record, const char* column) {
    if constexpr (std::is_same_v<Value, int>)
        return record.integer(column);
    else if constexpr (std::is_same_v<Value, QDate>)
        return record.date(column);
    else
        return record.text(column);
}

void TmanFATUREQU::takeWarrantyOfContract(const QString& formerContract, bool isStored) {
    const auto former = cursorByKey(FATURCCM.table);
    const bool hasFormer = former->seek({formerContract});
    const auto take = [&](auto& field, const char* column) {
        using Value = std::decay_t<decltype(field)>;
        const auto value = valueIn<Value>(FATURCCM.table, column);
        const bool isOfFormer = hasFormer && field == valueIn<Value>(*former, column);
        if (isStored ? value != Value() && isOfFormer : value != Value() || isOfFormer) field = value;
    };
    take(CODFOREQU, "CODFORCCM");
    take(FORGRTEQU, "FORGRTCCM");
    take(DTCOMPEQU, "DTCOMPCCM");
    take(DTEMISEQU, "DTEMISCCM");
    take(NUMNFVEQU, "NUMNFVCCM");
    take(NUMNFCEQU, "NUMNFCCCM");
    take(NUMNFEEQU, "NUMNFECCM");
    take(PRZEMPEQU, "PRZEMPCCM");
    take(PRZEXTEQU, "PRZEXTCCM");
    take(PRZFOREQU, "PRZFORCCM");
    take(PRZPRVEQU, "PRZPRVCCM");
}

QString objectionToContractOfEquipment(const QString& contract) {
    if (contract.isEmpty() || FATURCCM.seek({contract})) return {};
    return "CONTRATO INEXISTENTE NO CADASTRO DE CONTRATOS DE MANUTENÇÃO: " + contract;
}

bool TmanFATUREQU::checkFirst(TfmINCALT) {
    if (NUMSEREQU.trimmed().isEmpty()) return refuse(NUMSEREQU, "NÚMERO DE SÉRIE NÃO FOI INFORMADO.");
    const QString objection = objectionToContractOfEquipment(CODCONEQU);
    return objection.isEmpty() || refuse(CODCONEQU, objection);
}

bool TmanFATUREQU::check(TfmINCALT) {
    if ((NUMNFCEQU != 0) != DTCOMPEQU.isValid())
        return refuse(NUMNFCEQU, "DADOS DA NOTA FISCAL DE COMPRA ESTÃO INCOMPLETOS.");
    const int given = (NUMNFEEQU != 0) + DTEMISEQU.isValid() + (PRZEXTEQU != 0);
    return given == 0 || given == 3 || refuse(NUMNFEEQU, "DADOS DA EXTENSÃO ESTÃO INCOMPLETOS.");
}

// The form

namespace {

class TFRMFATUREQUINCALT : public AddressForm {
  public:
    TFRMFATUREQUINCALT(TmanFATUREQU& unit, TfmINCALT mode) : AddressForm(unit, mode), m_unit(unit) {
        if (!isDisplay()) setWindowTitle("Manutenção do Cadastro de Equipamentos");
        addGeneral(body().tab("Geral"));
        addWarranty(body().tab("Garantia"));
    }

  private:
    void addGeneral(Panel page) {
        page.row("No. de Série", field(m_unit.NUMSEREQU));
        LineEdit &contract = field(m_unit.CODCONEQU), &customer = field(m_unit.CODCLIEQU);
        page.row("Código do Contrato de Manutenção", contract);
        page.row("Cliente", customer, LBLNOMEFANCLI);
        page.row("Produto", field(m_unit.CODMATEQU), nameOf(m_unit.CODMATEQU, "LBLNOMEMAT"));
        showCustomer();

        Panel place = page.group("Local de Instalação");
        MaskedEdit& cep = masked(m_unit.CEPEQU, "99999-999;1; ");
        place.row("CEP", cep, "Telefone", field(m_unit.TELEFOEQU, "TXTTELEFOEQU"));
        LineEdit &street = field(m_unit.ENDEREEQU), &city = field(m_unit.CIDADEEQU),
                 &state = field(m_unit.ESTADOEQU);
        place.row("Endereço", street);
        place.row("Município", city, "Estado", state);
        page.group("Observações").add(memo(m_unit.OBSERVEQU, 2, "MEMOBSERVEQU"));
        if (isDisplay()) return addWorkOrders(page.group("Ordens de Serviço"));

        state.setEnabled(false);
        completeAddress(cep, {.street = &street, .city = &city, .state = &state});
        whenChanged(contract, [this] { return followContract(); });
        whenChanged(customer, [this] { return followCustomer(); });
    }

    void addWorkOrders(Panel group) {
        group.row("Qtde. de OSs em Andamento", field(m_openOrders, 6, "TXTQTDOSEQU"));
        group.row("Data da Última Manutenção", field(m_lastDay, "TXTDTULTEQU"), "No. da Última OS aberta",
                  field(m_lastOrder, 6, "TXTULTOSEQU"));
    }

    void addWarranty(Panel page) {
        page.row("Prazo de Manutenção Preventiva", field(m_unit.PRZPRVEQU, 3), "( Meses )");
        page.row("Nota Fiscal de Venda", field(m_unit.NUMNFVEQU, 9));
        Panel purchase = page.group("Nota Fiscal de Compra");
        purchase.row("Fornecedor", field(m_unit.CODFOREQU), nameOf(m_unit.CODFOREQU));
        purchase.row("Número", field(m_unit.NUMNFCEQU, 9), "Data", field(m_unit.DTCOMPEQU));
        const QString kind = "Tipo de Garantia do Fornecedor";
        if (isDisplay())
            page.row(kind, adopt(*new QLabel(CCM_TRTIPGRTCCM.textOf(m_unit.FORGRTEQU)), "LBLFORGRTEQU"));
        else
            page.add(choice(m_unit.FORGRTEQU, kind, CCM_TRTIPGRTCCM));
        page.group("Garantia ( em Meses )")
            .row("Prazo do Fornecedor", field(m_unit.PRZFOREQU, 3), "Prazo da Empresa",
                 field(m_unit.PRZEMPEQU, 3));
        page.group("Extensão")
            .row("No. da Nota", field(m_unit.NUMNFEEQU, 9), "Data Emissão", field(m_unit.DTEMISEQU), "Prazo",
                 field(m_unit.PRZEXTEQU, 3));
    }

    void showCustomer() {
        LBLNOMEFANCLI.setText(CONTACLI.seek({m_unit.CODCLIEQU}) ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE()
                                                                : QString());
    }

    bool followCustomer() {
        showCustomer();
        if (!CONTACLI.DBSEEK(m_unit.CODCLIEQU, msgCOM_MENSAGEM, tpinfOPCIONAL)) return false;
        if (!m_unit.CODCLIEQU.isEmpty())
            m_unit.takePlaceOfCustomer(std::exchange(m_customer, m_unit.CODCLIEQU));
        return true;
    }

    // Passing through the field again leaves what was typed since. What came from a mistyped one goes with it.
    bool followContract() {
        if (!FATURCCM.DBSEEK(m_unit.CODCONEQU, msgCOM_MENSAGEM, tpinfOPCIONAL)) return false;
        if (!isNew() && m_unit.CODCONEQU.isEmpty()) return true;  // until its next one is typed
        const QString former = std::exchange(m_contract, m_unit.CODCONEQU);
        if (former == m_contract) return true;
        const QString formerCustomer = FATURCCM.seek({former}) ? FATURCCM.table.text("CODCLICCM") : QString();
        FATURCCM.seekOrNone({m_contract});
        m_unit.takeWarrantyOfContract(former, !isNew());
        QString& customer = m_unit.CODCLIEQU;
        const bool isProposed = customer.isEmpty() || (isNew() && customer == formerCustomer);
        if (m_contract.isEmpty() || !isProposed) return true;
        customer = FATURCCM.table.text("CODCLICCM");
        if (CONTACLI.seek({customer})) followCustomer();
        return true;
    }

    TmanFATUREQU& m_unit;
    QString m_contract = m_unit.CODCONEQU, m_customer = m_unit.CODCLIEQU;
    int m_openOrders = FATUREQU.table.integer("QTDOSEQU"), m_lastOrder = FATUREQU.table.integer("ULTOSEQU");
    QDate m_lastDay = FATUREQU.table.date("DTULTEQU");
    CONTROL(QLabel, LBLNOMEFANCLI);
};

}  // namespace

const Register FATUREQU{
    .table = DMFATURA.TBFATUREQU,
    .nameColumn = "CODMATEQU",
    .notInformed = "CÓDIGO DO EQUIPAMENTO NÃO FOI INFORMADO.",
    .notFound = "EQUIPAMENTO INEXISTENTE NO CADASTRO DE EQUIPAMENTOS: %1",
    .alreadyExists = "INCLUSÃO DE EQUIPAMENTO JÁ EXISTENTE NA CADASTRO.",
    .right = 111,
    .form = openRegisterForm<TmanFATUREQU, TFRMFATUREQUINCALT>,
    .isDuplicable = true,
    .columns = {{"No. de Série", "NUMSEREQU", 131},
                {"Cliente", "CODCLIEQU", 135},
                {"Produto", "CODMATEQU", 192}},
    .criteria = {{"CEP de Instalação", "CEPEQU"},
                 {"Código do Contrato", "CODCONEQU"},
                 {"Código do Cliente", "CODCLIEQU"},
                 {"Código do Fornecedor", "CODFOREQU"},
                 {"Código do Produto", "CODMATEQU"},
                 {"Data Emissão da NF de Extensão", "DTEMISEQU"},
                 {"Endereço de Instalação", "ENDEREEQU"},
                 {"Estado de Instalação", "ESTADOEQU"},
                 {"Município de Instalação", "CIDADEEQU"},
                 {"Nota Fiscal de Venda", "NUMNFVEQU"},
                 {"Número da NF de Compra", "NUMNFCEQU"},
                 {"Número da NF de Extensão", "NUMNFEEQU"},
                 {"Número de Série", "NUMSEREQU"},
                 {"Observações", "OBSERVEQU"},
                 {"Telefone de Instalação", "TELEFONEQU"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST},
    // Without it they could no longer be altered.
    .usedBy = {{DMFATURA.TBFATURors,
                {"NUMSERSER"},
                "EQUIPAMENTO COM ORDEM DE SERVIÇO EM ANDAMENTO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Ordem de Serviço: {NUMORDSER}",
                "SITORDSER <> 'C'"}},
    .deletionTitle = "Equipamento: {NUMSEREQU}",
    .deletionLog = "Equipamento: {NUMSEREQU}",
};
