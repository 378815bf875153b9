// "Status do Sistema": what support asks for on the telephone. Nothing can be changed there.
#pragma once

#include <QStringList>

void INS_STATUS();

// The lines of two of its pages, each sorted: how many records every table of this module has, and where the
// tables are.
QStringList PREPARA_NUMEROdeREGISTROS();
QStringList PREPARA_DIRETORIOSdosARQUIVOS();
