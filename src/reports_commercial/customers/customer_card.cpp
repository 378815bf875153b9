#include <QMap>

#include "billing_tables/projects.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/order_history.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/texts/unit_price.h"
#include "orders/usual_ranges.h"
#include "parties/addresses/extra_addresses.h"
#include "reports_commercial/customers/customer_reports.h"

using namespace TzncnpjieTRATA;

namespace {

constexpr int kWidth = 130, kRightToCustomers = 4, kDescriptionMargin = 34;
constexpr AmountColumn kProductColumns[] = {{1, "@E 999,999,999.999"}, {3, kMoneyPicture}};

const QString KTRACO(kWidth, '-');
const QStringList kHeadings = {
    " No. do  No. da   Data                                   Conta        Cond.     N.Fs. do cliente      No. pedido       Valor Total",
    " Pedido  NF/RPS  Emissão    CFOP    Vendedor % comis.   Corrente      Pagto     No.         Data      de Compra          da Nota",
    KTRACO,
    "    Tipo  Código/Depósito   CFOP  Nome dos produtos/serviços               Unid.       Qtde    Unitário  Total Item(R$)",
    KTRACO};

// What a customer is lent or given, or sends back, is on his card, and in none of the sums of what he has bought.
bool isBought(const Table& note) {
    return !REL_NAOeBASEFATURAMENTO(note) && ABREFLAG(note, flg07TIPONFPED) != "E";
}

// Of the current customer.
void printRegistration(TznPRINT& print) {
    const Table& customer = CONTACLI.table;
    const auto field = [&](const char* column, int width) { return SIS_LEFTF(customer.text(column), width); };
    print.LINHA(1).COLUNA(
        0, "Contato: " + field("NOMECONCLI", 40) + " I.E.: " +
               IE_EDITA(customer.text("INSCRCLI"), customer.text("ESTADOCLI"), deftamTAMANHO_FIXO) +
               " CNPJ.: " + CGC_EDITA(customer.text("CGCCLI")) + "  C.Cont.: " + customer.text("CONTACTB"));
    print.LINHA(1).COLUNA(0,
                          "Endereço Principal: " + QStringList{field("ENDERECLI", 40), field("BAIRROCLI", 20),
                                                               field("CIDADECLI", 25), field("ESTADOCLI", 2),
                                                               field("CEPCLI", 9)}
                                                       .join(" - "));
    TmanCONTAEND addresses(CONTACLI.table);
    addresses.LEITURAdosENDERECOS();
    addresses.LISTA_OUTROS_ENDERECOS(print);
    print.LINHA(1).COLUNA(0, "Tel.: " + field("TELEFOCLI", 20) + " Fax: " + field("FAXCLI", 20) +
                                 " Email: " + field("EMAILCLI", 30) + " C.C.: " + field("CODCONTACL", 12) +
                                 " Vendedor: " + customer.text("CODVENCLI"));
    print.LINHA(1).COLUNA(
        0, "Data inclusão: " + TznOBRVCL::DTOC(customer.date("DATAINC")) + " por: " + field("QUEMINC", 10));
    if (!customer.isEmpty("OBSCLI")) print.COLUNA(1, "Obs.: " + field("OBSCLI", 40));
    if (ABREFLAG(flg03BLOQFATCLI) != "N")
        print.CHARSAY(print.COLESQ + 94, "*** BLOQUEADO PARA FATURAMENTO ***");
    print.LINHA(1).COLUNA(0, KTRACO);
}

struct TFRMRELFICHACLIENTE : Report {
    TFRMRELFICHACLIENTE()
        : Report({.routine = "REL_FICHACLIENTE",
                  .title = "FICHA DO CLIENTE",
                  .caption = "Parâmetros para emissão da Ficha do Cliente",
                  .width = kWidth,
                  .explanation = {"   Esta função irá emitir uma ficha para cada cliente selecionado,",
                                  "contendo a sua identificação, os seus dados cadastrais e todas as",
                                  "notas emitidas para ele.",
                                  "   Em seguida serão apresentadas as opções para seleção, por código",
                                  "do cliente ou por período do faturamento, entre outras. As fichas",
                                  "serão apresentadas ao sair da seleção."},
                  .waitMessage = "Aguarde. Imprimindo a Ficha do Cliente...",
                  .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &ESTOQMAT.table << &CONTACLI.table
                                                << &CONTAEND.table << &FATURVEN.table,
                  .right = kRightToCustomers,
                  .repeats = true}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    NumberRange& orders = numbers(rangeOfOrders("NUMEROPED"));
    TextRange& cfops = codes(rangeOfCfops("CODFISPED"), LIVROFIS);
    TextRange& projects = codes(
        {"CODPRJPED", "Código do Projeto", "CÓDIGO DO PROJETO INICIAL MAIOR QUE CÓDIGO FINAL.", "Projeto"},
        CONTAPRJ);

    QMap<QString, Totals> KTBACUMAT;  // quantity and value by product, over all cards of the run

    bool isSelected(const Table& note) const {
        return customers.contains(note.text("CODCLIPED")) && note.text("SITUAPED") == "S" &&
               note.text("EMITENFPED") == "S" && period.contains(note.date("DATCONTPED")) &&
               salesmen.contains(note.text("CODVENPED")) && orders.contains(note.integer("NUMEROPED")) &&
               (note.isEmpty("CODFISPED1") || cfops.contains(note.text("CODFISPED1"))) &&
               projects.contains(note.text("CODPRJPED")) && CONTACLI.seek({note.text("CODCLIPED")});
    }

    // The card has a head of its own, so it begins its pages itself.
    TznPRINT& advance(int lines) {
        oPRINT.INCLINHAsemCABEC(lines);
        if (oPRINT.LINATU > oPRINT.KLIMITEPAG) {
            oPRINT.FAZ_CABECALHO_TEXTO();
            oPRINT.CHARSAY(oPRINT.COLESQ, KTRACO);
            if (oPRINT.KTOTALdePAGINAS == 1) printRegistration(oPRINT);
            for (const QString& line : kHeadings) oPRINT.LINHA(1).COLUNA(0, line);
            oPRINT.INCLINHAsemCABEC(1);
        }
        return oPRINT.LINHA(0);
    }

    void beginCard(const QString& customer) {
        CONTACLI.seekOrNone({customer});
        oPRINT.TITESQ_INICIALIZA("Cliente: " + customer + " - " + IDENTIFICA_NOMEdeFANTASIAdoCLIENTE());
        showSelection(period, cfops, orders, projects, salesmen);
        oPRINT.KTOTALdePAGINAS = 0;
        oPRINT.LINATU = 9999;
    }

    void printItem(const TTKTBPEMSERePRO& item) {
        const bool isService = item.PEM_TIPODOCPEM == "S";
        advance(1)
            .COLUNA(4, isService ? "Ser." : "Mat.")
            .COLUNA(2, item.PEM_CODMATPEM, 14)
            .COLUNA(1, item.PEM_CODTDEPEM, 2)
            .COLUNA(1, item.PEM_CODFISPEM, 5)
            .COLUNA(1, item.PEM_TBDESCRMATSER.value(0), 40);
        for (const QString& line : item.PEM_TBDESCRMATSER.mid(1))
            if (!TznOBRVCL::ISSTRSPACE(line)) advance(1).COLUNA(kDescriptionMargin, line, 40);
        // A unit of more than two letters takes the blanks in front of the quantity.
        const QString unit = item.PEM_CODUNIPEM.trimmed(),
                      quantity = numberInColumn(item.PEM_QTDITEPEM, "@E 999,999.9999").trimmed();
        oPRINT.COLUNA(2, unit + " " + quantity.rightJustified(14 - unit.size()));
        const double price = unitPriceOf(item);
        oPRINT.COLUNA(1, numberInColumn(price, pictureOfUnitPrice(price)).trimmed().rightJustified(11))
            .COLUNA(2, item.PEM_VALITEPEM, kMoneyPicture);
    }

    void printNote(const Table& note) {
        const QString customersNote = note.text("NFDOCLIPED");
        advance(2)
            .COLUNA(0, note.number("NUMEROPED"), "9999999")
            .COLUNA(2, note.number("NUMNFPED"), "999999")
            .COLUNA(1, note.date("DATCONTPED"))
            .COLUNA(2, note.text("CODFISPED1"), 5)
            .COLUNA(3, note.text("CODVENPED"), 11)
            .COLUNA(1, note.number("COMIVENPED"), "@E 99.99")
            .COLUNA(3, note.text("CODCCCPED"), 12)
            .COLUNA(3, note.text("CODTCPPED"), 3)
            .COLUNA(3, customersNote, 13)
            .COLUNA(1, TznOBRVCL::CTOD(customersNote.mid(13)))
            .COLUNA(1, note.text("NUMPCOPED"), 12)
            .COLUNA(2, note.number("VALCONTPED"), kMoneyPicture);
        for (const char* kind : {"M", "S"})
            for (const auto& item : FATURPEM_LEITEMdePEDIDOVENDA(note.integer("NUMEROPED"), kind)) {
                printItem(item);
                if (item.PEM_TIPODOCPEM != "S" && !item.PEM_ISSEMCOBRANCA && isBought(note))
                    KTBACUMAT[item.PEM_CODMATPEM].add(
                        {item.PEM_QTDITEPEM, item.PEM_VALITEPEM - item.PEM_VALDCOMPEM});
            }
    }

    void list() override {
        // Both tables are in the order of their numbers, which stays within a customer.
        SortedRecords notes;
        for (Table* table : {&DMFATURA.TBFATURHPE, &DMFATURA.TBFATURPED})
            forEach(
                *table,
                {within("CODCLIPED", customers), within("DATCONTPED", period), within("NUMEROPED", orders)},
                [&] {
                    if (isSelected(*table)) notes.add(*table, table->text("CODCLIPED"));
                });
        GroupBreaks byCustomer({[this](const QString&, const Totals& totals) {
            advance(2).COLUNA(64, "Total de Notas: " + numberInColumn(totals.count, "99999") +
                                      " - Total faturado (R$): " + numberInColumn(totals[0], kMoneyPicture));
        }});
        if (forEach(notes, [&](const Table& note) {
                if (byCustomer.enter({note.text("CODCLIPED")})) beginCard(note.text("CODCLIPED"));
                printNote(note);
                byCustomer.add({isBought(note) ? soldTotalOf(note) : 0});
            }))
            end(byCustomer);
    }

    void endList() override {
        if (KTBACUMAT.isEmpty()) return;
        oPRINT.LINATU = 9999;
        oPRINT.TITESQ_INICIALIZA("TOTAIS POR PRODUTO ");
        oPRINT.ADDCAB(
            "Código         Produto                                  Unidade      Quantidade      Valor Total");
        oPRINT.ADDCAB(
            "------         -------                                  -------      ----------      -----------");
        for (const auto& [code, sums] : KTBACUMAT.asKeyValueRange()) {
            const bool isKnown = ESTOQMAT.seek({code});
            oPRINT.LINHA(1)
                .COLUNA(0, code, 14)
                .COLUNA(1, isKnown ? ESTOQMAT.table.text("NOMEMAT") : QString(), 40)
                .COLUNA(3, isKnown ? ESTOQMAT.table.text("CODUNIMAT") : QString(), 5);
            printColumns(oPRINT, kProductColumns, sums);
        }
    }
};

}  // namespace

void REL_FICHACLIENTE() {
    TFRMRELFICHACLIENTE().run();
}
