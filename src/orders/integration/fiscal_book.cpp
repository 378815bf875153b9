#include "orders/integration/fiscal_book.h"

#include "company/tax_data.h"
#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/document_completion.h"
#include "fiscal_books/books/document_store.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "nfe_model/xml_message.h"
#include "nfe_model/xml_store.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/record/order_columns.h"
#include "orders/saving/referenced_note.h"
#include "platform/tables/change_group.h"
#include "products/fiscal/cfop.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

using Order = TmanFATURPED;

// What finds the note in the books. A service note stands there under the number that the town has given it.
TmanLIVRODOC identityOf(const StoredOrder& order) {
    TmanLIVRODOC document;
    document.NUMNOTADOC = order.campNUMNFEPED != 0
                              ? PREPARA_NUMEROdoDOCUMENTO(QString::number(order.campNUMNFEPED), 8)
                              : PREPARA_NUMEROdoDOCUMENTO(QString::number(order.campNUMNFPED));
    document.DATCONTDOC = order.campDATCONTPED;
    document.TIPONFDOC = order.campTIPONFPED;
    document.ESPECIEDOC = order.campESPECIEPED;
    document.SERIEDOC = order.campSERIEPED;
    document.CLIFORDOC = order.campCODCLIPED;
    document.VALCONTDOC = order.campVALCONTPED;
    return document;
}

QString referenceOf(const Order& order) {
    if (order.campNFREFEPED != 0 && IDENTIFICAseCFOPdeCUPOM_FISCAL(order.campCODFISPED1))
        return "ECF=" + INTtoSTR_ZEROS(order.campNFREFEPED, 3) +
               " / COO=" + INTtoSTR_ZEROS(order.campNFFAZREFE, 6);
    const QString key = PESQUISA_NF_REFERENCIADA(order).value_or(ReferencedNote()).vtpedNFR_IDENFEPED;
    KMENS_GERAL.clear();  // most notes refer to none
    return key.isEmpty() ? PREPARA_NUMEROdoDOCUMENTO(QString::number(order.campNFREFEPED), 7) : key;
}

void takeHeader(TmanLIVRODOC& document, const Order& order) {
    document.DATAEMIDOC = order.campDATCONTPED;
    document.CODFISDOC = order.campCODFISPED1;
    document.MATBASFATD = order.campMATBASFATP;
    document.KTBOBSDOCFISCO = order.KTBOBSPEDFISCO;
    document.KTBOBSDOCEMPRESA = order.KTBOBSPEDEMPRESA;
    document.IDENFEDOC = order.campIDENFEPED;
    document.PROTNFEDOC = order.campPROTNFEPED;
    document.SITUADOC = order.campSITUAPED;
    document.MEIOPAGDOC = order.campMEIOPAGPED;
    document.INSSUBTDOC = order.INSSUBTPED;
    document.INDPRESDOC = order.INDPRESPED;
    document.REGITRIDOC = order.campREGITRIPED;
    document.DTREFEDOC = order.campDTREFEPED;
    document.FINANFEDOC = order.campFINANFEPED;
    document.ISNFPROPRDOC = true;  // whoever has issued the note that it refers to
    document.NFREFEDOC = referenceOf(order);
    // The party of an entry note is a customer too, whom the books would look for among the suppliers in
    // vain.
    document.omanCONTAAFI = TmanCONTAAFI::asRegistered("C", order.campCODCLIPED);
}

void takeCancellation(TmanLIVRODOC& document, const Order& order) {
    document.DATACANDOC = order.campDATACANPED.isNull() ? znGERAL.DATADIA : order.campDATACANPED;
    document.PROTNFECAN = order.campPROTNFECAN;
    document.KTBDESCRCANDOC = order.KTBDESCRCANPED;
}

void takeTotalsAndTransport(TmanLIVRODOC& document, const Order& order) {
    document.VALCONTDOC = order.campVALCONTPED;
    document.VALDESCDOC = order.campVALDESCPED;
    document.VALLIQDOC = order.campVALLIQPED;
    document.VALZICMDOC = order.campVALZICMPED;
    document.VALZIPIDOC = order.campVALZIPIPED;
    document.campDESPACEDOC = order.campDESPACEPED + chargedAtCustoms(order);
    document.campVALFREDOC = order.campVALFREPED;
    document.campVALSEGDOC = order.campVALSEGPED;
    document.campVALOUTDOC = order.campVALOUTPED + chargedAtCustoms(order);

    document.campCODFRETDOC = order.campCODFRETPED;
    document.campCODTRANDOC = order.campCODTRANPED;
    document.campESTPLACDOC = order.campESTPLACPED;
    document.campTPTRANSDOC = order.campTPTRANSPED;
    document.campPLACADOC = order.campPLACAPED;
    document.campPACESPEDOC = order.campPACESPEPED;
    document.campPACMARCDOC = order.campPACMARCPED;
    document.campPACNUMEDOC = order.campPACNUMEPED;
    document.campPACQTDEDOC = order.campPACQTDEPED;
    document.campPESOBRUDOC = order.campPESOBRUPED;
    document.campPESOLIQDOC = order.campPESOLIQPED;
}

void takeForeignTrade(TmanLIVRODOC& document, const Order& order) {
    document.campDTREGDIDOC = order.campDTREGDIPED;
    document.campTDOCIMPDOC = order.campTDOCIMPPED;
    document.campNDOCIMPDOC = order.campNDOCIMPPED;
    document.campDRAWBACDOC = order.campDRAWBACPED;
    document.campVALBASIMPD = order.campVALBASIMPP;
    document.campVALIMPIMPD = order.campVALIMPIMPP;
    document.campVALSISCOMD = order.campVALSISCOMP;
    document.campVALPISIMPD = order.pisOfImport();
    document.campVALFINIMPD = order.cofinsOfImport();
    document.campVALIOFIMPD = order.campVALIOFIMPP;
    document.campDATEXTDOC = order.campDATEXTPED;
    document.campESTEXTDOC = order.campESTEXTPED;
    document.campLOCEXTDOC = order.campLOCEXTPED;
}

void takeTaxes(TmanLIVRODOC& document, const StoredOrder& order) {
    document.VALCREICMD = order.campVALCREICMP;
    document.ALISIMCDOC = order.campALISIMCPED;
    document.INCICMDOC = order.campINCICMPED;
    document.ISEICMDOC = order.campISEICMPED;
    document.OUTICMDOC = order.campOUTICMPED;
    document.VALICMDOC = order.campVALICMPED;
    document.VICMFCPDOC = order.campVICMFCPPED;
    document.VICMUFDDOC = order.campVICMUFDPED;
    document.VICMUFRDOC = order.campVICMUFRPED;
    document.INCSTRDOC = order.campINCSTRPED;
    document.VALSTRDOC = order.campVALSTRPED;
    document.INCIPIDOC = order.INCIPIPED;
    document.ISEIPIDOC = order.ISEIPIPED;
    document.OUTIPIDOC = order.OUTIPIPED;
    document.VALIPIDOC = order.VALIPIPED;
    document.VDEVIPIDOC = order.VDEVIPIPED;
    document.INCPISCDOC = order.INCPISCPED;
    document.VALPISCDOC = order.VALPISCPED;
    document.INCFINCDOC = order.INCFINCPED;
    document.VALFINCDOC = order.VALFINCPED;
    document.TRIBTOTDOC = order.TRIBTOTPED;
}

// Orders know where their customer was; those of earlier versions don't.
bool isExport(const StoredOrder& order) {
    const QString& state = order.campESTCLIPED;
    return (state.isEmpty() ? TmanCONTAAFI::asRegistered("C", order.campCODCLIPED).campESTADOAFI : state) ==
           "EX";
}

// Services have no PIS and COFINS by line: the whole note is their base, at the company's rates. What was rendered
// in the Simples has none, though its note may be entered when the company has left it, nor has what is exported.
// An issued note has what it owed then.
void takeContributionsOfServices(TmanLIVRODOC& document, const StoredOrder& order) {
    Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(company);
    if (!opened) return;
    const bool isAbroad = isExport(order), owesNone = isAbroad || order.campREGITRIPED == "1";
    const auto take = [&](QString& situation, const char* key, double& rate, const char* companysRate,
                          double& base, double& value) {
        const QString code = isAbroad ? "08" : TiniTRATA(iniFATURAINI).LEITURA_INI("GRAVADOCTOFISCAL", key);
        situation = code.isEmpty() ? "01" : code;
        rate = owesNone ? 0 : company.number(companysRate);
        const bool isNoted = base == 0 && value != 0 && order.campSITUAPED != "N";
        base = order.campVALCONTPED;
        if (!isNoted)
            value = percentOf(base, rate);
        else if (percentOf(base, rate) != value)
            rate = cents(value / base * 100);
    };
    take(document.CSTPISDOC, "CSTPISSERV", document.ALIPISCDOC, "ALIQPISCAL", document.INCPISCDOC,
         document.VALPISCDOC);
    take(document.CSTFINDOC, "CSTFINSERV", document.ALIFINCDOC, "ALIQFINCAL", document.INCFINCDOC,
         document.VALFINCDOC);
}

void takeServices(TmanLIVRODOC& document, const Order& order) {
    takeContributionsOfServices(document, order);
    document.CODVERNFES = order.campCODVERNFEP;
    document.CODSERDOC = order.campCODSERPED;
    document.MUNPREDOC = order.campMUNPREPED;
    document.ALIQISSDOC = order.ALIQISSPED;
    document.ISFRETISSDOC = order.VRETISSPED != 0;
    document.INCISSDOC = document.ISFRETISSDOC ? order.INCISSPED : order.campVALSERPED;
    document.VALISSDOC = order.issOwed();
}

void takeWithholdings(TmanLIVRODOC& document, const Order& order) {
    document.ISFRETIRFDOC = order.VRETIRFPED != 0;
    document.ISFRETINSDOC = order.VRETINSPED != 0;
    TinsFISCAIS installation;
    if (document.ISFRETIRFDOC || document.ISFRETINSDOC) installation.LE_DADOSFISCAIS();
    if (document.ISFRETIRFDOC) {
        document.CODRETIRF = installation.RECIRJINS;
        document.INCIDEIRF = order.VALBASIRFP;
        document.ALIQIRFDOC = order.ALIQIRFPED;
        document.VRETIRFDOC = order.VRETIRFPED;
    }
    if (document.ISFRETINSDOC) {
        document.CODRETINS = installation.RECINSSPRIV;
        document.INCIDEINS = order.VALBASINSP;
        document.ALIQINSDOC = order.ALIQINSPED;
        document.VRETINSDOC = order.VRETINSPED;
    }
    if (order.VRETPISPED != 0 || order.VRETFINPED != 0 || order.VRETCSOPED != 0) {
        document.VALBASPISD = order.VALBASPISP;
        document.VALBASFIND = order.VALBASFINP;
        document.VALBASCSOD = order.VALBASCSOP;
        document.VRETPISDOC = order.VRETPISPED;
        document.VRETFINDOC = order.VRETFINPED;
        document.VRETCSODOC = order.VRETCSOPED;
    }
}

void takeTaxes(TKTBMERSERePRO& item, const TTKTBPEMSERePRO& line) {
    item.MER_CSOSNMER = line.PEM_CSOSNPEM;
    item.MER_VALCREICMM = line.PEM_VALCREICMM;
    item.MER_ALIQICMMER_AliquotaPropria = line.PEM_ALIQICMPEM_AliquotaPropria;
    item.MER_CSTICMMER = line.PEM_CSTICMPEM;
    item.MER_INCICMMER = line.PEM_INCICMPEM;
    item.MER_ISEICMMER = line.PEM_ISEICMPEM;
    item.MER_OUTICMMER = line.PEM_OUTICMPEM;
    item.MER_PREDICMMER = line.PEM_PREDICMPEM;
    item.MER_VALICMMER = line.PEM_VALICMPEM;

    item.MER_AICMUFDMER_AliquotaInterna = line.PEM_AICMUFDPEM_AliquotaInterna;
    item.MER_PICMPRVMER = line.PEM_PICMPRVPEM;
    item.MER_VICMUFDMER = line.PEM_VICMUFDPEM;
    item.MER_VICMUFRMER = line.PEM_VICMUFRPEM;
    item.MER_BICMUFDMER = line.PEM_BICMUFDPEM;
    item.MER_PICMFCPMER = line.PEM_PICMFCPPEM;
    item.MER_VICMFCPMER = line.PEM_VICMFCPPEM;
    item.MER_INCSTRMER = line.PEM_INCSTRPEM;
    item.MER_STRPERMER_IVAdoST = line.PEM_STRPERPEM_IVAdoST;
    item.MER_TIPSTRCMER = line.PEM_TIPSTRCPEM;
    item.MER_VALSTRMER = line.PEM_VALSTRPEM;

    item.MER_ALIQIPIMER = line.PEM_ALIQIPIPEM;
    item.MER_CENQIPIMER = line.PEM_CENQIPIPEM;
    item.MER_CSTIPIMER = line.PEM_CSTIPIPEM;
    item.MER_INCIPIMER = line.PEM_INCIPIPEM;
    item.MER_ISEIPIMER = line.PEM_ISEIPIPEM;
    item.MER_OUTIPIMER = line.PEM_OUTIPIPEM;
    item.MER_VALIPIMER = line.PEM_VALIPIPEM;
    item.MER_PDEVMATMER = line.PEM_PDEVMATPEM;
    item.MER_VDEVIPIMER = line.PEM_VDEVIPIPEM;

    item.MER_ALIPISCMER = line.PEM_ALIPISCPEM;
    item.MER_CSTPISMER = line.PEM_CSTPISPEM;
    item.MER_INCPISCMER = line.PEM_INCPISCPEM;
    item.MER_TIPPISCMER = line.PEM_TIPPISCPEM;
    item.MER_VALPISCMER = line.PEM_VALPISCPEM;
    item.MER_ALIFINCMER = line.PEM_ALIFINCPEM;
    item.MER_CSTFINMER = line.PEM_CSTFINPEM;
    item.MER_INCFINCMER = line.PEM_INCFINCPEM;
    item.MER_TIPFINCMER = line.PEM_TIPFINCPEM;
    item.MER_VALFINCMER = line.PEM_VALFINCPEM;
}

// Of notes from abroad alone.
void takeImport(TKTBMERSERePRO& item, const TTKTBPEMSERePRO& line) {
    item.MER_VALBASIMPR = line.PEM_VALBASIMPM;
    item.MER_VALIMPIMPR = line.PEM_VALIMPIMPM;
    item.MER_VALIOFIMPR = line.PEM_VALIOFIMPM;
    item.MER_VALSISCOMR = line.PEM_VALSISCOMM;
    item.MER_NUMADICMER = line.PEM_NUMADICPEM;
    item.MER_SEQADICMER = line.PEM_SEQADICPEM;
}

TKTBMERSERePRO itemOf(const TTKTBPEMSERePRO& line) {
    TKTBMERSERePRO item;
    item.MER_ISMOVESTMER = line.PEM_ISMOVESTPEM;
    item.MER_CODMATMER = line.PEM_CODMATPEM;
    item.MER_CODTDEMER = line.PEM_CODTDEPEM;
    item.MER_CODUNIMER = line.PEM_CODUNIPEM;
    item.MER_CODFISMER = line.PEM_CODFISPEM;
    item.MER_CODBARMER = line.PEM_CODBARPEM;
    item.MER_CODNCMMER = line.PEM_CODNCMPEM;
    item.MER_CODCESTMER = line.PEM_CODCESTPEM;
    item.MER_CODNVEMER = line.PEM_CODNVEPEM;
    item.MER_NUMFCIMER = line.PEM_NUMFCIPEM;
    item.MER_PERCFCIMER = line.PEM_PERCFCIPEM;
    item.MER_NUMPCOMER = line.PEM_NUMPCOPEM;
    item.MER_ITEMPCOMER = line.PEM_ITEMPCOPEM;
    item.MER_HISTOPEMER = line.PEM_TBDESCRMATSER.value(0);

    item.MER_QTDITEMER = line.PEM_QTDITEPEM;
    item.MER_CUSUNIMER = priceOfOne(line);
    item.MER_VALITEMER = line.PEM_VALITEPEM;
    item.MER_VALCONTMER = line.PEM_VALCONTPEM;
    item.MER_VALDCOMMER = line.PEM_VALDCOMPEM;
    item.MER_VALDESCMER = line.PEM_VALDESCPEM;
    item.MER_VALZICMMER = line.PEM_VALZICMPEM;
    item.MER_VALZIPIMER = line.PEM_VALZIPIPEM;
    item.MER_VALFRETMER = line.PEM_VALFRETPEM;
    item.MER_VALOUTRMER = line.PEM_VALOUTRPEM;
    item.MER_VALSEGUMER = line.PEM_VALSEGUPEM;

    takeTaxes(item, line);
    return item;
}

// The last line decides the document's situation codes, the last that has a rate its rates.
void takeItems(TmanLIVRODOC& document, const Order& order) {
    for (const TTKTBPEMSERePRO& line : liveLines(order.KTBPEDPRODUTOS)) {
        TKTBMERSERePRO& item = document.KTBMERSERePRO.emplace_back(itemOf(line));
        if (order.campCODFISPED1.startsWith('3')) takeImport(item, line);
        item.MER_VALOUTRMER += chargedAtCustoms(order, line);
        if (wasWithheldEarlier(order, line)) item.MER_INCSTRMER = item.MER_VALSTRMER = 0;
        document.CSTPISDOC = line.PEM_CSTPISPEM;
        document.CSTFINDOC = line.PEM_CSTFINPEM;
        if (line.PEM_ALIPISCPEM != 0) document.ALIPISCDOC = line.PEM_ALIPISCPEM;
        if (line.PEM_ALIFINCPEM != 0) document.ALIFINCDOC = line.PEM_ALIFINCPEM;
    }
}

// Billing's "00000007" is an NFS-e, and never the RPS "000007" of that day.
bool isInBooks(const TmanLIVRODOC& document) {
    if (!LIVRODOC_DBSEEK(document, msgSEM_MENSAGEM)) return false;
    const QString stored = DMLIVROS.TBLIVRODOC.text("NUMNOTADOC");
    return ABREFLAG(flg04ORIGEMDOC) != "F" || placesOfNote(document.NUMNOTADOC).contains(stored);
}

// A month that can't be opened may well hold the note: that is a failure.
bool changeIfInBooks(const TmanLIVRODOC& document, bool (*change)(const TmanLIVRODOC&)) {
    if (!znGERAL.keepsBooks() || document.DATCONTDOC.isNull()) return true;
    const TabrfecLIVRODOC book(document.DATCONTDOC.month(), msgSEM_MENSAGEM);
    if (!book) return false;
    if (isInBooks(document)) return change(document);
    KMENS_GERAL.clear();
    return true;
}

// The authorised note itself tells it, whether there are books or not. Who receives a test is nobody.
bool takeRecipient(TmanCONTAAFI& customer, const QString& key) {
    using namespace TznxmlTRATA;
    const QString file = key.isEmpty() ? QString() : authorisedNoteAsFiled(key);
    const auto note = file.isEmpty() ? std::nullopt : LEITURA_XMLtoXMLDOCUMENTeTEXTO(file, msgSEM_MENSAGEM);
    KMENS_GERAL.clear();
    const auto textOf = [&](const QStringList& path) {
        return EXTRAE(*note, QStringList{"nfeProc", "NFe", "infNFe"} + path);
    };
    if (!note || textOf({"ide", "tpAmb"}) != "1") return false;
    const auto orNone = [](const QString& number) { return number.isEmpty() ? "ISENTO" : number; };
    const auto address = [&](const char* element) { return textOf({"dest", "enderDest", element}); };
    // Notes have no accents, and those of earlier versions a double quote for each apostrophe. What the
    // register still says in the same words stays as it is written there.
    const auto asEarlier = [](const QString& text) { return TEXTOparaXML(text).replace('\'', '"'); };
    const auto take = [&](QString& text, const QString& written) {
        if (asEarlier(text) != asEarlier(written)) text = written;
    };
    customer.campCGCCPFAFI = orNone(textOf({"dest", "CNPJ"}) + textOf({"dest", "CPF"}));
    // Digits only, also of a rural producer's "P".
    if (const QString registration = orNone(textOf({"dest", "IE"}));
        EXTRAE_NUMEROS(customer.campINSCRAFI) != registration)
        customer.campINSCRAFI = registration;
    take(customer.campRAZSOCAFI, textOf({"dest", "xNome"}));
    take(customer.campENDEREAFI, address("xLgr"));
    take(customer.campNUMENDAFI, address("nro"));
    take(customer.campCOMPENDAFI, address("xCpl"));
    take(customer.campBAIRROAFI, address("xBairro"));
    // Notes name no city abroad.
    if (const QString state = address("UF"); state != "EX" || customer.campESTADOAFI != state) {
        take(customer.campCIDADEAFI, address("xMun"));
        customer.campESTADOAFI = state;
    }
    customer.campCEPAFI = TRATAMENTOdeCEP(cepTRCEP8toCEP9, address("CEP"), {});
    return true;
}

// An RPS that went to the books before the town had numbered it gives way to its NFS-e. What was typed into
// the books is not the billing's to delete.
bool removeRpsOf(Order note) {
    if (note.campNUMNFEPED == 0) return true;
    note.campNUMNFEPED = 0;
    return changeIfInBooks(identityOf(note), [](const TmanLIVRODOC& rps) {
        return ABREFLAG(flg04ORIGEMDOC) != "F" || LIVRODOC_FINALIZAEXCLUSAO(rps);
    });
}

}  // namespace

TmanLIVRODOC PREPARACAOdoDOCTO_FISCAL(const TmanFATURPED& order) {
    REGISTRA("PREPARACAOdoDOCTO_FISCAL");
    TmanLIVRODOC document = identityOf(order);
    takeHeader(document, order);
    if (order.isCancelled()) takeCancellation(document, order);
    takeTotalsAndTransport(document, order);
    takeForeignTrade(document, order);
    takeTaxes(document, order);
    if (order.campCONTEUDPED == "S") takeServices(document, order);
    takeWithholdings(document, order);
    takeItems(document, order);
    return document;
}

TmanCONTAAFI customerOfNote(const StoredOrder& order) {
    TmanCONTAAFI customer = TmanCONTAAFI::asRegistered("C", order.campCODCLIPED);
    if (takeRecipient(customer, order.campIDENFEPED)) return customer;
    if (!znGERAL.keepsBooks() || order.campDATCONTPED.isNull()) return customer;
    const TabrfecLIVRODOC book(order.campDATCONTPED.month(), msgSEM_MENSAGEM);
    // Whoever brings goods back is filed among the suppliers.
    TmanCONTAAFI then;
    if (book && isInBooks(identityOf(order)) &&
        then.RECUPERACAOdoARQUIVO_FISCAL(order.campTIPONFPED, order.campCODCLIPED,
                                         DMLIVROS.TBLIVRODOC.text("SEQCODDOC")))
        customer = then;
    KMENS_GERAL.clear();
    return customer;
}

TmanCONTAAFI customerOfNote(const Cursor& order, const Cursor& customer, bool isWhole) {
    if (customer.date("DATAALT") < order.date("DATCONTPED"))
        return TmanCONTAAFI::ofCustomer(customer, isWhole);
    StoredOrder note;
    readOrderRecord(order, note);
    return customerOfNote(note);
}

ContributionsOfNote contributionsOf(const StoredOrder& order) {
    TmanLIVRODOC document;
    takeTaxes(document, order);
    if (order.campCONTEUDPED == "S") takeContributionsOfServices(document, order);
    return {document.VALPISCDOC, document.VALFINCDOC};
}

void noteContributions(StoredOrder& order) {
    if (order.campCONTEUDPED != "S") return;
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    if (!company) return;  // its document will have the rates of its own day
    // The former version takes a note with a base for one of goods: it would reach the books without its CST.
    order.INCPISCPED = order.INCFINCPED = 0;
    order.VALPISCPED = order.VALFINCPED = 0;  // those of another day
    const auto [pis, cofins] = contributionsOf(order);
    order.VALPISCPED = pis;
    order.VALFINCPED = cofins;
}

bool writeBookDocument(const TmanFATURPED& order) {
    if (!znGERAL.keepsBooks()) return true;
    const TmanLIVRODOC document = PREPARACAOdoDOCTO_FISCAL(order);
    ChangeGroup changes;
    if (!removeRpsOf(order) || !LIVRODOC_ATUALIZA_MANUT(document, "F") ||
        (order.isCancelled() && !LIVRODOC_GRAVA_CANCELAMENTO(document)))
        return false;
    changes.commit();
    return true;
}

bool EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(const TmanFATURPED& order, TftFUNCOES action) {
    REGISTRA("EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL");
    TmanLIVRODOC document = identityOf(order);
    document.SITUADOC = "C";
    takeCancellation(document, order);
    return changeIfInBooks(document,
                           action == ftEXCLUSAO ? LIVRODOC_FINALIZAEXCLUSAO : LIVRODOC_GRAVA_CANCELAMENTO);
}

bool writeBookLetter(const TmanFATURPED& order, int sequence, const QString& protocol) {
    TmanLIVRODOC document = identityOf(order);
    document.DATCCEDOC = znGERAL.DATADIA;
    document.NUMEVECCED = sequence;
    document.PROTNFECCE = protocol;
    document.KTBDESCRCCEDOC = order.KTBDESCRCCEPED;
    return changeIfInBooks(document, LIVRODOC_GRAVA_CARTAdeCORRECAO);
}
