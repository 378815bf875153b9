// Standard histories: numbered texts for entries and documents.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTBHIS;

// A text for documents: free text, or codes of standard histories separated by commas, which must exist. The
// reason is in KMENS_GERAL.
bool HISTORICO_CONSISTE_TEXTO(const QString& text);
