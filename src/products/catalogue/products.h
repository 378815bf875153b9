// Products, as orders, invoices, stock and reports look them up. The record while it is worked on is in
// product_record.h, prices are in prices.h.
//
//   ESTOQMAT.DBSEEK(code, msgSEM_MENSAGEM)   any product; ESTOQMAT.table is on it then
//   ESTOQMAT.PESQNOME(code)                  "P1 - PARAFUSO"
//
// ESTOQMAT.table is open for all of these. "The current product" is the one on which it stands.
#pragma once

#include <optional>

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register ESTOQMAT;

enum class TflgFLAGMAT {
    flg01TEMCOMPMAT = flagAt(1),   // "S": has components
    flg02Eh_COMPONE = flagAt(2),   // "S": is a component of another product
    flg04UNIVALMAT = flagAt(4),    // what the price is for, see ESTOQMAT_TRUNIVALMAT
    flg05ECONFCTB = flagAt(5),     // "S": the accounting entry of an entry is confirmed by the user
    flg06SCONFCTB = flagAt(6),     // the same for exits
    flg12BLOQFATMAT = flagAt(12),  // billing: "B" blocked, "N" free, "S" after the user's confirmation
    flg13EMISOLSIMU = flagAt(13),  // "S": the simulation asks for a purchase quotation
    flg15SITCOMPMAT = flagAt(15),  // its composition: "A" active, "N" inactive
    flg16ORIGFCIMAT = flagAt(16),  // who made the FCI: "E" the company, "T" others
    flg17EMISOLCWEB = flagAt(17),  // "S": a department asks for a purchase quotation
};
using enum TflgFLAGMAT;
inline FlagColumn columnOfFlags(TflgFLAGMAT) {
    return {DMESTOQUE.TBESTOQmat, "FLAG_MAT"};
}

enum class TunidTRADUZ { unidCODIGOtoNUMERICO, unidNUMERICOtoCODIGO, unidCODIGOtoTEXTO, unidCODIGOtoUNIDADE };
using enum TunidTRADUZ;
// A price is for one unit ("U"), ten ("D"), a hundred ("C") or a thousand ("M").
extern const CodeDecoder<TunidTRADUZ> ESTOQMAT_TRUNIVALMAT;
// "por Milhar"; empty where the price is for one.
QString piecesOfPrice(const QString& priceUnit);
extern const CodeDecoder<TtrgerTRADUZ> ESTOQMAT_TRORIGFCIMAT;
extern const CodeDecoder<TtrgerTRADUZ> ESTOQMAT_TRSITCOMPMAT;

// --- Look-ups ---

// F8 in a product field. Items of orders and prices of customers offer no product that is blocked for
// billing.
void ESTOQMAT_MANUT(QLineEdit* field, bool KISFILTRABLOQUEADOS = false);

// As ESTOQMAT.DBSEEK, and refuses an inactive product: for new items and movements.
[[nodiscard]] bool ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(const QString& code, TmsgOPCAO option = msgCOM_MENSAGEM,
                                                      TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
// The same for a field into which a bar code may be scanned; the product's code takes its place. An empty
// field passes; refusals are shown.
[[nodiscard]] bool ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(QLineEdit& field);

// Whether the current product may go into a new order or quote. Tells why not, or asks the user; and which product it
// is, when he hasn't just typed it.
bool MAT_VERIFICAseLIBERADOparaFATURAMENTO(TsdaGERAL output = sdaSEM_CODIGO);

// The lines of the description have this width in the column that holds both.
constexpr int KTAMANHOdaDESCRICAO = 40;

// --- What documents say of a product ---

// Its name and, unless the short form "S" is asked for, up to two lines of description. An empty code means
// the current product; an unknown one has no lines.
QStringList DESCRICAOdoPRODUTO_PREPARA_MATRIZ(const QString& code, const QString& shortForm);

// Its own, or else that of its fiscal classification; empty and 0 for an unknown product.
QString CODIGOdoCEST_IDENTIFICACAO(const QString& code);
double IDENTIFICA_ALIQUOTAdoIPI(const QString& code);

// A rate of 99 is stored where none shall apply, not even that of the classification.
constexpr bool standsForZero(double rate) {
    return rate > 98;
}

// Of the current product.
double IDENTIFICA_ULTIMO_CUSTOdoPRODUTO();  // the table cost, or else that of the last entry
double CALCULA_VALORdeREPOSICAO();          // what is in stock, at that cost
double APURA_SALDO_TOTAL_QTDE_GERAL();      // in stock, less orders and quotes, plus purchases
int APURA_DIASsemMOVIMENTACAO();            // since its last movement, or since it was included
// Whether there is more in stock than the order point. Without one the minimum stock takes its place, if it
// is to; a product that has neither is never short.
bool VERIFICA_PRODUTOouDEPOSICO_COM_SALDO(bool usesMinimum);

// How far the current product's request for a purchase quotation has come: "A" open, "E" quotation issued,
// "C" cancelled, "P" partly and "B" wholly settled, on that day. Without a quotation the former number stays.
// False, after the user was told: the record is in use.
[[nodiscard]] bool SITSOLCMAT_ATUALIZA_SITUACAOdaSOLICITACAO(const QString& situation,
                                                             std::optional<int> quotation,
                                                             const QDate& settled);

// --- Checks: a blank text passes, the reason of a refusal is in KMENS_GERAL ---

bool CODIGOdoCEST_VALIDACAO(const QString& cest);
bool MAT_VALIDA_CODIGOdoFCI(const QString& number);
