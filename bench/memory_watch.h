// The most memory that this process has held, without the pages of mapped files. Another process does the
// looking, so that it costs the measured one neither time nor reads.
#pragma once

#include <malloc.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QFile>
#include <atomic>
#include <csignal>

// A number of a process's "status" or "io".
inline double ofProcess(pid_t process, const char* file, const char* name) {
    QFile figures(QString("/proc/%1/%2").arg(process).arg(file));
    if (!figures.open(QIODevice::ReadOnly)) return 0;
    return QString(figures.readAll()).section(name, 1).simplified().section(' ', 0, 0).toDouble();
}

class MemoryWatch {
  public:
    MemoryWatch() : m_watcher(fork()) {
        if (m_watcher < 0) qFatal("no process to watch the memory");
        if (m_watcher > 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        for (;; usleep(5000)) *m_most = std::max(m_most->load(), held());
    }
    ~MemoryWatch() {
        kill(m_watcher, SIGKILL);
        waitpid(m_watcher, nullptr, 0);
        munmap(m_most, sizeof *m_most);
    }

    // Gives back what earlier work has freed, which would else hide the next work's need.
    void restart() {
        malloc_trim(0);
        *m_most = m_start = held();
    }
    double megabytes() const { return *m_most / 1024; }
    double megabytesMore() const { return std::max(0.0, *m_most - m_start) / 1024; }

  private:
    double held() const { return ofProcess(m_process, "status", "RssAnon:"); }

    std::atomic<double>* const m_most =
        new (mmap(nullptr, sizeof *m_most, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
            std::atomic<double>;
    double m_start = 0;
    const pid_t m_process = getpid(), m_watcher;
};
