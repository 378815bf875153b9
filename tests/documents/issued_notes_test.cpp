#include "documents/nfe/issued_notes.h"

#include "framework/tables/data_modules.h"
#include "orders/order_tables.h"
#include "platform/files/file_operations.h"
#include "support/nfe/issued_note.h"
#include "support/order_company.h"
#include "support/pdf_files.h"

namespace {

struct IssuedNotes : IssuedNote {};

TEST_F(IssuedNotes, ALostFileIsMadeAgainFromTheAttemptThatWasAuthorised) {
    const int order = addOrder();
    authority.next("authorisation", {.status = 610});
    send(order);
    collect();
    company.change("EMPREINS", {{"BAIRROINS", "GONZAGA"}});
    authority.next("authorisation", {.givesReceipt = true});
    send(order);
    collect();
    for (const QString note : {"101", "102"}) {
        const QString file = documents(note).at(0);
        const auto before = files::readFile(file);
        files::removeFile(file);
        enter(note, "CONCLUIDA COM SUCESSO");
        leave();
        RECRIACAOdoXML_EMITIDO();
        EXPECT_EQ(files::readFile(file), before);
    }
}

TEST_F(IssuedNotes, ANoteOfTheHistoryIsMailedAgainWithADanfeThatWasNeverPrinted) {
    const QString key = stored(1).campIDENFEPED;
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS() + Tables{&DMFATURA.TBFATURHPE});
    OrderCompany::moveToHistory(1);
    addOrder();
    enter("0", "NÃO FOI LOCALIZADA");
    enter("101", "ENVIADA COM SUCESSO");
    leave();
    REENVIA_NFeM_AVULSA();
    EXPECT_THAT(QString(mail.content("mail")),
                testing::AllOf(Says("NFeM-000101-procNFe.xml"), Says(key + "-nfe.PDF")));
    OrderCompany::change("FATURHPE", {1}, {{"SITUAPED", "C"}});
    enter("101", "ENVIADA COM SUCESSO");
    leave();
    REENVIA_NFeM_AVULSA();
    EXPECT_THAT(QString(mail.content("mail")), Says("procedendo ao cancelamento da Nota Fiscal"));

    company.change("EMPREINS", {{"CCMINS", "123"}});
    EXPECT_TRUE(
        ENDERECOdaNFeSnaPREFEITURA(7, "A&B").endsWith("/contribuinte/notaprint.aspx?ccm=123&nf=7&cod=A%26B"));
}

}  // namespace
