#pragma once

#include <cstdint>
#include <span>

// How the display and the battle's records show one of a player's statistics (EBattleStat).
struct BattleStatLook {
  std::uint32_t stat;
  const char *icon, *ground, *text;  // sprites, and a text id; empty: there is no badge
  int effect = 0;                    // of StdBattleEffect: the sound for the player

  static std::span<const BattleStatLook> All();
  static const BattleStatLook& Of(std::uint32_t stat);
  bool HasBadge() const { return *text; }
};
