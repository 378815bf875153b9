// The printers of this machine, as long as it lives. They keep their jobs.
#pragma once

#include <QStringList>
#include <functional>

class InstalledPrinter {
  public:
    struct Job {
        QString printer, title;
        QStringList options;  // "sides=two-sided-long-edge"
        QByteArray pdf;
    };

    explicit InstalledPrinter(const QStringList& names = {"BALCAO"});  // the first one is the default
    ~InstalledPrinter();
    InstalledPrinter(const InstalledPrinter&) = delete;
    InstalledPrinter& operator=(const InstalledPrinter&) = delete;

    std::function<bool(const Job&)> takes = [](const Job&) { return true; };  // or refuses the job
    QList<Job> jobs;                                                          // that were taken
};
