// The items of the orders against their products, and against those of the fiscal books.
#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/month_book.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/record/orders_of_note.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/ncm.h"
#include "products/stock/stock_changes.h"
#include "upgrades/check_ups/check_report.h"
#include "upgrades/check_ups/checks.h"

namespace {

Table& items = DMFATURA.TBFATURPEM;
Table& documents = DMLIVROS.TBLIVRODOC;

bool isItemFilled() {
    return std::ranges::none_of(std::array{"CSTICMPEM", "CLASFISPEM", "CODUNIPEM", "CODNCMPEM"},
                                [](const char* column) { return items.isEmpty(column); });
}

// From the current product; whether anything was written.
bool completeItem() {
    ColumnValues missing;
    const auto valueOf = [&](const char* column, const QString& proposed) {
        if (!items.isEmpty(column)) return items.text(column);
        if (!proposed.isEmpty()) missing.append({column, proposed});
        return proposed;
    };
    valueOf("CODUNIPEM", ESTOQMAT.table.text("CODUNIMAT"));
    const QString classification = valueOf("CLASFISPEM", ESTOQMAT.table.text("CLASFISMAT"));
    if (ESTOQCLF.seek({classification})) valueOf("CODNCMPEM", ESTOQCLF.table.text("CODNCMCLF"));
    return !missing.isEmpty() && writeColumns(items, missing);
}

void listItem(TznPRINT& print, const QString& message) {
    print.LINHA(1)
        .COLUNA(0, items.number("NUMPEDPEM"), "9999999")
        .COLUNA(2, items.text("TIPODOCPEM"), 1)
        .COLUNA(4, items.text("CODMATPEM"), 14)
        .COLUNA(2, items.text("CLASFISPEM").leftJustified(2) + "/")
        .COLUNA(0, items.text("CODNCMPEM"), 12)
        .COLUNA(2, items.text("CODUNIPEM"), 2)
        .COLUNA(2, items.text("CSTICMPEM"), 3)
        .COLUNA(2, message);
}

// Of the current document; 0 when there is none.
int orderOfDocument() {
    const int note = documents.text("NUMNOTADOC").trimmed().toInt();
    if (note == 0) return 0;
    const auto isOfItsDay = [](const Cursor& order) {
        return order.date("DATCONTPED") == documents.date("DATCONTDOC");
    };
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE})
        if (const QList<int> orders = ordersOfNote(table, note, isOfItsDay); !orders.isEmpty())
            return orders.first();
    return 0;
}

// Into the products of the current document; whether any was different.
bool copyImportValues(int order) {
    static constexpr std::pair<const char*, const char*> columns[] = {{"VALBASIMPR", "VALBASIMPM"},
                                                                      {"VALIMPIMPR", "VALIMPIMPM"},
                                                                      {"VALIOFIMPR", "VALIOFIMPM"},
                                                                      {"VALSISCOMR", "VALSISCOMM"}};
    Table& booked = DMLIVROS.TBLIVROMER;
    const auto keyOf = [](const Table& table, const char* number) {
        return QVariantList{table.text(number), table.text("DATACLAS")};
    };
    const QVariantList key = keyOf(documents, "NUMNOTADOC");
    bool isCorrected = false;
    for (bool found = booked.seek(key + QVariantList{"M"});
         found && keyOf(booked, "NUMNOTAMER") == key && booked.text("TIPODOCMER") == "M";
         found = booked.next()) {
        if (!seekByKey(items, {order, "M", booked.text("CODMATMER")})) continue;
        ColumnValues different;
        for (const auto& [inBook, inOrder] : columns)
            if (booked.number(inBook) != items.number(inOrder))
                different.append({inBook, items.number(inOrder)});
        isCorrected |= !different.isEmpty() && writeColumns(booked, different);
    }
    return isCorrected;
}

class ImportValuesCheck : CheckReport {
  public:
    void run();

  private:
    bool checkMonth(int month);
    void checkDocument();
    void printTotals();

    DocumentsOfCompany m_own;
    int m_read = 0, m_otherOrigin = 0, m_noImport = 0, m_withoutOrder = 0, m_right = 0, m_corrected = 0;
};

void ImportValuesCheck::checkDocument() {
    if (ABREFLAG(flg04ORIGEMDOC) != "F" || !m_own.has(documents)) return void(++m_otherOrigin);
    if (!IDENTIFICAseCFOPdeIMPORTACAO(documents.text("CODFISDOC"))) return void(++m_noImport);
    const int order = orderOfDocument();
    if (order == 0) return void(++m_withoutOrder);
    if (!copyImportValues(order)) return void(++m_right);
    ++m_corrected;
    CKP_AEXLISTA_MENSAGEM("Corrigido - Documento: " + documents.text("NUMNOTADOC") + " - " +
                          TznOBRVCL::DTOC(documents.date("DATCONTDOC")) +
                          " - Pedido: " + QString::number(order));
}

bool ImportValuesCheck::checkMonth(int month) {
    const TabrfecLIVRODOC book(month, msgSEM_MENSAGEM, OpenMode::Exclusive);
    if (!book) {
        CKP_AEXLISTA_MENSAGEM(KMENS_GERAL);
        return false;
    }
    CKP_AEXLISTA_MENSAGEM(QString("- Pesquisando os documentos fiscais %1: %2")
                              .arg(documents.fileName())
                              .arg(documents.count()));
    m_read += forEachTitled(documents,
                            QString("Aguarde. Pesquisando os documentos fiscais do mês %1...").arg(month),
                            [this] { checkDocument(); });
    return true;
}

void ImportValuesCheck::printTotals() {
    beginTotals(ideempIDENTIFICA_EMPRESA_PARCIAL);
    total(2, "Total de Documentos pesquisados..........: ", m_read);
    total(2, "Documentos Não Considerados..............: ",
          m_otherOrigin + m_noImport + m_withoutOrder + m_right);
    total(1, "   - Documentos de outra origem..........: ", m_otherOrigin, " [não são do faturamento]");
    total(1, "   - Documentos diferentes de Importação.: ", m_noImport);
    total(1, "   - Documentos Sem Pedido de Venda......: ", m_withoutOrder);
    total(1, "   - Documentos Não Corrigidos...........: ", m_right, " [já estavam corretos]");
    total(2, "Total de Documentos Corrigidos...........: ", m_corrected, " [listados no relatório]");
}

void ImportValuesCheck::run() {
    const Printout printout{
        .title = "VERIFICAÇÃO DOS PRODUTOS x CADASTRO DO PEDIDO DE VENDAS",
        .width = 100,
        .explanation = {"   Serão considerados somente os documentos gerados pelo faturamento na emissão",
                        "da nota, e somente as notas de entrada de importação, CFOPs 3.xxx. Os valores",
                        "abaixo serão copiados do Pedido de Venda para os produtos do documento:",
                        "   - Base de Cálculo do Imposto de Importação.",
                        "   - Valor do Imposto de Importação.", "   - Valor do IOF de Importação.",
                        "   - Valor do Siscomex de Importação."}};
    CheckReport::run(printout, [this] {
        bool isAvailable = true;
        for (int month = 1; month <= 12 && isAvailable && !oPRINT.wasStopped(); ++month)
            isAvailable = checkMonth(month);
        if (isAvailable) printTotals();
        return true;
    });
}

}  // namespace

void VALIDA_FATURPEM() {
    REGISTRA("VALIDA_FATURPEM");
    const OpenTables tables(items, {&ESTOQCLF.table, &ESTOQMAT.table});
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "VALIDAÇÃO DO ARQUIVO DE PRODUTOS/SERVIÇOS",
        .width = 91,
        .explanation = {"   Os campos obrigatórios dos itens serão verificados e, quando não estiverem",
                        "preenchidos, serão obtidos do Cadastro de Produtos:",
                        "   - Classificação fiscal/NCM", "   - Unidade do produto", "   - CST do ICMS"}};
    report.run(printout, [&] {
        TznPRINT& print = report.oPRINT;
        print.ADDCAB(" Pedido Tipo  Codigo Produto  Clas.Fiscal/NCM  Un. Sit. Ocorrência");
        print.ADDCAB(" ------ ----  --------------  ---------------  --  ---  ----------");
        int services = 0, unknown = 0, right = 0, changed = 0, incomplete = 0;
        const int read = report.forEach(items, "Validando o", [&] {
            const QString kind = items.text("TIPODOCPEM");
            if (kind == "S" || kind == "R") return void(++services);
            if (!ESTOQMAT.seek({items.text("CODMATPEM")})) {
                ++unknown;
                return listItem(print, "Produto não localizado no Cadastro");
            }
            // The products of quotes have no fiscal fields.
            if (kind == "C" || (isItemFilled() && items.text("CSTICMPEM").size() == 3)) return void(++right);
            const bool isWritten = completeItem();
            ++(isItemFilled() ? changed : incomplete);
            if (!isItemFilled())
                listItem(print, "Cadastro de Produto incompleto");
            else if (isWritten)
                listItem(print, "Completado pelo Cadastro");
        });
        report.beginTotals();
        report.total(3, "Produtos/Serviços Pesquisados.........: ", read);
        report.total(1, "Produtos/Serviços Nao considerados....: ", services + unknown + right);
        report.total(1, "   - Somente serviços.................: ", services);
        report.total(1, "   - Produto não localizado...........: ", unknown);
        report.total(1, "   - Já está correto..................: ", right);
        report.total(1, "Produtos/Serviços considerados........: ", changed + incomplete);
        report.total(1, "   - Com alteração....................: ", changed);
        report.total(1, "   - Cadastro do Produto incompleto...: ", incomplete);
        return true;
    });
}

void VERIFICA_PRODUTOS_FATURAMENTO() {
    REGISTRA("VERIFICA_PRODUTOS_FATURAMENTO");
    const OpenTables tables(items, {&LIVROFIS.table, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE});
    if (tables) ImportValuesCheck().run();
}
