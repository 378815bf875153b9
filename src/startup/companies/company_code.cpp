#include "startup/companies/company_code.h"

#include <QRegularExpression>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/contracted_services.h"
#include "company/company_record.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/books/month_book.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/progress.h"
#include "nfe_model/key_reading.h"
#include "orders/integration/receivables.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/files/stored_path.h"
#include "startup/companies/table_owners.h"

static constexpr const char *section = "INSTEMPRESA", *key = "CODIGOdosREGISTROS", *olderVersion = "-",
                            *retired = "CODIGOSEXCLUIDOS";

namespace {

struct CodeColumn {
    Table& table;
    const char* column;
};

}  // namespace

static const CodeColumn codeColumns[] = {{DMCONTAS.TBCONTACOM, "CODEMPCOM"},
                                         {DMCONTAS.TBCONTAHCO, "CODEMPCOM"},
                                         {DMCONTAS.TBCONTASUS, "CODEMPCOM"},
                                         {DMCONTAS.TBCONTASER, "CODEMPSER"},
                                         {DMFATURA.TBFATURCCM, "CODEMPCCM"}};

static QString otherSharer(const Table& shared, const QString& code) {
    const QString own = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL).toUpper() + "\\";
    for (const QString& folder : foldersOfSharers(shared)("EMPREINS"))
        if (folder != own && codeOfCompany(folder) == code) return folder;
    return {};
}

static QStringList retiredCodes() {
    return TiniTRATA(iniZUNOINST).LEITURA_INI("EMPRESAS", retired).split(',', Qt::SkipEmptyParts);
}

QString freeCompanyCode() {
    QStringList taken;
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    const OpenTables opened(companies, ABRE_SEM_INDICE);
    if (!opened) return {};
    const auto company = companies.newCursor();
    for (bool found = company->first(); found; found = company->next())
        taken << codeOfCompany(folderOfCompany(company->text("EMPDIRETOR")) + "\\");
    const QStringList former = retiredCodes();
    for (const QStringList& avoided : {taken + former, taken})
        for (int number = 1; number <= 99; ++number)
            if (const QString code = TznOBRVCL::INTtoSTR_ZEROS(number, 2); !avoided.contains(code))
                return code;
    return {};
}

bool retireCompanyCode(const QString& code) {
    const QStringList former = retiredCodes();
    return code.isEmpty() || former.contains(code) ||
           TiniTRATA(iniZUNOINST).GRAVACAO_INI("EMPRESAS", retired, (former + QStringList{code}).join(','));
}

QString companyWithSameCode(const QString& code) {
    if (code.isEmpty()) return {};
    for (const Table* table : {&DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTASER, &DMCTGERAL.TBCONTBLOG,
                               &DMESTOQUE.TBESTOQmov, &DMLIVROS.TBLIVRODOC})
        if (const QString other = otherSharer(*table, code); !other.isEmpty()) return other;
    return {};
}

bool isCodeOfAnotherCompany(const Table& shared, const QString& code) {
    return !code.isEmpty() && code != znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO &&
           (retiredCodes().contains(code) || !otherSharer(shared, code).isEmpty());
}

void warnOfSameCode() {
    const QString& code = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    const QString other = companyWithSameCode(code);
    if (other.isEmpty()) return;
    TznOBRVCL::MENSAGEM(
        "ESTA EMPRESA E OUTRA UTILIZAM ARQUIVOS EM COMUM E TÊM O MESMO CÓDIGO. "
        "OS LANÇAMENTOS DE UMA PODEM TOMAR O LUGAR DOS DA OUTRA.\r\n"
        "Informe um outro código para uma delas em \"Instalação da Empresa\".\r\nCódigo: " +
            code + "\r\nOutra empresa: " + other,
        somERRO);
}

static bool carryColumn(const CodeColumn& place, const QString& former, const QString& code) {
    Table& table = place.table;
    if (!belongsToModule(table) || !files::fileExists(table.path()) || !otherSharer(table, former).isEmpty())
        return true;
    // A service also tells whose order has billed it last.
    const auto carryBill = [&] {
        return &table != &DMCONTAS.TBCONTASER || ABREFLAG(table, flg18a19EMPPEDSER) != former ||
               GRAVAFLAG(table, flg18a19EMPPEDSER, code);
    };
    const OpenTables opened(table);
    return opened && visitRecords(table, "Aguarde. Atualizando o código da empresa...", [&] {
               return (table.text(place.column) != former || writeColumn(table, place.column, code)) &&
                      carryBill();
           });
}

// Where another company has moved goods under the same number, the code stands in that of the movement: "NFS02P0000123"
// or "COTV02-000123".
static bool carryMovements(const QString& former, const QString& code) {
    const QRegularExpression pattern("^(NF[ES]|COTV)" + QRegularExpression::escape(former) +
                                     "(P\\d{7}|-\\d{6})");
    return std::ranges::all_of(Tables{&DMESTOQUE.TBESTOQmov, &DMESTOQUE.TBESTOQhmo}, [&](Table* table) {
        if (!belongsToModule(*table) || !files::fileExists(table->path()) ||
            !otherSharer(*table, former).isEmpty())
            return true;
        const OpenTables opened(*table);
        QMap<quint32, QString> numbers;  // written later: the index is sorted by them
        return opened &&
               visitRecords(*table, "Aguarde. Atualizando o código da empresa...",
                            [&] {
                                const QString number = table->text("NUMNOTA");
                                if (number.contains(pattern))
                                    numbers[table->recordNumber()] =
                                        QString(number).replace(pattern, "\\1" + code + "\\2");
                                return true;
                            }) &&
               std::ranges::all_of(numbers.keys(), [&](quint32 record) {
                   return table->goTo(record) && writeColumn(*table, "NUMNOTA", numbers[record]);
               });
    });
}

// The books' own module logs entries under the company's code, too.
static bool carryDocumentsOfBooks(const std::function<bool(const Table& document)>& isOurs,
                                  const QString& code) {
    Table& documents = DMLIVROS.TBLIVRODOC;
    const auto carry = [&] {
        const QString former = documents.text("CODEMPDOC");
        if (former == code || !isOurs(documents)) return true;
        const QString number = documents.text("NUMNOTADOC"), day = documents.text("DATACLAS");
        return carryEntriesOfDocument(CHAVEdoDOCUMENTO_FISCAL(number, day, former),
                                      CHAVEdoDOCUMENTO_FISCAL(number, day, code)) &&
               writeColumn(documents, "CODEMPDOC", code);
    };
    for (int month = 1; month <= 12; ++month) {
        if (!files::fileExists(ARQUIVO_TRATAMENTOdoNOME(documents.path(), dirINCLUE_MES, month))) continue;
        const TabrfecLIVRODOC book(month, msgSEM_MENSAGEM);
        if (!book || !visitRecords(documents, "Aguarde. Atualizando o código da empresa...", carry))
            return false;
    }
    return true;
}

static bool carryDocumentsOfBooks(const QString& former, const QString& code) {
    Table& documents = DMLIVROS.TBLIVRODOC;
    if (!belongsToModule(documents) || !otherSharer(documents, former).isEmpty()) return true;
    return carryDocumentsOfBooks([&](const Table& document) { return document.text("CODEMPDOC") == former; },
                                 code);
}

static QString identityOfNote(int number, const Cursor& record, const char* day, const char* customer) {
    return QString::number(number) + '|' + record.date(day).toString(Qt::ISODate) + '|' +
           record.text(customer);
}

// Those that the orders in that folder have, which bear no access key: by the town's number, or as RPS.
static QSet<QString> serviceNotesIn(const QString& folder) {
    QSet<QString> notes;
    for (const Table* orders : Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE}) {
        Table order(folder + orders->fileName());
        if (!files::fileExists(order.path()) || !order.open(OpenMode::Shared, IndexUse::Ignore)) continue;
        for (bool found = order.first(); found; found = order.next())
            if (order.text("CONTEUDPED") == "S")
                for (const char* number : {"NUMNFEPED", "NUMNFPED"})
                    if (order.integer(number) != 0)
                        notes << identityOfNote(order.integer(number), order, "DATCONTPED", "CODCLIPED");
    }
    return notes;
}

// Older versions gave a company the code of its model. What its orders and its access keys prove to be its own in common
// tables gets the code that it has now.
static bool claimRecords(const QString& code) {
    Table& documents = DMLIVROS.TBLIVRODOC;
    Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(company);
    const QString issuer = opened ? TzncnpjieTRATA::CGC_SEM_EDICAO(company.text("CGCINS")) : QString();
    if (!claimReceivables()) return false;
    const QStringList folders = foldersOfSharers(documents)("FATURPED");
    if (!belongsToModule(documents) || folders.size() < 2 || issuer.isEmpty()) return true;
    const QString own = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL).toUpper() + "\\";
    QSet<QString> services = serviceNotesIn(own);
    for (const QString& folder : folders)  // it may have copies of its model's
        if (folder != own) services -= serviceNotesIn(folder);
    const auto isOurs = [&](const Table& document) {
        const QString accessKey = document.text("IDENFEDOC");
        return accessKey.isEmpty() ? services.contains(identityOfNote(document.text("NUMNOTADOC").toInt(),
                                                                      document, "DATCONTDOC", "CLIFORDOC"))
                                   : TchaveNfeTRATA::EMITENTEdaCHAVE(accessKey) == issuer;
    };
    return carryDocumentsOfBooks(isOurs, code);
}

void carryCompanyCode() {
    const QString& code = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    TiniTRATA settings(iniCONFIG_EMPRESA);
    const QString former = settings.LEITURA_INI(section, key, olderVersion);
    if (former == code) return;
    REGISTRA("carryCompanyCode: " + former + " - " + code);
    if (!companyWithSameCode(code).isEmpty()) return warnOfSameCode();
    const auto carry = [&](const CodeColumn& place) { return carryColumn(place, former, code); };
    const bool isKnown = former != olderVersion && !former.isEmpty();
    if (!(isKnown ? std::ranges::all_of(codeColumns, carry) && carryMovements(former, code) &&
                        carryDocumentsOfBooks(former, code)
                  : claimRecords(code)))
        return;
    const bool isShared = foldersOfSharers(DMCTGERAL.TBCONTBLOG)("EMPREINS").size() > 1;
    const bool isOthers = isShared && !otherSharer(DMCTGERAL.TBCONTBLOG, former).isEmpty();
    if (carryEntriesOfOrders(isOthers ? olderVersion : former, isShared))
        settings.GRAVACAO_INI(section, key, code);
}

bool noteCodeOfRecords(const QString& folder, const QString& code) {
    return IniFile(folder + kCompanySettings).setValue(section, key, code);
}

void tellTitlesApart() {
    if (!znGERAL.IS_I_CONTAS || znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO ||
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO.isEmpty() ||
        foldersOfSharers(DMCTGERAL.TBCONTBLOG)("CONTACOM").size() < 2)
        return;
    const OpenTables settings(DMARQUIVOS.TBARQINS, ABRE_NAO_TEM_INDICE);
    if (settings && ABREFLAG(flg51TRMODporEMP) != "S") (void)GRAVAFLAG(flg51TRMODporEMP, "S");
}
