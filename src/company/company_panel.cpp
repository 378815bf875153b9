#include "company/company_panel.h"

#include <QLabel>

#include "framework/codes/registration_numbers.h"
#include "framework/tables/data_modules.h"
#include "platform/ui/panel.h"

void showCompanyIn(Panel place) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const QString state = company.text("ESTADOINS");
    const std::pair<const char*, QString> lines[] = {
        {"LBLCGCINS", "C.N.P.J: " + TzncnpjieTRATA::CGC_EDITA(company.text("CGCINS"))},
        {"LBLINSCRINS", "Inscrição Estadual: " +
                            TzncnpjieTRATA::IE_EDITA(company.text("INSCRINS"), state, deftamTAMANHO_FIXO)},
        {"LBLCCMINS", "Inscrição Municipal: " + company.text("CCMINS")},
        {"LBLESTADOINS", company.text("CIDADEINS") + '/' + state}};
    Panel group = place.group("Dados da instalação da empresa");
    for (const auto& [name, text] : lines) {
        auto* const label = new QLabel(text, &group.widget());
        label->setObjectName(name);
        group.add(*label);
    }
}
