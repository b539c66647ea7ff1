#pragma once

#include "net/wait/AnswerWait.h"
#include "widgets/crew/CommanderCells.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"

class CommanderGrowthPanel;
class CommanderLevelHandle;
class CommanderRankHandle;

// A line of their contribution to strategy; dim until it is unlocked.
class CommanderStrategyLabel : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  struct Line {
    std::string from;
    std::int64_t points = 0;
    bool reached = false;
  };
  void Show(const Line& line);
};

// All commanders, and the selected one: their description, abilities, and upgrades.
class CommanderMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& commander) override;  // their id; none: the chief
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  void OnClickCloseButton();  // a step back, in the end out of it
  void OnSelect(std::uint32_t commander);
  void ShowCards();
  void ShowOrders(const CommanderData& commander);
  void ShowGrowth(const Ref<CommanderGrowthPanel>& panel);
  void CtrolShowStrategy(bool shown);  // in place of their skills
  std::vector<CommanderStrategyLabel::Line> StatisticsStrategyPoint(const CommanderData& commander) const;
  void ShowStrategy(const CommanderData& commander, const WrapReload& place);
  void OnStrategy();
  void OnOpenStrategy();
  void OnLevelUp();
  void OnRankUp();
  void OnChief();
  void OnAide();
  void OnClickRecruitButton();
  void OnClickSourceButton();  // where to get them
  void OnRecruitAgain();
  void SendSynthesisMsg();
  void OnItemsChanged();
  void OnRankUpResult(CommanderData before, bool success);
  void OnEffectClick();

  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::uint32_t mChosen = 0;
  std::uint32_t mListed = 0;  // whose skills and points are listed: their lists keep their places
  CellList<CommanderCard> mCards;
  CellList<CommanderSkill> mSkills;
  CellList<CommanderStrategyLabel> mStrategyList;
  bool mShowsStrategy = false;
  std::shared_ptr<CommanderCard> mPortrait, mRisen;
  std::shared_ptr<CostView> mRecruit;
  AnswerWait mRecruiting;  // a second request before a slow answer would turn more letters into medals
  Ref<CommanderLevelHandle> mLevelHandle;
  Ref<CommanderRankHandle> mRankHandle;
};
