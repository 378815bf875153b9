// The coded fields of an electronic invoice as enumerations. Their codes stand in "nfe_model/code_lists.h".
#pragma once

enum class TStatusNFe {
    stIdle,
    stNFeStatusServico,
    stNFeRecepcao,
    stNFeRetRecepcao,
    stNFeConsulta,
    stNFeCancelamento,
    stNFeInutilizacao,
    stNFeRecibo,
    stNFeCadastro,
    stNFeEmail,
    stNFeEnvDPEC,
    stNFeConsultaDPEC,
    stNFeCCe,
    stNFeEvento,
    stConsNFeDest,
    stDownloadNFe,
    stAdmCSCNFCe,
    stDistDFeInt,
    stEnvioWebService
};
using enum TStatusNFe;

enum class TLayOut {
    LayNfeRecepcao,
    LayNfeRetRecepcao,
    LayNfeCancelamento,
    LayNfeInutilizacao,
    LayNfeConsulta,
    LayNfeStatusServico,
    LayNfeCadastro,
    LayNfeEnvDPEC,
    LayNfeConsultaDPEC,
    LayNFeCCe,
    LayNFeEvento,
    LayNFeEventoAN,
    LayNFeConsNFeDest,
    LayNFeDownloadNFe,
    LayNfeAutorizacao,
    LayNfeRetAutorizacao,
    LayAdministrarCSCNFCe,
    LayDistDFeInt
};
using enum TLayOut;

enum class TcnvSchema { TsPL005c, TsPL006, TsPL_CTe_103, TsPL_CTe_104, TsPL_MDFe_100 };
using enum TcnvSchema;

enum class TcnvTipoCampo {
    tcStr,
    tcInt,
    tcDat,
    tcDatHor,
    tcEsp,
    tcDe2,
    tcDe3,
    tcDe4,
    tcDe10,
    tcHor,
    tcDe6,
    tcDatCFe,
    tcHorCFe,
    tcDatVcto
};
using enum TcnvTipoCampo;

enum class TcnvFormatoGravacao { fgXML, fgTXT };
using enum TcnvFormatoGravacao;

enum class TcnvTagAssinatura { taSempre, taNunca, taSomenteSeAssinada, taSomenteParaNaoAssinada };
using enum TcnvTagAssinatura;

enum class TcnvIndicadorPagamento { ipVista, ipPrazo, ipOutras };
using enum TcnvIndicadorPagamento;

enum class TcnvTipoNFe { tnEntrada, tnSaida };
using enum TcnvTipoNFe;

enum class TcnvTipoImpressao {
    tiSemGeracao,
    tiRetrato,
    tiPaisagem,
    tiSimplificado,
    tiNFCe,
    tiMsgEletronica,
    tiNFCeA4
};
using enum TcnvTipoImpressao;

enum class TcnvPercentualTributos { ptValorProdutos, ptValorNF, ptPersonalizado };
using enum TcnvPercentualTributos;

enum class TcnvTipoEmissao {
    teNormal,
    teContingencia,
    teSCAN,
    teDPEC,
    teFSDA,
    teSVCAN,
    teSVCRS,
    teSVCSP,
    teOffLine
};
using enum TcnvTipoEmissao;

enum class TcnvTipoAmbiente { taProducao, taHomologacao };
using enum TcnvTipoAmbiente;

enum class TcnvFinalidadeNFe { fnNormal, fnComplementar, fnAjuste, fnDevolucao, fnCredito, fnDebito };
using enum TcnvFinalidadeNFe;

enum class TcnvProcessoEmissao {
    peAplicativoContribuinte,
    peAvulsaFisco,
    peAvulsaContribuinte,
    peContribuinteAplicativoFisco
};
using enum TcnvProcessoEmissao;

enum class TcnvTipoOperacao { toVendaConcessionaria, toFaturamentoDireto, toVendaDireta, toOutros };
using enum TcnvTipoOperacao;

enum class TcnvCondicaoVeiculo { cvAcabado, cvInacabado, cvSemiAcabado };
using enum TcnvCondicaoVeiculo;

enum class TcnvTipoArma { taUsoPermitido, taUsoRestrito };
using enum TcnvTipoArma;

enum class TcnvOrigemMercadoria {
    oeNacional,
    oeEstrangeiraImportacaoDireta,
    oeEstrangeiraAdquiridaBrasil,
    oeNacionalConteudoImportacaoSuperior40,
    oeNacionalProcessosBasicos,
    oeNacionalConteudoImportacaoInferiorIgual40,
    oeEstrangeiraImportacaoDiretaSemSimilar,
    oeEstrangeiraAdquiridaBrasilSemSimilar,
    oeNacionalConteudoImportacaoSuperior70
};
using enum TcnvOrigemMercadoria;

enum class TcnvCSTIcms {
    cst00,
    cst10,
    cst20,
    cst30,
    cst40,
    cst41,
    cst45,
    cst50,
    cst51,
    cst60,
    cst70,
    cst80,
    cst81,
    cst90,
    cstPart10,
    cstPart90,
    cstRep41,
    cstVazio,
    cstICMSOutraUF,
    cstICMSSN,
    cst02,
    cst15,
    cst53,
    cst61
};
using enum TcnvCSTIcms;

enum class TcnvCSOSNIcms {
    csosnVazio,
    csosn101,
    csosn102,
    csosn103,
    csosn201,
    csosn202,
    csosn203,
    csosn300,
    csosn400,
    csosn500,
    csosn900
};
using enum TcnvCSOSNIcms;

enum class TcnvDeterminacaoBaseIcms { dbiMargemValorAgregado, dbiPauta, dbiPrecoTabelado, dbiValorOperacao };
using enum TcnvDeterminacaoBaseIcms;

enum class TcnvDeterminacaoBaseIcmsST {
    dbisPrecoTabelado,
    dbisListaNegativa,
    dbisListaPositiva,
    dbisListaNeutra,
    dbisMargemValorAgregado,
    dbisPauta
};
using enum TcnvDeterminacaoBaseIcmsST;

enum class TcnvMotivoDesoneracaoICMS {
    mdiTaxi,
    mdiDeficienteFisico,
    mdiProdutorAgropecuario,
    mdiFrotistaLocadora,
    mdiDiplomaticoConsular,
    mdiAmazoniaLivreComercio,
    mdiSuframa,
    mdiVendaOrgaosPublicos,
    mdiOutros,
    mdiDeficienteCondutor,
    mdiDeficienteNaoCondutor,
    mdiOrgaoFomento,
    mdiOlimpiadas,
    mdiSolicitadoPeloFisco
};
using enum TcnvMotivoDesoneracaoICMS;

enum class TcnvCstIpi {
    ipi00,
    ipi49,
    ipi50,
    ipi99,
    ipi01,
    ipi02,
    ipi03,
    ipi04,
    ipi05,
    ipi51,
    ipi52,
    ipi53,
    ipi54,
    ipi55
};
using enum TcnvCstIpi;

enum class TcnvCstPis {
    pis01,
    pis02,
    pis03,
    pis04,
    pis05,
    pis06,
    pis07,
    pis08,
    pis09,
    pis49,
    pis50,
    pis51,
    pis52,
    pis53,
    pis54,
    pis55,
    pis56,
    pis60,
    pis61,
    pis62,
    pis63,
    pis64,
    pis65,
    pis66,
    pis67,
    pis70,
    pis71,
    pis72,
    pis73,
    pis74,
    pis75,
    pis98,
    pis99
};
using enum TcnvCstPis;

enum class TcnvCstCofins {
    cof01,
    cof02,
    cof03,
    cof04,
    cof05,
    cof06,
    cof07,
    cof08,
    cof09,
    cof49,
    cof50,
    cof51,
    cof52,
    cof53,
    cof54,
    cof55,
    cof56,
    cof60,
    cof61,
    cof62,
    cof63,
    cof64,
    cof65,
    cof66,
    cof67,
    cof70,
    cof71,
    cof72,
    cof73,
    cof74,
    cof75,
    cof98,
    cof99
};
using enum TcnvCstCofins;

enum class TcnvModalidadeFrete {
    mfContaEmitente,
    mfContaDestinatario,
    mfContaTerceiros,
    mfSemFrete,
    mfProprioRemetente,
    mfProprioDestinatario
};
using enum TcnvModalidadeFrete;

enum class TcnvIndicadorProcesso {
    ipSEFAZ,
    ipJusticaFederal,
    ipJusticaEstadual,
    ipSecexRFB,
    ipOutros,
    ipCONFAZ
};
using enum TcnvIndicadorProcesso;

enum class TcnvCRT { crtSimplesNacional, crtSimplesExcessoReceita, crtRegimeNormal, crtMEI };
using enum TcnvCRT;

enum class TcnvIndicadorTotal { itSomaTotalNFe, itNaoSomaTotalNFe };
using enum TcnvIndicadorTotal;

enum class TpcteModal { mdRodoviario, mdAereo, mdAquaviario, mdFerroviario, mdDutoviario, mdMultimodal };
using enum TpcteModal;

enum class TcnvECFModRef { ECFModRefVazio, ECFModRef2B, ECFModRef2C, ECFModRef2D };
using enum TcnvECFModRef;

enum class TcnvISSQNcSitTrib {
    ISSQNcSitTribVazio,
    ISSQNcSitTribNORMAL,
    ISSQNcSitTribRETIDA,
    ISSQNcSitTribSUBSTITUTA,
    ISSQNcSitTribISENTA
};
using enum TcnvISSQNcSitTrib;

enum class TcnvTpEvento {
    teCCe,
    teCancelamento,
    teManifDestConfirmacao,
    teManifDestCiencia,
    teManifDestDesconhecimento,
    teManifDestOperNaoRealizada,
    teEncerramento,
    teEPEC,
    teInclusaoCondutor,
    teMultiModal,
    teRegistroPassagem,
    teRegistroPassagemBRId,
    teEPECNFe,
    teRegistroCTe,
    teRegistroPassagemNFeCancelado,
    teRegistroPassagemNFeRFID,
    teCTeCancelado,
    teMDFeCancelado,
    teVistoriaSuframa
};
using enum TcnvTpEvento;

enum class TcnvIndicadorNFe { inTodas, inSemManifestacaoComCiencia, inSemManifestacaoSemCiencia };
using enum TcnvIndicadorNFe;

enum class TcnvIndicadorEmissor { ieTodos, ieRaizCNPJDiferente };
using enum TcnvIndicadorEmissor;

enum class TcnvIndicadorContinuacao { icNaoPossuiMaisDocumentos, icPossuiMaisDocumentos };
using enum TcnvIndicadorContinuacao;

enum class TcnvSituacaoNFe { snAutorizado, snDenegado, snCancelada };
using enum TcnvSituacaoNFe;

enum class TcnvSituacaoManifDest {
    smdSemManifestacao,
    smdConfirmada,
    smdDesconhecida,
    smdOperacaoNaoRealizada,
    smdCiencia
};
using enum TcnvSituacaoManifDest;

enum class TcnvModeloDF { moNFe, moNFCe };
using enum TcnvModeloDF;

enum class TcnvVersaoDF { ve200, ve300, ve310 };
using enum TcnvVersaoDF;

enum class TcnvDestinoOperacao { doInterna, doInterestadual, doExterior };
using enum TcnvDestinoOperacao;

enum class TcnvConsumidorFinal { cfNao, cfConsumidorFinal };
using enum TcnvConsumidorFinal;

enum class TcnvPresencaComprador {
    pcNao,
    pcPresencial,
    pcInternet,
    pcTeleatendimento,
    pcEntregaDomicilio,
    pcOutros,
    pcPresencialForaEstabelecimento
};
using enum TcnvPresencaComprador;

enum class TcnvFormaPagamento {
    fpDinheiro,
    fpCheque,
    fpCartaoCredito,
    fpCartaoDebito,
    fpCreditoLoja,
    fpValeAlimentacao,
    fpValeRefeicao,
    fpValePresente,
    fpValeCombustivel,
    fpOutro,
    fpDuplicataMercantil,
    fpBoletoBancario,
    fpDepositoBancario,
    fpPix,
    fpTransferenciaBancaria,
    fpProgramaFidelidade,
    fpSemPagamento
};
using enum TcnvFormaPagamento;

enum class TcnvBandeiraCartao { bcVisa, bcMasterCard, bcAmericanExpress, bcSorocred, bcOutros };
using enum TcnvBandeiraCartao;

enum class TcnvRegTribISSQN {
    RTISSMicroempresaMunicipal,
    RTISSEstimativa,
    RTISSSociedadeProfissionais,
    RTISSCooperativa,
    RTISSMEI,
    RTISSMEEPP,
    RTISSNenhum
};
using enum TcnvRegTribISSQN;

enum class TcnvindIEDest { inContribuinte, inIsento, inNaoContribuinte };
using enum TcnvindIEDest;

enum class TcnvTipoViaTransp {
    tvMaritima,
    tvFluvial,
    tvLacustre,
    tvAerea,
    tvPostal,
    tvFerroviaria,
    tvRodoviaria,
    tvConduto,
    tvMeiosProprios,
    tvEntradaSaidaFicta,
    tvCourier,
    tvHandcarry,
    tvPorReboque
};
using enum TcnvTipoViaTransp;

enum class TcnvTipoIntermedio { tiContaPropria, tiContaOrdem, tiEncomenda };
using enum TcnvTipoIntermedio;

enum class TcnvindISSRet { iirSim, iirNao };
using enum TcnvindISSRet;

enum class TcnvindISS {
    iiExigivel,
    iiNaoIncidencia,
    iiIsencao,
    iiExportacao,
    iiImunidade,
    iiExigSuspDecisaoJudicial,
    iiExigSuspProcessoAdm
};
using enum TcnvindISS;

enum class TcnvindIncentivo { iiSim, iiNao };
using enum TcnvindIncentivo;

enum class TcnvTipoAutor { taEmpresaEmitente, taEmpresaDestinataria, taEmpresa, taFisco, taRFB, taOutros };
using enum TcnvTipoAutor;

enum class TcnvIndOperacao { ioConsultaCSC, ioNovoCSC, ioRevogaCSC };
using enum TcnvIndOperacao;

enum class TcnvTipoSchema { tsresNFe, tsresEvento, tsprocNFe, tsprocEventoNFe };
using enum TcnvTipoSchema;
