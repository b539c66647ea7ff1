#pragma once

#include "ui/Screen.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/rewards/CommonRankRewardUILogic.h"

// The rewards of a wave. First-time rewards show whether the player has had them.
class PVEInterminableRewardItem : public Named<CommonRankRewardItem> {
public:
  using Named::Named;
  void SetRankRewardItem(const CommonRankData& data, int index) override;

  const int* Category = nullptr;  // which list shows it
};

// The lists of the endless mode's rewards, a tab for each kind.
class PVEInterminableRewardUILogic : public Named<CommonRankRewardUILogic> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  void InitData() override;
  std::shared_ptr<CommonRankRewardItem> NewItem(Ref<engine::Node> object) override;

private:
  void ClickTab(std::shared_ptr<CommonTabData> tab);
  void OnWaves() { RefreshRows(); }  // which have been reached

  int mCategory = 0;  // of PVEInterminableManager
  CommonTabUILogic mTabUILogic;
};
