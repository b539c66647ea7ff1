#include "battle/hud/ArenaBattleUI.h"

#include "battle/arena/GameArenaManager.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/label.h"

void ArenaBattleUI::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  // Only from the free-run map the Back key leads straight home.
  if (GameArenaManager::IsRunMapMode()) CloseUI = {this, &ArenaBattleUI::OnClickQuitRankMapButton};
  UIBase::Init(Owner, UIObj, CloseUI);
  ActiveRoot(false);
}

void ArenaBattleUI::LoadResource() {
  if (bInitUI()) return;
  need("DownTimeBg", mDownTimeBg);
  need("GameCountDown", mGameCountDown);
  need("KeysTips", mKeysTips);
  bInitUI(true);
}

void ArenaBattleUI::ShowUI(const Param&) {
  ActiveRoot(true);
  LoadResource();
  if (mKeysTips) mKeysTips->SetActive(GameArenaManager::IsRunMapMode());
}

void ArenaBattleUI::HideUI() {
  ActiveRoot(false);
  UIBase::HideUI();
}

void ArenaBattleUI::OnUpdate(float) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !arena->IsGameStart() || !mDownTimeBg || !mGameCountDown) return;
  const int seconds = arena->GetTimeToStartGame();
  if (std::exchange(mCachedCountDownTime, seconds) == seconds) return;
  mDownTimeBg->SetActive(seconds > 0);
  mGameCountDown->SetText(std::to_string(std::max(seconds, 0)));
}

void ArenaBattleUI::OnClickQuitRankMapButton(Ref<engine::Node>) { StageSubsystem::EnterDepotStage(); }
