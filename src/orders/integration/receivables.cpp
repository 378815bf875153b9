#include "orders/integration/receivables.h"

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "framework/ui/run_remarks.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/title_writer.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

// Of one that is open no more, or that a bank collects; else empty.
static QString warningOfDeletion(const QString& customer, const QString& reference) {
    const FoundTitle title = findTitle(customer, reference);
    if (!title) return {};
    if (title.isOpen() || title.isSuspended) return warningOfCollection(*title.record);
    const QString place = title.table == &CONTAHCO.table ? "HISTÓRICO DE COMPROMISSOS" : "CONTAS A RECEBER";
    return "COMPROMISSO JÁ BAIXADO NO " + place + ".\r\nCliente: " + customer +
           "\r\nReferência: " + reference +
           "\r\nValor baixa (R$): " + TRANSF(title.record->number("CZLIQUI"), "@E 9999,999,999.99");
}

// Another one may be paid while the user reads the question about the first. `keeps` is told of one that he
// keeps: whether the others go all the same.
static bool askAboutEach(const QString& customer, const std::function<QStringList()>& titlesToGo,
                         const std::function<bool(const QString& reference)>& keeps) {
    QStringList asked;
    for (;;) {
        const QStringList references = titlesToGo();
        QString warning;
        const auto bound = std::ranges::find_if(references, [&](const QString& reference) {
            if (!asked.contains(reference)) warning = warningOfDeletion(customer, reference);
            return !warning.isEmpty();
        });
        if (bound == references.end()) return true;
        asked << *bound;
        if (!SIM_NAO(warning, "N_Confirma EXCLUSÃO do Compromisso ? ") && !keeps(*bound)) return false;
    }
}

// What was paid of an order under its typed reference is the customer's advance once that has gone.
static QStringList unpaidReceivablesOf(const StoredOrder& order) {
    const OpenTables tables(tablesOfTitles());
    const QStringList own = receivablesOf(order);
    return order.campPREREFEPED.isEmpty() ? own : paidSince(order, own, true).unpaid;
}

bool mayDeleteReceivables(const StoredOrder& order) {
    return askAboutEach(
        order.campCODCLIPED, [&] { return unpaidReceivablesOf(order); },
        [](const QString&) { return false; });
}

QStringList receivablesToDelete(const QString& customer, QStringList references) {
    askAboutEach(
        customer, [&] { return references; },
        [&](const QString& kept) { return references.removeOne(kept); });
    return references;
}

// The customer would pay what it cost before; empty when nobody has sent him a slip.
static QString warningOfSlip(const Cursor& title) {
    const QString warning = warningOfCollection(title);
    if (!warning.isEmpty() || title.text("EMIBLOQCOM") != "J") return warning;
    return "BOLETO DE COBRANÇA JÁ EMITIDO PARA O COMPROMISSO.\r\nDEVERÁ SER EMITIDO NOVAMENTE.\r\nCliente: " +
           title.text("CLIFORCOM") + "\r\nReferência: " + title.text("REFECOM") +
           "\r\nValor do Título (R$): " + moneyText(title.number("VALTITCZ"));
}

// Of an order that may not be the one that the user has changed. Nobody is there to say so while a run goes
// on.
static bool mayDifferFromBank(const StoredOrder& order, const QStringList& references) {
    return std::ranges::all_of(references, [&](const QString& reference) {
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        const QString warning = title.isOpen() ? warningOfSlip(*title.record) : QString();
        return warning.isEmpty() ||
               (!remarksOfRun &&
                SIM_NAO(warning, QString("N_Confirma a ALTERAÇÃO do Pedido %1 ?").arg(order.campNUMEROPED)));
    });
}

bool mayChangeReceivables(const TmanFATURPED& order) {
    const StoredOrder* stored = order.asLoaded.get();
    if (takesOverTitle(order, stored) && !mayDifferFromBank(order, {order.campPREREFEPED})) return false;
    if (!stored) return true;
    const QStringList own = receivablesOf(*stored);
    const auto isSame = [](const TKTBFATURA& one, const TKTBFATURA& other) {
        return one.PAR_VALLIQPAR == other.PAR_VALLIQPAR && one.PAR_VECTOPAR == other.PAR_VECTOPAR;
    };
    if (stored->campCODCLIPED == order.campCODCLIPED && stored->campPREREFEPED == order.campPREREFEPED &&
        std::ranges::equal(stored->KTBFATURA, order.KTBFATURA, isSame)) {
        if (own.isEmpty() || order.campPREREFEPED.isEmpty() || keepsPlan(order, *stored, own)) return true;
        // An advance may have been paid since, or deleted.
        TmanFATURPED planned = order;
        planReceivables(planned, own);
        if (std::ranges::equal(stored->KTBFATURA, planned.KTBFATURA, {}, owedOf, owedOf)) return true;
    }
    return mayDifferFromBank(*stored, own);
}

// Some of the order is charged elsewhere, or not at all.
static void tellOfOtherValue(const StoredOrder& order, const QStringList& references, double difference) {
    double owed = 0;
    for (const TKTBFATURA& each : order.KTBFATURA)
        if (!each.PAR_REFEPAR.isEmpty()) owed += owedOf(each);
    tellAfterwards(
        "O COMPROMISSO EXCLUÍDO TINHA NO CONTAS A RECEBER OUTRO VALOR QUE NO PEDIDO.\r\n"
        "Se ele foi excluído, dividido ou juntado com o de outro pedido, acerte-os.\r\nCliente: " +
        order.campCODCLIPED + "\r\nReferência: " + references.join(", ") +
        "\r\nValor no Contas a Receber (R$): " + moneyText(owed + difference) +
        "\r\nValor do pedido (R$): " + moneyText(owed) +
        (difference < 0 ? namesOfOpenTitlesFrom(-difference, order.campCODCLIPED, references) : ""));
}

// Whether some of what they were to charge for the order is charged elsewhere, or not at all.
static bool lackSomething(const StoredOrder& order, const QStringList& references) {
    return std::ranges::any_of(order.KTBFATURA, [&](const TKTBFATURA& each) {
        const FoundTitle title = titleOf(order, each);
        return references.contains(each.PAR_REFEPAR) && (title ? title.charged() : 0) < owedOf(each);
    });
}

// An open title that the order had taken over may have been another debt, named by mistake.
static void tellOfTakenOver(const QString& customer, QStringList references) {
    references.removeIf([&](const QString& reference) {
        const FoundTitle title = findTitle(customer, reference);
        return !title.isOpen() || title.isOfBilling();
    });
    if (!references.isEmpty())
        tellAfterwards(
            "O COMPROMISSO JÁ ESTAVA NO CONTAS A RECEBER ANTES DO PEDIDO, E FOI EXCLUÍDO COM ELE.\r\n"
            "Se o cliente ainda o deve, inclua-o novamente.\r\nCliente: " +
            customer + "\r\nReferência: " + references.join(", "));
}

// Of the order as it was. What they charge for others stays owed.
static bool deleteTitles(const StoredOrder& order, QStringList references) {
    if (references.isEmpty()) return true;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    const MovedDebts moved = movedDebtsOf(order);
    double difference = lackSomething(order, references) ? -moved.elsewhere : 0;
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        const double others = moved.ofOthers.value(instalment.PAR_REFEPAR);
        if (others == 0 || !references.contains(instalment.PAR_REFEPAR)) continue;
        if (!titleOf(order, instalment).isOpen()) {
            difference += others;
            continue;
        }
        if (!CONSISTE_EXCLUSAO_PARCELASdoCONTAS(order.campCODCLIPED, {instalment.PAR_REFEPAR}) ||
            !leaveToOthers(order.campCODCLIPED, instalment, others))
            return false;
        references.removeOne(instalment.PAR_REFEPAR);
    }
    if (difference != 0) tellOfOtherValue(order, references, difference);
    tellOfTakenOver(order.campCODCLIPED, references);
    return EXCLUSAO_PARCELASdoCONTAS(order.campCODCLIPED, references);
}

static void tellOfLostRebate(const QString& customer, double rebate, const QString& advice) {
    tellAfterwards("O ABATIMENTO DADO NO CONTAS A RECEBER FOI EXCLUÍDO COM O COMPROMISSO DO PEDIDO.\r\n" +
                   advice + "\r\nCliente: " + customer + "\r\nAbatimento (R$): " + moneyText(rebate));
}

static const QString kRebateAfterIssue = "Se ele ainda vale, informe-o novamente depois da emissão da nota.";

// What is still to be paid for it. The rebate on a title whose payment was taken back may have been passed on
// to the others when the order was altered.
static double rebateOn(const StoredOrder& order, const QString& reference) {
    const FoundTitle title = findTitle(order.campCODCLIPED, reference);
    const bool counts =
        title && !title.isSettled() && (isInstalmentOf(order, reference) || title.keepsRebate());
    return counts ? title.record->number("VALABACZ") : 0;
}

// Receivables have split a title, as for one that was paid in part.
static QString adviceOnRest(const StoredOrder& order, double elsewhere, const QStringList& withdrawn) {
    return "O resto do pedido tem outro compromisso: R$ " + moneyText(elsewhere) +
           ". Se está em aberto, exclua-o. O que foi pago nele não é descontado do próximo." +
           namesOfOpenTitlesFrom(elsewhere, order.campCODCLIPED, withdrawn);
}

static bool deleteWithRebates(const StoredOrder& order, const QStringList& references) {
    const OpenTables tables(tablesOfTitles());
    double rebate = 0;
    for (const QString& reference : references) rebate += rebateOn(order, reference);
    if (rebate != 0) tellOfLostRebate(order.campCODCLIPED, rebate, kRebateAfterIssue);
    return deleteTitles(order, references);
}

// The titles with which the order was paid are an advance now. Those of earlier versions don't tell yet under
// which reference, and another one may begin alike. False: another station has one of them.
static bool noteAdvances(const StoredOrder& stored, const QStringList& own, const QStringList& unpaid) {
    return std::ranges::all_of(own, [&](const QString& reference) {
        const FoundTitle title = findTitle(stored.campCODCLIPED, reference);
        return unpaid.contains(reference) || (seekByKey(*title.table, {stored.campCODCLIPED, reference}) &&
                                              noteAdvance(stored, *title.table));
    });
}

bool deleteReceivables(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS) return true;
    const OpenTables tables(tablesOfTitles());
    const QStringList own = receivablesOf(order), unpaid = unpaidReceivablesOf(order);
    // Otherwise the user is told with those that go.
    if (lackSomething(order, own) && !lackSomething(order, unpaid))
        tellAfterwards(adviceOnRest(order, movedDebtsOf(order).elsewhere, unpaid) +
                       "\r\nCliente: " + order.campCODCLIPED);
    return noteAdvances(order, own, unpaid) && deleteWithRebates(order, unpaid);
}

bool deleteReceivables(const QString& customer, const QStringList& references) {
    if (!znGERAL.IS_I_CONTAS) return true;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    StoredOrder writtenOff;
    writtenOff.campCODCLIPED = customer;
    for (const QString& reference : references) {
        const FoundTitle title = findTitle(customer, reference);
        if (!title) continue;
        TKTBFATURA instalment;
        instalment.PAR_REFEPAR = reference;
        instalment.PAR_VALTOTPAR = instalment.PAR_VALLIQPAR = title.record->number("VALCONTCOM");
        writtenOff.KTBFATURA << instalment;
    }
    return tables && deleteTitles(writtenOff, references);
}

bool withdrawReceivables(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS) return true;
    const MovedDebts moved = movedDebtsOf(order);
    QStringList withdrawn, staying;
    bool isAdvance = false;
    double paidForOthers = 0;
    for (const QString& reference : receivablesOf(order)) {
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        const bool mayGo =
            !title || title.isSuspended ||
            (title.isOpen() && CONSISTE_EXCLUSAO_PARCELASdoCONTAS(order.campCODCLIPED, {reference}));
        (mayGo ? withdrawn : staying) << reference;
        if (mayGo || !title.isSettled()) continue;
        if (!noteInTitle(order, title) || !noteRebate(*title.table, true)) return false;
        const double others = moved.ofOthers.value(reference);
        if (others != 0 && !noteOthers(*title.table)) return false;
        paidForOthers += others;
        isAdvance |= others == 0;
    }
    // Otherwise the user is told with those that go.
    const bool isSplit = lackSomething(order, staying) && !lackSomething(order, withdrawn);
    const double elsewhere = isSplit ? moved.elsewhere : 0;
    if (!staying.isEmpty())
        tellAfterwards(
            QString(
                "O PEDIDO NÃO TEM NOTA FISCAL VÁLIDA, MAS O COMPROMISSO DO CLIENTE JÁ FOI BAIXADO OU NÃO PODE SER EXCLUÍDO. ACERTE-O NO CONTAS A RECEBER.\r\nNúmero Pedido: %1\r\nCliente: %2\r\nReferência: %3")
                .arg(order.campNUMEROPED)
                .arg(order.campCODCLIPED, staying.join(", ")) +
            (elsewhere == 0 ? "" : "\r\n" + adviceOnRest(order, elsewhere, withdrawn)) +
            (isAdvance ? "\r\nO que foi pago é descontado do próximo pedido com a referência " +
                             referenceOfPayments(order) + "."
                       : "") +
            (paidForOthers == 0
                 ? ""
                 : "\r\nNo compromisso foram pagos também outros pedidos: R$ " + moneyText(paidForOthers) +
                       ". O que foi pago deste não é descontado do próximo."));
    return deleteWithRebates(order, withdrawn);
}

bool forEachReceivable(const StoredOrder& order, const std::function<bool(Table& title)>& work) {
    return std::ranges::all_of(receivablesOf(order), [&](const QString& reference) {
        for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS})
            if (place->table.isOpen() && place->seek({order.campCODCLIPED, reference}) &&
                isOfThisCompany(place->table))
                return work(place->table);
        return true;
    });
}

// A company that was made after a model may still have copies of its orders.
static bool isOrderOfAnother(const Cursor& order, const QStringList& foldersOfSharers) {
    const QString own = files::absolutePath(DMFATURA.TBFATURPED.folder()).toUpper() + "\\";
    const auto isThere = [&](const QString& path) {
        Table others(path);
        return files::fileExists(path) &&
               (!others.open() || (others.seek(order.integer("NUMEROPED")) &&
                                   others.text("CODCLIPED") == order.text("CODCLIPED") &&
                                   others.integer("NUMNFPED") == order.integer("NUMNFPED") &&
                                   others.date("DATCONTPED") == order.date("DATCONTPED")));
    };
    return std::ranges::any_of(foldersOfSharers, [&](const QString& folder) {
        return folder != own && (isThere(folder + DMFATURA.TBFATURPED.fileName()) ||
                                 isThere(folder + DMFATURA.TBFATURHPE.fileName()));
    });
}

// The titles of the order that are said to be another company's.
static QList<std::pair<Table*, quint32>> strayTitlesOf(const Cursor& order) {
    QList<std::pair<Table*, quint32>> titles;
    const auto instalment = cursorByKey(DMFATURA.TBFATURPAR);
    const int number = order.integer("NUMEROPED");
    for (bool found = instalment->seek(number); found && instalment->integer("NUMPEDPAR") == number;
         found = instalment->next()) {
        if (instalment->isEmpty("REFEPAR")) continue;
        const FoundTitle title = findTitle(order.text("CODCLIPED"), instalment->text("REFEPAR"));
        if (!title || isOfThisCompany(*title.record) ||
            title.record->text("NUMNOTACOM").toInt() != order.integer("NUMNFPED") ||
            title.record->date("DATCONTCOM") != order.date("DATCONTPED"))
            continue;
        const double value = title.record->number("VALCONTCOM");
        if (value == instalment->number("VALTOTPAR") || value == order.number("VALCONTPED") ||
            value == grossDebtOf(order))
            titles.append({title.table, title.record->recordNumber()});
    }
    return titles;
}

bool claimReceivables() {
    REGISTRA("claimReceivables");
    if (!znGERAL.IS_I_CONTAS) return true;
    const QStringList folders = hooks.foldersOfSharers(CONTACOM.table)("FATURPED");
    if (folders.size() < 2) return true;
    const OpenTables titles({&CONTACOM.table, &CONTAHCO.table, &CONTASUS.table, &DMFATURA.TBFATURPAR});
    if (!titles) return false;
    return std::ranges::all_of(Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE}, [&](Table* orders) {
        if (!files::fileExists(orders->path())) return true;
        const OpenTables opened(*orders);
        return opened && visitRecords(*orders, "Aguarde. Atualizando o código da empresa...", [&] {
                   const auto stray = strayTitlesOf(*orders);
                   return stray.isEmpty() || isOrderOfAnother(*orders, folders) ||
                          std::ranges::all_of(stray, [](const auto& title) {
                              return title.first->goTo(title.second) &&
                                     writeColumn(*title.first, "CODEMPCOM",
                                                 znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO);
                          });
               });
    });
}

static bool isReferenceFree(const TmanFATURPED& order, const QStringList& own) {
    // Several may be paid with one advance, and an open title that it names becomes this order's.
    if (const Advance advance(order); advance.exists() || advance.isFree(order.campPREREFEPED)) return true;
    const QStringList others = titlesOfOthers(order);
    for (int number = 1; number <= order.KTBFATURA.size(); ++number) {
        const QString reference = PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, number);
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        if (own.contains(reference) || !title || !isOfThisCompany(*title.record) ||
            !(title.isOfIssuedNote() || others.contains(reference)))
            continue;
        // One that begins alike has titles of the same names. This order's get other ones.
        const QString noted = ABREFLAG(*title.record, flg13a27ADIANTAMENTO);
        if (noted.isEmpty() || noted == referenceOfAdvance(order))
            return refuse(
                "A REFERÊNCIA DO RECEBIMENTO JÁ É DE OUTRO PEDIDO OU COTAÇÃO DESTE CLIENTE. INFORME OUTRA.\r\nReferência: " +
                reference);
    }
    return true;
}

// "CONTRATO-ANU-01" would pay orders under "CONTRATO-ANUENC" as well as those under "CONTRATO-ANUAL".
static bool claimAdvance(const StoredOrder& order) {
    const QString &customer = order.campCODCLIPED, advance = advanceOf(order);
    QStringList shared = titlesUnder(advance, order);
    shared.removeIf([&](const QString& title) { return title.startsWith(advance); });
    if (shared.isEmpty()) return true;
    const QStringList ofOthers = titlesOfOthers(order);
    return std::ranges::all_of(shared, [&](const QString& title) {
        return ofOthers.contains(title) || (seekByKey(*findTitle(customer, title).table, {customer, title}) &&
                                            noteAdvance(order, *findTitle(customer, title).table));
    });
}

static bool dropFormerReceivables(TmanFATURPED& order, const StoredOrder& stored, const QStringList& former,
                                  double rebateOnPaid) {
    const QString& customer = stored.campCODCLIPED;
    QStringList dropped;
    QString changed;
    for (const TKTBFATURA& before : stored.KTBFATURA) {
        if (!former.contains(before.PAR_REFEPAR)) continue;
        const auto now = std::ranges::find(order.KTBFATURA, before.PAR_REFEPAR, &TKTBFATURA::PAR_REFEPAR);
        const bool stays = now != order.KTBFATURA.end() && order.campCODCLIPED == customer;
        if (!stays) dropped << before.PAR_REFEPAR;
        if (!stays || owedOf(*now) != owedOf(before)) changed = before.PAR_REFEPAR;
    }
    // And those whose payment was taken back.
    for (const QString& reference : former) {
        if (isInstalmentOf(stored, reference)) continue;
        const auto now = std::ranges::find(order.KTBFATURA, reference, &TKTBFATURA::PAR_REFEPAR);
        if (now == order.KTBFATURA.end() || order.campCODCLIPED != customer)
            dropped << (changed = reference);
        else
            now->PAR_VALABAPAR -=
                findTitle(customer, reference).record->number("VALABACZ") - rebateOn(stored, reference);
    }
    double rebate = rebateOnPaid;
    for (const QString& reference : std::as_const(dropped)) rebate += rebateOn(stored, reference);
    if (changed.isEmpty() && rebate == 0) return true;
    for (const QString& reference : former)
        if (const FoundTitle title = findTitle(customer, reference);
            title && !title.isOpen() && !changed.isEmpty())
            return refuse(
                "O PEDIDO TEM COMPROMISSO JÁ BAIXADO OU SUSPENSO NO CONTAS A RECEBER. CLIENTE, REFERÊNCIA, PARCELAS E VALORES NÃO PODEM SER ALTERADOS.\r\nREVERTA ANTES A BAIXA OU A SUSPENSÃO NO CONTAS A RECEBER.\r\nReferência: " +
                reference);
    const bool isOfAnother = order.campCODCLIPED != customer;
    double owed = 0;
    for (const TKTBFATURA& each : order.KTBFATURA) owed += owedOf(each);
    const bool isPaid = cents(owed) == 0;
    const bool hasTitles = !isPaid && !order.campPREREFEPED.isEmpty();  // others have none before the issue
    // The advance may leave less to pay than was remitted.
    const double lost = isOfAnother || !hasTitles ? rebate : qMax(0.0, cents(rebateOnPaid - owed));
    passOnRebate(order, cents(rebate - lost));
    if (lost != 0)
        tellOfLostRebate(
            customer, lost,
            isPaid ? "Se ele ainda vale, dê-o como desconto no pedido, que o adiantamento paga por inteiro."
            : isOfAnother ? "Se ele vale para o novo cliente, informe-o no compromisso dele."
            : hasTitles   ? "O cliente já pagou esta parte. Acerte-a com ele."
                          : kRebateAfterIssue);
    return deleteTitles(stored, dropped);
}

// Earlier versions have rounded instalments with a retained discount otherwise. What is on a bank slip, or
// paid, stays as it is to the cent, as long as nothing else has changed.
static void keepRounding(TmanFATURPED& order, const StoredOrder& stored) {
    const double rounding = 0.01 * double(stored.KTBFATURA.size());
    const auto isSame = [&](const TKTBFATURA& now, const TKTBFATURA& before) {
        return now.PAR_VALTOTPAR == before.PAR_VALTOTPAR &&
               cents(qAbs(now.PAR_VALLIQPAR - before.PAR_VALLIQPAR)) <= cents(rounding);
    };
    if (order.campDESRETPED == 0 || order.campDESRETPED != stored.campDESRETPED ||
        order.campVALLIQPED != stored.campVALLIQPED ||
        !std::ranges::equal(order.KTBFATURA, stored.KTBFATURA, isSame))
        return;
    for (qsizetype i = 0; i < order.KTBFATURA.size(); ++i) {
        TKTBFATURA& instalment = order.KTBFATURA[i];
        const double former = stored.KTBFATURA[i].PAR_VALLIQPAR;
        instalment.PAR_DESRETPAR = cents(instalment.PAR_DESRETPAR + instalment.PAR_VALLIQPAR - former);
        instalment.PAR_VALLIQPAR = former;
    }
}

bool prepareReceivables(TmanFATURPED& order, const StoredOrder* stored) {
    if (!znGERAL.IS_I_CONTAS) return true;
    const QStringList former = stored ? receivablesOf(*stored) : QStringList();
    const bool isSameCustomer = stored && stored->campCODCLIPED == order.campCODCLIPED;
    order.asJoined = isSameCustomer && !order.campPREREFEPED.isEmpty() ? joinedDebtsOf(*stored) : nullptr;
    PaidSince since{former};
    if (!former.isEmpty()) keepRounding(order, *stored);
    if (!order.campPREREFEPED.isEmpty() && isOwed(order)) {
        const QStringList own = isSameCustomer ? former : QStringList();
        if (isSameCustomer && keepsPlan(order, *stored, own)) {
            for (qsizetype i = 0; i < order.KTBFATURA.size(); ++i) {
                order.KTBFATURA[i].PAR_REFEPAR = stored->KTBFATURA[i].PAR_REFEPAR;
                order.KTBFATURA[i].PAR_VALADIPAR = stored->KTBFATURA[i].PAR_VALADIPAR;
            }
            return true;
        }
        if (isNewlyNamed(order, stored) && !isReferenceFree(order, own)) return false;
        if (isSameCustomer && order.campPREREFEPED == stored->campPREREFEPED) {
            const ChangedPlan plan = planAgain(order, *stored, own);
            order = plan.order;
            since = plan;
        } else {
            planReceivables(order, own);
        }
        if (!claimAdvance(order)) return false;
    }
    if (!stored) return true;
    if (!isSameCustomer) since.unpaid = paidSince(*stored, former).unpaid;  // the rest stays the payer's
    return noteAdvances(*stored, former, since.unpaid) &&
           dropFormerReceivables(order, *stored, since.unpaid, since.rebate);
}

bool writeReceivables(TmanFATURPED& order, const StoredOrder* former) {
    if (!znGERAL.IS_I_CONTAS || !isOwed(order)) return true;
    TitleWriter writer(order, former);
    if (!writer.prepare()) return false;
    writer.tellOfGone();
    return std::ranges::all_of(order.KTBFATURA,
                               [&](const TKTBFATURA& instalment) {
                                   return instalment.PAR_REFEPAR.isEmpty() || writer.write(instalment);
                               }) &&
           FATURPAR_ATUALIZA_REFEPAR(order.campNUMEROPED, order.KTBFATURA);
}

// Of the order as it was, with titles that are an advance for it now.
static double paidWithoutTitle(const StoredOrder& order, const StoredOrder& before) {
    QStringList former = titlesOf(before);
    former.removeIf([&](const QString& reference) { return isInstalmentOf(order, reference); });
    return paidSince(before, former, order.campCODCLIPED.isEmpty()).paid;
}

bool passOnAdvance(const StoredOrder& order, const StoredOrder& before) {
    const QString advance = referenceOfAdvance(before);
    if (!znGERAL.IS_I_CONTAS || advance.isEmpty()) return false;
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables) return false;
    const bool isKept = referenceOfAdvance(order) == advance && order.campCODCLIPED == before.campCODCLIPED;
    const bool isGone = order.campCODCLIPED.isEmpty();
    // Whoever cancels a note has been told of its titles.
    const bool hasFreedTitles = isKept || (isGone && !before.isIssuedOrCancelled());
    const double paid = takenFromAdvance(before) + (hasFreedTitles ? paidWithoutTitle(order, before) : 0);
    if (paid == 0 || (isKept && takenFromAdvance(order) >= cents(paid))) return false;
    const Position place(DMFATURA.TBFATURPED);
    for (const int number : ordersBesideUnderAdvance(before)) {
        TmanFATURPED other;
        if (!loadOrder(other, number)) continue;
        const QStringList own = receivablesOf(other);
        const bool isRelieved = !own.isEmpty() && Advance(other).covered(own) > takenFromAdvance(other);
        if (!isRelieved || !mayDifferFromBank(other, own)) continue;
        const auto stored = other.asLoaded;
        std::ignore = allOrNothing([&] {
            return lockUnchanged(other) && lockCustomersAndProducts({other.campCODCLIPED}, {}) &&
                   prepareReceivables(other, stored.get()) && writeReceivables(other, stored.get());
        });
    }
    const bool isAnotherCustomers = !isGone && order.campCODCLIPED != before.campCODCLIPED;
    if (!isAnotherCustomers || !Advance(before.campCODCLIPED, advance).openTitles().isEmpty())
        tellOfFreeAdvance(before.campCODCLIPED, advance);
    return true;
}

bool FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(TmanFATURPED& order) {
    REGISTRA("FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER");
    if (!znGERAL.IS_I_CONTAS || !isOwed(order)) return true;
    if (!isCharged(order)) planReceivables(order, {});
    return writeReceivables(order, order.asLoaded.get());
}

// What was paid since its issue may have left the history of receivables, too.
static bool mayBeCleanedAway(const StoredOrder& note) {
    TmanLIMPEZAARQINS cleanUps;
    cleanUps.LE_DADOSLIMPEZA(DMCONTAS.TBCONTAINS.rawText("LIMPCOMP"));
    return note.campDATCONTPED < cleanUps.KHIS_DATAllimiteUTILIZADA;
}

QStringList vanishedTitlesOf(const StoredOrder& note) {
    QStringList vanished;
    if (mayBeCleanedAway(note) || areJoined(note)) return vanished;
    for (const TKTBFATURA& each : note.KTBFATURA)
        if (!each.PAR_REFEPAR.isEmpty() && !findTitle(note.campCODCLIPED, each.PAR_REFEPAR))
            vanished << each.PAR_REFEPAR;
    return vanished;
}

bool addMissingReceivables(TmanFATURPED& order, AddedReceivables& added) {
    const TmanFATURPED stored = order;
    const QStringList own = receivablesOf(stored),
                      cleanedAway = mayBeCleanedAway(stored) ? own : QStringList();
    const auto isFiled = [&](const QString& reference) {
        return !reference.isEmpty() &&
               (cleanedAway.contains(reference) || findTitle(order.campCODCLIPED, reference));
    };
    planReceivables(order, own);
    const bool isAdvanceThere = !hasLostAdvance(stored);
    TitleWriter writer(order, &stored);
    for (int number = 1; number <= order.KTBFATURA.size(); ++number) {
        TKTBFATURA& instalment = order.KTBFATURA[number - 1];
        const TKTBFATURA& before = stored.KTBFATURA[number - 1];
        const bool wasPaid = isAdvanceThere && before.PAR_VALADIPAR != 0 && owedOf(before) == 0;
        // What was paid in advance since then is for other orders, and what was taken back is owed by itself.
        if (!before.PAR_REFEPAR.isEmpty() || wasPaid) {
            instalment.PAR_REFEPAR = before.PAR_REFEPAR;
            instalment.PAR_VALADIPAR = before.PAR_VALADIPAR;
        }
        if (order.campPREREFEPED.isEmpty() && !instalment.PAR_REFEPAR.isEmpty() &&
            !isFiled(before.PAR_REFEPAR))
            instalment.PAR_REFEPAR = lateReferenceOf(order, number);
    }
    if (!writer.prepare()) return false;
    for (const TKTBFATURA& instalment : std::as_const(order.KTBFATURA)) {
        const bool isPaid = instalment.PAR_VALADIPAR != 0 && owedOf(instalment) == 0;
        if (isPaid || isFiled(instalment.PAR_REFEPAR) || writer.isJoined(instalment)) {
            ++added.existing;
        } else if (!instalment.PAR_REFEPAR.isEmpty()) {
            if (!writer.write(instalment)) return false;
            ++added.written;
        }
    }
    return FATURPAR_ATUALIZA_REFEPAR(order.campNUMEROPED, order.KTBFATURA);
}
