// The calls that would go to a file server, if the tables lay on one.
#pragma once

#include <QMap>
#include <QString>

// Counts them, and lets each take the microseconds of DELAY. In the measuring program the functions of the
// system that work on files are its own, which pass on what they are asked.
class ServerCalls {
  public:
    // Of files below this folder only.
    explicit ServerCalls(const QString& hostFolder);
    ~ServerCalls();

    int count() const;
    // With CALLS=1 one line for each kind of call and file.
    void print() const;
};
