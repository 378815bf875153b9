#include "company/tax_data.h"

#include "company/password_prompt.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/ui/sounds.h"

static Table& installation() {
    return DMARQUIVOS.TBZUNOPINS;
}

// Where each value stands in its packed column.
template <class T>
struct PackedField {
    T TinsFISCAIS::*field;
    int place;
};

static constexpr PackedField<double> rates[] = {
    {&TinsFISCAIS::ALIQPISRET, flagAt(1, 5)},  {&TinsFISCAIS::ALIQFINRET, flagAt(6, 5)},
    {&TinsFISCAIS::ALIQCSORET, flagAt(11, 5)}, {&TinsFISCAIS::ALIQIRJRET, flagAt(16, 5)},
    {&TinsFISCAIS::PERCINSRET, flagAt(32, 5)}, {&TinsFISCAIS::ALIQISSRET, flagAt(37, 5)}};
static constexpr PackedField<int> percentages[] = {{&TinsFISCAIS::PERCIRFATURAMENTO, flagAt(21, 2)},
                                                   {&TinsFISCAIS::PERCIRSERVICO, flagAt(23, 2)},
                                                   {&TinsFISCAIS::PERCIRADICIONAL, flagAt(25, 2)}};
static constexpr PackedField<int> dueDays[] = {
    {&TinsFISCAIS::DIAVCTPIS, flagAt(1, 2)},  {&TinsFISCAIS::DIAVCTFIN, flagAt(3, 2)},
    {&TinsFISCAIS::DIAVCTCSO, flagAt(5, 2)},  {&TinsFISCAIS::DIAVCTIRJ, flagAt(7, 2)},
    {&TinsFISCAIS::DIAVCTIPI, flagAt(9, 2)},  {&TinsFISCAIS::DIAVCTICM, flagAt(11, 2)},
    {&TinsFISCAIS::DIAVCTISS, flagAt(13, 2)}, {&TinsFISCAIS::DIAVCTSIM, flagAt(15, 2)},
    {&TinsFISCAIS::DIAVCTPCC, flagAt(17, 2)}};
static constexpr PackedField<QString> revenueCodes[] = {
    {&TinsFISCAIS::RECPISINS, flagAt(1, 4)},    {&TinsFISCAIS::RECFININS, flagAt(5, 4)},
    {&TinsFISCAIS::RECCSOINS, flagAt(9, 4)},    {&TinsFISCAIS::RECIRJINS, flagAt(13, 4)},
    {&TinsFISCAIS::RECIPIINS, flagAt(17, 4)},   {&TinsFISCAIS::RECGAREICMS, flagAt(21, 4)},
    {&TinsFISCAIS::RECSIMINS, flagAt(25, 4)},   {&TinsFISCAIS::RECISSINS, flagAt(29, 12)},
    {&TinsFISCAIS::RECINSSPRIV, flagAt(41, 4)}, {&TinsFISCAIS::RECPISFINCSOINS, flagAt(45, 4)},
    {&TinsFISCAIS::RECINSSPUBL, flagAt(49, 4)}, {&TinsFISCAIS::RECGAREST, flagAt(53, 6)},
    {&TinsFISCAIS::RECGAREDIFAL, flagAt(59, 6)}};
static constexpr int limitDARF = flagAt(1, 6), limitDARFcopy = flagAt(7, 6), limitGPS = flagAt(13, 6),
                     limitPCC = flagAt(19, 7), tolerance = flagAt(26, 4);

// Amounts stand in these columns with a decimal point.
static double withPoint(const QString& packed, int place) {
    return TznOBRVCL::STR_FLOAT_SWAP_PONTO(flagOf(packed, place));
}
static QString withPoint(const QString& packed, int place, int width, double value) {
    return withFlag(packed, place, TznOBRVCL::FLOATtoSTR_ESPACOS(value, width, 2).replace(',', '.'));
}

bool TinsFISCAIS::LE_DADOSFISCAIS() {
    REGISTRA("LE_DADOSFISCAIS");
    Table& record = installation();
    if (record.folder().trimmed().isEmpty()) return false;
    const OpenTables opened(record);
    if (!opened) return false;

    const QString packedRates = record.text("PERCIMPO"), days = record.text("DIAVENIMP"),
                  codes = record.text("CODRECIMP"), limits = record.text("LIMRETIMP");
    for (const auto& [field, place] : rates) this->*field = withPoint(packedRates, place);
    for (const auto& [field, place] : percentages) this->*field = flagOf(packedRates, place).toInt();
    if (PERCIRFATURAMENTO == 0) {
        PERCIRFATURAMENTO = 8;
        PERCIRSERVICO = 32;
    }
    for (const auto& [field, place] : dueDays) this->*field = flagOf(days, place).toInt();
    for (const auto& [field, place] : revenueCodes) this->*field = flagOf(codes, place);
    LIMIDARF = withPoint(limits, limitDARF);
    if (LIMIDARF == 0) LIMIDARF = withPoint(limits, limitDARFcopy);
    LIMRETINS = withPoint(limits, limitGPS);
    LIMRETPCC = withPoint(limits, limitPCC);
    LIMCLIQCZ = TznOBRVCL::STR_FLOAT_GERAL(flagOf(limits, tolerance));
    ISDARFCOMTOTAL = ABREFLAG(flg21DARFCOMTOTAL) == "S";
    ISGPSCOMTOTAL = ABREFLAG(flg27GPSCOMTOTAL) != "N";
    return true;
}

bool TinsFISCAIS::INS_GRADADOSFISCAIS() const {
    REGISTRA("INS_GRADADOSFISCAIS");
    Table& record = installation();
    if (!LOCK_REG(record)) return false;
    QString packedRates = SPACE(41), days, codes = record.text("CODRECIMP"),
            limits = record.text("LIMRETIMP");
    for (const auto& [field, place] : rates) packedRates = withPoint(packedRates, place, 5, this->*field);
    for (const auto& [field, place] : percentages)
        packedRates = withFlag(packedRates, place, TznOBRVCL::INTtoSTR_ESPACOS(this->*field, 2));
    for (const auto& [field, place] : dueDays)
        days = withFlag(days, place, TznOBRVCL::INTtoSTR_ZEROS(this->*field, 2));
    for (const auto& [field, place] : revenueCodes) codes = withFlag(codes, place, this->*field);
    limits = withPoint(limits, limitDARF, 6, LIMIDARF);
    limits = withPoint(limits, limitDARFcopy, 6, LIMIDARF);
    limits = withPoint(limits, limitGPS, 6, LIMRETINS);
    limits = withPoint(limits, limitPCC, 7, LIMRETPCC);
    record.set("PERCIMPO", packedRates);
    record.set("DIAVENIMP", days);
    record.set("CODRECIMP", codes);
    record.set("LIMRETIMP", limits);
    const bool written = GRAVAFLAG(flg21DARFCOMTOTAL, ISDARFCOMTOTAL ? "S" : "N") &&
                         GRAVAFLAG(flg27GPSCOMTOTAL, ISGPSCOMTOTAL ? "S" : "N");
    record.post();
    return written;
}

bool TinsFISCAIS::GRAVA_DADOSFISCAIS(TflgZUNOPINS value) const {
    REGISTRA("GRAVA_DADOSFISCAIS");
    Q_ASSERT(value == flgLIMRETIMP_LIMCLIQCZ);
    Table& record = installation();
    if (!LOCK_REG(record)) return false;
    record.set("LIMRETIMP",
               withFlag(record.text("LIMRETIMP"), tolerance, TznOBRVCL::FLOATtoSTR_ESPACOS(LIMCLIQCZ, 4, 2)));
    record.post();
    return true;
}

bool TinsFISCAIS::VALIDA_DADOS_FISCAISdoSISTEMA() const {
    REGISTRA("VALIDA_DADOS_FISCAISdoSISTEMA");
    const bool paysICMS = znGERAL.TIPOEMPICM != "N";
    QString message;
    if (DMARQUIVOS.TBEMPREINS.text("TEMSUBTRI") == "S" && RECGAREST.isEmpty()) {
        message =
            "CÓDIGO DA RECEITA PARA RECOLHIMENTO DA GARE-ST NÃO FOI INFORMADO. OBRIGATÓRIO PARA EMPRESA SUBSTITUTA TRIBUTÁRIA.";
    } else if (paysICMS && RECGAREICMS.isEmpty()) {
        message =
            "CÓDIGO DA RECEITA PARA RECOLHIMENTO DA GARE-ICMS NÃO FOI INFORMADO. OBRIGATÓRIO PARA EMPRESA CONTRIBUINTE DE ICMS.";
    } else if (paysICMS && RECGAREDIFAL.isEmpty()) {
        message =
            "CÓDIGO DA RECEITA PARA RECOLHIMENTO DA GARE-DIFAL NÃO FOI INFORMADO. OBRIGATÓRIO PARA EMPRESA CONTRIBUINTE DE ICMS.";
    }
    if (!message.isEmpty()) {
        message +=
            "\r\nAntes de utilizar esta opção, acesse: \"Vários\", \"Dados Fiscais do Sistema\" para corrigir o erro aqui apresentado.";
    }
    return APRESENTA_KMENS(message, "Dados Fiscais do Sistema");
}

void PREPARA_VARIAVEIS_PUBLICASdoSISTEMA() {
    REGISTRA("PREPARA_VARIAVEIS_PUBLICASdoSISTEMA");
    const auto flag = [](TflgFLAGINS which) { return ABREFLAG(which); };
    znGERAL.KCOLESQENC = qMax(1, TznOBRVCL::STR_INT(flag(flg05a06COLESQENC)));
    const QString completion = flag(flg19COMPLHIS);
    znGERAL.KSIMBOLOdeCOMPLEMENTACAO = completion.isEmpty() ? "%" : completion;
    znGERAL.KISIMPRIMEcomACENTO = flag(flg28IMPCOMACE) == "S";
    znGERAL.KISPAGZEBRADA = flag(flg29PAGZEBRADA) != "N";
    znGERAL.KISCOMREMALINA = flag(flg30COMREMALINA) == "S";
    znGERAL.KISPESQUISACEP = flag(flg31PESQUISACEP) != "N";
    znGERAL.KLOC_PASTA = flag(flg32LOC_PASTA).toInt();
    areSoundsWanted = znGERAL.KISQUERSOM = installation().text("SOMINS") == "S";
    znGERAL.KISIMPRIMECOMPRIMIDO = installation().text("OPCAOIMP") == "S";
}

// Code, number, number in orders, final-consumer indicator of the NF-e, code of customers, code of the
// installation, text. The last row is for all other codes and numbers.
static constexpr CodeForms destinations[] = {{u"S", u"0", u"0", u"1", u"S", u"S", u"Consumidor Final"},
                                             {u"N", u"1", u"1", u"0", u"N", u"N", u"Revenda"},
                                             {u"I", u"2", u"1", u"0", u"D", u"I", u"Define por Cliente"},
                                             {u"D", u"2", u"1", u"0", u"D", u"I", u"Define no Pedido"},
                                             {u"N", u"2", u"1", u"0", u"D", u"I", u"Código Inválido"}};
static constexpr CodeWay destinationWays[] = {{0, 2}, {0, 1}, {0, 3}, {2, 0}, {1, 4}, {1, 5}, {0, 6}};
const CodeDecoder<TdestmerTRADUZ> INS_TRDESTMERxxx({destinations, 0b110}, destinationWays);

static constexpr QStringView none;
static constexpr CodeForms regimes[] = {{u"1", none, u"1 - Simples Nacional"},
                                        {u"3", none, u"3 - Regime Normal"},
                                        {none, none, u"Não Disponível"}};
static constexpr CodeWay regimeWays[] = {{}, {}, {0, 2}};
const CodeDecoder<TtrgerTRADUZ> INS_TRREGITRIxxx(regimes, regimeWays);

static constexpr CodeForms partyUpdates[] = {{u"N", u"0", u"Não atualiza"},
                                             {u"I", u"1", u"Somente Inclusão"},
                                             {u"S", u"2", u"Atualiza SEM confirmação"},
                                             {u"C", u"3", u"Atualiza COM confirmação"}};
static constexpr CodeWay partyUpdateWays[] = {{0, 1}, {1, 0}, {0, 2}};
const CodeDecoder<TtratucfTRADUZ> INS_TRATUCLIFOR(partyUpdates, partyUpdateWays);

bool TatuCLIFOR::ATUCLIFOR_VALIDACAO_INICIAL(const QString& mode) {
    REGISTRA("ATUCLIFOR_VALIDACAO_INICIAL");
    KATUCLIFOR_AJUSTADO = mode;
    if (mode != "C") return true;
    if (SIM_NAO("   O sistema está configurado para solicitar uma confirmação\r\n"
                "de atualização dos Clientes/Fornecedores. Caso seja confirmada,\r\n"
                "TODOS os Clientes e Fornecedores serão atualizados conforme\r\n"
                "o conteúdo do arquivo. Em caso afirmativo será solicitada sua senha.\r\n"
                "Confirma a Atualização dos Clientes e Fornecedores ?",
                "Atualiza Clientes e Fornecedores ?")) {
        if (!SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO)) return false;
        KATUCLIFOR_AJUSTADO = "S";
        return true;
    }
    if (!SIM_NAO("   Continua com a leitura do arquivo, porém desprezando as\r\n"
                 "atualizações dos Clientes/Fornecedores ?",
                 "Despreza Atualização de Clientes e Fornecedores ?")) {
        return false;
    }
    KATUCLIFOR_AJUSTADO = "N";
    return true;
}

bool TatuCLIFOR::ATUCLIFOR_VERIFICAseATUALIZA(bool isNew) const {
    return KATUCLIFOR_AJUSTADO == "S" || (KATUCLIFOR_AJUSTADO == "I" && isNew);
}
