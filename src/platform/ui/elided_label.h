// Labels whose text is longer than their place.
#pragma once

class QLabel;

// From now on a line of plain text that does not fit ends in "…", and stands whole in a tool tip. The label's
// text() stays as it is. The style does this to every label.
void elideWhenCut(QLabel& label);
