// What the customers with contracts would be billed for in a month, one record for each service.
#include "billing_tables/job_positions.h"
#include "billing_tables/services/contracted_services.h"
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/text_files/file_writer.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/usual_ranges.h"

using fixed::text;

namespace {

const QStringList kExplanation = {"   Esta função irá possibilitar a gravação de um Arquivo com",
                                  "informações sobre os servicos faturados cadastrados para os clientes",
                                  "com cobrança de contrato.",
                                  "   Serão considerados e gravados somente os serviços cadastrados e",
                                  "ativos para a empresa em processamento. Serviços faturados para",
                                  "outras empresas não serão considerados nesta gravação.",
                                  "   O Arquivo gerado possui um LayOut próprio, em formato texto podendo",
                                  "ser utilizado em opções de controle e documentação do instante da",
                                  "gravação. Veja no Manual do sistema a definição desse layout."};

struct TFRMAEXGRAVASERVICOS : SelectionForm {
    TFRMAEXGRAVASERVICOS() : SelectionForm("Gravação dos Serviços dos Clientes") { setMandatory(month); }

    TZNGETMES& month = remembered(single("TXTMESREFERENCIA", "Mês de Referência", *new TZNGETMES),
                                  "GRAVACAOSERVICOS", "MESREFGRAVA");
    TextRange& customers = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);

    bool checkSelection() override {
        return TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, month.ASSTRING(), tpinfOBRIGATORIO) ||
               refuse(month, KMENS_GERAL);
    }
};

fixed::Record serviceRecord(const Table& customer, const Table& service, double total) {
    return {text("Área", 10, customer.text("CODARECLI")),
            text("Cliente", 10, customer.text("CODIGOCLI")),
            text("Grupo", 10, customer.text("GRUPOCLI")),
            text("Razão social", 40, customer.text("RAZSOCCLI")),
            text("Cargo", 10, service.text("CODCARSER")),
            text("Nome do cargo", 40, FATURCAR.PESQNOME(service.text("CODCARSER"), sdaSEM_CODIGO)),
            text("Vencimento", 2, service.text("DIAVECTO")),
            text("Quantidade", 7, TRANSF(service.number("QTDITESER"), "@E 999.999")),
            text("Dias", 7, TRANSF(service.number("DIASCON"), "@E 999.999")),
            text("Horas", 10, TRANSF(service.number("HORASCON"), "@E 999.999999")),
            text("Custo unitário", 13, TRANSF(service.number("CUSUNICON"), "@E 999999.999999")),
            text("Total", 15, TRANSF(total, "@E 999999999999.99"))};
}

class ContractedServicesRun {
  public:
    void AEX_MESMOGRAVASERVICOS();

  private:
    void takeAll();
    void take(const Table& customer);
    QString writeFile() const;
    void printTotals();

    TznPRINT oPRINT;
    TFRMAEXGRAVASERVICOS m_form;
    TaexGRAVAEXTERNO oGRAEXT{174, tamREGFIXO};
    int m_withoutContract = 0, m_inactive = 0, m_notSelected = 0, m_taken = 0;
    double KTOTGERALSERVICO = 0;
};

void ContractedServicesRun::take(const Table& customer) {
    const QString code = customer.text("CODIGOCLI"), month = m_form.month.ASSTRING();
    int& count = ABREFLAG(flg06PERCONCLI) == "N"      ? m_withoutContract
                 : customer.text("SITUATICLI") == "N" ? m_inactive
                 : m_form.customers.contains(code)    ? m_taken
                                                      : m_notSelected;
    ++count;
    if (&count != &m_taken) return;
    Table& service = CONTASER.table;
    for (bool found = seekByKey(service, {code}); found && service.text("CODCLICON") == code;
         found = service.next()) {
        if (!SELECIONA_SERVICOparaFATURAMENTO({.month = month})) continue;
        const double total = cents(costInReais(month));
        oGRAEXT.INCLUI_REG(serviceRecord(customer, service, total));
        KTOTGERALSERVICO = cents(KTOTGERALSERVICO + total);
    }
}

// Returns what the report says of it.
QString ContractedServicesRun::writeFile() const {
    if (oGRAEXT.KTOTALdeREGISTROS_GRAVADOS() == 0)
        return "Atenção: Não foram encontrados serviços disponíveis para gravação.";
    const QString path = GERA_NOMEARQSAIDA({.folder = "SERVICOS",
                                            .name = "Empresa_" + znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO,
                                            .start = m_form.month.ASSTRING()});
    return (oGRAEXT.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO) ? "Nome do arquivo: "
                                                                  : "Arquivo NÃO gravado: ") +
           path;
}

void ContractedServicesRun::printTotals() {
    const int skipped = m_withoutContract + m_inactive + m_notSelected;
    printClosingLines(oPRINT,
                      {counted("Total de Clientes pesquisados: ", skipped + m_taken), "",
                       counted("Clientes Não Considerados....: ", skipped),
                       counted("   - Clientes Inativos.......: ", m_inactive),
                       counted("   - Sem Cobrança de contrato: ", m_withoutContract),
                       counted("   - Não Selecionados........: ", m_notSelected), "",
                       counted("Clientes Considerados........: ", m_taken),
                       counted("Registros Serviços gravados..: ", oGRAEXT.KTOTALdeREGISTROS_GRAVADOS()),
                       "Valor Serviços gravados......: " + moneyInColumn(KTOTGERALSERVICO)});
}

void ContractedServicesRun::AEX_MESMOGRAVASERVICOS() {
    REGISTRA("AEX_MESMOGRAVASERVICOS");
    oPRINT.run(
        {.title = "MAPA DE FATURAMENTO - SERVIÇOS DOS CLIENTES", .width = 129, .explanation = kExplanation},
        [this] {
            if (!m_form.exec()) return false;
            takeAll();
            oPRINT.LINHA(4).COLUNA(
                0, oPRINT.wasStopped() ? "Arquivo NÃO gravado: a pesquisa foi interrompida." : writeFile());
            printTotals();
            return true;
        });
}

void ContractedServicesRun::takeAll() {
    Table& customers = CONTACLI.table;
    oPRINT.oindauxCRIACAO.CRIACAO_INDICE(customers, "CODARECLI+GRUPOCLI+CODIGOCLI");
    oPRINT.IMPINICIALIZA(int(customers.recordCount()),
                         "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(customers) + "...");
    oPRINT.TITESQ_MONTA_GERAL("Mês Referência", m_form.month.ASSTRING());
    m_form.customers.addTo(oPRINT);
    for (bool found = customers.first(); found && !oPRINT.INTERROMPE_EMISSAO(); found = customers.next())
        take(customers);
}

}  // namespace

void AEX_GRAVASERVICOS() {
    REGISTRA("=1=>AEX_GRAVASERVICOS");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS)) return;
    const OpenTables tables(
        CONTASER.table,
        CONTASER.relatedTables + Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &FATURCAR.table});
    if (tables) ContractedServicesRun().AEX_MESMOGRAVASERVICOS();
}
