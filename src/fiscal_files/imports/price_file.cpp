// New prices and weights for the price tables, at the positions of a layout that the user keeps.
#include "fiscal_files/imports/imports.h"
#include "fiscal_files/text_files/file_reader.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "platform/tables/change_group.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/products.h"

namespace {

const QStringList kExplanation = {"   Esta função, irá ler um Arquivo externo de Preços, em formato",
                                  "texto (ASC), contendo novos preços que deverão ser atualizados",
                                  "no Cadastro de Produtos. Estes preços lidos poderão ser informados",
                                  "para produtos e códigos de precos já cadastrados anteriormente.",
                                  "   Opcionalmente, poderão também ser informados peso bruto e peso",
                                  "líquido. Se for informado somente peso líquido, o mesmo será ",
                                  "utilizado tambem como peso bruto.",
                                  "   Os registros lidos que apresentarem alguma irregularidade não serão",
                                  "utilizados para a atualização. Para maior controle da leitura serão",
                                  "listadas as irregularidades encontradas."};

// What the columns of a price row hold stays below these.
constexpr double kPriceLimit = 1e15, kWeightLimit = 1e6;

struct PriceRecord {
    QString CODIGOMAT, CODPREMPR;
    double PREVENMPR, PESBRUMPR, PESLIQMPR;
    bool isDamaged;
};

PriceRecord recordOf(const TmanZUNOPLAY& file, const QString& line) {
    const auto isDamaged = [&](int field) { return file.isDamagedNumber(line, field); };
    return {file.MEMO_ABRCAMPO_STRING(line, preCODIGOdoPRODUTO),
            file.MEMO_ABRCAMPO_STRING(line, preCODIGOdoPRECO),
            file.MEMO_ABRCAMPO_DOUBLE(line, prePRECOdeVENDA),
            file.MEMO_ABRCAMPO_DOUBLE(line, prePESO_BRUTO),
            file.MEMO_ABRCAMPO_DOUBLE(line, prePESO_LIQUIDO),
            isDamaged(prePRECOdeVENDA) || isDamaged(prePESO_BRUTO) || isDamaged(prePESO_LIQUIDO)};
}

QStringList faultsOf(const PriceRecord& record) {
    QStringList faults;
    const Table& product = ESTOQMAT.table;
    if (!ESTOQMAT.DBSEEK(record.CODIGOMAT, msgSEM_MENSAGEM))
        faults << KMENS_GERAL;
    else if (record.PREVENMPR != 0 && (product.number("PRECOVEN") != 0 || product.number("PREVENMOE") != 0))
        faults << "PREÇO INFORMADO PARA PRODUTO COM PREÇO NO CADASTRO DE PRODUTOS";
    if (record.CODPREMPR.isEmpty())
        faults << "CÓDIGO DO PREÇO NÃO FOI INFORMADO";
    else if (!ESTOQPRE.seek({record.CODPREMPR}))
        faults << "CÓDIGO DO PREÇO INFORMADO INEXISTENTE NA TABELA DE PREÇOS: " + record.CODPREMPR;
    if (record.PREVENMPR == 0) faults << "PREÇO DE VENDA EM R$ NAO FOI INFORMADO";
    if (record.PESBRUMPR != 0 && record.PESLIQMPR > record.PESBRUMPR)
        faults << "PESO LÍQUIDO MAIOR QUE PESO BRUTO";
    if (std::min({record.PREVENMPR, record.PESBRUMPR, record.PESLIQMPR}) < 0 ||
        record.PREVENMPR >= kPriceLimit || std::max(record.PESBRUMPR, record.PESLIQMPR) >= kWeightLimit)
        faults << "PREÇO OU PESO NEGATIVO OU MAIOR QUE O PERMITIDO";
    if (record.isDamaged) faults << "PREÇO OU PESO INCOMPLETO OU COM CARACTERES INVÁLIDOS";
    return faults;
}

bool apply(const PriceRecord& record) {
    PriceRows rows = ESTOQMPR_LEITEM(record.CODIGOMAT);
    const auto row = std::ranges::find(rows, record.CODPREMPR, &TKTBMATPRECOS::PRE_CODPREMPR);
    if (row == rows.end()) return false;
    row->PRE_PREVENMPR = record.PREVENMPR;
    row->PRE_PREMOEMPR = 0;  // it would go on being asked
    if (record.PESLIQMPR != 0) row->PRE_PESBRUMPR = row->PRE_PESLIQMPR = record.PESLIQMPR;
    if (record.PESBRUMPR != 0) row->PRE_PESBRUMPR = record.PESBRUMPR;
    row->PRE_FLAGALT = fmALTERACAO;
    return ESTOQMPR_GRAVAITEM(record.CODIGOMAT, rows);
}

void list(TznPRINT& report, const PriceRecord& record, const QStringList& faults) {
    report.LINHA(2)
        .COLUNA(0, record.CODIGOMAT, 14)
        .COLUNA(3, record.CODPREMPR, 15)
        .COLUNA(3, record.PREVENMPR, "@E 9999,999,999.9999")
        .COLUNA(3, record.PESBRUMPR, "@E 999,999.999")
        .COLUNA(3, record.PESLIQMPR, "@E 999,999.999");
    for (const QString& fault : faults) report.TEXTO_COM_CRLF(1, report.COLESQ + 4, fault);
}

void PRE_LE_MESMOARQEXTERNO() {
    REGISTRA("PRE_LE_MESMOARQEXTERNO");
    TznPRINT report;
    const Printout printout{
        .title = "LEITURA DO ARQUIVO DE PREÇOS",
        .explanation = kExplanation,
        .headings = {" Código          Código do                                   Peso          Peso",
                     "Material           Preço                 Preço em R$         Bruto       Líquido",
                     "--------         ---------               -----------         -----       -------"}};
    report.run(printout, [&] {
        TmanZUNOPLAY file;
        if (!file.INICIA_LEITURAcomMODELOdeLAYOUT(KMODELO_PRECOS)) return false;
        const int read = int(file.oSTRDADOS.size());
        int skipped = 0;
        TznBARRA bar;
        bar.INICIALIZA(read, "Aguarde. Convertendo o Arquivo externo...");
        ChangeGroup changes;  // one for all of them: a big list would wait for the disk at each price
        for (const QString& line : std::as_const(file.oSTRDADOS)) {
            bar.SO_CONTA();
            const PriceRecord record = recordOf(file, line);
            QStringList faults = faultsOf(record);
            if (faults.isEmpty() && apply(record)) continue;
            if (faults.isEmpty()) faults << "PREÇO EM USO POR OUTRA ESTAÇÃO. NÃO ATUALIZADO";
            list(report, record, faults);
            ++skipped;
        }
        changes.commit();
        bar.ENCERRA();
        file.FINALIZA_LEITURAcomEsemMODELO(renaposRENOMEIA);
        report.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
        printClosingLines(report, {"Nome do arquivo Lido: " + file.KNOMEdoARQUIVOaSERLIDO, "",
                                   counted("Registros Lidos........................: ", read),
                                   counted("   - Registros Desprezados.............: ", skipped),
                                   counted("   - Registros Considerados............: ", read - skipped)});
        return true;
    });
}

}  // namespace

void PRECO_LE_ARQEXTERNO() {
    REGISTRA("=1=>PRECO_LE_ARQEXTERNO");
    if (!USUACESSO(KFUNCAO_LEITURAdeARQUIVOS) || !USUACESSO(kRightToPrices)) return;
    const OpenTables tables({&DMARQUIVOS.TBARQINS, &ESTOQMAT.table, &DMESTOQUE.TBESTOQmpr, &ESTOQPRE.table});
    if (tables) PRE_LE_MESMOARQEXTERNO();
}
