#pragma once

#include "garage/items/screens/StorageItemUI.h"
#include "garage/items/screens/StoragePage.h"

// All in the bag that is no material: crates, keys, coupons, and what becomes something once it is used.
class ItemSubUI : public StoragePage<StorageItemUI, std::shared_ptr<ItemData>> {
public:
  void LoadResource() override;

private:
  void OnClickItem(const std::shared_ptr<ItemData>& item) override;
};
