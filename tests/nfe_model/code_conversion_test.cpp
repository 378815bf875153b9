#include "nfe_model/code_conversion.h"

namespace {

// A member and whether the list knew the code
template <class E>
std::pair<E, bool> fromCode(CodeToEnum<E> convert, const QString& code) {
    bool ok = false;
    const E member = convert(code, &ok);
    return {member, ok};
}

TEST(CodeConversion, unknownCodesReadAsTheFirstEntry) {
    EXPECT_EQ(fromCode(StrToTpAmb, "2"), std::pair(taHomologacao, true));
    EXPECT_EQ(fromCode(StrToTpAmb, "3"), std::pair(taProducao, false));
    EXPECT_EQ(fromCode(StrToCRT, ""), std::pair(crtRegimeNormal, true));
    EXPECT_EQ(fromCode(StrToCRT, "7"), std::pair(crtRegimeNormal, false));
    EXPECT_EQ(fromCode(StrToIndTot, ""), std::pair(itNaoSomaTotalNFe, false));
    EXPECT_EQ(fromCode(StrToSchema, "procNFe_v2.00.xsd"), std::pair(tsprocNFe, true));
    EXPECT_EQ(fromCode(StrToISSQNcSitTrib, "r"), std::pair(ISSQNcSitTribRETIDA, true));
    EXPECT_EQ(fromCode(StrToTpEvento, "110111"), std::pair(teCancelamento, true));
    EXPECT_EQ(fromCode(StrToTpEvento, "x"), std::pair(teCCe, false));
}

TEST(CodeConversion, laterEntriesWin) {
    EXPECT_EQ(CRTToStr(crtRegimeNormal), "3");
    EXPECT_EQ(StrToTpImp(u"4"), tiNFCeA4);
    EXPECT_EQ(TpImpToStr(tiNFCe), "4");
}

TEST(CodeConversion, taxSituationsReadOtherwiseThanTheyWrite) {
    EXPECT_EQ(fromCode(StrToCSTICMS, "91"), std::pair(cstICMSOutraUF, true));
    EXPECT_EQ(CSTICMSToStr(cstICMSOutraUF), "90");
    EXPECT_EQ(CSTICMSToStr(cstPart10), "10");
    EXPECT_EQ(CSTICMSToStr(cst45), "");
    EXPECT_EQ(CSOSNIcmsToStr(csosnVazio), "0");
    EXPECT_EQ(fromCode(StrToCSOSNIcms, "0"), std::pair(csosnVazio, false));
    EXPECT_EQ(fromCode(StrToCSOSNIcms, ""), std::pair(csosnVazio, true));
    EXPECT_EQ(CSOSNIcmsToGrupo(csosn400) + CSOSNIcmsToIdLayout(csosn400), "10210d");
    EXPECT_EQ(CSTICMSToIdLayout(cstRep41), "10b");
}

// What the suite writes into its own invoices has to read back.
TEST(CodeConversion, everyFreightPresenceAndPaymentOfOurInvoicesIsKnown) {
    for (const char* code : {"0", "1", "2", "3", "4", "9"})
        EXPECT_EQ(ModFreteToStr(StrToModFrete(QString(code))), code);
    for (const char* code : {"0", "1", "2", "3", "4", "5", "9"})
        EXPECT_EQ(IndPresToStr(StrToIndPres(QString(code))), code);
    for (const char* code : {"01", "02", "03", "04", "05", "10", "11", "12", "13", "14", "15", "16", "17",
                             "18", "19", "90", "99"}) {
        EXPECT_EQ(TPagToStr(StrToTPag(QString(code))), code);
    }
}

TEST(CodeConversion, versionsOfServiceMessages) {
    EXPECT_EQ(LayOutToVersao(moNFe, ve310, LayNfeConsulta), "3.10");
    EXPECT_EQ(LayOutToVersao(moNFe, ve200, LayNfeConsulta), "2.01");
    EXPECT_EQ(LayOutToVersao(moNFe, ve300, LayNfeConsulta), "");
    EXPECT_EQ(LayOutToVersao(moNFCe, ve300, LayAdministrarCSCNFCe), "1.00");
    EXPECT_EQ(LayOutToVersao(moNFCe, ve200, LayNFeCCe), "");
}

}  // namespace
