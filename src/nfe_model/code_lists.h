// The codes with which the coded fields stand in the XML of an invoice, one list for each enumeration.
//
// The order matters. When a member or a code stands twice, the later entry counts, and a code that the list
// does not know reads as the member of the first entry.
#pragma once

#include <cstddef>
#include <string_view>

#include "nfe_model/enumerations.h"

template <class E>
struct EnumCode {
    E member;
    std::string_view text;
};

template <class E>
inline constexpr std::nullptr_t enumCodes = nullptr;

template <>
inline constexpr EnumCode<TcnvIndicadorPagamento> enumCodes<TcnvIndicadorPagamento>[] = {
    {ipVista, "0"}, {ipPrazo, "1"}, {ipOutras, "2"}};

template <>
inline constexpr EnumCode<TcnvTipoNFe> enumCodes<TcnvTipoNFe>[] = {{tnEntrada, "0"}, {tnSaida, "1"}};

template <>
inline constexpr EnumCode<TcnvTipoImpressao> enumCodes<TcnvTipoImpressao>[] = {
    {tiSemGeracao, "0"}, {tiRetrato, "1"},       {tiPaisagem, "2"}, {tiSimplificado, "3"},
    {tiNFCe, "4"},       {tiMsgEletronica, "5"}, {tiNFCeA4, "4"}};

template <>
inline constexpr EnumCode<TcnvTipoEmissao> enumCodes<TcnvTipoEmissao>[] = {
    {teNormal, "1"}, {teContingencia, "2"}, {teSCAN, "3"},  {teDPEC, "4"},   {teFSDA, "5"},
    {teSVCAN, "6"},  {teSVCRS, "7"},        {teSVCSP, "8"}, {teOffLine, "9"}};

template <>
inline constexpr EnumCode<TcnvTipoAmbiente> enumCodes<TcnvTipoAmbiente>[] = {{taProducao, "1"},
                                                                             {taHomologacao, "2"}};

template <>
inline constexpr EnumCode<TcnvFinalidadeNFe> enumCodes<TcnvFinalidadeNFe>[] = {
    {fnNormal, "1"},    {fnComplementar, "2"}, {fnAjuste, "3"},
    {fnDevolucao, "4"}, {fnCredito, "5"},      {fnDebito, "6"}};

template <>
inline constexpr EnumCode<TcnvProcessoEmissao> enumCodes<TcnvProcessoEmissao>[] = {
    {peAplicativoContribuinte, "0"},
    {peAvulsaFisco, "1"},
    {peAvulsaContribuinte, "2"},
    {peContribuinteAplicativoFisco, "3"}};

template <>
inline constexpr EnumCode<TcnvTipoOperacao> enumCodes<TcnvTipoOperacao>[] = {
    {toVendaConcessionaria, "1"}, {toFaturamentoDireto, "2"}, {toVendaDireta, "3"}, {toOutros, "0"}};

template <>
inline constexpr EnumCode<TcnvCondicaoVeiculo> enumCodes<TcnvCondicaoVeiculo>[] = {
    {cvAcabado, "1"}, {cvInacabado, "2"}, {cvSemiAcabado, "3"}};

template <>
inline constexpr EnumCode<TcnvTipoArma> enumCodes<TcnvTipoArma>[] = {{taUsoPermitido, "0"},
                                                                     {taUsoRestrito, "1"}};

template <>
inline constexpr EnumCode<TcnvOrigemMercadoria> enumCodes<TcnvOrigemMercadoria>[] = {
    {oeNacional, "0"},
    {oeEstrangeiraImportacaoDireta, "1"},
    {oeEstrangeiraAdquiridaBrasil, "2"},
    {oeNacionalConteudoImportacaoSuperior40, "3"},
    {oeNacionalProcessosBasicos, "4"},
    {oeNacionalConteudoImportacaoInferiorIgual40, "5"},
    {oeEstrangeiraImportacaoDiretaSemSimilar, "6"},
    {oeEstrangeiraAdquiridaBrasilSemSimilar, "7"},
    {oeNacionalConteudoImportacaoSuperior70, "8"}};

template <>
inline constexpr EnumCode<TcnvCSOSNIcms> enumCodes<TcnvCSOSNIcms>[] = {
    {csosnVazio, "0"}, {csosn101, "101"}, {csosn102, "102"}, {csosn103, "103"},
    {csosn201, "201"}, {csosn202, "202"}, {csosn203, "203"}, {csosn300, "300"},
    {csosn400, "400"}, {csosn500, "500"}, {csosn900, "900"}};

template <>
inline constexpr EnumCode<TcnvCSTIcms> enumCodes<TcnvCSTIcms>[] = {
    {cst00, "00"},    {cst10, "10"},          {cst20, "20"},     {cst30, "30"},     {cst40, "40"},
    {cst41, "41"},    {cst50, "50"},          {cst51, "51"},     {cst60, "60"},     {cst70, "70"},
    {cst80, "80"},    {cst81, "81"},          {cst90, "90"},     {cstPart10, "10"}, {cstPart90, "90"},
    {cstRep41, "41"}, {cstICMSOutraUF, "90"}, {cstICMSSN, "SN"}, {cst02, "02"},     {cst15, "15"},
    {cst53, "53"},    {cst61, "61"}};

template <>
inline constexpr EnumCode<TcnvDeterminacaoBaseIcms> enumCodes<TcnvDeterminacaoBaseIcms>[] = {
    {dbiMargemValorAgregado, "0"}, {dbiPauta, "1"}, {dbiPrecoTabelado, "2"}, {dbiValorOperacao, "3"}};

template <>
inline constexpr EnumCode<TcnvDeterminacaoBaseIcmsST> enumCodes<TcnvDeterminacaoBaseIcmsST>[] = {
    {dbisPrecoTabelado, "0"}, {dbisListaNegativa, "1"},       {dbisListaPositiva, "2"},
    {dbisListaNeutra, "3"},   {dbisMargemValorAgregado, "4"}, {dbisPauta, "5"}};

template <>
inline constexpr EnumCode<TcnvMotivoDesoneracaoICMS> enumCodes<TcnvMotivoDesoneracaoICMS>[] = {
    {mdiTaxi, "1"},
    {mdiDeficienteFisico, "2"},
    {mdiProdutorAgropecuario, "3"},
    {mdiFrotistaLocadora, "4"},
    {mdiDiplomaticoConsular, "5"},
    {mdiAmazoniaLivreComercio, "6"},
    {mdiSuframa, "7"},
    {mdiVendaOrgaosPublicos, "8"},
    {mdiOutros, "9"},
    {mdiDeficienteCondutor, "10"},
    {mdiDeficienteNaoCondutor, "11"},
    {mdiOrgaoFomento, "12"},
    {mdiOlimpiadas, "16"},
    {mdiSolicitadoPeloFisco, "90"}};

template <>
inline constexpr EnumCode<TcnvCstIpi> enumCodes<TcnvCstIpi>[] = {
    {ipi00, "00"}, {ipi49, "49"}, {ipi50, "50"}, {ipi99, "99"}, {ipi01, "01"}, {ipi02, "02"}, {ipi03, "03"},
    {ipi04, "04"}, {ipi05, "05"}, {ipi51, "51"}, {ipi52, "52"}, {ipi53, "53"}, {ipi54, "54"}, {ipi55, "55"}};

template <>
inline constexpr EnumCode<TcnvCstPis> enumCodes<TcnvCstPis>[] = {
    {pis01, "01"}, {pis02, "02"}, {pis03, "03"}, {pis04, "04"}, {pis05, "05"}, {pis06, "06"}, {pis07, "07"},
    {pis08, "08"}, {pis09, "09"}, {pis49, "49"}, {pis50, "50"}, {pis51, "51"}, {pis52, "52"}, {pis53, "53"},
    {pis54, "54"}, {pis55, "55"}, {pis56, "56"}, {pis60, "60"}, {pis61, "61"}, {pis62, "62"}, {pis63, "63"},
    {pis64, "64"}, {pis65, "65"}, {pis66, "66"}, {pis67, "67"}, {pis70, "70"}, {pis71, "71"}, {pis72, "72"},
    {pis73, "73"}, {pis74, "74"}, {pis75, "75"}, {pis98, "98"}, {pis99, "99"}};

template <>
inline constexpr EnumCode<TcnvCstCofins> enumCodes<TcnvCstCofins>[] = {
    {cof01, "01"}, {cof02, "02"}, {cof03, "03"}, {cof04, "04"}, {cof05, "05"}, {cof06, "06"}, {cof07, "07"},
    {cof08, "08"}, {cof09, "09"}, {cof49, "49"}, {cof50, "50"}, {cof51, "51"}, {cof52, "52"}, {cof53, "53"},
    {cof54, "54"}, {cof55, "55"}, {cof56, "56"}, {cof60, "60"}, {cof61, "61"}, {cof62, "62"}, {cof63, "63"},
    {cof64, "64"}, {cof65, "65"}, {cof66, "66"}, {cof67, "67"}, {cof70, "70"}, {cof71, "71"}, {cof72, "72"},
    {cof73, "73"}, {cof74, "74"}, {cof75, "75"}, {cof98, "98"}, {cof99, "99"}};

template <>
inline constexpr EnumCode<TcnvModalidadeFrete> enumCodes<TcnvModalidadeFrete>[] = {
    {mfContaEmitente, "0"},    {mfContaDestinatario, "1"},   {mfContaTerceiros, "2"},
    {mfProprioRemetente, "3"}, {mfProprioDestinatario, "4"}, {mfSemFrete, "9"}};

template <>
inline constexpr EnumCode<TcnvIndicadorProcesso> enumCodes<TcnvIndicadorProcesso>[] = {
    {ipSEFAZ, "0"},    {ipJusticaFederal, "1"}, {ipJusticaEstadual, "2"},
    {ipSecexRFB, "3"}, {ipOutros, "9"},         {ipCONFAZ, "4"}};

template <>
inline constexpr EnumCode<TcnvCRT> enumCodes<TcnvCRT>[] = {{crtRegimeNormal, ""},
                                                           {crtSimplesNacional, "1"},
                                                           {crtSimplesExcessoReceita, "2"},
                                                           {crtRegimeNormal, "3"},
                                                           {crtMEI, "4"}};

template <>
inline constexpr EnumCode<TcnvIndicadorTotal> enumCodes<TcnvIndicadorTotal>[] = {{itNaoSomaTotalNFe, "0"},
                                                                                 {itSomaTotalNFe, "1"}};

template <>
inline constexpr EnumCode<TpcteModal> enumCodes<TpcteModal>[] = {{mdRodoviario, "01"}, {mdAereo, "02"},
                                                                 {mdAquaviario, "03"}, {mdFerroviario, "04"},
                                                                 {mdDutoviario, "05"}, {mdMultimodal, "06"}};

template <>
inline constexpr EnumCode<TcnvECFModRef> enumCodes<TcnvECFModRef>[] = {
    {ECFModRefVazio, ""}, {ECFModRef2B, "2B"}, {ECFModRef2C, "2C"}, {ECFModRef2D, "2D"}};

template <>
inline constexpr EnumCode<TcnvISSQNcSitTrib> enumCodes<TcnvISSQNcSitTrib>[] = {{ISSQNcSitTribVazio, ""},
                                                                               {ISSQNcSitTribNORMAL, "N"},
                                                                               {ISSQNcSitTribRETIDA, "R"},
                                                                               {ISSQNcSitTribSUBSTITUTA, "S"},
                                                                               {ISSQNcSitTribISENTA, "I"}};

template <>
inline constexpr EnumCode<TcnvIndicadorNFe> enumCodes<TcnvIndicadorNFe>[] = {
    {inTodas, "0"}, {inSemManifestacaoComCiencia, "1"}, {inSemManifestacaoSemCiencia, "2"}};

template <>
inline constexpr EnumCode<TcnvIndicadorEmissor> enumCodes<TcnvIndicadorEmissor>[] = {
    {ieTodos, "0"}, {ieRaizCNPJDiferente, "1"}};

template <>
inline constexpr EnumCode<TcnvIndicadorContinuacao> enumCodes<TcnvIndicadorContinuacao>[] = {
    {icNaoPossuiMaisDocumentos, "0"}, {icPossuiMaisDocumentos, "1"}};

template <>
inline constexpr EnumCode<TcnvSituacaoNFe> enumCodes<TcnvSituacaoNFe>[] = {
    {snAutorizado, "1"}, {snDenegado, "2"}, {snCancelada, "3"}};

template <>
inline constexpr EnumCode<TcnvSituacaoManifDest> enumCodes<TcnvSituacaoManifDest>[] = {
    {smdSemManifestacao, "0"},
    {smdConfirmada, "1"},
    {smdDesconhecida, "2"},
    {smdOperacaoNaoRealizada, "3"},
    {smdCiencia, "4"}};

template <>
inline constexpr EnumCode<TcnvModeloDF> enumCodes<TcnvModeloDF>[] = {{moNFe, "55"}, {moNFCe, "65"}};

template <>
inline constexpr EnumCode<TcnvDestinoOperacao> enumCodes<TcnvDestinoOperacao>[] = {
    {doInterna, "1"}, {doInterestadual, "2"}, {doExterior, "3"}};

template <>
inline constexpr EnumCode<TcnvConsumidorFinal> enumCodes<TcnvConsumidorFinal>[] = {{cfNao, "0"},
                                                                                   {cfConsumidorFinal, "1"}};

template <>
inline constexpr EnumCode<TcnvPresencaComprador> enumCodes<TcnvPresencaComprador>[] = {
    {pcNao, "0"},
    {pcPresencial, "1"},
    {pcInternet, "2"},
    {pcTeleatendimento, "3"},
    {pcEntregaDomicilio, "4"},
    {pcPresencialForaEstabelecimento, "5"},
    {pcOutros, "9"}};

template <>
inline constexpr EnumCode<TcnvFormaPagamento> enumCodes<TcnvFormaPagamento>[] = {
    {fpDinheiro, "01"},
    {fpCheque, "02"},
    {fpCartaoCredito, "03"},
    {fpCartaoDebito, "04"},
    {fpCreditoLoja, "05"},
    {fpValeAlimentacao, "10"},
    {fpValeRefeicao, "11"},
    {fpValePresente, "12"},
    {fpValeCombustivel, "13"},
    {fpDuplicataMercantil, "14"},
    {fpBoletoBancario, "15"},
    {fpDepositoBancario, "16"},
    {fpPix, "17"},
    {fpTransferenciaBancaria, "18"},
    {fpProgramaFidelidade, "19"},
    {fpSemPagamento, "90"},
    {fpOutro, "99"}};

template <>
inline constexpr EnumCode<TcnvBandeiraCartao> enumCodes<TcnvBandeiraCartao>[] = {
    {bcVisa, "01"}, {bcMasterCard, "02"}, {bcAmericanExpress, "03"}, {bcSorocred, "04"}, {bcOutros, "99"}};

template <>
inline constexpr EnumCode<TcnvRegTribISSQN> enumCodes<TcnvRegTribISSQN>[] = {
    {RTISSNenhum, ""},       {RTISSMicroempresaMunicipal, "1"},
    {RTISSEstimativa, "2"},  {RTISSSociedadeProfissionais, "3"},
    {RTISSCooperativa, "4"}, {RTISSMEI, "5"},
    {RTISSMEEPP, "6"}};

template <>
inline constexpr EnumCode<TcnvindIEDest> enumCodes<TcnvindIEDest>[] = {
    {inContribuinte, "1"}, {inIsento, "2"}, {inNaoContribuinte, "9"}};

template <>
inline constexpr EnumCode<TcnvTipoViaTransp> enumCodes<TcnvTipoViaTransp>[] = {
    {tvMaritima, "1"},      {tvFluvial, "2"},
    {tvLacustre, "3"},      {tvAerea, "4"},
    {tvPostal, "5"},        {tvFerroviaria, "6"},
    {tvRodoviaria, "7"},    {tvConduto, "8"},
    {tvMeiosProprios, "9"}, {tvEntradaSaidaFicta, "10"},
    {tvCourier, "11"},      {tvHandcarry, "12"},
    {tvPorReboque, "13"}};

template <>
inline constexpr EnumCode<TcnvTipoIntermedio> enumCodes<TcnvTipoIntermedio>[] = {
    {tiContaPropria, "1"}, {tiContaOrdem, "2"}, {tiEncomenda, "3"}};

template <>
inline constexpr EnumCode<TcnvindISS> enumCodes<TcnvindISS>[] = {
    {iiExigivel, "1"},           {iiNaoIncidencia, "2"}, {iiIsencao, "3"},
    {iiExportacao, "4"},         {iiImunidade, "5"},     {iiExigSuspDecisaoJudicial, "6"},
    {iiExigSuspProcessoAdm, "7"}};

template <>
inline constexpr EnumCode<TcnvindIncentivo> enumCodes<TcnvindIncentivo>[] = {{iiSim, "1"}, {iiNao, "2"}};

template <>
inline constexpr EnumCode<TcnvVersaoDF> enumCodes<TcnvVersaoDF>[] = {
    {ve200, "2.00"}, {ve300, "3.00"}, {ve310, "3.10"}};

template <>
inline constexpr EnumCode<TcnvTipoAutor> enumCodes<TcnvTipoAutor>[] = {
    {taEmpresaEmitente, "1"}, {taEmpresaDestinataria, "2"}, {taEmpresa, "3"}, {taFisco, "5"}, {taRFB, "6"},
    {taOutros, "9"}};

template <>
inline constexpr EnumCode<TcnvIndOperacao> enumCodes<TcnvIndOperacao>[] = {
    {ioConsultaCSC, "1"}, {ioNovoCSC, "2"}, {ioRevogaCSC, "3"}};

template <>
inline constexpr EnumCode<TcnvTipoSchema> enumCodes<TcnvTipoSchema>[] = {
    {tsresNFe, "resNFe_v1.00.xsd"},   {tsresEvento, "resEvento_v1.00.xsd"},
    {tsprocNFe, "procNFe_v1.00.xsd"}, {tsprocNFe, "procNFe_v2.00.xsd"},
    {tsprocNFe, "procNFe_v3.10.xsd"}, {tsprocEventoNFe, "procEventoNFe_v1.00.xsd"}};

template <>
inline constexpr EnumCode<TcnvTpEvento> enumCodes<TcnvTpEvento>[] = {
    {teCCe, "110110"},
    {teCancelamento, "110111"},
    {teManifDestConfirmacao, "210200"},
    {teManifDestCiencia, "210210"},
    {teManifDestDesconhecimento, "210220"},
    {teManifDestOperNaoRealizada, "210240"},
    {teEncerramento, "110112"},
    {teEPEC, "110113"},
    {teInclusaoCondutor, "110114"},
    {teMultiModal, "110160"},
    {teRegistroPassagem, "310620"},
    {teRegistroPassagemBRId, "510620"},
    {teEPECNFe, "110140"},
    {teRegistroCTe, "610600"},
    {teRegistroPassagemNFeCancelado, "610501"},
    {teRegistroPassagemNFeRFID, "610550"},
    {teCTeCancelado, "610601"},
    {teMDFeCancelado, "610611"},
    {teVistoriaSuframa, "990900"}};

// The two lists that read otherwise than they write: an absent code is no situation, and "90" is always the
// plain situation 90.
template <class E>
inline constexpr auto& enumCodesToRead = enumCodes<E>;

inline constexpr EnumCode<TcnvCSOSNIcms> csosnToRead[] = {
    {csosnVazio, ""},  {csosn101, "101"}, {csosn102, "102"}, {csosn103, "103"},
    {csosn201, "201"}, {csosn202, "202"}, {csosn203, "203"}, {csosn300, "300"},
    {csosn400, "400"}, {csosn500, "500"}, {csosn900, "900"}};
template <>
inline constexpr auto& enumCodesToRead<TcnvCSOSNIcms> = csosnToRead;

inline constexpr EnumCode<TcnvCSTIcms> cstToRead[] = {
    {cst00, "00"}, {cst10, "10"}, {cst20, "20"}, {cst30, "30"},          {cst40, "40"},
    {cst41, "41"}, {cst50, "50"}, {cst51, "51"}, {cst60, "60"},          {cst70, "70"},
    {cst80, "80"}, {cst81, "81"}, {cst90, "90"}, {cstICMSOutraUF, "91"}, {cstICMSSN, "92"},
    {cst02, "02"}, {cst15, "15"}, {cst53, "53"}, {cst61, "61"}};
template <>
inline constexpr auto& enumCodesToRead<TcnvCSTIcms> = cstToRead;
