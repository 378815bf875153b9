#include "fiscal_books/accounting/registers/events.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "fiscal_books/accounting/registers/event_record.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/reports/text_report.h"
#include "framework/state/other_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

using TznOBRVCL::ISSTREMPTY;

static Table& events = DMCTGERAL.TBCONTBTEC;
static Table& details = DMCTGERAL.TBCONTBDET;

EventLines CONTBDET_LEITEM(const QString& event) {
    EventLines lines;
    const QString code = withoutTrailingBlanks(event);
    for (bool found = details.seek(code); found && details.text("CODEVEDET") == code;
         found = details.next()) {
        lines[ITC_TRTBEVENTOS(details.text("CODIMPDET"))] = {.EVE_CTBDEBDET = details.text("CTBDEBDET"),
                                                             .EVE_CTBCREDET = details.text("CTBCREDET"),
                                                             .EVE_CENDEBDET = details.text("CENDEBDET"),
                                                             .EVE_CENCREDET = details.text("CENCREDET"),
                                                             .EVE_ISCONFDET = details.text("CONFDET") == "S",
                                                             .EVE_HISPADDET = details.text("HISPADDET"),
                                                             .EVE_FLAGALT = fmSEMALTERACAO};
    }
    return lines;
}

void TmanCONTBTEC::PREPVAR(TfmINCALT mode) {
    RegisterRecord::PREPVAR(mode);
    KTBDETEVENTOS = m_loadedLines = mode == fmINCLUSAO ? EventLines() : CONTBDET_LEITEM(CODEVETEC);
}

QString TmanCONTBTEC::LINHA_KMENS(const TKTBDETEVENTOS& line) {
    if (!HISTORICO_CONSISTE_TEXTO(line.EVE_HISPADDET)) return KMENS_GERAL;
    if (!line.EVE_ISCONFDET && TznOBRVCL::ISSTRSPACE(line.EVE_HISPADDET))
        return "HISTÓRICO PADRÃO É OBRIGATÓRIO PARA NÃO CONFIRMAR O LANÇAMENTO.";
    if (!ISSTREMPTY(line.EVE_CTBDEBDET) && line.EVE_CTBDEBDET == line.EVE_CTBCREDET)
        return "CONTA CONTÁBIL DE DÉBITO NÃO PODE SER IGUAL A CONTA DE CRÉDITO.";
    return {};
}

bool TmanCONTBTEC::check(TfmINCALT) {
    if (hasUnconfirmedLines)
        return refuse(NOMETEC, "O LANÇAMENTO CONTÁBIL DO EVENTO PRECISA TER SEUS DADOS CONFIRMADOS.");
    if (std::ranges::none_of(KTBDETEVENTOS, &TKTBDETEVENTOS::isInUse))
        return refuse(NOMETEC, "NENHUM LANÇAMENTO CONTÁBIL FOI INFORMADO PARA ESTE EVENTO.");
    const auto hasSide = [this](QString TKTBDETEVENTOS::*account, const QString& side) {
        const auto hasAccount = [&](const TKTBDETEVENTOS& line) {
            return line.isInUse() && (line.EVE_ISCONFDET || !ISSTREMPTY(line.*account));
        };
        return std::ranges::any_of(KTBDETEVENTOS, hasAccount) ||
               refuse(
                   NOMETEC,
                   QString(
                       "NÃO FOI INFORMADA NENHUMA CONTA DE %1 PARA ESTE EVENTO. PRECISA TER PELO MENOS UMA CONTA DE %1 OU SOLICITAR CONFIRMAÇÃO NA DIGITAÇÃO.")
                       .arg(side));
    };
    return hasSide(&TKTBDETEVENTOS::EVE_CTBDEBDET, "DÉBITO") &&
           hasSide(&TKTBDETEVENTOS::EVE_CTBCREDET, "CRÉDITO");
}

// Another station may have changed the accounts of a line whose history the user has changed, or the other way
// round. What must agree with each other is written together.
static bool writeLine(const QString& event, const char* kind, const TKTBDETEVENTOS& line,
                      const TKTBDETEVENTOS& loaded) {
    if (line.EVE_FLAGALT == fmEXCLUSAO) return !details.seek(event, kind) || removeRecord(details);
    if (line.EVE_FLAGALT != fmALTERACAO) return true;
    const bool isStored = details.seek(event, kind), isLoaded = isStored && loaded.isInUse();
    if (!editStamped(details, isStored)) return false;
    details.set("CODEVEDET", event);
    details.set("CODIMPDET", kind);
    if (!isLoaded || line.accounts() != loaded.accounts()) {
        details.set("CTBDEBDET", line.EVE_CTBDEBDET);
        details.set("CTBCREDET", line.EVE_CTBCREDET);
        details.set("CENDEBDET", line.EVE_CENDEBDET);
        details.set("CENCREDET", line.EVE_CENCREDET);
    }
    if (!isLoaded || line.history() != loaded.history()) {
        details.set("HISPADDET", line.EVE_HISPADDET);
        details.set("CONFDET", BOLtoSTR(line.EVE_ISCONFDET));
    }
    details.post();
    return true;
}

bool TmanCONTBTEC::writeRelated(TfmINCALT) {
    if (hasComeBack())
        for (TKTBDETEVENTOS& line : KTBDETEVENTOS)
            if (line.isInUse()) line.EVE_FLAGALT = fmALTERACAO;
    for (size_t kind = 0; kind < KTBEVENTOS.size(); ++kind)
        if (!writeLine(CODEVETEC, KTBEVENTOS[kind].INF_CODLACTODET, KTBDETEVENTOS[kind], m_loadedLines[kind]))
            return false;
    return true;
}

static bool deleteLines() {
    while (details.seek(events.text("CODEVETEC")))
        if (!removeRecord(details)) return false;
    return true;
}

// Listing

static void printStandardHistories(TznPRINT& print, int column, const QString& codes) {
    QStringList texts = HISTORICO_PREPARA_STRINGtoMATRIZ(codes);
    for (QString& text : texts)
        if (VERIFICAseCAMPONUMERICO(text)) text = "CÓDIGO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO";
    if (texts == QStringList{codes}) return;  // free text that begins with a digit
    for (const QString& text : texts)
        print.LINHA(1).COLUNA(qMin(column, print.QTDCOLUNAS - int(text.size())), text);
}

static void printEvent(TznPRINT& print) {
    constexpr int KCOLUNAdoHISTORICO = 84;
    print.LINHA(2)
        .COLUNA(0, events.text("CODEVETEC"), 10)
        .COLUNA(1, events.text("NOMETEC"), 40)
        .COLUNA(1, events.text("DESCRTEC"), 78);
    const EventLines lines = CONTBDET_LEITEM(events.text("CODEVETEC"));
    for (size_t kind = 0; kind < lines.size(); ++kind) {
        const TKTBDETEVENTOS& line = lines[kind];
        if (!line.isInUse()) continue;
        print.LINHA(1)
            .COLUNA(1, KTBEVENTOS[kind].INF_NOMEIMP, 30)
            .COLUNA(1, line.EVE_CTBDEBDET, 20)
            .COLUNA(1, line.EVE_CENDEBDET, 4)
            .COLUNA(1, line.EVE_CTBCREDET, 20)
            .COLUNA(1, line.EVE_CENCREDET, 4)
            .COLUNA(1, line.EVE_HISPADDET, 40)
            .COLUNA(1, line.EVE_ISCONFDET ? "Sim" : "Não");
        if (!line.EVE_HISPADDET.isEmpty() && line.EVE_HISPADDET[0].isDigit())
            printStandardHistories(print, KCOLUNAdoHISTORICO, line.EVE_HISPADDET);
    }
}

const Register CONTBTEC{
    .table = events,
    .nameColumn = "NOMETEC",
    .notInformed = "CÓDIGO DO EVENTO CONTÁBIL NÃO FOI INFORMADO.",
    .notFound = "EVENTO CONTÁBIL INFORMADO INEXISTENTE NA TABELA EVENTOS CONTÁBEIS: %1",
    .alreadyExists = "INCLUSÃO DE EVENTO JÁ EXISTENTE NA TABELA DE EVENTOS CONTÁBEIS.",
    .right = 103,
    .form = openEventForm,
    .columns = {{"Código", "CODEVETEC", 100}, {"Nome do Evento", "NOMETEC", 350}},
    .criteria = {{"Código do Evento", "CODEVETEC"},
                 {"Descrição do Evento", "DESCRTEC"},
                 {"Nome do Evento", "NOMETEC"}},
    .relatedTables = {&details, &DMCTGERAL.TBCONTBHIS, &DMCTGERAL.TBCONTBCEN, &DMCTGERAL.TBCONTBPLA},
    .usedBy =
        {{DMLIVROS.TBLIVROFIS,
          {"CODEVEFIS"},
          "EVENTO CONTÁBIL SOLICITADO ESTA SENDO UTILIZADO PELA TABELA DE CODIFICAÇÃO FISCAL. NÃO PODE EXCLUIR."},
         {DMLIVROS.TBLIVROsmu,
          {"CODEVETEC"},
          "EVENTO CONTÁBIL SOLICITADO ESTA SENDO UTILIZADO PELA TABELA DE SERVIÇOS MUNICIPAIS. NÃO PODE EXCLUIR."}},
    .deletionQuestion = "Confirma EXCLUSÃO do Evento Contábil ? ",
    .deletionLog = "Evento contábil: {CODEVETEC}",
    .deleteRelated = deleteLines,
    .listing =
        {.title = "TABELA DE EVENTOS CONTÁBEIS",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os eventos",
                         "contábeis informados até o momento ao sistema, contendo as",
                         "informações de código, nome, descrição, etc...",
                         "   A emissão será sempre ordenada pelo código do evento, para",
                         "facilitar a consulta e conferência dos mesmos. "},
         .headings =
             {"Evento     Nome                                     Descrição",
              " Lançamento                     Conta Débito / C.C.       Conta Crédito / C.C.      Histórico                            Confirma?",
              " ----------                     -------------------       ----------------------    ---------                            ---------"},
         .record = printEvent,
         .total = "Total de Eventos listados: "},
};

void CONTBTEC_MANUT(QLineEdit* field) {
    if (TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL)) CONTBTEC.MANUT(field);
}

void CONTBTEC_LISTA() {
    if (TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL)) CONTBTEC.LISTA();
}

QString CONTBTEC_PESQNOME(const QString& code, TsdaGERAL output) {
    if (!CONTABILIDADEehLOCAL()) return code;
    const OpenTables opened(events);
    return opened ? CONTBTEC.PESQNOME(code, output) : code;
}

QString ownEventOf(const QString& event) {
    if (ISSTREMPTY(event) || !CONTABILIDADEehLOCAL()) return event;
    const QuietlyOpenTables opened({&events});
    return !opened || cursorByKey(events)->seek(event) ? event : QString();
}
