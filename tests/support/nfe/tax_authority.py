"""The tax authority's NF-e services and those of the cities (cities.py), for tests: HTTPS on loopback, for clients with a certificate only.

    tax_authority.py CERTIFICATE KEY ISSUER [SCHEMAS]

It prints its port, then takes one command a line (see tax_authority.h) and answers each with one line of JSON, until
its input ends. Requests and its own answers are checked by libxml2 against the official schemas, signatures by xmlsec1.
"""
import base64, collections, datetime, functools, gzip, http.server, json, re, ssl, subprocess, sys, threading, time

from lxml import etree

sys.dont_write_bytecode = True
import cities, note_rules

NFE = "http://www.portalfiscal.inf.br/nfe"
certificate, private_key, issuer = sys.argv[1:4]
schemas = sys.argv[4] if len(sys.argv) > 4 else None

REASONS = {
    100: "Autorizado o uso da NF-e", 101: "Cancelamento de NF-e homologado", 102: "Inutilização de número homologado",
    103: "Lote recebido com sucesso", 104: "Lote processado", 105: "Lote em processamento", 106: "Lote não localizado",
    107: "Serviço em Operação", 108: "Serviço Paralisado Momentaneamente", 110: "Uso Denegado",
    111: "Consulta cadastro com uma ocorrência", 128: "Lote de Evento Processado",
    135: "Evento registrado e vinculado a NF-e", 137: "Nenhum documento localizado",
    138: "Documento localizado",
    150: "Autorizado o uso da NF-e, autorização fora de prazo", 155: "Cancelamento homologado fora de prazo",
    204: "Rejeição: Duplicidade de NF-e", 205: "Rejeição: NF-e está denegada na base de dados da SEFAZ",
    206: "Rejeição: NF-e já está inutilizada na Base de dados da SEFAZ", 215: "Rejeição: Falha no schema XML",
    217: "Rejeição: NF-e não consta na base de dados da SEFAZ", 222: "Rejeição: Protocolo difere do cadastrado",
    241: "Rejeição: Um número da faixa já foi utilizado",
    266: "Rejeição: Série utilizada não permitida no Web Service", 297: "Rejeição: Assinatura difere do calculado",
    452: "Rejeição: Solicitada resposta assíncrona para Lote com somente 1 (uma) NF-e",
    494: "Rejeição: Chave de Acesso inexistente", 502: "Rejeição: Campo Id não corresponde aos campos da nota",
    526: "Rejeição: Consulta a uma Chave de Acesso muito antiga",
    539: "Rejeição: Duplicidade de NF-e com diferença na Chave de Acesso",
    563: "Rejeição: Já existe pedido de Inutilização com a mesma faixa de inutilização",
    573: "Rejeição: Duplicidade de Evento",
    579: "Rejeição: A data do evento não pode ser menor que a data de autorização da NF-e",
    580: "Rejeição: O evento exige uma NF-e autorizada",
    713: "Rejeição: Tipo de Emissão difere do serviço",
    **{status: f"Rejeição: {text}" for status, text in note_rules.REASONS.items()}}
AUTHORISED, DENIED = (100, 150), (110, 301, 302, 303)

# Tests and production have notes of their own: tpAmb stands before each key and number.
notes = {}  # by key: status, protocol, protNFe, receipt, events
numbers = {}  # (CNPJ, series, number): key
voided = {}  # (CNPJ, series, number): protocol
batches = {}  # by receipt: protNFe
behaviours = collections.defaultdict(collections.deque)
requests = collections.defaultdict(list)
faults = []
serials = iter(range(135240000000001, 135250000000000))
lock = threading.Lock()


class Refusal(Exception):
    """A request that is wrong in itself: the program under test has made a mistake."""
    def __init__(self, status, detail):
        super().__init__(status)
        self.status = status
        faults.append(f"{status}: {detail}")


def tags(**values):
    return "".join(f"<{name}>{value}</{name}>" for name, value in values.items() if value is not None)


def reason(status):
    return REASONS.get(status, "Uso Denegado" if status in DENIED else "Rejeição: pedida pelo teste")


def head(request, status, organ=None, detail=""):
    return tags(tpAmb=text(request, "tpAmb"), verAplic="TESTE", cOrgao=organ, cStat=status, xMotivo=reason(status) + detail)


def answer(name, content, version="4.00"):
    return f'<{name} xmlns="{NFE}" versao="{version}">{content}</{name}>'


def now():
    return datetime.datetime.now(datetime.timezone(datetime.timedelta(hours=-3))).isoformat(timespec="seconds")


def text(element, name):
    return element.findtext(".//{*}" + name)


def cut(body, name):
    """An element byte for byte as it was sent, without what the envelope declares."""
    return re.search(b"<%b[ >].*</%b>" % (name.encode(), name.encode()), body, re.S).group()


@functools.cache
def schema(name):
    return etree.XMLSchema(etree.parse(f"{schemas}/{name}.xsd"))


def check_schema(element, name):
    if schemas and name and not schema(name).validate(element):
        raise Refusal(215, "; ".join(error.message for error in schema(name).error_log))


def check_signature(document, signed):
    root = etree.fromstring(document)
    reference = root.find(".//{*}Reference")
    if reference is None or reference.get("URI") != "#" + root.find(".//{*}" + signed).get("Id"):
        raise Refusal(297, f"{signed} is not what was signed")
    run = subprocess.run(["xmlsec1", "--verify", "--trusted-pem", issuer, "--id-attr:Id", signed, "-"],
                         input=document, capture_output=True)
    if run.returncode:
        raise Refusal(297, run.stderr.decode())


def check_key(note, key, authority):
    value = functools.partial(text, note)
    issuer = note_rules.document(note, "emit")
    digits = (value("cUF") + value("dhEmi")[2:4] + value("dhEmi")[5:7] + issuer.zfill(14) + value("mod")
              + value("serie").zfill(3) + value("nNF").zfill(9) + value("tpEmis") + value("cNF"))
    rest = sum(int(digit) * (2 + place % 8) for place, digit in enumerate(reversed(digits))) % 11
    if key != digits + value("cDV") or int(value("cDV")) != (0 if rest < 2 else 11 - rest):
        raise Refusal(502, f"{key} is not the key of {digits}")
    if int(value("serie")) not in (range(890) if len(issuer) == 14 else range(920, 970)):
        raise Refusal(266, f"series {value('serie')}")
    if value("tpEmis") != {"SVC-AN": "6", "SVC-RS": "7"}.get(authority, "1"):
        raise Refusal(713, f"tpEmis {value('tpEmis')} at {authority}")


def judge(document, authority, wanted, receipt):
    """Decides about a note and remembers it; returns its protNFe."""
    note = etree.fromstring(document)
    key = note[0].get("Id")[3:]
    environment = text(note, "tpAmb")
    number = (environment, key[6:20], int(key[22:25]), int(key[25:34]))
    status, detail, protocol = wanted or 100, "", None
    try:
        check_signature(document, "infNFe")
        check_key(note, key, authority)
        for status, detail in note_rules.violations(note):
            raise Refusal(status, detail)
    except Refusal as refusal:
        status = refusal.status
    if number in voided:
        status = 206
    elif number in numbers:
        first = notes[environment, numbers[number]]
        status = 539 if numbers[number] != key else 205 if first["status"] in DENIED else 204
        detail = (f" [chNFe:{numbers[number]}]" if status == 539 else "") + f" [nRec:{first['receipt']}]"
    elif status in AUTHORISED + DENIED:
        protocol = str(next(serials))
    result = ('<protNFe versao="4.00"><infProt>'
              + tags(tpAmb=text(note, "tpAmb"), verAplic="TESTE", chNFe=key, dhRecbto=now(), nProt=protocol,
                     digVal=text(note, "DigestValue"), cStat=status, xMotivo=reason(status) + detail)
              + "</infProt></protNFe>")
    if protocol:
        numbers[number] = key
        notes[environment, key] = dict(status=status, protocol=protocol, protNFe=result, receipt=receipt, events={})
    return result


def authorisation(request, body, authority, how):
    def batch(status, content=""):
        return answer("retEnviNFe", head(request, status) + tags(cUF=35, dhRecbto=now()) + content)

    if text(request, "indSinc") == "0" and len(request.findall("{*}NFe")) == 1:
        return batch(Refusal(452, "indSinc 0").status)
    if how.status in (108, 109, 999):
        return batch(how.status)
    receipt = str(next(serials))
    batches[receipt] = judge(cut(body, "NFe"), authority, how.status, receipt)
    return batch(103, tags(infRec=tags(nRec=receipt, tMed=1))) if how.receipt else batch(104, batches[receipt])


def receipt(request, body, authority, how):
    number = text(request, "nRec")
    status = how.status or (104 if number in batches else 106)
    return answer("retConsReciNFe",
                  tags(tpAmb=text(request, "tpAmb"), verAplic="TESTE", nRec=number, cStat=status, xMotivo=reason(status),
                       cUF=35, dhRecbto=now()) + (batches[number] if status == 104 else ""))


def month_of(key):
    return int(key[2:4]) * 12 + int(key[4:6])


def situation(request, body, authority, how):
    key = text(request, "chNFe")
    place = (text(request, "tpAmb"), key)
    keeper = notes.get(place, {}).get("keeper")  # who has registered its last event
    is_mine = authority == keeper if keeper else (key[34] in "67") == authority.startswith("SVC")
    note = notes.get(place) if is_mine and not how.status else None
    status, content = how.status or 217, ""
    if month_of(key) + 6 < max((month_of(known) for _, known in notes), default=0):
        note, status = None, how.status or 526
    if note:
        status = 101 if ("110111", 1) in note["events"] else note["status"]
        content = note["protNFe"] + "".join(note["events"].values())
    return answer("retConsSitNFe", head(request, status) + tags(cUF=35, dhRecbto=now(), chNFe=key) + content)


def event(request, body, authority, how):
    check_signature(cut(body, "envEvento"), "infEvento")
    key, kind, sequence = text(request, "chNFe"), text(request, "tpEvento"), int(text(request, "nSeqEvento"))
    if request.find(".//{*}infEvento").get("Id") != f"ID{kind}{key}{sequence:02}":
        raise Refusal(572, "Id of the event")
    note, status = notes.get((text(request, "tpAmb"), key)), how.status or 135
    if not note or (authority.startswith("SVC") and (key[34] not in "67" or kind != "110111")):
        status = 494
    elif (text(request, "CNPJ") or text(request, "CPF").zfill(14)) != key[6:20]:
        status = 574
    elif text(request, "dhEvento")[:10] < re.search("<dhRecbto>(.{10})", note["protNFe"])[1]:
        status = 579
    elif (kind, sequence) in note["events"]:
        status = 573
    elif note["status"] in DENIED or ("110111", 1) in note["events"]:
        status = 580
    elif kind == "110111" and text(request, "nProt") != note["protocol"]:
        status = 222
    protocol = next(serials) if status in (135, 155) else None
    result = ('<retEvento versao="1.00"><infEvento>' + head(request, status, 35)
              + tags(chNFe=key, tpEvento=kind, nSeqEvento=sequence, dhRegEvento=now(), nProt=protocol)
              + "</infEvento></retEvento>")
    if protocol:
        note["keeper"] = authority
        note["events"][kind, sequence] = f'<procEventoNFe versao="1.00">{cut(body, "evento").decode()}{result}</procEventoNFe>'
    return answer("retEnvEvento", tags(idLote=text(request, "idLote")) + head(request, 128, 35) + result, "1.00")


def voiding(request, body, authority, how):
    check_signature(cut(body, "inutNFe"), "infInut")
    fields = {name: text(request, name) for name in ("cUF", "ano", "CNPJ", "mod", "serie", "nNFIni", "nNFFin")}
    if request[0].get("Id") != "ID" + "".join(map(str.zfill, fields.values(), (2, 2, 14, 2, 3, 9, 9))):
        raise Refusal(502, "Id of the voiding")
    # Most tests work in the years before.
    if fields["cUF"] in note_rules.WITHOUT_VOIDING and fields["ano"] >= "26":
        raise Refusal(998, f"numbers are no longer voided in {note_rules.WITHOUT_VOIDING[fields['cUF']]}")
    number = (text(request, "tpAmb"), fields["CNPJ"], int(fields["serie"]), int(fields["nNFIni"]))
    status = 241 if number in numbers else 563 if number in voided else how.status or 102
    if status == 102:
        voided[number] = next(serials)
    return answer("retInutNFe", tags(infInut=head(request, status) + tags(**fields, dhRecbto=now(), nProt=voided.get(number))))


def status(request, body, authority, how):
    return answer("retConsStatServ", head(request, how.status or 107) + tags(cUF=35, dhRecbto=now(), tMed=1))


def registry(request, body, authority, how):
    code, cnpj = how.status or 111, text(request, "CNPJ")
    address = tags(xLgr="RUA DAS FLORES", nro=10, xCpl="SALA 2", xBairro="CENTRO", cMun=3548500, xMun="SANTOS", CEP="11010000")
    taxpayer = tags(IE="110042490114", CNPJ=cnpj, UF="SP", cSit=1, indCredNFe=1, indCredCTe=4, xNome="CONTRIBUINTE LTDA",
                    xFant="CONTRIBUINTE", xRegApur="NORMAL", CNAE=4751201, dIniAtiv="2001-02-03", dUltSit="2010-04-05", ender=address)
    found = tags(verAplic="TESTE", cStat=code, xMotivo=reason(code), UF="SP", CNPJ=cnpj, dhCons=now(), cUF=35,
                 infCad=taxpayer if code == 111 else None)
    return answer("retConsCad", tags(infCons=found), "2.00")


def distribution(request, body, authority, how):
    """With the status 138 it has two documents, and gives one at a time."""
    status, number, found = how.status or 137, 0, ""
    if status == 138:
        number = int(text(request, "ultNSU")) + 1
        document = answer("resNFe", tags(
            chNFe="35" + "0" * 42, CNPJ="12345678000195", xNome=f"FORNECEDOR {number}", IE="110042490114", dhEmi=now(), tpNF=1,
            vNF="10.00", dhRecbto=now(), nProt="1" * 15, cSitNFe=1), "1.01")
        packed = base64.b64encode(gzip.compress(document.encode())).decode()
        found = f'<loteDistDFeInt><docZip NSU="{number:015}" schema="resNFe_v1.01.xsd">{packed}</docZip></loteDistDFeInt>'
    return answer("retDistDFeInt", head(request, status) + tags(
        dhResp=now(), ultNSU=f"{number:015}", maxNSU="2".zfill(15) if found else "0" * 15) + found, "1.01")


Service = collections.namedtuple("Service", "work wsdl operation request_schema answer_schema")
SERVICES = {service.work.__name__: service for service in (
    Service(authorisation, "NFeAutorizacao4", "nfeAutorizacaoLote", "nfe/enviNFe_v4.00", "nfe/retEnviNFe_v4.00"),
    Service(receipt, "NFeRetAutorizacao4", "nfeRetAutorizacaoLote", "nfe/consReciNFe_v4.00", "nfe/retConsReciNFe_v4.00"),
    Service(situation, "NFeConsultaProtocolo4", "nfeConsultaNF", "nfe/consSitNFe_v4.00", "nfe/retConsSitNFe_v4.00"),
    Service(event, "NFeRecepcaoEvento4", "nfeRecepcaoEvento", "correction_letter/envCCe_v1.00", None),
    Service(voiding, "NFeInutilizacao4", "nfeInutilizacaoNF", "nfe/inutNFe_v4.00", "nfe/retInutNFe_v4.00"),
    Service(status, "NFeStatusServico4", "nfeStatusServicoNF", "nfe/consStatServ_v4.00", "nfe/retConsStatServ_v4.00"),
    Service(registry, "CadConsultaCadastro4", "consultaCadastro", None, None),
    Service(distribution, "NFeDistribuicaoDFe", "nfeDistDFeInteresse", "distribution/distDFeInt_v1.01",
            "distribution/retDistDFeInt_v1.01"))}
Behaviour = collections.namedtuple("Behaviour", "status receipt delivery", defaults=(0, False, "answer"))


def serve(service, headers, body, authority, how):
    wsdl = f"{NFE}/wsdl/{service.wsdl}"
    try:
        wrapper = f"{{{wsdl}}}{service.operation}/" if service.work is distribution else ""
        message = etree.fromstring(body).find(f"{{http://www.w3.org/2003/05/soap-envelope}}Body/{wrapper}{{{wsdl}}}nfeDadosMsg")
        if (message is None or headers["SOAPAction"] != f'"{wsdl}/{service.operation}"'
                or headers["Content-Type"] != "application/soap+xml; charset=utf-8"):
            raise Refusal(215, "not a SOAP 1.2 request for " + service.operation)
        request = message[0]
        if re.search(rb"[\r\n\t]|>\s+<", body):
            raise Refusal(588, "line breaks or blanks between the tags")
        is_cancellation = text(request, "tpEvento") == "110111"
        check_schema(request, "cancellation/envEventoCancNFe_v1.00" if is_cancellation else service.request_schema)
        result = service.work(request, body, authority, how)
        check_schema(etree.fromstring(result), service.answer_schema)
    except Refusal as refusal:
        result = answer("retErro", tags(cStat=refusal.status, xMotivo=reason(refusal.status)))
    return ('<?xml version="1.0" encoding="utf-8"?><soap:Envelope xmlns:soap="http://www.w3.org/2003/05/soap-envelope">'
            f'<soap:Body><nfeResultMsg xmlns="{wsdl}">{result}</nfeResultMsg></soap:Body></soap:Envelope>')


city_halls = cities.CityHalls(issuer, schema if schemas else None, faults)


class Handler(http.server.BaseHTTPRequestHandler):
    disable_nagle_algorithm = True

    def do_POST(self):
        _, authority, name = self.path.split("/")
        body = self.rfile.read(int(self.headers["Content-Length"]))
        if len(body) < int(self.headers["Content-Length"]):
            return
        with lock:
            how = behaviours[name].popleft() if behaviours[name] else Behaviour()
            requests[name].append(body.decode())
            if how.delivery == "silence":
                return
            result = ("<html><body><h1>Em manutenção</h1></body></html>" if how.delivery == "html"
                      else city_halls.serve(authority, body, how) if name == "nfse"
                      else serve(SERVICES[name], self.headers, body, authority, how)).encode()
        if how.delivery == "lost":
            return
        if how.delivery == "slow":
            time.sleep(2.2)
        self.send_response(200)
        self.send_header("Content-Length", len(result))
        self.end_headers()
        self.wfile.write(result)

    def log_message(self, *_):
        pass


class Server(http.server.HTTPServer):
    def handle_error(self, *_):
        if not isinstance(sys.exc_info()[1], OSError):  # clients are killed at any time
            faults.append(repr(sys.exc_info()[1]))


def command(name, *arguments):
    if name == "behave":
        service, code, gives_receipt, delivery, times = arguments
        behaviours[service].extend([Behaviour(int(code), gives_receipt == "1", delivery)] * int(times))
    elif name == "requests":
        return requests[arguments[0]]
    elif name == "authorised":
        return [key for (_, key), note in notes.items() if note["status"] in AUTHORISED]
    elif name == "nfse":
        return [str(number) for number in city_halls.valid()]
    elif name == "faults":
        found, faults[:] = faults[:], []
        return found
    elif name == "forget":
        for memory in (notes, numbers, voided, batches, behaviours, requests):
            memory.clear()
    return []


tls = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH, cafile=issuer)
tls.load_cert_chain(certificate, private_key)
tls.verify_mode = ssl.CERT_REQUIRED
server = Server(("127.0.0.1", 0), Handler)
server.socket = tls.wrap_socket(server.socket, server_side=True)
threading.Thread(target=server.serve_forever, daemon=True).start()
print(server.server_port, flush=True)
for line in sys.stdin:
    with lock:
        print(json.dumps(command(*line.split())), flush=True)
