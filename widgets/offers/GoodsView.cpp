#include "widgets/offers/GoodsView.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"

namespace {

// The offer's tags. If the price is a single number, the discount comes first.
std::vector<std::string> TagsOf(const Goods& goods) {
  std::vector<std::string> tags = goods.tags;
  const Price& price = goods.price;
  if (price.items.size() == 1 && price.before > price.items[0].count)
    tags.insert(tags.begin(), Format("-{0}%", (price.before - price.items[0].count) * 100 / price.before));
  return tags;
}

}  // namespace

void GoodsView::LoadUI() {
  if (const auto button = Part<engine::Node>("BuyButton")) {
    mBuy = MakeCell<PriceButton>(button);
    mBuy->OnPay = {*this, [this] { OnBuy(*this); }};
  }
  if (const auto countdown = Part<engine::Node>("Countdown")) {
    mCountdown = MakeCell<Countdown>(countdown);
    mCountdown->OnEnd = {*this, [this] { OnEnd(); }};
    // the countdown has an object of that name, too
    mHasLeft = Part<engine::Node>("Left") != GetUIGameObject(countdown, "Left");
  }
  if (const auto items = Part<engine::Node>("Items")) mItems.Take(items);
  if (const auto tags = Part<engine::Node>("Tags")) mTags.Take(tags);
}

void GoodsView::ShowGoods(const Goods& goods) {
  mTData = goods;
  UpdateLabel("Name", goods.name);
  if (Part<engine::Label>("Words")) UpdateActive("Words", !goods.text.empty());  // in other layouts "Words" is a group
  UpdateLabel("Words", goods.text);
  UpdateActive("Picture", !goods.picture.empty());
  if (!goods.picture.empty()) UpdateTexture("Picture", goods.picture);
  if (mHasLeft) {
    UpdateActive("Left", !goods.left.empty());
    UpdateLabel("Left", goods.left);
  }
  mItems.Show(goods.items, &PublicItemUI::ShowReward);
  mTags.Show(TagsOf(goods), [](LooseCell<>& cell, const std::string& tag) { cell.UpdateLabel("TagLabel", tag); });
  if (mCountdown) mCountdown->Until(goods.until);
  if (!mBuy) return;
  if (goods.done.empty())
    mBuy->Show(goods.price);
  else
    mBuy->ShowDone(goods.done);
  engine::ArrangeSoon(*mBuy->GetItemObj());  // several prices need a wider button
}
