// The form of an extra address, to change it and to show it.
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "parties/address_form.h"
#include "parties/address_record.h"
#include "parties/extra_addresses.h"
#include "parties/municipalities.h"

namespace {

FieldRules cnpjOfDelivery() {
    return {.mandatory = "CNPJ NÃO FOI INFORMADO. OBRIGATÓRIO PARA O ENDEREÇO DE ENTREGA.",
            .valid = [](const QString& number) {
                using namespace TzncnpjieTRATA;
                if (!CGC_VALIDA(number, tpinfOBRIGATORIO, msgSEM_MENSAGEM)) return false;
                return CGC_QUAL_CONTEUDO(number) == cnpjcpfCNPJ ||
                       MENS_DBSEEK("PARA O ENDEREÇO DE ENTREGA É OBRIGATÓRIO A INFORMAÇÃO DE UM CNPJ VÁLIDO.",
                                   msgSEM_MENSAGEM);
            }};
}

// Works on an address of the party in memory, not on the table.
class ExtraAddress : public AddressRecord {
  public:
    ExtraAddress(TKTBENDERECO& address, int which)
        : AddressRecord(CONTAEND), m_address(address), m_which(which) {
        if (isThere())
            for (const auto& [field, member] : m_members) *field = m_address.*member;
    }
    bool isThere() const { return m_address.END_TIPOEND != "N" && m_address.END_FLAGALT != fmEXCLUSAO; }
    void markDeleted() { m_address.END_FLAGALT = fmEXCLUSAO; }

  private:
    QString& of(QString TKTBENDERECO::*member, QString& field) {
        m_members.emplace_back(&field, member);
        return field;
    }
    TKTBENDERECO& m_address;
    const int m_which;
    std::vector<std::pair<QString*, QString TKTBENDERECO::*>> m_members;

  public:
    using Address = TKTBENDERECO;
    QString& DESCREND = of(&Address::END_DESCREND, text("DESCREND"));
    QString& BAIRROEND =
        of(&Address::END_BAIRRO, text("BAIRROEND", {.mandatory = "BAIRRO DO ENDEREÇO NÃO FOI INFORMADO."}));
    QString& ENDEREEND = of(&Address::END_ENDERECO,
                            text("ENDEREEND", {.mandatory = "LOGRADOURO DO ENDEREÇO NÃO FOI INFORMADO."}));
    QString& NUMENDEND =
        of(&Address::END_NUMERO,
           text("NUMENDEND", {.mandatory = "NÚMERO DO IMÓVEL NÃO FOI INFORMADO. SE NÃO TIVER "
                                           "INFORME \"S/N\""}));
    QString& COMPENDEND = of(&Address::END_COMPLEMENTO, text("COMPENDEND"));
    QString& TELEFOEND = of(&Address::END_TELEFONE, telephone("TELEFOEND"));
    QString& FAXEND = of(&Address::END_FAX, telephone("FAXEND"));
    QString& CELULAREND = of(&Address::END_CELULAR, telephone("CELULAREND"));
    QString& NOMECONEND = of(&Address::END_NOMEdoCONTATO, text("NOMECONEND"));
    QString& EMAILEND = of(&Address::END_EMAILdoCONTATO, email("EMAILEND"));
    QString& ESTADOEND = of(&Address::END_ESTADO, text("ESTADOEND"));
    QString& CEPEND = of(&Address::END_CEP, cep("CEPEND", ESTADOEND));
    QString& CIDADEEND = of(&Address::END_CIDADE, city("CIDADEEND", ESTADOEND, tpinfOBRIGATORIO));
    QString& CGCEND = of(&Address::END_CGCCPF,
                         cnpjOrCpf("CGCEND", m_which == endENTREGA ? cnpjOfDelivery() : FieldRules()));
    QString& INSCREND = of(&Address::END_INSCR, stateRegistration("INSCREND", ESTADOEND));

  protected:
    bool write(TfmINCALT) override {
        for (const auto& [field, member] : m_members) m_address.*member = *field;
        m_address.END_FLAGALT = m_address.END_TIPOEND == "N" ? fmINCLUSAO : fmALTERACAO;
        m_address.END_TIPOEND = TRTIPOEND(trgerNUMERICOtoCODIGO, {}, m_which).toString();
        return true;
    }
};

class TFRMCONTAENDINCALT : public AddressForm {
  public:
    TFRMCONTAENDINCALT(ExtraAddress& address, int which, TfmINCALT mode)
        : AddressForm(address, mode), m_address(address) {
        setWindowTitle(TRTIPOEND(trgerNUMERICOtoTEXTO, {}, which).toString().trimmed());
        MaskedEdit& cep = masked(address.CEPEND, "99999-999;1; ");
        LineEdit &district = field(address.BAIRROEND), &city = field(address.CIDADEEND),
                 &state = field(address.ESTADOEND), &street = field(address.ENDEREEND);
        Panel page = body();
        page.row("Descrição do Endereço", field(address.DESCREND));
        page.row("Cep", cep, "Bairro", district);
        page.row("Município", city, "Estado", state);
        page.row("Logradouro", street);
        page.row("Número", field(address.NUMENDEND), "Complemento", field(address.COMPENDEND));
        page.row("Telefone", field(address.TELEFOEND), "Fax", field(address.FAXEND));
        page.row("Celular", field(address.CELULAREND));
        page.row("Nome do Contato", field(address.NOMECONEND));
        page.row("E-Mail do Contato", field(address.EMAILEND));
        page.row(isDisplay() ? "CNPJ/C.P.F." : "C.N.P.J.", field(address.CGCEND), "Inscrição Estadual",
                 field(address.INSCREND));
        completeAddress(cep, {&street, &district, &city, &state});
        if (isDisplay()) return;
        state.setEnabled(false);  // the municipality tells it
        BTNEXCLUI.setToolTip(" Exclue o endereço selecionado ");
        actions(BTNEXCLUI);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, [this] { remove(); });
    }

  private:
    void remove() {
        if (!m_address.isThere()) {
            APRESENTA_KMENS("ENDEREÇO SOLICITADO PARA EXCLUSÃO AINDA NÃO FOI CADASTRADO.");
        } else if (SIM_NAO("Confirma Eliminação dos Dados do Endereço ? ", "Confirme")) {
            m_address.markDeleted();
            done(Accepted);
        }
    }

    ExtraAddress& m_address;
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
};

void openForm(TKTBENDERECO& address, int which, TfmINCALT mode) {
    const TablesOpenedForAWhile tables(CONTAEND.table, {&CONTAMUN.table, &LIVROEST.table});
    if (!tables.areOpen()) return;
    ExtraAddress record(address, which);
    TFRMCONTAENDINCALT(record, which, mode).exec();
}

}  // namespace

void CONTAEND_INCALT(TmanCONTAEND& addresses, int which) {
    REGISTRA("CONTAEND_INCALT");
    openForm(addresses.KTBENDERECO(which), which, fmALTERACAO);
}

void CONTAEND_CLIFORMOSTRA(Table& party, int which) {
    REGISTRA("CONTAEND_CLIFORMOSTRA");
    const OpenedForAWhile opened(CONTAEND.table);
    if (!opened) return;
    TmanCONTAEND addresses(party);
    addresses.LEITURAdosENDERECOS();
    TKTBENDERECO& address = addresses.KTBENDERECO(which);
    const Position position(CONTAEND.table);
    if (address.END_TIPOEND == "N" || !CONTAEND.seek({addresses.CODIGO(), address.END_TIPOEND}))
        APRESENTA_KMENS("ENDEREÇO SOLICITADO AINDA NÃO FOI CADASTRADO.");
    else
        openForm(address, which, fmSEMALTERACAO);
}
