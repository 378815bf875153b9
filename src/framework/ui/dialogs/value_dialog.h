// Asks for one value or for a range of values.
#pragma once

#include <QDate>
#include <QString>

enum class TgetTIPOCAMPOGET { getTIPO_CARACTER, getTIPO_DATA, getTIPO_INTEIRO, getTIPO_MESeANO };
using enum TgetTIPOCAMPOGET;

//   TgetGERAL dialog;
//   dialog.KCABECdaJANELA = "Seleção de clientes";
//   dialog.KCABEClimiteINI = "Código inicial";
//   dialog.KCABEClimiteFIN = "Código final";
//   dialog.KTAMANHOdoCAMPO = 6;
//   if (!dialog.GET_GERAL(getTIPO_CARACTER)) return;
//   ... dialog.vtLIMINISTR, dialog.vtLIMFINSTR
struct TgetGERAL {
    QString KCABECdaJANELA;
    QString KCABEClimiteINI, KCABEClimiteFIN;      // without the second one a single value is asked for
    QString KCAMPOanteriorINI, KCAMPOanteriorFIN;  // proposed
    // The lowest and highest allowed text or month; empty: no limit.
    QString KCAMPOparaVALIDACAOINI, KCAMPOparaVALIDACAOFIN;
    int KTAMANHOdoCAMPO = -1;  // characters or digits
    QString KCABECdoCHECKBOX;  // offers the maker's e-mail address in place of a text

    // False after Cancel. A range with an end alone begins with the lowest value, one with a start alone ends
    // there, and without both it is the widest one: the whole century, all numbers of that length.
    [[nodiscard]] bool GET_GERAL(TgetTIPOCAMPOGET kind);

    // The results, by kind.
    QString vtLIMINISTR, vtLIMFINSTR;
    QDate vtLIMINIDAT, vtLIMFINDAT;
    int vtLIMINIINT = 0, vtLIMFININT = 0;
    QString vtLIMINIMESeANO, vtLIMFINMESeANO;  // "mm/yyyy"
};
