// The panel for a note whose state here may differ from the authority's.
#include "einvoice/tools/note_search.h"
#include "einvoice/tools/note_state.h"
#include "einvoice/tools/tools.h"
#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "nfe_model/document_formats.h"
#include "nfe_model/xml_store.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"
#include "platform/ui/form.h"

using TznxmlTRATA::EXTRACAOdeTAGdoXML;

class TFRMPFATNFEESTADO : public Form {
  public:
    explicit TFRMPFATNFEESTADO(TznTRATANFeM& invoices) : Form(Close), m_invoices(invoices) {
        setWindowTitle("Opções para tratamento de Nota Fiscal Eletrônica");
        body().row("No. do Pedido", TXTNUMEROPED, BTNCONSULTA);
        Panel here = body().group("No cadastro de pedidos"), there = body().group("Na SEFAZ");
        here.row("Nota Fiscal", LBLNUMNFPED);
        here.row("Chave de acesso", LBLIDENFEPED);
        here.row("Situação", LBLSITUAPED);
        there.row("Situação", LBLSITUACAO_SEFAZ);
        there.row("Protocolo", LBLPROTOCOLO);
        body().group("Acerto do pedido").add(MEMACERTO);
        MEMACERTO.setReadOnly(true);
        MEMACERTO.setMinimumWidth(fieldSize(MEMACERTO, 100).width());
        LBLSITUACAO_SEFAZ.setWordWrap(true);
        letEscapeClose();
        actions(BTNATUALIZA);
        setMandatory(TXTNUMEROPED);
        setEnterButton(BTNCONSULTA);

        connect(&TXTNUMEROPED, &QLineEdit::textEdited, this, [this] { clear(); });
        connect(&BTNCONSULTA, &Button::clicked, this, [this] { ask(); });
        connect(&BTNATUALIZA, &Button::clicked, this, [this] { correct(); });
        clear();
    }

  private:
    void clear() {
        for (QLabel* label : {&LBLNUMNFPED, &LBLIDENFEPED, &LBLSITUAPED, &LBLSITUACAO_SEFAZ, &LBLPROTOCOLO})
            label->clear();
        MEMACERTO.clear();
        BTNATUALIZA.setEnabled(false);
    }

    bool load() {
        const int number = TXTNUMEROPED.ASINTEGER();
        if (!loadOrder(m_order, number) && !loadOrder(m_order, number, cadFATURHPE))
            return APRESENTA_KMENS(
                "NÚMERO DO PEDIDO INFORMADO NÃO LOCALIZADO NO CADASTRO DE PEDIDOS NEM NO HISTÓRICO DE PEDIDOS.");
        return !m_order.campIDENFEPED.isEmpty() ||
               APRESENTA_KMENS("PEDIDO INFORMADO AINDA NÃO FOI ENVIADO PARA A SEFAZ.");
    }

    void ask() {
        clear();
        if (!load()) return showField(TXTNUMEROPED);
        m_situation = m_invoices.oznNFEMeNFES.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(
            m_order.campNUMNFPED, m_order.campIDENFEPED, znGERAL.vtSIGLAdaUFdaEMPRESA);
        if (!m_situation.isEmpty()) compare();
    }

    void compare() {
        m_state = compareWithAuthority(m_order, m_situation);
        LBLNUMNFPED.setText(
            QString("%1, série %2, de %3 - Cliente: %4")
                .arg(m_order.campNUMNFPED)
                .arg(m_order.campSERIEPED, TznOBRVCL::DTOC(m_order.campDATCONTPED), m_order.campCODCLIPED));
        LBLIDENFEPED.setText(DFeUtil::FormatarChaveAcesso(m_order.campIDENFEPED));
        LBLSITUAPED.setText(
            TznADM::ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoTEXTOCOMPLETO, m_order.campSITUAPED).toString());
        LBLSITUACAO_SEFAZ.setText(STATUSeMOTIVO(m_situation));
        LBLPROTOCOLO.setText(EXTRACAOdeTAGdoXML(m_situation, "nProt"));
        MEMACERTO.setText(m_state.steps.isEmpty() ? m_state.remark : m_state.steps.join('\n'));
        BTNATUALIZA.setEnabled(!m_state.steps.isEmpty());
    }

    void correct() {
        if (!SIM_NAO(m_state.steps.join("\r\n"), "N_Confirma o acerto do Pedido ?")) return;
        if (bringInto(m_state, m_order, m_invoices))
            TznOBRVCL::MENSAGEM("Pedido atualizado com Sucesso.", somSUCESSO);
        if (load()) compare();
    }

    TznTRATANFeM& m_invoices;
    TmanFATURPED m_order;
    QString m_situation;
    NoteState m_state;

    CONTROL(TZNGETINTEGER, TXTNUMEROPED, 7);
    CONTROL(Button, BTNCONSULTA, "&Consulta a SEFAZ", "edit-find");
    CONTROL(QLabel, LBLNUMNFPED);
    CONTROL(QLabel, LBLIDENFEPED);
    CONTROL(QLabel, LBLSITUAPED);
    CONTROL(QLabel, LBLSITUACAO_SEFAZ);
    CONTROL(QLabel, LBLPROTOCOLO);
    CONTROL(MemoEdit, MEMACERTO, 4);
    CONTROL(Button, BTNATUALIZA, "&Acerta o Pedido", "view-refresh");
};

void PFAT_NFEESTADO() {
    REGISTRA("=1=>PFAT_NFEESTADO");
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS() + noteSearchTables());
    if (tables)
        whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) { TFRMPFATNFEESTADO(invoices).exec(); });
}
