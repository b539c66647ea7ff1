/*
 * Decides what a shop's tab is called and which goods it keeps. Numbers below kFirstLabel are
 * looked up in kFilters and judged by the item: first by its kind, then, if the filter has a value
 * function, by the ranges for that value. Numbers from kFirstLabel on are judged by the label of
 * the goods alone.
 */
#include "economy/shop/screens/ShopFilters.h"

#include "base/Format.h"
#include "rules/economy/ItemClass.h"
#include "rules/economy/ItemKind.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

using namespace PROTO_ITEMPACK;

constexpr std::int32_t kFirstLabel = 7001;
constexpr int kMaterials = 0;  // other kinds are the ItemType that an item turns into

// Both ends belong to the range. The defaults make an empty one, so ranges that a filter leaves
// out match no value, not even 0.
struct Range {
  std::int32_t first = 0, last = -1;
};
// A filter with a value function needs at least one range, or it keeps nothing.
struct Filter {
  std::int32_t number;
  const char* text;
  int kind;
  int (*value)(const StdItem& item) = nullptr;  // null: all items of the kind
  Range ranges[3] = {};                         // values that are kept
};

int QualityOf(const StdItem& item) { return item.item_quality; }

// Numbers must be unique, since the first match is used. Filters may overlap: weapon kind 4 is
// kept by 3, 31 and 312.
constexpr Filter kFilters[] = {
    {1, "ID_Stuff", kMaterials},
    {11, "ID_Shop_WhiteMaterials", kMaterials, &QualityOf, {{1, 1}}},
    {12, "ID_Shop_GreenMaterials", kMaterials, &QualityOf, {{2, 2}}},
    {13, "ID_Shop_BullMaterials", kMaterials, &QualityOf, {{3, 3}}},
    {14, "ID_Shop_PurpleMaterials", kMaterials, &QualityOf, {{4, 4}}},
    {15, "ID_Shop_OrangeMaterials", kMaterials, &QualityOf, {{5, 5}}},
    {2, "ID_Vehicle", ItemType_Vehicle},
    {21, "ID_Razi", ItemType_Vehicle, &VehicleClassOf, {{1, 1}}},
    {22, "ID_Vavova", ItemType_Vehicle, &VehicleClassOf, {{3, 3}}},
    {23, "ID_Helicopter", ItemType_Vehicle, &VehicleClassOf, {{2, 2}}},
    {3, "ID_Equip", ItemType_Equip},
    {31, "ID_Weapon", ItemType_Equip, &WeaponKindOf, {{1, 6}, {12, 13}, {900, 901}}},
    {311, "ID_Artillery", ItemType_Equip, &WeaponKindOf, {{1, 1}}},
    {312, "ID_Missile", ItemType_Equip, &WeaponKindOf, {{4, 4}}},
    {313, "ID_Rocket", ItemType_Equip, &WeaponKindOf, {{5, 5}}},
    {314, "ID_Machine", ItemType_Equip, &WeaponKindOf, {{3, 3}}},
    {315, "ID_Cannon", ItemType_Equip, &WeaponKindOf, {{2, 2}}},
    {316, "ID_Mine", ItemType_Equip, &WeaponKindOf, {{6, 6}}},
    {32, "ID_Shop_Armoured", ItemType_Equip, &WeaponKindOf, {{7, 10}, {100, 100}}},
    {33, "ID_Ammunition", ItemType_Equip, &WeaponKindOf, {{11, 11}}},
    {34, "ID_AdPart_The_title", ItemType_Equip, &WeaponKindOf, {{1001, 1004}}},
    {4, "ID_Member", ItemType_Member},
    {41, "ID_Shop_RaziMember", ItemType_Member, &VehicleClassOf, {{1, 1}}},
    {42, "ID_Shop_VavovaMember", ItemType_Member, &VehicleClassOf, {{3, 3}}},
    {43, "ID_Shop_HelicopterMember", ItemType_Member, &VehicleClassOf, {{2, 2}}},
};

// Null for numbers that aren't in the table, including 0 and all labels.
const Filter* Find(std::int32_t number) {
  const auto* found = std::ranges::find(kFilters, number, &Filter::number);
  return found == std::end(kFilters) ? nullptr : found;
}

}  // namespace

std::string ShopFilters::TextOf(std::int32_t filter) {
  if (filter >= kFirstLabel) {
    // A text made for the number goes before the table's name: label 7003 looks for
    // ID_StdShopSort7003 first.
    if (const std::string own = Format("ID_StdShopSort{0}", filter); HasText(own)) return L(own);
    for (const StdShopSort& row : GetMetaDataMap<StdShopSort>())
      if (row.labelNumber == filter) return L(row.labelName);
  }
  // Labels with neither a text nor a row get here too, and end up as ID_ALL like filter 0.
  const Filter* found = Find(filter);
  return L(found ? found->text : "ID_ALL");
}

bool ShopFilters::Keeps(std::int32_t filter, const StdShopCommonItem& goods, const StdItem& item) {
  if (filter == 0) return true;
  // Goods carry a single label, so they appear under one such tab at most.
  if (filter >= kFirstLabel) return goods.labelNumber == filter;
  const Filter* found = Find(filter);
  // An unlisted number keeps nothing.
  if (!found) return false;
  // Materials are recognised by their own type, not by what they turn into, so kMaterials must
  // never reach TurnsInto.
  const bool isKind =
      found->kind == kMaterials ? IsOfType(&item, EStdItemType::Material) : TurnsInto(&item, ItemType(found->kind));
  if (!isKind || !found->value) return isKind;
  const int value = found->value(item);
  // Under filter 31, a value of 12 fails 1 to 6 but lies in 12 to 13 and is kept; 11 lies in none
  // of the three.
  return std::ranges::any_of(found->ranges,
                             [value](const Range& range) { return value >= range.first && value <= range.last; });
}
