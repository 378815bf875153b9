#include "platform/files/station_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>

#include "platform/files/stored_path.h"

// The lock ends with the process, however that dies.
StationLock::StationLock(const QString& path, int patience, Sharing sharing)
    : m_file(open(QFile::encodeName(files::hostPath(path)).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) {
    if (m_file < 0) return;
    struct flock whole {};
    whole.l_type = sharing == Alone ? F_WRLCK : F_RDLCK;
    whole.l_whence = SEEK_SET;
    const QDeadlineTimer deadline(patience);
    while (!(m_held = fcntl(m_file, F_OFD_SETLK, &whole) == 0) && !deadline.hasExpired()) QThread::msleep(10);
}

StationLock::~StationLock() {
    if (m_file >= 0) close(m_file);
}
