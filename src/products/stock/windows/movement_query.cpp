// The query of the stock movements, and the window that shows one.
#include "finance/commitments/commitment_party.h"
#include "finance/registers/apportionment_codes.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "framework/codes/code_tables.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "parties/collaborators.h"
#include "products/catalogue/products.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/movements.h"
#include "products/stock/windows/movement_windows.h"
#include "products/stock/windows/stock_form.h"

namespace {

Table& movements = DMESTOQUE.TBESTOQmov;

QString registeredBy(const QString& code) {
    static const QHash<QString, QString> texts{{"D", "Estoque - Digitação"},
                                               {"T", "Tranferência"},
                                               {"F", "Faturamento"},
                                               {"L", "Escrita Fiscal"},
                                               {"I", "Divergência de Inventário"},
                                               {"C", "Correção Saldo"},
                                               {"", "Não disponível"}};
    return texts.value(code, "Código Inválido");
}

QString requesterOf(const TmanESTOQMOV& movement) {
    if (movement.isEntry()) return "Não se aplica";
    const int voucher = movements.integer("NUMRETMOV");
    return FATURVEN.PESQNOME(movement.CODVENMOV) + (voucher ? QString(" - Comprovante de retirada No.: %1/%2")
                                                                  .arg(voucher)
                                                                  .arg(movement.DATCONTMOV.year())
                                                            : " (Sem Comprovante de retirada)");
}

class TFRMESTOQMOVMOSTRA : public StockForm {
  public:
    TFRMESTOQMOVMOSTRA() : StockForm("Consulta Movimentação de Estoque", fmSEMALTERACAO) {
        Panel page = body();
        page.row("Produto", shown("LBLCODMATMOV", ESTOQMAT.PESQNOME(m_movement.CODMATMOV)));
        page.row("Depósito", shown("LBLCODTDEMOV", ESTOQTDE.PESQNOME(m_movement.CODTDEMOV)));
        if (!m_movement.SGCODTDEMV.isEmpty())
            page.row(m_movement.isEntry() ? "Dep.Saída:" : "Dep.Entrada:",
                     shown("LBLSGCODTDEMV", ESTOQTDE.PESQNOME(m_movement.SGCODTDEMV)));
        auto [left, right] = page.columns<2>();
        addDocument(left.group("Movimento"));
        addValues(right.group("Valores"));
        addClassification(page);
        addAuditRows(movements);
    }

  private:
    void addDocument(Panel group) {
        group.row("Tipo",
                  shown("LBLTIPONFMOV",
                        TznADM::ADM_TRTIPONFxxx(trtipntCODIGOZUNOtoTEXTO, m_movement.TIPONFMOV).toString()));
        group.row("No. do Documento", shown("LBLNUMNOTA", m_movement.NUMNOTAMOV));
        group.row("Data Movto (Contábil)", shown("LBLDATACONT", TznOBRVCL::DTOC(m_movement.DATCONTMOV)));
        group.row("Data do Documento", shown("LBLDATAEMISS", TznOBRVCL::DTOC(m_movement.DATAEMIMOV)));
        group.row(m_movement.isEntry() ? "Origem" : "Destino",
                  shown("LBLORIGEMMOV", MOV_TRORIGEMMOV(m_movement.ORIGEMMOV).text));
    }
    void addValues(Panel group) {
        const auto row = [&](const char* caption, const QByteArray& column, const char* picture) {
            group.row(caption, figure(("LBL" + column).constData(),
                                      TRANSF(movements.number(column.constData()), picture)));
        };
        row("Quantidade", "QTDEMOV", "@T 99,999,999.999");
        row("Valor unitário", "VALUNIMOV", "@T 999,999,999.9999");
        row("Custo unitário", "CUSUNIT", "@T 999,999,999.9999");
        row("Custo Médio (da entrada)", "CUSMEDENT", "@T 999,999,999.9999");
        row("Total do movto", "VALORTOT", "@T 999,999,999.99");
    }
    void addClassification(Panel page) {
        const TmanESTOQMOV& movement = m_movement;
        const QString party =
            movement.TIPCODMOV == "N" ? "" : " / " + CLIFOR_PESQNOME(movement.TIPCODMOV, movement.CLIFORMOV);
        if (movement.isEntry())
            page.row("Referência/Parcelas",
                     shown("LBLREFEMOV", movement.REFEMOV + " / " + QString::number(movement.TOTPARMOV)));
        else
            page.row("Projeto", shown("LBLCODPRJMOV", movement.CODPRJMOV));
        page.row("Apropriação", shown("LBLCODTCCMOV", CONTATCC.PESQNOME(movement.CODTCCMOV)));
        page.row("Requisitante", shown("LBLCODVENMOV", requesterOf(movement)));
        page.row("Código de Posse do Material", shown("LBLCODPOSMOV", possessionText(movement.CODPOSMOV)));
        page.row("Tipo de Cadastro:", shown("LBLTIPCODMOV", possessorKindText(movement.TIPCODMOV) + party));
        page.row(movement.isEntry() ? "Conta de Crédito:" : "Conta de Débito:",
                 shown("LBLCONTAMOV",
                       CONTABILIDADEehLOCAL() ? CONTBPLA_PESQNOME(movement.CONTAMOV) : movement.CONTAMOV));
        page.row("Origem :", shown("LBLORIGDOMOV", registeredBy(movement.ORIGDOMOV)));
    }

    const TmanESTOQMOV m_movement = TmanESTOQMOV::of(movements);
};

}  // namespace

GridColumn movedQuantityColumn(const QString& title, const QString& kind) {
    return {title, {}, 100, [kind](GridCell& cell) {
                cell.alignment = Qt::AlignRight;
                cell.text = movements.text("TIPONFMOV") == kind
                                ? TRANSF(movements.number("QTDEMOV"), "@T 99,999,999.999")
                                : "---";
            }};
}

void ESTOQMOV_CONSULTA() {
    REGISTRA("=1=>ESTOQMOV_CONSULTA");
    TableQuery query{.table = movements,
                     .criteria = {{"Código da Apropriação", "CODTCCMOV"},
                                  {"Código do Cliente/Fornecedor", "CLIFORMOV"},
                                  {"Código do Produto", "CODMATMOV"},
                                  {"Código do Projeto", "CODPRJMOV"},
                                  {"Código do Requisitante", "CODVENMOV"},
                                  {"Custo Unitário (R$)", "CUSUNIT"},
                                  {"Data Contábil do Movimento", "DATACONT"},
                                  {"Data do Documento", "DATAEMISS"},
                                  {"Depósito do Produto", "CODTDEMOV"},
                                  {"Número do Documento", "NUMNOTA"},
                                  {"Origem do movimento [D,F,L]", "ORIGDOMOV"},
                                  {"Quantidade da Movimentação", "QTDEMOV"},
                                  {"Tipo de Movimento [E/S]", "TIPONFMOV"},
                                  {"Total do Movimento (R$)", "VALORTOT"}},
                     .columns = {{"Produto", "CODMATMOV", 125},
                                 {"No. documento", "NUMNOTA", 125},
                                 {"Depósito", "CODTDEMOV", 85},
                                 {"Data", "DATAEMISS", 100},
                                 movedQuantityColumn("Entrada", "E"),
                                 movedQuantityColumn("Saída", "S")},
                     .PROC_ONCLICK =
                         [] {
                             REGISTRA("ESTOQMOV_MOSTRA");
                             TFRMESTOQMOVMOSTRA().exec();
                         },
                     .relatedTables = {&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMCONTAS.TBCONTATCC,
                                       &ESTOQTDE.table, &ESTOQMAT.table, &FATURVEN.table}};
    if (CONTABILIDADEehLOCAL()) query.criteria << TKTBCONSULTAPOR{"Conta Contábil", "CONTAMOV"};
    CSEXECUTA(query);
}
