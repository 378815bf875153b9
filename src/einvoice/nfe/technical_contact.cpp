#include "einvoice/nfe/technical_contact.h"

#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/ini.h"
#include "framework/tables/data_modules.h"
#include "framework/text/texts.h"

static const QString section = "RESPONSAVELTECNICO";

TechnicalContact::TechnicalContact()
    : cnpj(EXTRAE_NUMEROS(LEITURA_PARAMETRO(section, "CNPJ"))),
      name(LEITURA_PARAMETRO(section, "CONTATO")),
      email(LEITURA_PARAMETRO(section, "EMAIL")),
      telephone(EXTRAE_NUMEROS(LEITURA_PARAMETRO(section, "TELEFONE"))) {}

// In the lengths that the layout of the note allows.
bool TechnicalContact::isComplete() const {
    const auto fits = [](const QString& text, int least, int most) {
        return text.size() >= least && text.size() <= most;
    };
    return fits(cnpj, 14, 14) && fits(name, 2, 60) && fits(email, 6, 60) && fits(telephone, 6, 14);
}

QString lackOfTechnicalContact() {
    const QString state = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    if (!hasRule(state, StateRule::TechnicalContact) || TechnicalContact().isComplete()) return {};
    return "A SEFAZ DE " + state +
           " RECUSA NOTAS FISCAIS SEM OS DADOS DO RESPONSÁVEL TÉCNICO PELO SISTEMA. NENHUMA NOTA FOI ENVIADA.\r\n"
           "Informe CNPJ, CONTATO, EMAIL e TELEFONE na seção [RESPONSAVELTECNICO] do arquivo ZUNOINST.INI.";
}
