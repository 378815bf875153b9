#include "startup/installation/first_records.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/trade_bill_layout.h"
#include "company/company_record.h"
#include "company/tax_data.h"
#include "company/users_table.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/text/texts.h"
#include "platform/tables/table_files.h"
#include "startup/entry/table_folders.h"

using Values = QList<std::pair<QString, QVariant>>;

template <PackedFlag Flag>
static QString packed(std::initializer_list<std::pair<Flag, const char*>> flags) {
    QString text;
    for (const auto& [flag, value] : flags) text = withFlag(text, flag, value);
    return text;
}

static void addRecord(const QString& path, const Values& values) {
    Table table(path);
    openWithAnyIndex(table);
    table.append();
    for (const auto& [column, value] : values) {
        if (table.columnIndex(column) >= 0) table.set(column, value);
    }
    table.post();
}

// The taxes that payers withhold, as the law has them.
static TinsFISCAIS usualTaxes() {
    TinsFISCAIS taxes;
    taxes.ALIQPISRET = 0.65;
    taxes.ALIQFINRET = 3;
    taxes.ALIQCSORET = 1;
    taxes.ALIQIRJRET = 1.5;
    taxes.PERCINSRET = 11;
    taxes.RECPISINS = "5979";
    taxes.RECFININS = "5960";
    taxes.RECCSOINS = "5987";
    taxes.RECPISFINCSOINS = "5952";
    taxes.RECIRJINS = "1708";
    taxes.RECINSSPRIV = "2631";
    taxes.RECINSSPUBL = "2640";
    taxes.DIAVCTPIS = taxes.DIAVCTFIN = taxes.DIAVCTCSO = taxes.DIAVCTIRJ = taxes.DIAVCTPCC = 20;
    taxes.PERCIRFATURAMENTO = 8;
    taxes.PERCIRSERVICO = 32;
    taxes.PERCIRADICIONAL = 10;
    taxes.LIMIDARF = taxes.LIMRETINS = 10;
    taxes.ISDARFCOMTOTAL = taxes.ISGPSCOMTOTAL = true;
    return taxes;
}

static Values installation() {
    const QString flags = packed<TflgFLAGINS>({{flg05a06COLESQENC, "01"},
                                               {flg09MODOTESTE, "N"},
                                               {flg19COMPLHIS, "%"},
                                               {flg20UTIDATCOM, "S"},
                                               {flg22a24PRXCODHIS, "000"},
                                               {flg25NUMVIASDARF, "1"},
                                               {flg26VERUSUBAK, "S"},
                                               {flg28IMPCOMACE, "S"},
                                               {flg29PAGZEBRADA, "S"},
                                               {flg30COMREMALINA, "N"},
                                               {flg31PESQUISACEP, "S"},
                                               {flg32LOC_PASTA, "0"},
                                               {flg33AUTSQLSERVER, "0"},
                                               {flg34QUALGERAREL, "0"}});
    return {{"FLAG_INS", flags}, {"SOMINS", "S"},     {"OPCAOIMP", "N"}, {"NUMMINSEN", 4},
            {"CONTSENHA", "I"},  {"TIPLETRSEN", "I"}, {"DIALIMLOG", 180}};
}

// Every module of the suite has a record of its own; this one and those that it works with all take part.
static Values module(const QString& folder) {
    const QString month = znGERAL.DATADIA.toString("MM/yyyy"), firstMonth = "01" + month.mid(2);
    const QString freeMonths(12, 'L');
    // Integrations with receivables, accounting, stock and fiscal books; goods go where the customer says, and no
    // earlier version has reserved any.
    const QString switches = packed<TflgFLAGFAT>({{flg19DESTMERINS, "I"},
                                                  {flg35PFAT_I_CONTAS, "S"},
                                                  {flg36PFAT_I_CONTABIL, "S"},
                                                  {flg37PFAT_I_ESTOQUE, "S"},
                                                  {flg38PFAT_I_LIVROS, "S"},
                                                  {flg77RESFALTAENT, kReservationsCounted}});
    Values values = {
        {"VERSAO", znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()},
        {"DATA", znGERAL.DATADIA},
        {"FLAG_FAT", switches},
        {"NUMCONINS", 8000000},  // contract orders have numbers of their own
        {"DIAMENINS", "0198"},   // and are billed whatever day they fall due
        {"BLOMESINS", freeMonths},
        {"LOTEON", 2000},
        {"TOTLINHA", 99},
        {"PULADUP", layoutForPlainPaper().GER_PULADUP},
        {"LAYDUPINS", layoutForPlainPaper().packed()},
        // Accounting: five grades as in 1.1.01.01.001, by assets, liabilities, revenue and expenses
        {"GRAUSINS", 5},
        {"QTDDIGPLA", "0101020203000000"},
        {"DEFGRUPLA", "APRDNNNNN"},
        {"MESLACTOC", month},
        {"PRIMESATUC", firstMonth},
        {"ULTMESATUC", month},
        {"MESFECEXEC", "12"},
        // Fiscal books, receivables and payables
        {"MESLACTOL", month},
        {"PRIMESATUN", firstMonth},
        {"ULTMESATUN", month},
        {"MESFECEXEN", "12"}};
    values += firstStockYear(znGERAL.DATADIA);
    // All tables are in the company's folder. Companies that are made after its model share its users and the
    // installation, so those have their whole path.
    for (const TableFolder& tables : tableFolders()) {
        const QString leader = tables.tables.first(), path = folder + leader;
        const bool isShared = tables.column == "CADUSU" || tables.column == "ZUNINS";
        values << std::pair(tables.column, QVariant(isShared && path.size() <= 30 ? path : leader));
    }
    return values;
}

static Values company(const QString& folder) {
    const QString flags = packed<TflgFLAGEMP>(
        {{flg01VALICNPJCLI, "S"}, {flg02VALICNPJFOR, "S"},  {flg03RESPECDTIT1, "S"}, {flg04RESPECDTIT2, "N"},
         {flg05RESPECDCONT, "N"}, {flg08NFEmAMBIENTE, "N"}, {flg09TPIMPDANFE, "R"},  {flg10CODTCCOBR, "N"},
         {flg11QUALPJEMP, "P"},   {flg12BACKUPZUNO, "N"},   {flg13TIPOREGEMP, "J"},  {flg14NFEmVERSAO, "4"},
         {flg15DATCONTOBR, "N"},  {flg17NUMVIASDANFE, "1"}, {flg18SUBICMENTR, "S"},  {flg19NFEsAMBIENTE, "N"},
         {flg20CODPRJOBR, "N"},   {flg21SOMIPIENTR, "S"},   {flg22NFEsVERSAO, "2"},  {flg23NOMEdeFANINS, "N"},
         {flg24CESTehOBRIG, "N"}, {flg25EMPESCRELEV, "S"}});
    return {{"CODEMPINS", "01"},
            {"FLAG_EMP", flags},
            {"TIPOEMPICM", "M"},
            {"TIPOEMPIPI", "N"},
            {"TIPOEMPSER", "1"},
            {"TIPOEMPSIM", "N"},
            {"PERPRESUM", "T"},
            {"TEMSUBTRI", "N"},
            {"EMPISEPIS", "N"},
            {"EMPISEFIN", "N"},
            {"EMPISECSO", "N"},
            {"EMPISEISS", "N"},
            {"QUALIFTIT1", "203"},
            {"QUALIFCONT", "900"},
            // Product and service invoices, no receipts
            {"TEMTIPEMP", "SSNN"},
            {"MODNFNEMP", "M55"},
            {"SERNFNEMP", "1"},
            {"MODCONEMP", "M55"},
            {"SERCONEMP", "889"},
            {"MODRPSEMP", "NFS"},
            {"SERRPSEMP", "A"},
            {"MODLOCEMP", "NFS"},
            {"SERLOCEMP", "A"},
            {"MODOEMINFE", "1"},
            {"LOCALBACK", "C:\\ZUNOBACK\\" + folder.section('\\', -2, -2)},
            {"DIASBACK", 15},
            // Appropriation codes as in 1.23.456
            {"GRAUTCCEMP", 3},
            {"QTDDIGIAPR", "0102030000000000"},
            {"DEFGRUPAPR", "RDRDRDRDR"}};
}

static Values registered(const QString& folder) {
    return {{"EMPNOME", KPRIMEIRA_EMPRESA},
            {"EMPDIRETOR", folder.section('\\', -2, -2)},
            {"EMPMODELO", "CRIACAO"},
            {"EMPDESCR", "Primeira empresa da instalação"},
            {"EMPBLOQUE", "N"},
            {"EMP_LIDADA", "N"},
            {"EMP_DADORA", "N"},
            {"EMPTOTCON", 0},
            {"QUEMINC", KPRIMEIRO_USUARIO},
            {"DATAINC", znGERAL.DATADIA}};
}

static Values supervisor() {
    QString rights;
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function) rights += RIGHTtoFLAG(function, true);
    const QString modules(20, 'S');
    return {{"CODUSU", KPRIMEIRO_USUARIO},
            {"NOMEUSU", "Supervisor do Sistema"},
            {"PASSWUSU", CRIPTOGRAFIAdeSENHA(KSENHAdeQUEMnaoTEMsenha(), cripNORMALtoCRIPTOGRAFADO)},
            {"ACESSOUSU", SIS_LEFTF(rights, KPRIMEIRO_SISTEMA) + modules},
            {"FLAG_USU",
             packed<TflgFLAGUSU>({{flg01BLOQUSU, "N"}, {flg02a03KP_SISTEMA, "00"}, {flg08FOIBLOQGER, "N"}})},
            {"LOGINUSU", "N"},
            {"TOTACEUSU", 0},
            {"QUEMINC", KPRIMEIRO_USUARIO},
            {"DATAINC", znGERAL.DATADIA}};
}

static void writeTaxes(const QString& folder) {
    Table& record = DMARQUIVOS.TBZUNOPINS;
    const QString before = record.folder();
    record.setFolder(folder);
    const bool written =
        record.open(OpenMode::Shared, IndexUse::Ignore) && usualTaxes().INS_GRADADOSFISCAIS();
    record.setFolder(before);
    if (!written) throw std::runtime_error("the installation's record is in use");
}

void addFirstRecords(const QString& folder, const QString& finalFolder) {
    for (const char* name :
         {"FATURINS", "CHEQUINS", "CONTAINS", "CONTBINS", "ESTOQINS", "LIVROINS", "RECONINS"})
        addRecord(folder + name + ".DBF", module(finalFolder));
    addRecord(folder + "ZUNOPINS.DBF", installation());
    writeTaxes(folder);
    addRecord(folder + "EMPREINS.ADT", company(finalFolder));
    addRecord(folder + "ZUNOEMPR.DBF", registered(finalFolder));
    addRecord(folder + "ZUNOPUSU.DBF", supervisor());
}
