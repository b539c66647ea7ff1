#pragma once

#include "battle/nodegraph/OpBase.h"

#include <initializer_list>

// An operation of a level's graph that starts impulses by itself, when its time has come. What it activates runs in the
// next frame.
struct EventBase : OpBase {
  static constexpr Ports kPorts{.in = {"Enable", "Disable"}};
  int TriggerCount = 0, MaxTriggerCount = 0;     // how often it fired, and may; 0: always
  float ReTriggerDelay = 0, ActivationTime = 0;  // seconds between two times; when it fired last
  bool bEnabled = false;
  static void Describe(auto& v) {
    v("TriggerCount", &EventBase::TriggerCount);
    v("MaxTriggerCount", &EventBase::MaxTriggerCount);
    v("ReTriggerDelay", &EventBase::ReTriggerDelay);
    v("ActivationTime", &EventBase::ActivationTime);
    v("bEnabled", &EventBase::bEnabled);
  }

  // Fires these outputs. False if the event is disabled, used up, or still has to wait.
  bool CheckActivate(std::initializer_list<int> outputs);
  void Activated() override;

private:
  void ActivateEvent(unsigned outputs);  // a bit each
};

struct EventLevelBegin final : EventBase {
  static constexpr Ports kPorts{.in = {}, .out = {"LevelStartd"}};
  EventLevelBegin() { bEnabled = true; }
};

struct EventTrigPerFrame final : EventBase {
  static constexpr Ports kPorts{.in = {}, .out = {"FrameTick"}};
  EventTrigPerFrame() { bEnabled = true; }
};
