// The numbers by which Brazil knows companies and persons: CNPJ and CPF (one column, told apart by their
// length), state, SUFRAMA and municipal registration, CNAE. They are kept as bare digits; "ISENTO",
// "ILEGIVEL" and "." stand for a missing CNPJ, CPF or registration.
#pragma once

#include <QString>

#include "framework/state/modules.h"
#include "framework/state/options.h"

enum class TcnpjcpfCONTEUDO { cnpjcpfCPF, cnpjcpfCNPJ, cnpjcpfISENTO, cnpjcpfOUTROS };
using enum TcnpjcpfCONTEUDO;
enum class TinscrestCONTEUDO { inscrestIE, inscrestISENTO, inscrestOUTROS };
using enum TinscrestCONTEUDO;
enum class TcliCONTRIB { ctrFISCAL, ctrCNPJGERAL };
using enum TcliCONTRIB;
enum class TcnpjcpfSAIDAEDICAO { cnpjcpfCOM_PREFIXO, cnpjcpfSEM_PREFIXO };
using enum TcnpjcpfSAIDAEDICAO;
// What fills a fiscal file's field when there is no number.
enum class TcgcFISCALSAIDA { cgcNUMERICO, cgcEMBRANCO };
using enum TcgcFISCALSAIDA;

// Checks leave their reason in KMENS_GERAL, and show it when they are asked to.
namespace TzncnpjieTRATA {

// CNPJ and CPF
bool CGC_VALIDA(const QString& number, TtpinfOBRIG mandatory, TmsgOPCAO option);
TcnpjcpfCONTEUDO CGC_QUAL_CONTEUDO(const QString& number);
// "11.222.333/0001-81" in 18 characters, reduced "112223330001-81" in 15; with prefix "CNPJ: " or "CPF: " in
// front.
QString CGC_EDITA(const QString& number, TsaidaDIMENSAO size = saidaCOMPLETA,
                  TcnpjcpfSAIDAEDICAO prefix = cnpjcpfSEM_PREFIXO);
QString CGC_SEM_EDICAO(const QString& number);  // empty when it is neither CNPJ nor CPF

struct CGC_FISCAL {
    QString numero;                // 14 characters
    QString vtTIPOCGC_PADRAO1dig;  // "1" CPF, "2" CNPJ, "3" other
    QString vtTIPOCGC_PADRAO2dig;  // "01" CPF, "02" CNPJ, "98" exempt or illegible, "99" other
};
CGC_FISCAL CGC_FORMATA_FISCAL(const QString& number, TcgcFISCALSAIDA missing);

struct CGC_CAMPOS {
    QString vtCNPJouCPF_RAIZ;
    QString vtCNPJouCPF_FILIAL;
    QString vtCNPJouCPF_DAC;
    QString vtCNPJouCPF_TIPOporEXTENSO;  // "CNPJ", "CPF", or the text itself
    QString vtCNPJouCPF_TIPO_LITERAL;    // "Pessoa Juridica", "Pessoa Fisica"
    QString vtCNPJouCPF_TIPO_REDUZIDO;   // "J", "F"
};
// `other` becomes the root of what is neither CNPJ nor CPF.
CGC_CAMPOS CGC_EXTRACAOdeCAMPOS(const QString& number, const QString& other);

// State registration. `edited` takes the number in its state's layout, 16 characters wide when it is valid.
bool IE_VALIDA(const QString& registration, const QString& state, TtpinfOBRIG mandatory, TmsgOPCAO option,
               QString* edited = nullptr);
QString IE_EDITA(const QString& registration, const QString& state, TdeftamSAIDA size);
TinscrestCONTEUDO IE_QUAL_CONTEUDO(const QString& registration);
QString IE_FORMATA_FISCAL(const QString& registration);  // letters and digits; empty when exempt

// The recipient of an NF-e as a taxpayer of ICMS.
struct INDICADOR_IE {
    QString indicador;  // "1" taxpayer, "2" exempt, "9" none
    QString vtKindIEDestTEXTOdoINDICADOR;
    QString vtKindIEDestNUMEROdoIEjaFORMATADO;  // as the note carries it
};
INDICADOR_IE IDENTIFICA_INDICADORdaIEdoDESTINATARIO(const QString& state, const QString& registration,
                                                    const QString& taxpayer);
// "S" or "N"; `taxpayer` is the customer's own flag.
QString VERIFICAseCONTRIBUINTEdeICMS(TcliCONTRIB function, const QString& registration,
                                     const QString& taxpayer);

// The others
bool SUFRAMA_VALIDA(const QString& registration, TtpinfOBRIG mandatory, TmsgOPCAO option);
// Municipal registration; only São Paulo's is checked.
bool CCM_VALIDA(const QString& registration, const QString& municipality, TtpinfOBRIG mandatory,
                TmsgOPCAO option);
QString CCM_EDITA(const QString& registration);  // "1.234.567-8"
QString CNAE_EDITA(const QString& code);         // "6201-5/01"

}  // namespace TzncnpjieTRATA
