// Texts split into lists, wrapped into lines and joined again.
#pragma once

#include <QStringList>

QStringList STRINGtoARRAY_COM_DELIMITADOR(const QString& text, QChar delimiter);
// Pieces of 40 characters.
QStringList STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(const QString& text);
// Lines of at most `width` characters, broken at the delimiter where there is one.
QStringList STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(const QString& text, const QString& delimiter, int width);
// Leaves out empty texts.
QString ARRAYtoSTRING(const QStringList& texts, const QString& delimiter);
// Whether splitting and joining gives the text back.
bool VERIFICA_SEehARRAY(const QString& text, QChar delimiter);
// Index of the text, -1 when absent.
int LOCALIZA_STRINGnaMATRIZ(const QStringList& texts, const QString& text);
// Sorts by character codes.
void OBR_CLASSIFICA_MATRIZ(QStringList& texts);
