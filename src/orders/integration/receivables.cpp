#include "orders/integration/receivables.h"

#include "billing_tables/billing_parameters.h"
#include "company/tax_data.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/ui/messages.h"
#include "orders/record/all_or_nothing.h"
#include "parties/customers.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

Table& commitments = DMCONTAS.TBCONTACOM;

constexpr int kWidthOfReference = 15;

bool isOwed(const TmanFATURPED& order) {
    return order.campMATBASFATP == "+" && order.campTIPONFPED != "E" && order.campSITUAPED != "D" &&
           order.campVALLIQPED != 0;
}

// Open or settled, on a cursor of its own; null when there is none, or no table for them.
std::unique_ptr<Cursor> findCommitment(const QString& customer, const QString& reference) {
    for (const Table* table : {&DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTAHCO}) {
        if (!table->isOpen()) continue;
        if (auto cursor = cursorByKey(*table); cursor->seek(customer, reference)) return cursor;
    }
    return nullptr;
}

// The first of them that is open no more.
QString settledAmong(const QString& customer, const QStringList& references) {
    for (const QString& reference : references)
        if (const auto found = findCommitment(customer, reference); found && found->text("SITUACOM") != "A")
            return reference;
    return {};
}

QString positionOf(const TmanFATURPED& order, int instalment) {
    if (order.campTOTPARCPED <= 1) return {};
    return "-" + INTtoSTR_ZEROS(order.campTOTPARCPED, 2) + "/" + INTtoSTR_ZEROS(instalment, 2);
}

bool isOfAnotherNote(const TmanFATURPED& order, const QString& reference) {
    const auto found = findCommitment(order.campCODCLIPED, reference);
    return found && (found->text("ESPECIECOM") != order.campESPECIEPED ||
                     found->text("SERIECOM") != order.campSERIEPED || found->text("SITUACOM") != "A");
}

QString referenceByOrder(const TmanFATURPED& order, int instalment) {
    return "P" + INTtoSTR_ZEROS(order.campNUMEROPED, 7) + positionOf(order, instalment);
}

// Notes of two kinds or series may have the same number. The later one is filed under its order's.
QStringList referencesFor(const TmanFATURPED& order) {
    QStringList references;
    for (int number = 1; number <= order.KTBFATURA.size(); ++number)
        references << PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, number);
    const auto isTaken = [&](const QString& reference) { return isOfAnotherNote(order, reference); };
    if (order.campPREREFEPED.isEmpty() && std::ranges::any_of(references, isTaken))
        for (int number = 1; number <= references.size(); ++number)
            references[number - 1] = referenceByOrder(order, number);
    return references;
}

bool isFiled(const TmanFATURPED& order, const QString& reference) {
    return !reference.isEmpty() && (findCommitment(order.campCODCLIPED, reference) ||
                                    cursorByKey(DMCONTAS.TBCONTASUS)->seek(order.campCODCLIPED, reference));
}

// Where the receivable of a note that was issued some time ago is, or belongs. One that somebody has typed
// under its reference is this note's; one that billing has made for another kind or series is not.
QString lateReferenceOf(const TmanFATURPED& order, int instalment) {
    if (const QString& noted = order.KTBFATURA[instalment - 1].PAR_REFEPAR; isFiled(order, noted))
        return noted;
    const QString usual = PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
    const auto found = findCommitment(order.campCODCLIPED, usual);
    const bool isAnothers =
        found && order.campPREREFEPED.isEmpty() && ABREFLAG(*found, flg02ORIGEMCOM) == "F" &&
        (found->text("ESPECIECOM") != order.campESPECIEPED || found->text("SERIECOM") != order.campSERIEPED);
    return isAnothers ? referenceByOrder(order, instalment) : usual;
}

bool hasInstalment(int order, const QString& reference) {
    const auto instalment = cursorByKey(DMFATURA.TBFATURPAR);
    for (bool found = instalment->seek(order); found && instalment->integer("NUMPEDPAR") == order;
         found = instalment->next())
        if (instalment->text("REFEPAR") == reference) return true;
    return false;
}

// Not by one that somebody has typed in receivables: that is the order's. Nor by that of a denied note.
bool isOwedForAnother(const TmanFATURPED& order, const QString& reference) {
    const auto title = findCommitment(order.campCODCLIPED, reference);
    if (!title || ABREFLAG(*title, flg02ORIGEMCOM) != "F") return false;
    if (title->text("NUMNOTACOM").toInt() != 0) return true;  // billed
    const auto other = cursorBy(DMFATURA.TBFATURPED, "FATURPED2");
    for (bool found = other->seek(order.campCODCLIPED);
         found && other->text("CODCLIPED") == order.campCODCLIPED; found = other->next()) {
        const int number = other->integer("NUMEROPED");
        if (number != order.campNUMEROPED && other->text("SITUAPED") == "N" &&
            !other->isEmpty("PREREFEPED") && hasInstalment(number, reference))
            return true;
    }
    return false;
}

QStringList historyOf(const TmanFATURPED& order) {
    if (!ARRAYtoSTRING(order.KTBHISTCOMPED, {}).trimmed().isEmpty()) return order.KTBHISTCOMPED;
    const QString standard = CONTBHIS_PESQNOME(ABREFLAG(flg45a47HISINTCOM).toInt());
    if (!standard.isEmpty() || !CONTACLI.seek({order.campCODCLIPED})) return {standard};
    return {CONTACLI.table.text("RAZSOCCLI")};
}

void takeNote(TmanCONTACOM& title, const TmanFATURPED& order) {
    title.CODCCCCOM = order.campCODCCCPED;
    title.CODTCOCOM = order.campCODTCOPED;
    title.CODEVEBAI = order.campCODEVEBAIP;
    title.CODEVECOM = order.campCODEVEPED;
    title.CODPRJCOM = order.campCODPRJPED;
    title.CODTCCCOM = order.campCODTCCPED;
    title.CODVENCOM = order.campCODVENPED;
    title.DATCONTCOM = order.campDATCONTPED;
    title.ESPECIECOM = order.campESPECIEPED;
    title.SERIECOM = order.campSERIEPED;
    title.ISINDNFeSCOM = order.campCONTEUDPED == "S";
    title.NUMNFECOM = order.campNUMNFEPED;
    title.NUMNOTACOM = TznADM::noteNumber(order.campNUMNFPED);
}

void takeWithholdings(TmanCONTACOM& title, const TmanFATURPED& order, const TKTBFATURA& instalment,
                      const TinsFISCAIS& taxes) {
    title.campALIQPISCOM = taxes.ALIQPISRET;
    title.campVALBASPISC = instalment.PAR_VALBASPIS;
    title.campVRETPISCOM = instalment.PAR_VRETPISPAR;
    title.campALIQFINCOM = taxes.ALIQFINRET;
    title.campVALBASFINC = instalment.PAR_VALBASFIN;
    title.campVRETFINCOM = instalment.PAR_VRETFINPAR;
    title.campALIQCSOCOM = taxes.ALIQCSORET;
    title.campVALBASCSOC = instalment.PAR_VALBASCSO;
    title.campVRETCSOCOM = instalment.PAR_VRETCSOPAR;

    title.CODSERCOM = order.campCODSERPED;
    title.ALIQISSCOM = order.ALIQISSPED;
    title.INCISSCOM = instalment.PAR_INCISSPAR;
    title.VRETISSCOM = instalment.PAR_VRETISSPAR;
    title.ISFRETISSCOM = title.INCISSCOM != 0;

    title.INCIDEINS = instalment.PAR_VALBASINS;
    title.VRETINSCOM = instalment.PAR_VRETINSPAR;
    title.ISFRETINSCOM = title.VRETINSCOM != 0;
    title.CODRETINS = title.ISFRETINSCOM ? taxes.RECINSSPRIV : QString();
    title.ALIQINSCOM = title.ISFRETINSCOM ? taxes.PERCINSRET : 0;

    title.INCIDEIRF = instalment.PAR_VALBASIRF;
    title.VRETIRFCOM = instalment.PAR_VRETIRFPAR;
    title.ISFRETIRFCOM = title.VRETIRFCOM != 0;
    title.CODRETIRF = title.ISFRETIRFCOM ? taxes.RECIRJINS : QString();
    title.ALIQIRFCOM = title.ISFRETIRFCOM ? order.ALIQIRFPED : 0;
}

// One that is there already keeps what the order does not know, such as its history and its bank slip.
bool writeReceivable(const TmanFATURPED& order, const TKTBFATURA& instalment, const TinsFISCAIS& taxes) {
    const bool exists = seekByKey(commitments, {order.campCODCLIPED, instalment.PAR_REFEPAR});
    TmanCONTACOM title;
    title.ORIGEMCOM = "F";
    if (!title.CONTACOM_PREPVAR(exists ? fmALTERACAO : fmINCLUSAO, "R")) return false;
    title.CLIFORCOM = order.campCODCLIPED;
    title.REFECOM = instalment.PAR_REFEPAR;
    if (ARRAYtoSTRING(title.KTBHISTdoCOMPROMISSO, {}).trimmed().isEmpty())
        title.KTBHISTdoCOMPROMISSO = historyOf(order);
    takeNote(title, order);
    takeWithholdings(title, order, instalment, taxes);
    title.campVALCONTCOM = order.campTOTPARCPED > 1 ? instalment.PAR_VALTOTPAR : order.campVALCONTPED;
    title.campVALTITCZ = instalment.PAR_VALLIQPAR;
    title.DESRETCOM = instalment.PAR_DESRETPAR;
    title.campVECTOCOM = title.campPRELIQCOM = instalment.PAR_VECTOPAR;
    return title.CONTACOM_ATUALIZA1PARTE();
}

}  // namespace

QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const TmanFATURPED& order, int instalment) {
    REGISTRA("PEDIDO_GERA_REFERENCIAdoCOMPROMISSO");
    const bool isSeveral = order.campTOTPARCPED > 1;
    const QString& typed = order.campPREREFEPED;
    if (!typed.isEmpty()) return isSeveral ? typed.left(12) + "-" + INTtoSTR_ZEROS(instalment, 2) : typed;

    QString prefix = ABREFLAG(flg51TRMODporEMP) == "S" ? znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO
                                                       : order.campESPECIEPED.left(3);
    if (prefix.isEmpty()) prefix = "NF";
    // With the instalment behind it there is no room for the dash.
    if (prefix.size() < 3 || !isSeveral) prefix += "-";
    const QString place = TznADM::noteNumber(order.campNUMNFPED) + positionOf(order, instalment);
    return prefix.left(kWidthOfReference - place.size()) + place;  // note and instalment are never cut
}

QStringList receivablesOf(const StoredOrder& order) {
    QStringList references;
    for (const TKTBFATURA& instalment : order.KTBFATURA)
        if (!instalment.PAR_REFEPAR.isEmpty()) references << instalment.PAR_REFEPAR;
    return references;
}

bool isReferenceFree(const TmanFATURPED& order) {
    if (!znGERAL.IS_I_CONTAS || order.campPREREFEPED.isEmpty() || !isOwed(order)) return true;
    const QStringList own = order.asLoaded ? receivablesOf(*order.asLoaded) : QStringList();
    for (const QString& reference : referencesFor(order))
        if (!own.contains(reference) && isOwedForAnother(order, reference))
            return refuse(
                "A REFERÊNCIA DO RECEBIMENTO JÁ É DE OUTRO PEDIDO OU COTAÇÃO DESTE CLIENTE. INFORME OUTRA.\r\nReferência: " +
                reference);
    return true;
}

static bool mayDeleteReceivable(const QString& customer, const QString& reference) {
    const std::pair<const Table*, QString> places[] = {{&commitments, "CONTAS A RECEBER"},
                                                       {&DMCONTAS.TBCONTAHCO, "HISTÓRICO DE COMPROMISSOS"}};
    for (const auto& [table, name] : places) {
        if (!table->isOpen()) continue;
        const auto title = cursorByKey(*table);
        if (!title->seek(customer, reference) || title->text("SITUACOM") == "A") continue;
        return SIM_NAO("COMPROMISSO JÁ BAIXADO NO " + name + ".\r\nCliente: " + customer +
                           "\r\nReferência: " + reference +
                           "\r\nValor baixa (R$): " + TRANSF(title->number("CZLIQUI"), "@E 9999,999,999.99"),
                       "N_Confirma EXCLUSÃO do Compromisso ? ");
    }
    return true;
}

// Another one may be paid while the user reads the question about the first.
static bool forEachPaid(const QString& customer, QStringList references,
                        const std::function<bool(const QString& reference)>& goesOn) {
    for (QString paid; !(paid = settledAmong(customer, references)).isEmpty(); references.removeOne(paid))
        if (!goesOn(paid)) return false;
    return true;
}

bool mayDeleteReceivables(const StoredOrder& order) {
    const QString& customer = order.campCODCLIPED;
    return forEachPaid(customer, receivablesOf(order),
                       [&](const QString& paid) { return mayDeleteReceivable(customer, paid); });
}

QStringList receivablesToDelete(const QString& customer, QStringList references) {
    forEachPaid(customer, references, [&](const QString& paid) {
        if (!mayDeleteReceivable(customer, paid)) references.removeOne(paid);
        return true;
    });
    return references;
}

bool withdrawReceivables(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS) return true;
    QStringList withdrawn, staying;
    for (const QString& reference : receivablesOf(order)) {
        const auto title = findCommitment(order.campCODCLIPED, reference);  // null for a suspended one
        const bool mayGo = !title || (title->text("SITUACOM") == "A" &&
                                      CONSISTE_EXCLUSAO_PARCELASdoCONTAS(order.campCODCLIPED, {reference}));
        (mayGo ? withdrawn : staying) << reference;
    }
    if (!staying.isEmpty())
        tellAfterwards(
            QString(
                "A NOTA FISCAL NÃO FOI EMITIDA, MAS O COMPROMISSO DO CLIENTE JÁ FOI BAIXADO OU NÃO PODE SER EXCLUÍDO. ACERTE-O NO CONTAS A RECEBER.\r\nNúmero Pedido: %1\r\nCliente: %2\r\nReferência: %3")
                .arg(order.campNUMEROPED)
                .arg(order.campCODCLIPED, staying.join(", ")));
    return EXCLUSAO_PARCELASdoCONTAS(order.campCODCLIPED, withdrawn);
}

bool FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(TmanFATURPED& order) {
    REGISTRA("FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER");
    if (!znGERAL.IS_I_CONTAS || !isOwed(order)) return true;
    const QStringList references = referencesFor(order);
    const QString& typed = order.campPREREFEPED;
    if (!typed.isEmpty() && !settledAmong(order.campCODCLIPED, QStringList{typed} + references).isEmpty())
        return true;

    TinsFISCAIS taxes;
    if (!taxes.LE_DADOSFISCAIS()) return false;
    for (qsizetype i = 0; i < references.size(); ++i) {
        if (order.KTBFATURA[i].PAR_VALLIQPAR == 0) continue;
        order.KTBFATURA[i].PAR_REFEPAR = references[i];
        if (!writeReceivable(order, order.KTBFATURA[i], taxes)) return false;
    }
    return FATURPAR_ATUALIZA_REFEPAR(order.campNUMEROPED, order.KTBFATURA);
}

bool addMissingReceivables(TmanFATURPED& order, AddedReceivables& added) {
    TinsFISCAIS taxes;
    if (!taxes.LE_DADOSFISCAIS()) return false;
    const bool isPaidInAdvance = isFiled(order, order.campPREREFEPED);
    for (int number = 1; number <= order.KTBFATURA.size(); ++number) {
        const QString reference = lateReferenceOf(order, number);
        TKTBFATURA& instalment = order.KTBFATURA[number - 1];
        if (isFiled(order, reference)) {
            instalment.PAR_REFEPAR = reference;
            ++added.existing;
        } else if (isPaidInAdvance) {
            ++added.existing;
        } else if (instalment.PAR_VALLIQPAR != 0) {
            instalment.PAR_REFEPAR = reference;
            if (!writeReceivable(order, instalment, taxes)) return false;
            ++added.written;
        }
    }
    return FATURPAR_ATUALIZA_REFEPAR(order.campNUMEROPED, order.KTBFATURA);
}

bool dropFormerReceivables(TmanFATURPED& order, const StoredOrder& stored) {
    const QStringList former = receivablesOf(stored);
    if (!znGERAL.IS_I_CONTAS || former.isEmpty()) return true;
    QStringList dropped = former;
    if (isOwed(order) && !order.campPREREFEPED.isEmpty() && order.campCODCLIPED == stored.campCODCLIPED) {
        const QStringList references = referencesFor(order);
        for (qsizetype i = 0; i < references.size(); ++i)
            if (order.KTBFATURA[i].PAR_VALLIQPAR != 0 && dropped.removeOne(references[i]))
                order.KTBFATURA[i].PAR_REFEPAR = references[i];
    }
    const bool owesTheSame =
        dropped.isEmpty() && std::ranges::equal(order.KTBFATURA, stored.KTBFATURA, {},
                                                &TKTBFATURA::PAR_VALLIQPAR, &TKTBFATURA::PAR_VALLIQPAR);
    if (const QString settled = settledAmong(stored.campCODCLIPED, former);
        !owesTheSame && !settled.isEmpty())
        return refuse(
            "O PEDIDO TEM COMPROMISSO JÁ BAIXADO NO CONTAS A RECEBER. CLIENTE, REFERÊNCIA, PARCELAS E VALORES NÃO PODEM SER ALTERADOS.\r\nReferência: " +
            settled);
    return EXCLUSAO_PARCELASdoCONTAS(stored.campCODCLIPED, dropped);
}
