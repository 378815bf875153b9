// Reads a file of sales orders from its first line to its last, and tells what became of each.
#include "fiscal_files/imports/imports.h"
#include "fiscal_files/imports/read_order.h"
#include "fiscal_files/text_files/file_reader.h"
#include "fiscal_files/text_files/fixed_fields.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/new_day.h"
#include "orders/integration/order_locks.h"
#include "orders/order_tables.h"
#include "orders/record/item_scan.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "parties/customers.h"
#include "platform/files/ansi_text.h"

namespace {

const QStringList kExplanation = {"   Esta função, irá ler um Arquivo de Pedidos, com o nome a ser",
                                  "confirmado em seguida, gerado por outro sistema da empresa.",
                                  "Estes pedidos lidos serão acrescentados aos já eventualmente ",
                                  "existentes no Cadastro de Pedidos de Vendas.",
                                  "   Os pedidos lidos, que apresentarem alguma irregularidade não serão",
                                  "utilizados pelo sistema. Para maior controle da leitura serão listadas",
                                  "as irregularidades encontradas.",
                                  "   O layout a ser utilizado para leitura pode variar de empresa para",
                                  "empresa. Existe um layout padrão, que poderá ser utilizado por",
                                  "qualquer empresa, conforme descrição no Help do Sistema. Para",
                                  "layouts específicos será necessário uma customização."};

// Without its trailer a file may have been cut off in the middle of an order.
QString faultOfFrame(const QStringList& lines) {
    if (!lines.first().startsWith("00"))
        return "ARQUIVO EXTERNO SEM REGISTRO HEADER (00). NÃO PODE SER LIDO. REGISTRO ENCONTRADO: " +
               lines.first().left(2);
    if (std::ranges::any_of(lines, [](const QString& line) { return line.startsWith("99"); })) return {};
    return "ARQUIVO EXTERNO SEM REGISTRO TRAILLER DO ARQUIVO (99). NÃO PODE SER LIDO.";
}

// What a customer's purchase orders call their items: by the order's number, then by product.
using ItemsOfPurchaseOrders = std::map<QString, std::map<QString, int>>;

class TleiLE_PEDIDOS {
  public:
    void AEX_LE_MESMOARQEXTERNO();

  private:
    void read(const QStringList& lines);
    void take(const OrderFileRecord& record);
    void takeCustomer(const OrderFileRecord& record);
    void takeOrder(const OrderFileRecord& record);
    void closeCustomer();
    void tellWhatGoesElsewhere(const QString& customer);
    void numberItems();
    void closeOrder();
    void list(const QString& mark, const QString& message);
    void IMPRIME_TOTAISdoPROCESSAMENTO(const TmanZUNOPLAY& file);

    TznPRINT oPRINT;
    bool m_listsGood = false;
    // Those whose records are still coming
    std::optional<TmanCONTACLI> m_customer;
    std::optional<OrderOfFile> m_order;
    std::map<QString, ItemsOfPurchaseOrders> m_items;  // by customer
    QString m_formerAddress;                           // of the customer whose records are coming
    QStringList m_withoutMargin, m_changed;            // products, and the orders that have them
    TfmINCALT KFUNCAOINCALTCLI = fmINCLUSAO;
    int KREGNAO = 0, KREGIDE = 0, KPEDOK = 0, KPEDERR = 0, KPEDJAINC = 0, KCLIOK = 0, KCLIERR = 0;
};

void TleiLE_PEDIDOS::list(const QString& mark, const QString& message) {
    oPRINT.LINHA(1).COLUNA(3, inOneLine(mark));
    oPRINT.TEXTO_COM_CRLF(0, oPRINT.COLESQ + 19, message, crlfUNICALINHA);
}

// Customers

// Of the current one.
static QString addressOfCustomer() {
    const Table& customer = CONTACLI.table;
    return QString("%1, %2, %3/%4")
        .arg(PREP_ENDERECO_EMPRESA(prependCLIENTE), customer.text("BAIRROCLI"), customer.text("CIDADECLI"),
             customer.text("ESTADOCLI"));
}

void TleiLE_PEDIDOS::takeCustomer(const OrderFileRecord& record) {
    const QString type = record.type(), code = record.customerCode();
    const QString whose = (type == "20" ? "COD. DO CLIENTE: " : "COD. DO CLIENTE:") + code + " - ";
    if (record.partyKind() != "C")
        return list(type,
                    whose + "NÃO IDENTIFICADO O TIPO DE CADASTRO (REG." + type + "): " + record.partyKind());
    if (type == "20") {
        // The next order may be for another address of the same customer. One that came before its customer
        // waits for him.
        if (m_order && CONTACLI.seek({m_order->order.campCODCLIPED})) closeOrder();
        closeCustomer();
        KFUNCAOINCALTCLI = CONTACLI.seek({code}) ? fmALTERACAO : fmINCLUSAO;
        m_formerAddress = KFUNCAOINCALTCLI == fmALTERACAO ? addressOfCustomer() : QString();
        m_customer.emplace().PREPVAR(KFUNCAOINCALTCLI);
        m_customer->ORIGEMCLI = "A";
        if (KFUNCAOINCALTCLI == fmINCLUSAO) {
            m_customer->END_INSCR = "ISENTO";
            // The file has no place for one, and orders with an NF-e ask for it.
            m_customer->END_EMAILdoCONTATO = "NAO_TEM_EMAIL";
        }
    } else if (!m_customer || m_customer->CODIGO != code) {
        return list(type, whose + "REG. " + type + " SEM O 20 CORRESPONDENTE");
    }
    takeCustomerRecord(record, *m_customer);
}

// Notes have the address that their customer has when they leave. He may have ordered for two, or a clerk has
// corrected the one that the file brings back.
void TleiLE_PEDIDOS::tellWhatGoesElsewhere(const QString& customer) {
    if (m_formerAddress.isEmpty() || !CONTACLI.seek({customer}) || addressOfCustomer() == m_formerAddress)
        return;
    const auto order = cursorByCustomer(cadFATURPED);
    for (bool found = order->seek(customer); found && order->text("CODCLIPED") == customer;
         found = order->next())
        if (order->text("SITUAPED") == "N")
            list("--",
                 QString(
                     "O PEDIDO %1 TAMBÉM IRÁ AO ENDEREÇO QUE O CLIENTE %2 TEM NO ARQUIVO. O ANTERIOR ERA %3")
                     .arg(order->integer("NUMEROPED"))
                     .arg(customer, m_formerAddress));
}

void TleiLE_PEDIDOS::closeCustomer() {
    if (!m_customer) return;
    if (m_customer->MANUT_KMENS(KFUNCAOINCALTCLI, msgSEM_MENSAGEM)) {
        ++KCLIOK;
        tellWhatGoesElsewhere(m_customer->CODIGO);
    } else {
        ++KCLIERR;
        const QString reason = KMENS_GERAL;
        oPRINT.LINHA(1).COLUNA(0, "Código Cliente: " + m_customer->CODIGO +
                                      " - CNPJ/CPF: " + m_customer->END_CGCCPF +
                                      " - Inscrição estadual: " + m_customer->END_INSCR);
        list({}, reason + " (REG.20/21)");
        if (KFUNCAOINCALTCLI == fmALTERACAO)
            list({}, "CONTINUA COM OS DADOS ANTERIORES. CORRIJA O CADASTRO ANTES DE ENVIAR OS PEDIDOS DELE.");
    }
    m_customer.reset();
}

// Orders

void TleiLE_PEDIDOS::takeOrder(const OrderFileRecord& record) {
    closeCustomer();
    if (m_order && m_order->key != record.orderKey()) closeOrder();
    if (!m_order) {
        m_order = OrderOfFile{record.orderKey()};
        FATURPED_PREPVAR(m_order->order, fmINCLUSAO);
    }
    if (record.type() == "30") m_order->order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
    m_order->take(record);
}

// As earlier files, or clerks, have numbered them. All at once: a customer may have thousands of orders.
static ItemsOfPurchaseOrders knownItemsOf(const QString& customer) {
    ItemsOfPurchaseOrders known;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto order = cursorByCustomer(table);
        for (bool found = order->seek(customer); found && order->text("CODCLIPED") == customer;
             found = order->next()) {
            const QString purchaseOrder = order->text("NUMPCOPED");
            if (purchaseOrder.isEmpty() || isCancelledOrder(*order)) continue;
            forEachItem(*item, order->integer("NUMEROPED"), "M", [&](const Cursor& line) {
                const int number = line.integer("ITEMPCOPEM");
                if (number != 0 && line.text("NUMPCOPEM") == purchaseOrder)
                    known[purchaseOrder].try_emplace(line.text("CODMATPEM"), number);
            });
        }
    }
    return known;
}

// A purchase order with more products than an order has room for goes on in the next one, which may come in
// another file.
void TleiLE_PEDIDOS::numberItems() {
    const TmanFATURPED& order = m_order->order;
    const QString& customer = order.campCODCLIPED;
    if (order.campNUMPCOPED.isEmpty()) return;
    if (!m_items.contains(customer)) m_items[customer] = knownItemsOf(customer);
    auto& items = m_items[customer][order.campNUMPCOPED];
    int last = 0;
    for (const auto& [product, number] : items) last = std::max(last, number);
    for (const auto& line : order.KTBPEDPRODUTOS)
        if (items.try_emplace(line.PEM_CODMATPEM, last + 1).second) ++last;
    m_order->items = items;
}

void TleiLE_PEDIDOS::closeOrder() {
    if (!m_order) return;
    numberItems();
    QString known = placeInRegister(*m_order);
    QStringList faults = known.isEmpty() ? recordOrderOfFile(*m_order) : QStringList();
    if (!faults.isEmpty()) known = placeInRegister(*m_order);  // another station has read the same file
    if (!known.isEmpty()) faults = {"PEDIDO JÁ ESTÁ NO CADASTRO " + known};
    for (const QString& text : faults.isEmpty() ? m_order->warnings : faults)
        list("--", text + " - Pedido: " + m_order->key);
    if (faults.isEmpty() && !m_order->withoutMargin.isEmpty()) {
        m_withoutMargin << m_order->withoutMargin;
        m_changed << m_order->key;
    }
    ++(!known.isEmpty() ? KPEDJAINC : faults.isEmpty() ? KPEDOK : KPEDERR);
    if (faults.isEmpty() && m_listsGood)
        oPRINT.LINHA(1)
            .COLUNA(0, "Pedido: " + TznOBRVCL::INTtoSTR_ESPACOS(m_order->order.campNUMEROPED, 7))
            .COLUNA(0, " - Cliente: " + m_order->order.campCODCLIPED)
            .COLUNA(5, "Incluído");
    m_order.reset();
}

// The file

void TleiLE_PEDIDOS::take(const OrderFileRecord& record) {
    const QString type = record.type();
    if (!files::unstorableIn(files::withPlainSigns(record.line)).isEmpty())
        list(type, "CARACTERES QUE NÃO PODEM SER GRAVADOS (?) FICARAM DE FORA (REG." + type +
                       "): " + record.line.mid(2).simplified());
    if (type == "20" || type == "21" || type == "22") return takeCustomer(record);
    if (type == "30" || type == "36" || type == "38") return takeOrder(record);
    const bool isControl = type == "00" || type == "99" || type == "XX";
    ++(isControl ? KREGIDE : KREGNAO);
    if (!isControl) list(type, "TIPO DE REGISTRO NÃO IDENTIFICADO: " + type);
}

// It can't be interrupted: half a file could be neither put aside nor read again.
void TleiLE_PEDIDOS::read(const QStringList& lines) {
    TznBARRA bar;
    bar.INICIALIZA(int(lines.size()), "Aguarde. Lendo os pedidos informados...");
    for (const QString& line : lines) {
        bar.SO_CONTA();
        take({line});
    }
    closeCustomer();
    closeOrder();
    // Once for all of them: pasta beside biscuits has none on purpose, in most orders of each day.
    m_withoutMargin.removeDuplicates();
    if (!m_changed.isEmpty())
        list("--", remarkOnMissingMargins(m_withoutMargin) + " - Pedidos: " + m_changed.join(", "));
}

void TleiLE_PEDIDOS::IMPRIME_TOTAISdoPROCESSAMENTO(const TmanZUNOPLAY& file) {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    QStringList lines{"Nome do arquivo Lido: " + file.KNOMEdoARQUIVOaSERLIDO,
                      "",
                      counted("Total de Registros Lidos...: ", int(file.oSTRDADOS.size())),
                      counted("Registros Não Identificados: ", KREGNAO),
                      counted("Registros Controle/Outros..: ", KREGIDE),
                      counted("Total de Pedidos Lidos.....: ", KPEDOK + KPEDERR + KPEDJAINC),
                      counted("Pedidos Com Erro...........: ", KPEDERR),
                      counted("Pedidos Considerados.......: ", KPEDOK),
                      counted("Pedidos Já no Cadastro.....: ", KPEDJAINC),
                      "",
                      counted("Clientes Com Erro..........: ", KCLIERR),
                      counted("Clientes Considerados......: ", KCLIOK)};
    if (KPEDOK != 0 && KPEDERR != 0)
        lines << ""
              << "O ARQUIVO CORRIGIDO PODE TER TODOS OS PEDIDOS. OS QUE JÁ ESTÃO NO CADASTRO FICAM DE FORA.";
    printClosingLines(oPRINT, lines);
}

void TleiLE_PEDIDOS::AEX_LE_MESMOARQEXTERNO() {
    REGISTRA("AEX_LE_MESMOARQEXTERNO");
    const Printout printout{.title = "LEITURA DE ARQUIVO EXTERNO COM PEDIDOS DE VENDAS",
                            .width = 130,
                            .explanation = kExplanation,
                            .headings = {" Código   No. do", "Registro  Pedido   Mensagem de erro",
                                         "--------  ------   ----------------"}};
    oPRINT.run(printout, [this] {
        TiniTRATA settings(iniFATURAINI);
        m_listsGood = settings.LEITURA_INI("LEITURAARQEXTERNO", "LISTAREGOK", "N") == "S";
        TmanZUNOPLAY file;
        if (!file.INICIA_LEITURAcomMODELOdeLAYOUT(KMODELO_PEDIDOS, &m_listsGood)) return false;
        const QString fault = faultOfFrame(file.oSTRDADOS);
        if (fault.isEmpty() && !file.confirmIfReadBefore(checksumOfOrders(file.oSTRDADOS))) return false;

        oPRINT.TITESQ_HORA();
        if (fault.isEmpty()) {
            read(file.oSTRDADOS);
            settings.GRAVACAO_INI("LEITURAARQEXTERNO", "LISTAREGOK", BOLtoSTR(m_listsGood));
            const bool isOfNoUse = KPEDOK == 0 && KPEDERR > 0;
            if (isOfNoUse) file.countAsUnread();
            file.FINALIZA_LEITURAcomEsemMODELO(isOfNoUse ? renaposNAO_RENOMEIA : renaposRENOMEIA);
            IMPRIME_TOTAISdoPROCESSAMENTO(file);
        } else {
            list("--", fault);
        }
        return true;
    });
}

}  // namespace

void AEX_LE_PEDIDOS() {
    REGISTRA("=1=>AEX_LE_PEDIDOS");
    if (!USUACESSO(KFUNCAO_LEITURAdeARQUIVOS) || !USUACESSO(KFUNCAO_PEDIDOdeVENDAS)) return;
    offerNewDay();
    const OpenTables tables(tablesOfOrderChanges() + TmanCONTACLI().tablesOfCodes());
    if (tables) TleiLE_PEDIDOS().AEX_LE_MESMOARQEXTERNO();
}
