/*
 * Shows one item of a shop with its effects, and lets the player pick a count and buy. The
 * caller's BuyConfirmParam is kept in mBuy, which supplies price, limits and texts; ReloadDatas
 * renews it through mBuy.Again and fills the widgets from it. The count only affects the two
 * totals. A click on the button hands the item and count to the caller's EnterCallBack, or
 * explains why it can't be bought and opens the sale of the currency.
 */
#include "economy/shop/screens/BuyConfirmShopMaterialsBuyUILogic.h"

#include "base/Format.h"
#include "economy/shop/screens/CommonItem.h"
#include "engine/ui/markup.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Ink.h"
#include "rules/economy/Crates.h"
#include "rules/economy/ItemKind.h"
#include "rules/garage/PaintRules.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/garage/properties/PropShowProperty.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_commander.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/skills/SkillUIHelper.h"

namespace {

// With the rank that brings them, if new commanders don't have them yet.
std::vector<std::string> AbilitiesOf(const StdCommander& row) {
  // Built from the table row alone, so its rank and level are those of a new commander. If that
  // rank is 1, a skill that comes with rank 3 gets the note and one of rank 1 doesn't.
  const CommanderData commander(row);
  std::vector<std::string> lines;
  for (const auto& [id, rank] : commander.GetSkillList()) {
    const auto* skill = GetMetaData<StdScience>(id);
    if (!skill) continue;
    std::string name = L(skill->name);
    if (rank > commander.CurRank())
      name = Format(L("ID_NameAndNote"), name, Format(L("ID_Skill_Unlock"), commander.GetMilitaryRankNameByrank(rank)));
    lines.push_back(Format(L("ID_NameAndValue"), name, SkillUIHelper::GetSkillDes(skill, commander.CurLevel())));
  }
  return lines;
}

// What titles and paints add to vehicles, and the abilities of commanders.
std::vector<std::string> ItemEffects(const StdItem& item) {
  using namespace PROTO_ITEMPACK;
  std::vector<std::string> lines;
  const auto add = [&lines](const std::vector<PropShowProperty>& properties) {
    for (const PropShowProperty& one : properties)
      lines.push_back(Format(L("ID_NameAndValue"), one.PropName(), one.AttrFormatValueUI()));
  };
  // The item counts as the first kind that fits. If the row it leads to is missing, there are no
  // lines, and the description stands alone.
  if (TurnsInto(&item, ItemType_Title)) {
    if (const auto* title = GetMetaData<StdTitle>(item.item_to_param2))
      add(TitleNameManager::CollectionPropertyOrSkill(*title));
  } else if (const StdPaint* paint = PaintOf(item)) {
    add(VehiclePropertyManager::GetPropertys(GetMetaData<StdFightProp>(paint->fightpropid),
                                             GetMetaData<StdFightConvert>(paint->fightconvertid)));
  } else if (TurnsInto(&item, ItemType_Commander)) {
    if (const auto* commander = GetMetaData<StdCommander>(item.item_to_param2)) lines = AbilitiesOf(*commander);
  }
  return lines;
}

}  // namespace

void BuyConfirmShopMaterialsBuyUILogic::LoadResource() {
  ItemDialogUILogic::LoadResource();
  need("OddsButton", mOdds);
  // mData is read at the click, since ReloadDatas may have replaced it by then.
  need("ContentsButton").click({*this, [this](const Ref<engine::Node>&) { UIHelper::ClickItem(mData); }});
}

std::string BuyConfirmShopMaterialsBuyUILogic::Description() const {
  std::string text = ItemDialogUILogic::Description(), effects;
  // A commander's story, if there is one, takes the place of the item's own description.
  if (TurnsInto(&Row(), PROTO_ITEMPACK::ItemType_Commander))
    if (const auto* commander = GetMetaData<StdCommander>(Row().item_to_param2); commander && !commander->story.empty())
      text = L(commander->story);
  for (const std::string& line : ItemEffects(Row())) effects += line + "\n";
  // Each effect already ends with a line break, so the extra one leaves an empty line between the
  // coloured effects and the text.
  return effects.empty() ? text : UICommonUtil::Inked(effects, "good") + "\n" + text;
}

std::shared_ptr<ItemData> BuyConfirmShopMaterialsBuyUILogic::DataOf(const Param& param) const {
  const auto buy = param.As<BuyConfirmParam>();
  return buy ? buy->BuyItemData : nullptr;  // its count is the most that the player may buy
}

void BuyConfirmShopMaterialsBuyUILogic::ShowUI(const Param& param) {
  // When the player returns there is no parameter, and mBuy keeps the offer from before.
  if (const auto buy = param.As<BuyConfirmParam>()) mBuy = *buy;
  ItemDialogUILogic::ShowUI(param);
  Listen(ShopGoodsEvents::Ins().OnReceiveShopItemUpdate, &BuyConfirmShopMaterialsBuyUILogic::OnGoods);
  if (param) SoundReplace::PlayUISound("点击商品");  // not when the player returns from a sale
}

void BuyConfirmShopMaterialsBuyUILogic::HideUI() {
  if (IsVisible() && CurHideUIType == HideUIType::Back) SoundReplace::PlayUISound("关闭商品信息");
  ItemDialogUILogic::HideUI();
}

void BuyConfirmShopMaterialsBuyUILogic::ReloadDatas() {
  // The player may have got the money since, from its sale or by a late payment, and others may have bought.
  if (mData && mBuy.Again) {
    // This replaces all of mBuy, including Again itself, so the new value must bring its own Again
    // to be renewed the next time.
    mBuy = mBuy.Again();
    mData = mBuy.BuyItemData;
    KeepCount();
  }
  ItemDialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateLabel("TitleLabel", L(mBuy.IsPreview ? "ID_Details" : "ID_Shop_BuyTitle"));
  UpdateActive("OwnCount", !TurnsInto(&Row(), PROTO_ITEMPACK::ItemType_Member));
  UpdateLabel("OwnCount", Format(L("ID_Shop_Own"), ShopUI::OwnCount(Row())));
  UpdateActive("LeftCount", !mBuy.Left.empty());
  UpdateLabel("LeftCount", mBuy.Left);
  UpdateActive("ContentsButton", KindOfBox(&Row()) != BoxKind::None);
  mOdds->ShowBox(&Row());
  // A preview only informs: the parts for picking a count and buying are hidden together.
  for (const char* part : {"CountPlace", "CountControler", "Buttons"}) UpdateActive(part, !mBuy.IsPreview);
  UpdateActive("GotoPlace", false);  // the storage leads there, once the player has it
  UpdateSprite("BuyCurrency", mBuy.CurrencyIcon);
  // The button looks quiet but still takes clicks, because a click is how the player learns the
  // reason and gets to the sale.
  UpdateNormalSprite(Find<engine::Button>("FunctionButton"), mBuy.IsCanBuy ? "button.main" : "button.quiet");
  UpdateLabel("BuyCaption", L(mBuy.IsGone ? "ID_Shop_SellOut" : "ID_Shop_Buy"));
  UpdateColor(Find<engine::Label>("BuyCaption"), UICommonUtil::Ink(mBuy.IsCanBuy ? "onmain" : "text"));
  for (const char* part : {"BuyCurrency", "BuyTotal"}) UpdateActive(part, !mBuy.IsGone);
  UpdateColor(Find<engine::Label>("BuyTotal"), UICommonUtil::Ink(mBuy.IsCanBuy ? "onmain" : "bad"));
  // Last, because price and pack may have changed with mBuy even if the count is the same.
  OnUpdateBuyCountCallback(Picked());
}

void BuyConfirmShopMaterialsBuyUILogic::OnUpdateBuyCountCallback(std::uint32_t count) {
  if (mBuy.IsPreview) return;  // the tile says how many there are
  // With 3 picked at a price of 250 in packs of 10, the total is 750 and the item count 30. The
  // count is widened before multiplying, so 50000 at 100000 each doesn't overflow 32 bits.
  UpdateLabel("BuyTotal", std::to_string(std::int64_t(count) * mBuy.Price));
  UpdateLabel("ItemCount", std::to_string(std::int64_t(count) * mBuy.Pack));
}

void BuyConfirmShopMaterialsBuyUILogic::OnClickFunctionButton() {
  if (!mBuy.IsCanBuy) {
    // The dialog isn't left on this path, so the player can come back to it from the sale and buy
    // then.
    UIHelper::ShowToast({mBuy.CantBuyTip});
    PlayerCurrencyUI::OpenSale(mBuy.Currency);
    return;
  }
  // Read before Leave gives up the item. If Leave returns none, nothing is bought.
  const std::uint32_t count = Picked();
  if (const auto item = Leave()) mBuy.EnterCallBack(item->ItemStdID(), mBuy.BuyID, count);
}
