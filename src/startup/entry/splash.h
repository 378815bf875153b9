// The picture that stands on the screen while the program loads.
#pragma once

#include <QFrame>

class TFORMSPLASH : public QFrame {
  public:
    TFORMSPLASH();  // shows itself at once
};
