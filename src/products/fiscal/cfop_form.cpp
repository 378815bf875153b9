#include "products/fiscal/cfop_form.h"

#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/simples_situations.h"
#include "products/stock/deposits.h"

using namespace TznADM;
using TznOBRVCL::ISSTREMPTY;

namespace {

// The codes of the IPI's legal framework that go with a class of its situations.
struct FrameworkRange {
    QStringView bookClass, first, last;
};
constexpr FrameworkRange kFrameworkRanges[] = {
    {u"Isento", u"301", u"399"}, {u"Imune", u"001", u"099"}, {u"Com Suspensão", u"101", u"199"}};

class TmanLIVROFIS : public RegisterRecord {
  public:
    TmanLIVROFIS() : RegisterRecord(LIVROFIS) {}
    QString& CODIGOFIS = text("CODIGOFIS");
    QString& NOMEFIS = text("NOMEFIS", {.mandatory = "DESCRIÇÃO DO CÓDIGO FISCAL NÃO FOI INFORMADA."});
    QString& OBSPADFIS = text("OBSPADFIS", {.valid = HISTORICO_CONSISTE_TEXTO});
    QString& NATUREFIS = text("NATUREFIS", {.mandatory = "NATUREZA DA OPERAÇÃO NÃO FOI INFORMADA."});
    QString& OPERAFIS = text("OPERAFIS", {.whenNew = "C"});
    QString& MATBASFFIS = text("MATBASFFIS", {.whenNew = "N"});
    QString& CODEVEFIS = text("CODEVEFIS");
    QString& CSTICMFIS = text("CSTICMFIS");
    QString& CSTPISFIS = text("CSTPISFIS");
    QString& CSTFINFIS = text("CSTFINFIS");
    QString& CSTIPIFIS = text("CSTIPIFIS");
    QString& CENQIPIFIS = text("CENQIPIFIS");
    QString& CSOSNFIS = text("CSOSNFIS");
    QString& CODENTFIS = text("CODENTFIS");
    QString& DEPCPARFIS = code("DEPCPARFIS", ESTOQTDE, tpinfDEPENDE);
    bool& ISEMITDUPFIS = yesNo(flg01EMITDUPFIS);
    bool& ISCONDIPFIS = yesNo(flg03CONDIPFIS);
    bool& ISINFVALTOT = yesNo(flg07INFVALTOT);
    bool& ISNFDEMOFIS = yesNo(flg09NFDEMOFIS);
    QString& MOVESTFIS = text(flg11MOVESTFIS, {.whenNew = "M"});
    bool& ISBASICMDENT = yesNo(flg13BASICMDENT);
    QString& SOMACESIPI = text(flg14SOMACESIPI, {.whenNew = "S"});
    QString& CALCARTRIB = text(flg15CALCARTRIB, {.whenNew = "S"});

    static bool checkEvent(const QString& event, TmsgOPCAO option) {
        return znGERAL.STR_I_CONTABIL != defintCOM_INTEGRACAO_LOCAL ||
               CONTBTEC.DBSEEK(event, option, tpinfOPCIONAL);
    }

  private:
    QString direction() const { return ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, CODIGOFIS); }

    bool checkFirst(TfmINCALT) override;
    bool check(TfmINCALT) override {
        return checkOperation() && (checkEvent(CODEVEFIS, msgSEM_MENSAGEM) || refuse(CODEVEFIS)) &&
               CONSISTE_CSTdoICMS() && checkPisOrCofins(CSTPISFIS) && checkPisOrCofins(CSTFINFIS) &&
               checkIpi() && checkSimples() && checkField(DEPCPARFIS);
    }
    bool checkOperation();
    bool CONSISTE_CSTdoICMS();
    bool checkPisOrCofins(const QString& situation);
    bool checkIpi();
    bool checkSimples();
};

// What follows the fifth character tells variants of a code apart.
bool TmanLIVROFIS::checkFirst(TfmINCALT) {
    CODIGOFIS = CODIGOFIS.trimmed();
    const QString cfop = CODIGOFIS.left(5);
    const auto invalid = [this](const char* why) {
        return refuse(
            CODIGOFIS,
            QString("CÓDIGO FISCAL INFORMADO NÃO É VÁLIDO (%1). Informado: %2").arg(why, CODIGOFIS));
    };
    if (ISSTREMPTY(cfop)) return refuse(CODIGOFIS, LIVROFIS.notInformed);
    if (cfop.size() != 5 || cfop.contains(' ')) return invalid("PRECISA TER 4 DÍGITOS NO FORMATO x.xxx");
    if (direction() == "X") return invalid("PRECISA COMEÇAR COM 1, 2, 3, 5, 6 ou 7");
    return cfop.mid(2).toInt() >= 1 || invalid("3 ÚLTIMOS DÍGITOS");
}

bool TmanLIVROFIS::checkOperation() {
    const bool isEntry = direction() == "E";
    if (OPERAFIS == "C" && !isEntry)
        return refuse(
            OPERAFIS,
            "OPERAÇÃO \"COMPRA\" SOMENTE PODE SER UTILIZADA PARA CÓDIGO FISCAL DE ENTRADA (PRIMEIRO DÍGITO).");
    if (OPERAFIS == "V" && isEntry)
        return refuse(
            OPERAFIS,
            "OPERAÇÃO \"VENDA\" SOMENTE PODE SER UTILIZADA PARA CÓDIGO FISCAL DE SAIDA (PRIMEIRO DÍGITO).");
    if (MATBASFFIS == "+" && isEntry)
        return refuse(
            MATBASFFIS,
            "BASE DE FATURAMENTO: NÃO PODE SER SOMA PARA CÓDIGO FISCAL DE ENTRADA (PRIMEIRO DÍGITO).");
    if (MATBASFFIS == "-" && !isEntry)
        return refuse(
            MATBASFFIS,
            "BASE DE FATURAMENTO: NÃO PODE SER SUBTRAI PARA CÓDIGO FISCAL DE SAIDA (PRIMEIRO DÍGITO).");
    return true;
}

// "A40" is the taxation "40" with the origin that each product has.
bool TmanLIVROFIS::CONSISTE_CSTdoICMS() {
    if (!CSTICMFIS.startsWith('A'))
        return ESTOQTRI.DBSEEK(CSTICMFIS, msgSEM_MENSAGEM, tpinfOPCIONAL) || refuse(CSTICMFIS);
    return (CSTICMFIS.trimmed().size() == 3 && !CST_ICMS_TIPOdaTRIBUTACAO(CSTICMFIS).isEmpty()) ||
           refuse(
               CSTICMFIS,
               "SITUAÇÃO TRIBUTÁRIA DO ICMS INVÁLIDA. APÓS O \"A\" INFORME 00, 10, 20, 30, 40, 41, 50, 51, 60, 70 OU 90."
               "\r\nInformado: " +
                   CSTICMFIS);
}

bool TmanLIVROFIS::checkPisOrCofins(const QString& situation) {
    TmanCST_PISCOFINS situations;
    return ISSTREMPTY(situation) ||
           (situations.CST_PIS_COFINS_DBSEEK(situation, msgSEM_MENSAGEM, tpinfOPCIONAL) &&
            situations.CST_PC_VALIDA_ENTRADAouSAIDA(direction(), situation)) ||
           refuse(situation);
}

bool TmanLIVROFIS::checkIpi() {
    if (ISSTREMPTY(CSTIPIFIS)) return true;
    TmanCST_IPI situations;
    if (!situations.CST_IPI_DBSEEK(CSTIPIFIS, msgSEM_MENSAGEM, tpinfOPCIONAL) ||
        !situations.CST_IPI_VALIDA_ENTRADAouSAIDA(CODIGOFIS, CSTIPIFIS))
        return refuse(CSTIPIFIS);
    const QString bookClass = situations.CST_IPI_TRADUZ_CODIGO(CSTIPIFIS, 4);
    for (const auto& [ofClass, first, last] : kFrameworkRanges)
        if (ofClass == bookClass && (CENQIPIFIS.size() != 3 || CENQIPIFIS < first || CENQIPIFIS > last))
            return refuse(
                CENQIPIFIS,
                QString("%1 - CÓDIGO DE ENQUADRAMENTO LEGAL DO IPI FORA DO INTERVALO PERMITIDO: %2 a %3")
                    .arg(bookClass.toUpper(), first, last));
    return true;
}

bool TmanLIVROFIS::checkSimples() {
    if (znGERAL.isInSimples() && direction() == "S" && ISSTREMPTY(CSOSNFIS))
        return refuse(CSOSNFIS,
                      "EMPRESA DO SIMPLES NACIONAL - CSO DO SIMPLES NÃO FOI INFORMADO PARA CFOP DE SAÍDA.");
    return CSOSN_DBSEEK(CSOSNFIS, msgSEM_MENSAGEM, tpinfOPCIONAL) || refuse(CSOSNFIS);
}

class TFRMLIVROFISINCALT : public RegisterForm {
  public:
    TFRMLIVROFISINCALT(TmanLIVROFIS& cfop, TfmINCALT mode) : RegisterForm(cfop, mode), m_cfop(cfop) {
        addGeneral(body().tab("Geral"));
        Panel parameters = body().tab("Parâmetros");
        addSwitches(parameters);
        addSituations(parameters.group("(*) Códigos de Situação Tributária (CST)"));
        addCounterparts(body().tab("Outras informações"));
    }

  private:
    void addGeneral(Panel page);
    void addSwitches(Panel page);
    void addSituations(Panel group);
    void addCounterparts(Panel page);
    void proposeFromNamesake();

    // A code of a list, with its description beside it and its list on F8.
    using Describe = std::function<QString(const QString& code)>;
    using Choose = std::function<void(QLineEdit& edit)>;
    void addCode(Panel page, const char* caption, QString& value, const Describe& describe,
                 const Choose& choose = {});

    TmanLIVROFIS& m_cfop;
};

// A variant differs in a tax situation or two. One that did not count as billing would leave its sales without titles.
void TFRMLIVROFISINCALT::proposeFromNamesake() {
    const QString code = m_cfop.CODIGOFIS;
    const Position position(LIVROFIS.table);
    if (code.trimmed().size() <= 5 || !m_cfop.NOMEFIS.isEmpty() || !LIVROFIS.seek({code.left(5)})) return;
    m_cfop.PREPVAR(fmDUPLICACAO);
    m_cfop.CODIGOFIS = code;
}

void TFRMLIVROFISINCALT::addGeneral(Panel page) {
    MaskedEdit& code = masked(m_cfop.CODIGOFIS, KMASCARAdoCFOP);
    if (isNew())
        whenChanged(code, [this] {
            proposeFromNamesake();
            return true;
        });
    QLabel& direction = adopt(*new QLabel, "LBLCODIGOFIS");
    connect(&code, &QLineEdit::textChanged, this, [&direction](const QString& typed) {
        direction.setText(ISSTREMPTY(typed.left(1))
                              ? QString()
                              : ADM_TRCODFISxxx(trcodfisCODFIStoTEXTO, typed).section(" - ", 1));
    });
    page.row("Código", code, direction);
    page.row("Descrição do Código fiscal", field(m_cfop.NOMEFIS));

    Panel note = page.group("Para Nota Fiscal");
    LineEdit &observation = field(m_cfop.OBSPADFIS), &event = field(m_cfop.CODEVEFIS);
    note.row("Natureza da Operação", field(m_cfop.NATUREFIS));
    note.row("Observação Padrão", observation);

    CodeChoice operations{
        {"C", "Compra"}, {"V", "Venda"}, {"T", "Transferência"}, {"D", "Devolução"}, {"O", "Outras"}};
    operations.placeOf = [](const QString& kind) {
        return LIVROxxx_TROPERAFIS(tropfisCODIGOtoNUMERICO, kind).toInt();
    };
    operations.textOf = [](const QString& kind) {
        return LIVROxxx_TROPERAFIS(tropfisCODIGOtoTEXTO, kind).toString();
    };
    page.add(choice(m_cfop.OPERAFIS, "Operação", operations));
    page.add(choice(m_cfop.MATBASFFIS, "Base Faturamento ?", ADM_TRMATBASFxxx));
    page.row("Evento Contábil", event);
    if (isDisplay()) return;
    event.setEnabled(znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO);
    lookUp(event, [&event] { CONTBTEC_MANUT(&event); });
    whenLeft(event, [&event] { return TmanLIVROFIS::checkEvent(event.text(), msgCOM_MENSAGEM); });
    CONTBHIS.offerIn(*this, observation);
}

void TFRMLIVROFISINCALT::addSwitches(Panel page) {
    auto [left, right] = page.columns<2>();
    left.add(field(m_cfop.ISEMITDUPFIS, "Emite Duplicata ?", "CHKEMITDUPFIS"));
    left.add(field(m_cfop.ISCONDIPFIS, "Considera para DIPI ?", "CHKCONDIPFIS"));
    left.add(field(m_cfop.ISINFVALTOT, "Informa o Valor Total do Produto ?", "CHKINFVALTOT"));
    left.add(field(m_cfop.ISNFDEMOFIS, "Controla Devolução do Produto ?", "CHKNFDEMOFIS"));
    right.add(field(m_cfop.ISBASICMDENT,
                    "Base do ICMS \"por dentro\" ? (para importação, energia elétrica, etc...)",
                    "CHKBASICMDENT"));
    right.add(field(m_cfop.SOMACESIPI, "Soma Despesas Acessórias na Base de Cálculo do IPI ?",
                    "CHKSOMACESIPI", "S", "N"));
    right.add(field(m_cfop.CALCARTRIB, "Calcula Carga Tributária ? (somente para Venda. Demais não calcula)",
                    "CHKCALCARTRIB", "S", "N"));
    CodeChoice stock(LIVROFIS_TRMOVESTFIS);
    stock.captions = {"Sim", "Não", "Informa no pedido"};
    page.add(choice(m_cfop.MOVESTFIS, "Código movimenta estoque ?", stock, "RADMOVESTFIS"));
    if (!isDisplay()) return;
    const bool substitutes = IDENTIFICAseCALCULA_SUBSTITUICAO(m_cfop.CODIGOFIS);
    const bool isForOthers = IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE(m_cfop.CODIGOFIS) == "N";
    page.row(
        "Calcula Substituição Tributária ?",
        adopt(*new QLabel(QString(substitutes ? "Sim" : "Não") + "  [ para Substituto]"), "LBLSUBSTITUICAO"));
    page.row("CFOP somente para contribuinte de ICMS ? ",
             adopt(*new QLabel(isForOthers ? "Não contribuinte" : "Não se aplica"), "LBLCONTRIBUINTE"));
}

void TFRMLIVROFISINCALT::addCode(Panel page, const char* caption, QString& value, const Describe& describe,
                                 const Choose& choose) {
    LineEdit& edit = field(value);
    QLabel& name = adopt(*new QLabel, edit.objectName().replace("TXT", "LBL").toLatin1());
    connect(&edit, &QLineEdit::textChanged, &name, [&edit, &name, describe](const QString& code) {
        name.setText(code.size() < edit.maxLength() ? QString() : describe(code));
    });
    if (choose && !isDisplay()) lookUp(edit, [&edit, choose] { choose(edit); });
    page.row(caption, edit, name);
    name.setMinimumWidth(fieldSize(name, 55).width());  // the names of tax situations are long
}

void TFRMLIVROFISINCALT::addSituations(Panel group) {
    const Describe pisName = [](const QString& code) {
        return TmanCST_PISCOFINS().CST_PIS_COFINS_PESQNOME(code, sdaSEM_CODIGO);
    };
    const Choose pisList = [](QLineEdit& edit) { TmanCST_PISCOFINS().CST_PC_SELECIONA(edit); };
    addCode(
        group, "ICMS:", m_cfop.CSTICMFIS,
        [](const QString& code) { return ESTOQTRI_PESQNOME(code, sdaSEM_CODIGO); },
        [](QLineEdit& edit) { ESTOQTRI.MANUT(&edit); });
    addCode(group, "Pis:", m_cfop.CSTPISFIS, pisName, pisList);
    addCode(group, "Cofins:", m_cfop.CSTFINFIS, pisName, pisList);
    addCode(
        group, "IPI:", m_cfop.CSTIPIFIS,
        [](const QString& code) { return TmanCST_IPI().CST_IPI_PESQNOME(code, sdaSEM_CODIGO); },
        [](QLineEdit& edit) { TmanCST_IPI().CST_IPI_SELECIONA(edit); });
    addCode(group, "Código de Enquadramento legal do IPI:", m_cfop.CENQIPIFIS,
            [](const QString& code) { return TmanCST_IPI().CODENQ_IPI_PESQNOME(code, sdaSEM_CODIGO); });
    if (!isDisplay()) group.row("", "[se Isento, Imune ou com Suspensão do IPI]");
    addCode(
        group, "CSO no Simples Nacional:", m_cfop.CSOSNFIS,
        [](const QString& code) { return CSOSN_PESQNOME(code, sdaSEM_CODIGO); }, SELECIONA_CSOSN);
}

void TFRMLIVROFISINCALT::addCounterparts(Panel page) {
    Panel exits = page.group("Para os CFOPs de Saida (Ex.: 5.102)"),
          deposit = page.group("Depósito de Contra Partida");
    exits.row("CFOP de contra-partida: ", masked(m_cfop.CODENTFIS, KMASCARAdoCFOP));
    deposit.row("Para atualizar posição de Terceiros", field(m_cfop.DEPCPARFIS),
                nameOf(m_cfop.DEPCPARFIS, "LBLNOMETDE"));
}

}  // namespace

bool openCfopForm(TfmINCALT mode) {
    const OpenTables tables(Tables{&CONTBHIS.table, &CONTBTEC.table, &ESTOQTRI.table});
    return tables && openRegisterForm<TmanLIVROFIS, TFRMLIVROFISINCALT>(mode);
}
