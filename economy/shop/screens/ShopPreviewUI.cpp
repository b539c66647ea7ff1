#include "economy/shop/screens/ShopPreviewUI.h"

#include "core/util/ItemType.h"
#include "rules/economy/Crates.h"
#include "rules/economy/PreviewItems.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/offers/VehicleIn.h"

#include <algorithm>

class VehicleUpgradeUILogic;

namespace ShopUI {
namespace {

bool IsOwnVehicle(std::uint32_t item) {
  const auto* row = GetMetaData<StdItem>(item);
  return GameUtil::IsVehicleType(row) && ItemData::ShowOwnTip(row);
}

// Vehicles open their own screen, boxes show their contents, and other items their description.
void Explain(const std::shared_ptr<ItemData>& item) {
  if (const auto vehicle = VehicleIn::Of(item->ItemStdID()))
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicle);
  else if (KindOfBox(item->mItemData) == BoxKind::None)
    UIHelper::ShowBuyConfirm({.BuyItemData = item, .IsPreview = true});
}

ProviewItem::Group GroupOf(const std::string& title, int group) {
  ProviewItem::Group shown{.title = title.empty() ? "" : L(title), .items = {}};
  for (const StdPreviewItem* row : PreviewItems(group)) shown.items.push_back(std::uint32_t(row->itemID));
  std::ranges::stable_partition(shown.items, &IsOwnVehicle);
  return shown;
}

}  // namespace

void PossiblePrize::LoadUI() {
  PublicItemUI::LoadUI();
  need("Vehicle", mVehicle);
  SetItemClickCallBack(&Explain);
}

void PossiblePrize::Show(std::uint32_t item) {
  Init(ItemData::CreatItemData(item, 1), PublicItemUI::kNoCount);
  mVehicle->Show(item);
  const bool own = IsOwnVehicle(item);
  SetIsGet(own);
  UpdateActive("Owned", own);
}

void ProviewItem::Show(const Group& group) {
  Text("HeadLabel", group.title);
  Shown("HeadLabel", !group.title.empty());
  mProviewMaterialsItems.Show(group.items, &PossiblePrize::Show);
}

void ShopPreviewUI::LoadResource() {
  ClosesWith("CloseButton", "BGSprite");
  need("ProviewTable", mProviewItems);
}

void ShopPreviewUI::ShowUI(const Param& preview) {
  if (const auto id = preview.Int()) mProviewID = int(*id);
  Screen::ShowUI(preview);
}

void ShopPreviewUI::ReloadDatas() {
  std::vector<ProviewItem::Group> groups;
  if (const auto* row = GetMetaData<StdPreview>(mProviewID)) {
    if (row->itemgroup1) groups.push_back(GroupOf(row->type1_name, row->itemgroup1));
    if (row->itemgroup2) groups.push_back(GroupOf(row->type2_name, row->itemgroup2));
  }
  mProviewItems.Show(std::move(groups), &ProviewItem::Show);
}

}  // namespace ShopUI
