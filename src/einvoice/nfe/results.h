// "Retorno": finds out what has become of the notes that were sent, and issues and posts the authorised ones.
#pragma once

void AEX_RETORNOXMLPRODUTO();
