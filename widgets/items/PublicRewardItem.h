#pragma once

#include "widgets/items/PublicItemUI.h"

// An item cell that goes by an id and may be empty: for rewards. One of a thing needs no count.
class PublicRewardItem : public PublicItemUI {
public:
  PublicRewardItem(int id, Ref<engine::Node> root, Clicked clickCallback = {}, bool canClick = true)
      : PublicItemUI(std::move(root), {.click = canClick}), ItemID(id) {
    SetItemClickCallBack(std::move(clickCallback));
  }

  virtual void RefreshRewardInfo(int id, std::uint32_t count);
  void ShowReward(const ::ItemCount& item) override;
  void RestItem() override;  // the empty place of an item

  int ItemID;

protected:
  std::string FrameSprite(int quality) const override;
};
