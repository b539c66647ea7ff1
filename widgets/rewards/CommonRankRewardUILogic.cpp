/*
 * Lists ranks with their rewards, a row for each CommonRankData. On ShowUI, MyReloadData has the
 * derived screen fill mRewardDatas through InitData and then gives the wrap list the row count.
 * The list gets its cells through OnNewItem and has them filled through OnUpdateItem, which reads
 * mRewardDatas by index.
 */
#include "widgets/rewards/CommonRankRewardUILogic.h"

// ---- CommonRankRewardItem: one row

void CommonRankRewardItem::LoadUI() {
  need("RankLabel", mRankLabel);
  mItems = std::make_unique<PublicItemScrollViewControl>(RootObj, 0, 1, EWrapDirection::LeftToR,
                                                         ItemListNames{"ItemGrid", "CommonRewardItem"});
}

void CommonRankRewardItem::SetRankRewardItem(const CommonRankData& data, int) {
  UpdateLabel(mRankLabel, data.TitleName);
  mItems->RefreshItems(data.RewardItemDataList);
}

// ---- CommonRankRewardUILogic: the list

void CommonRankRewardUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), {});
  ActiveRoot(false);
}

void CommonRankRewardUILogic::LoadResource() {
  need("RankRewardItemGrid", mItemWrap);
  need("RankRewardItem", mRewardTemplate);
}

void CommonRankRewardUILogic::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  MyReloadData();
}

void CommonRankRewardUILogic::MyReloadData() {
  InitData();
  if (mItemWrap)
    mItemWrap->ReloadDatas(mRewardTemplate, int(mRewardDatas.size()), EWrapDirection::TopToB,
                           {this, &CommonRankRewardUILogic::OnUpdateItem}, {this, &CommonRankRewardUILogic::OnNewItem});
}

// InitData isn't called here, so the rows are drawn from mRewardDatas as it stands.
void CommonRankRewardUILogic::RefreshRows() {
  if (mItemWrap) mItemWrap->refesh();
}

std::shared_ptr<CommonRankRewardItem> CommonRankRewardUILogic::NewItem(Ref<engine::Node> object) {
  return MakeCell<CommonRankRewardItem>(std::move(object));
}

void CommonRankRewardUILogic::OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex) {
  // A negative index turns into a huge std::size_t and fails this test too. The cast relies on
  // NewItem, which returns a CommonRankRewardItem.
  if (std::size_t(realIndex) < mRewardDatas.size())
    static_cast<CommonRankRewardItem&>(item).SetRankRewardItem(mRewardDatas[std::size_t(realIndex)], realIndex);
}
