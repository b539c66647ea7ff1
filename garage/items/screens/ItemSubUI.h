#pragma once

#include "garage/items/screens/StoragePage.h"
#include "widgets/items/StorageItemUI.h"

// Everything in the bag that isn't a material: crates, keys, coupons, and items that turn into something else.
class ItemSubUI : public StoragePage<StorageItemUI, std::shared_ptr<ItemData>> {
public:
  void LoadResource() override;

private:
  void OnClickItem(const std::shared_ptr<ItemData>& item) override;
};
