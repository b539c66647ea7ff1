#include "battle/hud/KeyLegendUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "core/state/GlobalDatas.h"

namespace {
constexpr int kFirstBattles = 3;
constexpr float kLongEnough = 25;  // s
}  // namespace

void KeyLegendUI::Bind() {
  need("Keys", mKeys);
  need("Drive", mDrive);
  need("Turn", mTurn);
  need("Slide", mSlide);
  UpdateActive(mRoot, BattlesPlayed() < kFirstBattles && !PlayedByFingers::Now());
}

void KeyLegendUI::Update(float seconds) {
  if (!mRoot->ActiveSelf()) return;
  for (const auto& keys : {mDrive, mTurn}) UpdateActive(keys, GameSetting::AutoManualControl());
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  UpdateActive(mSlide, own && own->IsHelicopter());
  // The large map and the list of whom to watch need its place, and who only watches has no use for it.
  const bool drives = own && !own->IsDie() && !GlobalDatas::Datas().IsLookBattle && !MapView::Ins().Enlarged();
  UpdateActive(mKeys, drives);
  if (!drives || !arena->IsGameReady()) return;
  if (mShownTime == 0) BattlesPlayed.Set(BattlesPlayed() + 1);
  mShownTime += seconds;
  if (mShownTime > kLongEnough) UpdateActive(mRoot, false);
}
