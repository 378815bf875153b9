#include "startup/installation/module_settings.h"

#include <QSpinBox>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "finance/code_registers.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "platform/ui/form.h"
#include "products/fiscal/cfop.h"

static constexpr int KAPROVA_LIMITEdeDESCONTO = 131;

namespace {

class TFRMINSdoMODULO : public Form {
  public:
    TFRMINSdoMODULO();

  protected:
    bool confirm() override { return IMPLANTA_MANUT_KMENS() && save(); }

  private:
    void addGeneralPage(Panel page);
    void addFiscalPage(Panel page);
    void addParametersPage(Panel page);
    void addContractsPage(Panel page);

    // The places of the settings.
    QWidget& flag(QWidget& control, TflgFLAGFAT place, const SettingRules& rules = {}) {
        return m_module.add(control, "FLAG_FAT", place, rules);
    }
    QWidget& cfop(MaskedEdit& control, TflgCODFISINS place);
    QWidget& historyCode(TZNGETINTEGER& control, TflgFLAGFAT place);
    QWidget& historyText(LineEdit& control, const char* iniKey);
    QWidget& currency(LineEdit& control, const char* column);

    bool IMPLANTA_MANUT_KMENS();
    bool beginsWith(char digit, MaskedEdit& cfop, const char* purpose);
    bool save();

    SettingFields m_module{DMARQUIVOS.TBARQINS, iniFATURAINI};
    SettingFields m_stock{DMESTOQUE.TBESTOQins, iniESTOQUEINI};
    double m_greatestDiscount;  // as it was when the form opened

    CONTROL(TZNGETINTEGER, TXTPERDEVINS, 3);
    CONTROL(TZNGETINTEGER, TXTNUMDIASPEN, 2);
    CONTROL(TZNGETFLOAT, TXTDESMAXINS, 2);
    CONTROL(TZNRADIOGROUP, RADBASCALVEN, "base sobre o :", {"Líquido", "Bruto"}, RadioGroup::Across);
    CONTROL(TZNGETFLOAT, TXTPERIRVEN, 2);
    CONTROL(QCheckBox, CHKEMPTEMVEN, "Empresa tem Vendedores ?");
    CONTROL(TZNGETINTEGER, TXTHISINTCOM, 3);
    CONTROL(MaskedEdit, TXTCODFISPEDD, KMASCARAdoCFOP);
    CONTROL(MaskedEdit, TXTCODFISPEDF, KMASCARAdoCFOP);
    CONTROL(LineEdit, TXTHISGERALSER, 40);
    CONTROL(LineEdit, TXTHISGERALMAT, 40);
    CONTROL(LineEdit, TXTHISGERALREC, 40);
    CONTROL(LineEdit, TXTCODMOEPAD, 4);
    CONTROL(LineEdit, TXTCODMOEMAT, 4);

    CONTROL(TZNGETINTEGER, TXTTOTLINDET, 2);
    CONTROL(QSpinBox, TXTNUMVIASRPS);
    CONTROL(QCheckBox, CHKSEREMIDUP, "Emite para NF de Serviço ?");
    CONTROL(QCheckBox, CHKDUP_E_BLO, "Emite com Conta Corrente ?");
    CONTROL(QCheckBox, CHKDESCRXLIN, "Mais de 1 linha para Descrição ?");
    CONTROL(QCheckBox, CHKABREDESCR, "Abre descrição para alteração no Pedido/Cotação de Venda ?");
    CONTROL(QCheckBox, CHKEMICODCLINF,
            "Emite o código do cliente juntamente com a Razão Social na Nota fiscal/Recibo ?");

    CONTROL(TZNRADIOGROUP, RADEMIETIINS, "Emite etiqueta para pedidos ?", {"Sim", "Não", "Individual"});
    CONTROL(TZNRADIOGROUP, RADQTDNAODIS, "Bloqueia se Qtde não Disponível ?",
            {"Sim", "Não", "Confirma no Pedido"});
    CONTROL(TZNRADIOGROUP, RADDESTMERINS, "Destino mercadoria",
            {"Consumidor Final", "Revenda", "Define Por Cliente"});
    CONTROL(QCheckBox, CHKTEMDIAHOR, "Tem No. de Dias / Horas para serviço ?");
    CONTROL(QCheckBox, CHKUTIULTCUS, "Utiliza \"Último custo/Custo de Tabela\" como \"Preço de venda\" ?");
    CONTROL(QCheckBox, CHKTRMODporEMP,
            "Troca \"Modelo do Documento\" pelo Código da empresa ? (para Referência do compromisso)");
    CONTROL(QCheckBox, CHKPFATAPUPOSICAO, "Apura posição do módulo sempre que fizer login ?");
    CONTROL(QCheckBox, CHKTURNOPRINS, "Turno de Produção é Obrigatório para a Cotação de Venda ?");

    CONTROL(QCheckBox, CHKEMPTEMCON, "Empresa emite Nota Fiscal de Contrato ?");
    CONTROL(QCheckBox, CHKEMPDETSEMP, "Empresa detalha SEMPRE os ítens do faturamento ?");
    CONTROL(LineEdit, TXTHIST_MAN, 40);
    CONTROL(TZNGETINTEGER, TXTCODHISEMP1, 3);
    CONTROL(TZNGETINTEGER, TXTCODHISEMP2, 3);
    CONTROL(TZNGETINTEGER, TXTCODHISNAT, 3);
    CONTROL(TZNGETINTEGER, TXTCODHISPRE, 3);
    CONTROL(MaskedEdit, TXTCODFISMTSD, KMASCARAdoCFOP);
    CONTROL(MaskedEdit, TXTCODFISMTSF, KMASCARAdoCFOP);
    CONTROL(MaskedEdit, TXTCODFISSERD, KMASCARAdoCFOP);
    CONTROL(MaskedEdit, TXTCODFISSERF, KMASCARAdoCFOP);
};

TFRMINSdoMODULO::TFRMINSdoMODULO() {
    setWindowTitle("Instalação do Faturamento desta empresa");
    addGeneralPage(body().tab("&Geral"));
    addFiscalPage(body().tab("&Fiscal"));
    addParametersPage(body().tab("&Parâmetros"));
    addContractsPage(body().tab("Con&tratos"));
    m_module.show();
    if (znGERAL.IS_I_ESTOQUE) m_stock.show();
    m_greatestDiscount = TXTDESMAXINS.ASFLOAT();
}

void TFRMINSdoMODULO::addGeneralPage(Panel page) {
    page.row("Prazo devolução de NF Controlada", m_module.add(TXTPERDEVINS, "PERDEVINS"), "[ em dias ]");
    page.row("Nº de Dias para emissão de pedidos pendentes : ", flag(TXTNUMDIASPEN, flg57a58NUMDIASPEN));
    page.row("% máximo de desconto (para pedido e cotação de venda) : ",
             m_module.add(TXTDESMAXINS, "DESMAXINS"));
    auto [left, right] = page.columns<2>();
    Panel commission = left.group("Cálculo da comissão do vendedor");
    commission.add(flag(CHKEMPTEMVEN, flg16EMPTEMVEN));
    commission.add(flag(RADBASCALVEN, flg12BASCALVEN, {.codes = {"B", "P"}, .whenNotSet = "P"}));
    commission.row("% para IRRF", m_module.add(TXTPERIRVEN, "PERIRVEN"));
    Panel orders = right.group("CFOP padrão para Pedido de Venda");
    orders.row("dentro estado", cfop(TXTCODFISPEDD, KCODFISPEDD));
    orders.row("fora estado", cfop(TXTCODFISPEDF, KCODFISPEDF));
    right.group("Histórico Padrão")
        .row("Integração Contas Receber", historyCode(TXTHISINTCOM, flg45a47HISINTCOM));
    Panel remarks = page.group("Obs. padrão para todas as notas fiscais da empresa");
    remarks.row("Notas de Serviços:", historyText(TXTHISGERALSER, "HISTGERSER"));
    remarks.row("Notas de Produtos:", historyText(TXTHISGERALMAT, "HISTGERMAT"));
    remarks.row("Recibos de Serviços:", historyText(TXTHISGERALREC, "HIST_GERAL"));
    if (!znGERAL.IS_I_ESTOQUE) return;
    page.group("2a. moeda para...")
        .row("preço venda", currency(TXTCODMOEMAT, "CODMOEMAT"), "produtos",
             currency(TXTCODMOEPAD, "CODMOEPAD"));
}

void TFRMINSdoMODULO::addFiscalPage(Panel page) {
    TXTNUMVIASRPS.setRange(1, 9);
    page.group("N.F. Eletrônica de Serviço").row("No. vias da RPS :", flag(TXTNUMVIASRPS, flg71NUMVIASRPS));
    Panel bills = page.group("Sobre duplicatas...");
    bills.add(flag(CHKSEREMIDUP, flg31SEREMIDUP));
    bills.add(flag(CHKDUP_E_BLO, flg01DUP_E_BLO));
    Panel descriptions = page.group("Sobre Descrição dos produtos...");
    descriptions.add(flag(CHKDESCRXLIN, flg04DESCRXLIN, {.codes = {"S", "N"}, .whenNotSet = "N"}));
    descriptions.add(flag(CHKABREDESCR, flg05ABREDESCR));
    page.row("Linhas para descrição dos serviços no corpo da Nota :",
             m_module.add(TXTTOTLINDET, "TOTLINDET"));
    page.add(m_module.add(CHKEMICODCLINF, "LAYNFINS", flg03EMICODCLINF));
}

void TFRMINSdoMODULO::addParametersPage(Panel page) {
    auto [stock, labels, destination] = page.columns<3>();
    stock.add(flag(RADQTDNAODIS, flg13QTDNAODIS, {.codes = {"B", "N", "S"}, .whenNotSet = "N"}));
    labels.add(flag(RADEMIETIINS, flg14PFATEMIETIINS, {.codes = {"S", "N", "I"}, .whenNotSet = "N"}));
    destination.add(flag(RADDESTMERINS, flg19DESTMERINS, {.codes = {"S", "N", "I"}, .whenNotSet = "I"}));
    page.add(flag(CHKTEMDIAHOR, flg15TEMDIAHOR));
    page.add(flag(CHKUTIULTCUS, flg52UTIULTCUS));
    page.add(flag(CHKTRMODporEMP, flg51TRMODporEMP));
    page.add(flag(CHKPFATAPUPOSICAO, flg75PFATAPUPOSICAO, {.whenNotSet = "S"}));
    page.add(flag(CHKTURNOPRINS, flg24TURNOPRINS));
}

void TFRMINSdoMODULO::addContractsPage(Panel page) {
    page.add(flag(CHKEMPTEMCON, flg48EMPTEMCON));
    page.add(flag(CHKEMPDETSEMP, flg76EMPDETSEMP));
    page.row("Observação fixa para notas dos contratos", m_module.add(TXTHIST_MAN, "HIST_MAN"));
    page.row("Descrição serviço para contrato", historyCode(TXTCODHISEMP1, flg32a34CODHISEMP1),
             historyCode(TXTCODHISEMP2, flg54a56CODHISEMP2));
    page.row("Natureza da Operação", historyCode(TXTCODHISNAT, flg42a44CODHISNAT));
    page.row("Prestação de serviço de :", historyCode(TXTCODHISPRE, flg39a41CODHISPRE));
    Panel cfops = page.group("CFOP para nota de contrato");
    cfops.headings("", "dentro estado", "fora estado");
    cfops.cells("para Produto/Serviço :", cfop(TXTCODFISMTSD, KCODFISMTSD), cfop(TXTCODFISMTSF, KCODFISMTSF));
    cfops.cells("somente para Serviço :", cfop(TXTCODFISSERD, KCODFISSERD), cfop(TXTCODFISSERF, KCODFISSERF));
    lookUp(TXTHIST_MAN, [this] { CONTBHIS.MANUT(&TXTHIST_MAN, "DESCPADHIS"); });
}

QWidget& TFRMINSdoMODULO::cfop(MaskedEdit& control, TflgCODFISINS place) {
    LIVROFIS.offerIn(*this, control);
    return m_module.add(control, "CODFISINS", place);
}

QWidget& TFRMINSdoMODULO::historyCode(TZNGETINTEGER& control, TflgFLAGFAT place) {
    CONTBHIS.offerIn(*this, control);
    whenLeft(control, [&control] {
        const int code = control.ASINTEGER();
        return code == 0 || CONTBHIS.DBSEEK(QString::number(code));
    });
    return flag(control, place);
}

QWidget& TFRMINSdoMODULO::historyText(LineEdit& control, const char* iniKey) {
    lookUp(control, [&control] { CONTBHIS.MANUT(&control, "DESCPADHIS"); });
    return m_module.add(control, IniKey{"DADOSDAIMPLANTACAO", iniKey});
}

QWidget& TFRMINSdoMODULO::currency(LineEdit& control, const char* column) {
    CONTAMOE.offerIn(*this, control);
    whenLeft(control, [&control] { return CONTAMOE.DBSEEK(control.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    return m_stock.add(control, column);
}

// Goods inside the state leave with 5, to other states with 6.
bool TFRMINSdoMODULO::beginsWith(char digit, MaskedEdit& cfop, const char* purpose) {
    if (cfop.isBlank() || cfop.text().startsWith(digit)) return true;
    return refuseField(*this, cfop,
                       QString("CFOP PADRÃO PARA %1 %2 DO ESTADO PRECISA COMEÇAR COM O DÍGITO \"%3\".")
                           .arg(purpose, digit == '5' ? "DENTRO" : "FORA", QChar(digit)));
}

bool TFRMINSdoMODULO::IMPLANTA_MANUT_KMENS() {
    REGISTRA("IMPLANTA_MANUT_KMENS");
    if (!beginsWith('5', TXTCODFISPEDD, "PEDIDO") || !beginsWith('6', TXTCODFISPEDF, "PEDIDO")) return false;
    const std::pair<LineEdit&, const char*> remarks[] = {
        {TXTHISGERALMAT, "NF Produtos: "}, {TXTHISGERALREC, "Recibo: "}, {TXTHISGERALSER, "NF Servicos: "}};
    for (const auto& [remark, name] : remarks)
        if (!HISTORICO_CONSISTE_TEXTO(remark.text())) return refuseField(*this, remark, name + KMENS_GERAL);
    if (CHKTRMODporEMP.isChecked() && znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO.isEmpty()) {
        return refuseField(
            *this, CHKTRMODporEMP,
            "NÃO É POSSÍVEL TROCAR O MODELO DO DOCTO POIS O CÓDIGO DA EMPRESA AINDA NÃO FOI INFORMADO.\r\n"
            "DESMARQUE ESSA OPCAO E VÁ EM \"INSTALAÇÃO DA EMPRESA\" E INFORME O CÓDIGO DA EMPRESA PRIMEIRO.");
    }
    if (TXTCODHISEMP2.ASINTEGER() && !TXTCODHISEMP1.ASINTEGER()) {
        return refuseField(*this, TXTCODHISEMP1,
                           "NÃO PODE TER A 2º DESCRIÇÃO DE SERVIÇO PARA CONTRATO SEM TER A 1º");
    }
    if (!beginsWith('5', TXTCODFISMTSD, "CONTRATO PARA PRODUTO/SERVIÇO") ||
        !beginsWith('6', TXTCODFISMTSF, "CONTRATO PARA PRODUTO/SERVIÇO") ||
        !beginsWith('5', TXTCODFISSERD, "CONTRATO PARA SERVIÇO") ||
        !beginsWith('6', TXTCODFISSERF, "CONTRATO PARA SERVIÇO")) {
        return false;
    }
    if (TXTDESMAXINS.ASFLOAT() != m_greatestDiscount &&
        !USUACESSO(KAPROVA_LIMITEdeDESCONTO, usumsgSEM_MENSAGEM)) {
        return refuseField(*this, TXTDESMAXINS,
                           "ALTERADO O % DE DESCONTO MÁXIMO PARA VENDA POR USUÁRIO SEM PERFIL PARA ISSO.");
    }
    return true;
}

bool TFRMINSdoMODULO::save() {
    if (!m_stock.store() || !m_module.store()) return false;
    if (m_stock.isShown()) {
        znGERAL.KCODMOEPAD = TXTCODMOEPAD.text();
        znGERAL.KCODMOEMAT = TXTCODMOEMAT.text();
    }
    return true;
}

}  // namespace

void INS_doMODULO() {
    REGISTRA("=1=>INS_doMODULO");
    if (!USUACESSO(124)) return;
    Tables records = {&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &CONTAMOE.table, &LIVROFIS.table};
    if (znGERAL.IS_I_ESTOQUE) records << &DMESTOQUE.TBESTOQins;
    if (const OpenTables tables(CONTBHIS.table, records); tables) TFRMINSdoMODULO().exec();
}
