#pragma once

#include "ui/lists/UIWrapContentEx.h"
#include "ui/uibase.h"
#include "widgets/items/PublicItemScrollViewControl.h"

// What some ranks get.
struct CommonRankData {
  int CustomID = 0;  // by which screens sort them
  std::string TitleName = {};
  ItemDatas RewardItemDataList = {};
};

class CommonRankRewardItem : public CellBase {
public:
  using CellBase::CellBase;
  void LoadUI() override;
  virtual void SetRankRewardItem(const CommonRankData& data, int index);

protected:
  Ref<engine::Label> mRankLabel;

private:
  std::unique_ptr<PublicItemScrollViewControl> mItems;
};

// Base of the screens that list the rewards of each rank. They contain a RankRewardView and fill it:
//
//   void MeleeFightRankRewardUILogic::InitData() {
//     mRewardDatas.clear();
//     …
//     std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
//   }
class CommonRankRewardUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) override;
  void ShowUI(const Param& param) override;
  void LoadResource() override;

protected:
  virtual void InitData() {}  // each time that it is shown
  virtual void MyReloadData();
  void RefreshRows();  // fills them again; the list stays where it is
  virtual std::shared_ptr<CommonRankRewardItem> NewItem(Ref<engine::Node> object);

  std::vector<CommonRankData> mRewardDatas;

private:
  std::shared_ptr<IUIWrapItem> OnNewItem(Ref<engine::Node> object) { return NewItem(std::move(object)); }
  void OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex);

  Ref<engine::Node> mRewardTemplate;
  Ref<UIWrapContentEx> mItemWrap;
};
