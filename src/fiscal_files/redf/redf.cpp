#include "fiscal_files/redf/redf.h"

#include <QRegularExpression>
#include <numeric>

#include "fiscal_books/document_models.h"
#include "fiscal_files/redf/redf_file.h"
#include "fiscal_files/redf/redf_form.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/count_lines.h"
#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/order_scan.h"
#include "orders/record/order_stages.h"
#include "products/fiscal/cfop.h"

using TznOBRVCL::DTOC;

namespace {

const QStringList kExplanation = {"   Esta opção, irá permitir a gravação de um Arquivo de interface",
                                  "para alimentar mensalmente o Registro Eletrônico de Documento",
                                  "Fiscal - REDF da Secretaria da Fazenda Estadual, para o recebimento",
                                  "de informações sobre as notas fiscais emitidas pela empresa que se",
                                  "enquadre na legislação correspendente.",
                                  "   Somente serão considerados documentos fiscais que tenham pelo",
                                  "menos um produto informado. Documentos cancelados serão gravados",
                                  "sempre, mesmo que não tenham produto cadastrado, devendo porém",
                                  "conter as demais informações de sua identificação.",
                                  "Não são gravados os cancelados do M2, os denegados e os inutilizados.",
                                  "   De acordo com a Portaria CAT 85/2007, Anexo I do Artigo 18, o",
                                  "prazo para geração do arquivo varia de acordo com o CNPJ da empresa,",
                                  "porém, como regra geral notas acima de R$ 1.000,00 devem ser",
                                  "enviadas 4 dias após a emissão; as demais conforme o 8o. dígito do",
                                  "CNPJ sendo 0 no dia 10 do mês seguinte a emissão, 1 no dia 11 e",
                                  "assim até 9 no dia 19. (12.345.678/0001-99",
                                  "A geração deste arquivo está em conformidade com a legislação:",
                                  "   - Portaria CAT-085 de 04/09/2007",
                                  "   - Portaria CAT-098 de 05/10/2007",
                                  "   - Portaria CAT-102 de 09/11/2007",
                                  "   - Portaria CAT-013 de 18/02/2008",
                                  "   Existem dois layouts de arquivos diferentes que poderão ser",
                                  "gerados dependendo do modelo de nota fiscal da empresa. Caso a ",
                                  "empresa utilize os dois modelos, deverão ser gerados separados.",
                                  "   M1) Nota fiscal Modelo 01, 01-A ou 55",
                                  "   M2) NF venda a consumidor/Cupon fiscal Modelos 02,04,13,14,15,16",
                                  "ATENÇÃO: Somente o M1 é tratado pelo validador TD-REDF. O arquivo",
                                  "   M2 deverá ser informado diretamente no Portal da Sefaz."};

// Why a document is left out, with its line in the totals.
enum Omission { OutOfPeriod, Entry, OtherModel, NoCfop, Service, NoProduct, NoCustomer, NotValid, Omissions };
constexpr const char* kOmissionLines[Omissions] = {
    "   - Documentos Fora Período...: ", "   - Documentos de entrada.....: ",
    "   - Documentos de Outro Modelo: ", "   - Documentos sem CFOP.......: ",
    "   - CFOP de Serviço...........: ", "   - Documentos sem Produto....: ",
    "   - Documentos Sem Cliente....: ", "   - Documentos cancelados.....: "};

QString money(double value) {
    return numberInColumn(value, "@E 999,999,999.99");
}

class RedfRun {
  public:
    RedfRun(TznPRINT& report, const RedfOptions& options, TznSISTEMAS module)
        : oPRINT(report),
          m_species(options.species),
          m_period(options.period()),
          m_isOfBooks(module == znLIVROS) {}
    bool run();  // false: the user has stopped it

  private:
    bool examineOrders();  // false: stopped
    void examine(const QDate& day, const std::function<FiscalDocument()>& read);
    std::optional<Omission> SELECIONA_DOCUMENTO_REDF(const FiscalDocument& document) const;
    void LISTA_DOCUMENTO_REDF(const FiscalDocument& document);
    QString writeFile();
    void IMPRIME_TOTAISdoPROCESSAMENTO(const QString& outcome);

    TznPRINT& oPRINT;
    const QString m_species;
    const FiscalPeriod m_period;
    const bool m_isOfBooks;
    const TdefmodAGRAVAR KMODELOaserGRAVADO = redfLayoutOf(m_species);
    RedfFile m_file{KMODELOaserGRAVADO, m_period};
    int KDOCPES = 0, KDOCNORMAIS = 0, KDOCCANCELADOS = 0;
    std::array<int, Omissions> m_omitted{};
};

FiscalDocument bookDocumentForRedf() {
    FiscalDocument document = documentOfBooks();
    if (!document.items.isEmpty())
        document.cfop = document.items.first().cfop;
    else if (!document.isCancelled())
        document.cfop.clear();
    QString& recipient = document.party.campCGCCPFAFI;
    if (recipient == DMARQUIVOS.TBEMPREINS.text("CGCINS")) recipient = "ISENTO";
    return document;
}

std::optional<Omission> RedfRun::SELECIONA_DOCUMENTO_REDF(const FiscalDocument& document) const {
    // Only the first layout can tell of a cancellation. Denied and voided numbers never were documents.
    const bool isCancellation = document.situation == "C" && KMODELOaserGRAVADO == defmodMODELO_1;
    if (document.isEntry() && (KMODELOaserGRAVADO == defmodMODELO_2 || !document.isOwn)) return Entry;
    if (redfLayoutOf(document.species) != KMODELOaserGRAVADO) return OtherModel;
    if (document.cfop.isEmpty()) return NoCfop;
    if (IDENTIFICAseCFOPdeSERVICO(document.CODFISORI())) return Service;
    if (document.items.isEmpty() && !isCancellation) return NoProduct;
    if (document.situation != "S" && !isCancellation) return NotValid;
    if (!m_isOfBooks && !seekByKey(DMCONTAS.TBCONTACLI, {document.partyCode})) return NoCustomer;
    return {};
}

// Most documents are of other months: those are not read whole.
void RedfRun::examine(const QDate& day, const std::function<FiscalDocument()>& read) {
    ++KDOCPES;
    if (!m_period.contains(day)) {
        ++m_omitted[OutOfPeriod];
        return;
    }
    const FiscalDocument document = read();
    if (const auto omission = SELECIONA_DOCUMENTO_REDF(document)) {
        ++m_omitted[*omission];
        return;
    }
    m_file.add(document);
    LISTA_DOCUMENTO_REDF(document);
}

bool RedfRun::examineOrders() {
    OrderDocuments documents({});
    OrdersOfPeriod orders({}, {"DATCONTPED", m_period.first, m_period.last});
    const bool isRead = forEachOrder(orders, [&](const Table& order) {
        examine(order.date("DATCONTPED"), [&] { return documents.documentOf(order); });
    });
    KDOCPES = orders.all();
    m_omitted[OutOfPeriod] = orders.ofOtherDays();
    return isRead;
}

void RedfRun::LISTA_DOCUMENTO_REDF(const FiscalDocument& document) {
    ++(document.isCancelled() ? KDOCCANCELADOS : KDOCNORMAIS);
    oPRINT.LINHA(1)
        .COLUNA(0, document.number, 10)
        .COLUNA(2, document.species, 5)
        .COLUNA(2, document.series, 3)
        .COLUNA(3, document.day)
        .COLUNA(3, document.CODFISORI(), 5)
        .COLUNA(4, TzncnpjieTRATA::CGC_EDITA(document.party.campCGCCPFAFI), 18)
        .COLUNA(2, money(document.total))
        .COLUNA(4, QString(document.isCancelled() ? "Sim" : "Não"));
}

// What the totals say about the file.
QString RedfRun::writeFile() {
    // The species is as it was typed, and must not lead to another folder.
    const QString species = QString(m_species).remove(QRegularExpression(R"([\\/:*?"<>|])"));
    const QString path = GERA_NOMEARQSAIDA({.folder = "REDF",
                                            .name = "REDF_" + species,
                                            .start = DTOC(m_period.first),
                                            .end = DTOC(m_period.last)});
    return (m_file.GRAVA_90_FINAL(path) ? "- Arquivo gravado: " : "- ARQUIVO NÃO GRAVADO: ") + path;
}

void RedfRun::IMPRIME_TOTAISdoPROCESSAMENTO(const QString& outcome) {
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
    oPRINT.LINHA(2).COLUNA(0,
                           "Modelo do Documento selecionado..: " + m_species + " - " +
                               TRMODELOS(m_species, &DocumentModel::especie, &DocumentModel::descricao, ""));
    if (!outcome.isEmpty()) {
        oPRINT.LINHA(2).COLUNA(28, "Total do período - Entradas: " + money(m_file.TOTENTRADAS));
        oPRINT.LINHA(1).COLUNA(28, "                     Saídas: " + money(m_file.TOTSAIDAS));
        oPRINT.LINHA(2).COLUNA(0, outcome);
    }
    const auto print = [this](int lines, const QString& text, int count) {
        printCounts(oPRINT, {{lines, text, count}});
    };
    print(2, "Total de documentos Pesquisados: ", KDOCPES);
    print(2, "Documentos não considerados....: ", std::accumulate(m_omitted.begin(), m_omitted.end(), 0));
    for (int omission = 0; omission < Omissions; ++omission)
        print(1, kOmissionLines[omission], m_omitted[omission]);
    print(2, "Total de Documentos gravados...: ", KDOCNORMAIS + KDOCCANCELADOS);
    print(1, "   - Documentos Ativos.........: ", KDOCNORMAIS);
    print(1, "   - Documentos Cancelados.....: ", KDOCCANCELADOS);
    constexpr int types[] = {20, 21, 30, 40, 50};
    int records = 0;
    for (const int type : types) records += m_file.count(type);
    print(2, "Total de Registros gravados....: ", records);
    oPRINT.COLUNA(0, QString(" + 2 (header/trailler)"));
    for (const int type : types)
        print(1, QString("   - Total de registros %1.....: ").arg(type), m_file.count(type));
}

bool RedfRun::run() {
    oPRINT.ADDCAB(
        "  Número                   Data da    Código     CNPJ/CPF                 Valor     Cance-");
    oPRINT.ADDCAB(
        "Documento   Modelo Série   emissão    fiscal   Destinatário              contábil   lado ?");
    oPRINT.ADDCAB(
        "---------   ------ -----   -------    ------   ------------              --------   ------");
    oPRINT.TITESQ_MONTA_GERAL("Período", m_period.first, m_period.last);
    oPRINT.TITESQ_HORA();
    if (m_isOfBooks)
        forEachBookDocument(
            m_period.first.month(), msgSEM_MENSAGEM, "Aguarde. Efetuando a gravação do REDF...",
            [this](const Table& stored) { examine(stored.date("DATCONTDOC"), bookDocumentForRedf); });
    else if (!examineOrders())
        return false;
    IMPRIME_TOTAISdoPROCESSAMENTO(m_file.count(20) > 0 ? writeFile() : QString());
    return true;
}

void AEX_MESMOGRAVAREDF(TznSISTEMAS module) {
    TznPRINT oPRINT;
    const Printout printout{
        .title = "REDF - REGISTRO ELETRÔNICO DE DOCUMENTO FISCAL", .width = 90, .explanation = kExplanation};
    oPRINT.run(printout, [&] {
        RedfOptions options{monthInProcess(module), DMARQUIVOS.TBEMPREINS.text("MODNFNEMP")};
        return askRedfOptions(options) && RedfRun(oPRINT, options, module).run();
    });
}

}  // namespace

void AEX_GRAVAREDF(TznSISTEMAS module) {
    REGISTRA("=1=>AEX_GRAVAREDF: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, int(module)));
    if (!USUACESSO(KFUNCAO_ARQUIVOS_FISCAIS)) return;
    const OpenTables tables(DMARQUIVOS.TBEMPREINS, Tables{&DMARQUIVOS.TBARQINS, &DMCONTAS.TBCONTACLI,
                                                          &DMCONTAS.TBCONTAFOR, &DMLIVROS.TBLIVROFIS} +
                                                       (module == znLIVROS ? Tables() : FATURPED_ARQUIVOS()));
    if (tables) AEX_MESMOGRAVAREDF(module);
}
