/*
 * Runs the screen of a battle: it creates both driving controls and the quick voice, has the
 * panels made for the mode in force, and passes frames, input and changes of focus on to them.
 * LoadResource builds everything and subscribes to events; afterwards input arrives through
 * ObeyHands and the rest of the work through OnUpdate. Whatever can move a control, such as a new
 * window size, another kind of vehicle or a changed setting, ends in PlaceControls. Both paths
 * check for the end of the game, after which neither input nor panels are updated.
 */
#include "battle/hud/ArenaBattleUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/driving/ButtonJoystickUI.h"
#include "battle/driving/FreeJoystickUI.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/BattleQuickVoice.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/HudPanel.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/combat/SkillButtonsUI.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/ControlChoices.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "engine/render/screen.h"
#include "io/input/InputSubsystem.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/camera/CameraView.h"
#include "scene/effects/CameraEffectManager.h"
#include "ui/controls/CustomPosition.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/ShowOptions.h"

// The header only declares the classes that the unique_ptr members hold. Constructor and
// destructor must therefore be defined here, where those classes are complete.
ArenaBattleUI::ArenaBattleUI() = default;
ArenaBattleUI::~ArenaBattleUI() = default;

void ArenaBattleUI::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) {
  // The caller's own callback for closing is ignored. A request to close this screen goes to
  // OnShowOption instead, so that it doesn't end the display of a running battle.
  UIBase::Init(std::move(Owner), UIObj, {this, &ArenaBattleUI::OnShowOption});
  GameArenaManager::AddArenaCanvas(UIObj, GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_MAIN_UI);
  ActiveRoot(false);
}

void ArenaBattleUI::LoadResource() {
  need("Pads", mPads);
  need("ScopeBroken", mScopeBroken);
  need("Op4").click(this, &ArenaBattleUI::OnShowOption);
  need("QuitRankMapButton", mQuitRankMapButton).click(this, &ArenaBattleUI::OnQuitRankMapClick);
  // Both controls must exist before the calls further down, since OnSwitchJoystickMode and
  // OnSwitchPCControlMode use them without a check.
  mButtonJoystickUI = std::make_unique<ButtonJoystickUI>(GetUIGameObject(mRoot, "CanvasJoystick"));
  mFreeJoystickUI = std::make_unique<FreeJoystickUI>(GetUIGameObject(mRoot, "CanvasJoystick1"));
  mBattleQuickVoice = std::make_unique<BattleQuickVoice>(GetUIGameObject(mRoot, "CanvasArenaVoice"));
  mBattleQuickVoice->OnSpeak = {*this, [](const Ref<VehicleBase>& speaker, const StdQuickTalk& phrase) {
                                  if (const auto map = Hud<MipmapUI>()) map->ShowSpeaker(speaker, phrase);
                                }};
  BattleVoice::Ins().OnClickBattleVoice = {mBattleQuickVoice.get(), &BattleQuickVoice::OnClickPlay};
  Joystick::Ins().write += {this, &ArenaBattleUI::ObeyHands};
  PlaceControls();
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arena_ChangeControlMode,
                                    {this, &ArenaBattleUI::OnSwitchJoystickMode});
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arena_PC_ChangeControlMode,
                                    {this, &ArenaBattleUI::OnSwitchPCControlMode});
  EventSubsystem::RegisterEventFunc(MsgType_Arena, MsgCmd_Arena_ChangeCamKickoffMode,
                                    {*this, [this](const MessageObject&) { PlaceControls(); }});
  // If the player has chosen the buttons, a change between fingers and keys makes no difference,
  // and the control in use is left alone.
  PlayedByFingers::Ins().changed += {*this, [this] {
                                       if (!ControlChoices::Buttons()) OnSwitchJoystickMode({});
                                     }};
  // The events above report later changes only, so the current settings are applied once by hand.
  OnSwitchJoystickMode({});
  OnSwitchPCControlMode({});
  BindActions();
  if (auto* arena = GameArenaManager::Manager())
    arena->OnShowArenaCanvasCallback += {this, &ArenaBattleUI::OnShowArenaCanvas};
  MakePanels();
  InputSubsystem::LockCursor(true);
}

// Those of the rules in force. A server may send or change these after the battle's screen has opened.
void ArenaBattleUI::MakePanels() {
  const EBattleMode mode = HudMode::CurrentMode();
  // OnUpdate calls this in each frame, and it usually ends here. mMode starts as EBattleModeNone,
  // so the first real mode counts as a change and creates the panels.
  if (std::exchange(mMode, mode) == mode) return;
  HudPanels::Ins().OnShow(false);  // they release what they hold
  HudPanels::Ins().Make(mode);
}

void ArenaBattleUI::OnDestory() {
  InputSubsystem::LockCursor(false);
  // HudPanels is shared and not a member of this screen, so its panels have to be cleared
  // explicitly.
  HudPanels::Ins().Clear();
}

void ArenaBattleUI::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  UpdateActive(mQuitRankMapButton, GameArenaManager::IsRunMapMode());
  UpdateActive(GetUIGameObject(mRoot, "Op4"), !StageSubsystem::IsGuideStage());
}

// ---- driving controls

template <class F> void ArenaBattleUI::EachJoystick(F call) {
  // Before LoadResource there is nothing to call. The two are created one directly after the
  // other, so a check of the first is enough.
  if (!mButtonJoystickUI) return;
  call(*mButtonJoystickUI);
  call(*mFreeJoystickUI);
}

// After the end the player sees the result, and their keys do nothing any more.
void ArenaBattleUI::ObeyHands(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || arena->IsGameEnd()) return;
  // Both get the call, also the one that isn't in use. FreeJoystickUI then returns early by
  // itself, after updating its shift buttons.
  EachJoystick([seconds](DrivingControl& joystick) { joystick.UpdateJoystick(seconds); });
  if (const auto skills = Hud<SkillButtonsUI>()) skills->ObeyHands(seconds);
}

// Moves the controls to the places that the player has chosen.
void ArenaBattleUI::PlaceControls() {
  EachJoystick([](DrivingControl& joystick) { joystick.InitCustomScreenPos(); });
  const BattleActionRow& scope = BattleActions::Of(BattleAction::Scope);
  const Ref<engine::Node> button = GetUIGameObject(mRoot, scope.button);
  // First the standard place, then the player's own. In the reverse order PlaceScope would
  // overwrite the player's place and scale with its anchor and its scale of 1.
  PlaceScope(button);
  UICommonUtil::PlaceCustom(button, scope.place);
}

namespace {
bool Flies() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->IsHelicopter();
}
}  // namespace

void ArenaBattleUI::PlaceScope(const Ref<engine::Node>& button) {
  // Above the driving controls, of which helicopters have more; above the trigger.
  constexpr engine::Vec2 kLeft{300, 318}, kLeftInFlight{345, 452}, kRight{24, 190};
  const Ref<engine::UIAnchor> anchor = button ? button->Get<engine::UIAnchor>() : nullptr;
  if (!anchor) return;
  const bool right = ControlChoices::ScopeOnRight();
  anchor->side = right ? engine::Side::BottomRight : engine::Side::BottomLeft;
  // The right side has one place for all vehicles. On the left a helicopter gets the button 134
  // units higher and 45 farther in.
  anchor->offset = right ? kRight : Flies() ? kLeftInFlight : kLeft;
  anchor->ResetTrans();
  button->SetLocalScale(engine::kOne);
}

// The joystick is for fingers. Keys always move the throttle.
void ArenaBattleUI::OnSwitchJoystickMode(const MessageObject&) {
  // Exactly one of the two is active. The free joystick needs both a player who uses fingers and a
  // setting other than buttons; in the other three cases the throttle is used.
  const bool buttons = ControlChoices::Buttons() || !PlayedByFingers::Now();
  mButtonJoystickUI->ActiveJoystick(buttons);
  mFreeJoystickUI->ActiveJoystick(!buttons);
}

// Without its half-speed step the throttle can't show half speed, so the vehicle stops.
void ArenaBattleUI::OnSwitchPCControlMode(const MessageObject&) {
  mButtonJoystickUI->UpdateSwitchPCControlMode();
  if (!GameSetting::AutoManualControlPc()) mButtonJoystickUI->ClearButtonJoystickState(false);
}

void ArenaBattleUI::OnShowArenaCanvas(bool Show) {
  if (Show)
    PlaceControls();
  else
    Joystick::ResetJoystick(false);
  HudPanels::Ins().OnShow(Show);
}

void ArenaBattleUI::OnApplicationFocus(bool focus) {
  // Returns before anything is reset, so the panels aren't told about the lost focus either, and
  // the text being typed stays open.
  if (const auto chat = Hud<ArenaChatUI>(); chat && chat->IsChatInputing()) return;  // the player types on afterwards
  EachJoystick([focus](DrivingControl& joystick) { joystick.OnApplicationFocus(focus); });
  Joystick::ResetJoystick(false);
  HudPanels::Ins().OnShow(focus);
}

// When the window changes, the layout puts all controls back before the next frame.
void ArenaBattleUI::FollowWindow() {
  const auto& screen = engine::Module<engine::Screen>();
  const engine::Vec2 window{float(screen.width), float(screen.height)};
  const bool changed = std::exchange(mWindow, window) != window;
  // Acts one frame late, because the layout needs the frame in between. If the size changes in
  // frame 5, mWindowChanged becomes true and this returns; in frame 6 the old value is true and
  // the controls are placed. While a window is being dragged larger, this repeats in each frame
  // that follows a change.
  if (!std::exchange(mWindowChanged, changed)) return;
  PlaceControls();
  HudPanels::Ins().OnShow(true);
}

void ArenaBattleUI::OnUpdate(float DeltaTime) {
  FollowWindow();
  const bool fingers = PlayedByFingers::Now(), watches = ArenaWatch::IsWatching();
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  // The scope's place on the left depends on this, so it has to be set again when the player gets
  // a vehicle of the other kind.
  if (const bool flies = Flies(); std::exchange(mFlies, flies) != flies) PlaceControls();
  const bool idle = MapView::Ins().Enlarged() || (vehicle && vehicle->IsDie());  // the map covers the controls
  UpdateActive(mPads, fingers && !watches && !idle);
  OnScrollCameraKickoff();
  UpdateActive(mScopeBroken, vehicle && vehicle->DisableKickOff());
  // After the end they are hidden, but their heartbeat, ticks and warnings would still be heard.
  const GameArenaManager* arena = GameArenaManager::Manager();
  // Comes after the lines for the pads and the scope, which therefore still follow the state of
  // the battle when the game has ended.
  if (arena && arena->IsGameEnd()) return;
  // Must precede the update, so that after a change of rules the new panels are updated and not
  // the old ones.
  if (vehicle) MakePanels();  // without one, the battle is being left
  HudPanels::Ins().Update(DeltaTime);
}

// ---- the scope

namespace {

// The player's vehicle if it can use its scope now, otherwise null.
Ref<VehicleBase> ScopedVehicle() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const GameArenaManager* arena = GameArenaManager::Manager();
  // The test for a vehicle stands first because the following ones use it, and likewise the arena
  // is tested before IsGameReady.
  const bool may = vehicle && vehicle->IsLocalVehicle() && !vehicle->IsDie() && !vehicle->DisableKickOff() &&
                   !DrivingGuide::Forbids(&DrivingGuide::IsForbidKickOff) && !DrivingControl::IsRaceCompleted() &&
                   arena && arena->IsGameReady();
  return may ? vehicle : nullptr;
}

}  // namespace

void ArenaBattleUI::BindActions() {
  BattleActions::Bind(*this, BattleAction::Scope, [this] { OnCameraKickofClick(); }, {}, mRoot);
}

void ArenaBattleUI::OnCameraKickofClick() {
  if (!ScopedVehicle()) return;
  VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
  // Sent after the call above, so the message carries the state of the camera that the click has
  // led to.
  StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_ClicKickoff), CameraView::Ins().bKickoffCamera);
}

// With the wheel or two fingers.
void ArenaBattleUI::OnScrollCameraKickoff() {
  const Ref<VehicleBase> vehicle = ScopedVehicle();
  if (vehicle && vehicle->GetCachedCamAixsDelta().z != 0) VehicleLocalPlayer::LocalPlayer()->DoScrollCameraKickoff();
}

// ---- buttons

// The Back key first closes the chat input or the large map. The tutorial has no options: it needs its own controls.
void ArenaBattleUI::OnShowOption(Ref<engine::Node>) {
  // The order decides what one press closes: with both the chat input and the large map open, the
  // first press ends the input and the second goes to the map.
  if (const auto chat = Hud<ArenaChatUI>(); chat && chat->IsChatInputing()) return chat->DeactivateInput();
  if (const auto map = Hud<MipmapUI>(); map && MapView::Ins().Enlarged()) return map->OnClickScaleOption();
  if (!StageSubsystem::IsGuideStage() && !UIHelper::IsLoading()) ShowOptions();
}

void ArenaBattleUI::OnQuitRankMapClick(Ref<engine::Node>) { BackToDepot(); }

void ArenaBattleUI::BackToDepot() {
  constexpr double kFarewell = 2;  // s
  ArenaMatch::Ins().GameEndLogStr += "_ArenaBattleUI.OnBackDepotClick";
  // In the run-map mode no request to quit is sent; the rest of the farewell is the same.
  if (!GameArenaManager::IsRunMapMode())
    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT);
  CameraEffectManager::EnableCameraBlur();
  GameArenaManager::CanvasRootGameObject()->SetActive(false);
  // The pointer is only compared with the current manager and never dereferenced, so it may
  // outlive the battle. If the manager has changed within the 2 seconds, the timer does nothing.
  TimerSubsystem::After(kFarewell, [left = GameArenaManager::Manager()] {
    if (GameArenaManager::Manager() == left) StageSubsystem::EnterDepotStage();  // otherwise another battle has begun
  });
}
