#include "parties/suppliers.h"

#include "framework/codes/bank_codes.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

using TznOBRVCL::ISSTREMPTY;

static Table& suppliers = DMCONTAS.TBCONTAFOR;

// The record

void TmanCONTAFOR::PREPVAR(TfmINCALT mode) {
    PartyRecord::PREPVAR(mode);
    if (isNew(mode)) ORIGEMFOR = "M";
    if (mode != fmINCLUSAO) ISAGRPAGFOR = ABREFLAG(flg08AGRPAGFOR) != "N";
}

// Records that other programs make know less than the user does.
static bool isFromOutside(const QString& origin) {
    return origin == "S" || origin == "A";
}

bool TmanCONTAFOR::checkFirst(TfmINCALT mode) {
    if (!PartyRecord::checkFirst(mode)) return false;
    if (isNew(mode) && isFromOutside(ORIGEMFOR)) return true;
    if (ISEMIBORCHE || ISEMIBORPAG) {
        if (ISSTREMPTY(campBANPAGFOR)) return refuse(campBANPAGFOR, "CÓDIGO DO BANCO NÃO FOI INFORMADO.");
        if (ISSTREMPTY(campAGEPAGFOR)) return refuse(campAGEPAGFOR, "CÓDIGO DA AGÊNCIA NÃO FOI INFORMADO.");
        if (ISSTREMPTY(campCCCPAGFOR))
            return refuse(campCCCPAGFOR, "CÓDIGO DA CONTA CORRENTE NÃO FOI INFORMADO.");
    }
    if (!TznADM::CONSISTE_CODIGOdoBANCO(campBANPAGFOR, tpinfOPCIONAL)) return refuse(campBANPAGFOR);
    if (!campCCCPAGFOR.trimmed().isEmpty() && !campCCCPAGFOR.contains('-'))
        return refuse(campCCCPAGFOR,
                      "CONTA CORRENTE DO FORNECEDOR SEM O DÍGITO DE CONTROLE. INFORMAR NO FORMATO: CONTA-D");
    return true;
}

bool TmanCONTAFOR::check(TfmINCALT mode) {
    if (isNew(mode) && isFromOutside(ORIGEMFOR)) KISMUNICIPIOOBRIGATORIO = false;
    if (!PartyRecord::check(mode)) return false;
    if (ISNOMCONFAV && END_NOMEdoCONTATO.isEmpty())
        return refuse(
            END_NOMEdoCONTATO,
            "SOLICITADO PARA UTILIZAR NOME DO CONTATO COMO FAVORECIDO PORÉM O NOME NÃO FOI INFORMADO.");
    return checkField(INSCSUF) && checkField(CRC) && checkDocumentIsNew();
}

// About the current supplier

QString IDENTIFICA_NOMEdeFANTASIAdoFORNECEDOR() {
    const QString name = suppliers.text("NOMEFANFOR");
    return name.isEmpty() ? suppliers.text("RAZSOCFOR") : name;
}

QString PREPARA_NOME_FAVORECIDO(const QString& code) {
    if (!ISSTREMPTY(code) && !CONTAFOR.seek({code})) return code + " - FORNECEDOR INEXISTENTE...";
    const QString contact = suppliers.text("NOMECONFOR");
    return ABREFLAG(flg04NOMCONFAV) == "S" && !contact.isEmpty() ? contact : suppliers.text("RAZSOCFOR");
}

bool VERIFICAseLIBERADOparaPAGAMENTO(TmsgOPCAO option) {
    REGISTRA("VERIFICAseLIBERADOparaPAGAMENTO");
    const bool asks = option == msgCOM_MENSAGEM;
    const auto refuse = [&](const QString& reason, const QString& shown) {
        if (asks) APRESENTA_KMENS(shown);
        KMENS_GERAL = reason;
        return false;
    };
    const QString inactive = "FORNECEDOR ESTÁ INATIVO NO CADASTRO DE FORNECEDORES.";
    const QString blocked = "FORNECEDOR ESTÁ BLOQUEADO PARA PAGAMENTO.\r\n";
    const QString blockedSilently = "FORNECEDOR ESTÁ BLOQUEADO PARA PAGAMENTOS.";
    if (suppliers.text("SITUATIFOR") == "N")
        return refuse(inactive, inactive + "\r\nNÃO PODERÁ SER LIBERADO PARA PAGAMENTOS.");
    const QString block = ABREFLAG(flg13BLOQPAGFOR);
    if (block == "B") return refuse(blockedSilently, blocked + "NÃO PODERÁ SER LIBERADO.");
    if (block != "S" || !asks ||
        SIM_NAO(blocked + "PODERÁ SER LIBERADO NESTE INSTANTE, SE CONFIRMADO.",
                "Libera Fornecedor para Pagamento ?"))
        return true;
    KMENS_GERAL = blockedSilently;
    return false;
}

bool CONTAFOR_ATUALIZA_DADOS_COMPRAS(const QString& code, const QString& kind, int number,
                                     ToperaFUNCAO operation) {
    if (!ISSTREMPTY(code) && !CONTAFOR.seek({code})) return true;
    if (!LOCK_REG(suppliers)) return false;
    const QString what = kind == "C" ? "PDCFOR" : "CTCFOR";
    const int count = suppliers.integer("QTD" + what);
    if (operation == operaSOMA) {
        suppliers.set("ULT" + what, number);
        suppliers.set("DAT" + what, znGERAL.DATADIA);
    }
    suppliers.set("QTD" + what, operation == operaSOMA ? count + 1 : qMax(0, count - 1));
    suppliers.post();
    return true;
}
