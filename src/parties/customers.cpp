#include "parties/customers.h"

#include "finance/code_registers.h"
#include "framework/codes/bank_codes.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/net/mail_settings.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "parties/agreements.h"
#include "parties/attendance.h"
#include "parties/places/free_trade_zones.h"

using TznOBRVCL::ISSTREMPTY;

static Table& customers = DMCONTAS.TBCONTACLI;

// Codes. The last row is for all other codes and numbers.

static constexpr CodeWay codeWays[] = {{0, 1}, {1, 0}, {0, 2}};
static constexpr CodeForms debits[] = {{u"A", u"1", u"Débito Autorizado"},
                                       {u"B", u"2", u"Cancelado pelo Banco"},
                                       {u"C", u"3", u"Cancelado pelo Usuário"},
                                       {u"N", u"0", u"Não Definido"}};
static constexpr CodeForms exemptions[] = {
    {u"A", u"1", u"Ambos"}, {u"P", u"2", u"IPI"}, {u"C", u"3", u"ICMS"}, {u"N", u"0", u"Não"}};
static constexpr CodeForms sexes[] = {
    {u"M", u"0", u"Masculino"}, {u"F", u"1", u"Feminino"}, {u"N", u"2", u"Não se aplica"}};
static constexpr CodeForms companies[] = {{u"B", u"0", u"Pública"}, {u"R", u"1", u"Privada"}};
static constexpr CodeForms documents[] = {{u"R", u"1", u"Recibo de Serviço"}, {u"N", u"0", u"Nota Fiscal"}};
static constexpr QStringView none;
static constexpr CodeForms marks[] = {
    {u"S", none, u"%1 - Sim"}, {u"E", none, u"%1 - Já emitiu"}, {none, none, u"%1 - Não"}};
static constexpr CodeWay onlyText[] = {{}, {}, {0, 2}};
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TROPCDEBCLI(debits, codeWays);
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRISENTOZFCLI(exemptions, codeWays);
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRSEXOCLI(sexes, codeWays);
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRTIPEMPCLI(companies, codeWays);
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRTIPEMICLI(documents, codeWays);
const CodeDecoder<TtrgerTRADUZ> CONTACLI_TRMARCADOCLI(marks, onlyText);

// Code, number, text, months, text in brackets; numbers of a report's choice with their text.
static constexpr CodeForms periods[] = {{u"M", u"1", u"M - Mensal", u"1", u"(MENSAL)"},
                                        {u"B", u"2", u"B - Bimestral ", u"2", u"(BIMESTRAL)"},
                                        {u"T", u"3", u"T - Trimestral", u"3", u"(TRIMESTRAL)"},
                                        {u"A", u"4", u"A - Anual", u"12", u"(ANUAL)"},
                                        {u"N", u"0", u"N - Não Tem", u"1", u"(NAO TEM)"},
                                        {u"N", u"0", u"%1 - -----", u"1", u"(-----)"}};
static constexpr CodeForms contractChoices[] = {{none, u"1", u"Contrato: Com cobrança"},
                                                {none, u"2", u"Contrato: Não tem cobrança"},
                                                {none, none, u"Contrato: Independente"}};
QVariant CONTACLI_TRPERCONCLI(TtrcbTRADUZ direction, const QString& code, int number) {
    if (direction == trcbNUMERICOIMPtoTEXTO) return CodeTable(contractChoices).decode({1, 2}, {}, number);
    static constexpr CodeWay periodWays[] = {{0, 1}, {1, 0}, {}, {0, 2}, {0, 3}, {0, 4}};
    return CodeTable(periods, 0b1010).decode(periodWays[int(direction)], code, number);
}

int monthsOfBillingPeriod() {
    return CONTACLI_TRPERCONCLI(trcbCODIGOtoNUMEROdeMESES, ABREFLAG(flg06PERCONCLI)).toInt();
}

// The record

void TmanCONTACLI::PREPVAR(TfmINCALT mode) {
    PartyRecord::PREPVAR(mode);
    if (isNew(mode)) ORIGEMCLI = "D";
    // Nobody has billed him yet.
    if (mode == fmDUPLICACAO) campULTMESSCLI = campULTMESLCLI = QString();
    if (mode != fmINCLUSAO) campISDETFATCLI = ABREFLAG(flg11DETFATCLI) != "N";
}

bool TmanCONTACLI::writeRelated(TfmINCALT mode) {
    return PartyRecord::writeRelated(mode) &&
           (KCODIGOdosACORDOS.isEmpty() || moveAgreements(KCODIGOdosACORDOS, CODIGO));
}

bool TmanCONTACLI::checkDebit() {
    const QString suffix = " PARA DÉBITO AUTOMÁTICO", account = "CÓDIGO DA CONTA CORRENTE";
    const bool isAuthorised = campOPCDEBCLI == "A", hasBank = !ISSTREMPTY(campBANRECCLI);
    const QString orphan = suffix + " FOI INFORMADO SEM O RESPECTIVO CÓDIGO DO BANCO.";
    if (!TznADM::CONSISTE_CODIGOdoBANCO(campBANRECCLI, isAuthorised ? tpinfOBRIGATORIO : tpinfOPCIONAL))
        return refuse(campBANRECCLI, KMENS_GERAL + " OBRIGATÓRIO PARA DÉBITO AUTOMÁTICO.");
    if (hasBank && ISSTREMPTY(campAGERECCLI))
        return refuse(campAGERECCLI, "CÓDIGO DA AGÊNCIA" + suffix + " NÃO FOI INFORMADO.");
    if (!hasBank && !ISSTREMPTY(campAGERECCLI)) return refuse(campBANRECCLI, "CÓDIGO DA AGÊNCIA" + orphan);
    if (hasBank && ISSTREMPTY(campCCCRECCLI))
        return refuse(campCCCRECCLI, account + suffix + " NÃO FOI INFORMADO.");
    if (!hasBank && !ISSTREMPTY(campCCCRECCLI)) return refuse(campBANRECCLI, account + orphan);
    if (!campCCCRECCLI.trimmed().isEmpty() && !campCCCRECCLI.contains('-'))
        return refuse(campCCCRECCLI, "CONTA CORRENTE" + suffix + " SEM O DÍGITO DE CONTROLE.");
    if (isAuthorised && !campDATOPCDEB.isValid())
        return refuse(campDATOPCDEB, "DÉBITO AUTORIZADO SEM A RESPECTIVA DATA DA AUTORIZAÇÃO" + suffix + ".");
    return true;
}

bool TmanCONTACLI::checkCard() {
    const QString reference = "NÚMERO DE REFERÊNCIA DE AUTORIZAÇÃO DO CARTÃO DE CRÉDITO";
    const bool hasReference = !ISSTREMPTY(campTOKCARCCLI), hasMonth = !ISSTREMPTY(campVALCARCCLI);
    if (hasReference && !hasMonth) return refuse(campVALCARCCLI, reference + " SEM A RESPECTIVA VALIDADE.");
    if (hasMonth && !hasReference)
        return refuse(campTOKCARCCLI,
                      "VALIDADE DO CARTÃO DE CRÉDITO SEM O RESPECTIVO NÚMERO DE REFERÊNCIA DE AUTORIZAÇÃO.");
    if (hasReference && campTOKCARCCLI.size() != 16)
        return refuse(campTOKCARCCLI, reference + " INCOMPLETO. DEVERÁ TER 16 CARACTERES.");
    return true;
}

bool TmanCONTACLI::checkFreeTradeZone() {
    if (campISENTOZFCLI.isEmpty() || campISENTOZFCLI == "N") return true;
    const QString exempt = "CLIENTE COM ISENÇÃO DE ZONA FRANCA ";
    if (TzncnpjieTRATA::CGC_QUAL_CONTEUDO(END_CGCCPF) == cnpjcpfISENTO)
        return refuse(END_CGCCPF, exempt + "NÃO PODE SER \"ISENTO\" DE ICMS.");
    if (ISSTREMPTY(INSCSUF)) return refuse(INSCSUF, exempt + "SEM A RESPECTIVA INSCRIÇÃO NA SUFRAMA.");
    if (!VERIFICAseMUNICIPIOdeZONA_FRANCA(END_CIDADE, END_ESTADO))
        return refuse(campISENTOZFCLI,
                      exempt + "PARA MUNICÍPIO QUE NÃO É ZONA FRANCA.\r\nMunicípio: " + END_CIDADE);
    return true;
}

bool TmanCONTACLI::check(TfmINCALT mode) {
    const bool isProposed = isNew(mode) && !KISCONTICMINFORMADO;
    const bool isPerson = TzncnpjieTRATA::CGC_QUAL_CONTEUDO(END_CGCCPF) == cnpjcpfCPF;
    // A person pays ICMS only when registered for it, as farmers are.
    if ((isProposed || isPerson) && TzncnpjieTRATA::IE_QUAL_CONTEUDO(END_INSCR) != inscrestIE)
        ISCONTICMCLI = false;
    return PartyRecord::check(mode) && checkDebit() && checkField(campCODADMCLI) && checkCard() &&
           checkFreeTradeZone() && checkField(INSCSUF) && checkField(campEMAINFECLI) &&
           checkField(campEMAICOPCLI) && checkField(CODARE) && checkField(CODCCCCLI) && checkField(CODPRJ) &&
           checkField(CODTCC) && checkField(CODTCPCLI) && checkField(CODVENCLI) && checkField(CCM) &&
           checkField(CRC) && checkDocumentIsNew();
}

bool TmanCONTACLI::MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) {
    if (!PartyRecord::MANUT_KMENS(mode, option)) return false;
    if (TEMfrequenciaNAweb()) ATUALIZA_CLIENTEnaFREQUENCIA();
    return true;
}

// About the current customer

static bool standsOn(const QString& code) {
    return ISSTREMPTY(code) || CONTACLI.seek({code});
}

QString IDENTIFICA_NOMEdeFANTASIAdoCLIENTE(const QString& code) {
    if (!standsOn(code)) return code + ": CÓDIGO DO CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES";
    const QString name = customers.text("NOMEFANCLI");
    return name.isEmpty() ? customers.text("RAZSOCCLI") : name;
}

// Some customers are known to have none.
static QString mailIn(const char* column) {
    const QString address = customers.text(column);
    return isNoAddress(address) ? QString() : address;
}

QString IDENTIFICA_EMAILdoCLIENTE(const QString& code) {
    return standsOn(code) ? mailIn("EMAILCLI") : QString();
}

EMAILS_FISCAIS IDENTIFICA_EMAILS_FISCAISdoCLIENTE(const QString& code) {
    if (!standsOn(code)) return {};
    return {mailIn(customers.isEmpty("EMAINFECLI") ? "EMAILCLI" : "EMAINFECLI"), mailIn("EMAICOPCLI")};
}

CREDITO_DISPONIVEL APURA_CREDITO_DISPONIVEL() {
    const double limit = customers.number("LIMCRECLI");
    const double available = limit <= 0 ? 0 : FLOAT_ROUND(limit - customers.number("TOTALCZCLI"), 2);
    return {available, VERIFICA_SALDO_QUALCOLOR(available)};
}

static const QString kBlocked = "CLIENTE ESTÁ BLOQUEADO PARA FATURAMENTO.\r\n";

QString objectionToBillingCustomer() {
    const QString refusal = "NÃO PODERÁ SER LIBERADO PARA UMA NOVA COTAÇÃO DE VENDA OU PEDIDO DE VENDA.";
    if (customers.text("SITUATICLI") == "N")
        return "CLIENTE ESTÁ INATIVO NO CADASTRO DE CLIENTES.\r\n" + refusal;
    return ABREFLAG(flg03BLOQFATCLI) == "B" ? kBlocked + refusal : QString();
}

bool customerIsNoTaxpayer() {
    return TzncnpjieTRATA::IDENTIFICA_INDICADORdaIEdoDESTINATARIO(
               customers.text("ESTADOCLI"), customers.text("INSCRCLI"), ABREFLAG(flg16CONTICMCLI))
               .indicador == "9";
}

bool isInZoneOfCompany() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const auto* zone =
        VERIFICAseMUNICIPIOdeZONA_FRANCA(customers.text("CIDADECLI"), customers.text("ESTADOCLI"));
    const auto* own = VERIFICAseMUNICIPIOdeZONA_FRANCA(company.text("CIDADEINS"), company.text("ESTADOINS"));
    return zone && own && (zone == own || (!zone->area.isEmpty() && zone->area == own->area));
}

QString kindOfTaxpayer() {
    const bool isInZone =
        VERIFICAseMUNICIPIOdeZONA_FRANCA(customers.text("CIDADECLI"), customers.text("ESTADOCLI"));
    const QString exemption = ABREFLAG(flg04ISENTOZFCLI);
    return customerIsNoTaxpayer()                 ? "N"
           : !isInZone                            ? "S"
           : exemption == "A" || exemption == "C" ? kExemptTaxpayer
                                                  : "Z";
}
bool hasChangedAsTaxpayer(const QString& noted) {
    const QString kind = kindOfTaxpayer(), privileges = QString("SZ") + kExemptTaxpayer;
    if (noted.trimmed().isEmpty() || noted == "N") return noted == "N" && kind != "N";
    return privileges.indexOf(noted) > privileges.indexOf(kind);
}
bool hasMovedFrom(const QString& state) {
    return !state.trimmed().isEmpty() && state != customers.text("ESTADOCLI");
}
QString stateOfCustomer(const QString& code) {
    const auto customer = cursorByKey(customers);
    return customer->seek(code) ? customer->text("ESTADOCLI") : QString();
}

bool getsReceipt(double total) {
    return total == 0 || ABREFLAG(flg12TIPEMICLI) == "R";
}

bool CLI_VERIFICAseLIBERADOparaFATURAMENTO() {
    REGISTRA("CLI_VERIFICAseLIBERADOparaFATURAMENTO");
    return APRESENTA_KMENS(objectionToBillingCustomer()) &&
           (ABREFLAG(flg03BLOQFATCLI) != "S" ||
            SIM_NAO(kBlocked + "PODERÁ SER LIBERADO NESTE INSTANTE, SE CONFIRMADO.",
                    "Libera Cliente para Faturamento ?"));
}

bool TEM_CREDITOparaFATURAMENTO(double amount) {
    REGISTRA("TEM_CREDITOparaFATURAMENTO");
    if (customers.number("LIMCRECLI") == 0) return true;
    const double available = APURA_CREDITO_DISPONIVEL().vtcliVALOR_CREDITO_DISPONIVEL;
    if (available > FLOAT_ROUND(amount, 2)) return true;
    const auto line = [](const char* caption, double value) {
        return QString("\r\n") + caption + moneyInColumn(value);
    };
    QString message =
        available <= 0 ? "CLIENTE JÁ ESTÁ SEM CRÉDITO DISPONÍVEL." : "VAI ULTRAPASSAR O CRÉDITO DISPONÍVEL.";
    message += line("Limite de Crédito: ", customers.number("LIMCRECLI")) +
               line("Títulos em aberto: ", customers.number("TOTALCZCLI")) +
               line("Crédito disponível: ", available);
    if (amount > 0)
        message +=
            line("Este faturamento: ", amount) + line("Crédito final ultrapassado: ", available - amount);
    return SIM_NAO(message, "Libera Cliente para continuar processamento ?") ||
           MENS_DBSEEK(message, msgSEM_MENSAGEM);
}

void CLIENTE_MARCARouDESMARCAR(const QString& code, const QString& option) {
    REGISTRA("CLIENTE_MARCARouDESMARCAR: " + option);
    if (!standsOn(code)) return;
    const bool isMarked = ABREFLAG(flg09MARCADOCLI) == "S";
    // Whoever has the record says so himself; a mark that was not set is no loss.
    static_cast<void>(GRAVAFLAG(flg09MARCADOCLI, option != "X" ? option : isMarked ? "N" : "S"));
}

void GRAVA_CAMPOS_DEFAULT_FATURAMENTO(const QString& carrier, const QString& former) {
    // Services go without one, and leave him the last one of his goods.
    if (carrier.isEmpty() || carrier == former || customers.text("CODTRACLI") == carrier ||
        !LOCK_REG(customers))
        return;
    customers.set("CODTRACLI", carrier);
    customers.post();
}

// Selections

bool SELECIONA_MARCADOSouDESMARCADOS(int wanted, const QString& mark) {
    return wanted == 1 ? mark == "S" : wanted == 2 ? mark == "E" : true;
}

bool SELECIONA_SEXOdoCLIENTE(int wanted, const QString& sex) {
    return wanted == 0 ? sex == "M" : wanted == 1 ? sex == "F" : true;
}

bool SELECIONA_COBRANCAporCONTRATO(int wanted, const QString& period) {
    return wanted == 1 ? period != "N" : wanted == 2 ? period == "N" : true;
}
