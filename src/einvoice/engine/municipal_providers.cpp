// The providers of the municipalities' NFS-e services, and the post to them.
#include "einvoice/engine/service_addresses.h"
#include "einvoice/engine/web_services.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "nfe_model/xml_text.h"

namespace {

struct Provider {
    const char* municipality;  // IBGE code
    TcodprvNFeS code;
    const char* name;  // in the file of addresses
    const char* soapVersion;
    const char* lineSeparator = "|";
};

constexpr Provider providers[] = {
    {"3548708", codprvGINFESdeSAO_BERNARDO, "GINFES", "1.2"},
    {"3548807", codprvGINFESdeSAO_CAETANO, "GINFES", "1.2"},
    {"3304557", codprvRIOdeJANEIRO, "RIO", "1.1"},
    {"3509502", codprvDSFdeCAMPINAS, "DSF", "1.1"},
    {"3532009", codprvFIORILLIdeMORUNGABA, "FIORILLI", "1.1", "\\s\\n"},
    {"3550308", codprvSAO_PAULO, "SAO_PAULO", "1.2"},
};
constexpr Provider noProvider = {"", codprvNAOseAPLICA, "NENHUM", "1.2"};

const Provider& companysProvider() {
    for (const Provider& provider : providers)
        if (znGERAL.vtCODIGOdoIBGEdaEMPRESA == provider.municipality) return provider;
    return noProvider;
}

}  // namespace

void TznNFEMeNFES::PREPARA_WEBSERVICESdaPREFEITURA() {
    const Provider& provider = companysProvider();
    KCODIGOdoPROVEDORdaNFeS = provider.code;
    KVERSAOSOAP = provider.soapVersion;
    KDELIMITADORdaDESCRICAOdoSERVICO = provider.lineSeparator;
    KNFeS_URL_WEB_SERVICE_PADRAO = ENDERECOdoSERVICO(provider.name, znGERAL.KNFEsAMBIENTE, "nfse");
    KNFeS_URL_WEB_SERVICE_COMPLEMENTAR = ENDERECOdoSERVICO(provider.name, znGERAL.KNFEsAMBIENTE, "namespace");
    if (provider.code == codprvGINFESdeSAO_BERNARDO || provider.code == codprvGINFESdeSAO_CAETANO)
        KNFeS_CABECALHOdaMENSAGEM =
            R"(<ns2:cabecalho versao="3" xmlns:ns2="http://www.ginfes.com.br/cabecalho_v03.xsd">)"
            "<versaoDados>3</versaoDados></ns2:cabecalho>";
    if (provider.code == codprvFIORILLIdeMORUNGABA) {
        const QString own = TiniTRATA(iniCONFIG_EMPRESA).LEITURA_INI("INSTEMPRESA", "URLdeSERVICO").trimmed();
        if (!own.isEmpty()) KNFeS_URL_WEB_SERVICE_PADRAO = own;
    }
}

QString TznNFEMeNFES::ACESSA_WEBSERVICEdaPREFEITURA_GERAL(const QString& envelope,
                                                          const QString& soapAction) {
    Post request{KNFeS_URL_WEB_SERVICE_PADRAO, soapAction, KVERSAOSOAP, envelope};
    request.longestAnswer = 1 << 20;  // it holds one note, which has some tens of kilobytes
    return ConverterEntidadesXML(post(request), true);
}
