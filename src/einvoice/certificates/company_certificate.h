// The certificate with which the company signs and shows who it is. The company chooses it by its owner's
// name; each user installs it on his own computer.
#pragma once

#include <QColor>
#include <QDate>
#include <optional>

#include "framework/state/options.h"
#include "platform/certificates/certificate_store.h"

// The day on which the user was last warned of the certificate's end.
inline QDate KDATAdoVECTOdoCERTIFICADO;

class TznCERTIFICADO {
  public:
    QString vtNOMEdoCERTIFICADO;

    // Takes the name from the company's settings; false when none was chosen yet.
    bool OBTENCAOdoNOMEdoCERTIFICADO();
    // Lets the user install and choose a certificate, and keeps the choice. False after Cancel.
    bool ESCOLHAdeCERTIFICADO();

    // Finds it by that name, among namesakes the valid one that ends last, and fills in the fields below.
    bool PESQUISA_CERTIFICADOSdaEMPRESA(TmsgOPCAO option);
    QString vtPROVIDERNAME, vtVALIDADEdoCERTIFICADOemTEXTO;
    QColor vtVALIDADEdoCERTIFICADOemCOLOR;

    // The CNPJ in its owner's name, when that is neither the company's nor that of one of its branches; SEFAZ refuses
    // what it signs.
    QString CNPJdeOUTRA_EMPRESA() const;

    // Whether it is there and has not expired; warns once a day in its last 15 days.
    bool VERIFICAseCERTIFICADOestaCONECTADO();
    // With its private key. The password is asked for once in each run of the program and kept nowhere.
    // Nothing: it is not installed, which was shown, or the user gave up.
    std::optional<Certificate> CERTIFICADOparaUSO();

    void APRESENTA_CERTIFICADO_SELECIONADO();

  private:
    std::optional<StoredCertificate> vtCERTIFICADOdoCLIENTE;
};

// Asks for a PKCS#12 file and its password, and takes it into the user's store. Returns its owner's name;
// empty when the user gave up or was told of a failure.
QString INSTALACAOdeCERTIFICADO();

// Writes the validity of the company's certificate on the main window.
void APRESENTA_STATUSdoCERTIFICADO();
