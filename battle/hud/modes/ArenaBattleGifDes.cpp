/*
 * Shows a screen with the current mode's name, the way to win it, a picture and an icon.
 * ShowBattleGifUI checks the match and pushes the screen after a delay of 1. ShowUI takes the
 * cover and starts the count, OnUpdate closes the screen once the time from the constants table is
 * reached, and HideUI gives the cover back.
 */
#include "battle/hud/modes/ArenaBattleGifDes.h"

#include "battle/hud/HudModes.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "resources/GamePathHelper.h"
#include "tables/constants.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

namespace {

using enum EBattleMode;
constexpr struct {
  EBattleMode mode;
  const char *picture, *icon;
} kIntros[] = {
    {EBattleModeNormal, "ModeNormal", "tp_wf_xiaotubiao1"},
    {EBattleModeKillCount, "ModeKillCount", "tp_wf_xiaotubiao2"},
    {EBattleModeCenterFlag, "ModeCenterFlag", "zc_wf_tubiao"},
    {EBattleModeMultiFlag, "ModeMultiFlag", "zc_wf_tubiao"},
};

float CloseTime() { return float(Constant(OtherRow::BattleRulesShown, 10)); }

}  // namespace

void ArenaBattleGifDes::ShowBattleGifUI() {
  const ArenaMatch& match = ArenaMatch::Ins();
  if (!match.IsShowBattleGifDes || match.MatchMode != EMatchMode::EMatchModeNormal) return;
  TimerSubsystem::After(1, [] { UISubsystem::PushUIPlugin<ArenaBattleGifDes>(); });
}

void ArenaBattleGifDes::LoadResource() { ClosesWith("CloseButton"); }

void ArenaBattleGifDes::ShowUI(const Param& param) {
  cover_.emplace(BattleCover::kStopsAndHides);
  accCloseTime_ = 0;
  Screen::ShowUI(param);
}
void ArenaBattleGifDes::HideUI() {
  cover_.reset();
  Screen::HideUI();
}

void ArenaBattleGifDes::ReloadDatas() {
  const HudMode& mode = HudMode::Current();
  UpdateLabel("Name", L("ID_" + std::string(mode.name)));
  UpdateLabel("WinDesc", mode.HowToWin());
  // Each picture is switched on or off, so the one of an earlier mode can't stay visible beside
  // the new one. A mode that isn't in the table shows no picture and leaves the icon as it is.
  for (const auto& intro : kIntros) {
    UpdateActive(intro.picture, intro.mode == mode.mode);
    if (intro.mode == mode.mode) UpdateSprite("Icon", intro.icon);
  }
}

void ArenaBattleGifDes::OnUpdate(float DeltaTime) {
  if ((accCloseTime_ += DeltaTime) >= CloseTime()) UISubsystem::CloseUI(this);
}
