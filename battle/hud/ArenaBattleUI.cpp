#include "battle/hud/ArenaBattleUI.h"

#include "battle/arena/GameArenaManager.h"
#include "core/stage/StageSubsystem.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GameSetting.h"
#include "engine/ui/label.h"
#include "io/driving/ButtonJoystickUI.h"
#include "io/driving/FreeJoystickUI.h"
#include "io/sound/BattleQuickVoice.h"
#include "ui/UISubsystem.h"

class OptionUILogic;

ArenaBattleUI::ArenaBattleUI() = default;
ArenaBattleUI::~ArenaBattleUI() = default;

void ArenaBattleUI::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  // Only from the free-run map the Back key leads straight home.
  if (GameArenaManager::IsRunMapMode()) CloseUI = {this, &ArenaBattleUI::OnClickQuitRankMapButton};
  UIBase::Init(Owner, UIObj, CloseUI);
  ActiveRoot(false);
}

void ArenaBattleUI::LoadResource() {
  need("DownTimeBg", mDownTimeBg);
  need("GameCountDown", mGameCountDown);
  need("KeysTips", mKeysTips);
  need("Op4").click(this, &ArenaBattleUI::OnShowOption);
  mButtonJoystickUI = std::make_unique<ButtonJoystickUI>(GetUIGameObject(mRoot, "CanvasJoystick"));
  mFreeJoystickUI = std::make_unique<FreeJoystickUI>(GetUIGameObject(mRoot, "CanvasJoystick1"));
  mBattleQuickVoice = std::make_unique<BattleQuickVoice>(GetUIGameObject(mRoot, "CanvasArenaVoice"));
  EachJoystick([](DrivingControl& joystick) { joystick.InitCustomScreenPos(); });
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arena_ChangeControlMode,
                                    {this, &ArenaBattleUI::OnSwitchJoystickMode});
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arena_PC_ChangeControlMode,
                                    {this, &ArenaBattleUI::OnSwitchPCControlMode});
  OnSwitchJoystickMode({});
  OnSwitchPCControlMode({});
  if (auto* arena = GameArenaManager::Manager())
    arena->OnShowArenaCanvasCallback += {this, &ArenaBattleUI::OnShowArenaCanvas};
}

void ArenaBattleUI::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  if (mKeysTips) mKeysTips->SetActive(GameArenaManager::IsRunMapMode());
}

// ---- the controls that drive

template <class F> void ArenaBattleUI::EachJoystick(F call) {
  if (!mButtonJoystickUI) return;
  call(*mButtonJoystickUI);
  call(*mFreeJoystickUI);
}

void ArenaBattleUI::OnSwitchJoystickMode(const MessageObject&) {
  const bool buttons = GameSetting::AutoManualControl();
  mButtonJoystickUI->ActiveJoystick(buttons);
  mFreeJoystickUI->ActiveJoystick(!buttons);
  for (const char* keys : {"Drive", "Turn"}) UpdateActive(GameActor::GetGameObject(mKeysTips, keys), buttons);
}

// A throttle at half speed has no button any more when that step goes.
void ArenaBattleUI::OnSwitchPCControlMode(const MessageObject&) {
  mButtonJoystickUI->UpdateSwitchPCControlMode();
  if (!GameSetting::AutoManualControlPc()) mButtonJoystickUI->ClearButtonJoystickState(false);
}

void ArenaBattleUI::OnShowArenaCanvas(bool Show) {
  ActiveRoot(Show);
  EachJoystick([Show](DrivingControl& joystick) { joystick.OnShowArenaCanvas(Show); });
}

void ArenaBattleUI::OnApplicationFocus(bool focus) {
  EachJoystick([focus](DrivingControl& joystick) { joystick.OnApplicationFocus(focus); });
  Joystick::ResetJoystick(false);
}

void ArenaBattleUI::OnUpdate(float DeltaTime) {
  EachJoystick([DeltaTime](DrivingControl& joystick) { joystick.UpdateJoystick(DeltaTime); });
  UpdateCountDown();
}

void ArenaBattleUI::UpdateCountDown() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !arena->IsGameStart() || !mDownTimeBg || !mGameCountDown) return;
  const int seconds = arena->GetTimeToStartGame();
  if (std::exchange(mCachedCountDownTime, seconds) == seconds) return;
  mDownTimeBg->SetActive(seconds > 0);
  mGameCountDown->SetText(std::to_string(std::max(seconds, 0)));
}

void ArenaBattleUI::OnShowOption(Ref<engine::Node>) { UISubsystem::PushUIPlugin<OptionUILogic>(); }
void ArenaBattleUI::OnClickQuitRankMapButton(Ref<engine::Node>) { StageSubsystem::EnterDepotStage(); }
