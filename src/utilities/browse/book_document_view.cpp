#include "billing_tables/carriers.h"
#include "billing_tables/payment_conditions.h"
#include "company/tax_data.h"
#include "fiscal_books/accounting/entries/entry_forms.h"
#include "fiscal_books/books/document_store.h"
#include "fiscal_books/document_models.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "framework/ui/record_view.h"
#include "nfe_model/key_reading.h"
#include "products/fiscal/cfop.h"
#include "utilities/browse/book_document_lines.h"
#include "utilities/browse/book_documents.h"

using namespace TznADM;

namespace {

Table& documents = DMLIVROS.TBLIVRODOC;
Table& versions = DMCONTAS.TBCONTAAFI;

constexpr const char* kNone = "-----";

QString yesOrNo(const QString& code) {
    return TRSIMNAO(code, sdaCOM_CODIGO, trsnNAOASSUMENADA);
}

QString originOfVersion(const QString& code) {
    if (code == "C") return "Gerado a partir do Cadastro do Cliente/Fornecedor.";
    return code == "D" ? "Foi informado diretamente na digitação." : "NÃO IDENTIFICADO - " + code;
}

// A customer or supplier as a document was recorded with.
struct TFRMCONTAAFIMOSTRA : RecordView {
    TFRMCONTAAFIMOSTRA() : RecordView(versions) {
        using namespace TzncnpjieTRATA;
        setWindowTitle("Mostra Arquivo Fiscal de Cliente e Fornecedor");
        auto page = body();
        const QString kind = OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoTEXTO, versions.text("TIPCODAFI")).toString();
        page.row("Código", value("CODIGOAFI"), "Sequência", value("SEQCODAFI"),
                 label("TIPCODAFI", kind, colors::Red));
        page.row("Razão Social", shown("RAZSOCAFI", versions.text("RAZSOCAFI"), 50));
        page.row("Logradouro", shown("ENDEREAFI", versions.text("ENDEREAFI"), 50));
        page.row("Número", value("NUMENDAFI"), "Complemento", value("COMPENDAFI"));
        page.row("Bairro", value("BAIRROAFI"), "Cep", value("CEPAFI"));
        page.row("Município", value("CIDADEAFI"), "Estado", value("ESTADOAFI"));
        page.row("C.N.P.J./C.P.F.", shown("CGCCPFAFI", CGC_EDITA(versions.text("CGCCPFAFI")), 18),
                 "Inscrição Suframa", value("ISUFRAAFI"));
        page.row(
            "Inscrição Estadual",
            shown("INSCRAFI",
                  IE_EDITA(versions.text("INSCRAFI"), versions.text("ESTADOAFI"), deftamTAMANHO_FIXO), 18),
            "Contribuinte de ICMS ?", shown("CONTRIAFI", yesOrNo(versions.text("CONTRIAFI"))));
        page.row("Data Contábil do Primeiro Documento", value("DATPRIAFI"));
        page.row("Data Contábil do Último Documento", value("DATULTAFI"));
        page.row("Origem", shown("ORIGEMAFI", originOfVersion(versions.text("ORIGEMAFI"))));
        page.row("Registro", recordPlace());
    }
};

class TFRMLIVRODOCMOSTRA : public RecordView {
  public:
    TFRMLIVRODOCMOSTRA() : RecordView(documents) {
        setWindowTitle("Consulta de Documentos Fiscais - Mês Referência: " +
                       TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, m_document.DATCONTDOC) +
                       " - Documento: " + m_document.NUMNOTADOC);
        addGeneral(body().tab("Geral"));
        addService(body().tab("Serviço"));
        addTaxes(body().tab("Nota Fiscal"));
        if (!VERIFICAseARQUIVOestaVAZIO(DMLIVROS.TBLIVROMER)) addProducts(body().tab("Produtos"));
        addInstalments(body().tab("Contas a Pagar"));
        addVolumes(body().tab("Volumes"));
        addAuthorisation(body().tab("NF_e / Cancela"));
        addRemarks(body().tab("Outras/Obs/CCe"));
        addForeignTrade(body().tab("Exterior"));

        actions(BTNCLIFOR, BTNCONTABIL);
        BTNCONTABIL.setEnabled(znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL);
        connect(&BTNCLIFOR, &QPushButton::clicked, this, [this] { showParty(); });
        connect(&BTNCONTABIL, &QPushButton::clicked, this, [] {
            REGISTRA("BTNCONTABIL");
            LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(lanLIVROS_DOC_FISCAL, documents);
        });
    }

  private:
    void addGeneral(Panel page);
    void addService(Panel page);
    void addTaxes(Panel page);
    void addWithholdings(Panel cells);
    void addProducts(Panel page);
    void addInstalments(Panel page);
    void addVolumes(Panel page);
    void addAuthorisation(Panel page);
    void addRemarks(Panel page);
    void addForeignTrade(Panel page);
    void showParty();

    QWidget& flag(const char* column) { return shown(column, yesOrNo(documents.text(column)), 7); }
    QWidget& protocol(const char* column) {
        const QString number = documents.text(column);
        return shown(column, number.isEmpty() ? kNone : TRANSFGERAL(number, "#.##.##.##########"), 18);
    }
    QWidget& numberedLines(const char* name, QStringList texts) {
        for (int place = 0; place < texts.size(); ++place)
            texts[place].prepend(TznOBRVCL::INTtoSTR_ESPACOS(place + 1, 2) + ") ");
        return lines(name, texts);
    }
    // Headings stay above the columns of the list, in its font.
    void addList(Panel page, const char* name, const QStringList& headings, const QStringList& texts) {
        ListBox& list = adopt(*new ListBox(112, 12), name);
        list.setLines(texts);
        QWidget& heading = label(QByteArray("TIT").append(name), headings.join('\n'));
        heading.setFont(list.font());
        heading.setContentsMargins(list.frameWidth() + 3, 0, 0, 0);
        page.add(heading);
        page.add(list);
    }

    const TmanLIVRODOC m_document = LIVRODOC_PREPVAR();
    const TmanCST_PISCOFINS m_situations{};
    CONTROL(Button, BTNCLIFOR, m_document.isEntry() ? "&Fornecedor" : "C&liente");
    CONTROL(Button, BTNCONTABIL, "&Contábil");
};

void TFRMLIVRODOCMOSTRA::addGeneral(Panel page) {
    const TmanLIVRODOC& document = m_document;
    const QString direction = ADM_TRTIPONFxxx(trtipntCODIGOZUNOtoTEXTO, document.TIPONFDOC).toString();
    const QString model = TRMODELOS(document.ESPECIEDOC, &DocumentModel::especie, &DocumentModel::descricao);
    page.row("No. Documento", value("NUMNOTADOC"),
             "Situação do Documento:", decoded("SITUADOC", ADM_TRSITUAxxx, trsitnfCODIGOZUNOtoTEXTOCOMPLETO),
             "Tipo", label("TIPONFDOC", direction, colors::Red));
    page.row("Modelo", value("ESPECIEDOC"), "Série", value("SERIEDOC"),
             label("NOMEMODELO", model, colors::Red));
    page.row("Data Contábil", value("DATCONTDOC"), "Data da emissão", value("DATAEMIDOC"));
    page.row(document.isEntry() ? "Fornecedor" : "Cliente",
             shown("CLIFORDOC", document.CLIFORDOC + " / " + document.SEQCODDOC, 17),
             label("RAZSOCAFI", document.omanCONTAAFI.campRAZSOCAFI));

    auto [left, right] = page.columns<2>();
    auto values = left.group("Valores");
    values.row("Valor Total da Nota", value("VALCONTDOC"));
    values.row("Valor Total dos Produtos", amount("TOTVALITEMER", document.TOTVALITEMER()));
    values.row("Valor do Desconto", value("VALDESCDOC"));
    values.row("Valor Líquido Nota", value("VALLIQDOC"));
    auto freeZone = left.group("Desconto Zona Franca");
    freeZone.row("ICMS", value("VALZICMDOC"));
    freeZone.row("IPI", value("VALZIPIDOC"));

    auto codes = right.group("Classificação");
    codes.row("Base de faturamento ?", decoded("MATBASFATD", ADM_TRMATBASFxxx, trgerCODIGOtoTEXTO),
              "Compõe DNF ?", shown("FLGNOTDNF", yesOrNo(BOLtoSTR(document.ISFLGNOTDNF))));
    codes.row("Regime Tributário", decoded("REGITRIDOC", INS_TRREGITRIxxx, trgerCODIGOtoTEXTO));
    codes.row("Forma de Pagamento", decoded("FORMAPGDOC", TRINFOPAGxxx, trinfopagCODIGOZUNOtoTEXTOCOMPLETO));
    codes.row("Meio de Pagamento", decoded("INFPAGDOC", TRMEIOPAGxxx, trmeiopagCODIGOZUNOtoTEXTOCOMPLETO));
    codes.row("Código serviço", value("CODSERDOC"), "Centro de custo", value("CODCENDOC"));
    codes.row("NF do próprio emitente ?",
              shown("NFPROPRDOC", yesOrNo(BOLtoSTR(document.IDENTIFICA_NOTAdoPROPRIO_EMITENTE()))),
              "Código da Empresa", value("CODEMPDOC"));
    codes.row("Pedido de Compra do Estoque", value("NUMPEDDOC"));
    codes.row("Indicador de Presença do comprador:",
              shown("INDPRESDOC", TRINDPRESxxx.textOf(document.INDPRESDOC)));

    page.row("Incluido em - Hora - por:",
             shown("DATAINC", OBR_DATAALT(documents.date("DATAINC"), documents.text("HORAINC"),
                                          documents.text("QUEMINC"), deftamTAMANHO_VARIAVEL)),
             "Alterado em - Por :", stamp("DATAALT", "QUEMALT"));
    page.row("Origem", shown("ORIGEMDOC", LIVRODOC_TRORIGEMDOC(document.ORIGEMDOC)), "Registro",
             recordPlace());
}

void TFRMLIVRODOCMOSTRA::addService(Panel page) {
    const auto situation = [this](const char* column) -> QWidget& {
        return shown(column, m_situations.CST_PIS_COFINS_PESQNOME(documents.text(column), sdaCOM_CODIGO));
    };
    page.row("CST do PIS da Nota", situation("CSTPISDOC"));
    page.row("CST do Cofins da Nota", situation("CSTFINDOC"));
    page.row("Município prestação do Serviço", value("MUNPREDOC"));
    page.row("Data da prestação do serviço", value("DPRESERDOC"));
    page.row("Código de verificação da Nota Fiscal de Serviço", value("CODVERNFES"));
}

void TFRMLIVRODOCMOSTRA::addTaxes(Panel page) {
    page.headings("", "Base cálculo", "Alíquota", "Valor imposto", "Isento", "Outras", "Não Creditado");
    page.cells("ICMS:", value("INCICMDOC"), rate("ALIQICMDOC"), value("VALICMDOC"), value("ISENTOICM"),
               value("OUTRASICM"), kNone);
    page.cells("IPI:", value("INCIPIDOC"), rate("ALIQIPIDOC"), value("VALIPIDOC"), value("ISEIPIDOC"),
               value("OUTIPIDOC"), value("NAOCREIPI"));
    page.cells("ICMS ST:", value("INCSTRDOC"), kNone, value("VALSTRDOC"));
    page.cells("PIS da operação:", value("INCPISCDOC"), rate("ALIPISCDOC"), value("VALPISCDOC"));
    page.cells("Cofins operação:", value("INCFINCDOC"), rate("ALIFINCDOC"), value("VALFINCDOC"));
    page.cells("Crédito SN:", kNone, rate("ALISIMCDOC"), value("VALCREICMD"));
    addWithholdings(page);
    page.row("Total de Pis/ Cofins/Csll:",
             amount("TOTALRETPCC", m_document.VRETPISDOC + m_document.VRETFINDOC + m_document.VRETCSODOC),
             "Valor do IPI devolvido", value("VDEVIPIDOC"), "Base de cálculo do Crédito:",
             shown("NATBCREDOC", m_situations.BC_PC_PESQNOME(m_document.NATBCREDOC, sdaCOM_CODIGO)));
    page.row("Valor total do ICMS Interestadual", "FCP", value("VICMFCPDOC"), "UF Destino",
             value("VICMUFDDOC"), "UF Remet.", value("VICMUFRDOC"));
}

void TFRMLIVRODOCMOSTRA::addWithholdings(Panel cells) {
    cells.cells("", "", "", "", "", "", "Retenção ?", "Código de Retenção");
    cells.cells("ISS retenção :", value("INCIDEISS"), rate("ALIQISSDOC"), value("VALISSDOC"),
                value("VALMATISS"), value("VALSUBISS"), flag("FRETISSDOC"));
    cells.cells("IRRF retenção:", value("INCIDEIRF"), rate("ALIQIRFDOC"), value("VRETIRFDOC"), kNone, kNone,
                flag("FRETIRFDOC"), value("CODRETIRF"));
    cells.cells("INSS retenção:", value("INCIDEINS"), rate("ALIQINSDOC"), value("VRETINSDOC"), kNone, kNone,
                flag("FRETINSDOC"), value("CODRETINS"));
    constexpr struct {
        const char *title, *base, *withheld;
    } contributions[] = {{"PIS retenção:", "VALBASPISD", "VALRETPIS"},
                         {"Cofins retenção:", "VALBASFIND", "VALRETFIN"},
                         {"CSLL retenção:", "VALBASCSOD", "VALRETCSO"}};
    for (const auto& [title, base, withheld] : contributions)
        cells.cells(
            title, value(base), kNone, value(withheld), kNone, kNone,
            shown(QByteArray("F").append(withheld), documents.number(withheld) != 0 ? "Sim" : "Não", 7));
}

void TFRMLIVRODOCMOSTRA::addProducts(Panel page) {
    addList(
        page, "LSTPRODUTOS",
        {"     Produto  Depósito  NCM           Un.      Qtde      V. unitário   Valor Total   Desconto  (*)  CFOP produto",
         "           Base de cálculo   Aliq. Tipo   Imposto  CST     Isento     Outras  Não cred."},
        PREPARA_DADOSdosPRODUTOS(m_document, IDENTIFICAseCFOPdeIMPORTACAO(m_document.CODFISDOC)));
    page.add(label("LEGENDA", "(*) Efetua movimentação do estoque ?"));
}

void TFRMLIVRODOCMOSTRA::addInstalments(Panel page) {
    page.row("Total de parcelas:", value("TOTPARDOC"), "Referência do pagamento:", value("PREFCOMDOC"));
    addList(
        page, "LSTPARCELAS",
        {"  Laçto  Vencimento  Prevista  Valor a Pagar C.corrente   Aprop.   Projeto    Eventos contábeis   Situação"},
        PREPARA_DADOSdasPARCELAS(m_document.omanTBPARCCONTAS));
}

void TFRMLIVRODOCMOSTRA::addVolumes(Panel page) {
    page.row("Transportadora", value("CODTRANDOC"));
    page.row("Placa do veiculo", value("PLACADOC"), "Estado da Placa", value("ESTPLACDOC"));
    page.row("Modalidade do frete",
             shown("CODFRETDOC", TRCODFRETxxx(trfreCODIGOZUNOtoTEXTO, m_document.campCODFRETDOC).toString()));
    page.row("Tipo de Transporte", decoded("TPTRANSDOC", TRTPTRANSxxx, trgerCODIGOtoTEXTO));
    page.row("Qtde volumes", amount("PACQTDEDOC", "@E 99,999,999"), "Espécie", value("PACESPEDOC"), "Marca",
             value("PACMARCDOC"), "Número", value("PACNUMEDOC"));
    auto [left, right] = page.columns<2>();
    auto weight = left.group("Peso Total (Em Kg)");
    weight.row("Bruto", amount("PESOBRUDOC", "@E 99,999,999.999"));
    weight.row("Líquido", amount("PESOLIQDOC", "@E 99,999,999.999"));
    auto expenses = right.group("Despesas acessórias");
    expenses.row("Valor Frete", value("VALFREDOC"));
    expenses.row("Seguro", value("VALSEGDOC"));
    expenses.row("Outras", value("VALOUTDOC"));
    expenses.row("Total acessórias", value("DESPACEDOC"));
}

void TFRMLIVRODOCMOSTRA::addAuthorisation(Panel page) {
    page.row("Chave de Acesso da Nota Fiscal Eletrônica",
             shown("IDENFEDOC", TchaveNfeTRATA::NFe_EDITA_CHAVEdeACESSO(m_document.IDENFEDOC), 54));
    page.row("Protocolo de autorização de uso", protocol("PROTNFEDOC"));
    page.row("No.Série SAT", value("NRSATDOC"));
    page.row("CPF/CNPJ da NF Paulista", value("CGCDOC"));
    page.row("Protocolo de cancelamento", protocol("PROTNFECAN"), "Data do evento", value("DATACANDOC"));
    page.group("Motivo:").add(lines("DESCRCANDOC", {ARRAYtoSTRING(m_document.KTBDESCRCANDOC, {})}));
}

void TFRMLIVRODOCMOSTRA::addRemarks(Panel page) {
    auto [left, right] = page.columns<2>();
    left.group("Observações de interesse do Fisco")
        .add(numberedLines("OBSDOCFISCO", m_document.KTBOBSDOCFISCO));
    right.group("Observações de interesse do Contribuinte (empresa)")
        .add(numberedLines("OBSDOCEMPRESA", m_document.KTBOBSDOCEMPRESA));
    page.row("Inscrição Estatual Substituto Tributário", value("INSSUBTDOC"), "Alíquota Interna",
             rate("ALIINTICMD"));
    page.row("Finalidade de Emissão da NFe",
             decoded("NFCOMPLDOC", OBR_TRFINANFExxx, notcmlCODIGOZUNOtoTEXTO));
    page.group("Dados do Formulário")
        .row("Código AIDF", value("CODAIDFDOC"), "Inicial", amount("FORINIDOC", "@E 9,999,999"), "Final",
             amount("FORFINDOC", "@E 9,999,999"));
    page.group("Nota Fiscal Referenciada")
        .row("Chave de acesso", shown("NFREFEDOC", m_document.NFREFEDOC, 44), "Data emissão",
             value("DTREFEDOC"));
    auto letter = page.group("Carta de Correção");
    letter.row("Data:", value("DATCCEDOC"), "Evento:", value("NUMEVECCED"), "No. Protocolo",
               protocol("PROTNFECCE"));
    letter.add(lines("DESCRCCEDOC", {ARRAYtoSTRING(m_document.KTBDESCRCCEDOC, {})}));
}

void TFRMLIVRODOCMOSTRA::addForeignTrade(Panel page) {
    auto imports = page.group("Dados de Importação");
    imports.row("Base cálculo", value("VALBASIMPD"), "Valor imposto", value("VALIMPIMPD"));
    imports.row("Valor do IOF", value("VALIOFIMPD"), "Siscomex", value("VALSISCOMD"));
    imports.row("Pis importação", value("VALPISIMPD"), "Cofins importação", value("VALFINIMPD"));
    imports.row("Ato declaratório DrawBack", value("DRAWBACDOC"));
    auto declaration = page.group("Declaracao de Importação/Exportação");
    declaration.row(
        "Tipo do documento",
        shown("TDOCIMPDOC",
              ADM_TRTDOCIMPxxx(trtpdocCODIGOtoTEXTOCOMPLETO, m_document.campTDOCIMPDOC).toString()));
    declaration.row("No. da declaração", shown("NDOCIMPDOC", m_document.campNDOCIMPDOC, 15),
                    "Data do Registro", value("DTREGDIDOC"));
    auto shipment = page.group("Dados do Desembaraço / Embarque");
    shipment.row("Local de desembaraço / Embarque", shown("LOCEXTDOC", m_document.campLOCEXTDOC, 40));
    shipment.row("Estado", value("ESTEXTDOC"), "Data", value("DATEXTDOC"));
}

void TFRMLIVRODOCMOSTRA::showParty() {
    REGISTRA("BTNCLIFOR");
    if (seekByKey(versions,
                  {m_document.omanCONTAAFI.campTIPCODAFI, m_document.CLIFORDOC, m_document.SEQCODDOC}))
        TFRMCONTAAFIMOSTRA().exec();
    else
        APRESENTA_KMENS(
            "DADOS DO CLIENTE/FORNECEDOR SOLICITADO INEXISTENTE NO ARQUIVO FISCAL.\r\n"
            "SERA UTILIZADO O CADASTRO DO CLIENTE/FORNECEDOR ATUAL, SE EXISTIR.");
}

}  // namespace

void LIVRODOC_MOSTRA() {
    REGISTRA("LIVRODOC_MOSTRA");
    TFRMLIVRODOCMOSTRA().exec();
}
