#include "products/fiscal/icms_rates.h"

#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/number_cell.h"
#include "parties/places/states_register.h"
#include "products/fiscal/ncm.h"

namespace {

Table& rates = DMESTOQUE.TBESTOQred;

QString stateOfCompany() {
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    return company ? DMARQUIVOS.TBEMPREINS.text("ESTADOINS") : QString();
}

class TmanESTOQRED : public RegisterRecord {
  public:
    TmanESTOQRED() : RegisterRecord(ESTOQRED) {}
    QString& campCLASFISRED = code("CLASFISRED", ESTOQCLF, tpinfOBRIGATORIO,
                                   {.mandatory = "CLASSIFICAÇÃO FISCAL NÃO FOI INFORMADA."});
    QString& campESTADORED =
        code("ESTADORED", LIVROEST, tpinfOBRIGATORIO, {.mandatory = "ESTADO NÃO FOI INFORMADO."});
    double& campAICMPRORED = number(
        "AICMPRORED",
        {.mandatory = "ALÍQUOTA INTERESTADUAL PRÓPRIA NÃO FOI INFORMADA. CAMPO DE INFORMAÇÃO OBRIGATÓRIA."});
    double& campAICMINTRED = number("AICMINTRED");
    double& campAICMFNCRED = number("AICMFNCRED");
    double& campPICMFCPRED = number("PICMFCPRED");
    double& campSTRPERRED = number("STRPERRED");
    double& campSTRVALRED = number("STRVALRED");
    double& campPERICMCRED = number("PERICMCRED");

    // Rates of a destination make no sense in the company's own state, which is said before all else.
    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option = msgCOM_MENSAGEM) override {
        const std::pair<double&, const char*> destinationRates[] = {
            {campAICMINTRED, "ALÍQUOTA INTERNA NO DESTINO INFORMADA"},
            {campAICMFNCRED, "ALÍQUOTA PARA NÃO CONTRIBUINTE FORA DO ESTADO INFORMADA"},
            {campPICMFCPRED, "% DO FCP NO DESTINO INFORMADO"}};
        const bool isAtHome = !campESTADORED.isEmpty() && campESTADORED == stateOfCompany();
        for (const auto& [rate, subject] : destinationRates)
            if (isAtHome && rate != 0) {
                refuse(rate);
                return MENS_DBSEEK(subject + QString(" PARA ESTADO SEDE DA EMPRESA. NÃO PRECISA."), option);
            }
        return RegisterRecord::MANUT_KMENS(mode, option);
    }
};

class TFRMESTOQREDINCALT : public RegisterForm {
  public:
    TFRMESTOQREDINCALT(TmanESTOQRED& rate, TfmINCALT mode) : RegisterForm(rate, mode) {
        if (isDisplay()) setWindowTitle("Consulta da Tabela de Redução de ICMS");
        Panel key = body().group("Identificação");
        LineEdit& TXTCLASFISRED = field(rate.campCLASFISRED);
        key.row("Classificação Fiscal", TXTCLASFISRED, LBLCODIGOCLF);
        connect(&TXTCLASFISRED, &QLineEdit::textChanged, this, &TFRMESTOQREDINCALT::showNcm);
        key.row("Estado", field(rate.campESTADORED), nameOf(rate.campESTADORED, "LBLNOMEEST"));
        auto [left, right] = body().columns<2>();
        Panel icms = left.group("Alíquota para ICMS ( em % ) ");
        icms.row("Alíquota Interestadual Própria", field(rate.campAICMPRORED, 2, 2));
        icms.row("Alíquota interna no Destino", field(rate.campAICMINTRED, 2, 2));
        icms.row("Fora do Estado Não contribuinte", field(rate.campAICMFNCRED, 2, 2));
        icms.row("% do FCP no Destino", field(rate.campPICMFCPRED, 2, 2));
        Panel margin = right.group("Substituição Tributária - IVA");
        margin.row("em %", field(rate.campSTRPERRED, 3, 3));
        margin.row("em valor (R$)", field(rate.campSTRVALRED, 9, 2));
        right.group("% de Redução do ICMS").row("em %", field(rate.campPERICMCRED, 2, 2));
    }

  private:
    void showNcm(const QString& classification) {
        const Position position(ESTOQCLF.table);
        const bool isKnown = !TznOBRVCL::ISSTREMPTY(classification) && ESTOQCLF.seek({classification});
        LBLCODIGOCLF.setText(
            isKnown ? ESTOQCLF.table.text("CODNCMCLF") + " - " + ESTOQCLF.table.text("NOMECLF") : "---");
    }

    CONTROL(QLabel, LBLCODIGOCLF, "---");
};

GridColumn rateColumn(const char* title, const char* column, int width, const char* picture) {
    return {title, "", width, inPicture(rates, column, picture)};
}

// The rates of a row, alike in both listings.
void printRates(TznPRINT& print, int gap) {
    print.COLUNA(gap, rates.number("PERICMCRED"), "@E 99.99")
        .COLUNA(4, rates.number("STRPERRED"), "@E 999.999")
        .COLUNA(2, rates.number("STRVALRED"), "@E 999,999.99")
        .COLUNA(5, rates.number("AICMPRORED"), "@E 99.99")
        .COLUNA(4, rates.number("AICMINTRED"), "@E 99.99")
        .COLUNA(7, rates.number("AICMFNCRED"), "@E 99.99")
        .COLUNA(2, rates.number("PICMFCPRED"), "@E 99.99");
}

void printRow(TznPRINT& print) {
    const QString classification = rates.text("CLASFISRED");
    print.LINHA(1)
        .COLUNA(2, classification, 2)
        .COLUNA(3, PESQUISA_CLASFIStoNCM(classification, clfncmCOM_EDICAO), 10)
        .COLUNA(3, rates.text("ESTADORED"), 2);
    printRates(print, 6);
    print.COLUNA(3, rates.date("DATAINC")).COLUNA(1, rates.text("QUEMINC"), 10);
}

QStringList explanation(const QString& order) {
    return {"   Esta função irá emitir uma listagem contendo todas as Alíquotas,",
            "percentuais de redução e Índices de Valor Adicionado que já foram",
            "informadas até o momento ao sistema.", order};
}

}  // namespace

const Register ESTOQRED{
    .table = rates,
    .nameColumn = "CLASFISRED",
    .alreadyExists = "INCLUSÃO DE REDUÇÃO/IVA JÁ EXISTENTE NA TABELA DE ALÍQUOTAS D0 ICMS.",
    .right = 105,
    .form = openRegisterForm<TmanESTOQRED, TFRMESTOQREDINCALT>,
    .columns = {{"Classificação", "CLASFISRED", 100},
                {"Estado", "ESTADORED", 55},
                rateColumn("% Redução", "PERICMCRED", 90, "@E 99.99"),
                rateColumn("IVA em %", "STRPERRED", 90, "@E 999.999"),
                rateColumn("ICMS Interno", "AICMINTRED", 100, "@E 99.99"),
                rateColumn("ICMS próprio", "AICMPRORED", 100, "@E 99.99")},
    .criteria = {{"Classificação Fiscal", "CLASFISRED"}, {"Estado", "ESTADORED"}},
    .relatedTables = {&DMESTOQUE.TBESTOQclf, &DMLIVROS.TBLIVROEST},
    .isDeletable = false,
    .listing =
        {.title = "TABELA DE ALÍQUOTAS DO ICMS POR NCM",
         .width = 118,
         .explanation = explanation("Será ordenada pelo Código da Classificação fiscal."),
         .headings =
             {"Clas.                    % de Redução   ---- I.V.A. ----   --- Alíquotas para ICMS  (em %)----",
              "Fiscal NCM        Estado   do ICMS      em %    em valor   Própria  Interna  Não Contr.    FCP   Incluído em - Por",
              "------ ---        ------   -------      ----    --------   -------  -------  ----------    ---   -----------------"},
         .record = printRow,
         .total = "Total de registros listados: "},
};

void ESTOQRED_ALIQUOTASporESTADO() {
    REGISTRA("=1=>ESTOQRED_ALIQUOTASporESTADO");
    QString group;
    ESTOQRED.LISTA(
        {.title = "TABELA DE ALÍQUOTAS DO ICMS POR ESTADO",
         .width = 123,
         .explanation = explanation("Será ordenada pelo Estado cadastrado."),
         .headings =
             {"                                                      % de Redução   ---- I.V.A. ----   --- Alíquotas para ICMS  (em %)----",
              "Classificacao Fiscal - NCM                              do ICMS      em %    em valor   Própria  Interna  Não Contr.    FCP",
              "--------------------------                              -------      ----    --------   -------  -------  ----------    ---"},
         .order = "ESTADORED+CLASFISRED",
         .record =
             [&group](TznPRINT& print) {
                 const QString state = rates.text("ESTADORED"), classification = rates.text("CLASFISRED");
                 if (state != group) {
                     print.TEXTO_CENTRALIZADO_SUBLINHADO(2, LIVROEST.PESQNOME(state));
                     group = state;
                 }
                 print.LINHA(1)
                     .COLUNA(2, classification, 2)
                     .COLUNA(1, PESQUISA_CLASFIStoNCM(classification, clfncmCOM_EDICAO), 10)
                     .COLUNA(1, ESTOQCLF.PESQNOME(classification, sdaSEM_CODIGO), 40);
                 printRates(print, 1);
             },
         .total = "Total de registros listados: "});
}

bool LOCALIZA_TABELAdeALIQUOTASdoICMS(const QString& classification, const QString& state) {
    // Imports owe the ICMS of the company's own state, and not the rate at which imported goods go to the others.
    return ESTOQRED.seek({classification, state}) ||
           (state == "EX" && ESTOQRED.seek({classification, stateOfCompany()})) ||
           ESTOQRED.seek({classification, "TD"});
}

std::optional<ProductMargin> IDENTIFICA_IVAdoPRODUTO(const QString& state) {
    if (!LOCALIZA_TABELAdeALIQUOTASdoICMS(DMESTOQUE.TBESTOQmat.text("CLASFISMAT"), state)) return {};
    const double percentage = rates.number("STRPERRED"), value = rates.number("STRVALRED");
    if (percentage > 998) return ProductMargin{};
    if (percentage != 0) return ProductMargin{percentage, "P"};
    if (value != 0) return ProductMargin{value, "V"};
    return {};
}
