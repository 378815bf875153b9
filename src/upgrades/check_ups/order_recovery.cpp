// Orders that come back from other files. Those files are only read.
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/tables/upkeep/table_copies.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "platform/tables/table_files.h"
#include "upgrades/check_ups/check_report.h"
#include "upgrades/check_ups/checks.h"
#include "utilities/backup/backup_set.h"

namespace {

class Recovery : public CheckReport {
  public:
    // `write` gets the number of each order that is wanted and that neither table has.
    void recover(Table& source, const QString& progressTitle, const std::function<bool()>& isWanted,
                 const std::function<bool(int order)>& write);
    void finish();

  private:
    int m_read = 0, m_recovered = 0, m_present = 0;
};

void Recovery::recover(Table& source, const QString& progressTitle, const std::function<bool()>& isWanted,
                       const std::function<bool(int)>& write) {
    m_read += forEachTitled(source, progressTitle, [&] {
        if (!isWanted()) return;
        const int order = source.integer("NUMEROPED");
        if (tableWithOrder(order)) return void(++m_present);
        if (!allOrNothing([&] { return lockCounters() && !tableWithOrder(order) && write(order); })) return;
        ++m_recovered;
        CKP_AEXLISTA_MENSAGEM(
            QString("Pedido recuperado: %1 - Cliente: %2").arg(order).arg(source.text("CODCLIPED")));
    });
}

void Recovery::finish() {
    beginTotals(ideempIDENTIFICA_EMPRESA_PARCIAL);
    total(2, "Total de Pedidos Pesquisados..........: ", m_read);
    total(1, "Total de Pedidos Recuperados..........: ", m_recovered);
    total(1, "Total de Pedidos já cadastrados.......: ", m_present, " [não foram copiados]");
}

// The copy of a company's table in a folder, where the program's own backups name it otherwise.
QString pathInBackup(const QString& folder, const Table& live) {
    const QString plain = folder + live.fileName(), renamed = folder + nameInBackup(live.fileName());
    return tableExists(plain) || !tableExists(renamed) ? plain : renamed;
}

// What is wrong with the copy is shown.
bool openCopy(Table& copy, const QString& path, const Table& model) {
    if (!tableExists(path)) return APRESENTA_KMENS("ARQUIVO NÃO LOCALIZADO NO DIRETÓRIO DO BACKUP: " + path);
    copy.setFolder(path.section('\\', 0, -2));
    copy.setFileName(path.section('\\', -1));
    return ABRE_SEM_INDICE(copy, OpenMode::Shared) && ARQ_IS_ESTRUTURAS_IGUAIS(copy, model);
}

// Texts, instalments or items in a backup.
class OrderLines {
  public:
    // Quotes and work orders, which are numbered apart, have lines in the same tables.
    using IsOfOrder = bool (*)(const Table& line);
    OrderLines(Table& live, const char* orderColumn, IsOfOrder isOfOrder)
        : m_live(live), m_orderColumn(orderColumn), m_isOfOrder(isOfOrder) {}

    bool open(const QString& folder) {
        if (!openCopy(m_backup, pathInBackup(folder, m_live), m_live)) return false;
        m_key = m_live.tags().first().key;
        m_order.CRIACAO_INDICE(m_backup, m_key);
        return true;
    }

    // Lines that have outlived their order stay, and are not doubled.
    bool restore(int order) {
        QStringList present;
        for (bool found = m_live.seek(order); found && m_live.integer(m_orderColumn) == order;
             found = m_live.next())
            present << m_live.evaluate(m_key);
        for (bool found = m_backup.seek(order); found && m_backup.integer(m_orderColumn) == order;
             found = m_backup.next()) {
            const bool isMissing = m_isOfOrder(m_backup) && !present.contains(m_backup.evaluate(m_key));
            if (isMissing && !ARQ_GRAVA_REG(m_backup, m_live)) return false;
        }
        return true;
    }

  private:
    Table& m_live;
    const char* m_orderColumn;
    IsOfOrder m_isOfOrder;
    QString m_key;
    Table m_backup;
    TindauxCRIACAO m_order;
};

bool isOrderText(const Table& line) {
    const QChar type = line.rawText("TIPHISTOPE").front();
    return !isTextOf(eosCOTACAOdeVENDA, type) && !isTextOf(eosORDEMdeSERVICO, type);
}

bool isOrderItem(const Table& item) {
    return item.text("TIPODOCPEM") != "C" && item.text("TIPODOCPEM") != "R";
}

void recoverFromBackup(Recovery& report, const QString& folder, const QDate& from, const QDate& to) {
    Table& orders = DMFATURA.TBFATURPED;
    OrderLines allLines[] = {{DMFATURA.TBFATUROPE, "NUMPEDOPE", isOrderText},
                             {DMFATURA.TBFATURPAR, "NUMPEDPAR", [](const Table&) { return true; }},
                             {DMFATURA.TBFATURPEM, "NUMPEDPEM", isOrderItem}};
    if (!std::ranges::all_of(allLines, [&](OrderLines& lines) { return lines.open(folder); })) return;
    for (const Table* live : Tables{&orders, &DMFATURA.TBFATURHPE}) {
        const QString path = pathInBackup(folder, *live);
        if (!tableExists(path)) continue;
        Table source;
        if (!openCopy(source, path, orders)) return;
        const auto isWanted = [&] {
            return source.date("DATCONTPED") >= from && source.date("DATCONTPED") <= to;
        };
        report.recover(source, "Aguarde. Verificando " + OBTENCAOdoNOMEdoARQUIVO(*live) + "...", isWanted,
                       [&](int order) {
                           return ARQ_GRAVA_REG(source, orders) &&
                                  std::ranges::all_of(
                                      allLines, [=](OrderLines& lines) { return lines.restore(order); });
                       });
    }
}

}  // namespace

void RECUPERACAOdePEDIDOSparaHISTORICO() {
    REGISTRA("RECUPERACAOdePEDIDOSparaHISTORICO");
    Table &orders = DMFATURA.TBFATURPED, &history = DMFATURA.TBFATURHPE;
    const OpenTables tables(DMARQUIVOS.TBARQINS, {&orders, &history});
    TgetGERAL range;
    range.KCABECdaJANELA = "Número do Pedido para seleção";
    range.KCABEClimiteINI = "Pedido inicial";
    range.KCABEClimiteFIN = "Pedido final";
    range.KTAMANHOdoCAMPO = 7;
    Table source("FATURANT.DBF");
    Recovery report;
    if (!tables) return;
    const Printout printout{
        .title = "RECUPERAÇÃO DE PEDIDOS PARA O CADASTRO HISTÓRICO",
        .width = 100,
        .explanation = {"   Os pedidos de um arquivo de Pedidos de Vendas com o nome FATURANT.DBF serão",
                        "selecionados por um intervalo de números e gravados no Cadastro Histórico.",
                        "   Pedidos que já estiverem cadastrados não serão copiados."}};
    report.run(printout, [&] {
        if (!range.GET_GERAL(getTIPO_INTEIRO) || !ABRE_SEM_INDICE(source, OpenMode::Shared)) return false;
        report.oPRINT.TITESQ_MONTA_GERAL("Pedidos selecionados", range.vtLIMINIINT, range.vtLIMFININT);
        const auto isWanted = [&] {
            return source.integer("NUMEROPED") >= range.vtLIMINIINT &&
                   source.integer("NUMEROPED") <= range.vtLIMFININT;
        };
        report.recover(source, "Aguarde. Verificando o " + OBTENCAOdoNOMEdoARQUIVO(orders) + "...", isWanted,
                       [&](int) {
                           return ARQ_GRAVA_REG(source, history) &&
                                  TmanLIMPEZAARQINS().extendHistoryTo(
                                      std::max(history.date("DATCONTPED"), history.date("DATACAN")));
                       });
        report.finish();
        return true;
    });
}

void RECUPERACAOdePEDIDOSdoBACKUP() {
    REGISTRA("RECUPERACAOdePEDIDOSdoBACKUP");
    const OpenTables tables(DMARQUIVOS.TBARQINS, FATURPED_ARQUIVOS() + Tables{&DMFATURA.TBFATURPAR});
    Recovery report;
    if (!tables) return;
    const Printout printout{
        .title = "RECUPERAÇÃO DE PEDIDOS DE UM BACKUP INFORMADO",
        .width = 100,
        .explanation = {"   Os Pedidos de Vendas e o Histórico de um diretório de Backup serão pesquisados.",
                        "Os pedidos cuja data da emissão da nota estiver no período informado, e que não",
                        "estiverem cadastrados, serão gravados no Cadastro de Pedidos de Vendas."}};
    report.run(printout, [&] {
        const QString folder = DIALOGO_ESCOLHER_DIRETORIO({}, "Informe o diretório do Backup.");
        TgetGERAL period;
        period.KCABECdaJANELA = "Período para Recuparação - Data da Emissão";
        period.KCABEClimiteINI = "Data inicial";
        period.KCABEClimiteFIN = "Data final";
        if (folder.isEmpty() || !period.GET_GERAL(getTIPO_DATA)) return false;
        report.oPRINT.TITESQ_MONTA_GERAL("Período selecionado", period.vtLIMINIDAT, period.vtLIMFINDAT);
        showingTableErrors([&] {
            recoverFromBackup(report, folder.endsWith('\\') ? folder : folder + '\\', period.vtLIMINIDAT,
                              period.vtLIMFINDAT);
        });
        report.finish();
        return true;
    });
}
