// The checks of an order's header, block by block as its form has them.
#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/services/municipal_services.h"
#include "finance/registers/entry_codes.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/states.h"
#include "orders/calculation/order_rates.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/purpose_checks.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "products/fiscal/cfop.h"

using TznOBRVCL::DTOC;
using namespace TzncnpjieTRATA;

namespace {

using Order = TmanFATURPED;
const Table& customer = DMCONTAS.TBCONTACLI;
const Table& company = DMARQUIVOS.TBEMPREINS;

bool exists(const Register& codes, const QString& code, TtpinfOBRIG needed = tpinfOPCIONAL) {
    return codes.DBSEEK(code, msgSEM_MENSAGEM, needed);
}

// General

OrderFault checkParties(const Order& order) {
    if (!exists(CONTACLI, order.campCODCLIPED, tpinfOBRIGATORIO)) return KMENS_GERAL;
    // Contracts need none, and what is billed with them has to do without, too. Other orders may be older
    // than the company's salesmen: those of a quote in production can't be corrected any more.
    const auto& stored = order.asLoaded;
    const bool isNobodysSale = order.isOfContract() || order.campEMITENFPED == "M" ||
                               (stored ? stored->campFINANFEPED == "N" && stored->campCODVENPED.isEmpty()
                                       : order.campORIGEMPED == "P" && order.campCONTEUDPED != "M");
    if (order.campCODVENPED.trimmed().isEmpty() && order.campFINANFEPED == "N" && !isNobodysSale &&
        ABREFLAG(flg16EMPTEMVEN) == "S")
        return {"CÓDIGO DO VENDEDOR NÃO FOI INFORMADO.", "CODVENPED"};
    // The billing of contracts makes orders that fall due on the contract's day, without terms. So does their copy.
    const bool needsNone = order.asLoaded ? order.asLoaded->campCODTCPPED.isEmpty()
                                          : order.campORIGEMPED == "P" && !order.KTBFATURA.isEmpty();
    if (exists(FATURTCP, order.campCODTCPPED, needsNone ? tpinfOPCIONAL : tpinfOBRIGATORIO)) return {};
    return {KMENS_GERAL, "CODTCPPED"};
}

OrderFault checkReceivablesCodes(const Order& order) {
    // Contracts and quotes bring them all the same, and then nobody could put them right.
    if (!znGERAL.IS_I_CONTAS) return {};
    const QString &account = order.campCODCCCPED, &entryCode = order.campCODTCOPED;
    if (!exists(CONTACCC, account))
        return "CONTA CORRENTE PARA INTEGRAÇÃO COM CONTAS A RECEBER INEXISTENTE NO CADASTRO DE CONTAS CORRENTES: " +
               account;
    if (!exists(CONTATCO, entryCode))
        return "CÓDIGO DO LANÇAMENTO BANCÁRIO PARA INTEGRAÇÃO COM CONTAS A RECEBER INEXISTENTE NA TABELA DE LANÇAMENTOS BANCÁRIOS: " +
               entryCode;
    if (const QString fault = faultOfCurrentAccount(order); !fault.isEmpty()) return fault;
    if (exists(CONTAPRJ, order.campCODPRJPED)) return {};
    return "CÓDIGO DO PROJETO PARA INTEGRAÇÃO COM CONTAS A RECEBER INEXISTENTE NA TABELA DE PROJETOS: " +
           order.campCODPRJPED;
}

OrderFault checkMainCfop(const Order& order) {
    const QString& cfop = order.campCODFISPED1;
    if (cfop.isEmpty() && !order.isForServiceNote()) return "CFOP PRINCIPAL DO PEDIDO NÃO FOI INFORMADO.";
    if (!cfop.isEmpty() && !(exists(LIVROFIS, cfop) && VALIDA_CFOPxESTADO(cfop, customer.text("ESTADOCLI")) &&
                             VALIDA_CFOPparaCONTRIBUINTEouNAO_CONTRIBUINTE(cfop)))
        return KMENS_GERAL;
    if (order.campFINANFEPED == "D" && !IDENTIFICAseCFOPdeDEVOLUCAO(cfop))
        return "CFOP PRINCIPAL DO PEDIDO NÃO POSSUI O TIPO DE OPERAÇÃO DE DEVOLUÇÃO CONFORME A FINALIDADE DA NOTA.";
    return {};
}

OrderFault checkService(const Order& order) {
    const QString &service = order.campCODSERPED, &municipality = order.campMUNPREPED;
    if (service.isEmpty() && order.PED_RETORNA_QTDE_SERVICOS() > 0)
        return "CÓDIGO DE SERVIÇO MUNICIPAL NÃO FOI INFORMADO.";
    if (!exists(LIVROSMU, service)) return KMENS_GERAL;
    if (!municipality.isEmpty() && !VERIFICAseCODIGO_ZUNO_EXISTE(municipality, msgSEM_MENSAGEM))
        return {
            "MUNICÍPIO DA PRESTAÇÃO DO SERVIÇO INEXISTENTE NA TABELA DE MUNICÍPIOS.\r\nMunicípio da Prestação: " +
                municipality,
            "MUNPREPED"};
    if (service.isEmpty()) return {};
    const QString city = customer.text("CIDADECLI"), state = customer.text("ESTADOCLI");
    if (municipality.isEmpty() && !CONTAMUN.seek({city, state}))
        return {
            "MUNICÍPIO DO CLIENTE INEXISTENTE NA TABELA DE MUNICÍPIOS.\r\n"
            "OBRIGATÓRIO PARA PEDIDO COM PRESTAÇÃO DE SERVIÇO.\r\nMunicípio do Cliente: " +
                city + "/" + state,
            "MUNPREPED"};
    if (CONSISTE_MUNICIPIOdaPRESTACAO(service, municipality)) return {};
    return {KMENS_GERAL, "MUNPREPED"};
}

OrderFault checkNature(const Order& order) {
    if (!order.campNOMENATPED.trimmed().isEmpty()) return {};
    return order.campCONTEUDPED == "S" ? "PRESTAÇÃO DE SERVIÇO NÃO FOI INFORMADA."
                                       : "NATUREZA DA OPERAÇÃO NÃO FOI INFORMADA.";
}

OrderFault checkDates(const Order& order) {
    if (order.campDATAPED.isNull()) return {"DATA DO PEDIDO NÃO FOI INFORMADA.", "DATAPED"};
    if (order.campDBASFATPED.isNull())
        return {"DATA BASE PARA CÁLCULO DO FATURAMENTO NÃO FOI INFORMADA.", "DBASFATPED"};
    const QDate& departure = order.campDSAIMERPED;
    if (departure.isNull()) return {};
    if (departure < order.campDATAPED) return "DATA DA SAÍDA ANTERIOR A DATA DO PEDIDO DE VENDA.";
    if (departure <= order.campDATAPED.addDays(30)) return {};
    return "DATA DA SAÍDA POSTERIOR A DATA DO PEDIDO DE VENDA MAIS 30 DIAS. NÃO PODE.\r\nData da saída: " +
           DTOC(departure) + " - Data do Pedido de venda: " + DTOC(order.campDATAPED);
}

OrderFault checkContractMonth(const Order& order) {
    if (order.campEMITENFPED != "M") return {};
    const QString &month = order.campMESREFFAT, lastBilled = DMARQUIVOS.TBARQINS.text("MESREFFAT");
    if (TznOBRVCL::ISSTREMPTY(month))
        return "MÊS DE REFERÊNCIA NÃO FOI INFORMADO PARA TIPO DO PEDIDO CONTRATO.";
    if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, month, tpinfOBRIGATORIO))
        return "MÊS DE REFERÊNCIA INVÁLIDO.";
    // One that was left out, or whose bill was deleted or cancelled, still goes with the next.
    const auto hasMonthOf = [&](const std::shared_ptr<const StoredOrder>& former) {
        return former && former->campEMITENFPED == "M" && former->campMESREFFAT == month;
    };
    if (hasMonthOf(order.asLoaded) || hasMonthOf(order.replaced) ||
        firstDayOf(month) >= firstDayOf(lastBilled) || month == contractMonthFor(order.campCONTEUDPED == "S"))
        return {};
    return "MÊS DE REFERÊNCIA MENOR QUE O ÚLTIMO EMITIDO (" + lastBilled + ").";
}

// His services are noted as billed in it, and what was billed along with them is his.
OrderFault checkCustomerOfContract(const Order& order) {
    const auto& stored = order.asLoaded;
    if (!stored || stored->campORIGEMPED != "T" || stored->campCODCLIPED == order.campCODCLIPED) return {};
    return "PEDIDO GERADO PELO CONTRATO DO CLIENTE " + stored->campCODCLIPED +
           " NÃO PODE PASSAR PARA OUTRO CLIENTE. EXCLUA-O, E FATURE O CONTRATO DO CLIENTE CERTO. SE OUTRO PAGA POR ELE, DUPLIQUE ANTES O PEDIDO, E INFORME NA CÓPIA QUEM PAGA.";
}

OrderFault checkDestination(const Order& order) {
    return faultOfDestination(order);
}

// Volumes and other information

OrderFault checkTransport(const Order& order) {
    if (order.campCODTRANPED.trimmed().isEmpty() && order.PED_RETORNA_QTDE_PRODUTOS() > 0 &&
        needsCarrier(order.campCODFRETPED))
        return "CÓDIGO DA TRANSPORTADORA NÃO FOI INFORMADO.";
    if (!exists(FATURTRA, order.campCODTRANPED)) return KMENS_GERAL;
    if (!CONSISTE_PLACAeESTADO(order.campPLACAPED, order.campESTPLACPED))
        return {KMENS_GERAL, isWholePlate(order.campPLACAPED) ? "ESTPLACPED" : "PLACAPED"};
    if (FATURTRA_KMENS_FRETE(order.campCODFRETPED, order.campVALFREPED)) return {};
    return {KMENS_GERAL, "CODFRETPED"};
}

OrderFault checkCustomersDocument(const Order& order) {
    if (order.NFDOCLIPEDDAT <= order.campDATAPED) return {};
    return "DATA EMISSÃO DA NF DO CLIENTE MAIOR QUE DATA DO PEDIDO DE VENDA.";
}

OrderFault checkSubstituteRegistration(const Order& order) {
    const QString &registration = order.INSSUBTPED, state = customer.text("ESTADOCLI");
    if (registration.isEmpty()) return {};
    if (state == company.text("ESTADOINS"))
        return "NÃO PODE SER INFORMADA A I.E. DE SUBSTITUTO TRIBUTÁRIO PARA OPERAÇÃO DENTRO DO MESMO ESTADO DA EMPRESA\r\n"
               "Estado da empresa: " +
               state + "\r\nEstado do Cliente: " + state;
    if (registration == customer.text("INSCRCLI"))
        return "I.E. DE SUBSTITUTO TRIBUTÁRIO NÃO PODE SER IGUAL A I.E. DO CLIENTE.\r\nI.E. de Substituto: " +
               registration + "\r\nI.E. do Cliente: " + registration;
    if (registration == company.text("INSCRINS"))
        return "I.E. DE SUBSTITUTO TRIBUTÁRIO NÃO PODE SER IGUAL PROPRIA I.E. DA EMPRESA NO ESTADO SEDE.\r\n"
               "I.E. de Substituto: " +
               registration + "\r\nI.E. no estado sede: " + registration;
    return IE_VALIDA(registration, state, tpinfOPCIONAL, msgSEM_MENSAGEM) ? QString() : KMENS_GERAL;
}

// Foreign trade

OrderFault checkPlace(const QString& place, const QString& state, const QString& caption,
                      const char* placeField = "LOCEXTPED", const char* stateField = "ESTEXTPED") {
    if (place.isEmpty()) return {caption + " NÃO FOI INFORMADO.", placeField};
    if (state.isEmpty()) return {"ESTADO DO " + caption + " NÃO FOI INFORMADO.", stateField};
    if (stateOf(state)) return {};
    return {"ESTADO DO " + caption + " NÃO ESTÁ COM UM CONTEÚDO VÁLIDO. DEVERÁ SER CORRIGIDO: " + state,
            stateField};
}

OrderFault checkImport(const Order& order) {
    if (!order.KIS_NFdeIMPORTACAO) return {};
    if (order.campTDOCIMPPED.isEmpty())
        return {"TIPO DO DOCUMENTO DE IMPORTAÇÃO NÃO FOI INFORMADO.", "TDOCIMPPED"};
    // From the tab's first field on, Enter leads to the number by way of PIS and COFINS.
    if (order.campNDOCIMPPED.isEmpty())
        return {"NÚMERO DA DECLARAÇÃO DE IMPORTAÇÃO NÃO FOI INFORMADO.",
                order.campVALPISIMPP == 0 ? "VALPISIMPP" : "NDOCIMPPED"};
    if (order.campDTREGDIPED.isNull())
        return {"DATA DO REGISTRO DA DECLARAÇÃO DE IMPORTAÇÃO NÃO FOI INFORMADO.", "DTREGDIPED"};
    const OrderFault fault = checkPlace(order.campLOCEXTPED, order.campESTEXTPED,
                                        "LOCAL DE DESEMBARAÇO DA MERCADORIA DE IMPORTAÇÃO");
    if (fault || !order.campDATEXTPED.isNull()) return fault;
    return "DATA DO DESEMBARAÇO DA MERCADORIA DE IMPORTAÇÃO NÃO FOI INFORMADO.";
}

OrderFault checkExport(const Order& order) {
    if (!IDENTIFICAseCFOPdeEXPORTACAO(order.campCODFISPED1)) return {};
    return faultOfShipment(order.campLOCEXTPED, order.campESTEXTPED, order.campDATEXTPED,
                           {"LOCEXTPED", "ESTEXTPED", "DATEXTPED"});
}

// What an NF-e needs of its recipient and its carrier

OrderFault checkCarrierOfNfe(const Order& order) {
    const QString& code = order.campCODTRANPED;
    if (!becomesNfe(order) || order.campCODFRETPED == kNoTransport || code.isEmpty() ||
        !FATURTRA.seek({code}))
        return {};
    if (const auto own = order.ownTransport(); !mayDrive(code, own))
        return QString(
                   "NO TRANSPORTE PRÓPRIO DO %1 A TRANSPORTADORA É %2. DEIXE A TRANSPORTADORA EM BRANCO OU ESCOLHA OUTRA MODALIDADE DO FRETE: ")
                   .arg(order.campCODFRETPED == kSendersTransport ? "REMETENTE" : "DESTINATÁRIO",
                        own == Order::OwnTransport::Companys ? "A PRÓPRIA EMPRESA" : "O PRÓPRIO CLIENTE") +
               code;
    const QString state = FATURTRA.table.text("ESTTRANS");
    if (!state.isEmpty() && state != "EX" && !stateOf(state))  // a shipping line may be abroad
        return "ESTADO DA TRANSPORTADORA NÃO ESTÁ COM UM CONTEÚDO VÁLIDO. DEVERÁ SER CORRIGIDO: " + code +
               " - " + state;
    if (!FATURTRA.table.isEmpty("NOMETRANS")) return {};
    return "RAZÃO SOCIAL DA TRANSPORTADORA NÃO ESTÁ COM UM CONTEÚDO VÁLIDO. DEVERÁ SER CORRIGIDO: " + code;
}

struct AddressPart {
    QString value;
    const char* name;
    int shortest = 2;  // for the authority; a mere dot or dash is refused
};

QString firstMissing(const QList<AddressPart>& parts, const char* address) {
    for (const AddressPart& part : parts)
        if (part.value.trimmed().size() < part.shortest)
            return QString("CLIENTE SEM O %1 DO ENDEREÇO %2 CADASTRADO: ").arg(part.name, address) +
                   customer.text("CODIGOCLI");
    return {};
}

OrderFault checkDeliveryAddress(const Order& order) {
    if (!becomesNfe(order)) return {};
    TmanCONTAEND addresses(DMCONTAS.TBCONTACLI);
    addresses.LEITURAdosENDERECOS();
    const TKTBENDERECO& address = addresses.KTBENDERECO(endENTREGA);
    if (address.END_TIPOEND != "E") return {};
    const QString fault = firstMissing({{address.END_BAIRRO, "BAIRRO"},
                                        {address.END_ENDERECO, "LOGRADOURO"},
                                        {address.END_CIDADE, "MUNICÍPIO"},
                                        {address.END_NUMERO, "NÚMERO DO IMÓVEL", 1},
                                        {address.END_CGCCPF, "CNPJ/CPF"}},
                                       "DE ENTREGA");
    const qsizetype digits = address.END_CGCCPF.size();
    if (!fault.isEmpty() || digits == 14 || digits == 11) return fault;
    return "PARA O ENDERECO DE ENTREGA É OBRIGATÓRIO A INFORMAÇÃO DE UM CNPJ OU CPF VÁLIDO: " +
           order.campCODCLIPED + " - CNPJ/CPF cadastrado: " + address.END_CGCCPF;
}

OrderFault checkRecipient(const Order& order) {
    if (!becomesNfe(order)) return {};
    const QString fault = firstMissing({{customer.text("CEPCLI"), "CEP"},
                                        {customer.text("BAIRROCLI"), "BAIRRO"},
                                        {customer.text("ENDERECLI"), "LOGRAGOURO"},
                                        {customer.text("CIDADECLI"), "MUNICÍPIO"},
                                        {customer.text("NUMENDCLI"), "NÚMERO DO IMOVEL", 1}},
                                       "PRINCIPAL");
    if (!fault.isEmpty()) return fault;
    const QString document = customer.text("CGCCLI");
    if (document.size() != 11 && document.size() != 14 && customer.text("ESTADOCLI") != "EX")
        return "CLIENTE SEM CNPJ OU CPJ. NÃO PODE SER UTILIZADO PARA NOTA FISCAL ELETRÔNICA: " +
               order.campCODCLIPED + " - CNPJ/CPF: " + document;
    // That he has none is an answer too.
    if (!customer.isEmpty("EMAINFECLI") || !customer.isEmpty("EMAILCLI")) return {};
    return "CLIENTE SEM NENHUM E-MAIL PARA REMESSA DA NFeM CADASTRADO: " + order.campCODCLIPED +
           "\r\nSe ele não tem e-mail, informe NAO_TEM_EMAIL no cadastro.";
}

// The first fault is the one that is told.
constexpr struct {
    int tab;
    OrderFault (*check)(const Order&);
    const char* field;  // unless the check names another
} kChecks[] = {
    {0, checkParties, "CODCLIPED"},
    {0, checkReceivablesCodes, kReceivablesField},
    {0, checkMainCfop, "CODFISPED1"},
    {0, checkService, "CODSERPED"},
    {0, checkNature, "NOMENATPED"},
    {0, checkDates, "DSAIMERPED"},
    {0, checkContractMonth, "MESREFFAT"},
    {0, checkCustomerOfContract, "CODCLIPED"},
    {0, checkDestination, "DESTMERPED"},
    {1, checkTransport, "CODTRANPED"},
    {2, checkCustomersDocument, "NFDOCLIPEDDAT"},
    {2, checkSubstituteRegistration, "INSSUBTPED"},
    {5, CONSISTE_FINALIDADEdaEMISSAO, "NFREFEPED"},
    {1, checkCarrierOfNfe, "CODTRANPED"},
    {0, checkDeliveryAddress, "CODCLIPED"},
    {0, checkRecipient, "CODCLIPED"},
    {4, checkImport, "DATEXTPED"},
    {4, checkExport, "DATEXTPED"},
};

}  // namespace

bool becomesNfe(const TmanFATURPED& order) {
    return znGERAL.KNFEmAMBIENTE != "N" && order.campCONTEUDPED == "M";
}

QString faultOfDestination(const QString& destination) {
    if (destination != "N" || !customerIsNoTaxpayer()) return {};
    QString fault = "PARA NÃO CONTRIBUINTE O DESTINO DA MERCADORIA DEVERÁ SER \"CONSUMIDOR FINAL\".";
    if (znGERAL.KNFEmAMBIENTE == "H")
        fault += "\r\nEm Homologação todo cliente é tratado como não contribuinte.";
    return fault;
}

// Services have none, nor has their form a field for it.
QString faultOfDestination(const TmanFATURPED& order) {
    const bool sendsGoods = order.campTIPONFPED == "S" && order.campCONTEUDPED != "S";
    return sendsGoods ? faultOfDestination(order.campDESTMERPED) : QString();
}

OrderFault faultOfShipment(const QString& place, const QString& state, const QDate& day,
                           const std::array<const char*, 3>& fields) {
    const auto [placeField, stateField, dayField] = fields;
    const OrderFault fault =
        checkPlace(place, state, "LOCAL DE EMBARQUE DOS PRODUTOS DE EXPORTAÇÃO", placeField, stateField);
    if (fault) return fault;
    if (day.isNull()) return {"DATA DO EMBARQUE DOS PRODUTOS DE EXPORTAÇÃO NÃO FOI INFORMADO.", dayField};
    if (day >= znGERAL.DATADIA) return {};
    return {"DATA DO EMBARQUE DOS PRODUTOS DE EXPORTAÇÃO ANTERIOR A DATA DE HOJE. NÃO PODE.", dayField};
}

QString faultOfCurrentAccount(const TmanFATURPED& order) {
    const QString& entryCode = order.campCODTCOPED;
    if (order.campTIPONFPED != "S" || entryCode.isEmpty() || !order.campCODCCCPED.isEmpty()) return {};
    if (VALIDA_CODIGO_UTILIZADO_PARA(entryCode, "R"))
        return "CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR COBRANÇA BANCÁRIA.";
    if (VALIDA_CODIGO_UTILIZADO_PARA(entryCode, "D"))
        return "CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR DÉBITO AUTOMÁTICO.";
    return {};
}

OrderFault checkHeader(const TmanFATURPED& order, TfmINCALT mode) {
    REGISTRA("INT_CONSISTE_BLOCO_GERAL");
    if (order.campNUMEROPED == 0) return {"NÚMERO DO PEDIDO DE VENDA NÃO FOI INFORMADO.", "NUMEROPED"};
    if (mode == fmINCLUSAO)
        if (const QString fault = objectionToNewNumber(order.campNUMEROPED); !fault.isEmpty())
            return {fault, "NUMEROPED"};
    for (const auto& [tab, check, field] : kChecks)
        if (const OrderFault fault = check(order))
            return {fault.text, fault.field ? fault.field : field, tab};
    return {};
}
