#include "utilities/backup/backup_form.h"

#include <QCoreApplication>

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/ui/text_color.h"

// The record may be lost or damaged: that is what backups are for.
static void withCompanyRecord(const std::function<void(Table&)>& work) {
    Table& company = DMARQUIVOS.TBEMPREINS;
    if (!files::fileExists(company.path())) return;
    showingTableErrors([&] {
        const OpenTables opened(company, ABRE_NAO_TEM_INDICE);
        if (opened && company.first()) work(company);
    });
}

void stampCompanyRecord(const char* column, const QString& backupFolder) {
    withCompanyRecord([&](Table& company) {
        if (!LOCK_REG(company)) return;
        company.set(column, znGERAL.DATADIA);
        if (!backupFolder.isEmpty()) company.set("LOCALBACK", backupFolder);
        company.post();
    });
}

BackupForm::BackupForm(const Texts& texts) {
    setWindowTitle(texts.caption);
    LBLTEXTO.setText(texts.explanation);
    LBLTEXTO.setWordWrap(true);
    setTextColor(LBLTEXTO, texts.color);
    body().add(LBLTEXTO);
    Panel company = body().group("Dados da empresa");
    company.row("Pasta Corrente :", LBLDIRCORRENTE);
    company.row("Data do Último Backup :", LBLDTULTBACK);
    company.row("Data da Última Recuperação :", LBLDTULTREC);
    company.row("Local do Backup :", TXTLOCALBACK, BTNOPENDIR);
    body().add(LBLNOMEARQ);
    body().add(PRBBARRA);
    PRBBARRA.setValue(0);
    BTNCANCELA.setText("&Saida");
    BTNCANCELA.setObjectName("BTNSAIDA");
    setEnterButton(BTNOK);
    connect(&BTNOPENDIR, &QPushButton::clicked, this, [this, title = texts.folderDialog] {
        const QString folder = DIALOGO_ESCOLHER_DIRETORIO(TXTLOCALBACK.text(), title);
        if (folder.size() > TXTLOCALBACK.maxLength())
            APRESENTA_KMENS(
                "O NOME DA PASTA DO BACKUP NÃO PODE TER MAIS DE 50 CARACTERES.\r\nPasta informada: " +
                folder);
        else if (!folder.isEmpty())
            TXTLOCALBACK.setText(folder);
    });
    showCompany();
}

void BackupForm::showCompany() {
    LBLDIRCORRENTE.setText(files::absolutePath(znGERAL.KDIR_EMPRESAATUAL));
    withCompanyRecord([this](const Table& company) {
        LBLDTULTBACK.setText(TznOBRVCL::DTOC(company.date("DTULTBACK")));
        LBLDTULTREC.setText(TznOBRVCL::DTOC(company.date("DTULTREC")));
        LOCALBACKANT = company.text("LOCALBACK");
    });
    TXTLOCALBACK.setText(LOCALBACKANT);
}

void BackupForm::showStep(const QString& text) {
    LBLNOMEARQ.setText(text);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

FileStep BackupForm::showProgress(qsizetype files, const QString& text) {
    PRBBARRA.setRange(0, int(files));
    PRBBARRA.setValue(0);
    return [this, text](const QString& name) {
        PRBBARRA.setValue(PRBBARRA.value() + 1);
        showStep(text + name);
    };
}
