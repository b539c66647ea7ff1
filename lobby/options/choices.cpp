/*
 * Holds the rows from which the options screen makes its buttons, and the rules for changing
 * graphics and controls. A row has two plain function pointers, which can't capture anything, so
 * the templates take the level, setting or side as a template argument. The rows keep no state:
 * after a press, the screen calls chosen on all of them, and each reads the settings again. Common
 * is joined with either Phone or Computer, and the rate buttons of the screen share PressFrameRate
 * with the PlainRate rows.
 */
#include "lobby/options/choices.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/BattleActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"

using namespace GameSetting;

namespace {

constexpr int kPlainRate = 30;  // frames per second
constexpr int kFastest = 140;   // frames per second; higher rates get low graphics

// The quality can't change while the player aims through the scope in a battle.
bool QualityMayChange() {
  // Only the scope in an arena forbids the change. The refusal shows a toast, so ask this on a
  // press and not just to draw a button.
  if (StageSubsystem::CurStateType() != StageType_Arena || !CameraView::Ins().CameraKickoff()) return true;
  const Services& services = Services::Ins();
  services.Toast(services.L("ID_OP_NotInScope"));
  return false;
}

template <EQuality level> constexpr OptionChoice QualityLevel(std::string_view object, std::string_view text) {
  return {object, text,
          [] {
            if (QualityMayChange()) SetQuality(level);
          },
          [] { return Quality() == level; }};
}
template <EResolution level> constexpr OptionChoice ResolutionLevel(std::string_view object, std::string_view text) {
  return {object, text,
          [] {
            if (!QualityMayChange()) return;
            SetResolution(level);
            const Services& services = Services::Ins();
            // Reads back what is in effect. If High was pressed but Resolution() still gives Low,
            // the toast appears and Low is the button that gets marked.
            if (Resolution() != level) services.Toast(services.L("ID_OP_FastIsLow"));  // see GameSetting::Resolution
          },
          [] { return Resolution() == level; }};
}

// For settings that only need storing; a press inverts the value.
template <const Setting<bool>& setting> constexpr OptionChoice Box(std::string_view object, std::string_view text) {
  return {object, text, [] { setting.Set(!setting()); }, [] { return setting(); }};
}
// For options that are changed through a function of their own; the getter serves as chosen
// directly.
template <bool (*get)(), void (*set)(bool)> constexpr OptionChoice Box(std::string_view object, std::string_view text) {
  return {object, text, [] { set(!get()); }, get};
}

// One of two ways to control a battle. A running battle is notified.
template <const Setting<bool>& setting, bool side, MsgCommand event>
constexpr OptionChoice Control(std::string_view object, std::string_view text) {
  return {object, text,
          [] {
            // The scope's button moves there, even if the player has given it another place before.
            if (event == MsgCmd_Arena_ChangeCamKickoffMode && setting() != side)
              GamePrefs::ClearKey(BattleActions::Of(BattleAction::Scope).place);
            // Has to follow the comparison above: once stored, setting() equals side and the
            // scope's place would never be cleared. It also has to precede the event, so that
            // listeners read the new side.
            setting.Set(side);
            EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Arena, event));
            Services::Ins().PointEvent("操作模式", "");
            if (GameArenaManager::Manager()) LockStepManager::Instance().SyncControlType();
          },
          [] { return setting() == side; }};
}

constexpr OptionChoice PlainRate(std::string_view object) {
  // Marked for rates below 30 as well, while the other rate buttons need an exact match. Pressing
  // it at exactly 30 changes nothing.
  return {object, "30 FPS", [] { OptionChoices::PressFrameRate(kPlainRate); }, [] { return HighFps() <= kPlainRate; }};
}

void SwitchShadows() {
  // The switch is stored at low quality, too; the toast then explains why no shadows appear.
  SetEnableDynamicShadow(!EnableDynamicShadow());
  const Services& services = Services::Ins();
  if (Quality() == EQuality_Low) services.Toast(services.L("ID_OP_LowHasNoShadows"));
}

// The vehicle in the hall changes at once.
void SwitchArmor() {
  // Stored before the vehicle is told, so that it can read the new value. Away from the depot
  // there is nothing to redraw.
  HideArmor.Set(!HideArmor());
  if (!GameActor::IsOnDepotStage()) return;
  if (const auto vehicle = DepotVehicleDatas::Ins().GetCurDepotVehicle()) vehicle->OnHideArmorChanged();
}

// Both editions add these rows, so the layouts of both need objects with these names.
constexpr OptionChoice kCommon[] = {
    QualityLevel<EQuality_Low>("LQuality", "ID_OP_L_Quality"),
    QualityLevel<EQuality_Medium>("MQuality", "ID_OP_M_Quality"),
    QualityLevel<EQuality_High>("HQuality", "ID_OP_H_Quality"),
    ResolutionLevel<EResolution_Low>("LResolution", "ID_OP_L_Quality"),
    ResolutionLevel<EResolution_Medium>("MResolution", "ID_OP_M_Quality"),
    ResolutionLevel<EResolution_High>("HResolution", "ID_OP_H_Quality"),
    {"Setting1", "ID_OP_Shadow", &SwitchShadows, &EnableDynamicShadow},
    Box<ShowPlayerType>("Setting2", "ID_OP_Show_Player_HP"),
    Box<EnableBloomPostProcess, SetEnableBloomPostProcess>("Setting3", "ID_OP_Screen_PP"),
    Box<AimedToFire>("Setting4", "ID_OP_Aimed_To_Fire"),
    Box<StoredShowPlayerName>("Setting5", "ID_OP_Show_Player_Name"),
    Box<CamKickoffHigh>("Setting6", "ID_OP_CamKickoffHigh"),
    Box<AimedHelper>("Setting7", "ID_OP_Aimed_Helper"),
    Box<EnableOptimizedFireAndHitParticle, SetEnableOptimizedFireAndHitParticle>("Setting71",
                                                                                 "ID_OP_Fire_Hit_Optimized"),
    {"Setting91", "ID_OptionHideArmor", &SwitchArmor, [] { return HideArmor(); }},
};

constexpr OptionChoice kPhone[] = {
    PlainRate("Setting8"),
    Control<AutoManualControl, false, MsgCmd_Arena_ChangeControlMode>("OptionSetting1", "ID_OP_Manual_Control"),
    Control<AutoManualControl, true, MsgCmd_Arena_ChangeControlMode>("OptionSetting2", "ID_OP_Auto_Control"),
    Control<RightCameraKickoff, false, MsgCmd_Arena_ChangeCamKickoffMode>("OptionSetting3", "ID_OP_Left_CamKickoff"),
    Control<RightCameraKickoff, true, MsgCmd_Arena_ChangeCamKickoffMode>("OptionSetting4", "ID_OP_Right_CamKickoff"),
};

// Object names belong to the edition's layout: "Setting8" is the full screen here but the plain
// rate on phones.
constexpr OptionChoice kComputer[] = {
    PlainRate("PlainRate"),
    Box<EnabledFullScreen, SetEnabledFullScreen>("Setting8", "ID_OP_Screen_FullScreen"),
    Control<AutoManualControlPc, false, MsgCmd_Arena_PC_ChangeControlMode>("Setting9", "ID_OP_Manual_Control_PC"),
    Control<AutoManualControlPc, true, MsgCmd_Arena_PC_ChangeControlMode>("Setting10", "ID_OP_Auto_Control_PC"),
};

}  // namespace

// The spans point to constant tables that live as long as the program, so callers may keep them.
std::span<const OptionChoice> OptionChoices::Common() { return kCommon; }
std::span<const OptionChoice> OptionChoices::Phone() { return kPhone; }
std::span<const OptionChoice> OptionChoices::Computer() { return kComputer; }

void OptionChoices::PressFrameRate(int rate) {
  const int old = HighFps();
  // With 60 stored, pressing 60 returns to 30 and leaves the quality alone; pressing 90 stores 90
  // and sets medium quality; pressing 144 exceeds kFastest and lowers it.
  if (rate == old) {
    if (old == kPlainRate) return;
    SetHighFps(kPlainRate);
  } else {
    SetHighFps(rate);
    rate > kFastest ? LowerQuality() : SetQuality(EQuality_Medium);
  }
  // Comes after rate and quality are both stored, so the screen is set up once with the final
  // values.
  GameManager::InitGameScreen();
}
