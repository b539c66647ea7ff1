#pragma once

#include "match/queue/BattleSellUILogic.h"
#include "match/queue/MatchModeProfile.h"
#include "match/queue/MatchTimeMapDescribe.h"
#include "match/queue/MatchWait.h"
#include "net/wait/AnswerWait.h"
#include "state/match/GamePlayType.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicRewardItem.h"

#include <memory>

class ScienePageSelectUILogic;

// The way into a battle: the choice of modes for a single player, then the clock until the battle begins. It is shown
// with a GamePlayType. If only one mode is unlocked, the wait begins at once.
class MatchTimeUILogic final : public MatchWait {
public:
  MatchTimeUILogic();
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;  // the cards: balances and the battles left today change while they are shown
  bool CanReflesh() const override { return mChooses; }

protected:
  void OnUpdate(float) override;

private:
  void OnQuitMatch();
  void OnMatchTeamMatchEnter(const PROTO_TEAM::TSM_TEAM_MATCH_ENTER& answer);
  void OnMatchTeamFightStart(const PROTO_TEAM::TSM_TEAM_FIGHT_START& fight) override;
  bool Chooses() const override { return mChooses; }

  bool ShowModes();
  void ShowCards();
  void ShowPages();
  void ShowMatchTime(bool canCancel);
  void ShowNextGrade(bool ladder);
  const StdRoomMatchMode* CurrentMode() const;

  CellList<MatchModeProfile> mModes;
  AnswerWait mAnswer;  // the server takes the first mode that the player taps
  CellList<PublicRewardItem> mNextRewards;
  std::shared_ptr<MatchTimeMapDescribe> mCurMatchDescribe;
  Ref<BattleSellUILogic> mBattleSellUI;
  Ref<ScienePageSelectUILogic> mPages;
  std::unique_ptr<PlayerCurrencyUI> mMoney;
  bool mChooses = false;   // the cards are shown
  bool mSearches = false;  // as the effects show it
};
