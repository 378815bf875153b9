#include "products/catalogue/product_check_up.h"

#include "framework/registers/check_up.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "products/catalogue/products.h"

namespace {

Table& products = DMESTOQUE.TBESTOQmat;

bool hasRate(const char* column) {
    return products.number(column) != 0 && !standsForZero(products.number(column));
}

// One thing that the user may have set to zero.
struct Zeroing {
    const char *question, *caption;
    bool (*applies)();  // to the current product
    QStringList columns;
    bool isAuthorised = false;
    int count = 0;
};

class TckpESTOQMAT : TckpPRINCIPAL {
  public:
    void run();

  private:
    bool ask();
    bool zeroProduct();
    void printTotals();
    std::array<Zeroing*, 3> zeroings() { return {&m_margin, &m_ipi, &m_cost}; }

    Zeroing m_margin{"Zeramento do IVA da Substituição Tributária (% e Valor) de todos os Produtos ? ",
                     "Confirma Zeramento do IVA ?",
                     [] { return products.number("STRVALMAT") != 0 || hasRate("STRPERMAT"); },
                     {"STRPERMAT", "STRVALMAT"}};
    Zeroing m_ipi{"Zeramento do IPI (%, Valor e % de Redução) de todos os Produtos ? ",
                  "Confirma Zeramento do IPI ?",
                  [] { return hasRate("ALIQIPIMAT"); },
                  {"ALIQIPIMAT"}};
    Zeroing m_cost{"Zeramento do Custo de Tabela (R$) de todos os Produtos ? ",
                   "Confirma Zeramento do Custo de Tabela ?",
                   [] { return products.number("CUSTABMAT") != 0; },
                   {"CUSTABMAT"}};
    bool KISFAZESTIMATIVA = true;
    int m_zeroed = 0, m_untouched = 0;
};

// False: there is nothing to do.
bool TckpESTOQMAT::ask() {
    KISFAZESTIMATIVA = SIM_NAO(
        "ATENÇÃO: Essa opção vale para todas as demais que serão solicitadas em seguida. Os campos poderão ser zerados ou somente fazer uma estimativa.",
        "S_Deseja fazer somente uma estimativa ?");
    for (Zeroing* zeroing : zeroings())
        zeroing->isAuthorised =
            DEPENDEdeCONFIRMACAOdoUSUARIO(zeroing->question, zeroing->caption) && vtISAUTORIZADOpeloUSUARIO;
    return std::ranges::any_of(zeroings(), &Zeroing::isAuthorised);
}

// Whether the current product had something to be set to zero. One that another station keeps stays as it is.
bool TckpESTOQMAT::zeroProduct() {
    QList<Zeroing*> due;
    for (Zeroing* zeroing : zeroings())
        if (zeroing->isAuthorised && zeroing->applies()) due << zeroing;
    if (due.isEmpty()) return false;
    if (!KISFAZESTIMATIVA) {
        if (!LOCK_REG(products)) return false;
        for (const Zeroing* zeroing : due)
            for (const QString& column : zeroing->columns) products.set(column, 0);
        products.post();
    }
    for (Zeroing* zeroing : due) ++zeroing->count;
    return true;
}

void TckpESTOQMAT::printTotals() {
    const auto answer = [this](int lines, const QString& caption, bool yes) {
        oPRINT.LINHA(lines).COLUNA(0, caption + (yes ? "Sim" : "Não"));
    };
    const auto total = [this](int lines, const QString& caption, int count) {
        oPRINT.LINHA(lines).COLUNA(0, caption + TRANSF(count, "@E 9999,999"));
    };
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    answer(2, "Zeramento: Fez somente uma estimativa ?: ", KISFAZESTIMATIVA);
    answer(2, "   - Solicitou Zeramento do IVA ?............: ", m_margin.isAuthorised);
    answer(1, "   - Solicitou Zeramento do IPI ?............: ", m_ipi.isAuthorised);
    answer(1, "   - Solicitou Zeramento do Custo de Tabela ?: ", m_cost.isAuthorised);
    total(2, "Total de Produtos Pesquisados............: ", m_zeroed + m_untouched);
    total(2, "Total de Produtos Não Zerados............: ", m_untouched);
    total(2, "Total de Produtos Zerados................: ", m_zeroed);
    total(1, "   - Total de Produtos com IVA Zerados...: ", m_margin.count);
    total(1, "   - Total de Produtos com IPI Zerados...: ", m_ipi.count);
    total(1, "   - Total de Produtos com ICMS Zerados..: ", 0);  // its rate is kept by classification
    total(1, "   - Total de Produtos com CUSTO Zerados.: ", m_cost.count);
}

void TckpESTOQMAT::run() {
    const Printout printout{
        .title = "CADASTRO DE PRODUTOS - ZERA VALORES INDIVIDUALMENTE",
        .width = 90,
        .explanation = {"   Nesta opção, poderão ser zerados alguns valores que serão",
                        "confirmados em seguida pelo usuario.",
                        "   IMPORTANTE: nenhuma validação será efetuada, sendo o campo",
                        "informado zerado sem possibilidade de recuperação pelo sistema.",
                        "   Alíquotas com \"99\", indicando que deverão ser consideradas como",
                        "zero serão tratadas como tal, nao sendo portanto zeradas.",
                        "   As opções de campos de zeramento são as seguintes:",
                        "      - IVA da Substituição Tributária (% e Valor)",
                        "      - IPI do produto (% e Valor)", "      - ICMS do produto (%)",
                        "      - Custo de Tabela (R$)"}};
    oPRINT.run(printout, [this] {
        if (!ask()) return false;
        oPRINT.IMPINICIALIZA(int(products.recordCount()),
                             "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(products) + "...");
        oPRINT.TITESQ_HORA();
        for (bool found = products.first(); found && !oPRINT.INTERROMPE_EMISSAO(); found = products.next())
            ++(zeroProduct() ? m_zeroed : m_untouched);
        printTotals();
        return true;
    });
}

}  // namespace

void ZERA_VALORES_INDIVIDUALMENTE() {
    REGISTRA("ZERA_VALORES_INDIVIDUALMENTE");
    const OpenTables opened(products);
    if (opened) TckpESTOQMAT().run();
}
