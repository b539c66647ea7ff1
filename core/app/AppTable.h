#pragma once

#include "base/Slots.h"
#include "core/app/IManagerSystem.h"
#include "core/app/ISubsystem.h"

#include <memory>
#include <span>
#include <string_view>

// One system that the game starts.
template <class Base> struct SystemRow {
  std::string_view name;
  std::unique_ptr<Base> (*create)();
  std::size_t (*index)();
};
using SubsystemRow = SystemRow<ISubsystem>;
using ManagerSystemRow = SystemRow<IManagerSystem>;

template <std::derived_from<ISubsystem> T> constexpr SubsystemRow Subsystem(std::string_view name) {
  return {name, [] { return std::unique_ptr<ISubsystem>(std::make_unique<T>()); }, &ClassIndex<T>};
}
template <std::derived_from<IManagerSystem> T> constexpr ManagerSystemRow ManagerSystem(std::string_view name) {
  return {name, [] { return std::unique_ptr<IManagerSystem>(std::make_unique<T>()); }, &ClassIndex<T>};
}

// One call of the start-up sequence, such as a subject's register function.
struct AppStep {
  std::string_view name;
  void (*run)();
};

// All that the game consists of, in start-up order. The real one is app/AppTable.cpp; tests make small ones.
struct AppTable {
  std::span<const AppStep> before;  // protocol, messages, stages
  std::span<const SubsystemRow> subsystems;
  std::span<const ManagerSystemRow> managers;
  std::span<const AppStep> after;  // screens, platform
};
