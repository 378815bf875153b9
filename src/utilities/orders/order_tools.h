// Small tools beside the daily work on orders and quotes.
#pragma once

// Release the documents whose discount lies beyond the limits.
void FATURPED_APROVACAO();
void FATURCTV_APROVACAO();

// The last purchase of pre-printed invoice forms, and when the next one is due.
void CTR_FORMULARIO();
