#include "finance/commitments/commitment_codes.h"
#include "finance/commitments/commitment_history.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/payment_bar_codes.h"
#include "finance/commitments/settlement.h"
#include "finance/commitments/tax_payments.h"
#include "finance/windows/apportionment_dialog.h"
#include "finance/windows/commitment_query.h"
#include "fiscal_books/accounting/entries/entry_forms.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/record_view.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "platform/ui/line_grid.h"

namespace {

class TFRMCONTACOMMOSTRA : public RecordView {
  public:
    explicit TFRMCONTACOMMOSTRA(const Table& record) : RecordView(record) {
        const char* kind = m_isReceivable ? "Recebimento"
                           : m_isPayable  ? "Pagamento"
                                          : "Tipo de compromisso Inválido";
        setWindowTitle(QString("Consulta %1 - %2: %3 - %4")
                           .arg(OBTENCAOdoNOMEdoARQUIVO(record), kind, record.text("CLIFORCOM"),
                                record.text("REFECOM")));
        PREPARA_DADOS_GERAL(body().tab("Geral"));
        PREPARA_DADOSdaBAIXA(body().tab("Baixa"));
        PREPARA_DADOS_FISCAIS(body().tab("Fiscal"));
        PREPARA_DADOSdaREMESSA(body().tab("Remessa"));
        if (m_isReceivable) PREPARA_DADOSdaCOBRANCA(body().tab("Cobrança"));
        PREPARA_DADOSdaMOEDA(body().tab("Moeda"));
        if (!m_lines.KTBRATEIOdeAPROPRIACAO.isEmpty() || !m_lines.KTBRATEIOdePROJETO.isEmpty())
            PREPARA_DADOSdosRATEIOS(body().tab("Rateios"));
        if (m_isPayable) PREPARA_DADOSdosTRIBUTOS(body().tab("Tributos"));
        if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return;
        offerEntries("BTNCONTABILCOMPETENCIA", "&Contábil competência", lanCOMPROMISSO_COMPETENCIA);
        if (!m_isOpen) offerEntries("BTNCONTABILBAIXA", "Contábil da &baixa", lanCOMPROMISSO_BAIXA);
    }

  private:
    QString yesNo(TflgFLAGCOM flag) const {
        return TRSIMNAO(ABREFLAG(m_record, flag), sdaSEM_CODIGO, trsnASSUME_NAO);
    }
    QWidget& dateOr(const char* column, const char* otherwise) {
        return m_record.date(column).isNull() ? shown(column, otherwise) : value(column);
    }

    void offerEntries(const char* name, const char* caption, TlanORIGEM origin) {
        Button& button = adopt(*new Button(caption), name);
        actions(button);
        connect(&button, &QPushButton::clicked, this,
                [this, origin] { LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(origin, m_record); });
    }

    QString partyLine() const {
        if (!m_isReceivable && !m_isPayable) return m_record.text("CLIFORCOM");
        const Register& parties = m_isReceivable ? CONTACLI : CONTAFOR;
        if (!parties.DBSEEK(m_record.text("CLIFORCOM"), msgSEM_MENSAGEM)) return KMENS_GERAL;
        return (m_isReceivable ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE() : parties.table.text("RAZSOCFOR")) +
               " - " +
               TzncnpjieTRATA::CGC_EDITA(parties.table.text(m_isReceivable ? "CGCCLI" : "CGCFOR")).trimmed();
    }

    void addBarCode(Panel page) {
        const QString code = m_record.text("CODBARCOM"), typed = m_record.text("CODBARBOL");
        const QString origin = CONTACOM_TRORICODBAR.textOf(m_record.text("ORICODBAR"));
        page.row("Código de Barras do Boleto:",
                 label("CODBARBOL", m_isReceivable    ? "Editável: " + GERACAOdaLINHA_DIGITAVEL(code)
                                    : typed.isEmpty() ? QString("---")
                                                      : typed + " - Origem: " + origin));
        if (!m_isReceivable || code.isEmpty()) return;
        page.row("",
                 label("CODBARCOM",
                       "Gerado: " + TRANSFGERAL(code, "000.0.0.0000.0000000000.0000000000000000000000000")));
    }

    void addDatesAndValues(Panel page) {
        auto [dates, values, codes] = page.columns<3>();
        dates.row("Data emissão do Documento", value("DATCONTCOM"));
        dates.row("Data do Vencimento", value("VECTOCOM"));
        dates.row("Data prevista da liquidação", value("PRELIQCOM"));
        dates.row("NF-e de Serviço ?", shown("INDNFeSCOM", yesNo(flg09INDNFeSCOM), 10));
        dates.row("No. da NFeS", value("NUMNFECOM"));
        dates.row("Código do Vendedor", value("CODVENCOM"));
        values.row("Valor Compromisso", value("VALTITCZ"));
        values.row("Abatimento", value("VALABACZ"));
        values.row("Valor Liquído", value("VALLIQCZ"));
        values.row("Multa por atraso", value("VALMULCZ"));
        values.row("Juros/dia %", value("JUROSTIT"));
        values.row("Juros/dia", value("JURTITCZ"));
        codes.row("Conta corrente", value("CODCCCCOM"));
        codes.row("Banco", value("BANCOCOM"));
        codes.row("Apropriação", shown("CODTCCCOM", m_record.text("CODTCCCOM"), 12));
        codes.row("Projeto", value("CODPRJCOM"));
        codes.row("Evento contábil competência", value("CODEVECOM"));
        if (m_isPayable && !m_record.isEmpty("CODFORORI"))
            codes.row("Fornecedor de Origem:", value("CODFORORI"));
    }

    void PREPARA_DADOS_GERAL(Panel page) {
        const QString situation = m_record.text("SITUACOM");
        const Delay delay = shownDelayOf(m_record);
        page.row(m_isReceivable ? "Cliente"
                 : m_isPayable  ? "Fornecedor"
                                : "Não Identificado",
                 value("CLIFORCOM"), label("CLIFOR", partyLine()));
        page.row("Referência", value("REFECOM"),
                 label("TIPOCOMCOM",
                       m_isReceivable ? "RECEBIMENTO"
                       : m_isPayable  ? "PAGAMENTO"
                                      : "INVÁLIDO",
                       VERIFICA_CONDICAO_QUALCOLOR(!m_isReceivable)));
        page.row("Situação do Compromisso:",
                 label("SITUACOM", CONTACOM_TRSITUACOM(trsitcomCODIGOtoCONSULTACONTAS, situation),
                       SITUACOM_QUALCOLOR(situation, BOLtoSTR(delay.isLate))),
                 label("ATRDIACOM", QString("Dias em Atraso: %1").arg(delay.days),
                       VERIFICA_CONDICAO_QUALCOLOR(delay.days > 0)));
        page.row("Código Laçto", label("CODTCOCOM", CONTATCO.PESQNOME(m_record.text("CODTCOCOM"))));
        addDatesAndValues(page);
        page.row("Histórico do Compromisso",
                 lines("HISTCOM", CONTAACO_LEITEM_GERAL(m_record, m_record.text("TIPOCOMCOM"))));
        addBarCode(page);
        page.row("", label("TEXTO", PREPARA_TEXTOdoCOMPROMISSO(m_record)));
        page.row("Incluido em - Hora - Por:",
                 label("DATAINC", OBR_DATAALT(m_record.date("DATAINC"), m_record.text("HORAINC"),
                                              m_record.text("QUEMINC"), deftamTAMANHO_VARIAVEL)),
                 "Origem:", label("ORIGEMCOM", CONTACOM_TRORIGEMCOM(ABREFLAG(m_record, flg02ORIGEMCOM))),
                 "Empresa", label("CODEMPCOM", m_record.text("CODEMPCOM")));
        page.row("Alterado em - Por:", stamp("DATAALT", "QUEMALT"), "Registro", recordPlace());
    }

    void addPostDatedCheque(Panel group) {
        if (!VALIDA_CODIGO_UTILIZADO_PARA(m_record.text("CODTCOCOM"), "P"))
            return group.add(label("CODBANCPD", "---"));
        Table& cheque = DMCONTAS.TBCONTACPD;
        if (!cheque.isOpen())
            return group.add(
                label("CODBANCPD", "CHEQUE PRÉ-DATADO NÃO ESTÁ DISPONÍVEL NESTE MÓDULO DO SISTEMA."));
        const QString customer = m_record.text("CLIFORCOM"), reference = m_record.text("REFECOM");
        if (!cheque.locate({"CODCLICPD", "REFERECCPD"}, {customer, reference})) {
            return group.add(label(
                "CODBANCPD", "CHEQUE PRÉ-DATADO INEXISTENTE NO CADASTRO DE CHEQUES PRÉ-DATADOS: " + customer +
                                 " / " + reference));
        }
        const auto field = [&](const char* column) -> QWidget& {
            return shown(column, cheque.text(column), 6);
        };
        group.row("Banco", field("CODBANCPD"), "Agência", field("AGENCIACPD"), "No. cheque",
                  field("NUMCHECPD"), "Série", field("SERIECPD"));
        group.row("Valor do cheque", amount("VALCHECPD", cheque.number("VALCHECPD")),
                  "Data prevista do depósito", field("DATPRECPD"));
    }

    void PREPARA_DADOSdaBAIXA(Panel page) {
        const bool isChequeCancelled = m_record.text("NUMDOCCOM").mid(3, 1) == u"*";
        auto [left, right] = page.columns<2>();
        left.row("Data da Baixa", value("DATLIQCOM"));
        left.row("No. do Documento", value("NUMDOCCOM"),
                 label("CHEQUECANCELADO", isChequeCancelled ? "Cheque Cancelado" : "", colors::Red));
        left.row("No. do Cheque", value("NUMCHECOM"));
        left.row("Evento contábil baixa", value("CODEVEBAI"));
        left.row("Baixa parcial ?",
                 shown("BXPARCIALCOM", m_isOpen ? QString("-----") : yesNo(flg12BXPARCIALCOM), 5));
        right.row("Valor Total da Baixa", value("CZLIQUI"));
        right.row("Valor da Multa", value("MULLIQCOM"));
        right.row("Valor de Juros", value("JURLIQCOM"));
        right.row("Outros Valores", value("OUTLIQCOM"));
        page.group("Dados do Borderô do Pagamento")
            .row("Número", m_isPayable ? shown("NUMBORCOM", "---") : value("NUMBORCOM"), "Data emissão",
                 m_isPayable ? shown("DATEMIBOR", "---") : value("DATEMIBOR"));
        addPostDatedCheque(page.group("Dados do Cheque Pré-datado"));
        page.row("Histórico da Baixa", lines("HISTBAIXA", CONTAACO_LEITEM_GERAL(m_record, "B")));
        page.row("Efetuada em- Por :", stamp("DATBAIINC", "QUEBAIINC"));
        page.row("Origem da baixa :",
                 label("ORIGEMBAI", CONTACOM_TRORIGEMBAI(ABREFLAG(m_record, flg05ORIGEMBAI))));
    }

    void addContributions(Panel group) {
        const auto isWithheld = [this](const char* name, const char* column) -> QWidget& {
            return label(name,
                         TRSIMNAO(BOLtoSTR(m_record.number(column) != 0), sdaCOM_CODIGO, trsnASSUME_NAO));
        };
        const double total =
            m_record.number("VRETPISCOM") + m_record.number("VRETFINCOM") + m_record.number("VRETCSOCOM");
        group.headings("", "PIS", "COFINS", "CSLL", "Total");
        group.cells("Retenção ? :", isWithheld("RETPIS", "VRETPISCOM"), isWithheld("RETFIN", "VRETFINCOM"),
                    isWithheld("RETCSO", "VRETCSOCOM"));
        group.cells("Alíquota :", value("ALIQPISCOM"), value("ALIQFINCOM"), value("ALIQCSOCOM"));
        group.cells("Valor :", value("VRETPISCOM"), value("VRETFINCOM"), value("VRETCSOCOM"),
                    amount("TOTALPCC", total));
        group.cells("Base Cálculo :", value("VALBASPIS"), value("VALBASFIN"), value("VALBASCSO"));
        group.cells("Saldo Base Cálculo  :", value("VALSALPIS"), value("VALSALFIN"));
    }

    void PREPARA_DADOS_FISCAIS(Panel page) {
        page.row("Número do Documento", value("NUMNOTACOM"), "Modelo do Documento", value("ESPECIECOM"),
                 "Série do Documento", value("SERIECOM"));
        page.row("Valor total da Nota Fiscal", value("VALCONTCOM"), "Desconto Retido", value("DESRETCOM"));
        Panel taxes = page.group("INSS / ISS / IRRF");
        taxes.headings("", "Base de Cálculo", "Código de Retenção ", "Alíquota (%)", "Valor do Imposto",
                       "Retenção ?");
        const struct {
            const char *name, *base, *code, *rate, *value, *flag;
        } rows[] = {{"INSS : ", "INCIDEINS", "CODRETINS", "ALIQINSCOM", "VRETINSCOM", "FRETINSCOM"},
                    {"ISS : ", "INCISSCOM", "CODSERCOM", "ALIQISSCOM", "VRETISSCOM", "FRETISSCOM"},
                    {"IRRF : ", "INCIDEIRF", "CODRETIRF", "ALIQIRFCOM", "VRETIRFCOM", "FRETIRFCOM"}};
        for (const auto& tax : rows) {
            taxes.cells(tax.name, value(tax.base), value(tax.code), value(tax.rate), value(tax.value),
                        label(tax.flag, TRSIMNAO(m_record.text(tax.flag), sdaCOM_CODIGO, trsnASSUME_NAO)));
        }
        addContributions(page.group("PIS / COFINS / CSLL"));
    }

    void PREPARA_DADOSdaREMESSA(Panel page) {
        const double number = m_record.number("NOSNUMCOM");
        page.row("No. do Arquivo", value("NUMARQREM"));
        page.row("Nosso Número (do banco)",
                 shown("NOSNUMCOM", number == 0 ? INFORMAcodigoINEXISTENTE({})
                                                : TRANSF(number, "@T 999,999,999,999") + "-" +
                                                      ABREFLAG(m_record, flg07a08DACNOSNUM)));
        page.row("Referência Gerada", value("REFEAGRCOM"));
        page.row("Data da Remessa - Por :", stamp("DATGRAREM", "QUEGRAREM"));
        page.row("Data da Confirmação :", dateOr("DATCONREM", "Ainda não confirmado"));
        page.row("Foi Baixada no banco a Remessa da cobrança ?",
                 shown("BAIXREMCOM", yesNo(flg11BAIXREMCOM), 5));
    }

    void PREPARA_DADOSdaCOBRANCA(Panel page) {
        const QString situation = m_record.text("SITCOBRCOM");
        page.row("Data da Emissão do boleto", value("DTEMBLOCOM"));
        page.row("Contrato caução", value("CAUCAOCOM"));
        page.row("Carta Cobrança",
                 shown("AVISOCOBCOM", CONTACOM_TRAVISOCOBCOM.textOf(ABREFLAG(m_record, flg03AVISOCOBCOM))));
        page.row("Último contato", dateOr("DTCONTULT", "Não houve"));
        page.row("Próximo contato", value("DTCONTPRX"));
        page.row("Última Situação da Cobranca",
                 label("SITCOBRCOM", TRSITCOBRCOM.textOf(situation), SITCOBRCOM_QUALCOLOR(situation)),
                 "[mantido mesmo após baixado para histórico]");
        page.group("Histórico da Cobrança").add(lines("HISTCOBRANCA", CONTAACO_LEITEM_GERAL(m_record, "N")));
    }

    void PREPARA_DADOSdaMOEDA(Panel page) {
        page.row("Moeda", value("CODMOECOM"));
        page.row("Data cotação", value("DATACOT"));
        page.row("Valor Compromisso", value("VALTITMO"));
        page.row("Abatimento", value("VALABAMO"));
        page.row("Valor Liquído", value("VALLIQMO"));
        page.row("Juros/dia", value("JURTITMO"));
    }

    void PREPARA_DADOSdosRATEIOS(Panel page) {
        const auto add = [this](Panel side, const QString& subject, const char* name,
                                const TKTBRATEIOS& shares) {
            Panel group = side.group("Rateio por código de " + subject);
            LineGrid& grid = adopt(*new LineGrid, QByteArray("GRD").append(name));
            showApportionment(grid, subject, shares);
            group.add(grid);
            group.add(label(name, describeTotal(shares)));
        };
        auto [left, right] = page.columns<2>();
        add(left, "Apropriação", "RATEIOAPR", m_lines.KTBRATEIOdeAPROPRIACAO);
        add(right, "Projeto", "RATEIOPRJ", m_lines.KTBRATEIOdePROJETO);
    }

    void addVehicle(Panel group) {
        const VehicleTax vehicle = MONTA_CAMPOS_IPVA_DPVAT(m_record.text("IPVADPVATC"));
        group.row("Ano Base", shown("ANOBASE", vehicle.IPVA_ANOBASE, 4));
        group.row("Renavam", shown("RENAVAM", vehicle.IPVA_RENAVAM, 9));
        group.row("UF", shown("UF", vehicle.IPVA_UF, 2), "Município",
                  shown("MUNICIPIO", vehicle.IPVA_MUNICIPIO, 5));
        group.row("Placa", shown("PLACA", vehicle.IPVA_PLACA, 7));
        group.row("Valor IPVA/DPVAT", value("VALTRIBCOM"));
        group.row("Opcção Pagto", shown("OPCAOPG", TRIPVA_OPCAOPG.textOf(vehicle.IPVA_OPCAOPG)));
    }

    void PREPARA_DADOSdosTRIBUTOS(Panel page) {
        // The boxes of each tax's form, by their numbers there.
        static const struct {
            const char *code, *title;
            QList<std::pair<const char*, const char*>> boxes;
        } forms[] = {
            {"01",
             "01-INSS-GPS",
             {{"3-Código Pagamento", "CODPAGCOM"},
              {"4-Competência", "MESCOMPCOM"},
              {"6-Valor do INSS", "VALTRIBCOM"},
              {"9-Outras Entidades", "VALOUTRCOM"}}},
            {"02",
             "02-DARF Normal",
             {{"02-Período de apuração", "PERAPUCOM"},
              {"04-Código da Receita", "CODPAGCOM"},
              {"05-Número de Referência", "NUMREFDARF"},
              {"07-Valor do Principal", "VALTRIBCOM"}}},
            {"03",
             "03-DARF Simples",
             {{"Período apuração", "PERAPUCOM"},
              {"Código Receita", "CODPAGCOM"},
              {"Receita Bruta", "VALCONTCOM"},
              {"% Rec.Bruta", "PERCRECCOM"}}},
            {"05",
             "05-GARE",
             {{"Código Receita", "CODPAGCOM"},
              {"Dívida ativa/Etiqueta", "DIVATIVCOM"},
              {"Valor da Receita", "VALTRIBCOM"},
              {"Referência", "MESCOMPCOM"},
              {"Parcela/Notificação", "PARNOTICOM"}}},
            {"11",
             "11-FGTS-GFIP",
             {{"08-Código Recolhimento", "CODPAGCOM"},
              {"11-Competência", "MESCOMPCOM"},
              {"09-Identificador", "PARNOTICOM"}}},
        };
        const QString code = m_record.text("CODTRIBCOM");
        page.row("Identificação do Tributo",
                 shown("CODTRIBCOM", CONTACOM_TRCODTRIBCOM(trtribcomCODIGOtoTEXTO, code).toString(), 20));
        page.row("Código de Barras de concessionária", value("CODBARDIG"));
        if (code == u"07" || code == u"08") addVehicle(page.group("07/08-IPVA - DPVAT"));
        for (const auto& form : forms) {
            if (code != form.code) continue;
            Panel group = page.group(form.title);
            for (const auto& [caption, column] : form.boxes) group.row(caption, value(column));
        }
    }

    const bool m_isReceivable = m_record.text("TIPOCOMCOM") == u"R",
               m_isPayable = m_record.text("TIPOCOMCOM") == u"P";
    const bool m_isOpen = m_record.text("SITUACOM") == u"A";
    const TmanCONTARFI m_lines = TmanCONTARFI::CONTARFI_LEITEM(m_record);
};

}  // namespace

void CONTACOM_MOSTRA(const Table& commitments) {
    REGISTRA("CONTACOM_MOSTRA");
    const OpenTables tables({&DMCONTAS.TBCONTAACO, &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTACPD,
                             &DMCONTAS.TBCONTAFOR, &DMCONTAS.TBCONTARFI, &DMCONTAS.TBCONTATCO});
    if (tables) TFRMCONTACOMMOSTRA(commitments).exec();
}
