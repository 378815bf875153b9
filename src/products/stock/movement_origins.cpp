#include "products/stock/movement_origins.h"

const QList<MovementOrigin>& movementOrigins(const QString& kind) {
    static const QList<MovementOrigin> entries{
        {"50", "Compr", "Compra de Produto", "Compra (C.M.)", true},
        {"52", "Prod.", "Entrada por Produção", "Produção (C.M.)", true},
        {"54", "Devol", "Devolução de Venda", "Devolução"},
        {"55", "Trans", "Entrada - Transferência", "Transferência (C.M.)", true},
        {"56", "Conse", "Entrada para Conserto", "Para Conserto"},
        {"51", "Ajust", "Ajuste de Saldo", "Ajuste de saldo"},
        {"57", "Consg", "Consignação", "Consignação (C.M.)", true},
        {"58", "Bonif", "Bonificação", "Bonificação (C.M.)", true},
        {"42", "Comod", "Comodato", "Comodato"},
        {"40", "Demon", "Demonstração", "Demonstração"},
        {"41", "Retor", "Retorno de produto", "Retorno"},
        {"59", "Diver", "Entradas Diversas", "Diversas (C.M.)", true},
    };
    static const QList<MovementOrigin> exits{
        {"60", "Venda", "Venda de Produto", "Venda"},
        {"62", "Prod.", "Saída para Produção", "Produção"},
        {"64", "Devol", "Devolução de Compra", "Devolução"},
        {"65", "Consu", "Consumo Interno", "Consumo"},
        {"66", "Trans", "Saída - Transferência", "Transferência"},
        {"63", "Ajust", "Ajuste de Saldo", "Ajuste de saldo"},
        {"69", "Diver", "Saídas Diversas", "Diversas"},
    };
    return kind == "E" ? entries : exits;
}

MovementOrigin MOV_TRORIGEMMOV(const QString& code) {
    for (const char* kind : {"E", "S"})
        for (const MovementOrigin& origin : movementOrigins(kind))
            if (origin.code == code) return origin;
    const QString text = code.isEmpty() ? "Considera todas" : code + ":Não Identificado";
    return {code, code.leftJustified(5, ' ', true), text, text};
}

bool MOVTOdeveCALCULAR_CUSTO_MEDIO(const QString& origin) {
    return MOV_TRORIGEMMOV(origin).changesAverageCost;
}
