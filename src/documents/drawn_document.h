// Documents that are drawn in millimetres on A4 sheets: quotes, receipts, letters.
//
//   class Receipt : public TznRAVEREPORT {
//       void RavePrint() override {
//           FAZCABECALHO();
//           IMPBOX(10, 60, 9, "Valor:", "1.234,56", ladoCENTRALIZA);
//           CHARcomCABEC(4, 13, "Cliente:");
//           CHARSAY(COLATU + 1, name, NEGRITOrv);
//       }
//   } receipt;
//   receipt.AADD("   Esta função irá emitir o recibo.");
//   if (!receipt.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "RECIBO", opccabecSEM_CABECALHO)) return;
//   receipt.issue([&] { ...mark it as printed... });
//   receipt.Execute();
//
// Lines are millimetres from the top, columns from the left; a text stands on its line. Where lines are
// counted, each has 4 mm.
#pragma once

#include "framework/reports/text_report.h"

enum class TrvNOMEdaFONTE { rvArial, rvCourierNew };
using enum TrvNOMEdaFONTE;
enum class TrvFONTE { NORMALrv, NEGRITOrv };
using enum TrvFONTE;

class TznRAVEREPORT : public ReportTitles {
  public:
    TznRAVEREPORT();
    virtual ~TznRAVEREPORT();

    // --- Settings, before the choice of the output ---

    bool ISTEMRQUIVOparaPDF = false;  // the user may choose a PDF file
    QString KNOMEdoARQUIVOparaPDF;    // without its extension; empty: the user is asked
    QString KNOMEdoDOCUMENTO;         // proposed to him then, and in the preview; empty: the title
    bool KISSEMPRE_RETRATO = false;   // the user is not offered the orientation
    TprnTIPOTITULO KQUALTITULO = tpdTITULO_PAGINA;

    // --- A run, in this order ---

    void AADD(const QString& line) { m_explanation += line; }
    // False: the user gives up or has no right to reports. Without an explanation it goes to the preview.
    [[nodiscard]] bool RV_OPCAOdoUSUARIOparaEMISSAO(TrvNOMEdaFONTE font, const QString& title,
                                                    TopccabecCABECALHO header);
    // Has RavePrint() draw the pages, and shows, prints or writes them. False: there were none
    // (ISJAfezCABECALHO tells), or they did not get out, which the user knows.
    bool Execute();
    // `mark` is called when the document was printed, saved or mailed, or the user says that what he has seen
    // counts as issued.
    void issue(const std::function<void()>& mark) { m_issued += mark; }
    // Tells what `message` says.
    void ENCERRA_EMISSAO(TkrMENS message = krSEM_MENSAGEM);

    TopcdevIMPRES KDEVICE_SELECIONADO = opcdevVIDEO;                   // opcdevARQUIVO: a PDF file
    bool ISJAfezCABECALHO = false;                                     // something was drawn
    const PageDocument* document() const { return m_document.get(); }  // of the last Execute()

  protected:
    virtual void RavePrint() = 0;

    // The progress bar; -1: there is none. A step of it is true when the user stops the run.
    void IMPINICIALIZA(int totalOfRecords, const QString& progressTitle);
    bool INTERROMPE_EMISSAO();

    // --- Pages and lines ---

    void FAZCABECALHO();  // a new page, with its titles when it has some
    // Goes down; true when that has begun a new page. -2: one line, but none at the first time.
    bool INCLINHAcomCABEC(int lines);
    // The sheet is done: the next line is that one, or with KSEM_PAGINA on a new sheet. 0 changes nothing.
    void ENCERRA_FOLHA(int line) {
        if (line != 0) LINATU = line;
    }
    void INCLINHAsemCABEC(int lines) { LINATU += KALTURAdaLINHA * lines; }
    void INCLINHAsemABSOLUTO(int millimetres) { LINATU += millimetres; }

    static constexpr int KALTURAdaLINHA = 4, KSEM_PAGINA = 9999;
    static constexpr int LIMITEPAG = 285;   // last line of a page
    int LINATU = KSEM_PAGINA;               // beyond the page: the next line begins a new one
    double COLESQ = 4, rvQTDCOLUNAS = 200;  // left and right edge
    double COLATU = 0;                      // just after the last text of CHARSAY
    double COLAUX = 0;                      // free for the document
    int KTOTALdePAGINAS = 0, TOTCICLOS = 0;

    // --- Texts ---

    void DEFINE_NOMEdaFONTE(TrvNOMEdaFONTE font);
    void DEFINE_TAMANHOdaFONTE(double points) { m_font.points = points; }
    double widthOf(const QString& text, TrvFONTE style = NORMALrv) const;
    QStringList QUEBRA_TEXTOemLINHAS(const QString& text, TrvFONTE style, double width) const;

    // The text starts, ends or has its middle at the column. Moves neither LINATU nor COLATU.
    void IMPCON(double column, int line, const QString& text, TladoPOSICAO side = ladoESQUERDO,
                TrvFONTE style = NORMALrv);
    // On the current line, or `lines` below it.
    void CHARSAY(double column, const QString& text, TrvFONTE style = NORMALrv);
    void CHARcomCABEC(int lines, double column, const QString& text, TrvFONTE style = NORMALrv);
    // The same where something else follows: a text wider than this gets smaller letters.
    void IMPCON_AJUSTADO(double width, double column, int line, const QString& text,
                         TladoPOSICAO side = ladoESQUERDO, TrvFONTE style = NORMALrv);
    void CHARSAY_AJUSTADO(double width, double column, const QString& text, TrvFONTE style = NORMALrv);
    void TEXTO_CENTRALIZADO_SUBLINHADO(int lines, const QString& text);
    // Each text `lines` below the one before; 0: the first on the current line, the others below it.
    void EMITE_TB_SEM_AJUSTE(int lines, double column, const QStringList& texts,
                             TimptbhistTRATAMENTO which = imptbhistLISTA_COMPLETA, TrvFONTE style = NORMALrv);
    void IMPCOMENTARIO(const QString& watermark);
    void IMPIMAGEcomJPG(double column, int line);  // the company's logo, in a square of 25 mm

    // --- Boxes and rules, from the current line down ---

    void DEFINE_ESPESSURAdaLINHA(int thickness);  // 1 is a fine line
    void IMPLINE(double column, double lastColumn, int lastLine);
    void IMPRETANGULO(double left, double right, int lastLine);
    void CAIXABOX(double left, int height, double right);
    int LINHAFINALdoBOX = 0;  // of the last CAIXABOX
    // With a small caption in the corner; they leave the font at 10 points. A text on the right ends 1 mm
    // beyond the box. One that is wider than the box gets smaller letters.
    void IMPBOX(double left, double right, int height, const QString& caption, const QString& text,
                TladoPOSICAO side = ladoESQUERDO);
    // What the text leaves free is filled with `fill`, so that nothing can be added by hand.
    void IMPMEMO(double left, double right, int height, const QString& caption, const QString& text,
                 const QString& fill = {});
    // Across the page, as high as the text needs; LINATU ends on its last line.
    void EMITE_TB_EM_BOX_COM_AJUSTE(const QStringList& texts, const QString& caption);
    // The same in two steps, for texts that may be longer than the page.
    QStringList PREPARA_LINHASdoBOX(const QStringList& texts, const QString& caption) const;
    void EMITE_LINHASemBOX(const QStringList& lines, const QString& caption);

    // A box for detail lines with the column headings, down to `lastLine`, or to the end of the page when
    // KTOTALLINHASaEMITIR millimetres don't fit.
    void EMITE_BLOCOdeDETALHES(int lastLine, double headingColumn, TrvFONTE style);
    int KTOTALLINHASaEMITIR = -1;
    int LIMITE_PAGINA_DETALHES = 0;

    // For what else a document draws, such as bar codes: page().barcode(placed(area), ...).
    Page& page();
    PageDocument& pages() { return *m_document; }
    QRectF placed(const QRectF& area) const;

  private:
    PageFont font(TrvFONTE style) const;
    void write(QPointF position, const QString& text, PageFont font, Qt::Alignment alignment,
               double rotation = 0);
    void writeTitles();
    double pointsWithin(double width, const QString& text, TrvFONTE style) const;
    void captionedBox(double left, double right, int height, const QString& caption);
    bool deliver();
    bool writeFile();

    QStringList m_explanation;
    TrvNOMEdaFONTE KNOMEdaFONTEPADRAO = rvArial;
    bool KISIMPRIMEcomCABECALHO = true, KISAVANCAumaLINHA = true;
    bool m_isLandscape = false, m_isDelivered = false;
    QList<std::function<void()>> m_issued;
    PageFont m_font;
    PagePen m_pen;
    std::unique_ptr<PageDocument> m_document;
    std::optional<TznBARRA> oznBARRA;
};
