#pragma once

#include "tables/enums.h"

#include <string>
#include <string_view>

struct ScreenType;

// What a rule set changes in the display. Panels ask here instead of testing for rule sets.
struct HudMode {
  EBattleMode mode;
  std::string_view name;  // of its texts: "ID_" + name, and the same with "Desc"
  enum Chat { kNoChat, kOthersOpenIt, kNoButton, kChat } chat = kChat;
  bool largeMap = true;
  const ScreenType* info;  // what Tab shows; null: nothing
  bool clock = true;       // false: it has its own, or none
  bool deathPanel = false, watches = false;
  enum Enemies { kSeen, kAll, kAimed, kBuildings } enemiesOnMap = kSeen;
  bool tasks = true;

  bool WatchesAfterDeath() const;  // not in custom rooms: players always respawn there

  static const HudMode& Of(EBattleMode mode);
  static const HudMode& Current() { return Of(CurrentMode()); }
  static EBattleMode CurrentMode();  // free drives and the tutorial count as modes of their own
  // Localised. How many kills win is known once the battle is entered.
  std::string HowToWin() const;
};
