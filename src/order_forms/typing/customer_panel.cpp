#include "order_forms/typing/customer_panel.h"

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "order_forms/finding/billing_history.h"
#include "parties/customers.h"
#include "platform/ui/text_color.h"

CustomerPanel::CustomerPanel() {
    setFixedWidth(fontMetrics().averageCharWidth() * 46);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    Panel whole(*this);
    Panel credit = whole.group("Crédito do Cliente");
    const std::pair<const char*, QLabel&> figures[] = {
        {"Limite crédito", LBLLIMCRECLI}, {"Em aberto", LBLTOTALCZCLI},   {"Disponível", LBLCREDISP},
        {"Média atraso", LBLMEDIAATR},    {"Último pagto", LBLULTNEGDAT}, {"Abertos", LBLQTDCOMACLI}};
    for (const auto& [caption, label] : figures) {
        label.setText("-----");
        label.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        credit.row(caption, label);
    }
    credit.add(BTNHISTORICO);
    BTNHISTORICO.setAutoDefault(false);
    BTNHISTORICO.setEnabled(false);
    connect(&BTNHISTORICO, &QPushButton::clicked, this, [this] { PFAT_HISTORICOdoFATURAMENTO(m_customer); });

    Panel remarks = whole.group("Observações do Cliente");
    for (QLabel* label : {&LBLNOMEFANCLI, &LBLENDERECLI, &LBLCIDADECLI}) {
        label->setTextFormat(Qt::PlainText);
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        remarks.add(*label);
    }
    LBXOBSCLI.setFocusPolicy(Qt::NoFocus);
    LBXOBSCLI.setSelectionMode(QListWidget::NoSelection);
    LBXOBSCLI.setWordWrap(true);
    LBXOBSCLI.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    LBXOBSCLI.setSizeAdjustPolicy(QListWidget::AdjustToContentsOnFirstShow);
    LBXOBSCLI.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
    LBXOBSCLI.setMinimumHeight(4 * fontMetrics().height());
    remarks.add(LBXOBSCLI);
}

bool CustomerPanel::acceptCustomer() {
    if (!CLI_VERIFICAseLIBERADOparaFATURAMENTO() || !TEM_CREDITOparaFATURAMENTO(0)) return false;
    showCustomer();
    return true;
}

void CustomerPanel::showCustomer() {
    const Table& customer = CONTACLI.table;
    m_customer = customer.text("CODIGOCLI");
    const auto money = [](double value) { return moneyInColumn(value); };
    const auto [available, color] = APURA_CREDITO_DISPONIVEL();
    LBLLIMCRECLI.setText(money(customer.number("LIMCRECLI")));
    LBLTOTALCZCLI.setText(money(customer.number("TOTALCZCLI")));
    LBLCREDISP.setText(money(available));
    setTextColor(LBLCREDISP, color);
    LBLMEDIAATR.setText(QString("%1 dias").arg(customer.integer("MEDIAATR")));
    LBLULTNEGDAT.setText(TznOBRVCL::DtoEDICAO(customer.date("ULTNEGDAT")).trimmed());
    const int open = customer.integer("QTDCOMACLI");
    LBLQTDCOMACLI.setText(open < 1 ? "Não Tem" : QString("%1 títulos").arg(open));

    LBLNOMEFANCLI.setText(IDENTIFICA_NOMEdeFANTASIAdoCLIENTE());
    LBLENDERECLI.setText(customer.text("ENDERECLI"));
    LBLCIDADECLI.setText(customer.text("CIDADECLI") + ", " + customer.text("ESTADOCLI") + ", " +
                         customer.text("CEPCLI"));
    QStringList remarks{customer.text("OBSCLI")};
    for (const QString& line : LE_TEXTO_CONTAEND(m_customer, textoOBSERVACOES)) remarks << line;
    remarks.removeIf(TznOBRVCL::ISSTRSPACE);
    LBXOBSCLI.clear();
    LBXOBSCLI.addItems(remarks);
    BTNHISTORICO.setEnabled(true);
}
