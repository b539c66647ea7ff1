#pragma once

#include "state/economy/shop/ShopOffers.h"
#include "widgets/offers/GoodsView.h"

#include <functional>
#include <optional>

// A limited offer, and the button that buys it: an offer of the shop, or a bag of the store.
struct Offer {
  std::uint32_t id = 0;
  Goods goods{};
  std::function<void(PriceButton& button)> buy{};  // sends the request; not needed for play money
  std::function<void()> rewards{};                 // opens the rewards for buying several; empty if there are none
  int due = 0;                                     // number of claimable rewards
  std::string sign{};                              // sprite in the corner of its card; empty: none
  std::string icon{};                              // its picture in a list, instead of its items; empty: these
};

// The picture that a table names for a gift bag. With `showsItems`, lists show its content instead.
std::string BagIcon(const std::string& name, std::int32_t showsItems);

// One offer of a group, by its index; nullopt if it is unknown.
std::optional<Offer> OfferOf(std::uint32_t shop, const ShopOffers::Group& group, std::size_t place = 0);

// Shows and sells an offer. A "RewardButton" in the layout opens its rewards.
class OfferView : public GoodsView {
public:
  using GoodsView::GoodsView;
  void LoadUI() override;
  void ShowOffer(const Offer& offer);

protected:
  Offer mOffer;

private:
  void CallForRewards(bool on);
};
