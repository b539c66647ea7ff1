/*
 * Exchanges a material for the product of one of its recipes, as many times as the counter says.
 * ShowUI passes the material to Take, which gathers the recipes; a new choice or count leads back
 * to ReloadDatas, which redraws amounts and price. The pay button runs OnClickCompButton, which
 * may ask first, and then SendSynthesisMsg, which sends the request after the particles. All of
 * them share mChosen, which is -1 or an index in mRecipes, so the two must change together.
 */
#include "garage/items/screens/CompoundToCompSubLogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "resources/looks/Quality.h"
#include "rules/economy/GoodsPrice.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void CompoundToCompSubLogic::LoadResource() {
  need("ItemList", mItemList);
  mItemList.OnNew([this](ChoiceBoxItem& item) { item.onChoiceThis = {this, &CompoundToCompSubLogic::OnChoiceRecipe}; });
  need("CountControler", mCountControler,
       CountPicker::CountChanged(this, &CompoundToCompSubLogic::OnUpdateBuyCountCallback));
  need("CompCost", mCost);
  mCost->OnPay = {this, &CompoundToCompSubLogic::OnClickCompButton};
  need("razi_ui_hecheng_cailiao", mParticle);
}

void CompoundToCompSubLogic::ShowUI(const Param& param) {
  UIHelper::PlayParitcle(mParticle, false);
  if (auto item = param.As<ItemData>()) Take(std::move(item));
  Screen::ShowUI(param);
  Listen(ItemPackEvents::Ins().changed, &CompoundToCompSubLogic::OnBag);
}

// With a recipe, the price follows the bag by itself.
void CompoundToCompSubLogic::OnBag() {
  // While no recipe is chosen, the label shows how much of the material is in the bag, a number
  // that only ReloadDatas reads.
  if (mItemData && mChosen < 0) ReloadDatas();
}

void CompoundToCompSubLogic::Take(std::shared_ptr<ItemData> material) {
  mItemData = std::move(material);
  mRecipes.clear();
  // In these rows TargetItem is what the player pays and Item is what comes out. Recipes whose
  // product has no item row are left out, so later lookups of a product find one.
  for (const StdSynthesis& row : GetMetaDataMap<StdSynthesis>())
    if (std::uint32_t(row.TargetItem) == mItemData->ItemStdID() && GetMetaData<StdItem>(row.Item))
      mRecipes.push_back(&row);
  std::ranges::sort(mRecipes, {}, &StdSynthesis::ID);
  // A single recipe is chosen at once. With none or several, nothing is chosen yet.
  mChosen = mRecipes.size() == 1 ? 0 : -1;
  // Most reads mRecipes and mChosen, so the counter can be set only after both.
  mCountControler.ReloadDatas(Most());
}

void CompoundToCompSubLogic::HideUI() {
  // The delayed part of SendSynthesisMsg compares its material with this one. Clearing it keeps
  // that part from closing a screen that the player has already left.
  mItemData = nullptr;
  Screen::HideUI();
}

void CompoundToCompSubLogic::ReloadDatas() {
  if (mItemData) {
    const StdItem& row = *mItemData->mItemData;
    std::string name = L(row.item_name);
    if (mChosen < 0)  // with a recipe, the price says how many there are
      name = Format("{0} × {1}", name, ItemManager::GetItemCountOnly(std::uint32_t(row.id)));
    UpdateLabel(Find<engine::Label>("MaterialName"), std::move(name), UICommonUtil::QualityColor(row.item_quality));
  }
  const std::int64_t times = mCountControler.GetItemCount();
  mItemList.Show(
      mRecipes,
      [this, times](ChoiceBoxItem& cell, const StdSynthesis* recipe, int index) {
        // Shows the yield for the whole count. A recipe that gives 5 for 20 of the material shows
        // 15 at a count of 3, and the price below becomes 60.
        cell.Show({recipe->Item, recipe->NeedNum * times}, index, index == mChosen);
      },
      kKeepPlace);
  UpdateLabel("CompItemLabel",
              L(mRecipes.empty() ? "ID_StdSynthesis_No_formula" : "ID_StdSynthesis_Choose_to_exchange"));
  for (const char* name : {"ItemView", "CountControler", "CompCost"}) UpdateActive(name, !mRecipes.empty());
  if (mRecipes.empty()) return;
  const StdSynthesis* recipe = mChosen < 0 ? nullptr : mRecipes[std::size_t(mChosen)];
  // Without a chosen recipe there is no price to show, and a hint to select one takes its place.
  mCost->Show(recipe ? std::optional(Items{{recipe->TargetItem, recipe->TargetNum * times}}) : std::nullopt,
              L("ID_StdSynthesis"), recipe ? "" : L("ID_StdSynthesis_selector_mode"));
}

// More than one of what can be had only once would be wasted.
std::uint32_t CompoundToCompSubLogic::Most() const {
  const StdItem* product = mChosen < 0 ? nullptr : GetMetaData<StdItem>(mRecipes[std::size_t(mChosen)]->Item);
  return product && IsHadOnce(*product) ? 1 : kLargestOrder;
}

// A tap on the chosen one shows what is in it, if it is a box.
void CompoundToCompSubLogic::OnChoiceRecipe(int index) {
  if (index == mChosen) return UIHelper::ClickItem(GetMetaData<StdItem>(mRecipes[std::size_t(index)]->Item));
  mChosen = index;
  // The limit depends on the chosen product, so mChosen is set first. The current count is handed
  // over to carry it across to the new recipe.
  mCountControler.ReloadDatas(Most(), mCountControler.GetItemCount());  // also reloads the rest
}

void CompoundToCompSubLogic::OnClickCompButton() {
  const StdItem* product = GetMetaData<StdItem>(mRecipes[std::size_t(mChosen)]->Item);
  // Sends at once unless ShowOwnTip returns true for the product; then the player has to confirm.
  // Cancelling sends nothing and only redraws.
  if (!ItemData::ShowOwnTip(product)) return SendSynthesisMsg();
  UIHelper::ShowDialog({.Desc = L("ID_StdSynthesis_Tips"),
                        .OKStr = L("ID_StdSynthesis"),
                        .OKCallback = {this, &CompoundToCompSubLogic::SendSynthesisMsg},
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = {this, &CompoundToCompSubLogic::ReloadDatas}});
}

// Plays the particles first. The request is sent afterwards, even if the player opens something else in the meantime.
void CompoundToCompSubLogic::SendSynthesisMsg() {
  constexpr double kSparks = 0.6;  // s
  // This can also run from the dialog, some time after the tap, so the material and the choice are
  // checked again.
  if (!mItemData || mChosen < 0) return;
  // Filled in before the delay, so a change of recipe or count while the particles play doesn't
  // alter what is sent.
  const PROTO_EXCHANGE::TCM_SYNTHESIS request{.synthesis_id = std::uint32_t(mRecipes[std::size_t(mChosen)]->ID),
                                              .synthesis_num = mCountControler.GetItemCount()};
  UIHelper::PlayParitcle(mParticle, true);
  After(kSparks, [this, request, item = mItemData] {
    NetSubsystem::Send(request);
    // Closes only if the same material is still shown. After HideUI or a new Take the pointers
    // differ, and the screen is left alone.
    if (item == mItemData) UISubsystem::CloseUI(GetRootOwner());
  });
}
