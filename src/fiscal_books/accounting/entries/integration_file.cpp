#include "fiscal_books/accounting/entries/integration_file.h"

#include "company/password_prompt.h"
#include "fiscal_books/accounting/entries/entry_store.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "framework/codes/dates.h"
#include "framework/reports/text_report.h"
#include "framework/state/hooks.h"
#include "framework/state/other_modules.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/ranges.h"

static Table& entries = DMCTGERAL.TBCONTBINT;

// Listing

static const char* const kAmount = "@E 999,999,999.99";

static Printout listing() {
    return {
        .title = "LISTAGEM DO ARQUIVO DA INTEGRAÇÃO CONTÁBIL",
        .width = 130,
        .explanation = {"   Esta função irá emitir uma listagem com os  lançamentos  gerados",
                        "pelos vários módulos do Sistema Administrativo e que ainda não foram",
                        "utilizados pelo sistema Contábil para atualização do Plano de contas.",
                        "   Para a utilização desses lançamentos, deverá ser acionada a",
                        "função de ATUALIZACAO DE SALDOS, no módulo de Lotes, no Contábil.",
                        "   Total de Lançamentos contábeis: " + QString::number(entries.count()),
                        "   " + MONTA_TEXTO("Primeiro/Último mês atualizado", prCTB_PRIMEIROmesATUALIZADO(),
                                            prCTB_ULTIMOmesATUALIZADO()),
                        "   Mês em Lançamento: " + prCTB_MESemLANCAMENTO()},
        .headings = {
            "Lote Linha    Data    Conta Débito/Centr custo  Conta Crédito/Cent.custo       Valor(R$)  Histórico",
            "---- -----    ----    ------------------------  ------------------------       ---------  ---------"}};
}

static void printEntry(TznPRINT& print, const QDate& firstDay, const QDate& lastDay) {
    constexpr int KCOLUNAdoHISTORICO = 90, KCOLUNAdoAVISO = 19;
    const auto account = [](const char* column) {
        return entries.isEmpty(column) ? "-----" : entries.text(column);
    };
    const QString key = entries.rawText("CHAVELAN");
    const QDate date = TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, entries.text("DATALAN"));
    const QStringList history = CONTBH00_LEITEM(cadCONTBINT, entries);
    print.LINHA(1)
        .COLUNA(0, key.left(4))
        .COLUNA(1, key.right(3))
        .COLUNA(2, date)
        .COLUNA(2, account("CONTAD"), 20)
        .COLUNA(0, entries.text("CODCENDEB"), 4)
        .COLUNA(2, account("CONTAC"), 20)
        .COLUNA(0, entries.text("CODCENCRE"), 4)
        .COLUNA(2, entries.number("VALORLAN"), kAmount)
        .COLUNA(2, history.first(), KTAMANHOdoHISTORICO);
    for (const QString& line : history.mid(1)) print.LINHA(1).COLUNA(KCOLUNAdoHISTORICO, line);
    if (date < firstDay || date > lastDay)
        print.LINHA(1).COLUNA(KCOLUNAdoAVISO, "DATA DO LANÇAMENTO FORA DO PERÍODO EM PROCESSAMENTO");
    if (entries.text("TIPLANCON") == "N")
        print.LINHA(1).COLUNA(KCOLUNAdoAVISO, "LANÇAMENTO SEM A CLASSIFICAÇÃO CONTÁBIL");
}

void CONTBINT_LISTA() {
    REGISTRA("=1=>CONTBINT_LISTA");
    const OpenTables opened(entries, {&DMCTGERAL.TBCONTBH00});
    if (!opened || VERIFICAseARQUIVOestaVAZIO(entries, "NÃO EXISTEM DADOS NO ARQUIVO PARA A LISTAGEM."))
        return;
    CONTABIL_PREPARA_PERIODOemPROCESSAMENTO();
    TznPRINT print;
    print.run(listing(), [&] {
        const QDate firstDay = firstDayOf(prCTB_PRIMEIROmesATUALIZADO());
        const QDate lastDay = firstDay.addYears(1).addDays(-1);
        print.IMPINICIALIZA(int(entries.recordCount()),
                            "Aguarde. Imprimindo a Listagem do arquivo da Integração Contábil...");
        print.TITESQ_MONTA_GERAL("Período em processamento", firstDay, lastDay);

        double debits = 0, credits = 0;
        for (bool found = entries.first(); found && !print.INTERROMPE_EMISSAO(); found = entries.next()) {
            printEntry(print, firstDay, lastDay);
            const QString sides = entries.text("TIPLANCON");
            if (sides == "D" || sides == "2") debits = FLOAT_ROUND(debits + entries.number("VALORLAN"), 2);
            if (sides == "C" || sides == "2") credits = FLOAT_ROUND(credits + entries.number("VALORLAN"), 2);
            ++print.KREGLISTADOS;
        }
        print.LINHA(2)
            .COLUNA(0, QString("No. de Lançtos: %1").arg(print.KREGLISTADOS, 4))
            .COLUNA(5, "Total de Débitos: " + TRANSF(debits, kAmount))
            .COLUNA(5, "Total de Créditos: " + TRANSF(credits, kAmount))
            .COLUNA(6, "Diferença: " + TRANSF(FLOAT_ROUND(debits - credits, 2), kAmount));
        return true;
    });
}

// Clearing

static bool wantsClearing() {
    const bool isCommon = hooks.foldersOfSharers(entries)("EMPREINS").size() > 1;
    return SIM_NAO(
        "   O Arquivo da Integração já contém lançamentos que ainda não foram\r\n"
        "considerados para atualização do Sistema Contábil. Se desejar eliminar\r\n"
        "esses lançamentos responda afirmativamente a pergunta.\r\n"
        "   Uma vez efetuada a limpeza não será mais possível recuperar os\r\n"
        "lançamentos que la existiam. Portanto certifique-se de que os\r\n"
        "mesmos não serão mais necessarios.\r\n"
        "Total de Lançamentos no arquivo: " +
            QString::number(entries.count()) +
            (isCommon
                 ? "\r\nATENÇÃO: OUTRAS EMPRESAS TÊM A MESMA CONTABILIDADE. OS LANÇAMENTOS DELAS TAMBÉM SERÃO ELIMINADOS."
                 : ""),
        "N_Confirma LIMPEZA do Arquivo da Integração Contábil ?");
}

// By key and day. Those of notes that are posted again are written in their places; others may be of notes of
// earlier days, which were booked late.
static QSet<QString> entriesInLog() {
    QSet<QString> known;
    const auto logged = DMCTGERAL.TBCONTBLOG.newCursor();
    for (bool found = logged->first(); found; found = logged->next())
        known << logged->text("CHAGERLAN") + logged->date("DATLANINT").toString("yyMMdd");
    return known;
}

// What other stations add while the user makes up his mind was not part of the question, and stays.
static bool removeUpTo(quint32 lastRecord, const std::function<bool()>& isMeant) {
    TznBARRA bar;
    bar.INICIALIZA(int(lastRecord), "Aguarde. Excluindo os lançamentos de integração...");
    for (bool found = entries.first(); found && entries.recordNumber() <= lastRecord;
         found = entries.next()) {
        bar.SO_CONTA();
        if (isMeant() && !CONTBH00_EXCLUI_LACTO(entries)) return false;
    }
    return true;
}

bool ITC_LIMPAINTEGRACAO(ToriORIGEMdaCHAMADA origin, const QDate& firstDay, const QDate& lastDay) {
    REGISTRA("=1=>ITC_LIMPAINTEGRACAO - " + OBR_TRoriORIGEMdaCHAMADA(origin));
    if (!TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL)) return false;
    const bool isFromMenu = origin == oriMENU_PRINCIPAL;
    {
        const OpenTables opened(Tables{&entries, &DMCTGERAL.TBCONTBH00} +
                                (isFromMenu ? Tables() : Tables{&DMCTGERAL.TBCONTBLOG}));
        if (!opened) return false;
        if (VERIFICAseARQUIVOestaVAZIO(entries,
                                       isFromMenu ? "ARQUIVO DA INTEGRAÇÃO CONTÁBIL JÁ ESTÁ VAZIO." : ""))
            return true;
        const quint32 lastRecord = entries.recordCount();
        if (!wantsClearing()) return true;
        const QSet<QString> known = isFromMenu ? QSet<QString>() : entriesInLog();
        const auto isMeant = [&] {
            return isFromMenu || (canBeGeneratedAgain(entries, firstDay, lastDay) &&
                                  !known.contains(entries.text("CHAVELAN") + entries.text("DATALAN")));
        };
        if (!SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO) || !removeUpTo(lastRecord, isMeant))
            return false;
    }
    for (const int emptied : {entries.number(), DMCTGERAL.TBCONTBH00.number()})
        TBZNTABELAS(emptied).ISTEVEEXCLUSAO = true;
    REORGANIZACAOdeARQUIVOS_MARCADOS();
    if (isFromMenu) TznOBRVCL::MENSAGEM("Limpeza concluída com sucesso.", somSUCESSO);
    return true;
}
