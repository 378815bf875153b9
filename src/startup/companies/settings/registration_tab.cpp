#include "framework/state/state.h"
#include "framework/text/states.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

// The codes of the radio groups, in the order of their items.
constexpr int JUNTA = 0, CARTORIO = 1, OUTRAS = 2;

struct RegistrationTab : SettingsTab {
    RadioGroup& RADTIPOREGEMP =
        choice(flg13TIPOREGEMP, "RADTIPOREGEMP", "Tipo de Registro da Empresa",
               {"Junta Comercial ( NIRE )", "Cartório de Registro", "Outras Entidades"},
               rulesOf(EMP_TRTIPOREGEMP, trtiporegCODIGOZUNOtoNUMERICO, trtiporegNUMERICOtoCODIGOZUNO, 3),
               RadioGroup::Across);
    LineEdit& TXTLOCALREG = text("LOCALREG", 35);
    LineEdit& TXTNUMEROREG = text("NUMEROREG", 15);
    TZNGETDATA& TXTDATAREGIST = date("DATAREGIST");
    LineEdit& TXTATIECONEMP = text("ATIECONEMP", 7);
    LineEdit& TXTNUMREGESP = text("NUMREGESP", 15);
    LineEdit& TXTINSSUFEMP = text("INSSUFEMP", 9);
    RadioGroup& RADQUALPJEMP = choice(
        flg11QUALPJEMP, "RADQUALPJEMP", "Qualificação da pessoa Jurídica (Plano Referencial)",
        {"1 - PJ em Geral - RFB", "2 - PJ em Geral - Lucro Presumido", "3 - Financeiras - COSIF",
         "4 - Seguradoras - SUSEP", "5 - Imunes e Isentas em Geral", "6 - Financeiras - Imunes e Isentas",
         "7 - Seguradoras - Imunes e Isentas", "8 - Entidades Fechadas de Previdência Complementar",
         "9 - Partidos políticos", "10 - Financeiras - Lucro Presumido"},
        rulesOf(EMP_TRQUALPJEMP, trentrespCODIGOZUNOtoNUMERICO, trentrespNUMERICOtoCODIGOZUNO, 10));

    explicit RegistrationTab(SettingsForm& owner) : SettingsTab(owner) {
        form.TXTINSSUFEMP = &TXTINSSUFEMP;
        Panel page = form.body().tab("&Registro");
        page.row("Local do Registro", TXTLOCALREG);
        page.row("Número do documento", TXTNUMEROREG, "Arquivado em", TXTDATAREGIST);
        page.add(RADTIPOREGEMP);
        page.row("CNAEconômica", TXTATIECONEMP, "No. autorização Regime especial", TXTNUMREGESP);
        page.row("No. inscrição na SUFRAMA", TXTINSSUFEMP);
        page.add(RADQUALPJEMP);
        setMandatory(TXTNUMEROREG);
        // In this module nothing depends on it; the fiscal books need it.
        TXTATIECONEMP.dropMarks();
        setMandatory(TXTATIECONEMP, znGERAL.KznSISTEMAATUAL == znLIVROS);
    }

    void show() override {
        if (RADTIPOREGEMP.index() == JUNTA && TXTLOCALREG.text().isEmpty())
            TXTLOCALREG.setText(EMP_TRTIPOREGEMP(trtiporegCODIGOZUNOtoTEXTO, "J").toString());
    }

    Fault check() override {
        const QString number = TXTNUMEROREG.text().trimmed(), place = TXTLOCALREG.text().trimmed();
        const int kind = RADTIPOREGEMP.index();
        if (number.isEmpty())
            return {TXTNUMEROREG, "NÚMERO DO DOCUMENTO DE REGISTRO DA EMPRESA NÃO FOI INFORMADO."};
        if (kind == CARTORIO && place.isEmpty())
            return {TXTLOCALREG, "NÃO FOI INFORMADO QUAL O CARTÓRIO DO LOCAL DO REGISTRO."};
        if (kind == OUTRAS && place.isEmpty())
            return {TXTLOCALREG, "NÃO FOI INFORMADA QUAL A OUTRA ENTIDADE DO LOCAL DO REGISTRO."};
        if (kind == JUNTA) {
            if (const QString reason = reasonAgainstNire(number); !reason.isEmpty())
                return {TXTNUMEROREG, reason};
        }
        const QString activity = TXTATIECONEMP.text().trimmed();
        if (activity.isEmpty() && znGERAL.KznSISTEMAATUAL == znLIVROS) {
            return {TXTATIECONEMP,
                    "CNAE - CÓDIGO NACIONAL DA ATIVIDADE ECONÔMICA DA EMPRESA NÃO FOI INFORMADO."};
        }
        if (!activity.isEmpty() && activity.size() != 7) {
            return {TXTATIECONEMP,
                    "CNAE - CÓDIGO NACIONAL DA ATIVIDADE ECONÔMICA TEM QUE SER INFORMADO COM 7 DÍGITOS."};
        }
        return {};
    }

    // The number at the state's commercial board begins with the code of the state. MS has another one.
    QString reasonAgainstNire(const QString& number) const {
        if (number.size() != 11)
            return "NIRE NA JUNTA COMERCIAL NÃO ESTÁ COM O TAMANHO CORRETO. DEVERÁ TER 11 DÍGITOS.";
        const QString state = form.TXTESTADOINS->text();
        const State* const known = stateOf(state);
        const QString ibgeCode = known ? known->ibgeCode.toString() : QString();
        const QString code = state == "MS" ? "54" : ibgeCode;
        if (number.left(2) == code || number.left(2) == ibgeCode) return {};
        return "NIRE NA JUNTA COMERCIAL INFORMADO NÃO PERTENCE AO ESTADO SEDE DA EMPRESA.\r\nEstado Sede da empresa: " +
               state + "\r\nNIRE informado: " + number + "\r\nNIRE esperado: " + code + "tnnnnnnd";
    }
};

}  // namespace

void addRegistrationTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<RegistrationTab>(form));
}
