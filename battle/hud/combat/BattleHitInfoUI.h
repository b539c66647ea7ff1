#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/DirectionArrow.h"
#include "battle/vehicle/BattleEvents.h"

#include <array>
#include <deque>

// The fight around the player: the kill feed, the directions of hits, and detected enemies who aren't visible.
class BattleHitInfoUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  struct Kill {
    std::string killer, victim, icon;
    engine::Color killerColor, victimColor;
    float time = 0;     // s left
    bool isNew = true;  // not shown yet
  };
  void OnHit(const BattleEvents::Hit& hit);
  void OnDeath(const BattleEvents::Death& death);
  void OnStreak(const BattleEvents::Streak& streak);
  void UpdateKills(float seconds);
  void UpdateArrows(float seconds);
  void ShowBadge(const std::string& text);
  void HideBadge();

  std::deque<Kill> mKills;
  std::array<Ref<engine::Node>, 3> mRows;
  bool mRowsChanged = false;
  std::array<DirectionArrow, 3> mEnemyArrows;
  std::vector<Ref<VehicleBase>> mHiddenEnemies;
  float mSearchTime = 0;
  DirectionArrow mAttackerArrow;
  Ref<VehicleBase> mAttacker;
  double mAttackerEnds = 0;  // Clock::Now(): the time also passes behind a screen that covers the battle
  float mBadgeTime = 0;
  Ref<engine::Label> mBadge;
};
