#include "einvoice/nfse/requests.h"

#include <gmock/gmock.h>

#include "einvoice/nfse/provider_answer.h"

namespace {

Rps sampleRps() {
    Rps rps;
    rps.order.campNUMNFPED = 123;
    rps.order.campSERIEPED = "A";
    rps.order.campDATCONTPED = QDate(2024, 5, 17);
    rps.order.campVALSERPED = 1500;
    rps.order.ALIQISSPED = 5;
    rps.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR = "12.345-6";
    rps.issuer.municipality.ibgeCode = "3532009";
    rps.placeOfService.ibgeCode = "4106902";
    rps.customer.CGCCLI = "11222333000181";
    rps.CODATIVSMU = "0107";
    return rps;
}

QString valueIn(const QString& request, const char* name) {
    return ProviderAnswer(request).value(name);
}

TEST(RpsRequests, KeyFieldsHaveTheirWidthsAndLoseNoCent) {
    Rps rps = sampleRps();
    EXPECT_EQ(
        MONTA_ASSINATURA_DSF(rps),
        "00000123456NF   00000000012320240517E NN000000000150000000000000000000000000010711222333000181");
    EXPECT_EQ(valueIn(MONTA_LOTE_DSF(rps, {}), "Assinatura"), "4e9247d92f373deac53c14cc7d121166674d8131");
    rps.order.campVALSERPED = 19.99;
    rps.customer.CGCCLI = "ISENTO";
    EXPECT_EQ(MONTA_ASSINATURA_SAO_PAULO(rps),
              "00123456A    00000000012320240517TNN00000000000199900000000000000000107300000000000000");
}

TEST(RpsRequests, EachProviderGetsTheRateItsOwnWay) {
    const Rps rps = sampleRps();
    EXPECT_TRUE(
        MONTA_LOTE_GINFES(rps).contains("<ns4:ValorServicos>1500.00</ns4:ValorServicos><ns4:IssRetido>2</"
                                        "ns4:IssRetido><ns4:Aliquota>0.0500</ns4:Aliquota>"));
    EXPECT_TRUE(MONTA_LOTE_FIORILLI(rps).contains("<Aliquota>5.00</Aliquota>"));
    EXPECT_EQ(valueIn(MONTA_LOTE_DSF(rps, {}), "AliquotaAtividade"), "5.00");
    EXPECT_EQ(valueIn(MONTA_RPS_SAO_PAULO(rps, {}), "AliquotaServicos"), "0.0500");
}

TEST(RpsRequests, TheNetValueIsTheServicesLessTheTaxesWithheld) {
    Rps rps = sampleRps();
    rps.order.VRETIRFPED = 22.5;
    rps.order.campDESRETPED = 50;
    rps.order.campVALLIQPED = 1427.5;
    EXPECT_EQ(valueIn(MONTA_LOTE_GINFES(rps), "ValorLiquidoNfse"), "1477.50");
}

TEST(RpsRequests, TaxationFollowsPlaceRateAndWithholding) {
    const struct {
        bool isElsewhere;
        const char* state;
        double rate, withheld;
        const char* codes;  // GINFES, Fiorilli, DSF, São Paulo
    } cases[] = {{false, "SP", 5, 0, "1 1 E T"}, {false, "SP", 5, 75, "1 1 T T"},
                 {false, "SP", 0, 0, "3 3 E I"}, {false, "EX", 5, 0, "3 4 C I"},
                 {true, "PR", 5, 0, "2 1 N T"},  {true, "EX", 5, 75, "2 1 T T"},
                 {true, "PR", 0, 0, "3 3 N I"}};
    for (const auto& each : cases) {
        Rps rps = sampleRps();
        rps.isRenderedElsewhere = each.isElsewhere;
        rps.customer.ESTADOCLI = each.state;
        rps.order.ALIQISSPED = each.rate;
        rps.order.VRETISSPED = each.withheld;
        const QStringList codes = {valueIn(MONTA_LOTE_GINFES(rps), "NaturezaOperacao"),
                                   valueIn(MONTA_LOTE_FIORILLI(rps), "ExigibilidadeISS"),
                                   valueIn(MONTA_LOTE_DSF(rps, {}), "Tributacao"),
                                   valueIn(MONTA_RPS_SAO_PAULO(rps, {}), "TributacaoRPS")};
        EXPECT_EQ(codes.join(' '), each.codes);
    }
    Rps rps = sampleRps();
    EXPECT_EQ(valueIn(MONTA_LOTE_FIORILLI(rps), "MunicipioIncidencia"), "4106902");
    rps.isTaxedAtSeat = true;
    EXPECT_EQ(valueIn(MONTA_LOTE_FIORILLI(rps), "MunicipioIncidencia"), "3532009");
}

TEST(ProviderAnswers, TellWhyWhateverTheirShape) {
    const std::pair<const char*, const char*> cases[] = {
        {"<Erros><Erro><Codigo>1</Codigo><Descricao>A & "
         "B</Descricao></Erro><Alerta><Codigo>2</Codigo></Alerta>"
         "<Erro xmlns=\"\"><Codigo>3</Codigo><Descricao>C &lt; D</Descricao></Erro></Erros>",
         "1 - A & B|3 - C < D"},
        {"<x:Codigo>E4</x:Codigo><x:Mensagem>Não</x:Mensagem><x:Correcao>Assim</x:Correcao>",
         "E4 - Não|Assim"},
        {"<Erros/><return>Houve ERRO no lote</return>", "ERRO no lote"},
        {"<s:Fault><faultstring>Sem acesso</faultstring></s:Fault>", "Sem acesso"},
        {"Em\r\nmanutenção", "Em manutenção"}};
    for (const auto& [answer, lines] : cases)
        EXPECT_EQ(ProviderAnswer(answer).LISTA_ERROS_doRETORNO({}).join('|'), lines);
}

}  // namespace
