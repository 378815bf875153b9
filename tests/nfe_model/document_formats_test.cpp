#include "nfe_model/document_formats.h"

#include <QLibrary>

#include "nfe_model/document.h"
#include "nfe_model/issue_time.h"
#include "nfe_model/text_utilities.h"

namespace {

using namespace DFeUtil;

TEST(DocumentFormats, telephones) {
    const char* cases[][2] = {
        {"1133334444", "(11)3333-4444"},
        {"11 99999-8888", "(11)99999-8888"},
        {"33334444", "(  )3333-4444"},
        {"999998888", "(  )99999-8888"},
        {"0800 123 4567", "0800-123-4567"},
        {"551133334444", "(5511)3333-4444"},
        {"(  )    -", ""},
    };
    for (const auto& row : cases) EXPECT_EQ(FormatarFone(row[0]), row[1]);
}

TEST(DocumentFormats, numbersInPrint) {
    EXPECT_EQ(FormatarCEP("1001000"), "01001-000");
    EXPECT_EQ(FormatarCEP(""), "         ");
    EXPECT_EQ(FormatarCNPJCPF("11222333000181"), "11.222.333/0001-81");
    EXPECT_EQ(FormatarCNPJCPF("52998224725"), "529.982.247-25");
    EXPECT_EQ(FormatarCNPJCPF(""), "");
    EXPECT_EQ(FormatarCNPJCPF("12ABC34501DE35"), "12ABC34501DE35");
    EXPECT_EQ(FormatarIE("110042490114", "SP"), "110.042.490.114");
    EXPECT_EQ(FormatarPlaca("ABC1D23"), "ABC-1D23");
    EXPECT_EQ(FormatarNumeroDocumentoFiscal("12345"), "000.012.345");
    EXPECT_EQ(FormatarChaveAcesso("12345678"), "1234 5678");
    EXPECT_EQ(padC("AB", 7, '*'), "**AB***");
    EXPECT_EQ(CollateBr("Ação ñ"), "ACAO N");
    EXPECT_EQ(UpperCase2("Ação ÿ"), "AÇÃO Y");
    EXPECT_EQ(TrataString(" São  João & "), "Sao Joao &amp;");
}

TEST(DocumentFormats, amountsByTheirPicture) {
    const struct {
        double value;
        const char *picture, *text;
    } cases[] = {
        {1234567.005, "#,##0.00", "1.234.567,01"},
        {-1234.5, ",0.00", "-1.234,50"},
        {0.5, "#.00", ",50"},
        {1234.5, "0.0000", "1234,5000"},
        {2.5, "0.0###", "2,5"},
        {7, "000", "007"},
        {10, "0.00%", "10,00%"},
        {0, "#,##0.00", "0,00"},
    };
    for (const auto& row : cases) EXPECT_EQ(FormatFloat(row.value, row.picture), row.text);
    EXPECT_EQ(NotaUtil::PreparaCasasDecimais(4), "0.0000");
    EXPECT_EQ(NotaUtil::PreparaCasasDecimais(0), "0");
    EXPECT_EQ(StringToFloat("12,5"), 12.5);
    EXPECT_EQ(StringToFloatDef("x", 3), 3);
}

TEST(DocumentFormats, momentsWithLessOfTheirTime) {
    const char* cases[][2] = {{"05/03/2014 10:20:30", "05/03/2014 10:20:30"},
                              {" 5/3/2014 10:20", "05/03/2014 10:20:00"},
                              {"05/03/2014", "05/03/2014 00:00:00"},
                              {"31/02/2014 10:20", ""},
                              {"0", ""}};
    for (const auto& row : cases) EXPECT_EQ(FormatDateTime(row[0]), row[1]);
}

TEST(DocumentFormats, failedChecksThrowTheirMessage) {
    EXPECT_NO_THROW(EstaVazio("x", "Falta"));
    try {
        EstaVazio(" ", "Falta");
        FAIL();
    } catch (const EDFeException& error) {
        EXPECT_EQ(error.message(), "Falta");
    }
    EXPECT_THROW(ValidaUFCidade(35, 3106200, "Outro estado"), EDFeException);
}

TEST(DocumentFormats, numbersOfForeignTrade) {
    const QString year = QDate::currentDate().toString("yy");
    const QString declaration = '2' + year + "1234567";
    EXPECT_TRUE(ValidaDIDSI(declaration + Modulo11(declaration)));
    EXPECT_FALSE(ValidaDIDSI("3" + declaration.mid(1) + Modulo11("3" + declaration.mid(1))));
    EXPECT_TRUE(ValidaRE(year + "1234567001"));
    EXPECT_FALSE(ValidaRE(year + "1234567000"));
    EXPECT_FALSE(ValidaDIRE("001234567001"));
    EXPECT_TRUE(ValidaDrawback("99" + year + "123456" + Modulo11(year + "123456")));
    EXPECT_TRUE(ValidaSUFRAMA("20123401" + Modulo11("20123401")));
    EXPECT_FALSE(ValidaSUFRAMA("30123401" + Modulo11("30123401")));
}

TEST(DocumentFormats, contingencyKey) {
    TNFe note;
    note.Ide.tpNF = tnSaida;
    note.Ide.tpEmis = teFSDA;
    note.Ide.dEmi = QDateTime(QDate(2021, 3, 5), QTime(1, 0));
    note.Dest.CNPJCPF = "52998224725";
    note.Dest.EnderDest.cMun = 3106200;
    note.Total.ICMSTot.vNF = 19.99;
    note.Total.ICMSTot.vICMS = 1;
    const QString key = NotaUtil::GerarChaveContingencia(note);
    EXPECT_EQ(key.left(35), "31500052998224725000000000019991205");
    EXPECT_EQ(key.right(1), Modulo11(key.left(35)));
    note.Dest.EnderDest.UF = "EX";
    EXPECT_TRUE(NotaUtil::GerarChaveContingencia(note).startsWith("99500000000000000"));
}

TEST(DocumentFormats, partsOfAnAccessKey) {
    const QString key = NotaUtil::ChaveAcesso(35, QDate(2026, 3, 5), "11222333000181", 1, 42, 7, 55);
    EXPECT_EQ(key.chopped(1), "3526031122233300018155001000000042000000007");
    EXPECT_EQ(NotaUtil::ExtraiCNPJChaveAcesso("NFe" + key), "11222333000181");
    EXPECT_EQ(NotaUtil::ExtraiModeloChaveAcesso(key), "55");
    const QString spoilt = key.chopped(1) + (key.back() == '5' ? '6' : '5');
    EXPECT_EQ(NotaUtil::ExtraiCNPJChaveAcesso(spoilt) + NotaUtil::ExtraiModeloChaveAcesso(spoilt), "");
    EXPECT_EQ(NotaUtil::FormatarChaveContigencia(key), "3526 0311 2223 3300 0181 5500 1000 0000 4200");
}

TEST(DocumentFormats, textsAndTheirValues) {
    const std::pair<QString, const char*> cases[] = {
        {FormatDate("5/3/2026"), "05/03/2026"},
        {StringToTime("8:05").toString() + StringToTime("8:05:09").toString(), "08:05:0008:05:09"},
        {DataHoraXML(QDate(2026, 3, 5).startOfDay().addSecs(61)), "2026-03-05T00:01:01"},
        {FormatarNumeroDocumentoFiscalNFSe("42"), "0000.00000000042"},
        {TrataString("São José", 3), "Sao"},
        {AjustaNumeroEndereco(true, " 7") + AjustaNumeroEndereco(true, "7A"), "0077A"},
        {HexParaBinario(BinarioParaHex("AZ") + "??"), "AZ "},
        {HexParaTexto("41E7E36F"), "Ação"},
        {TextoAnsiParaTexto(TextoParaAnsi("Ação €")), "Ação €"},
        {EscolheValor<QString>(true, "A", "B") + SeSenao<QString>(false, "A", "B"), "AB"},
        {PadD("7", 3, '0') + PadE("ABCD", 3) + CortaD("12", 1) + CortaE("12", 1), "007ABC12"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
    QLibrary module;
    EXPECT_FALSE(ObterFuncaoEModulo("absent", "function", module));
    EXPECT_FALSE(module.isLoaded());
    EXPECT_THROW(EstaZerado(0, "zero"), EDFeException);
    EXPECT_THROW(TamanhoIgual(123, 2, "tamanho"), EDFeException);

    QString recopi = "202603051200000001";
    for (const int base : {18, 19}) recopi += Modulo11(recopi, 1, base);
    EXPECT_TRUE(ValidaRECOPI(recopi));
    EXPECT_FALSE(ValidaRECOPI(recopi.replace(0, 1, '3')));
}

}  // namespace
