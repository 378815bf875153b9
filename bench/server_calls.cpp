#include "server_calls.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cstdarg>
#include <cstdio>
#include <map>
#include <mutex>
#include <string>

namespace {

struct Counting {
    std::mutex mutex;
    std::string folder;
    std::map<int, std::string> files;  // by descriptor
    std::map<std::pair<std::string, std::string>, int> calls;
    int delay = 0;
};

Counting& counting() {
    static Counting& one = *new Counting;
    return one;
}

void note(const char* kind, const std::string& path) {
    Counting& all = counting();
    int delay = 0;
    {
        const std::lock_guard lock(all.mutex);
        if (all.folder.empty() || path.compare(0, all.folder.size(), all.folder) != 0) return;
        const std::string name = path.substr(path.rfind('/') + 1);
        ++all.calls[{kind, name}];
        delay = all.delay;
    }
    if (delay) {
        timespec from{}, now{};
        clock_gettime(CLOCK_MONOTONIC, &from);
        do clock_gettime(CLOCK_MONOTONIC, &now);
        while ((now.tv_sec - from.tv_sec) * 1000000 + (now.tv_nsec - from.tv_nsec) / 1000 < delay);
    }
}

void note(const char* kind, int descriptor) {
    std::string path;
    {
        const std::lock_guard lock(counting().mutex);
        const auto known = counting().files.find(descriptor);
        if (known == counting().files.end()) return;
        path = known->second;
    }
    note(kind, path);
}

int opened(int descriptor, const char* path) {
    note("open", path);
    const std::lock_guard lock(counting().mutex);
    if (descriptor >= 0) counting().files[descriptor] = path;
    return descriptor;
}

template <class Function>
Function* next(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

// `first` says which file it is: a path or a descriptor.
#define PASS_ON(result, name, kind, parameters, first, arguments, specification) \
    extern "C" result name parameters specification {                            \
        static const auto real = next<result parameters>(#name);                 \
        note(kind, first);                                                       \
        return real arguments;                                                   \
    }

#define PASS_OPENING(name)                                                \
    extern "C" int name(const char* path, int flags, ...) {               \
        static const auto real = next<int(const char*, int, ...)>(#name); \
        va_list more;                                                     \
        va_start(more, flags);                                            \
        const int mode = va_arg(more, int);                               \
        va_end(more);                                                     \
        return opened(real(path, flags, mode), path);                     \
    }
PASS_OPENING(open)
PASS_OPENING(open64)

#define PASS_OPENING_AT(name)                                                  \
    extern "C" int name(int folder, const char* path, int flags, ...) {        \
        static const auto real = next<int(int, const char*, int, ...)>(#name); \
        va_list more;                                                          \
        va_start(more, flags);                                                 \
        const int mode = va_arg(more, int);                                    \
        va_end(more);                                                          \
        return opened(real(folder, path, flags, mode), path);                  \
    }
PASS_OPENING_AT(openat)
PASS_OPENING_AT(openat64)

#define PASS_CONTROL(name)                                                                           \
    extern "C" int name(int file, int what, ...) {                                                   \
        static const auto real = next<int(int, int, ...)>(#name);                                    \
        va_list more;                                                                                \
        va_start(more, what);                                                                        \
        void* argument = va_arg(more, void*);                                                        \
        va_end(more);                                                                                \
        if (what == F_OFD_SETLK || what == F_OFD_GETLK)                                              \
            note(static_cast<struct flock*>(argument)->l_type == F_UNLCK ? "unlock" : "lock", file); \
        return real(file, what, argument);                                                           \
    }
PASS_CONTROL(fcntl)
PASS_CONTROL(fcntl64)

extern "C" int close(int file) {
    static const auto real = next<int(int)>("close");
    note("close", file);
    {
        const std::lock_guard lock(counting().mutex);
        counting().files.erase(file);
    }
    return real(file);
}

PASS_ON(ssize_t, pread, "read", (int file, void* to, size_t size, off_t at), file, (file, to, size, at), )
PASS_ON(ssize_t, pread64, "read", (int file, void* to, size_t size, off64_t at), file, (file, to, size, at), )
PASS_ON(ssize_t, read, "read", (int file, void* to, size_t size), file, (file, to, size), )
PASS_ON(ssize_t, pwrite, "write", (int file, const void* from, size_t size, off_t at), file,
        (file, from, size, at), )
PASS_ON(ssize_t, pwrite64, "write", (int file, const void* from, size_t size, off64_t at), file,
        (file, from, size, at), )
PASS_ON(ssize_t, write, "write", (int file, const void* from, size_t size), file, (file, from, size), )
PASS_ON(int, fsync, "sync", (int file), file, (file), )
PASS_ON(int, fdatasync, "sync", (int file), file, (file), )
PASS_ON(int, sync_file_range, "hand over", (int file, off64_t from, off64_t size, unsigned flags), file,
        (file, from, size, flags), )
PASS_ON(int, ftruncate, "cut", (int file, off_t size), file, (file, size), noexcept)
PASS_ON(int, ftruncate64, "cut", (int file, off64_t size), file, (file, size), noexcept)
PASS_ON(int, fstat, "fstat", (int file, struct stat* to), file, (file, to), noexcept)
PASS_ON(int, fstat64, "fstat", (int file, struct stat64* to), file, (file, to), noexcept)
PASS_ON(int, fstatfs, "statfs", (int file, struct statfs* to), file, (file, to), noexcept)
PASS_ON(int, statfs, "statfs", (const char* path, struct statfs* to), path, (path, to), noexcept)
PASS_ON(int, stat, "stat", (const char* path, struct stat* to), path, (path, to), noexcept)
PASS_ON(int, stat64, "stat", (const char* path, struct stat64* to), path, (path, to), noexcept)
PASS_ON(int, lstat, "stat", (const char* path, struct stat* to), path, (path, to), noexcept)
PASS_ON(int, lstat64, "stat", (const char* path, struct stat64* to), path, (path, to), noexcept)
PASS_ON(int, statx, "stat", (int folder, const char* path, int flags, unsigned mask, struct statx* to), path,
        (folder, path, flags, mask, to), noexcept)
PASS_ON(int, access, "stat", (const char* path, int mode), path, (path, mode), noexcept)
PASS_ON(int, mkdir, "make folder", (const char* path, mode_t mode), path, (path, mode), noexcept)
PASS_ON(int, unlink, "remove", (const char* path), path, (path), noexcept)
PASS_ON(int, remove, "remove", (const char* path), path, (path), noexcept)
PASS_ON(int, rmdir, "remove", (const char* path), path, (path), noexcept)
PASS_ON(int, rename, "rename", (const char* path, const char* to), path, (path, to), noexcept)
PASS_ON(char*, realpath, "real path", (const char* path, char* to), path, (path, to), noexcept)
PASS_ON(DIR*, opendir, "list", (const char* path), path, (path), )

ServerCalls::ServerCalls(const QString& hostFolder) {
    counting().calls.clear();
    counting().delay = qEnvironmentVariableIntValue("DELAY");
    counting().folder = hostFolder.toStdString();
}

ServerCalls::~ServerCalls() {
    counting().folder.clear();
}

int ServerCalls::count() const {
    int sum = 0;
    for (const auto& [call, count] : counting().calls) sum += count;
    return sum;
}

void ServerCalls::print() const {
    counting().folder.clear();
    if (qEnvironmentVariableIsSet("CALLS"))
        for (const auto& [call, count] : counting().calls)
            std::printf("  %-12s %-20s %6d\n", call.first.c_str(), call.second.c_str(), count);
}
