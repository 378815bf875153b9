// Cancelling an NFS-e at the city.
#pragma once

#include <QString>

class TznNFEMeNFES;
struct StoredOrder;

inline const QString kCancellationCaption = "Cancelamento de Nota Fiscal";

// Whether the order's note is one that the city's web service has taken.
bool wasSentToCity(const StoredOrder& order);
// Whether the city has a note of it, or may have made one of the RPS that it got by either way.
bool mayHaveNoteAtCity(const StoredOrder& order);

// Whether the provider has confirmed it, in so many words. A refusal is shown. São Paulo is not asked.
[[nodiscard]] bool cancelAtCity(TznNFEMeNFES& services, const StoredOrder& order, const QString& reason);
