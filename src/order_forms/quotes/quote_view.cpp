// The window that shows all that is stored of a quote.
#include "billing_tables/carriers.h"
#include "company/tax_data.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/report_totals.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/record_view.h"
#include "order_forms/quotes/quote_query.h"
#include "orders/order_codes.h"
#include "orders/quotes/quote_codes.h"
#include "orders/quotes/quote_store.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"

using namespace TznADM;

namespace {

using Line = TTKTBPEMSERePRO;
using Words = QHash<QString, QString>;

QString deliveryState(const QString& situation, const Line& line) {
    static const Words undelivered = {{"A", "Em aberto"},
                                      {"B", "Não aprovada"},
                                      {"P", "Em Produção"},
                                      {"D", "Em Produção e Faturamento"},
                                      {"N", "Já Cancealda"}};
    if (situation != "F" && situation != "C") return undelivered.value(situation, "Não Identificado");
    if (line.CTV_VITEENTPEM == 0) return "Não Faturado";
    return FLOAT_ROUND(line.CTV_QTDENTPEM - line.PEM_QTDITEPEM, 4) == 0 ? "Integralmente" : "Com divergência";
}

QStringList productRows(const StoredQuote& quote) {
    const auto money = [](double value) { return " " + numberInColumn(value, "@E 9999,999.99"); };
    const auto figures = [&](const QString& what, double quantity, double price, double value) {
        return SIS_LEFTF(what, 14) + numberInColumn(quantity, "@E 999999.9999") + money(price) + money(value);
    };
    QStringList rows;
    for (const Line& line : quote.KTBCTVPRODUTOS) {
        rows << figures(line.PEM_CODMATPEM, line.PEM_QTDITEPEM, line.PEM_CUSUNIPEM, line.PEM_VALITEPEM) +
                    money(line.PEM_VALDCOMPEM) + "  " + numberInColumn(line.CTV_DESMAXCTV, "@E 99.99") +
                    "  " + SIS_LEFTF(line.PEM_CODFISPEM, 15) + " <== Cotado"
             << figures("Já entregue:", line.CTV_QTDENTPEM, line.CTV_VUNIENTPEM, line.CTV_VITEENTPEM) +
                    SPACE(36) + " <== " + deliveryState(quote.SITUACTV, line);
        if (!quote.NUMPCOCTV.isEmpty() || !line.PEM_NUMPCOPEM.isEmpty() || line.PEM_ITEMPCOPEM != 0)
            rows << "Pedido de Compra: " + line.PEM_NUMPCOPEM +
                        " - Ítem: " + numberInColumn(line.PEM_ITEMPCOPEM, "@T 999,999");
        for (const QString& text : line.CTV_TBDESCRMATSER) rows << SPACE(3) + text;
        rows << QString();
    }
    return rows.isEmpty() ? QStringList{"NÃO EXISTEM PRODUTOS CADASTRADOS PARA ESTA COTAÇÃO DE VENDA."}
                          : rows;
}

QStringList serviceRows(const StoredQuote& quote) {
    QStringList rows;
    for (const Line& line : quote.KTBCTVSERVICOS) {
        rows << PREPARA_NUMEROdoITEM(line.PEM_CODMATPEM) + " " +
                    SIS_LEFTF(line.CTV_TBDESCRMATSER.value(0), 40) +
                    numberInColumn(line.PEM_QTDITEPEM, "@E 9999.9999") + " " +
                    numberInColumn(line.PEM_CUSUNIPEM, "@E 999,999,999.9999") + " " +
                    moneyInColumn(line.PEM_VALITEPEM);
        for (const QString& text : line.CTV_TBDESCRMATSER.mid(1)) rows << SPACE(5) + text;
        rows << QString();
    }
    return rows.isEmpty() ? QStringList{"NÃO EXISTEM SERVIÇOS CADASTRADOS PARA ESTA COTAÇÃO DE VENDA."}
                          : rows;
}

class TFRMFATURCTVMOSTRA : public RecordView {
  public:
    explicit TFRMFATURCTVMOSTRA(const Table& quotes) : RecordView(quotes), m_quote(loadQuote(quotes)) {
        setWindowTitle(APRESENTAaCHAVEdoREGISTRO_CONSULTADO(QString::number(m_quote.NUMCOTCTV)));
        body().row("Situação da cotação", label("SITUACTV", TRSITUACTV.textOf(m_quote.SITUACTV),
                                                SITUACTV_QUALCOLOR(m_quote.SITUACTV)));
        addGeneral(body().tab("Geral"));
        PREPARA_DADOSdosPRODUTOS(body().tab("Produtos"));
        PREPARA_DADOSdosSERVICOS(body().tab("Serviços"));
        addConditions(body().tab("Condições"));
        addBilling(body().tab("Faturamento"));
        addVolumes(body().tab("Volumes"));
        Panel remarks = body().tab("Observações");
        remarks.group("Observações (emitida na cotação e na ordem de produção)")
            .add(lines("OBSCTVEMPRESA", {m_quote.KTBOBSCTVEMPRESA.join("").trimmed()}));
        remarks.group("Observações de interesse do Fisco").add(lines("OBSCTVFISCO", m_quote.KTBOBSCTVFISCO));
        addSituation(body().tab("Situação"));
        addReceivables(body().tab("a Receber"));
    }

  private:
    QWidget& named(const char* column, const Register& codes) {
        return shown(column, codes.PESQNOME(m_record.text(column)), 40);
    }
    QWidget& moment(const char* day, const char* time, const char* user) {
        return shown(
            day,
            OBR_DATAALT(m_record.date(day), m_record.text(time), m_record.text(user), deftamTAMANHO_VARIAVEL),
            32);
    }
    QWidget& inWords(const char* name, const QString& code, const Words& words) {
        return shown(name, words.value(code, "Código Inválido"));
    }

    void addGeneral(Panel page) {
        page.row("No. da Cotação", value("NUMCOTCTV"), "Data", value("DATSOLCTV"), "Hora", value("HORSOLCTV"),
                 "Turno de Produção", value("TURNOPRCTV"), "Registro", recordPlace());
        page.row("Cliente", named("CODCLICTV", CONTACLI));
        page.row("Vendedor", named("CODVENCTV", FATURVEN));
        page.row("Solicitante", value("NOMSOLCTV"));
        page.row("Telefone", value("TELEFOCTV"), "Fax", value("FAXCTV"));
        auto [left, right] = page.columns<2>();
        Panel totals = left.group("Valores");
        constexpr std::pair<const char*, const char*> amounts[] = {
            {"Produtos", "VALMATCTV"}, {"Serviço", "VALSERCTV"}, {"Frete", "VALFRECTV"},
            {"Seguro", "VALSEGCTV"},   {"Outras", "VALOUTCTV"},  {"Total da cotação", "TOTALCTV"}};
        for (const auto& [caption, column] : amounts) totals.row(caption, amount(column));
        Panel story = right.group("Cadastro");
        story.row("Cotação de:", decoded("CONTEUDCTV", ADM_TRCONTEUDxxx, trgerCODIGOtoTEXTO));
        story.row("Origem:",
                  inWords("ORIGEMCTV", m_quote.ORIGEMCTV,
                          {{"D", "Digitação"}, {"P", "Cotação Duplicada"}, {"", "Não disponível"}}));
        const QString printed = m_record.text("JAEMITCTV");
        story.row("Já Emitiu a Cotação de Venda ?",
                  shown("JAEMITCTV",
                        printed.isEmpty() ? "" : TRSIMNAO(printed, sdaCOM_CODIGO, trsnNAOASSUMENADA), 7));
        story.row("Gerou Pedido para Faturamento ?", inWords("GERPEDCTV", ABREFLAG(m_record, flg01GERPEDCTV),
                                                             {{"S", "Pedido Já Gerado"},
                                                              {"L", "Estourou No. Linhas"},
                                                              {"B", "opção de Baixa"},
                                                              {"", "---"}}));
        story.row("Em manutencao:", shown("SITMANTCTV", ABREFLAG(m_record, flg04a13SITMANTCTV), 10));
        story.row("Incluido em - Hora - por:", moment("DATAINC", "HORAINCCTV", "QUEMINC"));
        story.row("Alterado em - Hora - por:", moment("DATAALT", "HORAALTCTV", "QUEMALT"));
    }

    void addRows(Panel page, const char* name, const QString& heading, const QStringList& rows) {
        ListBox& list = adopt(*new ListBox(116, 12), name);
        list.setLines(QStringList{heading} + rows);
        QFont bold = list.font();
        bold.setBold(true);
        list.item(0)->setFont(bold);
        page.add(list);
    }

    void PREPARA_DADOSdosPRODUTOS(Panel page) {
        addRows(page, "LBXPRODUTOS",
                "Produto              Qtde  C.Unitário       Total    Desconto  %Max.  CFOP produto",
                productRows(m_quote));
        page.row(
            "Cotação Faz Reserva dos Produtos ? ",
            shown("FAZRESCTV", TRSIMNAO(ABREFLAG(m_record, flg02FAZRESCTV), sdaCOM_CODIGO, trsnASSUME_NAO)));
    }

    void PREPARA_DADOSdosSERVICOS(Panel page) {
        addRows(page, "LBXSERVICOS",
                "Código Descrição do Serviço                       Qtde   Custo unitário    Valor Total",
                serviceRows(m_quote));
        page.row("Código do Serviço", value("CODSERCTV"), "Município Prestação", value("MUNPRECTV"),
                 decoded("TIPOSERCTV", ADM_TRTIPOSERxxx, trtiposerCODIGOZUNOtoTEXTO));
        page.row("Aliquota do ISS", rate("ALIQISSCTV"), "Aliquota do IRRF", rate("ALIQIRFCTV"));
    }

    void addConditions(Panel page) {
        page.row("Validade", value("DATVALCTV"), "Data da Saida", value("DSAIMERCTV"));
        page.row("Prazo de Entrega", value("DATPRACTV"), shown("OBSPRACTV", m_quote.OBSPRACTV, 40));
        Panel payment = page.group("Condição de Pagamento");
        payment.row("Código", named("CODTCPCTV", FATURTCP));
        payment.row("Observação", shown("OBSPAGCTV", m_quote.OBSPAGCTV, 40));
        payment.row("Data Base", value("DBASFATCTV"));
        payment.row("Forma de Pagamento",
                    decoded("FORMAPGCTV", TRINFOPAGxxx, trinfopagCODIGOZUNOtoTEXTOCOMPLETO));
        payment.row("Meio de Pagamento",
                    decoded("INFPAGCTV", TRMEIOPAGxxx, trmeiopagCODIGOZUNOtoTEXTOCOMPLETO));
    }

    void addBilling(Panel page) {
        page.row("% desconto", amount("PERDESCTV", "@E 999.9999"), "Valor do desconto", amount("VALDESCCTV"));
        page.row("No. pedido Compra", value("NUMPCOCTV"));
        page.row("Destino mercadoria",
                 shown("DESTMERCTV",
                       INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, m_quote.DESTMERCTV).toString()));
        page.row("Moeda", value("CODMOECTV"), "Data cotação", value("DATCOTCTV"), "Valor da cotação",
                 amount("VALCOTCTV", "@E 999,999.999999"));
        page.row("No. Pedido de Venda", value("NUMPEDCTV"), "No. NFeM (Última)", value("NUMNFSCTV"));
        page.row("Código fiscal: ", named("CODFISCTV", LIVROFIS));
        page.group("Dados do Embarque")
            .row("Local", value("LOCEXTCTV"), "Estado", value("ESTEXTCTV"), "Data", value("DATEXTCTV"));
    }

    void addVolumes(Panel page) {
        page.row("Transportadora:", named("CODTRANCTV", FATURTRA));
        page.row("Observaçoes sobre o frete", shown("OBFRETECTV", m_quote.campOBFRETECTV, 40));
        page.row("Placa", value("PLACACTV"), "Estado", value("ESTPLACCTV"));
        page.row("Modalidade do frete", decoded("CODFRETCTV", TRCODFRETxxx, trfreCODIGOZUNOtoTEXTO));
        page.row("Tipo de Transporte", decoded("TPTRANSCTV", TRTPTRANSxxx, trgerCODIGOtoTEXTO));
        page.row("Qtde volumes", amount("PACQTDECTV", "@E 99,999"), "Espécie", value("PACESPECTV"));
        page.row("Marca", value("PACMARCCTV"), "Número", value("PACNUMECTV"));
    }

    void addSituation(Panel page) {
        static const Words approvals = {{"B", "Não aprovada em - Hora - por:"},
                                        {"F", "Já em Faturamento em - Hora - por:"},
                                        {"C", "Já Baixada em - Hora - por:"}};
        const QString otherwise = m_record.date("DATAPRCTV").isNull()
                                      ? "Sem Faturamento/Baixa ou Não aprovação:"
                                      : "Faturada/Baixada em - Hora - por:";
        page.row(approvals.value(m_quote.SITUACTV, otherwise), moment("DATAPRCTV", "HORAAPRCTV", "QUEMAPR"));
        page.row("Já em Produção em - Hora - por:", moment("DATPROCTV", "HORASITCTV", "QUEMPRO"));
        page.row("Cotação Cancelada em - Hora - por:", moment("DATCANCTV", "HORACANCTV", "QUEMCAN"));
        page.row("Cotação Emitida em - Hora - por:", moment("DATEMICTV", "HORAEMICTV", "QUEMEMICTV"));
        page.row("Ordem Produção Emitida em - Hora - por:", moment("EMIPROCTV", "HORAPROEMI", "QUEMPROEMI"));
        page.group("Aprovação da Cotação ( % Limite desconto)")
            .row(decoded("CODDESCTV", FATURCTV_TRCODDESCTV, trcoddesTEXTOCOMPLETO),
                 "Aprovado em - Por:", stamp("DATLIMCTV", "QUEMDES"));
        page.group("Comentário sobre a Situação")
            .add(lines("COMENTCTV", {m_quote.TBCOMENTCTV.join("").trimmed()}));
    }

    void addReceivables(Panel page) {
        page.row("Conta Corrente", value("CODCCCCTV"), "Código Lacto", value("CODTCOCTV"));
        page.row("Código apropriação", value("CODTCCCTV"), "Código Projeto ", value("CODPRJCTV"));
        page.row("Base de faturamento ?", decoded("MATBASFATC", ADM_TRMATBASFxxx, trgerCODIGOtoTEXTO));
        page.row("Referência informada", value("PREREFECTV"));
        page.group("Histórico do Compromisso").add(lines("HISTCOMCTV", m_quote.KTBHISTCOMCTV));
    }

    const TmanFATURCTV m_quote;
};

}  // namespace

void FATURCTV_MOSTRA(const Table& quotes) {
    REGISTRA("FATURCTV_MOSTRA");
    TFRMFATURCTVMOSTRA(quotes).exec();
}
