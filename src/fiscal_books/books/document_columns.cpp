#include "fiscal_books/books/document_columns.h"

#include "fiscal_books/books/book_flags.h"
#include "framework/tables/column_map.h"
#include "framework/text/texts.h"

namespace {

using Doc = TmanLIVRODOC;
using Item = TKTBMERSERePRO;

const ColumnMap<Doc> kDocumentColumns = {
    {"TIPONFDOC", &Doc::TIPONFDOC},       {"CLIFORDOC", &Doc::CLIFORDOC},
    {"SEQCODDOC", &Doc::SEQCODDOC},       {"CGCDOC", &Doc::CGCDOC},
    {"NRSATDOC", &Doc::NRSATDOC},         {"ESPECIEDOC", &Doc::ESPECIEDOC},
    {"SERIEDOC", &Doc::SERIEDOC},         {"CODFISDOC", &Doc::CODFISDOC},
    {"CODSERDOC", &Doc::CODSERDOC},       {"CODCENDOC", &Doc::CODCENDOC},
    {"CODEMPDOC", &Doc::CODEMPDOC},       {"CODVERNFES", &Doc::CODVERNFES},
    {"DATCONTDOC", &Doc::DATCONTDOC},     {"DATAEMIDOC", &Doc::DATAEMIDOC},
    {"INFPAGDOC", &Doc::MEIOPAGDOC},      {"MATBASFATD", &Doc::MATBASFATD},
    {"MUNPREDOC", &Doc::MUNPREDOC},       {"NATBCREDOC", &Doc::NATBCREDOC},
    {"VALCONTDOC", &Doc::VALCONTDOC},     {"VALDESCDOC", &Doc::VALDESCDOC},
    {"VALLIQDOC", &Doc::VALLIQDOC},       {"VALZICMDOC", &Doc::VALZICMDOC},
    {"VALZIPIDOC", &Doc::VALZIPIDOC},     {"DESPACEDOC", &Doc::campDESPACEDOC},
    {"VALFREDOC", &Doc::campVALFREDOC},   {"VALOUTDOC", &Doc::campVALOUTDOC},
    {"VALSEGDOC", &Doc::campVALSEGDOC},   {"CODTRANDOC", &Doc::campCODTRANDOC},
    {"ESTPLACDOC", &Doc::campESTPLACDOC}, {"TPTRANSDOC", &Doc::campTPTRANSDOC},
    {"PLACADOC", &Doc::campPLACADOC},     {"PACESPEDOC", &Doc::campPACESPEDOC},
    {"PACMARCDOC", &Doc::campPACMARCDOC}, {"PACNUMEDOC", &Doc::campPACNUMEDOC},
    {"PACQTDEDOC", &Doc::campPACQTDEDOC}, {"PESOBRUDOC", &Doc::campPESOBRUDOC},
    {"PESOLIQDOC", &Doc::campPESOLIQDOC}, {"ALIQICMDOC", &Doc::ALIQICMDOC},
    {"INCICMDOC", &Doc::INCICMDOC},       {"ISENTOICM", &Doc::ISEICMDOC},
    {"OUTRASICM", &Doc::OUTICMDOC},       {"VALICMDOC", &Doc::VALICMDOC},
    {"VICMFCPDOC", &Doc::VICMFCPDOC},     {"VICMUFDDOC", &Doc::VICMUFDDOC},
    {"VICMUFRDOC", &Doc::VICMUFRDOC},     {"INCSTRDOC", &Doc::INCSTRDOC},
    {"VALSTRDOC", &Doc::VALSTRDOC},       {"ALIQIPIDOC", &Doc::ALIQIPIDOC},
    {"INCIPIDOC", &Doc::INCIPIDOC},       {"ISEIPIDOC", &Doc::ISEIPIDOC},
    {"NAOCREIPI", &Doc::NAOCREIPI},       {"OUTIPIDOC", &Doc::OUTIPIDOC},
    {"VALIPIDOC", &Doc::VALIPIDOC},       {"VDEVIPIDOC", &Doc::VDEVIPIDOC},
    {"TRIBTOTDOC", &Doc::TRIBTOTDOC},     {"ALIQISSDOC", &Doc::ALIQISSDOC},
    {"DPRESERDOC", &Doc::DPRESERDOC},     {"INCIDEISS", &Doc::INCISSDOC},
    {"VALMATISS", &Doc::VALMATISS},       {"VALISSDOC", &Doc::VALISSDOC},
    {"VALSUBISS", &Doc::VALSUBISS},       {"ALIQINSDOC", &Doc::ALIQINSDOC},
    {"CODRETINS", &Doc::CODRETINS},       {"INCIDEINS", &Doc::INCIDEINS},
    {"VRETINSDOC", &Doc::VRETINSDOC},     {"ALIQIRFDOC", &Doc::ALIQIRFDOC},
    {"CODRETIRF", &Doc::CODRETIRF},       {"INCIDEIRF", &Doc::INCIDEIRF},
    {"VRETIRFDOC", &Doc::VRETIRFDOC},     {"VALRETPIS", &Doc::VRETPISDOC},
    {"VALRETFIN", &Doc::VRETFINDOC},      {"VALRETCSO", &Doc::VRETCSODOC},
    {"VALBASPISD", &Doc::VALBASPISD},     {"VALBASFIND", &Doc::VALBASFIND},
    {"VALBASCSOD", &Doc::VALBASCSOD},     {"DTREGDIDOC", &Doc::campDTREGDIDOC},
    {"DRAWBACDOC", &Doc::campDRAWBACDOC}, {"VALBASIMPD", &Doc::campVALBASIMPD},
    {"VALFINIMPD", &Doc::campVALFINIMPD}, {"VALIMPIMPD", &Doc::campVALIMPIMPD},
    {"VALPISIMPD", &Doc::campVALPISIMPD}, {"VALSISCOMD", &Doc::campVALSISCOMD},
    {"DATEXTDOC", &Doc::campDATEXTDOC},   {"ESTEXTDOC", &Doc::campESTEXTDOC},
    {"LOCEXTDOC", &Doc::campLOCEXTDOC},   {"REGITRIDOC", &Doc::REGITRIDOC},
    {"ALISIMCDOC", &Doc::ALISIMCDOC},     {"VALCREICMD", &Doc::VALCREICMD},
    {"ALIPISCDOC", &Doc::ALIPISCDOC},     {"CSTPISDOC", &Doc::CSTPISDOC},
    {"INCPISCDOC", &Doc::INCPISCDOC},     {"VALPISCDOC", &Doc::VALPISCDOC},
    {"ALIFINCDOC", &Doc::ALIFINCDOC},     {"CSTFINDOC", &Doc::CSTFINDOC},
    {"INCFINCDOC", &Doc::INCFINCDOC},     {"VALFINCDOC", &Doc::VALFINCDOC},
    {"CODAIDFDOC", &Doc::CODAIDFDOC},     {"FORINIDOC", &Doc::FORINIDOC},
    {"FORFINDOC", &Doc::FORFINDOC},       {"INSSUBTDOC", &Doc::INSSUBTDOC},
    {"DTREFEDOC", &Doc::DTREFEDOC},       {"NFCOMPLDOC", &Doc::FINANFEDOC},
    {"NFREFEDOC", &Doc::NFREFEDOC},       {"IDENFEDOC", &Doc::IDENFEDOC},
    {"PROTNFEDOC", &Doc::PROTNFEDOC},     {"NUMPEDDOC", &Doc::NUMPEDDOC},
    {"PREFCOMDOC", &Doc::PREFCOMDOC},     {"TOTPARDOC", &Doc::TOTPARDOC},
    {"VALIOFIMPD", &Doc::campVALIOFIMPD},
};
const ColumnMap<Doc> kCancellationColumns = {
    {"SITUADOC", &Doc::SITUADOC}, {"DATACANDOC", &Doc::DATACANDOC}, {"PROTNFECAN", &Doc::PROTNFECAN}};
const ColumnMap<Doc> kLetterColumns = {
    {"DATCCEDOC", &Doc::DATCCEDOC}, {"NUMEVECCED", &Doc::NUMEVECCED}, {"PROTNFECCE", &Doc::PROTNFECCE}};

constexpr std::pair<const char*, bool Doc::*> kYesNoColumns[] = {{"FRETISSDOC", &Doc::ISFRETISSDOC},
                                                                 {"FRETINSDOC", &Doc::ISFRETINSDOC},
                                                                 {"FRETIRFDOC", &Doc::ISFRETIRFDOC}};
constexpr std::pair<TflgFLAGDOC, bool Doc::*> kYesNoFlags[] = {{flg02DOCEXCECAO, &Doc::ISDOCEXCECAO},
                                                               {flg09FLGNOTDNF, &Doc::ISFLGNOTDNF},
                                                               {flg13NFPROPRDOC, &Doc::ISNFPROPRDOC}};
constexpr std::pair<TflgFLAGDOC, QString Doc::*> kCodeFlags[] = {{flg12CODFRETDOC, &Doc::campCODFRETDOC},
                                                                 {flg16INDPRESDOC, &Doc::INDPRESDOC}};

const ColumnMap<Item> kItemColumns = {
    {"CODANEMER", &Item::MER_CODANEMER},
    {"CODBARMER", &Item::MER_CODBARMER},
    {"CODNCMMER", &Item::MER_CODNCMMER},
    {"CODFISMER", &Item::MER_CODFISMER},
    {"CODMATMER", &Item::MER_CODMATMER},
    {"CODTDEMER", &Item::MER_CODTDEMER},
    {"CODUNIMER", &Item::MER_CODUNIMER},
    {"NUMPCOMER", &Item::MER_NUMPCOMER},
    {"ITEMPCOMER", &Item::MER_ITEMPCOMER},
    {"CUSUNIMER", &Item::MER_CUSUNIMER},
    {"QTDITEMER", &Item::MER_QTDITEMER},
    {"VALITEMER", &Item::MER_VALITEMER},
    {"HISTOPEMER", &Item::MER_HISTOPEMER},
    {"VALCONTMER", &Item::MER_VALCONTMER},
    {"CSOSNMER", &Item::MER_CSOSNMER},
    {"VALCREICMM", &Item::MER_VALCREICMM},
    {"ALIQICMMER", &Item::MER_ALIQICMMER_AliquotaPropria},
    {"CSTICMMER", &Item::MER_CSTICMMER},
    {"INCICMMER", &Item::MER_INCICMMER},
    {"ISEICMMER", &Item::MER_ISEICMMER},
    {"OUTICMMER", &Item::MER_OUTICMMER},
    {"PREDICMMER", &Item::MER_PREDICMMER},
    {"VALICMMER", &Item::MER_VALICMMER},
    {"AICMUFDMER", &Item::MER_AICMUFDMER_AliquotaInterna},
    {"BICMUFDMER", &Item::MER_BICMUFDMER},
    {"PICMFCPMER", &Item::MER_PICMFCPMER},
    {"VICMFCPMER", &Item::MER_VICMFCPMER},
    {"VICMUFDMER", &Item::MER_VICMUFDMER},
    {"VICMUFRMER", &Item::MER_VICMUFRMER},
    {"INCSTRMER", &Item::MER_INCSTRMER},
    {"STRPERMER", &Item::MER_STRPERMER_IVAdoST},
    {"TIPSTRCMER", &Item::MER_TIPSTRCMER},
    {"VALSTRMER", &Item::MER_VALSTRMER},
    {"ALIQIPIMER", &Item::MER_ALIQIPIMER},
    {"CENQIPIMER", &Item::MER_CENQIPIMER},
    {"CSTIPIMER", &Item::MER_CSTIPIMER},
    {"INCIPIMER", &Item::MER_INCIPIMER},
    {"ISEIPIMER", &Item::MER_ISEIPIMER},
    {"NAOCREIPIM", &Item::MER_NAOCREIPIM},
    {"OUTIPIMER", &Item::MER_OUTIPIMER},
    {"UNITRIMER", &Item::MER_UNITRIMER},
    {"VALIPIMER", &Item::MER_VALIPIMER},
    {"ALIPISCMER", &Item::MER_ALIPISCMER},
    {"CSTPISMER", &Item::MER_CSTPISMER},
    {"INCPISCMER", &Item::MER_INCPISCMER},
    {"TIPPISCMER", &Item::MER_TIPPISCMER},
    {"VALPISCMER", &Item::MER_VALPISCMER},
    {"ALIFINCMER", &Item::MER_ALIFINCMER},
    {"CSTFINMER", &Item::MER_CSTFINMER},
    {"INCFINCMER", &Item::MER_INCFINCMER},
    {"TIPFINCMER", &Item::MER_TIPFINCMER},
    {"VALFINCMER", &Item::MER_VALFINCMER},
    {"VALDESCMER", &Item::MER_VALDESCMER},
    {"VALZICMMER", &Item::MER_VALZICMMER},
    {"VALZIPIMER", &Item::MER_VALZIPIMER},
    {"CODCESTMER", &Item::MER_CODCESTMER},
    {"CODNVEMER", &Item::MER_CODNVEMER},
    {"NUMFCIMER", &Item::MER_NUMFCIMER},
    {"PDEVMATMER", &Item::MER_PDEVMATMER},
    {"PERCFCIMER", &Item::MER_PERCFCIMER},
    {"VALDCOMMER", &Item::MER_VALDCOMMER},
    {"VDEVIPIMER", &Item::MER_VDEVIPIMER},
    {"VALFRETMER", &Item::MER_VALFRETMER},
    {"VALOUTRMER", &Item::MER_VALOUTRMER},
    {"VALSEGUMER", &Item::MER_VALSEGUMER},
    {"VALBASIMPR", &Item::MER_VALBASIMPR},
    {"VALIMPIMPR", &Item::MER_VALIMPIMPR},
    {"VALIOFIMPR", &Item::MER_VALIOFIMPR},
    {"VALSISCOMR", &Item::MER_VALSISCOMR},
    {"NUMADICMER", &Item::MER_NUMADICMER},
    {"SEQADICMER", &Item::MER_SEQADICMER},
};

}  // namespace

void readDocumentColumns(const Cursor& record, TmanLIVRODOC& document) {
    for (const auto* columns : {&kDocumentColumns, &kCancellationColumns, &kLetterColumns})
        readColumns(*columns, record, document);
    for (const auto& [column, field] : kYesNoColumns) document.*field = record.text(column) == "S";
    for (const auto& [flag, field] : kYesNoFlags) document.*field = ABREFLAG(record, flag) == "S";
    for (const auto& [flag, field] : kCodeFlags) document.*field = ABREFLAG(record, flag);
    document.NUMNOTADOC = record.text("NUMNOTADOC");
    document.ORIGEMDOC = ABREFLAG(record, flg04ORIGEMDOC);
    document.campTDOCIMPDOC = record.text("DOCIMPDOC").left(1);
    document.campNDOCIMPDOC = record.text("DOCIMPDOC").mid(1) + ABREFLAG(record, flg38a40NDOCIMPDOC);
}

void writeDocumentColumns(Table& record, const TmanLIVRODOC& document) {
    writeColumns(kDocumentColumns, record, document);
    writeCancellationColumns(record, document);
    for (const auto& [column, field] : kYesNoColumns) record.set(column, BOLtoSTR(document.*field));
    QString flags = record.text("FLAG_DOC");
    for (const auto& [flag, field] : kYesNoFlags) flags = withFlag(flags, flag, BOLtoSTR(document.*field));
    for (const auto& [flag, field] : kCodeFlags) flags = withFlag(flags, flag, document.*field);
    setFlags(record, "FLAG_DOC", withFlag(flags, flg38a40NDOCIMPDOC, document.campNDOCIMPDOC.mid(12)));
    record.set("DOCIMPDOC", SIS_LEFTF(document.campTDOCIMPDOC, 1) + document.campNDOCIMPDOC.left(12));
}

void writeCancellationColumns(Table& record, const TmanLIVRODOC& document) {
    writeColumns(kCancellationColumns, record, document);
}

void writeLetterColumns(Table& record, const TmanLIVRODOC& document) {
    writeColumns(kLetterColumns, record, document);
}

// The column of the destination's share is too narrow for 100 %, which stands there as 99.99.

TKTBMERSERePRO readItemColumns(const Cursor& record) {
    Item item;
    readColumns(kItemColumns, record, item);
    item.MER_NUMMATMER = record.integer("NUMMATMER");
    item.MER_ISMOVESTMER = ABREFLAG(record, flg01MOVESTMER) != "N";
    item.MER_ISRESSICMMER = ABREFLAG(record, flg02RESSICMMER) == "S";
    item.MER_PICMPRVMER = record.number("PICMPRVMER") > 99 ? 100 : record.number("PICMPRVMER");
    return item;
}

void writeItemColumns(Table& record, const TKTBMERSERePRO& item) {
    writeColumns(kItemColumns, record, item);
    const QString flags = withFlag(record.text("FLAG_MER"), flg01MOVESTMER, BOLtoSTR(item.MER_ISMOVESTMER));
    setFlags(record, "FLAG_MER", withFlag(flags, flg02RESSICMMER, BOLtoSTR(item.MER_ISRESSICMMER)));
    record.set("PICMPRVMER", item.MER_PICMPRVMER > 99 ? 99.99 : item.MER_PICMPRVMER);
}
