#include "utilities/corrections/corrections.h"

#include "framework/reports/count_lines.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/usual_ranges.h"
#include "platform/tables/change_group.h"
#include "products/catalogue/manufacturers.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/ncm.h"
#include "products/stock/positions.h"

namespace {

constexpr const char* kSection = "CORRECAOdePRODUTOS";

// What both corrections share: the selection, the pass over the products and the listing.
class ProductCorrection : public Report {
  protected:
    ProductCorrection(ReportDescription description, const QStringList& lastHeadings,
                      const char* withoutValue, const char* lastRunKey)
        : Report(completed(std::move(description), lastHeadings)),
          m_withoutValueCaption(withoutValue),
          m_lastRunKey(lastRunKey) {
        CHKFAZESTIMATIVA.setToolTip(
            "Apresenta uma estimativa de quantos movimentos de estoque serão gerados, se confirmado");
    }

    // Of the current product.
    virtual bool hasValue() const = 0;
    virtual double listedValue() const = 0;
    // Under its lock. The value to be listed; nothing when another station keeps what belongs to it.
    virtual std::optional<double> correct() = 0;

    bool checkSelection() override {
        if (factor() <= 0) return refuse(TXTFATOR, "FATOR DE CORREÇÃO NÃO FOI INFORMADO.");
        return factor() != 1 ||
               refuse(TXTFATOR, "FATOR INFORMADO NÃO EFETUA NENHUMA CORREÇÃO. DEVE SER DIFERENTE DE 1.");
    }
    virtual void printNewValue() {}  // of the current product, behind the value that it had
    virtual void printOptions() {}
    virtual void printRemark() {}  // below the current product, when it was corrected
    virtual void printFurtherTotals() {}

    double factor() const { return TXTFATOR.ASFLOAT(); }
    bool isEstimate() const { return CHKFAZESTIMATIVA.isChecked(); }
    bool selectsAll() const {
        return (productCodes.first.text() + groups.first.text() + TXTCODFABBAR.text() + TXTCODTMAMAT.text() +
                TXTCLASFISMAT.text())
            .trimmed()
            .isEmpty();
    }

    Table& products = ESTOQMAT.table;
    TZNGETFLOAT& TXTFATOR = single("TXTFATOR", "Fator de Correção", *new TZNGETFLOAT(1, 4));
    TextRange& productCodes = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);

  private:
    static ReportDescription completed(ReportDescription description, const QStringList& lastHeadings) {
        description.headings = {
            "Código do                                                                     ------ Saldo atual ------",
            QString(
                "Produto        Nome do Produto                       Unidade  Grupo      NCM  Quantidade          Valor    %1  Obs:%2")
                .arg(lastHeadings[0], lastHeadings.value(1).rightJustified(20)),
            "--------       ---------------                       -------  -----      ---  ----------          -----    -----------  ----" +
                QString(lastHeadings.value(1).size(), '-').rightJustified(20)};
        description.tables << &ESTOQMAT.table << &ESTOQBAR.table;
        description.right = 138;
        return description;
    }

    // Whoever lost the listing, or has the products in common, sees here that he need not start again.
    bool prepare() override {
        const QString lastRun = TiniTRATA(iniESTOQUEINI, products).LEITURA_INI(kSection, m_lastRunKey);
        if (!lastRun.isEmpty()) oPRINT.AADD("   Última correção efetuada: " + lastRun);
        return true;
    }
    void noteRun() const {
        const QString run = QDateTime::currentDateTime().toString("dd/MM/yyyy HH:mm") + ", " +
                            znGERAL.CODIGOUSU + ", fator " + TRANSF(factor(), "@T 99.9999").trimmed();
        TiniTRATA(iniESTOQUEINI, products).GRAVACAO_INI(kSection, m_lastRunKey, run);
    }

    bool isSelected() const {
        const auto takes = [this](const LineEdit& wanted, const char* column) {
            return wanted.text().isEmpty() || wanted.text() == products.text(column);
        };
        const QString product = products.text("CODIGOMAT");
        return productCodes.contains(product) && groups.contains(products.text("GRUPOMAT")) &&
               takes(TXTCODTMAMAT, "CODTMAMAT") && takes(TXTCLASFISMAT, "CLASFISMAT") &&
               (TXTCODFABBAR.text().isEmpty() || ESTOQBAR.seek({product, TXTCODFABBAR.text()}));
    }

    // False: another station keeps the product.
    bool considerProduct() {
        ++m_read;
        if (!hasValue()) {
            ++m_withoutValue;
        } else if (products.text("SITUATIMAT") == "N") {
            ++m_inactive;
        } else if (!isSelected()) {
            ++m_notSelected;
        } else if (isEstimate()) {
            m_taken.push_back({products.recordNumber(), listedValue()});
        } else {
            if (!LOCK_REG(products)) return false;
            if (hasValue()) {  // as it is now: it has been read anew
                const auto value = correct();
                if (!value) return false;
                m_taken.push_back({products.recordNumber(), *value});
            } else {
                products.cancel();
                ++m_withoutValue;
            }
        }
        return true;
    }

    // All of them or, when another station keeps one, none; so too when this station dies. It can't be
    // stopped, and can always be repeated.
    bool takeProducts() {
        TznBARRA bar;
        bar.INICIALIZA(int(products.recordCount()), "Verificando o Cadastro de Produtos...");
        ChangeGroup changes;
        for (bool found = products.first(); found; found = products.next()) {
            bar.SO_CONTA();
            if (!considerProduct()) return false;
        }
        changes.commit();
        if (!isEstimate() && !m_taken.empty()) noteRun();
        return true;
    }

    void list() override {
        oPRINT.TITESQ_HORA();
        oPRINT.TITESQ_MONTA_GERAL("Tipo", TXTCODTMAMAT.text());
        showSelection(groups);
        oPRINT.TITESQ_MONTA_GERAL("Fabricante", TXTCODFABBAR.text());
        showSelection(productCodes);
        oPRINT.TITESQ_MONTA_GERAL("NCM", TXTCLASFISMAT.text());
        if (!takeProducts()) {
            oPRINT.LINHA(1).COLUNA(
                0,
                "NENHUM PRODUTO FOI CORRIGIDO, pois um deles está em uso em outro equipamento. A correção pode ser repetida.");
            return;
        }
        for (const auto& [record, value] : m_taken) {
            products.goTo(record);
            printProduct(value);
        }
        printTotals();
    }

    void printProduct(double value) {
        oPRINT.LINHA(1)
            .COLUNA(0, products.text("CODIGOMAT"), 14)
            .COLUNA(1, products.text("NOMEMAT"), 40)
            .COLUNA(1, products.text("CODUNIMAT"), 2)
            .COLUNA(4, products.text("GRUPOMAT"), 10)
            .COLUNA(1, products.text("CLASFISMAT"), 2)
            .COLUNA(2, products.number("QTDEATU"), "@E 999,999.999")
            .COLUNA(1, products.number("VALESTATU"), "@E 999,999,999.99")
            .COLUNA(1, value, "@E 999,999,999.99")
            .COLUNA(2, isEstimate() ? "possível" : "corrigido", 9);
        printNewValue();
        if (!isEstimate()) printRemark();
    }

    void printTotals() {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
        oPRINT.LINHA(2).COLUNA(
            0, QString("Faz somente uma estimativa ?...........: ") + (isEstimate() ? "Sim" : "Não"));
        printOptions();
        oPRINT.LINHA(1).COLUNA(0,
                               "Fator de Correção informado............: " + TRANSF(factor(), "@T 99.9999"));
        printCounts(
            oPRINT,
            {{3, "Total de Produtos pesquisados..........: ", m_read},
             {2, "Total de Produtos Desprezados..........: ", m_inactive + m_withoutValue + m_notSelected},
             {1, "   - Total de Produtos Inativos........: ", m_inactive},
             {1, m_withoutValueCaption, m_withoutValue},
             {1, "   - Total de Não Selecionados.........: ", m_notSelected, " [parâmetros do usuário]"},
             {2,
              isEstimate() ? "Produtos que poderão ser Corrigidos....: "
                           : "Produtos que Foram Corrigidos..........: ",
              int(m_taken.size())}});
        if (!isEstimate()) printFurtherTotals();
    }

    TextRange& groups =
        codes({"GRUPOMAT", "Grupo do Produto", "GRUPO DO PRODUTO INICIAL MAIOR QUE GRUPO FINAL.", "Grupo"},
              ESTOQGRU);
    LineEdit& TXTCODFABBAR = code("TXTCODFABBAR", "Fabricante", ESTOQFAB);
    LineEdit& TXTCODTMAMAT = code("TXTCODTMAMAT", "Tipo do Produto", ESTOQTMA);
    LineEdit& TXTCLASFISMAT = code("TXTCLASFISMAT", "Classificação Fiscal", ESTOQCLF);
    QCheckBox& CHKFAZESTIMATIVA = option("CHKFAZESTIMATIVA", "Faz somente uma estimativa, sem gerar ?", true);

    const char *const m_withoutValueCaption, *const m_lastRunKey;
    int m_read = 0, m_withoutValue = 0, m_inactive = 0, m_notSelected = 0;
    struct Taken {
        quint32 record;
        double value;
    };
    std::vector<Taken> m_taken;
};

class TFRMESTOQMATCORRIGEPRECO : public ProductCorrection {
  public:
    TFRMESTOQMATCORRIGEPRECO()
        : ProductCorrection(
              {.routine = "ESTOQMAT_CORRIGEPRECO",
               .title = "CORREÇÃO DO PREÇO DE VENDA NO CADASTRO DE PRODUTOS",
               .caption = "Correção do Preço de Venda",
               .width = 146,
               .explanation = {"   Esta opção irá efetuar a correção do Preço de Venda existente",
                               "no Cadastro de Produtos, a partir de um Fator de Correção a ser",
                               "informado em seguida. Este fator será multiplicado pelo Preço de",
                               "Venda do cadastro. Opcionalmente poderá haver arredondamento ou não.",
                               "   O arredondamento deixa o preço sem centavos.",
                               "   Produto com preço de venda em percentual não será considerado.",
                               "   Preços das tabelas de preços e de clientes não serão corrigidos."}},
              {"Preço Venda", "Novo Preço"}, "   - Total de Produtos Sem Preço.......: ", "PRECO") {}

  private:
    const char* priceColumn() const { return products.number("PRECOVEN") != 0 ? "PRECOVEN" : "PREVENMOE"; }
    double listedValue() const override { return products.number(priceColumn()); }
    bool hasValue() const override { return listedValue() != 0; }
    bool rounds() const { return RADARREDONDA.index() == 0; }

    // Small ones keep the decimals that they need: a price of zero could never be corrected again, and a rise
    // must lower none.
    double corrected(double price) const {
        for (int decimals = rounds() ? 0 : 4; decimals <= 4; decimals += 2) {
            const double rounded = FLOAT_ROUND(price * factor(), decimals);
            if (rounded != 0 && (factor() > 1 ? rounded >= price : rounded <= price)) return rounded;
        }
        return price;
    }

    std::optional<double> correct() override {
        const double before = listedValue();
        products.set(priceColumn(), corrected(before));
        products.post();
        return before;
    }

    void printNewValue() override {
        oPRINT.COLUNA(1, isEstimate() ? corrected(listedValue()) : listedValue(), "@E 9,999,999.9999");
    }

    void printRemark() override {
        if (const double price = listedValue(); rounds() && price != FLOAT_ROUND(price, 0))
            oPRINT.LINHA(1).COLUNA(15, "Centavos mantidos, pois o arredondamento desfaria a correção: " +
                                           TRANSF(price, "@T 9,999.9999"));
    }

    void printOptions() override {
        oPRINT.LINHA(1).COLUNA(
            0, QString("Resultado COM arredondamento ?.........: ") + (rounds() ? "Sim" : "Não"));
    }

    RadioGroup& RADARREDONDA =
        choice("RADARREDONDA", "Resultado", {"Com arredondamento", "Sem arredondamento"});
};

class TFRMESTOQMATCORRIGESALDOATUAL : public ProductCorrection {
  public:
    TFRMESTOQMATCORRIGESALDOATUAL()
        : ProductCorrection(
              {.routine = "ESTOQMAT_CORRIGESALDOATUAL",
               .title = "CORREÇÃO DO SALDO ATUAL NO CADASTRO DE PRODUTOS",
               .caption = "Correção do Saldo Atual dos Produtos selecionados",
               .width = 130,
               .explanation = {"   Esta opção irá efetuar a correção do Saldo Atual existente",
                               "no Cadastro de Produtos, a partir de um Fator de Correção a ser",
                               "informado em seguida. Este fator será multiplicado pelo Saldo atual",
                               "do cadastro.", "   Uma vez corrigido o Saldo atual o custo medio tambem será",
                               "recalculado mantendo a compatibilidade com os valores obtidos."},
               .tables = {&ESTOQDEP.table}},
              {"Custo Médio"}, "   - Total de Produtos Sem Saldo.......: ", "SALDO") {}

  private:
    bool checkSelection() override {
        return ProductCorrection::checkSelection() &&
               (!selectsAll() ||
                refuse(
                    productCodes.first,
                    "NENHUM PARÂMETRO DE SELEÇÃO FOI INFORMADO. PARA ESSA OPÇÃO PELO MENOS UM PARÂMETRO É OBRIGATÓRIO."));
    }

    double listedValue() const override { return products.number("CUSMEDENT"); }
    bool hasValue() const override {
        return products.number("VALESTATU") != 0 && products.number("QTDEATU") != 0;
    }

    std::optional<double> correct() override {
        const double value = FLOAT_ROUND(products.number("VALESTATU") * factor(), 2);
        const double cost = value / products.number("QTDEATU");
        products.set("VALESTATU", value);
        products.set("CUSMEDENT", FLOAT_ROUND(cost, 6));
        products.post();
        Table& deposits = ESTOQDEP.table;
        const QString product = products.text("CODIGOMAT");
        for (bool found = deposits.seek(product); found && deposits.text("CODMATDEP") == product;
             found = deposits.next()) {
            if (!LOCK_REG(deposits)) return {};
            deposits.set("VALESTATU", FLOAT_ROUND(deposits.number("QTDEATU") * cost, 2));
            deposits.post();
            ++m_deposits;
        }
        return listedValue();
    }

    void printFurtherTotals() override {
        printCounts(oPRINT, {{2, "Depósitos que Foram Corrigidos.........: ", m_deposits}});
    }

    int m_deposits = 0;
};

}  // namespace

void ESTOQMAT_CORRIGEPRECO() {
    TFRMESTOQMATCORRIGEPRECO().run();
}

void ESTOQMAT_CORRIGESALDOATUAL() {
    TFRMESTOQMATCORRIGESALDOATUAL().run();
}
