#include "framework/reports/text_report.h"

#include <QTime>

#include "framework/codes/currency_quotation.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/output_choice_form.h"
#include "framework/reports/report_totals.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/ui/printer_check.h"

using namespace TznOBRVCL;

static constexpr int KFUNCAO_EMISSAOdeRELATORIOS = 8;
static constexpr int KSEM_PAGINA = 9999;
static constexpr int KLIMITEPAGdeMATRICIAL = 59;
static constexpr int KLINHASnaPAISAGEM = 45;  // what a sheet on its side takes without being pressed together

// Dot-matrix printers have their own way with wide reports; all others print these small enough to fit.
static Pitch pitchFor(int columns, bool isLandscape) {
    if (columns <= 80) return Pitch::Cpi10;
    if (VERIFICAseIMPRESSORAehMATRICIAL())
        return znGERAL.KISIMPRIMECOMPRIMIDO || columns > 132 ? Pitch::Cpi17 : Pitch::Cpi10;
    return isLandscape ? Pitch::Cpi10 : Pitch::Cpi15;
}

static const char* nameOf(TopcdevIMPRES device) {
    return device == opcdevIMPRESSORA ? "Impressora" : device == opcdevARQUIVO ? "Arquivo Texto" : "Video";
}

bool mayPrintReport(const QString& title) {
    if (title == "Relatório de Ocorrência") return true;  // the report of an error, whoever has met it
    GRAVALOG(KFUNCAO_EMISSAOdeRELATORIOS, title);
    return USUACESSO(KFUNCAO_EMISSAOdeRELATORIOS, usumsgSEM_MENSAGEM);
}

TznPRINT::TznPRINT() {
    REGISTRA("TznPRINT.CRIACAO");
    KTITULOdaDIREITA = "Data: " + DTOC(znGERAL.DATADIA);
}

TznPRINT::~TznPRINT() = default;

// The run

bool TznPRINT::run(const Printout& printout, const std::function<bool()>& write) {
    QTDCOLUNAS = printout.width;
    m_explanation += printout.explanation;
    if (m_explanation.isEmpty()) AADD(printout.title);
    const bool isWanted = OPCAOdoUSUARIOparaEMISSAO(printout.title, printout.header);
    m_explanation.clear();
    if (!isWanted) return false;

    m_stopsBefore = TznBARRA::stops();
    m_isBroken = false;
    m_issued.clear();
    const TznADM::QuotedRun quotations;
    IMPINICIALIZA(-1);
    for (const QString& heading : printout.headings) ADDCAB(heading);
    if (!write()) {
        forgetRun();
        return false;
    }

    // Documents without titles are for others: there only the user is told.
    if (const QString names = quotations.namesWithoutValue(); !names.isEmpty()) {
        if (printout.header == opccabecCOM_CABECALHO)
            TEXTO_COM_CRLF(2, COLESQ, names);
        else
            MENSAGEM(names, somERRO);
    }
    if (wasStopped()) tellStop(printout.header);
    if (!ENCERRA_EMISSAO(printout.ending)) return false;
    if (m_issued.isEmpty() || (m_wasOnlySeen && !confirmIssueOfSeenDocument())) return true;
    m_progress.INICIALIZA(int(m_issued.size()), "Aguarde. Registrando os documentos emitidos...");
    for (const auto& mark : std::exchange(m_issued, {})) {
        m_progress.SO_CONTA();
        mark();
    }
    m_progress.ENCERRA();
    return true;
}

void TznPRINT::tellStop(TopccabecCABECALHO header) {
    // Of a series of sheets that were printed one by one each is complete.
    if (m_pagesOfRun > 0 && !m_page) {
        if (!m_failed)
            MENSAGEM("Emissão interrompida pelo usuário.\r\nOs documentos já impressos estão completos.",
                     somERRO);
        return;
    }
    if (header == opccabecSEM_CABECALHO) LINATU = KSEM_PAGINA;  // not on a document for others
    TEXTO_COM_CRLF(2, COLESQ, "*** Emissão interrompida: o relatório está incompleto. ***");
}

bool TznPRINT::OPCAOdoUSUARIOparaEMISSAO(const QString& title, TopccabecCABECALHO header) {
    const auto now = [] { return QTime::currentTime().toString("hh:mm:ss"); };
    REGISTRA("OPCAOdoUSUARIOparaEMISSAO: " + now());
    INICIALIZA_TBCABEC();
    if (title != KTITULOjaDEFINIDO) KTITULO_PRINCIPAL = title;
    KISIMPRIMEcomCABECALHO = header == opccabecCOM_CABECALHO;

    if (!mayPrintReport(KTITULO_PRINCIPAL)) return false;

    if (m_explanation.isEmpty()) {
        KDEVICE_SELECIONADO = KDEVICE_SOLICITADOparaIMPRESSAO == opcdevVIDEO ? opcdevVIDEO : opcdevIMPRESSORA;
        if (KDEVICE_SELECIONADO == opcdevIMPRESSORA && !VERIFICAsePRINTEROK()) return false;
    } else {
        TFRMIMPTESTAIMPRDPRINT form(KTITULO_PRINCIPAL, m_explanation,
                                    KDEVICE_SOLICITADOparaIMPRESSAO == opcdevESCOLHAdoUSUARIO);
        if (form.exec() != QDialog::Accepted) return false;
        KDEVICE_SELECIONADO = form.device();
        m_landscape = form.isLandscape();
    }
    VARIAVELREG(QString("OPCAOdoUSUARIOparaEMISSAO|Impressão solicitada: %1 - %2")
                    .arg(nameOf(KDEVICE_SELECIONADO), now()));
    return true;
}

void TznPRINT::IMPINICIALIZA(int totalOfRecords, const QString& progressTitle) {
    REGISTRA("=1=>IMPINICIALIZA - Registros: " + QString::number(totalOfRecords));
    COLESQ = std::max(COLESQ, 1);
    if (znGERAL.KISMODOTESTE) KDEVICE_SELECIONADO = opcdevVIDEO;
    TitulodoRelatorio = SUBSTITUI_CARACTERES_ESPECIAIS(KTITULO_PRINCIPAL).remove('/').remove('"');
    const bool isDotMatrix = VERIFICAseIMPRESSORAehMATRICIAL();
    // Documents without titles have fixed places for all they say.
    m_pageLines = m_landscape && KISIMPRIMEcomCABECALHO && !isDotMatrix
                      ? std::min(TAMANHOQTELINHAS, KLINHASnaPAISAGEM)
                      : TAMANHOQTELINHAS;
    KLIMITEPAG = isDotMatrix ? std::min(m_pageLines, KLIMITEPAGdeMATRICIAL) : m_pageLines;
    if (totalOfRecords == -1) return m_progress.ENCERRA();
    m_progress.INICIALIZA(totalOfRecords, progressTitle);
}

bool TznPRINT::INTERROMPE_EMISSAO() {
    if (wasStopped()) return true;  // whatever is still to come
    m_progress.SO_CONTA();
    ++TOTCICLOS;
    return m_progress.RECUPERA_FLAGINTERROMPE();
}

// Pages

PageLayout TznPRINT::layout() const {
    const bool isDotMatrix = VERIFICAseIMPRESSORAehMATRICIAL();
    PageLayout layout;
    layout.columns = TAMANHOQTECOLUNAS();
    layout.lines = m_pageLines;
    // A ruled form in normal letters keeps its proportions to the condensed ones, however wide it is.
    layout.pitch = oFONTECHARPADRAO & CellStyle::Normal ? Pitch::Cpi10 : pitchFor(QTDCOLUNAS, m_landscape);
    layout.landscape = m_landscape;
    layout.continuous = isDotMatrix && !KISFOLHAAVULSA;
    layout.accents = !isDotMatrix || znGERAL.KISIMPRIMEcomACENTO || KDEVICE_SELECIONADO != opcdevIMPRESSORA;
    return layout;
}

void TznPRINT::beginPage() {
    if (m_page && KISFOLHAAVULSA) closeDocument();
    if (!m_document) m_document = std::make_unique<PageDocument>(TitulodoRelatorio, layout());
    m_page = &m_document->addPage();
    LINATU = 1;
    ++KTOTALdePAGINAS;
    if (m_pagesOfRun++ == 0) m_wasOnlySeen = false;
    ISJAfezCABECALHO = true;
}

// Nothing is written beside the paper: whoever has not begun a page gets one, and what passes the end of a
// page goes on at the top of the next one.
Page& TznPRINT::page() {
    if (m_page && LINATU <= m_pageLines) return *m_page;
    const int line = m_page ? LINATU - m_pageLines : LINATU;
    beginPage();
    if (line <= m_pageLines) LINATU = line;
    return *m_page;
}

void TznPRINT::FAZ_CABECALHO_TEXTO() {
    beginPage();
    if (KISIMPRIMEcomCABECALHO) writeTitles();
}

void TznPRINT::writeTitles() {
    const bool isSheet = KQUALTITULO == tpdTITULO_FOLHA;
    const QString number = (isSheet ? "Folha: " : "Página: ") + INTtoSTR_ESPACOS(KTOTALdePAGINAS, 4);
    CHARSAY(COLESQ,
            znGERAL.KISNOMEdeFANTASIAnosRELATORIOS ? znGERAL.KNOMEdeFANTASIAdaEMPRESA : znGERAL.KRAZAOSOCIAL);
    CHARSAY(COLESQ + QTDCOLUNAS - (isSheet ? 11 : 12), number);

    const int title = centredColumn(int(KTITULO_PRINCIPAL.size()));
    CHARsemCABEC(1, title, KTITULO_PRINCIPAL);
    CHARsemCABEC(1, title - 1, QString(KTITULO_PRINCIPAL.size() + 2, '-'));

    const int right = COLESQ + QTDCOLUNAS - int(KTITULOdaDIREITA.size());
    const QStringList left = STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(KTITULOdaESQUERDA, " - ", right - 2);
    CHARsemCABEC(1, COLESQ, left.value(0));
    CHARSAY(right, KTITULOdaDIREITA);
    for (const QString& piece : left.mid(1)) CHARsemCABEC(1, COLESQ + 5, piece);
    ++LINATU;
}

void TznPRINT::writeHeadings() {
    ++LINATU;
    for (const QString& line : KTBCABEC) {
        CHARSAY(COLESQ, line);
        ++LINATU;
    }
}

bool TznPRINT::INCLINHAcomCABEC(int lines) {
    if (lines == -2) {
        if (std::exchange(m_skipsFirstLine, false)) return true;
        lines = 1;
    }
    LINATU += lines;
    if (LINATU <= KLIMITEPAG) return false;

    FAZ_CABECALHO_TEXTO();
    // A text file has titles and headings once, so that its lines are one list.
    const bool isText = KDEVICE_SELECIONADO == opcdevARQUIVO;
    if (isText && !KISIMPRIMEcomCABECALHO) return false;
    writeHeadings();
    if (isText) KISIMPRIMEcomCABECALHO = false;
    if (lines > 1) ++LINATU;
    return true;
}

void TznPRINT::MANTEM_JUNTAS(qsizetype lines) {
    if (LINATU + lines > KLIMITEPAG && KDEVICE_SELECIONADO != opcdevARQUIVO) LINATU = KSEM_PAGINA;
}

void TznPRINT::IMPRIME_TBCABEC() {
    if (KTBCABEC.isEmpty()) return;
    if (LINATU + KTBCABEC.size() + 3 > KLIMITEPAG) {
        LINATU = KSEM_PAGINA;  // the next line begins a page, which has them
        return;
    }
    ++LINATU;
    for (const QString& line : KTBCABEC) CHARsemCABEC(1, COLESQ, line);
}

// Writing

TznPRINT& TznPRINT::LINHA(int lines) {
    INCLINHAcomCABEC(lines);
    COLATU = COLESQ;
    m_pushedOn = 0;
    return *this;
}

TznPRINT& TznPRINT::COLUNA(int gap, const QString& text, int width, CellStyles styles) {
    return write(COLATU + gap, width ? text.leftJustified(width, ' ', true) : text, styles);
}

TznPRINT& TznPRINT::COLUNA(int gap, double value, const char* picture, CellStyles styles) {
    return COLUNA_NUMERO(gap, lettersInColumn(value, picture), AmountColumn{gap, picture}.width(), styles);
}

TznPRINT& TznPRINT::COLUNA_NUMERO(int gap, std::string_view number, int width, CellStyles styles) {
    const int blanks = int(std::min(number.find_first_not_of(' '), number.size()));
    // One blank stays between the two.
    const int spared = std::clamp(blanks - (gap == 0), 0, m_pushedOn);
    m_pushedOn += std::max(int(number.size()) - width, 0) - spared;
    number.remove_prefix(size_t(spared));
    const int column = std::max(COLATU + gap, 1);
    page().writeAscii(LINATU, column, number, styles ? styles : oFONTECHARPADRAO);
    COLATU = column + int(number.size());
    return *this;
}

TznPRINT& TznPRINT::COLUNA(int gap, const QDate& date, CellStyles styles) {
    return write(COLATU + gap, DTOC(date), styles);
}

TznPRINT& TznPRINT::CHARSAY(int column, const QString& text, CellStyles styles) {
    m_pushedOn = 0;
    return write(column, text, styles);
}

TznPRINT& TznPRINT::write(int column, const QString& text, CellStyles styles) {
    column = std::max(column, 1);
    Page& current = page();
    current.write(LINATU, column, text, styles ? styles : oFONTECHARPADRAO);
    COLATU = column + int(text.size());
    return *this;
}

TznPRINT& TznPRINT::CHARcomCABEC(int lines, int column, const QString& text, CellStyles styles) {
    INCLINHAcomCABEC(lines);
    return CHARSAY(column, text, styles);
}

TznPRINT& TznPRINT::CHARsemCABEC(int lines, int column, const QString& text, CellStyles styles) {
    INCLINHAsemCABEC(lines);
    return CHARSAY(column, text, styles);
}
