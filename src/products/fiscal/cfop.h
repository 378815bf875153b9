// Fiscal operation codes (CFOP): the register, and the rules by which orders, fiscal documents, books and
// reports tell what kind of operation they have before them.
//
// A code is held as "5.102". The first digit is direction and place: 1, 2, 3 entries from the state, from
// other states, from abroad; 5, 6, 7 exits likewise. Up to ten characters behind it tell variants of one code
// apart, "5.102A", and mean nothing to the rules.
//
// Routines that look a code up leave LIVROFIS.table on it; their callers read further columns there.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register LIVROFIS;

enum class TflgFLAGFIS {
    flg01EMITDUPFIS = flagAt(1),  // issues trade bills
    flg02PFISSEMUSO = flagNotUsed(2),
    flg03CONDIPFIS = flagAt(3),  // counts for the DIPI
    flg04a06PFISSEMUSO = flagNotUsed(4),
    flg07INFVALTOT = flagAt(7),  // the total value of the product is typed
    flg08PFISSEMUSO = flagNotUsed(8),
    flg09NFDEMOFIS = flagAt(9),  // returns of the product are controlled
    flg10PISSEMUSO = flagNotUsed(10),
    flg11MOVESTFIS = flagAt(11),  // moves stock: see LIVROFIS_TRMOVESTFIS
    flg12PFISSEMUSO = flagNotUsed(12),
    flg13BASICMDENT = flagAt(13),  // the ICMS is part of its own base; blank: no
    flg14SOMACESIPI = flagAt(14),  // other expenses are part of the IPI base; blank: yes
    flg15CALCARTRIB = flagAt(15),  // sales show their tax burden; blank: yes
};
using enum TflgFLAGFIS;
inline FlagColumn columnOfFlags(TflgFLAGFIS) {
    return {DMLIVROS.TBLIVROFIS, "FLAGTBFIS"};
}

enum class TtropfisTRADUZ {
    tropfisCODIGOtoNUMERICO,
    tropfisNUMERICOtoCODIGO,
    tropfisCODIGOtoTEXTO,
    tropfisCODIGOtoVERSOGIA
};
using enum TtropfisTRADUZ;

extern const CodeDecoder<TtrgerTRADUZ> LIVROFIS_TRMOVESTFIS;   // "M" moves stock, "N" not, "I" per order
extern const CodeDecoder<TtropfisTRADUZ> LIVROxxx_TROPERAFIS;  // purchase, sale, transfer, return, other

// Looks up the code of an item; where it has none, that of its document.
[[nodiscard]] bool LIVROFIS_DBSEEK(const QString& documentCfop, const QString& itemCfop, TmsgOPCAO option,
                                   TtpinfOBRIG mandatory);

// What kind of operation it is. These only know codes that are in the register:
bool IDENTIFICAseCFOPdeDEVOLUCAO(const QString& cfop);
bool IDENTIFICAseCFOPdeEXPORTACAO(const QString& cfop);
bool IDENTIFICAseCFOPdeIMPORTACAO(const QString& cfop, const QString& exceptions = {});  // "3.551,3.949"
bool IDENTIFICAseCFOPdeCOMBUSTIVEIS(const QString& cfop);
bool IDENTIFICAseCALCULA_SUBSTITUICAO(const QString& cfop);
bool IDENTIFICAseCONSIDERAparaDIPI(const QString& cfop);
// "N" for operations with customers who pay no ICMS, else empty.
QString IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE(const QString& cfop);

// These judge any code, without the register:
bool IDENTIFICAseCFOPdeINDUSTRIALIZACAO(const QString& cfop);
bool IDENTIFICAseCFOPdeCUPOM_FISCAL(const QString& cfop);
bool IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(const QString& cfop);  // of goods received for export
bool IDENTIFICAseCFOPdeBONIFICACAO(const QString& cfop);
bool IDENTIFICAseCFOPdePERDA(const QString& cfop);  // goods that were stolen, spoilt or broken
bool IDENTIFICAseCFOPdeKIT(const QString& cfop);    // goods that become a kit, or are taken out of one
// Goods that keep their owner: they are sent to be processed, stored, shown, repaired or used, or go back.
bool IDENTIFICAseCFOPcomRETORNO(const QString& cfop);
bool IDENTIFICAseCFOPdeENTRADAdeTERCEIROS(const QString& cfop);  // of these, what others send to the company
bool IDENTIFICAseCFOPdeRETORNOaTERCEIROS(const QString& cfop);   // of these, what goes back to them
bool IDENTIFICAseCFOPdeCONSIGNACAO(const QString& cfop);
bool IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(const QString& cfop);
bool IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(const QString& cfop);  // sales of what was sent in consignment
bool IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(const QString& cfop);  // from a van, or at a fair
// Bills what another note takes to the customer, or what is sent to him by others.
bool IDENTIFICAseCFOPdeVENDAsemREMESSA(const QString& cfop);
bool IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(const QString& cfop);   // of what will be delivered later
bool IDENTIFICAseCFOPdeENTREGA_PELO_FORNECEDOR(const QString& cfop);  // sells what its supplier delivers
bool isDeliveredForOthers(const QString& cfop);                       // to whom their owner has sold them
bool isWorkOnMaterialOfOthers(const QString& cfop);                   // charges what was made of it
// A cooperative books what its members deliver before the price is fixed under the other code.
bool fixesPriceOf(const QString& cfop, const QString& delivery);
bool IDENTIFICAseCFOPdeREMESSAdeCOMODATO(const QString& cfop);
bool IDENTIFICAseCFOPdeRETORNOdeCOMODATO(const QString& cfop);
bool IDENTIFICAseCFOPdeVOLTAdeEMBALAGEM(const QString& cfop);  // the company's own, which comes home empty
bool IDENTIFICAseCFOPdeSERVICO(const QString& cfop);
// "2" sale of own production, "1" resale, "3" other.
QString IDENTIFICA_TIPO_RECEITA(const QString& cfop);

// These go by what the office has registered for the code:
bool isUsualSale(const QString& cfop);       // of goods that leave with the note
bool isDeliveredLater(const QString& cfop);  // what was billed before. Its ICMS is due only now
// What is returned, to the company or by it, and whatever else comes in unbought, such as lent goods.
bool isComingBack(const QString& cfop);
bool takesSaleBack(const QString& cfop);
bool isFree(const QString& cfop);  // nobody pays for what leaves under it

// Columns of a code; empty when it is not in the register, the kind of operation "X" then.
QString RECUPERA_TIPO_OPERACAO(const QString& cfop);
QString RECUPERA_BASEdeFATURAMENTOdoPRODUTO(const QString& cfop);
QString RECUPERA_NATUREZA_OPERACAO(const QString& cfop);
QString RECUPERA_EVENTO_CONTABILdoCFOP(const QString& cfop);
QString RECUPERA_DEPOSITOdeCONTRA_PARTIDA(const QString& cfop);
// The situation code of companies in the Simples Nacional, empty for others. An empty CFOP means the one on
// which the register stands.
QString RECUPERA_CSOdoSN(const QString& cfop);

// "5.102" gives "5102" and "5102" gives "5.102"; variants lose their ending.
QString CONVERTE_CFOP4ou5toCFOP5ou4(const QString& cfop);

// The entry code of the one who receives what left with this code: as stored with it, else "6.108" gives
// "2.108".
QString INVERTE_SAIDAtoENTRADA(const QString& cfop);
// Stores it. False: another station has the record, and the user gave up.
[[nodiscard]] bool ATUALIZA_CONTRAPARTIDAdoCFOP(const QString& cfop, const QString& entryCfop);

// Whether the code fits a document from or to this state; the reason in KMENS_GERAL. The states and the
// company's record are open.
bool VALIDA_CFOPxESTADO(const QString& cfop, const QString& state);

enum class TopcorimovOPCAO {
    opcorimovDOPROPRIO_CFOP,
    opcorimovINVERTE_OPERACAO  // what an exit is where the goods come in
};
using enum TopcorimovOPCAO;
// The origin of the stock movement that an item with this code makes: "60" sale, "50" purchase...; empty when
// the code is not in the register.
QString IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(const QString& cfop, TopcorimovOPCAO option);

// Listings of the register: with all that it says, and the natures of operation alone.
void LIVROFIS_LISTA();
void LISTA_NATUREZA_OPERACAO();
