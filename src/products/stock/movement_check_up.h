// The check-up of the stock movements.
#pragma once

// Completes what movements lack, and makes the products that they name and that are missing; it changes no
// balance. Returns how many products it has made.
int MOV_CKPBATIMENTO();
