#pragma once

#include "base/Clock.h"
#include "core/state/RunDatas.h"

#include <cstdint>

// Players hold a widget to read its tip. When they let it go, that is no click: it would buy or close something.
class TipReading : public RunDatas<TipReading> {
public:
  void Begin() {
    since_ = Clock::Now();
    begun_ = engine::Time().frame;
  }
  void End(double reading = 0.6) {        // s; whoever is faster has tapped
    constexpr std::uint64_t kFrames = 5;  // taps last one or two, also on a slow device
    const std::uint64_t now = engine::Time().frame;
    if (Clock::Now() - since_ >= reading && now - begun_ >= kFrames) ended_ = now;
  }
  bool EndsNow() const { return ended_ == engine::Time().frame; }

private:
  double since_ = 0;
  std::uint64_t begun_ = 0, ended_ = UINT64_MAX;  // frames
};
