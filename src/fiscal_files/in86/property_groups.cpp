// The groups of what the company owes and owns: commitments, stock and fixed assets.
#include "finance/commitments/commitment_reader.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_files/in86/groups.h"
#include "framework/codes/dates.h"
#include "framework/tables/records.h"
#include "products/stock/monthly_position.h"

using namespace fixed;

// A column of the record with this key; empty when there is none.
static QVariant lookUp(Table& table, const QVariantList& key, const char* column) {
    return table.isOpen() && seekByKey(table, key) ? table.value(column) : QVariant();
}

void GRAVA_421_PAGTOSRECTOS(In86Run& run, In86File& file) {
    TarqCOMHCOSKIP reader;
    In86Tally tally;
    if (!reader.ABREARQeDATAINICIAL({})) return;
    while (reader.ARQNEXT()) {
        const Table& title = *reader.oARQparaSKIPGERAL;
        const bool isSettled = title.text("SITUACOM") != "A" && !title.isEmpty("DATLIQCOM");
        const QDate day = title.date(isSettled                     ? "DATLIQCOM"
                                     : title.isEmpty("DATCONTCOM") ? "DATAINC"
                                                                   : "DATCONTCOM");
        if (!tally.takes(run.period.contains(day) && isListedHere(title))) continue;
        const QString party = title.text("CLIFORCOM");
        const bool isPayable = title.text("TIPOCOMCOM") == "P";
        Table& parties = isPayable ? DMCONTAS.TBCONTAFOR : DMCONTAS.TBCONTACLI;
        file.INCLUI_REG({text("Conta", 28, lookUp(parties, {party}, "CONTACTB").toString()),
                         text("Participante", 14,
                              run.cited.INCLUI_AUXILIAR_491(
                                  party, isPayable ? In86Party::FORNECEDOR : In86Party::CLIENTE)),
                         date("Data da Operação", day), text("Histórico", 50, title.text("HISTCOM")),
                         amount("Valor da Operação", 17, 2, title.number("VALTITCZ")),
                         text("Tipo de Operação", 1, isSettled ? title.text("TIPOCOMCOM") : "C"),
                         text("Tipo de Documento", 3, title.text("CODTCOCOM")),
                         text("Número do Documento", 12, title.text("REFECOM")),
                         amount("Valor Original", 17, 2, title.number("VALTITCZ")),
                         date("Data de Emissão", title.date("DATCONTCOM")),
                         date("Data de Vencimento", title.date("VECTOCOM")), blanks(12)});
    }
    file.reportCount("Total de Compromissos Pesquisados..........: ", tally.KTOTREGLIDOS);
    file.reportCount("   - Total de Compromissos Não selecionados: ", tally.KTOTREGDESPREZADOS());
    file.reportWritten("   - Total de Compromissos Gravados........: ");
}

void GRAVA_451_MOVTOESTOQUE(In86Run& run, In86File& file) {
    In86Tally tally;
    forEachRecord(DMESTOQUE.TBESTOQmov, "Aguarde. Gravando Arquivo de Movimentação de Estoque",
                  [&](const Table& movement) {
                      if (!tally.takes(run.period.contains(movement.date("DATACONT")))) return;
                      const QString product = movement.text("CODMATMOV");
                      file.INCLUI_REG({text("Código do Item", 20, product), blanks(1 + 3 + 5),
                                       text("Número do Documento", 12, movement.text("NUMNOTA")),
                                       date("Data da Movimentação", movement.date("DATACONT")), blanks(50),
                                       text("Unidade", 3,
                                            lookUp(DMESTOQUE.TBESTOQmat, {product}, "CODUNIMAT").toString()),
                                       amount("Quantidade", 17, 3, movement.number("QTDEMOV")),
                                       text("Indicador do Movimento", 1, movement.text("TIPONFMOV")),
                                       amount("Valor Unitário", 17, 4, movement.number("CUSUNIT")),
                                       amount("Valor Total", 17, 2, movement.number("VALORTOT"))});
                      run.cited.INCLUI_AUXILIAR_495(product, In86Item::MATERIAL);
                  });
    file.reportCount("Total de Movimentos lidos.......: ", tally.KTOTREGLIDOS);
    file.reportCount("Total de Movtos Não selecionados: ", tally.KTOTREGDESPREZADOS());
    file.reportWritten("Total de Movtos GravadOs........: ");
}

void GRAVA_452_REGISTROINVENTARIO(In86Run& run, In86File& file) {
    double value = 0;
    const int period =
        IDENTIFICAoMESdoINVENTARIO(TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, run.period.last));
    forEachRecord(
        DMESTOQUE.TBESTOQmat, "Aguarde. Gravando Arquivo de Registro de Inventário",
        [&](const Table& product) {
            const TmatCALCMES position = APURA_POSICAOdoPERIODO(period);
            file.INCLUI_REG({date("Data do Inventário", run.period.last), text("Situação do Estoque", 1, "1"),
                             text("Código da Mercadoria", 20, product.text("CODIGOMAT")),
                             text("Unidade", 3, product.text("CODUNIMAT")),
                             amount("Quantidade", 17, 3, position.vtQTDEdoSALDO_ATUAL),
                             amount("Valor Total", 17, 2, position.vtVALORdoSALDO_ATUAL)});
            value += position.vtVALORdoSALDO_ATUAL;
            const Position walk(DMESTOQUE.TBESTOQmat);
            run.cited.INCLUI_AUXILIAR_495(product.text("CODIGOMAT"), In86Item::MATERIAL);
        });
    file.reportWritten("Total de Materiais lidos...........: ");
    file.reportWritten("Total Materiais Gravados...........: ");
    file.reportAmount("Valor Total dos Materiais acumulado: ", value);
}

static Record assetRecord(const Table& asset) {
    const auto ofGroup = [&](const char* column) {
        return lookUp(DMARQUIVOS.TBATIVOtgc, {asset.text("CODGRUPO")}, column);
    };
    const QVariantList disposal{asset.text("CODBEM"), asset.integer("NUMORDBAI")};
    const double ownRate = asset.number("TAXADEPR");
    return {text("Número do Cadastro", 20, asset.text("CODBEM")),
            text("Natureza do Bem", 1, "1"),
            blanks(20),
            text("Identificação do Bem", 45, asset.text("NOMEBEM")),
            text("Conta do Bem", 28, ofGroup("CONTAATI").toString()),
            text("Conta da Depreciação", 28, ofGroup("CONTADEPR").toString()),
            date("Data de Aquisição", asset.date("DTAQUIBEM")),
            blanks(3 + 5),
            text("Número do Documento", 12, asset.text("NUMDOCBEM")),
            amount("Valor de Aquisição", 17, 2, asset.number("VALAQUORI")),
            amount("Valor em Reais", 17, 2, asset.number("VALAQUREA")),
            blanks(12),
            date("Início da Depreciação", QDate::fromString(asset.text("INIDEPBEM"), "MM/yyyy")),
            amount("Taxa de Depreciação", 5, 2, ownRate != 0 ? ownRate : ofGroup("TAXADEPR").toDouble()),
            amount("Depreciação Acumulada", 17, 2, asset.number("DEPANTREA")),
            amount("Depreciação Lançada", 17, 2, asset.number("DEPEXEREA")),
            date("Data da Baixa", lookUp(DMARQUIVOS.TBATIVOBAI, disposal, "BAIDATBEM").toDate())};
}

void GRAVA_471_CADASTROBENS(In86Run&, In86File& file) {
    In86Tally tally;
    forEachRecord(DMARQUIVOS.TBATIVOBEM, "Aguarde. Gravando o Cadastro de Bens...", [&](const Table& asset) {
        if (tally.takes(asset.text("CODTRABEM") == "D", asset.number("VALAQUREA")))
            file.INCLUI_REG(assetRecord(asset));
    });
    file.reportCount("Total de Bens lidos...............: ", tally.KTOTREGLIDOS);
    file.reportCount("Total de Bens Não selecionados....: ", tally.KTOTREGDESPREZADOS());
    file.reportWritten("Total de Bens Gravados............: ");
    file.reportAmount("Valor Total de Aquisição acumulado: ", tally.KTOTVALTOTAL);
}
