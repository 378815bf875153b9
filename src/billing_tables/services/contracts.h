// The contracts of a customer, under which his services are billed. Some have weekdays on which he attends.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register CONTACON;  // by customer and code

enum class TflgFLAGCNT {
    flg01DEVOLUCCON = flagAt(1),  // whether the signed copy has come back: see CONTACON_TRDEVOLUCCON
    flg02PERIODCON = flagAt(2),   // see TRPERIODICIDADES
};
using enum TflgFLAGCNT;
inline FlagColumn columnOfFlags(TflgFLAGCNT) {
    return {DMCONTAS.TBCONTACON, "FLAG_CNT"};
}

extern const CodeDecoder<TtrgerTRADUZ> CONTACON_TRDEVOLUCCON;

// The latest contract of a customer that has begun already, or his first one. Without any he counts from the day
// of his registration to this one.
struct ULTIMO_CONTRATO {
    explicit operator bool() const { return vtTOTALdeCONTRATOSdoALUNO > 0; }

    int vtTOTALdeCONTRATOSdoALUNO = 0;
    QDate vtCONDATAdaENTRADA;  // his first contract's
    QString vtULTIMO_CONTRATO_CODIGO, vtULTIMO_CONTRATO_NUMEROdoCONTRATO;
    QDate vtULTIMO_CONTRATO_INICIO, vtULTIMO_CONTRATO_VENCIMENTO, vtULTIMO_CONTRATO_DATAdaRESCISAO;
    QDate vtULTIMO_CONTRATO_VECTOouRESCISAO;
};
// An open table of the contracts is left on it.
ULTIMO_CONTRATO PESQUISAdosCONTRATOSdoCLIENTE(const QString& customer);

// The customer's contracts: to maintain them or choose one for a field, and to look at them.
void CONTACON_MANUT(const QString& customer, QLineEdit* field = nullptr);
void CONTACON_MATRIZ_MOSTRA(const QString& customer);
