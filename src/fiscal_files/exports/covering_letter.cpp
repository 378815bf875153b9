#include "fiscal_files/exports/covering_letter.h"

#include "framework/codes/dates.h"
#include "framework/net/outgoing_mail.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"

bool sendCoveringLetter(const CoveringLetter& letter, TmsgOPCAO success) {
    REGISTRA("ENVIA_EMAIL");
    TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
    mail.KEMAILdoDESTINATARIO = letter.address;
    mail.KEMAIL_ASSUNTO = letter.subject;
    mail.AADD_ANEXO(letter.file);
    const QString placeAndDay = DMARQUIVOS.TBEMPREINS.text("CIDADEINS") + ", " +
                                TznDATAS::DATA_TO_STRING(dtDATAtoDATAporEXTENSO, znGERAL.DATADIA);
    mail.oSTR_CORPOdaMENSAGEM << placeAndDay << ""
                              << "A(o)"
                              << "" << letter.addressee << letter.attention << ""
                              << "Referência: " + letter.reference << ""
                              << "Prezados Senhores: "
                              << "" << letter.text;
    mail.PREPARA_RODAPEdaMENSAGEM();
    return mail.REMESSAdoEMAIL(msgCOM_MENSAGEM, success);
}
