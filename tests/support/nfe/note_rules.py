"""What the authorities check in a note beyond its schema, as their technical notes have published it.

    violations(infNFe) yields (status, detail): the first one is what the authority answers.
"""
import base64, decimal, hashlib

# Issuers of these states must name the program's maker, and the ground of a benefit (cBenef).
WITH_TECHNICAL_CONTACT = "AM MS PE PR SC TO".split()
WITH_BENEFIT_CODE = "DF GO PR RJ RS SC SP".split()
# Here he also proves that he has the authority's code, by its number.
MAKERS_CODES = {"PR": {"01": "G8063VRTNDMO886SFNK5LDUDEI24XJ22YIPO"}}
WITH_DEFERRED_ICMS = "GO PR RJ SP".split()
WITH_EARLIER_SUBSTITUTION = "RS SP".split()
# These know no taxpayer who is exempt from registration.
WITHOUT_EXEMPT_TAXPAYERS = "AL AM BA CE DF ES GO MG MS MT PB PE RJ RN RS SE SP".split()

# Free trade zones: these states, and two cities of another one.
STATES_OF_SUFRAMA, CITIES_OF_SUFRAMA = "AC AM RO RR".split(), "1600303 1600600".split()

WITHOUT_VOIDING = {"12": "AC", "29": "BA", "35": "SP"}

REASONS = {
    251: "UF/Município destinatário não pertence a SUFRAMA",
    321: "NF-e de devolução de mercadoria não possui documento fiscal referenciado",
    327: "CFOP inválido para Nota Fiscal com finalidade de devolução de mercadoria",
    328: "CFOP de devolução de mercadoria para NF-e que não tem finalidade de devolução de mercadoria",
    391: "Não informados os dados do cartão de crédito / débito nas Formas de Pagamento da Nota Fiscal",
    518: "CFOP de entrada para NF-e de saída", 519: "CFOP de saída para NF-e de entrada",
    531: "Total da BC ICMS difere do somatório dos itens", 532: "Total do ICMS difere do somatório dos itens",
    533: "Total da BC ICMS-ST difere do somatório dos itens", 534: "Total do ICMS-ST difere do somatório dos itens",
    535: "Total do Frete difere do somatório dos itens", 536: "Total do Seguro difere do somatório dos itens",
    537: "Total do Desconto difere do somatório dos itens", 538: "Total do IPI difere do somatório dos itens",
    564: "Total do Produto / Serviço difere do somatório dos itens",
    600: "CSOSN incompatível na operação com Não Contribuinte", 601: "Total do II difere do somatório dos itens",
    602: "Total do PIS difere do somatório dos itens", 603: "Total da COFINS difere do somatório dos itens",
    604: "Total do vOutro difere do somatório dos itens",
    610: "Total da NF difere do somatório dos Valores compõe o valor Total da NF",
    625: "Inscrição SUFRAMA deve ser informada na venda com isenção para ZFM",
    652: "ICMS desonerado sem o indicador de dedução do valor do item",
    685: "Total do Valor Aproximado dos Tributos difere do somatório dos itens",
    693: "Alíquota de ICMS superior a definida para a operação interestadual",
    694: "Não informado o grupo de ICMS para a UF de destino",
    695: "Informado indevidamente o grupo de ICMS para a UF de destino",
    696: "Operação com não contribuinte deve indicar operação com consumidor final",
    697: "Alíquota interestadual do ICMS com origem diferente do previsto",
    699: "Percentual do ICMS Interestadual para a UF de destino difere do previsto para o ano da Data de Emissão",
    772: "Operação Interestadual e UF de destino igual à UF do emitente",
    773: "Operação Interna e UF de destino difere da UF do emitente",
    795: "Total do ICMS desonerado difere do somatório dos itens",
    805: "A SEFAZ do destinatário não permite Contribuinte Isento de Inscrição Estadual",
    806: "Operação com ICMS-ST sem informação do CEST", 845: "Informado transportador em operação sem frete",
    846: "Transporte próprio por conta do remetente com outro transportador",
    848: "Transporte próprio por conta do destinatário com outro transportador",
    851: "Soma do valor das parcelas difere do Valor Líquido da Fatura",
    853: "Informada duplicata em operação com pagamento à vista",
    864: "Operação presencial fora do estabelecimento sem documento fiscal referenciado",
    871: "O campo Meio de Pagamento deve ser preenchido com a opção Sem Pagamento",
    882: "GTIN (cEAN) com prefixo inválido",
    897: "Código numérico em formato inválido", 904: "Informado indevidamente campo valor de pagamento",
    929: "Informado CST de diferimento sem as informações de diferimento",
    930: "CST com benefício fiscal e não informado o código do benefício fiscal",
    938: "Não informada a base de cálculo do ICMS ST retido anteriormente",
    972: "Obrigatória as informações do responsável técnico",
    975: "Obrigatória a informação do identificador do CSRT e do Hash do CSRT", 978: "Hash do CSRT diverge do calculado", 998: "UF não disponibiliza mais a inutilização de numeração",
    1115: "Não informado o grupo IBSCBS"}

# Behind the digit of the direction.
RETURNS = {**dict.fromkeys("123", ("201 202 203 204 208 209 211 212 213 214 215 216 410 411 "
                                          "503 504 505 506 553 660 661 662 918 919").split()),
           **dict.fromkeys("567", ("201 202 208 209 210 211 212 213 214 215 216 410 411 412 413 "
                                          "503 553 555 556 660 661 662 918 919 921 930").split())}
SUBSTITUTED = "10 30 60 70 201 202 203 500".split()
SUBSTITUTION_FIELDS = "modBCST vBCST pICMSST vICMSST vBCSTRet pST vICMSSubstituto vICMSSTRet".split()
FIXED_CODES = {str(digit) * 8 for digit in range(10)} | {("0123456789" * 2)[digit:digit + 8] for digit in range(10)}

# Each total with the field of the items that it sums up, and what a difference is called.
SUMS = {
    "vBC": ("ICMS/*/vBC", 531), "vICMS": ("ICMS/*/vICMS", 532), "vICMSDeson": ("vICMSDeson", 795), "vFCP": ("vFCP", 861),
    "vBCST": ("vBCST", 533), "vST": ("vICMSST", 534), "vProd": ("vProd", 564), "vFrete": ("vFrete", 535),
    "vSeg": ("vSeg", 536), "vDesc": ("vDesc", 537), "vOutro": ("vOutro", 604), "vII": ("vII", 601), "vIPI": ("vIPI", 538),
    "vIPIDevol": ("vIPIDevol", 863), "vPIS": ("vPIS", 602), "vCOFINS": ("vCOFINS", 603), "vTotTrib": ("vTotTrib", 685),
    "vFCPUFDest": ("vFCPUFDest", 798), "vICMSUFDest": ("vICMSUFDest", 799), "vICMSUFRemet": ("vICMSUFRemet", 800)}


def text(element, path):
    return element.findtext(".//" + path, "", {None: element.nsmap[None]})


def every(element, path):
    return element.findall(".//" + path, {None: element.nsmap[None]})


def has(element, *paths):
    return any(every(element, path) for path in paths)


def add(element, path):
    return sum(decimal.Decimal(found.text) for found in every(element, path))


def document(note, party):
    return text(note, party + "/CNPJ") or text(note, party + "/CPF")


def situation(item):
    """Its CST or CSOSN."""
    return text(item, "ICMS/*/CST") or text(item, "ICMS/*/CSOSN")


def numeric_code(note):
    code = text(note, "cNF")
    if code in FIXED_CODES or int(code) == int(text(note, "nNF")):
        yield 897, f"cNF {code}"


def totals(note):
    for name, (path, status) in SUMS.items():
        if add(note, "ICMSTot/" + name) != add(note, "det//" + path):
            yield status, f"{name} is {add(note, 'ICMSTot/' + name)}, the items have {add(note, 'det//' + path)}"
    value = (sum(add(note, "ICMSTot/" + name) for name in "vProd vST vFrete vSeg vOutro vII vIPI vIPIDevol".split())
             - add(note, "ICMSTot/vDesc"))
    for item in every(note, "det"):
        if add(item, "vICMSDeson") and not has(item, "indDeduzDeson"):
            yield 652, "relief without indDeduzDeson"
        if text(item, "indDeduzDeson") == "1":
            value -= add(item, "vICMSDeson")
    if add(note, "vNF") != value:
        yield 610, f"vNF is {text(note, 'vNF')}, its parts are {value}"


def payment(note):
    means, purpose, issued = text(note, "tPag"), text(note, "finNFe"), text(note, "dhEmi")[:10]
    if purpose in "34" and means != "90":
        yield 871, f"a note of purpose {purpose} is paid by {means}"
    if means == "90" and add(note, "vPag"):
        yield 904, f"{text(note, 'vPag')} without payment"
    if means in ("03", "04", "17") and not has(note, "card"):
        yield 391, f"paid by {means}, and nothing about the card or PIX"
    if has(note, "dup") and add(note, "vDup") != add(note, "vLiq"):
        yield 851, f"the instalments are {add(note, 'vDup')} of {add(note, 'vLiq')}"
    if has(note, "dup") and all(due.text == issued for due in every(note, "dVenc")):
        yield 853, "instalments of a sale that is paid at once"


def transport(note):
    mode = text(note, "modFrete")
    if mode == "9" and has(note, "transporta"):
        yield 845, "a carrier without freight"
    sender, recipient = ("emit", "dest") if text(note, "tpNF") == "1" else ("dest", "emit")
    carrier = document(note, "transporta")
    if mode == "3" and has(note, "transporta") and carrier != document(note, sender):
        yield 846, f"the sender's own transport by {carrier or text(note, 'transporta/xNome')}"
    if mode == "4" and carrier and carrier != document(note, recipient):
        yield 848, f"the recipient's own transport by {carrier}"


def operation(note):
    purpose, has_reference = text(note, "finNFe"), has(note, "NFref")
    own, other = text(note, "enderEmit/UF"), text(note, "enderDest/UF")
    if purpose == "4" and not has(note, "refNFe"):
        yield 321, "a return of goods whose note is not named by its key"
    if text(note, "indPres") == "5" and not has_reference:
        yield 864, "a sale on the road without the note that the goods left with"
    for item in every(note, "det"):
        cfop = text(item, "CFOP")
        if (cfop[0] in "123") != (text(note, "tpNF") == "0"):
            yield 518 if cfop[0] in "123" else 519, f"{cfop} in a note that goes the other way"
        if purpose == "1" and cfop[1:] in RETURNS[cfop[0]]:
            yield 328, f"{cfop} in a normal note"
        if purpose == "4" and cfop[1:] not in RETURNS[cfop[0]]:
            yield 327, f"{cfop} in a return"
        if cfop[0] in "26" and own == other:
            yield 772, f"{cfop} within {own}"
        if cfop[0] in "15" and other and own != other:
            yield 773, f"{cfop} from {own} to {other}"


def recipient(note):
    kind, state = text(note, "indIEDest"), text(note, "enderDest/UF")
    is_consumer, is_interstate = text(note, "indFinal") == "1", text(note, "idDest") == "2"
    exceptions = SUBSTITUTED + "40 41 103 300 400".split()
    if kind == "2" and state in WITHOUT_EXEMPT_TAXPAYERS and any(
            situation(item) not in exceptions and not add(item, "vICMSST") for item in every(note, "det")):
        yield 805, f"a taxpayer without registration in {state}"
    if kind == "9" and not is_consumer and text(note, "idDest") != "3":
        yield 696, "goods for resale to who is no taxpayer"
    if has(note, "ISUF") and state not in STATES_OF_SUFRAMA and text(note, "enderDest/cMun") not in CITIES_OF_SUFRAMA:
        yield 251, f"registered at SUFRAMA, in {state}"
    if any(reason.text == "7" for reason in every(note, "motDesICMS")) and not has(note, "ISUF"):
        yield 625, "relief of a free trade zone for who isn't registered there"
    is_shared = is_interstate and is_consumer and kind == "9"
    for item in every(note, "det"):
        if has(item, "ICMSUFDest") and not is_shared:
            yield 695, "a difference of rates that nobody owes"
        if is_shared and situation(item) in ("00", "20") and not has(item, "ICMSUFDest"):
            yield 694, "the destination's share is missing"
        if kind == "9" and situation(item) in ("101", "201"):
            yield 600, f"CSOSN {situation(item)} gives a credit to who can take none"
        if has(item, "ICMSUFDest") and add(item, "pICMSInterPart") != 100:
            yield 699, f"the destination gets {text(item, 'pICMSInterPart')} % of the difference"
        highest = 4 if text(item, "orig") in "1238" else 12  # imported goods have a rate of their own
        if has(item, "ICMSUFDest") and add(item, "pICMSInter") > highest:
            yield 697, f"{text(item, 'pICMSInter')} % for goods of origin {text(item, 'orig')}"
        if is_interstate and add(item, "ICMS/*/pICMS") > highest:
            yield 693, f"{text(item, 'ICMS/*/pICMS')} % between states"


def items(note):
    issuer = text(note, "enderEmit/UF")
    for item in every(note, "det"):
        if text(item, "cEAN").startswith(("2", "02", "04")):
            yield 882, f"{text(item, 'cEAN')} is a shop's own code"
        if has(item, *SUBSTITUTION_FIELDS) and not has(item, "CEST"):
            yield 806, f"substitution in situation {situation(item)} without CEST"
        if (issuer in WITH_BENEFIT_CODE and situation(item) in "20 30 40 41 50 51 70 90".split()
                and not has(item, "cBenef")):
            yield 930, f"CST {situation(item)} without its benefit in {issuer}"
        if issuer in WITH_DEFERRED_ICMS and situation(item) == "51" and not all(
                has(item, name) for name in ("vICMSOp", "pDif", "vICMSDif")):
            yield 929, "CST 51 without what is deferred"
        if (issuer in WITH_EARLIER_SUBSTITUTION and situation(item) in ("60", "500") and text(note, "indFinal") == "0"
                and not all(has(item, name) for name in ("vBCSTRet", "pST", "vICMSSubstituto", "vICMSSTRet"))):
            yield 938, f"situation {situation(item)} without what was withheld earlier"


def issuer(note):
    if text(note, "enderEmit/UF") in WITH_TECHNICAL_CONTACT and not has(note, "infRespTec"):
        yield 972, "no technical contact"
    if codes := MAKERS_CODES.get(text(note, "enderEmit/UF")):
        if not has(note, "idCSRT") or not has(note, "hashCSRT"):
            yield 975, "no proof of the maker's code"
        proven = codes.get(text(note, "idCSRT"), "") + note[0].get("Id")[3:]
        if base64.b64encode(hashlib.sha1(proven.encode()).digest()).decode() != text(note, "hashCSRT"):
            yield 978, f"{text(note, 'hashCSRT')} is no proof for this note"
    if text(note, "tpAmb") == "2" and text(note, "CRT") == "3" and not has(note, "IBSCBS"):
        yield 1115, "a test note of the normal regime without IBS and CBS"


def violations(note):
    for rule in (numeric_code, totals, payment, transport, operation, recipient, items, issuer):
        yield from rule(note)
