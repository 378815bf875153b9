// Draws the sheets of one note.
#pragma once

class PageDocument;
class TNFeDANFERaveCB;
struct TNFe;

void drawDanfe(PageDocument& document, const TNFe& note, const TNFeDANFERaveCB& options);
