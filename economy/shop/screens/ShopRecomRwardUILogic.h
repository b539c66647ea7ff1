#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>

namespace ShopRecommend {

struct RewardsOfGroup {
  std::uint32_t shop = 0, group = 0;
};

// The rewards for buying several times from one group of offers.
class ShopRecomRwardUILogic : public Dialog<RewardsOfGroup> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class AwardItem;
  CellList<AwardItem> mAwards;
};

}  // namespace ShopRecommend
