#include "parties/party_form.h"

#include <QKeyEvent>

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/messages.h"

using TznOBRVCL::ISSTREMPTY;

// A list that does something with the item that is chosen. The arrow keys open it first, so that nothing
// happens on the way.
class ActionBox : public ChoiceBox {
  public:
    using ChoiceBox::ChoiceBox;

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        const bool isArrow = event->key() == Qt::Key_Down || event->key() == Qt::Key_Up;
        isArrow ? showPopup() : ChoiceBox::keyPressEvent(event);
    }
};

PartyForm::PartyForm(PartyRecord& party, TfmINCALT mode) : AddressForm(party, mode), m_party(party) {
    if (CONTABILIDADEehLOCAL()) m_accounting.emplace(CONTBPLA.table, QList<Table*>{&CONTBCEN.table});
}

// The first tab

std::array<Panel, 2> PartyForm::addGeneral(const QString& situation) {
    PartyRecord& party = m_party;
    Panel page = body().tab("&Geral");
    page.row("Código", TXTCODIGO, "Razão Social", field(party.RAZSOC));
    page.row("Nome de Fantasia", field(party.NOMEFAN), situation,
             choice(party.SITUATI, "", {{"A", "Ativo"}, {"N", "Inativo"}}));

    Panel address = page.group("Endereço");
    MaskedEdit& cep = masked(party.END_CEP, "99999-999;1; ");
    LineEdit &district = field(party.END_BAIRRO), &city = field(party.END_CIDADE),
             &state = field(party.END_ESTADO), &street = field(party.END_ENDERECO);
    address.row("Cep", cep, "Bairro", district, "Município", city, "Estado", state);
    address.row("Logradouro", street, "Número", field(party.END_NUMERO), "Complemento",
                field(party.END_COMPLEMENTO));
    address.row("Telefone", field(party.END_TELEFONE), "Fax", field(party.END_FAX), "Celular",
                field(party.END_CELULAR));
    LineEdit& email = field(party.END_EMAILdoCONTATO);
    address.row("Nome do Contato", field(party.END_NOMEdoCONTATO), "E-mail", email);
    setMandatory(city);
    setMandatory(cep, party.isCustomer());
    if (party.isCustomer()) {
        setMandatory(email);
        email.setToolTip(
            "Os pedidos com NF-e precisam dele. Para quem não tem e-mail, informe NAO_TEM_EMAIL.");
    }
    state.setEnabled(false);  // the municipality tells it
    completeAddress(cep, {&street, &district, &city, &state});

    std::array<Panel, 2> columns = page.columns<2>();
    Panel documents = columns[0].group("Documentos");
    documents.row("C.N.P.J./C.P.F.", field(party.END_CGCCPF));
    documents.row("Inscrição Estadual", field(party.END_INSCR));
    documents.row("Home Page", field(party.HOMEPG));
    if (!isDisplay() && znGERAL.KznSISTEMAATUAL == znLIVROS) {
        QCheckBox& all = adopt(*new QCheckBox("Altera TODOS os Documentos ?"), "CHKALTTODDOC");
        bind(all, party.KISALTTODDOC);
        documents.row(all);
    }

    QStringList kinds;
    for (const int kind : {endCOBRANCA, endENTREGA, endOUTRO})
        kinds << TRTIPOEND(trgerNUMERICOtoTEXTO, {}, kind).toString();
    ActionBox& extra = adopt(*new ActionBox(kinds), party.isCustomer() ? "CMBTIPOENDCLI" : "CMBTIPOENDFOR");
    connect(&extra, &QComboBox::activated, this, &PartyForm::openExtraAddress);
    columns[1].row("Outros endereços", extra);
    return columns;
}

void PartyForm::openExtraAddress(int place) {
    if (isDisplay()) return CONTAEND_CLIFORMOSTRA(m_party.table(), place + 1);
    CONTAEND_INCALT(m_party.omanCONTAEND, place + 1);
    if (m_party.omanCONTAEND.KTBENDERECO(place + 1).END_FLAGALT != fmSEMALTERACAO) noteChange();
}

// The others

void PartyForm::addBankAccount(Panel group, QString& bank, QString& branch, QString& account,
                               RadioGroup& kind) {
    LineEdit& edit = field(bank);
    group.row("Banco", edit, "Agência-dac", field(branch), "Código Conta-dac", field(account));
    group.row("Tipo da conta", kind);
    if (!isDisplay()) CONTABAN.offerIn(*this, edit);
}

void PartyForm::addDefaults(Panel page) {
    PartyRecord& party = m_party;
    page.row("Código Lacto", field(party.CODTCO, party.isCustomer() ? "TXTCODTCOCLI" : "TXTCODTCOFOR"),
             nameOf(party.CODTCO));
    page.row("Apropriação", masked(party.CODTCC, maskOf(tpediApropriacao)), nameOf(party.CODTCC));
    page.row("Código Projeto", field(party.CODPRJ), nameOf(party.CODPRJ));
    page.row("Código de Área", field(party.CODARE), nameOf(party.CODARE));
}

void PartyForm::addActivity(Panel page) {
    page.row("CNAEconômica", field(m_party.ATIECON, 7));
}

void PartyForm::connectToAccounting(QLineEdit& edit, const Register& codes, std::function<bool()> check) {
    edit.setEnabled(znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO);
    if (!CONTABILIDADEehLOCAL()) return;
    codes.offerIn(*this, edit);
    whenLeft(edit, std::move(check));
}

void PartyForm::addAccount(Panel page, const char* caption, QString& account) {
    QLabel& name = nameOf(account, CONTBPLA);
    if (isDisplay()) {
        name.setText(CONTBPLA_PESQNOME(account));
        return page.row(caption, name);
    }
    MaskedEdit& edit = masked(account, maskOf(tpediContaContabil));
    page.row(caption, edit, name);
    connectToAccounting(edit, CONTBPLA, [&edit] { return CONTBPLA_NALINHA(edit); });
}

void PartyForm::addCostCentre(Panel page, const char* caption) {
    QString& centre = m_party.CENCUS;
    QLabel& name = nameOf(centre, CONTBCEN);
    if (isDisplay()) {
        name.setText(CONTBCEN_PESQNOME(centre));
        return page.row(caption, name);
    }
    LineEdit& edit = field(centre);
    page.row(caption, edit, name);
    connectToAccounting(edit, CONTBCEN,
                        [&edit] { return CONTBCEN.DBSEEK(edit.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
}

void PartyForm::addAccounting(Panel page, const char* partysAccount, QString& otherAccount,
                              const char* otherCaption, const char* costCentre) {
    addAccount(page, partysAccount, m_party.CONTACTB);
    addAccount(page, otherCaption, otherAccount);
    addCostCentre(page, costCentre);
}

void PartyForm::addRegistrations(Panel page) {
    page.row("Inscrição C.C.M.", field(m_party.CCM));
    page.row("R.G.", field(m_party.RG));
    page.row("C.R.C.", field(m_party.CRC));
}

LineEdit& PartyForm::line(QString& value, const char* name) {
    constexpr int KTAMANHOdaLINHA = 60;
    LineEdit& edit = adopt(*new LineEdit(KTAMANHOdaLINHA), name);
    edit.setReadOnly(isDisplay());
    bind(edit, value);
    return edit;
}

void PartyForm::addLines(Panel page, KENDCAMPO& lines, const char* name) {
    for (int i = 0; i < int(lines.size()); ++i)
        page.row(line(lines[size_t(i)], (name + QByteArray::number(i + 1)).constData()));
}

// The query

QLabel& PartyForm::show(Panel page, const char* caption, const char* name, const QString& text) {
    QLabel& label = adopt(*new QLabel(text), name);
    page.row(caption, label);
    return label;
}

std::optional<QString> PartyForm::typedCode() const {
    if (!ISSTREMPTY(TXTCODIGO.text())) return TXTCODIGO.text();
    APRESENTA_KMENS(m_party.isCustomer() ? "CÓDIGO DO CLIENTE AINDA NÃO FOI INFORMADO."
                                         : "CÓDIGO DO FORNECEDOR AINDA NÃO FOI INFORMADO.");
    return {};
}
