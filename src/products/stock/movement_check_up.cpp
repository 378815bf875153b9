#include "products/stock/movement_check_up.h"

#include "framework/state/other_modules.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/progress.h"
#include "products/catalogue/product_record.h"
#include "products/catalogue/products.h"
#include "products/stock/movements.h"
#include "products/stock/stock_changes.h"

static Table& movements = DMESTOQUE.TBESTOQmov;

static ColumnValues correctionsOfMovement() {
    const TmanESTOQMOV movement = TmanESTOQMOV::of(movements);
    ColumnValues corrections;
    const auto correct = [&](const char* column, const QVariant& value) {
        if (movements.value(column) != value) corrections.append({column, value});
    };
    // Whatever is no entry has been booked as an exit.
    if (!movement.isEntry()) correct("TIPONFMOV", "S");
    if (!movement.isEntry() && movement.DATCONTMOV.isValid()) correct("DATAEMISS", movement.DATCONTMOV);
    if (movement.CODMATMOV.isEmpty()) correct("CODMATMOV", "CHECKUP");
    if (movements.number("VALORTOT") == 0) correct("VALORTOT", movement.TOTALMOV());
    if (movements.number("VALTOTMOE") == 0)
        correct("VALTOTMOE", FLOAT_ROUND(movements.number("CUSUNIMOE") * movement.QTDEMOV, 4));
    return corrections;
}

static bool makeProduct(const QString& code) {
    TmanESTOQMAT product;
    product.PREPVAR(fmINCLUSAO);
    product.campCODIGOMAT = code;
    product.campNOMEMAT = "CHECKUP DO SISTEMA-ESTOQUE";
    return product.ESTOQMAT_ATUALIZA_MANUT();
}

static int MOV_MESMOCKPBATIMENTO() {
    REGISTRA("MOV_MESMOCKPBATIMENTO");
    int entries = 0, exits = 0, made = 0;
    // In the order of the file: a corrected product code moves its record in the index.
    const Position place(movements);
    movements.setTag({});
    visitRecords(movements, "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(movements) + "...", [&] {
        ++(movements.text("TIPONFMOV") == "E" ? entries : exits);
        const ColumnValues corrections = correctionsOfMovement();
        if (!corrections.isEmpty() && !writeColumns(movements, corrections)) return;
        const QString product = movements.text("CODMATMOV");
        made += !ESTOQMAT.seek({product}) && makeProduct(product);
    });
    const auto shown = [](int count) { return TRANSF(count, "@E 9999,999"); };
    TznOBRVCL::MENSAGEM("Total de Movimentos Pesquisados: " + shown(entries + exits) +
                            "\r\nMovimentos de Entrada: " + shown(entries) + "\r\nMovimentos de Saída: " +
                            shown(exits) + "\r\nProdutos incluídos (*): " + shown(made),
                        somSUCESSO, "Batimento dos movtos concluído");
    return made;
}

int MOV_CKPBATIMENTO() {
    REGISTRA("MOV_CKPBATIMENTO");
    if (!TznADM::VERIFICA_INTEGRACAOcomMODULO(znESTOQUE)) return 0;
    const OpenTables tables(movements, {&ESTOQMAT.table});
    if (!tables || !SIM_NAO("   Nesta opção, serão consistidos se existem os produtos encontrados\r\n"
                            "nos movimentos cadastrados até o momento. Caso algum não\r\n"
                            "seja localizado, o mesmo será criado, para posterior avaliação\r\n"
                            "pelo usuário do motivo da irregularidade.\r\n"
                            "   Para cada movimento, será recalculado o valor total com o seu\r\n"
                            "custo unitário e com a sua quantidade. Não haverá nenhuma atualização,\r\n"
                            "financeira ou de quantidade no Cadastro de Produtos. Para\r\n"
                            "isso, deverá ser utilizada a função de Recálculo dos movimentos.",
                            "S_Confirma batimento dos movimentos contra os produtos ?"))
        return 0;
    return MOV_MESMOCKPBATIMENTO();
}
