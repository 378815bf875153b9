#include "utilities/cleanup/cleanups.h"

#include "company/password_prompt.h"
#include "einvoice/rps_files/rps_files.h"
#include "framework/codes/note_situation.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/record/order.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"
#include "utilities/cleanup/cleanup_run.h"
#include "utilities/exclusive_table.h"

namespace {

constexpr int kDaysOfDocuments = 180, kDaysOfHistory = 720;

// Why an order stays, in the order in which it is asked.
enum Staying { NotIssued, BillToIssue, AwaitsReturn, RpsNotWritten, TooRecent, Unsettled, Goes };

// Postings and answers of the authorities only find an order among the current ones.
bool isUnsettled(const Table& order) {
    if (hasOutstandingPostings(order)) return true;
    if (order.isEmpty("RECNFEPED")) return false;
    if (!order.isEmpty("IDENFEPED")) return order.isEmpty("PROTNFEPED");
    return order.text("CONTEUDPED") == "S" && order.text("SITUAPED") == "S" && order.number("NUMNFEPED") == 0;
}

// A cancelled one is told to the city only as long as a file takes it.
bool isRpsToWrite(const Table& order, bool isCancelled) {
    return order.text("CONTEUDPED") == "S" && order.text("GRANFEPED") == "N" &&
           (!isCancelled || order.date("DATCONTPED") >= znGERAL.DATADIA.addDays(-kDaysForRemittance));
}

Staying judge(const Table& order, const QDate& limit) {
    if (order.text("SITUAPED") == "N") return NotIssued;
    const bool isCancelled = isCancelledSituation(order.text("SITUAPED"));
    if (!isCancelled) {
        // What was billed within a contract's note has no bill of its own.
        if (order.text("EMITDUPPED") == "S" && order.text("EMITENFPED") != "M") return BillToIssue;
        if (ABREFLAG(order, flg06NFDEMOPED) == "S") return AwaitsReturn;
    }
    if (isRpsToWrite(order, isCancelled)) return RpsNotWritten;
    // Notes are also sought by the day on which they were cancelled; a voided number may have no other.
    if (std::max(order.date("DATCONTPED"), order.date("DATACAN")) >= limit) return TooRecent;
    return isUnsettled(order) ? Unsettled : Goes;
}

void LIMPA_FATURPED() {
    REGISTRA("LIMPA_FATURPED");
    Table& orders = DMFATURA.TBFATURPED;
    TarqLIMPEZA run({orders, DMARQUIVOS.TBARQINS, "LIMPCOMP", kDaysOfDocuments, false, &DMFATURA.TBFATURHPE});
    run.EXECUTA(
        {"   Esta função irá efetuar a limpeza do Cadastro de Pedidos de",
         "Vendas, preparando-o para um novo período de emissão, a partir",
         "de uma data limite a ser confirmada em seguida.",
         "   Referência para a limpeza: Data da Emissão da Nota fiscal.",
         "Elimina somente os ANTERIORES a data limite mantendo os demais.",
         "   Todos os Pedidos já emitidos, ou cancelados serão eliminados deste",
         "arquivo, sendo gravados no Cadastro Histórico de Pedidos emitidos,",
         "que ficará disponível para eventuais consultas posteriores.",
         "   Abaixo serão relacionadas algumas situações em que o pedido não",
         "será eliminado: ", "   1) Os pedidos ainda não emitidos;",
         "   2) Pedidos já emitidos, porém sua duplicata ainda não foi;",
         "   3) Pedidos cuja Nota emitida tratava-se de demonstração e que",
         "      portanto estão aguardando devolução de produto;",
         "   4) Pedidos que deram origem a RPSs e que ainda não foram gravados",
         "      para a Prefeitura Municipal de São Paulo.",
         "   5) Data da emissão igual ou maior que a fornecida para a limpeza.",
         "   6) Pedidos com integração ou retorno da Nota eletrônica pendente."},
        [&]() -> TarqLIMPEZA::Totals {
            std::array<int, Goes + 1> counts{};
            const auto mayGo = [&] {
                const Staying reason = judge(orders, run.KDATALIMITEparaLIMPEZA);
                ++counts[reason];
                if (reason == RpsNotWritten || reason == Unsettled) {
                    run.oPRINT.CHARcomCABEC(
                        1, run.oPRINT.COLESQ,
                        QString("Pedido No.: %1 - %2")
                            .arg(orders.integer("NUMEROPED"))
                            .arg(reason == Unsettled ? "Integração ou retorno pendente" : "RPS não gravada"));
                }
                return reason == Goes;
            };
            run.LIMPA(mayGo, [] { return FATURPED_EXCMESMO(fmTRANSFERENCIA); });
            return {{"Total de Pedidos Pesquisados......: ", run.KLIMPEZAregLIDOS},
                    {},
                    {"Total de Pedidos Eliminados.......: ", run.KLIMPEZAregDELETADOS},
                    {},
                    {"Total de Pedidos mantidos por.....: ", run.KLIMPEZAregMANTIDOS},
                    {"   - Não foram emitidos...........: ", counts[NotIssued]},
                    {"   - Duplicata a emitir...........: ", counts[BillToIssue]},
                    {"   - Pendentes de devolução.......: ", counts[AwaitsReturn]},
                    {"   - RPS não gravadas.............: ", counts[RpsNotWritten]},
                    {"   - Data emissão mantida.........: ", counts[TooRecent]},
                    {"   - Integração/retorno pendente..: ", counts[Unsettled]}};
        });
}

// Removes for good the records all of whose dates lie before the limit. The captions are those of the
// records read, removed and kept.
void removeOld(const CleanedTable& cleaned, const QStringList& explanation, const QStringList& dates,
               const QStringList& captions, const std::function<bool()>& remove) {
    TarqLIMPEZA run(cleaned);
    run.EXECUTA(explanation, [&]() -> TarqLIMPEZA::Totals {
        const auto isOld = [&](const QString& date) {
            return cleaned.table.date(date) < run.KDATALIMITEparaLIMPEZA;
        };
        run.LIMPA([&] { return std::ranges::all_of(dates, isOld); }, remove);
        return {{captions[0], run.KLIMPEZAregLIDOS},
                {captions[1], run.KLIMPEZAregDELETADOS},
                {captions[2], run.KLIMPEZAregMANTIDOS}};
    });
}

// What belongs to a removed document stands in these, which are packed along with its own table.
void packToo(std::initializer_list<const Table*> tables) {
    for (const Table* table : tables) TBZNTABELAS(table->number()).ISTEVEEXCLUSAO = true;
}

void LIMPA_FATURHPE() {
    REGISTRA("LIMPA_FATURHPE");
    Table& history = DMFATURA.TBFATURHPE;
    removeOld({history, DMARQUIVOS.TBARQINS, "LIMPCOMP", kDaysOfHistory, true}, {}, {"DATAINC", "DATCONTPED"},
              {"Total de Pedidos Pesquisados: ", "Pedidos Eliminados..........: ",
               "Pedidos Mantidos............: "},
              [&] {
                  // Items and instalments go by the number: a current order that has it too keeps them.
                  if (seekOrder(DMFATURA.TBFATURPED, history.integer("NUMEROPED")))
                      return removeAndMark(history);
                  packToo({&DMFATURA.TBFATURPEM, &DMFATURA.TBFATUROPE, &DMFATURA.TBFATURPAR});
                  return FATURHPE_EXCMESMO(BookEntries::Kept);
              });
}

void LIMPA_FATURCTV() {
    REGISTRA("LIMPA_FATURCTV");
    Table& quotes = DMFATURA.TBFATURCTV;
    TarqLIMPEZA run(
        {quotes, DMARQUIVOS.TBARQINS, "LIMPCOTVD", kDaysOfDocuments, false, &DMFATURA.TBFATURHCT});
    run.EXECUTA({"   Esta função irá eliminar do Cadastro de Cotações de Vendas",
                 "as cotaçoes cuja data da referência de sua situação seja menor que",
                 "a data limite a ser confirmada em seguida e que estejam nas",
                 "seguintes situações:", "   - Não Aprovada", "   - Já em Faturamento", "   - Já Baixada",
                 "   - Já Cancelada", "   Referência para a limpeza: Data do faturamento/baixa/não aprovada.",
                 "Elimina somente os ANTERIORES a data limite mantendo os demais.",
                 "   Todas as cotações selecionadas na limpeza serão eliminadas deste",
                 "arquivo, sendo gravados no Cadastro Histórico que ficará disponível",
                 "para eventuais consultas posteriores.",
                 "   Ficam também as que ainda têm pedido a emitir, ou produtos já", "faturados a entregar."},
                [&]() -> TarqLIMPEZA::Totals {
                    int open = 0, inProduction = 0, recent = 0, toBeIssued = 0;
                    const auto mayGo = [&] {
                        const QString situation = quotes.text("SITUACTV");
                        if (situation == "A")
                            ++open;
                        else if (situation == "P" || situation == "D")
                            ++inProduction;
                        else if (quotes.date("DATAPRCTV") >= run.KDATALIMITEparaLIMPEZA)
                            ++recent;
                        else if (hasWaitingOrders(quotes.integer("NUMCOTCTV")) ||
                                 hasGoodsToFetch(quotes.integer("NUMCOTCTV")))
                            ++toBeIssued;  // the note will tell it what was delivered
                        else
                            return true;
                        return false;
                    };
                    run.LIMPA(mayGo, [&] { return removeAndMark(quotes); });
                    return {{"- Cotações Pesquisadas.......: ", run.KLIMPEZAregLIDOS},
                            {"- Cotações Eliminadas........: ", run.KLIMPEZAregDELETADOS},
                            {"- Cotações mantidas por......: ", run.KLIMPEZAregMANTIDOS},
                            {"   - Ainda Em Aberto.........: ", open},
                            {"   - Em produção.............: ", inProduction},
                            {"   - Data fora do limite.....: ", recent},
                            {"   - Com pedido a emitir.....: ", toBeIssued}};
                });
}

void LIMPA_FATURHCT() {
    REGISTRA("LIMPA_FATURHCT");
    Table& history = DMFATURA.TBFATURHCT;
    removeOld(
        {history, DMARQUIVOS.TBARQINS, "LIMPCOTVD", kDaysOfHistory, true}, {}, {"DATAPRCTV"},
        {"- Cotações Pesquisadas....: ", "- Cotações Eliminadas.....: ", "- Cotações Mantidas.......: "},
        [&] {
            const int quote = history.integer("NUMCOTCTV");
            if (!removeAndMark(history)) return false;
            if (cursorByKey(DMFATURA.TBFATURCTV)->seek(quote)) return true;  // they are a current one's
            packToo({&DMFATURA.TBFATURPEM, &DMFATURA.TBFATUROPE});
            return FATURPEM_GRAVAITEMdeCOTACAOVENDA(quote, "C", {}) &&
                   FATURPEM_GRAVAITEMdeCOTACAOVENDA(quote, "R", {}) &&
                   FATUROPE_EXCMESMO(quote, eosCOTACAOdeVENDA);
        });
}

void runAlone(int right, Table& cleaned, const Tables& related, void (*pass)()) {
    if (!USUACESSO(right)) return;
    const ExclusiveTable alone(cleaned);
    if (!alone) return;
    const OpenTables opened(*related.first(), related);
    if (opened) pass();
}

}  // namespace

void LIMPEZA_PEDIDOS(TcadARQUIVO table) {
    REGISTRA("=1=>LIMPEZA_PEDIDOS");
    const Tables related = Tables{&DMARQUIVOS.TBARQINS, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE,
                                  &DMFATURA.TBFATUROPE, &DMFATURA.TBFATURPAR, &DMFATURA.TBFATURPEM} +
                           CONTBLOG_ARQUIVOS();
    runAlone(168, tableOfOrders(table), related, table == cadFATURHPE ? LIMPA_FATURHPE : LIMPA_FATURPED);
}

void LIMPEZA_COTACOESdeVENDAS(TcadARQUIVO table) {
    REGISTRA("=1=>LIMPEZA_COTACOESdeVENDAS");
    const bool isHistory = table == cadFATURHCT;
    runAlone(169, isHistory ? DMFATURA.TBFATURHCT : DMFATURA.TBFATURCTV,
             {&DMARQUIVOS.TBARQINS, &DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT, &DMFATURA.TBFATURPED,
              &DMFATURA.TBFATURHPE, &DMFATURA.TBFATURPEM, &DMFATURA.TBFATUROPE, &LIVROFIS.table},
             isHistory ? LIMPA_FATURHCT : LIMPA_FATURCTV);
}

void LIMPA_ZUNOPLOG() {
    REGISTRA("=1=>LIMPA_ZUNOPLOG");
    runAlone(151, DMARQUIVOS.TBZUNOPLOG, {&DMARQUIVOS.TBZUNOPINS}, [] {
        if (!SOLICITAaSENHAdoUSUARIO(KSENHAdaLIMPEZA, "Limpeza do Log de Utilização")) return;
        removeOld(
            {DMARQUIVOS.TBZUNOPLOG, DMARQUIVOS.TBZUNOPINS, "LIMPCOMP", kDaysOfHistory},
            {"   Esta função irá eliminar do Log de Utilização do Sistema Zuno",
             "os registros cuja data do evento seja menor que a data limite a", "ser confirmada em seguida.",
             "Elimina somente os ANTERIORES a data limite mantendo os demais",
             "   Referência para a limpeza: Data do Evento.", "", "ATENÇÃO: Este arquivo não tem Histórico.",
             "", "   Todos os registros eliminados deste arquivo não estarão",
             "mais disponíveis no Sistema, para efeito de consultas e pesquisas",
             "futuras. Portanto certifique-se que a data limite estabelecida",
             "não conterá registros que precisem ser consultados no futuro."},
            {"DATEVENT"},
            {"- Registros Pesquisados....: ", "- Registros Eliminados.....: ",
             "- Registros Mantidos.......: "},
            [] { return removeAndMark(DMARQUIVOS.TBZUNOPLOG); });
    });
}
