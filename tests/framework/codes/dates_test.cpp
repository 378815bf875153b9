#include "framework/codes/dates.h"

#include <gtest/gtest.h>

#include "framework/codes/holidays.h"
#include "framework/codes/weekdays.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"

using namespace TznDATAS;
using TznOBRVCL::CTOD;
using TznOBRVCL::DTOC;

namespace {

QString move(TdtDATAtoDATA function, const char* date, int param = 0) {
    return DTOC(DATA_TO_DATA(function, CTOD(date), param));
}

}  // namespace

TEST(Dates, Holidays) {
    const std::pair<const char*, const char*> days[] = {{"21/04/2015", "Tiradentes"},
                                                        {"16/02/2015", "2a. feira Carnaval"},
                                                        {"17/02/2015", "3a. feira Carnaval"},
                                                        {"03/04/2015", "6a. feira da Paixão"},
                                                        {"04/06/2015", "Corpus Christi"},
                                                        {"31/12/2026", "31/12 - Feriado Bancário"},
                                                        {"25/02/2031", "3a. feira Carnaval"},
                                                        {"20/11/2023", ""},
                                                        {"20/11/2024", "Dia da Consciência Negra"},
                                                        {"21/02/2045", "3a. feira Carnaval"},
                                                        {"18/04/2049", "Domingo de Páscoa"},
                                                        {"22/04/2015", ""}};
    for (const auto& [date, name] : days) EXPECT_EQ(IDENTIFICA_FERIADO(CTOD(date)), QString(name)) << date;
}

TEST(Dates, WorkingDays) {
    EXPECT_EQ(move(dtDATAFINALcomDIAS_UTEIS, "02/04/2026", 1), "06/04/2026");
    EXPECT_EQ(move(dtDATABASEcomDIAS_UTEIS, "06/04/2026", 1), "02/04/2026");
    EXPECT_EQ(move(dtDATAFINALcomDIAS_UTEIS, "24/04/2015", 2), "28/04/2015");
    EXPECT_EQ(move(dtDATAFINALcomDIAS_UTEIS, "25/12/2015", 0), "25/12/2015");
    EXPECT_EQ(APURACAO_DIAS_UTEIS(CTOD("24/12/2015"), CTOD("28/12/2015")), 1);
    EXPECT_EQ(VALIDA_APURA_DIA_UTIL(dtDATA_ANTERIOR, CTOD("27/12/2015")), CTOD("24/12/2015"));
    EXPECT_EQ(VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, CTOD("25/12/2015")), CTOD("28/12/2015"));
}

TEST(Dates, MovesByMonths) {
    EXPECT_EQ(move(dtNOVODIAdoMES_SEGUINTE, "31/01/2015"), "28/02/2015");
    EXPECT_EQ(move(dtNOVODIAdoMES_SEGUINTE, "15/12/2015", 5), "05/01/2016");
    EXPECT_EQ(move(dtMESMADATAdeUMmes_SEGUINTE, "31/08/2026", 60), "31/08/2031");
    EXPECT_EQ(move(dtULTIMAdatadoTRIMESTRE, "10/04/2015"), "30/06/2015");
    EXPECT_EQ(move(dtDATAdeSUBSTITUICAOdaRPS, "20/01/2015"), "30/01/2015");
    EXPECT_EQ(move(dtDATAdeSUBSTITUICAOdaRPS, "25/01/2015"), "05/02/2015");
}

TEST(Dates, AsTexts) {
    const QDate date(2015, 3, 5);
    const struct {
        TdtDATAtoSTRING function;
        const char* text;
        const char* withoutDate;
    } cases[] = {{dtDATAtoANOSEGUINTE4, "2016", "1"},
                 {dtDATAtoAAMM4, "1503", "0000"},
                 {dtDATAtoAAAAbMM7, "2015/03", ""},
                 {dtDATAtoAAAAhMMhDD10, "2015-03-05", "0000-00-00"},
                 {dtDATAtoDDbMMbAA8Fixo, "05/03/15", "00/00/00"},
                 {dtDATAtoDDbMMbAA8Variavel, "05/03/15", ""},
                 {dtDATAtoMMbAAAA7, "03/2015", ""},
                 {dtDATAtoMESporEXTENSO, "Março    ", "SEM MES  "},
                 {dtDATAtoDATAporEXTENSO, "05 de Março de 2015", "DATA NÃO FOI INFORMADA."}};
    for (const auto& c : cases) {
        EXPECT_EQ(DATA_TO_STRING(c.function, date), QString(c.text));
        EXPECT_EQ(DATA_TO_STRING(c.function, QDate()), QString(c.withoutDate));
    }
    EXPECT_EQ(DATAtoDIAdaSEMANA(CTOD("25/12/2015"), sdaCOM_CODIGO),
              "25/12/2015 - Sexta-feira - Feriado: Natal");
    EXPECT_EQ(DATAtoDIAdaSEMANA(CTOD("27/12/2015"), sdaSEM_CODIGO), "Domingo");
}

TEST(Dates, ElectronicDocumentsCarryTheZoneOfTheCompany) {
    const TznGERAL before = znGERAL;
    const auto text = [] { return UTC_GERACAOdeDATAeHORA(QDate(2015, 3, 5), "comhoranula", dtutcCOM_TZD); };
    EXPECT_EQ(text(), "2015-03-05T00:00:00-03:00");
    znGERAL.vtSIGLAdaUFdaEMPRESA = "MT";
    EXPECT_EQ(text(), "2015-03-05T00:00:00-04:00");
    znGERAL.vtSIGLAdaUFdaEMPRESA = "SP";
    znGERAL.KISHORARIOdeVERAO = true;
    EXPECT_EQ(text(), "2015-03-05T00:00:00-02:00");
    znGERAL = before;
}

TEST(Dates, FromTexts) {
    const struct {
        TdtSTRINGtoDATA function;
        const char* text;
        const char* date;
    } cases[] = {{dtDIAeMESeANOtoDATA, "050315", "05/03/2015"},
                 {dtDIAeMESeANOtoDATA, "05/03/15", "05/03/2015"},
                 {dtDIAeMESeANOtoDATA, "31/02/2016", "29/02/2016"},
                 {dtDIAeMESeANOtoDATA, "310216", "  /  /    "},
                 {dtANOeMESeDIAtoDATA, "150305", "05/03/2015"},
                 {dtANOeMESeDIAtoDATA, "20150305", "05/03/2015"},
                 {dtANOeMESeDIAtoDATA, "2015-03-05T10:00", "05/03/2015"},
                 {dtANOeMESeDIAtoDATA, "", "  /  /    "},
                 {dtPRIMEIRA_DATAdoMES, "02/2016", "01/02/2016"},
                 {dtULTIMA_DATAdoMES, "02/2016", "29/02/2016"},
                 {dtULTIMA_DATAdoMES, "10/02/2016", "29/02/2016"}};
    for (const auto& c : cases) EXPECT_EQ(DTOC(STRING_TO_DATA(c.function, c.text)), c.date) << c.text;

    const std::pair<const char*, const char*> julian[] = {
        {"31/12/1999", "99365"}, {"03/05/2015", "B5123"}, {"01/01/2026", "C6001"}};
    for (const auto& [date, key] : julian) {
        EXPECT_EQ(DATA_TO_STRING(dtDATAtoJULIANA, CTOD(date)), key);
        EXPECT_EQ(DTOC(STRING_TO_DATA(dtJULIANAtoDATA, key)), date);
    }
    EXPECT_EQ(UTC_TRADUCAOdeDATAeHORA("2015-03-05T14:07:09-03:00"), QDate(2015, 3, 5));
    EXPECT_EQ(vtHORA_UTC8, "14:07:09");
}

TEST(Dates, Months) {
    EXPECT_EQ(MES_TO_STRING(dtSUBTRAI_MES, "01/2015", 1), "12/2014");
    EXPECT_EQ(MES_TO_STRING(dtSOMA_MES, "11/2015", 14), "01/2017");
    EXPECT_EQ(MES_TO_STRING(dtQUAL_MES, "03/2015", 3), "03/2015");
    EXPECT_EQ(MES_TO_STRING(dtQUAL_MES, "03/2015", 11), "11/2014");
    EXPECT_EQ(MES_TO_STRING(dtMEStoMESporEXTENSO, "03/2015"), "Março de 2015");
    EXPECT_EQ(MES_TO_STRING(dtMEStoMESporEXTENSO, "  /    "), "MÊS NÃO INFORMADO");

    const struct {
        TdtMESCONVERTE function;
        const char* from;
        const char* to;
    } conversions[] = {
        {dtINV_AAMM4_AAAAbMM7, "1503", "2015/03"},       {dtINV_AbM5ou7toMMbAAAA7, "15/03", "03/2015"},
        {dtINV_AbM5ou7toMMbAAAA7, "2015/03", "03/2015"}, {dtINV_AbM5ou7toMMbAAAA7, "/", ""},
        {dtINV_MMbAA5_MMbAAAA7, "03/15", "03/2015"},     {dtINV_MMbAA5_MMbAAAA7, "99/99", "99/9999"},
        {dtINV_MMbAAAA7toMMbAA5, "03/2015", "03/15"},    {dtMMbAAAA7toMMAAAA6, "03/2015", "032015"},
        {dtINV_MbA5ou7toAAAAbMM7, "03/99", "1999/03"},   {dtINV_MbA5ou7toAAAAhMM7, "03/2015", "2015-03"}};
    for (const auto& c : conversions) EXPECT_EQ(MES_CONVERTE(c.function, c.from), c.to) << c.from;

    EXPECT_EQ(COMPARACAO_DOIS_MESES("02/2016", "11/2015"), compPRIMEIRO_MAIOR_QUE_SEGUNDO);
    EXPECT_EQ(DIFERENCA_MESES("01/2015", "01/2015", 0), 1);
    EXPECT_EQ(DIFERENCA_MESES("01/2015", "20/03/2015", 0), 3);
    EXPECT_EQ(DIFERENCA_MESES("01/2015", "03/2015", 1), 1);
    EXPECT_EQ(DIFERENCA_MESES("01/2015", "04/2015", 1), 2);
    EXPECT_EQ(DIFERENCA_MESES("02/2015", "01/2015", 0), 0);
    EXPECT_EQ(DIFERENCA_MESES("", "01/2015", 0), 1);
}

TEST(Dates, ChecksOfPeriods) {
    EXPECT_TRUE(CONSISTE_INTERVALO_MESES("", "", "01/2015", "", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_FALSE(
        CONSISTE_INTERVALO_MESES("12/2014", "01/2015", "01/2015", "", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.endsWith("\r\nInformado: 12/2014\r\nPrimeiro mês possível: 01/2015"));
    EXPECT_FALSE(CONSISTE_INTERVALO_MESES("02/2015", "01/2015", "", "", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_FALSE(CONSISTE_MES_GERAL("13/2015", "", "", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_FALSE(CONSISTE_MES_GERAL("", "", "", tpinfOBRIGATORIO, msgSEM_MENSAGEM));
    EXPECT_TRUE(CONSISTE_MES_GERAL("12/2015", "01/2015", "12/2015", tpinfOBRIGATORIO, msgSEM_MENSAGEM));
    EXPECT_EQ(KMENS_GERAL, "");

    QDate end;
    EXPECT_TRUE(CONSISTE_INTERVALO_DATAS(QDate(2015, 3, 5), end, tpinfOBRIGATORIO));
    EXPECT_EQ(end, QDate(2015, 3, 5));
    EXPECT_EQ(vtMM_AAAAFIN7, "03/2015");
    EXPECT_FALSE(CONSISTE_INTERVALO_DATAS(QDate(2015, 3, 6), end, tpinfOBRIGATORIO));

    EXPECT_TRUE(CONSISTE_INTERVALO_DIAS("", "", tpinfOPCIONAL));
    EXPECT_EQ(vtDIAPERINI2 + vtDIAPERFIN2, "0131");
    EXPECT_TRUE(CONSISTE_INTERVALO_DIAS("10", "", tpinfOPCIONAL));
    EXPECT_EQ(vtDIAPERFIN2, "10");
    EXPECT_FALSE(CONSISTE_INTERVALO_DIAS("10", "32", tpinfOPCIONAL));

    EXPECT_EQ(DIFERENCAentreHORAS("22:00:00", "01:30:05", ordNAO_CLASSIFICA), "03:30:05");
    EXPECT_EQ(DIFERENCAentreHORAS("22:00:00", "21:00:00", ordCLASSIFICA), "01:00:00");
    EXPECT_EQ(DIFERENCAentreHORAS("", "21:00:00", ordCLASSIFICA), "");
}

TEST(Weekdays, MoveDueDatesByClasses) {
    TTRATAdiadaSEMANA days;
    EXPECT_FALSE(days.VERIFICAseTEMdiaINDICADO());
    EXPECT_EQ(days.APURAnovaDATAdeVENCIMENTO(QDate(2015, 3, 2), 3), QDate(2015, 3, 2));
    days.PREPARA_MATRIZdeDIAS(cmpsCAMPOtoMATRIZ, "NSNSNNN", "00190019000000");
    EXPECT_TRUE(days.VERIFICAseTEMdiaINDICADO());
    EXPECT_EQ(days.vtDIASdaSEMANAemTEXTO, "Segunda: 19:00hs, Quarta: 19:00hs");
    EXPECT_EQ(days.vtDIASdaSEMANA7 + days.vtHORARIOSdosDIAS, "NSNSNNN00190019000000");
    EXPECT_EQ(days.APURAnovaDATAdeVENCIMENTO(QDate(2015, 3, 2), 3), QDate(2015, 3, 11));
    EXPECT_EQ(days.TRTOTALdeDIASdaSEMANA(days.vtTOTALdeDIASdaSEMANA), "2 (duas vezes)");
    EXPECT_EQ(days.TRTOTALdeDIASdaSEMANA(9), "9 (vezes)");
}

TEST(Dates, LimitsAndPartsOfPeriods) {
    const auto limits = [](const auto&... asked) {
        QDate initial, final;
        PREPARA_LIMITESdeDATAS(asked..., initial, final);
        return DTOC(initial) + " " + DTOC(final);
    };
    EXPECT_EQ(limits(dtDENTROdoMES, "02/2024"), "01/02/2024 29/02/2024");
    EXPECT_EQ(limits(dtULTIMO_PRIMEIRO, "12/2024"), "31/12/2024 01/01/2025");
    EXPECT_EQ(limits(dtEXERCICIO_ANTERIOR, "02/2024"), "01/01/2023 31/12/2023");
    EXPECT_EQ(limits(QDate(2024, 1, 10), "01/2024", "02/2024"), "10/01/2024 29/02/2024");
    EXPECT_EQ(limits(QDate(2023, 1, 10), "01/2024", "02/2024"), "01/01/2024 29/02/2024");

    EXPECT_EQ(DATA_TO_CONDICAO(dtentVERIFICAqualQUINZENA, QDate(2024, 1, 15)), dtsaiPRIMEIRA_QUINZENA);
    EXPECT_EQ(DATA_TO_CONDICAO(dtentVERIFICAqualQUINZENA, QDate(2024, 1, 16)), dtsaiSEGUNDA_QUINZENA);
    for (const auto& [month, quarter, half] :
         {std::tuple("03/2024", 1, 1), {"06/2024", 2, 1}, {"07/2024", 3, 2}}) {
        EXPECT_EQ(STRING_TO_INT(dtNUMEROdoTRIMESTRE, month), quarter);
        EXPECT_EQ(STRING_TO_INT(dtNUMEROdoSEMESTRE, month), half);
    }
    QDate corrected;
    EXPECT_FALSE(DAT_VALIDA_DATA(QDate(1024, 3, 5), corrected));
    EXPECT_EQ(corrected, QDate(2024, 3, 5));
    EXPECT_TRUE(DAT_VALIDA_DATA(CONDICAO_TO_DATA(dtDATAdoMICROtoDATA), corrected));
}
