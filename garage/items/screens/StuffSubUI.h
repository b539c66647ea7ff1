#pragma once

#include "garage/items/screens/StoragePage.h"
#include "widgets/items/StorageItemUI.h"

struct StdStuffgroup;

// The player's materials, by their use. Rows of StdStuffgroup add more groups.
class StuffSubUI : public StoragePage<StorageItemUI, std::shared_ptr<ItemData>> {
public:
  void LoadResource() override;

private:
  void AddGroup(const StdStuffgroup& group, const std::vector<std::int32_t>& types);
  void OnClickItem(const std::shared_ptr<ItemData>& item) override;
};
