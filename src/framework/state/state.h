// The state of this run of the program: who works, in which company, with which switches. Every routine reads
// it.
#pragma once

#include <QDate>
#include <QString>
#include <QTime>

#include "framework/state/modules.h"
#include "framework/state/options.h"

// How a module of the suite takes part in this one's work.
enum class TdefintSISTEMAS {
    defintSEM_INTEGRACAO,
    defintCOM_INTEGRACAO_LOCAL,
    defintCOM_INTEGRACACAO_REMOTA,
    defintNAO_UTILIZADO
};
using enum TdefintSISTEMAS;

// The index rebuild that the start-up has asked for.
enum class TidxPARAM { idxINICIALIZA, idxREORGANIZA_TODOS, idxREORGANIZA_MARCADOS };
using enum TidxPARAM;

enum class TevetrcVERSAO { evetrcSEM_EVENTO, evetrcNOVA_CARGA_TRIBUTARIA };
using enum TevetrcVERSAO;

enum class ToriORIGEMdaCHAMADA { oriMENU_PRINCIPAL, oriCHAMADA_INTERNA, oriMUDANCAdeEMPRESA };
using enum ToriORIGEMdaCHAMADA;
// In words, for the trace.
inline QString OBR_TRoriORIGEMdaCHAMADA(ToriORIGEMdaCHAMADA origin) {
    constexpr const char* names[] = {"Menu principal", "Chamada Interna", "Mudança de empresa"};
    return names[int(origin)];
}

// The user's code until somebody has logged in: everything is allowed, nothing is logged.
inline const QString KUSUARIO_SEM_LOGIN = "CONVERSAO";

struct TznGERAL {
    // The program
    TznSISTEMAS KznSISTEMAATUAL = znFATURA;
    QString KVERSAOemUSOdoEXECUTAVEL_7 = "6.81.13";
    QString KVERSAOatualSITE_7;  // the newest one published; empty when not known
    QString KVERSAOINICIALdaTROCA, KPRIMEIRAVERSAOcomTROCA;
    TevetrcVERSAO KEVENTOcomTROCAdaVERSAO = evetrcSEM_EVENTO;
    QDate DATADIA = QDate::currentDate();  // the day the user works in, confirmed at the login
    bool followsComputer = false;          // that was the computer's day, and not one of his choice
    QDate KDATAanteriorDIA;
    QTime KHORAinicioPROCESSAMENTO = QTime::currentTime();
    QString KHORAinicioACESSO, KHORAfimACESSO;  // of the last call of an NF-e service
    bool KISMODOTESTE = false;
    // A routine clears it before it opens a group of tables; an opening that fails sets it.
    bool ARQUIVOSOK = false;

    // The user
    QString CODIGOUSU = KUSUARIO_SEM_LOGIN;
    QString KNOMEdoUSUARIO_ATUAL = "Não Identificado";
    QString KSENHAdoUSUARIO_ATUAL;
    QString KFLAGSdoUSUARIO_ATUAL = QString(175, ' ');  // as stored; see rights.h
    QString KDIRENTRADACADUSU;                          // where the users table was at the login

    // The company in use
    QString KCODIGOdaEMPRESAemPROCESSAMENTO, KNOMEdaEMPRESAemUSO, KRAZAOSOCIAL, KNOMEdeFANTASIAdaEMPRESA;
    bool KISCONSOLIDADORA = false;
    QString TIPOEMPICM, TIPOEMPIPI, TIPOEMPSER, TIPOEMPSIM = "N";
    QString vtCODIGO_ZUNOdaEMPRESA, vtCODIGOdoIBGEdaEMPRESA, vtCODIGO_SIAFdaEMPRESA, vtSIGLAdaUFdaEMPRESA;
    bool KISCODPRJOBRIGATORIO = false, KISCODTCCOBRIGATORIO = false, KISDATCONTOBRIGATORIO = false;
    bool KISNOMEdeFANTASIAnosRELATORIOS = false, KISCESTehOBRIG = false;
    bool KISVALICNPJCLI = false, KISVALICNPJFOR = false;
    bool KISTEMRECIBOdeLOCACAO = false, KISTEMNFdePRODUTO = false, KISTEMNFdeSERVICO = false;
    bool KISTEMalgumSERVICO = false;
    QString KNFEmAMBIENTE = "N", KNFEsAMBIENTE = "N", KNFEmMODOdeEMISSAO = "1";
    QString KNFEmVersaoAtualCompleto;
    QString KNFEsVersaoAtualCompleto, KNFEsVersaoAtualZuno;
    QString KTAGdeCOMPRAaserUTILIZADA = "ROZEDID";
    QString KCODMOEMAT, KCODMOEPAD;
    QDate XDATFECDES;

    // Folders, as stored paths without a final "\"
    QString KDIR_RAIZCOMDRIVE, KDIR_RAIZSEMDRIVE;
    QString KDIR_EMPRESAATUAL;   // also the program's current folder
    QString KDIR_EMPRESAPADRAO;  // the one of the company that the program was started in

    // Modules that take part, and the table engine
    bool IS_I_ATIVO = false, IS_I_CHEQUE = false, IS_I_CONTAS = false, IS_I_ESTOQUE = false,
         IS_I_FATURA = false, IS_I_RECON = false;
    TdefintSISTEMAS STR_I_LIVROS = defintSEM_INTEGRACAO, STR_I_CONTABIL = defintSEM_INTEGRACAO;
    TidxPARAM KQUALINDEXARGERAL = idxINICIALIZA;

    // Printing and behaviour, from the installation's flags
    int KCOLESQENC = 1;  // left margin of text reports
    bool KISCOMREMALINA = false, KISIMPRIMECOMPRIMIDO = false, KISIMPRIMEcomACENTO = false,
         KISPAGZEBRADA = true;
    QString KSIMBOLOdeCOMPLEMENTACAO = "%";
    int KLOC_PASTA = 0;
    bool KISPESQUISACEP = true, KISQUERSOM = true;

    // What the maker's site publishes for every start of the program
    bool KISHORARIOdeVERAO = false;
    QString KNOMEdoARQUIVO_IBPT, KURL_CONSULTAdosNCMS, KURL_PMSP_ACESSOaoSITE, KURL_NFSE_ACESSOaoSITE;

    QString KVERSAOemUSOdoEXECUTAVEL_4() const { return KVERSAOemUSOdoEXECUTAVEL_7.left(4); }
    int KSISTEMLOG() const { return int(KznSISTEMAATUAL) + 10; }  // this module in the usage log
    bool isInSimples() const { return TIPOEMPSIM != "N"; }
    bool issuesOnlyRentReceipts() const { return KISTEMRECIBOdeLOCACAO && !KISTEMNFdeSERVICO; }
    bool keepsBooks() const { return STR_I_LIVROS == defintCOM_INTEGRACAO_LOCAL; }  // in its own tables
    bool ESTA_LOGADO() const { return !CODIGOUSU.isEmpty() && CODIGOUSU != KUSUARIO_SEM_LOGIN; }
};

inline TznGERAL znGERAL;
