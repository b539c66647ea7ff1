/*
 * Introduces the vehicle to protect with a camera flight, then shows the mission's text. Introduce
 * opens the screen only if the battle, the target and the camera allow it. ShowUI points the
 * camera at the target, CircleTarget leads it around, and the end of the turn calls Leave and, a
 * little later, Speak; the skip button calls both at once. The camera, the clearing and the shadow
 * distance also belong to the battle itself, so Leave has to reset them.
 */
#include "battle/hud/modes/ArenaPveBattleGifUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameQuality.h"
#include "scene/camera/CameraFallow.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

namespace {

// With the text and the time to read it, this must be over before the server begins without the player: it waits 25 s.
constexpr double kCircleBegins = 1.5, kWindowComes = 0.5;  // s
constexpr float kCircle = 7;                               // s
constexpr float kNoTrees = 24;                             // metres around the target without trees
constexpr float kShadowsFar = 50, kShadowsNear = 20;       // metres

Ref<VehicleBase> Target() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena ? arena->GetVehicle(SpecialBattle::Ins().target) : nullptr;
}
Ref<CameraFallow> Camera() {
  const VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  return player ? player->GetCameraFallow() : nullptr;
}

}  // namespace

bool ArenaPveBattleGifUI::Introduce() {
  if (!GameArenaManager::IsPveBattleMode() || !Target() || !Camera()) return false;
  UISubsystem::PushUIPlugin<ArenaPveBattleGifUI>();
  return true;
}

void ArenaPveBattleGifUI::LoadResource() {
  MissionBriefing::LoadResource();
  need("SkipBtn").click(this, &ArenaPveBattleGifUI::OnClickSkip);
}

void ArenaPveBattleGifUI::ShowUI(const Param& param) {
  MissionBriefing::ShowUI(param);
  UpdateActive("SkipBtn", true);
  LookAtTarget();
}

void ArenaPveBattleGifUI::LookAtTarget() {
  const Ref<CameraFallow> camera = Camera();
  if (!camera) return;
  Clearing::Ins().radius = kNoTrees;
  camera->Setup(Target(), true);
  camera->ProcessorGuideStartCameraZoomFactor();
  After(kCircleBegins, [this] { CircleTarget(); });
}

void ArenaPveBattleGifUI::CircleTarget() {
  const Ref<CameraFallow> camera = Camera();
  // The player may have skipped during the wait before this call. Without the test, the camera
  // would leave the player's vehicle again.
  if (Spoken() || !camera) return;
  GameSetting::UpdateDynamicShadowDistance(kShadowsFar);
  // The turn takes 7 s. With 1.5 s before it and 0.5 s after it, the text comes after about 9 s,
  // which leaves time to read it before the server's 25 s are over.
  camera->SetCameraAutoRotate(360, kCircle,
                              {*this,
                               [this] {
                                 Leave();
                                 After(kWindowComes, [this] { Speak(); });
                               }},
                              false);
}

void ArenaPveBattleGifUI::OnClickSkip() {
  Leave();
  Speak();
}

// Returns the camera to the player's vehicle.
void ArenaPveBattleGifUI::Leave() {
  // These two come before the test for the camera, so they are reset even if there is none.
  Clearing::Ins().radius = 0;
  GameSetting::UpdateDynamicShadowDistance(kShadowsNear);
  const Ref<CameraFallow> camera = Camera();
  if (!camera) return;
  camera->ResetAutoRotateState();
  camera->Setup(VehicleLocalPlayer::GetVehicle());
  camera->ResetStartBeforeCameraZoomFactor();
}

void ArenaPveBattleGifUI::Speak() {
  UpdateActive("SkipBtn", false);
  UpdateMissionDes();
}

MissionBriefing::Words ArenaPveBattleGifUI::Mission() const {
  const Ref<VehicleBase> target = Target();
  const StdVehicle* row = target ? target->Data().StdVehicle() : nullptr;
  const auto* mode = GetMetaData<StdPveMode>(std::int64_t(ArenaMatch::Ins().MatchMode));
  // Without a row for the target, the name is empty; without one for the mode, the other two texts
  // are.
  const std::string name = row ? L(row->name) : "";
  if (!mode) return {name, "", ""};
  return {name, L(mode->fight_bg), L(mode->fightdesc.empty() ? mode->desc : mode->fightdesc)};
}
