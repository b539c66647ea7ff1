#include "battle/hud/status/MatchStateUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/hud/parts/MapMarker.h"
#include "core/state/GlobalDatas.h"
#include "ui/TweenPlayback.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"

void MatchStateUI::Bind() {
  need("Top", mTop);
  need("Clock", mClockObj);
  need("DownTimeBg", mDownTimeBg);
  need("GameCountDownTime", mGameCountDownText);
  need("GameMode", mGameMode);
  need("GameModeDesc", mGameModeDesc);
  mClock = MatchClock(mClockObj);
  const HudMode& mode = HudMode::Current();
  UpdateActive(mClockObj, mode.clock && !GameArenaManager::IsRunMapMode());
  if (GameArenaManager::IsRunMapMode()) return;  // nothing to win there
  UpdateLabel(mGameMode, L("ID_" + std::string(mode.name)));
  UpdateLabel(mGameModeDesc, L("ID_" + std::string(mode.name) + "Desc"));
}

void MatchStateUI::Update(float) {
  UpdateActive(mTop, !MapView::Ins().Enlarged());  // which lies over it
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !arena->IsGameStart()) return;
  if (!UIHelper::IsLoading() && std::exchange(bShowBattleGif, false)) ArenaBattleGifDes::ShowBattleGifUI();
  UpdateCountDown(arena->GetTimeToStartGame());
  if (HudMode::Current().clock) mClock.Show(arena->GetGameTime());
}

void MatchStateUI::UpdateCountDown(int seconds) {
  if (std::exchange(mCachedCountDownTime, seconds) == seconds || GlobalDatas::Datas().IsLookBattle) return;
  UpdateActive(mDownTimeBg, seconds > 0);
  if (seconds > 0) {
    UpdateLabel(mGameCountDownText, std::to_string(seconds));
    UICommonUtil::PlayAnimation(mGameCountDownText ? Ref<engine::Node>(&mGameCountDownText->Node()) : nullptr);
    PlayHudSound("battle_tick");
  } else if (!std::exchange(bGameStart, true)) {
    PlayHudSound("battle_horn");
  }
}
