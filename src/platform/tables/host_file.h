// An open file of the host, read and written by position, with locks on its bytes.
#pragma once

#include <bitset>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

// How often this process, and those that it has come from, have split off from another one.
unsigned timesForked();

// Something that belongs to this process alone: one that has split off starts without it, as it does without
// locks. It is there until the very end, for the tables of static objects.
template <class Thing>
Thing& ofThisProcess() {
    static Thing& thing = *new Thing;
    static unsigned owner = timesForked();
    if (std::exchange(owner, timesForked()) != timesForked()) thing = {};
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
    // Takes the place of the file of that name, which ends for all who open it from now on. Where a file
    // server lets nobody replace an open file, `former` is closed, through which this program has it.
    void replace(const std::string& path, HostFile* former = nullptr);

    // Reads what is there, less than `size` at the end of the file. A failing device throws CorruptFile.
    size_t read(void* to, size_t size, uint64_t offset) const;
    // Reads within the first 512 bytes, for whoever looks there all the time: without a call of the system
    // where the file lies on this machine. False when they are not there.
    bool readHead(void* to, size_t size, size_t offset) const;
    // Reads from the pages that expectMoreReads() has brought into this program's memory. False: read() tells
    // whether the bytes are there.
    bool readMapped(void* to, size_t size, uint64_t offset) const;
    // The processor fetches what lies there while the program does other things.
    void fetchMapped(uint64_t offset) const {
        const uint64_t region = offset / regionLength;
        if (region >= m_mapped.regions.size() || !m_mapped.regions[region].isInPlace) return;
        __builtin_prefetch(m_mapped.begin + offset);
        __builtin_prefetch(m_mapped.begin + offset + 64);
    }
    // To be told of each small read() whose place somebody may come back to. Mapping a region costs as much
    // as a hundred calls, and comes after so many; never where the file lies on another machine.
    void expectMoreReads(uint64_t offset) const;
    // Throws NoSpace when not everything could be written.
    void write(const void* from, size_t size, uint64_t offset);
    uint64_t size() const;
    uint64_t sizeWhenOpened() const { return m_sizeWhenOpened; }
    void resize(uint64_t size);
    void sync();  // returns when all that any station of this machine has written is on the disk
    static void sync(const std::vector<HostFile*>& files);  // hardly takes longer than with one of them

    // On the disk of another machine the host keeps what it has read, and for a while what was written. After
    // handOver() the other machine has that, whatever happens to this one; after meetOthers() this is true
    // for both sides: they see what was written here, and this file shows what they have written.
    void handOver();
    void meetOthers();

    // Locks belong to this open file: two of one process exclude each other like those of two stations. No
    // byte is locked twice or asked about while it is locked here: file servers differ in what comes of it.
    enum class Lock { Shared, Exclusive };
    bool tryLock(uint64_t byte, Lock lock) { return tryLock(byte, byte, lock); }
    bool tryLock(uint64_t first, uint64_t last, Lock lock);  // all or none
    void lock(uint64_t byte, Lock lock);                     // waits
    // Asked each time that a lock has kept the program waiting for long, which only a station that hangs
    // does. False gives up: the lock throws InUse. Nothing: waits on.
    static inline std::function<bool(const std::string& path)> onLongWait;
    void unlock(uint64_t byte) { unlock(byte, byte); }
    // With one call, whichever of them are locked here. What was locked at once must be unlocked at once.
    void unlock(uint64_t first, uint64_t last);
    bool isLockedByOthers(uint64_t byte);
    bool isSurelySoleHolderOf(uint64_t byte) const;  // of a shared lock; never where a file server has it

    bool isRemote() const { return m_remote; }  // on the disk of another machine
    static bool isRemoteFolder(const std::string& folder);
    static inline bool takesAllForRemote = false;  // lets tests go the ways of a shared folder
    // Lets tests and measurements see what would then cross the network.
    static inline std::function<void(const std::string& path, size_t bytes)> onRead;
    // Stands for the present run of the machine that has the disk.
    uint16_t startOfMachine() const;
    static constexpr uint16_t unknownStart = 0xFFFF;  // of all other machines

    // The same for every way to open one file.
    struct Identity {
        uint64_t device = 0, file = 0;
        auto operator<=>(const Identity&) const = default;
    };
    const Identity& identity() const { return m_identity; }
    static Identity identityOf(const std::string& path);
    bool isRemoved() const;
    bool isOlderThan(const HostFile& other) const;  // last written before that one came or changed

  private:
    // The file in this program's memory, with room for its growth.
    static constexpr uint64_t regionLength = 2 << 20, pageLength = 4 << 10;
    struct Region {
        std::bitset<regionLength / pageLength> wasRead;  // page by page
        int readAgain = 0;                               // how often one of them was
        bool isInPlace = false;
    };
    struct Mapping {
        unsigned char* begin = nullptr;
        uint64_t size = 0;
        std::vector<Region> regions;
    };
    bool map(uint64_t size) const;
    void unmap() const;

    int m_descriptor = -1;
    mutable void* m_head = nullptr;  // the file's first page in memory, once it was asked for
    mutable Mapping m_mapped;
    bool m_remote = false;
    bool m_hasWritten = false;  // since the last handOver()
    uint64_t m_sizeWhenOpened = 0;
    Identity m_identity;
    std::set<uint64_t> m_locked;  // to notice a byte that is locked twice
    std::string m_path;
};
