#include "battle/hud/modes/ArenaPveBattleGifUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/hud/HudModes.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameQuality.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "scene/camera/CameraFallow.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "tables/rows_vehicle.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

constexpr double kLoadingLeaves = 1, kCircleBegins = 1.5, kWindowComes = 0.5, kRead = 5;  // s
constexpr float kCircle = 7;                                                          // s
constexpr float kNoTrees = 24;                                                        // metres around what it circles
constexpr float kShadowsFar = 50, kShadowsNear = 20;                                  // metres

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
  need("DesText", mTypewriteEffect);
  if (mTypewriteEffect) {
    mTypewriteEffect->FrameWriterCount = 4;
    mTypewriteEffect->OnPlayFinished = {*this, [this] { After(kRead, [this] { AutoCloseUI(); }); }};
  }
  ClosesWith("CloseBtn", &ArenaPveBattleGifUI::AutoCloseUI);
  need("SkipBtn").click(this, &ArenaPveBattleGifUI::OnClickSkip);
}

void ArenaPveBattleGifUI::ShowUI(const Param& param) {
  mCover.emplace(BattleCover::kStopsAndHides);
  mTold = mBriefed = false;
  Screen::ShowUI(param);
  UpdateActive("Window", false);
  UpdateActive("SkipBtn", true);
  After(kLoadingLeaves, UIHelper::CloseLoadingUI);
  LookAtTarget();
}

void ArenaPveBattleGifUI::HideUI() {
  mCover.reset();
  Screen::HideUI();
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
  if (mTold || mBriefed || !camera) return;
  GameSetting::UpdateDynamicShadowDistance(kShadowsFar);
  camera->SetCameraAutoRotate(360, kCircle, {*this, [this] {
                                ReturnCamera();
                                After(kWindowComes, [this] { UpdateMissionDes(); });
                              }}, false);
}

void ArenaPveBattleGifUI::OnClickSkip() {
  ReturnCamera();
  UpdateMissionDes();
}

void ArenaPveBattleGifUI::ReturnCamera() {
  Clearing::Ins().radius = 0;
  GameSetting::UpdateDynamicShadowDistance(kShadowsNear);
  const Ref<CameraFallow> camera = Camera();
  if (!camera) return;
  camera->ResetAutoRotateState();
  camera->Setup(VehicleLocalPlayer::GetVehicle());
  camera->ResetStartBeforeCameraZoomFactor();
}

void ArenaPveBattleGifUI::UpdateMissionDes() {
  if (mTold || std::exchange(mBriefed, true)) return;  // he was in a hurry
  UpdateActive("SkipBtn", false);
  UpdateActive("Window", true);
  const Ref<VehicleBase> target = Target();
  const StdVehicle* row = target ? target->Data().StdVehicle() : nullptr;
  UpdateLabel("TitleText", target ? target->Name : "");
  UpdateLabel("PlayerNameText", Format(L("ID_HelloTo"), GlobalDatas::Datas().Name));
  if (row) UpdateTexture("PveModeTexture", GamePathHelper::GetIconPath(row->item_icon));
  if (!mTypewriteEffect || !mTypewriteEffect->ProcessorParse(L("ID_" + std::string(HudMode::Current().name) + "Briefing")))
    After(kRead, [this] { AutoCloseUI(); });
}

// By the button, or when he has had time to read.
void ArenaPveBattleGifUI::AutoCloseUI() {
  if (std::exchange(mTold, true)) return;
  ReturnCamera();
  LockStepManager::Instance().DoPlayerLoadOver();
  UISubsystem::CloseUI(this);
  const auto stillLoads = [](const LoadingPlayerInfo& player) {
    return !player.LocalPlayer && !player.Player.roleId.empty() && player.Process < 100;
  };
  if (std::ranges::any_of(ArenaRoster::Ins().ArenaLoadingPlayers, stillLoads)) UIHelper::ShowToast({L("ID_PveWaitDesc")});
}
