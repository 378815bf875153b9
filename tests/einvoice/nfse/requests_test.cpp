#include "einvoice/nfse/requests.h"

#include <gmock/gmock.h>

#include "einvoice/nfse/key_fields.h"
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
    rps.placeOfService = {"CURITIBA", "PR", "4106902", "7535"};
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
        "00000123456NF   00000000012320240517T NN000000000150000000000000000000000000010711222333000181");
    EXPECT_EQ(valueIn(MONTA_LOTE_DSF(rps, {}), "Assinatura"), "09b4076068925d1ce238ff1ceda3b1f1e0c89195");
    rps.order.campVALSERPED = 19.99;
    rps.customer.CGCCLI = "ISENTO";
    EXPECT_EQ(MONTA_ASSINATURA_SAO_PAULO(rps),
              "00123456A    00000000012320240517TNN00000000000199900000000000000000107300000000000000");
}

TEST(RpsRequests, EachProviderGetsTheRateItsOwnWay) {
    const Rps rps = sampleRps();
    EXPECT_TRUE(
        MONTA_LOTE_GINFES(rps).contains("<ns4:ValorServicos>1500.00</ns4:ValorServicos><ns4:IssRetido>2</"
                                        "ns4:IssRetido><ns4:BaseCalculo>1500.00</"
                                        "ns4:BaseCalculo><ns4:Aliquota>0.0500</ns4:Aliquota>"));
    EXPECT_TRUE(MONTA_LOTE_FIORILLI(rps).contains("<Aliquota>5.00</Aliquota>"));
    EXPECT_EQ(valueIn(MONTA_LOTE_DSF(rps, {}), "AliquotaAtividade"), "5.00");
    EXPECT_EQ(valueIn(MONTA_RPS_SAO_PAULO(rps, {}), "AliquotaServicos"), "0.0500");
}

TEST(RpsRequests, OnlyANoteThatIsCancelledCountsAsSuch) {
    const auto isKnown = [](const char* message) {
        return ProviderAnswer(QString("<Erro><Descricao>%1</Descricao></Erro>").arg(message))
            .knowsCancellation();
    };
    EXPECT_TRUE(isKnown("Nota já cancelada."));
    EXPECT_TRUE(isKnown("Essa NFS-e já está cancelada."));
    EXPECT_FALSE(isKnown("O prazo já terminou, e a nota não pode ser cancelada."));
}

TEST(RpsRequests, TheNetValueIsTheServicesLessTheTaxesWithheld) {
    Rps rps = sampleRps();
    rps.order.VRETIRFPED = 22.5;
    rps.order.campDESRETPED = 50;
    rps.order.campVALLIQPED = 1427.5;
    EXPECT_EQ(valueIn(MONTA_LOTE_GINFES(rps), "ValorLiquidoNfse"), "1477.50");
}

TEST(RpsRequests, QuantityTimesPriceIsTheValueOfAnItem) {
    for (const auto& [quantity, price, value, expected] :
         {std::tuple{3.0, 33.333333, 100.0, "3 33.3333 100.00"},
          {744, 12.345678, 9185.18, "1 9185.18 9185.18"}}) {
        Rps rps = sampleRps();
        TTKTBPEMSERePRO& line = rps.order.KTBPEDSERVICOS.emplace_back();
        line.PEM_QTDITEPEM = quantity;
        line.PEM_CUSUNIPEM = price;
        line.PEM_VALITEPEM = value;
        const QString request = MONTA_LOTE_DSF(rps, {});
        EXPECT_EQ(QStringList({valueIn(request, "Quantidade"), valueIn(request, "ValorUnitario"),
                               valueIn(request, "ValorTotal")})
                      .join(' '),
                  expected);
    }
}

TEST(RpsRequests, AnItemForAllServicesNamesThem) {
    Rps rps = sampleRps();
    for (const auto& [text, value] : {std::pair{"VIGILÂNCIA", 1600.0}, {"TURNO NÃO SERVIDO", -100.0}}) {
        TTKTBPEMSERePRO& line = rps.order.KTBPEDSERVICOS.emplace_back();
        line.PEM_TBDESCRMATSER = {text};
        line.PEM_QTDITEPEM = 1;
        line.PEM_CUSUNIPEM = line.PEM_VALITEPEM = value;
    }
    const QString request = MONTA_LOTE_DSF(rps, {});
    EXPECT_EQ(valueIn(request, "DiscriminacaoServico") + ' ' + valueIn(request, "ValorTotal"),
              "VIGILANCIA TURNO NAO SERVIDO 1500.00");
}

TEST(RpsRequests, EachCityHasItsOwnCodesOfTaxation) {
    const struct {
        bool isElsewhere, isInSimples;
        const char *state, *taxation;
        double rate, withheld;
        const char* codes;  // GINFES, Fiorilli, DSF, São Paulo
    } cases[] = {{false, false, "SP", "T", 5, 0, "1 1 T T"}, {false, false, "SP", "T", 5, 75, "1 1 T T"},
                 {false, true, "SP", "T", 5, 0, "1 1 H T"},  {false, false, "SP", "T", 0, 0, "3 3 E T"},
                 {false, true, "SP", "T", 0, 0, "1 1 H T"},  {true, true, "PR", "T", 0, 0, "2 1 N F"},
                 {false, false, "EX", "T", 5, 0, "3 4 C P"}, {true, false, "PR", "T", 5, 0, "2 1 N F"},
                 {true, false, "PR", "T", 5, 75, "2 1 T F"}, {true, false, "PR", "T", 0, 0, "3 3 N F"},
                 {false, false, "SP", "N", 0, 0, "3 3 C A"}, {true, false, "SP", "N", 0, 0, "3 3 C B"},
                 {false, false, "SP", "M", 0, 0, "4 5 F M"}, {true, false, "SP", "M", 0, 0, "4 5 F N"},
                 {false, false, "SP", "S", 5, 0, "6 7 K X"}, {true, false, "SP", "S", 5, 0, "6 7 K V"}};
    for (const auto& each : cases) {
        Rps rps = sampleRps();
        rps.isRenderedElsewhere = each.isElsewhere;
        rps.order.campREGITRIPED = each.isInSimples ? "1" : "3";
        rps.customer.ESTADOCLI = each.state;
        rps.isExport = rps.customer.isAbroad();
        rps.order.campCODTRIBPED = each.taxation;
        rps.order.ALIQISSPED = each.rate;
        rps.order.VRETISSPED = each.withheld;
        const QString ofSaoPaulo = MONTA_RPS_SAO_PAULO(rps, {});
        const QStringList codes = {valueIn(MONTA_LOTE_GINFES(rps), "NaturezaOperacao"),
                                   valueIn(MONTA_LOTE_FIORILLI(rps), "ExigibilidadeISS"),
                                   valueIn(MONTA_LOTE_DSF(rps, {}), "Tributacao"),
                                   valueIn(ofSaoPaulo, "TributacaoRPS")};
        EXPECT_EQ(codes.join(' '), each.codes);
        EXPECT_EQ(valueIn(ofSaoPaulo, "MunicipioPrestacao"), each.isElsewhere ? "4106902" : "");
    }
    Rps rps = sampleRps();
    for (const char* city : {"3532009", "4106902"}) {
        EXPECT_EQ(valueIn(MONTA_LOTE_FIORILLI(rps), "MunicipioIncidencia"), city);
        EXPECT_EQ(valueIn(MONTA_LOTE_GINFES(rps), "CodigoMunicipio"), city);
        rps.isRenderedElsewhere = true;
    }
}

TEST(RpsRequests, DigestsAreThoseOfTheAnsiText) {
    EXPECT_EQ(CALCULA_HASHdoTEXTO("AÇÃO", true), "29c561e8cf9c893d00c6fa6a0b8c5d4767a4dfa8");
    EXPECT_EQ(CALCULA_HASHdoTEXTO("AÇÃO", false), "e0c67102fea0b86f6cab71744b625aad");
}

TEST(ProviderAnswers, AreReadInNoTimeWhateverAStrangerHasWritten) {
    for (const QString part : {"<Erro>", "<Erro a", "</Erro>", "<Erro><Codigo>1</Codigo>", "<a:b ", "<>"}) {
        const ProviderAnswer answer(part.repeated((1 << 20) / part.size()) + "<Numero>5</Numero>");
        EXPECT_EQ(answer.value("Numero"), "5");
        EXPECT_FALSE(answer.errors().isEmpty());
    }
}

TEST(ProviderAnswers, LeaveOpenWhatNobodyHasRefused) {
    const std::pair<ProviderAnswer, bool> cases[] = {
        {ProviderAnswer(), false},
        {ProviderAnswer::lost(), true},
        {ProviderAnswer("<html>Em manutenção</html>"), true},
        {ProviderAnswer("<Sucesso>false</Sucesso>"), false},
        {ProviderAnswer("<Erro><Codigo>1</Codigo></Erro>"), false}};
    for (const auto& [answer, leavesOpen] : cases) EXPECT_EQ(answer.leavesOpen(), leavesOpen);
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
