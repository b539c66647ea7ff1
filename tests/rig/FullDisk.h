#pragma once

#include <sys/resource.h>

#include <csignal>

// Limits the size of files, in bytes, as if the disk were full.
//
//   const FullDisk full(100'000);
//   EXPECT_FALSE(GameUtil::SaveByteToFile(file, Bytes(200'000)));
class FullDisk {
public:
  explicit FullDisk(rlim_t most) {
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit limit{most, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before_);
    std::signal(SIGXFSZ, handler_);
  }

private:
  rlimit before_{};
  void (*handler_)(int) = std::signal(SIGXFSZ, SIG_IGN);
};
