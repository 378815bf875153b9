#include "startup/companies/initialisation.h"

#include "billing_tables/services/contracted_services.h"
#include "company/company_record.h"
#include "company/password_prompt.h"
#include "finance/commitments/commitment_deletion.h"
#include "fiscal_books/accounting/chart/balance_reset.h"
#include "framework/state/other_modules.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/order_locks.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/order_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "startup/companies/company_code.h"
#include "startup/companies/table_owners.h"

static constexpr int KDIREITO_INICIALIZACAO = 120;
static const QString KOPCAO_INICIALIZACAO = "INICIALIZACAO";  // its password

namespace {

// One run. Tables are named by their files, several with blanks between them.
class TiniINICIALIZA {
  public:
    TiniINICIALIZA(TopcCONFIRMA confirmation, ToriORIGEMdaCHAMADA origin)
        : KISUSUARIO_CONFIRMA(confirmation), m_isNewCompany(origin == oriMUDANCAdeEMPRESA) {}

    void movements();
    void documentsOfModel();
    void everything();
    bool isComplete() const { return !m_othersAreAtWork; }
    bool holdsInCommonTables() const;
    void showKeptTables() const;

  private:
    enum Question { WithQuestion, WithoutQuestion };
    // Each is true when all these tables are empty afterwards, which others depend on.
    bool empty(const char* tables, Question question = WithQuestion);
    bool emptyTable(const QString& name, Question question);
    bool emptyMonths(const char* table);
    bool emptyFile(const Table& component, const QString& path, Question question);
    bool mayEmpty(const Table& component, const QString& path, Question question);
    static bool hasRecords(const char* table);

    void ATIVO_INICIALIZA();
    void CHEQUE_INICIALIZA();
    void CONTAS_INICIALIZA();
    void ESTOQUE_INICIALIZA();
    void FATURA_INICIALIZA();
    void RECON_INICIALIZA();
    void LIVROS_INICIALIZA();
    void CTGERAL_INICIALIZA();
    void customersAndSuppliers();
    void accounts();
    void products();
    void mailingFiles();
    void forEachRecord(const char* table, const std::function<bool(Table& record)>& change);
    void clearColumns(const char* table, const QStringList& columns);
    void emptyLines(bool ofOrders, bool ofQuotes, bool ofWorkOrders);
    void removeKinds(const char* table, const char* column, const QString& kinds);
    void forget(Table& installation, const QStringList& columns);
    void beginStockYear();
    void leaveEntriesToModel();
    void leaveContractsToModel();
    void releaseProducts(const char* column);

    bool isShared(const char* table) const;
    bool withdrawFromOthers(const QString& name);

    const TopcCONFIRMA KISUSUARIO_CONFIRMA;
    // The documents that it has from its model hold nothing in the tables that both use: those are the model's.
    const bool m_isNewCompany;
    const TableOwners m_tables{znGERAL.KDIR_EMPRESAATUAL};
    QStringList m_kept;
    bool m_othersAreAtWork = false;  // with a table that should be empty now
};

}  // namespace

static Table& component(const QString& name) {
    return *DataModule::find(name);
}
static bool isInUse(const char* name) {
    return TBZNTABELAS(component(name).number()).ISTBEXISTE;
}

// --- Documents, one by one ---

static const QStringList titleTables{"CONTACOM", "CONTAHCO", "CONTASUS"};

static bool deleteOpenOrders() {
    Table& orders = DMFATURA.TBFATURPED;
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables) return false;
    QList<int> numbers;
    const auto order = cursorByKey(orders);
    for (bool found = order->first(); found; found = order->next())
        if (order->text("SITUAPED") == "N") numbers << order->integer("NUMEROPED");
    return std::ranges::all_of(numbers, [](int number) {
        TmanFATURPED open;
        return !loadOrder(open, number) || deleteOpenOrder(open);
    });
}

static bool deleteOpenQuotes() {
    Table& quotes = DMFATURA.TBFATURCTV;
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables) return false;
    QList<TmanFATURCTV> open;
    const auto quote = cursorByKey(quotes);
    for (bool found = quote->first(); found; found = quote->next())
        if (quote->text("SITUACTV") == "A") open << loadQuote(*quote);
    return std::ranges::all_of(open, deleteQuote);
}

// Of a common table all that are this company's; where its own table is emptied, what customers still owe.
static bool deleteTitles(Table& titles, bool isCommon) {
    const QString& company = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    if (isCommon && (company.isEmpty() || !companyWithSameCode(company).isEmpty())) return true;
    const OpenTables tables(titles);
    if (!tables) return false;
    QList<std::pair<QString, QString>> own;
    const auto title = cursorByKey(titles);
    for (bool found = title->first(); found; found = title->next())
        if (isCommon ? title->text("CODEMPCOM") == company : title->text("SITUACOM") == "A")
            own.append({title->text("CLIFORCOM"), title->text("REFECOM")});
    const bool areDeleted = std::ranges::all_of(
        own, [](const auto& key) { return EXCLUSAO_PARCELASdoCONTAS(key.first, {key.second}); });
    return areDeleted || APRESENTA_KMENS(KMENS_GERAL);
}

// --- One table ---

bool TiniINICIALIZA::empty(const char* tables, Question question) {
    bool all = true;
    for (const QString& name : QString(tables).split(' ')) all = emptyTable(name, question) && all;
    return all;
}

bool TiniINICIALIZA::emptyTable(const QString& name, Question question) {
    Table& table = component(name);
    if (!TBZNTABELAS(table.number()).ISTBEXISTE) return false;
    table.close();
    return emptyFile(table, table.path(), question);
}

bool TiniINICIALIZA::emptyMonths(const char* table) {
    const Table& month = component(table);
    if (!isInUse(table)) return false;
    if (KISUSUARIO_CONFIRMA == opcCOM_CONFIRMACAO &&
        !SIM_NAO("Confirma limpeza do " + OBTENCAOdoNOMEdoARQUIVO(month) + " ?", "N_Confirme"))
        return false;
    component(table).close();
    bool all = true;
    for (const QString& path : ARQUIVOSdaTABELA(month)) all = emptyFile(month, path, WithQuestion) && all;
    return all;
}

bool TiniINICIALIZA::emptyFile(const Table& described, const QString& path, Question question) {
    if (!files::fileExists(path)) return false;
    const bool isOwn = m_tables.ownerOf(path) == TableOwner::Company;
    const QString name = described.fileName().section('.', 0, 0);
    if (!isOwn) {
        if (const QString title = OBTENCAOdoNOMEdoARQUIVO(described); !m_kept.contains(title))
            m_kept << title;
        if (titleTables.contains(name) && mayEmpty(described, path, question) && !withdrawFromOthers(name))
            m_othersAreAtWork = true;
        return false;
    }
    Table table(path);
    table.setNumber(described.number());
    const auto open = [&] {
        const bool isOpen = ABRE_SEM_INDICE(table, OpenMode::Exclusive);
        if (!isOpen) m_othersAreAtWork = true;
        return isOpen;
    };
    if (!open()) return false;
    if (table.recordCount() == 0) return true;
    if (!mayEmpty(described, path, question)) return false;
    table.close();
    if (!withdrawFromOthers(name)) {
        m_othersAreAtWork = true;
        return false;
    }
    if (!open()) return false;
    table.zap();
    return true;
}

bool TiniINICIALIZA::isShared(const char* table) const {
    return isInUse(table) && m_tables.ownerOf(component(table)) != TableOwner::Company;
}

bool TiniINICIALIZA::holdsInCommonTables() const {
    return isShared("CONTACOM") || isShared("CONTACLI") || isShared("ESTOQMAT");
}

// What the company's documents hold in tables that it shares would stay there for good: debts of customers, and
// reserved products.
bool TiniINICIALIZA::withdrawFromOthers(const QString& name) {
    if (m_isNewCompany || !holdsInCommonTables()) return true;
    if (name == "FATURPED") return deleteOpenOrders();
    if (name == "FATURCTV") return deleteOpenQuotes();
    return !titleTables.contains(name) || deleteTitles(component(name), isShared("CONTACOM"));
}

bool TiniINICIALIZA::mayEmpty(const Table& described, const QString& path, Question question) {
    if (question == WithoutQuestion || KISUSUARIO_CONFIRMA == opcSEM_CONFIRMACAO) return true;
    QString name = OBTENCAOdoNOMEdoARQUIVO(described);
    if (name.endsWith("Mês")) name += " " + path.section('.', 0, -2).right(2);
    return SIM_NAO("Arquivo: " + name + "\r\n\r\n" + files::absolutePath(path),
                   "N_Confirma inicialização ? ");
}

bool TiniINICIALIZA::hasRecords(const char* name) {
    Table table(component(name).path());
    return files::fileExists(table.path()) &&
           (!ABRE_SEM_INDICE(table, OpenMode::Shared, msgSEM_MENSAGEM) || table.recordCount() > 0);
}

void TiniINICIALIZA::showKeptTables() const {
    if (m_kept.isEmpty()) return;
    TznOBRVCL::MENSAGEM(
        "OS ARQUIVOS ABAIXO PERTENCEM A OUTRA EMPRESA OU SÃO UTILIZADOS TAMBÉM POR OUTRAS. FORAM MANTIDOS:\r\n" +
            m_kept.join("\r\n"),
        somPARA_TIP);
}

// --- Entries and movements ---

void TiniINICIALIZA::movements() {
    ATIVO_INICIALIZA();
    CHEQUE_INICIALIZA();
    CONTAS_INICIALIZA();
    ESTOQUE_INICIALIZA();
    FATURA_INICIALIZA();
    RECON_INICIALIZA();
}

// A new company would declare the notes of its model as its own, send their entries to accounting, and go on with their
// numbers. Nor does it have the goods that its model has in stock.
void TiniINICIALIZA::documentsOfModel() {
    LIVROS_INICIALIZA();
    if (!hasRecords("FATURPED") && !hasRecords("FATURHPE")) {
        forget(DMARQUIVOS.TBARQINS, {"NUMPEDINS", "NUMCONINS", "NUMCOTINS", "NUMORDINS", "ARQRPSINS"});
        forget(DMARQUIVOS.TBEMPREINS,
               {"NUMNFNEMP", "NUMCONEMP", "NUMRPSEMP", "NUMLOCEMP", "NUMRECEMP", "NUMLOTNFEI", "NUMLOTRPSI"});
    }
    empty("ESTOQSAL");
    for (const char* table : {"ESTOQMAT", "ESTOQDEP"})
        clearColumns(table, {"QTDEEXE", "QTDEANT", "QTDEENT", "QTDESAI", "QTDEATU", "VALESTEXE", "VALESTANT",
                             "VALESTATU", "VALATUMOE", "VALESTREP", "VALREPMOE"});
    beginStockYear();
    leaveEntriesToModel();
    leaveContractsToModel();
}

// It has the chart of accounts of its model, but neither what is booked there nor the months that are closed.
void TiniINICIALIZA::leaveEntriesToModel() {
    for (const char* batches : {"CONTBLOT", "CONTBLAN"})
        emptyFile(component(batches), component(batches).path(), WithoutQuestion);
    emptyMonths("CONTBLXX");
    empty("CONTBINT CONTBLOG CONTBH00 CONTBSAL");
    clearColumns("CONTBPLA", {"SALINIEXE", "SALDOANT", "TOTALDEB", "TOTALCRE", "SALDOATU", "SALATUEXE"});
    Table& installation = DMCTGERAL.TBCONTBINS;
    if (isInUse("CONTBPLA") && m_tables.ownerOf(installation) == TableOwner::Company)
        forget(installation, {"BLOMESINS", "DIABLOQMES"});
}

static QString codeOfModel() {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    const OpenTables opened(companies);
    return opened && companies.seek(znGERAL.KNOMEdaEMPRESAemUSO)
               ? codeOfCompany(folderOfCompany(companies.text("EMPMODELO")) + "\\")
               : QString();
}

// Both would bill the same months of the same customers.
void TiniINICIALIZA::leaveContractsToModel() {
    const QString model = isInUse("CONTASER") ? codeOfModel() : QString();
    if (model.isEmpty() || model == znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO) return;
    bool areLeft = false;
    forEachRecord("CONTASER", [&](Table& service) {
        return isBilledElsewhere(service) || (areLeft = writeColumn(service, "CODEMPSER", model));
    });
    if (!areLeft) return;
    TznOBRVCL::MENSAGEM(
        "OS CONTRATOS DOS CLIENTES CONTINUAM SENDO FATURADOS SOMENTE PELA EMPRESA MODELO.\r\n"
        "Se algum deles passar para a empresa criada, altere o código da empresa nos serviços do cliente.",
        somPARA_TIP);
}

// That of its model may have ended long ago.
void TiniINICIALIZA::beginStockYear() {
    Table& installation = DMESTOQUE.TBESTOQins;
    if (!isInUse("ESTOQINS") || m_tables.ownerOf(installation) != TableOwner::Company) return;
    const OpenTables opened(installation, ABRE_NAO_TEM_INDICE);
    if (!opened || !LOCK_REG(installation)) {
        m_othersAreAtWork = true;
        return;
    }
    for (const auto& [column, value] : firstStockYear(znGERAL.DATADIA)) installation.set(column, value);
    for (const char* closedMonths : {"BLOMESINS", "DIABLOQMES"}) installation.clear(closedMonths);
    installation.post();
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
}

void TiniINICIALIZA::ATIVO_INICIALIZA() {
    REGISTRA("EMP_ATIVO_INICIALIZA");
    if (empty("ATIVOBEM")) empty("ATIVOBAI", WithoutQuestion);
}

void TiniINICIALIZA::CHEQUE_INICIALIZA() {
    REGISTRA("EMP_CHEQUE_INICIALIZA");
    if (isInUse("CHEQUCHE") && empty("CHEQUCHE CHEQUHCH")) empty("CHEQUAHC", WithoutQuestion);
}

void TiniINICIALIZA::CONTAS_INICIALIZA() {
    REGISTRA("EMP_CONTAS_INICIALIZA");
    if (isInUse("CONTACOM") && empty("CONTACOM CONTAHCO CONTASUS")) {
        empty("CONTAACO", WithoutQuestion);
        clearColumns("CONTACLI", {"QTDCOMACLI", "TOTALCZCLI", "TOTALMOCLI", "MEDIATOT", "MEDIACOM",
                                  "MEDIAATR", "ULTNEGDAT", "ULTNEGVAL"});
        clearColumns("CONTAFOR",
                     {"QTDCOMAFOR", "TOTALCZFOR", "TOTALMOFOR", "MEDIATOT", "MEDIACOM", "MEDIAATR"});
    }
    empty("CONTAAGR CONTACPD CONTAHCP");
}

// Of a table that stays; until `change` is false.
void TiniINICIALIZA::forEachRecord(const char* name, const std::function<bool(Table& record)>& change) {
    Table& table = component(name);
    if (!isInUse(name) || m_tables.ownerOf(table) != TableOwner::Company) return;
    if (!ABRE_COM_INDICE(table, OpenMode::Exclusive)) {
        m_othersAreAtWork = true;
        return;
    }
    for (bool found = table.first(); found && change(table); found = table.next()) {
    }
    table.close();
}

// What comes from records that are gone now, such as the debts of customers and suppliers.
void TiniINICIALIZA::clearColumns(const char* name, const QStringList& columns) {
    forEachRecord(name, [&](Table& record) {
        if (!LOCK_REG(record)) return false;
        for (const QString& column : columns) {
            if (record.columns()[record.columnIndex(column)].type == ColumnType::Numeric)
                record.set(column, 0);
            else
                record.clear(column);
        }
        record.post();
        return true;
    });
}

void TiniINICIALIZA::removeKinds(const char* name, const char* column, const QString& kinds) {
    forEachRecord(name, [&](Table& line) { return !kinds.contains(line.rawText(column)) || line.remove(); });
}

// What a module's installation record knows of them: later runs would go on from there.
void TiniINICIALIZA::forget(Table& installation, const QStringList& columns) {
    const OpenTables opened(installation, ABRE_NAO_TEM_INDICE);
    if (!opened || !LOCK_REG(installation)) {
        m_othersAreAtWork = true;
        return;
    }
    for (const QString& column : columns) installation.clear(column);
    installation.post();
}

// No order or quote holds them any more.
void TiniINICIALIZA::releaseProducts(const char* column) {
    for (const char* table : {"ESTOQMAT", "ESTOQDEP"}) clearColumns(table, {column});
}

void TiniINICIALIZA::ESTOQUE_INICIALIZA() {
    REGISTRA("EMP_ESTOQUE_INICIALIZA");
    empty("ESTOQCTC ESTOQHMO ESTOQMOV ESTOQOBC ESTOQPDC ESTOQPPC ESTOQPSC ESTOQSOL");
}

void TiniINICIALIZA::FATURA_INICIALIZA() {
    REGISTRA("EMP_FATURA_INICIALIZA");
    empty("FATURCCM");
    if (empty("FATURCTV")) {
        releaseProducts("QTDEJACOT");
        clearColumns("CONTACLI", {"DATCOTCLI", "ULTCOTCLI", "QTDCOTCLI"});
        forget(DMARQUIVOS.TBARQINS, {"LIMPCOTVD"});
    }
    empty("FATURHCT");
    const bool noQuotes = !hasRecords("FATURCTV") && !hasRecords("FATURHCT");
    const bool noOrders = isInUse("FATURPED") && empty("FATURPED FATURHPE");
    if (noOrders) {
        empty("FATURPAR CONTATOT", WithoutQuestion);
        releaseProducts("QTDEPED");
        clearColumns("CONTACLI", {"ULTMESSCLI", "ULTMESLCLI", "ULTNNFCLI", "ULTFATCLI"});
        forget(DMARQUIVOS.TBARQINS, {"MESREFFAT", "DIAMENINS", "LIMPCOMP"});
    }
    const bool noWorkOrders = empty("FATURSER");
    if (noWorkOrders) clearColumns("FATUREQU", {"QTDOSEQU", "ULTOSEQU", "DTULTEQU"});
    emptyLines(noOrders, noQuotes, noWorkOrders);
}

// The items and texts of these documents stand in tables that they share: a new document would find the lines of a
// former one that had its number.
void TiniINICIALIZA::emptyLines(bool ofOrders, bool ofQuotes, bool ofWorkOrders) {
    if (ofOrders && ofQuotes)
        empty("FATURPEM", WithoutQuestion);
    else if (ofOrders || ofQuotes)
        removeKinds("FATURPEM", "TIPODOCPEM", ofOrders ? "MS" : "CR");

    QString texts;
    if (ofOrders) texts += "OICKHMSJNRT";
    if (ofQuotes) texts += "DLFAB";
    if (ofWorkOrders) texts += "VGE";
    if (ofOrders && ofQuotes && ofWorkOrders)
        empty("FATUROPE", WithoutQuestion);
    else if (!texts.isEmpty())
        removeKinds("FATUROPE", "TIPHISTOPE", texts);
}

void TiniINICIALIZA::RECON_INICIALIZA() {
    REGISTRA("EMP_RECON_INICIALIZA");
    empty("RECONHLA RECONLAN RECONLBA RECONSUS");
}

void TiniINICIALIZA::LIVROS_INICIALIZA() {
    REGISTRA("EMP_LIVROS_INICIALIZA");
    empty("LIVROCTE LIVROINV LIVROTOT LIVROTOV");
    if (emptyMonths("LIVRODOC")) empty("LIVROMER LIVROOBS", WithoutQuestion);
    if (KISUSUARIO_CONFIRMA == opcSEM_CONFIRMACAO && !TznADM::ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(1, "I"))
        m_othersAreAtWork = true;
}

void TiniINICIALIZA::CTGERAL_INICIALIZA() {
    REGISTRA("EMP_CTGERAL_INICIALIZA");
    bool all = false;
    if (empty("CONTBLOT")) {
        all = empty("CONTBLAN", WithoutQuestion);
        EMP_CTGERAL_ZERALOTE();
    }
    all = emptyMonths("CONTBLXX") && all;
    all = empty("CONTBINT CONTBLOG") && all;
    if (all) empty("CONTBH00", WithoutQuestion);
}

// --- Registers ---

void TiniINICIALIZA::everything() {
    empty("ZUNOULOG ATIVOGRU");
    ATIVO_INICIALIZA();
    empty("CHEQUFAV");
    CHEQUE_INICIALIZA();
    customersAndSuppliers();
    empty(
        "CONTAMUN CONTAAGE CONTABAN CONTACCC CONTAADM CONTAARE CONTACOT CONTADSC CONTAESC CONTAETC CONTAFUS CONTAGER CONTAMOE CONTAMVC CONTAORC CONTAPRJ CONTARFI CONTATCC CONTATCO CONTATRD CONTATRF");
    CONTAS_INICIALIZA();
    accounts();
    CTGERAL_INICIALIZA();
    products();
    ESTOQUE_INICIALIZA();
    empty("FATURCAR FATUREQU FATURTCP FATURTRA FATURTSE FATURVEN");
    FATURA_INICIALIZA();
    empty("LIVROAID LIVROEST LIVROFIS LIVROIRF LIVRONSS LIVROSER");
    LIVROS_INICIALIZA();
    empty("MALAETI MALATRA MALATXT MALAAUX CONTATOS");
    mailingFiles();
    empty("ORCAMAPO ORCAMDIS ORCAMLIC ORCAMMAN ORCAMPRO ORCAMSUP");
    empty("RECONTTR");
    RECON_INICIALIZA();
}

void TiniINICIALIZA::customersAndSuppliers() {
    const bool noCustomers = empty("CONTACLI");
    if (noCustomers) empty("CONTACON CONTASER CONTATPR", WithoutQuestion);
    const bool noSuppliers = empty("CONTAFOR");
    if (noCustomers && noSuppliers) empty("CONTAEND CONTATOT CONTAAFI", WithoutQuestion);
}

void TiniINICIALIZA::accounts() {
    if (empty("CONTBPLA")) {
        Table& accounting = DMCTGERAL.TBCONTBINS;
        if (ABRE_NAO_TEM_INDICE(accounting, OpenMode::Shared) && LOCK_REG(accounting)) {
            accounting.set("CODREDUZ", 0);
            accounting.post();
        }
        accounting.close();
        empty("CONTBSAL", WithoutQuestion);
    }
    empty("CONTBCEN CONTBDEM CONTBHIS CONTBLPA CONTBRAT");
    if (empty("CONTBTEC")) empty("CONTBDET", WithoutQuestion);
}

void TiniINICIALIZA::products() {
    const bool noProducts = empty("ESTOQMAT");
    if (noProducts) empty("ESTOQSAL ESTOQDEP", WithoutQuestion);
    empty("ESTOQEXP", noProducts ? WithoutQuestion : WithQuestion);
    empty(
        "ESTOQBAR ESTOQCLF ESTOQCRE ESTOQFAB ESTOQGRU ESTOQLOC ESTOQMPR ESTOQPRE ESTOQRED ESTOQTMA ESTOQTRI ESTOQUNI");
}

// The mailing's own file stays in its register.
void TiniINICIALIZA::mailingFiles() {
    Table& mailing = DMMALA.TBMALACAD;
    if (!isInUse("MALACAD") || m_tables.ownerOf(mailing) != TableOwner::Company ||
        !SIM_NAO("Confirma limpeza do Cadastro de Arquivos ? ", "N_Confirme") ||
        !ABRE_COM_INDICE(mailing, OpenMode::Exclusive, msgSEM_MENSAGEM))
        return;
    for (bool found = mailing.first(); found; found = mailing.next())
        if (mailing.text("CODCAD") != "MALAARQ" && !mailing.remove()) break;
    mailing.pack();
    mailing.close();
}

// --- What the user starts ---

void INICIALIZA_SOMENTE_MOVTOS(ToriORIGEMdaCHAMADA origin) {
    REGISTRA("INICIALIZA_SOMENTE_MOVTOS");
    const bool isNewCompany = origin == oriMUDANCAdeEMPRESA;
    if (!isNewCompany && (!USUACESSO(KDIREITO_INICIALIZACAO) ||
                          !SOLICITAaSENHAdoUSUARIO(KOPCAO_INICIALIZACAO, "Inicialização dos Movimentos")))
        return;
    const QString warning =
        QString(
            "   Esta opção, irá ELIMINAR todos os dados existentes nos ARQUIVOS de Lançamentos/movimentos, na empresa %1 neste instante.\r\n"
            "   Portanto certifique-se de que esses dados podem ser definitivamente perdidos. ")
            .arg(isNewCompany ? "criada" : "em processamento");
    TiniINICIALIZA run(opcSEM_CONFIRMACAO, origin);
    if (isNewCompany && run.holdsInCommonTables())
        // Whoever deleted its copies of orders and notes would release the model's goods and debts.
        TznOBRVCL::MENSAGEM(
            "A EMPRESA CRIADA UTILIZA CLIENTES, PRODUTOS OU COMPROMISSOS EM COMUM COM OUTRA. OS PEDIDOS, COTAÇÕES E DEMAIS MOVIMENTOS CONTINUAM SOMENTE NA EMPRESA MODELO.",
            somPARA_TIP);
    else if (!SIM_NAO(warning, "N_Confirma Inicialização da Empresa ?"))
        return;
    {
        const CURSORESPERA wait;
        run.movements();
        if (isNewCompany) run.documentsOfModel();
    }
    run.showKeptTables();
    if (!run.isComplete()) {
        APRESENTA_KMENS(
            "A INICIALIZAÇÃO DA EMPRESA NÃO FOI CONCLUÍDA: EXISTEM ARQUIVOS EM USO.\r\n"
            "TENTE NOVAMENTE QUANDO NINGUÉM ESTIVER UTILIZANDO A EMPRESA.");
    } else if (origin == oriMENU_PRINCIPAL) {
        TznOBRVCL::MENSAGEM("INICIALIZAÇÃO DA EMPRESA CONCLUÍDA COM SUCESSO.", somSUCESSO);
    }
}

void INICIALIZA_GERAL() {
    REGISTRA("INICIALIZA_GERAL");
    if (!SIM_NAO("Confirma Inicialização dos Arquivos do sistema ? ", "N_Confirme") ||
        !SOLICITAaSENHAdoUSUARIO(KOPCAO_INICIALIZACAO, "Inicialização dos Arquivos"))
        return;
    TiniINICIALIZA run(opcCOM_CONFIRMACAO, oriMENU_PRINCIPAL);
    run.everything();
    run.showKeptTables();
}
