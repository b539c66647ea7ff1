#pragma once

#include "ui/lists/UIWrapContentEx.h"
#include "widgets/items/PublicItemUI.h"

#include <vector>

// An item to be shown in a list.
struct PublicItemData {
  std::uint32_t ID = 0, Count = 0;
  int MaxCount = PublicItemUI::kPlainCount;  // as PublicItemUI::Init has it
  engine::Color CountColor = {};
};

using ItemDatas = std::vector<std::shared_ptr<ItemData>>;

// The objects below its scroll view.
struct ItemListNames {
  std::string_view list = "ItemWrap", cell = "PublicItem";
};

// A list of items of any length. The root is the scroll view; its list "ItemWrap" holds the cell, "PublicItem":
//
//   AwardView       scroll x100
//     ItemWrap      list gap=8
//       PublicItem  PublicItem
//
//   mAwards = std::make_unique<PublicItemScrollViewControl>(mAwardView);
//   mAwards->RefreshRewardItemInfo({{2001, 50}, {1001, 3}});
class PublicItemScrollViewControl : public Tracked {
public:
  explicit PublicItemScrollViewControl(const Ref<engine::Node>& root, int wrapShowCount = 0, int columnCount = 1,
                                       EWrapDirection wrapDirection = EWrapDirection::LeftToR,
                                       const ItemListNames& names = {});

  virtual void RefreshRewardItemInfo(std::vector<PublicItemData> items);
  void RefreshItems(const ItemDatas& items);  // each with its own count

  // ---- Nothing in the game calls what follows.
  void RestItemScrollViewControl() { RefreshRewardItemInfo({}); }

protected:
  virtual std::shared_ptr<PublicItemUI> NewItem(const Ref<engine::Node>& cell);
  virtual void OnUpdateData(PublicItemUI& cell, const PublicItemData& item);

private:
  std::shared_ptr<IUIWrapItem> OnNewCell(Ref<engine::Node> cell) { return NewItem(cell); }
  void OnFillCell(Ref<engine::Node>, IUIWrapItem& cell, int wrapIndex, int realIndex);

  const int mWrapShowCount, mColumnCount;
  const EWrapDirection mWrapDirection;
  Ref<UIWrapContentEx> mItemInfoWrap;
  Ref<engine::Node> mItemTemplate;
  std::vector<PublicItemData> mWrapItemData;
};
