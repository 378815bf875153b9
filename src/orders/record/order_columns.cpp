#include "orders/record/order_columns.h"

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/column_map.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "orders/record/order_flags.h"

namespace {

using Order = StoredOrder;

// Fixed once the note is issued.
const ColumnMap<Order> kFiscalColumns = {
    {"CODCLIPED", &Order::campCODCLIPED},   {"CODFISPED1", &Order::campCODFISPED1},
    {"CODTCPPED", &Order::campCODTCPPED},   {"DATAPED", &Order::campDATAPED},
    {"EMITENFPED", &Order::campEMITENFPED}, {"SITUAPED", &Order::campSITUAPED},
    {"ESPECIEPED", &Order::campESPECIEPED}, {"SERIEPED", &Order::campSERIEPED},
    {"INFPAGPED", &Order::campMEIOPAGPED},  {"FORMAPGPED", &Order::campINFOPAGPED},
    {"MATBASFATP", &Order::campMATBASFATP}, {"MESREFFAT", &Order::campMESREFFAT},
    {"NOMENAT", &Order::campNOMENATPED},    {"GRANFEPED", &Order::campGRANFEPED},
    {"DBASFATPED", &Order::campDBASFATPED}, {"CODSERPED", &Order::campCODSERPED},
    {"MUNPREPED", &Order::campMUNPREPED},   {"LIT_NFTCP", &Order::campLIT_NFTCP},
    {"TOTPARCPED", &Order::campTOTPARCPED}, {"VECTOPED", &Order::campVECTOPED},
    {"TIPOSERPED", &Order::campTIPOSERPED}, {"REGITRIPED", &Order::campREGITRIPED},
    {"VALCONTPED", &Order::campVALCONTPED}, {"VALDESCPED", &Order::campVALDESCPED},
    {"VALLIQPED", &Order::campVALLIQPED},   {"VALMATPED", &Order::campVALMATPED},
    {"VALSERPED", &Order::campVALSERPED},   {"DESRETPED", &Order::campDESRETPED},
    {"PERRETPED", &Order::campPERRETPED},   {"PERZICMPED", &Order::campPERZICMPED},
    {"PERZIPIPED", &Order::campPERZIPIPED}, {"VALZICMPED", &Order::campVALZICMPED},
    {"VALZIPIPED", &Order::campVALZIPIPED}, {"VALCOMIPED", &Order::campVALCOMIPED},
    {"DESPACEPED", &Order::campDESPACEPED}, {"VALFREPED", &Order::campVALFREPED},
    {"VALOUTPED", &Order::campVALOUTPED},   {"VALSEGPED", &Order::campVALSEGPED},
    {"ALISIMCPED", &Order::campALISIMCPED}, {"VALCREICMP", &Order::campVALCREICMP},
    {"INCICMPED", &Order::campINCICMPED},   {"ICMISENTO", &Order::campISEICMPED},
    {"ICMOUTRAS", &Order::campOUTICMPED},   {"VALICMPED", &Order::campVALICMPED},
    {"VICMFCPPED", &Order::campVICMFCPPED}, {"VICMUFDPED", &Order::campVICMUFDPED},
    {"VICMUFRPED", &Order::campVICMUFRPED}, {"INCSTRPED", &Order::campINCSTRPED},
    {"VALSTRPED", &Order::campVALSTRPED},   {"INCIPIPED", &Order::INCIPIPED},
    {"ISEIPIPED", &Order::ISEIPIPED},       {"OUTIPIPED", &Order::OUTIPIPED},
    {"VALIPIPED", &Order::VALIPIPED},       {"VDEVIPIPED", &Order::VDEVIPIPED},
    {"INCPISCPED", &Order::INCPISCPED},     {"VALPISCPED", &Order::VALPISCPED},
    {"INCFINCPED", &Order::INCFINCPED},     {"VALFINCPED", &Order::VALFINCPED},
    {"DTREGDIPED", &Order::campDTREGDIPED}, {"DRAWBACPED", &Order::campDRAWBACPED},
    {"VALBASIMPP", &Order::campVALBASIMPP}, {"VALIMPIMP", &Order::campVALIMPIMPP},
    {"VALIOFIMPP", &Order::campVALIOFIMPP}, {"VALSISCOMP", &Order::campVALSISCOMP},
    {"VALPISIMPP", &Order::campVALPISIMPP}, {"VALFINIMPP", &Order::campVALFINIMPP},
    {"DATEXTPED", &Order::campDATEXTPED},   {"ESTEXTPED", &Order::campESTEXTPED},
    {"LOCEXTPED", &Order::campLOCEXTPED},   {"DESLOCXPED", &Order::campDESLOCXPED},
    {"DTREFEPED", &Order::campDTREFEPED},   {"NFREFEPED", &Order::campNFREFEPED},
    {"NFFAZREFE", &Order::campNFFAZREFE},   {"CHVIBPTPED", &Order::CHVIBPTPED},
    {"ALIQFEDPED", &Order::ALIQFEDPED},     {"ALIQESTPED", &Order::ALIQESTPED},
    {"ALIQMUNPED", &Order::ALIQMUNPED},     {"ALIQTOTPED", &Order::ALIQTOTPED},
    {"TRIBFEDPED", &Order::TRIBFEDPED},     {"TRIBESTPED", &Order::TRIBESTPED},
    {"TRIBMUNPED", &Order::TRIBMUNPED},     {"TRIBTOTPED", &Order::TRIBTOTPED},
    {"ALIQISSPED", &Order::ALIQISSPED},     {"VALBASISSP", &Order::INCISSPED},
    {"VALISSRPED", &Order::VRETISSPED},     {"VALISSCPED", &Order::VALISSCPED},
    {"ALIQIRFPED", &Order::ALIQIRFPED},     {"VALBASIRFP", &Order::VALBASIRFP},
    {"VRETIRFPED", &Order::VRETIRFPED},     {"ALIQINSPED", &Order::ALIQINSPED},
    {"VALBASINSP", &Order::VALBASINSP},     {"VRETINSPED", &Order::VRETINSPED},
    {"ALIQPISPED", &Order::ALIQPISPED},     {"VALBASPISP", &Order::VALBASPISP},
    {"VALRETPIS", &Order::VRETPISPED},      {"ALIQFINPED", &Order::ALIQFINPED},
    {"VALBASFINP", &Order::VALBASFINP},     {"VALRETFIN", &Order::VRETFINPED},
    {"ALIQCSOPED", &Order::ALIQCSOPED},     {"VALBASCSOP", &Order::VALBASCSOP},
    {"VALRETCSO", &Order::VRETCSOPED},
};
const ColumnMap<Order> kCorrectableColumns = {
    {"CODDESPED", &Order::campCODDESPED},   {"CODVENPED", &Order::campCODVENPED},
    {"COMIVENPED", &Order::campCOMIVENPED}, {"DTDEMDEV", &Order::campDTDEMDEV},
    {"DSAIMERPED", &Order::campDSAIMERPED}, {"EMITDUPPED", &Order::campEMITDUPPED},
    {"NUMCOTPED", &Order::campNUMCOTPED},   {"CONTEUDPED", &Order::campCONTEUDPED},
    {"INSSUBTPED", &Order::INSSUBTPED},     {"NUMPCOPED", &Order::campNUMPCOPED},
    {"CODTRANPED", &Order::campCODTRANPED}, {"ESTPLACPED", &Order::campESTPLACPED},
    {"TPTRANSPED", &Order::campTPTRANSPED}, {"PLACAPED", &Order::campPLACAPED},
    {"PACESPEPED", &Order::campPACESPEPED}, {"PACMARCPED", &Order::campPACMARCPED},
    {"PACNUMEPED", &Order::campPACNUMEPED}, {"PACQTDEPED", &Order::campPACQTDEPED},
    {"PESOBRUPED", &Order::campPESOBRUPED}, {"PESOLIQPED", &Order::campPESOLIQPED},
    {"CODCCCPED", &Order::campCODCCCPED},   {"CODTCOPED", &Order::campCODTCOPED},
    {"CODEVEBAIP", &Order::campCODEVEBAIP}, {"CODEVEPED", &Order::campCODEVEPED},
    {"CODPRJPED", &Order::campCODPRJPED},   {"CODTCCPED", &Order::campCODTCCPED},
    {"PREREFEPED", &Order::campPREREFEPED},
};
// Written when the order is made, and as things happen to it.
const ColumnMap<Order> kHistoryColumns = {
    {"NUMEROPED", &Order::campNUMEROPED},   {"ORIGEMPED", &Order::campORIGEMPED},
    {"NUMNFPED", &Order::campNUMNFPED},     {"DATCONTPED", &Order::campDATCONTPED},
    {"DTFAZREFE", &Order::campDTFAZREFE},   {"IDENFEPED", &Order::campIDENFEPED},
    {"DATNFEPED", &Order::campDATNFEPED},   {"HORNFEPED", &Order::campHORNFEPED},
    {"NUMLOTEPED", &Order::campNUMLOTEPED}, {"RECNFEPED", &Order::campRECNFEPED},
    {"PROTNFEPED", &Order::campPROTNFEPED}, {"NUMNFEPED", &Order::campNUMNFEPED},
    {"CODVERNFEP", &Order::campCODVERNFEP}, {"DATEMINFE", &Order::campDATEMINFE},
    {"HOREMINFE", &Order::campHOREMINFE},   {"DATACAN", &Order::campDATACANPED},
    {"PROTNFECAN", &Order::campPROTNFECAN},
};

struct CodeFlag {
    TflgFLAGPED flag;
    QString Order::*field;
    OrderPart part;
};
const CodeFlag kCodeFlags[] = {
    {flg01CODTRIBPED, &Order::campCODTRIBPED, OrderPart::Fiscal},
    {flg02DESTMERPED, &Order::campDESTMERPED, OrderPart::Fiscal},
    {flg04CODFRETPED, &Order::campCODFRETPED, OrderPart::Correctable},
    {flg05INDPRESPED, &Order::INDPRESPED, OrderPart::Correctable},
    {flg06NFDEMOPED, &Order::campNFDEMOPED, OrderPart::Correctable},
    {flg07TIPONFPED, &Order::campTIPONFPED, OrderPart::Fiscal},
    {flg12RETISSPED, &Order::RETISSPED, OrderPart::Fiscal},
    {flg13FINANFEPED, &Order::campFINANFEPED, OrderPart::Fiscal},
    {flg18ORIGALIPED, &Order::ORIGALIPED, OrderPart::Correctable},
    {flg31a40PEDIDOARQ, &Order::campPEDIDOARQ, OrderPart::Fiscal},
    {flg41ESTCLIPED, &Order::campESTCLIPED, OrderPart::Fiscal},
    {flg43CONTICMPED, &Order::campCONTICMPED, OrderPart::Fiscal},
    {flg47CLIRETPED, &Order::campCLIRETPED, OrderPart::Fiscal},
    {flg51a56INFORMADOS, &Order::campINFORMADOS, OrderPart::Fiscal},
    {flg57COMINFORMADA, &Order::campCOMINFORMADA, OrderPart::Correctable},
};

struct SwitchFlag {
    TflgFLAGPED flag;
    bool Order::*field;
    OrderPart part;
    bool whenBlank;
};
const SwitchFlag kSwitchFlags[] = {
    {flg08EMIETIPED, &Order::ISEMIETIPED, OrderPart::Fiscal, false},
    {flg17SOMICMTOT, &Order::campISSOMICMTOT, OrderPart::Correctable, true},
    {flg20NFPROPRPED, &Order::campISNFPROPRPED, OrderPart::Fiscal, true},
};

constexpr int kCustomerDocumentWidth = 13;  // its date follows
constexpr int kImportDocumentWidth = 12;    // the rest stands among the switches

}  // namespace

void readOrderRecord(const Cursor& record, StoredOrder& order) {
    for (const auto* columns : {&kFiscalColumns, &kCorrectableColumns, &kHistoryColumns})
        readColumns(*columns, record, order);
    if (order.campMEIOPAGPED.isEmpty()) order.campMEIOPAGPED = "99";  // of a time when notes had none

    const QString flags = record.text("FLAG_PED");
    for (const CodeFlag& code : kCodeFlags) order.*code.field = flagOf(flags, code.flag);
    if (order.INDPRESPED.isEmpty()) order.INDPRESPED = "9";
    for (const SwitchFlag& option : kSwitchFlags) {
        const QString value = flagOf(flags, option.flag);
        order.*option.field = option.whenBlank ? value != "N" : value == "S";
    }

    order.campORIGENSPED = flagOf(flags, flg48a50ORIGENS) + flagOf(flags, flg58a60ORIGENS);
    order.campVALCOTPED = quotedRateOf(record);

    const QString customerDocument = record.text("NFDOCLIPED"), importDocument = record.text("DOCIMPPED");
    order.NFDOCLIPEDNUM = customerDocument.left(kCustomerDocumentWidth).trimmed();
    order.NFDOCLIPEDDAT = TznOBRVCL::CTOD(customerDocument.mid(kCustomerDocumentWidth));
    order.campTDOCIMPPED = importDocument.left(1).trimmed();
    order.campNDOCIMPPED = importDocument.mid(1) + flagOf(flags, flg44a46NDOCIMPPED);
}

void setOrderPart(Table& record, const StoredOrder& order, OrderPart part) {
    if (part == OrderPart::Fiscal) {
        writeColumns(kFiscalColumns, record, order);
        const bool hasRoom = order.campVALCOTPED < 100000;
        record.set("PEDVALOR8", hasRoom ? order.campVALCOTPED * 10000 : 0);
        record.set("DOCIMPPED",
                   SIS_LEFTF(order.campTDOCIMPPED, 1) + order.campNDOCIMPPED.left(kImportDocumentWidth));
    } else {
        writeColumns(kCorrectableColumns, record, order);
        record.set("NFDOCLIPED", SIS_LEFTF(order.NFDOCLIPEDNUM, kCustomerDocumentWidth) +
                                     order.NFDOCLIPEDDAT.toString("dd/MM/yy"));
    }
    QString flags = record.text("FLAG_PED");
    for (const CodeFlag& code : kCodeFlags)
        if (code.part == part) flags = withFlag(flags, code.flag, order.*code.field);
    for (const SwitchFlag& option : kSwitchFlags)
        if (option.part == part) flags = withFlag(flags, option.flag, order.*option.field ? "S" : "N");
    if (part == OrderPart::Fiscal) {
        flags = withFlag(flags, flg44a46NDOCIMPPED, order.campNDOCIMPPED.mid(kImportDocumentWidth));
    } else {
        flags = withFlag(flags, flg48a50ORIGENS, order.campORIGENSPED.left(3));
        flags = withFlag(flags, flg58a60ORIGENS, order.campORIGENSPED.mid(3));
    }
    setFlags(record, "FLAG_PED", flags);
}

void setOrderColumn(Table& record, const StoredOrder& order, const QString& column) {
    if (QStringList{"DATAINC", "DATAALT", "DATAIMP"}.contains(column))
        return record.set(column, znGERAL.DATADIA);
    if (column.startsWith("QUEM")) return record.set(column, znGERAL.CODIGOUSU);
    if (column == "HORAINC") return record.set(column, TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8));
    for (const auto* columns : {&kHistoryColumns, &kFiscalColumns, &kCorrectableColumns})
        for (const auto& mapped : *columns)
            if (column == mapped.column) return writeColumns<Order>({mapped}, record, order);
    throw TableError(TableError::NoSuchColumn, "O pedido não tem esse campo.", record.fileName(), column);
}
