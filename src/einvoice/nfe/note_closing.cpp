// What follows the items of a note: totals, transport, billing, payment and remarks.
#include "billing_tables/carriers.h"
#include "einvoice/nfe/note_builder.h"
#include "einvoice/nfe/technical_contact.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/fiscal/state_rules.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/receivable_plan.h"
#include "orders/texts/order_remarks.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"

static const QString withoutPayment = "90";

void TxmldePRODUTOS::FORMATA_GRUPO_W_VALORES_TOTAISdaNFe() {
    const double destinationFund = KISOPERACAOINTERESTADUALnaoCONTRIBUINTE ? m_order.campVICMFCPPED : 0;
    double relief = 0, pis = 0, cofins = 0;
    for (const Line& line : liveLines(m_order.KTBPEDPRODUTOS)) {
        relief += reliefOf(line);
        if (!hasNoContribution(line.PEM_CSTPISPEM)) pis += line.PEM_VALPISCPEM;
        if (!hasNoContribution(line.PEM_CSTFINPEM)) cofins += line.PEM_VALFINCPEM;
    }
    group("total", "infNFe");
    group("ICMSTot", "total");
    amount("vBC", m_order.campINCICMPED);
    amount("vICMS", m_order.campVALICMPED);
    amount("vICMSDeson", relief);
    if (destinationFund != 0 || m_order.campVICMUFDPED != 0) {
        optionalAmount("vFCPUFDest", destinationFund);
        optionalAmount("vICMSUFDest", m_order.campVICMUFDPED);
        optionalAmount("vICMSUFRemet", m_order.campVICMUFRPED);
    }
    amount("vFCP", m_order.campVICMFCPPED - destinationFund);
    amount("vBCST", m_order.campINCSTRPED);
    amount("vST", m_order.campVALSTRPED);
    amount("vFCPST", 0);
    amount("vFCPSTRet", 0);
    amount("vProd", m_order.valueOfGoods());
    amount("vFrete", m_order.campVALFREPED);
    amount("vSeg", m_order.campVALSEGPED);
    amount("vDesc", m_order.campVALDESCPED - relief);
    amount("vII", m_order.campVALIMPIMPP);
    amount("vIPI", m_order.VALIPIPED);
    amount("vIPIDevol", m_order.VDEVIPIPED);
    amount("vPIS", pis);
    amount("vCOFINS", cofins);
    amount("vOutro", m_order.campVALOUTPED + chargedAtCustoms(m_order));
    amount("vNF", m_order.campVALCONTPED);
    optionalAmount("vTotTrib", m_order.TRIBTOTPED);
}

void TxmldePRODUTOS::carrierAndVehicle() {
    TmanFATURTRA carrier;
    carrier.PREPARA_DADOSdaTRANSPORTADORA(m_order.campCODTRANPED);
    QString address =
        carrier.campENDETRANS.isEmpty() ? QString() : PREP_ENDERECO_EMPRESA(prependTRANSPORTADORA);
    using OwnTransport = StoredOrder::OwnTransport;
    const OwnTransport own = m_order.ownTransport();
    if (own == OwnTransport::Companys) {
        carrier.campCGCTRANS = m_company.text("CGCINS");
        carrier.campNOMETRANS = m_company.text("RAZAOSOC");
        carrier.campINSCTRANS = m_company.text("INSCRINS");
        carrier.campCIDTRANS = m_company.text("CIDADEINS");
        carrier.campESTTRANS = m_company.text("ESTADOINS");
        address = PREP_ENDERECO_EMPRESA(prependEMPRESA);
    } else if (own == OwnTransport::Customers) {
        carrier.campCGCTRANS = customersDocument();
        carrier.campNOMETRANS = m_customer.text("RAZSOCCLI");
        carrier.campINSCTRANS = m_customer.text("INSCRCLI");
        carrier.campCIDTRANS = m_customer.text("CIDADECLI");
        carrier.campESTTRANS = m_customer.text("ESTADOCLI");
        address = PREP_ENDERECO_EMPRESA(prependCLIENTE);
    }
    // Who sends or gets the goods is known by his document, which nobody abroad has.
    if (own != OwnTransport::Customers || carrier.campESTTRANS != "EX") {
        group("transporta", "transp");
        if (carrier.campCGCTRANS.size() == 14 || carrier.campCGCTRANS.size() == 11)
            cnpjOrCpf(carrier.campCGCTRANS);
        optionalTag("xNome", carrier.campNOMETRANS, 60);
        if (TzncnpjieTRATA::VERIFICAseCONTRIBUINTEdeICMS(ctrCNPJGERAL, carrier.campINSCTRANS, "S") == "S")
            optionalTag("IE", EXTRAE_NUMEROS(carrier.campINSCTRANS));
        optionalTag("xEnder", address, 60);
        optionalTag("xMun", carrier.campCIDTRANS);
        optionalTag("UF", carrier.campESTTRANS);
    }

    // A note to another state is refused with a vehicle.
    const QString plate = SIS_CHRLIMPA(m_order.campPLACAPED, 0, chrCOMPLETO).toUpper();
    if (plate.isEmpty() || KIDDEST_SPED == "2") return;
    group("veicTransp", "transp");
    tag("placa", plate);
    optionalTag("UF", m_order.campESTPLACPED);
    optionalTag("RNTC", carrier.campRNTRCTRA);
}

void TxmldePRODUTOS::FORMATA_GRUPO_X_DETALHAMENTOdoTRANSPORTE() {
    group("transp", "infNFe");
    if (isComplement()) return tag("modFrete", "9");
    const QString mode = TRCODFRETxxx(trfreCODIGOZUNOtoCODIGONFeM, m_order.campCODFRETPED).toString();
    tag("modFrete", mode);
    if (mode != "9") carrierAndVehicle();
    group("vol", "transp");
    optionalAmount("qVol", m_order.campPACQTDEPED, 0);
    optionalTag("esp", m_order.campPACESPEPED);
    optionalTag("marca", m_order.campPACMARCPED);
    optionalTag("nVol", m_order.campPACNUMEPED);
    optionalAmount("pesoL", m_order.campPESOLIQPED, 3);
    optionalAmount("pesoB", m_order.campPESOBRUPED, 3);
}

// Adjustments and returns are refused unless they say "without payment", whatever the parties settle between
// them. Gifts and goods to be repaired have nothing to pay, whatever the terms of their order.
QString TxmldePRODUTOS::meansOfPayment() const {
    const bool isWithout = KFINNFE_SPED == 3 || KFINNFE_SPED == 4 || m_order.campVALLIQPED == 0;
    return isWithout ? withoutPayment : m_order.campMEIOPAGPED;
}

// What the customer has paid already is no longer collected.
void TxmldePRODUTOS::FORMATA_GRUPO_Y_DADOSdaCOBRANCA() {
    double owed = m_order.campVALLIQPED;
    // By their due dates: one may have been postponed beyond the next.
    std::multimap<QDate, double> instalments;
    for (const TKTBFATURA& instalment : m_order.KTBFATURA) {
        const double value = owedAtIssue(m_order, instalment).value;
        owed -= instalment.PAR_VALLIQPAR - value;
        if (value != 0)  // the layout has none without a value
            instalments.emplace(qMax(agreedDueDate(m_order, instalment), m_order.campDATCONTPED), value);
    }
    owed = FLOAT_ROUND(owed, 2);
    if (m_order.campMATBASFATP != "+" || meansOfPayment() == withoutPayment || owed == 0) return;
    group("cobr", "infNFe");
    group("fat", "cobr");
    tag("nFat", TznADM::noteNumber(m_order.campNUMNFPED));
    amount("vOrig", owed);
    tag("vDesc", "0");
    amount("vLiq", owed);
    // What is paid at once has no instalments.
    if (instalments.empty() || instalments.rbegin()->first <= m_order.campDATCONTPED) return;
    int number = 0;
    for (const auto& [due, value] : instalments) {
        group("dup", "cobr");
        tag("nDup", TznOBRVCL::INTtoSTR_ZEROS(++number, 3));
        optionalTag("dVenc", due.toString(Qt::ISODate));
        amount("vDup", value);
    }
}

void TxmldePRODUTOS::FORMATA_GRUPO_YA_INFORMACOESdePAGAMENTO() {
    group("pag", "infNFe");
    group("detPag", "pag");
    if (m_order.campINFOPAGPED == "V" || m_order.campINFOPAGPED == "P")
        tag("indPag", m_order.campINFOPAGPED == "V" ? "0" : "1");
    const QString means = meansOfPayment();
    tag("tPag", means);
    if (means == "99") tag("xPag", "Outro tipo de pagamento digital");
    amount("vPag", means == withoutPayment ? 0 : m_order.campVALLIQPED);
    // Cards and PIX are refused unless the note tells how they were taken: by a machine that stands for itself.
    if (!QStringList{"03", "04", "17"}.contains(means)) return;
    group("card", "detPag");
    tag("tpIntegra", "2");
}

// The order's own remarks, those of its CFOPs and of the installation, and what the law wants said.
QStringList TxmldePRODUTOS::fiscalRemarks() const {
    const auto money = [](double value) { return moneyText(value); };
    const auto history = [](const QString& codesOrText) {
        return asRunningText(HISTORICO_PREPARA_STRINGtoMATRIZ(codesOrText));
    };
    QStringList cfops = {m_order.campCODFISPED1};
    for (const Line& line : liveLines(m_order.KTBPEDPRODUTOS)) cfops += line.PEM_CODFISPEM;
    cfops.removeDuplicates();

    QStringList remarks = {asRunningText(m_order.KTBOBSPEDFISCO)};
    for (const QString& cfop : cfops)
        if (!cfop.isEmpty() && LIVROFIS.seek({cfop})) remarks += history(LIVROFIS.table.text("OBSPADFIS"));
    if (m_order.campALISIMCPED != 0 || m_order.campVALCREICMP != 0)
        remarks += "Permite o aproveitamento do crédito de ICMS no valor de R$ " +
                   money(m_order.campVALCREICMP) + ", correspondente à alíquota de " +
                   TRANSF(m_order.campALISIMCPED, "@T 99.99") + "%, nos termos do art. 23 da LC 123";
    remarks += history(TiniTRATA(iniFATURAINI).LEITURA_INI("DADOSDAIMPLANTACAO", "HISTGERMAT"));
    if (KISOPERACAOINTERESTADUALnaoCONTRIBUINTE)
        remarks += "Total ICMS FCP: " + money(m_order.campVICMFCPPED) +
                   " ICMS UF Destino: " + money(m_order.campVICMUFDPED) +
                   " ICMS UF Remetente: " + money(m_order.campVICMUFRPED);
    for (QString& remark : remarks) remark = remark.trimmed();
    remarks.removeDuplicates();  // variants of a CFOP often have the same one
    return remarks;
}

void TxmldePRODUTOS::FORMATA_GRUPO_Z_INFORMACOES_ADICIONAIS() {
    const QString forAuthority =
        ARRAYtoSTRING(PREPARA_OBSERVACOES_AUTOMATICAS(m_order, rotoriFORMATAxmlPRODUTO), ";").trimmed();
    const QString forCustomer = ARRAYtoSTRING(fiscalRemarks(), " ");
    if (forAuthority.isEmpty() && forCustomer.isEmpty()) return;
    group("infAdic", "infNFe");
    optionalTag("infAdFisco", forAuthority, 2000);
    optionalTag("infCpl", forCustomer, 5000);
}

void TxmldePRODUTOS::FORMATA_GRUPO_ZA_INFORMACOESdeCOMERCIO_EXTERIOR() {
    if (!IDENTIFICAseCFOPdeEXPORTACAO(m_order.campCODFISPED1)) return;
    group("exporta", "infNFe");
    tag("UFSaidaPais", m_order.campESTEXTPED);
    tag("xLocExporta", m_order.campLOCEXTPED);
    optionalTag("xLocDespacho", m_order.campDESLOCXPED);
}

void TxmldePRODUTOS::FORMATA_GRUPO_ZD_RESPONSAVEL_TECNICO() {
    const TechnicalContact contact;
    if (!contact.isComplete()) return;
    group("infRespTec", "infNFe");
    tag("CNPJ", contact.cnpj);
    tag("xContato", contact.name);
    tag("email", contact.email);
    tag("fone", contact.telephone);
    // Each authority has codes of its own.
    if (!hasRule(m_company.text("ESTADOINS"), StateRule::MakersCode) || !contact.hasCode()) return;
    tag("idCSRT", contact.codeNumber);
    tag("hashCSRT", contact.proofFor(m_order.campIDENFEPED));
}
