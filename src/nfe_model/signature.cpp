#include "nfe_model/signature.h"

#include "nfe_model/text_utilities.h"

namespace {

const QString canonicalXml = "http://www.w3.org/TR/2001/REC-xml-c14n-20010315";
const QString xmlSignature = "http://www.w3.org/2000/09/xmldsig#";

QString withAlgorithm(const char* element, const QString& algorithm) {
    return QString("%1 Algorithm=\"%2\"/").arg(element, algorithm);
}

}  // namespace

void TSignature::Clear() {
    for (QString* text : {&URI, &DigestValue, &SignatureValue, &X509Certificate}) text->clear();
}

bool TSignature::GerarXML() {
    Gerador.ArquivoFormatoXML.clear();
    Gerador.ListaDeAlertas.clear();
    Gerador.Opcoes.TagVaziaNoFormatoResumido = false;
    Gerador.IgnorarTagIdentacao =
        "|Reference URI|SignatureMethod|Transform Algorithm=\"http://www.w3.org/TR|/Transforms|/Reference|";

    Gerador.wGrupo("Signature xmlns=\"" + xmlSignature + '"', "XS01");
    Gerador.wGrupo("SignedInfo", "XS02");
    Gerador.wGrupo(withAlgorithm("CanonicalizationMethod", canonicalXml), "XS03");
    Gerador.wGrupo(withAlgorithm("SignatureMethod", xmlSignature + "rsa-sha1"), "XS05");
    Gerador.wGrupo("Reference URI=\"#NFe" + SomenteDigitos(URI) + '"', "XS07");
    Gerador.wGrupo("Transforms", "XS10");
    Gerador.wGrupo(withAlgorithm("Transform", xmlSignature + "enveloped-signature"), "SX12");
    Gerador.wGrupo(withAlgorithm("Transform", canonicalXml), "SX12");
    Gerador.wGrupo("/Transforms");
    Gerador.wGrupo(withAlgorithm("DigestMethod", xmlSignature + "sha1"), "XS15");
    Gerador.wCampo(tcStr, "XS17", "DigestValue", 0, 999, 1, DigestValue, "Digest Value");
    Gerador.wGrupo("/Reference");
    Gerador.wGrupo("/SignedInfo");
    Gerador.wCampo(tcStr, "XS18", "SignatureValue", 0, 999, 1, SignatureValue, "Signature Value");
    Gerador.wGrupo("KeyInfo", "XS19");
    Gerador.wGrupo("X509Data", "XS20");
    Gerador.wCampo(tcStr, "XS21", "X509Certificate", 0, 999, 1, X509Certificate, "X509 Certificate");
    Gerador.wGrupo("/X509Data");
    Gerador.wGrupo("/KeyInfo");
    Gerador.wGrupo("/Signature");
    return Gerador.ListaDeAlertas.isEmpty();
}
