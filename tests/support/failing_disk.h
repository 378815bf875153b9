// A disk on which writing fails, as long as this lives: `times` of the calls that would change a file or bring
// it to the disk, from the `first` one on, which is 1.
#pragma once

class FailingDisk {
  public:
    static constexpr int always = 1 << 30;

    explicit FailingDisk(int first, int times = always);
    ~FailingDisk();
    FailingDisk(const FailingDisk&) = delete;
    FailingDisk& operator=(const FailingDisk&) = delete;

    bool hasFailed() const;
};
