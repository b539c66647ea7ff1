/*
 * Runs the briefing from the hidden window to the report that the player is ready. ShowUI resets
 * the two flags and covers the battle, UpdateMissionDes opens the window and starts the typing,
 * and the end of the typing starts the reading time. The close button and that timer both lead to
 * AutoCloseUI, where mReadySent lets the first one through.
 */
#include "battle/hud/modes/MissionBriefing.h"

#include "base/Format.h"
#include "battle/lockstep/LockStepManager.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

void MissionBriefing::LoadResource() {
  need("DesText", mTypewriteEffect);
  if (mTypewriteEffect) {
    mTypewriteEffect->FrameWriterCount = mLetters;
    mTypewriteEffect->OnPlayFinished = {*this, [this] { After(mRead, [this] { AutoCloseUI(); }); }};
  }
  ClosesWith("CloseBtn", &MissionBriefing::AutoCloseUI);
}

void MissionBriefing::ShowUI(const Param& param) {
  constexpr double kLoadingLeaves = 1;  // s
  mCover.emplace(BattleCover::kStopsAndHides);
  mReadySent = mBriefed = false;
  Screen::ShowUI(param);
  UpdateActive("Window", false);
  After(kLoadingLeaves, UIHelper::CloseLoadingUI);
}

void MissionBriefing::HideUI() {
  mCover.reset();
  Screen::HideUI();
}

void MissionBriefing::UpdateMissionDes() {
  if (mReadySent || std::exchange(mBriefed, true)) return;  // skipped, or already shown
  UpdateActive("Window", true);
  UICommonUtil::PlayAnimation(Find<engine::Node>("Window"));
  const Words mission = Mission();
  UpdateLabel("TitleText", mission.title);
  UpdateLabel("PlayerNameText", Format(L("ID_HelloTo"), GlobalDatas::Datas().Name));
  if (!mission.picture.empty()) UpdateTexture("PveModeTexture", GamePathHelper::GetVehicleTexturePath(mission.picture));
  // Without a typewriter, or if it refuses the text, the reading time starts here, so the window
  // still closes by itself.
  if (!mTypewriteEffect || !mTypewriteEffect->ProcessorParse(mission.text)) After(mRead, [this] { AutoCloseUI(); });
}

// Called by the close button, or when the player has had time to read.
void MissionBriefing::AutoCloseUI() {
  // Set before Leave(), so a later call can't report the player a second time.
  if (std::exchange(mReadySent, true)) return;
  Leave();
  LockStepManager::Instance().DoPlayerLoadOver();
  UISubsystem::CloseUI(this);
}
