// The installation's one record: tax rates, revenue codes, due days and limits that hold for every module and
// company, and the installation's switches.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/tables/packed_flags.h"

// Of DMARQUIVOS.TBZUNOPINS, which is open.
enum class TflgFLAGINS {
    flg01PZUNSEMUSO = flagNotUsed(1),
    flg02a03PZUNSEMUSO = flagNotUsed(2),
    flg04MODALICINS = flagAt(4),
    flg05a06COLESQENC = flagAt(5, 2),  // left margin of reports, in columns
    flg07a08PZUNSEMUSO = flagNotUsed(7),
    flg09MODOTESTE = flagAt(9),  // "S": some routines show what they do
    flg10a18PZUNSEMUSO = flagNotUsed(10),
    flg19COMPLHIS = flagAt(19),         // the sign in standard histories that texts take the place of
    flg20UTIDATCOM = flagAt(20),        // "S": the login proposes the computer's date
    flg21DARFCOMTOTAL = flagAt(21),     // "S": the DARF shows the total
    flg22a24PRXCODHIS = flagAt(22, 3),  // last code given to a standard history
    flg25NUMVIASDARF = flagAt(25),
    flg26VERUSUBAK = flagAt(26),    // "N": backups don't look for logged users
    flg27GPSCOMTOTAL = flagAt(27),  // "N": the GPS does not show the total
    flg28IMPCOMACE = flagAt(28),    // "S": dot-matrix printers print accents
    flg29PAGZEBRADA = flagAt(29),   // "N": previews without stripes
    flg30COMREMALINA = flagAt(30),  // "S": previews show the margins of continuous paper
    flg31PESQUISACEP = flagAt(31),  // "N": no look-up of postal codes on the web
    flg32LOC_PASTA =
        flagAt(32),  // where files for others are written: "0" the user's drive, "1" the network's
    flg33AUTSQLSERVER = flagAt(33),  // "0" the system's user, "1" a login on the server
    flg34QUALGERAREL = flagAt(34),   // kept, without effect
};
using enum TflgFLAGINS;
inline FlagColumn columnOfFlags(TflgFLAGINS) {
    return {DMARQUIVOS.TBZUNOPINS, "FLAG_INS"};
}

enum class TflgZUNOPINS { flgLIMRETIMP_LIMCLIQCZ };
using enum TflgZUNOPINS;

//   TinsFISCAIS taxes;
//   if (!taxes.LE_DADOSFISCAIS()) return;
//   ... taxes.ALIQPISRET
struct TinsFISCAIS {
    // Withholding rates, percent
    double ALIQPISRET = 0, ALIQFINRET = 0, ALIQCSORET = 0, ALIQIRJRET = 0, ALIQISSRET = 0, PERCINSRET = 0;
    // Parts of the revenue that income tax is paid on, percent
    int PERCIRFATURAMENTO = 0, PERCIRSERVICO = 0, PERCIRADICIONAL = 0;
    // Codes on the payment forms
    QString RECPISINS, RECFININS, RECCSOINS, RECIRJINS, RECIPIINS, RECSIMINS, RECISSINS, RECPISFINCSOINS;
    QString RECINSSPRIV, RECINSSPUBL, RECGAREICMS, RECGAREST, RECGAREDIFAL;
    // Days of the month on which the taxes are due; 0: none
    int DIAVCTPIS = 0, DIAVCTFIN = 0, DIAVCTCSO = 0, DIAVCTIRJ = 0, DIAVCTIPI = 0, DIAVCTICM = 0,
        DIAVCTISS = 0, DIAVCTSIM = 0, DIAVCTPCC = 0;
    double LIMIDARF = 0;   // least tax for which a DARF is made
    double LIMRETINS = 0;  // the same for the GPS
    double LIMRETPCC = 0;  // limit of the withholding of PIS, COFINS and CSLL together
    double LIMCLIQCZ = 0;  // by how much a withheld value that was typed may differ from the computed one
    bool ISDARFCOMTOTAL = false, ISGPSCOMTOTAL = false;

    // Opens the table when it is closed. False when that fails, which is shown.
    bool LE_DADOSFISCAIS();
    // Writes everything back, but LIMCLIQCZ. False: another station has the record.
    [[nodiscard]] bool INS_GRADADOSFISCAIS() const;
    // Writes one value of a packed column.
    [[nodiscard]] bool GRAVA_DADOSFISCAIS(TflgZUNOPINS value) const;

    // Whether the codes are there that the company in use has to pay with; shows which one is missing. The
    // company's record is open.
    bool VALIDA_DADOS_FISCAISdoSISTEMA() const;
};

// Brings the installation's switches for printing and typing into znGERAL.
void PREPARA_VARIAVEIS_PUBLICASdoSISTEMA();

enum class TdestmerTRADUZ {
    destmerCODIGOZUNOtoNUMERICOPEDIDO,
    destmerCODIGOZUNOtoNUMERICOGERAL,
    destmerCODIGOZUNOtoCODIGOSPED,
    destmerNUMERICOPEDIDOtoCODIGOZUNO,
    destmerNUMERICOGERALtoCODIGOCLIENTE,
    destmerNUMERICOGERALtoCODIGOINSTALACAO,
    destmerCODIGOVARIADOtoTEXTO
};
using enum TdestmerTRADUZ;
enum class TtratucfTRADUZ { tratucfCODIGOtoNUMERICO, tratucfNUMERICOtoCODIGO, tratucfCODIGO_AJUSTADOtoTEXTO };
using enum TtratucfTRADUZ;

extern const CodeDecoder<TdestmerTRADUZ> INS_TRDESTMERxxx;  // what the buyer does with the goods
extern const CodeDecoder<TtrgerTRADUZ> INS_TRREGITRIxxx;    // tax regime
extern const CodeDecoder<TtratucfTRADUZ> INS_TRATUCLIFOR;   // how a data file changes customers and suppliers

// How a data file that is being read changes customers and suppliers: "N" not at all, "I" adds new ones, "S"
// changes all, "C" asks first.
class TatuCLIFOR {
  public:
    // Asks when the mode says so. False: the user would rather not read the file.
    bool ATUCLIFOR_VALIDACAO_INICIAL(const QString& mode);
    bool ATUCLIFOR_VERIFICAseATUALIZA(bool isNew) const;
    QString KATUCLIFOR_AJUSTADO;  // the mode after the question
};
