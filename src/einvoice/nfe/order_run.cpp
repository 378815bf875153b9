#include "einvoice/nfe/order_run.h"

#include <QScopedValueRollback>

#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "framework/ui/run_remarks.h"

void OrderRun::run(const QString& title, const QStringList& explanation, const std::function<bool()>& work) {
    const Printout printout{
        .title = title,
        .width = 100,
        .explanation = explanation,
        .headings = {
            " No. do   No. da   Código       Data da    Data do          Valor do",
            " Pedido    Nota   Cliente       emissão   Vencimento         Pedido   No. do Recibo    Obs",
            " ------   ------  -------       -------   ----------        --------  -------------    ---"}};
    oPRINT.run(printout, [&] {
        const QScopedValueRollback listed(remarksOfRun, &m_remarks);
        return oznTRATANFeM.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA) && work();
    });
}

void OrderRun::walk(const QString& progressTitle, const QList<quint32>& records,
                    const std::function<void(const Cursor&)>& visit) {
    const std::unique_ptr<Cursor> orders = DMFATURA.TBFATURPED.newCursor();
    TznBARRA bar;
    bar.INICIALIZA(int(records.size()), progressTitle);
    oznTRATANFeM.oznNFEMeNFES.oBARRA = &bar;
    m_current = orders.get();
    const auto forget = qScopeGuard([this] {
        oznTRATANFeM.oznNFEMeNFES.oBARRA = nullptr;
        m_current = nullptr;
    });
    oPRINT.TITESQ_HORA();
    for (const quint32 record : records) {
        bar.SO_CONTA();
        if (bar.RECUPERA_FLAGINTERROMPE()) return;
        if (!orders->goTo(record) || orders->isDeleted()) continue;
        ++KPEDPESQUISADOS;
        m_isCurrentPrinted = false;
        visit(*orders);
        for (const QString& remark : std::exchange(m_remarks, {})) IMPRIME_LINHAdoPEDIDO(remark);
        if (m_isCurrentPrinted)
            bar.ATUALIZA_TITULO_BARRA(progressTitle);  // it may have told of a slow service
    }
}

void OrderRun::IMPRIME_LINHAdoPEDIDO(const QString& message) {
    const Cursor& order = *m_current;
    const bool isFirst = !std::exchange(m_isCurrentPrinted, true);
    const QString receipt = order.text("RECNFEPED");
    if (isFirst)
        oPRINT.LINHA(1)
            .COLUNA(0, order.number("NUMEROPED"), "9999999")
            .COLUNA(0, order.number("NUMNFPED"), "999999999")
            .COLUNA(2, order.text("CODCLIPED"), 10)
            .COLUNA(1, order.date("DATCONTPED"))
            .COLUNA(3, order.date("VECTOPED"))
            .COLUNA(2, order.number("VALCONTPED"), "@E 999,999,999.99")
            .COLUNA(2, receipt.toLongLong() ? receipt : QString(), 15);
    if (message == accepted && isFirst)
        oPRINT.COLUNA(2, message);
    else
        oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 5, message);
}

void OrderRun::printAccepted(const QString& protocol) {
    IMPRIME_LINHAdoPEDIDO(accepted);
    if (!protocol.isEmpty())
        IMPRIME_LINHAdoPEDIDO(QString("Nota Fiscal %1 autorizada. Protocolo: %2")
                                  .arg(m_current->integer("NUMNFPED"))
                                  .arg(protocol));
}

void OrderRun::printLine(const QString& text, int lines) {
    oPRINT.TEXTO_COM_CRLF(lines, oPRINT.COLAUX, text);
}

void OrderRun::printCount(const QString& caption, int count, const QString& hint, int lines) {
    printLine(caption + TRANSF(count, "@E 9999,999") + (hint.isEmpty() ? hint : " [" + hint + ']'), lines);
}

void OrderRun::printValue(const QString& caption, double value) {
    printLine(caption + TRANSF(value, "@E 999,999,999,999.99"));
}

void OrderRun::EMISSAOdosDADOSdoCERTIFICADOeAMBIENTE() {
    const TznCERTIFICADO& certificate = oznTRATANFeM.oznNFEMeNFES.oznCERTIFICADO;
    printLine("Ambiente de processamento....: " +
                  TznADM::NFe_TRAMBNFeXEMP(trambzunoCODIGOZUNOtoTEXTO, znGERAL.KNFEmAMBIENTE).toString(),
              2);
    printLine("Horário de verão ?...........: " +
              TRSIMNAO(BOLtoSTR(znGERAL.KISHORARIOdeVERAO), sdaSEM_CODIGO, trsnNAOASSUMENADA));
    printLine("Versão do Layout SEFAZ.......: " + znGERAL.KNFEmVersaoAtualCompleto);
    printLine(certificate.vtVALIDADEdoCERTIFICADOemTEXTO);
    printLine("Provedor do certificado......: " + certificate.vtPROVIDERNAME);
    printLine("Certificado utilizado........: " + certificate.vtNOMEdoCERTIFICADO);
}
