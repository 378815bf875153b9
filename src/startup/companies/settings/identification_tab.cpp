#include "company/cnpj_stamp.h"
#include "framework/codes/registration_numbers.h"
#include "framework/text/contact_data.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

using namespace TzncnpjieTRATA;

struct IdentificationTab : SettingsTab {
    LineEdit& TXTRAZAOSOC = text("RAZAOSOC", 50);
    LineEdit& TXTNOMEFANINS = text("NOMEFANINS", 50);
    LineEdit& TXTENDEREINS = text("ENDEREINS", 40);
    LineEdit& TXTNUMEROINS = text("NUMEROINS", 20);
    LineEdit& TXTCOMPLEINS = text("COMPLEINS", 20);
    MaskedEdit& TXTCEPINS = masked("CEPINS", "!99999-999;1; ");
    LineEdit& TXTBAIRROINS = text("BAIRROINS", 25);
    LineEdit& TXTCIDADEINS = text("CIDADEINS", 25);
    LineEdit& TXTESTADOINS = text("ESTADOINS", 2);
    LineEdit& TXTCGCINS = text("CGCINS", 14);
    LineEdit& TXTINSCRINS = text("INSCRINS", 16);
    LineEdit& TXTCCMINS = text("CCMINS", 11);
    LineEdit& TXTTELEMPINS = text("TELEMPINS", 20);
    LineEdit& TXTFAXINS = text("FAXINS", 20);
    Button& BTNCARIMCGC = adopt(*new Button("Carimbo do CNPJ", "document-edit"), "BTNCARIMCGC");

    explicit IdentificationTab(SettingsForm& owner) : SettingsTab(owner) {
        form.TXTCGCINS = &TXTCGCINS;
        form.TXTESTADOINS = &TXTESTADOINS;
        Panel page = form.body().tab("&Identificação");
        page.row("Razão Social da Empresa", TXTRAZAOSOC);
        page.row("Nome de Fantasia da Empresa", TXTNOMEFANINS);
        Panel address = page.group("Endereço");
        address.row("Cep", TXTCEPINS);
        address.row("Logradouro", TXTENDEREINS, "Número", TXTNUMEROINS);
        address.row("Complemento", TXTCOMPLEINS, "Bairro da Empresa", TXTBAIRROINS);
        address.row("Município", TXTCIDADEINS, "Estado", TXTESTADOINS);
        address.row("Telefone da empresa", TXTTELEMPINS, "Fax da empresa", TXTFAXINS);
        Panel numbers = page.group("Inscrições");
        numbers.row("CNPJ", TXTCGCINS, BTNCARIMCGC);
        numbers.row("Inscrição Estadual", TXTINSCRINS);
        numbers.row("Inscrição C.C.M", TXTCCMINS);
        TXTESTADOINS.setReadOnly(true);
        BTNCARIMCGC.setToolTip(" Desenha o carimbo do CNPJ da Empresa ");
        for (LineEdit* field : {&TXTRAZAOSOC, &TXTNOMEFANINS, &TXTENDEREINS, &TXTNUMEROINS, &TXTBAIRROINS,
                                &TXTCIDADEINS, &TXTCGCINS, &TXTTELEMPINS})
            setMandatory(*field);
        setMandatory(TXTCEPINS);
        QObject::connect(&BTNCARIMCGC, &QPushButton::clicked, &form, [this] {
            TcbrCARIMBOCNPJ().DESENHA_CARIMBO(TXTCGCINS.text(), TXTCIDADEINS.text(), TXTESTADOINS.text());
        });
        addChecksOfTyping();
    }

    void addChecksOfTyping() {
        completeAddress(TXTCEPINS, {&TXTENDEREINS, &TXTBAIRROINS, &TXTCIDADEINS, &TXTESTADOINS});
        checkCnpjOrCpf(TXTCGCINS);
        checkTyped(TXTINSCRINS, [this](const QString& number) {
            return IE_VALIDA(number, TXTESTADOINS.text(), tpinfOPCIONAL, msgCOM_MENSAGEM);
        });
        checkTyped(TXTCCMINS, [this](const QString& number) {
            return CCM_VALIDA(number, TXTCIDADEINS.text(), tpinfOPCIONAL, msgCOM_MENSAGEM);
        });
    }

    Fault check() override {
        const std::pair<LineEdit*, const char*> mandatory[] = {
            {&TXTRAZAOSOC, "RAZÃO SOCIAL DA EMPRESA NÃO FOI INFORMADA."},
            {&TXTNOMEFANINS, "NOME DE FANTASIA DA EMPRESA NÃO FOI INFORMADA."},
            {&TXTENDEREINS, "ENDEREÇO DA EMPRESA NÃO FOI INFORMADO."},
            {&TXTNUMEROINS, "NÚMERO DO IMÓVEL DA EMPRESA NÃO FOI INFORMADO. SE NÃO TIVER INFORME \"S/N\""},
            {&TXTBAIRROINS, "BAIRRO DA EMPRESA NÃO FOI INFORMADO."}};
        for (const auto& [field, message] : mandatory)
            if (typedIn(*field).isEmpty()) return {*field, message};

        const QString city = TXTCIDADEINS.text(), state = TXTESTADOINS.text();
        if (!VALIDA_CEP(typedIn(TXTCEPINS), state, tpinfOBRIGATORIO)) return {TXTCEPINS, KMENS_GERAL};
        if (!VALIDA_MUNICIPIO_ESTADO(city, state, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
            return {TXTCIDADEINS, KMENS_GERAL};
        if (!CONSISTENCIAePADRONIZACAO_TELEFONE(TXTTELEMPINS.text(), tpinfOBRIGATORIO, tiptelTELEFONE))
            return {TXTTELEMPINS, KMENS_GERAL};
        if (!CONSISTENCIAePADRONIZACAO_TELEFONE(TXTFAXINS.text(), tpinfOPCIONAL, tiptelFAX))
            return {TXTFAXINS, KMENS_GERAL};
        if (!CGC_VALIDA(TXTCGCINS.text(), tpinfOBRIGATORIO, msgSEM_MENSAGEM)) return {TXTCGCINS, KMENS_GERAL};
        if (!IE_VALIDA(TXTINSCRINS.text(), state, tpinfOPCIONAL, msgSEM_MENSAGEM))
            return {TXTINSCRINS, KMENS_GERAL};
        if (!CCM_VALIDA(TXTCCMINS.text(), city, tpinfOPCIONAL, msgSEM_MENSAGEM))
            return {TXTCCMINS, KMENS_GERAL};
        return {};
    }
};

}  // namespace

void addIdentificationTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<IdentificationTab>(form));
}
