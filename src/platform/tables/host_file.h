// An open file of the host, read and written by position, with locks on its bytes.
#pragma once

#include <unistd.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>

// Something that belongs to this process alone: one that has split off starts without it, as it does without
// locks.
template <class Thing>
Thing& ofThisProcess() {
    static Thing thing;
    static pid_t owner = getpid();
    if (std::exchange(owner, getpid()) != getpid()) thing = {};
    return thing;
}

class HostFile {
  public:
    enum class Access {
        Read,
        ReadWrite,
        Ensure,
        Create
    };  // Ensure: made when missing; Create: new or emptied

    HostFile() = default;
    HostFile(HostFile&& other) noexcept;
    HostFile& operator=(HostFile&& other) noexcept;
    ~HostFile();

    // False when there is no such file or it may not be opened so.
    bool open(const std::string& path, Access access);
    // A file in memory that nobody else sees and that ends with this object.
    void openInMemory();
    void close();
    bool isOpen() const { return m_descriptor >= 0; }
    const std::string& path() const { return m_path; }
    // Takes the place of another file, which ends for all who open it from now on.
    void replace(const std::string& path);

    // Reads what is there, less than `size` at the end of the file. A failing device throws CorruptFile.
    size_t read(void* to, size_t size, uint64_t offset) const;
    // Reads bytes that the file is known to have, without a call of the system where the file lies on this
    // machine. False when they are not there after all.
    bool readKnown(void* to, size_t size, uint64_t offset) const;
    bool isQuick() const { return !m_remote; }  // whether readKnown() costs next to nothing
    // Throws NoSpace when not everything could be written.
    void write(const void* from, size_t size, uint64_t offset);
    uint64_t size() const;
    void resize(uint64_t size);
    void sync();     // returns when all that was written here is on the disk
    void syncAll();  // the same for what others have written

    // Locks belong to this open file: two of one process exclude each other like those of two stations.
    enum class Lock { Shared, Exclusive };
    bool tryLock(uint64_t byte, Lock lock);
    void lock(uint64_t byte, Lock lock);  // waits
    // Asked each time that a lock has kept the program waiting for long, which only a station that hangs
    // does. False gives up: the lock throws InUse. Nothing: waits on.
    static inline std::function<bool(const std::string& path)> onLongWait;
    void unlock(uint64_t byte);
    bool isLockedByOthers(uint64_t byte);

    // On the disk of another machine the host notices foreign changes only when it takes a lock.
    bool isRemote() const { return m_remote; }

    // The same number for every way to open one file; 0 when the file has been removed since.
    struct Identity {
        uint64_t device = 0, file = 0;
        auto operator<=>(const Identity&) const = default;
    };
    Identity identity() const;
    bool isRemoved() const;

  private:
    void map(uint64_t length) const;
    void unmap() const;

    int m_descriptor = -1;
    mutable unsigned char* m_mapped = nullptr;  // the file in memory, and some room for its growth
    mutable uint64_t m_mappedLength = 0;
    mutable bool m_remote = false;
    bool m_isWritten = false;
    std::string m_path;
};
