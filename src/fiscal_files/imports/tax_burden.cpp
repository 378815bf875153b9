// The table of the average tax burden that the IBPT publishes for each state.
#include <QMap>
#include <QRegularExpression>
#include <array>
#include <map>

#include "billing_tables/services/municipal_services.h"
#include "fiscal_files/imports/imports.h"
#include "fiscal_files/text_files/file_reader.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/codes/fiscal/federal_services.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "products/fiscal/ncm.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

const QStringList kExplanation = {"   Esta função, irá ler um Arquivo externo contendo as alíquotas",
                                  "referentes a carga tributária média por produto e serviço calculada",
                                  "e divulgada pelo IBPT - Instituto Brasileiro de Planejamento",
                                  "Tributário.",
                                  "   Esse arquivo tem previsão de divulgação semestral e estará",
                                  "disponível em nosso site com leitura automática, diretamente do",
                                  "site, quando acionada essa função.",
                                  "   A atualização dos produtos ocorrerá através do N.C.M. da Tabela",
                                  "de Classificação fiscal;",
                                  "   A atualização dos serviços será feita na Tabela de serviços",
                                  "municipais através do NBS ou do LC 116, podendo ser utilizado",
                                  "qualquer um deles.",
                                  "   Caso a alíquota existente no sistema tenha sido alimentada por",
                                  "apuração da própria empresa então não será utilizada a informada",
                                  "pelo arquivo que será lido em seguida. Prevalece a da empresa.",
                                  "   Os registros lidos que apresentarem alguma irregularidade não",
                                  "serão utilizados para a atualização. Para maior controle da leitura",
                                  "serão listadas as irregularidades encontradas."};

// The file

enum BurdenField {
    CodeField = 1,
    ExceptionField,
    ListField,
    FirstRateField = 5,
    KeyField = 11,
    VersionField
};
const QString kNcmList = "0", kNbsList = "1", kFederalList = "2";

// In the order of the file; "CLF" or "SMU" ends the names.
constexpr std::array kRateColumns = {"ALIFEDN", "ALIFEDI", "ALIESTN", "ALIMUNN"};

struct BurdenLine {
    QString list, code;
    int exception = 0;
    std::array<double, kRateColumns.size()> rates = {};
    QString key = {}, version = {};
};

QString storedCode(const QString& list, const QString& published) {
    if (list == kNcmList) return CODNCM_FISCALtoZUNO(published);
    if (list == kNbsList) return CODNBS_FISCALtoZUNO(published);
    return list == kFederalList ? TmanCODSERFED().CODSERFED_FISCALtoZUNO(published) : published;
}

// Nothing for a line that is cut off, or has a rate that the tables can't hold.
std::optional<BurdenLine> burdenOf(const QString& line, const DelimitedFields& fields) {
    static const QRegularExpression percent(R"(^(\d{1,2}([.,]\d{1,2})?)?$)");
    if (line.count(fields.delimiter) < VersionField - 1) return {};
    const auto field = [&](int number) { return fields.EXTRACAOdoCAMPO(line, number).trimmed(); };
    BurdenLine burden{.list = field(ListField),
                      .code = storedCode(field(ListField), field(CodeField)),
                      .exception = field(ExceptionField).toInt(),
                      .key = field(KeyField),
                      .version = field(VersionField)};
    for (size_t i = 0; i < burden.rates.size(); ++i) {
        const QString rate = field(FirstRateField + int(i));
        if (!percent.match(rate).hasMatch()) return {};
        burden.rates[i] = TznOBRVCL::STR_FLOAT_SWAP_PONTO(rate);
    }
    return burden.code.isEmpty() ? std::nullopt : std::optional(burden);
}

bool isKnownHeader(const QString& line, const DelimitedFields& fields) {
    return fields.EXTRACAOdoCAMPO(line, CodeField) == "codigo" &&
           fields.EXTRACAOdoCAMPO(line, FirstRateField) == "nacionalfederal" &&
           fields.EXTRACAOdoCAMPO(line, FirstRateField + 1) == "importadosfederal";
}

QString addressOfFile() {
    QString site = LEITURA_PARAMETRO("SITE", "ENDERECO");
    if (site.endsWith('/')) site.chop(1);
    return site + "/web/forminfo/" + znGERAL.KNOMEdoARQUIVO_IBPT + "_" +
           DMARQUIVOS.TBEMPREINS.text("ESTADOINS") + ".txt";
}

// The run

struct BurdenCounts {
    int read = 0, updated = 0, withoutCode = 0, ownRate = 0, inactive = 0, notPublished = 0;
};

class TcartribLEEXTERNO {
  public:
    bool AEX_MESMOLEITURACARGATRIBUTARIA();

  private:
    bool CRIACAO_ARQUIVO_AUXILIAR(const TmanZUNOPLAY& file);
    const BurdenLine* published(const QString& list, const QString& code, int exception) const;
    void walk(Table& table, const QString& title, QString (TcartribLEEXTERNO::*update)(Table&));
    QString updateClassification(Table& classification);
    QString updateService(Table& service);
    void IMPRIME_CLASSIFICACOES_DUPLICADAS();
    void IMPRIME_TOTAISdoPROCESSAMENTO(const QString& file);
    void list(const QString& text) { oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ, text); }

    TznPRINT oPRINT;
    std::map<std::tuple<QString, QString, int>, BurdenLine> m_published;
    QMap<QString, QStringList> m_classificationsOfNcm;
    int KTOTIBPTCOMERROS = 0;
    BurdenCounts m_classifications, m_services;
};

bool TcartribLEEXTERNO::CRIACAO_ARQUIVO_AUXILIAR(const TmanZUNOPLAY& file) {
    REGISTRA("CRIACAO_ARQUIVO_AUXILIAR");
    const QStringList& lines = file.oSTRDADOS;
    const DelimitedFields fields = file.delimitedBy(';');
    if (!isKnownHeader(lines.first(), fields)) {
        list(
            "ARQUIVO DE ALÍQUOTAS NÃO ESTÁ COM A VERSÃO ATUALIZADA. ENTRE EM CONTATO COM A ZUNO PARA VERIFICAR.");
        return false;
    }
    TznBARRA bar;
    bar.INICIALIZA(int(lines.size()), "Aguarde. Convertendo o Arquivo externo...");
    for (int i = 1; i < lines.size(); ++i) {
        bar.SO_CONTA();
        const auto burden = burdenOf(lines[i], fields);
        if (burden &&
            m_published.try_emplace({burden->list, burden->code, burden->exception}, *burden).second)
            continue;
        ++KTOTIBPTCOMERROS;
        list(
            burden
                ? "CÓDIGO DE NCM/NBS JÁ INFORMADO ANTERIORMENTE NO ARQUIVO: " + burden->code.left(20)
                : QString("REGISTRO INCOMPLETO OU COM ALÍQUOTA INVÁLIDA NA LINHA %1 DO ARQUIVO.").arg(i + 1));
    }
    return true;
}

const BurdenLine* TcartribLEEXTERNO::published(const QString& list, const QString& code,
                                               int exception) const {
    const auto found = m_published.find({list, code, exception});
    return found == m_published.end() ? nullptr : &found->second;
}

bool writeBurden(Table& table, const QString& ending, const BurdenLine& burden) {
    if (!LOCK_REG(table)) return false;
    for (size_t i = 0; i < kRateColumns.size(); ++i) table.set(kRateColumns[i] + ending, burden.rates[i]);
    table.set("CHVIBPT" + ending, burden.key);
    table.set("VERIBPT" + ending, burden.version);
    table.post();
    return true;
}

const QString kRecordInUse = "REGISTRO EM USO POR OUTRA ESTAÇÃO. NÃO ATUALIZADO.";

// This one and the next return the line for the report.
QString TcartribLEEXTERNO::updateClassification(Table& classification) {
    const QString code = classification.text("CODIGOCLF"), ncm = classification.text("CODNCMCLF");
    const int exception = classification.integer("CODEXCECLF");
    const QString which = code + " - NCM: " + ncm + " - Exceção: " + INTtoSTR_ZEROS(exception, 3);
    const auto skipped = [&](int& count, const QString& reason) {
        ++count;
        return reason + " - Clas.: " + which;
    };
    BurdenCounts& counts = m_classifications;
    ++counts.read;
    const bool hasNcm = !TznOBRVCL::ISSTREMPTY(ncm);
    m_classificationsOfNcm[hasNcm ? ncm : "n.d."] << code;
    if (!hasNcm) return skipped(counts.withoutCode, "CLASSIFICAÇÃO FISCAL SEM O CÓDIGO NCM.");
    if (ABREFLAG(flgORIGALICLF) == "P")
        return skipped(counts.ownRate, "CÓDIGO N.C.M. COM ALÍQUOTA PRÓPRIA. NÃO ATUALIZADO.");
    const BurdenLine* burden = published(kNcmList, ncm, exception);
    if (!burden) return skipped(counts.notPublished, "CÓDIGO N.C.M. SEM ALÍQUOTA IBPT.");
    if (!writeBurden(classification, "CLF", *burden)) return kRecordInUse + " - Clas.: " + which;
    ++counts.updated;
    return "- Classificação atualizada: " + which;
}

QString TcartribLEEXTERNO::updateService(Table& service) {
    const QString nbs = service.text("CODNBSSMU"), federal = service.text("CODSERFED");
    const int exception = service.integer("CODEXCESMU");
    const QString which =
        service.text("CODSERSMU") + " - NBS: " + nbs + " - Exceção: " + INTtoSTR_ZEROS(exception, 3);
    const auto skipped = [&](int& count, const QString& reason) {
        ++count;
        return reason + " - Serv.: " + which;
    };
    BurdenCounts& counts = m_services;
    ++counts.read;
    if (TznOBRVCL::ISSTREMPTY(nbs + federal))
        return skipped(counts.withoutCode, "SERVIÇO MUNICIPAL SEM O CÓDIGO NBS E SEM O CÓDIGO FEDERAL.");
    if (ABREFLAG(flg02ORIGALISMU) == "P")
        return skipped(counts.ownRate, "SERVIÇO MUNICIPAL COM ALÍQUOTA PRÓPRIA. NÃO ATUALIZADO.");
    if (ABREFLAG(flg04SITUATISMU) == "N")
        return skipped(counts.inactive, "SERVIÇO MUNICIPAL ESTÁ INATIVO. NÃO ATUALIZADO.");
    const BurdenLine* burden = published(kNbsList, nbs, exception);
    if (!burden) burden = published(kFederalList, federal, exception);
    if (!burden) return skipped(counts.notPublished, "CÓDIGO SERVIÇO SEM ALÍQUOTA IBPT");
    if (!writeBurden(service, "SMU", *burden)) return kRecordInUse + " - Serv.: " + which;
    ++counts.updated;
    return "- Serviço atualizado: " + which;
}

void TcartribLEEXTERNO::walk(Table& table, const QString& title,
                             QString (TcartribLEEXTERNO::*update)(Table&)) {
    oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, title);
    visitRecords(table, "Aguarde. Verificando o " + OBTENCAOdoNOMEdoARQUIVO(table) + "...",
                 [&] { list((this->*update)(table)); });
}

void TcartribLEEXTERNO::IMPRIME_CLASSIFICACOES_DUPLICADAS() {
    REGISTRA("IMPRIME_CLASSIFICACOES_DUPLICADAS");
    m_classificationsOfNcm.removeIf([](const auto& ncm) { return ncm.value().size() == 1; });
    if (m_classificationsOfNcm.isEmpty()) {
        oPRINT.LINHA(2).COLUNA(
            0, "Não existem códigos de N.C.M. duplicados na Tabela de Classificação fiscal da empresa.");
        return;
    }
    oPRINT.LINHA(2).COLUNA(
        0, "Abaixo, classificações fiscais que estão duplicadas na Tabela de Classifição Fiscal:");
    oPRINT.LINHA(2).COLUNA(0, "N.C.M.         Qtde  Classificações");
    oPRINT.LINHA(1).COLUNA(0, "------         ----  --------------");
    oPRINT.LINHA(1);
    for (const auto& [ncm, codes] : m_classificationsOfNcm.asKeyValueRange()) {
        oPRINT.LINHA(1).COLUNA(0, ncm, 12).COLUNA(3, double(codes.size()), "@E 999");
        oPRINT.TEXTO_COM_CRLF(0, oPRINT.COLATU + 3, codes.join(','));
    }
}

void TcartribLEEXTERNO::IMPRIME_TOTAISdoPROCESSAMENTO(const QString& file) {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    const int taken = int(m_published.size());
    const BurdenCounts &goods = m_classifications, &services = m_services;
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(15, ideempIDENTIFICA_EMPRESA_PARCIAL);
    printClosingLines(
        oPRINT, {"Arquivo IBPT: " + file,
                 "",
                 counted("Total de Registros IBPT Lidos...............: ", taken + KTOTIBPTCOMERROS),
                 counted("   - Registros IBPT Considerados............: ", taken),
                 counted("   - Registros IBPT Com Erros...............: ", KTOTIBPTCOMERROS),
                 "",
                 counted("Total de Classificações Fiscais Lidas.......: ", goods.read),
                 counted("Total de Classificações Fiscais Desprezadas.: ", goods.read - goods.updated),
                 counted("   - Classificações com Alíquotas próprias..: ", goods.ownRate),
                 counted("   - Classificações Sem NCM informados......: ", goods.withoutCode),
                 counted("   - Classificações Sem IBPT na tabela......: ", goods.notPublished),
                 counted("Total de Classificações Fiscais Consideradas: ", goods.updated),
                 "",
                 counted("Total de Serviços Municipais Lidos..........: ", services.read),
                 counted("Total de Serviços Municipais Desprezados....: ", services.read - services.updated),
                 counted("   - Serviços com Alíquotas Próprias........: ", services.ownRate),
                 counted("   - Serviços sem NBS/Código Federal........: ", services.withoutCode),
                 counted("   - Serviços sem IBPT na tabela............: ", services.notPublished),
                 counted("   - Serviços Inativos......................: ", services.inactive),
                 counted("Total de Serviços Municipais Considerados...: ", services.updated)});
}

bool TcartribLEEXTERNO::AEX_MESMOLEITURACARGATRIBUTARIA() {
    REGISTRA("AEX_MESMOLEITURACARGATRIBUTARIA");
    bool isRead = true;
    const Printout printout{
        .title = "LEITURA DAS ALÍQUOTAS DA CARGA TRIBUTÁRIA", .width = 100, .explanation = kExplanation};
    oPRINT.run(printout, [&] {
        TmanZUNOPLAY file;
        file.KNOMEdoARQUIVOaSERLIDO = addressOfFile();
        isRead = file.INICIA_LEITURAsemMODELOdeLAYOUT();
        if (!isRead) return false;
        oPRINT.TITESQ_HORA();
        isRead = CRIACAO_ARQUIVO_AUXILIAR(file);
        walk(ESTOQCLF.table, "ATUALIZAÇÃO DA TABELA DE CLASSIFICAÇÃO FISCAL",
             &TcartribLEEXTERNO::updateClassification);
        walk(LIVROSMU.table, "ATUALIZAÇÃO DA TABELA DE SERVIÇOS MUNICIPAIS",
             &TcartribLEEXTERNO::updateService);
        IMPRIME_CLASSIFICACOES_DUPLICADAS();
        file.FINALIZA_LEITURAcomEsemMODELO(renaposNAO_RENOMEIA);
        IMPRIME_TOTAISdoPROCESSAMENTO(file.KNOMEdoARQUIVOaSERLIDO);
        return true;
    });
    return isRead;
}

}  // namespace

bool AEX_LEITURACARGATRIBUTARIA() {
    REGISTRA("=1=>AEX_LEITURACARGATRIBUTARIA");
    if (!USUACESSO(KFUNCAO_LEITURAdeARQUIVOS)) return false;
    const OpenTables tables({&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &ESTOQCLF.table, &LIVROSMU.table});
    return tables && TcartribLEEXTERNO().AEX_MESMOLEITURACARGATRIBUTARIA();
}
