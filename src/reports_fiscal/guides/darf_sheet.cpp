#include "framework/codes/registration_numbers.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "reports_fiscal/boxed_form.h"
#include "reports_fiscal/guides/guide_sheets.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;
using TznOBRVCL::DTOC;

namespace {

constexpr int kWidth = 102, kLinesOfCopy = 26, kCutLine = 24;
constexpr CellStyles kLarge = CellStyle::Bold | CellStyle::Expanded, kSmall = CellStyle::Cpi17,
                     kTiny = CellStyle::Cpi20;

// The rules of a line of the frame: its left border, and then for each of the three blocks what fills it and
// what ends it.
constexpr const char *kTop = "a-t-t-b", *kRow = "i i i i", *kRightRule = "i <-+->", *kWholeRule = "<-+-+->",
                     *kLeftRule = "<-> i i", *kJoin = "i <-v->", *kWide = "i i   i", *kBottom = "d-v---c";

struct FrameLine {
    const char* rules;
    QList<FormText> texts = {};
    const char *number = "", *caption = "";  // of the field on the right
    CellStyles captionStyles = kSmall;
};

QList<FrameLine> normalFrame() {
    return {
        {kTop},
        {kRow, {{5, "MINISTÉRIO DA FAZENDA", kLarge}}, "02", "PERÍODO DE APURAÇÃO"},
        {kRightRule, {{5, "SECRETARIA DA RECEITA FEDERAL"}}},
        {kRow, {{5, "Documento de Arrecadação de Receitas Federais", kSmall}}, "03", "NÚMERO DO CPF OU CNPJ"},
        {kRightRule},
        {kRow, {{5, "DARF", kLarge}}, "04", "CÓDIGO DA RECEITA"},
        {kRightRule},
        {kLeftRule, {}, "05", "NÚMERO DA REFERÊNCIA"},
        {kRightRule, {{2, "01", kLarge}, {6, "NOME / TELEFONE", kSmall}}},
        {kRow, {}, "06", "DATA DO VENCIMENTO"},
        {kWholeRule},
        {kRow, {}, "07", "VALOR DO PRINCIPAL"},
        {kRightRule},
        {kRow, {}, "08", "VALOR DA MULTA"},
        {kWholeRule},
        {kRow, {{15, "ATENÇÃO", kLarge}}, "09", "VALOR DOS JUROS E/OU ENCARGOS DL 1.025/69", kTiny},
        {kRightRule, {{4, "É vedado o recolhimento do tributos e contribuições administrados pela", kSmall}}},
        {kRow,
         {{4, "Secretaria da Receita Federal cujo valor total seja inferior a R$ 10,00.", kSmall}},
         "10",
         "VALOR TOTAL"},
        {kJoin, {{4, "Ocorrendo tal situação, adicione esse valor ao tributo/contribuição de", kSmall}}},
        {kWide,
         {{4, "mesmo código de períodos subsequentes, até que o total seja igual ou", kSmall}},
         "11",
         "AUTENTICAÇÃO BANCÁRIA (Somente nas 1º e 2º vias)"},
        {kWide, {{4, "superior a R$ 10,00.", kSmall}}},
        {kWide},
        {kBottom},
    };
}

QList<FrameLine> simplesFrame() {
    const auto hint = [](const char* text) { return QList<FormText>{{2, text, kSmall}}; };
    return normalFrame().first(3) +
           QList<FrameLine>{
               {kRow, {}, "03", "NÚMERO DO CGC"},
               {kRightRule, {{5, "Documento de Arrecadação do Sistema Integrado", kSmall}}},
               {kRow,
                {{5, "de Pagamento de Impostos e Contribuições das", kSmall}},
                "04",
                "CÓDIGO DA RECEITA"},
               {kRightRule, {{5, "Microempresas e Empresas de Pequeno Porte", kSmall}}},
               {kRow, {{5, "DARF - SIMPLES", kLarge}}, "05", "VALOR DA RECEITA BRUTA ACUMULADA", kTiny},
               {kWholeRule},
               {kRow, {{2, "01", kLarge}, {6, "NOME DA EMPRESA / TELEFONE", kSmall}}, "06", "PERCENTUAL"},
               {kRightRule},
               {kRow, {}, "07", "VALOR DO PRINCIPAL"},
               {kWholeRule},
               {kRow,
                {{4, "ATENÇÃO", CellStyle::Bold},
                 {12, "para o preenchimento dos seguintes campos: ", kSmall}},
                "08",
                "VALOR DA MULTA"},
               {kRightRule,
                hint("02 - Informe a data do encerramento do período de apuração no formato DD/MM/AA.")},
               {kRow, hint("     Ex.: período de apuração de janeiro de 1997 -> 31/01/97."), "09",
                "VALOR DOS JUROS"},
               {kRightRule, hint("05 - Informe a soma das receitas brutas mensais de janeiro até o mês")},
               {kRow, hint("     de apuração."), "10", "VALOR TOTAL"},
               {kJoin,
                hint("06 - Informe o percentual decorrente da receita bruta acumulada a ser aplicado")},
               {kWide, hint("     sobre a receita mensal com duas casas decimais."), "11",
                "AUTENTICAÇÃO BANCÁRIA (Somente nas 1º e 2º vias)"},
               {kWide, hint("07 - Informe o resultado da aplicação do percentual do campo 06 sobre a")},
               {kWide, hint("     receita bruta mensal.")},
               {kBottom},
           };
}

void printFrame(TznPRINT& oPRINT, const QList<FrameLine>& frame) {
    for (const FrameLine& line : frame) {
        const QString r = line.rules;
        oPRINT.TRACOBOX(
            0, 1, r[0] + QString(48, r[1]) + r[2] + QString(25, r[3]) + r[4] + QString(25, r[5]) + r[6]);
        printForm(
            oPRINT,
            {{0, line.texts}, {0, {{51, line.number, kLarge}, {55, line.caption, line.captionStyles}}}, {1}});
    }
}

QString reais(double amount) {
    return "R$ " + TRANSF(amount, "@T 9999,999,999.99");
}

// From the top of the frame.
QList<FormLine> valuesOf(const TdrfEMISSAO& guide, int column) {
    const FormText name{2, guide.KRAZAOSOCIAL.left(40)}, principal{column, reais(guide.KVALORdoIMPOSTO)},
        fine{column, guide.KVALORdaMULTA != 0 ? reais(guide.KVALORdaMULTA) : ""};
    const FormText title{2, guide.KTITULOdoDARF,
                         guide.KTITULOdoDARF.size() > 48 ? CellStyle::Cpi12 : CellStyle::Normal};
    QList<FormLine> lines = {{1, {{column, DTOC(guide.KPERIODOdeAPURACAO)}}},
                             {2, {{column, TzncnpjieTRATA::CGC_EDITA(guide.KCNPJdaEMPRESA)}}},
                             {2, {{column, guide.KCODRECEITA}}}};
    if (guide.isSimples)
        lines += {{2, {{column, reais(guide.BASEIMP)}}},
                  {2, {{22, guide.TELEMP}, {column, TRANSF(guide.ALIIMP, "@E 99.99") + "%"}}},
                  {1, {name}},
                  {1, {title, principal}},
                  {2, {fine}}};
    else
        lines += {{2, {{column, guide.KNUMEROdeREFERENCIA}}},
                  {1, {{15, guide.TELEMP}}},
                  {1, {name, {column, DTOC(guide.KVECTOdoDARF)}}},
                  {2, {principal}},
                  {2, {title, fine}}};
    const double total = guide.KVALORdoIMPOSTO + guide.KVALORdaMULTA + guide.KVALORdosJUROS;
    return lines << FormLine{2, {{column, guide.KVALORdosJUROS != 0 ? reais(guide.KVALORdosJUROS) : ""}}}
                 << FormLine{2, {{column, guide.ISDARFCOMTOTAL ? reais(total) : ""}}};
}

int copiesOf(const TdrfEMISSAO& guide) {
    return guide.KNUMVIASDARF == 1 ? 3 : 2;
}

void printOnBlankSheet(TznPRINT& oPRINT, const TdrfEMISSAO& guide, const QString& name) {
    const int copies = copiesOf(guide);
    beginGuide(oPRINT, name);
    for (int copy = 0; copy < copies; ++copy) {
        const int top = oPRINT.LINATU = 1 + copy * kLinesOfCopy;
        printFrame(oPRINT, guide.isSimples ? simplesFrame() : normalFrame());
        oPRINT.LINATU = top;
        printForm(oPRINT, valuesOf(guide, 77));
        oPRINT.LINATU = top + kCutLine;
        if (copy + 1 < copies) oPRINT.CHARSAY(1, QString(kWidth, '-'));
    }
}

}  // namespace

void setPaperOfDarfs(TznPRINT& oPRINT, const TdrfEMISSAO& guide) {
    if (guide.paper == GuidePaper::Blank)
        setGuidePaper(oPRINT, kWidth, copiesOf(guide) == 3 ? 75 : 60);
    else
        setGuidePaper(oPRINT, 80, kLinesOfContinuousForm);
}

void DRF_DARF_EMITE(TznPRINT& oPRINT, const TdrfEMISSAO& guide) {
    QString name;
    if (guide.KNUMNFPED != 0)
        name = "GUIADARF-_-" + guide.customer + "-_-" + DTOC(guide.KPERIODOdeAPURACAO) + "_" +
               QString::number(guide.KNUMNFPED);
    if (guide.paper == GuidePaper::Blank) {
        printOnBlankSheet(oPRINT, guide, name);
    } else {
        beginGuide(oPRINT, name);
        printForm(oPRINT, valuesOf(guide, guide.isSimples ? 55 : 60));
    }
    endGuide(oPRINT);
}
