#include "billing_tables/services/contracted_service_record.h"

#include "billing_tables/services/contracts.h"
#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "platform/tables/change_group.h"

using TznOBRVCL::ISSTREMPTY;

static bool isMonthOrEmpty(const QString& month) {
    return TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, month, tpinfOPCIONAL);
}

// One that shares its description lines with another gets lines of its own when it is written.
void TmanCONTASER::PREPVAR(TfmINCALT mode) {
    DescribedRecord::PREPVAR(mode);
    m_needsSequence = isNew(mode) || isSequenceShared();
    m_loadedCost = CUSUNICON;
    m_loadedLastStep = firstDayOf(FINCORSER);
    // They have led to no price yet.
    m_hasStepsToCome = ISSTREMPTY(ULTCORSER) && m_loadedLastStep.isValid() &&
                       lastDayOfMonth(m_loadedLastStep) >= znGERAL.DATADIA;
    // Or any company with the same customers might bill it, whichever is the first of the month.
    if (mode == fmINCLUSAO && hooks.foldersOfSharers(CONTASER.table)("EMPREINS").size() > 1)
        CODEMPSER = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    if (m_needsSequence) writeWholeDescription();
}

// Checking

bool TmanCONTASER::hasNewSteps() const {
    return hasChanged(PERCORSER) || hasChanged(CUSINICOR) || hasChanged(INICORSER) || hasChanged(FINCORSER);
}

bool TmanCONTASER::check(TfmINCALT mode) {
    // The month that was billed last has another price when it is billed again, and may lie before the new
    // steps.
    if (!isNew(mode) && hasNewSteps() && !hasChanged(ULTCORSER)) ULTCORSER.clear();
    if (!CONTACON.seek({CODCLICON, CODCONCLI}))
        return refuse(CODCONCLI, "CONTRATO INFORMADO PARA O SERVIÇO AINDA NÃO CADASTRADO.");
    return checkDay() && checkCurrency() && checkPeriodAndPlace() && checkPrice() && checkCorrection();
}

bool TmanCONTASER::checkDay() {
    if (DIAVECTO.trimmed().size() != 2)
        return refuse(DIAVECTO, "DIA PARA SELEÇÃO/VECTO PRECISA SER INFORMADO COM 2 DÍGITOS. DE 01 a 99.");
    return DIAVECTO.toInt() >= 1 ||
           refuse(DIAVECTO, "DIA PARA SELEÇÃO/VECTO FORA DO INTERVALO VÁLIDO - 01 a 99.");
}

bool TmanCONTASER::checkCurrency() {
    const bool hasCurrency = !ISSTREMPTY(CODMOESER), isReadjusted = !ISSTREMPTY(DATPRXREA);
    if (ISSTREMPTY(DTMOEDA))
        return !hasCurrency || refuse(DTMOEDA, "MOEDA INFORMADA SEM A RESPECTIVA DATA PARA REFERÊNCIA.");
    if (!hasCurrency) return refuse(CODMOESER, "MÊS DE REFERÊNCIA INFORMADO SEM A RESPECTIVA MOEDA.");
    if (DTMOEDA == kBilledMonth)
        return !isReadjusted ||
               refuse(DATPRXREA,
                      "QUANDO A MOEDA USA MÊS DE REFERÊNCIA NÃO PODE TER DATA DO PRÓXIMO REAJUSTE.");
    if (!isMonthOrEmpty(DTMOEDA))
        return refuse(DTMOEDA, "MÊS DE REFERÊNCIA DA MOEDA INFORMADO NÃO É VÁLIDO.");
    return isReadjusted || refuse(DATPRXREA, "MÊS DE REFERÊNCIA INFORMADO SEM A DATA DO PRÓXIMO REAJUSTE.");
}

bool TmanCONTASER::checkPeriodAndPlace() {
    if (DATFINSER.isValid() && DATINISER.isNull())
        return refuse(DATINISER,
                      "INFORMADA DATA DO FINAL DA COBRANÇA SEM A INFORMAÇÃO DO INÍCIO DA COBRANÇA.");
    if (DATFINSER.isValid() && DATFINSER < DATINISER)
        return refuse(DATFINSER, "DATA DO FINAL DA COBRANÇA MENOR QUE A DATA DO INÍCIO DA COBRANÇA.");
    return VERIFICAseCODIGO_ZUNO_EXISTE(MUNPRESER, msgSEM_MENSAGEM) ||
           refuse(MUNPRESER,
                  "MUNICÍPIO DA PRESTAÇÃO DO SERVIÇO INEXISTENTE NA TABELA DE MUNICÍPIOS: " + MUNPRESER);
}

bool TmanCONTASER::checkPrice() {
    if (QTDITESER == 0) return refuse(QTDITESER, "QUANTIDADE DE SERVIÇO NÃO FOI INFORMADA.");
    if (CUSUNICON != 0 && VALORTOTALAUX != 0)
        return refuse(
            VALORTOTALAUX,
            "FOI INFORMADO O CUSTO UNITÁRIO E O VALOR TOTAL DO SERVIÇO. DEVERÁ SER INFORMADO APENAS UM DELES.");
    if (unitCostOf(CODSERCON, CUSUNICON) == 0)
        return refuse(CUSUNICON,
                      "CUSTO UNITÁRIO NÃO FOI INFORMADO PARA SERVIÇO SEM CUSTO UNITÁRIO DEFINIDO.");
    // Nobody would expect to pay for a bus that stays in for the holidays, or for overtime that nobody had.
    const bool hasLostDays = hasChanged(DIASCON) && DIASCON == 0,
               hasLostHours = hasChanged(HORASCON) && HORASCON == 0,
               mayBeIdle = (hasLostDays || hasLostHours) && DIAVECTO != "99" && !hasChanged(CUSUNICON) &&
                           !hasChanged(CODETCSER);
    return !mayBeIdle ||
           SIM_NAO(
               "Sem dias ou horas o serviço é cobrado assim mesmo: " +
                   moneyText(serviceTotal(QTDITESER, unitCostOf(CODSERCON, CUSUNICON), DIASCON, HORASCON)) +
                   ".\r\nPara que não seja cobrado, informe 99 como dia para seleção.",
               "N_Confirma a cobrança ?") ||
           refuse(hasLostDays ? DIASCON : HORASCON, {});
}

bool TmanCONTASER::checkCorrection() {
    if (!isMonthOrEmpty(INICORSER))
        return refuse(INICORSER, "MÊS DE INÍCIO DA CORREÇÃO PARCELADA INFORMADO NÃO É VÁLIDO.");
    if (!isMonthOrEmpty(FINCORSER))
        return refuse(FINCORSER, "MÊS FINAL DA CORREÇÃO PARCELADA INFORMADO NÃO É VÁLIDO.");
    const bool hasStart = !ISSTREMPTY(INICORSER), hasEnd = !ISSTREMPTY(FINCORSER);
    if (hasStart && !hasEnd)
        return refuse(
            FINCORSER,
            "MÊS DE INÍCIO DA CORREÇÃO PARCELADA INFORMADO SEM O RESPECTIVO MES FINAL DA CORREÇÃO. PRECISA INFORMAR O INTERVALO COMPLETO.");
    if (hasEnd && !hasStart)
        return refuse(
            INICORSER,
            "MÊS FINAL DA CORREÇÃO PARCELADA INFORMADO SEM O RESPECTIVO MÊS DE INÍCIO DA CORREÇÃO. PRECISA INFORMAR O INTERVALO COMPLETO.");
    if (!TznDATAS::CONSISTE_INTERVALO_MESES(INICORSER, FINCORSER, {}, {}, tpinfOPCIONAL, msgSEM_MENSAGEM))
        return refuse(INICORSER);
    if (!isMonthOrEmpty(ULTCORSER))
        return refuse(ULTCORSER, "ÚLTIMO MÊS DA CORREÇÃO PARCELADA INFORMADO NÃO É VÁLIDO.");
    if (!TznDATAS::CONSISTE_MES_GERAL(ULTCORSER, INICORSER, FINCORSER, tpinfOPCIONAL, msgSEM_MENSAGEM))
        return refuse(ULTCORSER);
    if (hasStart && PERCORSER == 0)
        return refuse(PERCORSER, "NÃO FOI INFORMADO O PERCENTUAL DE CORREÇÃO PARCELADA.");
    return !hasStart || CUSINICOR != 0 ||
           refuse(CUSINICOR, "NÃO FOI INFORMADO O CUSTO UNITÁRIO BASE PARA A CORREÇÃO PARCELADA.");
}

// Writing

// The customer's counter is stored with the service, whatever becomes of his form, and its lock keeps other
// stations from drawing the same number. A customer who is still being typed has no counter yet, and an old
// one may lag behind: his services are asked too.
bool TmanCONTASER::drawSequence() {
    Table& customers = CONTACLI.table;
    const Position position(customers);
    const bool isStored = CONTACLI.seek({CODCLICON});
    if (isStored && !LOCK_REG(customers)) return false;
    int last = isStored ? customers.integer("SEQSERCLI") : 0;
    forEachServiceOf(CODCLICON,
                     [&last](const Cursor& service) { last = qMax(last, service.integer("NUMSEQSER")); });
    NUMSEQSER = last + 1;
    if (isStored) {
        customers.set("SEQSERCLI", NUMSEQSER);
        customers.post();
    }
    return true;
}

static QDate dayOfNextBill() {
    const QDate unbilled = firstDayWithoutBill();
    return unbilled.isNull() ? znGERAL.DATADIA : unbilled;
}

void TmanCONTASER::followCorrection(bool isStored, bool hasSteps) {
    // The base would count as new steps itself from here on.
    if (!hasSteps) CUSINICOR = correctionBaseAt(CUSUNICON, m_loadedCost, CUSINICOR);
    // The next correction starts from the price to which the former one leads. The next bill may still have
    // to bring its last step, and that of a quarter several.
    if (!m_hasStepsToCome && firstDayOf(INICORSER) > m_loadedLastStep) {
        if (const QDate next = dayOfNextBill();
            isStored && !hasChanged(CUSUNICON) && next >= m_loadedLastStep)
            CUSUNICON = ownCostIn(next.toString("MM/yyyy"));
        if (!hasChanged(CUSINICOR) && CUSUNICON != 0) CUSINICOR = CUSUNICON;
    }
    // What is typed after the last step has that already.
    if (isStored && !hasSteps && hasChanged(CUSUNICON) && m_loadedLastStep.isValid() &&
        dayOfNextBill() > lastDayOfMonth(m_loadedLastStep))
        ULTCORSER = FINCORSER;
}

// What was billed to its end begins again, as a fee of each December does, and so does what had several
// bills. A single one may have been the mistake.
bool TmanCONTASER::beginsAgain() const {
    const QDate formerEnd = table().date("DATFINSER"), unbilled = firstDayWithoutBill(),
                firstBill = firstDayOf(ABREFLAG(flg20a26PRIMESSER));
    const bool isSettled = formerEnd.isValid()
                               ? formerEnd < unbilled
                               : firstBill.isValid() && firstBill < firstDayOf(ABREFLAG(flg02a08ULTMESSER));
    return isSettled && DATINISER >= unbilled;
}

// A readjustment, which names the next one, is no correction.
bool TmanCONTASER::isCorrected() const {
    return !hasChanged(DATPRXREA) &&
           (hasChanged(CODSERCON) || hasChanged(QTDITESER) || hasChanged(CUSUNICON) || hasChanged(DIASCON) ||
            hasChanged(HORASCON) || hasChanged(CODMOESER) || hasChanged(DTMOEDA) || hasChanged(CODTCPSER) ||
            hasChanged(MUNPRESER));
}

// The customer has come back, and no bill would ever have this.
void TmanCONTASER::tellOfEndedContract() const {
    const QDate end = rescissionOfContract(), unbilled = qMax(DATINISER, firstDayWithoutBill());
    const bool isOver =
        end < DATINISER || (lastDayOfMonth(end) < znGERAL.DATADIA && (unbilled.isNull() || end < unbilled));
    const bool goesOn = DIAVECTO != "99" && (DATFINSER.isNull() || DATFINSER > end);
    if (end.isValid() && isOver && goesOn)
        tellAfterwards(
            QString(
                "O CONTRATO %1 VAI ATÉ %2: O QUE VEM DEPOIS NÃO É COBRADO.\r\n"
                "Se o cliente voltou, inclua outro contrato, e informe-o neste serviço, com o novo início da cobrança.")
                .arg(CODCONCLI, TznOBRVCL::DTOC(end)));
}

bool TmanCONTASER::write(TfmINCALT mode) {
    ChangeGroup changes;
    const bool hasSteps = hasNewSteps();
    const bool isStored =
        !isNew(mode) && table().integer("NUMSEQSER") == NUMSEQSER && table().text("CODCLICON") == CODCLICON;
    if (!isNew(mode)) followCorrection(isStored, hasSteps);
    if (isStored && hasChanged(TIPOSERSER) && !takeLatestMonthTo(TIPOSERSER)) return false;
    if (m_needsSequence && !drawSequence()) return false;
    const bool hasOtherPeriod = hasChanged(DATINISER) || hasChanged(DATFINSER) || hasChanged(CODETCSER) ||
                                hasChanged(CODCONCLI);  // the former one may have ended
    const BilledPeriods billed(isStored && hasOtherPeriod && !beginsAgain() ? CODCLICON : QString());
    if (!RegisterRecord::write(mode) || !writeDescription()) return false;
    changes.commit();
    billed.tellOfChange();
    tellOfEndedContract();
    if (isStored && !hasSteps && isCorrected())
        tellOfBillsBefore([this](const Cursor& service) {
            return service.text("CODCLICON") == CODCLICON && service.integer("NUMSEQSER") == NUMSEQSER;
        });
    return true;
}
