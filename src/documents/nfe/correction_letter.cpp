// The printout of a note's last correction letter, which takes the place of the earlier ones.
#include "documents/drawn_document.h"
#include "documents/nfe/danfe_printing.h"
#include "documents/nfe/legal_form.h"
#include "einvoice/events/event_recording.h"
#include "einvoice/tools/note_search.h"
#include "framework/codes/company_logo.h"
#include "framework/reports/selection_form.h"
#include "framework/state/folders.h"
#include "framework/state/trace.h"
#include "nfe_model/document_formats.h"
#include "nfe_model/xml_store.h"
#include "nfe_model/xml_text.h"
#include "parties/customers.h"

using namespace DFeUtil;
using namespace TznxmlTRATA;

namespace {

struct TFRMRELrvCCELETRONICA : SelectionForm {
    TFRMRELrvCCELETRONICA() : SelectionForm("Emissão da Carta de Correção Eletrônica") {
        setMandatory(TXTNUMNFPED);
    }

    TZNGETINTEGER& TXTNUMNFPED = single("TXTNUMNFPED", "No. da Nota Fiscal", *new TZNGETINTEGER(9));
    TmanFATURPED order;
    QString event;  // the stored document

    bool checkSelection() override {
        if (!loadNote(order, TXTNUMNFPED.ASINTEGER(), tpnfDEMERCADORIA)) return false;
        const RecordedLetters letters = lettersOf(order);
        if (letters.count == 0)
            return refuse(TXTNUMNFPED, "A NOTA FISCAL INFORMADA NÃO TEM CARTA DE CORREÇÃO ELETRÔNICA.");
        const QString letter = "-CCe-" + Poem_Zeros(letters.count, 2);
        for (const QString& file :
             ARQUIVOSdaNOTA(letters.lastDay, "procEventoNFe", order.campNUMNFPED, letter)) {
            event = LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
            if (EXTRACAOdeTAGdoXML(event, "chNFe") == order.campIDENFEPED) return true;
        }
        return refuse(
            TXTNUMNFPED,
            "O ARQUIVO XML DA CARTA DE CORREÇÃO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS.\r\nDiretório Padrão: " +
                DIRETORIOdosGRAVADOS(letters.lastDay));
    }
};

class CorrectionLetter : public TznRAVEREPORT {
  public:
    explicit CorrectionLetter(const TFRMRELrvCCELETRONICA& chosen)
        : m_order(chosen.order), m_event(chosen.event) {
        ISTEMRQUIVOparaPDF = KISSEMPRE_RETRATO = true;
    }

  private:
    QString value(const char* tag) const { return DesfazFiltroTextoXML(EXTRACAOdeTAGdoXML(m_event, tag)); }
    QString moment(const char* tag) const {
        return QDateTime::fromString(value(tag).left(19), Qt::ISODate).toString("dd/MM/yyyy hh:mm:ss");
    }

    void RavePrint() override {
        LegalForm form(page());
        if (m_order.campSITUAPED == "C")
            form.page.watermark("NF-e CANCELADA");
        else if (value("tpAmb") == "2")
            form.page.watermark("SEM VALOR FISCAL");
        heading(form);
        identification(form);
        const Table &company = DMARQUIVOS.TBEMPREINS, &customer = CONTACLI.table;
        party(form, "EMITENTE",
              {company.text("RAZAOSOC"), company.text("CGCINS"), PREP_ENDERECO_EMPRESA(prependEMPRESA),
               company.text("CIDADEINS"), company.text("ESTADOINS")});
        party(form, "DESTINATÁRIO / REMETENTE",
              {customer.text("RAZSOCCLI"), customer.text("CGCCLI"), PREP_ENDERECO_EMPRESA(prependCLIENTE),
               customer.text("CIDADECLI"), customer.text("ESTADOCLI")});
        text(form, "CONDIÇÕES DE USO", value("xCondUso"), 22, LegalForm::font(9));
        text(form, "CORREÇÃO", value("xCorrecao"), 100, LegalForm::font(11, true));
        form.fit(
            form.take(10),
            "Este documento é uma representação gráfica da CC-e, impressa apenas para informação, sem validade fiscal.\n"
            "A CC-e deve ser recebida e mantida em arquivo eletrônico XML, e pode ser consultada no portal da NF-e.",
            LegalForm::font(8), Qt::AlignHCenter);
        form.footer({});
    }

    void heading(LegalForm& form) {
        const QRectF area = form.take(22);
        TznADM::NFe_IDENTIFICA_LOGOdaEMPRESA();
        form.page.box(area.adjusted(0, 0, -84, 0));
        form.page.picture({area.left() + 1, area.top() + 1, 20, 20}, TznADM::vtLOGOdaEMPRESA);
        form.fit(area.adjusted(22, 0, -86, 0), "CC-e\nCARTA DE CORREÇÃO ELETRÔNICA",
                 LegalForm::font(13, true), Qt::AlignHCenter);
        form.accessKeyBars({area.right() - 84, area.top(), 84, 14.6}, value("chNFe"));
        form.field({area.right() - 84, area.top() + 14.6, 84, 7.4},
                   {0, "CHAVE DE ACESSO", FormatarChaveAcesso(value("chNFe")), Qt::AlignHCenter, true});
    }

    void identification(LegalForm& form) {
        const QString key = value("chNFe");
        form.title("NOTA FISCAL ELETRÔNICA");
        form.row({{30, "MODELO", key.mid(20, 2)},
                  {30, "SÉRIE", key.mid(22, 3)},
                  {54, "NÚMERO", FormatarNumeroDocumentoFiscal(key.mid(25, 9))},
                  {0, "DATA DA EMISSÃO", FormatDate(m_order.campDATCONTPED)}});
        form.title("EVENTO");
        form.row({{30, "SEQUÊNCIA", value("nSeqEvento")},
                  {30, "AMBIENTE", value("tpAmb") == "1" ? "Produção" : "Homologação"},
                  {54, "DATA E HORA DO EVENTO", moment("dhEvento")},
                  {0, "PROTOCOLO", value("nProt") + " - " + moment("dhRegEvento")}});
        form.row({{0, "SITUAÇÃO", value("cStat") + " - " + value("xMotivo")}});
    }

    struct Party {
        QString name, cnpj, street, city, state;
    };
    static void party(LegalForm& form, const QString& title, const Party& party) {
        form.title(title);
        form.row({{0, "NOME / RAZÃO SOCIAL", party.name}, {44, "CNPJ / CPF", FormatarCNPJCPF(party.cnpj)}});
        form.row({{0, "ENDEREÇO", party.street}, {74, "MUNICÍPIO", party.city}, {10, "UF", party.state}});
    }

    static void text(LegalForm& form, const QString& title, const QString& text, double height,
                     const PageFont& font) {
        form.title(title);
        const QRectF area = form.take(height);
        form.page.box(area);
        form.page.textBlock(area.adjusted(1.5, 1.5, -1.5, 0), text, font);
    }

    const TmanFATURPED& m_order;
    const QString& m_event;
};

}  // namespace

void REL_CCELETRONICA() {
    REGISTRA("=1=>REL_CCELETRONICA");
    const OpenTables tables(noteSearchTables());
    if (!tables) return;
    TFRMRELrvCCELETRONICA form;
    CorrectionLetter letter(form);
    letter.AADD("   Esta função irá emitir a última Carta de Correção Eletrônica");
    letter.AADD("registrada na SEFAZ para uma Nota Fiscal.");
    if (!letter.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "CARTA DE CORREÇÃO ELETRÔNICA",
                                             opccabecSEM_CABECALHO) ||
        !form.exec())
        return;
    letter.Execute();
    letter.ENCERRA_EMISSAO(krPARA_CONTINUAR);
}
