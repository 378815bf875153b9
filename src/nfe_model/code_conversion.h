// Between the members of the enumerations and their codes in the XML: TpAmbToStr(taHomologacao) is "2".
#pragma once

#include <QString>
#include <span>

#include "nfe_model/code_lists.h"

// A member without a code gives an empty text.
template <class E>
QString EnumeradoToStr(E member, std::span<const EnumCode<E>> list) {
    QString text;
    for (const EnumCode<E>& code : list) {
        if (code.member == member) text = QLatin1String(code.text.data(), qsizetype(code.text.size()));
    }
    return text;
}

// Capitals and small letters are the same. `ok` tells whether the list knows the code.
template <class E>
E StrToEnumerado(QStringView text, std::span<const EnumCode<E>> list, bool* ok = nullptr) {
    const EnumCode<E>* found = nullptr;
    for (const EnumCode<E>& code : list) {
        if (qsizetype(code.text.size()) != text.size()) continue;
        if (text.compare(QLatin1String(code.text.data(), text.size()), Qt::CaseInsensitive) == 0)
            found = &code;
    }
    if (ok) *ok = found;
    return found ? found->member : list.front().member;
}

// What the names below are: the two routines with their list.
template <class E>
struct EnumToCode {
    QString operator()(E member) const { return EnumeradoToStr<E>(member, enumCodes<E>); }
};
template <class E>
struct CodeToEnum {
    E operator()(QStringView text, bool* ok = nullptr) const {
        return StrToEnumerado<E>(text, enumCodesToRead<E>, ok);
    }
};

inline constexpr EnumToCode<TcnvIndicadorPagamento> IndPagToStr;
inline constexpr CodeToEnum<TcnvIndicadorPagamento> StrToIndPag;
inline constexpr EnumToCode<TcnvTipoNFe> TpNFToStr;
inline constexpr CodeToEnum<TcnvTipoNFe> StrToTpNF;
inline constexpr EnumToCode<TcnvTipoImpressao> TpImpToStr;
inline constexpr CodeToEnum<TcnvTipoImpressao> StrToTpImp;
inline constexpr EnumToCode<TcnvTipoEmissao> TpEmisToStr;
inline constexpr CodeToEnum<TcnvTipoEmissao> StrToTpEmis;
inline constexpr EnumToCode<TcnvTipoAmbiente> TpAmbToStr;
inline constexpr CodeToEnum<TcnvTipoAmbiente> StrToTpAmb;
inline constexpr EnumToCode<TcnvFinalidadeNFe> FinNFeToStr;
inline constexpr CodeToEnum<TcnvFinalidadeNFe> StrToFinNFe;
inline constexpr EnumToCode<TcnvProcessoEmissao> ProcEmiToStr;
inline constexpr CodeToEnum<TcnvProcessoEmissao> StrToProcEmi;
inline constexpr EnumToCode<TcnvTipoOperacao> TpOpToStr;
inline constexpr CodeToEnum<TcnvTipoOperacao> StrToTpOp;
inline constexpr EnumToCode<TcnvCondicaoVeiculo> CondVeicToStr;
inline constexpr CodeToEnum<TcnvCondicaoVeiculo> StrToCondVeic;
inline constexpr EnumToCode<TcnvTipoArma> TpArmaToStr;
inline constexpr CodeToEnum<TcnvTipoArma> StrToTpArma;
inline constexpr EnumToCode<TcnvOrigemMercadoria> OrigToStr;
inline constexpr CodeToEnum<TcnvOrigemMercadoria> StrToOrig;
inline constexpr EnumToCode<TcnvCSOSNIcms> CSOSNIcmsToStr;
inline constexpr CodeToEnum<TcnvCSOSNIcms> StrToCSOSNIcms;
inline constexpr EnumToCode<TcnvCSTIcms> CSTICMSToStr;
inline constexpr CodeToEnum<TcnvCSTIcms> StrToCSTICMS;
inline constexpr EnumToCode<TcnvDeterminacaoBaseIcms> ModBCToStr;
inline constexpr CodeToEnum<TcnvDeterminacaoBaseIcms> StrToModBC;
inline constexpr EnumToCode<TcnvDeterminacaoBaseIcmsST> ModBCSTToStr;
inline constexpr CodeToEnum<TcnvDeterminacaoBaseIcmsST> StrToModBCST;
inline constexpr EnumToCode<TcnvMotivoDesoneracaoICMS> MotDesICMSToStr;
inline constexpr CodeToEnum<TcnvMotivoDesoneracaoICMS> StrToMotDesICMS;
inline constexpr EnumToCode<TcnvCstIpi> CSTIPIToStr;
inline constexpr CodeToEnum<TcnvCstIpi> StrToCSTIPI;
inline constexpr EnumToCode<TcnvCstPis> CSTPISToStr;
inline constexpr CodeToEnum<TcnvCstPis> StrToCSTPIS;
inline constexpr EnumToCode<TcnvCstCofins> CSTCOFINSToStr;
inline constexpr CodeToEnum<TcnvCstCofins> StrToCSTCOFINS;
inline constexpr EnumToCode<TcnvModalidadeFrete> ModFreteToStr;
inline constexpr CodeToEnum<TcnvModalidadeFrete> StrToModFrete;
inline constexpr EnumToCode<TcnvIndicadorProcesso> IndProcToStr;
inline constexpr CodeToEnum<TcnvIndicadorProcesso> StrToIndProc;
inline constexpr EnumToCode<TcnvCRT> CRTToStr;
inline constexpr CodeToEnum<TcnvCRT> StrToCRT;
inline constexpr EnumToCode<TcnvIndicadorTotal> IndTotToStr;
inline constexpr CodeToEnum<TcnvIndicadorTotal> StrToIndTot;
inline constexpr CodeToEnum<TpcteModal> StrToModal;
inline constexpr EnumToCode<TcnvECFModRef> ECFModRefToStr;
inline constexpr CodeToEnum<TcnvECFModRef> StrToECFModRef;
inline constexpr EnumToCode<TcnvISSQNcSitTrib> ISSQNcSitTribToStr;
inline constexpr CodeToEnum<TcnvISSQNcSitTrib> StrToISSQNcSitTrib;
inline constexpr EnumToCode<TcnvIndicadorNFe> IndNFeToStr;
inline constexpr EnumToCode<TcnvIndicadorEmissor> IndEmiToStr;
inline constexpr EnumToCode<TcnvIndicadorContinuacao> IndContToStr;
inline constexpr CodeToEnum<TcnvIndicadorContinuacao> StrToIndCont;
inline constexpr CodeToEnum<TcnvSituacaoNFe> StrToCSitNFe;
inline constexpr CodeToEnum<TcnvSituacaoManifDest> StrToCSitConf;
inline constexpr EnumToCode<TcnvModeloDF> ModeloDFToStr;
inline constexpr CodeToEnum<TcnvModeloDF> StrToModeloDF;
inline constexpr EnumToCode<TcnvDestinoOperacao> IdDestToStr;
inline constexpr CodeToEnum<TcnvDestinoOperacao> StrToIdDest;
inline constexpr EnumToCode<TcnvConsumidorFinal> IndFinalToStr;
inline constexpr CodeToEnum<TcnvConsumidorFinal> StrToIndFinal;
inline constexpr EnumToCode<TcnvPresencaComprador> IndPresToStr;
inline constexpr CodeToEnum<TcnvPresencaComprador> StrToIndPres;
inline constexpr EnumToCode<TcnvFormaPagamento> TPagToStr;
inline constexpr CodeToEnum<TcnvFormaPagamento> StrToTPag;
inline constexpr EnumToCode<TcnvBandeiraCartao> TBandToStr;
inline constexpr CodeToEnum<TcnvBandeiraCartao> StrToTBand;
inline constexpr EnumToCode<TcnvRegTribISSQN> CRegTribToStr;
inline constexpr CodeToEnum<TcnvRegTribISSQN> StrToCRegTrib;
inline constexpr EnumToCode<TcnvindIEDest> IndIEDestToStr;
inline constexpr CodeToEnum<TcnvindIEDest> StrToIndIEDest;
inline constexpr EnumToCode<TcnvTipoViaTransp> TpViaTranspToStr;
inline constexpr CodeToEnum<TcnvTipoViaTransp> StrToTpViaTransp;
inline constexpr EnumToCode<TcnvTipoIntermedio> TpIntermedioToStr;
inline constexpr CodeToEnum<TcnvTipoIntermedio> StrToTpIntermedio;
inline constexpr EnumToCode<TcnvindISS> IndISSToStr;
inline constexpr CodeToEnum<TcnvindISS> StrToIndISS;
inline constexpr EnumToCode<TcnvindIncentivo> IndIncentivoToStr;
inline constexpr CodeToEnum<TcnvindIncentivo> StrToIndIncentivo;
inline constexpr CodeToEnum<TcnvVersaoDF> StrToVersaoDF;
inline constexpr EnumToCode<TcnvTipoAutor> TpAutorToStr;
inline constexpr CodeToEnum<TcnvTipoAutor> StrToTpAutor;
inline constexpr EnumToCode<TcnvIndOperacao> IndOpToStr;
inline constexpr CodeToEnum<TcnvIndOperacao> StrToIndOp;
inline constexpr CodeToEnum<TcnvTipoSchema> StrToSchema;
inline constexpr EnumToCode<TcnvTpEvento> TpEventoToStr;
inline constexpr CodeToEnum<TcnvTpEvento> StrToTpEvento;

// Groups and item numbers of the layout
QString CSOSNIcmsToGrupo(TcnvCSOSNIcms situation);     // "102" in ICMSSN102
QString CSOSNIcmsToIdLayout(TcnvCSOSNIcms situation);  // "10d"
QString CSTICMSToIdLayout(TcnvCSTIcms situation);      // "02"

// The version in which a service message is written; empty when the document model has no such version.
QString LayOutToVersao(TcnvModeloDF model, TcnvVersaoDF version, TLayOut message);
