#pragma once

#include "activities/tower/TowerCells.h"
#include "net/wait/AnswerWait.h"
#include "state/activities/tower/TowerFloor.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/rewards/CommonRewardUILogic.h"

#include <array>
#include <memory>
#include <vector>

// Smaller panels of the tower's screen.

// Details of the selected floor.
class TowerOfChallengeInfoUILogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<TOCInfoVehicle> vehicles_;
  std::shared_ptr<RecommendVehicle> recommends_;
};

// The story and the rules of the tower.
class TOCStoryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void Select(int story);
  int indexID_ = 1;
  std::array<Ref<engine::Button>, 3> buttonList_;
};

// Asks for confirmation before a floor is swept (its rewards claimed without a battle).
class TowerOfSweepPromptUILogic : public Screen {
public:
  void InitSweepReward(std::vector<std::shared_ptr<ItemData>> rewards) { rewardItemList_ = std::move(rewards); }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnClickConfirmButton();
  std::vector<std::shared_ptr<ItemData>> rewardItemList_;
  CommonRewardUILogic rewardUILogic_;
  AnswerWait sweeping_;
};
