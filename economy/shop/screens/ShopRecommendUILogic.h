#pragma once

#include "state/economy/shop/ShopOffers.h"
#include "ui/Screen.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PageTurner.h"

#include <memory>
#include <vector>

namespace ShopRecommend {
class GroupPage;
}

// The limited offers of a shop, one page per group: a tab of the shop, or a window if a notice opens it. Its parameter
// is the shop's number. Each type of group has its own page class (ShopRecommendPages.h).
class ShopRecommendUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& shop) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ShowGroup(int place);

  std::uint32_t mShopID = 5001;
  std::vector<ShopOffers::Group> mDatas;
  std::shared_ptr<PageTurner> mGroups;
  std::shared_ptr<Countdown> mEnds;
  std::vector<std::shared_ptr<ShopRecommend::GroupPage>> mPages;
};
