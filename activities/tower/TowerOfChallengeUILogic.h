/*
 * Declares the cell for one floor and the screen that shows a column of them. A tap runs from the
 * cell's OnClickItem through onClickLevelNode to the screen's OnSelectLevelNode, which changes the
 * selection and redraws. The screen keeps the page, the rows and the rewards, but not the
 * selection, which it shares with its panels through the tower's data.
 */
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

// Declarations suffice for the references held below; the .cpp includes the full types to create
// the panels.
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
    // A position without a floor has no data, so a tap on it does nothing.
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

  // Sets the length of listLevelNode_ as well as the page arithmetic, so the layout has to offer
  // NodeItem1 to NodeItem5.
  static constexpr int kFloorsOfPage = 5;
  // Read once, when the screen is constructed. The position in this list decides on which page and
  // node a floor appears.
  const std::vector<const StdClimbingTower*> rows_ = TowerFloor::All();
  // Counts from 0; the label shows one more.
  int curPageIndex_ = 0;
  std::array<std::shared_ptr<LevelNode>, kFloorsOfPage> listLevelNode_;
  std::vector<std::shared_ptr<ItemData>> itemdataList_;  // rewards of the selected floor
  CellList<PublicItemUI> items_;
  CellList<TOCInfoVehicle> enemies_;
  std::shared_ptr<RecommendVehicle> recommends_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
  Ref<engine::Button> start_, sweep_;

  Ref<TowerOfChallengeInfoUILogic> infoUI_;
  Ref<TOCStoryUILogic> storyUI_;
  Ref<TowerOfSweepPromptUILogic> sweepPromptUILogic_;
  Ref<TofCSelectVehicleUILogic> selectVehicleUI_;
  Ref<TOCRankUILogic> tocRankUI_;
  Ref<PVEBattleSellUILogic> pveBSUI_;
};
