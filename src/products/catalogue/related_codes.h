// The codes by which customers and suppliers know our products, and how their units convert into ours.
#pragma once

#include "framework/registers/register.h"
#include "framework/text/texts.h"

extern const Register ESTOQCRE;

// The code that a customer ("C") or supplier ("F") has for a product. Without one: our own where a code is
// mandatory (NF-e), else nothing, or "-----" with contCOMPLEMENTO_PADRAO (quotes, reports).
QString PESQ_CODIGO_RELACIONADO(const QString& product, const QString& kind, const QString& party,
                                TtpinfOBRIG mandatory, TcontCAMPO whenEmpty = contNAO_TEM_TRATAMENTO);

void ESTOQCRE_MANUT();
void ESTOQCRE_LISTA();
