#include "platform/tables/host_file.h"

#include <fcntl.h>
#include <linux/aio_abi.h>
#include <linux/magic.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cerrno>
#include <chrono>
#include <csetjmp>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <thread>
#include <utility>

#include "platform/tables/table_error.h"

namespace {

constexpr size_t headLength = 512;
constexpr int repeatsWorthMapping = 32;

[[noreturn]] void fail(int code, const char* sentence, const std::string& path) {
    throw TableError(code, QString::fromUtf8(sentence), QString::fromStdString(path));
}

[[noreturn]] void failToWrite(const std::string& path) {
    fail(TableError::NoSpace, "O arquivo não pode ser gravado. Verifique o espaço em disco.", path);
}

// What is no file system of this machine is taken for one of another: that is only slower.
bool isOfAnotherMachine(const struct statfs& system) {
    constexpr unsigned long local[] = {EXT4_SUPER_MAGIC,  XFS_SUPER_MAGIC,   BTRFS_SUPER_MAGIC,
                                       F2FS_SUPER_MAGIC,  TMPFS_MAGIC,       OVERLAYFS_SUPER_MAGIC,
                                       EXFAT_SUPER_MAGIC, MSDOS_SUPER_MAGIC, ECRYPTFS_SUPER_MAGIC};
    return HostFile::takesAllForRemote ||
           std::ranges::find(local, static_cast<unsigned long>(system.f_type)) == std::end(local);
}

// A file server is asked only once. Another disk may get its number later: that one is only slower then.
bool isOnAnotherMachine(int file, dev_t disk) {
    static std::set<dev_t> known;
    if (HostFile::takesAllForRemote || known.contains(disk)) return true;
    struct statfs system {};
    const bool isRemote = fstatfs(file, &system) != 0 || isOfAnotherMachine(system);
    if (isRemote) known.insert(disk);
    return isRemote;
}

struct flock byteRange(uint64_t first, uint64_t last, short type) {
    struct flock range {};
    range.l_type = type;
    range.l_whence = SEEK_SET;
    range.l_start = static_cast<off_t>(first);
    range.l_len = static_cast<off_t>(last - first + 1);
    return range;
}

// The system reports a failing disk, or a file that another program has cut, by a signal to whoever reads its
// mapped memory. Only the copying below does that, and takes it as an answer. Without `volatile` the compiler
// would leave out what only the handler reads.
thread_local sigjmp_buf* volatile copying = nullptr;

void onBusError(int signal, siginfo_t*, void*) {
    if (copying) siglongjmp(*copying, 1);
    std::signal(signal, SIG_DFL);
}

bool copyMapped(void* to, const void* from, size_t size) {
    [[maybe_unused]] static const bool isReady = [] {
        struct sigaction action {};
        action.sa_sigaction = onBusError;
        action.sa_flags = SA_SIGINFO | SA_NODEFER;
        return sigaction(SIGBUS, &action, nullptr) == 0;
    }();
    sigjmp_buf back;
    if (sigsetjmp(back, 0)) {
        copying = nullptr;
        return false;
    }
    copying = &back;
    std::memcpy(to, from, size);
    copying = nullptr;
    return true;
}

// Through which the system takes several orders at once.
struct DiskQueue {
    static constexpr long mostOrders = 64;
    aio_context_t context = 0;
    bool isOpen = syscall(SYS_io_setup, mostOrders, &context) == 0;
};

}  // namespace

unsigned timesForked() {
    static unsigned times = 0;
    [[maybe_unused]] static const int isReady = pthread_atfork(nullptr, nullptr, [] { ++times; });
    return times;
}

HostFile::HostFile(HostFile&& other) noexcept
    : m_descriptor(std::exchange(other.m_descriptor, -1)),
      m_head(std::exchange(other.m_head, nullptr)),
      m_mapped(std::exchange(other.m_mapped, {})),
      m_remote(other.m_remote),
      m_hasWritten(other.m_hasWritten),
      m_sizeWhenOpened(other.m_sizeWhenOpened),
      m_identity(other.m_identity),
      m_locked(std::move(other.m_locked)),
      m_path(std::move(other.m_path)) {}

HostFile& HostFile::operator=(HostFile&& other) noexcept {
    if (this != &other) {
        close();
        m_descriptor = std::exchange(other.m_descriptor, -1);
        m_head = std::exchange(other.m_head, nullptr);
        m_mapped = std::exchange(other.m_mapped, {});
        m_remote = other.m_remote;
        m_hasWritten = other.m_hasWritten;
        m_sizeWhenOpened = other.m_sizeWhenOpened;
        m_identity = other.m_identity;
        m_locked = std::move(other.m_locked);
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
    m_identity = {info.st_dev, info.st_ino};
    m_sizeWhenOpened = uint64_t(info.st_size);
    m_remote = isOnAnotherMachine(m_descriptor, info.st_dev);
    return true;
}

bool HostFile::isRemoteFolder(const std::string& folder) {
    struct statfs system {};
    return statfs(folder.c_str(), &system) != 0 || isOfAnotherMachine(system);
}

void HostFile::openInMemory() {
    close();
    m_descriptor = memfd_create("temporary", MFD_CLOEXEC);
    if (m_descriptor < 0) fail(TableError::NoSpace, "Não há memória para um índice temporário.", {});
    m_remote = false;
    m_path.clear();
}

void HostFile::close() {
    if (m_head) munmap(std::exchange(m_head, nullptr), headLength);
    unmap();
    if (m_descriptor >= 0) ::close(m_descriptor);
    m_descriptor = -1;
    m_locked.clear();
}

void HostFile::replace(const std::string& path, HostFile* former) {
    struct stat info {};
    if (stat(path.c_str(), &info) == 0) fchmod(m_descriptor, info.st_mode & 0777);
    const auto isDone = [&] { return rename(m_path.c_str(), path.c_str()) == 0; };
    const auto closeFormer = [&] { return former && m_remote && (former->close(), true); };
    if (!isDone() && !(closeFormer() && isDone()))
        fail(TableError::NoSpace, "O arquivo não pode ser substituído. Verifique as permissões.", path);
    m_path = path;
    // What is written from now on may rely on the new file: its name must not get lost with the power. File
    // servers see to that themselves, and may refuse.
    const int folder = ::open(path.substr(0, path.rfind('/') + 1).c_str(), O_RDONLY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    ::close(folder);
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
    if (onRead) onRead(m_path, done);
    return done;
}

bool HostFile::readHead(void* to, size_t size, size_t offset) const {
    assert(offset + size <= headLength);
    if (!m_head && !m_remote) {
        void* mapped = mmap(nullptr, headLength, PROT_READ, MAP_SHARED, m_descriptor, 0);
        if (mapped != MAP_FAILED) m_head = mapped;
    }
    if (!m_head) return read(to, size, offset) == size;
    // What the head says is about all that was read before it, and nothing that is read after it.
    std::atomic_thread_fence(std::memory_order_acquire);
    const bool isThere = copyMapped(to, static_cast<const char*>(m_head) + offset, size);
    std::atomic_thread_fence(std::memory_order_acquire);
    return isThere;
}

// Room beyond the file's end costs nothing.
bool HostFile::map(uint64_t size) const {
    constexpr uint64_t room = 1 << 30;
    if (size <= m_mapped.size) return true;
    std::vector<Region> regions = std::move(m_mapped.regions);
    unmap();
    size = std::max(size, m_sizeWhenOpened) * 2 + room;
    void* mapped = mmap(nullptr, size, PROT_READ, MAP_SHARED | MAP_NORESERVE, m_descriptor, 0);
    if (mapped == MAP_FAILED) return false;
    std::ranges::replace_if(regions, &Region::isInPlace, Region());
    regions.resize(size / regionLength + 1);
    m_mapped = {static_cast<unsigned char*>(mapped), size, std::move(regions)};
    return true;
}

void HostFile::unmap() const {
    if (m_mapped.begin) munmap(m_mapped.begin, m_mapped.size);
    m_mapped = {};
}

// Page by page, as they are first read, they would cost many times what they do together. But the first look at
// each costs more than a call: who passes by once, such as a report that looks up each note's customer, is better
// off without them.
void HostFile::expectMoreReads(uint64_t offset) const {
    if (m_remote) return;
    const size_t place = offset / regionLength;
    if (place >= m_mapped.regions.size()) m_mapped.regions.resize(place + 1);
    Region& region = m_mapped.regions[place];
    const size_t page = offset % regionLength / pageLength;
    const bool wasRead = region.wasRead[page];
    region.wasRead[page] = true;
    if (region.isInPlace || !wasRead || ++region.readAgain < repeatsWorthMapping) return;
    region = {};
    const uint64_t begin = place * regionLength, end = std::min(begin + regionLength, size());
    if (begin < end && map(end) && madvise(m_mapped.begin + begin, end - begin, MADV_POPULATE_READ) == 0)
        m_mapped.regions[place].isInPlace = true;
}

bool HostFile::readMapped(void* to, size_t size, uint64_t offset) const {
    const uint64_t end = offset + size;
    if (end > m_mapped.size || !m_mapped.regions[offset / regionLength].isInPlace ||
        !m_mapped.regions[(end - 1) / regionLength].isInPlace)
        return false;
    if (copyMapped(to, m_mapped.begin + offset, size)) return true;
    unmap();  // the file has become shorter
    return false;
}

void HostFile::write(const void* from, size_t size, uint64_t offset) {
    size_t done = 0;
    m_hasWritten = true;
    while (done < size) {
        const ssize_t part = pwrite(m_descriptor, static_cast<const char*>(from) + done, size - done,
                                    static_cast<off_t>(offset + done));
        if (part > 0) {
            done += static_cast<size_t>(part);
        } else if (part == 0 || errno != EINTR) {
            failToWrite(m_path);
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
    if (ftruncate(m_descriptor, static_cast<off_t>(size)) != 0) failToWrite(m_path);
}

void HostFile::sync() {
    if (fdatasync(m_descriptor) != 0) failToWrite(m_path);
    m_hasWritten = false;
}

void HostFile::sync(const std::vector<HostFile*>& files) {
    const DiskQueue& queue = ofThisProcess<DiskQueue>();
    std::vector<iocb> orders(files.size());
    std::vector<iocb*> places;
    for (size_t i = 0; i < files.size(); ++i) {
        orders[i].aio_lio_opcode = IOCB_CMD_FDSYNC;
        orders[i].aio_fildes = uint32_t(files[i]->m_descriptor);
        orders[i].aio_data = i;
        places.push_back(&orders[i]);
    }
    const bool isWorthIt = queue.isOpen && files.size() > 1;
    const long taken = isWorthIt ? syscall(SYS_io_submit, queue.context, files.size(), places.data()) : 0;
    // Those that the system does not take so.
    std::vector<HostFile*> others(files.begin() + std::max(taken, 0L), files.end());
    const HostFile* failed = nullptr;
    std::vector<io_event> events(size_t(std::max(taken, 0L)));
    for (size_t done = 0; done < events.size();) {  // a signal may end the wait early
        const size_t left = events.size() - done;
        done += size_t(std::max(
            0L, syscall(SYS_io_getevents, queue.context, left, left, events.data() + done, nullptr)));
    }
    for (const io_event& event : events) {
        HostFile* file = files[event.data];
        if (event.res == -EINVAL || event.res == -EOPNOTSUPP)
            others.push_back(file);
        else if (event.res != 0)
            failed = file;
        else
            file->m_hasWritten = false;
    }
    for (HostFile* file : others) file->sync();
    if (failed) failToWrite(failed->m_path);
}

void HostFile::handOver() {
    constexpr unsigned untilItIsThere =
        SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    if (!m_remote || !m_hasWritten) return;
    if (sync_file_range(m_descriptor, 0, 0, untilItIsThere) != 0) failToWrite(m_path);
    m_hasWritten = false;
}

// The hosts of all kinds of file servers exchange their changes with a lock.
void HostFile::meetOthers() {
    constexpr uint64_t meetingByte = 0x7FFFFFFE;
    if (!m_remote) return;
    lock(meetingByte, Lock::Shared);
    unlock(meetingByte);
}

uint16_t HostFile::startOfMachine() const {
    static const uint16_t here = [] {
        std::string id;
        std::ifstream("/proc/sys/kernel/random/boot_id") >> id;
        return id.empty() ? unknownStart : uint16_t(1 + std::hash<std::string>()(id) % (unknownStart - 1));
    }();
    return m_remote ? unknownStart : here;
}

bool HostFile::tryLock(uint64_t first, uint64_t last, Lock lock) {
    assert(m_locked.lower_bound(first) == m_locked.upper_bound(last));
    struct flock range = byteRange(first, last, lock == Lock::Shared ? F_RDLCK : F_WRLCK);
    while (fcntl(m_descriptor, F_OFD_SETLK, &range) != 0) {
        if (errno == EINTR) continue;
        if (errno == EAGAIN || errno == EACCES) return false;
        fail(TableError::CorruptFile, "O arquivo não pode ser bloqueado. Verifique o disco ou a rede.",
             m_path);
    }
    for (uint64_t byte = first; byte <= last; ++byte) m_locked.insert(byte);
    return true;
}

void HostFile::lock(uint64_t byte, Lock lock) {
    using namespace std::chrono;
    constexpr microseconds shortest(20), longest(1000);
    constexpr seconds patience(20);
    auto limit = steady_clock::now() + patience;
    for (microseconds pause = shortest; !tryLock(byte, lock); pause = std::min(pause * 2, longest)) {
        std::this_thread::sleep_for(pause);
        if (steady_clock::now() < limit || !onLongWait) continue;
        if (!onLongWait(m_path))
            fail(TableError::InUse, "O arquivo está preso por outro equipamento, que não responde.", m_path);
        limit = steady_clock::now() + patience;
    }
}

void HostFile::unlock(uint64_t first, uint64_t last) {
    const auto begin = m_locked.lower_bound(first), end = m_locked.upper_bound(last);
    if (begin == end) return;
    struct flock range = byteRange(first, last, F_UNLCK);
    fcntl(m_descriptor, F_OFD_SETLK, &range);
    m_locked.erase(begin, end);
}

bool HostFile::isLockedByOthers(uint64_t byte) {
    assert(!m_locked.contains(byte));
    struct flock range = byteRange(byte, byte, F_WRLCK);
    return fcntl(m_descriptor, F_OFD_GETLK, &range) != 0 || range.l_type != F_UNLCK;
}

bool HostFile::isSurelySoleHolderOf(uint64_t byte) const {
    struct flock range = byteRange(byte, byte, F_WRLCK);
    return !m_remote && fcntl(m_descriptor, F_OFD_GETLK, &range) == 0 && range.l_type == F_UNLCK;
}

HostFile::Identity HostFile::identityOf(const std::string& path) {
    struct stat info {};
    if (stat(path.c_str(), &info) != 0) return {};
    return {info.st_dev, info.st_ino};
}

bool HostFile::isRemoved() const {
    struct stat info {};
    return fstat(m_descriptor, &info) != 0 || info.st_nlink == 0;
}

bool HostFile::isOlderThan(const HostFile& other) const {
    struct stat own {
    }, others{};
    return fstat(m_descriptor, &own) != 0 || fstat(other.m_descriptor, &others) != 0 ||
           std::pair(own.st_mtim.tv_sec, own.st_mtim.tv_nsec) <
               std::pair(others.st_ctim.tv_sec, others.st_ctim.tv_nsec);
}
