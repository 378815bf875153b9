#include "support/failing_disk.h"

#include <dlfcn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>

namespace {

std::atomic<int> calls{0}, firstFailing{0}, lastFailing{0};

bool fails() {
    if (lastFailing == 0) return false;
    const int call = ++calls;
    if (call < firstFailing || call > lastFailing) return false;
    errno = ENOSPC;
    return true;
}

// Connections, events and what the test itself prints are no files on the disk.
bool fails(int file) {
    struct stat64 info {};
    return lastFailing != 0 && file > STDERR_FILENO && fstat64(file, &info) == 0 && S_ISREG(info.st_mode) &&
           fails();
}

template <class Function>
Function* next(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

FailingDisk::FailingDisk(int first, int times) {
    calls = 0;
    firstFailing = first;
    lastFailing = first + times - 1;
}

FailingDisk::~FailingDisk() {
    lastFailing = 0;
}

bool FailingDisk::hasFailed() const {
    return calls >= firstFailing;
}

// They take the place of the system's own in the whole test program.
#define MAY_FAIL(result, name, parameters, file, arguments, specification) \
    extern "C" result name parameters specification {                      \
        static const auto real = next<result parameters>(#name);           \
        return fails(file) ? result(-1) : real arguments;                  \
    }

MAY_FAIL(ssize_t, write, (int file, const void* from, size_t size), file, (file, from, size), )
MAY_FAIL(ssize_t, pwrite, (int file, const void* from, size_t size, off_t at), file, (file, from, size, at), )
MAY_FAIL(ssize_t, pwrite64, (int file, const void* from, size_t size, off64_t at), file,
         (file, from, size, at), )
MAY_FAIL(int, ftruncate, (int file, off_t size), file, (file, size), noexcept)
MAY_FAIL(int, ftruncate64, (int file, off64_t size), file, (file, size), noexcept)
MAY_FAIL(int, fsync, (int file), file, (file), )
MAY_FAIL(int, fdatasync, (int file), file, (file), )
MAY_FAIL(int, rename, (const char* from, const char* to), , (from, to), noexcept)
