// The steps of the tables of the fiscal books.
#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "products/fiscal/icms_situations.h"
#include "upgrades/steps/accounting_log_keys.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

QString directionOf(const QString& cfop) {
    return TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop);
}

void fillOperationKind(Table& cfop) {
    cfop.set("FLAGTBFIS", cfop.rawText("FLAGTBFIS").replace(10, 1, cfop.text("OPERAFIS") == "O" ? "I" : "M"));
}

void fillIpiSituation(Table& cfop) {
    if (!cfop.isEmpty("CSTIPIFIS")) return;
    const bool isTaxed = cfop.text("CALIPIFIS") == "S";
    if (directionOf(cfop.text("CODFIS")) == "E")
        cfop.set("CSTIPIFIS", isTaxed ? "00" : "03");
    else
        cfop.set("CSTIPIFIS", isTaxed ? "50" : "53");
}

// An exit without a valid CSOSN of its own gets the company's.
void unpackTaxCodes(TverTROCAVERSAO& change, Table& cfops) {
    const QString companyCsosn = change.openedCompany()->text("CSOSNEMP");
    change.fillRecords(cfops, [&](Table& cfop) {
        const QString flags = cfop.text("FLAGTBFIS");
        QString csosn = SUBSTRF(flags, 4, 3).trimmed();
        if (csosn < "101" || csosn > "900")
            csosn = directionOf(cfop.text("CODIGOFIS")) == "S" ? companyCsosn : "";
        cfop.set("CSOSNFIS", csosn);
        cfop.set("CENQIPIFIS", SUBSTRF(flags, 16, 3).trimmed());
        for (const auto& [start, count] : {std::pair(2, 1), {4, 3}, {8, 1}, {12, 1}, {16, 3}})
            blankPositions(cfop, "FLAGTBFIS", start, count);
    });
}

// A long observation becomes one or two lines; an empty one goes. Deleted ones stay as they are.
void splitObservations(TverTROCAVERSAO& change, Table& observations) {
    constexpr int lineLength = 40;
    QList<quint32> twoLines;
    change.fillRecords(observations, [&](Table& observation) {
        if (observation.isEmpty("OBS")) return void(observation.remove());
        observation.set("HISTOBS", observation.text("OBS").left(lineLength));
        observation.set("NUMHISOBS", 1);
        if (observation.text("OBS").size() > lineLength) twoLines << observation.recordNumber();
    });
    const auto firstLine = observations.newCursor();
    for (const quint32 record : std::as_const(twoLines)) {
        firstLine->goTo(record);
        observations.append();
        for (int column = 0; column < observations.columns().size(); ++column)
            if (!firstLine->isEmpty(column)) observations.set(column, firstLine->value(column));
        observations.set("HISTOBS", firstLine->text("OBS").mid(lineLength));
        observations.set("NUMHISOBS", 2);
        observations.post();
    }
}

void moveAmount(Table& record, const char* from, const char* to) {
    record.set(to, record.number(from));
    record.set(from, 0);
}

void fillUnitCost(Table& item) {
    if (const double quantity = item.number("QTDITEMER"); quantity != 0)
        item.set("CUSUNIMER", FLOAT_ROUND(item.number("CUSTOMAT") / quantity, 6));
}

void fillIpiBase(Table& item) {
    item.set("INCIDEIPI", item.number("CUSTOMAT"));
}

// Until then the base stood in one column, however the item was taxed.
void moveUntaxedBases(Table& item) {
    const QString icms = CST_ICMS_TIPOdaTRIBUTACAO(item.text("CSTICMMER"));
    if (icms == "Isento") moveAmount(item, "INCICMMER", "ISEICMMER");
    if (icms == "Outras") moveAmount(item, "INCICMMER", "OUTICMMER");
    const QString ipi = TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(item.text("CSTIPIMER"), 4);
    if (ipi == "Isento") moveAmount(item, "INCIPIMER", "ISEIPIMER");
    if (ipi == "Outras") moveAmount(item, "INCIPIMER", "OUTIPIMER");
}

void moveUncreditedIpi(Table& item) {
    moveAmount(item, "MERVALOR1", "NAOCREIPIM");
}

void fillFreight(Table& document) {
    document.set("VALFRETE", document.number("DESPACESS"));
}

// Back from what was withheld, at the rates of that time.
void fillWithholdingBases(Table& document) {
    document.set("VALBASPIS", FLOAT_ROUND(document.number("VALRETPIS") / 0.0065, 2));
    document.set("VALBASFIN", FLOAT_ROUND(document.number("VALRETFIN") / 0.03, 2));
    document.set("VALBASCSO", FLOAT_ROUND(document.number("VALRETCSO") / 0.01, 2));
}

void fillContributions(Table& document) {
    document.set("VALPISCDOC", document.number("NAOCUMPIS"));
    document.set("VALFINCDOC", document.number("NAOCUMFIN"));
}

// The first flag said whether the document was cancelled.
void unpackDocumentFlags(Table& document) {
    const QString flags = document.text("FLAG_NF"), cancelled = SUBSTRF(flags, 1, 1);
    document.set("SITUADOC", cancelled == "S" ? "C" : cancelled == "N" || cancelled == " " ? "S" : cancelled);
    document.set("CODEMPDOC", SUBSTRF(flags, 10, 2));
    document.set("NATBCREDOC", SUBSTRF(flags, 14, 2));
}

}  // namespace

// clang-format off
const TableUpgrade TverLIVROFIS{
    .name = "LIVROFIS",
    .files = {namedBy("TABFIS", "LIVROFIS")},
    .steps = {
        {10, both(has("CONFINFIS"), has("CONSUBFIS")),
         "drop CONFINFIS, drop CONICMFIS, drop CONIPIFIS, drop CONOPEFIS, drop CONPISFIS, drop CONSUBFIS, "
         "retype CODFIS C15"},
        {10, both(has("CONFINFIS"), hasOtherWidth("CODFIS", 15)), "retype CODFIS C15"},
        {11, has("CODNAT"),
         "drop CODNAT",
         everyRecord(fillOperationKind)},
        {12, lacks("CODENTFIS"),
         "add CODENTFIS C15, add CSTPISFIS C2, add CSTFINFIS C2, add CSTIPIFIS C2, retype NOMEFIS C60, "
         "rename DEVOLFIS MATBASFAT C1"},
        {13, lacks("FISVALOR2"),
         "add FISVALOR2 N10.4",
         everyRecord(fillIpiSituation)},
        {14, lacks("CSTICMFIS"),
         "add CSTICMFIS C3"},
        {15, lacks("DEPCPARFIS"),
         "add DEPCPARFIS C2, drop LOCALFIS, drop TIPOFIS"},
        {16, lacks("CSOSNFIS"),
         "add CSOSNFIS C3, add CENQIPIFIS C3, rename CODFIS CODIGOFIS C25, retype FLAGTBFIS C40, "
         "rename MATBASFAT MATBASFFIS C1, rename CODEVETEC CODEVEFIS C10",
         unpackTaxCodes},
    },
};

const TableUpgrade TverLIVROSMU{
    .name = "LIVROSER",
    .files = {{"LIVROSER", "TABFIS"}},
    .steps = {
        {5, lacks("CODSERFED"),
         "add CODSERFED C5, retype NOMESER C80, rename CODSERCON CODFATSMU C5"},
        {6, lacks("ALITOTNSMU"),
         "add ALITOTNSMU N5.2, add ALITOTISMU N5.2, add CODEXCESMU N3, add CODNBSSMU C12, "
         "rename ALIQSER ALIQISSSMU N5.2, rename NOMESER NOMESMU C80"},
        {7, lacks("CODATIVSMU"),
         "add CODATIVSMU C30"},
        {8, lacks("ALIFEDNSMU"),
         "add ALIFEDNSMU N5.2, add ALIESTNSMU N5.2, add ALIMUNNSMU N5.2, add CHVIBPTSMU C10, "
         "add VERIBPTSMU C10, rename ALITOTISMU ALIFEDISMU N5.2"},
    },
};

const TableUpgrade TverLIVROOBS{
    .name = "LIVROOBS",
    .files = {{"LIVROOBS", "CADDOC", StopWithFiscalBooks}},
    .steps = {
        {2, lacks("NUMHISOBS"),
         "drop NOMEEMI, add HISTOBS C40, add NUMHISOBS N2",
         splitObservations},
    },
};

const TableUpgrade TverLIVROMER{
    .name = "LIVROMER",
    .files = {{"LIVROMER", "CADDOC", StopWithFiscalBooks}},
    .steps = {
        {6, lacks("CODTDEMER"),
         "add CODTDEMER C2, drop VALORIPI",
         everyRecordGets("CODTDEMER", "01")},
        {7, lacks("CODFISMER"),
         "add CODFISMER C15, add CUSUNIMER N15.6",
         everyRecord(fillUnitCost)},
        {8, lacks("STRPERMER"),
         "add STRPERMER N7.3, add INCIDEIPI N12.2, add VALSTRMAT N12.2, add QTDTRIMER N12.4, "
         "add UNITRIMER N12.4, add SITTRIIPI C2, retype PERREDICM N6.2, rename DESACEMAT VALDESCMAT N10.2",
         everyRecord(fillIpiBase)},
        {9, lacks("CSOSNMER"),
         "add CSOSNMER C3, add VALPISCMER N10.2, add VALFINCMER N10.2, add INCPISCMER N12.4, "
         "add INCFINCMER N12.4, add VALCONTMER N10.2, add VALDESCMER N10.2, add VALOUTRMER N10.2, "
         "add VALFRETMER N10.2, add VALSEGUMER N10.2, add TIPFINCMER C1, add TIPPISCMER C1, "
         "add ALIFINCMER N10.4, add ALIPISCMER N10.4, add CSTPISMER C2, add CSTFINMER C2, "
         "rename CUSTOMAT VALITEMER N12.2, rename SITTRIIPI CSTIPIMER C2, rename SITTRIMAT CSTICMMER C3"},
        {10, lacks("NUMADICMER"),
         "add NUMADICMER N3, add SEQADICMER N3, drop VALDESCMER"},
        {11, lacks("TIPSTRCMER"),
         "add TIPSTRCMER C1, add CODBARMER C13, add ISEICMMER N10.2, add OUTICMMER N10.2, "
         "add ISEIPIMER N10.2, add OUTIPIMER N10.2, add VALCREICMM N10.2, add MERVALOR1 N10.2, "
         "rename INCIDEICM INCICMMER N12.2, rename INCIDEIPI INCIPIMER N12.2",
         everyRecord(moveUntaxedBases)},
        {12, lacks("VALIOFIMPR"),
         "add VALIOFIMPR N10.2, add VALBASIMPR N10.2, add VALIMPIMPR N10.2, add VALSISCOMR N10.2, "
         "add TIPODOCMER C1, retype STRPERMER N10.3",
         everyRecordGets("TIPODOCMER", "M")},
        {13, lacks("MERVALOR2"),
         "add MERVALOR2 N12.2, retype UNITRIMER N15.6, retype QTDITEMER N12.4"},
        {14, lacks("NUMPCOMER"),
         "add NUMPCOMER C15, add ITEMPCOMER N6, rename CODCLF CODNCMMER C12, retype FLAG_MER C20"},
        {15, lacks("NUMFCIMER"),
         "add NUMFCIMER C36"},
        {16, lacks("NAOCREIPIM"),
         "add NAOCREIPIM N10.2, rename CODUNI CODUNIMER C6",
         everyRecord(moveUncreditedIpi)},
        {17, lacks("INCSTRMER"),
         "rename INCIDESTR INCSTRMER N12.2, retype ISEICMMER N12.2, retype ISEIPIMER N12.2, "
         "retype OUTICMMER N12.2, retype OUTIPIMER N12.2, retype VALBASIMPR N12.2, "
         "retype VALCONTMER N12.2, drop MERVALOR1"},
        {18, lacks("CODCESTMER"),
         "add CODCESTMER C7, rename NUMNOTA NUMNOTAMER C15, rename HISTOPE HISTOPEMER C40, "
         "rename VALSTRMAT VALSTRMER N12.2, rename VALIPIMAT VALIPIMER N12.2, "
         "rename VALICMMAT VALICMMER N12.2, rename VALDESCMAT VALDESCMER N10.2, "
         "rename PERREDICM PREDICMMER N6.2, rename ALIQICM ALIQICMMER N5.2, rename ALIQIPI ALIQIPIMER N5.2"},
        {19, lacks("AICMUFDMER"),
         "add AICMUFDMER N5.2, add BICMUFDMER N12.2, add PICMFCPMER N5.2, add PICMPRVMER N5.2, "
         "add VICMFCPMER N10.2, add VICMUFDMER N10.2, add VICMUFRMER N10.2"},
        {20, lacks("VDEVIPIMER"),
         "add VDEVIPIMER N10.2, add CENQIPIMER C3, add CODNVEMER C6, add PERCFCIMER N6.2, "
         "add MERVALOR5 N10.2, add VALZICMMER N10.2, add VALZIPIMER N10.2, add VALDCOMMER N10.2, "
         "add PDEVMATMER N3"},
    },
};

const TableUpgrade TverLIVRODOC{
    .name = "LIVRODOC",
    .files = {namedBy("CADDOC", "LIVRODOC", StopWithFiscalBooks)},
    .steps = {
        {14, lacks("MUNPREDOC"),
         "add MUNPREDOC C5, drop TRIB1_E, drop TRIB1_F, drop TRIB2_E, drop TRIB2_F, drop COMERIPI",
         {}, putCfopsIntoAccountingLog},
        {15, both(lacks("VALOUTACE"), lacks("VALOUTDOC")),
         "add VALOUTACE N10.2, add VALFRETE N10.2, add VALSEGURO N10.2, retype CODFIS C15, drop CODIGODOC",
         everyRecord(fillFreight)},
        {16, lacks("TOTPARDOC"),
         "add TOTPARDOC N2, add REFEDOC C15, drop DATAENTR"},
        {17, lacks("VALLIQDOC"),
         "add VALLIQDOC N12.2, add DOCVALOR1 N12.2, add VALBASCSO N12.2, add VALBASFIN N12.2, "
         "add VALBASPIS N12.2, rename CODFIS CODFISDOC C15",
         everyRecord(fillWithholdingBases)},
        {18, lacks("IDENFEDOC"),
         "add IDENFEDOC C44, add VALSISCOM N12.2, add VALPISIMP N12.2, add VALFINIMP N12.2, "
         "add VALDESCDOC N12.2, add DATACANDOC D, add PROTNFEDOC C15, add PROTNFECAN C15, "
         "add INSSUBTDOC C16, add CODTRANS C14, add PLACADOC C8, add ESTPLACDOC C2, add DOCIMPDOC C11, "
         "add FORMAPGDOC C1, add NFCOMPLDOC C1, add INDTIPOTR C1, add NFREFEDOC C44, add DTREFEDOC D, "
         "add PACESPEC C15, add PACMARCA C10, add PACNUM C10, add PESOBRU N9.3, add PESOLIQ N9.3, "
         "add QTDEPAC N5"},
        {19, lacks("NUMPEDDOC"),
         "add NUMPEDDOC N6, add VALIMPIMP N12.2, add DATREGDI D, rename SEMICM OUTRASICM N13.2, "
         "rename SEMIPI OUTRASIPI N13.2, drop TEMOBSDOC"},
        {20, lacks("DRAWBACDOC"),
         "add DRAWBACDOC C20, add VALBASIMP N10.2, add ALIINTICMD N5.2, add INCPISCDOC N10.2, "
         "add INCFINCDOC N10.2, add VALPISCDOC N10.2, add VALFINCDOC N10.2, add ALISIMCDOC N5.2, "
         "add VALCREICMD N10.2, add REGITRIDOC C1, add CODEVEBAID C10, add VALZICMDOC N10.2, "
         "add VALZIPIDOC N10.2, rename DEVOLFIS MATBASFATD C1, rename REFEDOC PREFCOMDOC C15"},
        {21, lacks("ESTEXTDOC"),
         "add ESTEXTDOC C2, add LOCEXTDOC C40, add DATEXTDOC D"},
        {22, lacks("CODVERNFES"),
         "add CODVERNFES C20, add CSTFINDOC C2, add CSTPISDOC C2, add ALIFINCDOC N10.4, "
         "add ALIPISCDOC N10.4",
         everyRecord(fillContributions)},
        {23, lacks("VALIOFIMPD"),
         "add VALIOFIMPD N10.2, add DOCVALOR2 N10.2, add DOCVALOR3 N10.2, add DPRESERDOC D"},
        {24, lacks("NUMPCODOC"),
         "add NUMPCODOC C15, add NATBCREDOC C2, add DCONSUMDOC C15, add SITUADOC C1, add CODEMPDOC C2, "
         "add PROTNFECCE C15, add DATCCEDOC D, add NUMEVECCED N2, retype FLAG_NF C40",
         everyRecord(unpackDocumentFlags)},
        {25, lacks("VICMFCPDOC"),
         "add VICMFCPDOC N10.2, add VICMUFDDOC N10.2, add VICMUFRDOC N10.2, add HORAINC C8, "
         "rename ALIQICM ALIQICMDOC N5.2, rename ALIQINS ALIQINSDOC N5.2, rename ALIQIPI ALIQIPIDOC N5.2, "
         "rename ALIQIRF ALIQIRFDOC N5.2, rename ALIQISS ALIQISSDOC N5.2, rename CODCADDOC CLIFORDOC C10, "
         "rename CODTRANS CODTRANDOC C14, retype DOCIMPDOC C13, rename NUMNOTA NUMNOTADOC C15, "
         "rename PESOBRU PESOBRUDOC N12.3, rename PESOLIQ PESOLIQDOC N12.3, rename QTDEPAC QTDEPACDOC N8, "
         "rename TIPONOTA TIPONFDOC C1, rename VALBASCSO VALBASCSOD N12.2, "
         "rename VALBASFIN VALBASFIND N12.2, rename VALBASIMP VALBASIMPD N12.2, "
         "rename VALBASPIS VALBASPISD N12.2, rename VALCONTAB VALCONTDOC N13.2, "
         "rename VALFINIMP VALFINIMPD N12.2, rename VALIMPIMP VALIMPIMPD N12.2, "
         "rename VALPISIMP VALPISIMPD N12.2, rename VALSISCOM VALSISCOMD N12.2"},
        {26, lacks("INFPAGDOC"),
         "add INFPAGDOC C2, add DSAIMERDOC D, add QUEMCAN C10, add TRIBTOTDOC N10.2, "
         "add VDEVIPIDOC N10.2, rename FLAG_NF FLAG_DOC C40, rename DESPACESS DESPACEDOC N10.2, "
         "rename DATACONT DATCONTDOC D, rename DATAEMISS DATAEMIDOC D, rename DATREGDI DTREGDIDOC D, "
         "rename INCIDEICM INCICMDOC N13.2, rename INCIDEIPI INCIPIDOC N13.2, "
         "rename INCIDESTR INCSTRDOC N13.2, rename INDTIPOTR TPTRANSDOC C1, reuse INSCRDOC NRSATDOC C9, "
         "rename ISENTOIPI ISEIPIDOC N13.2, rename OUTRASIPI OUTIPIDOC N13.2, "
         "rename PACESPEC PACESPEDOC C15, rename PACMARCA PACMARCDOC C10, rename PACNUM PACNUMEDOC C10, "
         "rename QTDEPACDOC PACQTDEDOC N8, rename RETINSDOC FRETINSDOC C1, "
         "rename RETIRFDOC FRETIRFDOC C1, rename RETISSDOC FRETISSDOC C1, "
         "rename VALFRETE VALFREDOC N10.2, rename VALORICM VALICMDOC N12.2, "
         "rename VALORIPI VALIPIDOC N12.2, rename VALORISS VALISSDOC N10.2, "
         "rename VALORSTR VALSTRDOC N10.2, rename VALOUTACE VALOUTDOC N10.2, "
         "rename VALSEGURO VALSEGDOC N10.2, rename VALORINS VRETINSDOC N10.2, "
         "rename VALORIRF VRETIRFDOC N10.2, drop CODEVEBAID, drop CODEVEDOC, drop CCODOC"},
    },
};
// clang-format on
