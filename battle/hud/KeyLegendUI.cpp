#include "battle/hud/KeyLegendUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameSetting.h"

namespace {
constexpr int kFirstBattles = 3;
constexpr float kLongEnough = 40;  // s
}  // namespace

void KeyLegendUI::Bind() {
  need("Drive", mDrive);
  need("Turn", mTurn);
  need("Slide", mSlide);
  UpdateActive(mRoot, BattlesPlayed() < kFirstBattles && !PlayedByFingers::Now());
}

void KeyLegendUI::Update(float seconds) {
  if (!mRoot->ActiveSelf()) return;
  for (const auto& keys : {mDrive, mTurn}) UpdateActive(keys, GameSetting::AutoManualControl());
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mSlide, vehicle && vehicle->IsHelicopter());
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !arena->IsGameReady()) return;
  if (mShownTime == 0) BattlesPlayed.Set(BattlesPlayed() + 1);
  mShownTime += seconds;
  if (mShownTime > kLongEnough) UpdateActive(mRoot, false);
}
