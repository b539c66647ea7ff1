#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/HpBar.h"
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

  Ref<engine::Node> mRoot;
  float mTop;  // of the first place
  engine::Vec3 mFrom;
  float mPassed = 0, mDelay = 0, mDuration = 0;  // s; 0: it doesn't move
  int mRank = 0;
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

  Ref<VehicleBase> mVehicle;
  Ref<engine::Label> mCurSpeed, mCurCircle, mGameTimeTextM, mGameTimeTextS, mCounDownDes, mGetItemDes;
  Ref<engine::Node> mCurState, mNewRecord;
  HpBar mHp;
  std::vector<RacePlayerRankItem> mRacePlayerRankItems;
  std::vector<int> mRacers;  // their vehicles' ids, in the order of the lines
  int mCachedSpeed = -1, mCachedGameTime = -1, mCachedCircle = -1;
  bool bShowNewRrecord = false;
  float mShowNewRecordTime = 0, mShowItemTime = 0;  // s left
  float mTop = 0;                                   // of the first line
};
