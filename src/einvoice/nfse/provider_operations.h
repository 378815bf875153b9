// The operations of the cities' providers: each puts a signed request into its provider's envelope.
#pragma once

#include "einvoice/nfse/city_login.h"
#include "einvoice/nfse/provider_answer.h"

class TznNFEMeNFES;
enum class TcodprvNFeS;

bool isGinfes(TcodprvNFeS provider);

struct ProviderOperation {
    struct Call;
    QString (*envelope)(const Call& call);
    const char* element;   // of the envelope
    const char* fileKind;  // request and answer are filed under it, with "-env" and "-pro"
    const char* soapAction = "";

    // Files the request, posts XML_ASSINADO, and files the answer; no file gets the login. An empty answer:
    // nothing was sent or nothing came back, and the user was told.
    ProviderAnswer operator()(TznNFEMeNFES& services, int order, const CityLogin& login = {}) const;
};

extern const ProviderOperation NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_GINFES,
    NFeS_3_5_2_CONSULTA_SITUACAOdoLOTEdeRPS_GINFES, NFeS_3_5_5_CONSULTAdoLOTEdeRPS_GINFES,
    NFeS_3_5_6_CANCELAMENTOdeNFeS_GINFES;
extern const ProviderOperation NFeS_4_5_1_TRANSMISSAO_LOTE_SERVICO_FIORILLI,
    NFeS_4_5_4_CANCELAMENTOdeNFeS_FIORILLI, NFeS_4_5_6_CONSULTAdoLOTEdeRPS_FIORILLI;
extern const ProviderOperation NFeS_4_8_TRANSMISSAO_LOTE_SERVICO_DSF, NFeS_4_6_CANCELAMENTOdeNFeS_DSF;
extern const ProviderOperation NFeS_4_3_2_TRANSMISSAO_RPS_SAO_PAULO;
extern const ProviderOperation NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_RIOdeJANEIRO,
    NFeS_3_5_6_CANCELAMENTOdeNFeS_RIOdeJANEIRO;
