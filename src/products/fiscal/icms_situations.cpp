#include "products/fiscal/icms_situations.h"

#include "framework/codes/code_list.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"

namespace {

Table& situations = DMESTOQUE.TBESTOQtri;

// Table A, by its digit: in words, and as users choose it.
constexpr struct {
    QStringView text, choice;
} kOrigins[] = {
    {u"Nacional: exceto as dos códigos 3 a 5", u"Nacional - exceto as indicadas nos códigos 3 a 5"},
    {u"Estrangeira: Importação Direta exceto código 6",
     u"Estrangeira - importação direta, exceto a indicada no código 6"},
    {u"Estrangeira: Adquirida mercado interno exceto código 7",
     u"Estrangeira - adquirida no mercado interno, exceto a indicada no código 7"},
    {u"Nacional: com conteúdo de importação superior a 40% e < ou = a 70%",
     u"Nacional - mercadoria com conteúdo de importação superior a 40% e até 70%"},
    {u"Nacional: em conformidade com as legislações citadas nos ajustes",
     u"Nacional - produção em conformidade com as legislações citadas nos ajustes"},
    {u"Nacional: com conteúdo de importação inferior ou igual a 40%",
     u"Nacional - mercadoria com conteúdo de importação inferior ou igual a 40%"},
    {u"Estrangeira: Importação Direta sem similar, constante da CAMEX",
     u"Estrangeira - importação direta, sem similar nacional, constante da lista da CAMEX"},
    {u"Estrangeira: Adquirida m.interno sem similar, constante da CAMEX",
     u"Estrangeira - adquirida no mercado interno, sem similar nacional, constante da lista da CAMEX"},
    {u"Nacional: com conteúdo de importação superior a 70%",
     u"Nacional - mercadoria com conteúdo de importação superior a 70%"},
};

// Table B: text, text of drop-down lists.
constexpr CodeForms kTaxations[] = {
    {u"00", u"0", u"Tributada Integralmente", u"00 - Tributada Integralmente"},
    {u"10", u"1", u"Tributada com cobrança por S.T.", u"10 - Tributada com cobrança por S.T."},
    {u"20", u"2", u"Com Redução de Base de Cálculo", u"20 - Com Redução de Base de Cálculo"},
    {u"30", u"3", u"Isenta/Não Tribut. com cobrança por S.T.",
     u"30 - Isenta/Não Tributada com cobrança por S.T."},
    {u"40", u"4", u"Isenta", u"40 - Isenta"},
    {u"41", u"5", u"Não Tributada", u"41 - Não Tributada"},
    {u"50", u"6", u"Suspensão", u"50 - Suspensão"},
    {u"51", u"7", u"Diferimento", u"51 - Diferimento"},
    {u"60", u"8", u"ICMS cobrado anteriormente por S.T.", u"60 - ICMS cobrado anteriormente por S.T."},
    {u"70", u"9", u"Com Redução Base e cobrança por S.T.",
     u"70 - Com Redução Base de Cálculo e cobrança por S.T."},
    {u"90", u"10", u"Outras", u"90 - Outras"},
    {u"00", u"0", u"Outras", u"90 - Outras"},
};
constexpr int kTaxationCount = std::size(kTaxations) - 1;

QString taxationOf(const QString& code) {
    return code.mid(1, 2);
}

class TmanESTOQTRI : public RegisterRecord {
  public:
    TmanESTOQTRI() : RegisterRecord(ESTOQTRI) {}
    QString& campCODIGOTRI = text("CODIGOTRI", {.whenNew = "000"});
    QString& campDESCR_BTRI = text("DESCR_BTRI");

  protected:
    bool check(TfmINCALT) override {
        campDESCR_BTRI = ESTOQTRI_TRCODIGOTRI_B(trsaiBCODIGOtoTEXTO, taxationOf(campCODIGOTRI)).toString();
        return true;
    }
};

// A code is chosen by its two tables; the query shows what it means.
class TFRMESTOQTRIINCALT : public RegisterForm {
  public:
    TFRMESTOQTRIINCALT(TmanESTOQTRI& situation, TfmINCALT mode) : RegisterForm(situation, mode) {
        if (isDisplay())
            showCode(situation.campCODIGOTRI, situation.campDESCR_BTRI);
        else
            letChoose(situation.campCODIGOTRI);
    }

  private:
    void showCode(const QString& code, const QString& taxation) {
        const auto row = [this](const char* caption, const char* name, const QString& text) {
            LineEdit& shown = adopt(*new LineEdit(66), name);
            shown.setReadOnly(true);
            shown.setText(text);
            body().row(caption, shown);
        };
        row("Tabela A - Origem da Mercadoria", "TXTCODIGOTRI_A", code.left(1) + " - " + TRCODIGOTRI(code));
        row("Tabela B - Tributação pelo ICMS", "TXTCODIGOTRI_B", taxationOf(code) + " - " + taxation);
        row("Tributação:", "TXTTRIBUTACAO", CST_ICMS_TIPOdaTRIBUTACAO(code));
    }

    void letChoose(QString& code) {
        QStringList origins, taxations;
        for (const auto& origin : kOrigins)
            origins << QString::number(origins.size()) + " - " + origin.choice.toString();
        for (int i = 0; i < kTaxationCount; ++i) taxations << kTaxations[i][3].toString();
        auto& RADCODIGOTRI_A =
            adopt(*new RadioGroup("Tabela A - Origem da Mercadoria ", origins), "RADCODIGOTRI_A");
        auto& CMBCODIGOTRI_B = adopt(*new ChoiceBox(taxations), "CMBCODIGOTRI_B");
        body().add(RADCODIGOTRI_A);
        body().row("Tabela B - Tributação pelo ICMS  ", CMBCODIGOTRI_B);
        bind(
            RADCODIGOTRI_A, code,
            [&] {
                RADCODIGOTRI_A.setIndex(code.left(1).toInt());
                CMBCODIGOTRI_B.setCurrentIndex(
                    ESTOQTRI_TRCODIGOTRI_B(trsaiBCODIGOtoNUMERICO, taxationOf(code)).toInt());
            },
            [&] {
                code = QString::number(RADCODIGOTRI_A.index()) +
                       ESTOQTRI_TRCODIGOTRI_B(trsaiBNUMERICOtoCODIGO, {}, CMBCODIGOTRI_B.currentIndex())
                           .toString();
            });
    }
};

bool openForm(TfmINCALT mode) {
    if (mode != fmALTERACAO) return openRegisterForm<TmanESTOQTRI, TFRMESTOQTRIINCALT>(mode);
    return APRESENTA_KMENS(
        "ESTA TABELA NÃO TEM OPÇÃO DE ALTERAÇÃO.\r\n"
        "PODERÁ SER INCLUÍDO UM NOVO CÓDIGO OU EXCLUÍDO UM JÁ EXISTENTE.");
}

void printSituation(TznPRINT& print) {
    const QString code = situations.text("CODIGOTRI");
    print.LINHA(1)
        .COLUNA(1, code, 3)
        .COLUNA(4, TRCODIGOTRI(code), 66)
        .COLUNA(1, situations.text("DESCR_BTRI"), 40)
        .COLUNA(1, CST_ICMS_TIPOdaTRIBUTACAO(code));
}

}  // namespace

const Register ESTOQTRI{
    .table = situations,
    .nameColumn = "DESCR_BTRI",
    .notInformed = "SITUAÇÃO TRIBUTÁRIA DO ICMS NÃO FOI INFORMADO.",
    .notFound = "SITUAÇÃO TRIBUTÁRIA DO ICMS INEXISTENTE NA TABELA DE SITUAÇÃO TRIBUTÁRIA DO ICMS: %1",
    .alreadyExists = "INCLUSÃO DE CST DO ICMS JÁ EXISTENTE NA TABELA DE SITUAÇÃO TRIBUTÁRIA DO ICMS.",
    .right = 106,
    .form = openForm,
    .columns = {{"Código", "CODIGOTRI", 55}, {"Descrição Tabela B", "DESCR_BTRI", 350}},
    .criteria = {{"CST do ICMS (A+B)", "CODIGOTRI"}, {"Descrição Tabela B", "DESCR_BTRI"}},
    .deletionLog = "Sit.Tributária: {CODIGOTRI}",
    .listing =
        {.title = "TABELA DE SITUAÇÃO TRIBUTÁRIA DO ICMS",
         .width = 125,
         .explanation = {"   Esta função irá emitir uma listagem contendo todas as situações",
                         "tributárias do ICMS que já foram informadas até o momento ao",
                         "sistema, com a origem da mercadoria e a tributação de cada uma."},
         .headings =
             {"Código  Descrição da Tabela A                                              Descrição da Tabela B                    Tributação",
              "------  ---------------------                                              ---------------------                    ----------"},
         .record = printSituation,
         .total = "Total de CSTs: "},
};

QString ESTOQTRI_PESQNOME(const QString& code, TsdaGERAL output) {
    if (TznOBRVCL::ISSTREMPTY(code)) return "<== Não informada";
    if (!ESTOQTRI.seek({code}) && code.startsWith('A')) return code + " - Curinga";
    return ESTOQTRI.PESQNOME(code, output);
}

constinit const CodeDecoder<TtrsaiBTRADUZ> ESTOQTRI_TRCODIGOTRI_B{kTaxations,
                                                                  {{0, 1}, {1, 0}, {0, 2}, {1, 3}}};

QString TRCODIGOTRI(const QString& code) {
    const int digit = code.left(1).toInt();  // 0 for what is no digit
    return kOrigins[digit < int(std::size(kOrigins)) ? digit : 0].text.toString();
}

QString CST_ICMS_TIPOdaTRIBUTACAO(const QString& code) {
    static const QHash<QString, QString> kKinds{{"00", "Tributado"}, {"10", "Tributado"}, {"20", "Tributado"},
                                                {"70", "Tributado"}, {"51", "Outras"},    {"60", "Outras"},
                                                {"90", "Outras"},    {"30", "Isento"},    {"40", "Isento"},
                                                {"41", "Isento"},    {"50", "Isento"}};
    return code.trimmed().size() == 3 ? kKinds.value(taxationOf(code.trimmed())) : QString();
}

bool VERIFICAseICMS_COM_ST(const QString& code) {
    return QStringList{"10", "30", "70"}.contains(taxationOf(code));
}

bool VERIFICAseICMS_COM_REDUCAO_BASE(const QString& code) {
    return QStringList{"20", "70"}.contains(taxationOf(code));
}
