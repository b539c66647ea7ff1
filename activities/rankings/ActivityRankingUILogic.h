#pragma once

#include "match/RankList.h"
#include "social/people/PlayerOperateBox.h"
#include "ui/Screen.h"
#include "widgets/offers/Countdown.h"

// What the places of the week's contest bring.
class ContestRewardUILogic : public Named<CommonRankRewardUILogic> {
protected:
  void InitData() override;
};

// The week's contest: what it is about and what it brings, and who stands where.
class ActivityRankingUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  void OnBoard(std::uint32_t board);
  void OpenPopUpBox(const RankRow& row);
  std::shared_ptr<Countdown> mLeft;
  Ref<RankListUILogic> mRanking;
  Ref<ContestRewardUILogic> mRewards;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
