// The steps of the tables of commitments, banks and cheques.
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

bool hasReceivables() {
    return znGERAL.IS_I_CONTAS && TBZNTABELAS(ARQUIVO_IDENTIFICAseuNUMEROdeTAG("CONTACOM")).ISTBEXISTE;
}

void fillCompanyCode(TverTROCAVERSAO& change, Table& commitments) {
    const auto company = change.openedCompany();
    const QString code = company->text(presentName(*company, {"CODEMPINS", "CODEMPSER"}));
    if (code.isEmpty()) return;
    change.fillRecords(commitments, [&](Table& commitment) { commitment.set("CODEMPCOM", code); });
}

// 1, 2, 3 within each commitment, in the order in which its lines were written.
void numberApportionmentLines(TverTROCAVERSAO& change, Table& lines) {
    QHash<QString, int> counts;
    change.fillRecords(lines, [&](Table& line) {
        line.set("NUMSEQRFI", ++counts[line.evaluate("CODIGORFI+REFERFI+TIPOCOMRFI+ORIGEMRFI")]);
    });
}

void numberAllCodes(TverTROCAVERSAO& change, Table& codes) {
    int last = 0;
    change.fillRecords(codes, [&](Table& code) { code.set("CODREDUTCC", ++last); });
}

// Codes that end before their third grade only sum others up, and get no reduced code.
void numberAnalyticCodes(TverTROCAVERSAO& change, Table& codes) {
    int last = 0;
    change.fillRecords(codes, [&](Table& code) {
        code.set("CODREDUTCC", TznOBRVCL::ISSTREMPTY(SUBSTRF(code.text("CODIGOTCC"), 6, 3)) ? 0 : ++last);
    });
}

void noteLastReducedCode(TverTROCAVERSAO& change) {
    const auto codes = change.opened(TverCONTATCC.files.first());
    int last = 0;
    for (bool found = codes->first(); found; found = codes->next())
        last = std::max(last, codes->integer("CODREDUTCC"));
    const auto company = change.openedCompany();
    if (last > company->integer("CODREDUAPR") && !writeColumn(*company, "CODREDUAPR", last)) INI_ABORTA({});
}

void fillFilePayment(Table& entryCode) {
    entryCode.set("TPPGARQTCO", entryCode.text("FLAG_TCO").left(1));
}

}  // namespace

// clang-format off
const TableUpgrade TverCONTACOM{
    .name = "CONTACOM",
    .files = {namedBy("CADCOM", "CONTACOM"), {"CONTAHCO", "CADCOM"}, {"CONTASUS", "CADCOM"}},
    .steps = {
        {16, lacks("DESRETCOM"),
         "add DESRETCOM N12.2, rename CODIGOPRJ CODPRJCOM C10"},
        {17, lacks("CODBARDIG"),
         "add CODTRIBCOM C2, add CODBARDIG C54, add PARNOTICOM C17, add DIVATIVCOM C13, add CODPAGCOM C4, "
         "add MESCOMPCOM C7, add NUMREFDARF C17, add IPVADPVATC C30, add PERCRECCOM N5.2, "
         "add VALTRIBCOM N12.2, add VALOUTRCOM N12.2, add OUTLIQCOM N10.2, add JURLIQCOM N10.2, "
         "add MULLIQCOM N10.2, add PERAPUCOM D, retype VALABAMO N13.4, retype VALLIQMO N13.4, "
         "retype VALTITMO N13.4, rename CODMOE CODMOECOM C4, rename CODVEN CODVENCOM C11"},
        {18, lacks("CODBARBOL"),
         "add CODBARBOL C54, add ORICODBAR C1, add SITCOBRCOM C1, add DTCONTPRX D, add DTCONTULT D",
         everyRecordGets("ORICODBAR", "D")},
        {19, lacks("DPRESERCOM"),
         "add DPRESERCOM D, rename CODCONTA CODCCCCOM C12, drop REALCOM, drop SEQHISCOM, drop SEQBAICOM"},
        {20, lacks("CODEMPCOM"),
         "add CODEMPCOM C2",
         fillCompanyCode},
        {21, lacks("COMVALOR1"),
         "add COMVALOR1 N12.2, rename CODTCC CODTCCCOM C25, rename CODCOM CODCOMCOM C3"},
        {22, lacks("COMVALOR3"),
         "add COMVALOR3 N12.2, rename ALIQCSO ALIQCSOCOM N5.2, rename ALIQFIN ALIQFINCOM N5.2, "
         "rename ALIQINS ALIQINSCOM N5.2, rename ALIQIRF ALIQIRFCOM N5.2, rename ALIQISS ALIQISSCOM N5.2, "
         "rename ALIQPIS ALIQPISCOM N5.2, rename CODCOMCOM CODTCOCOM C3, rename CODIGO CLIFORCOM C10, "
         "rename CODSERMUN CODSERCOM C12, rename DTEMIBLOQ DTEMBLOCOM D, rename DTEMIFIC DTEMFICCOM D, "
         "rename DTEMITIT DATCONTCOM D, rename INCIDEISS INCISSCOM N12.2, rename JAEMIBLOQ EMIBLOQCOM C1, "
         "rename JAEMIFICHA EMIFICHCOM C1, rename MOLIQUI MOLIQUICOM N11.2, retype NUMARQREM N7, "
         "rename NUMAUTPG NUMFICHCOM N5, rename NUMNOTA NUMNOTACOM C15, rename REFEAGR REFEAGRCOM C15, "
         "rename REFLAN NUMDOCCOM C10, rename RETINSCOM FRETINSCOM C1, rename RETIRFCOM FRETIRFCOM C1, "
         "rename RETISSCOM FRETISSCOM C1, rename STATUSCOM SITUACOM C1, rename TIPOCOM TIPOCOMCOM C1, "
         "rename TIPOCOT TIPOCOTCOM C1, rename VALCONTAB VALCONTCOM N12.2, "
         "rename VALORCSO VRETCSOCOM N10.2, rename VALORFIN VRETFINCOM N10.2, "
         "rename VALORINSS VRETINSCOM N10.2, rename VALORIRF VRETIRFCOM N10.2, "
         "rename VALORISS VRETISSCOM N10.2, rename VALORPIS VRETPISCOM N10.2, drop CONTAC, drop CONTAD, "
         "drop DATCONTAB"},
    },
};

const TableUpgrade TverCONTARFI{
    .name = "CONTARFI",
    .files = {{"CONTARFI", "CADCOM", Create}},
    .steps = {
        {1, lacks("NUMSEQRFI"),
         "add NUMSEQRFI I",
         numberApportionmentLines},
        {2, lacks("RFIVALOR1"),
         "add RFIVALOR1 F, retype CODTCCRFI C25"},
    },
};

const TableUpgrade TverCONTATRF{
    .name = "CONTATRF",
    .files = {{"CONTATRD", "TABTCC", Create}, {"CONTATRF", "TABTCC", Create}},
};

const TableUpgrade TverCONTAPRJ{
    .name = "CONTAPRJ",
    .files = {{"CONTAPRJ", "TABTCC", Create}},
};

const TableUpgrade TverCONTATCC{
    .name = "CONTATCC",
    .files = {namedBy("TABTCC", "CONTATCC")},
    .steps = {
        {2, lacks("FLAG_TCC"),
         "add FLAG_TCC C10"},
        {3, lacks("CONTA_TCC"),
         "add CONTA_TCC C20, add CENCUSTCC C4, add QUEMALT C10, add DATAALT D, drop TIPOTCC"},
        {4, lacks("CODREDUTCC"),
         "add CODREDUTCC N5, rename CODTCC CODIGOTCC C25",
         numberAllCodes},
        {5, lacks("CODNOVOTCC"),
         "add CODNOVOTCC C25",
         numberAnalyticCodes, nullptr, noteLastReducedCode},
        {6, lacks("EVECTBBTCC"),
         "add EVECTBBTCC C10, add EVECTBCTCC C10"},
    },
};

const TableUpgrade TverCONTATCO{
    .name = "CONTATCO",
    .files = {namedBy("TABCOM", "CONTATCO")},
    .steps = {
        {3, lacks("PERCTCO"),
         "add PERCTCO N5.2, add QUEMALT C10, add DATAALT D, add TPPGARQTCO C1, drop TIPPAGTCO, "
         "rename CODCOM CODIGOTCO C3, rename NOMECOM NOMECOMTCO C40, rename TIPOLAN TIPOLANTCO C1, "
         "rename CODHISCOM CODHCOMTCO N3",
         everyRecord(fillFilePayment)},
    },
};

const TableUpgrade TverCONTABAN{
    .name = "CONTABAN",
    .files = {namedBy("CADBAN", "CONTABAN")},
    .steps = {
        {10, lacks("NOSNUMPAG"),
         "add NOSNUMPAG N10, rename NOSSONUM NOSNUMCNB N10, rename NOME NOMEBAN C40, retype NUMREMCNB N6, "
         "retype NUMRETCNB N6"},
        {11, lacks("QUEMALT"),
         "add DATAALT D, add QUEMALT C10, drop COLBLOQ, drop TIPOBLOQ, retype FLAG_BAN C20"},
    },
};

const TableUpgrade TverCONTACCC{
    .name = "CONTACCC",
    .files = {namedBy("CADCCC", "CONTACCC")},
    .steps = {
        {9, lacks("NUMBORPRE"),
         "add NUMBORPRE N5, add DATPREBOR D, rename AGENCIA AGENCIACCC C6, rename BANCO BANCOCCC C3"},
        {10, lacks("CONVDEBCCC"),
         "add CONVDEBCCC C20, add MENSDEBCCC C30, add ARQDEBREM C80, add ARQDEBRET C80, "
         "add TOTLIDDEB C10, add IDEEMPDEB C20, add ESPECDEB C4, add NOSDEBINI N10, add NOSDEBFIN N10, "
         "add NOSNUMDEB N10, add NUMREMDEB N6, add NUMRETDEB N6"},
        {11, lacks("IDEEMPCARC"),
         "add IDEEMPCARC C20, add SENEMPCARC C20, add OBSDEBCCC C80, add OBSCARCCCC C80, "
         "add OBSPAGCCC C80, add OBSCNBCCC C80, add NUMREMCARC N7, add NOSNUMCARC N10, "
         "add NOSCARCINI N10, add NOSCARCFIN N10, add AMBCARCCCC C1, drop TIPOCON, drop MOEDA, "
         "retype NUMREMDEB N7, retype NUMRETDEB N7, rename LIMCRE LIMCRECCC N11.2, "
         "rename DEBITO DEBITOCCC N15.2, rename DEBPEN DEBPENCCC N15.2, rename CREDITO CREDITOCCC N15.2, "
         "rename CREPEN CREPENCCC N15.2, rename SALDOANT SALDANTCCC N15.2, rename NOMECON NOMECONCCC C40, "
         "rename CODEMP CONVPAGCCC C12, rename CONTA_CCC CONTCTBCCC C20, rename CODCONTA CODIGOCCC C12"},
        {12, lacks("SITUATICCC"),
         "add SITUATICCC C1, add AGENCOBCCC C6, add CONTCOBCCC C12, drop CIDADECON, "
         "rename INSTRBAN INSTCODCCC C4, rename DIASINSTR INSTDIACCC C4, rename ESPECDEB ESPEDEBCCC C4, "
         "rename ESPECDOC ESPECOBCCC C4, rename ESPECPAG ESPEPAGCCC C4, rename CARTECED CARTCOBCCC C4, "
         "rename CODIGCED CEMPCOBCCC C8, rename AGENCCED CEDECOBCCC C15",
         everyRecordGets("SITUATICCC", "A")},
    },
};

const TableUpgrade TverCONTAINS{
    .name = "CONTAINS",
    .files = {{"CONTAINS", "CADCOM"}},
    .steps = {
        {26, lacks("MESFECEXEN"),
         "rename CODCONTA CODCCCINSN C12, rename EMIBLOQ EMIBLOQINS C1, rename EMIFICHA EMIFICHINS C1, "
         "rename MESFECEXE MESFECEXEN C2, rename PRIMESATU PRIMESATUN C7, rename ULTMESATU ULTMESATUN C7, "
         "drop ARQINT, drop CONTBINS, drop ARQCNBENT, drop ARQCNBSAI"},
    },
    .gate = hasReceivables,
};

const TableUpgrade TverCHEQUCHE{
    .name = "CHEQUCHE",
    .files = {namedBy("CADCHE", "CHEQUCHE"), {"CHEQUHCH", "CADCHE"}},
    .steps = {
        {9, lacks("QUEMALT"),
         "add QUEMALT C10, add DATAALT D, rename PORTADOR PORTADCHE C40, rename BANCO BANCOCHE C3, "
         "rename CODIGO CODFORCHE C10, rename HISTORICO HISTCHE C40, rename REFE REFECHE C15"},
    },
};

const TableUpgrade TverRECONLAN{
    .name = "RECONLAN",
    .files = {namedBy("ARQLAN", "RECONLAN"), {"RECONHLA", "ARQLAN"}, {"RECONSUS", "ARQLAN", CreateLikeFirst}},
    .steps = {
        {3, lacks("ORIGEMLCT"),
         "add ORIGEMLCT C1, add FLAG_LCT C10, add SGCODCONTA C12, add QUEMALT C10, add DATAALT D, "
         "drop DATACLA"},
        {4, lacks("LANVALOR1"),
         "add LANVALOR1 N12.2, rename CODIGO CLIFORLAN C10, rename HIST HISTLAN C40, "
         "rename REFE REFELAN C15, rename CODTCC CODTCCLAN C25, rename CODCOM CODCOMLAN C3"},
    },
};
// clang-format on
