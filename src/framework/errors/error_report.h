// The last line of the program: an error that no routine has handled is shown, mailed to the maker, and ends
// the program in good order.
#pragma once

#include <QApplication>
#include <exception>

// Does not come back. Needs nothing but the application object: no login, no company, no table. An error that
// happens while another one is being reported is left out.
void ERR_TRATAERROS(const std::exception_ptr& error);

// For an error that has come out of a window's handler: when the disk is full, the server is gone or a value
// does not fit its column, and a window with what was being typed is still open, the user may put that right
// and go on. False: it has to be reported.
bool userGoesOn(const std::exception_ptr& error);

// The application object of the program: whatever an event handler throws ends there.
class Application : public QApplication {
  public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override;
};
