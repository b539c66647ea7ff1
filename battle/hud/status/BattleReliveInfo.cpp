/*
 * Runs what the player sees from the destruction of their vehicle until it is back. Update polls
 * the vehicle each frame, works out whether it is dead and may return, and hands the result to
 * ActiveReliveInfo, which rewrites the panel only when that changes. deadTime_ drives the rest:
 * comparing its old and new value opens and closes the details about the attacker. A click on the
 * button only sends a request; the panel closes when Update no longer finds the vehicle dead.
 */
#include "battle/hud/status/BattleReliveInfo.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/status/ArenaDeadStatistics.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/battle/TowerTime.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

// In endless mode players return with the next wave, so there is no countdown.
static bool WaitsForWave() { return ArenaMatch::Ins().BattleMode == EBattleMode::EBattleModeInfinite; }

void BattleReliveInfo::Bind() {
  ArenaDeadStatistics::Ins().Begin();
  need("ReliveInfo", reliveInfo_);
  need("ReliveButton", reliveButton_).click(this, &BattleReliveInfo::OnClickRelive);
  need("BackDepotButton").click([](Ref<engine::Node>) { ArenaBattleUI::BackToDepot(); });
  const bool tower = GameArenaManager::IsPataBattleMode();
  UpdateActive(GetUIGameObject(mRoot, "BackDepotButton"), tower);
  if (const Ref<engine::Node> head = GetUIGameObject(mRoot, "Head"); head && tower)
    head->SetLocalPosition({0, -110, 0});  // below the leader's name and hit points
  need("ReliveTime", reliveTime_);
  need("ReliveDescInfo", reliveDesc_);
  const Ref<engine::Node> killer = GetUIGameObject(mRoot, "DeadDetailOffset");
  // On narrow screens the panel of the vehicle reaches as far.
  PlaceForFingers(killer, engine::Side::Top, {0, 266});
  deadInfo_ = ArenaDeadInfoUI(killer);
  need("ShowHideDetail").click({*this, [this](Ref<engine::Node>) { deadInfo_.OnShowHideDetail(); }});
}

void BattleReliveInfo::Update(float seconds) {
  constexpr float kLookFirst = 1.5f, kRead = 8;  // s: delay before the panel covers the wreck; time to read it
  // In the tower the player's next vehicle comes within this time, or the battle ends. Otherwise they can pay to
  // return, which other servers needn't count.
  constexpr float kNextVehicle = 4;  // s
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const bool dead = vehicle && vehicle->IsLocalVehicle() && vehicle->IsDie() && !GlobalDatas::Datas().IsLookBattle;
  // Three cases keep the respawn panel closed although the vehicle is dead. The one for the tower
  // is temporary: with ReliveRemainCount at 0 the panel opens once deadTime_ has reached 4 s. This
  // reads the time up to the previous frame, because deadTime_ advances only further down.
  const bool returns = !(GameArenaManager::IsMultiFlagMode() && HudMode::Current().WatchesAfterDeath()) &&
                       !(GameArenaManager::IsPataBattleMode() && vehicle && vehicle->ReliveRemainCount == 0 &&
                         deadTime_ < kNextVehicle) &&
                       !(GameArenaManager::IsPveBattleMode() && vehicle && vehicle->RelivePveRemainCount == 0);
  ActiveReliveInfo(dead && returns, vehicle);
  // Keeping the old value lets each threshold below fire in the single frame that crosses it. With
  // 1.49 s before and a frame of 0.02 s, deadTime_ becomes 1.51 and ShowUI runs; in the next frame
  // the old value is already past 1.5.
  const float before = std::exchange(deadTime_, dead ? deadTime_ + seconds : 0);
  UpdateActive(mRoot, !MapView::Ins().Enlarged());  // it would cover a part of this
  if (const auto map = Hud<MipmapUI>(); map && dead && before == 0 && MapView::Ins().Enlarged())
    map->OnClickScaleOption();
  if (HudMode::Current().deathPanel && before < kLookFirst && deadTime_ >= kLookFirst) deadInfo_.ShowUI();
  // The first frame after a death: deadTime_ is 0 again, so this can't run twice.
  if (!dead && before > 0) {
    deadInfo_.HideUI();
    ArenaDeadStatistics::Ins().BeginLife();
  }
  if (!returns && before < kRead && deadTime_ >= kRead) deadInfo_.HideUI();  // the player now watches the others
  if (!reliveVisible_) return;
  if (WaitsForWave()) return;
  // The vehicle can't be null here, since reliveVisible_ is true only if it was found dead in this
  // frame. 2.1 s left show as 3.
  const int left = std::max(1, int(std::ceil(vehicle->ReliveTime)));  // never "in 0 s"
  const char* const text = GameArenaManager::IsPataBattleMode() ? "ID_Relive_Pata_Time" : "ID_Relive_Time";
  if (std::exchange(cachedReliveTime_, left) != left) UpdateLabel(reliveTime_, Format(L(text), left));
}

void BattleReliveInfo::ActiveReliveInfo(bool active, const Ref<VehicleBase>& vehicle) {
  if (std::exchange(reliveVisible_, active) == active) return;
  UpdateActive(reliveInfo_, active);
  // No time equals -1, as they start at 1, so Update writes the label even if the last death ended
  // on the same number.
  cachedReliveTime_ = -1;
  if (!active) return cover_.reset();
  cover_.emplace(BattleCover::kFreesCursor);
  const bool pve = GameArenaManager::IsPveBattleMode(), tower = GameArenaManager::IsPataBattleMode();
  const bool waits = WaitsForWave();
  if (waits) UpdateLabel(reliveTime_, L("ID_Relive_NextWave"));
  const int left = pve ? vehicle->RelivePveRemainCount : vehicle->ReliveRemainCount;
  UpdateActive(reliveButton_, tower || (left > 0 && !pve));
  UpdateLabel(mRoot, "ReliveConsumeInfo", tower ? Format(L("ID_Relive_Pata_Consume_Des"), TowerReturnPrice()) : "");
  UpdateActive(GetUIGameObject(mRoot, "ReliveConsumeInfo"), tower);
  UpdateLabel(reliveDesc_, waits      ? ""
                           : tower    ? L("ID_Relive_Pata_Des")
                           : left < 1 ? L("ID_FightReviveTip2")
                                      : Format(L(pve ? "ID_PveReLiveTip" : "ID_FightReviveTip1"), left));
}

void BattleReliveInfo::OnClickRelive(Ref<engine::Node>) {
  // In the tower a return costs gold. Without enough of it nothing is sent, and the panel stays
  // open.
  if (GameArenaManager::IsPataBattleMode() &&
      !GlobalDatas::Datas().JudgeCurrencyenough(TowerReturnPrice(), PROTO_ITEMPACK::CurrencyType_Gold, true))
    return;
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_RELIVE);
}
