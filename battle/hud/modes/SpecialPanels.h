#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/MatchClock.h"
#include "battle/hud/parts/TargetBar.h"
#include "battle/visual/GroundLine.h"

#include <deque>

// The vehicle that a battle against the computer is about, with its hit points. An escorted one also has its way and
// the circle around it on the ground.
class BattleTargetUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void UpdateCircle(const VehicleBase& target);
  void CreatePveEscortPath();

  TargetBar mBar;
  int mShown = 0;  // whose bar it is
  GroundLine mCircle{GroundLine::Dotted};
  std::deque<GroundLine> mPath;
};

// Where it is, or both bases are: a sign over each, or at the rim of the picture. From near its own bar is enough.
class TargetMarkerUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void Mark(const Ref<engine::Node>& sign, const Ref<VehicleBase>& target);
  Ref<engine::Node> mTemplate;
  std::vector<Ref<engine::Node>> mSigns;
};

// A floor of the tower.
class ArenaPvePataMainUI final : public HudPanel {
public:
  enum EPataBattleMode { None, Kill, StickTime, DefendTarget, DefendTargetAndStickTime, Boss };
  void Bind() override;
  void Update(float seconds) override;

private:
  int GetGameTime() const;  // s that the clock shows

  MatchClock mClock;
  int mCacheKillCount = -1;
};
