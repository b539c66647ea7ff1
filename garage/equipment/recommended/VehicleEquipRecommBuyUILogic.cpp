/*
 * Lists the weapons of one recommended group that could replace the mounted one, and offers those
 * that a shop sells. EquipGroupParam::Better selects and sorts the table rows, ShowList puts them
 * into cells, and a cell looks up its shop offer both when it is shown and when its button is
 * clicked. Changes to equipment or shop goods go through OnChange, which builds the list again and
 * may close the screen.
 */
#include "garage/equipment/recommended/VehicleEquipRecommBuyUILogic.h"

#include "economy/shop/screens/CommonItem.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace {

// The equipment that the group's item turns into, at rank 1.
PROTO_VEHICLE::stEquip EquipOf(const StdEquipGroup& row) {
  // If the item has no row, or its first parameter names no equipment, the result keeps its
  // default kind. Better relies on this to skip such rows.
  PROTO_VEHICLE::stEquip equip;
  const auto* item = GetMetaData<StdItem>(row.protoID);
  if (!item || !GetMetaData<StdEquip>(item->item_to_param2)) return equip;
  equip.EquipStdID = std::uint32_t(item->item_to_param2);
  equip.Rank = 1;
  // The level is at least 1: a parameter of 0 gives level 1, and 5 gives level 5.
  equip.Level = std::uint32_t(std::max(item->item_to_param3, 1));
  return equip;
}

// None if no shop that the player can open sells it.
std::optional<ShopUI::GoodsOffer> OfferOf(const StdEquipGroup& group) {
  const auto* goods = ShopGoods::Ins().GetShopItemInfoByID(std::uint32_t(group.ShopCommonID));
  const auto* row = GetMetaData<StdShopCommonItem>(group.ShopCommonID);
  const auto* item = GetMetaData<StdItem>(group.protoID);
  return goods && row && item ? std::optional(ShopUI::GoodsOffer{*goods, row, item}) : std::nullopt;
}

}  // namespace

void EquipRecommBuyItemUI::LoadUI() {
  LoadRows();
  need("BuyButton").click(this, &EquipRecommBuyItemUI::OnBuyEquip);
}

void EquipRecommBuyItemUI::OnBuyEquip() {
  // The offer is looked up again here, because the shop's goods may have changed since the cell
  // was shown.
  if (const auto offer = OfferOf(*mStdEquipGroupdata)) ShopUI::OfferToBuy(*offer);
}

void EquipRecommBuyItemUI::Show(const StdEquipGroup* row, const VehicleEquipParam& mounted) {
  mStdEquipGroupdata = row;
  Compare(EquipOf(*row), mounted);
  const auto offer = OfferOf(*row);
  // An item that is sold out counts like one without an offer: the label takes the place of the
  // button.
  const bool sold = offer && !ShopUI::IsGone(*offer);
  UpdateActive("BuyButton", sold);
  UpdateActive("NoBuywayLabel", !sold);
}

void VehicleEquipRecommBuyUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipReGrid", mReplaceEquipItemList);
}

void VehicleEquipRecommBuyUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<EquipGroupParam>()) mShown = *shown;
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &VehicleEquipRecommBuyUILogic::OnChange);
  Listen(ShopGoodsEvents::Ins().OnReceiveShopItemUpdate, &VehicleEquipRecommBuyUILogic::OnShop);
}

// Not those with fewer stars: they are worse, even when they are finished.
std::vector<const StdEquipGroup*> EquipGroupParam::Better() const {
  std::vector<const StdEquipGroup*> rows;
  const auto now = mounted.Mounted();
  const auto* shown = now ? GetMetaData<StdEquip>(now->EquipStdID) : nullptr;
  // Without a mounted weapon there are no stars to compare with, so the result is empty.
  if (!shown) return rows;
  // Both rows come from the same table, so comparing the pointers leaves out the mounted kind
  // itself. With 3 stars mounted, weapons with 3, 4 or 5 stars stay and those with 2 are dropped.
  for (const StdEquipGroup& row : GetMetaDataMap<StdEquipGroup>())
    if (const auto* equip = row.GroupID == group ? GetMetaData<StdEquip>(EquipOf(row).EquipStdID) : nullptr;
        equip && equip != shown && equip->equip_star >= shown->equip_star &&
        EquipFits(*equip, *mounted.slot, kAnyVehicleRank))
      rows.push_back(&row);
  // The lookup needs no null check, since the loop has only let in rows whose equipment exists.
  // Rows with equal stars stay in the order of the table.
  std::ranges::stable_sort(rows, std::greater(), [](const StdEquipGroup* row) {
    return GetMetaData<StdEquip>(EquipOf(*row).EquipStdID)->equip_star;
  });
  return rows;
}

void VehicleEquipRecommBuyUILogic::ShowList(const WrapReload& options) {
  mReplaceEquipItemList.Show(
      mShown.Better(), [this](EquipRecommBuyItemUI& cell, const StdEquipGroup* row) { cell.Show(row, mShown.mounted); },
      options);
}

// Closes the list when the mounted weapon has become as good as all of these.
void VehicleEquipRecommBuyUILogic::OnChange() {
  ShowList(kKeepPlace);
  // Better is also empty when nothing is mounted any more. The list closes only while it is the
  // top sub-screen, so a screen above it is not disturbed.
  if (mShown.Better().empty() && GetOwner()->GetSubTopUI() == Ref<UIBase>(this)) OnCloseUI({});
}
