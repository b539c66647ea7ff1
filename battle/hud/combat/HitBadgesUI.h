#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/vehicle/BattleEvents.h"

#include <array>
#include <map>

// What the player's own shots did: the damage of the last moment, and badges for kinds of hits, broken parts, assists
// and flags. Four of them at once, each with a count.
class HitBadgesUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  struct Slot {
    Ref<engine::Node> object;
    std::uint32_t stat = 0;  // 0: free
    std::uint32_t count = 0;
    float time = 0;  // s left
  };
  void OnHit(const BattleEvents::Hit& hit);
  void OnStats(std::span<const PROTO_ARENA_LOGIC::TStat> stats);
  void ShowMissileDamageInfo(std::uint32_t stat, std::uint32_t more);

  std::array<Slot, 4> mSlots;
  std::map<std::uint32_t, std::uint32_t> mKnown;  // the statistics of the last update
  Ref<engine::Label> mDamageSum;
  int mDamage = 0;
  float mDamageTime = 0;
};
