#pragma once

#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"
#include "widgets/rankings/RankList.h"
#include "widgets/rewards/RewardBar.h"
#include "widgets/tasks/TaskSubUI.h"

#include <memory>
#include <optional>

// The board game's tasks: daily ones, and ones that can be done once per event.
class MonoplyTaskUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  TaskSubUI tasks_;
};

// The rewards of the board's leaderboard, while nobody is in it: otherwise its rows show them.
class MonoplyRankRewards : public Named<CommonRankRewardUILogic> {
protected:
  void InitData() override;
};

// The ranking by coins.
class MonoplyRankUILogic : public RankListUILogic {
public:
  MonoplyRankUILogic();
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  Ref<MonoplyRankRewards> rewards_;
  std::optional<std::uint32_t> coins_;  // the player's when the list was last shown
};

// The board game's start screen: boxes for the collected coins, tasks, the leaderboard, and the button to the board.
class MonoplyMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  bool IsOutdated() const override;

private:
  void OnStart();
  void OnTask() { Choose(taskUI_); }
  void OnRank() { Choose(rankUI_); }
  void Choose(const Ref<Screen>& panel);
  void OnHelp();
  void OnShop();

  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
  std::shared_ptr<Countdown> left_;
  RewardBar progressList_;
  Ref<Screen> taskUI_, rankUI_, shown_;
};
