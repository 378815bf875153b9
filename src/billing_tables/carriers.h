// Carriers, and what documents say about the transport of their goods: freight mode, kind, vehicle.
#pragma once

#include <optional>

#include "framework/codes/code_decoder.h"
#include "parties/addresses/address_record.h"
#include "parties/places/states_register.h"

class QComboBox;

extern const Register FATURTRA;

struct TmanFATURTRA : AddressRecord {
    TmanFATURTRA() : AddressRecord(FATURTRA) {}
    QString& campCODIGOTRA = text("CODTRANS");
    QString& campNOMETRANS =
        text("NOMETRANS", {.mandatory = "RAZÃO SOCIAL DA TRANSPORTADORA NÃO FOI INFORMADO."});
    QString& campTELEFOTRA = telephone("TELEFONE");
    QString& campFAXTRA = telephone("FAX_TELEX", tiptelFAX);
    QString& campENDETRANS = text("ENDETRANS");
    QString& campNUMENDTRA = text("NUMENDTRA");
    QString& campCOMPENDTRA = text("COMPENDTRA");
    QString& campBAIRTRANS = text("BAIRTRANS");
    QString& campESTTRANS = text("ESTTRANS");
    QString& campCEPTRANS = cep("CEPTRANS", campESTTRANS);
    QString& campCIDTRANS = city("CIDTRANS", campESTTRANS, tpinfOPCIONAL);
    QString& campCONTATO = text("CONTATO");
    QString& campEMAILTRANS = email("EMAILTRANS");
    QString& campHOMEPGTRA = text("HOMEPGTRA");
    QString& campCGCTRANS = cnpjOrCpf("CGCTRANS");
    QString& campINSCTRANS = stateRegistration("INSCTRANS", campESTTRANS);
    QString& campCCMTRA = text("CCMTRA");
    QString& campRNTRCTRA = text("RNTRCTRA");  // national register of road carriers
    QString& campVIATRANS = text("VIATRANS");
    QString& campPLACATRA = text("PLACATRA");
    QString& campESTPLACTRA = code("ESTPLACTRA", LIVROEST, tpinfDEPENDE);

    // For documents: the carrier with this code, or empty fields when there is none. The table is open.
    void PREPARA_DADOSdaTRANSPORTADORA(const QString& code);

  protected:
    bool check(TfmINCALT mode) override;
};

// The code of the carrier with this code or CNPJ, on whom the table then stands; nothing when there is none.
// An empty text stays empty.
std::optional<QString> LOCALIZACAO_TRANSPORTADORA(const QString& codeOrCnpj);

// These two leave their reason in KMENS_GERAL. A freight value needs a mode with transport.
bool FATURTRA_KMENS_FRETE(const QString& freightMode, double freight);
// Both or none. The states are open.
bool CONSISTE_PLACAeESTADO(const QString& plate, const QString& state);
// Of a vehicle that was refused: when its plate is whole, the fault lies in its state.
bool isWholePlate(const QString& plate);

// Who pays the freight. Our codes are "1" to "5" where the NF-e has "0" to "4", and "9" without transport.
inline const QString kSendersTransport = "4", kRecipientsTransport = "5", kNoTransport = "9";
// Not when the goods stay, or go in a vehicle of who sends or gets them.
bool needsCarrier(const QString& freightMode);
enum class TtrfreTRADUZ {
    trfreNUMERICOtoCODIGOZUNO,
    trfreCODIGOZUNOtoCODIGONFeM,
    trfreCODIGOZUNOtoSPEDFISCAL,
    trfreCODIGOZUNOtoREDF,
    trfreCODIGOZUNOtoNUMERICO,
    trfreCODIGOZUNOtoLITERAL,
    trfreCODIGOZUNOtoTEXTO,
    trfreCODIGONFeMtoCODIGOZUNO
};
using enum TtrfreTRADUZ;
extern const CodeDecoder<TtrfreTRADUZ> TRCODFRETxxx;
// The mode for the one who pays a transport document (CT-e), by its code there.
QString freightModeOfPayer(const QString& payer);
extern const CodeDecoder<TtrgerTRADUZ> TRTPTRANSxxx;  // by road, rail, water...

// Fills the box, where the place of an item is its number, and selects the code's item.
void PREPARA_COMBOBOXdaMODALIDADEdoTRANSPORTE(QComboBox& box, const QString& freightMode);
