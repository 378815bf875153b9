#include "framework/state/folders.h"

#include "framework/state/ini.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"

static QString withoutEndingBackslash(QString path) {
    if (path.size() > 3 && path.endsWith('\\')) path.chop(1);
    return path;
}

QString RECUPERA_DIRsemDRIVE(const QString& path) {
    return path.startsWith('\\') ? path : path.mid(2);
}
QString RECUPERA_DIRCOMPLETOcomDRIVE() {
    return withoutEndingBackslash(files::currentFolder());
}
QString RECUPERA_DIRsemDRIVE() {
    return RECUPERA_DIRsemDRIVE(RECUPERA_DIRCOMPLETOcomDRIVE());
}

void ABRE_CADASTROdeEMPRESAS() {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    const auto hasIndex = [&] { return files::fileExists(indexPath(companies.path())); };
    if (!hasIndex()) {
        // At the start nobody has said yet which tables this module has.
        TBZNTABELAS(companies.number()) = {.ISTBEXISTE = true, .ISTEVEEXCLUSAO = true};
        REORGANIZACAOdeARQUIVOS_MARCADOS();
    }
    if (!hasIndex() || !ABRE_COM_INDICE(companies, OpenMode::Shared))
        INI_ABORTA("SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O CADASTRO DE EMPRESAS DO SISTEMA - ZUNOEMPR.");
}

// The record of the company in the companies register, which must exist and be readable.
static QString folderOfCompany(const QString& companyName) {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    QString register_ = TiniTRATA(iniZUNOINST).LEITURA_INI("EMPRESAS", "DIRTABEMP");
    if (register_.isEmpty()) register_ = "ZUNOEMPR.DBF";
    PREPENDENTRADA(companies, files::absolutePath(register_));
    if (!files::fileExists(companies.path())) {
        INI_ABORTA(
            "CADASTRO DE EMPRESAS NÃO LOCALIZADO NO DISCO.\r\n"
            "QUANDO NãO É INFORMADO O \"INICIAR EM ...\" ESSE CADASTRO É OBRIGATORIO.\r\n" +
            companies.fileName());
    }
    ABRE_CADASTROdeEMPRESAS();
    if (!companies.first()) {
        INI_ABORTA(
            "CADASTRO DE EMPRESAS NÃO CONTÉM NENHUMA EMPRESA CADASTRADA.\r\n"
            "NÃO É POSSÍVEL INICIAR O SISTEMA SEM A INFORMAÇÃO DE \"INICIAR EM ...\".");
    }
    if (!companies.seek(companyName.toUpper())) {
        INI_ABORTA("EMPRESA INFORMADA COM O EXECUTÁVEL INEXISTENTE NO CADASTRO DE EMPRESAS: " + companyName);
    }
    const QString folder = companies.text("EMPDIRETOR");
    companies.close();
    return folder;
}

void OBR_ACHA_DIRETORIOS(const QString& companyName) {
    const QString start = withoutEndingBackslash(files::currentFolder());
    if (companyName.isEmpty()) {
        // A company's folder stands in the root folder; a folder right below the drive is both.
        const qsizetype last = start.lastIndexOf('\\');
        znGERAL.KDIR_RAIZCOMDRIVE = last <= 2 && !start.startsWith('\\') ? start : start.left(last);
        znGERAL.KDIR_EMPRESAATUAL = RECUPERA_DIRsemDRIVE(start);
    } else {
        znGERAL.KDIR_RAIZCOMDRIVE = start;
        znGERAL.KDIR_EMPRESAATUAL = start + "\\" + folderOfCompany(companyName);
    }
    znGERAL.KDIR_RAIZSEMDRIVE = RECUPERA_DIRsemDRIVE(znGERAL.KDIR_RAIZCOMDRIVE);
    if (!files::setCurrentFolder(znGERAL.KDIR_EMPRESAATUAL)) {
        INI_ABORTA(
            "EMPRESA INFORMADA PARA INICIAR O PROCESSAMENTO NÃO LOCALIZADA NO DISCO.\r\nEmpresa informada: " +
            znGERAL.KDIR_EMPRESAATUAL);
    }
}

void PREP_EMPRESAATUAL(const QString& companyName, bool consolidates) {
    znGERAL.KNOMEdaEMPRESAemUSO = companyName;
    znGERAL.KISCONSOLIDADORA = consolidates;
    znGERAL.KDIR_EMPRESAATUAL = RECUPERA_DIRsemDRIVE();
}

static const QString workFolder = "C:\\ZUNOPROVISORIO";
static const QString sharedWorkFolder = "C:\\ZUNOTEMP";

bool CRIA_DIR_PROVISORIO() {
    return CRIACAOdeDIRETORIO(GET_DIR_PROVISORIO(), msgCOM_MENSAGEM);
}

// Stations may share a folder of work files, so each program has one of its own in it.
QString GET_DIR_PROVISORIO() {
    static const QString own = files::temporaryPath(workFolder, "T", "");
    return own;
}

bool ELIMINA_DIR_PROVISORIO() {
    return ELIMINA_DIRETORIO(GET_DIR_PROVISORIO(), msgSEM_MENSAGEM);
}

QString prDIR_TEMPORARIO() {
    if (!files::folderExists(sharedWorkFolder)) CRIACAOdeDIRETORIO(sharedWorkFolder, msgCOM_MENSAGEM);
    return sharedWorkFolder;
}

bool ehDIRETORIOdoSISTEMA(const QString& folder) {
    const QString asked = withoutEndingBackslash(files::absolutePath(folder)).toUpper();
    if (asked.isEmpty() || asked.size() <= 3) return true;
    for (const QString& kept :
         {znGERAL.KDIR_RAIZCOMDRIVE, znGERAL.KDIR_EMPRESAATUAL, znGERAL.KDIR_EMPRESAPADRAO}) {
        if (kept.isEmpty()) continue;
        const QString whole = withoutEndingBackslash(files::absolutePath(kept)).toUpper();
        if (whole == asked || whole.startsWith(asked + "\\")) return true;
    }
    // Other companies' folders: whatever holds a company's installation record.
    return files::fileExists(asked + "\\EMPREINS.ADT") || files::fileExists(asked + "\\ZUNOPINS.DBF");
}

void DBCLOSEGERAL() {
    REGISTRA("DBCLOSEGERAL");
    for (const DataModule* module : DataModule::all()) {
        for (Table* table : module->tables()) {
            notingErrors("DBCLOSEGERAL", [&] { table->close(); });
        }
    }
}

QString PREP_ENDERECO_EMPRESA(TprependOPCAO whose) {
    struct Columns {
        const Table* table;
        const char *street, *number, *complement;
    };
    const Columns columns[] = {{&DMARQUIVOS.TBEMPREINS, "ENDEREINS", "NUMEROINS", "COMPLEINS"},
                               {&DMCONTAS.TBCONTACLI, "ENDERECLI", "NUMENDCLI", "COMPENDCLI"},
                               {&DMCONTAS.TBCONTAFOR, "ENDEREFOR", "NUMENDFOR", "COMPENDFOR"},
                               {&DMFATURA.TBFATURTRA, "ENDETRANS", "NUMENDTRA", "COMPENDTRA"}};
    if (whose == prependCONTAEND) return {};
    const Columns& from = columns[int(whose)];
    QString address = from.table->text(from.street);
    const QString number = from.table->text(from.number), complement = from.table->text(from.complement);
    if (!number.isEmpty()) address += ", " + number;
    if (!complement.isEmpty()) address += " " + complement;
    return address;
}
