// The window that shows a document before it is printed, saved or sent.
#pragma once

#include <QString>
#include <functional>

class PageDocument;

struct PreviewOptions {
    QString caption = {};        // the document's title when empty
    QString fileName = {};       // proposed for the PDF file, likewise
    int zoom = 100;              // per cent
    bool stripedPaper = false;   // pale bands under the lines, only on the screen
    bool pinFeedStrips = false;  // the look of fan-fold paper with its feed holes, only on the screen

    // Called by the button "E-mail", and tells whether it was sent; without it there is no such button.
    std::function<bool(const PageDocument&)> sendMail = {};
    // Called with the stored path after a PDF was saved.
    std::function<void(const QString&)> saved = {};
};

// Shows the document and returns when the user closes the window: true when he has printed, saved or mailed
// it there, false when he has only looked at it.
bool showPreview(const PageDocument& document, const PreviewOptions& options = {});
