// The classes of one installation's customers, which it keeps in a database on the web: who comes when, who
// stays away, and which class makes up for it. Its customers stand there too, with their last contract.
#pragma once

#include <QColor>
#include <QDate>

#include "framework/codes/code_decoder.h"
#include "framework/net/web_database.h"
#include "framework/state/options.h"

class QLineEdit;

// Whether this is that installation; its company code stands in the settings, section "FREQUENCIA".
bool TEMfrequenciaNAweb();

inline const QString KTAGdaFREQUENCIA = "ROZEDID";  // of the connection

// --- Customers ---

// Writes the customer on whom the customers table stands, or deletes one. Without a connection, which is
// shown, nothing happens.
void ATUALIZA_CLIENTEnaFREQUENCIA();
void EXCLUI_CLIENTEdaFREQUENCIA(const QString& code);
// The same through a connection that is open; false after a failure, which was shown.
bool ORCAMAPO_sqlATUALIZACAOdeCLIENTE(TMySqlCONEXAO& web);

// --- Classes ---

extern const CodeDecoder<TtrgerTRADUZ> ORCAMAPO_TRSITUAAPO;
QColor SITUAAPO_QUALCOLOR(const QString& situation);

// The connection is open for all of these. Each returns false after a failure, which was shown.
struct TmanORCAMAPO {
    QString campCODCLIAPO, campCODPROFAPO, campCODUNIDAPO = "UVS", campHORARIOAPO = "00:00",
                                           campHORREPOAPO = "00:00", campOBSFREAPO, campSITUAAPO = "N";
    QDate campDATADIAAPO, campDATREPOAPO;  // the class, and the one that it makes up for or that does so
    QString antSITUAAPO = "N";             // as it was loaded
    TMySqlCONEXAO oMySqlCONEXAO;

    // Defaults for fmINCLUSAO, else a row of the last query.
    void ORCAMAPO_sqlPREPVAR(TfmINCALT mode, int place = 0);
    bool VERIFICA_sqlEXISTENCIAdoCLIENTEnoDIA(const QString& customer, const QDate& day);
    bool ORCAMAPO_sqlATUALIZACAOdeAPONTAMENTO();
    // Gives the counterpart of this class its new situation: "P", an absence that this one makes up for, is
    // linked to it; any other loses its link.
    bool ATUALIZA_sqlCONTRAPARTEdeREPOSICAO(const QString& time, const QString& customer,
                                            const QString& situation, const QString& unit, const QDate& day);
    // Asks first. An absence that was made up for stays; deleting what made up for it opens it again.
    bool ORCAMAPO_sqlEXCLUSAOdeAPONTAMENTO();
};
void APRESENTAobsAPONTAMENTO(QLineEdit& remark);  // the usual ones

// --- Maintenance, as reports ---

void BACKUP_CADASTROdeAPONTAMENTOS();  // copies the classes into a table here
void CRIACAO_sqlCADASTROdeCLIENTES();  // makes the customers on the web anew
void CRIACAO_sqlCADASTROdeAPONTAMENTOS();
