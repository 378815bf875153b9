// The requests to the cities' providers, each from plain values and not signed yet.
#pragma once

#include "einvoice/nfse/rps_values.h"

// --- Batches of one RPS ---

QString MONTA_LOTE_GINFES(const Rps& rps);
QString MONTA_LOTE_RIOdeJANEIRO(const Rps& rps);
QString MONTA_LOTE_FIORILLI(const Rps& rps);
constexpr int kLongestDescriptionOfDsf = 1500;
// `sender` is the CNPJ that hands the batch in.
QString MONTA_LOTE_DSF(const Rps& rps, const QString& sender);
QString MONTA_RPS_SAO_PAULO(const Rps& rps, const QByteArray& signatureOfKeyFields);

// The key fields of an RPS in one line: DSF wants its digest inside the RPS, São Paulo its signature.
QString MONTA_ASSINATURA_DSF(const Rps& rps);
QString MONTA_ASSINATURA_SAO_PAULO(const Rps& rps);

// --- What has become of a batch ---

struct GinfesQuery {
    const char *root, *schema;
};
constexpr GinfesQuery kSituationOfBatch{"ns3:ConsultarSituacaoLoteRpsEnvio",
                                        "servico_consultar_situacao_lote_rps_envio_v03.xsd"};
constexpr GinfesQuery kNotesOfBatch{"ns3:ConsultarLoteRpsEnvio", "servico_consultar_lote_rps_envio_v03.xsd"};
QString ginfesQuery(const GinfesQuery& query, const RpsIssuer& issuer, const QString& protocol);
// Situation and notes together; Fiorilli wants no signature.
QString fiorilliQuery(const RpsIssuer& issuer, const QString& protocol);

// --- Cancellations ---

struct NfseCancellation {
    const RpsIssuer& issuer;
    const StoredOrder& order;
    QString reason;
};
QString ginfesCancellation(const NfseCancellation& cancellation);
QString rioCancellation(const NfseCancellation& cancellation);
QString fiorilliCancellation(const NfseCancellation& cancellation);
QString dsfCancellation(const NfseCancellation& cancellation);
