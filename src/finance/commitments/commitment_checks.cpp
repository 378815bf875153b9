// What a commitment that a user has typed must be like. Each check returns its objection, and may rely on the
// look-ups of those before it.
#include "company/tax_data.h"
#include "finance/code_registers.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/objections.h"
#include "finance/commitments/payment_bar_codes.h"
#include "finance/commitments/tax_payments.h"
#include "finance/registers/quotations.h"
#include "fiscal_books/accounting/registers/events.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "parties/customers.h"
#include "parties/suppliers.h"

namespace {

bool areFilled(const Table& table, std::initializer_list<const char*> columns) {
    return std::ranges::none_of(columns, [&](const char* column) { return table.isEmpty(column); });
}

// The accounting log knows a title by party and reference alone, and companies with titles of their own may have one log:
// the entries of one would take the place of the other's.
QString objectionOfCommonLog(const TmanCONTACOM& c) {
    if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return {};
    const auto foldersOfOthers = hooks.foldersOfSharers(DMCTGERAL.TBCONTBLOG);
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        const QStringList all = ARQUIVOSdaTABELA(place->table, foldersOfOthers(place->table.fileName()));
        for (const QString& path : all.mid(ARQUIVOSdaTABELA(place->table).size())) {
            Table titles(path);
            if (!ABRE_COM_INDICE(titles, OpenMode::Shared, msgSEM_MENSAGEM)) return KMENS_GERAL;
            if (titles.seek(c.CLIFORCOM, c.REFECOM) && titles.text("TIPOCOMCOM") == c.TIPOCOMCOM)
                return "REFERÊNCIA JÁ UTILIZADA POR OUTRA EMPRESA COM A MESMA CONTABILIDADE. INFORME OUTRA.\r\nArquivo: " +
                       path;
        }
    }
    return {};
}

QString INT_CONSISTE_CLIENTEeFORNECEDOReREFERENCIA(const TmanCONTACOM& c, TfmINCALT mode) {
    if (!c.isReceivable() && TznOBRVCL::ISSTRSPACE(c.CLIFORCOM))
        return "CÓDIGO DO FORNECEDOR NÃO FOI INFORMADO.";
    if (!CLIFOR_DBSEEK(c.TIPOCOMCOM, c.CLIFORCOM, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (TznOBRVCL::ISSTRSPACE(c.REFECOM)) return "REFERÊNCIA DO COMPROMISSO NÃO FOI INFORMADA.";
    if (mode != fmINCLUSAO) return {};

    const QVariantList key{c.CLIFORCOM, c.REFECOM};
    if (CONTACOM.seek(key)) {
        // A new generation takes the place of its open predecessor.
        if (c.ORIGEMCOM != u"G") return "COMPROMISSO JÁ EXISTENTE NO CADASTRO DE COMPROMISSOS.";
        if (CONTACOM.table.text("SITUACOM") != u"A") {
            return "COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS.\r\n"
                   "NÃO PODERÁ SER SUBSTITUIDO POR UMA NOVA GERAÇÃO.";
        }
    }
    for (const Register* place : {&CONTAHCO, &CONTASUS})
        if (place->seek(key)) return place->alreadyExists.arg(c.CLIFORCOM + "/" + c.REFECOM);
    return objectionOfCommonLog(c);
}

// Its reais follow from its amounts in the currency, by the quotation of its date, or else of the due date.
QString completeInReais(TmanCONTACOM& c, TmsgOPCAO option) {
    if (TznOBRVCL::ISSTRSPACE(c.CODMOECOM)) {
        c.JURTITMO = c.campVALABAMO = c.campVALLIQMO = c.campVALTITMO = 0;
        return {};
    }
    if (!CONTAMOE.DBSEEK(c.CODMOECOM, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (c.DATACOT.isEmpty()) {
        c.DATACOT =
            option == msgCOM_MENSAGEM ? INFORMA_DATAdaCOTACAO(c.campVECTOCOM) : DATAdaCOTACAO(c.campVECTOCOM);
    }
    if (c.DATACOT.isEmpty()) return "DATA DA COTAÇÃO NÃO FOI INFORMADA.";
    if (!TznADM::ACHA_COTACAO(c.CODMOECOM, c.DATACOT, option))
        return "COTAÇÃO INEXISTENTE NA TABELA DE COTAÇÕES.\r\nMoeda: " + c.CODMOECOM +
               "\r\nData: " + c.DATACOT;
    c.TIPOCOTCOM = DMCONTAS.TBCONTACOT.text("TIPOCOT");
    c.CALCULA_MOEDAtoREAIS(TznADM::znVALORdaCOTACAO);
    return {};
}

QString INT_CONSISTE_BLOCO_GERAL(const TmanCONTACOM& c) {
    if (!CONTATCO_DBSEEK(c.CODTCOCOM, msgSEM_MENSAGEM, tpinfDEPENDE) ||
        !CONTACCC.DBSEEK(c.CODCCCCOM, msgSEM_MENSAGEM, tpinfOPCIONAL))
        return KMENS_GERAL;
    return firstOf({
        {c.campVECTOCOM.isNull(), "DATA DO VENCIMENTO NÃO FOI INFORMADA."},
        {c.campPRELIQCOM.isNull(), "DATA PREVISTA DE LIQUIDAÇÃO NÃO FOI INFORMADA."},
        {c.DATCONTCOM.isNull() && znGERAL.KISDATCONTOBRIGATORIO,
         "DATA DA EMISSÃO DO DOCUMENTO (CONTÁBIL) NÃO FOI INFORMADA."},
        {c.campVALTITCZ == 0, "VALOR DO COMPROMISSO NÃO FOI INFORMADO."},
        {c.campVALTITCZ < qAbs(c.campVALABACZ), "VALOR DO ABATIMENTO MAIOR QUE VALOR DO COMPROMISSO."},
        {c.DATCONTCOM > c.campVECTOCOM, "DATA DA EMISSÃO DO DOCUMENTO MAIOR QUE A DATA DO VENCIMENTO."},
        {c.KTBHISTdoCOMPROMISSO.value(0).trimmed().isEmpty(), "HISTÓRICO DO COMPROMISSO NÃO FOI INFORMADO."},
    });
}

QString objectionToEvents(const TmanCONTACOM& c) {
    if (!CONTBTEC.DBSEEK(c.CODEVECOM, msgSEM_MENSAGEM, tpinfOPCIONAL)) return "COMPETÊNCIA - " + KMENS_GERAL;
    if (!CONTBTEC.DBSEEK(c.CODEVEBAI, msgSEM_MENSAGEM, tpinfOPCIONAL)) return "BAIXA - " + KMENS_GERAL;
    return {};
}

// The title is the document less what is withheld from it.
double netOfDocument(const TmanCONTACOM& c) {
    return FLOAT_ROUND(c.campVALCONTCOM - (c.ISFRETISSCOM ? c.VRETISSCOM : 0) -
                           (c.ISFRETINSCOM ? c.VRETINSCOM : 0) - (c.ISFRETIRFCOM ? c.VRETIRFCOM : 0) -
                           c.campVRETPISCOM - c.campVRETFINCOM - c.campVRETCSOCOM,
                       4);
}

QString doubtAboutFiscalData(const TmanCONTACOM& c, double tolerance) {
    const auto amount = [](double value) { return moneyInColumn(value); };
    const double net = FLOAT_ROUND(netOfDocument(c) - c.DESRETCOM, 4),
                 difference = FLOAT_ROUND(c.campVALTITCZ - net, 4);
    if (qAbs(difference) > tolerance) {
        return "VALOR TOTAL DA NOTA FISCAL - RETENÇÕES ESTÁ DIFERENTE DO VALOR DO COMPROMISSO.\r\n"
               "Valor Total da nota: " +
               amount(c.campVALCONTCOM) + "\r\nValor do compromisso: " + amount(c.campVALTITCZ) +
               "\r\nTotal da Nota - Retenções: " + amount(net) + "\r\nDiferença: " + amount(difference) +
               "\r\nLimite Inferior aceitável: " + amount(net - tolerance) +
               "\r\nLimite Superior aceitável: " + amount(net + tolerance);
    }
    const double base = CONTAATL_APURA_BASE_CALCULO_PISFINCSOdoCONTAS(c);
    if (base <= 0 || c.campVALBASCSOC != 0) return {};
    return "COMPROMISSOS DO MÊS JÁ ATINGIRAM O LIMITE PARA RETENÇÃO\r\nDE PIS/COFINS/CSLL E NÃO FOI INFORMADA A BASE DE CÁLCULO.\r\nBase de Cálculo apurada: " +
           amount(base);
}

QString CONTACOM_FISCAL_MANUT_KMENS(const TmanCONTACOM& c, double tolerance) {
    if (c.campVALCONTCOM == 0) return {};
    if (netOfDocument(c) != FLOAT_ROUND(c.campVALCONTCOM, 4) && c.DATCONTCOM.isNull())
        return "FORAM INFORMADOS DADOS FISCAIS E O COMPROMISSO NÃO POSSUI DATA DA EMISSÃO.";
    const QString doubt = doubtAboutFiscalData(c, tolerance);
    if (doubt.isEmpty() || SIM_NAO(doubt, "CONSIDERA DOCUMENTO COMO DE EXCEÇÃO ?")) return {};
    return "VERIFICAR INCONSISTÊNCIA ENTRE O VALOR DO COMPROMISSO E OS DADOS FISCAIS.";
}

QString INT_CONSISTE_TABELAdeLANCAMENTOparaPAGAMENTOS(TmanCONTACOM& c) {
    if (TznOBRVCL::ISSTRSPACE(c.CODTCOCOM)) return {};
    const bool isInFile = VALIDA_CODIGO_UTILIZADO_PARA(c.CODTCOCOM, "A");
    const QString payment = CONTATCO.table.text("TPPGARQTCO");
    const bool hasSlip = !TznOBRVCL::ISSTREMPTY(c.CODBARBOL), isSlip = payment == u"S";
    const bool needsAccount = isInFile && (payment == u"C" || payment == u"D");
    return firstOf({
        {true, isInFile && isSlip && hasSlip ? INT_CONSISTE_CODIGOdeBARRASdosBOLETOS(c) : QString()},
        {isInFile && payment == u"N",
         "O TIPO DE PAGAMENTO AINDA NÃO FOI DEFINIDO PARA UTILIZAÇÃO - CÓDIGO DO LANÇAMENTO: " + c.CODTCOCOM},
        {isInFile && isSlip && !hasSlip,
         "CÓDIGO DE BARRAS DO BOLETO NÃO FOI INFORMADO PARA PAGAMENTO NO ARQUIVO REMESSA."},
        {hasSlip && !isSlip,
         "CÓDIGO DE BARRAS DO BOLETO FOI INFORMADO PARA PAGAMENTO QUE NÃO SERÁ ENVIADO NO ARQUIVO REMESSA PARA O BANCO."},
        {needsAccount && !areFilled(CONTAFOR.table, {"BANPAGFOR", "AGEPAGFOR", "CCCPAGFOR"}),
         "FORNECEDOR SEM OS DADOS DA CONTA CORRENTE NECESSÁRIOS PARA O PAGAMENTO."},
        {payment == u"B" && (c.CODTRIBCOM.isEmpty() || c.CODTRIBCOM == u"NN"),
         "NÃO FOI IDENTIFICADO O TRIBUTO A SER PAGO PARA TIPO DE LANÇAMENTO \"TRIBUTOS E CONCESSIONÁRIAS\"."},
    });
}

QString INT_CONSISTE_TABELAdeLANCAMENTOparaRECEBIMENTOS(const TmanCONTACOM& c) {
    if (TznOBRVCL::ISSTRSPACE(c.CODTCOCOM)) return {};
    const Table& customer = CONTACLI.table;
    const QString use = CONTATCO.table.text("CODOPCTCO"), bank = PESQUISA_CODIGOdoBANCO(c.CODCCCCOM);
    const bool isCollected = use == u"R", isDebited = use == u"D", isByCard = use == u"T";
    const bool hasAccount = !TznOBRVCL::ISSTRSPACE(c.CODCCCCOM);
    return firstOf({
        {isCollected && !hasAccount, "CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR COBRANÇA BANCÁRIA."},
        {isCollected && c.DATCONTCOM.isNull(),
         "DATA DA EMISSÃO DO DOCUMENTO NÃO FOI INFORMADA. OBRIGATÓRIA PARA EMISSÃO DE BOLETO DE COBRANÇA."},
        {isDebited && !hasAccount,
         "CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR DÉBITO AUTOMÁTICO DO CLIENTE."},
        {isDebited && !areFilled(customer, {"BANRECCLI", "AGERECCLI", "CCCRECCLI"}),
         "CLIENTE SEM OS DADOS DA CONTA CORRENTE NECESSÁRIOS PARA O DÉBITO AUTOMÁTICO."},
        {isDebited && customer.text("OPCDEBCLI") != u"A",
         "CLIENTE NÃO TEM AUTORIZAÇÃO PARA UTILIZAR DÉBITO AUTOMÁTICO."},
        {isDebited && customer.text("BANRECCLI") != bank,
         "PARA DÉBITO AUTOMÁTICO DEVERÁ SER INFORMADA UMA CONTA DO MESMO BANCO CADASTRADO PARA O CLIENTE.\r\n"
         "Banco para débito no Cliente: " +
             customer.text("BANRECCLI") + "\r\nBanco da conta do compromisso: " + bank},
        {isByCard && !hasAccount, "CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR CARTÃO DE CRÉDITO."},
        {isByCard && customer.isEmpty("TOKCARCCLI") && ABREFLAG(flg03BXSEMREMTCO) != u"S",
         "CLIENTE NÃO TEM O NÚMERO DE REFERÊNCIA DE AUTORIZAÇÃO PARA UTILIZAR O CARTÃO DE CRÉDITO."},
    });
}

QString objectionToWriteOff(const TmanCONTACOM& c) {
    const QString lacks =
        "INFORMADO QUE FOI BAIXADA NO BANCO A REMESSA DE COBRANÇA PORÉM O COMPROMISSO NAO TEM O ";
    return firstOf({{c.ISBAIXREMCOM && c.NUMARQREM == 0, lacks + "NÚMERO DO ARQUIVO DA REMESSA."},
                    {c.ISBAIXREMCOM && c.NOSNUMCOM == 0, lacks + "NOSSO NÚMERO GERADO PELO SISTEMA."}});
}

// With the tab of the faulty field in front.
QString firstObjection(TmanCONTACOM& c, TfmINCALT mode, TmsgOPCAO option, double tolerance) {
    const std::pair<const char*, std::function<QString()>> checks[] = {
        {"0", [&] { return INT_CONSISTE_CLIENTEeFORNECEDOReREFERENCIA(c, mode); }},
        {"0", [&] { return completeInReais(c, option); }},
        {"0", [&] { return INT_CONSISTE_BLOCO_GERAL(c); }},
        {"0", [&] { return objectionToEvents(c); }},
        {"0", [&] { return CONTACOM_FISCAL_MANUT_KMENS(c, tolerance); }},
        {"0", [&] { return c.omanCONTARFI.VALIDA_CODIGOdeAPROPRIACAO(c.CODTCCCOM, c.campVALLIQCZ); }},
        {"0", [&] { return c.omanCONTARFI.VALIDA_CODIGOdePROJETO(c.CODPRJCOM, c.campVALLIQCZ); }},
        {"0",
         [&] {
             return c.isReceivable() ? INT_CONSISTE_TABELAdeLANCAMENTOparaRECEBIMENTOS(c)
                                     : INT_CONSISTE_TABELAdeLANCAMENTOparaPAGAMENTOS(c);
         }},
        {"1", [&] { return INT_CONSISTE_CAMPOSdosTRIBUTOS(c, PESQUISA_CODIGOdoBANCO(c.CODCCCCOM)); }},
        {"1", [&] { return objectionToWriteOff(c); }},
        {"0", [&] { return VALIDA_DATA_LIMITEdePROCESSAMENTO(c.campPRELIQCOM, c.campVECTOCOM, {}); }},
    };
    for (const auto& [tab, check] : checks)
        if (const QString objection = check(); !objection.isEmpty()) return tab + objection;
    return {};
}

bool wantsToCorrect(const QDate& expected) {
    const QString subject = "0DATA PREVISTA DE LIQUIDAÇÃO É ";
    if (!TznDATAS::VERIFICA_SEehDIA_UTIL(expected) &&
        CONFIRMA_KMENScomFOLDER(subject + TznDATAS::DATAtoDIAdaSEMANA(expected, sdaCOM_CODIGO) +
                                " - CORRIGE ? "))
        return true;
    return expected < znGERAL.DATADIA.addDays(-15) &&
           CONFIRMA_KMENScomFOLDER(subject + "ANTERIOR A DATA DE HOJE( - 15 DIAS ) - CORRIGE ? ");
}

}  // namespace

bool TmanCONTACOM::CONTACOM_MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) {
    REGISTRA("CONTACOM_MANUT_KMENS - " + OBR_TRTfmINCALT(mode));
    KMENS_GERAL.clear();
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS() + CONTAMOE_ARQUIVOS() + CONTBTEC_ARQUIVOS() +
                            Tables{&CONTAPRJ.table, &CONTATCC.table});
    TinsFISCAIS taxes;
    if (!tables || !taxes.LE_DADOSFISCAIS()) return false;

    campVALLIQCZ = FLOAT_ROUND(campVALTITCZ - campVALABACZ, 2);
    if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) CODEVEBAI = CODEVECOM = QString();
    if (!APRESENTA_KMENScomFOLDER(firstObjection(*this, mode, option, taxes.LIMCLIQCZ), {}, option))
        return false;
    KMENS_GERAL.clear();
    return ORIGEMCOM == u"G" || !wantsToCorrect(campPRELIQCOM);
}

bool TmanCONTACOM::COM_CODMOENALINHA(const QString& currency, const QDate& due, TopcCONFIRMA confirmation) {
    campVALORCOT = 0;
    TIPOCOTCOM.clear();
    if (TznOBRVCL::ISSTRSPACE(currency)) return true;
    const OpenTables tables(CONTAMOE_ARQUIVOS());
    if (!tables || !CONTAMOE.DBSEEK(currency, msgCOM_MENSAGEM)) return false;
    if (DATACOT.isEmpty()) DATACOT = DATAdaCOTACAO(due);
    if (confirmation == opcCOM_CONFIRMACAO || DATACOT.isEmpty())
        DATACOT = INFORMA_DATAdaCOTACAO(TznADM::dayOfQuotation(DATACOT));
    if (DATACOT.isEmpty()) return APRESENTA_KMENS("DATA DA COTAÇÃO NÃO FOI INFORMADA.");
    if (!TznADM::ACHA_COTACAO(currency, DATACOT, msgCOM_MENSAGEM)) return false;
    campVALORCOT = TznADM::znVALORdaCOTACAO;
    TIPOCOTCOM = DMCONTAS.TBCONTACOT.text("TIPOCOT");
    return true;
}
