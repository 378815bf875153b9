// Writes the groups of an NF-e. For the files of this folder; others call note_xml.h.
#pragma once

#include "einvoice/nfe/note_xml.h"
#include "nfe_model/xml_message.h"
#include "orders/saving/referenced_note.h"
#include "parties/addresses/extra_addresses.h"

// The customers stand on the order's, the company's record is open. Amounts have as many digits as they need.
class TxmldePRODUTOS {
  public:
    TxmldePRODUTOS(const TmanFATURPED& order, const ReferencedNote& referenced, NotePurpose purpose);
    QString build();

  private:
    using Line = TTKTBPEMSERePRO;

    // PIS and COFINS have the same groups under their own names.
    struct Contribution {
        QString name, situation;
        bool isTyped, isPercentage;
        double base, rate, value;
    };

    // note_xml.cpp
    void FORMATA_GRUPO_B_IDENTIFICACAOdaNFE();
    void FORMATA_GRUPO_BA_DOCUMENTO_FISCAL_REFERENCIADO();
    void FORMATA_GRUPO_C_IDENTIFICACAOdoEMITENTE();
    void FORMATA_GRUPO_E_IDENTIFICACAOdoDESTINATARIO();
    void FORMATA_GRUPO_G_IDENTIFICACAOdoLOCALdeENTREGA();
    void FORMATA_GRUPO_GA_AUTORIZACAOparaOBTER_XML();
    QString natureOfOperation() const;
    void address(const TKTBENDERECO& place, const QString& municipalityCode);
    void contact(const TKTBENDERECO& place, const QString& countryCode);

    // note_items.cpp
    void FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_NORMAL();
    void FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_COMPLEMENTAR();
    Line goodsOfComplement() const;
    void FORMATA_GRUPO_I18_DECLARACAOdeIMPORTACAO(int addition, int sequence, const QString& manufacturer);
    void FORMATA_GRUPO_I50_EXPORTACAO(const Line& line);
    void FORMATA_GRUPO_LA_COMBUSTIVEL(const QString& description);
    void product(const Line& line);
    void quantities(const Line& line, const QString& barCode);
    QString remarksOf(const Line& line) const;

    // note_taxes.cpp
    void taxes(const Line& line);
    void complementaryTaxes();
    void FORMATA_GRUPO_N_ICMS_NORMAL(const Line& line);
    void FORMATA_GRUPO_N_ICMS_SIMPLES(const Line& line);
    void FORMATA_GRUPO_O_IPI(const Line& line);
    void FORMATA_GRUPO_P_II(const Line& line);
    void FORMATA_GRUPO_NA_ICMS_UF_DESTINO(const Line& line);
    void FORMATA_GRUPO_UA_IMPOSTO_DEVOLVIDO(const Line& line);
    void contribution(Contribution tax);
    void ownIcms(const Line& line);
    void povertyFund(const Line& line);
    void substitution(const Line& line);
    void withheldEarlier(const Line& line);
    double reliefOf(const Line& line) const;
    bool sharesIcmsWithDestination(const Line& line) const;

    // note_closing.cpp
    void FORMATA_GRUPO_W_VALORES_TOTAISdaNFe();
    void FORMATA_GRUPO_X_DETALHAMENTOdoTRANSPORTE();
    void FORMATA_GRUPO_Y_DADOSdaCOBRANCA();
    void FORMATA_GRUPO_YA_INFORMACOESdePAGAMENTO();
    void FORMATA_GRUPO_Z_INFORMACOES_ADICIONAIS();
    void FORMATA_GRUPO_ZA_INFORMACOESdeCOMERCIO_EXTERIOR();
    void FORMATA_GRUPO_ZD_RESPONSAVEL_TECNICO();
    void carrierAndVehicle();
    QString meansOfPayment() const;
    QStringList fiscalRemarks() const;

    // Tags go into the group that was opened or returned to last. The optional ones are left out when empty
    // or 0.
    void group(const QString& name, const QString& parent, const QString& attributes = {});
    void backTo(const QString& name);
    void tag(const QString& name, const QString& value, int length = 0);
    void optionalTag(const QString& name, const QString& value, int length = 0);
    void amount(const QString& name, double value, int decimals = 2);
    void optionalAmount(const QString& name, double value, int decimals = 2);
    void dateTag(const QString& name, const QDate& value);
    void cnpjOrCpf(const QString& number);

    QString customersDocument() const;  // tests have one for all
    QString suframaRegistration() const;
    bool isComplement() const { return KFINNFE_SPED == 2 || KFINNFE_SPED == 3; }

    const TmanFATURPED& m_order;
    const ReferencedNote m_referenced;
    const NotePurpose m_purpose;
    const Table& m_company;
    const Table& m_customer;
    TmanCONTAEND m_addresses;
    XmlMessage m_message;
    const int KFINNFE_SPED;
    const QString KIDDEST_SPED;
    const bool KISOPERACAOINTERESTADUALnaoCONTRIBUINTE;
};
