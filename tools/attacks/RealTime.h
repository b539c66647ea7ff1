#pragma once

#include <chrono>
#include <ctime>

// In seconds. These programs step the game's clock (base/Clock.h), and end after a time that a person waits.
inline double RealTime() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// How long this thread has computed: also on a busy machine, this tells how long a server would need alone.
inline double CpuTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
