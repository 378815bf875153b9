// What customers and suppliers have besides their own record: addresses for billing and delivery, another
// one, and texts of four lines.
//
//   TmanCONTAEND addresses(DMCONTAS.TBCONTACLI);
//   addresses.LEITURAdosENDERECOS();  // of the customer on whom the table stands
//   if (addresses.KTBENDERECO(endENTREGA).END_TIPOEND == "E") print(addresses.PREP_ENDERECOdeENTREGA());
//   print(addresses.ENDERECO_ESCOLHIDO(endCOBRANCA).END_CIDADE);  // of the principal one when there is none
//
// The records of customers and suppliers own one, load it in PREPVAR and write it in writeRelated: see
// party_record.h. A customer and a supplier with the same code share their addresses, never their texts.
#pragma once

#include <array>

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

class TznPRINT;

extern const Register CONTAEND;

enum TendQUAL { endCOBRANCA = 1, endENTREGA, endOUTRO, endPRINCIPAL };

// From the letter of an address to its number and texts, and back.
extern const CodeDecoder<TtrgerTRADUZ> TRTIPOEND;

struct TKTBENDERECO {
    QString END_DESCREND, END_ENDERECO, END_NUMERO, END_COMPLEMENTO, END_BAIRRO, END_CIDADE, END_ESTADO,
        END_CEP, END_TELEFONE, END_FAX, END_CELULAR, END_NOMEdoCONTATO, END_EMAILdoCONTATO, END_CGCCPF,
        END_INSCR;
    QString END_QUEMINC, END_QUEMALT;
    QDate END_DATAINC, END_DATAALT;
    QString END_TIPOEND = "N";               // "N": there is none
    TfmINCALT END_FLAGALT = fmSEMALTERACAO;  // what is to become of it when the party is written
    // Street, number and complement, in 40 characters, in full or in so many: it is the street that gives way.
    QString END_ENDCOMPLETO40() const;
    QString END_ENDCOMPLETOxx(int length = 1000) const;
};

// The texts of a party. Each customer has the first three, each supplier the last one.
enum class TtextoCONTAEND {
    textoBOLETO = 'M',  // message on his payment slips
    textoOBSERVACOES = 'A',
    textoFRASE = 'F',       // the phrase by which he knows our e-mails; one line
    textoFORNECEDOR = 'B',  // observations about a supplier
};
using enum TtextoCONTAEND;
using KENDCAMPO = std::array<QString, 4>;  // lines of 60 characters

class TmanCONTAEND {
  public:
    explicit TmanCONTAEND(Table& party) : m_party(party) {}  // customers or suppliers

    // Of the party on which its table stands. For fmINCLUSAO all is empty, for fmDUPLICACAO all is new.
    void LEITURAdosENDERECOS(TfmINCALT mode = fmALTERACAO);

    // Before the party with this code is written: asks whether an address may change that a party of the
    // other kind shares.
    [[nodiscard]] bool mayChangeShared(const QString& party) const;
    // When the party is written again after another station had deleted it: nothing counts as stored.
    void startAnew();
    // Writes what has changed to the party on which its table stands, all or nothing. The principal address
    // belongs to the party's own record and is not written here. False: the user was told.
    [[nodiscard]] bool GRAVACAOdosENDERECOS();

    QString CODIGO() const;  // of the party on which its table stands

    TKTBENDERECO& KTBENDERECO(int which) { return m_addresses.at(size_t(which - 1)); }
    const TKTBENDERECO& KTBENDERECO(int which) const { return m_addresses.at(size_t(which - 1)); }
    const TKTBENDERECO& ENDERECO_ESCOLHIDO(int which) const;
    KENDCAMPO& TEXTO(TtextoCONTAEND kind);

    QString PREP_ENDERECOdeENTREGA() const;  // in one line
    void LISTA_OUTROS_ENDERECOS(TznPRINT& print) const;

    // Deletes the addresses and texts of the party on which its table stands. Addresses that a party of the
    // other kind has under the same code stay.
    [[nodiscard]] bool CONTAEND_EXCLUSAO();

  private:
    struct Text {
        TtextoCONTAEND kind;
        KENDCAMPO lines = {}, loaded = {};
        bool isCustomers() const { return kind != textoFORNECEDOR; }
    };
    bool isCustomer() const;
    // Whether a party of the other kind has the same code, and this address too.
    bool isShared(const QString& party, int which) const;
    bool writeAddress(const TKTBENDERECO& address, int which);

    Table& m_party;
    std::array<TKTBENDERECO, 4> m_addresses, m_loaded;
    std::array<Text, 4> m_texts{{{textoBOLETO}, {textoOBSERVACOES}, {textoFRASE}, {textoFORNECEDOR}}};
};

// The texts by themselves.
KENDCAMPO LE_TEXTO_CONTAEND(const QString& party, TtextoCONTAEND kind);
[[nodiscard]] bool GRAVA_TEXTO_CONTAEND(const QString& party, TtextoCONTAEND kind, const KENDCAMPO& lines);

// Deletes the address or text on which CONTAEND stands. False: it is in use.
[[nodiscard]] bool CONTAEND_EXCMESMO();

// The form of an extra address, which changes it in the object only; the party's writing writes it.
void CONTAEND_INCALT(TmanCONTAEND& addresses, int which);
// Shows an address of the party on which the table stands, or that it has none.
void CONTAEND_CLIFORMOSTRA(Table& party, int which);
