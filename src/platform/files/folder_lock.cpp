#include "platform/files/folder_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>

// The lock lies on a file of its own: the files that it protects are replaced, and a lock would go with the
// old ones. It ends with the process, however that dies.
FolderLock::FolderLock(const QString& hostFolder)
    : m_file(open(QFile::encodeName(hostFolder + "/.lock").constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) {
    if (m_file < 0) return;
    struct flock whole {};
    whole.l_type = F_WRLCK;
    whole.l_whence = SEEK_SET;
    const QDeadlineTimer deadline(10000);
    while (!(m_held = fcntl(m_file, F_OFD_SETLK, &whole) == 0) && !deadline.hasExpired()) QThread::msleep(10);
}

FolderLock::~FolderLock() {
    if (m_file >= 0) close(m_file);
}
