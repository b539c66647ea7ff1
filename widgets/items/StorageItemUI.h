#pragma once

#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

// An item of the bag with its name: a StorageItem in the layout, or anything with some of its parts. Without an item it
// is an empty cell.
class StorageItemUI : public Named<PublicItemUI> {
public:
  explicit StorageItemUI(Ref<engine::Node> object, bool click = true)
      : Named<PublicItemUI>(std::move(object), ItemInput{.click = click, .press = false}) {}
  void LoadUI() override;
  void Init(std::shared_ptr<ItemData> item, int maxCount = kPlainCount, engine::Color countColour = {}) override;

protected:
  void OnClickItem(Ref<engine::Node>) override;

private:
  Ref<engine::Node> mValidData, mInvalid, mRedPoint;
};
