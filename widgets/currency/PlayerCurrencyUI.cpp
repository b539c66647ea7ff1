/*
 * Fills a bar with one cell per requested currency or item and decides what a tap opens.
 * ReloadDatas reuses cells by position, and each cell derives its picture, plus sign, amount and
 * colour in Reload. A tap goes from the cell to the bar, which prefers a callback set for that
 * type and otherwise opens the sale from SaleOf, the function that also governs the plus sign.
 * Bars enter themselves into CurrencyBars, where IconOf looks for a visible icon.
 */
#include "widgets/currency/PlayerCurrencyUI.h"

#include "base/Format.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Items.h"
#include "resources/looks/Quality.h"
#include "state/economy/CurrencyMessages.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/GuideDatas.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/Refreshing.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/cells.h"
#include "ui/language/GlobaConvertManager.h"
#include "ui/motion/RollingNumber.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/currency/CurrencyBars.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <array>
#include <utility>

class BuyEnergyUILogic;
class RechargeUILogic;
class SilverUILogic;

namespace {

using namespace PROTO_ITEMPACK;

// If the screen is already on top, nothing is pushed and `page` has no effect.
void OpenRecharge(const Param& page) {
  if (!UISubsystem::IsTop<RechargeUILogic>()) UISubsystem::PushUIPlugin<RechargeUILogic>(nullptr, page);
}

// The currencies that can be bought.
constexpr struct Sale {
  std::int32_t type;
  const ScreenType& screen;
  std::string_view plus, pressedPlus;
  // A plain function pointer, to which lambdas without captures convert, so the table can be
  // constexpr.
  void (*open)();
} kSales[] = {
    {CurrencyType_Gold, kScreenType<RechargeUILogic>, "Btn_jiahao2", "Btn_jiahao3", [] { OpenRecharge({}); }},
    {CurrencyType_Silver, kScreenType<SilverUILogic>, "Btn_jiahao1", "Btn_jiahao4",
     [] { UISubsystem::PushUIPlugin<SilverUILogic>(); }},
    {CurrencyType_Medals, kScreenType<BuyEnergyUILogic>, "Btn_jiahao1", "Btn_jiahao4",
     [] { UISubsystem::PushUIPlugin<BuyEnergyUILogic>(); }},
    {CurrencyType_BlackGold, kScreenType<RechargeUILogic>, "Btn_jiahao2", "Btn_jiahao3", [] { OpenRecharge(1); }},
};
// Null means that the type can't be bought at present. The answer depends on loaded data, so it is
// asked anew at each reload and tap instead of being kept.
const Sale* SaleOf(std::int32_t type) {
  if (type == CurrencyType_BlackGold && ChargeDatas::Ins().GetChargeBlackGoldItemList().empty()) return nullptr;
  if (type == CurrencyType_Medals && !MatchDatas::Ins().fuelInfo) return nullptr;  // this server has no fuel for sale
  const Sale* sale = std::ranges::find(kSales, type, &Sale::type);
  // A sale whose screen isn't in the ScreenTable counts as none, which also keeps the plus sign
  // away.
  return sale == std::end(kSales) || !ScreenTable::Ins().Find(sale->screen) ? nullptr : sale;
}

std::uint32_t AmountOf(std::int32_t type) {
  // A type without a balance is taken as the ID of an item, and the player's items are counted.
  return ItemManager::BalanceOf(type).value_or(ItemManager::HowMany(std::uint32_t(type)));
}

constexpr std::uint32_t kShortened = 1'000'000;  // from here on the bar has no room for all digits; the tip has them

// The colours of currencies that cost real money, and of fuel when the tank is full.
std::optional<engine::Color> InkOf(std::int32_t type) {
  using UICommonUtil::Rgb;
  if (type == CurrencyType_Gold || type == CurrencyType_BlackGold) return Rgb(0xFFFF96);
  if (type == CurrencyType_Medals && MatchDatas::Ins().FuelIsFull()) return Rgb(0xE69664);
  return {};
}

}  // namespace

// ---- CurrencyItem: one currency

class PlayerCurrencyUI::CurrencyItem : public UIItemBase<std::int32_t> {
public:
  // The cell refers to the bar that holds it in currencyItems_, so it must not outlive that bar.
  CurrencyItem(Ref<engine::Node> object, PlayerCurrencyUI& bar) : UIItemBase(std::move(object), true), mBar(bar) {}

  void LoadUI() override {
    need("Count", mCount);
    need("PlusSign", mPlusSign);
    need("Icon", mIcon);
    need("IconTexture", mIconTexture);
    AddWidgetPressCallback(RootObj, {this, &CurrencyItem::OnPressCallbackItem});
  }
  void OnClickItem(Ref<engine::Node>) override { mBar.OnClickCallback(ItemDatas()); }

  void ReloadDatas(std::int32_t type) override { Reload(type, false); }
  void Reload(std::int32_t type, bool rolling) {
    mTData = type;
    // The bar also shows items. Currencies that only other games use look like the item that their row names.
    const std::string sprite = UICommonUtil::GetCurrencySpriteName(type, false);
    const auto* currency = GetMetaData<StdCurrencyType>(type);
    // A type that has no currency row is itself the ID of an item.
    const std::int64_t picture = currency ? currency->item_id : type;
    // The item's picture is the second choice, for types that have no currency sprite.
    const bool item = sprite.empty() && GetMetaData<StdItem>(picture);
    UpdateActive(mIcon, !item);
    UIHelper::UpdateTexture(mIconTexture, UICommonUtil::GetItemIcon(picture), item);
    // On the recharge screen itself gold needs no plus sign, since it would lead to the same
    // screen.
    const Sale* sale = IsSoldHere(type) ? nullptr : SaleOf(type);
    UpdateActive(mPlusSign, sale || mBar.clickCallbacks_.contains(type));
    ShowSprite(mIcon, sprite, UICommonUtil::GetCurrencySpriteName(type, true));
    // With just a callback and no sale, the plus sign keeps the sprite it has.
    if (sale) ShowSprite(mPlusSign, std::string(sale->plus), std::string(sale->pressedPlus));
    ShowAmount(AmountOf(type), rolling);
    UpdateColor(mCount, InkOf(type).value_or(UICommonUtil::ColorDefault));
  }

  void SlideIn() { UICommonUtil::PlayTweenByTarget(Icon(), UICommonUtil::kAllGroups); }
  Ref<engine::Node> Icon() const {
    // Reload shows one of the two widgets and hides the other, so this must be asked after it.
    return UIHelper::IsActive(mIcon) ? UIHelper::ObjectOf(mIcon) : UIHelper::ObjectOf(mIconTexture);
  }

private:
  bool IsSoldHere(std::int32_t type) const {
    return type == CurrencyType_Gold && mBar.owner_ && mBar.owner_->GetUIID() == kScreenType<RechargeUILogic>.name;
  }
  // Shows all digits as long as there is room for them.
  void ShowAmount(std::uint32_t amount, bool rolling) {
    // Stores the new amount and looks at the old one in one step, because the label may still hold
    // a shortened text that can't be rolled from.
    const bool wasShortened = std::exchange(mAmount, amount) >= kShortened;
    if (rolling && amount < kShortened) {
      // From 1,200,000 to 950,000 the label jumps to 999,999 and rolls down from there.
      if (wasShortened) RollingNumber::Show(mCount, kShortened - 1);  // counts down from there
      return RollingNumber::Roll(mCount, amount);
    }
    // For large amounts the shortened text has to follow this, or all digits would stay in the
    // label.
    RollingNumber::Show(mCount, amount);
    if (amount < kShortened) return;
    std::string text = GlobaConvertManager::Ins().GetCarrying(amount);
    constexpr std::ptrdiff_t kRoom = 7;  // characters that are readable there: "91 млн" instead of "91,88 млн"
    // Counts characters, not bytes: in UTF-8 the bytes after the first of a character have the
    // form 10xxxxxx and are skipped. "91,88 млн" has 9 characters and is shortened further, "91
    // млн" has 6 and would fit.
    if (std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }) > kRoom)
      text = GlobaConvertManager::Ins().GetCarrying(amount, 2);
    UpdateLabel(mCount, text);
  }
  void ShowSprite(const Ref<engine::Sprite>& sprite, std::string normal, std::string pressed) {
    UpdateSprite(sprite, std::move(normal));
    const auto button = RootObj->Get<engine::Button>();
    if (!button || !sprite) return;
    // Has to be a reference, since the button reads its own entry and not a copy.
    auto& target = button->Target(sprite->Node());
    target.hoverSprite = target.pressedSprite = std::move(pressed);
  }

  void OnPressCallbackItem(Ref<engine::Node>, bool pressed) {
    if (!pressed) {
      // Hides a tip just if this cell has opened one. A press on a type without an item row opens
      // none, and its release must leave other tips alone.
      if (std::exchange(isShowTip, false)) UISubsystem::HideTip();
      return;
    }
    const StdCurrencyType* currency = GetMetaData<StdCurrencyType>(ItemDatas());
    const StdItem* item = GetMetaData<StdItem>(currency ? currency->item_id : ItemDatas());
    if (!item) return;
    TipData tip(mIconTexture ? mIconTexture->texture : nullptr, *item);
    // Below 1,000,000 the bar already shows every digit, so the tip leaves the amount out.
    if (const std::uint32_t amount = AmountOf(ItemDatas()); amount >= kShortened)
      tip.Desc += "\n" + Format(L("ID_LockOwnKeyCount"), tip.Name, amount);
    tip.Owner = RootObj;
    UISubsystem::ShowTip(tip);
    isShowTip = true;
  }

  PlayerCurrencyUI& mBar;
  Ref<engine::Label> mCount;
  Ref<engine::Sprite> mPlusSign, mIcon;
  Ref<engine::Picture> mIconTexture;
  std::uint32_t mAmount = 0;
  bool isShowTip = false;
};

// ---- PlayerCurrencyUI: the bar

PlayerCurrencyUI::PlayerCurrencyUI(Ref<engine::Node> bar, Ref<UIBase> owner)
    : owner_(std::move(owner)),
      roleCurrencyGrid_(std::move(bar)),
      objTemplate_(UIBinding::GetUIGameObject(roleCurrencyGrid_, "CurrencyItem")) {
  // The template stays hidden; ReloadDatas activates the copies.
  UISetters::UpdateActive(objTemplate_, false);
  SetActive(true);
  // References to bars that are gone test as false. Removing them whenever a bar is added keeps
  // the list from growing with every screen.
  std::erase_if(CurrencyBars::Ins().bars, [](const auto& bar) { return !bar; });
  CurrencyBars::Ins().bars.push_back(this);
  CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &PlayerCurrencyUI::OnUpdateCurrency};
  ItemPackEvents::Ins().changed += {this, &PlayerCurrencyUI::OnUpdateCurrency};       // bars show items too
  MatchDatas::Ins().onFuelInfoUpdate += {this, &PlayerCurrencyUI::OnUpdateCurrency};  // the size of the tank
}

// Chooses up to four types and then puts them in display order. For one item of its own, the bar
// shows that item, medals, silver and gold. If black gold is asked for too and is useful, medals
// find no room: item, silver, gold, black gold.
std::vector<std::int32_t> PlayerCurrencyUI::Usual(std::vector<std::int32_t> own) {
  constexpr std::size_t kRoom = 4;
  constexpr std::array<std::int32_t, 4> kUsual{CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold,
                                               CurrencyType_BlackGold};
  std::vector<std::int32_t> types{CurrencyType_Gold};  // the most important first
  // Erases it from `own` even when it isn't useful, so that the loop below can't bring it back.
  if (std::erase(own, std::int32_t(CurrencyType_BlackGold)) && IsUseful(CurrencyType_BlackGold))
    types.push_back(CurrencyType_BlackGold);
  own.insert(own.end(), {CurrencyType_Silver, CurrencyType_Medals});
  for (const std::int32_t type : own)
    if (types.size() < kRoom && !std::ranges::count(types, type)) types.push_back(type);
  // Types outside kUsual get place 0 and stand in front; the stable sort keeps them in the order
  // of the request.
  std::ranges::stable_sort(types, {}, [&](std::int32_t type) {  // its place in the bar
    const auto usual = std::ranges::find(kUsual, type);
    return usual == kUsual.end() ? 0 : usual - kUsual.begin() + 1;
  });
  return types;
}

void PlayerCurrencyUI::ReloadDatas(const std::vector<std::int32_t>& types, bool rolling) {
  if (!objTemplate_) return;
  rolling |= Refreshing::Ins().now;  // a balance has changed
  // Read before the loop adds cells, so that all cells of the first fill slide in and later ones
  // don't.
  const bool first = currencyItems_.empty();
  for (std::size_t i = 0; i < types.size(); ++i) {
    const std::int32_t type = types[i];
    // The list grows by one at a time, so `i` is at most its size here.
    if (i == currencyItems_.size())
      currencyItems_.push_back(MakeCell<CurrencyItem>(UIBinding::NewUIObjectInstance(objTemplate_), *this));
    currencyItems_[i]->SetActive(true);
    currencyItems_[i]->Reload(type, rolling);
    if (first) currencyItems_[i]->SlideIn();
  }
  // Surplus cells are hidden and kept for a later, longer list. They still hold their old type,
  // which is why Find and UpdateGoldDiamond check that a cell is active.
  for (std::size_t i = types.size(); i < currencyItems_.size(); ++i) currencyItems_[i]->SetActive(false);
}

void PlayerCurrencyUI::UpdateGoldDiamond(bool rolling, std::int32_t type) {
  for (const auto& item : currencyItems_)
    if (UIHelper::IsActive(item->GetItemObj()) && (type == kAll || type == item->ItemDatas()))
      item->Reload(item->ItemDatas(), rolling);
}

void PlayerCurrencyUI::OnClickCallback(std::int32_t type) {
  // Until the guide is finished, taps on the bar do nothing, not even through a callback of the
  // screen.
  if (!GuideDatas::IsFinished()) return;
  const auto own = clickCallbacks_.find(type);
  // An entry with an empty function shows the plus sign but falls through to the usual sale.
  if (own != clickCallbacks_.end() && own->second) return own->second();
  OpenSale(type);
}

std::shared_ptr<PlayerCurrencyUI::CurrencyItem> PlayerCurrencyUI::Find(std::int32_t type) const {
  const auto item = std::ranges::find_if(currencyItems_, [type](const auto& one) {
    return one->ItemDatas() == type && UIHelper::IsActive(one->GetItemObj());
  });
  return item == currencyItems_.end() ? nullptr : *item;
}
Ref<engine::Node> PlayerCurrencyUI::GetIconTrans(std::int32_t type) const {
  const auto item = Find(type);
  return item ? item->Icon() : nullptr;
}

// With nothing left, a currency is still worth its place if more can be bought.
bool PlayerCurrencyUI::IsUseful(std::int32_t type) { return AmountOf(type) > 0 || SaleOf(type); }
bool PlayerCurrencyUI::OpenSale(std::int32_t type) {
  const Sale* sale = SaleOf(type);
  if (sale) sale->open();
  // True if there is a sale, even when the recharge screen was already on top and nothing was
  // pushed.
  return sale != nullptr;
}

void PlayerCurrencyUI::SetActive(bool active) { UISetters::UpdateActive(roleCurrencyGrid_, active); }

// Takes the first match in the order in which the bars were made. Bars that have gone stay in the
// list until the next one is made, hence the check of each reference.
Ref<engine::Node> CurrencyBars::IconOf(std::int32_t currency) {
  for (const Ref<const PlayerCurrencyUI>& bar : bars)
    if (const Ref<engine::Node> icon = bar ? bar->GetIconTrans(currency) : nullptr; icon && icon->Active()) return icon;
  return {};
}
