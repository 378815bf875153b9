#include "products/fiscal/cfop.h"

#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "parties/places/states_register.h"

namespace {

Table& codes = DMLIVROS.TBLIVROFIS;

constexpr CodeForms kStockMoves[] = {
    {u"M", u"0", u"Sim"},
    {u"N", u"1", u"Não"},
    {u"I", u"2", u"por pedido"},
    {u"M", u"0", u"Inválido"},
};
// Text, number in the state's monthly statement.
constexpr CodeForms kOperations[] = {
    {u"C", u"0", u"Compra       ", u"4"}, {u"V", u"1", u"Venda        ", u"4"},
    {u"T", u"2", u"Transferência", u"2"}, {u"D", u"3", u"Devolução    ", u"3"},
    {u"O", u"4", u"Outras       ", u"4"}, {u"N", u"0", u"Compra/Venda ", u"1"},
    {u"C", u"0", u"Inválido     ", u"4"},
};

bool isKnown(const QString& cfop) {
    return !TznOBRVCL::ISSTREMPTY(cfop) && LIVROFIS.seek({cfop});
}

// The three digits behind the point.
QString ending(const QString& cfop) {
    return cfop.mid(2, 3);
}
bool endsIn(const QString& cfop, const QStringList& endings) {
    return endings.contains(ending(cfop));
}

QString place(const QString& cfop) {
    return TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoORIGEMouDESTINO, cfop);
}
QString direction(const QString& cfop) {
    return TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop);
}

QString columnOf(const QString& cfop, const char* column) {
    return isKnown(cfop) ? codes.text(column) : QString();
}

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> LIVROFIS_TRMOVESTFIS{kStockMoves, {{0, 1}, {1, 0}, {0, 2}}};
constinit const CodeDecoder<TtropfisTRADUZ> LIVROxxx_TROPERAFIS{{kOperations, 0b1010},
                                                                {{0, 1}, {1, 0}, {0, 2}, {0, 3}}};

bool LIVROFIS_DBSEEK(const QString& documentCfop, const QString& itemCfop, TmsgOPCAO option,
                     TtpinfOBRIG mandatory) {
    return LIVROFIS.DBSEEK(itemCfop.isEmpty() ? documentCfop : itemCfop, option, mandatory);
}

// Kinds of operations

bool IDENTIFICAseCFOPdeDEVOLUCAO(const QString& cfop) {
    return isKnown(cfop) && codes.text("OPERAFIS") == "D";
}

bool IDENTIFICAseCFOPdeEXPORTACAO(const QString& cfop) {
    return isKnown(cfop) && cfop.startsWith('7');
}

bool IDENTIFICAseCFOPdeIMPORTACAO(const QString& cfop, const QString& exceptions) {
    return isKnown(cfop) && cfop.startsWith('3') && !exceptions.contains(cfop.left(5));
}

bool IDENTIFICAseCFOPdeCOMBUSTIVEIS(const QString& cfop) {
    return isKnown(cfop) && ending(cfop) >= "651" && ending(cfop) <= "667";
}

bool IDENTIFICAseCALCULA_SUBSTITUICAO(const QString& cfop) {
    return isKnown(cfop) && endsIn(cfop, {"401", "402", "403"});
}

bool IDENTIFICAseCONSIDERAparaDIPI(const QString& cfop) {
    return isKnown(cfop) && ABREFLAG(flg03CONDIPFIS) == "S";
}

QString IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE(const QString& cfop) {
    return isKnown(cfop) && endsIn(cfop, {"107", "108", "258", "307", "357"}) ? "N" : "";
}

bool IDENTIFICAseCFOPdeINDUSTRIALIZACAO(const QString& cfop) {
    return endsIn(
        cfop, {"101", "103", "105", "107", "109", "111", "113", "116", "118", "122", "124", "401", "402"});
}

bool IDENTIFICAseCFOPdeCUPOM_FISCAL(const QString& cfop) {
    return endsIn(cfop, {"929"});
}

bool IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(const QString& cfop) {
    return cfop.startsWith('7') && endsIn(cfop, {"501"});
}

bool IDENTIFICAseCFOPdeBONIFICACAO(const QString& cfop) {
    return endsIn(cfop, {"910", "911"});
}

bool IDENTIFICAseCFOPdePERDA(const QString& cfop) {
    return endsIn(cfop, {"927"});
}

bool IDENTIFICAseCFOPdeKIT(const QString& cfop) {
    return endsIn(cfop, {"926"});
}

bool IDENTIFICAseCFOPcomRETORNO(const QString& cfop) {
    const QString code = ending(cfop);
    return (code >= "901" && code <= "909") || (code >= "912" && code <= "916") ||
           endsIn(cfop, {"554", "555", "920", "921", "924", "925", "934"});
}

bool IDENTIFICAseCFOPdeENTRADAdeTERCEIROS(const QString& cfop) {
    return direction(cfop) == "E" && endsIn(cfop, {"555", "901", "905", "912", "915", "920", "924", "934"});
}

bool IDENTIFICAseCFOPdeRETORNOaTERCEIROS(const QString& cfop) {
    return direction(cfop) == "S" &&
           endsIn(cfop, {"555", "902", "903", "906", "907", "909", "913", "916", "921", "925"});
}

bool IDENTIFICAseCFOPdeCONSIGNACAO(const QString& cfop) {
    return endsIn(cfop, {"114", "917", "918"});
}

bool IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(const QString& cfop) {
    return endsIn(cfop, {"917"});
}

bool IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"111", "112", "113", "114"});
}

bool IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"103", "104"});
}

bool IDENTIFICAseCFOPdeVENDAsemREMESSA(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"105", "106", "118", "119", "120", "122", "123", "922"});
}

bool IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(const QString& cfop) {
    return endsIn(cfop, {"922"});
}

bool IDENTIFICAseCFOPdeENTREGA_PELO_FORNECEDOR(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"105", "106", "120"});
}

bool isDeliveredForOthers(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"923"});
}

bool isWorkOnMaterialOfOthers(const QString& cfop) {
    return direction(cfop) == "S" && endsIn(cfop, {"124", "125"});
}

bool fixesPriceOf(const QString& cfop, const QString& delivery) {
    return direction(cfop) == "E" && endsIn(cfop, {"132", "135"}) &&
           delivery.startsWith(cfop.left(2) + "131");
}

bool IDENTIFICAseCFOPdeREMESSAdeCOMODATO(const QString& cfop) {
    return (cfop.startsWith('5') || cfop.startsWith('6')) && endsIn(cfop, {"908"});
}

bool IDENTIFICAseCFOPdeRETORNOdeCOMODATO(const QString& cfop) {
    return (cfop.startsWith('1') || cfop.startsWith('2')) && endsIn(cfop, {"909"});
}

bool IDENTIFICAseCFOPdeVOLTAdeEMBALAGEM(const QString& cfop) {
    return direction(cfop) == "E" && endsIn(cfop, {"921"});
}

bool IDENTIFICAseCFOPdeSERVICO(const QString& cfop) {
    return endsIn(cfop, {"933"});
}

QString IDENTIFICA_TIPO_RECEITA(const QString& cfop) {
    if (endsIn(cfop, {"101"})) return "2";
    return endsIn(cfop, {"102"}) ? "1" : "3";
}

bool isUsualSale(const QString& cfop) {
    const auto record = cursorByKey(codes);
    return record->seek(cfop) && record->text("OPERAFIS") == "V" && record->text("MATBASFFIS") == "+" &&
           ABREFLAG(*record, flg11MOVESTFIS) != "N";
}

bool isDeliveredLater(const QString& cfop) {
    const auto record = cursorByKey(codes);
    return record->seek(cfop) && record->text("OPERAFIS") == "V" && record->text("MATBASFFIS") != "+";
}

bool isComingBack(const QString& cfop) {
    const QString operation = RECUPERA_TIPO_OPERACAO(cfop);
    return operation == "D" || (operation == "O" && direction(cfop) == "E");
}

bool takesSaleBack(const QString& cfop) {
    return RECUPERA_BASEdeFATURAMENTOdoPRODUTO(cfop) == "-";
}

bool isFree(const QString& cfop) {
    return RECUPERA_BASEdeFATURAMENTOdoPRODUTO(cfop) != "+";
}

// Columns

QString RECUPERA_TIPO_OPERACAO(const QString& cfop) {
    return isKnown(cfop) ? codes.text("OPERAFIS") : "X";
}

QString RECUPERA_BASEdeFATURAMENTOdoPRODUTO(const QString& cfop) {
    return columnOf(cfop, "MATBASFFIS");
}

QString RECUPERA_NATUREZA_OPERACAO(const QString& cfop) {
    return columnOf(cfop, "NATUREFIS");
}

QString RECUPERA_EVENTO_CONTABILdoCFOP(const QString& cfop) {
    return columnOf(cfop, "CODEVEFIS");
}

QString RECUPERA_DEPOSITOdeCONTRA_PARTIDA(const QString& cfop) {
    return columnOf(cfop, "DEPCPARFIS");
}

QString RECUPERA_CSOdoSN(const QString& cfop) {
    if (!znGERAL.isInSimples()) return {};
    return cfop.isEmpty() ? codes.text("CSOSNFIS") : columnOf(cfop, "CSOSNFIS");
}

// Other forms of a code

QString CONVERTE_CFOP4ou5toCFOP5ou4(const QString& cfop) {
    if (TznOBRVCL::ISSTREMPTY(cfop)) return {};
    const QString code = cfop.trimmed();
    if (code.size() < 4) return code;
    return code.size() == 4 ? code.left(1) + "." + code.mid(1) : code.left(1) + ending(code);
}

QString INVERTE_SAIDAtoENTRADA(const QString& cfop) {
    const QString stored = columnOf(cfop, "CODENTFIS");
    if (!TznOBRVCL::ISSTREMPTY(stored)) return stored;
    const qsizetype exit = QString("567").indexOf(cfop.left(1));
    return cfop.isEmpty() || exit < 0 ? cfop : QString("123").mid(exit, 1) + cfop.mid(1);
}

bool ATUALIZA_CONTRAPARTIDAdoCFOP(const QString& cfop, const QString& entryCfop) {
    return !isKnown(cfop) || codes.text("CODENTFIS") == entryCfop ||
           writeColumn(codes, "CODENTFIS", entryCfop);
}

// Checks

static QString refusalOfState(const QString& cfop, const QString& state) {
    const bool isAbroad = place(cfop) == "E", isInState = place(cfop) == "D";
    if (TznOBRVCL::ISSTREMPTY(state))
        return QString("ESTADO DO DOCUMENTO NÃO FOI INFORMADO.") +
               (isAbroad ? " PARA O EXTERIOR ESTADO DEVERÁ SER \"EX\"." : "");
    if (state == "EX") return {};
    if (isAbroad) return "ESTADO INFORMADO PARA CÓDIGO FISCAL DO EXTERIOR - CFOP: " + cfop;
    if (!LIVROEST.seek({state})) return "ESTADO DO DOCUMENTO INEXISTENTE NA TABELA DE ESTADOS: " + state;
    const bool isOwnState = state == DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    if (isOwnState == isInState) return {};
    return QString(
               "DOCUMENTO FISCAL PARA %1 ESTADO DA EMPRESA. CÓDIGO FISCAL INCOMPATÍVEL COM O INFORMADO - CFOP: ")
               .arg(isOwnState ? "O MESMO" : "FORA DO") +
           cfop;
}

bool VALIDA_CFOPxESTADO(const QString& cfop, const QString& state) {
    KMENS_GERAL = refusalOfState(cfop, state);
    return KMENS_GERAL.isEmpty();
}

// Stock movements

// Of entries that are neither purchase nor transfer nor return.
static QString originOfOtherEntry(const QString& cfop) {
    if (IDENTIFICAseCFOPdeCONSIGNACAO(cfop)) return "57";
    if (IDENTIFICAseCFOPdeBONIFICACAO(cfop)) return "58";
    return endsIn(cfop, {"908"}) ? "42" : "59";  // lent goods, whichever side the code is of
}

QString IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(const QString& cfop, TopcorimovOPCAO option) {
    if (!isKnown(cfop)) return {};
    const QString operation = codes.text("OPERAFIS");
    const bool isExit = direction(cfop) == "S";
    if (isExit && option == opcorimovDOPROPRIO_CFOP) {
        if (operation == "V") return "60";
        if (operation == "T") return "66";
        return operation == "D" ? "64" : "69";
    }
    if (operation == (isExit ? "V" : "C")) return "50";
    if (operation == "T") return "55";
    return operation == "D" ? "54" : originOfOtherEntry(cfop);
}
