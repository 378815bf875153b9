#include "products/stock/typed_movements.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/document_payables.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entry_forms.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/month_blocking.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/compositions.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/stock_changes.h"

using namespace TznOBRVCL;

static Table& products = DMESTOQUE.TBESTOQmat;
static constexpr int kRightToExternal = 147;

TmanESTOQMOV ESTOQMOV_PREPVAR() {
    TmanESTOQMOV movement = TmanESTOQMOV::of(ESTOQMOV.table);
    movement.ISBAIXAosCOMPONENTES = !componentExitsOf(movement).isEmpty();
    return movement;
}

bool isStockMonthOpen(const QDate& day) {
    return day.isNull() ||
           TblolibMESES(blolibORIGEM_ESTOQUE).VERIFICA_BLOQUEIO_MES(DTOC(day), msgCOM_MENSAGEM);
}

bool MOV_AUTORIZADO_CADASTRAMENTO_EXTERNO(const TmanESTOQMOV& movement) {
    if ((movement.ORIGDOMOV != "F" && movement.ORIGDOMOV != "L") ||
        USUACESSO(kRightToExternal, usumsgSEM_MENSAGEM))
        return true;
    return APRESENTA_KMENS(
        "MOVIMENTAÇÃO CADASTRADA POR LEITURA DE ARQUIVO EXTERNO OU POR OUTRO MÓDULO DO SISTEMA ZUNO.\r\n"
        "USUÁRIO NÃO AUTORIZADO A TRATAR ESSE TIPO DE MOVIMENTAÇÃO.\r\n" +
        NOME_FLAG_USUARIO(kRightToExternal) +
        "\r\nENTRE EM CONTATO COM O SEU SUPERVISOR.\r\nProduto: " + movement.CODMATMOV +
        "\r\nNo. do Documento: " + movement.NUMNOTAMOV + "\r\nDepósito: " + movement.CODTDEMOV);
}

// Checks: each gives the first fault, or nothing

// One that has been deleted since may stay in movements of the company's own goods.
static QString faultOfParty(const TmanESTOQMOV& movement, const TmanESTOQMOV* loaded) {
    const QString &kind = movement.TIPCODMOV, &party = movement.CLIFORMOV;
    if (party.isEmpty() && kind != "N")
        return "INFORMADO O TIPO DE CADASTRO SEM O RESPECTIVO CÓDIGO DO CLIENTE/FORNECEDOR: " + kind;
    if (!party.isEmpty() && kind != "C" && kind != "F")
        return "INFORMADO O CÓDIGO DO CLIENTE/FORNECEDOR SEM O RESPECTIVO CAMPO QUE INFORMA O TIPO DE CADASTRO: " +
               party;
    const bool stays =
        movement.CODPOSMOV == "E" && loaded && loaded->TIPCODMOV == kind && loaded->CLIFORMOV == party;
    return party.isEmpty() || stays || CLIFOR_DBSEEK(kind, party, msgSEM_MENSAGEM) ? QString() : KMENS_GERAL;
}

static QString faultOfPosition(const TmanESTOQMOV& movement) {
    const QString& possession = movement.CODPOSMOV;
    if (!ESTOQTDE.DBSEEK(movement.CODTDEMOV, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (possession.isEmpty())
        return "CÓDIGO DE POSSE DO PRODUTO NÃO FOI INFORMADO PARA A MOVIMENTAÇÃO DO ESTOQUE. CAMPO OBRIGATÓRIO.";
    if (possession != "E" && possession != "P" && possession != "T")
        return "CÓDIGO DE POSSE DO PRODUTO INFORMADO NA MOVIMENTAÇÃO NÃO É VÁLIDO. DEVERÁ SER \"E\", \"P\" ou \"T\". INFORMADO: " +
               possession;
    if (possession != "E" && movement.CLIFORMOV.isEmpty())
        return "DEPÓSITO INFORMADO É DE PRODUTO DE TERCEIROS OU EM PODER DE TERCEIROS. DEVE SER INFORMADO O CÓDIGO DO CLIENTE/FORNECEDOR.";
    if (movement.CODTDEMOV == movement.SGCODTDEMV)
        return "CÓDIGO DO DEPÓSITO DE ENTRADA NÃO PODE SER IGUAL AO CODIGO DE SAIDA.";
    return {};
}

// A day after the fiscal year passes.
static QString CONSISTE_DATAdaMOVIMENTACAOnoINTERVALO(const QDate& day) {
    if (day.isNull()) return "DATA CONTÁBIL DO MOVIMENTO NÃO FOI INFORMADA.";
    if (day >= prEST_DIAINICIALdoEXERCICIO()) return {};
    return "DATA CONTÁBIL ANTERIOR A DATA INICIAL PERMITIDA DE MOVIMENTAÇÃO PARA O ESTOQUE.\r\nDATA INICIAL: " +
           DTOC(prEST_DIAINICIALdoEXERCICIO()) + " - DATA FINAL: " + DTOC(prEST_DIAFINALdoEXERCICIO()) + ".";
}

// Whether the table holds what the user believes: no such movement, or the one that he has loaded.
static QString faultOfStored(const TmanESTOQMOV& movement, const TmanESTOQMOV* loaded) {
    const auto record = movementsByKey();
    const bool exists = record->seek(movement.key());
    if (!loaded && exists)
        // Two growers number their notes from 1, and a movement doesn't have its supplier in its key.
        return "INCLUSÃO DE MOVIMENTAÇÃO DE ESTOQUE JÁ EXISTENTE NO CADASTRO DE MOVIMENTAÇÃO DE PRODUTOS.\r\n"
               "Se é outro documento, como o de outro fornecedor, acrescente algo ao número: " +
               movement.NUMNOTAMOV + "-A.";
    if (!loaded)
        return hasProductionWithSameExits(movement)
                   ? "OUTRA PRODUÇÃO DESTE PRODUTO TEM UM DOCUMENTO QUE SÓ DIFERE NOS PRIMEIROS CARACTERES.\r\n"
                     "As saídas dos componentes não se distinguiriam. Informe outro documento."
                   : "";
    TmanESTOQMOV stored = TmanESTOQMOV::of(*record);
    stored.ISBAIXAosCOMPONENTES = loaded->ISBAIXAosCOMPONENTES;
    if (exists && stored == *loaded) return {};
    return "MOVIMENTO FOI ALTERADO OU EXCLUÍDO EM OUTRO EQUIPAMENTO. CANCELE E SELECIONE-O NOVAMENTE.";
}

static QString faultOfValues(const TmanESTOQMOV& movement) {
    if (!movement.isEntry()) return movement.QTDEMOV <= 0 ? "QUANTIDADE DE SAIDA NÃO FOI INFORMADA." : "";
    if (movement.QTDEMOV <= 0) return "QUANTIDADE DE ENTRADA NÃO FOI INFORMADA.";
    if (movement.DATAEMIMOV > movement.DATCONTMOV) return "DATA DO DOCUMENTO MAIOR QUE A DATA DA ENTRADA.";
    if (movement.VALUNIMOV <= 0) return "VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.";
    if (movement.CUSUNITMOV <= 0) return "CUSTO UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.";
    if (ABREFLAG(flg01TEMCOMPMAT) == "S" && movement.ISBAIXAosCOMPONENTES &&
        movement.ORIGEMMOV != KORIGEM_PRODUCAO)
        return "PRODUTO TEM COMPONENTES E ORIGEM DIFERENTE DE PRODUÇÃO";
    return {};
}

// Leaves ESTOQMAT on the product.
static QString faultOf(const TmanESTOQMOV& movement, const TmanESTOQMOV* loaded) {
    if (!ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(movement.CODMATMOV, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (ISSTRSPACE(movement.NUMNOTAMOV)) return "NÚMERO DO DOCUMENTO NÃO FOI INFORMADO.";
    if (ISSTRSPACE(movement.ORIGEMMOV)) return "NÃO FOI INFORMADA A ORIGEM DA MOVIMENTAÇÃO.";
    for (const QString& fault : {faultOfParty(movement, loaded), faultOfPosition(movement),
                                 CONSISTE_DATAdaMOVIMENTACAOnoINTERVALO(movement.DATCONTMOV),
                                 faultOfStored(movement, loaded), faultOfValues(movement)})
        if (!fault.isEmpty()) return fault;
    return {};
}

// Questions

static bool acceptsBalanceAfter(const TmanESTOQMOV& exit, const TmanESTOQMOV* loaded) {
    if (isAfterStockYear(exit.DATCONTMOV)) return true;
    const StockAvailability available = availabilityOf(exit.position());
    const double givenBack = loaded && isInStockPeriod(loaded->DATCONTMOV) ? loaded->QTDEMOV : 0;
    const double balance = FLOAT_ROUND(available.quantity + givenBack - exit.QTDEMOV, 3);
    return balance >= 0 ||
           SIM_NAO(available.shortage + "\r\nSaldo final do Produto: " + TRANSF(balance, "@E 99,999,999.999"),
                   "N_Continua a movimentação ?");
}

// The account on the other side of the stock: the supplier's for an entry, the product's own for an exit.
static QString proposedAccount(const TmanESTOQMOV& movement) {
    if (!movement.CONTAMOV.isEmpty()) return movement.CONTAMOV;
    QString account = products.text("CTBMATDEB");
    if (movement.isEntry()) {
        const Register& parties = CLIFOR_CADASTRO(movement.TIPCODMOV);
        const bool hasParty = !movement.CLIFORMOV.isEmpty() && parties.seek({movement.CLIFORMOV});
        account = hasParty ? parties.table.text("CONTACTB") : QString();
    }
    return account;
}

// A company that keeps no books has none to choose from.
static bool hasAccounts() {
    const OpenTables chart(CONTBPLA.table);
    const Position position(CONTBPLA.table);
    return chart && CONTBPLA.table.first();
}

static QString confirmedAccount(const TmanESTOQMOV& movement, bool isNew) {
    const bool isEntry = movement.isEntry();
    TKTBLACTOCONTABIL line;
    line.PL1_TITCAB = isEntry ? "Laçto - Entrada no Estoque" : "Laçto - Saída do Estoque";
    line.PL1_VALORLAN = movement.TOTALMOV();
    line.PL1_IStemHIST = line.PL1_IStemDATCONTLAN = false;
    line.PL1_IStemCONTAC = isEntry;
    line.PL1_IStemCONTAD = !isEntry;
    QString& account = isEntry ? line.PL1_CONTAdeCREDITO : line.PL1_CONTAdeDEBITO;
    account = proposedAccount(movement);
    if (!isNew || account.isEmpty() || ABREFLAG(isEntry ? flg05ECONFCTB : flg06SCONFCTB) == "S")
        LGER_DIGITACAOdoLACTO_CONTABIL(
            line, "Movimento: " + movement.NUMNOTAMOV + " / " + DTOC(movement.DATCONTMOV));
    return account;
}

// Checks and completes; writes nothing. A new movement has no loaded one.
static bool ESTOQMOV_MANUT_KMENS(TmanESTOQMOV& movement, const TmanESTOQMOV* loaded = nullptr) {
    REGISTRA("ESTOQMOV_MANUT_KMENS");
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    if (!movement.isEntry() || movement.DATAEMIMOV.isNull()) movement.DATAEMIMOV = movement.DATCONTMOV;
    if (!APRESENTA_KMENS(faultOf(movement, loaded)) || !isStockMonthOpen(movement.DATCONTMOV)) return false;
    if (!movement.isEntry()) movement.CUSUNITMOV = APURACAOdoCUSTO_UNITARIO();
    if (!(movement.isEntry() ? CONSISTE_CUSTO_UNITARIOnoINTERVALO(msgCOM_MENSAGEM, movement.CUSUNITMOV)
                             : acceptsBalanceAfter(movement, loaded)))
        return false;
    if (movement.isEntry() && movement.ORIGEMMOV == KORIGEM_PRODUCAO && movement.ISBAIXAosCOMPONENTES)
        ESTOQEXP_LEITEM(movement.CODMATMOV);  // tells of components beyond the limit
    if (CONTABILIDADEehLOCAL() && hasAccounts()) movement.CONTAMOV = confirmedAccount(movement, !loaded);
    return true;
}

// Writing

static bool shownUnless(bool isDone) {
    if (!isDone) APRESENTA_KMENS(KMENS_GERAL);
    return isDone;
}

// Another station may have been quicker while the user was answering.
static bool lockUnchanged(const TmanESTOQMOV& movement, const TmanESTOQMOV* loaded = nullptr) {
    return lockProducts(productsMovedBy(movement)) && ESTOQMAT.DBSEEK(movement.CODMATMOV, msgSEM_MENSAGEM) &&
           MENS_DBSEEK(faultOfStored(movement, loaded), msgSEM_MENSAGEM);
}

QString whyPayableMustStay(const QString& supplier, const QString& reference) {
    if (!CONTACOM.seek({supplier, reference}) || CONTACOM.table.text("SITUACOM") == "A") return {};
    return "COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS.\r\nReferência: " + reference;
}

// What is owed for a purchase: may ask the user, and writes nothing yet.
static bool preparePayables(DocumentPayables& payables, const TmanESTOQMOV& purchase,
                            const TmanTBPARCELAS& instalments) {
    KMENS_GERAL.clear();
    return shownUnless(payables.prepare(purchase.CLIFORMOV, instalments, [&](TmanCONTACOM& title) {
        title.ORIGEMCOM = "E";
        title.DATCONTCOM = purchase.DATCONTMOV;
        title.campVALCONTCOM = title.campVALTITCZ;
        return MENS_DBSEEK(whyPayableMustStay(title.CLIFORCOM, title.REFECOM), msgSEM_MENSAGEM) &&
               title.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctDIGITACAO);
    }));
}

bool includeMovement(TmanESTOQMOV& movement, const std::optional<TmanTBPARCELAS>& instalments) {
    if (!ESTOQMOV_MANUT_KMENS(movement) || !ESTOQMOV_PREPARA_GRAVACAO(movement.DATCONTMOV)) return false;
    DocumentPayables payables;
    if (instalments && !preparePayables(payables, movement, *instalments)) return false;
    movement.TOTPARMOV = payables.count();
    return shownUnless(changeStock([&] {
        return lockUnchanged(movement) && (!instalments || payables.write()) &&
               ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement);
    }));
}

bool includeInstalments(const TmanESTOQMOV& purchase, const TmanTBPARCELAS& instalments) {
    const QString prefix = PREFIXOREFE_PREPVAR({}, purchase.NUMNOTAMOV, grrefeENTRADA_ESTOQUE);
    DocumentPayables payables;
    if (!preparePayables(payables, purchase, instalments)) return false;
    const int count = qMax(purchase.TOTPARMOV, payables.count());
    return shownUnless(changeStock([&] {
        return lockUnchanged(purchase, &purchase) && payables.write() && ESTOQMOV.seek(purchase.key()) &&
               writeStamped(ESTOQMOV.table, true, {{"REFEMOV", prefix}, {"TOTPARMOV", count}});
    }));
}

QString referenceOfInstalments(const TmanESTOQMOV& purchase) {
    const QString prefix = PREFIXOREFE_PREPVAR(purchase.REFEMOV, purchase.NUMNOTAMOV, grrefeENTRADA_ESTOQUE);
    if (purchase.TOTPARMOV > 0) return prefix;
    if (purchase.ORIGEMMOV != KORIGEM_COMPRA || purchase.TIPCODMOV != "F" || !znGERAL.IS_I_CONTAS) return {};
    const OpenTables tables(CONTACOM.table);
    const bool hasInstalments = tables && CONTACOM.seek({purchase.CLIFORMOV, REFERENCIAdaPARCELA(prefix, 1)});
    return hasInstalments ? prefix : QString();
}

// What the supplier is paid was typed by itself, and does not follow goods that were weighed anew.
static void tellOfInstalments(const TmanESTOQMOV& corrected, const TmanESTOQMOV& loaded) {
    const auto valueOf = [](const TmanESTOQMOV& purchase) {
        return CALCULA_VALOR_TOTAL(purchase.QTDEMOV, purchase.VALUNIMOV);
    };
    const QString reference = referenceOfInstalments(corrected);
    if (!reference.isEmpty() && valueOf(corrected) != valueOf(loaded))
        APRESENTA_KMENS("As parcelas da compra no Contas a Pagar, " + reference +
                        ", não foram alteradas.\r\nCorrija-as lá, se o valor a pagar também mudou.");
}

// What is still to be paid of a purchase was bought on its day, too.
static bool followDay(const TmanESTOQMOV& purchase, const QDate& former,
                      std::vector<TmanCONTACOM>& payables) {
    const bool hasPayables = purchase.TOTPARMOV > 0 && !purchase.REFEMOV.isEmpty() && znGERAL.IS_I_CONTAS;
    if (!hasPayables || purchase.DATCONTMOV == former) return true;
    const OpenTables tables(CONTACOM_ARQUIVOS());
    const Table& stored = CONTACOM.table;
    for (int number = 1; tables && number <= TmanTBPARCELAS::kMaximum; ++number) {
        if (!CONTACOM.seek({purchase.CLIFORMOV, REFERENCIAdaPARCELA(purchase.REFEMOV, number)}) ||
            stored.text("SITUACOM") != "A" || stored.date("DATCONTCOM") != former)
            continue;
        TmanCONTACOM& title = payables.emplace_back();
        if (!title.CONTACOM_PREPVAR(fmALTERACAO, "P")) return false;
        title.mayBeOfAnotherCompany = true;  // which has the same stock
        title.ORIGEMCOM = "E";
        title.DATCONTCOM = purchase.DATCONTMOV;
        if (!title.renewAccrual()) return false;
    }
    return bool(tables);
}

// The other side of an altered transfer, when the user wants it to follow in day and quantity.
static std::optional<TmanESTOQMOV> followingSide(const TmanESTOQMOV& other, const TmanESTOQMOV& altered,
                                                 const TmanESTOQMOV& loaded) {
    const auto agreesWith = [&](const TmanESTOQMOV& side) {
        return side.QTDEMOV == altered.QTDEMOV && side.DATCONTMOV == altered.DATCONTMOV;
    };
    if (agreesWith(loaded) || agreesWith(other) ||
        !SIM_NAO("A outra parte da transferência, no depósito " + other.CODTDEMOV +
                     ", ficaria com outra data ou quantidade.",
                 "S_Altera também a outra parte ?"))
        return {};
    TmanESTOQMOV following = other;
    following.QTDEMOV = altered.QTDEMOV;
    following.DATCONTMOV = altered.DATCONTMOV;
    following.DATAEMIMOV = altered.DATAEMIMOV;
    return following;
}

bool alterMovement(TmanESTOQMOV& movement, const TmanESTOQMOV& loaded) {
    if (!ESTOQMOV_MANUT_KMENS(movement, &loaded)) return false;
    const std::optional<TmanESTOQMOV> other = counterpartOf(loaded),
                                      following = other ? followingSide(*other, movement, loaded) : other;
    if (following && !following->isEntry() && !acceptsBalanceAfter(*following, &*other)) return false;
    std::vector<TmanCONTACOM> payables;
    if (!followDay(movement, loaded.DATCONTMOV, payables)) return false;
    const auto alterOther = [&] {
        return !following ||
               (lockUnchanged(*following, &*other) && ESTOQMOV_ATUALIZA_MOVIMENTACAO(*following));
    };
    const bool isDone = ESTOQMOV_PREPARA_GRAVACAO(movement.DATCONTMOV) && shownUnless(changeStock([&] {
                            return lockUnchanged(movement, &loaded) && alterOther() &&
                                   std::ranges::all_of(payables, &TmanCONTACOM::CONTACOM_ATUALIZA1PARTE) &&
                                   ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement);
                        }));
    if (isDone) tellOfInstalments(movement, loaded);
    return isDone;
}

static TmanESTOQMOV sideOf(TmanESTOQMOV transfer, const QString& kind) {
    const QString document = transfer.NUMNOTAMOV.trimmed();
    transfer.NUMNOTAMOV = document.isEmpty() ? document : document + "-" + kind;
    transfer.TIPONFMOV = kind;
    transfer.ORIGEMMOV = transfer.isEntry() ? KORIGEM_ENTRADA_TRANSFERENCIA : KORIGEM_SAIDA_TRANSFERENCIA;
    transfer.ORIGDOMOV = "T";
    transfer.VALUNIMOV = transfer.CUSUNITMOV;
    transfer.ISBAIXAosCOMPONENTES = false;
    if (transfer.isEntry()) std::swap(transfer.CODTDEMOV, transfer.SGCODTDEMV);
    return transfer;
}

bool GERA_MOVIMENTACAOdeTRANSFERENCIA(const TmanESTOQMOV& transfer) {
    REGISTRA("GERA_MOVIMENTACAOdeTRANSFERENCIA");
    TmanESTOQMOV entry = sideOf(transfer, "E"), exit = sideOf(transfer, "S");
    if (!ESTOQMOV_MANUT_KMENS(entry) || !ESTOQMOV_MANUT_KMENS(exit) ||
        !ESTOQMOV_PREPARA_GRAVACAO(transfer.DATCONTMOV))
        return false;
    return shownUnless(changeStock([&] {
        if (!lockUnchanged(entry) || !lockUnchanged(exit)) return false;
        // First, or goods that were galvanised outside would weigh in their own average.
        if (ESTOQMAT.seek({exit.CODMATMOV})) exit.CUSUNITMOV = APURACAOdoCUSTO_UNITARIO();
        return ESTOQMOV_ATUALIZA_MOVIMENTACAO(exit) && ESTOQMOV_ATUALIZA_MOVIMENTACAO(entry);
    }));
}

double costOfComponents(const QString& product) {
    const Position place(products);
    double sum = 0;
    for (const auto& [code, quantity] : ESTOQEXP_LEITEM(product)) {
        QString doubt;
        if (!ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(code, msgSEM_MENSAGEM))
            doubt = "COMPONENTE INEXISTENTE OU INATIVO NO CADASTRO DE PRODUTOS: ";
        else if (const double last = lastEntryCost(), ofTable = products.number("CUSTABMAT"); last == 0)
            doubt = "COMPONENTE COM ÚLTIMO CUSTO IGUAL A ZERO: ";
        else
            sum += (ofTable != 0 ? ofTable : last) * quantity;
        if (!doubt.isEmpty() && !SIM_NAO(doubt + code, "S_Continua o cálculo do Valor unitário ?")) return 0;
    }
    return FLOAT_ROUND(sum, 6);
}
