#include "framework/codes/registration_numbers.h"
#include "startup/companies/settings/qualification_fields.h"

namespace {

struct RepresentativesTab : SettingsTab {
    LineEdit& TXTNOMETIT1 = text("NOMETIT", 40, "TXTNOMETIT1");
    LineEdit& TXTCPFRESPINS = text("CPFRESPINS", 11);
    LineEdit& TXTCPFRESINS2 = text("CPFRESINS2", 11);
    QualificationFields first = qualification("CMBQUALIFTIT1", "TXT999QUALIFTIT1", "QUALIFTIT1");
    QualificationFields second = qualification("CMBQUALIFTIT2", "TXT999QUALIFTIT2", "QUALIFTIT2");

    explicit RepresentativesTab(SettingsForm& owner) : SettingsTab(owner) {
        Panel page = form.body().tab("Responsáveis");
        addPerson(page.group("Identificação do 1o. Representante Legal"), TXTNOMETIT1, text("DOCUMENTIT", 32),
                  TXTCPFRESPINS, first,
                  yesNo(flg03RESPECDTIT1, "CHKRESPECDTIT1",
                        "Titular 1 - Responsável pela assinatura do ECD Contábil ?", "S"));
        addPerson(page.group("Identificação do 2o. Representante Legal"), text("NOMETIT2", 40),
                  text("DOCUMETIT2", 32), TXTCPFRESINS2, second,
                  yesNo(flg04RESPECDTIT2, "CHKRESPECDTIT2",
                        "Titular 2 - Responsável pela assinatura do ECD Contábil ?"));
        setMandatory(TXTNOMETIT1);
        for (LineEdit* number : {&TXTCPFRESPINS, &TXTCPFRESINS2}) checkCnpjOrCpf(*number);
    }

    static void addPerson(Panel group, LineEdit& name, LineEdit& document, LineEdit& cpf,
                          const QualificationFields& quality, QCheckBox& signs) {
        group.row("Nome do Responsável", name);
        group.row("Documento identificação", document, "No. do C.P.F.", cpf);
        group.row("Qualificação do responsável", quality.list);
        group.row("999 - Pode ser renomeado", quality.ownWords);
        group.row("", signs);
    }

    void show() override {
        first.show();
        second.show();
    }
    void store(Table& record) override {
        first.store(record);
        second.store(record);
    }

    Fault check() override {
        if (!TzncnpjieTRATA::CGC_VALIDA(TXTCPFRESPINS.text(), tpinfOPCIONAL, msgSEM_MENSAGEM))
            return {TXTCPFRESPINS, KMENS_GERAL};
        if (TXTNOMETIT1.text().trimmed().isEmpty())
            return {TXTNOMETIT1, "NOME DO TITULAR/REPRESENTANTE LEGAL NÃO FOI INFORMADO."};
        if (first.isHeading())
            return {first.list, "ESCOLHA UMA DAS QUALIFICAÇÕES DO RESPONSÁVEL DA TABELA APRESENTADA."};
        return {};
    }
};

}  // namespace

void addRepresentativesTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<RepresentativesTab>(form));
}
