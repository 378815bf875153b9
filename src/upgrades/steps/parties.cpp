// The steps of the tables of customers, suppliers and contracts.
#include "framework/codes/dates.h"
#include "upgrades/steps/table_upgrades.h"

using enum WhenMissing;

namespace {

void widenMonths(Table& service) {
    for (const char* month : {"DTINICOBR", "DTMOEDA"})
        service.set(month, TznDATAS::MES_CONVERTE(dtINV_MMbAA5_MMbAAAA7, service.text(month)));
    service.set("DATPRXREA", service.date("DTPROX").toString("MM/yyyy"));
}

void fillServiceStart(Table& service) {
    service.set("DATINISER", firstDayOf(service.text("DTINICOBR")));
    service.set("TURNOSER", "A");
}

}  // namespace

// clang-format off
const TableUpgrade TverCONTACLI{
    .name = "CONTACLI",
    .files = {namedBy("CADCLI", "CONTACLI")},
    .steps = {
        {11, lacks("CODADMCLI"),
         "rename NUMNF ULTNNFCLI N6, add CODADMCLI C14, add EMAINFECLI C40"},
        {12, lacks("DATCOTCLI"),
         "add CODTRACLI C14, add CODFISCLI C5, add DATCOTCLI D, add ULTCOTCLI N6, add QTDCOTCLI N6"},
        {13, lacks("PERDESCLI"),
         "rename CODCONTA CODCONTACL C12, rename CODTCC CODTCCCLI C8, rename CODTCP CODTCPCLI C3, "
         "rename CODVEN CODVENCLI C11, add PERDESCLI N5.2"},
        {14, lacks("CODARECLI"),
         "rename CCM CCMCLI C11, retype CODFISCLI C15, retype EMPRESA C60, rename NOME NOMECONT C40, "
         "rename OBS OBSCLI C40, add EMAICOPCLI C40, add CODARECLI C10, add HOMEPGCLI C60, "
         "add CRCCLI C25, add CODCOMCLI C3, add NUMENDCLI C20, add COMPENDCLI C20, add DATGERIN86 D"},
        {15, lacks("VALORCLI1"),
         "add VALORCLI1 N10.2, retype EMAICOPCLI C60, retype EMAINFECLI C60, retype EMAILCLI C60"},
        {16, lacks("AGERECCLI"),
         "add AGERECCLI C6, add BANRECCLI C3, add CCCRECCLI C12, add DATOPCDEB D, add DATCANDEB D, "
         "add OPCDEBCLI C1, add TIPCCCCLI C1"},
        {17, lacks("NOMEFANCLI"),
         "add NOMEFANCLI C50, rename EMPRESA RAZSOCCLI C60, retype CODTCCCLI C25"},
        {18, lacks("CODANTACLI"),
         "add CODANTACLI C10, rename QTDE QTDCOMACLI N6, rename TOTALCZ TOTALCZCLI N15.2, "
         "rename TOTALMO TOTALMOCLI N11.2, rename SACAVAL SACAVALCLI C40"},
        {19, lacks("ULTMESLCLI"),
         "add ULTMESLCLI C7, rename VALORNF ULTFATCLI N15.2, rename MESREFCOM ULTMESSCLI C7"},
        {20, lacks("TOKCARCCLI"),
         "add TOKCARCCLI C40, add VALCARCCLI C7, add SITUATICLI C1, rename CEP CEPCLI C9, "
         "rename CGC CGCCLI C14, rename INSCR INSCRCLI C16, rename ATIVECON ATIECONCLI C10, "
         "rename CODIGO CODIGOCLI C10",
         everyRecordGets("SITUATICLI", "A")},
        {21, lacks("DOCEXTECLI"),
         "add DOCEXTECLI C20, rename CODMOE CODMOECLI C4, rename HISTMAN HISTMANCLI C40"},
        {22, lacks("CELULARCLI"),
         "rename BAIRROEND BAIRROCLI C20, rename CIDADE CIDADECLI C25, rename ENDERECO ENDERECLI C40, "
         "rename ESTADO ESTADOCLI C2, rename FAXTELEX FAXCLI C20, rename NOMECONT NOMECONCLI C40, "
         "rename TELEFONE TELEFOCLI C20, add DATNASCCLI D, add IMAGEMCLI C40, add CELULARCLI C20"},
    },
};

const TableUpgrade TverCONTAFOR{
    .name = "CONTAFOR",
    .files = {namedBy("CADFOR", "CONTAFOR")},
    .steps = {
        {6, hasOtherWidth("CODTCC", 8),
         "retype CODTCC C8"},
        {7, lacks("CODPRJFOR"),
         "add CODPRJFOR C10, add EMAILFOR C40, add DATPDCFOR D, add RECPDCFOR D, add ULTPDCFOR N6, "
         "add QTDPDCFOR N6, add DATCTCFOR D, add RECCTCFOR D, add ULTCTCFOR N6, add QTDCTCFOR N6, "
         "rename OBS OBSFOR C40, rename CODTCC CODTCCFOR C8"},
        {8, lacks("CODAREFOR"),
         "retype EMPRESA C60, rename NOME NOMECONT C40, add CODAREFOR C10, add HOMEPGFOR C60, "
         "add CRCFOR C25, add NUMENDFOR C20, add COMPENDFOR C20"},
        {9, lacks("VALORFOR1"),
         "add VALORFOR1 N10.2, retype EMAILFOR C60"},
        {10, lacks("NOMEFANFOR"),
         "add NOMEFANFOR C50, add INSCSUFFOR C15, rename AGENCIA AGEPAGFOR C6, rename BANCO BANPAGFOR C3, "
         "rename CODCONTA CCCPAGFOR C12, rename EMPRESA RAZSOCFOR C60, retype CODTCCFOR C25"},
        {11, lacks("CODVINCFOR"),
         "add CODVINCFOR C20, add SITUATIFOR C1, rename QTDE QTDCOMAFOR N6, "
         "rename TOTALCZ TOTALCZFOR N15.2, rename TOTALMO TOTALMOFOR N11.2, rename CEP CEPFOR C9, "
         "rename CGC CGCFOR C14, rename INSCR INSCRFOR C16, rename ATIVECON ATIECONFOR C10, "
         "rename CODIGO CODIGOFOR C10",
         everyRecordGets("SITUATIFOR", "A")},
        {12, lacks("CELULARFOR"),
         "rename BAIRROEND BAIRROFOR C20, rename CIDADE CIDADEFOR C25, rename ENDERECO ENDEREFOR C40, "
         "rename ESTADO ESTADOFOR C2, rename FAXTELEX FAXFOR C20, rename NOMECONT NOMECONFOR C40, "
         "rename TELEFONE TELEFOFOR C20, add DOCEXTEFOR C20, add IMAGEMFOR C40, add CELULARFOR C20"},
    },
};

const TableUpgrade TverCONTAEND{
    .name = "CONTAEND",
    .files = {{"CONTAEND", "CADCLI"}},
    .steps = {
        {2, lacks("NUMENDEND"),
         "rename EMAILCLI EMAILEND C40, add NUMENDEND C20, add COMPENDEND C20"},
        {3, lacks("DATAINC"),
         "retype EMAILEND C60, add DATAINC D, add DATAALT D, add QUEMINC C10, add QUEMALT C10"},
        {4, lacks("CELULAREND"),
         "rename CEP CEPEND C9, rename CGC CGCEND C14, rename CIDADE CIDADEEND C25, "
         "rename CODIGO CLIFOREND C10, rename ENDERECO ENDEREEND C40, rename ESTADO ESTADOEND C2, "
         "rename FAXTELEX FAXEND C20, rename INSCR INSCREND C16, rename NOMECONT NOMECONEND C40, "
         "rename TELEFONE TELEFOEND C20, add CELULAREND C20"},
    },
};

const TableUpgrade TverCONTAAFI{
    .name = "CONTAAFI",
    .files = {{"CONTAAFI", "CADCLI"}},
    .steps = {
        {1, lacks("NUMENDAFI"),
         "add NUMENDAFI C20, add COMPENDAFI C20"},
        {2, lacks("ISUFRAAFI"),
         "add ISUFRAAFI C15, rename EMPRESAFI RAZSOCAFI C60"},
    },
};

const TableUpgrade TverCONTASER{
    .name = "CONTASER",
    .files = {{"CONTASER", "CADCLI"}},
    .steps = {
        {3, lacks("MUNPRESER"),
         "retype DTINICOBR C7, retype DTMOEDA C7, add DATPRXREA C7, add MUNPRESER C5",
         everyRecord(widenMonths)},
        {4, lacks("CODTCPSER"),
         "add CODTCPSER C3, drop DTPROX"},
        {5, lacks("CODETCSER"),
         "add DATINISER D, add DATFINSER D, add CODETCSER C5, add TURNOSER C1",
         everyRecord(fillServiceStart)},
        {6, lacks("CODCARSER"),
         "add PERCORSER N9.6, add CUSINICOR N14.6, add INICORSER C7, add FINCORSER C7, add ULTCORSER C7, "
         "add CODCARSER C10"},
        {7, lacks("TIPOSERSER"),
         "add TIPOSERSER C1",
         everyRecordGets("TIPOSERSER", "S")},
    },
};

const TableUpgrade TverCONTACON{
    .name = "CONTACON",
    .files = {{"CONTACON", "CADCLI"}},
    .steps = {
        {1, lacks("QUEMALT"),
         "add QUEMALT C10, add DATAALT D, add DIASSEMCON C7, add HORARIOCON C14, "
         "rename CODCONCLI CODIGOCON C2, rename NUMCONTRA NUMCONTCON C10"},
    },
};

const TableUpgrade TverCONTAARE{
    .name = "CONTAARE",
    .files = {{"CONTAARE", "TABARE", Create}},
};

const TableUpgrade TverCONTAETC{
    .name = "CONTAETC",
    .files = {{"CONTAETC", "CADCLI", Create}},
};
// clang-format on
