#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"

#include <cstdint>
#include <vector>

// One-shot callbacks after a time. A scene switch clears them all.
//
//   timers->RegisteTime(0.5, {this, &Screen::Blink});   // skipped once the screen is destroyed
class TimerSubsystem final : public ISubsystem {
public:
  // On the running game's timers. Without a game nothing happens.
  static void After(double seconds, const VoidFunctionCallback& step);

  // Below 0.01 s the callback runs within this call.
  void RegisteTime(double TotalTimeInSecond, const VoidFunctionCallback& CountDownFunc);
  // With an id it can be cancelled or queried. While a timer with this id runs, a new one is ignored.
  void RegisteTime(int ID, double TotalTimeInSecond, VoidFunctionCallback CountDownFunc);
  // Due at the next frame step of the timers, which may be in this frame.
  void RegisteFrame(VoidFunctionCallback Func);
  void UnregisteTime(int ID);

  void Update() override;
  void Clear() override { timers_.clear(); }

  // ---- Nothing in the game calls what follows.
  double GetRemainTime(int ID) const;  // seconds; 0 when there is none

private:
  struct Timer {
    int id;
    std::uint64_t serial;
    double due;  // on GameManager::RealtimeSinceStartup
    VoidFunctionCallback call;
  };
  void Add(int id, double seconds, VoidFunctionCallback call);
  const Timer* Find(int id) const;

  std::vector<Timer> timers_;  // in the order of registration, which is also the order of calls within a frame
  std::vector<std::uint64_t> due_;
  std::uint64_t nextSerial_ = 0;
  int nextId_ = 1000000;
};
