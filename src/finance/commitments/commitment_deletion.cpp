#include "finance/commitments/commitment_deletion.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_rights.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/objections.h"
#include "finance/commitments/settlement_records.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "parties/suppliers.h"
#include "platform/tables/change_group.h"

namespace {

constexpr int KDIREITOdeBAIXADOS = 67, KDIREITOdeEXCLUSAO = 119, KDIREITOdeREMETIDOS = 144;

bool passes(const QString& objection) {
    return MENS_DBSEEK(objection, msgSEM_MENSAGEM);
}
bool isOpen(const Table& record) {
    return record.text("SITUACOM") == u"A";
}
bool isHistory(const Table& record) {
    return &record == &CONTAHCO.table;
}

// The table that stands on it; null when it is in neither.
Table* find(const QString& party, const QString& reference) {
    for (const Register* place : {&CONTACOM, &CONTAHCO})
        if (place->seek({party, reference})) return &place->table;
    return nullptr;
}

Table* findAlsoSuspended(const QString& party, const QString& reference) {
    if (Table* record = find(party, reference)) return record;
    return CONTASUS.seek({party, reference}) ? &CONTASUS.table : nullptr;
}

// Checks

QString objectionToPeriod(const Table& record) {
    return VALIDA_DATA_LIMITEdePROCESSAMENTO(record.date("PRELIQCOM"), record.date("VECTOCOM"),
                                             record.date("DATLIQCOM"));
}

bool mayGo(const Table& record) {
    return passes(objectionToPeriod(record)) &&
           (!isHistory(record) || passes(VALIDA_TIPO_COMPROMISSOxUSUARIO(record.text("TIPOCOMCOM")))) &&
           undoSettlement(record, Deletion::CheckOnly);
}

QString describe(const Cursor& record, const char* label, const char* column) {
    return "\r\nCódigo: " + record.text("CLIFORCOM") + "\r\nReferência: " + record.text("REFECOM") + "\r\n" +
           label + " (R$): " + TRANSF(record.number(column), "@T 9999,999,999.99");
}

QString objectionToCancelling(const Table& record) {
    const QString settlement = describe(record, "Valor da baixa", "CZLIQUI");
    return firstOf({
        {isHistory(record),
         "COMPROMISSO JÁ BAIXADO NO CADASTRO HISTÓRICO DE COMPROMISSOS.\r\n"
         "DEVERÁ SER EXCLUIDO O COMPROMISSO DO HISTÓRICO ANTES DO PROCEDIMENTO SOLICITADO." +
             settlement},
        {!isOpen(record),
         "COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS.\r\n"
         "DEVERÁ FAZER A REVERSÃO DA BAIXA ANTES DO PROCEDIMENTO SOLICITADO." +
             settlement},
        {true, objectionToPeriod(record)},
    });
}

bool isConfirmed(const Table& record, const QString& news) {
    if (!isOpen(record) && !USUACESSO(KDIREITOdeBAIXADOS)) return false;
    if (!isHistory(record) && !record.isEmpty("DATGRAREM") && !USUACESSO(KDIREITOdeREMETIDOS)) return false;
    return SIM_NAO(news + "Código: " + record.text("CLIFORCOM") + "\r\nReferência: " + record.text("REFECOM"),
                   "N_Confirma EXCLUSÃO do Compromisso ? ");
}

// On what the user's rights and his answer depend.
QStringList situationOf(const Table& record) {
    return {record.fileName(), record.text("SITUACOM"), record.text("DATGRAREM")};
}

// Deleting

using Check = std::function<bool(const Table& record)>;

// A suspended one counts in no sums.
bool removeSuspended(const QString& party, const QString& reference, const Check& isStillMeant) {
    return !CONTASUS.seek({party, reference}) ||
           (isStillMeant(CONTASUS.table) && CONTACOM_EXCMESMO(CONTASUS.table, fmEXCLUSAO));
}

// The checks run once more under the lock: it may have been settled while the user was thinking.
bool remove(const QString& party, const QString& reference, const Check& isStillMeant) {
    Table* record = find(party, reference);
    if (record && !lockPartiesOfCommitments(record->text("TIPOCOMCOM"), {party})) return false;
    record = find(party, reference);
    if (!record) return removeSuspended(party, reference, isStillMeant);
    return LOCK_REG(*record) && isStillMeant(*record) && mayGo(*record) &&
           ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(*record, operaSUBTRAI) &&
           undoSettlement(*record, Deletion::Execute) && CONTACOM_EXCMESMO(*record, fmEXCLUSAO);
}

bool removeAll(
    const QString& party, const QStringList& references,
    const Check& areStillMeant = [](const Table&) { return true; }) {
    ChangeGroup changes;
    for (const QString& reference : references)
        if (!remove(party, reference, areStillMeant)) return false;
    changes.commit();
    return true;
}

// One that another station settles, suspends, or sends to the bank while the user reads the question is another
// matter: he is asked anew, when he may delete that one at all.
bool removeConfirmed(const QString& party, const QString& reference) {
    QString news;
    while (const Table* record = findAlsoSuspended(party, reference)) {
        const QStringList asked = situationOf(*record);
        if (!mayGo(*record) || !isConfirmed(*record, news)) return false;
        bool isAnother = false;
        if (removeAll(party, {reference}, [&](const Table& now) {
                isAnother = situationOf(now) != asked;
                return !isAnother;
            }))
            return true;
        if (!isAnother) return false;
        news = "O COMPROMISSO FOI ALTERADO EM OUTRO EQUIPAMENTO.\r\n";
    }
    return true;
}

// Removing a party

const struct Place {
    Table& table;
    const char* found;
} kPlaces[] = {{DMCONTAS.TBCONTACOM, "Compromissos cadastrados."},
               {DMCONTAS.TBCONTAHCO, "Compromissos no Histórico."},
               {DMCONTAS.TBCONTASUS, "Compromissos Suspensos."}};

const char* const kMayNotRemove =
    "   Usuário não tem perfil para a exclusão de Compromissos baixados.\r\nPara a exclusão de um Cliente/Fornecedor com Compromissos cadastrados\r\nnecessita deste perfil. Fale com seu supervisor.";

bool seekFirst(Table& table, const QString& party, const QString& type) {
    table.setFilter("TIPOCOMCOM = " + Table::quoted(type));
    return table.seek(party);
}

// Whose they are, then all on which the user's answer depends.
QStringList situationsOf(const QString& party, const QString& type) {
    QStringList all{party, type};
    for (const Place& place : kPlaces) {
        const auto record = cursorByKey(place.table);
        for (bool found = record->seek(party); found && record->text("CLIFORCOM") == party;
             found = record->next())
            if (record->text("TIPOCOMCOM") == type)
                all << place.found + record->text("REFECOM") + record->text("SITUACOM") +
                           record->text("DATGRAREM");
    }
    return all;
}

QStringList askedAbout;  // when the deletion of a party was last begun

bool hasChangedSinceAsked(const QString& party, const QString& type) {
    const QStringList asked = std::exchange(askedAbout, {});
    return asked.mid(0, 2) == QStringList{party, type} && asked != situationsOf(party, type);
}

bool mayRemoveAll(const QString& found, const QString& party) {
    if (!USUACESSO(KDIREITOdeBAIXADOS)) return APRESENTA_KMENS(kMayNotRemove);
    return SIM_NAO(
        "     Código solicitado com " + found +
            "\r\nSe confirmada a sua exclusão os mesmos também serão eliminados.\r\nContinua a validação para sua exclusão ?",
        "N_Código: " + party);
}

// What was paid has moved the bank's account, where it stays.
bool leaveEntriesInBooks(const Cursor& commitment) {
    const auto clear = [&](TlanORIGEM origin) {
        return clearEntryLog(origin, ITC_GERACHAVEdaORIGEM(origin, commitment));
    };
    return clear(lanCOMPROMISSO_COMPETENCIA) && clear(lanCOMPROMISSO_BAIXA);
}

}  // namespace

QString objectionToCancellingTitles(const QString& party, const QStringList& references) {
    const OpenTables tables({&CONTACOM.table, &CONTAHCO.table});
    if (!tables) return KMENS_GERAL;
    QString objection;
    for (const QString& reference : references) {
        const Table* record = find(party, reference);
        const QString own = record ? objectionToCancelling(*record) : QString();
        if (!own.isEmpty()) objection = own;
    }
    return objection;
}

QString warningOfCollection(const Cursor& title) {
    if (title.number("NUMARQREM") == 0 || title.number("NOSNUMCOM") == 0) return {};
    return "COMPROMISSO JÁ ENVIADO AO BANCO PARA COBRANÇA.\r\nDEVERÁ FAZER A BAIXA DO TÍTULO NO BANCO." +
           describe(title, "Valor do Título", "VALTITCZ");
}

bool CONTACOM_EXCMESMO(Table& record, TfmINCALT mode) {
    REGISTRA("CONTACOM_EXCMESMO");
    if (mode == fmTRANSFERENCIA) return removeRecord(record);
    const QString party = record.text("CLIFORCOM"), reference = record.text("REFECOM");
    if (!LGER_CONTBLOG_EXCLUSAO(lanCOMPROMISSO_COMPETENCIA, record, msgSEM_MENSAGEM) ||
        // Those that the log has of an open one are another company's, which has this reference too.
        (!isOpen(record) && !LGER_CONTBLOG_EXCLUSAO(lanCOMPROMISSO_BAIXA, record, msgSEM_MENSAGEM)) ||
        !removeRecords(DMCONTAS.TBCONTAACO, {party, reference}) ||
        !removeRecords(DMCONTAS.TBCONTARFI, {party, reference, record.text("TIPOCOMCOM")}))
        return false;
    const QString key = party + "|" + reference;
    if (isHistory(record))
        GRAVALOG(eventoEXCLUSAO, "His:" + key);
    else if (&record == &CONTACOM.table)
        GRAVALOG(eventoEXCLUSAO, "Com:" + key + "|" + moneyText(record.number("VALTITCZ")));
    return removeRecord(record);
}

bool VALIDA_EXCLUSAOdeCOMPROMISSOS(const QString& party, const QStringList& references) {
    REGISTRA("VALIDA_EXCLUSAOdeCOMPROMISSOS");
    KMENS_GERAL.clear();
    if (references.isEmpty()) return true;
    const OpenTables tables({&CONTACOM.table, &CONTAHCO.table});
    if (!tables) return false;
    QString warning;
    for (const QString& reference : references) {
        const Table* record = find(party, reference);
        const QString own = record ? warningOfCollection(*record) : QString();
        if (!own.isEmpty()) warning = own;
    }
    if (!passes(objectionToCancellingTitles(party, references))) return false;
    return warning.isEmpty() || SIM_NAO(warning, "CONTINUA COM O CANCELAMENTO DA NOTA FISCAL ?") ||
           passes("VERIFICAR INCONSISTÊNCIA NO CANCELAMENTO DA NOTA FISCAL E O CONTAS A RECEBER.");
}

bool CONSISTE_EXCLUSAO_PARCELASdoCONTAS(const QString& party, const QStringList& references) {
    KMENS_GERAL.clear();
    if (!znGERAL.IS_I_CONTAS || references.isEmpty()) return true;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    return tables && std::ranges::all_of(references, [&](const QString& reference) {
               const Table* record = find(party, reference);
               return !record || mayGo(*record);
           });
}

bool EXCLUSAO_PARCELASdoCONTAS(const QString& party, const QStringList& references) {
    REGISTRA("EXCLUSAO_PARCELASdoCONTAS");
    KMENS_GERAL.clear();
    if (!znGERAL.IS_I_CONTAS || references.isEmpty()) return true;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    QStringList own = references;
    own.removeIf([&](const QString& reference) {
        const Table* record = findAlsoSuspended(party, reference);
        return record && !isOfThisCompany(*record);
    });
    return removeAll(party, own);
}

bool CONTACOM_EXCLUSAO(const QString& party, const QString& reference, TopcCONFIRMA confirmation) {
    REGISTRA("CONTACOM_EXCLUSAO: " + party + "/" + reference);
    const bool asks = confirmation == opcCOM_CONFIRMACAO;
    if (asks && !USUACESSO(KDIREITOdeEXCLUSAO)) return false;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    const Table& record = CONTACOM.table;
    const bool isCurrent = party.isEmpty() && reference.isEmpty() && !record.atEnd();
    const bool isFound =
        isCurrent ||
        passes(firstOf({
            {party.isEmpty(), "CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO PARA A EXCLUSÃO."},
            {reference.isEmpty(), "REFERÊNCIA DO LANÇAMENTO NÃO FOI INFORMADA PARA A EXCLUSÃO."},
            {!CONTACOM.seek({party, reference}),
             "COMPROMISSO SOLICITADO INEXISTENTE NO CADASTRO DE COMPROMISSOS: " + party + "/" + reference},
        }));
    const QString ownParty = record.text("CLIFORCOM"), ownReference = record.text("REFECOM");
    if (isFound && (asks ? removeConfirmed(ownParty, ownReference)
                         : mayGo(record) && removeAll(ownParty, {ownReference})))
        return true;
    APRESENTA_KMENS(KMENS_GERAL);
    return false;
}

bool CONTAHCO_EXCLUSAO(TopcCONFIRMA confirmation) {
    REGISTRA("CONTAHCO_EXCLUSAO");
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    const Table& record = CONTAHCO.table;
    if (!tables || record.atEnd()) return false;
    const QString party = record.text("CLIFORCOM"), reference = record.text("REFECOM");
    const bool asks = confirmation == opcCOM_CONFIRMACAO;
    if (asks ? removeConfirmed(party, reference) : mayGo(record) && removeAll(party, {reference}))
        return true;
    APRESENTA_KMENS(KMENS_GERAL);
    return false;
}

bool CONFIRMA_EXCCLIFOR(int open, const QString& party, const QString& type) {
    if (!belongsToModule(CONTACOM.table)) return true;
    const OpenTables tables(COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    askedAbout = situationsOf(party, type);
    if (open) return mayRemoveAll("Compromissos pendentes.", party);
    for (const Place& place : kPlaces) {
        const Position position(place.table);
        if (seekFirst(place.table, party, type)) return mayRemoveAll(place.found, party);
    }
    return true;
}

bool COM_EXCCLIFOR(const QString& party, const QString& type) {
    REGISTRA("COM_EXCCLIFOR");
    if (!belongsToModule(CONTACOM.table)) return true;
    const OpenTables tables(CLIFOR_CADASTRO(type).table, COMPROMISSOS_ARQUIVOS());
    if (!tables) return false;
    // Some may have come since he was asked.
    const bool mayRemove = USUACESSO(KDIREITOdeBAIXADOS, usumsgSEM_MENSAGEM);
    ChangeGroup changes;
    if (!lockPartiesOfCommitments(type, {party})) return false;
    if (mayRemove && hasChangedSinceAsked(party, type)) {
        tellAfterwards(
            "COMPROMISSOS DESTE CÓDIGO FORAM ALTERADOS EM OUTRO EQUIPAMENTO. NADA FOI EXCLUÍDO.\r\nREPITA A EXCLUSÃO, SE FOR O CASO.");
        return false;
    }
    for (const Place& place : kPlaces) {
        const Position position(place.table);
        while (seekFirst(place.table, party, type)) {
            if (!mayRemove) {
                tellAfterwards(kMayNotRemove);
                return false;
            }
            const bool isSettled = &place.table != &CONTASUS.table && !isOpen(place.table);
            if ((isSettled && !leaveEntriesInBooks(place.table)) ||
                !CONTACOM_EXCMESMO(place.table, fmEXCLUSAO))
                return false;
        }
    }
    changes.commit();
    return true;
}
