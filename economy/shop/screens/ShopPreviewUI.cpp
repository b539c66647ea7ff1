/*
 * Lists what a draw can give, in up to two titled groups. ShowUI stores the ID of the preview, and
 * ReloadDatas turns its row into groups that the cells show.
 */
#include "economy/shop/screens/ShopPreviewUI.h"

#include "rules/economy/PreviewItems.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace ShopUI {
namespace {

ProviewItem::Group GroupOf(const std::string& title, int group) {
  ProviewItem::Group shown{.title = title.empty() ? "" : L(title), .items = {}};
  for (const StdPreviewItem* row : PreviewItems(group)) shown.items.push_back({row->itemID, 1});
  // Moves the entries that IsOwnVehicle accepts to the front; both parts keep the table's order.
  std::ranges::stable_partition(shown.items, &PossiblePrize::IsOwnVehicle);
  return shown;
}

}  // namespace

void ProviewItem::Show(const Group& group) {
  UpdateLabel("HeadLabel", group.title);
  UpdateActive("HeadLabel", !group.title.empty());
  mProviewMaterialsItems.Show(group.items, &PossiblePrize::ShowReward);
}

void ShopPreviewUI::LoadResource() {
  ClosesWith("CloseButton");
  need("ProviewTable", mProviewItems);
}

void ShopPreviewUI::ShowUI(const Param& preview) {
  // Without a number, the last preview is shown again.
  if (const auto id = preview.Int()) mProviewID = int(*id);
  Screen::ShowUI(preview);
}

void ShopPreviewUI::ReloadDatas() {
  std::vector<ProviewItem::Group> groups;
  if (const auto* row = GetMetaData<StdPreview>(mProviewID)) {
    if (row->itemgroup1 > 0) groups.push_back(GroupOf(row->type1_name, row->itemgroup1));
    // The second group is shown only together with the first. Without a row, or without a first
    // group, the list is empty.
    if (row->itemgroup1 > 0 && row->itemgroup2 > 0) groups.push_back(GroupOf(row->type2_name, row->itemgroup2));
  }
  mProviewItems.Show(std::move(groups), &ProviewItem::Show);
}

}  // namespace ShopUI
