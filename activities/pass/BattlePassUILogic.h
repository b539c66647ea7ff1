#pragma once

#include "activities/pass/LevelReward.h"
#include "activities/pass/PassScreen.h"
#include "lobby/showroom/ChestStage.h"
#include "net/wait/AnswerWait.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/Countdown.h"

#include <optional>

// A pass: its level, the rewards of each level, and the season's vehicle on a stage behind it.
class BattlePassUILogic : public PassScreen {
public:
  BattlePassUILogic() : BattlePassUILogic(PassKind::Battle) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  explicit BattlePassUILogic(PassKind kind) : PassScreen(kind) {}

private:
  void ShowLevels(bool fromNow);
  void ShowLevel();
  void ShowPresentLevel();
  void ShowSeason();
  void ShowDisplaykeyReward();
  void ShowButtons();

  void Select(const StdBattlepassAward& reward);
  void OnSelectLevelAward(const StdBattlepassAward& reward);
  void ShowInfo(const StdItem& item, const std::string& instead);  // what owners of the item get instead, if anything
  void ShowOnStage(std::uint32_t id, std::vector<std::uint32_t> paints);

  void SendMsgGetBPReward(std::vector<std::uint32_t> rewards);
  void onClickOneKeyGetReward() { SendMsgGetBPReward(Pass().GetCanRewardListID()); }
  void onClickGetScore() { Look().openTasks(); }
  void onClickbuyPass();
  void onClickGotoShop();

  CellList<LevelReward> mLevels;
  CellList<PublicRewardItem> mKeyRewards;
  std::shared_ptr<Countdown> mLeft;
  AnswerWait mClaiming;
  ChestStage mStage;
  std::shared_ptr<AVehicle> mOnStage;
  std::vector<std::uint32_t> mPaints;
  std::optional<std::int64_t> mSeason;  // start time of the displayed season
  std::uint32_t mLevel = 0;             // of the player, when it was last shown
};

class CareerBpUILogic : public BattlePassUILogic {
public:
  CareerBpUILogic() : BattlePassUILogic(PassKind::Career) {}
};
