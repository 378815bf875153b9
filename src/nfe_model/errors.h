// What the document model throws when its caller must not go on. The text is for the user.
#pragma once

#include <QString>
#include <stdexcept>

class DocumentError : public std::runtime_error {
  public:
    explicit DocumentError(const QString& text) : std::runtime_error(text.toStdString()) {}
    QString message() const { return QString::fromUtf8(what()); }
};

// From the invoice, its settings and its printouts
class ENFeException : public DocumentError {
    using DocumentError::DocumentError;
};
// From the checks of "nfe_model/document_formats.h"
class EDFeException : public DocumentError {
    using DocumentError::DocumentError;
};
