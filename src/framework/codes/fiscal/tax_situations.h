// Tax situation codes of IPI and PIS/COFINS, and the codes of the base of the PIS/COFINS credit.
#pragma once

#include <QStringView>
#include <array>

#include "framework/state/options.h"

class QLineEdit;

struct IpiSituation {
    QStringView code;
    QStringView description;
    QStringView direction;    // "E" entry, "S" exit
    QStringView bookClass;    // column of the fiscal books
    QStringView counterpart;  // code of the other direction
};

struct PisCofinsSituation {
    QStringView code;
    QStringView description;
    QStringView direction;
    QStringView taxation;
};

struct CreditBase {
    QStringView code;
    QStringView description;
    QStringView cfopEndings;  // last three digits of the CFOPs that it goes with; empty for any
};

inline constexpr std::array<IpiSituation, 14> KTBCSTIPI{{
    {u"00", u"Entrada com recuperação de crédito", u"E", u"Tributado", u"50"},
    {u"01", u"Entrada tributada com Alíquota zero", u"E", u"Outras", u"51"},
    {u"02", u"Entrada Isenta", u"E", u"Isento", u"52"},
    {u"03", u"Entrada Não Tributada", u"E", u"Outras", u"53"},
    {u"04", u"Entrada Imune", u"E", u"Imune", u"54"},
    {u"05", u"Entrada Com Suspensão", u"E", u"Com Suspensão", u"55"},
    {u"49", u"Outras Entradas", u"E", u"Tributado", u"99"},
    {u"50", u"Saída Tributada", u"S", u"Tributado", u"00"},
    {u"51", u"Saída Tributada com Alíquota zero", u"S", u"Outras", u"01"},
    {u"52", u"Saída Isenta", u"S", u"Isento", u"02"},
    {u"53", u"Saída Não Tributada", u"S", u"Outras", u"03"},
    {u"54", u"Saída Imune", u"S", u"Imune", u"04"},
    {u"55", u"Saída Com Suspensão", u"S", u"Com Suspensão", u"05"},
    {u"99", u"Outras Saídas", u"S", u"Tributado", u"49"},
}};

inline constexpr std::array<PisCofinsSituation, 34> KTBCSTPISCOFINS{{
    {u"01", u"Operação Tributável com Aliq. Básica", u"S", u"Tributado"},
    {u"02", u"Operação Tributável com Aliq. Diferenciada", u"S", u"Tributado"},
    {u"03", u"Operação Tributável com Aliq. por Uni.Medida Produto", u"S", u"Tributado"},
    {u"04", u"Operação Tributável monofásica - Revenda a Alíquota zero", u"S", u"Isento"},
    {u"05", u"Operação Tributável por S.T.", u"S", u"Depende(*)"},
    {u"06", u"Operação Tributável a Alíquota Zero", u"S", u"Isento"},
    {u"07", u"Operação Isenta da Contribuição", u"S", u"Isento"},
    {u"08", u"Operação Sem Incidência da Contribuição", u"S", u"Isento"},
    {u"09", u"Operação Com Suspensão da Contribuição", u"S", u"Isento"},
    {u"15", u"Operação de Saída (sem uso)", u"S", u"Isento"},
    {u"49", u"Outras Operações de Saída", u"S", u"Tributado"},
    {u"50", u"Ope.Com Crédito - Vinculada excl.Receita Trib.Mercado Interno", u"E", u"Tributado"},
    {u"51", u"Ope.Com Crédito - Vinculada excl.Receita Não Trib.Mercado Interno", u"E", u"Tributado"},
    {u"52", u"Ope.Com Crédito - Vinculada excl.Receita de Exportação", u"E", u"Tributado"},
    {u"53", u"Ope.Com Crédito - Vinculada Receita Trib.e Não Trib.Mercado Interno", u"E", u"Tributado"},
    {u"54", u"Ope.Com Crédito - Vinculada Receitas Trib.Mercado Interno e Exportação", u"E", u"Tributado"},
    {u"55", u"Ope.Com Crédito - Vinculada Receitas Não Trib.Mercado Interno e Exportação", u"E",
     u"Tributado"},
    {u"56", u"Ope.Com Crédito - Vinculada Receitas Trib. e Não Trib.Mercado Interno e Exportação", u"E",
     u"Tributado"},
    {u"60", u"Créd.Presumido - Ope.Aquis. Vinculada excl.Receita Trib.Mercado Interno", u"E", u"Tributado"},
    {u"61", u"Créd.Presumido - Ope.Aquis. Vinculada excl.Receita Não Trib.Mercado Interno", u"E",
     u"Tributado"},
    {u"62", u"Créd.Presumido - Ope.Aquis. Vinculada excl.Receita de Exportação", u"E", u"Tributado"},
    {u"63", u"Créd.Presumido - Ope.Aquis. Vinculada Receitas Trib. e Não Trib.Mercado Interno", u"E",
     u"Tributado"},
    {u"64", u"Créd.Presumido - Ope.Aquis. Vinculada Receitas Trib.Mercado Interno e Exportação", u"E",
     u"Tributado"},
    {u"65", u"Créd.Presumido - Ope.Aquis. Vinculada Receitas Não Trib.Mercado Interno e Exportação", u"E",
     u"Tributado"},
    {u"66", u"Créd.Presumido - Ope.Aquis. Vinculada Receitas Trib. e Não Trib.Mercado Interno e Exportação",
     u"E", u"Tributado"},
    {u"67", u"Créd.Presumido - Outras Operações", u"E", u"Tributado"},
    {u"70", u"Operação Aquisição Sem direito a Crédito", u"E", u"Isento"},
    {u"71", u"Operação Aquisição Com Isenção", u"E", u"Isento"},
    {u"72", u"Operação Aquisição Com Suspensão", u"E", u"Isento"},
    {u"73", u"Operação Aquisição com Alíquota Zero", u"E", u"Isento"},
    {u"74", u"Operação Aquisição Sem Incidência da Contribuição", u"E", u"Isento"},
    {u"75", u"Operação Aquisição por S.T.", u"E", u"Tributado"},
    {u"98", u"Outras Operações de Entrada", u"E", u"Tributado"},
    {u"99", u"Outras Operações", u"E", u"Tributado"},
}};

inline constexpr std::array<CreditBase, 18> KTBBCPISCOFINS{{
    {u"01", u"Aquisição de bens para revenda", u"102,113,117,118,121,251,403,652"},
    {u"02", u"Aquisição de bens utilizados como insumo", u"101,111,116,120,122,126,128,401,407,556,651,653"},
    {u"03", u"Aquisição de serviços utilizados como insumo", u"124,125,933"},
    {u"04", u"Energia elétrica e térmica", u""},
    {u"05", u"Aluguéis de prédios", u""},
    {u"06", u"Aluguéis de máquinas e equipamentos", u""},
    {u"07", u"Armazenagem de mercadoria e frete de venda", u""},
    {u"08", u"Contraprestações de arrendamento mercantil", u""},
    {u"09", u"Máquinas, etc... crédito sobre encargos de depreciação", u""},
    {u"10", u"Máquinas, etc... crédito com base no valor de aquisição", u""},
    {u"11", u"Amortização e depreciação de edificações e benfeitorias", u""},
    {u"12", u"Devolução de vendas sujeitas a incidência Não cumulativa",
     u"201,202,203,204,410,411,660,661,662"},
    {u"13", u"Outras operações com direito a crédito", u"922"},
    {u"14", u"Atividade de transporte de cargas - subcontratação", u""},
    {u"15", u"Atividade imobiliária - Custo incorrido", u""},
    {u"16", u"Atividade imobiliária - Custo orçado de unidade não concluída", u""},
    {u"17", u"Atividade de prestação de serviço de limpeza, conservação, etc...", u""},
    {u"18", u"Estoque de abertura de bens", u""},
}};

// The look-ups leave their row (from 1) in the index field. Checks of compatibility only fill KMENS_GERAL;
// their callers show it.
class TmanCST_IPI {
  public:
    int KINDCSTIPI = 0;

    [[nodiscard]] bool CST_IPI_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);
    // "Entrada Isenta - Isento"
    QString CST_IPI_PESQNOME(const QString& code, TsdaGERAL output) const;
    // Columns: 1 code, 2 description, 3 direction, 4 class, 5 counterpart.
    QString CST_IPI_TRADUZ_CODIGO(const QString& code, int column) const;
    // Exempt, immune or suspended: such a situation needs its legal framing.
    bool isRelief(const QString& code) const;
    bool CST_IPI_VALIDA_ENTRADAouSAIDA(const QString& cfop, const QString& code);
    void CST_IPI_SELECIONA(QLineEdit& field) const;
    // The kind of relief that a legal framework code stands for.
    QString CODENQ_IPI_PESQNOME(const QString& code, TsdaGERAL output) const;
};

// Whether a document states no value at all of PIS or COFINS.
bool hasNoContribution(const QString& situation);

// Of goods that are imported, or made mostly of imported parts. Between the states they have an ICMS of their own.
bool isImportedOrigin(const QString& origin);
inline constexpr double kInterstateRateOfImports = 4, kHighestInterstateRate = 12;

class TmanCST_PISCOFINS {
  public:
    int KINDCSTPISCOFINS = 0;
    int KINDBCPISCOFINS = 0;

    [[nodiscard]] bool CST_PIS_COFINS_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);
    QString CST_PIS_COFINS_PESQNOME(const QString& code, TsdaGERAL output) const;
    void CST_PC_SELECIONA(QLineEdit& field) const;
    // `direction` is "E" or "S".
    bool CST_PC_VALIDA_ENTRADAouSAIDA(const QString& direction, const QString& code);
    // "Tributado" or "Isento"; rate -1 when it is not known, which leaves code "05" undecided.
    QString CST_PC_TIPOdaTRIBUTACAO(const QString& code, double rate) const;
    // "P" percentage, "V" value for each unit, "N" none.
    QString CST_PC_TIPOdeALIQUOTA(const QString& code, const QString& defaultKind) const;

    [[nodiscard]] bool BC_PC_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);
    QString BC_PC_PESQNOME(const QString& code, TsdaGERAL output) const;
    void BC_PC_SELECIONA(QLineEdit& field) const;
    bool BC_PC_VALIDA_CODIGOdeCREDITO(const QString& code, const QString& cfop);
};
