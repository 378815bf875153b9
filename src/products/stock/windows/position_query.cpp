// The query of the stock positions, and the window that shows one.
#include "finance/commitments/commitment_party.h"
#include "framework/codes/suite_codes.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/stock/deposits.h"
#include "products/stock/positions.h"
#include "products/stock/windows/stock_form.h"

namespace {

Table& positions = DMESTOQUE.TBESTOQdep;

QString possessorOf(const StockPosition& position) {
    if (position.possessorKind != "N") return CLIFOR_PESQNOME(position.possessorKind, position.possessor);
    return position.possessor.isEmpty() ? possessorKindText("N")
                                        : position.possessor + " - CÓDIGO SEM O RESPECTIVO TIPO DO POSSUIDOR";
}

class TFRMESTOQDEPMOSTRA : public StockForm {
  public:
    TFRMESTOQDEPMOSTRA()
        : StockForm("Consulta do Arquivo da Posição de Estoque por Depósito", fmSEMALTERACAO) {
        const StockPosition position = StockPosition::of(positions);
        const Position product(ESTOQMAT.table);
        Panel page = body();
        page.row("Produto", shown("LBLCODMATDEP", ESTOQMAT.PESQNOME(position.product)));
        page.row("Depósito", shown("LBLCODTDEDEP", ESTOQTDE.PESQNOME(position.deposit)));
        page.row("Localização", shown("LBLCODLOCDEP", ESTOQLOC.PESQNOME(positions.text("CODLOCDEP"))));
        page.row("Código de Posse", shown("LBLCODPOSDEP", possessionText(position.possession)));
        page.row("Tipo do Possuidor", shown("LBLTIPCODDEP", possessorKindText(position.possessorKind)));
        page.row("Possuidor", shown("LBLCLIFORDEP", possessorOf(position)));
        auto [left, right] = page.columns<2>();
        addQuantities(left.group("Quantidades"));
        addValues(right.group("Valores (R$)"));
        addDates(right.group("Movimentação e inventário"));
        addAuditRows(positions);
    }

  private:
    QLabel& number(const char* column, const char* picture) {
        return figure((QByteArray("LBL") + column).constData(),
                      TRANSF(positions.number(column), picture).trimmed());
    }
    QLabel& quantity(const char* column) { return number(column, "@E 99999,999.999"); }

    void addQuantities(Panel group) {
        group.row("Início exercício", quantity("QTDEEXE"));
        group.row("Saldo anterior", quantity("QTDEANT"));
        group.row("Entradas", quantity("QTDEENT"));
        group.row("Saídas", quantity("QTDESAI"));
        group.row("Saldo atual", quantity("QTDEATU"));
        group.row("-Pedidos de vendas", quantity("QTDEPED"));
        group.row("-Cotações de vendas", quantity("QTDEJACOT"));
        group.row("+Pedidos de compras", quantity("QTDEJACOM"));
        group.row("Saldo Total",
                  figure("LBLSALDOTOTAL", TRANSF(APURA_SALDO_TOTALdaQTDEdoDEPOSITO(), "@T 99999,999.999")));
    }
    void addValues(Panel group) {
        group.row("Início exercício", number("VALESTEXE", "@E 999,999,999.99"));
        group.row("Saldo anterior", number("VALESTANT", "@E 999,999,999.99"));
        group.row("Saldo atual",
                  figure("LBLVALESTATU", TRANSF(valueOfPosition(), "@E 999,999,999.99").trimmed()));
    }
    void addDates(Panel group) {
        const auto day = [](const char* column) {
            return TznOBRVCL::DtoEDICAO(positions.date(column)).trimmed();
        };
        group.row("Última Entrada", shown("LBLDTULTENT", day("DTULTENT")));
        group.row("Última Saída", shown("LBLDTULTSAI", day("DTULTSAI")));
        group.row("Último Inventário em - Por :",
                  shown("LBLDATAINVEN", OBR_DATAALT(positions.date("DATAINVEN"), positions.text("QUEMINVEN"),
                                                    deftamTAMANHO_VARIAVEL)));
        group.row("Quantidade contada",
                  shown("LBLQTDEINVEN", TRANSF(positions.number("QTDEINVEN"), "@T 99999,999.999")));
        group.row("Está em Inventário ?",
                  shown("LBLTEMINVDEP", TRSIMNAO(ABREFLAG(flg01TEMINVDEP), sdaSEM_CODIGO, trsnASSUME_NAO)));
    }
};

bool showPosition(TfmINCALT) {
    const OpenTables tables(ESTOQDEP.relatedTables);
    return tables && TFRMESTOQDEPMOSTRA().exec();
}

}  // namespace

const Register ESTOQDEP{
    .table = positions,
    .nameColumn = "CODMATDEP",
    .form = showPosition,
    .columns = {{"Código produto", "CODMATDEP", 125},
                {"Depósito", "CODTDEDEP", 85},
                {"Posse", "CODPOSDEP", 85},
                {"Possuidor", "CLIFORDEP", 100},
                {"Tipo", "TIPCODDEP", 85}},
    .criteria = {{"Codigo do Produto", "CODMATDEP"},
                 {"Código de Posse [E, P, T]", "CODPOSDEP"},
                 {"Código do Possuidor", "CLIFORDEP"},
                 {"Depósito", "CODTDEDEP"},
                 {"Tipo do Possuidor", "TIPCODDEP"}},
    .relatedTables = {&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMESTOQUE.TBESTOQloc,
                      &DMESTOQUE.TBESTOQmat, &DMESTOQUE.TBESTOQtde},
};
