#include "documents/drawn_document.h"

#include <QTime>

#include "framework/codes/company_logo.h"
#include "framework/reports/output_choice_form.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "platform/files/file_operations.h"
#include "platform/pages/output_progress.h"
#include "platform/pages/preview_window.h"

using namespace TznOBRVCL;

static constexpr int KFUNCAO_EMISSAOdeRELATORIOS = 8;
static constexpr double kFineLine = 0.2;  // millimetres

TznRAVEREPORT::TznRAVEREPORT() {
    KTITULOdaDIREITA = "Data: " + DTOC(znGERAL.DATADIA);
}

TznRAVEREPORT::~TznRAVEREPORT() = default;

// The run

bool TznRAVEREPORT::RV_OPCAOdoUSUARIOparaEMISSAO(TrvNOMEdaFONTE font, const QString& title,
                                                 TopccabecCABECALHO header) {
    const auto now = [] { return QTime::currentTime().toString("hh:mm:ss"); };
    REGISTRA("RV_OPCAOdoUSUARIOparaEMISSAO: " + now());
    INICIALIZA_TBCABEC();
    if (title != KTITULOjaDEFINIDO) KTITULO_PRINCIPAL = title;
    KISIMPRIMEcomCABECALHO = header == opccabecCOM_CABECALHO;
    KNOMEdaFONTEPADRAO = font;
    // The first one shows a refusal, the second one logs the title.
    if (!USUACESSO(KFUNCAO_EMISSAOdeRELATORIOS) || !mayPrintReport(KTITULO_PRINCIPAL)) return false;

    KDEVICE_SELECIONADO = opcdevVIDEO;
    if (!m_explanation.isEmpty()) {
        TFRMIMPTESTAIMPRAVE form(KTITULO_PRINCIPAL, m_explanation, ISTEMRQUIVOparaPDF, !KISSEMPRE_RETRATO);
        if (form.exec() != QDialog::Accepted) return false;
        if (!znGERAL.KISMODOTESTE) KDEVICE_SELECIONADO = form.device();
        m_isLandscape = form.isLandscape();
    }
    const char* const device = KDEVICE_SELECIONADO == opcdevIMPRESSORA ? "Impressora"
                               : KDEVICE_SELECIONADO == opcdevARQUIVO  ? "Arquivo PDF"
                                                                       : "Video";
    VARIAVELREG(QString("RV_OPCAOdoUSUARIOparaEMISSAO|Impressão solicitada: %1 - %2").arg(device, now()));
    return true;
}

bool TznRAVEREPORT::Execute() {
    m_document = std::make_unique<PageDocument>(QString(KTITULO_PRINCIPAL).replace('/', '-'),
                                                PageLayout{.landscape = m_isLandscape});
    m_font = {};
    m_pen = {};
    DEFINE_NOMEdaFONTE(KNOMEdaFONTEPADRAO);
    LINATU = KSEM_PAGINA;
    const int stopsBefore = TznBARRA::stops();
    RavePrint();
    oznBARRA.reset();

    const bool hasPages = m_document->pageCount() > 0;
    if (hasPages && TznBARRA::stops() != stopsBefore)
        MENSAGEM("Emissão interrompida pelo usuário.\r\nSerão emitidos somente os documentos já preparados.",
                 somERRO);
    return m_isDelivered = hasPages && deliver();
}

bool TznRAVEREPORT::deliver() {
    bool isOut = true, wasOnlySeen = false;
    if (KDEVICE_SELECIONADO == opcdevIMPRESSORA)
        isOut = sendToPrinter(*m_document);
    else if (KDEVICE_SELECIONADO == opcdevARQUIVO)
        isOut = writeFile();
    else
        wasOnlySeen = !showPreview(*m_document, {.caption = KTITULO_PRINCIPAL, .fileName = KNOMEdoDOCUMENTO});
    const auto issued = std::exchange(m_issued, {});
    if (isOut && !issued.isEmpty() && (!wasOnlySeen || confirmIssueOfSeenDocument()))
        for (const auto& mark : issued) mark();
    return isOut;
}

bool TznRAVEREPORT::writeFile() {
    const std::optional<QString> file =
        KNOMEdoARQUIVOparaPDF.isEmpty()
            ? dialogs::saveFile(
                  KTITULO_PRINCIPAL,
                  "C:\\TESTE\\" + (KNOMEdoDOCUMENTO.isEmpty() ? "RelatorioZuno" : KNOMEdoDOCUMENTO) + ".PDF",
                  {"Arquivo PDF (*.pdf)"})
            : KNOMEdoARQUIVOparaPDF + ".PDF";
    if (!file) return false;
    files::makeFolder(file->section('\\', 0, -2));
    const OutputResult result = writePdfWithProgress(*m_document, *file);
    if (result != OutputResult::Failed) return result == OutputResult::Done;
    return APRESENTA_KMENS("NÃO CONSEGUIU GRAVAR O ARQUIVO PDF SOLICITADO.\r\nArquivo: " + *file);
}

void TznRAVEREPORT::ENCERRA_EMISSAO(TkrMENS kind) {
    REGISTRA("ENCERRA_EMISSAO");
    oznBARRA.reset();
    if (kind == krREGISTRO_DISPONIVEL && !ISJAfezCABECALHO)
        MENSAGEM("NENHUM REGISTRO DISPONÍVEL PARA LISTAGEM.", somSUCESSO, "Final da emissão");
    if (kind == krPARA_CONTINUAR && m_isDelivered && KDEVICE_SELECIONADO != opcdevVIDEO)
        MENSAGEM("Emissão do Relatório já concluída.", somSUCESSO, "Final da emissão");
}

void TznRAVEREPORT::IMPINICIALIZA(int totalOfRecords, const QString& progressTitle) {
    REGISTRA("IMPINICIALIZA - Registros: " + QString::number(totalOfRecords));
    if (totalOfRecords != -1) oznBARRA.emplace().INICIALIZA(totalOfRecords, progressTitle);
}

bool TznRAVEREPORT::INTERROMPE_EMISSAO() {
    ++TOTCICLOS;
    if (!oznBARRA) return false;
    oznBARRA->SO_CONTA();
    return oznBARRA->RECUPERA_FLAGINTERROMPE();
}

// Pages

Page& TznRAVEREPORT::page() {
    ISJAfezCABECALHO = true;
    return m_document->pageCount() ? m_document->page(m_document->pageCount() - 1) : m_document->addPage();
}

// Documents have fixed places down to the foot of an upright sheet; on one that lies on its side they are
// drawn smaller, so that nothing is lost.
QRectF TznRAVEREPORT::placed(const QRectF& area) const {
    const double scale = m_isLandscape ? 210.0 / 297 : 1;
    return {area.topLeft() * scale, area.size() * scale};
}

void TznRAVEREPORT::FAZCABECALHO() {
    m_document->addPage();
    LINATU = 5;
    ++KTOTALdePAGINAS;
    ISJAfezCABECALHO = true;
    if (KISIMPRIMEcomCABECALHO) writeTitles();
}

void TznRAVEREPORT::writeTitles() {
    const QString counter = KQUALTITULO == tpdTITULO_FOLHA ? "Folha: " : "Página: ";
    IMPCON(COLESQ, 5, znGERAL.KRAZAOSOCIAL);
    IMPCON(rvQTDCOLUNAS, 5, counter + INTtoSTR_ESPACOS(KTOTALdePAGINAS, 4), ladoDIREITO);
    IMPCON(rvQTDCOLUNAS / 2, 9, KTITULO_PRINCIPAL, ladoCENTRALIZA);
    IMPCON(rvQTDCOLUNAS / 2, 13, QString(KTITULO_PRINCIPAL.size() + 2, '-'), ladoCENTRALIZA);

    const double room = rvQTDCOLUNAS - widthOf(KTITULOdaDIREITA) - 2 - COLESQ;
    QString left = KTITULOdaESQUERDA;
    while (!left.isEmpty() && widthOf(left) > room)
        left.truncate(left.contains(" - ") ? left.lastIndexOf(" - ") : left.size() - 1);
    IMPCON(COLESQ, 17, left);
    IMPCON(rvQTDCOLUNAS, 17, KTITULOdaDIREITA, ladoDIREITO);
    LINATU = 21;
    if (left.size() == KTITULOdaESQUERDA.size()) return;
    IMPCON(COLESQ + 2, LINATU, KTITULOdaESQUERDA.mid(left.size()));
    INCLINHAsemCABEC(1);
}

bool TznRAVEREPORT::INCLINHAcomCABEC(int lines) {
    if (lines == -2) {
        if (std::exchange(KISAVANCAumaLINHA, false)) return true;
        lines = 1;
    }
    INCLINHAsemCABEC(lines);
    if (LINATU <= LIMITEPAG) return false;

    FAZCABECALHO();
    if (KTBCABEC.isEmpty()) return true;
    EMITE_TB_SEM_AJUSTE(1, COLESQ, KTBCABEC);
    INCLINHAsemCABEC(lines > 1 ? 2 : 1);
    return true;
}

// Texts

void TznRAVEREPORT::DEFINE_NOMEdaFONTE(TrvNOMEdaFONTE name) {
    m_font.family = name == rvCourierNew ? PageFont::Family::Mono : PageFont::Family::Sans;
}

PageFont TznRAVEREPORT::font(TrvFONTE style) const {
    PageFont styled = m_font;
    styled.bold = style == NEGRITOrv;
    return styled;
}

double TznRAVEREPORT::widthOf(const QString& text, TrvFONTE style) const {
    return textWidth(text, font(style));
}

QStringList TznRAVEREPORT::QUEBRA_TEXTOemLINHAS(const QString& text, TrvFONTE style, double width) const {
    const QString trimmed = text.trimmed().replace("\r\n", "\n").replace('\r', '\n');
    return trimmed.isEmpty() ? QStringList() : wrapText(trimmed, font(style), width);
}

void TznRAVEREPORT::write(QPointF position, const QString& text, PageFont font, Qt::Alignment alignment,
                          double rotation) {
    const QRectF place = placed({position, QSizeF(0, font.points)});
    font.points = place.height();
    if (!text.isEmpty()) page().text(place.topLeft(), text, font, alignment, rotation);
}

void TznRAVEREPORT::IMPCON(double column, int line, const QString& text, TladoPOSICAO side, TrvFONTE style) {
    if (side == ladoAMBOS_OS_LADOS) return;
    const Qt::Alignment alignment = side == ladoDIREITO      ? Qt::AlignRight
                                    : side == ladoCENTRALIZA ? Qt::AlignHCenter
                                                             : Qt::AlignLeft;
    write({column, double(line)}, text, font(style), alignment);
}

void TznRAVEREPORT::CHARSAY(double column, const QString& text, TrvFONTE style) {
    IMPCON(column, LINATU, text, ladoESQUERDO, style);
    COLATU = column + widthOf(text, style);
}

double TznRAVEREPORT::pointsWithin(double width, const QString& text, TrvFONTE style) const {
    return m_font.points * std::min(1.0, width / std::max(widthOf(text, style), 1.0));
}

void TznRAVEREPORT::IMPCON_AJUSTADO(double width, double column, int line, const QString& text,
                                    TladoPOSICAO side, TrvFONTE style) {
    const double usual = std::exchange(m_font.points, pointsWithin(width, text, style));
    IMPCON(column, line, text, side, style);
    m_font.points = usual;
}

void TznRAVEREPORT::CHARSAY_AJUSTADO(double width, double column, const QString& text, TrvFONTE style) {
    IMPCON_AJUSTADO(width, column, LINATU, text, ladoESQUERDO, style);
    COLATU = column + std::min(width, widthOf(text, style));
}

void TznRAVEREPORT::CHARcomCABEC(int lines, double column, const QString& text, TrvFONTE style) {
    INCLINHAcomCABEC(lines);
    CHARSAY(column, text, style);
}

void TznRAVEREPORT::TEXTO_CENTRALIZADO_SUBLINHADO(int lines, const QString& text) {
    if (lines) INCLINHAcomCABEC(lines);
    for (const QString& line : {text, QString(text.size() + 2, '=')}) {
        IMPCON(rvQTDCOLUNAS / 2, LINATU, line, ladoCENTRALIZA);
        INCLINHAcomCABEC(1);
    }
}

void TznRAVEREPORT::EMITE_TB_SEM_AJUSTE(int lines, double column, const QStringList& texts,
                                        TimptbhistTRATAMENTO which, TrvFONTE style) {
    for (const QString& text : texts.mid(which == imptbhistSEGUNDOemDIANTE ? 1 : 0)) {
        INCLINHAsemCABEC(lines);
        CHARSAY(column, text, style);
        lines = std::max(lines, 1);
    }
}

void TznRAVEREPORT::IMPCOMENTARIO(const QString& watermark) {
    const PageFont pale{
        .points = 25, .family = m_font.family, .bold = true, .underline = true, .colour = {192, 192, 192}};
    write({25, 230}, watermark, pale, Qt::AlignLeft, 45);
}

void TznRAVEREPORT::IMPIMAGEcomJPG(double column, int line) {
    if (TznADM::vtENDERECOdoLOGOdaEMPRESA == "Não Definido") TznADM::NFe_IDENTIFICA_LOGOdaEMPRESA();
    page().picture(placed({column, double(line), 25, 25}), TznADM::vtLOGOdaEMPRESA, Qt::IgnoreAspectRatio);
}

// Boxes

void TznRAVEREPORT::DEFINE_ESPESSURAdaLINHA(int thickness) {
    m_pen.width = kFineLine * thickness;
}

void TznRAVEREPORT::IMPLINE(double column, double lastColumn, int lastLine) {
    const QRectF span = placed({QPointF(column, LINATU), QPointF(lastColumn, lastLine)});
    page().line(span.topLeft(), span.bottomRight(), m_pen);
}

void TznRAVEREPORT::IMPRETANGULO(double left, double right, int lastLine) {
    page().box(placed({QPointF(left, LINATU), QPointF(right, lastLine)}), m_pen);
}

void TznRAVEREPORT::CAIXABOX(double left, int height, double right) {
    LINHAFINALdoBOX = LINATU + height;
    IMPRETANGULO(left, right, LINHAFINALdoBOX);
}

void TznRAVEREPORT::captionedBox(double left, double right, int height, const QString& caption) {
    DEFINE_ESPESSURAdaLINHA(1);
    IMPRETANGULO(left, right, LINATU + height);
    DEFINE_TAMANHOdaFONTE(6);
    IMPCON(left + 1, LINATU + 3, caption);
    DEFINE_TAMANHOdaFONTE(10);
}

void TznRAVEREPORT::IMPBOX(double left, double right, int height, const QString& caption, const QString& text,
                           TladoPOSICAO side) {
    captionedBox(left, right, height, caption);
    const double column = side == ladoDIREITO      ? right + 1
                          : side == ladoCENTRALIZA ? (left + right) / 2
                                                   : left + 1;
    IMPCON_AJUSTADO(right - left - 1, column, LINATU + height - 1, text, side);
}

void TznRAVEREPORT::IMPMEMO(double left, double right, int height, const QString& caption,
                            const QString& text, const QString& fill) {
    captionedBox(left, right, height, caption);
    const double width = right - left - 4;
    const QStringList lines = QUEBRA_TEXTOemLINHAS(text, NORMALrv, width);
    for (int index = 0, line = 6; index == 0 || line < height; ++index, line += KALTURAdaLINHA) {
        QString written = lines.value(index);
        if (index >= lines.size() - 1 && widthOf(fill) > 0)
            written += fill.repeated(int((width - widthOf(written)) / widthOf(fill)));
        IMPCON(left + 2, LINATU + line, written);
    }
}

void TznRAVEREPORT::EMITE_TB_EM_BOX_COM_AJUSTE(const QStringList& texts, const QString& caption) {
    EMITE_LINHASemBOX(PREPARA_LINHASdoBOX(texts, caption), caption);
}

QStringList TznRAVEREPORT::PREPARA_LINHASdoBOX(const QStringList& texts, const QString& caption) const {
    const double width = rvQTDCOLUNAS - widthOf(caption) - std::max(COLESQ + 5, 13.0);
    return QUEBRA_TEXTOemLINHAS(ARRAYtoSTRING(texts, ""), NORMALrv, width);
}

void TznRAVEREPORT::EMITE_LINHASemBOX(const QStringList& lines, const QString& caption) {
    CAIXABOX(COLESQ, KALTURAdaLINHA * (std::max(int(lines.size()), 1) + 1), rvQTDCOLUNAS);
    LINATU += 5;
    CHARSAY(COLESQ + 3, caption);
    COLAUX = COLATU + 1;
    EMITE_TB_SEM_AJUSTE(0, COLAUX, lines);
}

void TznRAVEREPORT::EMITE_BLOCOdeDETALHES(int lastLine, double headingColumn, TrvFONTE style) {
    LINATU += 2;
    LIMITE_PAGINA_DETALHES = lastLine - LINATU - KALTURAdaLINHA < KTOTALLINHASaEMITIR ? LIMITEPAG : lastLine;
    if (KTOTALLINHASaEMITIR > 0) KTOTALLINHASaEMITIR -= LIMITE_PAGINA_DETALHES - LINATU;
    CAIXABOX(COLESQ, LIMITE_PAGINA_DETALHES - LINATU, rvQTDCOLUNAS);
    if (KTOTALdePAGINAS > 1)
        IMPCON(COLESQ + 4, LINATU - 1,
               QString("Página: %1. Continuação da página anterior...").arg(KTOTALdePAGINAS));
    if (!KTBCABEC.isEmpty()) {
        DEFINE_NOMEdaFONTE(rvCourierNew);
        EMITE_TB_SEM_AJUSTE(1, headingColumn, KTBCABEC, imptbhistLISTA_COMPLETA, style);
        DEFINE_NOMEdaFONTE(rvArial);
    }
    INCLINHAsemCABEC(1);
}
