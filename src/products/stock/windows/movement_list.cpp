// The list of the stock movements, from which they are typed, altered and deleted.
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "framework/ui/typed_search.h"
#include "products/catalogue/products.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/windows/movement_windows.h"
#include "products/stock/windows/stock_form.h"

namespace {

constexpr int kRight = 23;
Table& movements = DMESTOQUE.TBESTOQmov;

bool mayChange(const TmanESTOQMOV& movement) {
    return isStockMonthOpen(movement.DATCONTMOV) && MOV_AUTORIZADO_CADASTRAMENTO_EXTERNO(movement);
}

void alterCurrent() {
    if (movements.atEnd()) return;
    const TmanESTOQMOV loaded = ESTOQMOV_PREPVAR();
    if (mayChange(loaded)) ESTOQMOV_ALTERACAO(loaded);
}

// What the user may not think of when he deletes the movement.
QString consequencesOf(const TmanESTOQMOV& movement, const std::optional<TmanESTOQMOV>& other) {
    QString text;
    if (other)
        text +=
            "A outra parte da transferência, no depósito " + other->CODTDEMOV + ", também será excluída.\r\n";
    if (const QString reference = referenceOfInstalments(movement); !reference.isEmpty())
        text += "As parcelas da compra no Contas a Pagar, " + reference + ", não serão excluídas.\r\n";
    return text;
}

void deleteCurrent() {
    if (!VALIDA_EXCLUSAO(movements, -1, {}, exeexclusaoSOMENTECONSISTE) || movements.atEnd()) return;
    const TmanESTOQMOV movement = TmanESTOQMOV::of(movements);
    const std::optional<TmanESTOQMOV> other = counterpartOf(movement);
    if (!mayChange(movement) || (other && !mayChange(*other))) return;
    const QString name = "Produto: " + movement.CODMATMOV + "\r\nNo. do Documento: " + movement.NUMNOTAMOV +
                         "\r\nDepósito: " + movement.CODTDEMOV + "\r\n";
    if (SIM_NAO(name + consequencesOf(movement, other) + "Confirma EXCLUSÃO do Movimento ?", "N") &&
        !ESTOQMOV_EXCLUSAO(movement.CODMATMOV, movement.NUMNOTAMOV, movement.CODTDEMOV))
        APRESENTA_KMENS(KMENS_GERAL);
}

class TFRMESTOQMOVMANUT : public StockForm {
  public:
    explicit TFRMESTOQMOVMANUT(TypingMemory& memory);

  private:
    void addButton(const char* name, const QString& caption, const QString& icon,
                   std::function<void()> action);
    void run(const std::function<void()>& action);
    void search();

    CONTROL(LineEdit, TXTCODMATMOV, 14);
    TypedSearch m_search{movements, TXTCODMATMOV};
    CONTROL(LineEdit, TXTNUMNOTA, KTAMANHOdoNUMNOTA);
    CONTROL(LineEdit, TXTCODTDEMOV, 2);
    CONTROL(QLabel, LBLMESLACTO, prEST_MESemLANCAMENTO());
    CONTROL(TableGrid, DBGGRIDINICIAL, 18);
};

TFRMESTOQMOVMANUT::TFRMESTOQMOVMANUT(TypingMemory& memory)
    : StockForm("Movimentação de Estoque", fmSEMALTERACAO) {
    body()
        .group("Seleção de movimento")
        .row("Produto :", TXTCODMATMOV, "No. documento :", TXTNUMNOTA, "Depósito :", TXTCODTDEMOV);
    body().add(DBGGRIDINICIAL);
    body().row("Mês em Lançamento", LBLMESLACTO);
    DBGGRIDINICIAL.setColumns({{"Produto", "CODMATMOV", 135},
                               {"No. documento", "NUMNOTA", 145},
                               {"Depósito", "CODTDEMOV", 85},
                               {"Data movto", "DATAEMISS", 100},
                               movedQuantityColumn("Entrada", "E"),
                               movedQuantityColumn("Saida", "S")});
    DBGGRIDINICIAL.setTable(&movements);
    DBGGRIDINICIAL.setSearchEdit(TXTCODMATMOV);

    // Who bakes at night leaves the list open.
    const auto onItsDay = [&memory](const std::function<void()>& type) {
        return [&memory, type] {
            const QDate before = znGERAL.DATADIA;
            offerNewDay();
            if (znGERAL.DATADIA != before) memory.last.DATCONTMOV = memory.last.DATAEMIMOV = znGERAL.DATADIA;
            type();
        };
    };
    addButton("BTNMOVENTRADA", "&Entrada", "list-add", onItsDay([&] { typeEntries(memory); }));
    addButton("BTNMOVSAIDA", "&Saida", "list-remove", onItsDay([&] { typeExits(memory); }));
    addButton("BTNTRANSFERENCIA", "&Transferência ", "exchange-positions", onItsDay(typeTransfers));
    const auto withSought = [this](void (*action)()) {
        return [this, action] {
            if (m_search.acceptsRecord()) action();
        };
    };
    addButton("BTNALTERA", "&Altera", "document-edit", withSought(alterCurrent));
    addButton("BTNEXCLUI", "E&xclui", "edit-delete", withSought(deleteCurrent));
    addButton("BTNCONSULTA", "&Consulta", "edit-find", [this] {
        for (LineEdit* field : {&TXTCODMATMOV, &TXTNUMNOTA, &TXTCODTDEMOV}) field->clear();
        ESTOQMOV_CONSULTA();  // it finds the movement now
    });
    BTNCANCELA.setText("&Retorna");
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, this, [this] { run(alterCurrent); });

    lookUp(TXTCODMATMOV, [this] { ESTOQMAT_MANUT(&TXTCODMATMOV); });
    ESTOQTDE.offerIn(*this, TXTCODTDEMOV);
    for (LineEdit* field : {&TXTCODMATMOV, &TXTNUMNOTA, &TXTCODTDEMOV}) {
        connect(field, &QLineEdit::textChanged, this, [this] { search(); });
        // A click into the list ends a search.
        connect(qApp, &QApplication::focusChanged, this, [this, field](QWidget*, QWidget* to) {
            if (to != &DBGGRIDINICIAL) return;
            const QSignalBlocker silent(field);
            field->clear();
        });
    }
}

void TFRMESTOQMOVMANUT::addButton(const char* name, const QString& caption, const QString& icon,
                                  std::function<void()> action) {
    actions(button(name, caption, icon, [this, name, action] {
        REGISTRA(QString(name) + "Click");
        run(action);
    }));
}

void TFRMESTOQMOVMANUT::run(const std::function<void()>& action) {
    action();
    if (movements.isDeleted()) movements.next();
    if (movements.atEnd()) movements.last();
    search();  // what was typed meanwhile is not what the fields name
    DBGGRIDINICIAL.reload();
    LBLMESLACTO.setText(prEST_MESemLANCAMENTO());
}

// Each field counts once those before it are filled.
void TFRMESTOQMOVMANUT::search() {
    QString key = TXTCODMATMOV.text();
    if (key.isEmpty()) return;
    if (!TXTNUMNOTA.text().isEmpty()) {
        key = key.leftJustified(TXTCODMATMOV.maxLength()) + TXTNUMNOTA.text();
        if (!TXTCODTDEMOV.text().isEmpty())
            key = key.leftJustified(TXTCODMATMOV.maxLength() + KTAMANHOdoNUMNOTA) + TXTCODTDEMOV.text();
    }
    m_search.setFound(movements.seekPrefix(key) || movements.seekPrefix(key.toUpper()));
}

}  // namespace

void ESTOQMOV_MANUT() {
    REGISTRA("=1=>ESTOQMOV_MANUT");
    if (!USUACESSO(kRight)) return;
    const OpenTables tables(stockMovementTables() + CONTAMOE_ARQUIVOS() +
                            Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &DMCONTAS.TBCONTACCC,
                                   &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMCONTAS.TBCONTAPRJ,
                                   &DMCONTAS.TBCONTATCC, &DMCONTAS.TBCONTATCO, &DMESTOQUE.TBESTOQbar,
                                   &DMFATURA.TBFATURVEN});
    if (!tables) return;
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    movements.first();

    const QString section = "MOVIMENTACAO";
    TiniTRATA settings(iniESTOQUEINI);
    TypingMemory memory{
        settings.LEITURA_INI(section, "ENTORIGEMMOV", KORIGEM_COMPRA),
        settings.LEITURA_INI(section, "SAIORIGEMMOV", KORIGEM_VENDA),
        {.DATCONTMOV = znGERAL.DATADIA, .DATAEMIMOV = znGERAL.DATADIA, .ISBAIXAosCOMPONENTES = false}};
    TFRMESTOQMOVMANUT(memory).exec();
    settings.GRAVACAO_INI(section, "ENTORIGEMMOV", memory.KULTIMA_ORIGEMMOVENT);
    settings.GRAVACAO_INI(section, "SAIORIGEMMOV", memory.KULTIMA_ORIGEMMOVSAI);
}
