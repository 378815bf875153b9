#include "framework/codes/code_tables.h"

#include "framework/codes/code_list.h"

namespace TznADM {

namespace {

constexpr QStringView column(const State& state, int number) {
    switch (number) {
        case 1:
            return state.code;
        case 2:
            return state.description;
        case 3:
            return state.registrationCode;
        case 4:
            return state.ibgeCode;
        default:
            return state.authoriserCode;
    }
}

constexpr QStringView kNone;

// In all tables below the first column is the code and the second one its number; the last row is for
// whatever is not in the table.
enum { Code, Number, OnlyText };

struct ActiveColumn {
    enum { Text = 2, Heading };
};
constexpr CodeForms kActive[] = {
    {u"N", u"1", u"Inativo", u"Situação: Inativos"},
    {u"I", u"2", u"Independe", u"Situação: Independe"},
    {u"A", u"0", u"Ativo", u"Situação: Ativos"},
};
struct GroupColumn {
    enum { NumberAmongCentres = 2, Order, DigitalBooks, Text, Heading };
};
constexpr CodeForms kAccountGroups[] = {
    {u"A", u"0", u"-1", u"1", u"A", u"Ativo", u"CONTAS DO ATIVO"},
    {u"P", u"1", u"-1", u"1", u"P", u"Passivo", u"CONTAS DO PASSIVO"},
    {u"R", u"2", u"0", u"1", u"A", u"Receitas", u"CONTAS DE RECEITAS"},
    {u"D", u"3", u"1", u"2", u"A", u"Despesas", u"CONTAS DE DESPESAS"},
    {u"L", u"4", u"-1", u"1", u"P", u"Patr. Líquido", u"CONTAS DO PATRIMONIO LÍQUIDO"},
    {u"C", u"5", u"-1", u"1", u"A", u"Compensação", u"CONTAS DE COMPENSAÇÃO"},
    {u"N", u"6", u"-1", u"1", u"A", u"Não Tem", u"NÃO IDENTIFICADA"},
};
// By the first digit of the CFOP.
struct CfopColumn {
    enum { Text = 2, Reach, ReachInNfe, Direction };
};
constexpr CodeForms kCfopGroups[] = {
    {u"1", kNone, u"%1 - ENTRADAS DENTRO DO ESTADO", u"D", u"1", u"E"},
    {u"2", kNone, u"%1 - ENTRADAS DE OUTROS ESTADOS", u"O", u"2", u"E"},
    {u"3", kNone, u"%1 - ENTRADAS DO EXTERIOR", u"E", u"3", u"E"},
    {u"5", kNone, u"%1 - SAÍDAS DENTRO DO ESTADO", u"D", u"1", u"S"},
    {u"6", kNone, u"%1 - SAÍDAS PARA OUTROS ESTADOS", u"O", u"2", u"S"},
    {u"7", kNone, u"%1 - SAÍDAS PARA O EXTERIOR", u"E", u"3", u"S"},
    {kNone, kNone, u"%1 - CÓDIGO INVÁLIDO", u"X", u"X", u"X"},
};
constexpr CodeForms kBaseEntries[] = {
    {u"+", u"1", u"Soma"},
    {u"-", u"2", u"Subtrai"},
    {u"I", u"3", u"Individual"},
    {u"N", u"0", u"Não"},
};
struct SideColumn {
    enum { ShortText = 2, Text, DebitOrCredit };
};
constexpr CodeForms kEntrySides[] = {
    {u"D", u"0", u"Débito", u"%1 - Débito", u"0"},
    {u"C", u"1", u"Crédito", u"%1 - Crédito", u"1"},
    {u"2", u"2", u"Ambos", u"%1 - Partida Dupla", u"1"},
    {kNone, kNone, kNone, u"%1 - Não classificado", u"1"},
};
constexpr CodeForms kOrderContents[] = {{u"S", kNone, u"Serviço"},
                                        {u"M", kNone, u"Produto"},
                                        {u"A", kNone, u"Conjugada"},
                                        {kNone, kNone, u"Inválido"}};
struct SituationColumn {
    enum { IsCancelled = 2, DigitalBooks, Text, ShortText };
};
constexpr CodeForms kDocumentSituations[] = {
    {u"S", u"0", u"N", u"00", u"Documento Emitido", u"Emitido"},
    {u"C", u"1", u"S", u"02", u"Documento Cancelado", u"Cancelado"},
    {u"D", u"2", u"S", u"04", u"Documento Denegado", u"Denegado"},
    {u"I", u"3", u"S", u"05", u"Numeração Inutilizada", u"Inutilizado"},
    {u"N", u"0", u"N", u"00", u"Pedido Não emitido", u"Não emitido"},
    {u"S", u"0", u"N", u"00", u"Não identificada: %1", u"Inválido: %1"},
};
constexpr CodeForms kItemTaxations[] = {
    {u"N", u"1", u"Isento"}, {u"M", u"2", u"Imune"}, {u"S", u"3", u"Suspensa"}, {u"T", u"0", u"Tributado"}};
struct ServiceDocumentColumn {
    enum { Text = 2, ShortText };
};
constexpr CodeForms kServiceDocuments[] = {
    {u"S", u"0", u"Prestação de Serviço", u"Prestação"},
    {u"L", u"1", u"Recibo de Locação", u"Locação"},
    {u"N", u"2", u"Não se aplica", u"-----"},
};
constexpr CodeForms kServiceBooks[] = {
    {u"N", u"0", u"%1 - Não      "},
    {u"1", u"1", u"%1 - Modelo 51"},
    {u"3", u"2", u"%1 - Modelo 53"},
    {u"N", u"0", u"%1 - Inválido "},
};
constexpr CodeForms kIcmsPeriods[] = {
    {u"N", u"0", u"%1 - Não     "},
    {u"M", u"1", u"%1 - Mensal  "},
    {u"D", u"2", u"%1 - Decendial"},
    {u"N", u"0", u"%1 - Inválido"},
};
struct IpiColumn {
    enum { Text = 2, DigitalBooks };
};
constexpr CodeForms kIpiPeriods[] = {
    {u"N", u"0", u"%1 - Não      ", u"0"}, {u"M", u"1", u"%1 - Mensal   ", u"0"},
    {u"D", u"2", u"%1 - Decendial", u"1"}, {u"Q", u"3", u"%1 - Quinzenal", u"0"},
    {u"M", u"1", u"%1 - Inválido ", u"0"},
};
struct SimplesColumn {
    enum { Text = 2, InNfse, Regime };
};
constexpr CodeForms kSimplifiedSizes[] = {
    {u"M", u"1", u"%1 - Micro", u"1", u"1"},
    {u"P", u"2", u"%1 - Pequena", u"1", u"1"},
    {u"N", u"0", u"%1 - Não     ", u"2", u"3"},
    {u"N", u"0", u"%1 - Inválido", u"1", u"1"},
};
struct PresumedColumn {
    enum { Text = 2, DigitalBooks, PeriodsAYear };
};
constexpr CodeForms kPresumedPeriods[] = {
    {u"M", u"0", u"Anual", u"A", u"1"},
    {u"T", u"1", u"Trimestral", u"T", u"4"},
};
struct BurdenColumn {
    enum { Text = 2, OnInvoice };
};
constexpr CodeForms kTaxBurdenSources[] = {
    {u"P", u"1", u"Própria", u"Fonte: Apuração Empresa"},
    {u"I", u"0", u"IBPT", u"Fonte: IBPT"},
};
struct ImportColumn {
    enum { Text = 2, ShortText };
};
constexpr CodeForms kImportDeclarations[] = {
    {u"1", u"1", u"Declaração Simplificada", u"D.S.I."},
    {u"0", u"0", u"Declaração Normal", u"D.I."},
};
constexpr CodeForms kTermWeekdays[] = {
    {u"3", u"1", u"3a. feira"}, {u"4", u"2", u"4a. feira"}, {u"5", u"3", u"5a. feira"},
    {u"6", u"4", u"6a. feira"}, {u"2", u"0", u"2a. feira"},
};
struct AccountColumn {
    enum { Text = 2, InRemittance };
};
constexpr CodeForms kBankAccounts[] = {
    {u"P", u"1", u"C.Poupança", u"2"},
    {u"S", u"2", u"C.Salário", u"1"},
    {u"C", u"0", u"C.Corrente", u"1"},
};
struct DirectionColumn {
    enum { Opposite = 2, Text, Party, PartyHeading, InRedf };
};
constexpr CodeForms kDocumentDirections[] = {
    {u"E", u"0", u"S", u"ENTRADAS", u"F", u"Fornecedor", u"0"},
    {u"S", u"1", u"E", u"SAIDAS", u"C", u"Cliente", u"1"},
    {u"ES", u"2", u"E", u"ENTRADAS e SAIDAS", u"C", u"Cliente/Fornecedor", u"1"},
    {u"ES", u"2", u"E", u"%1 - Código Inválido", u"C", u"Cliente/Fornecedor", u"1"},
};
constexpr CodeForms kOrderTextLines[] = {
    {u"E", kNone, u"OS: Serviço executado"},
    {u"V", kNone, u"OS: Defeito informado"},
    {u"G", kNone, u"OS: Defeito constatado"},
    {u"O", kNone, u"PV: Observação do fisco"},
    {u"I", kNone, u"PV: Observação da empresa"},
    {u"C", kNone, u"PV: Motivo do cancelamento"},
    {u"K", kNone, u"PV: Carta correção"},
    {u"H", kNone, u"PV: Histórico do compromisso"},
    {u"J", kNone, u"PV: Adicionais do produto"},
    {u"M", kNone, u"PV: Descrição do Produto"},
    {u"S", kNone, u"PV: Descrição do Serviço"},
    {u"L", kNone, u"CV: Observação do fisco"},
    {u"D", kNone, u"CV: Observação da empresa"},
    {u"B", kNone, u"CV: Descrição Produto/Serviço"},
    {u"A", kNone, u"CV: Comentário do Status"},
    {u"F", kNone, u"CV: Histórico do compromisso"},
    {kNone, kNone, u"Tipo inválido"},
};
struct SaleColumn {
    enum { InBilling = 2, InBooks };
};
constexpr CodeForms kSalesDocuments[] = {
    {u"S", kNone, u"Pedido Venda - Serviço", u"Documento - Serviço"},
    {u"M", kNone, u"Pedido Venda - Produto", u"Documento - Produto"},
    {u"C", kNone, u"Cotação Venda - Produto", u"Tipo inválido"},
    {u"R", kNone, u"Cotação Venda - Serviço", u"Tipo inválido"},
    {kNone, kNone, u"Tipo inválido", u"Tipo inválido"},
};
struct InssColumn {
    enum { Text = 2 };
};
constexpr CodeForms kInssRegimes[] = {
    {u"1", u"1", u"1 - Exclusivamente com base na Receita Bruta"},
    {u"2", u"2", u"2 - Com base na Receita Bruta e Remunerações Pagas"},
    {u"N", kNone, u"Não se aplica a empresa"},
};
struct RegimeColumn {
    enum { InDacon = 2, Text, TextWithCode };
};
constexpr CodeForms kPisCofinsRegimes[] = {
    {u"1", u"0", u"1", u"Não Cumulativo", u"1 - Não Cumulativo"},
    {u"2", u"1", u"3", u"Cumulativo", u"2 - Cumulativo"},
    {u"3", kNone, u"2", u"Não Cumulativo e Cumulativo", u"3 - Não Cumulativo e Cumulativo"},
};
struct RateColumn {
    enum { InNfe = 2, Text };
};
constexpr CodeForms kRateKinds[] = {
    {u"P", kNone, u"4", u"%  "},
    {u"V", kNone, u"5", u"R$ "},
    {u"N", kNone, u"4", u"Não"},
    {u"V", kNone, u"4", u"---"},
};
struct EnvironmentColumn {
    enum { AtAuthority = 2, AuthoritysText, Text };
};
constexpr CodeForms kEnvironments[] = {
    {u"H", u"1", u"2", u"Ambiente de: Homologação", u"Homologação"},
    {u"P", u"2", u"1", u"Ambiente de: Produção", u"Produção"},
    {u"N", u"0", u"2", u"Ambiente de: Não se aplica", u"Não se aplica"},
};

// Directions of decoders that know code, number and text.
constexpr CodeWay kNumberAndText[] = {{Code, Number}, {Number, Code}, {Code, OnlyText}};
constexpr CodeWay kOnlyText[] = {{}, {}, {Code, OnlyText}};

constexpr CodeDecoder<TtrcodfisTRADUZ> kCfop{kCfopGroups,
                                             {{Code, CfopColumn::Text},
                                              {Code, CfopColumn::Reach},
                                              {Code, CfopColumn::ReachInNfe},
                                              {Code, CfopColumn::Direction}}};

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRSITUATIxxx{
    kActive, {{Code, Number}, {Number, Code}, {Code, ActiveColumn::Text}, {Number, ActiveColumn::Heading}}};
constinit const CodeDecoder<TtrgrupoTRADUZ> ADM_TRGRUPOxxx{{kAccountGroups, 0b110},
                                                           {{Code, Number},
                                                            {Code, GroupColumn::NumberAmongCentres},
                                                            {Code, GroupColumn::Order},
                                                            {Number, Code},
                                                            {GroupColumn::NumberAmongCentres, Code},
                                                            {Code, GroupColumn::DigitalBooks},
                                                            {Code, GroupColumn::Text},
                                                            {Code, GroupColumn::Heading}}};
constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRMATBASFxxx{kBaseEntries, kNumberAndText};
constinit const CodeDecoder<TtrtplrecTRADUZ> ADM_TRTIPOLANxxx{{kEntrySides, 0b10010},
                                                              {{Code, Number},
                                                               {Number, Code},
                                                               {Code, SideColumn::ShortText},
                                                               {Code, SideColumn::Text},
                                                               {Code, SideColumn::DebitOrCredit}}};
constinit const CodeDecoder<TtipconTRADUZ> ADM_TRTIPCCCxxx{
    kBankAccounts,
    {{Code, Number}, {Number, Code}, {Code, AccountColumn::Text}, {Code, AccountColumn::InRemittance}}};
constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRDIASEMTCP{kTermWeekdays, kNumberAndText};
constinit const CodeDecoder<TtipaliqTRADUZ> ADM_TRTIPxxxCPEM{
    kRateKinds, {{Code, RateColumn::InNfe}, {RateColumn::InNfe, Code}, {Code, RateColumn::Text}}};

constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRCONTEUDxxx{kOrderContents, kOnlyText};
constinit const CodeDecoder<TtrsitnfTRADUZ> ADM_TRSITUAxxx{kDocumentSituations,
                                                           {{Code, Number},
                                                            {Number, Code},
                                                            {Code, SituationColumn::IsCancelled},
                                                            {Code, SituationColumn::DigitalBooks},
                                                            {Code, SituationColumn::Text},
                                                            {Code, SituationColumn::ShortText}}};
constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRCODTRIBxxx{kItemTaxations, kNumberAndText};
constinit const CodeDecoder<TtrtiposerTRADUZ> ADM_TRTIPOSERxxx{kServiceDocuments,
                                                               {{Code, Number},
                                                                {Number, Code},
                                                                {Code, ServiceDocumentColumn::Text},
                                                                {Code, ServiceDocumentColumn::ShortText}}};
constinit const CodeDecoder<TtrtpdocTRADUZ> ADM_TRTDOCIMPxxx{
    kImportDeclarations,
    {{Code, Number}, {Number, Code}, {Code, ImportColumn::Text}, {Code, ImportColumn::ShortText}}};
constinit const CodeDecoder<TtrtipntTRADUZ> ADM_TRTIPONFxxx{kDocumentDirections,
                                                            {{Number, Code},
                                                             {Code, DirectionColumn::Opposite},
                                                             {Code, DirectionColumn::Text},
                                                             {Code, DirectionColumn::Party},
                                                             {Code, DirectionColumn::PartyHeading},
                                                             {Code, DirectionColumn::InRedf}}};
constinit const CodeDecoder<TtrtipodocTRADUZ> ADM_TRTIPODOCxxx{
    kSalesDocuments, {{Code, SaleColumn::InBilling}, {Code, SaleColumn::InBooks}}};
constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPHISTOPE{kOrderTextLines, kOnlyText};

constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPOEMPSER{kServiceBooks, kNumberAndText};
constinit const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPOEMPICM{kIcmsPeriods, kNumberAndText};
constinit const CodeDecoder<TsaiipiTRADUZ> ADM_TRTIPOEMPIPI{
    kIpiPeriods, {{Code, Number}, {Number, Code}, {Code, IpiColumn::Text}, {Code, IpiColumn::DigitalBooks}}};
constinit const CodeDecoder<TsimnacTRADUZ> ADM_TRTIPOEMPSIM{kSimplifiedSizes,
                                                            {{Code, Number},
                                                             {Number, Code},
                                                             {Code, SimplesColumn::Text},
                                                             {Code, SimplesColumn::InNfse},
                                                             {Code, SimplesColumn::Regime}}};
constinit const CodeDecoder<TtrperpreTRADUZ> ADM_TRPERPRESUM{{kPresumedPeriods, 0b10010},
                                                             {{Code, Number},
                                                              {Number, Code},
                                                              {Code, PresumedColumn::Text},
                                                              {Code, PresumedColumn::DigitalBooks},
                                                              {Code, PresumedColumn::PeriodsAYear}}};
constinit const CodeDecoder<TtrcargatriTRADUZ> ADM_TRORIGALIxxx{
    kTaxBurdenSources,
    {{Code, Number}, {Number, Code}, {Code, BurdenColumn::Text}, {Code, BurdenColumn::OnInvoice}}};
constinit const CodeDecoder<TtrregapuinssTRADUZ> ADM_TRCOD_INC_TRIB_INSS{
    kInssRegimes, {{Number, Code}, {Code, InssColumn::Text}}};
constinit const CodeDecoder<TtrregapuTRADUZ> ADM_TRCOD_INC_TRIB_PISCOFINS{
    kPisCofinsRegimes,
    {{Number, Code},
     {Number, RegimeColumn::InDacon},
     {Number, RegimeColumn::Text},
     {Code, RegimeColumn::TextWithCode}}};
constinit const CodeDecoder<TtrambzunoTRADUZ> NFe_TRAMBNFeXEMP{
    kEnvironments,
    {{Code, Number},
     {Number, Code},
     {EnvironmentColumn::AtAuthority, EnvironmentColumn::AuthoritysText},
     {Code, EnvironmentColumn::Text},
     {Code, EnvironmentColumn::AtAuthority}}};

bool TBESTADOS_DBSEEK(const QString& initials, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    static constexpr CodeListMessages kMessages{
        u"SIGLA DO ESTADO NÃO FOI INFORMADO.", u"SIGLA DO ESTADO INEXISTENTE NA TABELA DE ESTADOS VÁLIDOS: "};
    return seekCodeList(kStates, initials, option, mandatory, kMessages, vtINDTBESTADOS);
}

QString TRESTADOS(const QString& value, int fromColumn, int toColumn) {
    vtINDTBESTADOS = 0;
    if (value.isEmpty()) return {};
    int row = 0;
    for (const State& state : kStates) {
        ++row;
        if (column(state, fromColumn) != value) continue;
        vtINDTBESTADOS = row;
        return column(state, toColumn).toString();
    }
    return "99";
}

bool ADM_SELECIONA_ATIVOouINATIVO(int wanted, const QString& situation) {
    if (wanted > 1) return true;
    return (situation == u"N") == (wanted == 1);
}

QString ADM_TRCODFISxxx(TtrcodfisTRADUZ direction, const QString& cfop) {
    return kCfop(direction, cfop.left(1)).toString();
}

}  // namespace TznADM
