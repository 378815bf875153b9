#include "platform/tables/host_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <utility>

#include "platform/tables/table_error.h"

namespace {

[[noreturn]] void fail(int code, const char* sentence, const std::string& path) {
    throw TableError(code, QString::fromUtf8(sentence), QString::fromStdString(path));
}

bool isOfAnotherMachine(int descriptor) {
    struct statfs system {};
    if (fstatfs(descriptor, &system) != 0) return false;
    switch (static_cast<unsigned long>(system.f_type)) {
        case NFS_SUPER_MAGIC:
        case SMB_SUPER_MAGIC:
        case CIFS_SUPER_MAGIC:
        case SMB2_SUPER_MAGIC:
        case FUSE_SUPER_MAGIC:
        case V9FS_MAGIC:
            return true;
        default:
            return false;
    }
}

struct flock byteRange(uint64_t byte, short type) {
    struct flock range {};
    range.l_type = type;
    range.l_whence = SEEK_SET;
    range.l_start = static_cast<off_t>(byte);
    range.l_len = 1;
    return range;
}

}  // namespace

HostFile::HostFile(HostFile&& other) noexcept
    : m_descriptor(std::exchange(other.m_descriptor, -1)),
      m_remote(other.m_remote),
      m_isWritten(other.m_isWritten),
      m_path(std::move(other.m_path)) {}

HostFile& HostFile::operator=(HostFile&& other) noexcept {
    if (this != &other) {
        close();
        m_descriptor = std::exchange(other.m_descriptor, -1);
        m_remote = other.m_remote;
        m_isWritten = other.m_isWritten;
        m_path = std::move(other.m_path);
    }
    return *this;
}

HostFile::~HostFile() {
    close();
}

bool HostFile::open(const std::string& path, Access access) {
    close();
    const int flags = access == Access::Read        ? O_RDONLY
                      : access == Access::ReadWrite ? O_RDWR
                      : access == Access::Ensure    ? O_RDWR | O_CREAT
                                                    : O_RDWR | O_CREAT | O_TRUNC;
    m_descriptor = ::open(path.c_str(), flags | O_CLOEXEC, 0666);
    if (m_descriptor < 0) return false;
    struct stat info {};
    if (fstat(m_descriptor, &info) != 0 || !S_ISREG(info.st_mode)) {
        close();
        return false;
    }
    m_path = path;
    m_remote = isOfAnotherMachine(m_descriptor);
    return true;
}

void HostFile::openInMemory() {
    close();
    m_descriptor = memfd_create("temporary", MFD_CLOEXEC);
    if (m_descriptor < 0) fail(TableError::NoSpace, "Não há memória para um índice temporário.", {});
    m_remote = false;
    m_path.clear();
}

void HostFile::close() {
    if (m_descriptor >= 0) ::close(m_descriptor);
    m_descriptor = -1;
}

void HostFile::replace(const std::string& path) {
    struct stat info {};
    if (stat(path.c_str(), &info) == 0) fchmod(m_descriptor, info.st_mode & 0777);
    if (rename(m_path.c_str(), path.c_str()) != 0)
        fail(TableError::NoSpace, "O arquivo não pode ser substituído. Verifique as permissões.", path);
    m_path = path;
}

size_t HostFile::read(void* to, size_t size, uint64_t offset) const {
    size_t done = 0;
    while (done < size) {
        const ssize_t part = pread(m_descriptor, static_cast<char*>(to) + done, size - done,
                                   static_cast<off_t>(offset + done));
        if (part == 0) break;
        if (part > 0) {
            done += static_cast<size_t>(part);
        } else if (errno != EINTR) {
            fail(TableError::CorruptFile, "O arquivo não pode ser lido. Verifique o disco ou a rede.",
                 m_path);
        }
    }
    return done;
}

void HostFile::write(const void* from, size_t size, uint64_t offset) {
    m_isWritten = true;
    size_t done = 0;
    while (done < size) {
        const ssize_t part = pwrite(m_descriptor, static_cast<const char*>(from) + done, size - done,
                                    static_cast<off_t>(offset + done));
        if (part > 0) {
            done += static_cast<size_t>(part);
        } else if (part == 0 || errno != EINTR) {
            fail(TableError::NoSpace, "O arquivo não pode ser gravado. Verifique o espaço em disco.", m_path);
        }
    }
}

uint64_t HostFile::size() const {
    struct stat info {};
    if (fstat(m_descriptor, &info) != 0)
        fail(TableError::CorruptFile, "O arquivo não pode ser lido. Verifique o disco ou a rede.", m_path);
    return static_cast<uint64_t>(info.st_size);
}

void HostFile::resize(uint64_t size) {
    m_isWritten = true;
    if (ftruncate(m_descriptor, static_cast<off_t>(size)) != 0)
        fail(TableError::NoSpace, "O arquivo não pode ser gravado. Verifique o espaço em disco.", m_path);
}

void HostFile::sync() {
    if (!m_isWritten) return;
    if (fdatasync(m_descriptor) != 0)
        fail(TableError::NoSpace, "O arquivo não pode ser gravado. Verifique o espaço em disco.", m_path);
    m_isWritten = false;
}

bool HostFile::tryLock(uint64_t byte, Lock lock) {
    struct flock range = byteRange(byte, lock == Lock::Shared ? F_RDLCK : F_WRLCK);
    while (fcntl(m_descriptor, F_OFD_SETLK, &range) != 0) {
        if (errno == EINTR) continue;
        if (errno == EAGAIN || errno == EACCES) return false;
        fail(TableError::CorruptFile, "O arquivo não pode ser bloqueado. Verifique o disco ou a rede.",
             m_path);
    }
    return true;
}

void HostFile::lock(uint64_t byte, Lock lock) {
    struct flock range = byteRange(byte, lock == Lock::Shared ? F_RDLCK : F_WRLCK);
    while (fcntl(m_descriptor, F_OFD_SETLKW, &range) != 0) {
        if (errno != EINTR)
            fail(TableError::CorruptFile, "O arquivo não pode ser bloqueado. Verifique o disco ou a rede.",
                 m_path);
    }
}

void HostFile::unlock(uint64_t byte) {
    struct flock range = byteRange(byte, F_UNLCK);
    fcntl(m_descriptor, F_OFD_SETLK, &range);
}

HostFile::Identity HostFile::identity() const {
    struct stat info {};
    if (fstat(m_descriptor, &info) != 0) return {};
    return {info.st_dev, info.st_ino};
}

bool HostFile::isRemoved() const {
    struct stat info {};
    return fstat(m_descriptor, &info) != 0 || info.st_nlink == 0;
}
