#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/MatchClock.h"
#include "battle/hud/parts/TargetBar.h"
#include "battle/visual/GroundLine.h"
#include "scene/effects/ParticleManager.h"

#include <deque>

// The target that a battle against the computer is about, with its hit points. For a convoy, also its path, where that
// begins and ends, and the circle around it on the ground.
class BattleTargetUI final : public HudPanel {
public:
  ~BattleTargetUI() override;
  void Bind() override;
  void Update(float seconds) override;

private:
  void UpdateCircle(const VehicleBase& target);
  void CreatePveEscortPath();

  TargetBar mBar;
  int mShown = -1;  // id of the vehicle that the bar shows
  GroundLine mCircle{GroundLine::Dotted};
  std::deque<GroundLine> mPath;
  ParticleObjectRef mStart, mEnd;  // of the path
};

// Markers above that target, or above both bases; at the edge of the screen if they are outside it. Nearby, their bars
// are enough.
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
  void Bind() override;
  void Update(float seconds) override;

private:
  int GetGameTime() const;  // s that the clock shows

  MatchClock mClock;
  int mCacheKillCount = -1;
};
