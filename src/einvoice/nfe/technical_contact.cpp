#include "einvoice/nfe/technical_contact.h"

#include <QCryptographicHash>

#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/ini.h"
#include "framework/tables/data_modules.h"
#include "framework/text/texts.h"

static const QString section = "RESPONSAVELTECNICO";

TechnicalContact::TechnicalContact()
    : cnpj(EXTRAE_NUMEROS(LEITURA_PARAMETRO(section, "CNPJ"))),
      name(LEITURA_PARAMETRO(section, "CONTATO")),
      email(LEITURA_PARAMETRO(section, "EMAIL")),
      telephone(EXTRAE_NUMEROS(LEITURA_PARAMETRO(section, "TELEFONE"))),
      codeNumber(EXTRAE_NUMEROS(LEITURA_PARAMETRO(section, "IDCSRT"))),
      code(LEITURA_PARAMETRO(section, "CSRT").trimmed()) {
    if (codeNumber.size() == 1) codeNumber.prepend('0');
}

// In the lengths that the layout of the note allows.
bool TechnicalContact::isComplete() const {
    const auto fits = [](const QString& text, int least, int most) {
        return text.size() >= least && text.size() <= most;
    };
    return fits(cnpj, 14, 14) && fits(name, 2, 60) && fits(email, 6, 60) && fits(telephone, 6, 14);
}

bool TechnicalContact::hasCode() const {
    return codeNumber.size() == 2 && !code.isEmpty();
}

QString TechnicalContact::proofFor(const QString& accessKey) const {
    return QCryptographicHash::hash((code + accessKey).toUtf8(), QCryptographicHash::Sha1).toBase64();
}

QString lackOfTechnicalContact() {
    const QString state = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    const TechnicalContact contact;
    const bool needsCode = hasRule(state, StateRule::MakersCode);
    if (!hasRule(state, StateRule::TechnicalContact) ||
        (contact.isComplete() && (!needsCode || contact.hasCode())))
        return {};
    return QString(
               "A SEFAZ DE %1 RECUSA NOTAS FISCAIS SEM OS DADOS DO RESPONSÁVEL TÉCNICO PELO SISTEMA. NENHUMA NOTA FOI ENVIADA.\r\n"
               "Informe %2 na seção [RESPONSAVELTECNICO] do arquivo ZUNOINST.INI.\r\n"
               "São dados de quem fornece o sistema, não da empresa: peça-os a ele. Vide Ajuda > Manual do Sistema.")
        .arg(state,
             needsCode ? "CNPJ, CONTATO, EMAIL, TELEFONE, IDCSRT e CSRT" : "CNPJ, CONTATO, EMAIL e TELEFONE");
}
