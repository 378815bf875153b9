// Files on an FTP server: the company's own, where its customers fetch documents, and the maker's.
#pragma once

#include "framework/net/server_origin.h"
#include "framework/state/options.h"

// Every transfer connects and disconnects. A failure is shown unless silence was asked for.
class TftpCLIENTE {
  public:
    QString vtHOMEPGFTP;  // where users find the files; not used in transfers
    QString vtHOSTFTP;
    int vtPORTAFTP = 21;
    QString vtPASTAFTP;  // empty: where the login leads
    QString vtUSERNAMEFTP, vtSENHAFTP;
    QString vtSOLUCAO;  // after a failure whose cure is a setting: which one

    // False, after a message, when the company's settings are incomplete.
    bool IDENTIFICA_SERVIDOR_FTPdaEMPRESA(TorigemSERVIDOR origin);

    // `remote` is the web address of a file of the server, or its path there. Replaces the local file.
    bool GET_DOWNLOADdoARQUIVO(const QString& remote, const QString& localFile, TmsgOPCAO option);
    // Into the configured folder, under the file's own name; replaces one of that name.
    bool PUT_UPLOADdoARQUIVO(const QString& localFile, TmsgOPCAO option);
};

// Sends a file that the user chooses to the company's server.
void TESTA_REMESSAdeARQUIVO();
