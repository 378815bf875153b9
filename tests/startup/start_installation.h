// An installation that the program can start in, with one user.
#pragma once

#include "company/users_table.h"
#include "framework/state/hooks.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

// Thrown where the program would end.
struct ProgramEnded {};

template <class Work>
bool endsTheProgram(Work work) {
    try {
        work();
    } catch (const ProgramEnded&) {
        return true;
    }
    return false;
}

class StartInstallation : public Installation {
  public:
    StartInstallation()
        : Installation({"FATURINS", "ZUNOPINS", "EMPREINS", "ESTOQINS", "ZUNOPUSU", "ZUNOUEMP", "ZUNOULOG",
                        "ZUNOPLOG", "CONTAMUN", "FATURPED"}) {
        hooks.endProcess = [] { throw ProgramEnded(); };
        change("FATURINS", {{"VERSAO", znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()},
                            {"DATA", QDate::currentDate()},
                            {"FLAG_FAT", flags("NNNN")}});
        change("EMPREINS", {{"RAZAOSOC", "EMPRESA DE TESTE LTDA"}, {"DIASBACK", 99}});
        addUser("ANA", "SEGREDO");
    }

    // With all rights but these. An empty password: he has none of his own yet.
    static void addUser(const QString& code, const QString& password, const QList<int>& forbidden = {}) {
        QString rights(250, ' ');
        for (int function = 1; function <= KTOTALdeFUNCOES; ++function)
            rights[function - 1] = RIGHTtoFLAG(function, !forbidden.contains(function));
        const QString kept = password.isEmpty() ? KSENHAdeQUEMnaoTEMsenha() : password;
        add("ZUNOPUSU", {{"CODUSU", code},
                         {"NOMEUSU", "Usuário " + code},
                         {"PASSWUSU", CRIPTOGRAFIAdeSENHA(kept, cripNORMALtoCRIPTOGRAFADO)},
                         {"ACESSOUSU", rights},
                         {"LOGINUSU", "N"},
                         {"TOTACEUSU", password.isEmpty() ? 0 : 1},
                         {"DATULTTRO", password.isEmpty() ? QDate() : QDate::currentDate()}});
    }
    // Integration with receivables, accounting, stock, fiscal books.
    static QString flags(const QString& integrations) { return QString(34, ' ') + integrations; }

    static QString read(const QString& name, const char* column, int record = 1) {
        Table records(table(name).path());
        if (!records.open(OpenMode::Shared, IndexUse::Ignore) || !records.goTo(record)) return {};
        return records.text(column);
    }
    // "973 Senha Inválida: 3", one for each record of the usage log.
    static QStringList usageLog() {
        QStringList events;
        Table log(table("ZUNOPLOG").path());
        if (!log.open(OpenMode::Shared, IndexUse::Ignore)) return {};
        for (bool found = log.first(); found; found = log.next())
            events << log.text("CODEVENT") + " " + log.text("CAMPOLOG");
        return events;
    }
};
