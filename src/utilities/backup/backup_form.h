// What the windows of the backup and of the restore have in common.
#pragma once

#include <QProgressBar>

#include "platform/ui/form.h"
#include "utilities/backup/backup_set.h"

class BackupForm : public Form {
  protected:
    struct Texts {
        QString caption, explanation, folderDialog;
        QColor color;
    };
    explicit BackupForm(const Texts& texts);

    // Starts the bar; the step that is returned shows each file's name behind the text.
    FileStep showProgress(qsizetype files, const QString& text);
    void showStep(const QString& text);

    QString LOCALBACKANT;  // the folder of the last backup
    CONTROL(LineEdit, TXTLOCALBACK, 50);
    CONTROL(Button, BTNOPENDIR, "Escolhe...", "folder-open");

  private:
    void showCompany();

    CONTROL(QLabel, LBLTEXTO);
    CONTROL(QLabel, LBLDIRCORRENTE);
    CONTROL(QLabel, LBLDTULTBACK, "Não disponível");
    CONTROL(QLabel, LBLDTULTREC, "Não disponível");
    CONTROL(QLabel, LBLNOMEARQ);
    CONTROL(QProgressBar, PRBBARRA);
};

// Notes the working day in a column of the company's record, if it has one, and the folder unless it is
// empty.
void stampCompanyRecord(const char* column, const QString& backupFolder = {});
