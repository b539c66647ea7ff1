/*
 * A screen that derives its content from a mode number and shows one of three panels by tab index.
 */
#pragma once

#include "match/FightBar.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <array>
#include <cstdint>
#include <memory>

// The start screen of a melee: description, rewards, vehicle, and leaderboard. Its parameter is the mode's number.
class MeleeFightUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void InitTab();
  void ClickTabCallBack(std::shared_ptr<CommonTabData> tab);
  void SetVehicleLimitDes();
  void OnClickHelpButton();
  void OnClickCloseButton();

  // Holds until ShowUI receives a parameter.
  std::uint32_t mPveModeid = 9;
  int mTab = 0;
  CommonTabUILogic mRankTabUILogic;
  // Indexed by TabIndex, so its order has to match the names loaded in InitTab.
  std::array<Ref<UIBase>, 3> mPanels;
  Ref<FightBar> mFight;
  CellList<LimitVehicleItem> mLimitVehicleItems;
  std::unique_ptr<PublicItemScrollViewControl> mDrops;
};
