// Municipalities, which turn the name and state of an address into the codes that fiscal documents need.
#pragma once

#include <QTime>

#include "framework/registers/register_record.h"
#include "parties/places/states_register.h"

// MANUT(&field) brings a name into the field.
extern const Register CONTAMUN;

struct TmanCONTAMUN : RegisterRecord {
    TmanCONTAMUN() : RegisterRecord(CONTAMUN) {}
    QString& campCIDADEMUN = text("CIDADEMUN", {.mandatory = "NOME DO MUNICÍPIO NÃO FOI INFORMADO."});
    QString& campESTADOMUN = code("ESTADOMUN", LIVROEST, tpinfOBRIGATORIO);
    QString& campCODZUNOMUN =
        text("CODZUNOMUN", {.mandatory = "CÓDIGO DO MUNICÍPIO DA ZUNO NÃO FOI INFORMADO."});
    QString& campCODIBGEMUN = text("CODIBGEMUN");
    QString& campCODSIAFMUN = text("FLAG_MUN");
    QString& campCODPAISMUN = text("CODPAISMUN");
    bool& ISRETISSMUN = yesNo("RETISSMUN");
    TtpinfOBRIG KOBRIGdoIBGE = tpinfOBRIGATORIO;  // whether it must have its IBGE code

  protected:
    bool check(TfmINCALT mode) override;
};

// --- Checks. The reason of a failure is in KMENS_GERAL ---

// What every form with an address asks. The table is on the municipality afterwards.
bool VALIDA_MUNICIPIO_ESTADO(const QString& city, const QString& state, TmsgOPCAO option,
                             TtpinfOBRIG mandatory);
// Seven digits that fit the state, with their check digit; never shown. Without a state, the code tells it.
bool VALIDA_CODIGOdoIBGE(const QString& code, const QString& state, TtpinfOBRIG mandatory);

// F8 in the municipality of an address: the user chooses one, which brings its state along.
void ESCOLHE_MUNICIPIO(QLineEdit& city, QLineEdit& state);

// --- Codes ---

// A free code of our own for a municipality: "SPAUL" for São Paulo. Where that is taken, the time makes it
// another.
QString GERACAO_CODIGO_ZUNO(const QString& city, QTime now = QTime::currentTime());
// Whether a municipality has the code, an empty one included; `description` is "SPAUL - SÃO PAULO" then.
bool VERIFICAseCODIGO_ZUNO_EXISTE(const QString& ownCode, TmsgOPCAO option, QString* description = nullptr);
// Makes it a field for these codes: F8 offers them, and small letters will do.
void offerOwnCodes(Form& window, QLineEdit& field);
QString PESQUISA_CODIGO_ZUNOnaTABELA(const QString& ibgeCode);             // empty when nobody has it
QString LOCALIZA_CODIGOdoIBGE(const QString& city, const QString& state);  // "0000000" when not known
QString LOCALIZA_CODIGOdoPAIS(const QString& city, const QString& state);  // "1058" in Brazil
bool MUNICIPIO_PRESTACAO_SERVICO_IS_SAO_PAULO(const QString& ownCode);
bool isPlaceAbroad(const QString& ownCode);

// --- The company's own municipality; a fault is shown ---

// Before anything that needs its codes.
bool VALIDA_IBGEdoMUNICIPIOdaEMPRESA();
// Before check-ups: puts other spellings of "SÃO PAULO" right first.
bool VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA();
