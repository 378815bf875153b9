"""A city of each provider of NFS-e, for tax_authority.py.

Requests are checked against the providers' schemas, with their signatures. Notes are numbered from 501, their codes of
verification are "CODE0501"...; an RPS becomes a note only once, but in São Paulo a second one with its number takes the
place of the first, whose note is cancelled. A status that a test asks for refuses the request under that code, with a
protocol where the layout has room for one. Of GINFES's queries, that for the situation takes it as the situation, and that
for the notes answers status 4 with neither note nor error.
"""
import base64, collections, decimal, hashlib, itertools, re, subprocess, tempfile
from xml.sax.saxutils import escape

from lxml import etree

SOAP_11, SOAP_12 = "http://schemas.xmlsoap.org/soap/envelope/", "http://www.w3.org/2003/05/soap-envelope"
LOGIN = ("empresa", "s3nh@ <&>")  # at Fiorilli
NOW, DUPLICATE, CANCELLED, UNKNOWN, FAULTY = "2026-03-05T14:03:59", 10, 79, 178, 160
WHY, HOW = collections.defaultdict(lambda: "Recusado por A & B", {
    DUPLICATE: "RPS já informado.", CANCELLED: "Essa NFS-e já está cancelada."}), "Corrija o cadastro"


class Fault(Exception):
    """A request that is wrong in itself."""


def tags(prefix="", **values):
    return "".join(f"<{prefix}{name}>{value}</{prefix}{name}>" for name, value in values.items())


def text(element, name):
    return element.findtext(".//{*}" + name)


def require(condition, what):
    if not condition:
        raise Fault(what)


def cents(value):
    return f"{int(decimal.Decimal(value) * 100):015}"


def messages(code, prefix=""):
    return tags(prefix, ListaMensagemRetorno=tags(prefix, MensagemRetorno=tags(
        prefix, Codigo=f"E{code}", Mensagem=escape(WHY[code]), Correcao=HOW)))


def errors(code):
    return tags(Erro=tags(Codigo=code, Descricao=escape(WHY[code]))) + tags(Erro=tags(Codigo=code + 1, Descricao="Outro erro"))


def listed_note(number, prefix, **more):
    return tags(prefix, ListaNfse=tags(prefix, CompNfse=tags(prefix, Nfse=tags(prefix, InfNfse=tags(
        prefix, Numero=number, CodigoVerificacao=f"CODE{number:04}", DataEmissao=NOW, **more)))))


class CityHalls:
    def __init__(self, issuer, schema, faults):
        self.issuer, self.schema, self.faults = issuer, schema, faults
        self.numbers = itertools.count(501)
        self.notes, self.cancelled = {}, set()  # notes by provider and RPS
        self.values = {}  # of GINFES

    def serve(self, provider, body, how):
        soap = SOAP_12 if provider == "SAO_PAULO" else SOAP_11
        try:
            call = etree.fromstring(body).find(f"{{{soap}}}Body")[0]
            work, root, schema, signed = OPERATIONS[provider, etree.QName(call).localname]
            # Byte for byte as it was signed, without what the envelope declares.
            document = re.search(rb"<((?:\w+:)?%b)[ >].*</\1>" % root.encode(), body, re.S).group()
            request = etree.fromstring(document)
            if self.schema and not self.schema(schema).validate(request):
                raise Fault("; ".join(error.message for error in self.schema(schema).error_log))
            self.check_signatures(document, signed)
            is_known = provider != "FIORILLI" or (text(call, "username"), text(call, "password")) == LOGIN
            result = work(self, request, how.status) if is_known else messages(401, "ns2:")
        except Fault as fault:
            self.faults.append(f"{provider}: {fault}")
            result = messages(FAULTY)
        return f'<s:Envelope xmlns:s="{soap}"><s:Body><return>{escape(result)}</return></s:Body></s:Envelope>'

    def check_signatures(self, document, signed):
        """`signed` names what each signature covers, in their order; "" is the whole document."""
        root = etree.fromstring(document)
        wanted = ["#" + root.find(".//{*}" + name).get("Id") if name else "" for name in signed]
        require([found.get("URI") for found in root.iterfind(".//{*}Reference")] == wanted, f"{signed} is not what was signed")
        for place, name in enumerate(signed, 1):
            run = subprocess.run(["xmlsec1", "--verify", "--trusted-pem", self.issuer, "--id-attr:Id", name or "none",
                                  "--node-xpath", f"(//*[local-name()='Signature'])[{place}]", "-"],
                                 input=document, capture_output=True)
            require(run.returncode == 0, run.stderr.decode())

    def issue(self, provider, rps, status):
        """The refusal's code, or the new note's number."""
        known = self.notes.get((provider, rps))
        if status or (known and provider != "SAO_PAULO"):
            return status or DUPLICATE, None
        self.notes[provider, rps] = next(self.numbers)
        return None, self.notes[provider, rps]

    def valid(self):
        return sorted(set(self.notes.values()) - self.cancelled)

    def cancel(self, number, status):
        if status or int(number) not in self.valid():
            return status or (CANCELLED if int(number) in self.cancelled else UNKNOWN)
        self.cancelled.add(int(number))

    def ginfes_batch(self, request, status):
        refusal, number = self.issue("GINFES", text(request, "Numero"), status)
        self.values[number] = text(request, "ValorServicos")
        return messages(refusal, "ns2:") if refusal else tags(
            "ns3:", NumeroLote=text(request, "NumeroLote"), DataRecebimento=NOW, Protocolo=f"P{number}")

    def ginfes_situation(self, request, status):
        return tags("ns3:", NumeroLote=1, Situacao=status or 4)

    def ginfes_notes(self, request, status):
        if status:
            return "<ns3:ListaNfse/>" if status == 4 else messages(status, "ns4:")
        number = int(text(request, "Protocolo")[1:])
        return listed_note(number, "ns4:", ValorServicos=self.values[number])

    def ginfes_cancellation(self, request, status):
        refusal = self.cancel(text(request, "NumeroNfse"), status)
        return tags("ns5:", Sucesso="false" if refusal else "true") + (messages(refusal, "ns3:") if refusal else "")

    def rio_batch(self, request, status):
        refusal, number = self.issue("RIO", text(request, "Numero"), status)
        return messages(refusal) if refusal else tags(
            NumeroLote=text(request, "NumeroLote"), DataRecebimento=NOW, Protocolo=f"P{number}")

    def rio_cancellation(self, request, status):
        refusal = self.cancel(text(request, "Numero"), status)
        return messages(refusal) if refusal else tags(Cancelamento=tags(Confirmacao=tags(DataHoraCancelamento=NOW)))

    def fiorilli_batch(self, request, status):
        refusal, number = self.issue("FIORILLI", text(request, "Numero"), status)
        head = tags("ns2:", NumeroLote=text(request, "NumeroLote"), DataRecebimento=NOW, Protocolo=f"P{number}")
        warning = messages(1, "ns2:").replace("ListaMensagem", "ListaMensagemAlerta")
        return head + (messages(refusal, "ns2:") if refusal else listed_note(number, "ns2:") + warning)

    def fiorilli_query(self, request, status):
        return tags("ns2:", Situacao=4) + listed_note(int(text(request, "Protocolo")[1:]), "ns2:")

    def fiorilli_cancellation(self, request, status):
        refusal = self.cancel(text(request, "Numero"), status)
        return messages(refusal, "ns2:") if refusal else tags(
            "ns2:", RetCancelamento=tags("ns2:", NfseCancelamento=tags("ns2:", Confirmacao=tags("ns2:", DataHora=NOW))))

    def dsf_batch(self, request, status):
        def value(name):
            return text(request, name)

        line = (value("InscricaoMunicipalPrestador").zfill(11) + value("SerieRPS").ljust(5) + value("NumeroRPS").zfill(12)
                + value("DataEmissaoRPS")[:10].replace("-", "") + value("Tributacao").ljust(2) + value("SituacaoRPS")
                + ("S" if value("TipoRecolhimento") == "R" else "N") + cents(value("ValorTotalServicos"))
                + cents(value("ValorTotalDeducoes")) + value("CodigoAtividade").zfill(10) + value("CPFCNPJTomador").zfill(14))
        require(hashlib.sha1(line.encode()).hexdigest() == value("Assinatura"), "not the digest of " + line)
        refusal, number = self.issue("DSF", value("NumeroRPS"), status)
        head = tags(Cabecalho=tags(Sucesso="false" if refusal else "true", NumeroLote=77, DataEnvioLote=NOW))
        return head + (tags(Erros=errors(refusal)) if refusal else "<Erros/>" + tags(ChavesNFSeRPS=tags(ChaveNFSeRPS=tags(
            ChaveNFe=tags(NumeroNFe=number, CodigoVerificacao=f"CODE{number:04}"), ChaveRPS=tags(DataEmissaoRPS=NOW)))))

    def dsf_cancellation(self, request, status):
        refusal = self.cancel(text(request, "NumeroNota"), status)
        return tags(Cabecalho=tags(Sucesso="false" if refusal else "true"), Erros=errors(refusal) if refusal else "")

    def sao_paulo_rps(self, request, status):
        def value(name):
            return text(request.find("RPS"), name)

        kind = "2" if value("CNPJ") else "1" if value("CPF") else "3"
        line = (value("InscricaoPrestador") + value("SerieRPS").ljust(5) + value("NumeroRPS").zfill(12)
                + value("DataEmissao").replace("-", "") + value("TributacaoRPS") + value("StatusRPS")
                + ("S" if value("ISSRetido") == "true" else "N") + cents(value("ValorServicos")) + cents(value("ValorDeducoes"))
                + value("CodigoServico").zfill(5) + kind + (value("CNPJ") or value("CPF") or "").zfill(14))
        with tempfile.NamedTemporaryFile(buffering=0) as signer:
            signer.write(base64.b64decode(text(request, "X509Certificate")))
            run = subprocess.run(["openssl", "pkeyutl", "-verifyrecover", "-certin", "-inkey", signer.name, "-keyform", "DER"],
                                 input=base64.b64decode(value("Assinatura")), capture_output=True)
        require(run.stdout.endswith(hashlib.sha1(line.encode()).digest()), "not the signature of " + line)
        refusal, number = self.issue("SAO_PAULO", value("NumeroRPS"), status)
        return tags(Cabecalho=tags(Sucesso="false" if refusal else "true")) + (errors(refusal) if refusal else tags(
            ChaveNFeRPS=tags(ChaveNFe=tags(NumeroNFe=number, CodigoVerificacao=f"CODE{number:04}"))))


# By provider and element of the envelope: what answers it, the request's root, its schema, and what is signed.
OPERATIONS = {
    ("GINFES", "RecepcionarLoteRpsV3"): (
        CityHalls.ginfes_batch, "EnviarLoteRpsEnvio", "ginfes/servico_enviar_lote_rps_envio_v03", ["LoteRps"]),
    ("GINFES", "ConsultarSituacaoLoteRpsV3"): (
        CityHalls.ginfes_situation, "ConsultarSituacaoLoteRpsEnvio", "ginfes/servico_consultar_situacao_lote_rps_envio_v03", [""]),
    ("GINFES", "ConsultarLoteRpsV3"): (
        CityHalls.ginfes_notes, "ConsultarLoteRpsEnvio", "ginfes/servico_consultar_lote_rps_envio_v03", [""]),
    ("GINFES", "CancelarNfse"): (
        CityHalls.ginfes_cancellation, "CancelarNfseEnvio", "ginfes/servico_cancelar_nfse_envio_v02", [""]),
    ("RIO", "RecepcionarLoteRpsRequest"): (CityHalls.rio_batch, "EnviarLoteRpsEnvio", "rio/tipos_nfse_v01", ["LoteRps"]),
    ("RIO", "CancelarNfseRequest"): (
        CityHalls.rio_cancellation, "CancelarNfseEnvio", "rio/tipos_nfse_v01", ["InfPedidoCancelamento"]),
    ("FIORILLI", "recepcionarLoteRpsSincrono"): (
        CityHalls.fiorilli_batch, "EnviarLoteRpsSincronoEnvio", "fiorilli/nfse_v201", ["InfDeclaracaoPrestacaoServico", "LoteRps"]),
    ("FIORILLI", "consultarLoteRps"): (CityHalls.fiorilli_query, "ConsultarLoteRpsEnvio", "fiorilli/nfse_v201", []),
    ("FIORILLI", "cancelarNfse"): (
        CityHalls.fiorilli_cancellation, "CancelarNfseEnvio", "fiorilli/nfse_v201", ["InfPedidoCancelamento"]),
    ("DSF", "enviarSincrono"): (CityHalls.dsf_batch, "ReqEnvioLoteRPS", "dsf/ReqEnvioLoteRPS", ["Lote"]),
    ("DSF", "testeEnviar"): (CityHalls.dsf_batch, "ReqEnvioLoteRPS", "dsf/ReqEnvioLoteRPS", ["Lote"]),
    ("DSF", "Cancelar"): (CityHalls.dsf_cancellation, "ReqCancelamentoNFSe", "dsf/ReqCancelamentoNFSe", ["Lote"]),
    ("SAO_PAULO", "EnvioRPSRequest"): (CityHalls.sao_paulo_rps, "PedidoEnvioRPS", "sao_paulo/PedidoEnvioRPS_v01", [""]),
}
