#include "economy/shop/screens/ShopPreviewUI.h"

#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace ShopUI {
namespace {

ProviewItem::Group GroupOf(const std::string& title, int group) {
  std::vector<const StdPreviewItem*> rows;
  for (const StdPreviewItem& row : GetMetaDataMap<StdPreviewItem>())
    if (row.previewID == group) rows.push_back(&row);
  std::ranges::stable_sort(rows, {}, &StdPreviewItem::sortID);
  ProviewItem::Group shown{.title = title.empty() ? "" : L(title), .items = {}};
  for (const StdPreviewItem* row : rows) shown.items.push_back(std::uint32_t(row->itemID));
  return shown;
}

}  // namespace

void ProviewItem::Show(const Group& group) {
  Text("HeadLabel", group.title);
  Shown("HeadLabel", !group.title.empty());
  mProviewMaterialsItems.Show(group.items, [](PublicItemUI& cell, std::uint32_t item) {
    cell.Init(ItemData::CreatItemData(item, 1), PublicItemUI::kNoCount);
  });
}

void ShopPreviewUI::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { GetOwner()->PopUIBase(); }};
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
