// Why goods enter or leave: purchase, production, sale... Entries have the codes 40 to 59, exits 60 to 69.
#pragma once

#include <QList>
#include <QString>

struct MovementOrigin {
    QString code;
    QString shortText, text;
    QString choice;  // as it is offered
    bool changesAverageCost = false;
};

inline const QString KORIGEM_COMPRA = "50", KORIGEM_PRODUCAO = "52", KORIGEM_DEVOLUCAO_VENDA = "54",
                     KORIGEM_ENTRADA_TRANSFERENCIA = "55", KORIGEM_VENDA = "60",
                     KORIGEM_SAIDA_PRODUCAO = "62", KORIGEM_DEVOLUCAO_COMPRA = "64",
                     KORIGEM_SAIDA_TRANSFERENCIA = "66";

// Those of entries (kind "E") or of exits, in the order in which they are offered.
const QList<MovementOrigin>& movementOrigins(const QString& kind);
// An unknown code gets texts that say so.
MovementOrigin MOV_TRORIGEMMOV(const QString& code);
// Whether an entry of this origin brings its own cost into the average.
bool MOVTOdeveCALCULAR_CUSTO_MEDIO(const QString& origin);
