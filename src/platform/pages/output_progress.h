// Saving and printing while the user waits. A long document shows how far it is, in a small window whose
// button, or Esc, stops the work.
#pragma once

class PageDocument;
class QPrinter;
class QString;

// The user has been told of a stop; of a failure the caller tells him.
enum class OutputResult { Done, Stopped, Failed };

// See writePdf and printDocument.
[[nodiscard]] OutputResult writePdfWithProgress(const PageDocument& document, const QString& path);
[[nodiscard]] OutputResult printWithProgress(const PageDocument& document);
[[nodiscard]] OutputResult printWithProgress(const PageDocument& document, QPrinter& printer);
