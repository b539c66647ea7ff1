#pragma once

#include "widgets/items/PublicItemUI.h"

// An item cell for rewards, which is set by id and can be empty. The count 1 isn't shown.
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
