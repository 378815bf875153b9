#include "documents/nfe/danfe_printing.h"

#include "documents/drawn_document.h"
#include "documents/nfe/danfe.h"
#include "einvoice/events/event_recording.h"
#include "einvoice/nfe/note_dispatch.h"
#include "einvoice/nfe/note_xml.h"
#include "einvoice/nfe/order_run.h"
#include "einvoice/tools/note_search.h"
#include "framework/net/mail_settings.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"
#include "orders/texts/order_mail.h"
#include "orders/usual_ranges.h"
#include "platform/files/file_operations.h"

bool printDanfe(PageDocument& pages, TznTRATANFeM& invoices, const TznTRATANFeM::DanfeRequest& request,
                const QStringList& cancelled) {
    TNFeDANFERaveCB printout(pages);
    printout.chavesCanceladas = cancelled;
    printout.CNPJdoLogo = DMARQUIVOS.TBEMPREINS.text("CGCINS");
    printout.ImprimirHoraSaida =
        TiniTRATA(iniCONFIG_EMPRESA).LEITURA_INI("INSTEMPRESA", "IMPRIMEHORA", "N") == "S";
    return invoices.IMPRIMIR_DANFE_RAVE(printout, request);
}

QStringList cancelledNoteOf(const StoredOrder& order) {
    return order.campSITUAPED == "C" ? QStringList{order.campIDENFEPED} : QStringList();
}

// Its file doesn't tell that the note was cancelled since: whoever gets it would book it.
bool mailNote(const TmanFATURPED& order, const QString& file, const QString& subject) {
    return ENVIA_EMAIL_SOBRE_NFE(order, order.campSITUAPED == "C" ? ftCANCELAMENTO : ftEMISSAO, subject,
                                 {file, PREP_NOMEdoARQUIVOdaNFEemPDF(order.campIDENFEPED)});
}

namespace {

// DANFEs as a document that goes to the preview, the printer or a PDF file.
class DanfeDocument : public TznRAVEREPORT {
  public:
    [[nodiscard]] bool askForOutput(const QString& title, const QStringList& explanation) {
        ISTEMRQUIVOparaPDF = KISSEMPRE_RETRATO = true;
        for (const QString& line : explanation) AADD(line);
        return RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, title, opccabecSEM_CABECALHO);
    }

  protected:
    bool add(const QString& file, bool writesPdf, const QStringList& cancelled = {}) {
        return printDanfe(pages(), oznTRATANFeM, {file, KDEVICE_SELECIONADO != opcdevIMPRESSORA, writesPdf},
                          cancelled);
    }
    // Its file is offered under the number of the note, or of the first and the last one.
    void nameAfter(const QString& key) {
        const QString number = QString::number(TchaveNfeTRATA::NUMEROdaCHAVE(key));
        if (m_firstNumber.isEmpty()) m_firstNumber = number;
        KNOMEdoDOCUMENTO = "DANFE " + m_firstNumber + (number == m_firstNumber ? "" : " a " + number);
    }

    TznTRATANFeM oznTRATANFeM;

  private:
    QString m_firstNumber;
};

struct TFRMRELrvEMISSAOdeNFePRODUTO : SelectionForm {
    TFRMRELrvEMISSAOdeNFePRODUTO() : SelectionForm("Parâmetros para Notas fiscais dos Pedidos de Vendas") {
        setMandatory(orders.first);
    }

    NumberRange& orders = numbers(rangeOfOrders("NUMEROPED"));
    QCheckBox& CHKENVIAEMAIL =
        remembered(option("CHKENVIAEMAIL", "Envia o XML e o DANFE ao cliente por E-mail ?", true),
                   "NFELETRONICA", "ENVIAEMAILDANFE");

    bool checkSelection() override {
        return orders.from > 0 ||
               refuse(orders.first, "NÚMERO DO PEDIDO INICIAL NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.");
    }
};

// Draws no number and changes no order.
class NotesOfOrders : public DanfeDocument {
  public:
    explicit NotesOfOrders(const NumberRange& range) : m_range(range) {}

    int KPEDIDOSnoINTERVALO = 0;

    void mailCustomers() {
        IMPINICIALIZA(int(m_toMail.size()), "Aguarde. Enviando as Notas Fiscais por E-mail...");
        for (int index = 0; index < m_toMail.size() && !INTERROMPE_EMISSAO(); ++index) {
            TmanFATURPED order;
            const auto& [number, file] = m_toMail[index];
            if (loadOrder(order, number) && mailNote(order, file, "Emissão de Nota Fiscal Eletrônica"))
                continue;
            const bool hasSender = TtrataEMAIL().IDENTIFICA_EMAILdaEMPRESA();  // without one no note can go
            if (!hasSender || (index + 1 < m_toMail.size() &&
                               !SIM_NAO("Continua o envio dos E-mails das demais notas ?", "S")))
                break;
        }
    }

  private:
    void RavePrint() override {
        QList<int> numbers;
        const auto orders = cursorByKey(DMFATURA.TBFATURPED);
        for (orders->seekNearest({m_range.from});
             !orders->atEnd() && orders->integer("NUMEROPED") <= m_range.to; orders->next())
            numbers << orders->integer("NUMEROPED");
        IMPINICIALIZA(int(numbers.size()), "Aguarde. Imprimindo os DANFEs solicitados...");
        for (int index = 0; index < numbers.size() && !INTERROMPE_EMISSAO(); ++index) {
            TmanFATURPED order;
            if (!loadOrder(order, numbers[index]) || !ISNFeMERCADORIA(order) || order.campEMITENFPED != "S" ||
                order.campSITUAPED == "I")
                continue;
            ++KPEDIDOSnoINTERVALO;
            order.isIssuedOrCancelled() ? addIssued(order) : addUnsent(order);
        }
    }

    void addIssued(const TmanFATURPED& order) {
        const QString file = TznxmlTRATA::LOCALIZA_NOTA_AUTORIZADA(order.campIDENFEPED, msgCOM_MENSAGEM);
        if (file.isEmpty() || !add(file, true, cancelledNoteOf(order))) return;
        nameAfter(order.campIDENFEPED);
        if (order.campSITUAPED == "S") m_toMail.append({order.campNUMEROPED, file});
    }

    // As it would be sent now. Only this needs the certificate.
    void addUnsent(TmanFATURPED& order) {
        if (!order.awaitsAuthority()) prepareToLeaveToday(order);
        if (!m_canSign) m_canSign = oznTRATANFeM.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA);
        if (*m_canSign &&
            APRESENTA_KMENS(PREP_CONTACLIparaEMISSAOdaNFeM(order.campCODCLIPED),
                            QString("Número Pedido: %1").arg(order.campNUMEROPED)) &&
            FORMATACAOdoXMLdaNFdePRODUTOS(order, oznTRATANFeM.oznNFEMeNFES, NotePurpose::Preview))
            add({}, false);
    }

    const NumberRange& m_range;
    std::optional<bool> m_canSign;
    QList<std::pair<int, QString>> m_toMail;  // orders with their files
};

class TFRMRELDANFEAVULSO : public Form {
  public:
    TFRMRELDANFEAVULSO() {
        setWindowTitle("Emissão do DANFE avulso");
        body().group("Nota Fiscal Eletrônica").row("Arquivo XML", TXTARQUIVO);
        TXTARQUIVO.setMaxLength(260);
        setMandatory(TXTARQUIVO);
        lookUp(TXTARQUIVO, [this] {
            const QString chosen = DIALOGO_LER_ARQUIVO(arqtipoXML, "Arquivo XML da Nota Fiscal", file());
            if (!chosen.isEmpty()) TXTARQUIVO.setText(chosen);
        });
    }
    QString file() const { return TXTARQUIVO.text().trimmed(); }

  private:
    bool confirm() override {
        return files::fileExists(file()) ||
               APRESENTA_KMENS(
                   "ARQUIVO XML INFORMADO NÃO FOI LOCALIZADO NO DISCO. UTILIZE F8 PARA ESCOLHER O ARQUIVO.");
    }

    CONTROL(LineEdit, TXTARQUIVO, 70);
};

class NoteOfFile : public DanfeDocument {
  public:
    QString file;

  private:
    // The files of the company's own notes do not tell that they were cancelled since; their orders do.
    void RavePrint() override {
        QStringList cancelled;
        const QStringList parts =
            TznxmlTRATA::LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM).split("<chNFe>").mid(1);
        for (const QString& part : parts) {
            nameAfter(part.left(44));
            for (const FoundNote& note :
                 findNotes(TchaveNfeTRATA::NUMEROdaCHAVE(part.left(44)), tpnfDEMERCADORIA))
                if (note.key == part.left(44) && note.situation == "C") cancelled << note.key;
        }
        add(file, false, cancelled);
    }
};

}  // namespace

void REL_rvEMISSAOdeNFePRODUTO() {
    REGISTRA("=1=>REL_rvEMISSAOdeNFePRODUTO");
    if (!USUACESSO(KFUNCAO_EMISSAOdeNFeM)) return;
    const OpenTables tables(EMISSAOnfePRODUTOS_ARQUIVOS());
    if (!tables) return;
    TFRMRELrvEMISSAOdeNFePRODUTO form;
    NotesOfOrders notes(form.orders);
    if (!notes.askForOutput("EMISSÃO DO DANFE",
                            {"   Esta função irá emitir o DANFE das Notas Fiscais Eletrônicas de",
                             "produtos dos pedidos informados, podendo enviar ao cliente, por",
                             "E-mail, o XML e o DANFE de cada nota autorizada.",
                             "   Os pedidos ainda não autorizados pela SEFAZ são emitidos somente",
                             "para conferência, SEM VALOR FISCAL."}) ||
        !form.exec())
        return;
    if (notes.Execute() && form.CHKENVIAEMAIL.isChecked()) notes.mailCustomers();
    notes.ENCERRA_EMISSAO(notes.KPEDIDOSnoINTERVALO ? krPARA_CONTINUAR : krREGISTRO_DISPONIVEL);
}

void REL_DANFEAVULSO() {
    REGISTRA("=1=>REL_DANFEAVULSO");
    const OpenTables tables(noteSearchTables());
    if (!tables) return;
    NoteOfFile note;
    TFRMRELDANFEAVULSO form;
    if (!note.askForOutput("EMISSÃO DO DANFE AVULSO",
                           {"   Esta função irá emitir o DANFE de uma Nota Fiscal Eletrônica, da",
                            "empresa ou de terceiros, a partir do seu arquivo XML."}) ||
        !form.exec())
        return;
    note.file = form.file();
    note.Execute();
    note.ENCERRA_EMISSAO(krPARA_CONTINUAR);
}
