#pragma once

#include "base/Clock.h"
#include "core/app/GameManager.h"
#include "engine/engine.h"

#include <vector>

// A game with only some subsystems, on a clock that only `Step` advances:
//
//   TestGame game({Subsystem<EventSubsystem>("EventSubsystem")});
//   game.Step(0.5);
struct TestGame {
  explicit TestGame(std::vector<SubsystemRow> subsystems = {}, std::vector<ManagerSystemRow> managers = {})
      : subsystems(std::move(subsystems)), managers(std::move(managers)) {}
  void Step(double seconds = 0.02) {
    clock.Advance(seconds);
    engine.Step(seconds);
  }

  std::vector<SubsystemRow> subsystems;
  std::vector<ManagerSystemRow> managers;
  Clock::Stepped clock;
  engine::Engine engine;
  GameManager manager{AppTable{.before = {}, .subsystems = subsystems, .managers = managers, .after = {}}};
};
