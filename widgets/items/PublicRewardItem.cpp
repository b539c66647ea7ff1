/*
 * Fills a reward cell from an id and a count. When no item data comes back for the id, it shows
 * the empty place of an item, still with a count above 1.
 */
#include "widgets/items/PublicRewardItem.h"

#include "resources/looks/Quality.h"

void PublicRewardItem::RefreshRewardInfo(int id, std::uint32_t count) {
  ItemID = id;
  // A count of 5 goes to Init as kPlainCount, a count of 1 or 0 as kNoCount.
  if (auto item = ItemData::CreatItemData(std::uint32_t(id), count))
    return Init(std::move(item), count > 1 ? kPlainCount : kNoCount);
  RestItem();
  UpdateActive(mItemCount, count > 1);
  UpdateLabel(mItemCount, std::to_string(count));
}

void PublicRewardItem::ShowReward(const ::ItemCount& item) {
  RefreshRewardInfo(int(item.id), std::uint32_t(item.count));
}

void PublicRewardItem::RestItem() {
  PublicItemUI::RestItem();
  ShowEmpty();
}

std::string PublicRewardItem::FrameSprite(int quality) const { return UICommonUtil::GetFrameQuality1(quality); }
