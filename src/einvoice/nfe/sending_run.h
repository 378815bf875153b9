// "Remessa": sends the notes of the released orders to the authority.
#pragma once

void AEX_REMESSAXMLPRODUTO();
