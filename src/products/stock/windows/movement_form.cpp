#include "products/stock/windows/movement_form.h"

#include <QScopedValueRollback>

#include "billing_tables/projects.h"
#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "parties/collaborators.h"
#include "platform/ui/discard_question.h"
#include "products/catalogue/products.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"

static constexpr const char *kSection = "MOVIMENTACAO", *kTakesComponents = "BAIXACOMPONENTES";

QString lastProductionTook() {
    return TiniTRATA(iniESTOQUEINI).LEITURA_INI(kSection, kTakesComponents);
}

void noteProduction(bool takesComponents) {
    TiniTRATA(iniESTOQUEINI).GRAVACAO_INI(kSection, kTakesComponents, takesComponents ? "S" : "N");
}

static QString quantityText(double quantity) {
    return TRANSF(quantity, "@T 99,999,999.999");
}

QString costText(double cost) {
    return TRANSF(cost, "@T 999,999,999.9999");
}

QString balanceText(const StockPosition& position) {
    return quantityText(ESTOQDEP_LESALDOS(position) ? ESTOQDEP.table.number("QTDEATU") : 0);
}

// Any movement

MovementForm::MovementForm(const QString& title, const TmanESTOQMOV& movement)
    : StockForm(title, fmALTERACAO, "ESTOQMOV"), m_movement(movement) {
    whenChanged(TXTDATACONT, [this] { return isStockMonthOpen(m_movement.DATCONTMOV); });

    QString& origin = m_movement.ORIGEMMOV;
    for (const MovementOrigin& offered : movementOrigins(movement.TIPONFMOV))
        CMBORIGEMMOV.addItem(offered.choice, offered.code);
    // One that is not offered here, as notes and other modules write them, stays with its movement.
    if (!origin.isEmpty() && CMBORIGEMMOV.findData(origin) < 0)
        CMBORIGEMMOV.addItem(MOV_TRORIGEMMOV(origin).text, origin);
    CMBORIGEMMOV.setMaxVisibleItems(CMBORIGEMMOV.count());
    bind(
        CMBORIGEMMOV, origin, [&] { CMBORIGEMMOV.setCurrentIndex(qMax(CMBORIGEMMOV.findData(origin), 0)); },
        [&] { origin = CMBORIGEMMOV.currentData().toString(); });
}

void MovementForm::addCostCentreAndProject(Panel group) {
    group.row("Apropriação", costCentre(m_movement.CODTCCMOV, "TXTCODTCCMOV"), "Código Projeto",
              code(m_movement.CODPRJMOV, CONTAPRJ, "TXTCODPRJMOV"));
}

void MovementForm::addRequester(Panel group) {
    LineEdit& requester = code(m_movement.CODVENMOV, FATURVEN, "TXTCODVENMOV");
    group.row("Requisitante", requester, nameOf(m_movement.CODVENMOV));
}

// A new one

NewMovementForm::NewMovementForm(const QString& title, const TmanESTOQMOV& proposed)
    : MovementForm(title, proposed),
      TXTCODTDEMOV(mandatory(code(m_movement.CODTDEMOV, ESTOQTDE, "TXTCODTDEMOV"))) {
    for (QWidget* control : QWidgetList{&TXTQTDEMOV, &TXTCODTDEMOV})
        whenEdited(*control, [this] { follow(); });
    letEscapeClose();  // reject() asks
}

// Also whoever has finished leaves by "Cancela".
void NewMovementForm::reject() {
    if (!hasUnrecorded() || mayDiscardTyping()) MovementForm::reject();
}

Panel NewMovementForm::addProduct(Panel page) {
    LineEdit& product = mandatory(field(m_movement.CODMATMOV, "TXTCODMATMOV"));
    Panel group = page.group("Dados do Produto");
    group.row("Código Produto", product, nameOf(m_movement.CODMATMOV, ESTOQMAT));
    group.row("Saldo - Qtde", LBLQTDEATU, "Último Custo", LBLULTCUSENT, "Unidade", LBLCODUNIMAT);
    LBLCODUNIMAT.setFixedWidth(fieldSize(LBLCODUNIMAT, 6).width());
    LBLCODUNIMAT.setAlignment(Qt::AlignLeft);
    lookUp(product, [&] { ESTOQMAT_MANUT(&product); });
    ESTOQMAT.acceptSmallLetters(product);
    whenChanged(product, [&] {
        const bool isFound = ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(product);
        m_movement.CODMATMOV = withoutTrailingBlanks(product.text());
        follow();
        return isFound;
    });
    return group;
}

void NewMovementForm::addDeposit(Panel group) {
    group.row("Depósito", TXTCODTDEMOV, nameOf(m_movement.CODTDEMOV));
    group.row("Saldo - Qtde", LBLQTDEDEP);
}

void NewMovementForm::follow() {
    const bool isNamed = !m_movement.CODMATMOV.isEmpty() && ESTOQMAT.seek({m_movement.CODMATMOV});
    const Cursor* product = isNamed ? &ESTOQMAT.table : nullptr;
    LBLCODUNIMAT.setText(product ? product->text("CODUNIMAT") : QString());
    LBLQTDEATU.setText(quantityText(product ? product->number("QTDEATU") : 0));
    LBLULTCUSENT.setText(costText(product ? product->number("ULTCUSENT") : 0));
    LBLQTDEDEP.setText(balanceText(typedMovement().position()));
    showFigures(product);
    LBLTOTALMOV.setText(moneyText(m_movement.TOTALMOV()));
}

TmanESTOQMOV NewMovementForm::typedMovement() const {
    TmanESTOQMOV movement = m_movement;
    movement.NUMNOTAMOV = movement.NUMNOTAMOV.trimmed();
    movement.CLIFORMOV = movement.CLIFORMOV.trimmed();
    movement.CODPOSMOV = possessionOfDeposit(movement.CODTDEMOV);
    return movement;
}

// A document

// Like the last one that was typed; only exits have a destination.
static TmanESTOQMOV proposal(const QString& kind, const TypingMemory& memory) {
    TmanESTOQMOV movement = memory.last;
    movement.NUMNOTAMOV.clear();
    movement.TIPONFMOV = kind;
    movement.ORIGDOMOV = "D";
    movement.ORIGEMMOV = movement.isEntry() ? memory.KULTIMA_ORIGEMMOVENT : memory.KULTIMA_ORIGEMMOVSAI;
    if (movement.isEntry()) movement.CODPRJMOV = movement.CODTCCMOV = movement.CODVENMOV = {};
    return movement;
}

ProductLineForm::ProductLineForm(const QString& title, const QString& kind, TypingMemory& memory)
    : NewMovementForm(title, proposal(kind, memory)), m_memory(memory) {
    REGISTRA("INICIAL_PREPARA_EDICAO");
    BTNOK.setText("Novo &Produto");
    BTNOK.setToolTip(" Inclui o movimento e se posiciona em um novo Produto ");
    Button& document = button("BTNNOVODOCUMENTO", "Novo &Documento", "document-new", [this] {
        const QScopedValueRollback ending(m_endsDocument, true);
        BTNOK.click();
    });
    document.setToolTip(" Inclui o movimento e se posiciona em um novo Documento ");
    actions(document);
}

bool ProductLineForm::confirmValues() {
    TmanESTOQMOV line = typedMovement();
    if (!record(line)) return false;
    m_movement.CODMATMOV.clear();
    m_movement.QTDEMOV = m_movement.VALUNIMOV = m_movement.CUSUNITMOV = 0;
    if (m_endsDocument) m_movement.NUMNOTAMOV.clear();
    m_memory.last = m_movement;
    m_memory.last.DATAEMIMOV = line.DATAEMIMOV;
    (line.isEntry() ? m_memory.KULTIMA_ORIGEMMOVENT : m_memory.KULTIMA_ORIGEMMOVSAI) = line.ORIGEMMOV;
    noteSaved();
    follow();
    showValues();
    showFieldOf(m_endsDocument ? &m_movement.NUMNOTAMOV : &m_movement.CODMATMOV);
    return false;
}
