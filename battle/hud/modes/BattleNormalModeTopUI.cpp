#include "battle/hud/modes/BattleNormalModeTopUI.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/SideColors.h"
#include "resources/looks/Vehicles.h"

void BattleNormalModeTopUI::Bind() {
  mTeamTemplate = GetUIGameObject(GetUIGameObject(mRoot, "TeamBG"), "EnemyIcon");
  mEnemyTemplate = GetUIGameObject(GetUIGameObject(mRoot, "EnemyBG"), "EnemyIcon");
  mTeamKillCountText = GetUIComponet<engine::Label>(mRoot, "TeamKill");
  mEnemyKillCountText = GetUIComponet<engine::Label>(mRoot, "EnemyKill");
}

void BattleNormalModeTopUI::Update(float) {
  UpdateVehicleStates();
  UpdateGameScores();
}

void BattleNormalModeTopUI::UpdateVehicleStates() {
  constexpr engine::Color kDead{1, 1, 1, 0.25f};
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !mTeamTemplate) return;
  std::erase_if(mVehicleStates, [&](const auto& entry) {
    const bool gone = !arena->GetVehicle(entry.first);
    if (gone && entry.second) engine::DestroyNow(Ref<engine::Node>(&entry.second->Node()));
    return gone;
  });
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    if (vehicle->IsStaticVehicle() || vehicle->GetVehicleType() == EVehicleType::Vehicle_Blockhouse) continue;
    const bool team = vehicle->IsTeam() || vehicle->IsLocalVehicle();
    if (!team && !mEnemyTemplate) continue;
    Ref<engine::Sprite>& icon = mVehicleStates[id];
    if (!icon) {
      icon = NewUIObjectInstance(team ? mTeamTemplate : mEnemyTemplate)->Get<engine::Sprite>();
      UpdateActive(icon, true);
    }
    UpdateSprite(icon, UICommonUtil::GetVehicleType(int(vehicle->GetVehicleType())));  // players may change theirs
    if (icon) icon->color = vehicle->IsDie() ? kDead : team ? kFriendColor : kEnemyColor;
  }
}

void BattleNormalModeTopUI::UpdateGameScores() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own) return;
  const ArenaRoster::Kills kills = ArenaRoster::Ins().KillsOf(own->ArenaCamp);
  UpdateLabel(mTeamKillCountText, std::to_string(kills.own));
  UpdateLabel(mEnemyKillCountText, std::to_string(kills.others));
}
