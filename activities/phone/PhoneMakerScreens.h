#pragma once

#include "state/activities/phone/PhoneMakerDatas.h"
#include "tables/helpers.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/ClaimButton.h"

struct StdOppoVip;

// A day of the week and its reward. Today's can be claimed.
class OppoSignItem : public PublicItemUI {
public:
  explicit OppoSignItem(Ref<engine::Node> object) : PublicItemUI(std::move(object)) {}
  void ShowDay(int day, const ::ItemCount& reward, std::uint32_t status);  // Monday is 1
  Callback<void(int day)> OnTake;
  static int Today();

protected:
  void OnClickItem(Ref<engine::Node>) override { OnTake(mDay); }

private:
  int mDay = 0;
};

// Packs for the members of one maker's programme, and the days of the week.
class OppoRewardUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void EverySecond() override;

private:
  class TabCell;
  class OppoTaskItem;
  CellList<TabCell> mTabs;
  CellList<OppoTaskItem> mPacks;
  CellList<OppoSignItem> mDays;
  int mTab = 0;
  int mToday = 0;  // as displayed
};

// The daily rewards of the other phone maker, for players who have started the game from that maker's app.
class VivoRewardUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void EverySecond() override;

private:
  void StartFromCentre();
  CellList<OppoSignItem> mDays;
  int mToday = 0;  // as displayed
};
