// The window in which the user looks at a diagram, changes its look, prints and saves it.
#pragma once

#include "platform/pages/page_document.h"
#include "reports_commercial/analysis/diagram.h"

// The diagram has at least one point.
void showDiagramWindow(const QString& caption, const Diagram& diagram);

// One sheet on its side, with the diagram as it looks in a view of this size.
PageDocument diagramPage(const QString& title, const Diagram& diagram, QSize size);
