// The menu's entries for papers that go with a note or a product.
#pragma once

void REL_EMISSAODUPLICATAS();    // trade bills, on their pre-printed forms
void REL_CARTACORRECAOANTIGA();  // a correction letter on paper
void REL_COMPLEMENTONF();        // the serial numbers of the equipment that a note has sold
void REL_CODIGOBARRASPRODUTO();  // labels with the products' EAN-13
