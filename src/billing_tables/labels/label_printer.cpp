#include "billing_tables/labels/label_printer.h"

#include <QComboBox>

#include "billing_tables/labels/label_definitions.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/printer_check.h"
#include "parties/addresses/extra_addresses.h"

static Table& definitions = DMMALA.TBMALAETI;
static constexpr int kLinesOfLabel = 4;

// The stock

bool TemiETIQUETAS::ETI_MONTACOMBOBOX(QComboBox& box) {
    REGISTRA("ETI_MONTACOMBOBOX");
    box.clear();
    for (bool found = definitions.first(); found; found = definitions.next())
        box.addItem(definitions.text("NOMEETI"));
    if (box.count() == 0)
        return APRESENTA_KMENS(
            "AINDA NãO FOI DEFINIDA NENHUMA ETIQUETA PARA SER UTILIZADA PELO SISTEMA.\r\n"
            "ISTO PODERÁ SER FEITO NA OPÇÃO DE MANUTENÇÃO DA TABELA DE ETIQUETAS.");
    box.setCurrentIndex(qMax(box.findText(DMARQUIVOS.TBARQINS.text("CORRENTE"), Qt::MatchFixedString), 0));
    POSICIONA_ETIQUETA(box.currentText());
    return true;
}

TemiETIQUETAS::Stock TemiETIQUETAS::currentStock() {
    const auto number = [](TflgFLAGETI flag, int whenMissing) {
        const int value = ABREFLAG(flag).toInt();
        return value > 0 ? value : whenMissing;
    };
    return {.NOMEETI = definitions.text("NOMEETI"),
            .PRIME = definitions.text("PRIME"),
            .isEnvelope = definitions.text("FILEIRA") == "E",
            .NUMCOLETI = std::clamp(definitions.text("FILEIRA").toInt(), 1, 3),
            .NUMLINETI = number(flg06a07NUMLINETI, 1),
            .TAMLINETI = number(flg01a02TAMLINETI, kUsualLabelWidth),
            .COLINIETI = number(flg08a09COLINIETI, 1),
            .PULAINIETI = number(flg03a04PULAINIETI, 0),
            .COLUNA = definitions.integer("COLUNA"),
            .LINHA = definitions.integer("LINHA")};
}

void TemiETIQUETAS::POSICIONA_ETIQUETA(const QString& name) {
    REGISTRA("POSICIONA_ETIQUETA: " + name);
    if (name == m_stock.NOMEETI || !MALAETI.seek({name})) return;
    const Stock stock = currentStock();
    printRow();
    oPRINT.ENCERRA_FOLHA(0);
    m_stock = stock;
    m_rowsOnSheet = 0;
    oPRINT.KISFOLHAAVULSA = stock.isEnvelope;
    oPRINT.TAMANHOQTELINHAS = (stock.LINHA + kLinesOfLabel) * stock.NUMLINETI + stock.PULAINIETI;
    oPRINT.QTDCOLUNAS = stock.columnOf(stock.NUMCOLETI - 1) + stock.TAMLINETI;
    oPRINT.IMPINICIALIZA(-1);
    // Only what is proposed next time: the labels are printed without it too.
    if (DMARQUIVOS.TBARQINS.text("CORRENTE") != name)
        (void)writeColumn(DMARQUIVOS.TBARQINS, "CORRENTE", name);
}

// A label

LabelAddress TemiETIQUETAS::CLIFOR_PREPERA_CAMPOS(int whichAddress, Table& party) const {
    TmanCONTAEND addresses(party);
    addresses.LEITURAdosENDERECOS();
    const TKTBENDERECO& address = addresses.ENDERECO_ESCOLHIDO(whichAddress);
    const bool isCustomer = party.columnIndex("RAZSOCCLI") >= 0;
    const auto ofCustomer = [&](const char* column) { return isCustomer ? party.text(column) : QString(); };
    const QString name = party.text(isCustomer ? "RAZSOCCLI" : "RAZSOCFOR"), group = ofCustomer("GRUPOCLI");
    const QStringList secondLines{address.END_NOMEdoCONTATO, "Tel.: " + address.END_TELEFONE,
                                  group.isEmpty() ? address.END_BAIRRO : group + " / " + address.END_BAIRRO,
                                  ofCustomer("OBSCLI")};
    return {.ETI_1aL_RAZSOCDES = ISLISTACODIGO ? name.trimmed() + " (" + addresses.CODIGO() + ")" : name,
            .ETI_2aL_VARIOS = secondLines.value(SEGLINETI),
            .ETI_3aL_ENDERECO = address.END_ENDCOMPLETOxx(m_stock.TAMLINETI),
            .ETI_4aL_CEP = address.END_CEP,
            .ETI_4aL_CIDADE = address.END_CIDADE,
            .ETI_4aL_ESTADO = address.END_ESTADO};
}

static QString salutation(const QString& code) {
    Table& salutations = DMMALA.TBMALATRA;
    return !code.isEmpty() && salutations.isOpen() && salutations.seek(code) ? salutations.text("TRATAMENTO")
                                                                             : QString();
}

TemiETIQUETAS::Label TemiETIQUETAS::ETI_PREPARA_MATRIZ_COM_LINHAS(const LabelAddress& address) const {
    const QString city = address.ETI_4aL_CEP + " - " + address.ETI_4aL_CIDADE.trimmed(),
                  state = " - " + address.ETI_4aL_ESTADO;
    // A long city must not push the state off the label.
    Label label{QString(), address.ETI_2aL_VARIOS, address.ETI_3aL_ENDERECO,
                city.left(m_stock.TAMLINETI - state.size()) + state};
    if (m_stock.PRIME == "E") label[0] = address.ETI_1aL_RAZSOCDES;
    if (m_stock.PRIME == "C") label[0] = address.ETI_1aL_CARGO;
    if (m_stock.PRIME == "T") label[0] = salutation(address.CODTRATAM);
    return label;
}

// Printing

bool TemiETIQUETAS::isEnvelopeReady(const Label& label) const {
    if (!SIM_NAO("Posicione o Envelope na impressora. Confirme para continuar: \r\n\r\n" + label[1] + "\r\n" +
                     label[2],
                 "Formulário esta Posicionado ?"))
        return false;
    while (oPRINT.KDEVICE_SELECIONADO == opcdevIMPRESSORA && !VERIFICAsePRINTEROK())
        if (!SIM_NAO(
                "Impressora para emissão de folhas\r\nAvulsas não esta preparada...\r\n(IMPRESSORA PARALELA)",
                "Impressora não esta Preparada. Será ATIVADA ?"))
            return false;
    return true;
}

bool TemiETIQUETAS::ETI_EMITE(const LabelAddress& address) {
    const Label label = ETI_PREPARA_MATRIZ_COM_LINHAS(address);
    if (m_stock.isEnvelope && !isEnvelopeReady(label))
        return SIM_NAO("Continua com a emissão de etiquetas ?", "Confirme");
    m_row << label;
    ++m_added;
    if (m_row.size() == m_stock.NUMCOLETI) printRow();
    return true;
}

void TemiETIQUETAS::printRow() {
    if (m_row.isEmpty()) return;
    if (m_rowsOnSheet == 0) oPRINT.FAZ_CABECALHO_TEXTO();
    oPRINT.LINATU = m_stock.PULAINIETI + m_rowsOnSheet * (kLinesOfLabel + m_stock.LINHA);
    for (int line = 0; line < kLinesOfLabel; ++line) {
        oPRINT.INCLINHAsemCABEC(1);
        for (int label = 0; label < m_row.size(); ++label)
            oPRINT.CHARSAY(m_stock.columnOf(label), m_row[label][line].left(m_stock.TAMLINETI));
    }
    m_row.clear();
    m_rowsOnSheet = m_stock.isEnvelope ? 0 : (m_rowsOnSheet + 1) % m_stock.NUMLINETI;
    if (m_stock.isEnvelope) oPRINT.ENCERRA_FOLHA(0);
}
