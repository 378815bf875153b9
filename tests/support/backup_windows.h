// Backup and restore of the test's company through their windows.
#pragma once

#include <QScopedValueRollback>

#include "framework/state/hooks.h"
#include "startup/start_installation.h"
#include "utilities/backup/backup.h"

inline const QString kBackupFolder = "C:\\ZUNOBACK\\EMP01";

// A company that was never entered has no version yet.
inline void backUp(TestUser& user, const QString& version = znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()) {
    Installation::change("FATURINS", {{"VERSAO", version}});
    user.inForm("TFRMZNBACRECBACKUP", [&] {
        user.type("TXTLOCALBACK", kBackupFolder);
        user.press("BTNOK");
    });
    user.answer("NÃO FOI LOCALIZADA NO DISCO", "Sim");
    user.answer("Back Up concluído com sucesso.");
    ZNBACREC_BACKUP(false);
}

// All tables are closed afterwards, and the program is as it would start again.
inline void restoreBackup(TestUser& user, const QString& message, const QString& question = {}) {
    hooks.endProcess = [] { throw ProgramEnded(); };
    const QScopedValueRollback loggedIn(znGERAL.CODIGOUSU);
    user.inForm("TFRMZNBACRECRESTORE", [&] {
        user.choosePath(kBackupFolder);
        user.press("BTNOPENDIR");
        if (!question.isEmpty()) user.answer(question, "Sim");
        user.answer(message);
        user.press("BTNOK");
    });
    EXPECT_TRUE(endsTheProgram([] { ZNBACREC_RESTORE(opcSEM_CONFIRMACAO); }));
}
