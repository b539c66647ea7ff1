#pragma once

#include "base/Format.h"

#include <atomic>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// Runs this program with "only 0", "only 1", … up to `count`, as many at the same time as `processes` says: each begins
// with nothing of the last one. `done(number, lines, good)` gets what it has printed, and whether it has succeeded.
template <class F> void RunEach(int count, int processes, F done) {
  std::mutex mutex;
  std::atomic<int> next = 0;
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  const auto work = [&] {
    for (int number = next++; number < count; number = next++) {
      std::FILE* const run = popen(Format("'{0}' only {1} 2>/dev/null", program, number).c_str(), "r");
      std::vector<std::string> lines;
      char text[4096];
      while (run && std::fgets(text, sizeof text, run)) lines.emplace_back(text, std::strcspn(text, "\n"));
      const bool good = run && pclose(run) == 0;
      const std::lock_guard lock(mutex);
      done(number, lines, good);
    }
  };
  std::vector<std::jthread> workers;
  for (int i = 0; i < processes; ++i) workers.emplace_back(work);
}
