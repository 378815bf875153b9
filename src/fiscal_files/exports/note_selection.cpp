#include "fiscal_files/exports/note_selection.h"

#include "finance/code_registers.h"
#include "fiscal_files/text_files/run_report.h"
#include "orders/record/order_store.h"

RecipientOfFile::RecipientOfFile(LineEdit& edit, const char* section, const char* key)
    : field(edit), m_section(section), m_key(key) {
    field.setText(TiniTRATA(iniFATURAINI).LEITURA_INI(section, key));
}

void RecipientOfFile::remember() const {
    if (!address().isEmpty()) TiniTRATA(iniFATURAINI).GRAVACAO_INI(m_section, m_key, address());
}

LineEdit& NotesOfAccountForm::accountField() {
    return code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
}

bool NotesOfAccountForm::takesAccountOf(const Table& order) const {
    return account.text().isEmpty() || account.text() == order.text("CODCCCPED");
}

bool NotesOfAccountForm::checkOneMonth(const QString& withoutStart) {
    if (static_cast<TZNGETDATA&>(period.first).ASDATETIME().isNull())
        return refuse(period.first, withoutStart);
    if (!period.take()) return refuse(period.first, period.texts.reversed);
    return (period.from.year() == period.to.year() && period.from.month() == period.to.month()) ||
           refuse(
               period.first,
               "INTERVALO DE DATA DA EMISSÃO PARA SELEÇÃO PRECISA SER DO MESMO MÊS PARA INTEGRAÇÃO LOCAL.");
}

QStringList SkippedNotes::lines(int read, int skipped, const QString& outsideNumbers) const {
    return {counted("Total de Pedidos Pesquisados........: ", read),
            "",
            counted("Total de Pedidos Desprezados........: ", skipped),
            counted("   - Cliente Inexistente............: ", KSEMCLIENTE),
            counted("   - Não emitidas/Nf Contrato.......: ", KNAOEMITIDOS),
            counted("   - Pedidos Fora do Período........: ", KFORAdoPERIODO),
            counted(outsideNumbers, KNFENAOSEL),
            counted("   - Conta corrente Não selecionados: ", KCONTACORRENTE)};
}

TmanFATURPED loadCurrentOrder(const Table& orders) {
    TmanFATURPED order;
    if (&orders == &tableOfOrders(cadFATURHPE))
        FATURHPE_PREPVAR(order);
    else
        FATURPED_PREPVAR(order, fmALTERACAO);
    return order;
}
