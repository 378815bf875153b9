// One file for the costing system HiperCusto, on the subject that the user chooses.
#include "fiscal_files/exports/costing_lines.h"
#include "fiscal_files/exports/covering_letter.h"
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/exports/note_selection.h"
#include "fiscal_files/text_files/file_writer.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/net/mail_settings.h"
#include "framework/reports/report.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/file_names.h"
#include "framework/text/conversions.h"
#include "orders/order_scan.h"
#include "orders/order_tables.h"
#include "orders/record/order_stages.h"
#include "orders/usual_ranges.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/product_codes.h"

namespace {

constexpr const char* kSection = "GRAVAHIPERCUSTO";

enum CostingSubject { Customers, Sales, RawMaterials, SemiFinished, Finished };
constexpr struct {
    const char* file;
    QStringList (*lineOf)(const Table&);
} kSubjects[] = {{"HC_CLIENTES", costingLineOfCustomer},
                 {"HC_VENDAS", nullptr},
                 {"HC_MPRIMA", costingLineOfRawMaterial},
                 {"HC_PSEMI", costingLineOfSemiFinished},
                 {"HC_PACABADO", costingLineOfFinished}};

class TFRMAEXGRAVAHIPERCUSTO : public SelectionForm {
  public:
    TFRMAEXGRAVAHIPERCUSTO() : SelectionForm("Gravação de de Integração com HiperCusto") {
        // They stand on tabs.
        for (const RangeField* range : QList<RangeField*>{&included, &issued, &products, &groups, &types})
            leaveOut(*range);
        leaveOut(subject);
        remembered(issued.first, kSection, "DTEMITITINI");
        remembered(issued.last, kSection, "DTEMITITFIN");
        remembered(TXTPERDESDUPLICATA, kSection, "PERCDESCONTO");
        remembered(TXTPERCPIS, kSection, "PERCPIS");
        remembered(TXTPRAZOMEDIO, kSection, "PRAZOMEDIOFAT");
    }

    CostingTerms terms() const {
        return {TXTPRAZOMEDIO.ASINTEGER(), TXTPERCPIS.ASFLOAT(), TXTPERDESDUPLICATA.ASFLOAT()};
    }

    RadioGroup& subject = choice("RADARQUIVOaserGRAVADO", "Arquivo a ser gravado",
                                 {"Cadastro de Clientes", "Histórico de Vendas", "Cadastro de Matéria Prima",
                                  "Cadastro de Produto Semi-acabado", "Cadastro de Produto Acabado"},
                                 -1);
    RecipientOfFile recipient{adopt(*new LineEdit(60), "TXTEMAILREMESSA"), kSection, "EMAILEMPRESA"};
    DateRange& included =
        dates({"DATAINC", "Data da inclusão", "DATA DA INCLUSÃO DO CLIENTE INICIAL MAIOR QUE DATA FINAL."});
    DateRange& issued = dates(rangeOfIssueDays({}));
    TextRange& products = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    TextRange& groups =
        codes({"GRUPOMAT", "Grupo do Produto", "CÓDIGO DO GRUPO INICIAL MAIOR QUE CÓDIGO FINAL."}, ESTOQGRU);
    TextRange& types =
        codes({"CODTMAMAT", "Tipo do Produto", "TIPO DO PRODUTO INICIAL MAIOR QUE CÓDIGO FINAL."}, ESTOQTMA);

  private:
    static Panel addTab(Panel page, const QString& title, const QList<CostingSubject>& subjects,
                        const QList<RangeField*>& ranges) {
        Panel tab = page.tab(title);
        for (const CostingSubject file : subjects)
            tab.add(*new QLabel(QString("Nome do arquivo : %1ddmmaa.TXT").arg(kSubjects[file].file)));
        tab.headings("", "Inicial", "Final");
        for (const RangeField* range : ranges) tab.cells(range->texts.caption, range->first, range->last);
        return tab;
    }

    void layOutRest(Panel page) override {
        Panel general = page.tab("Geral");
        general.add(subject);
        general.group("E-mail para a remessa do arquivo gerado").add(recipient.field);
        addTab(page, "Clientes", {Customers}, {&included});
        Panel sales = addTab(page, "Vendas", {Sales}, {&issued});
        sales.cells("% desconto de duplicata", TXTPERDESDUPLICATA);
        sales.cells("% PIS+ Cofins+ Csll", TXTPERCPIS);
        sales.cells("Prazo médio faturamento", TXTPRAZOMEDIO, "Em dias");
        addTab(page, "Produtos", {Finished, RawMaterials, SemiFinished}, {&products, &groups, &types});
    }

    bool confirm() override {
        REGISTRA("HCUSTO_MANUT_KMENS");
        if (subject.index() < 0)
            return refuse(subject, "NÃO FOI DEFINIDO QUAL O ARQUIVO DA INTEGRAÇÃO DEVERÁ SER GRAVADO.");
        if (!VALIDA_CAMPOdeEMAIL(recipient.address(), tpinfOPCIONAL))
            return refuse(recipient.field, KMENS_GERAL);
        if (!SelectionForm::confirm()) return false;
        recipient.remember();
        return true;
    }

    CONTROL(TZNGETFLOAT, TXTPERDESDUPLICATA, 3, 2);
    CONTROL(TZNGETFLOAT, TXTPERCPIS, 3, 2);
    CONTROL(TZNGETINTEGER, TXTPRAZOMEDIO, 4);
};

// Those that gather the lines of a subject return the summary's counts.
class CostingRun {
  public:
    void AEX_MESMOGRAVAHIPERCUSTO();

  private:
    void add(const QStringList& fields);
    int addRecords(Table& table, const std::function<bool()>& isTaken);
    QStringList GRAVACAO_CLIENTES();
    QStringList GRAVACAO_PRODUTOS();
    QStringList GRAVACAO_VENDAS();
    void ENVIA_EMAIL(const QString& path) const;
    int written() const { return oGRAEXT.KTOTALdeREGISTROS_GRAVADOS(); }

    TFRMAEXGRAVAHIPERCUSTO m_form;
    TaexGRAVAEXTERNO oGRAEXT{600, tamREGVARIAVEL};
};

void CostingRun::add(const QStringList& fields) {
    oGRAEXT.INICIALIZA_REG(commaSeparated(fields));
    oGRAEXT.INCLUI_REG(-1);
}

// Returns how many were read.
int CostingRun::addRecords(Table& table, const std::function<bool()>& isTaken) {
    int read = 0;
    visitRecords(table, "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(table) + "...", [&] {
        ++read;
        if (isTaken()) add(kSubjects[m_form.subject.index()].lineOf(table));
    });
    return read;
}

QStringList CostingRun::GRAVACAO_CLIENTES() {
    Table& customer = CONTACLI.table;
    const int read = addRecords(customer, [&] { return m_form.included.contains(customer.date("DATAINC")); });
    return {counted("Total de Clientes pesquisados: ", read),
            counted("   - Fora do período: ", read - written()),
            counted("   - Clientes gravados: ", written())};
}

QStringList CostingRun::GRAVACAO_PRODUTOS() {
    Table& product = ESTOQMAT.table;
    const int read = addRecords(product, [&] {
        return m_form.products.contains(product.text("CODIGOMAT")) &&
               m_form.groups.contains(product.text("GRUPOMAT")) &&
               m_form.types.contains(product.text("CODTMAMAT"));
    });
    return {counted("Total de Produtos pesquisados: ", read),
            counted("   - Produtos Nao selecionados: ", read - written()),
            counted("   - Produtos gravados: ", written())};
}

QStringList CostingRun::GRAVACAO_VENDAS() {
    OrdersOfPeriod orders(m_form.issued.from, within("DATCONTPED", m_form.issued));
    int leftAside = 0, selected = 0;
    const bool isRead = forEachOrder(orders, [&](Table& order) {
        if (!OrderStage::of(order).isIssuedNote()) return;
        // Purchases, returns and loans are notes, too, but no sales.
        if (orders.NAOeBASEFATURAMENTO() || !CONTACLI.seek({order.text("CODCLIPED")})) {
            ++leftAside;
        } else {
            ++selected;
            for (const QStringList& line :
                 costingLinesOfSale(loadCurrentOrder(order), CONTACLI.table, m_form.terms()))
                add(line);
        }
    });
    if (!isRead) return {};
    return {counted("Total de Pedidos Pesquisados: ", orders.all()),
            counted("   - Pedidos Não emitidos: ", orders.all(std::not_fn(&OrderStage::isIssuedNote))),
            counted("   - Fora do periodo solicitado: ", orders.ofOtherDays(&OrderStage::isIssuedNote)),
            counted("   - Pedidos desprezados: ", leftAside),
            counted("Total de Pedidos Selecionados: ", selected),
            counted("Produtos gravados: ", written())};
}

void CostingRun::ENVIA_EMAIL(const QString& path) const {
    sendCoveringLetter({.address = m_form.recipient.address(),
                        .subject = "Remessa de Arquivo da Integração",
                        .file = path,
                        .addressee = "Consultoria de Custos",
                        .attention = "A/c do HiperCusto",
                        .reference = "Arquivo da Integração com HiperCusto",
                        .text = {"         Segue em anexo o arquivo gerado pelo Sistema de Faturamento",
                                 "conforme os parâmetros informados pelo usuário, para integração",
                                 "com o Sistema HiperCusto."}});
}

bool isWanted() {
    return SIM_NAO(
        "   Esta função irá possibilitar a gravação de um Arquivo com\r\n"
        "informações disponíveis no Sistema Zuno, para integração com o,\r\n"
        "Sistema de cálculo do custo e formação de preços HiperCusto.\r\n"
        "   Para esta gravação poderão ser fornecidos parâmetros de\r\n"
        "seleção como data da emissão das Notas fiscais, código do produto,\r\n"
        "data da inclusão, etc...\r\n"
        "   Para cada assunto tratado pelo HiperCusto será gerado um arquivo\r\n"
        "específico, conforme layout que está definido no Manual do Sistema.\r\n"
        "Cada arquivo tem um nome próprio apresentado na tela de parâmetros\r\nem seguida.",
        "N_Confirma Gravação de Integração com HiperCusto ?");
}

void CostingRun::AEX_MESMOGRAVAHIPERCUSTO() {
    REGISTRA("AEX_MESMOGRAVAHIPERCUSTO");
    if (!isWanted() || !m_form.exec()) return;
    const int subject = m_form.subject.index();
    QStringList summary = subject == Customers ? GRAVACAO_CLIENTES()
                          : subject == Sales   ? GRAVACAO_VENDAS()
                                               : GRAVACAO_PRODUTOS();
    if (summary.isEmpty()) return;  // stopped
    if (written() == 0) {
        summary << ""
                << "Atenção: Não foram encontrados registros "
                << "disponíveis com os parâmetros solicitados.";
    } else {
        const QString path =
            ARQUIVO_AJUSTEdoNOMEcomCURINGA(files::absolutePath(kSubjects[subject].file + QString("DDMMAA")));
        if (!oGRAEXT.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO)) return;
        summary << "Arquivo: " + path;
        if (!m_form.recipient.address().isEmpty()) ENVIA_EMAIL(path);
    }
    TznOBRVCL::MENSAGEM(summary.join("\r\n"), written() == 0 ? somERRO : somSUCESSO,
                        "Gravação de Integração com HiperCusto concluída.");
}

}  // namespace

void AEX_GRAVAHIPERCUSTO() {
    REGISTRA("=1=>AEX_GRAVAHIPERCUSTO");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS)) return;
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
    if (tables) CostingRun().AEX_MESMOGRAVAHIPERCUSTO();
}
