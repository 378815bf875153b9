#include "fiscal_files/in86/in86_form.h"

#include "company/company_panel.h"
#include "fiscal_files/in86/groups.h"
#include "framework/codes/dates.h"
#include "framework/net/mail_settings.h"
#include "framework/registers/value_form.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"

namespace {

bool isOffered(const In86Group& group) {
    if (!group.modules.isEmpty()) return group.modules.contains(znGERAL.KznSISTEMAATUAL);
    return belongsToModule(DMCONTAS.TBCONTACLI) || belongsToModule(DMCONTAS.TBCONTAFOR) ||
           belongsToModule(DMFATURA.TBFATURTRA);
}

class TFRMAEXIN86GRAVACAO : public ValueForm {
  public:
    explicit TFRMAEXIN86GRAVACAO(In86Options& options);

  private:
    void offerGroups(Panel panel, const QStringList& titles);
    bool confirmValues() override;
    QString IN86_MANUT_KMENS() const;

    In86Options& m_options;
};

TFRMAEXIN86GRAVACAO::TFRMAEXIN86GRAVACAO(In86Options& options) : m_options(options) {
    setWindowTitle("Gravação do Arquivo para Instrução Normativa 86");
    Panel general = body().tab("Geral");
    general.group("Período selecionado")
        .row("Mês inicial", month(options.firstMonth, "TXTMESREFINI"), "Mês final",
             month(options.lastMonth, "TXTMESREFFIN"));
    general.row("E-mail do Responsável", field(options.email, 60, "TXTEMAILdoRESPONSAVEL"));
    showCompanyIn(general);

    auto [left, right] = body().tab("Arquivos gerados").columns<2>();
    offerGroups(left, {"4.1 - Registros Contábeis (Contábil)", "4.2 -Fornecedores e Clientes (Contas)",
                       "4.3 - Documentos Fiscais (Fatura e Fiscal)"});
    offerGroups(right, {"4.5 - Controle de Estoque/Inventário (Estoque)",
                        "4.7 - Controle Patrimonial (Ativo)", "4.9 - Arquivos Auxiliares (Geral)"});
}

// Each title begins with the number that its groups share.
void TFRMAEXIN86GRAVACAO::offerGroups(Panel panel, const QStringList& titles) {
    for (const QString& title : titles) {
        Panel frame = panel.group(title);
        for (const In86Group& group : in86Groups()) {
            if (!group.number.startsWith(title.left(3))) continue;
            QCheckBox& box =
                field(m_options.isChosen[group.number], group.number + " - " + group.caption, group.checkBox);
            box.setEnabled(isOffered(group));
            frame.add(box);
        }
    }
}

QString TFRMAEXIN86GRAVACAO::IN86_MANUT_KMENS() const {
    if (std::ranges::none_of(m_options.isChosen, [](const auto& group) { return group.second; }))
        return "NÃO FOI INFORMADO NENHUM ARQUIVO PARA A GRAVAÇÃO DA INSTRUÇÃO NORMATIVA 86.";
    const bool isValid = VALIDA_CAMPOdeEMAIL(m_options.email, tpinfOBRIGATORIO) &&
                         TznDATAS::CONSISTE_INTERVALO_MESES(m_options.firstMonth, m_options.lastMonth, {}, {},
                                                            tpinfOBRIGATORIO, msgSEM_MENSAGEM);
    return isValid ? QString() : KMENS_GERAL;
}

bool TFRMAEXIN86GRAVACAO::confirmValues() {
    if (m_options.lastMonth.isEmpty()) m_options.lastMonth = m_options.firstMonth;
    const QString message = IN86_MANUT_KMENS();
    return message.isEmpty() || refuse(m_options.firstMonth, message);
}

constexpr struct {
    const char *section, *key;
    QString In86Options::*option;
} kKept[] = {{"INSTEMPRESA", "EMAILRESP", &In86Options::email},
             {"GRAVACAOIN86", "MESINICIAL", &In86Options::firstMonth},
             {"GRAVACAOIN86", "MESFINAL", &In86Options::lastMonth}};

}  // namespace

bool askIn86Options(In86Options& options) {
    TiniTRATA settings(iniCONFIG_EMPRESA);
    for (const auto& [section, key, option] : kKept) options.*option = settings.LEITURA_INI(section, key);
    if (!TFRMAEXIN86GRAVACAO(options).exec()) return false;
    for (const auto& [section, key, option] : kKept) settings.GRAVACAO_INI(section, key, options.*option);
    for (const In86Group& group : in86Groups())
        if (options.isChosen[group.number] && !group.needs.isEmpty()) options.isChosen[group.needs] = true;
    return true;
}
