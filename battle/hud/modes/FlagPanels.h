#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class ArenaFlag;

// How much of a flag each side has, as two fills of one place.
struct FlagShares {
  float team = 0, enemy = 0;
  engine::Color taker, holder;  // of the side that captures it, and of the one that has it; white: nobody
  static FlagShares Of(const ArenaFlag& flag);
  bool EnemyCaptures(const ArenaFlag& flag) const;
};

// One flag in the middle decides the battle.
class BattleModeCenterFlag final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Sprite> mTeamLine, mEnemyLine;
  Ref<engine::Label> mPrograss;
};

// Several flags, each of which scores for the side that holds it.
class BattleModeMultiFlag final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Sprite> mTeamLine, mEnemyLine;
  Ref<engine::Node> mFlagTemplate;
  std::vector<Ref<engine::Node>> mFlags;
};

// A marker over each flag of the map. It also warns of enemies who capture one.
class FlagMarkersUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void TellApart();
  Ref<engine::Node> mTemplate;
  std::vector<Ref<engine::Node>> mFlags;
  float mTimerIntervalSound = 0;  // s until it may warn again
};
