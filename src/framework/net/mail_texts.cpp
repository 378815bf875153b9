// The standard texts of e-mails: letter head, closing, and the identification for the maker's support.
#include <QCoreApplication>
#include <QPrinterInfo>

#include "framework/codes/dates.h"
#include "framework/net/outgoing_mail.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/stored_path.h"

void TsmtpENVIAEMAIL::PREPARA_CABECALHOdaMENSAGEM() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const Table& customer = DMCONTAS.TBCONTACLI;
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    const QString city = company.isOpen() ? company.text("CIDADEINS") + ", " : QString();
    oSTR_CORPOdaMENSAGEM << "" << city + TznDATAS::DATA_TO_STRING(dtDATAtoDATAporEXTENSO, znGERAL.DATADIA)
                         << ""
                         << "A(o)"
                         << "" << customer.text("RAZSOCCLI") << PREP_ENDERECO_EMPRESA(prependCLIENTE)
                         << customer.text("CIDADECLI") + " - " + customer.text("ESTADOCLI") + " - " +
                                customer.text("CEPCLI");
    const QString contact = customer.text("NOMECONCLI");
    if (!contact.isEmpty()) AADD_MENSAGEM("A/c de " + contact);
    AADD_MENSAGEM();
}

void TsmtpENVIAEMAIL::PREPARA_RODAPEdaMENSAGEM() {
    oSTR_CORPOdaMENSAGEM << ""
                         << ""
                         << "Qualquer duvida ou outra informação, estamos a disposição, "
                         << ""
                         << "" << znGERAL.KRAZAOSOCIAL;
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    if (company.isOpen()) {
        oSTR_CORPOdaMENSAGEM << PREP_ENDERECO_EMPRESA(prependEMPRESA)
                             << company.text("CEPINS") + " - " + company.text("CIDADEINS") + " - " +
                                    company.text("ESTADOINS");
    }
    oSTR_CORPOdaMENSAGEM
        << ""
        << "(*) E-mail enviado automaticamente pelo nosso Sistema de Gestão Financeira - Versão: " +
               znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 + ". Favor não responder.";
}

// Uses nothing that may be broken when an error is reported: no table, no company.
void TsmtpENVIAEMAIL::PREPARACAOdaOCORRENCIA_ZUNO() {
    REGISTRA("PREPARACAOdaOCORRENCIA_ZUNO");
    const QString printer = QPrinterInfo::defaultPrinterName();
    oSTR_CORPOdaMENSAGEM << "*****   Sistema Administrativo Financeiro ZUNO SOFTWARE   *****"
                         << ""
                         << "Módulo: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO)
                         << "Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7
                         << "Código do Usuário: " + znGERAL.CODIGOUSU.trimmed()
                         << "Data do sistema: " + TznOBRVCL::DTOC(znGERAL.DATADIA) +
                                " - do micro: " + TznOBRVCL::DTOC(QDate::currentDate());
    if (!oSTR_CORPOdaOCORRENCIA.isEmpty()) oSTR_CORPOdaMENSAGEM << "" << oSTR_CORPOdaOCORRENCIA;
    oSTR_CORPOdaOCORRENCIA.clear();
    oSTR_CORPOdaMENSAGEM << ""
                         << "Início do processamento: " +
                                znGERAL.KHORAinicioPROCESSAMENTO.toString("HH:mm:ss") +
                                " - Hora da Ocorrência: " + QTime::currentTime().toString("HH:mm:ss")
                         << OBR_STATUSdaMEMORIA() << OBR_VERSAO_WINDOWS()
                         << "Impressora: " + (printer.isEmpty() ? "não definida" : printer)
                         << IDENTIFICA_VERSAOdoADS() << ""
                         << "Diretório do programa: " + QCoreApplication::applicationFilePath()
                         << "Diretório Raiz.......: " + znGERAL.KDIR_RAIZCOMDRIVE
                         << "Diretório dos dados..: " + znGERAL.KDIR_EMPRESAATUAL
                         << "Diretório Padrão.....: " + znGERAL.KDIR_EMPRESAPADRAO
                         << "Diretório Atual......: " + files::currentFolder()
                         << "Cadastro do Usuário..: " + znGERAL.KDIRENTRADACADUSU;
}
