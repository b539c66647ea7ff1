#pragma once

#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "tables/store.h"
#include "tests/rig/WidgetRig.h"

#include <memory>
#include <vector>

// A WidgetRig inside the running game: with its tables, events, timers and stages, and what a test adds.
//
//   UiRig ui({Subsystem<NetSubsystem>("NetSubsystem")});
class UiRig : public WidgetRig {
public:
  explicit UiRig(std::vector<SubsystemRow> more = {}) : subsystems_(std::move(more)) {
    const SubsystemRow own[] = {Subsystem<EventSubsystem>("EventSubsystem"),
                                Subsystem<TimerSubsystem>("TimerSubsystem"),
                                Subsystem<StageSubsystem>("StageSubsystem")};
    subsystems_.insert(subsystems_.begin(), std::begin(own), std::end(own));
    if (!TableSet::Game()) TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
    game_ =
        std::make_unique<GameManager>(AppTable{.before = {}, .subsystems = subsystems_, .managers = {}, .after = {}});
  }

private:
  std::vector<SubsystemRow> subsystems_;
  std::unique_ptr<GameManager> game_;
};
