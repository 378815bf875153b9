// The steps of the billing tables.
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

bool isBillingModule() {
    return znGERAL.IS_I_FATURA;
}

const char* serviceType(const QString& contents) {
    return contents == "S" ? "S" : "N";
}

// The last character of a verification code had no room in its column and stood among the flags.
void fillOrderContents(Table& order) {
    order.set("TIPOSERPED", serviceType(order.text("CONTEUDPED")));
    if (!order.isEmpty("CODVERNFEP"))
        order.set("CODVERNFEP", order.text("CODVERNFEP") + SUBSTRF(order.text("FLAG_PED"), 19, 1));
}

void fillQuoteContents(Table& quote) {
    quote.set("TIPOSERCTV", serviceType(quote.text("CONTEUDCTV")));
}

void fillQuoteDefaults(TverTROCAVERSAO& change, Table& quotes) {
    QHash<QString, QString> billingBases;
    if (const auto cfops = change.opened(TverLIVROFIS.files.first())) {
        const char* code = presentName(*cfops, {"CODFIS", "CODIGOFIS"});
        const char* base = presentName(*cfops, {"MATBASFAT", "MATBASFFIS", "DEVOLFIS"});
        for (bool found = cfops->last(); found; found = cfops->prior())
            billingBases.insert(cfops->text(code), cfops->text(base));
    }
    change.fillRecords(quotes, [&](Table& quote) {
        quote.set("TIPONFSCTV", "M");
        quote.set("RETISSCTV", "N");
        quote.set("MATBASFATC", billingBases.value(quote.text("CODFISCTV")));
    });
}

// What the goods were that a CFOP doesn't tell stood among the flags, as did the letter of an earlier one.
void fillTypedCfop(Table& item) {
    static const QMap<QString, QString> kOwn = {{"1", "5.101"}, {"2", "5.102"}, {"3", "5.401"},
                                                {"4", "5.403"}, {"5", "5.403"}, {"B", "5.405"}};
    QString flags = item.text("FLAG_PEM").leftJustified(20);
    const QString letter = flags.mid(13, 1), own = kOwn.value(letter);
    const bool isMade = item.text("CODFISPEM").mid(4, 1) == "1" || item.text("CODFISPEM").endsWith(".107");
    const QString main = letter == "M" ? "5.405" : letter == "W" ? (isMade ? "5.401" : "5.403") : "5.102";
    if (own.isEmpty() && main == "5.102") return;
    item.set("CFODIGPEM", (own.isEmpty() ? own : own + flags.mid(19).trimmed()) + ";" + main);
    item.set("FLAG_PEM", flags.replace(13, 1, own.isEmpty() ? "N" : "S"));
}

void fillPaymentForm(Table& terms) {
    terms.set("FORMAPGTCP", terms.integer("NUMPARC") == 1 ? "V" : "P");
    const QDate date = TznOBRVCL::CTOD(terms.text("LIT_NFTCP"));
    if (date.isValid()) terms.set("LIT_NFTCP", TznOBRVCL::DTOC(date));
}

}  // namespace

// clang-format off
const TableUpgrade TverFATURPAR{
    .name = "FATURPAR",
    .files = {{"FATURPAR"}},
    .steps = {
        {8, lacks("PARVALOR1"),
         "add PARVALOR1 N10.2, drop BASEICM, drop VALBAS135, retype VALRETCSO N10.2, "
         "retype VALRETFIN N10.2, retype VALRETINS N10.2, retype VALRETIRF N10.2, retype VALRETISS N10.2, "
         "retype VALRETPIS N10.2, rename VALCOMIS VALCOMIPAR N12.2, rename VALORMAT VALTOTPAR N12.2, "
         "rename VALORPAR VALLIQPAR N12.2, rename NUMPARC NUMPARCPAR N2, rename NUMPED NUMPEDPAR N7"},
        {9, isNarrower("FLAG_PAR", 30), "retype FLAG_PAR C30"},
    },
    .gate = isBillingModule,
};

const TableUpgrade TverFATUROPE{
    .name = "FATUROPE",
    .files = {{"FATUROPE"}},
    .steps = {
        {4, lacks("CODMATOPE"),
         "rename CODMAT CODMATOPE C14, rename NUMHIST NUMHISTOPE N2, rename NUMPED NUMPEDOPE N7, "
         "rename TIPOHIST TIPHISTOPE C1"},
    },
    .gate = isBillingModule,
};

const TableUpgrade TverFATURPED{
    .name = "FATURPED",
    .files = {{"FATURPED"}, {"FATURHPE"}},
    .steps = {
        {39, lacks("PESOBRUPED"),
         "add PEDVALOR7 N12.2, rename QTDEPAC QTDEPACPED N8, rename PESOBRU PESOBRUPED N12.3, "
         "rename PESOLIQ PESOLIQPED N12.3, retype CODTCCPED C25, rename CODCLI CODCLIPED C10, "
         "rename REFEPED PREREFEPED C15"},
        {40, lacks("TIPOSERPED"),
         "add TIPOSERPED C1, rename PEDVALOR4 VALIOFIMPP N10.2, rename PEDVALOR5 TRIBTOTPED N10.2, "
         "rename PEDVALOR6 ALIQTOTPED N5.2, retype DOCIMPPED C13, rename MATBASFAT MATBASFATP C1, "
         "rename TIPOPED CONTEUDPED C1, rename CODVERNFE CODVERNFEP C20",
         everyRecord(fillOrderContents)},
        {41, lacks("ALIQFEDPED"),
         "add ALIQESTPED N5.2, add ALIQFEDPED N5.2, add ALIQMUNPED N5.2, add TRIBESTPED N12.2, "
         "add TRIBFEDPED N12.2, add TRIBMUNPED N12.2, add PEDVALOR8 N12.2, add HORAINC C8, "
         "add CHVIBPTPED C10, drop CLASFISCP, rename CODSERMUN CODSERPED C12, "
         "rename CODTRANS CODTRANPED C14, rename VALORISS VALISSRPED N10.2, "
         "rename PEDVALOR7 VALISSCPED N10.2, rename TOTHIST TOTHISTPED N2, "
         "rename ALIQISS ALIQISSPED N5.2, rename NUMPARC TOTPARCPED N2, rename NUMPED NUMEROPED N7"},
        {42, lacks("VICMFCPPED"),
         "add VICMFCPPED N10.2, add VICMUFDPED N10.2, add VICMUFRPED N10.2, "
         "rename CODCOMPED CODTCOPED C3, rename EMITENF EMITENFPED C1, rename VALBASCSO VALBASCSOP N12.2, "
         "rename VALBASFIN VALBASFINP N12.2, rename VALBASIMP VALBASIMPP N12.2, "
         "rename VALBASINS VALBASINSP N12.2, rename VALBASIR VALBASIRFP N12.2, "
         "rename VALBASISS VALBASISSP N12.2, rename VALBASPIS VALBASPISP N12.2, "
         "rename VALCOMIS VALCOMIPED N12.2, rename VALFINIMP VALFINIMPP N10.2, "
         "rename VALPISIMP VALPISIMPP N10.2, rename VALSISCOM VALSISCOMP N10.2, drop VALBAS135"},
        {43, lacks("INFPAGPED"),
         "add INFPAGPED C2, add VDEVIPIPED N10.2, rename ALIQCSO ALIQCSOPED N5.2, "
         "rename ALIQFIN ALIQFINPED N5.2, rename ALIQINS ALIQINSPED N5.2, rename ALIQIRF ALIQIRFPED N5.2, "
         "rename ALIQPIS ALIQPISPED N5.2, rename COMISVEN COMIVENPED N5.2, rename DATREGDI DTREGDIPED D, "
         "rename DESPACESS DESPACEPED N10.2, rename DTEMITIT DATCONTPED D, rename DTSAIMERC DSAIMERPED D, "
         "rename EMITEDUP EMITDUPPED C1, rename ICMINCIDE INCICMPED N12.2, "
         "rename INDTIPOTR TPTRANSPED C1, rename IPIINCIDE INCIPIPED N13.2, "
         "rename IPIISENTO ISEIPIPED N12.2, rename IPIOUTRAS OUTIPIPED N12.2, "
         "rename NFDOCLI NFDOCLIPED C21, rename PACESPEC PACESPEPED C15, rename PACMARCA PACMARCPED C10, "
         "rename PACNUM PACNUMEPED C10, rename QTDEPACPED PACQTDEPED N8, "
         "rename STRINCIDE INCSTRPED N12.2, rename TOTALPED VALCONTPED N13.2, "
         "rename VALFRETE VALFREPED N10.2, rename VALORINSS VRETINSPED N10.2, "
         "rename VALORICM VALICMPED N12.2, rename VALORIPI VALIPIPED N12.2, "
         "rename VALORIR VRETIRFPED N10.2, rename VALORMAT VALMATPED N12.2, "
         "rename VALORSER VALSERPED N12.2, rename VALORSTR VALSTRPED N12.2, "
         "rename VALOUTACE VALOUTPED N10.2, rename VALSEGURO VALSEGPED N10.2, drop PERZFDESC, "
         "drop PERCDESC, drop ALIQ135"},
        {44, isNarrower("FLAG_PED", 60), "retype FLAG_PED C60", {}, nullptr, nullptr,
         "Notas emitidas antes desta troca podem não ter chegado ao contas a receber e ao estoque. Para encontrá-las: Segurança > Checkup do Sistema, \"Pedidos de Vendas X Cadastro de compromissos a Receber\"."},
    },
    .gate = isBillingModule,
};

const TableUpgrade TverFATURPEM{
    .name = "FATURPEM",
    .files = {{"FATURPEM"}},
    .steps = {
        {30, lacks("ALIQTOTPEM"),
         "add ALIQTOTPEM N5.2, add TRIBTOTPEM N12.2, add PEMVALOR2 N12.2, rename TIPODOC TIPODOCPEM C1"},
        {31, lacks("NUMFCIPEM"),
         "add NUMFCIPEM C36"},
        {32, both(lacks("PEMVALOR3"), lacks("ALIQSTRPEM")),
         "add PEMVALOR3 N12.2, drop PEMVALOR2, rename CLASFISC CLASFISPEM C2, rename CODUNI CODUNIPEM C6, "
         "rename CODMAT CODMATPEM C14"},
        {33, lacks("INCSTRPEM"),
         "rename INCIDESTR INCSTRPEM N12.2, rename VALORSTR VALSTRPEM N12.2, "
         "rename VALORIPI VALIPIPEM N12.2, rename VALORICM VALICMPEM N12.2, retype ISEICMPEM N12.2, "
         "retype ISEIPIPEM N12.2, retype OUTICMPEM N12.2, retype OUTIPIPEM N12.2, "
         "retype VALBASIMPM N12.2, retype VALCONTPEM N12.2"},
        {34, lacks("ALIQFEDPEM"),
         "add ALIQESTPEM N5.2, add ALIQFEDPEM N5.2, add ALIQMUNPEM N5.2, add TRIBESTPEM N12.2, "
         "add TRIBFEDPEM N12.2, add TRIBMUNPEM N12.2, rename TOTHIST TOTHISTPEM N2, "
         "rename DIASCON DIASCONPEM N7.3, rename NUMPED NUMPEDPEM N7"},
        {35, lacks("CODCESTPEM"),
         "add CODCESTPEM C7, drop ICMSEMDIG, rename PERREDICM PREDICMPEM N5.2, "
         "rename PERREDIPI PREDIPIPEM N5.2, rename HORASCON HORASERPEM N10.6, "
         "rename QTDITEMAT QTDITEPEM N12.4, rename CUSTODIG CUSDIGPEM N15.6, "
         "rename CUSTOMAT CUSUNIPEM N15.6, rename VALITEPED VALITEPEM N12.2, "
         "rename ALIQICM ALIQICMPEM N5.2, rename ALIQIPI ALIQIPIPEM N5.2"},
        {36, lacks("AICMUFDPEM"),
         "add AICMUFDPEM N5.2, add BICMUFDPEM N12.2, add PICMFCPPEM N5.2, add PICMPRVPEM N5.2, "
         "add VICMFCPPEM N10.2, add VICMUFDPEM N10.2, add VICMUFRPEM N10.2"},
        {37, lacks("VDEVIPIPEM"),
         "add VDEVIPIPEM N10.2, add CENQIPIPEM C3, add PDEVMATPEM N3, add VDEDSTRPEM N10.2, "
         "add PEMVALOR5 N10.2, add CODNVEPEM C6, add DESADICPEM N10.2, add DRAWBACPEM C20, "
         "add NREGEXPPEM C12, rename PEMVALOR3 ALIQSTRPEM N5.2, rename PEMVALOR1 PERCFCIPEM N6.2"},
        {38, lacks("CFODIGPEM"),
         "add CFODIGPEM C84",
         everyRecord(fillTypedCfop)},
    },
    .gate = isBillingModule,
};

const TableUpgrade TverFATURCTV{
    .name = "FATURCTV",
    .files = {{"FATURCTV"}, {.name = "FATURHCT", .whenMissing = CreateLikeFirst, .firstStep = 11}},
    .steps = {
        {7, lacks("DBASFATCTV"),
         "add DBASFATCTV D, add DTSAIMERC D"},
        {8, lacks("HORAINCCTV"),
         "add HORAINCCTV C5, add HORAALTCTV C5, add HORASITCTV C5, retype CODTCCCTV C25, "
         "rename REFECTV PREREFECTV C15"},
        {9, lacks("MUNPRECTV"),
         "add MUNPRECTV C5, add CODSERMUN C12, add TIPONFSCTV C1, add RETISSCTV C1, add MATBASFATC C1, "
         "add PACESPECTV C15, add PACMARCCTV C10, add PACNUMECTV C10, add PACQTDECTV I, add VALDESCCTV F, "
         "add ALIQISSCTV F, add ALIQIRFCTV F",
         fillQuoteDefaults},
        {10, lacks("TURNOPRCTV"),
         "add DATCANCTV D, add HORACANCTV C5, add HORAAPRCTV C5, add HORAEMICTV C5, add HORAPROEMI C5, "
         "add QUEMPRO C10, add QUEMAPR C10, add QUEMCAN C10, add QUEMEMICTV C10, add QUEMPROEMI C10, "
         "add TURNOPRCTV C3"},
        {11, lacks("TIPOSERCTV"),
         "add TIPOSERCTV C1, rename TIPONFSCTV CONTEUDCTV C1",
         everyRecord(fillQuoteContents)},
        {12, lacks("INFPAGCTV"),
         "add INFPAGCTV C2, add FORMAPGCTV C1, rename CODCOMCTV CODTCOCTV C3, "
         "rename CODSERMUN CODSERCTV C12, rename DTSAIMERC DSAIMERCTV D, rename INDTIPOTR TPTRANSCTV C1, "
         "rename NUMPARC TOTPARCCTV I, drop RETISSCTV"},
    },
};

const TableUpgrade TverFATURHCT{
    .name = "FATURHCT",
    .files = {{"FATURCTV"}, {.name = "FATURHCT", .whenMissing = CreateLikeFirst}},
};

const TableUpgrade TverFATURTRA{
    .name = "FATURTRA",
    .files = {namedBy("CADTRANS", "FATURTRA")},
    .steps = {
        {4, lacks("FLAG_TRA"),
         "rename ENDERECO ENDETRANS C40, rename ESTADO ESTTRANS C2, rename CEP CEPTRANS C9, "
         "rename CIDADE CIDTRANS C25, add EMAILTRANS C60, add BAIRTRANS C20, add FLAG_TRA C20, "
         "add ESTPLACTRA C4, add RNTRCTRA C20, add QUEMALT C10, add DATAALT D"},
        {5, lacks("NUMENDTRA"),
         "add NUMENDTRA C20, add CCMTRA C11, add HOMEPGTRA C60, add COMPENDTRA C20"},
    },
};

const TableUpgrade TverFATURCAR{
    .name = "FATURCAR",
    .files = {{"FATURCAR", "CADVEN", Create}},
    .steps = {
        {1, lacks("DEPTOCAR"),
         "add DEPTOCAR C40"},
    },
};

const TableUpgrade TverFATURTCP{
    .name = "FATURTCP",
    .files = {{"FATURTCP", "CADCLI"}},
    .steps = {
        {7, lacks("FORMAPGTCP"),
         "add FORMAPGTCP C1, retype NOMETCP C40, retype LIT_NFTCP C10",
         everyRecord(fillPaymentForm)},
        {8, lacks("INFPAGTCP"),
         "add INFPAGTCP C2, rename CODTCP CODIGOTCP C3, rename NUMPARC TOTPARCTCP N2"},
    },
};

const TableUpgrade TverFATURVEN{
    .name = "FATURVEN",
    .files = {namedBy("CADVEN", "FATURVEN")},
    .steps = {
        {3, lacks("FLAG_VEN"),
         "add FLAG_VEN C10, add CGCVEN C14, add EMAILVEN C40, add RGVEN C14, add INSCRVEN C16, "
         "add BAIRROVEN C20, add DATAALT D, add QUEMALT C10"},
        {4, lacks("NUMENDVEN"),
         "rename CARGOVEN OBSCARVEN C40, add NUMENDVEN C20, add COMPENDVEN C20, add CODCARVEN C10"},
        {5, lacks("PENDEQUVEN"),
         "add PENDEQUVEN C1, add AUTOWEBVEN C1, rename CEP CEPVEN C9, rename CIDADE CIDADEVEN C25, "
         "rename ESTADO ESTADOVEN C2, rename ENDERECO ENDEREVEN C40, rename FAX_TELEX FAX_VEN C20, "
         "rename TELEFONE TELEFOVEN C20, retype FLAG_VEN C20, retype EMAILVEN C60, "
         "rename CODVEN CODIGOVEN C11"},
    },
};
// clang-format on
