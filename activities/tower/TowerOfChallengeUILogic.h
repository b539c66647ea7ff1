#pragma once

#include "activities/tower/TowerCells.h"
#include "state/activities/tower/TowerFloor.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/PVEBattleSellUILogic.h"

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

class TOCRankUILogic;
class TOCStoryUILogic;
class TofCSelectVehicleUILogic;
class TowerOfChallengeInfoUILogic;
class TowerOfSweepPromptUILogic;

// A floor in the tower's column.
class LevelNode : public Cell<const StdClimbingTower*> {
public:
  explicit LevelNode(Ref<engine::Node> object) : Cell<const StdClimbingTower*>(std::move(object), true) {}
  Callback<void(const StdClimbingTower&)> onClickLevelNode;

  void ReloadDatas(const StdClimbingTower* floor) override;  // null: no floor at this position
  void OnClickItem(Ref<engine::Node>) override {
    if (mTData) onClickLevelNode(*mTData);
  }
};

// The tower: its floors, five per page with the upper ones above, the enemies and rewards of the selected one, and the
// button to fight there.
class TowerOfChallengeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void GetCurFightLevleID();
  void TurnPage(int by);
  void OnClickNext() { TurnPage(1); }
  void OnClickPre() { TurnPage(-1); }
  void CreateLevelNode();
  void OnSelectLevelNode(const StdClimbingTower& floor);
  void ShowFloor();
  void CreatLevelNodeReward(const StdClimbingTower& floor);
  void SetStartButtonState(const StdClimbingTower& floor);
  void UpdateBattleTimes();
  void ShowCurPVEFightReadyInfo();

  void OnClickBattleInfoUI();
  void OnClickRankUI();
  void onClickStoryUI();
  void OnClickShopUI();
  void OnPveBuyRead();
  void OnEnterSelectVehicle();
  void OnClickSweepBtn();

  static constexpr int kFloorsOfPage = 5;
  const std::vector<const StdClimbingTower*> mListStdData = TowerFloor::All();
  int CurPageIndex = 0;
  std::array<std::shared_ptr<LevelNode>, kFloorsOfPage> mListLevelNode;
  std::vector<std::shared_ptr<ItemData>> mItemdataList;  // rewards of the selected floor
  CellList<PublicItemUI> mItems;
  CellList<TOCInfoVehicle> mEnemys;
  std::shared_ptr<RecommendVehicle> mRecommends;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
  Ref<engine::Button> mStart, mSweep;

  Ref<TowerOfChallengeInfoUILogic> mTocINfoUI;
  Ref<TOCStoryUILogic> mStoryUI;
  Ref<TowerOfSweepPromptUILogic> mSweepPromptUILogic;
  Ref<TofCSelectVehicleUILogic> mSelectVehicleUI;
  Ref<TOCRankUILogic> mTOCRankUI;
  Ref<PVEBattleSellUILogic> pveBSUI;
};
