/*
 * Lists the player's materials, with a filter button for each use. The buttons come from a fixed
 * set in the layout, from the rows of StdStuffgroup, or from both, and each one adds a filter in
 * the order in which the page counts them. A click opens either the dialog that converts and
 * sells, or the one that only sells.
 */
#include "garage/items/screens/StuffSubUI.h"

#include "rules/economy/ItemKind.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <map>

class CompoundUILogic;
class SellItemUILogic;

using ItemManager::ItemStuffType;

namespace {

// Whether any item has this material type. Types without items get no button.
bool HasItemsOfType(std::int32_t type) {
  // Goes by the item table and not by the bag, so a button stays even when the player has none of
  // its materials.
  return std::ranges::any_of(GetMetaDataMap<StdItem>(), [type](const StdItem& row) {
    return IsOfType(&row, EStdItemType::Material) && row.material_type == type;
  });
}

std::vector<std::int32_t> TypesOf(const StdStuffgroup& group) {
  std::vector<std::int32_t> types;
  for (const std::int32_t id :
       {group.StdStuffType1, group.StdStuffType2, group.StdStuffType3, group.StdStuffType4, group.StdStuffType5})
    if (const auto* row = GetMetaData<StdStuffType>(id)) types.push_back(row->type);
  return types;
}

// The page opens with the first one, which shows everything (kAllStuff).
std::vector<const StdStuffgroup*> ShownGroups() {
  std::vector<const StdStuffgroup*> groups;
  // The loop must go by reference: the pointers lead to the table's own rows, where copies would
  // be gone after each turn.
  for (const StdStuffgroup& group : GetMetaDataMap<StdStuffgroup>())
    if (group.isShow) groups.push_back(&group);
  std::ranges::sort(groups, {}, &StdStuffgroup::id);
  return groups;
}

}  // namespace

void StuffSubUI::LoadResource() {
  StoragePage::LoadResource();
  static constexpr std::pair<std::string_view, ItemStuffType> kFixed[] = {
      {"FilterAllButton", ItemStuffType::StuffType_All},
      {"FilterCarryingButton", ItemStuffType::StuffType_Carrying},
      {"FilterWeaponButton", ItemStuffType::StuffType_Weapon},
      {"FilterOfficerButton", ItemStuffType::StuffType_Officer},
      {"FilterScienceButton", ItemStuffType::StuffType_Science},
      {"FilterOtherButton", ItemStuffType::StuffType_Othere}};
  // Other publishers' tables have a button for everything: then their buttons replace these.
  const auto groups = ShownGroups();
  // If one shown group is kAllStuff, the fixed buttons are hidden and add no filters. That group
  // can then be filter 0, which the page chooses when it opens.
  const bool replaced = std::ranges::count(groups, ItemManager::kAllStuff, &StdStuffgroup::id) > 0;
  for (const auto& [name, type] : kFixed) {
    Ref<engine::Button> button;
    need(name, button);
    // The button for everything doesn't depend on HasItemsOfType.
    UpdateActive(button, !replaced && (type == ItemStuffType::StuffType_All || HasItemsOfType(int(type))));
    if (!replaced)
      AddFilter(button, [type] { return ItemManager::GetItemList(ItemManager::ItemType::ItemType_Stuff, type); });
  }
  std::vector<std::int32_t> grouped;
  // With groups of the types 1, 2 and 3, 4 this becomes 1, 2, 3, 4. The list must be complete
  // before the first AddGroup, as kOtherStuff may come before other groups.
  for (const StdStuffgroup* group : groups) std::ranges::copy(TypesOf(*group), std::back_inserter(grouped));
  for (const StdStuffgroup* group : groups)
    AddGroup(*group, group->id == ItemManager::kOtherStuff ? grouped : TypesOf(*group));
}

void StuffSubUI::AddGroup(const StdStuffgroup& group, const std::vector<std::int32_t>& types) {
  // The two special groups get a button even without types of their own; the others need at least
  // one type that has items.
  if (group.id != ItemManager::kAllStuff && group.id != ItemManager::kOtherStuff &&
      std::ranges::none_of(types, HasItemsOfType))
    return;
  const Ref<engine::Node> object = NewUIObjectInstance(Find<engine::Node>("GroupButton"));
  if (!object) return;
  object->name = std::to_string(group.id);
  UpdateActive(object, true);
  NamedUI::SetLabel(object, L(group.itemTypeName));
  // The types are copied into the callback, because the list passed in ends with LoadResource at
  // the latest, while the filter runs on each later refresh.
  AddFilter(object->Get<engine::Button>(), [id = int(group.id), types] {
    return ItemManager::GetItemList(ItemManager::ItemType::ItemType_Stuff, id, types);
  });
}

void StuffSubUI::OnClickItem(const std::shared_ptr<ItemData>& item) {
  const bool compounds = std::ranges::any_of(GetMetaDataMap<StdStuffType>(), [&](const StdStuffType& row) {
    return row.type == item->mItemData->material_type && row.IfSynthesis;
  });
  const bool hasRecipe = std::ranges::any_of(
      GetMetaDataMap<StdSynthesis>(), [&](const StdSynthesis& row) { return row.TargetItem == item->mItemData->id; });
  // Both are needed: a row for its material type with IfSynthesis, and a StdSynthesis row with
  // this item as TargetItem. Otherwise it can only be sold.
  if (compounds && hasRecipe)
    UISubsystem::PushUIPlugin<CompoundUILogic>(nullptr, item);
  else
    UISubsystem::PushUIPlugin<SellItemUILogic>(nullptr, item);
}
