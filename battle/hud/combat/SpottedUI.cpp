#include "battle/hud/combat/SpottedUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

// Whether an enemy has the player on their map. Only thickets hide vehicles there, not hills and houses; a probe shows
// the vehicle to all enemies, wherever they are.
bool IsSpotted(const GameArenaManager& arena, const VehicleBase& own) {
  const auto sees = [&](const auto& entry) {
    const VehicleBase& other = *entry.second;
    return !other.IsDie() && !own.IsTeam(other) && !own.IsHidden() && VehicleBase::IsInVehicleViewDistance(other, own);
  };
  return !own.IsDie() && (own.DetectionBulletLight || std::ranges::any_of(arena.GetAllVehicles(), sees));
}

}  // namespace

void SpottedUI::Bind() {
  need("ViewedInfo", mFoundNoticeObj);
  need("Desc", mWords);
}

void SpottedUI::Update(float seconds) {
  constexpr float kCheck = 0.5f;  // s
  if (!mFoundNoticeObj) return;
  UpdateActive(mRoot, !MapView::Ins().Enlarged());  // it covers the notice
  UpdateActive(mWords, (mWordsTime -= seconds) > 0);
  if ((mCheckTime -= seconds) > 0) return;
  mCheckTime = kCheck;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const bool spotted = arena && arena->IsGameReady() && own && !GameArenaManager::IsPataBattleMode() &&
                       !own->RacingVehicle && !own->IsFreeView && !ArenaWatch::IsWatching() && IsSpotted(*arena, *own);
  if (std::exchange(mSpotted, spotted) == spotted) return;
  mFoundNoticeObj->SetActive(spotted);
  if (!spotted) return;
  constexpr float kRead = 3;  // s
  mWordsTime = kRead;
  UICommonUtil::PlayAnimation(mFoundNoticeObj);
  constexpr int kSpotted = 50002;  // StdBattleEffect
  if (!std::exchange(mAlarmPlayed, true)) own->EffectManager().PlayEffect(kSpotted);
}
