// The check-up that sets tax margins, IPI rates or table costs of all products to zero, or counts them first.
#pragma once

void ZERA_VALORES_INDIVIDUALMENTE();
