// Text on its way into and out of the elements of an XML file.
#pragma once

#include <QString>

// Text fit for an element. Without accents it keeps only printable characters of ASCII, with them all that
// XML allows; blanks stand for the others.
QString FiltraTextoXML(bool removeSpaces, const QString& text, bool removeAccents);
// The way back: entities by name, also those of accented letters, and by number. An ampersand that was
// escaped twice is read as one, as some senders write it.
QString DesfazFiltroTextoXML(const QString& text);

// Escapes the five special characters, or resolves all entities. On request a text in UTF-8 that was read as
// page 1252 is mended too: "AÃ§o" becomes "Aço".
QString ConverterEntidadesXML(const QString& text, bool decode, bool isUtf8 = false);

// What stands between <name> and </name>, the first time; empty when there is no such element.
QString ConteudoDaTag(const QString& text, const QString& name, bool ignoreCase = false);
// The same for an element that may have attributes, in any case, with or without the prefix "ns2:"; on
// request with its tags.
QString ExtrairConteudoTag(const QString& text, const QString& name, bool keepTags = false);
// What stands between the first `start` and the next `end` after it.
QString TextoEntre(const QString& text, const QString& start, const QString& end);
