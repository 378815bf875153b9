// Reports written in lines and columns of characters: on the screen, as PDF, on the printer, by mail, as text
// file. There is one way into them, run(), and three things that stand on it:
//
//   Report            lists what the user selects on a form (report.h)
//   Listing           lists a register or a fixed list, from a description (listing.h)
//   run() itself      tells what an import, a check-up or another run has done:
//
//   TznPRINT oPRINT;
//   oPRINT.run({.title = "LEITURA DE PREÇOS", .explanation = {"   Esta função irá ler ..."}}, [&] {
//       if (!askForFile()) return false;
//       oPRINT.IMPINICIALIZA(lines.size(), "Aguarde. Lendo o arquivo...");
//       for (const QString& line : lines) {
//           if (oPRINT.INTERROMPE_EMISSAO()) break;
//           oPRINT.LINHA(1).COLUNA(2, outcomeOf(line), 20).COLUNA(2, price, "@E 99.99");
//       }
//       return true;
//   });
//
// Pages begin by themselves, with titles and column headings.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "framework/reports/report_titles.h"
#include "framework/tables/auxiliary_tables.h"
#include "framework/text/texts.h"
#include "framework/ui/progress.h"
#include "platform/pages/page_document.h"

enum class TopcdevIMPRES { opcdevESCOLHAdoUSUARIO, opcdevARQUIVO, opcdevVIDEO, opcdevIMPRESSORA };
using enum TopcdevIMPRES;
enum class TopccabecCABECALHO { opccabecCOM_CABECALHO, opccabecSEM_CABECALHO };
using enum TopccabecCABECALHO;
// What the user is told at the end, beside failures: nothing; that it is done; that there was no record.
enum class TkrMENS { krSEM_MENSAGEM, krPARA_CONTINUAR, krREGISTRO_DISPONIVEL };
using enum TkrMENS;
enum class TprnTIPOTITULO { tpdTITULO_FOLHA, tpdTITULO_PAGINA };
using enum TprnTIPOTITULO;
enum class TideempNOSTOTAIS {
    ideempNAO_IDENTIFICA_EMPRESA,
    ideempIDENTIFICA_EMPRESA_COMPLETA,
    ideempIDENTIFICA_EMPRESA_PARCIAL
};
using enum TideempNOSTOTAIS;
enum class TimptbhistTRATAMENTO { imptbhistLISTA_COMPLETA, imptbhistSEGUNDOemDIANTE };
using enum TimptbhistTRATAMENTO;
enum class TcrlfTRATAMENTO { crlfQUEBRALINHA, crlfUNICALINHA };
using enum TcrlfTRATAMENTO;

// The title for a report whose KTITULO_PRINCIPAL stands already.
inline const QString KTITULOjaDEFINIDO = "TituloJaDefinido";

struct Printout {
    QString title;  // on the pages
    int width = 80;
    QStringList explanation = {};  // in the window that asks where it shall go; empty: the title
    QStringList headings = {};
    TkrMENS ending = krSEM_MENSAGEM;
    TopccabecCABECALHO header = opccabecCOM_CABECALHO;
};

// Logs the report with this title; whether the user has the right to it.
[[nodiscard]] bool mayPrintReport(const QString& title);
// On the default printer; a failure is shown.
bool sendToPrinter(const PageDocument& document);
// What was only seen on the screen counts as issued when the user says so.
[[nodiscard]] bool confirmIssueOfSeenDocument();

class TznPRINT : public ReportTitles {
  public:
    TznPRINT();
    ~TznPRINT();
    TznPRINT(const TznPRINT&) = delete;
    TznPRINT& operator=(const TznPRINT&) = delete;

    // Explains the report, asks where it shall go, has `write` write it, and sends it there. Whoever may print no
    // reports gets none. One that was stopped says so, whichever progress bar the user has stopped.
    // `write` returns false when the user gives up in a question of its own: then nothing is printed.
    // True when there were pages, and they got out. Another run may follow.
    bool run(const Printout& printout, const std::function<bool()>& write);
    // Whether the user has stopped this run, or a table could not be read: what it has found is not everything.
    bool wasStopped() const { return m_isBroken || TznBARRA::stops() != m_stopsBefore; }
    void breakOff() { m_isBroken = true; }
    // Whether a document of the last run was neither printed nor saved nor mailed from the preview.
    bool wasOnlySeen() const { return m_wasOnlySeen; }
    // For documents that are issued once. `mark` is called after they were printed, written, saved or mailed, or
    // when the user says that what he has seen counts.
    void issue(const std::function<void()>& mark) { m_issued += mark; }

    // --- Settings, before the first page ---

    int QTDCOLUNAS = 80;
    int COLESQ = 1;             // left margin
    int TAMANHOQTELINHAS = 66;  // forms of another height: 24, 60
    TopcdevIMPRES KDEVICE_SOLICITADOparaIMPRESSAO = opcdevESCOLHAdoUSUARIO;
    bool KISFOLHAAVULSA = false;  // single sheets, each printed as soon as it is full
    TprnTIPOTITULO KQUALTITULO = tpdTITULO_PAGINA;

    // A line more for the explanation; paragraphs begin with three blanks.
    void AADD(const QString& line) { m_explanation += line; }

    // --- Progress ---

    // Starts a progress bar, and takes over what has been set for the pages; -1: there is no bar. A report that
    // reads several tables calls it for each.
    void IMPINICIALIZA(int totalOfRecords, const QString& progressTitle = {});
    // Counts a record; true when the user has stopped the run.
    bool INTERROMPE_EMISSAO();

    // --- Writing ---

    // A new line `lines` below the current one, on a new page when this one is full, ...
    TznPRINT& LINHA(int lines);
    // ... and its columns, each `gap` blanks after the one before; the first one counts from the margin.
    // Texts are filled or cut to a width, amounts laid into a picture, dates written dd/mm/yyyy.
    TznPRINT& COLUNA(int gap, const QString& text, int width = 0, CellStyles styles = {});
    TznPRINT& COLUNA(int gap, double value, const char* picture, CellStyles styles = {});
    TznPRINT& COLUNA(int gap, const QDate& date, CellStyles styles = {});
    // A number that is wider than its column pushes the line on, until others have blanks to spare for it.
    TznPRINT& COLUNA_NUMERO(int gap, std::string_view number, int width, CellStyles styles = {});

    // The same with columns of the page, counted from 1. `lines` goes down first: with or without starting a
    // new page.
    TznPRINT& CHARSAY(int column, const QString& text, CellStyles styles = {});
    TznPRINT& CHARcomCABEC(int lines, int column, const QString& text, CellStyles styles = {});
    TznPRINT& CHARsemCABEC(int lines, int column, const QString& text, CellStyles styles = {});

    // Goes down. True when that has begun a new page with column headings. -2: one line, but none at the
    // first time.
    bool INCLINHAcomCABEC(int lines);
    void INCLINHAsemCABEC(int lines) { LINATU += lines; }

    // The next so many lines share a page, such as a heading and the first line below it.
    void MANTEM_JUNTAS(qsizetype lines);

    void FAZ_CABECALHO_TEXTO();  // a new page with its titles
    void IMPRIME_TBCABEC();      // the column headings again, inside a page

    int LINATU = 9999;     // current line; beyond the page: the next line begins a new one
    int COLATU = 1;        // just after the last text
    int COLAUX = 1;        // free for the report; CABEC_TOTAISdoPROCESSAMENTO sets it
    int KLIMITEPAG = 66;   // last line of a page, known after IMPINICIALIZA
    int TOTCICLOS = 0;     // records counted by INTERROMPE_EMISSAO
    int KREGLISTADOS = 0;  // free for the report
    int KTOTALdePAGINAS = 0;
    bool ISJAfezCABECALHO = false;  // something was printed
    bool KISIMPRIMEcomCABECALHO = true;
    CellStyles oFONTECHARPADRAO;  // of texts without styles of their own

    // --- Texts: `lines` below the current one ---

    void TEXTO_ALINHADO_SEM_SUBLINHADO(int lines, const QString& text, TladoPOSICAO side,
                                       CellStyles styles = {});
    void TEXTO_CENTRALIZADO_SEM_SUBLINHADO(int lines, const QString& text, CellStyles styles = {});
    void TEXTO_CENTRALIZADO_SUBLINHADO(int lines, const QString& text, CellStyles styles = {});
    void TEXTO_CENTRALIZADO_COM_HIFENS(int lines, const QString& text, CellStyles styles = {});
    void TEXTO_CENTRALIZADO_COM_BORDA(int lines, const QString& text);
    // A text with line ends of its own, or all in one line; wrapped at the right edge.
    void TEXTO_COM_CRLF(int lines, int column, const QString& text,
                        TcrlfTRATAMENTO lineEnds = crlfQUEBRALINHA);

    // "Caption: text" in lines that fit the page, from the second one on indented.
    QStringList PREPARA_MATRIZparaIMPRESSAO(const QString& caption, const QString& text) const;
    void EMITE_TB_COM_AJUSTE(int lines, int column, const QStringList& texts, const QString& caption);
    void EMITE_TB_SEM_AJUSTE(int lines, int column, const QStringList& texts,
                             TimptbhistTRATAMENTO which = imptbhistLISTA_COMPLETA, CellStyles styles = {});
    // Framed; what the page has no room for goes on on the next one.
    void EMITE_TB_EM_BOX_COM_AJUSTE(const QStringList& texts, const QString& caption);

    // --- Details: "caption: value" side by side, without the empty ones ---

    void INICIALIZA_TBDETALHES(const QString& separator);
    void ADDTBDETALHES(const QString& caption, const QString& text);
    void ADDTBDETALHES(const QString& caption, const QDate& date);
    void ADDTBDETALHES(const QString& caption, int decimals, double value);
    void IMPRIME_TBDETALHES(int lines, const QString& title = {});

    // --- Documents with boxes ---

    // The company in a box. Documents of half a page share a sheet.
    void FAZ_CABECALHO_GRAFICO(bool twoPerSheet);
    QString KSUBTITULOdoEMITENTE, KTITULOdaDATA;

    // A box `height` lines high. 255 lines below: under the last one.
    void CAIXABOX(int lines, int column, int lastColumn, int height);
    int KULTIMA_LINHAdoBOX = 0;
    // A row of a ruled form, of the signs that Page::cellRules() knows: "a---t---b", "i   i   i".
    void TRACOBOX(int lines, int column, const QString& signs);
    void TRACOHORIZONTAL(int lines, int column, const QString& text, int lastColumn);
    // The company's logo, in millimetres; what follows it stands at KCOLUNAaposLOGO.
    void IMPIMAGEcomBMP(int lines, int column, double width, double height);
    int KCOLUNAaposLOGO = 1;

    // A box for detail lines, down to `lastLine`, or to the end of the page when KTOTALLINHASaEMITIR don't
    // fit.
    void EMITE_BLOCOdeDETALHES(int lastLine, int headingColumn);
    int KTOTALLINHASaEMITIR = -1;
    int KLIMITE_PAGINA_DETALHES = 0;

    // --- Other parts of reports ---

    // Parameters and totals at the end: company, user, version. The report's totals follow at COLAUX.
    void CABEC_TOTAISdoPROCESSAMENTO(int column, TideempNOSTOTAIS company);
    // A line about the commitment on which its table stands.
    void CONTACOM_AEXLISTA(const Table& commitments, const QString& message);
    bool KISTEMERROREGLIDO = false;

    // Asks whether to print by code (0) or by name (1); false when the user gives up.
    [[nodiscard]] bool IDENTIFICA_ORDEMdeEMISSAO();
    int saidaORDEMdeEMISSAO = 0;

    // --- Series of documents and single sheets ---

    // Prints, shows or writes what there is, and goes on with a new document. 0: LINATU stays. Each one that is
    // printed counts as issued at once; the run ends with the first that does not get out, which the user knows.
    // False: it did not, or there was nothing.
    bool ENCERRA_FOLHA(int line);
    // Writes it as a PDF file instead; its path, empty after a failure, which the user was told.
    QString EMITEemPDF(int line);

    // Asks for the sheet in the printer. An order number of -1 is left out.
    [[nodiscard]] bool TESTAAVULSA(const QString& customer, int invoice, int order);
    [[nodiscard]] bool CONFIRMAseFORMULARIOestaPOSICIONADO();

    // Whom the preview's button "E-mail" writes to; the user is asked for what is missing.
    QString KEMAILdoDESTINATARIO, KEMAIL_COPIA_COM, KEMAIL_ASSUNTO, KEMAILdoRESPONSAVEL;

    void IMP_PAGTESTE();  // a page that shows lines and columns

    TopcdevIMPRES KDEVICE_SELECIONADO = opcdevIMPRESSORA;  // where this run goes
    QString KNOMEdoARQUIVO_TEXTO;                          // written by the last run
    // How files and print jobs are called; IMPINICIALIZA makes it from the main title.
    QString TitulodoRelatorio;
    int TAMANHOQTECOLUNAS() const { return QTDCOLUNAS + COLESQ - 1; }  // last column of the page
    const PageDocument* document() const { return m_document.get(); }  // what was written so far; may be null
    bool KISjaABRIUoRELATORIO() const { return m_page; }               // a page is being written
    TindauxCRIACAO oindauxCRIACAO;                                     // for the order of the records

  protected:
    // The begin and end of run(). False: the user gives up or has no right to reports. Without an explanation
    // nothing is asked: it goes to the device that was set, or else to the printer.
    [[nodiscard]] bool OPCAOdoUSUARIOparaEMISSAO(const QString& title,
                                                 TopccabecCABECALHO header = opccabecCOM_CABECALHO);
    // Prints, shows or writes the report, and tells what `message` says. True when it had pages, and they got out.
    bool ENCERRA_EMISSAO(TkrMENS message = krSEM_MENSAGEM);

  private:
    void forgetRun();
    void tellStop(TopccabecCABECALHO header);
    void writeTestPage();
    Page& page();
    void beginPage();
    void writeTitles();
    void writeHeadings();
    PageLayout layout() const;
    int centredColumn(int width) const;

    TznPRINT& write(int column, const QString& text, CellStyles styles);
    int m_pushedOn = 0;  // columns, on this line

    bool closeDocument();
    bool writeText();
    bool sendMail(const PageDocument& document);

    QStringList m_explanation;
    QStringList m_details;
    QString m_detailSeparator;
    bool m_landscape = false;
    int m_pageLines = 66;
    bool m_skipsFirstLine = true;
    bool m_startsSheet = true;  // the next boxed header

    std::unique_ptr<PageDocument> m_document;
    Page* m_page = nullptr;      // the one being written
    int m_pagesOfRun = 0;        // until ENCERRA_EMISSAO
    bool m_failed = false;       // something of this run was not printed or written
    bool m_wasOnlySeen = false;  // a document of this run, or of the last one
    int m_stopsBefore = TznBARRA::stops();
    bool m_isBroken = false;
    QList<std::function<void()>> m_issued;
    std::optional<QString> m_textFolder;  // chosen in this run; empty: the user wants no file
    TznBARRA m_progress;                  // the menus are disabled as long as it lives
};
