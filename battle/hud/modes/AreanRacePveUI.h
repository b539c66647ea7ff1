#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/HpBar.h"
#include "battle/hud/parts/MatchClock.h"
#include "engine/ui/label.h"

#include <string>
#include <vector>

// One racer's line in the ranking. It moves when the racer's rank changes.
class RacePlayerRankItem {
public:
  RacePlayerRankItem(const Ref<engine::Node>& root, const VehicleBase& racer, float top);
  // `ownOvertakes`: the player's own rank has changed, too, and its line moves first.
  void Update(const VehicleBase& racer, int rank, float seconds, bool ownOvertakes);

private:
  void PlayTweenPosition(const VehicleBase& racer, bool ownOvertakes);
  engine::Vec3 PlaceOf(int rank) const;

  Ref<engine::Node> root_;
  float top_;  // of the first place
  engine::Vec3 from_;
  float passed_ = 0, delay_ = 0, duration_ = 0;  // s; 0: it doesn't move
  int rank_ = 0;
};

// Information for racers: their place, their lap, the time, their speed.
class AreanRacePveUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  void ShowGetItemAni(const std::string& itemName);
  void UpdateVehicleInfo(float seconds);
  void UpdateRecord(float seconds);
  void UpdateTime();
  void UpdateRankInfo(float seconds);

  Ref<VehicleBase> vehicle_;
  Ref<engine::Label> curSpeed_, curCircle_, countdownDes_, getItemDes_;
  Ref<engine::Node> curState_, newRecord_, line_;
  MatchClock clock_;
  HpBar hp_;
  std::vector<RacePlayerRankItem> racePlayerRankItems_;
  std::vector<int> racers_;  // their vehicles' ids, in the order of the lines
  int cachedSpeed_ = -1, cachedCircle_ = -1;
  bool showNewRecord_ = false;
  float showNewRecordTime_ = 0, showItemTime_ = 0;  // s left
};
