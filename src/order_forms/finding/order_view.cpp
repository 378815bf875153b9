#include "order_forms/finding/order_view.h"

#include <QStyle>
#include <QTabWidget>

#include "billing_tables/carriers.h"
#include "company/tax_data.h"
#include "fiscal_books/accounting/entries/entry_forms.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/ui/record_view.h"
#include "nfe_model/key_reading.h"
#include "order_forms/finding/order_rows.h"
#include "orders/order_codes.h"
#include "orders/record/order_columns.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "products/fiscal/cfop.h"

using namespace TznADM;

namespace {

QString rpsStateInWords(const QString& state) {
    return state == "S" ? "Já gravado" : state == "N" ? "Pendente" : "Não se aplica";
}

class TFRMFATURPEDMOSTRA : public RecordView {
  public:
    explicit TFRMFATURPEDMOSTRA(const Table& orders);

  private:
    void addGeneral(Panel page);
    void addRecordStory(Panel page);
    void PREPARA_DADOSdosVOLUMES(Panel page);
    void PREPARA_DADOS_OUTRAS_OBS_CCE(Panel page);
    void PREPARA_DADOSdoEXTERIOR(Panel page);
    void PREPARA_DADOSdaFINALIDADE(Panel page);
    void PREPARA_DADOS_NOTA_FISCAL_VALORES(Panel page);
    void addTotals(Panel totals);
    void addTaxes(Panel taxes);
    void addWithholdings(Panel withholdings);
    void addTaxBurden(Panel burden);
    void PREPARA_DADOS_NOTA_FISCAL_E(Panel page);
    void PREPARA_DADOSdasPARCELAS(Panel page);
    void PREPARA_DADOSdosPRODUTOS(Panel page);
    void PREPARA_DADOSdosSERVICOS(Panel page);
    void PREPARA_DADOS_CONTAS_A_RECEBER(Panel page);

    // A list of fixed pitch below its headings, which are called as their pairs say.
    ListBox& addList(Panel page, const char* name, const QList<std::pair<const char*, QString>>& headings);
    // What may be long to read waits until its page, the one added last, is first looked at.
    void whenFirstShown(std::function<void()> fill) { m_fillings[tabs()->count() - 1] = std::move(fill); }

    template <class Direction>
    QWidget& inWords(const char* name, const QString& code, const CodeDecoder<Direction>& decoder,
                     Direction direction) {
        return shown(name, decoder(direction, code).toString().trimmed());
    }
    QString flag(TflgFLAGPED which) const { return ABREFLAG(m_record, which); }
    QWidget& protocol(const char* column);
    QWidget& runningText(const char* name, TextType type);
    QStringList textLines(TextType type, int count = kAllLines) const {
        return FATUROPE_LEITEM({m_order.campNUMEROPED, type}, count);
    }

    StoredOrder m_order;
    QHash<int, std::function<void()>> m_fillings;
    CONTROL(Button, BTNCONTABIL, "&Contábil", "view-financial-list");
};

TFRMFATURPEDMOSTRA::TFRMFATURPEDMOSTRA(const Table& orders) : RecordView(orders) {
    readOrderRecord(orders, m_order);
    setWindowTitle(APRESENTAaCHAVEdoREGISTRO_CONSULTADO(QString::number(m_order.campNUMEROPED)));
    const QString& situation = m_order.campSITUAPED;
    body().row("Situação do Pedido/Nota fiscal:",
               label("SITUAPED", ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoTEXTOCOMPLETO, situation).toString(),
                     SITUAxxx_QUALCOLOR(situation)));
    addGeneral(body().tab("Geral"));
    if (znGERAL.KISTEMNFdePRODUTO) PREPARA_DADOSdosVOLUMES(body().tab("Volumes"));
    PREPARA_DADOS_OUTRAS_OBS_CCE(body().tab("Outras/Obs/CCe"));
    PREPARA_DADOSdoEXTERIOR(body().tab("Exterior"));
    PREPARA_DADOSdaFINALIDADE(body().tab("Finalidade"));
    PREPARA_DADOS_NOTA_FISCAL_VALORES(body().tab("Nota Fiscal"));
    PREPARA_DADOS_NOTA_FISCAL_E(body().tab("Nota Fiscal-e"));
    PREPARA_DADOSdasPARCELAS(body().tab("Parcelas"));
    if (znGERAL.KISTEMNFdePRODUTO) PREPARA_DADOSdosPRODUTOS(body().tab("Produtos"));
    PREPARA_DADOSdosSERVICOS(body().tab("Serviços"));
    PREPARA_DADOS_CONTAS_A_RECEBER(body().tab("a Receber"));
    connect(tabs(), &QTabWidget::currentChanged, this, [this](int page) {
        if (const auto fill = m_fillings.take(page)) fill();
    });

    actions(BTNCONTABIL);
    BTNCONTABIL.setEnabled(znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL &&
                           !orders.isEmpty("CODEVEPED"));
    connect(&BTNCONTABIL, &QPushButton::clicked, this,
            [this] { LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(lanFATURAMENTO, m_record); });
}

// The column may hold a remark in place of the authority's digits.
QWidget& TFRMFATURPEDMOSTRA::protocol(const char* column) {
    const QString text = m_record.text(column);
    const bool isRemark = !text.isEmpty() && !text.front().isDigit();
    return shown(column, isRemark ? text : TRANSFGERAL(text, "#.##.##.##########"), 18);
}

QWidget& TFRMFATURPEDMOSTRA::runningText(const char* name, TextType type) {
    return lines(name, {asRunningText(textLines(type))});
}

void TFRMFATURPEDMOSTRA::addGeneral(Panel page) {
    const QString nature = m_record.text("NOMENAT");
    page.row("Cliente:", shown("CODCLIPED", CONTACLI.PESQNOME(m_order.campCODCLIPED), 60));
    page.row("Vendedor:", shown("CODVENPED", FATURVEN.PESQNOME(m_order.campCODVENPED), 60));
    page.row("CFOP Principal / Natureza operação ",
             shown("CODFISPED1",
                   m_order.campCONTEUDPED == "S" ? nature : m_order.campCODFISPED1 + " - " + nature, 60));
    auto [order, payment, others] = page.columns<3>();
    order = order.group("Pedido");
    order.row("No. do Pedido", value("NUMEROPED"));
    order.row("Pedido de:", decoded("CONTEUDPED", ADM_TRCONTEUDxxx, trgerCODIGOtoTEXTO));
    order.row("Tipo Pedido", decoded("EMITENFPED", PRC_TREMITENFPED, tremipedCODIGOtoTEXTO));
    order.row("Data do Pedido", value("DATAPED"));
    order.row("Saída da mercadoria", value("DSAIMERPED"));
    order.row("No. da Nota", value("NUMNFPED"));
    order.row("No. da Cotação", value("NUMCOTPED"));
    payment = payment.group("Pagamento");
    payment.row("Condição", value("CODTCPPED"));
    payment.row("Indicador", inWords("INFOPAGPED", m_record.text("FORMAPGPED"), TRINFOPAGxxx,
                                     trinfopagCODIGOZUNOtoTEXTOCOMPLETO));
    payment.row("Meio", inWords("MEIOPAGPED", m_record.text("INFPAGPED"), TRMEIOPAGxxx,
                                trmeiopagCODIGOZUNOtoTEXTOCOMPLETO));
    payment.row("Data base", value("DBASFATPED"));
    payment.row("Vencimento", value("VECTOPED"));
    payment.row("Parcelas", value("TOTPARCPED", "TOTPARCPED1"));
    payment.row("Mês de referência", value("MESREFFAT"));
    others = others.group("Venda");
    others.row("% comissão", amount("COMIVENPED", "@E 999.99"));
    others.row("Valor comissão (R$)", amount("VALCOMIPED"));
    others.row("Destino",
               inWords("DESTMERPED", flag(flg02DESTMERPED), INS_TRDESTMERxxx, destmerCODIGOVARIADOtoTEXTO));
    others.row("Regime Tributário", decoded("REGITRIPED", INS_TRREGITRIxxx, trgerCODIGOtoTEXTO));
    others.row("Base de faturamento ?",
               inWords("MATBASFATP1", m_record.text("MATBASFATP"), ADM_TRMATBASFxxx, trgerCODIGOtoTEXTO));
    others.row("Emite etiqueta ?",
               inWords("EMIETIPED", flag(flg08EMIETIPED), INS_TREMIETIINS, trgerCODIGOtoTEXTO));
    addRecordStory(page);
}

void TFRMFATURPEDMOSTRA::addRecordStory(Panel page) {
    auto [record, end] = page.columns<2>();
    record = record.group("Cadastro");
    record.row("Incluido em - Hora - por:",
               shown("DATAINC",
                     OBR_DATAALT(m_record.date("DATAINC"), m_record.text("HORAINC"), m_record.text("QUEMINC"),
                                 deftamTAMANHO_VARIAVEL),
                     20));
    record.row("Alterado em - Por:", stamp("DATAALT", "QUEMALT"));
    record.row("Emitido em - Por:", stamp("DATAIMP", "QUEMIMP"));
    record.row("Origem :", shown("ORIGEMPED", PED_TRORIGEMPED(m_order.campORIGEMPED), 20));
    record.row("Registro", recordPlace());
    end = end.group("Cancelamento/Denegação/Inutilização");
    end.row("Cancelado em - Por:", stamp("DATACAN", "QUEMCAN"));
    end.row("Protocolo:", protocol("PROTNFECAN"));
    end.add(runningText("MOTIVOCAN", opeMOTIVOdoCANCELAMENTO));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdosVOLUMES(Panel page) {
    Panel transport = page.group("Transporte");
    transport.row("Modalidade do frete",
                  inWords("CODFRETPED", flag(flg04CODFRETPED), TRCODFRETxxx, trfreCODIGOZUNOtoTEXTO));
    transport.row("Transportadora", value("CODTRANPED"));
    transport.row("Tipo de Transporte", decoded("TPTRANSPED", TRTPTRANSxxx, trgerCODIGOtoTEXTO));
    transport.row("Placa", value("PLACAPED"), "Estado", value("ESTPLACPED"));
    auto [expenses, packing, weight] = page.columns<3>();
    expenses = expenses.group("Despesas acessórias");
    expenses.row("Frete", amount("VALFREPED"));
    expenses.row("Seguro", amount("VALSEGPED"));
    expenses.row("Outras", amount("VALOUTPED"));
    expenses.row("Total acessórias", amount("DESPACEPED"));
    packing = packing.group("Volumes");
    packing.row("Espécie", value("PACESPEPED"));
    packing.row("Marca", value("PACMARCPED"));
    packing.row("Numeração", value("PACNUMEPED"));
    packing.row("Quantidade", value("PACQTDEPED"));
    weight = weight.group("Peso Total (Em Kg)");
    weight.row("Bruto", amount("PESOBRUPED", "@E 99,999,999.999"));
    weight.row("Líquido", amount("PESOLIQPED", "@E 99,999,999.999"));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOS_OUTRAS_OBS_CCE(Panel page) {
    page.row("I.E. do substituto tributário", value("INSSUBTPED"), "Alíquota Interna", rate("ALIINTICMP"));
    page.row("No. pedido de Compra", value("NUMPCOPED"));
    page.row("Presença do comprador",
             inWords("INDPRESPED", m_order.INDPRESPED, TRINDPRESxxx, trgerCODIGOtoTEXTO));
    QStringList remarks;
    for (const QString& line : textLines(opeOBSERVACAOdoFISCO, m_record.integer("TOTHISTPED")))
        remarks << QString("%1) ").arg(remarks.size() + 1, 2) + line;
    ListBox& forAuthority = adopt(*new ListBox(44, 8), "LBXOBSPEDFISCO");
    forAuthority.setLines(remarks);
    auto [left, right] = page.columns<2>();
    left.group("Observações de interesse do Fisco").add(forAuthority);
    right.group("Observações de interesse da Empresa")
        .add(runningText("OBSPEDEMPRESA", opeOBSERVACAOdaEMPRESA));
    Panel letter = page.group("Carta de Correção");
    letter.row("No. de eventos:", value("NUMEVECCEP"), "Data - Por:", stamp("DATCCEPED", "QUEMCCE"),
               "Protocolo:", protocol("PROTNFECCE"));
    letter.add(runningText("DESCRCCEPED", opeCARTAdeCORRECAO));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdoEXTERIOR(Panel page) {
    const QString declaration = m_record.text("DOCIMPPED");
    Panel place = page.group("Desembaraço ou embarque");
    place.row("Data", value("DATEXTPED"), "Estado", value("ESTEXTPED"), "Local",
              shown("LOCEXTPED", m_order.campLOCEXTPED, 40));
    auto [document, taxes] = page.columns<2>();
    document = document.group("Documento de importação");
    document.row("Tipo do documento",
                 inWords("TDOCIMPPED", declaration.left(1), ADM_TRTDOCIMPxxx, trtpdocCODIGOtoTEXTOCOMPLETO));
    document.row("No. da declaração", shown("NDOCIMPPED", declaration.mid(1) + flag(flg44a46NDOCIMPPED), 15));
    document.row("Data do registro", value("DTREGDIPED"));
    document.row("Drawback", value("DRAWBACPED"));
    document.row("Soma o ICMS no total ?",
                 shown("SOMICMTOT", TRSIMNAO(flag(flg17SOMICMTOT), sdaCOM_CODIGO, trsnASSUME_SIM)));
    taxes = taxes.group("Valores da importação");
    taxes.row("Base de cálculo do I.I.", amount("VALBASIMPP"));
    taxes.row("Imposto de Importação", amount("VALIMPIMPP", m_record.number("VALIMPIMP")));
    taxes.row("IOF", amount("VALIOFIMPP"));
    taxes.row("SISCOMEX", amount("VALSISCOMP"));
    taxes.row("PIS", amount("VALPISIMPP"));
    taxes.row("COFINS", amount("VALFINIMPP"));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdaFINALIDADE(Panel page) {
    const auto shownIf = [this](bool applies, const char* name, const QString& text) -> QWidget& {
        return shown(name, applies ? text.trimmed() : "---", 10);
    };
    const QString referred = m_record.text("NFREFEPED"), referring = m_record.text("NFFAZREFE");
    const QString key = readOrderReference(m_order.campNUMEROPED);
    Panel purpose = page.group("Finalidade de Emissão da NFe");
    purpose.row("Finalidade",
                inWords("FINANFEPED", m_order.campFINANFEPED, OBR_TRFINANFExxx, notcmlCODIGOZUNOtoDESCRICAO));
    purpose.row("4 - Chave de acesso referenciada",
                shown("IDEREFEPED", TchaveNfeTRATA::NFe_EDITA_CHAVEdeACESSO(key), 51));
    auto [note, coupon, later] = page.columns<3>();
    const bool hasNote = m_order.campDTREFEPED.isValid();
    note = note.group("Nota Fiscal Referenciada");
    note.row("Emissão", shownIf(hasNote, "DTREFEPED", m_record.text("DTREFEPED")));
    note.row("Número", shownIf(hasNote, "NFREFEPED_NOTA", referred));
    note.row("Nota própria ?",
             shownIf(hasNote, "NFPROPRPED", TRSIMNAO(flag(flg20NFPROPRPED), sdaSEM_CODIGO, trsnASSUME_SIM)));
    const bool hasCoupon = IDENTIFICAseCFOPdeCUPOM_FISCAL(m_order.campCODFISPED1);
    coupon = coupon.group("Cupom Fiscal Referenciado");
    coupon.row("No. do ECF", shownIf(hasCoupon, "NFREFEPED_CUPOM", referred));
    coupon.row("No. do COO", shownIf(hasCoupon, "NFFAZREFE_CUPOM", referring));
    const bool hasLater = m_order.campDTFAZREFE.isValid();
    later = later.group("Faz referencia a esta Nota Fiscal");
    later.row("Emissão", shownIf(hasLater, "DTFAZREFE", m_record.text("DTFAZREFE")));
    later.row("Número", shownIf(hasLater, "NFFAZREFE_NOTA", referring));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOS_NOTA_FISCAL_VALORES(Panel page) {
    page.row("Data Emissão", value("DATCONTPED"), "Modelo/Série",
             shown("ESPECIEPED", m_order.campESPECIEPED + " / " + m_order.campSERIEPED), "Emite duplicata ?",
             decoded("EMITDUPPED", PED_TREMITDUPPED, trgerCODIGOtoTEXTO), "Controla devolução Material ?",
             inWords("NFDEMOPED", flag(flg06NFDEMOPED), PED_TRNFDEMOPED, trgerCODIGOtoTEXTO));
    QList<Panel> columns = page.columnsAsNeeded(3);
    addTotals(columns[0].group("Valores (R$)"));
    Panel approval = columns[0].group("Aprovação do Pedido ( % Limite desconto)");
    approval.add(shown("CODDESPED", PED_TRCODDESPED(m_order.campCODDESPED)));
    approval.add(stamp("DATLIMPED", "QUEMDES"));
    addTaxes(columns[1].group("Impostos"));
    addWithholdings(columns[2].group("Retenções"));
    addTaxBurden(columns[2].group("Carga Tributária"));
}

void TFRMFATURPEDMOSTRA::addTotals(Panel totals) {
    totals.row("Produtos", amount("VALMATPED", m_order.valueOfGoods()));
    totals.row("Serviços", amount("VALSERPED"));
    totals.row("Desconto", amount("VALDESCPED"));
    totals.row("ICMS Z.F.", amount("VALZICMPED"), rate("PERZICMPED"), "%");
    totals.row("IPI Z.F.", amount("VALZIPIPED"), rate("PERZIPIPED"), "%");
    totals.row("Total da Nota", amount("VALCONTPED"));
    totals.row("Desconto retido", amount("DESRETPED"));
    totals.row("Valor líquido", amount("VALLIQPED"));
}

void TFRMFATURPEDMOSTRA::addTaxes(Panel taxes) {
    taxes.headings("", "Base de cálculo", "Valor");
    taxes.cells("ICMS", amount("INCICMPED"), amount("VALICMPED"));
    taxes.cells("ICMS ST", amount("INCSTRPED"), amount("VALSTRPED"));
    taxes.cells("IPI", amount("INCIPIPED"), amount("VALIPIPED"));
    taxes.cells("PIS", amount("INCPISCPED"), amount("VALPISCPED"));
    taxes.cells("COFINS", amount("INCFINCPED"), amount("VALFINCPED"));
    taxes.cells("ISS", amount("VALSERPED2", m_order.campVALSERPED), amount("VALISSCPED"));
    taxes.cells("Alíquota do ISS", amount("ALIQISSPED2", m_order.ALIQISSPED, "@E 99.99"), "");
    taxes.cells("Crédito SN (%)", rate("ALISIMCPED"), amount("VALCREICMP"));
    taxes.cells("FCP", "", amount("VICMFCPPED"));
    taxes.cells("ICMS UF destino", "", amount("VICMUFDPED"));
    taxes.cells("ICMS UF remetente", "", amount("VICMUFRPED"));
    taxes.cells("IPI devolvido", "", amount("VDEVIPIPED"));
    taxes.cells("", "Isento", "Outras");
    taxes.cells("ICMS", amount("ICMISENTO"), amount("ICMOUTRAS"));
    taxes.cells("IPI", amount("ISEIPIPED"), amount("OUTIPIPED"));
}

void TFRMFATURPEDMOSTRA::addWithholdings(Panel withholdings) {
    withholdings.headings("", "Base de cálculo", "%", "Valor");
    withholdings.cells("ISS", amount("INCISSPED", m_order.INCISSPED), rate("ALIQISSPED"),
                       amount("VRETISSPED", m_order.VRETISSPED));
    withholdings.cells("IRRF", amount("VALBASIRFP"), rate("ALIQIRFPED"), amount("VRETIRFPED"));
    withholdings.cells("INSS", amount("VALBASINSP"), rate("ALIQINSPED"), amount("VRETINSPED"));
    withholdings.cells("PIS", amount("VALBASPISP"), rate("ALIQPISPED"),
                       amount("VRETPISPED", m_order.VRETPISPED));
    withholdings.cells("COFINS", amount("VALBASFINP"), rate("ALIQFINPED"),
                       amount("VRETFINPED", m_order.VRETFINPED));
    withholdings.cells("CSLL", amount("VALBASCSOP"), rate("ALIQCSOPED"),
                       amount("VRETCSOPED", m_order.VRETCSOPED));
}

void TFRMFATURPEDMOSTRA::addTaxBurden(Panel burden) {
    burden.row("Federal", amount("TRIBFEDPED"), rate("ALIQFEDPED"), "%");
    burden.row("Estadual", amount("TRIBESTPED"), rate("ALIQESTPED"), "%");
    burden.row("Municipal", amount("TRIBMUNPED"), rate("ALIQMUNPED"), "%");
    burden.row("Total", amount("TRIBTOTPED"), rate("ALIQTOTPED"), "%");
    burden.row("Chave IBPTax", value("CHVIBPTPED"));
    burden.row("Origem",
               inWords("ORIGALIPED", flag(flg18ORIGALIPED), ADM_TRORIGALIxxx, trcargatriCODIGOtoNOTA_FISCAL));
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOS_NOTA_FISCAL_E(Panel page) {
    QString receipt = m_order.campRECNFEPED;
    if (receipt.isEmpty()) receipt = "Não disponível";
    if (receipt.front().isDigit()) receipt.insert(2, '.');  // not "LOTE-0000000012"
    Panel sending = page.group("Dados da Remessa da NFeM ou NFeS ");
    sending.row("Data", value("DATNFEPED"), "Hora", value("HORNFEPED"), "No. do lote", value("NUMLOTEPED"));
    sending.row("No. Recibo remessa", shown("RECNFEPED", receipt, 18));
    Panel approval = page.group("Dados da Aprovação da Nota Fiscal Eletrônica");
    approval.row(
        "Data", shown("DATEMINFE", m_order.campDATEMINFE.isNull() ? "-----" : m_record.text("DATEMINFE"), 10),
        "Hora", value("HOREMINFE"));
    approval.row("Chave de Acesso:",
                 shown("IDENFEPED", TchaveNfeTRATA::NFe_EDITA_CHAVEdeACESSO(m_order.campIDENFEPED), 51));
    approval.row("Protocolo:", protocol("PROTNFEPED"));
    Panel services = page.group("Nota Fiscal de Serviços");
    services.row("Gerou RPS para Prefeitura ?", shown("GRANFEPED", rpsStateInWords(m_order.campGRANFEPED)),
                 "Data da Gravação", value("DATGRANFE"), "No. do arquivo", value("ARQRPSPED"));
    services.row("No. da NFeS:", value("NUMNFEPED"), "Código de verificação:", value("CODVERNFEP"));
}

ListBox& TFRMFATURPEDMOSTRA::addList(Panel page, const char* name,
                                     const QList<std::pair<const char*, QString>>& headings) {
    ListBox& list = adopt(*new ListBox(100, 10), name);
    for (const auto& [headingName, text] : headings) {
        auto& heading = static_cast<QLabel&>(label(headingName, text));
        heading.setFont(list.font());
        heading.setIndent(list.frameWidth() + style()->pixelMetric(QStyle::PM_FocusFrameHMargin) + 1);
        page.add(heading);
    }
    page.add(list);
    return list;
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdasPARCELAS(Panel page) {
    page.row("Parcelas", value("TOTPARCPED", "TOTPARCPED2"));
    ListBox& list = addList(
        page, "LBXPARCELAS",
        {{"PARCELAS1", "                      Valor da         Material +        Valor da       Referência"},
         {"PARCELAS2", "    Vencimento      Parcela (R$)      Serviço (R$)     Comissão (R$)    compromisso"},
         {"RETENCOES",
          hasWithholdings(m_order)
              ? "B.C./Retenções: PIS      COFINS        CSLL        IRRF        INSS         ISS   Desconto"
              : "Retenções: Não existem para esse pedido."}});
    whenFirstShown([this, &list] {
        m_order.KTBFATURA = FATURPAR_LEITEM(m_order.campNUMEROPED, m_order.campTOTPARCPED);
        list.setLines(instalmentRows(m_order));
    });
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdosPRODUTOS(Panel page) {
    ListBox& list = addList(
        page, "LBXPRODUTOS",
        {{"TITPRODUTOS_L1",
          "Produto/Depósito        Qtde       V.Unitário     V.Total  Clas.Fiscal   UN(*) CFOP produto"},
         {"TITPRODUTOS_L2", "           Base de cálculo   Aliq. Tipo   Imposto  CST     Isento     Outras"}});
    page.add(label("MOVESTPEM", "(*) Efetua movimentação do estoque ?"));
    whenFirstShown([this, &list] {
        m_order.KTBPEDPRODUTOS = FATURPEM_LEITEMdePEDIDOVENDA(m_order.campNUMEROPED, "M");
        list.setLines(productRows(m_order));
    });
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOSdosSERVICOS(Panel page) {
    auto& place = static_cast<QLineEdit&>(shown("MUNPREPED", m_order.campMUNPREPED, 35));
    page.row("Código do Serviço", value("CODSERPED"), "Código de Tributação do Serviço: ",
             inWords("CODTRIBPED", flag(flg01CODTRIBPED), ADM_TRCODTRIBxxx, trgerCODIGOtoTEXTO), "Tipo",
             decoded("TIPOSERPED", ADM_TRTIPOSERxxx, trtiposerCODIGOZUNOtoTEXTO));
    page.row("Município da prestação", place, "% IRRF", amount("ALIQIRFPED2", m_order.ALIQIRFPED, "@E 99.99"),
             "% ISS", amount("ALIQISSPED3", m_order.ALIQISSPED, "@E 99.99"));
    ListBox& list =
        addList(page, "LBXSERVICOS",
                {{"TITSERVICOS",
                  "Código Descrição do Serviço                     Qtde       V.Unitário        V.Total"}});
    whenFirstShown([this, &list, &place] {
        m_order.KTBPEDSERVICOS = FATURPEM_LEITEMdePEDIDOVENDA(m_order.campNUMEROPED, "S");
        list.setLines(serviceRows(m_order));
        QString municipality;
        VERIFICAseCODIGO_ZUNO_EXISTE(m_order.campMUNPREPED, msgCOM_MENSAGEM, &municipality);
        place.setMaxLength(qMax(place.maxLength(), int(municipality.size())));
        place.setText(municipality);
    });
}

void TFRMFATURPEDMOSTRA::PREPARA_DADOS_CONTAS_A_RECEBER(Panel page) {
    auto [codes, event] = page.columns<2>();
    codes = codes.group("Compromisso");
    codes.row("Conta Corrente", value("CODCCCPED"));
    codes.row("Código Lacto", value("CODTCOPED"));
    codes.row("Código apropriação", value("CODTCCPED"));
    codes.row("Código Projeto ", value("CODPRJPED"));
    codes.row("Referência informada", value("PREREFEPED"));
    codes.row("Base de faturamento ?",
              inWords("MATBASFATP2", m_record.text("MATBASFATP"), ADM_TRMATBASFxxx, trgerCODIGOtoTEXTO));
    event = event.group("Evento Contábil");
    event.row("Competência", value("CODEVEPED"));
    event.row("Baixa", value("CODEVEBAIP"));
    ListBox& history = adopt(*new ListBox(44, 5), "LBXHISTCOMPED");
    history.setLines(textLines(opeHISTORICOdoCOMPROMISSO));
    page.group("Histórico do Compromisso").add(history);
}

}  // namespace

void FATURPED_MOSTRA(const Table& orders) {
    REGISTRA("=1=>FATURPED_MOSTRA");
    const OpenTables tables(Tables{&DMFATURA.TBFATUROPE, &DMFATURA.TBFATURPAR, &DMFATURA.TBFATURPEM,
                                   &CONTACLI.table, &FATURVEN.table, &CONTAMUN.table});
    if (!tables) return;
    // An order may be open in a form below, which reads its customer and salesman where the tables stand.
    const Position customer(CONTACLI.table), salesman(FATURVEN.table);
    TFRMFATURPEDMOSTRA(orders).exec();
}
