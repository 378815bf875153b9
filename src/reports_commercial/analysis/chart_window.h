// The window in which the user looks at a chart, changes its look, prints and saves it.
#pragma once

#include "platform/pages/page_document.h"
#include "reports_commercial/analysis/chart.h"

// The chart has at least one point.
void showChartWindow(const QString& caption, const Chart& chart);

// One sheet on its side, with the chart as it looks in a view of this size.
PageDocument chartPage(const QString& title, const Chart& chart, QSize size);
