#include "orders/texts/order_mail.h"

#include "billing_tables/carriers.h"
#include "company/company_record.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/net/outgoing_mail.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "parties/customers.h"

static QStringList announcement(const TmanFATURPED& order, TftFUNCOES kind) {
    if (kind == ftCANCELAMENTO)
        return {"         Informamos que pelos motivos já expostos anteriormente estamos",
                "procedendo ao cancelamento da Nota Fiscal, conforme dados abaixo: ", "",
                "Motivo: " + ARRAYtoSTRING(order.KTBDESCRCANPED, {})};
    if (kind != ftEMISSAO)
        return {"         Segue em anexo a Carta de Correção Eletrônica no formato XML gerada",
                "pela nossa empresa, conforme regras determinadas pelo Ajuste SINIEF No. 01/07",
                "de 30 de Março de 2007 e também pela Nota Técnica 2011/03 que regulamentou o",
                "Registro de Eventos da NFe para a Carta de Correção.",
                "",
                "Motivo: " + ARRAYtoSTRING(order.KTBDESCRCCEPED, {})};
    QStringList lines = {"         Segue em anexo a Nota Fiscal Eletrônica no formato XML emitida",
                         "pela nossa empresa, conforme exige o paragráfo 7 da claúsula sétima do",
                         "AJUSTE SINIEF No. 07/05 de 05 de Outubro de 2005 e também o paragráfo",
                         "10 do Manual de Integração do Contribuinte (layout da distribuição)."};
    if (order.campSITUAPED == "D")
        lines += QStringList{"", "         Porém essa Nota Fiscal não foi homologada pela SEFAZ tendo",
                             "sido sua numeração denegada por alguma irregularidade de cadastro",
                             "do Emitente ou do Destinatário."};
    return lines;
}

QStringList nfeMailText(const TmanFATURPED& order, TftFUNCOES kind) {
    const QStringList opening = {"Referência: Nota Fiscal Eletrônica - " + znGERAL.KNFEmVersaoAtualCompleto,
                                 "", "Prezados Senhores: ", ""};
    const QStringList note = {"",
                              "Número da Nota: " + TznADM::noteNumber(order.campNUMNFPED),
                              "Valor total R$: " + moneyText(order.campVALCONTPED),
                              "Chave de acesso: " + order.campIDENFEPED,
                              "",
                              "Pesquisa de NFe: https://www.nfe.fazenda.gov.br/portal"};
    return opening + announcement(order, kind) + note;
}

bool ENVIA_EMAIL_SOBRE_NFE(const TmanFATURPED& order, TftFUNCOES kind, const QString& subject,
                           const QStringList& attachments) {
    REGISTRA("ENVIA_EMAIL_SOBRE_NFE");
    const OpenTables tables(
        Tables{&CONTACLI.table, &DMCONTAS.TBCONTAEND, &FATURTRA.table, &DMARQUIVOS.TBEMPREINS});
    if (!tables || !CONTACLI.DBSEEK(order.campCODCLIPED)) return false;
    TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
    mail.KISBACKUPZUNO = ABREFLAG(flg12BACKUPZUNO) == "S";
    if (znGERAL.KNFEmAMBIENTE == "P") {
        const EMAILS_FISCAIS addresses = IDENTIFICA_EMAILS_FISCAISdoCLIENTE();
        mail.KEMAILdoDESTINATARIO = addresses.vtPRIMEIRO_EMAIL_FISCALdoCLIENTE;
        mail.KEMAIL_1a_COPIA_COM = addresses.vtSEGUNDO_EMAIL_FISCALdoCLIENTE;
        if (!order.campCODTRANPED.isEmpty() && FATURTRA.seek({order.campCODTRANPED}))
            mail.KEMAIL_2a_COPIA_COM = FATURTRA.table.text("EMAILTRANS");
    }
    mail.KEMAIL_ASSUNTO = subject;
    for (const QString& file : attachments) mail.AADD_ANEXO(file);
    mail.PREPARA_CABECALHOdaMENSAGEM();
    for (const QString& line : nfeMailText(order, kind)) mail.AADD_MENSAGEM(line);
    mail.PREPARA_RODAPEdaMENSAGEM();
    return mail.REMESSAdoEMAIL(msgCOM_MENSAGEM, msgSEM_MENSAGEM);
}
