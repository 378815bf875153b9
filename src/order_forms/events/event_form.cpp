#include "order_forms/events/event_form.h"

#include "einvoice/nfse/nfse_cancellation.h"
#include "einvoice/nfse/nfse_result.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/record/order.h"
#include "parties/customers.h"

using TznOBRVCL::DTOC;

static constexpr int kShortestText = 15;

EventForm::Wording EventForm::cancellationWording(const QString& caption, const QString& noteCaption) {
    return {.caption = caption,
            .noteCaption = noteCaption,
            .textCaption = "Motivo do Cancelamento",
            .customer = "LBLCODCLIPED",
            .memo = "MEMDESCRCANPED",
            .longest = 240,
            .type = opeMOTIVOdoCANCELAMENTO,
            .whenEmpty = "MOTIVO DO CANCELAMENTO NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.",
            .whenShort = "MOTIVO DO CANCELAMENTO DEVERÁ TER PELO MENOS 15 CARACTERES."};
}

EventForm::EventForm(const StoredOrder& order, const Wording& wording)
    : m_order(order),
      KHORAdoEVENTO(TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8)),
      m_wording(wording),
      m_memo(adopt(*new MemoEdit(wording.longest > 255 ? 10 : 4, wording.longest), wording.memo)) {
    setWindowTitle(wording.caption);
    BTNCANCELA.setText("&Não");
    BTNCANCELA.setObjectName("BTNNAO");
}

Panel EventForm::showNote(Panel place) {
    LBLNUMEROPED.setNum(m_order.campNUMEROPED);
    LBLNUMNFPED.setNum(m_order.campNUMNFPED);
    Panel note = place.group("Identificação da Nota Fiscal");
    note.row("No. do Pedido", LBLNUMEROPED);
    note.row(m_wording.noteCaption, LBLNUMNFPED);
    note.row("Cliente:", adopt(*new QLabel(CONTACLI.PESQNOME(m_order.campCODCLIPED)), m_wording.customer));
    return note;
}

Panel EventForm::showTimes(Panel place, const QString& caption, int daysAllowed) {
    const QString issued = DTOC(m_order.campDATCONTPED);
    LBLEMISSAONF.setText(m_order.campHORNFEPED.isEmpty() ? issued : issued + " as " + m_order.campHORNFEPED);
    LBLGERACAOCCe.setText(DTOC(znGERAL.DATADIA) + " as " + KHORAdoEVENTO);
    LBLLIMITEGERACAO.setText(DTOC(m_order.campDATCONTPED.addDays(daysAllowed)));
    Panel times = place.group("Datas");
    times.row("Emissão da Nota:", LBLEMISSAONF);
    times.row(caption, LBLGERACAOCCe);
    if (daysAllowed != kNoLimit) times.row("Limite para geração", LBLLIMITEGERACAO);
    return times;
}

void EventForm::askForText() {
    // The table keeps no blanks at the end of a line.
    QString proposed;
    for (const QString& line : FATUROPE_LEITEM({m_order.campNUMEROPED, m_wording.type}))
        proposed += line.leftJustified(kTextLineLength);
    m_memo.setText(proposed.trimmed());

    const auto count = [this] { LBLTAMANHODADESCRICAO.setNum(int(m_memo.text().size())); };
    count();
    connect(&m_memo, &MemoEdit::textChanged, this, count);
    setMandatory(m_memo);
    Panel group = body().group(m_wording.textCaption);
    group.add(m_memo);
    group.row(QString("Tamanho do texto: Mínimo %1 e Máximo %2 caracteres, Atual:")
                  .arg(kShortestText)
                  .arg(TRANSF(m_wording.longest, "@T 9,999")),
              LBLTAMANHODADESCRICAO);
}

bool EventForm::confirm() {
    const QString objection = text().isEmpty() ? m_wording.whenEmpty
                              : text().size() < kShortestText
                                  ? m_wording.whenShort + "\r\nISTO É UMA EXIGÊNCIA LEGAL."
                                  : QString();
    if (APRESENTA_KMENS(objection) && proceed()) return true;
    if (focusWidget() == &BTNOK) showField(m_memo);
    return false;
}

void tellOfCancellation(const StoredOrder& order, bool isCancelledAtCity) {
    QString text = "Cancelamento concluído com Sucesso.";
    if (!isCancelledAtCity && order.campNUMNFEPED != 0)
        text +=
            "\r\nNA PREFEITURA A NOTA CONTINUA VÁLIDA. CANCELE-A TAMBÉM NO SITE DA PREFEITURA.\r\n"
            "No. da NFeS: " +
            numberAtCity(order);
    else if (!isCancelledAtCity && mayHaveNoteAtCity(order))
        text +=
            "\r\nA PREFEITURA PODE TER EMITIDO A NOTA DO RPS, QUE ENTÃO CONTINUA VÁLIDA LÁ.\r\n"
            "VERIFIQUE NO SITE DA PREFEITURA E CANCELE-A TAMBÉM.\r\nNo. da RPS: " +
            QString::number(order.campNUMNFPED);
    TznOBRVCL::MENSAGEM(text, somSUCESSO, kCancellationCaption);
}
