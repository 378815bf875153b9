// The mail that tells a customer about his NF-e.
#pragma once

#include "orders/record/order.h"

// ftEMISSAO: authorised or denied; ftCANCELAMENTO; ftMANUTENCAO: a correction letter. Only notes of the
// production environment go to the customer and the order's carrier. Whether it was sent; a failure is shown.
bool ENVIA_EMAIL_SOBRE_NFE(const TmanFATURPED& order, TftFUNCOES kind, const QString& subject,
                           const QStringList& attachments);

// Its text, between letter head and closing.
QStringList nfeMailText(const TmanFATURPED& order, TftFUNCOES kind);
