#include "fiscal_books/accounting/entries/origins.h"

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

using namespace TznOBRVCL;

const std::array<TKTBEVENTOS, KTOTALdeVALORES_CONTABEIS> KTBEVENTOS{{
    {"OPERA", "a) Valor Total da Nota"},
    {"IPIOP", "b) IPI da Operação"},
    {"ICMOP", "c) ICMS da Operação"},
    {"ICMST", "d) ICMS - Sub. Tributária"},
    {"PISNC", "e) PIS da Operação"},
    {"FINNC", "f) COFINS da Operação"},
    {"IRFRT", "g) IRRF retido"},
    {"INSRT", "h) INSS retido"},
    {"ISSRT", "i) ISS retido"},
    {"PISRT", "j) PIS retido (1)"},
    {"FINRT", "k) COFINS retido (1)"},
    {"CSORT", "l) CSLL retido (1)"},
    {"MULJU", "m) Valor de Multa"},
    {"ABATI", "n) Abatimento"},
    {"TOTMT", "o) Total Produtos"},
    {"TOTSR", "p) Total Serviços"},
    {"LIQUI", "q) Valor Líquido da Nota"},
    {"ICMBC", "r) Base de cálculo do ICMS"},
    {"RT135", "s) PIS+COF+CSLL juntos (1)"},
    {"JUROC", "t) Valor de Juros"},
    {"OUTEN", "u) Outros encargos"},
    {"ISSOP", "v) ISS da Operação"},
}};

TvalorCONTABIL ITC_TRTBEVENTOS(const QString& codeOrName) {
    const auto found = std::ranges::find_if(KTBEVENTOS, [&](const TKTBEVENTOS& kind) {
        return codeOrName == kind.INF_CODLACTODET || codeOrName == kind.INF_NOMEIMP;
    });
    return found == KTBEVENTOS.end() ? valOPERA : TvalorCONTABIL(found - KTBEVENTOS.begin());
}

// In the order of TlanORIGEM.
static const EntryOrigin kOrigins[] = {
    {"14", "G", "Laçto Ativo", {DMARQUIVOS.TBARQINS, "LOTEGERA", "LINHAGERA"}},
    {"49", "D", "Estoque", {DMCONTAS.TBCONTAINS, "LOTEON", "LINHAON"}},
    {"12", "H", "Faturamento", {DMARQUIVOS.TBZUNOPINS, "LOTECTB7", "LINHACTB7"}},
    {"32", "C", "Doct.Fiscal", {DMARQUIVOS.TBZUNOPINS, "LOTECTB7", "LINHACTB7"}},
    {"32", "T", "C.T.e.", {DMARQUIVOS.TBZUNOPINS, "LOTECTB7", "LINHACTB7"}},
    {"09", "F", "Competência", {DMCONTAS.TBCONTAINS, "LOTEGERA", "LINHAGERA"}},
    {"09", "E", "Baixa", {DMCONTAS.TBCONTAINS, "LOTEGERA", "LINHAGERA"}},
    {"10", "P", "Exercício", {DMCTGERAL.TBCONTBINS, "LOTEON", "LINHAON"}},
    {"10", "J", "Externo", {DMCTGERAL.TBCONTBINS, "LOTEON", "LINHAON"}},
};

const EntryOrigin& originOf(TlanORIGEM origin) {
    return kOrigins[int(origin)];
}

QString ITC_TRFUNCORIGEM(TlanORIGEM origin) {
    return originOf(origin).text;
}

bool isOfAnotherOrigin(const QString& letter, TlanORIGEM origin) {
    return letter != originOf(origin).letter &&
           std::ranges::any_of(kOrigins, [&](const EntryOrigin& other) { return letter == other.letter; });
}

QString ITC_TRORIGEMLAN(const QString& letter) {
    static const QHash<QString, QString> texts{{"B", "LIVROS - Geração de Lançamentos do Fiscal"},
                                               {"C", "LIVROS - Documento Fiscal"},
                                               {"T", "LIVROS - Conhecimento de Transporte"},
                                               {"D", "ESTOQUE - Digitação da Movimentação do Estoque"},
                                               {"E", "CONTAS - Baixa de Compromissos"},
                                               {"F", "CONTAS - Digitação de Compromissos"},
                                               {"G", "ATIVO - Geração de Lançamentos Contábeis"},
                                               {"H", "FATURA - Emissão de Notas Fiscais"},
                                               {"J", "CONTABIL - Leitura de Arquivo Externo"},
                                               {"L", "CONTABIL - Leitura de Arquivo Retorno"},
                                               {"M", "CONTABIL - Digitação de Documentos"},
                                               {"N", "CONTABIL - Digitação de Lançamentos em Lote"},
                                               {"O", "CONTABIL - Encerramento de Mês"},
                                               {"P", "CONTABIL - Encerramento de Exercício"},
                                               {"Q", "CONTABIL - Abertura de Exercício"},
                                               {"R", "CONTABIL - Conversão Monetária"},
                                               {"A", "CONTABIL - Consolidacao de Empresas"},
                                               {"", "Não informado   "}};
    return texts.value(letter.trimmed(), "Código Inválido");
}

QString ITC_IDENTIFICA_TIPLANCON(const QString& debit, const QString& credit) {
    if (ISSTREMPTY(debit)) return ISSTREMPTY(credit) ? "N" : "C";
    return ISSTREMPTY(credit) ? "D" : "2";
}

// Keys

QString CHAVEdoLACTO(int batch, int line) {
    return INTtoSTR_ESPACOS(batch, 4) + INTtoSTR_ESPACOS(line, 3);
}

QString CHAVEdoPEDIDO(int number) {
    return INTtoSTR_ESPACOS(number, KTAMANHOdoNUMEROPED) +
           SIS_LEFTF(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, 2);
}

QString CHAVEdoCOMPROMISSO(TlanORIGEM origin, const QString& type, const QString& party,
                           const QString& reference) {
    return SIS_LEFTF(type, 1) + SIS_LEFTF(party, 10) + SIS_LEFTF(reference, 15) +
           (origin == lanCOMPROMISSO_BAIXA ? "B" : "C");
}

QString CHAVEdoDOCUMENTO_FISCAL(const QString& number, const QString& classification,
                                const QString& company) {
    return SIS_LEFTF(number, 15) + SIS_LEFTF(classification, 5) + SIS_LEFTF(company, 2);
}

QString ITC_GERACHAVEdaORIGEM(TlanORIGEM origin, const Cursor& document) {
    switch (origin) {
        case lanFATURAMENTO:
            return CHAVEdoPEDIDO(document.integer("NUMEROPED"));
        case lanLIVROS_DOC_FISCAL:
            return CHAVEdoDOCUMENTO_FISCAL(document.text("NUMNOTADOC"), document.text("DATACLAS"),
                                           document.text("CODEMPDOC"));
        case lanLIVROS_CTE_FISCAL:
            return INTtoSTR_ZEROS(document.integer("NUMNOTACTE"), 8) + DTOC(document.date("DATCONTCTE")) +
                   INTtoSTR_ZEROS(document.integer("NUMSEQCTE"), 2) +
                   SIS_LEFTF(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, 2) +
                   SIS_LEFTF(document.text("CODFISCTE"), 5);
        case lanCOMPROMISSO_COMPETENCIA:
        case lanCOMPROMISSO_BAIXA:
            return CHAVEdoCOMPROMISSO(origin, document.text("TIPOCOMCOM"), document.text("CLIFORCOM"),
                                      document.text("REFECOM"));
        default:
            return {};
    }
}
