// What the reports of file runs have alike: counts at the end.
#pragma once

#include "framework/reports/text_report.h"

constexpr int KFUNCAO_LEITURAdeARQUIVOS = 97, KFUNCAO_GRAVACAOdeARQUIVOS = 146;  // rights

// The caption with its count behind it.
QString counted(const QString& caption, int count);

// Lines of the closing section, at the report's COLAUX. An empty one sets the next apart.
void printClosingLines(TznPRINT& report, const QStringList& lines);
