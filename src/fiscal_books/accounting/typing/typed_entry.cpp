#include "fiscal_books/accounting/typing/typed_entry.h"

#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_books/accounting/entries/origins.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/month_blocking.h"
#include "framework/ui/messages.h"

using namespace TznOBRVCL;

static Table& month = DMCTGERAL.TBCONTBLXX;

void TmanCONTBDIG::prepareNew() {
    KFUNCAOdoLACTOCONTABIL = fmINCLUSAO;
    LOTEON = LINHAON = 0;
    campVALORLAN = 0;
    TBHISTdoLANCAMENTO = REPHISANT == "N" ? QStringList() : TBHISANT;
    if (REPHISANT != "N") return;
    KDIAdoLANCAMENTO.clear();
    debit = credit = {};
}

// What the entries of the months and of the batches have alike.
void TmanCONTBDIG::load(TcadCTGERAL kind, const Cursor& entry) {
    KFUNCAOdoLACTOCONTABIL = fmALTERACAO;
    debit = credit = {};
    debit.account = entry.text("CONTAD");
    debit.costCentre = entry.text("CODCENDEB");
    credit.account = entry.text("CONTAC");
    credit.costCentre = entry.text("CODCENCRE");
    TBHISTdoLANCAMENTO = CONTBH00_LEITEM(kind, entry);
}

void TmanCONTBDIG::CONTBLXX_PREPVAR(TfmINCALT mode) {
    REGISTRA("CONTBLXX_PREPVAR - " + OBR_TRTfmINCALT(mode));
    if (mode == fmINCLUSAO) return prepareNew();
    load(cadCONTBLXX, month);
    LOTEON = month.rawText("CHAVELAN").left(4).toInt();
    LINHAON = month.rawText("CHAVELAN").right(3).toInt();
    KDIAdoLANCAMENTO = month.text("DATALAN").mid(4, 2);
    campVALORLAN = month.number("VALORLAN");
}

QDate TmanCONTBDIG::date() const {
    return CTOD(STRtoSTR_ZEROS(KDIAdoLANCAMENTO.trimmed(), 2) + "/" + MESLOTE_MA7);
}

// Checking

QString TmanCONTBDIG::refuseKey(TlactoROTINAORIGEM target) const {
    // The first entries that other modules have generated are those of batch 0, and may be corrected.
    if (KFUNCAOdoLACTOCONTABIL != fmINCLUSAO) return {};
    if (LOTEON == 0) return "NÚMERO DO LOTE NÃO PODE SER IGUAL A ZERO.";
    if (LINHAON == 0) return "NÚMERO DA LINHA NÃO PODE SER IGUAL A ZERO.";
    const QString key = CHAVEdoLACTO(LOTEON, LINHAON);
    if (target == lactoDOCUMENTOdoMES && month.seek(key))
        return "INCLUSÃO DE DOCUMENTO JÁ EXISTENTE NO MÊS EM LANÇAMENTO.";
    if (target == lactoDIGITACAOdeLOTE && DMCTGERAL.TBCONTBDIG.seek(key))
        return "INCLUSÃO DE DOCUMENTO JÁ EXISTENTE NO LOTE/LINHA INFORMADOS.";
    return {};
}

static QString refuseAccount(const QString& account, const QString& side) {
    if (ISSTREMPTY(account)) return {};
    if (!CONTBPLA_DBSEEK(account, side.left(1), msgSEM_MENSAGEM, tpinfOBRIGATORIO)) return KMENS_GERAL;
    if (CONTBPLA.table.text("TIPOPLA") == "A") return {};
    return "CONTA DE " + side + " PRECISA SER UMA CONTA ANALÍTICA PARA O LANÇAMENTO.";
}

QString TmanCONTBDIG::refuseContents() const {
    if (ISSTREMPTY(KDIAdoLANCAMENTO)) return "DIA DO LANÇAMENTO NÃO FOI INFORMADO.";
    if (!date().isValid()) return "DIA DO LANÇAMENTO INFORMADO NAO É VALIDO.";
    if (ITC_IDENTIFICA_TIPLANCON(debit.account, credit.account) == "N")
        return "NÃO FOI INFORMADA NENHUMA CONTA CONTÁBIL. PELO MENOS UMA É OBRIGATÓRIO.";
    if (LIMPA_CONTA_CONTABIL(debit.account) == LIMPA_CONTA_CONTABIL(credit.account))
        return "CONTA CONTÁBIL DE DÉBITO NÃO PODE SER IGUAL A CONTA DE CRÉDITO.";
    for (const QString& refusal :
         {refuseAccount(debit.account, "DÉBITO"), refuseAccount(credit.account, "CRÉDITO")})
        if (!refusal.isEmpty()) return refusal;
    if (campVALORLAN == 0) return "VALOR DO LANÇAMENTO NÃO FOI INFORMADO.";
    if (ISSTRSPACE(TBHISTdoLANCAMENTO.value(0))) return "HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO.";
    if (!TblolibMESES(blolibORIGEM_CONTABIL).VERIFICA_BLOQUEIO_MES(DTOC(date()), msgSEM_MENSAGEM))
        return "MÊS/DIA SOLICITADO ENCONTRAM-SE BLOQUEADOS PARA LANÇAMENTOS.";
    return {};
}

bool TmanCONTBDIG::CONTBxxx_MANUT_KMENS(TlactoROTINAORIGEM target) {
    REGISTRA("CONTBxxx_MANUT_KMENS");
    if (!APRESENTA_KMENS(refuseKey(target)) || !APRESENTA_KMENS(refuseContents())) return false;
    TBHISANT = TBHISTdoLANCAMENTO;
    TBHISANT.removeIf(ISSTRSPACE);
    return writeTogether(msgCOM_MENSAGEM, [&] {
        if (target == lactoDOCUMENTOdoMES) return CONTBLXX_GRAVAITEM();
        return target == lactoDIGITACAOdeLOTE ? ATUALIZA_LACTO_DIGITADO() : reclassify();
    });
}

// Writing

void TmanCONTBDIG::setAccounts(Table& entry, const char* typeColumn) const {
    entry.set("CONTAD", LIMPA_CONTA_CONTABIL(debit.account));
    entry.set("CONTAC", LIMPA_CONTA_CONTABIL(credit.account));
    entry.set("CODCENDEB", debit.costCentre);
    entry.set("CODCENCRE", credit.costCentre);
    entry.set(typeColumn, ITC_IDENTIFICA_TIPLANCON(debit.account, credit.account));
}

bool TmanCONTBDIG::CONTBLXX_GRAVAITEM() const {
    const QString key = CHAVEdoLACTO(LOTEON, LINHAON);
    const bool isThere = month.seek(key);
    if (!editStamped(month, isThere) || (isThere && !postToAccounts(month, -1))) return false;
    month.set("CHAVELAN", key);
    month.set("DATALAN", date().toString("yyMMdd"));
    month.set("ORIGEMLAN", "M");
    month.set("VALORLAN", campVALORLAN);
    setAccounts(month, "TIPLANCON");
    return CONTBH00_GRAVAITEM(cadCONTBLXX, month, TBHISTdoLANCAMENTO) &&
           ATUALIZA_PLANOdeCONTAScomLACTO(date().month(), debit.account, credit.account, campVALORLAN) ==
               Posting::Done;
}

bool TmanCONTBDIG::reclassify() const {
    Table& entry = DMCTGERAL.TBCONTBINT;
    if (!editStamped(entry, true)) return false;
    entry.set("VALORLAN", campVALORLAN);
    setAccounts(entry, "TIPLANCON");
    entry.post();
    return true;
}
