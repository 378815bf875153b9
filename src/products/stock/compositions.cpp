#include "products/stock/compositions.h"

#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/stock_changes.h"

static Table& rows = DMESTOQUE.TBESTOQexp;

QList<TKTBCOMPONENTES> ESTOQEXP_LEITEM(const QString& product, TmsgOPCAO option) {
    REGISTRA("ESTOQEXP_LEITEM - Produto: " + product);
    QList<TKTBCOMPONENTES> components;
    const auto row = cursorBy(rows, "ESTOQEXP");
    for (bool found = row->seek(product); found && row->text("CODMATEXP") == product; found = row->next()) {
        if (components.size() == KMAXIMOdeCOMPONENTES) {
            if (option == msgCOM_MENSAGEM) APRESENTA_KMENS(tooManyComponents(product));
            break;
        }
        components.append({row->text("COMPMAT"), row->number("QTDECOMP")});
    }
    return components;
}

QString tooManyComponents(const QString& product) {
    return "O NÚMERO MÁXIMO DE COMPONENTES POSSÍVEIS PARA UM PRODUTO FOI ATINGIDO.\r\n"
           "ENTRE EM CONTATO COM A ZUNO PARA PROVIDENCIAR UMA CORREÇÃO PARA EXPANDIR ESSE LIMITE.\r\n"
           "Produto: " +
           product + "\r\nLimite atual: " + QString::number(KMAXIMOdeCOMPONENTES);
}

static bool seekRow(const QVariantList& key, const QStringList& named, const QString& notInformed,
                    TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (TznOBRVCL::ISSTRSPACE(named.first()))
        return mandatory != tpinfOBRIGATORIO || MENS_DBSEEK(notInformed, option);
    return ESTOQEXP.seek(key) ||
           MENS_DBSEEK("COMPONENTE INEXISTENTE NO ARQUIVO DE COMPOSIÇÃO DOS PRODUTOS: " + named.join('/'),
                       option);
}

bool ESTOQEXP_DBSEEK_CODMAT_CODCOMP(const QString& product, const QString& component, TmsgOPCAO option,
                                    TtpinfOBRIG mandatory) {
    return seekRow({product, component}, {product, component}, "CÓDIGO DO PRODUTO ACABADO NÃO FOI INFORMADO.",
                   option, mandatory);
}

bool ESTOQEXP_DBSEEK_CODCOMP_CODMAT(const QString& component, const QString& product, TmsgOPCAO option,
                                    TtpinfOBRIG mandatory) {
    return seekRow({product, component}, {component, product}, "CÓDIGO DO COMPONENTE NÃO FOI INFORMADO.",
                   option, mandatory);
}

QStringList productsMadeOf(const QString& component) {
    QStringList products;
    const auto row = cursorBy(rows, "ESTOQEXP2");
    for (bool found = row->seek(component); found && row->text("COMPMAT") == component; found = row->next())
        products << row->text("CODMATEXP");
    return products;
}

static bool writeProductFlag(const QString& product, TflgFLAGMAT flag, const char* tag) {
    return !ESTOQMAT.seek({product}) || GRAVAFLAG(flag, BOLtoSTR(cursorBy(rows, tag)->seek(product)));
}

// Changes the row of each component under the locks of all products, whose flags follow.
static bool changeRows(const QString& product, const QStringList& components,
                       const std::function<bool(qsizetype)>& change) {
    return changeStock([&] {
        if (!lockProducts(components + QStringList{product})) return false;
        for (qsizetype i = 0; i < components.size(); ++i)
            if (!change(i) || !writeProductFlag(components[i], flg02Eh_COMPONE, "ESTOQEXP2")) return false;
        return writeProductFlag(product, flg01TEMCOMPMAT, "ESTOQEXP");
    });
}

bool ESTOQEXP_ATUALIZA_MANUT(const QString& product, const QList<TKTBCOMPONENTES>& components) {
    REGISTRA("ESTOQEXP_ATUALIZA_MANUT");
    QStringList codes;
    for (const TKTBCOMPONENTES& component : components) codes << component.EXP_CODCOMPEXP;
    return changeRows(product, codes, [&](qsizetype i) {
        return writeStamped(
            rows, ESTOQEXP.seek({product, codes[i]}),
            {{"CODMATEXP", product}, {"COMPMAT", codes[i]}, {"QTDECOMP", components[i].EXP_QTDCOMPEXP}});
    });
}

bool ESTOQEXP_EXCLUSAO(const QString& product, const QStringList& components) {
    REGISTRA("ESTOQEXP_EXCLUSAO");
    return changeRows(product, components, [&](qsizetype i) {
        if (!ESTOQEXP.seek({product, components[i]})) return true;
        if (!removeRecord(rows)) return false;
        GRAVALOG(eventoEXCLUSAO, "Comp: " + product + "|" + components[i]);
        return true;
    });
}
