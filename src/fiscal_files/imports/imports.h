// Files that other systems hand in. Each run lists what it has refused, and why.
#pragma once

// The published table of the tax burden, from the maker's site into classifications and municipal services.
// False: the file has yet to be read. Whoever may read it can also decline.
bool AEX_LEITURACARGATRIBUTARIA();
// Prices and weights of products in the price tables.
void PRECO_LE_ARQEXTERNO();
// Sales orders, with their customers.
void AEX_LE_PEDIDOS();
